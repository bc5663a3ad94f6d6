/*
 * Puts a bar into a row band of its own, centred on a given line and as high as the bar needs.
 */
#include "engine/feedback/node/phantom_row.h"

#include "engine/raster/bands/time_band.h"

namespace engine {

BarInPhantomRow::BarInPhantomRow(YcCompoundObj& bar, YcTimeBand& times, int32_t line,
                                 YcLayerDef* extraLayer)
    : bar_(bar),
      row_(make<YcPhantomRowBand>(*times.getChart())),
      elsewhere_(bar, *row_, times, extraLayer) {
  const Sides<int32_t> room = bar.getHalfExtents();
  row_->setSpan({line - std::max(room.top, 0), line + std::max(room.bottom, 0)});
  row_->setCenterLine(line);
}

}  // namespace engine
