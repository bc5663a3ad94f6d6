/*
 * Marks in the engine what dragged nodes can snap to, and takes the marks back afterwards. begin
 * collects the targets of each kind, mark switches one kind on or off, and active_ keeps the kinds
 * for which something was marked, so that end undoes just those. Neighbours work the other way
 * round: they stay offered from drag to drag, and marking takes the dragged nodes out of them for
 * a while. The lists watch their objects, since some may be gone by the time of end.
 */
#include "app/model/chart/nodes/emphasis.h"

#include <algorithm>
#include <ranges>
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
  // Each group comes once, in the order in which the nodes lead to it: nodes of A, B and A give A,
  // B. Nodes without a group add nothing.
  std::vector<RyBarGroup*> groups;
  std::unordered_set<const RyBarGroup*> known;
  for (const RyLogicNode* const node : dragged) {
    RyBarGroup* const group = chart.getGroupHandler().getMappedGroupForNode(node, true);
    if (group && known.insert(group).second) groups.push_back(group);
  }
  return groups;
}

}  // namespace

void Emphasis::begin(SnapTargets kinds, std::span<RyLogicNode* const> dragged, RyBarGroup* group) {
  // Has to come first, because switching off works on the lists of the previous drag, which are
  // overwritten below.
  end(kinds);
  const std::vector<RyBarGroup*> groups =
      group ? std::vector{group} : groupsOfDragged(chart_, dragged);
  if (has(kinds, SnapTargets::nodes)) dragged_ = offerNeighbours(groups, dragged);
  // Only a node that is dragged alone has its own grids marked. For several the list is empty,
  // mark answers false and the kind stays inactive.
  if (has(kinds, SnapTargets::nodeGrids))
    nodeGridOwners_ = dragged.size() == 1 ? Nodes{dragged[0]} : Nodes{};
  if (has(kinds, SnapTargets::groupGrids)) groups_.assign(groups.begin(), groups.end());
  for (const SnapTargets kind : kSnapKinds) {
    if (has(kinds, kind) && mark(kind, true)) active_ |= kind;
  }
}

void Emphasis::end(SnapTargets kinds) {
  for (const SnapTargets kind : kSnapKinds) {
    // Kinds that are not active are passed over, so a second call changes nothing.
    if (has(kinds & active_, kind)) mark(kind, false);
  }
  active_ &= ~kinds;
}

Emphasis::Nodes Emphasis::offerNeighbours(std::span<RyBarGroup* const> groups,
                                          std::span<RyLogicNode* const> dragged) {
  const bool areAll = !chart_.isGrouped() && !chart_.nodes().isFiltered();
  // Everything is offered already, so all dragged nodes are among it and no list need be compared.
  // noteNewNode ends this when a node is added.
  if (areAll && areAllOffered_) return {dragged.begin(), dragged.end()};
  std::vector<RyLogicNode*> neighbours = findNeighbours(groups);
  // The dragged nodes are offered too and stay in offered_; mark takes them from the engine and
  // later gives them back.
  offer(neighbours);
  areAllOffered_ = areAll;
  const std::unordered_set<const RyLogicNode*> moving(dragged.begin(), dragged.end());
  std::erase_if(neighbours, [&](const RyLogicNode* node) { return !moving.contains(node); });
  return {neighbours.begin(), neighbours.end()};
}

// Without groups, all nodes are. The engine finds no edges of those that no row shows.
std::vector<RyLogicNode*> Emphasis::findNeighbours(std::span<RyBarGroup* const> groups) const {
  if (!chart_.isGrouped()) return chart_.nodes().getNodeCollection();
  std::vector<RyLogicNode*> nodes;
  for (const RyBarGroup* const group : groups)
    std::ranges::copy(group->getNodes(), std::back_inserter(nodes));
  return nodes;
}

// Both lists have the same order, so what they begin and end with stays offered.
void Emphasis::offer(std::span<RyLogicNode* const> nodes) {
  const auto isSame = [](const Watched<RyLogicNode>& offered, const RyLogicNode* node) {
    return offered.get() == node;
  };
  // With A, B, C, D offered and A, C, D wanted, the comparison from the front stops at B and C,
  // and the one from the back matches D and C. Only B leaves, and none comes.
  const auto [firstOld, firstNew] = std::ranges::mismatch(offered_, nodes, isSame);
  const auto [lastOld, lastNew] = std::ranges::mismatch(
      std::ranges::subrange(firstOld, offered_.end()) | std::views::reverse,
      std::ranges::subrange(firstNew, nodes.end()) | std::views::reverse, isSame);
  // base() turns the reverse position into the end of the forward range, one past the last node
  // that differs.
  const std::ranges::subrange leaving(firstOld, lastOld.base());
  const std::ranges::subrange coming(firstNew, lastNew.base());

  GfChart& chart = chart_.getGfChart();
  // A node that is gone cannot be named to the engine; its entry just falls out of the list below.
  for (const Watched<RyLogicNode>& node : leaving)
    if (node.get()) chart.set(ChartAttr::removeNotchSource, node.get());
  for (const RyLogicNode* const node : coming) chart.set(ChartAttr::addNotchSource, node);
  // erase answers the place of the gap, where the new ones go in, so offered_ has the order of
  // `nodes` again for the next comparison.
  offered_.insert(offered_.erase(leaving.begin(), leaving.end()), coming.begin(), coming.end());
}

// Answers whether there was something to mark, which begin needs to set active_.
bool Emphasis::mark(SnapTargets kind, bool on) {
  GfChart& chart = chart_.getGfChart();
  if (kind == SnapTargets::scale) {
    // Both handlers have to be switched, so the first answer is stored before the "or", which
    // could otherwise skip one call.
    const bool lines = chart_.getDateLineHandler().switchElements(on);
    return chart_.getTimeScaleHandler().switchElements(on) || lines;
  }
  if (kind == SnapTargets::groupGrids) {
    std::vector<RyBarGroup*> groups;
    for (const Watched<RyBarGroup>& group : groups_)
      if (group.get()) groups.push_back(group.get());
    return updateGroupwiseGridsOfGroups(chart_.getGroupHandler(), groups, on);
  }
  if (kind == SnapTargets::nodes) {
    // On and off look swapped because a dragged node must not snap to itself: marking removes it
    // as a source, and unmarking adds it again.
    for (const Watched<RyLogicNode>& node : dragged_)
      if (node.get())
        chart.set(on ? ChartAttr::removeNotchSource : ChartAttr::addNotchSource, node.get());
    // Empty when none of the dragged nodes was offered; then there is nothing to give back at the
    // end.
    return !dragged_.empty();
  }
  bool any = false;
  for (const Watched<RyLogicNode>& node : nodeGridOwners_) {
    if (!node.get()) continue;
    for (const GridAndLineType type : kGridAndLineTypes)
      any |= markGridAndLineBases(chart, *node.get(), type, on);
  }
  return any;
}

}  // namespace app
