/*
 * Places, sorts and packs the nodes of an ungrouped chart in its diagram rows, and draws what
 * depends on the rows. Changes of position run while the chart's updates are suspended and end in
 * finishRows, which tops up the rows and renews the separation lines. Sorting first tries to move
 * whole rows and places the nodes anew only where that is impossible. Packing leaves the choice of
 * rows to packIntoRows, which knows only indexes, and translates these into diagram rows.
 */
#include "app/grouping/rows/bar_layouter.h"

#include <algorithm>
#include <ranges>
#include <unordered_map>

#include "app/appearance/tables/band_box.h"
#include "app/data/sort_handler.h"
#include "app/elements/engine_context.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/rows/bar_row.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/dates/node_dates.h"
#include "app/model/chart/nodes/arrangement.h"
#include "app/model/chart/nodes/filtered_rows.h"
#include "app/model/chart/nodes/node_placement.h"
#include "app/model/chart/raster/diagram_rows.h"
#include "app/model/chart/update_suspension.h"
#include "app/model/document/project.h"
#include "app/model/links/chart_links.h"
#include "wrapper/appearance.h"
#include "wrapper/chart.h"

namespace app {
namespace {

// A column of a table keeps its boxes in order, which is cheap only where they come and go at its
// end.
void liftTableRows(const RyBarChart& chart, std::vector<RyLogicNode*> nodes) {
  // Sorted by row and then walked backwards, the boxes leave each column from its end.
  chart.placement().sortNodesByRowNumber(nodes);
  for (const RyLogicNode* const node : nodes | std::views::reverse) {
    for (const RyTablePosition side : kTablePositions) {
      RyBandBox* const box = node->getBandBox(side);
      if (box && box->get(BoxAttr::isPlaced)) box->set(BoxAttr::placeAt, nullptr);
    }
  }
}

// Where each node has a row to itself, the rows get into the order of the nodes with all that they
// show. False, and nothing is done, elsewhere.
bool moveRowsInOrder(RyBarChart& chart, const std::vector<RyLogicNode*>& nodes) {
  const std::optional<std::vector<RyLogicNode*>> byRow = nodesByRow(chart);
  if (!byRow || byRow->empty() || byRow->size() != nodes.size()) return false;
  const int first = chart.rows().getFirstDiagramRow();
  std::unordered_map<const RyLogicNode*, int> rows;
  // The map's size before the insertion serves as the running index. With first row 2 and nodes A,
  // B, C in rows 2, 3, 4, the wanted order C, A, B becomes 4, 2, 3 below.
  for (const RyLogicNode* const node : *byRow) rows.emplace(node, first + std::ssize(rows));

  std::vector<int> order;
  for (const RyLogicNode* const node : nodes) {
    const auto present = rows.find(node);
    // A node without a row in the map makes the caller place all nodes anew; nothing has been
    // moved by then.
    if (present == rows.end()) return false;
    order.push_back(present->second);
  }
  if (std::ranges::is_sorted(order)) return true;
  chart.getGfChart().moveRows(order, first - 1);
  chart.links().routeAllLinks();
  chart.updates().updatePanes(PaneUpdate::tables);  // other rows have come into sight
  return true;
}

}  // namespace

void RyBarLayouter::placeNodesInRows(std::span<RyLogicNode* const> nodes) {
  chart_.updates().whileSuspended([&] {
    chart_.placement().positionNodes(nodes, chart_.rows().getFirstDiagramRow());
    finishRows();
  });
}

void RyBarLayouter::sortNodes(std::vector<RyLogicNode*> nodes, const RySortHandler& order) {
  order.sort(chart_.getProject().getDataTableHandler(), nodes);
  // The layout is held only once the fallback is needed, which is why the suspension below starts
  // with updates alone. Table boxes are lifted before the nodes are placed, so that they can be
  // appended again in row order.
  const auto moveNodes = [&] {
    if (moveRowsInOrder(chart_, nodes)) return finishRows();
    chart_.updates().holdLayoutIfSuspended();
    liftTableRows(chart_, nodes);
    placeNodesInRows(nodes);
  };
  chart_.updates().whileSuspended(moveNodes, Hold::updatesOnly);
  chart_.placement().sortedRows().noteSorted(order);
}

void RyBarLayouter::optimizeRows(std::span<RyLogicNode* const> nodes, PackFrom direction) {
  const auto spanOf = [&](const GfNode* node) {
    return chart_.dates().getNodeStartEnd(*node).value_or(DateSpan{});
  };
  DiagramRows& rows = chart_.rows();
  const int first = rows.getFirstDiagramRow();
  // Index 0 is the row where packing begins. With first row 1 and 5 rows, packing from the bottom
  // maps 0 to row 5 and 4 to row 1. The number of rows is read at each call, so the mapping
  // follows rows that are inserted later.
  const auto rowAt = [&](int index) {
    return direction == PackFrom::top ? first + index
                                      : first + rows.getNoOfDiagramRows() - 1 - index;
  };

  chart_.updates().whileSuspended([&] {
    chart_.placement().sortedRows().forget();
    // All nodes leave their rows before these are read, or their own old bars would count as fixed
    // and block them.
    for (RyLogicNode* const node : nodes) chart_.placement().takeNodeOut(*node);
    std::vector<RyBarRow> present;
    for (int index = 0; index < rows.getNoOfDiagramRows(); ++index) {
      std::vector<DateSpan> fixed;
      std::ranges::transform(chart_.placement().getNodesInRow(rowAt(index)),
                             std::back_inserter(fixed), spanOf);
      present.emplace_back(std::move(fixed));
    }
    std::vector<DateSpan> bars;
    std::ranges::transform(nodes, std::back_inserter(bars), spanOf);
    const std::vector<int> indexes = packIntoRows(bars, std::move(present));

    // The highest index decides: with 3 rows and a highest index of 4, 2 are missing. The maximum
    // of an empty range is undefined, hence the separate case for no nodes.
    const int missing =
        (indexes.empty() ? 0 : std::ranges::max(indexes) + 1) - rows.getNoOfDiagramRows();
    // New rows go to the end that packing reaches last. From the bottom that is above the first
    // row, so the present rows shift down and their indexes still lead to them.
    rows.insertDiagramRows(direction == PackFrom::top ? first + rows.getNoOfDiagramRows() : first,
                           missing);
    for (std::size_t i = 0; i < nodes.size(); ++i)
      chart_.placement().positionNode(*nodes[i], rowAt(indexes[i]));
    finishRows();
  });
}

void RyBarLayouter::finishRows() {
  chart_.rows().topUpRows();
  // Qualified because the member function of the same name would otherwise hide the free one.
  app::updateNodeSeparationLines(chart_);
}

bool RyBarLayouter::updateNodeSeparationLines(int nodesPerLine, bool withLines, int fromRow,
                                              int toRow) {
  if (nodesPerLine < 1) return false;
  DiagramRows& rows = chart_.rows();
  const GfHighlight& line =
      chart_.getGroupHandler().getNodeLevelInfo()->provideGfHighlight(chart_.context());
  const int first = rows.getFirstDiagramRow();
  const int last = std::min(toRow, first + rows.getNoOfDiagramRows() - 1);
  fromRow = std::max(fromRow, first);
  const RowLines below{.endSeparatorHilite = line.getHandle(), .separators = SeparatorKind::atEnd};
  const auto draw = [&](int row, int count, bool hasLine) {
    chart_.getGfChart().setRowLines(row, count, hasLine ? below : RowLines());
  };
  // If all rows look alike, one call covers the whole range. Default RowLines take away lines
  // drawn earlier.
  if (!withLines || nodesPerLine == 1) {
    draw(fromRow, last - fromRow + 1, withLines);
    return true;
  }
  // Counted from the first diagram row, not from `fromRow`, so that a partial update puts the
  // lines where a full one would. With first row 1 and 3 nodes to a line, rows 3, 6 and 9 get one.
  for (int row = fromRow; row <= last; ++row) draw(row, 1, (row - first + 1) % nodesPerLine == 0);
  return true;
}

void RyBarLayouter::updateGridAndLineBases(GridSteps steps, GridSelection which) {
  for (int row = chart_.rows().getFirstDiagramRow(), end = chart_.rows().getFirstFreeRow();
       row < end; ++row) {
    for (RyLogicNode* const node : chart_.placement().getOwnersOfRow(row)) {
      // Removal precedes adding, so that a node's new grids are not removed again, and placing
      // comes last to include them.
      if (steps.remove) removeGridAndLineBases(chart_, *node, which);
      if (steps.add) addGridAndLineBases(chart_, *node, which);
      if (steps.place) updateGridAndLineBasePositions(chart_, *node, which);
    }
  }
}

}  // namespace app
