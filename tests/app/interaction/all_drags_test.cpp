// What holds for every kind of drag.
#include "support/interaction/drag_checks.h"
#include "support/interaction/full_scene.h"

namespace support {
namespace {

using namespace gantt;
using app::Action;
using Mode = YcInteractionMode;
using Check = std::function<void(const std::function<User()>&, Stroke)>;

template <class Asking, class Telling>
Check by(EventOf<Asking> asking, EventOf<Telling> telling) {
  return [=](const std::function<User()>& make, Stroke stroke) {
    checkDrag(make, stroke, asking, telling);
  };
}

auto tool(Mode mode) {
  return [mode](YcGantt& chart) { chart.SetInteractionMode(mode); };
}

void groupByName(YcGantt& chart) {
  chart.SetArrangement(YcArrangementType::ycArrangementTypeGroupwise);
  chart.SetGroupingField(0, kName);
  chart.GroupNodes(true);
}

Stroke unseen(User::Point from, User::Point to) {
  return {.from = from, .to = to, .showsLive = false};
}

struct Kind {
  const char* name;
  Action action;
  Stroke stroke;
  Check check;
  std::function<void(YcGantt&)> prepare = [](YcGantt&) {};
};

void PrintTo(const Kind& kind, std::ostream* out) { *out << kind.name; }

std::vector<Kind> kinds() {
  using G = YcGantt;
  const Check node = by(&G::YcNodeModifying, &G::YcNodeModified);
  const Check newNode = by(&G::YcNodeCreating, &G::YcNodeCreated);
  const Check group = by(&G::YcGroupModifying, &G::YcGroupModified);
  const Check box = by(&G::YcBoxModifying, &G::YcBoxModified);
  const auto sideways = [](G& chart) { chart.SetVerticalNodeMovementAllowed(false); };
  const auto upright = [](G& chart) {
    chart.NodeByID("2").SetMoveMode(YcNodeMoveMode::ycNodeMoveModeY);
  };
  const auto byLayers = [](G& chart) { chart.SetAllLayersMovingTogetherAlways(false); };
  return {
      {"Move", Action::moveNode, {{541, 93}, {563, 134}}, node},
      {"MoveInRow", Action::moveNodeInRow, {{541, 93}, {563, 134}}, node, sideways},
      {"MoveVertically", Action::moveNodeVertical, {{541, 93}, {563, 134}}, node, upright},
      {"MoveLayer", Action::moveLayer, {{620, 93}, {642, 93}}, node, byLayers},
      {"ResizeLeft", Action::resizeLeft, {{516, 93}, {538, 93}}, node},
      {"ResizeRight", Action::resizeRight, {{643, 93}, {676, 93}}, node},
      {"MoveInTable", Action::moveNodeInTable, {{100, 63}, {100, 134}}, node},
      {"MoveToAnotherGroup", Action::moveNode, {{464, 93}, {486, 164}}, node, groupByName},
      {"MoveGroup", Action::moveGroupInDiagram, unseen({464, 63}, {464, 164}), group, groupByName},
      {"MoveGroupInTable", Action::moveGroupInTable, unseen({150, 63}, {150, 164}), group,
       groupByName},
      {"Copy", Action::copyNode, {{541, 93}, {563, 134}, User::kControl}, newNode},
      {"Create", Action::createNode, unseen({514, 153}, {547, 153}), newNode, tool(Mode::ycStamp)},
      {"Link",
       Action::createLink,
       {{541, 93}, {668, 123}},
       by(&G::YcLinkCreating, &G::YcLinkCreated),
       tool(Mode::ycPencil)},
      {"TableSash",
       Action::moveLeftTableSash,
       {{401, 100}, {306, 100}},
       by(&G::YcTableWidthResizing, &G::YcTableWidthResized)},
      {"HistogramSash",
       Action::moveHistogramSash,
       {{600, 276}, {600, 330}},
       by(&G::YcHistogramsHeightResizing, &G::YcHistogramsHeightResized)},
      {"Column",
       Action::resizeLeftTableColumn,
       {{193, 20}, {149, 20}},
       by(&G::YcColumnWidthResizing, &G::YcColumnWidthResized)},
      {"UnitWidth",
       Action::resizeUnitWidth,
       {{514, 30}, {624, 30}},
       by(&G::YcTimeScaleSectionRescaling, &G::YcTimeScaleSectionRescaled)},
      {"SectionStart",
       Action::moveSectionStart,
       {{800, 30}, {745, 30}},
       by(&G::YcTimeScaleSectionStartModifying, &G::YcTimeScaleSectionStartModified)},
      {"NumericScale",
       Action::resizeNumericUnitWidth,
       {{390, 390}, {390, 370}},
       by(&G::YcNumericScaleRescaling, &G::YcNumericScaleRescaled)},
      {"DateLine",
       Action::moveDateLine,
       {{701, 63}, {734, 63}},
       by(&G::YcDateLineModifying, &G::YcDateLineModified)},
      {"MoveBox", Action::moveBox, {{770, 162}, {790, 182}}, box},
      {"ResizeBox", Action::resizeBoxWidth, {{724, 162}, {690, 162}}, box},
      {"AnchorBox", Action::anchorBox, {{770, 162}, {541, 93}, User::kShift}, box},
      {"CreateBox",
       Action::createBox,
       {{450, 160}, {550, 190}},
       by(&G::YcBoxCreating, &G::YcBoxCreated),
       tool(Mode::ycCreateBox)},
  };
}

class EveryDrag : public testing::TestWithParam<Kind> {};

TEST_P(EveryDrag, IsReportedOnceOrLeavesNoTrace) {
  const Kind& kind = GetParam();
  const auto make = [&] {
    User user = withEverything();
    kind.prepare(user.chart);
    return user;
  };
  User user = make();
  user.press(kind.stroke.from, kind.stroke.keys);
  ASSERT_EQ(static_cast<int>(user.mouse().getRunningAction()), static_cast<int>(kind.action));
  kind.check(make, kind.stroke);
}

INSTANTIATE_TEST_SUITE_P(, EveryDrag, testing::ValuesIn(kinds()),
                         testing::PrintToStringParamName());

}  // namespace
}  // namespace support
