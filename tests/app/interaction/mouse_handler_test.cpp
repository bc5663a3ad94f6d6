/*
 * Checks what becomes of presses, moves, releases and keys: a click, a drag, scrolling or nothing.
 * Many drags grip the second bar and end two days further on, and the fixture logs clicks and
 * finished changes in one string. A group of tests disturbs the drag between press and release, or
 * from a handler while the release is being worked off, and expects that no event or change slips
 * through. The key tests compare dates and positions after single strokes.
 */
#include "app/views/bar_view.h"
#include "support/interaction/user.h"

namespace support {
namespace {

using namespace gantt;
using app::Action;
using app::Point;

// The two points are 22 pixels apart, which is two days of 11 pixels.
constexpr Point kGrip{541, 93};
constexpr Point kTwoDaysOn{563, 93};

// The handlers append to one string, so a comparison also notices events that were not expected.
class Mouse : public InteractionTest {
 protected:
  Mouse() {
    chart.YcNodeLeftClicking([this](auto&) { told += "click;"; });
    chart.YcNodeRightClicking([this](auto&) { told += "right;"; });
    chart.YcNodeModified([this](auto&) { told += "modified;"; });
  }
  std::string told;
};

TEST_F(Mouse, WithinFourPixelsItIsAClickUnlessThePointerHasBeenFurther) {
  // Four pixels in both directions still count as a click. The exchange empties the log for the
  // second half.
  drag(kGrip, {545, 89});
  EXPECT_EQ(std::exchange(told, ""), "click;");
  press(kGrip);
  // Five pixels away is too far, and coming back does not make it a click again. As the bar ends
  // where it was, there is no change to report either.
  hover({546, 93});
  release(kGrip);
  EXPECT_EQ(told, "");
}

TEST_F(Mouse, ThePhantomIsDescribedFromThePressToTheRelease) {
  const std::string picture = chart.RenderPng();
  press(kGrip);
  const app::PhantomDescription phantom = mouse().getPhantomDescription().value();
  // The area counts from the edge of its pane, not of the window: the bar was gripped at x = 541
  // but begins at 110. Its width of 132 pixels is twelve days.
  EXPECT_NEAR(phantom.area.x, 110, 1);
  EXPECT_NEAR(phantom.area.width, 132, 1);
  EXPECT_EQ(static_cast<int>(phantom.pane), 6);
  EXPECT_EQ(static_cast<int>(phantom.modificationType), 9);
  EXPECT_TRUE(areSame(chart.RenderPng(), picture));
  release(kTwoDaysOn);
  EXPECT_FALSE(mouse().getPhantomDescription());
  EXPECT_EQ(mouse().getRunningAction(), Action::none);
}

TEST(MouseDrags, AreCancelledWithoutAClick) {
  const ScratchFolder folder;
  // Written beforehand, because one of the ways to cancel opens this file in the middle of the
  // drag.
  smallPlan().Save(folder / "plan.csv");
  const std::pair<const char*, std::function<void(User&)>> cancels[] = {
      {"escape", [](User& user) { user.key(app::KeyCode::escape); }},
      {"a right click", [](User& user) { user.rightClick(kGrip); }},
      {"another press",
       [](User& user) {
         user.press({900, 200});
       }},
      {"another tool",
       [](User& user) { user.chart.SetInteractionMode(YcInteractionMode::ycHammer); }},
      {"opening", [&](User& user) { user.chart.Open(folder / "plan.csv"); }},
      {"a reset", [](User& user) { user.chart.Reset(YcResetAction::ycRemoveGroups); }},
      {"a deletion", [](User& user) { user.chart.DeleteNodeRecord({"2"}); }},
  };
  for (const auto& [what, cancel] : cancels) {
    // Released at the grip, a forgotten press would turn into a click; released two days on, into
    // a change. Both have to be ruled out for each way of cancelling.
    for (const Point end : {kGrip, kTwoDaysOn}) {
      SCOPED_TRACE(what);
      User user;
      const auto fail = [](auto&) { ADD_FAILURE(); };
      user.chart.YcNodeLeftClicking(fail);
      user.chart.YcNodeRightClicking(fail);
      user.chart.YcNodeModifying(fail);
      user.press(kGrip);
      cancel(user);
      EXPECT_EQ(user.mouse().getRunningAction(), Action::none);
      user.release(end);
    }
  }
}

TEST_F(Mouse, TheHammerSparesWhatHasComeUnderItSinceThePress) {
  chart.SetInteractionMode(YcInteractionMode::ycHammer);
  // Node 3 now spans the dates of the pressed bar. Once node 1 is gone the rows move up, and node
  // 3 lies under the pointer at the release. Both remaining nodes must survive: the pressed one is
  // no longer there, and the other was not pressed.
  chart.UpdateNodeRecord({"3", "Handover", march(8), march(20), 10});
  press(kGrip);
  chart.DeleteNodeRecord({"1"});
  release(kGrip);
  EXPECT_EQ(chart.NodeCollection().Count(), 2);
}

TEST_F(Mouse, InputFromAHandlerIsIgnored) {
  // The click aims at the first bar and would be logged by the fixture if it got through.
  chart.YcNodeModifying([&](auto&) { click({464, 63}); });
  drag(kGrip, kTwoDaysOn);
  EXPECT_EQ(told, "modified;");
}

TEST_F(Mouse, AHandlerSeesTheNewValuesAndTheOldOnes) {
  chart.YcNodeModifying([&](auto& args) {
    // The node already carries the new start when the handler runs, two days after the 8th; the
    // earlier one is found in the old values.
    EXPECT_EQ(args.Node.DataField(kStart), FieldValue(march(10)));
    EXPECT_EQ(args.OldValues[kStart], FieldValue(march(8)));
    EXPECT_EQ(args.ModificationType, YcModificationTypes::ycMoved);
    told += "modifying;";
  });
  drag(kGrip, kTwoDaysOn);
  EXPECT_EQ(told, "modifying;modified;");
}

TEST_F(Mouse, AHandlerMayReplaceTheWholeControl) {
  // Reloading takes away the nodes, among them the one being changed, so there must be no report
  // of a finished change afterwards.
  chart.YcNodeModifying([&](auto&) { chart.Reset(YcResetAction::ycReloadConfiguration); });
  drag(kGrip, kTwoDaysOn);
  EXPECT_EQ(chart.NodeCollection().Count(), 0);
  EXPECT_EQ(told, "");
}

TEST_F(Mouse, AHoverShowsWhatAPressWouldDo) {
  using app::Cursor;
  // The last point is outside the window and has to give the plain arrow instead of failing.
  for (const auto& [at, cursor] : {std::pair(kGrip, Cursor::move),
                                   {{643, 93}, Cursor::resizeEnd},
                                   {{401, 93}, Cursor::splitColumns},
                                   {{-5, 9000}, Cursor::arrow}}) {
    hover(at);
    EXPECT_EQ(mouse().getCursor(), cursor) << at.x;
  }
}

TEST_F(Mouse, TheButtonOfASashTellsOfThatSash) {
  chart.YcSashButtonClicked([&](auto& args) {
    EXPECT_EQ(args.Sash.Type(), YcSashType::ycDiagramHistogramSash);
    told = std::to_string(args.Sash.Thickness()) + " pixels, button " +
           std::to_string(args.ButtonIndex);
  });
  // Sent straight to the view instead of clicking on a button, so the test covers the way from the
  // view's event to the public one.
  inside([](auto& mouse) { mouse.view().eventSashButtonClick(app::RySashType::histogram, 1); });
  EXPECT_EQ(told, "4 pixels, button 1");
}

TEST_F(Mouse, LeftAndRightScrollUnlessTheyAreKeptForNodes) {
  for (const bool kept : {false, true}) {
    User user(testLookWith(kept ? "[Parameter]\nArrowKeyMode=384" : ""));
    // Lengthens the project to the 200th day from 1 March, so that there is something to scroll
    // to.
    user.chart.SetVisibleProjectEnd(march(200));
    const YcNode second = user.chart.NodeByID("2");
    second.SetMarked(true);
    const int x = user.xOf(march(8));
    user.key(app::KeyCode::right);
    // If the keys are kept for nodes, the view stands still and the marked bar goes from the 8th
    // to the 9th. Otherwise the dates stay and the 8th moves to the left. The left key undoes
    // either.
    EXPECT_EQ(user.xOf(march(8)) < x, !kept);
    EXPECT_EQ(second.DataField(kStart), FieldValue(march(kept ? 9 : 8)));
    user.key(app::KeyCode::left);
    EXPECT_EQ(user.xOf(march(8)), x);
    EXPECT_EQ(second.DataField(kStart), FieldValue(march(8)));
    const FieldValue end = second.DataField(kEnd);
    user.key(app::KeyCode::right, User::kShift);
    // With shift the key moves the end alone, and again only where the keys are kept for nodes.
    EXPECT_EQ(second.DataField(kEnd) != end, kept);
    EXPECT_EQ(second.DataField(kStart), FieldValue(march(8)));
  }
}

// Bars count each day, and the weekend of the 13th takes no room.
TEST(Keys, LeftAndRightMoveABarByOneStepInThePicture) {
  const auto look = [](const char* step) {
    return testLookWith(std::string("[Parameter]\nArrowKeyMode=384\n[LayoutAttributes]\n") +
                        "AssignCalendarToNode=NO\n[ProjectData]\nTimeUnitsPerStep=" + step);
  };
  // With steps of one day the bar jumps from Friday the 12th to Monday the 15th, as the hidden
  // weekend does not count. It is one day long, so its end goes from the 16th to the 17th with
  // shift. With steps of two, 8 becomes 10 and the end goes from 11 to 13.
  const struct {
    const char* step;
    int day, afterRight, afterShiftRight, afterLeft;
  } cases[] = {{"1", 12, 15, 17, 12}, {"2", 8, 10, 13, 8}};
  for (const auto& [step, day, right, end, left] : cases) {
    User user(look(step));
    user.chart.TimeScaleCollection().Active().Section(0).SetNonWorkIntervalsCollapsed(true);
    const YcNode node = user.chart.NodeByID("1");
    user.chart.UpdateNodeRecord({"1", "Dig", march(day), march(day + 1), FieldValue(), 0});
    node.SetMarked(true);
    user.key(app::KeyCode::right);
    EXPECT_EQ(node.DataField(kStart), FieldValue(march(right)));
    user.key(app::KeyCode::right, User::kShift);
    EXPECT_EQ(node.DataField(kEnd), FieldValue(march(end)));
    user.key(app::KeyCode::left);
    EXPECT_EQ(node.DataField(kStart), FieldValue(march(left)));
  }
}

TEST(Keys, LeftAndRightGoRoundInASharedRow) {
  YcGantt chart;
  chart.SetArrangement(YcArrangementType::ycArrangementTypeGroupwise);
  chart.SetGroupingField(0, 7);
  chart.SetSize(900, 300);
  for (const int day : {1, 8, 15}) {
    chart.InsertNodeRecord(
        {std::to_string(day), "Task", march(day), march(day + 4), 4, 0, "", "Red"});
  }
  chart.EndLoading();
  chart.GroupNodes(true);
  // Puts the three tasks into one row, where left and right have neighbours to go to.
  chart.GroupCollection().GroupByName("Red").SetNodesArrangedInOneRow(true);
  chart.NodeByID("1").SetMarked(true);
  std::string way;
  // 39 is the right arrow and 37 the left one. From 1 the mark goes to 8 and 15, round to 1 again,
  // and backwards from there to 15.
  for (const char* const key : {"39", "39", "39", "37"}) {
    chart.HandleRequest({{"gantt.cmd", "key"}, {"gantt.key", key}});
    for (const YcNode& node : chart.NodeCollection()) way += node.Marked() ? node.ID() + ' ' : "";
  }
  EXPECT_EQ(way, "8 15 1 15 ");
}

TEST(Keys, ControlWithTheArrowsGoesFromDateLineToDateLine) {
  User user(testLookWith(
      "[DateLine_1]\nDate=05.05.2027;00:00:00;\n[DateLine_2]\nName=Second\nVisible=YES\n"
      "Date=01.07.2027;00:00:00;"));
  user.chart.SetVisibleProjectEnd(march(200));
  const YcRect diagram = user.chart.ComponentRect(YcComponentType::ycDiagramComponent);
  const int middle = (diagram.Left + diagram.Right) / 2;
  // Days counted on from 1 March: 66 is 5 May and 123 is 1 July, the dates of the two lines. The
  // one reached is brought to the middle of the diagram.
  for (const auto& [key, day] :
       {std::pair(app::KeyCode::right, 66), {app::KeyCode::right, 123}, {app::KeyCode::left, 66}}) {
    user.key(key, User::kControl);
    EXPECT_NEAR(user.xOf(march(day)), middle, 2) << day;
  }
}

TEST(MouseProcessing, CanBeSwitchedOff) {
  User user(testLookWith("[Parameter]\nMouseProcessingEnabled=NO"));
  const Snapshot before = user.snapshot();
  user.drag(kGrip, kTwoDaysOn);
  user.click(kGrip);
  EXPECT_TRUE(areSame(user.snapshot(), before));
}

TEST(InteractionMode, RefusesAValueThatIsNone) {
  // A scoped enumeration can hold a number that none of its names stands for, so the value has to
  // be checked at run time.
  EXPECT_THROW(YcGantt().SetInteractionMode(YcInteractionMode{1001}), YcOutOfRangeException);
}

}  // namespace
}  // namespace support
