#pragma once

#include <span>

#include "engine/core/geometry.h"
#include "vocabulary/layouter.h"

namespace engine {

class YcChart;
class YcStructNode;

// The bands that a matrix adds to a chart: rows above or below it, or columns beside it.
constexpr Axis axisOf(MatrixPlace place) {
  const bool beside = place == MatrixPlace::firstColumn || place == MatrixPlace::lastColumn;
  return beside ? Axis::column : Axis::row;
}

constexpr bool isMatrix(MatrixPlace place) {
  return place >= MatrixPlace::firstColumn && place <= MatrixPlace::lastRow;
}

// How many of `count` nodes stand in each of those bands, so that the matrix is about square. It
// is rather longer along the flow than across it.
int matrixWidth(int count, const YcChart& chart, MatrixPlace place);

// Puts nodes that lie nowhere yet into a matrix, in new bands at one end of a net chart.
// Empty bands at that end go first. Their links are not routed.
void placeNodesInMatrix(YcChart& chart, std::span<YcStructNode* const> nodes, MatrixPlace place);

}  // namespace engine
