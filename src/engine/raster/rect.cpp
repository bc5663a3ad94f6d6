/*
 * Converts the two corners of a region between points, positions and bands. They stay in the order
 * given until getRectInChart moves them into the chart and sorts them.
 */
#include "engine/raster/rect.h"

#include "engine/core/chart/chart.h"
#include "engine/core/handles.h"
#include "engine/raster/raster.h"

namespace engine {

YcChart* YcRect::getChart() const { return ownerOf<YcChart>(*this); }

void YcRect::Corner::setFromPosition(const YcPosition& position) {
  point = position.getWorldPosition();
  devicePoint = position.devicePoint;
  // A time kept from before would contradict the new point.
  time.reset();
}

void YcRect::setRect(const RectWd& rect) {
  first.point = {rect.x1, rect.y1};
  second.point = {rect.x2, rect.y2};
  first.time = second.time = std::nullopt;
}

RectWd YcRect::getRectInChart(YcChart& chart) const {
  const PointWd a = insideOf(chart, first.point);
  const PointWd b = insideOf(chart, second.point);
  // From (50, 10) and (20, 30) this makes 20, 10, 50, 30.
  return unite(RectWd{a.x, a.y, a.x, a.y}, RectWd{b.x, b.y, b.x, b.y});
}

Crossing YcRect::getBandsAt(const Corner& corner, YcChart& chart) const {
  if (holdsCells()) return corner.getBands();
  return chart.getRaster().getBandsAtPoint(insideOf(chart, corner.point));
}

}  // namespace engine
