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
  // Lines between whole values may lie above the highest one that is visible.
  const double highestVisible = band.getVisibleMaxValue() + (period > 1 ? 1.0 : 0.0);
  const double lowest = values.getStartValue();
  const double from = std::max({values.getStartValue(), band.getMinValue(), band.getVisibleMinValue()});
  const double to = std::min<double>(std::min(values.getEndValue(), band.getMaxValue()), highestVisible);
  if (from >= to || !(values.getScale() > 0)) return;

  // Of lines that lie closer than half a pixel, some stand for all.
  const double lines = std::max(period, 1);
  const double halfPixel = 0.5 / (values.getScale() * pass.painter.getCanvas().getFactors().y);
  const double distance = std::max(unit, 1) * std::ceil(halfPixel * lines / std::max(unit, 1));

  for (const Area& area : getAreas()) {
    const Span x{area.from->from(), area.to->to()};
    if (!touches(x, along(pass.clip, Axis::x))) continue;
    for (double line = std::ceil((from - lowest) * lines / distance);; ++line) {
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
