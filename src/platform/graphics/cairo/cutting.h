#pragma once

#include <vector>

#include "platform/graphics/geometry.h"
#include "platform/graphics/path.h"

namespace platform {

// Shapes can reach much further than a picture, and than Cairo's coordinates. These functions keep
// what lies within an area, its border included.

bool reachesOut(const Path& path, const Matrix& matrix, const RectF& area);

// A piece of a line, and how much of the line lies before it.
struct LinePiece {
  std::vector<PointF> points;
  double before;
};
std::vector<LinePiece> cutLine(const std::vector<PointF>& points, const RectF& area);

// Where a polygon falls apart, its parts stay joined along the border of the area.
std::vector<PointF> cutPolygon(std::vector<PointF> points, const RectF& area);

}  // namespace platform
