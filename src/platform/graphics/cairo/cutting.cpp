/*
 * Cuts lines and polygons down to a rectangle. cutLine() finds the part of each segment that lies
 * inside and joins neighbouring parts into pieces, while cutPolygon() cuts the whole figure at one
 * side of the rectangle after the other. Both get their new points from between().
 */
#include "platform/graphics/cairo/cutting.h"

#include <algorithm>
#include <cmath>
#include <optional>

namespace platform {
namespace {

// The part of a line between two fractions of its length.
struct Part {
  double from;
  double to;
};

// Narrows the range from 0 to 1, first by x and then by y. A line from x = -10 to 30 in an area
// from 0 to 20 keeps 0.25 to 0.75; nothing is left when the ranges don't meet.
std::optional<Part> partInside(PointF a, PointF b, const RectF& area) {
  Part part{0, 1};
  const auto limit = [&](double start, double way, double low, double high) {
    // A line along the other axis would divide by zero; it is within these limits as a whole or
    // not at all.
    if (way == 0) return start >= low && start <= high;
    const double toLow = (low - start) / way, toHigh = (high - start) / way;
    part.from = std::max(part.from, std::min(toLow, toHigh));
    part.to = std::min(part.to, std::max(toLow, toHigh));
    return part.from <= part.to;
  };
  if (!limit(a.x, b.x - a.x, area.x, area.right())) return std::nullopt;
  if (!limit(a.y, b.y - a.y, area.y, area.bottom())) return std::nullopt;
  return part;
}

PointF between(PointF a, PointF b, double fraction) {
  // The ends are returned exactly, without rounding, so joined segments share the very same point.
  if (fraction == 0) return a;
  if (fraction == 1) return b;
  return {a.x + (b.x - a.x) * fraction, a.y + (b.y - a.y) * fraction};
}

}  // namespace

// A curve stays within the hull of its control points, so false holds for curves too; true may
// come from a control point alone.
bool reachesOut(const Path& path, const Matrix& matrix, const RectF& area) {
  return std::ranges::any_of(path.points(), [&](PointF point) {
    const PointF at = matrix.map(point);
    return at.x < area.x || at.x > area.right() || at.y < area.y || at.y > area.bottom();
  });
}

std::vector<LinePiece> cutLine(const std::vector<PointF>& points, const RectF& area) {
  std::vector<LinePiece> pieces;
  double length = 0;
  bool continues = false;
  for (std::size_t i = 1; i < points.size(); ++i) {
    const PointF a = points[i - 1], b = points[i];
    const double step = std::hypot(b.x - a.x, b.y - a.y);
    const std::optional<Part> part = partInside(a, b, area);
    if (part) {
      if (!continues || part->from > 0) {
        // Parts that were cut away count as well: after a length of 100, a segment of 40 entered
        // at 0.25 starts its piece at 110.
        pieces.push_back({{between(a, b, part->from)}, length + part->from * step});
      }
      pieces.back().points.push_back(between(a, b, part->to));
    }
    // Comparing with 1 is exact, since `to` starts as 1 and changes only if the area cuts the
    // segment.
    continues = part && part->to == 1;
    length += step;
  }
  return pieces;
}

std::vector<PointF> cutPolygon(std::vector<PointF> points, const RectF& area) {
  const struct {
    double PointF::*axis;
    double border;
    double inwards;
  } sides[] = {{&PointF::x, area.x, 1},
               {&PointF::x, area.right(), -1},
               {&PointF::y, area.y, 1},
               {&PointF::y, area.bottom(), -1}};
  for (const auto& side : sides) {
    const auto inside = [&](PointF point) {
      return (point.*side.axis - side.border) * side.inwards >= 0;
    };
    std::vector<PointF> kept;
    for (std::size_t i = 0; i < points.size(); ++i) {
      // The first point is paired with the last, which closes the polygon.
      const PointF a = points[i == 0 ? points.size() - 1 : i - 1], b = points[i];
      if (inside(a) != inside(b)) {
        PointF crossing =
            between(a, b, (side.border - a.*side.axis) / (b.*side.axis - a.*side.axis));
        // Rounding could leave the crossing slightly off the border.
        crossing.*side.axis = side.border;
        kept.push_back(crossing);
      }
      if (inside(b)) kept.push_back(b);
    }
    points = std::move(kept);
  }
  return points;
}

}  // namespace platform
