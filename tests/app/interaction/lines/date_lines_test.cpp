/*
 * Drags and clicks date lines, both those of the chart and those that follow a field of a node,
 * and checks where they end up and which events they raise. A day is 11 pixels wide, which ties
 * each x to a date. The last test covers clicks on the calendar grid behind the bars.
 */
#include "support/interaction/drag_checks.h"

namespace support {
namespace {

using namespace gantt;
using namespace std::chrono_literals;

// On 15 March, at x = 591.
User withLine(const std::string& keys) {
  // The keys follow directly after the date and so belong to the same line until they open a
  // section of their own. A second Date among them takes the place of the first.
  return User(testLookWith("[DateLine_1]\nDate=15.03.2027;00:00:00;\n" + keys));
}

TEST(DateLines, AMovableOneGoesToTheDateUnderThePointer) {
  // The pointer at 617 is 26 pixels, or 2.36 days, past 15 March. Stepwise that is the 17th,
  // otherwise about 8:44 on that day. At 100 the pointer is over the table, and the line stops at
  // 26 February, near the left edge of the pane.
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

// The nodes end in March; the rest of the pane shows April.
TEST(DateLines, GoBeyondTheLastNodeAndComeBack) {
  User user = checkDrag(
      [] { return withLine("Moveable=YES\n[DateLine]\nDateLinesMoveStepwise=YES"); },
      {{591, 63}, {921, 63}}, &YcGantt::YcDateLineModifying, &YcGantt::YcDateLineModified);
  const YcDateLine line = user.chart.DateLineCollection().FirstDateLine();
  // 330 pixels are 30 days, which leads from 15 March to 14 April, here counted as march(45).
  EXPECT_EQ(line.Date(), march(45));
  user.drag({921, 63}, {602, 63});
  EXPECT_EQ(line.Date(), march(16));
}

TEST(DateLines, AnotherOneIsOnlyClicked) {
  // Either key alone is enough to hold a line in place.
  for (const char* const keys : {"Moveable=NO", "Moveable=YES\nModificationAllowed=NO"})
    expectNoChange(withLine(keys), {{591, 63}, {617, 63}}, &YcGantt::YcDateLineModifying);
  User user = withLine("Moveable=NO");
  std::string clicked;
  user.chart.YcDateLineLeftClicking([&](auto& args) { clicked = args.DateLine.Name(); });
  user.click({591, 63});
  EXPECT_EQ(clicked, "Today");
}

TEST(DateLines, OnlyAMovableOneIsInTheWayOfBars) {
  constexpr User::Point kOnBarAndLine{558, 93}, kBesideBars{558, 63};
  for (const bool isMoveable : {false, true}) {
    User user = withLine(isMoveable ? "Date=12.03.2027;00:00:00;\nMoveable=YES"
                                    : "Date=12.03.2027;00:00:00;\nMoveable=NO");
    const YcNode bar = user.chart.NodeByID("2");
    // 22 pixels are two days. Either the line goes from the 12th to the 14th and the bar stays, or
    // the bar starts on the 10th instead of the 8th and the line stays.
    user.drag(kOnBarAndLine, {580, 93});
    EXPECT_EQ(bar.DataField(kStart), FieldValue(march(isMoveable ? 8 : 10)));
    EXPECT_EQ(user.chart.DateLineCollection().FirstDateLine().Date(), march(isMoveable ? 14 : 12));
    // By now a moveable line has gone to 580, while a fixed one still crosses the bar here. The
    // click has to reach the bar in both cases.
    user.click(kOnBarAndLine);
    EXPECT_TRUE(bar.Marked());

    user.chart.SetInteractionMode(YcInteractionMode::ycStamp);
    user.drag(kBesideBars, {580, 63});
    EXPECT_EQ(user.chart.NodeCollection().Count(), 4);
  }
}

TEST(DateLines, OneThatIsRemovedMeanwhileEndsItsDrag) {
  for (const bool byHandler : {false, true}) {
    User user = withLine("Moveable=YES");
    const auto remove = [&](auto&&...) { user.chart.DateLineCollection().Remove("Today"); };
    user.chart.YcDateLineModifying(remove);
    user.chart.YcDateLineModified([](auto&) { ADD_FAILURE(); });
    user.press({591, 63});
    // The line vanishes either during the drag or when the handler is asked on release. No change
    // may be reported afterwards.
    if (!byHandler) remove();
    user.release({617, 63});
    EXPECT_EQ(user.chart.DateLineCollection().Count(), 0);
  }
}

constexpr int kDue = 8;

// The second node is due on 24 March, a Wednesday, at x = 690.
User withDueDates() {
  YcConfigurationStorage storage = testLookWith(
      "[DateLine_2]\nName=Due\nDateField=8\nVisible=YES\nMoveable=YES\n"
      "[NodeLevel_1]\nDateLine=Due\nDateLineVisible=YES");
  std::string& fields = storage.InterfaceDefinition =
      YcGantt().ConfigurationStorage().InterfaceDefinition;
  // Adds field 8, to which DateField=8 and kDue refer.
  fields.insert(fields.find("202;"), "1;Due;8;O4:YYYY-MM-DD hh:mm:ss;0101\n");
  User user(storage);
  user.chart.UpdateNodeRecord({"2", "Foundations", march(8), march(20), 10, 40, "", "", march(24)});
  return user;
}

TEST(DateLines, ThatOfANodeMovesItsFieldInWorkTime) {
  // 665 and 655 lie on the weekend of 20 and 21 March, and 581 on Sunday the 14th, so these go to
  // the Monday after. 704 lies on Thursday the 25th, which is kept.
  for (const auto& [x, day] : {std::pair(665, 22), {655, 22}, {581, 15}, {704, 25}}) {
    const User user = checkDrag(withDueDates, {{690, 93}, {x, 40}}, &YcGantt::YcNodeModifying,
                                &YcGantt::YcNodeModified);
    EXPECT_EQ(user.chart.NodeByID("2").DataField(kDue), FieldValue(march(day))) << x;
    EXPECT_EQ(user.chart.NodeByID("2").DataField(kStart), FieldValue(march(8)));
  }
}

TEST(DateLines, ALiveDragThatAsksAtEachMoveShowsOnlyWhatIsAccepted) {
  User user = withDueDates();
  user.chart.SetInInteractionEventsEnabled(true);
  user.useLiveUpdates();
  user.chart.YcNodeModifying([](auto& args) {
    if (args.Node.DataField(kDue) == FieldValue(march(15)))
      args.ReturnStatus = YcReturnStatus::ycRetStatFalse;
  });
  const Snapshot before = user.snapshot();
  user.press({690, 93});
  user.hover({665, 93});
  EXPECT_NE(user.chart.RenderPng(), before.picture);
  // This is the refused 15 March. The chart has to return to its state before the press, not to
  // the accepted date of the previous move.
  user.hover({591, 93});
  EXPECT_TRUE(areSame(user.snapshot(), before));
  // A refusal on the way doesn't end the drag, so the release can still set the 25th.
  user.release({704, 93});
  EXPECT_EQ(user.chart.NodeByID("2").DataField(kDue), FieldValue(march(25)));
}

TEST(CalendarGrids, ReportClicksAndALeftOneClearsTheSelection) {
  User user(testLookWith("[TimeScale_1Section_1CalendarGrid_1]\nIdentifiable=YC_YES"));
  std::string clicked;
  YcReturnStatus answer = YcReturnStatus::ycRetStatFalse;
  user.chart.YcCalendarGridLeftClicking([&](auto& args) { args.ReturnStatus = answer; });
  user.chart.YcCalendarGridRightClicking([&](auto& args) { clicked += args.CalendarGrid.Name(); });
  // 580 lies on Sunday 14 March and 550 on a Thursday, so the name must arrive just once.
  user.rightClick({580, 63});
  user.rightClick({550, 63});
  EXPECT_EQ(clicked, "Weekends");

  user.click({541, 93});
  // While the handler refuses, the click leaves the selection alone; with the default answer the
  // same click clears it.
  user.click({580, 63});
  EXPECT_TRUE(user.chart.NodeByID("2").Marked());
  answer = YcReturnStatus::ycRetStatDefault;
  user.click({580, 63});
  EXPECT_FALSE(user.chart.NodeByID("2").Marked());
}

}  // namespace
}  // namespace support
