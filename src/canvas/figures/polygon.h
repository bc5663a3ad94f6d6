#pragma once

#include <span>
#include <vector>

#include "canvas/geometry.h"

namespace canvas {

// Whether the polygon has edges on all four sides of the point. Quick, but a dent can count too.
bool isPointEnclosed(std::span<const PointWd> polygon, PointWd point);

// Whether a filled polygon covers the point.
bool isPointInPolygon(std::span<const PointWd> polygon, PointWd point);

// As much of a polygon as lies in the box.
std::vector<PointDv> cutPolygon(std::vector<PointDv> polygon, const RectDv& box);

}  // namespace canvas
