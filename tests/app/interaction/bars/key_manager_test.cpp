/*
 * Checks that key steps move marked bars or their ends by work time, within the limits set for
 * dragging. The first test sets a step on the key manager itself, asks it for an action and, if
 * that is a drag, begins and releases it. The second sends key requests to the chart under
 * different settings. Both then compare the stored dates.
 */
#include "app/interaction/bars/key_manager.h"

#include "support/interaction/user.h"

namespace support {
namespace {

// Node 2 lasts ten work days from the 8th to the 20th, so one step back starts it on Friday the
// 5th and ends it on the 19th. A longer end skips the weekend as well, from the 20th to the 23rd.
TEST(KeySteps, MoveABarOrItsEndByWorkTime) {
  const struct {
    const char* what;
    int step;
    bool shift;
    bool bothMarked;
    int firstStart, secondStart, secondEnd;
  } cases[] = {
      {"on", 2, false, false, 1, 10, 24},
      {"back over a weekend", -1, false, false, 1, 5, 19},
      {"the end", 1, true, false, 1, 8, 23},
      {"no step", 0, false, false, 1, 8, 20},
      {"all marked", 2, false, true, 3, 10, 24},
      {"not the ends of all", 2, true, true, 1, 8, 20},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    User user;
    const gantt::YcNode first = user.chart.NodeByID("1"), second = user.chart.NodeByID("2");
    user.chart.SetSelectedNodesMovingTogether(true);
    first.SetMarked(c.bothMarked);
    second.SetMarked(true);
    user.inside([&](app::RyMouseHandler& mouse) {
      app::RyBarNodeKeyInteractionManager keys(mouse);
      keys.setKeyStep({c.step});
      // Begin and release get the same spot, so the change in dates comes from the key step alone.
      const app::MouseInput input{{541, 93}, {c.shift}, identifyObjects(mouse.view(), {541, 93})};
      const app::Action action = keys.determineAction(input)->action;
      if (isDragAction(action)) keys.beginDrag(action, input)->release(input);
    });
    EXPECT_EQ(first.DataField(kStart), gantt::FieldValue(march(c.firstStart)));
    EXPECT_EQ(second.DataField(kStart), gantt::FieldValue(march(c.secondStart)));
    EXPECT_EQ(second.DataField(kEnd), gantt::FieldValue(march(c.secondEnd)));
  }
}

TEST(KeySteps, LeaveAloneWhatNoDragCouldMove) {
  const std::string byLayer = "[BarParameter]\nMoveNodeAlways=NO\n[Layer_1]\n";
  const struct {
    std::string setting;
    int start, end;  // after Right, and Right with Shift
  } cases[] = {
      {"[Parameter]\nArrowKeyMode=384", 9, 24},
      {"[RylixSettings]\nNetNodeMoveable=NO", 8, 20},
      {byLayer + "MovingHotRegions=RY_HR_NONE", 8, 23},
      {byLayer + "SizingHotRegions=RY_HR_LEFT", 9, 23},
  };
  for (const auto& c : cases) {
    User user(testLookWith("[Parameter]\nArrowKeyMode=384\n" + c.setting));
    user.chart.NodeByID("2").SetMarked(true);
    // The second key acts on what the first left: 8-20 becomes 9-23 by Right, then 9-24 with
    // Shift. A layer setting that blocks one of them leaves the other at work, hence 8-23 without
    // moving and 9-23 without sizing.
    for (const char* const shift : {"0", "1"})
      user.chart.HandleRequest({{"gantt.cmd", "key"}, {"gantt.key", "39"}, {"gantt.shift", shift}});
    EXPECT_EQ(user.chart.NodeByID("2").DataField(kStart), gantt::FieldValue(march(c.start)))
        << c.setting;
    EXPECT_EQ(user.chart.NodeByID("2").DataField(kEnd), gantt::FieldValue(march(c.end)))
        << c.setting;
  }
}

}  // namespace
}  // namespace support
