/*
 * Tests points against polygons and clips polygons to a box. The two tests differ in cost and
 * precision: isPointEnclosed only does arithmetic on the edges, isPointInPolygon builds a path and
 * asks that. cutPolygon cuts at one side of the box after the other, each cut working on what the
 * last one left. Polygons close by themselves, from the last point to the first.
 */
#include "canvas/figures/polygon.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <vector>

#include "foundation/core/rounding.h"
#include "platform/graphics/path.h"

namespace canvas {

bool isPointEnclosed(std::span<const PointWd> polygon, PointWd point) {
  // Where the edge crosses the line through the point, along the other axis.
  const auto crossing = [](std::int64_t at, std::int64_t from, std::int64_t to, std::int64_t fromY,
                           std::int64_t toY) {
    // An edge along the line is judged by its start; its end is the start of the next edge. The
    // product of two differences needs 64 bits: 100000 * 100000 is beyond 32.
    return from == to ? fromY : fromY + (toY - fromY) * (at - from) / (to - from);
  };
  const auto spans = [](std::int32_t at, std::int32_t from, std::int32_t to) {
    return at >= std::min(from, to) && at <= std::max(from, to);
  };
  bool above = false;
  bool below = false;
  bool left = false;
  bool right = false;
  for (std::size_t i = 0; i < polygon.size(); ++i) {
    const PointWd a = polygon[i];
    const PointWd b = polygon[(i + 1) % polygon.size()];
    if (spans(point.x, a.x, b.x)) {
      const std::int64_t y = crossing(point.x, a.x, b.x, a.y, b.y);
      // An edge through the point counts for both sides, so points on the border are enclosed.
      // Without edges all four stay false.
      above |= y <= point.y;
      below |= y >= point.y;
    }
    if (spans(point.y, a.y, b.y)) {
      const std::int64_t x = crossing(point.y, a.y, b.y, a.x, b.x);
      left |= x <= point.x;
      right |= x >= point.x;
    }
  }
  return above && below && left && right;
}

bool isPointInPolygon(std::span<const PointWd> polygon, PointWd point) {
  std::vector<platform::PointF> points;
  points.reserve(polygon.size());
  for (const PointWd corner : polygon) points.push_back({double(corner.x), double(corner.y)});
  platform::Path path;
  path.addPolygon(points);
  return path.contains({double(point.x), double(point.y)});
}

std::vector<PointDv> cutPolygon(std::vector<PointDv> polygon, const RectDv& box) {
  using Coordinate = std::int32_t PointDv::*;
  // Keeps what lies at or above `edge` for an `inside` of 1, at or below it for -1.
  const auto cut = [&polygon](Coordinate across, Coordinate along, std::int32_t edge, int inside) {
    std::vector<PointDv> kept;
    PointDv last = polygon.empty() ? PointDv() : polygon.back();
    for (const PointDv point : polygon) {
      // Signed distances from the edge, below 0 outside. They are doubles because a difference of
      // two coordinates can exceed 32 bits.
      const double before = inside * (double(last.*across) - edge);
      const double after = inside * (double(point.*across) - edge);
      if ((before < 0) != (after < 0)) {
        PointDv crossing;
        crossing.*across = edge;
        // From -4 to 6 the edge lies at -4 / -10 = 0.4 of the way. The signs differ, so the
        // divisor isn't 0.
        crossing.*along = foundation::truncToInt32(std::round(
            last.*along + before / (before - after) * (double(point.*along) - last.*along)));
        kept.push_back(crossing);
      }
      if (after >= 0) kept.push_back(point);
      last = point;
    }
    polygon = std::move(kept);
  };
  cut(&PointDv::x, &PointDv::y, box.x1, 1);
  cut(&PointDv::x, &PointDv::y, box.x2, -1);
  cut(&PointDv::y, &PointDv::x, box.y1, 1);
  cut(&PointDv::y, &PointDv::x, box.y2, -1);
  return polygon;
}

}  // namespace canvas
