/*
 * Reads and sets the height of a bar within a packed row. Both functions that take a node first
 * ask packedRowOf for its row, and without one they leave the chart alone. A depth becomes a world
 * height by adding the top of the row, as y grows downwards here.
 */
#include "app/interaction/bars/rows/sub_rows.h"

#include <algorithm>

#include "app/grouping/group.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/rows/logic_node.h"
#include "app/grouping/tree/group_tree.h"
#include "app/interaction/bars/rows/row_pointing.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/node_placement.h"
#include "app/model/chart/raster/diagram_rows.h"
#include "app/settings/parameters.h"
#include "wrapper/chart.h"

namespace app {
namespace {

std::optional<int> packedRowOf(RyBarChart& chart, const RyLogicNode& node) {
  const GroupEntry* const entry = chart.getGroupHandler().tree().entryOf(&node);
  const bool isPacked =
      entry && entry->showing == Showing::inSharedRow && hostOf(*entry).areNodesOptimized();
  return isPacked ? chart.placement().positionOf(node) : std::nullopt;
}

int32_t heightOf(RyBarChart& chart, const RyLogicNode& node, BoxMeasure point) {
  return node.getCoord(chart.getGfChart(), point).value_or(Point{}).y;
}

}  // namespace

bool userChoosesSubRows(RyBarChart& chart) {
  return chart.isGrouped() &&
         !chart.getParameterData().getFlag(ParameterFlag::optimizationOnInteractions);
}

bool isOtherSubRow(RyBarChart& chart, const RyLogicNode& node, int32_t depth) {
  const std::optional<int> row = packedRowOf(chart, node);
  if (!row) return false;
  // With the row's top at 100 and a bar from 120 to 140, depth 45 gives y 145, which is outside.
  // Depth 20 meets the bar's edge, and that still counts as its own sub-row.
  const int32_t y = pointOfRow(chart, *row, CellAnchor::start).y + depth;
  return y < heightOf(chart, node, BoxMeasure::topLeft) ||
         y > heightOf(chart, node, BoxMeasure::bottomRight);
}

void placeInSubRow(RyBarChart& chart, RyLogicNode& node, std::optional<int32_t> depth) {
  const std::optional<int> row = packedRowOf(chart, node);
  if (!row) return;
  const int32_t top = pointOfRow(chart, *row, CellAnchor::start).y;
  const int32_t bottom = pointOfRow(chart, *row, CellAnchor::end).y;
  const int32_t y = depth ? top + *depth : heightOf(chart, node, BoxMeasure::center);

  GfChart& engine = chart.getGfChart();
  GfPointPosition point(engine);
  // Keeps the point one unit inside the row: with top 100 and bottom 140, depth 60 gives 160,
  // which is cut to 139.
  point.setViaWorldCoordinates(
      {pointOfRow(chart, *row, CellAnchor::center).x, std::max(top + 1, std::min(y, bottom - 1))});
  engine.set(ChartAttr::pointChoosesSubRow, true);
  // Resets the switch even when placeAt throws, so that later placements don't inherit it.
  const OnExit asBefore([&] { engine.set(ChartAttr::pointChoosesSubRow, false); });
  node.in(engine).set(ChartNodeAttr::placeAt, &point);
}

void forgoPacking(RyBarChart& chart) {
  chart.getGroupHandler().tree().marks().takeAll(Mark::packing);
}

}  // namespace app
