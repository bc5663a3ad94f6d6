#include "app/model/chart/nodes/emphasis.h"

#include <algorithm>
#include <unordered_set>

#include "app/grouping/group.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/operations/group_grids.h"
#include "app/grouping/rows/logic_node.h"
#include "app/grouping/rows/node_grids.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/node_collections.h"
#include "app/model/chart/nodes/node_placement.h"
#include "app/scales/grids/date_line.h"
#include "app/scales/time_scale_handler.h"
#include "wrapper/chart.h"

namespace app {
namespace {

constexpr SnapTargets kSnapKinds[] = {SnapTargets::nodes, SnapTargets::nodeGrids,
                                      SnapTargets::groupGrids, SnapTargets::scale};

std::vector<RyBarGroup*> groupsOfDragged(const RyBarChart& chart,
                                         std::span<RyLogicNode* const> dragged) {
  std::vector<RyBarGroup*> groups;
  std::unordered_set<const RyBarGroup*> known;
  for (const RyLogicNode* const node : dragged) {
    RyBarGroup* const group = chart.getGroupHandler().getMappedGroupForNode(node, true);
    if (group && known.insert(group).second) groups.push_back(group);
  }
  return groups;
}

}  // namespace

bool Emphasis::begin(SnapTargets kinds, std::span<RyLogicNode* const> dragged, RyBarGroup* group) {
  end(kinds);
  const std::vector<RyBarGroup*> groups =
      group ? std::vector{group} : groupsOfDragged(chart_, dragged);
  if (has(kinds, SnapTargets::nodes)) nodes_ = findNeighbours(dragged, groups);
  if (has(kinds, SnapTargets::nodeGrids))
    nodeGridOwners_ = dragged.size() == 1 ? Nodes{dragged[0]} : Nodes{};
  if (has(kinds, SnapTargets::groupGrids)) groups_.assign(groups.begin(), groups.end());
  for (const SnapTargets kind : kSnapKinds) {
    if (has(kinds, kind) && mark(kind, true)) active_ |= kind;
  }
  return active_ != SnapTargets::none;
}

void Emphasis::end(SnapTargets kinds) {
  for (const SnapTargets kind : kSnapKinds) {
    if (has(kinds & active_, kind)) mark(kind, false);
  }
  active_ &= ~kinds;
}

// Without groups, all nodes are neighbours.
Emphasis::Nodes Emphasis::findNeighbours(std::span<RyLogicNode* const> dragged,
                                         std::span<RyBarGroup* const> groups) const {
  std::vector<RyLogicNode*> nodes;
  if (!chart_.isGrouped()) nodes = chart_.nodes().getNodeCollection();
  for (const RyBarGroup* const group : groups)
    std::ranges::copy(group->getNodes(), std::back_inserter(nodes));
  const std::unordered_set<const RyLogicNode*> moving(dragged.begin(), dragged.end());
  std::erase_if(nodes, [&](const RyLogicNode* node) {
    return moving.contains(node) || !chart_.placement().isNodeShown(*node);
  });
  return {nodes.begin(), nodes.end()};
}

bool Emphasis::mark(SnapTargets kind, bool on) {
  GfChart& chart = chart_.getGfChart();
  if (kind == SnapTargets::scale) {
    const bool lines = chart_.getDateLineHandler().switchElements(on);
    return chart_.getTimeScaleHandler().switchElements(on) || lines;
  }
  if (kind == SnapTargets::groupGrids) {
    std::vector<RyBarGroup*> groups;
    for (const Watched<RyBarGroup>& group : groups_)
      if (group.get()) groups.push_back(group.get());
    return updateGroupwiseGridsOfGroups(chart_.getGroupHandler(), groups, on);
  }
  bool any = false;
  for (const Watched<RyLogicNode>& owner : kind == SnapTargets::nodes ? nodes_ : nodeGridOwners_) {
    const RyLogicNode* const node = owner.get();
    if (!node) continue;
    if (kind == SnapTargets::nodes) {
      any |= chart.set(on ? ChartAttr::addNotchSource : ChartAttr::removeNotchSource, node) ==
             Result::ok;
    } else {
      for (const GridAndLineType type : kGridAndLineTypes)
        any |= markGridAndLineBases(chart, *node, type, on);
    }
  }
  return any;
}

}  // namespace app
