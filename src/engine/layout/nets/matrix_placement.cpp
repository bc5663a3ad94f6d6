/*
 * Fills a block of cells, about square, at one end of a chart with nodes that have no place. The
 * place decides the axis and the end. New bands are made on that axis, while the bands that cross
 * them are the chart's own first ones, with more added where these run out. The nodes then fill
 * the new bands one after another, in the order given.
 */
#include "engine/layout/nets/matrix_placement.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "engine/core/chart/chart.h"
#include "engine/core/project/placing.h"
#include "engine/raster/raster.h"

namespace engine {
namespace {

// The ranks of a net leave a band between them.
int spacingOf(const YcChart& chart, Axis axis) {
  return chart.isNetChart() && axis != chart.getOrientation() ? 2 : 1;
}

// The first bands for nodes, with new ones where the chart has too few.
std::vector<YcBand*> bandsAcrossMatrix(YcChart& chart, Axis axis, int count) {
  const int spacing = spacingOf(chart, axis);
  std::vector<YcBand*> bands;
  YcBand* band = nullptr;
  for (int passed = 0; std::ssize(bands) < count; ++passed) {
    band = chart.getRaster().getNextBand(axis, band, BandType::nodes);
    if (!band) band = chart.createBand(axis, Placement::atEnd, nullptr);
    // With a spacing of 2, bands 0, 2 and 4 are taken, and 1 and 3 stay free between them.
    if (passed % spacing == 0) bands.push_back(band);
  }
  return bands;
}

// In the order of the chart.
std::vector<YcBand*> addMatrixBands(YcChart& chart, Axis axis, int count, Placement end) {
  YcRaster& raster = chart.getRaster();
  raster.deleteEmptyBands(axis, end);
  std::vector<YcBand*> bands;
  while (std::ssize(bands) < count) {
    // The first node band of a raster has no neighbour to keep a gap from.
    const int added = raster.getFirstBand(axis, BandType::nodes) ? spacingOf(chart, axis) : 1;
    for (int gap = 1; gap < added; ++gap) chart.createBand(axis, end, nullptr);
    bands.push_back(chart.createBand(axis, end, nullptr));
  }
  // At the start, the band made last stands first.
  if (end == Placement::atStart) std::ranges::reverse(bands);
  return bands;
}

}  // namespace

int matrixWidth(int count, const YcChart& chart, MatrixPlace place) {
  const double side = std::sqrt(count);
  const bool alongFlow = axisOf(place) == chart.getOrientation();
  // Of 10 nodes, 4 share a band along the flow, else 3. The least is 1, as the width serves as a
  // divisor.
  return std::max(static_cast<int>(alongFlow ? std::ceil(side) : side), 1);
}

void placeNodesInMatrix(YcChart& chart, std::span<YcStructNode* const> nodes, MatrixPlace place) {
  if (nodes.empty()) return;
  const int count = static_cast<int>(nodes.size());
  const int width = matrixWidth(count, chart, place);
  const Axis axis = axisOf(place);
  const bool first = place == MatrixPlace::firstColumn || place == MatrixPlace::firstRow;
  // Rounded up: 10 nodes at a width of 4 need 3 bands, the last with 2 nodes.
  const std::vector<YcBand*> added = addMatrixBands(chart, axis, (count + width - 1) / width,
                                                    first ? Placement::atStart : Placement::atEnd);
  const std::vector<YcBand*> crossing = bandsAcrossMatrix(chart, across(axis), width);
  for (int i = 0; i < count; ++i) {
    Crossing cell;
    cell[axis] = added[i / width];
    cell[across(axis)] = crossing[i % width];
    placeChartNodeInCell(*nodes[i], cell.row, cell.column, Reroute::no);
  }
}

}  // namespace engine
