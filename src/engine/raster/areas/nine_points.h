#pragma once

#include "engine/core/geometry.h"
#include "vocabulary/nine_point.h"

namespace engine {

// From the top left corner of a box of that size to one of its nine points.
constexpr PointWd offsetOf(NinePoint point, SizeWd size) {
  return {limited(int64_t{size.width} * columnOf(point) / 2),
          limited(int64_t{size.height} * rowOf(point) / 2)};
}

constexpr PointWd pointOf(const RectWd& box, NinePoint point) {
  const PointWd offset = offsetOf(point, {widthOf(box), heightOf(box)});
  return {box.x1 + offset.x, box.y1 + offset.y};
}

// The box of that size whose `origin` lies at a place.
constexpr RectWd boxAt(PointWd place, NinePoint origin, SizeWd size) {
  const PointWd offset = offsetOf(origin, size);
  return moved({0, 0, size.width, size.height}, {place.x - offset.x, place.y - offset.y});
}

}  // namespace engine
