/*
 * Draws level lines at even steps of value across each area, as far as section, band and clip
 * overlap. Steps too fine to tell apart are merged into multiples, so the cost follows the view
 * and not the number of values.
 */
#include "engine/scales/grids/numeric_grid.h"

#include <algorithm>
#include <cmath>

#include "canvas/painter.h"
#include "engine/raster/bands/numeric_band.h"
#include "foundation/core/fields.h"

namespace engine {

void YcNumericLineGrid::drawGrid(const GridPass& pass, const KlSection& section) {
  const YcNumericBand& band = *getNumericBand();
  const auto& values = static_cast<const KlNumericSection&>(section);
  const double lowest = values.getStartValue();
  // The values that one device pixel covers: 2 world units per value at a factor of 0.5 make it 1.
  const double pixel = 1 / (values.getScale() * pass.painter.getCanvas().getFactors().y);
  const Span own = *getSpanOf(section);
  if (own.length() <= 0 || !touches(own, along(pass.clip, Axis::y))) return;

  const double bottom = std::max(values.getStartValue(), band.getMinValue());
  const double top = std::min(values.getEndValue(), band.getMaxValue());
  const auto valueAt = [&](int32_t y) { return bottom + (double(own.to) - y) / values.getScale(); };
  // A pixel more on either side keeps lines that rounding would push off the edge of the clip.
  const double from = std::max(bottom, valueAt(pass.clip.y2) - pixel);
  const double to = std::min(top, valueAt(pass.clip.y1) + pixel);

  // Of lines that lie closer than half a pixel, some stand for all.
  const double lines = std::max(period, 1);
  // Whole multiples of the unit keep the remaining lines on places of the full set. With unit 10,
  // period 1 and 50 values per pixel, 2.5 is rounded up to 3 and the step is 30.
  const double distance = std::max(unit, 1) * std::ceil(pixel / 2 * lines / std::max(unit, 1));

  for (const Area& area : getAreas()) {
    const Span x{area.from->from(), area.to->to()};
    if (!touches(x, along(pass.clip, Axis::x))) continue;
    for (double line = std::ceil((from - lowest) * lines / distance);; ++line) {
      // Computed from the index, so that rounding errors do not add up.
      const double value = std::max(from, lowest + line * distance / lines);
      if (!(value <= to)) break;
      const int32_t y = band.valueToWorld(value);
      pass.painter.drawLineWd({x.from, y}, {x.to, y});
    }
  }
}

void YcNumericLineGrid::copyAttributesTo(YcGridAndLineBase& other) const {
  YcGrid::copyAttributesTo(other);
  if (auto* const grid = dynamic_cast<YcNumericLineGrid*>(&other)) grid->unit = unit;
}

void YcNumericLineGrid::fields(Fields& f) {
  YcGrid::fields(f);
  f.since(20, 11, 1997).absent() ? f.u8(unit) : f.i32(unit);
}

}  // namespace engine
