/*
 * Tells where links find a band and its middle, using the position saved for an active output
 * where there is one.
 */
#include "engine/links/band_lines.h"

#include "engine/core/chart/chart.h"
#include "engine/core/output/chart_output.h"
#include "engine/raster/bands/band.h"

namespace engine {

Span extentForLinks(const YcBand& band) {
  const YcChart* const chart = band.isInRaster() ? band.getChart() : nullptr;
  if (!chart || !chart->isOutputActive() || band.isHidden()) return band.span();
  return chart->output().getSavedBandPosition(band).value_or(band.span());
}

int32_t centerForLinks(const YcBand& band) {
  const Span extent = extentForLinks(band);
  const int32_t lean =
      band.isHidden() ? 0 : band.getMargin(Edge::start) - band.getMargin(Edge::end);
  // From 1000 to 2000 with margins of 200 and 100, the middle is 1550. The sum is 64 bits wide, so
  // it cannot overflow.
  return limited((int64_t{extent.from} + extent.to + lean) / 2);
}

}  // namespace engine
