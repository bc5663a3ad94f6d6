/*
 * Follows a changed filter by removing the rows of nodes that leave and inserting rows for those
 * that come, instead of laying out everything. exchangeFilteredRows first checks, without changing
 * anything, that the rows can be matched with the wanted nodes; on false the caller has to lay out
 * anew. An outline takes its own way through its groups. giveRowsToWaitingNodes uses the same
 * exchange when the rows have run out.
 */
#include "app/model/chart/nodes/filtered_rows.h"

#include <algorithm>
#include <optional>
#include <ranges>
#include <span>
#include <vector>

#include "app/data/record.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/operations/outline_filter.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/dates/node_layers.h"
#include "app/model/chart/nodes/arrangement.h"
#include "app/model/chart/nodes/node_changes.h"
#include "app/model/chart/nodes/node_collections.h"
#include "app/model/chart/nodes/node_placement.h"
#include "app/model/chart/raster/diagram_rows.h"
#include "app/model/chart/update_suspension.h"
#include "app/settings/parameters.h"
#include "wrapper/chart.h"

namespace app {
namespace {

using Nodes = std::vector<RyLogicNode*>;

// Where records make their nodes late, or links bring nodes along, more than rows can change.
bool changesOnlyRows(RyBarChart& chart) {
  return !chart.nodes().areInterfaceNodesShown() &&
         !chart.getParameterData().getFlag(ParameterFlag::extendedDataTables);
}

void followNewNodes(RyBarChart& chart, const Nodes& newNodes) {
  for (RyLogicNode* const node : newNodes) chart.changes().datesChanged(*node);
  chart.rows().topUpRows();
  chart.layers().applyOverlapLayer();
  chart.updates().updatePanes(PaneUpdate::rows);
}

// False when the outline has to be laid out anew.
bool exchangeRowsOfOutline(RyBarChart& chart) {
  RyGroupHandler& groups = chart.getGroupHandler();
  // Without a root no outline is built that could be changed, and while an update is owed the one
  // there is may be out of date.
  if (!groups.getRoot() || chart.updates().isOwed(Update::outline)) return false;
  chart.updates().whileSuspended([&] {
    chart.changes().allChanged(Shared::shownNodes);
    const Nodes newNodes = showOtherNodes(groups);
    // Nodes may come back into a row while they are in the chart already; those are not adopted a
    // second time.
    for (RyLogicNode* const node : newNodes)
      if (!chart.placement().isInChart(*node)) chart.placement().adoptNode(*node);
    chart.placement().leaveOutHiddenNodes();
    followNewNodes(chart, newNodes);
  });
  return true;
}

// From the last row up, where the boxes of a table go cheaply. The engine keeps rows in use.
void hide(RyBarChart& chart, std::span<RyLogicNode* const> leaving) {
  for (RyLogicNode* const node : leaving | std::views::reverse) {
    chart.placement().takeNodeOut(*node);
    chart.placement().leaveOut(*node);
  }
  // The whole range is named, yet only the rows just vacated go, since the nodes that stay still
  // use theirs.
  DiagramRows& rows = chart.rows();
  if (!leaving.empty())
    rows.deleteDiagramRows(rows.getFirstDiagramRow(), rows.getNoOfDiagramRows());
}

// New rows for nodes that follow each other.
void show(RyBarChart& chart, std::span<RyLogicNode* const> nodes, int row) {
  // The rows must be there before the nodes are positioned in them. Two nodes at row 5 get rows 5
  // and 6, and what stood in 5 moves on to 7.
  chart.rows().insertDiagramRows(row, static_cast<int>(nodes.size()));
  for (RyLogicNode* const node : nodes) chart.placement().adoptNode(*node);
  chart.placement().positionNodes(nodes, row);
  updateNodeSeparationLines(chart, row, static_cast<int>(nodes.size()));
}

}  // namespace

std::optional<Nodes> nodesByRow(RyBarChart& chart) {
  const int first = chart.rows().getFirstDiagramRow();
  // One entry for each row in use, null until its node is found.
  Nodes byRow(static_cast<std::size_t>(chart.rows().getFirstFreeRow() - first));
  for (RyLogicNode* const node : chart.nodes().getAllNodes()) {
    const std::optional<int> row = chart.placement().positionOf(*node);
    // Nodes without a row, such as those that are filtered out, do not count against the result.
    if (!row) continue;
    const auto index = static_cast<std::size_t>(*row - first);
    // A row before the first one gives a negative difference, which becomes a huge index, so one
    // comparison covers both ends. An entry that is taken means two nodes share the row.
    if (index >= byRow.size() || byRow[index]) return std::nullopt;
    byRow[index] = node;
  }
  if (std::ranges::find(byRow, nullptr) != byRow.end()) return std::nullopt;
  return byRow;
}

bool exchangeFilteredRows(RyBarChart& chart) {
  if (!changesOnlyRows(chart)) return false;
  if (chart.isOutline()) return exchangeRowsOfOutline(chart);
  if (!keepsOrderOfRecords(chart)) return false;
  std::optional<Nodes> present = nodesByRow(chart);
  if (!present) return false;
  const Nodes wanted = chart.nodes().getNodeCollection();
  const auto isWanted = [&](const RyLogicNode* node) { return chart.nodes().contains(*node); };
  // The partition is stable, so both parts keep the order of their rows. `staying` and `leaving`
  // point into `present`, which must not change from here on.
  const auto leaving = std::ranges::stable_partition(*present, isWanted);
  const std::span<RyLogicNode* const> staying(present->begin(), leaving.begin());

  const auto rankOf = [](const RyLogicNode* node) { return node->getRecord()->getRank(); };
  // The search below only goes forward through `wanted`. A node standing out of the order of
  // records would not be found there, so such rows are left to a full layout.
  if (!std::ranges::is_sorted(staying, {}, rankOf)) return false;

  chart.placement().sortedRows().forget();
  const auto exchange = [&] {
    chart.changes().allChanged(Shared::shownNodes);
    hide(chart, leaving);
    Nodes newNodes;
    int row = chart.rows().getFirstDiagramRow();
    auto first = wanted.begin();
    // Shows the nodes between two that stay, then steps over them and the one that stays. With A
    // to E wanted and B and D staying from row 0 on, A goes into row 0, C into row 2 and E into
    // row 4.
    const auto showBefore = [&](auto next) {
      if (next != first) show(chart, {first, next}, row);
      newNodes.insert(newNodes.end(), first, next);
      row += static_cast<int>(next - first) + 1;
    };
    for (const RyLogicNode* const node : staying) {
      const auto next = std::find(first, wanted.end(), node);
      showBefore(next);
      first = next + 1;
    }
    showBefore(wanted.end());
    followNewNodes(chart, newNodes);
    // Rows that have gone can shift lines that stand below every few rows, so these are renewed
    // from the top. With a line below every row the 0 ends the call at once.
    updateNodeSeparationLines(chart, 0, /*newRows=*/0);
  };
  // Those that leave plus those that are new: 2 leaving, 7 wanted and 3 staying make 2 + 4 = 6.
  // With none nothing is touched, and the answer is still true.
  const std::size_t changes = leaving.size() + wanted.size() - staying.size();
  if (changes > 0) chart.updates().whileChanging(changes, exchange);
  return true;
}

void giveRowsToWaitingNodes(RyBarChart& chart) {
  if (!chart.rows().lacksRows()) return;
  if (chart.rows().takeChangeWhileFull()) {
    // Groups always need the full layout here; other nodes only if the exchange refuses.
    if (chart.isGrouped() || !exchangeFilteredRows(chart)) relayoutAllNodes(chart);
    chart.rows().takeChangeWhileFull();  // that was one itself
  }
  const auto waits = [&](const GfNode* node) { return !chart.placement().isNodeShown(*node); };
  // With groups the missing rows are counted, so 120 needed and 100 there make 20; without them it
  // is the nodes that have no place.
  const int waiting =
      chart.isGrouped()
          ? std::max(chart.getGroupHandler().getNoOfRows() - chart.rows().getNoOfDiagramRows(), 0)
          : static_cast<int>(std::ranges::count_if(chart.nodes().getNodeCollection(), waits));
  chart.rows().tellOfMissingRows(waiting);
}

}  // namespace app
