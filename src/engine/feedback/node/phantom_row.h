#pragma once

#include "engine/layers/compound.h"
#include "engine/raster/bands/graph_band.h"

namespace engine {

// A row that belongs to no raster, and keeps the extent that it is given.
class YcPhantomRowBand : public YcGraphObjBand {
  KL_CLASS(1902, 1902, YcGraphObjBand::classId, YcBand::classId)

 public:
  explicit YcPhantomRowBand(YcChart& chart) : YcGraphObjBand(&chart, Axis::row, BandType::link) {
    setOccupancy(Occupancy::occupied);
  }
  int32_t adjustWidth() override { return 0; }
  void calcMaxWidth() override {}
};

// For a scope a bar lies in such a row, to be measured and drawn there with its links.
class [[nodiscard]] BarInPhantomRow {
 public:
  // `line` is the centre line of the row. The extra layer may be null.
  BarInPhantomRow(YcCompoundObj& bar, YcTimeBand& times, int32_t line, YcLayerDef* extraLayer);

  YcCompoundObj& bar() const { return bar_; }

 private:
  YcCompoundObj& bar_;
  const Ref<YcPhantomRowBand> row_;
  const YcCompoundObj::Elsewhere elsewhere_;
};

}  // namespace engine
