/*
 * Drags and clicks in the captions of the tables, at y = 20, and checks the column widths and the
 * order of rows that result. The chart keeps widths in units of which 26 make a pixel, so expected
 * pixels are multiplied by kPixel before they are compared.
 */
#include "app/views/bar_view.h"
#include "support/interaction/drag_checks.h"

namespace support {
namespace {

using namespace gantt;

// The borders of the columns lie at x = 196, 270, 344 and 400.
constexpr int kPixel = 26;

// The table counts its columns from 1, the tests from 0.
int widthOf(const User& user, int column) {
  return user.chart.TableCollection().Active().ColumnWidth(column + 1);
}

TEST(Captions, ABorderIsTakenFromEitherSideAndGivesItsColumnAWidth) {
  // The width runs from the column's left border through the pixel under the pointer: 443 + 1 -
  // 344 = 100. A pointer left of that border gives 0. The table's left edge, taken at 3, also sets
  // the first column.
  const struct {
    int from, to, column, pixels;
  } cases[] = {
      {193, 149, 0, 150}, {201, 249, 0, 250}, {3, 99, 0, 100}, {268, 100, 1, 0}, {398, 443, 3, 100},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.from);
    const User user = checkDrag([] { return User(); }, {{c.from, 20}, {c.to, 90}},
                                &YcGantt::YcColumnWidthResizing, &YcGantt::YcColumnWidthResized);
    EXPECT_EQ(widthOf(user, c.column), c.pixels * kPixel);
  }
}

TEST(Captions, AWidenedColumnKeepsItsBorderInSight) {
  User user;
  user.chart.SetSize(600, 400);
  user.drag({268, 20}, {420, 20});
  const auto shown = *user.control().view().getVisibleArea(app::RyBarChartComponent::List);
  EXPECT_NEAR(shown.bottomRight.x, (196 + 226) * kPixel, 2 * kPixel);
}

TEST(Captions, WithoutAnotherWidthNothingIsReported) {
  // The first stroke only goes down, the second starts one pixel out of the border's reach, and
  // the third ends on the old width, 195 + 1 = 196.
  for (const Stroke& stroke :
       {Stroke{{193, 20}, {193, 90}}, Stroke{{202, 20}, {260, 20}}, Stroke{{201, 20}, {195, 20}}}) {
    expectNoChange(User(), stroke, &YcGantt::YcColumnWidthResizing);
  }
}

TEST(Captions, AWidthIsStoredAndAVanishedColumnCanBePulledOutAgain) {
  User user;
  user.drag({268, 20}, {100, 20});
  User loaded(user.chart.ConfigurationStorage());
  EXPECT_EQ(widthOf(loaded, 1), 0);
  loaded.drag({197, 20}, {207, 20});
  EXPECT_EQ(widthOf(loaded, 0), 208 * kPixel) << "whoever takes the line means what he sees";
  // Both borders lie at 208 now. Taken a little further to the right, the line yields the vanished
  // column: 257 + 1 - 208 = 50.
  loaded.drag({211, 20}, {257, 20});
  EXPECT_EQ(widthOf(loaded, 1), 50 * kPixel);
}

TEST(Captions, AColumnOfTheRightTableCanBeNarrowed) {
  User user(testLookWith("[LayoutAttributes]\nBarRightList=YES\nBarRightListTitle=YES"));
  user.chart.YcColumnWidthResized([](YcColumnWidthResizedEventArgs& args) {
    EXPECT_EQ(args.TablePosition, YcTablePosition{1});
  });
  // Going 46 pixels to the left takes the width from 196 to 150.
  user.drag({895, 20}, {849, 20});
  EXPECT_EQ(widthOf(user, 0), 150 * kPixel);
}

TEST(Captions, AClickSortsOnlyIfThatIsOnAndNotRefused) {
  const struct {
    bool on;
    YcReturnStatus answer;
    std::vector<std::string> rows;
  } cases[] = {
      {true, YcReturnStatus::ycRetStatDefault, {"2", "3", "1"}},
      {true, YcReturnStatus::ycRetStatFalse, {"1", "2", "3"}},
      {false, YcReturnStatus::ycRetStatDefault, {"1", "2", "3"}},
  };
  for (const auto& c : cases) {
    User user(testLookWith(c.on ? "[BarParameter]\nSortNodesViaTableTitle=YES" : ""));
    int column = -1;
    user.chart.YcTableCaptionLeftClicking([&](auto& args) {
      column = args.ColumnIndex;
      args.ReturnStatus = c.answer;
    });
    user.click({100, 20});
    // The click is reported even where sorting is off, with columns counted from 1.
    EXPECT_EQ(column, 1);
    EXPECT_LT(user.yOf(c.rows[0]), user.yOf(c.rows[1]));
    EXPECT_LT(user.yOf(c.rows[1]), user.yOf(c.rows[2]));
  }
}

TEST(Captions, ADoubleClickOnABorderFitsTheColumn) {
  User user(testLookWith("[BarParameter]\nAllowTableColumnWidthOptimization=YES"));
  const int before = widthOf(user, 0);
  // Away from a border the double click must leave the width alone.
  user.doubleClick({100, 20});
  EXPECT_EQ(widthOf(user, 0), before);
  user.doubleClick({197, 20});
  EXPECT_LT(widthOf(user, 0), before / 2);
}

}  // namespace
}  // namespace support
