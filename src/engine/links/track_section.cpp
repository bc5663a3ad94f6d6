/*
 * Places the start and reference points of a straight section and tests whether a rectangle lies
 * near its slanted line. Both points begin as the section's crossing and have one coordinate
 * moved, to an edge of its own band or towards the band that asks.
 */
#include "engine/links/track_section.h"

#include <cmath>

#include "engine/core/chart/chart.h"
#include "engine/links/band_lines.h"
#include "engine/raster/bands/band.h"

namespace engine {
namespace {

// The middle of the rectangle is no further from the line than the rectangle is large.
bool isNearLine(const RectWd& rect, const Line& line) {
  constexpr int32_t leastTolerance = 75;
  const int32_t tolerance = std::max({widthOf(rect), heightOf(rect), leastTolerance});
  const PointWd middle{along(rect, Axis::x).middle(), along(rect, Axis::y).middle()};
  const RectWd box = rectAround(line.start, line.end);
  if (!contains(widened(box, tolerance), middle)) return false;
  // A box this thin is a nearly level or upright line, so the box test was enough. Past here both
  // sides are at least 75, so length cannot be zero.
  if (widthOf(box) < tolerance || heightOf(box) < tolerance) return true;

  const double u = double(line.end.x) - line.start.x;
  const double v = double(line.end.y) - line.start.y;
  const double x = double(middle.x) - line.start.x;
  const double y = double(middle.y) - line.start.y;
  const double length = std::hypot(u, v);
  const double lengthwise = (x * u + y * v) / length;
  // For a line from (0,0) to (300,400) and the middle (190,170), lengthwise is 250 of 500 and the
  // distance 25000 / 500 = 50, which is near.
  return lengthwise >= 0 && lengthwise <= length && std::abs(x * v - y * u) / length <= tolerance;
}

}  // namespace

PointWd YcStraightTrackSection::getStartPoint(PointWd towards) const {
  const Axis axis = getBand()->getOrientation();
  const Span edges = extentForLinks(*getBand());
  const bool endsAtFirstEdge = along(towards, axis) == edges.from;
  PointWd start = getCrossing();
  // Start and end take opposite edges. If `towards` is on neither edge, the start is the first
  // edge, or the second when reversed.
  along(start, axis) = endsAtFirstEdge != reversed_ ? edges.to : edges.from;
  return start;
}

PointWd YcStraightTrackSection::getRefPoint(const YcBand* asking) const {
  if (!getBand() || !getFromBand()) return kNowhere;
  PointWd point = getCrossing();
  if (!asking) return point;
  int32_t& at = along(point, asking->getOrientation());
  const int32_t goal = centerForLinks(*asking);
  if (asking->getOrientation() != getBand()->getOrientation()) {
    at = stepTowards(at, goal, getChart()->getLinkCornerRadius());
  } else if (goal != at) {
    // A parallel band is met at the edge that faces it; a crossing one only pulls the point one
    // corner radius its way.
    at = goal > at ? extentForLinks(*getBand()).to : extentForLinks(*getBand()).from;
  }
  return point;
}

bool YcStraightTrackSection::touchesRect(const RectWd& rect, Reach reach) const {
  return YcLinkSection::touchesRect(rect, reach) &&
         (reach == Reach::contains || isNearLine(rect, getEndPoints()));
}

}  // namespace engine
