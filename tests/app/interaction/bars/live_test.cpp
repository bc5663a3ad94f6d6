// What a live drag shows on its way, and of which nodes.
#include "app/data/record.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/node_collections.h"
#include "scenes.h"

namespace support {
namespace {

using namespace gantt;
using app::UpdateContext;
using app::UpdateTrigger;

// Nodes follow each move in everything, but for those that are given another behaviour.
void useBehaviors(Dragger& user, const std::map<std::string, app::Text>& behaviorById) {
  for (app::RyLogicNode* const node : user.control().chart().nodes().getAllNodes()) {
    const auto own = behaviorById.find(app::toUtf8(node->getRecord()->getIDString()));
    if (own != behaviorById.end()) node->setUpdateBehaviorName(own->second);
  }
  // The name given to a node decides: "Waits" holds back every update until the release,
  // "OnlyDates" all but the dates, and any other name none.
  user.mouse().setTriggerSource([](UpdateContext context, app::TextView behavior) {
    const bool waits =
        behavior == u"Waits" || (behavior == u"OnlyDates" && context != UpdateContext::nodeDates);
    return waits ? UpdateTrigger::onMouseUp : UpdateTrigger::onMouseMove;
  });
}

constexpr char kTogether[] = "[Parameter]\nMoveAllSelectedNodes=YES";

void markLinkedNodes(Dragger& user) {
  for (const char* id : {"1", "2"}) user.chart.NodeByID(id).SetMarked(true);
}

// Within a few pixels of a spot.
bool differsAt(Dragger& user, const std::string& before, Spot spot) {
  constexpr int reach = 8;
  // The chart is drawn anew on each call, so `before` must be a picture the caller took earlier.
  // One differing pixel in the 17 by 17 square around the spot is enough.
  const Png then(before), now(user.chart.RenderPng());
  const auto [x, y] = user.at(spot);
  for (int dx = -reach; dx <= reach; ++dx) {
    for (int dy = -reach; dy <= reach; ++dy) {
      if (then.rgbAt(x + dx, y + dy) != now.rgbAt(x + dx, y + dy)) return true;
    }
  }
  return false;
}

TEST(LiveDrag, UpdatesEachNodeWhenItsOwnBehaviorSaysSo) {
  const struct {
    std::map<std::string, app::Text> behaviors;
    const char* underWay;
  } cases[] = {
      {{}, "123, 1: 8-13 5, 2: 15-27 10"},
      {{{"1", u"Waits"}}, "123, 2: 15-27 10"},
      {{{"2", u"Waits"}}, "123, 1: 8-13 5"},  // the one under the pointer
      {{{"1", u"Waits"}, {"2", u"Waits"}}, "123"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.underWay);
    Dragger user(kPlain.with(kTogether));
    markLinkedNodes(user);
    useBehaviors(user, c.behaviors);
    const Snapshot before = user.snapshot();
    // The refused round comes first and must restore the chart, so that the accepted one starts
    // from the same dates.
    for (const bool accepted : {false, true}) {
      user.refuses = [&](const std::string&) { return !accepted; };
      user.press(user.at({10.5, 1}));
      user.hover(user.at({17.5, 1}));
      EXPECT_EQ(user.outcome(), c.underWay);
      user.release(user.at({17.5, 1}));
      EXPECT_EQ(user.snapshot() == before, !accepted);
    }
    // Behaviors change just the moment of an update: after the accepted release both nodes have
    // gone seven days on, whatever was shown under way.
    EXPECT_EQ(user.outcome(), cases[0].underWay);
  }
}

TEST(LiveDrag, SchedulesOnlyForANodeThatWantsIt) {
  const Scene scheduled = kPlain.with(
      "[BarMenuItems]\nAutoSchedule=YES\n[Scheduler]\nScheduleStart=01.03.2027;00:00:00;");
  // Node 1 is stretched to the 9th, and node 2 should then start there. What counts is the
  // behavior of the dragged node: if 1 takes nothing but dates live, 2 stays for now, whereas the
  // same limit on 2 does not hold it back.
  for (const auto& [id, follows] : {std::pair("1", false), {"2", true}}) {
    Dragger user(scheduled);
    useBehaviors(user, {{id, u"OnlyDates"}});
    user.press(user.at({5.8, 0}));
    user.hover(user.at({8.8, 0}));
    EXPECT_NE(user.outcome().find("1: 1-9"), std::string::npos) << user.outcome();
    EXPECT_EQ(user.outcome().find("2: 9-23") != std::string::npos, follows) << user.outcome();
  }
}

TEST(LiveDrag, ShowsAsPhantomsWhatWaitsForTheRelease) {
  // The way leads seven days on and past the last row, so what appears at `bar` in row 5 can come
  // from the drag alone.
  const Spot grip{10.5, 1}, below{17.5, 5};
  const Spot bar{22, 5};
  const struct {
    const char* what;
    bool datesFollow;
    app::KeyState keys;
    const char* underWay;
    Spot link;  // that comes from the first bar
    bool showsLink;
  } cases[] = {
      {"another row", true, {}, "123, 2: 15-27 10", {14.5, 4}, true},
      {"dates that wait", false, {}, "123", {10.5, 2.5}, true},
      {"a copy", true, User::kControl, "123", {10.5, 2.5}, false},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    Dragger user(kPlain);
    user.mouse().setTriggerSource([&](UpdateContext context, app::TextView) {
      const bool waits = context == UpdateContext::nodeDates && !c.datesFollow;
      return waits ? UpdateTrigger::onMouseUp : UpdateTrigger::onMouseMove;
    });
    const Snapshot before = user.snapshot();
    user.press(user.at(grip), c.keys);
    user.hover(user.at(below), c.keys);
    // The new row waits for the release, so the order is still 123 even where the dates have
    // followed. The bar seen at the new place is therefore a phantom.
    EXPECT_EQ(user.outcome(), c.underWay);
    EXPECT_TRUE(differsAt(user, before.picture, bar));
    EXPECT_EQ(differsAt(user, before.picture, c.link), c.showsLink);
    // Back at the grip the phantom has to go, and Escape must then leave no trace of the drag.
    user.hover(user.at(grip), c.keys);
    EXPECT_FALSE(differsAt(user, before.picture, bar));
    user.key(app::KeyCode::escape);
    EXPECT_TRUE(areSame(user.snapshot(), before));
  }
}

TEST(LiveDrag, OutlivesANodeThatGoesAlong) {
  Dragger user(kPlain.with(kTogether));
  markLinkedNodes(user);
  user.useLiveUpdates();
  const std::string before = user.chart.RenderPng();
  user.press(user.at({10.5, 1}));
  user.hover(user.at({17.5, 5}));
  // Node 1 goes along four rows down and seven days on, from row 0 to row 4 and to 8-13, so its
  // phantom covers the 10th there. Deleting the node must remove it while the drag of node 2 goes
  // on.
  EXPECT_TRUE(differsAt(user, before, {10, 4}));
  user.chart.NodeByID("1").Delete();
  EXPECT_FALSE(differsAt(user, before, {10, 4}));
  user.release(user.at({17.5, 5}));
  EXPECT_EQ(user.outcome(), "32, 2: 15-27 10");
}

}  // namespace
}  // namespace support
