/*
 * Moves the selection from row to row, or extends it from its anchor. The start is the current
 * node of the selected range or, without a row for it, the range's last row; from there findOwner
 * walks up or down to a row that has an owner. The selecting itself ends in the inner selectOnly,
 * which replaces the whole selection and notes the new range for the next step. When no owner is
 * found, the selection stays as it is.
 */
#include "app/model/chart/nodes/keyboard_selection.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "app/grouping/group.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/operations/selection.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/node_placement.h"
#include "app/model/chart/raster/diagram_rows.h"
#include "app/model/selection/selection.h"

namespace app {
namespace {

// A node that is not to be seen counts as in the row of the nearest group around it that is.
std::optional<int> rowForSelecting(const RyBarChart& chart, const RyLogicNode& node) {
  if (const std::optional<int> row = chart.placement().positionOf(node)) return row;
  const RyBarGroup* group = chart.getGroupHandler().getMappedGroupForNode(&node);
  while (group && !group->isShown()) group = group->getParent();
  // The root stands for no row, so a node with only the root left around it has none.
  return group && !group->isRoot() ? std::optional(group->getStartRow()) : std::nullopt;
}

void selectOnly(RyBarChart& chart, const std::vector<RyLogicNode*>& nodes, RyLogicNode* anchor,
                RyLogicNode* current) {
  RyGroupHandler& groups = chart.getGroupHandler();
  // Nodes and groups are deselected separately, so both calls are needed to start from nothing.
  chart.selection().clearSelection();
  deselectAllGroups(groups);
  for (RyLogicNode* const node : nodes) {
    if (RyBarGroup* const group = chart.placement().getHeadedGroup(*node)) {
      // A node that heads a group is selected as that group; shift keeps what the loop has
      // selected before.
      selectGroup(groups, *group, {.shift = true});
    } else {
      chart.selection().selectNode(*node, SelectMode::extend);
    }
  }
  // Set last, so that it holds whatever the clearing and selecting above do to the range.
  chart.selection().setRange({anchor, current});
}

// Who owns the next row that has an owner, or null.
RyLogicNode* findOwner(RyBarChart& chart, int row, int direction) {
  const int first = chart.rows().getFirstDiagramRow();
  const int end = chart.rows().getFirstFreeRow();
  // A start outside the rows in use ends the loop at once, so callers may step past either end and
  // get null.
  for (; row >= first && row < end; row += direction) {
    const std::vector<RyLogicNode*> nodes = chart.placement().getOwnersOfRow(row);
    if (!nodes.empty()) return nodes.front();
  }
  return nullptr;
}

// At an end of the diagram the other neighbour.
RyLogicNode* findNeighbourOfGap(RyBarChart& chart, int row, int direction) {
  // The gap lies above `row`. With 12 given and 8 as the first free row, the search upwards must
  // start at 7; from 11 it would end at once.
  row = std::min(row, chart.rows().getFirstFreeRow());
  RyLogicNode* const above = findOwner(chart, row - 1, -1);
  RyLogicNode* const below = findOwner(chart, row, 1);
  // Moving up prefers the node above and moving down the one below; the other serves when that is
  // missing.
  return (direction < 0 && above) || !below ? above : below;
}

RyLogicNode* findNext(RyBarChart& chart, int direction) {
  const SelectedRange& range = chart.selection().getRange();
  const RyLogicNode* const current = range.current.get();
  // The current node may be gone or have no row to be seen in; then the last row is the starting
  // point.
  if (const std::optional<int> row = current ? rowForSelecting(chart, *current) : std::nullopt) {
    return findOwner(chart, *row + direction, direction);
  }
  return range.lastRow ? findNeighbourOfGap(chart, *range.lastRow, direction) : nullptr;
}

RyLogicNode* goOnTo(RyBarChart& chart, RyLogicNode* next, bool extend) {
  if (next) extend ? selectRowsUpTo(chart, *next) : selectOnly(chart, {next}, next, next);
  return next;
}

}  // namespace

bool canMoveSelection(const RyBarChart& chart) {
  const SelectedRange& range = chart.selection().getRange();
  // Asks for the same starting points as findNext. True does not mean that there is a further row
  // in either direction.
  return range.lastRow || (range.current.get() && rowForSelecting(chart, *range.current.get()));
}

RyLogicNode* moveSelection(RyBarChart& chart, RowStep step, bool extend) {
  return goOnTo(chart, findNext(chart, step == RowStep::up ? -1 : 1), extend);
}

RyLogicNode* moveSelectionTo(RyBarChart& chart, int row, bool extend) {
  // The gap below `row` searched upwards tries `row` itself first: for 4 it looks at 4, 3 and so
  // on, and only then from 5 down.
  return goOnTo(chart, findNeighbourOfGap(chart, row + 1, -1), extend);
}

RyLogicNode* selectFirstRow(RyBarChart& chart, int from) {
  RyLogicNode* const first = findOwner(chart, from, 1);
  if (first) selectOnly(chart, {first}, first, first);
  return first;
}

void selectOnly(RyBarChart& chart, const std::vector<RyLogicNode*>& nodes) {
  if (!nodes.empty()) selectOnly(chart, nodes, nodes.front(), nodes.back());
}

void selectRowsUpTo(RyBarChart& chart, RyLogicNode& node) {
  // Without an anchor the node becomes its own, and only its row is selected.
  RyLogicNode* const anchor = chart.selection().getAnchor() ? chart.selection().getAnchor() : &node;
  const std::optional<int> to = rowForSelecting(chart, node);
  const std::optional<int> from = rowForSelecting(chart, *anchor);
  // If either end has no row there is no span to fill, and the node alone starts a new range.
  if (!to || !from) return selectOnly(chart, {&node}, &node, &node);
  std::vector<RyLogicNode*> nodes;
  // Works in both directions: an anchor in row 7 and a node in row 4 select rows 4 to 7. Rows
  // without owners add nothing.
  for (int row = std::min(*from, *to); row <= std::max(*from, *to); ++row) {
    std::ranges::copy(chart.placement().getOwnersOfRow(row), std::back_inserter(nodes));
  }
  // The anchor is passed on unchanged, so the next extension spans from the same node and can also
  // shrink the selection.
  selectOnly(chart, nodes, anchor, &node);
}

}  // namespace app
