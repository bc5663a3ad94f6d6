#pragma once

#include <span>
#include <vector>

#include "canvas/geometry.h"
#include "platform/graphics/geometry.h"

namespace canvas {

// Device units as the platform takes them.

inline platform::PointF toPointF(PointDv point) { return {double(point.x), double(point.y)}; }

inline std::vector<platform::PointF> toPointsF(std::span<const PointDv> points) {
  std::vector<platform::PointF> result;
  for (const PointDv point : points) result.push_back(toPointF(point));
  return result;
}

// All that lies between the two corners, both included.
inline platform::RectF toRectF(const RectDv& rect) {
  return {double(rect.x1), double(rect.y1), double(rect.x2) - rect.x1 + 1,
          double(rect.y2) - rect.y1 + 1};
}

}  // namespace canvas
