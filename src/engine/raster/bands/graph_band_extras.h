#pragma once

#include <memory>

#include "engine/raster/bands/bar_reaches.h"
#include "engine/raster/bands/extent_cache.h"
#include "engine/raster/bands/graph_band.h"
#include "engine/scales/grids/band_grid.h"

namespace engine {

struct YcGraphObjBand::Extras {
  Ref<YcBandGrid> bandGrid;
  std::unique_ptr<BarReaches> reaches;  // of a crowded row, once it was searched
  std::unique_ptr<ExtentCache> extentCache;
  int32_t sectionExtent = 0;  // the width that slanted link sections need
  int slantedSections = 0;
  int32_t trackOffset = noTrackOffset;
  int32_t mirrorShift = 0;  // how far its sub-bands have moved for the sake of symmetry
};

}  // namespace engine
