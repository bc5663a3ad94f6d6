/*
 * Builds the charts that the drag tests start from and turns what a drag does into strings that
 * can be compared. A Dragger makes its chart from the configuration of a scene, loads the nodes,
 * remembers their values and only then listens to events. at() turns a day and a row into pixels,
 * and outcome() reads the rows back and compares the values with the remembered ones. checkDrags
 * plays each case in up to three ways, each on a chart of its own.
 */
#include "scenes.h"

#include <cmath>

#include "app/data/record.h"
#include "app/grouping/group.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/node_collections.h"
#include "app/model/chart/nodes/node_placement.h"

namespace support {
namespace {

using namespace gantt;

void loadTeams(YcGantt& chart) {
  chart.SetSize(1000, 400);
  int id = 0;
  for (const char* team : {"x", "x", "y", "z"}) {
    chart.InsertNodeRecord({std::to_string(++id), "Task", march(8), march(13), 5, 0, {}, team});
  }
  chart.EndLoading();
}

void loadOutline(YcGantt& chart) {
  chart.SetSize(1000, 400);
  char id = 'a';
  for (const char* code : {"1", "1.1", "1.2", "1.2.1", "2", "3"}) {
    chart.InsertNodeRecord({std::string(1, id++), "Task", march(8), march(13), 5, 0, code});
  }
  chart.EndLoading();
}

// The time scale is fixed, so that a day keeps its pixel whatever a test loads or moves.
const std::string kMarch = R"([ProjectData]
ProjectStart=26.02.2027;00:00:00;
ProjectEnd=15.04.2027;00:00:00;
VisibleProjectStart=26.02.2027;00:00:00;
VisibleProjectEnd=15.04.2027;00:00:00;
AutoProjectStart=NO
AutoProjectEnd=NO
[BarParameter]
OptimizeTimeScaleStartEnd=NO
)";

YcConfigurationStorage storageOf(const Scene& scene) {
  YcConfigurationStorage storage = testLookWith(scene.configuration);
  std::string& definition = storage.InterfaceDefinition;
  if (!scene.definition.first.empty()) {
    const auto& [from, to] = scene.definition;
    // The piece must occur in the definition, since replace() throws for the npos of a failed
    // search. Only the first occurrence is replaced.
    definition.replace(definition.find(from), from.size(), to);
  }
  return storage;
}

std::string textOf(const FieldValue& value) {
  if (const auto* const date = std::get_if<DateTime>(&value)) {
    // Counted from the start of day 0, so 240 hours read "10" and 246 read "10h6".
    const auto hours = std::chrono::duration_cast<std::chrono::hours>(*date - march(0)).count();
    return std::to_string(hours / 24) + (hours % 24 ? "h" + std::to_string(hours % 24) : "");
  }
  if (const auto* const number = std::get_if<int>(&value)) return std::to_string(*number);
  const auto* const text = std::get_if<std::string>(&value);
  return text ? *text : "";
}

std::string textOf(YcModificationTypes types) {
  std::string text;
  // The names follow the bits from 1 to 64, so 8 and 16 together give " moved group". The leading
  // space parts them from the ID.
  int bit = 1;
  for (const char* name : {"anything", "start", "end", "moved", "group", "schedule", "outline"}) {
    if (static_cast<int>(types) & bit) text += std::string(" ") + name;
    bit *= 2;
  }
  return text;
}

}  // namespace

// kMarch must stay above these, as globals of one file are built in order. Globals of other files
// cannot rely on that order, so use the scenes only at run time.
const Scene kPlain{kMarch};
const Scene kTeams{kMarch + "[Grouping]\nGroupingOn=YES\nArrangement=1\n", loadTeams};
const Scene kOutline{kMarch + "[Grouping]\nGroupingOn=YES\nArrangement=2\n", loadOutline};

Dragger::Dragger(const Scene& scene) : User(YcGantt(storageOf(scene))) {
  scene.load(chart);
  loaded_ = describeNodes();
  // The handlers hold copies of this function, which ends with the constructor. Through it they
  // point to this Dragger, so it must stay where it was built.
  const auto ask = [this](const std::string& event, const std::string& id, YcReturnStatus& status) {
    events += event + "; ";
    if (refuses(id)) status = YcReturnStatus::ycRetStatFalse;
  };
  chart.YcNodeModifying([=](YcNodeModifyingEventArgs& e) {
    ask("modifying " + e.Node.ID() + textOf(e.ModificationType), e.Node.ID(), e.ReturnStatus);
  });
  chart.YcNodeCreating([=](YcNodeCreatingEventArgs& e) {
    ask("creating " + e.Node.ID(), e.Node.ID(), e.ReturnStatus);
  });
  chart.YcGroupModifying([=](YcGroupModifyingEventArgs& e) {
    ask("modifying " + e.Group.Name(), e.Group.Name(), e.ReturnStatus);
  });
  chart.YcNodeModified([this](YcNodeModifiedEventArgs& e) {
    events += "modified " + e.Node.ID() + textOf(e.ModificationType) + "; ";
  });
  chart.YcNodeCreated(
      [this](YcNodeCreatedEventArgs& e) { events += "created " + e.Node.ID() + "; "; });
  chart.YcGroupModified(
      [this](YcGroupModifiedEventArgs& e) { events += "modified " + e.Group.Name() + "; "; });
}

User::Point Dragger::at(Spot spot) {
  const auto time = std::chrono::minutes(std::lround(spot.day * 24 * 60));
  // The middle of row 0 is at 63 pixels, that of row 2 at 123, and row -1 is at 33, above the
  // rows.
  return {spot.day == kInTable ? 150 : xOf(march(0) + time),
          static_cast<int>(std::lround(63 + 30 * spot.row))};
}

std::map<std::string, std::string> Dragger::describeNodes() {
  std::map<std::string, std::string> all;
  for (const YcNode& node : chart.NodeCollection()) {
    std::string text = textOf(node.DataField(kStart)) + "-" + textOf(node.DataField(kEnd));
    for (const NodeField field : {kDuration, kTeam, kCode}) {
      if (const std::string value = textOf(node.DataField(field)); !value.empty())
        text += " " + value;
    }
    if (const FieldValues values = node.AllData(); values.size() > kDue)
      text += " due " + textOf(values[kDue]);
    all[node.ID()] = text;
  }
  return all;
}

std::string Dragger::outcome() {
  std::string text;
  // Nodes in a shared row or a collapsed group have the same key and keep the order in which they
  // are added.
  std::multimap<int, std::string> byRow;
  inside([&](app::RyMouseHandler&) {
    app::RyBarChart& shown = control().chart();
    for (const app::RyLogicNode* const node : shown.nodes().getAllNodes()) {
      std::optional<int> row = shown.placement().rowShowing(*node);
      const app::RyBarGroup* const group = shown.getGroupHandler().getMappedGroupForNode(node);
      if (!row && group) row = group->getStartRow();  // that is collapsed
      if (row) byRow.emplace(*row, app::toUtf8(node->getRecord()->getIDString()));
    }
  });
  for (const auto& [row, id] : byRow) text += id;
  for (const auto& [id, values] : describeNodes()) {
    // A node created since loading finds an empty entry and is therefore listed.
    if (values != loaded_[id]) text += ", " + id + ": " + values;
  }
  return text;
}

namespace {

enum class Way { pressAndRelease, withMoves, live };

// Cuts off the questions before the first report: "modifying 2 moved; modified 2 moved; " leaves
// "modified 2 moved; ". Without a report, size() is the smallest and the result is empty.
std::string reportsAmong(const std::string& events) {
  return events.substr(
      std::min({events.find("modified "), events.find("created "), events.size()}));
}

void checkDrag(const DragCase& c, Way way) {
  Dragger user(c.scene);
  if (c.before) c.before(user.chart);
  if (way == Way::live) user.useLiveUpdates();
  const auto drag = [&] {
    user.events.clear();
    user.drag(user.at(c.from), user.at(c.to), c.keys, way == Way::pressAndRelease ? 0 : 5);
  };

  // The refused drag goes first on the same chart, so the accepted one would also suffer from
  // anything it left behind.
  if (way != Way::withMoves) {
    const Snapshot before = user.snapshot();
    const auto accepts = std::exchange(user.refuses, [](const std::string&) { return true; });
    drag();
    EXPECT_TRUE(areSame(user.snapshot(), before));
    EXPECT_EQ(reportsAmong(user.events), "");
    user.refuses = accepts;
  }
  drag();
  EXPECT_EQ(user.outcome(), c.outcome);
  EXPECT_EQ(reportsAmong(user.events), c.reported);
  // Where something is reported, a question must have come as well; where nothing is, none may
  // have been asked.
  EXPECT_EQ(user.events == c.reported, c.reported.empty()) << "asked: " << user.events;
}

}  // namespace

void checkDrags(std::span<const DragCase> cases) {
  for (const DragCase& c : cases) {
    for (const Way way : {Way::pressAndRelease, Way::withMoves, Way::live}) {
      SCOPED_TRACE(testing::Message() << c.what << ", way " << static_cast<int>(way));
      const testing::TestResult& result =
          *testing::UnitTest::GetInstance()->current_test_info()->result();
      // Checks that hold add no part to the result, so a higher count means that this way failed.
      const int failures = result.total_part_count();
      checkDrag(c, way);
      if (result.total_part_count() > failures) break;  // the other ways would say the same
    }
  }
}

}  // namespace support
