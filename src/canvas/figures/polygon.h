#pragma once

#include <span>

#include "canvas/geometry.h"

namespace canvas {

// Whether the polygon has edges on all four sides of the point. Quick, but a dent can count too.
bool isPointEnclosed(std::span<const PointWd> polygon, PointWd point);

// Whether a filled polygon covers the point.
bool isPointInPolygon(std::span<const PointWd> polygon, PointWd point);

}  // namespace canvas
