/*
 * Decides what a changed value of a level sets off. Some changes only leave a pending flag on the
 * level, while others act at once on its groups or on all rows. followLevelChange is the entry: it
 * notes the change, sorts out levels not in use, and then chooses by slot. Slots without a case of
 * their own end in renewRowsOfAllLevels, which also serves charts without groups.
 */
#include "app/grouping/operations/level_changes.h"

#include "app/grouping/display/row_look.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/operations/arranging.h"
#include "app/grouping/operations/group_grids.h"
#include "app/grouping/operations/ordering.h"
#include "app/grouping/rows/logic_node.h"
#include "app/grouping/rows/node_grids.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/arrangement.h"
#include "app/model/chart/nodes/node_collections.h"
#include "app/model/chart/nodes/node_placement.h"
#include "app/model/chart/update_suspension.h"

namespace app {
namespace {

using Level = RyBarGroupLevelInfo;

// The level of the nodes is in use in every state, that of the hierarchy only while the outline is
// on. Others are in use when their index is below the number of active levels: with 2 active,
// those at 0 and 1.
bool isLevelLayoutActive(const RyGroupHandler& groups, const Level& level) {
  switch (level.getElementType()) {
    case ElementType::nodeLevel:
      return true;
    case ElementType::hierarchy:
      return groups.getCurrentState() == RyBarGroupingState::hierarchy;
    default:
      return groups.indexOf(level) < groups.getNoOfActiveLevels();
  }
}

// Sort fields and sort directions each fill a run of kSortKeys slots. The slot after the end of a
// run no longer belongs to it.
bool isSlotOfOrder(Slot slot) {
  const auto isKeyFrom = [&](Slot first) {
    return slot >= first && slot < first + Level::kSortKeys;
  };
  return isKeyFrom(Level::kSortField) || isKeyFrom(Level::kSortDirection);
}

// Without their last key the nodes go back into the order in which they came.
void followOrderOfNodes(RyBarChart& chart, Slot slot) {
  // Relies on the slots of fields lying before those of directions. When nothing was sorted, a
  // changed field calls for a new layout, but a changed direction has no effect.
  if (!sortNodes(chart) && slot < Level::kSortDirection) relayoutAllNodes(chart);
}

void renewRowsWithoutGroups(RyGroupHandler& groups) {
  RyBarChart& chart = groups.getChart();
  bool haveGrids = doNodesHaveGrids(chart);
  for (const RyLogicNode* const node : chart.nodes().getAllNodes()) {
    const std::optional<int> row = chart.placement().positionOf(*node);
    // A node without a position has no row to renew.
    if (!row) continue;
    showRowOfUngroupedNode(chart, *node, *row);
    haveGrids |= node->hasGridAndLineBases();
  }
  updateNodeSeparationLines(chart);
  // Comes after the loop, when the rows have their new look. Either sign of grids is enough: that
  // of the nodes in general, or that of a single node.
  if (haveGrids) updateGridAndLineBases(groups);
}

}  // namespace

void followLevelChange(RyGroupHandler& groups, Level& level, Slot slot) {
  groups.noteChange();
  const bool isActive = isLevelLayoutActive(groups, level);
  if (slot == Level::kGroupBy || slot == Level::kGroupByOn) {
    // A level that isn't in use is flagged too if it could become active, since its field may be
    // what brings it into use.
    if (isActive || level.canBeActive()) {
      level.setAutomationUpdateFlag(PendingLevelChange::groupField, true);
    }
    return;
  }
  if (!isActive) return;
  if (isSlotOfOrder(slot)) {
    // The order of the nodes is followed at once, whereas that of groups waits behind a flag.
    if (&level == groups.getNodeLevelInfo()) return followOrderOfNodes(groups.getChart(), slot);
    return level.setAutomationUpdateFlag(PendingLevelChange::sorting, true);
  }

  // For the hierarchy this is −1, which the functions for a level take as well.
  const int index = groups.indexOf(level);
  switch (slot) {
    case Level::kGroupForEmptyEntry:
      return level.setAutomationUpdateFlag(PendingLevelChange::emptyEntries, true);
    case Level::kNodesInOneLine:
      return toggleNodesBelowInOneLineForLevel(groups, index);
    case Level::kNodesOverlaid:
      return arrangeNodesInGroupForLevel(groups, index);
    case Level::kGroupsCollapsed:
      return collapseExpandGroupForLevel(groups, index);
    case Level::kGroupNodeVisible:
      return groupNodesVisibleForLevel(groups, index);
    case Level::kCalendarField:
      return changeGroupCalendar(groups, index);
    case Level::kOverlaidSortField:
    case Level::kOverlaidSortDirection:
    case Level::kOptimizedSortField:
    case Level::kOptimizedSortDirection:
      return sortGroupRowsNodes(groups, index);
    default:
      // What has no case above may concern any part of a row, so all rows are renewed.
      return renewRowsOfAllLevels(groups);
  }
}

void changeHierarchyField(RyGroupHandler& groups, int field) {
  // Grouping stays off afterwards; switching it on again is left to the caller.
  if (groups.getCurrentState() == RyBarGroupingState::hierarchy) groups.groupNodes(false);
  groups.setHierarchyBy(field);
}

void renewRowsOfAllLevels(RyGroupHandler& groups) {
  RyBarChart& chart = groups.getChart();
  // A deferred update ends the call here, before any row is touched.
  if (chart.updates().defer(Update::groupLevels)) return;
  chart.updates().whileSuspended(
      [&] { chart.isGrouped() ? groups.relayoutAllGroups() : renewRowsWithoutGroups(groups); });
}

}  // namespace app
