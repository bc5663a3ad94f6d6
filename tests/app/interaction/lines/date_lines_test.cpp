#include "support/interaction/drag_checks.h"

namespace support {
namespace {

using namespace gantt;
using namespace std::chrono_literals;

// On 15 March, at x = 591.
User withLine(const std::string& keys) {
  return User(builtInWith("[DateLine_1]\nDate=15.03.2027;00:00:00;\n" + keys));
}

TEST(DateLines, AMovableOneGoesToTheDateUnderThePointer) {
  const struct {
    const char* stepwise;
    int x;
    DateTime date;
    std::chrono::seconds tolerance;
  } cases[] = {{"YES", 617, march(17), 0s},
               {"NO", 617, march(17) + 8h + 44min, 10min},
               {"YES", 100, march(-2), 0s}};
  for (const auto& c : cases) {
    const auto make = [&] {
      return withLine(std::string("Moveable=YES\n[DateLine]\nDateLinesMoveStepwise=") + c.stepwise);
    };
    const User user = checkDrag(make, {{591, 63}, {c.x, 63}}, &YcGantt::YcDateLineModifying,
                                &YcGantt::YcDateLineModified);
    EXPECT_LE(abs(user.chart.DateLineCollection().FirstDateLine().Date() - c.date), c.tolerance)
        << c.x;
  }
}

TEST(DateLines, AnotherOneIsOnlyClicked) {
  expectNoChange(withLine("Moveable=NO"), {{591, 63}, {617, 63}}, &YcGantt::YcDateLineModifying);
  User user = withLine("Moveable=NO");
  std::string clicked;
  user.chart.YcDateLineLeftClicking([&](auto& args) { clicked = args.DateLine.Name(); });
  user.click({591, 63});
  EXPECT_EQ(clicked, "Today");
}

TEST(DateLines, OneThatIsRemovedMeanwhileEndsItsDrag) {
  for (const bool byHandler : {false, true}) {
    User user = withLine("Moveable=YES");
    const auto remove = [&](auto&&...) { user.chart.DateLineCollection().Remove("Today"); };
    user.chart.YcDateLineModifying(remove);
    user.chart.YcDateLineModified([](auto&) { ADD_FAILURE(); });
    user.press({591, 63});
    if (!byHandler) remove();
    user.release({617, 63});
    EXPECT_EQ(user.chart.DateLineCollection().Count(), 0);
  }
}

// The second node is due on 24 March, a Wednesday, at x = 690.
User withDueDates() {
  YcConfigurationStorage storage = builtInWith(
      "[DateLine_2]\nName=Due\nDateField=8\nVisible=YES\nMoveable=YES\n"
      "[NodeLevel_1]\nDateLine=Due\nDateLineVisible=YES");
  std::string& fields = storage.InterfaceDefinition =
      YcGantt().ConfigurationStorage().InterfaceDefinition;
  fields.insert(fields.find("202;"), "1;Due;8;O4:YYYY-MM-DD hh:mm:ss;0101\n");
  User user(storage);
  user.chart.UpdateNodeRecord({"2", "Foundations", march(8), march(20), 10, 40, "", "", march(24)});
  return user;
}

TEST(DateLines, ThatOfANodeMovesItsFieldInWorkTime) {
  constexpr int kDue = 8;
  for (const auto& [x, day] : {std::pair(665, 22), {655, 22}, {581, 15}, {704, 25}}) {
    const User user = checkDrag(withDueDates, {{690, 93}, {x, 40}}, &YcGantt::YcNodeModifying,
                                &YcGantt::YcNodeModified);
    EXPECT_EQ(user.chart.NodeByID("2").DataField(kDue), FieldValue(march(day))) << x;
    EXPECT_EQ(user.chart.NodeByID("2").DataField(kStart), FieldValue(march(8)));
  }
}

TEST(CalendarGrids, ReportARightClickOnly) {
  User user(builtInWith("[TimeScale_1Section_1CalendarGrid_1]\nIdentifiable=YC_YES"));
  std::string clicked;
  user.chart.YcCalendarGridLeftClicking([](auto&) { ADD_FAILURE(); });
  user.chart.YcCalendarGridRightClicking([&](auto& args) { clicked += args.CalendarGrid.Name(); });
  user.click({580, 63});
  user.rightClick({580, 63});
  user.rightClick({550, 63});
  EXPECT_EQ(clicked, "Weekends");
}

}  // namespace
}  // namespace support
