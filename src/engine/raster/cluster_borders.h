#pragma once

#include "engine/raster/bands/band.h"

// The borders of nested clusters stand side by side, in the order of their levels.
namespace engine {

// The opening or closing band for a level, in the run of borders that `band` lies in or next to; a
// new one when the level has none there.
YcBand& getOrInsertClusterBand(YcRaster& raster, YcBand& band, BandType type, int level);

// Tells the frames of a level in the whole run of borders that `border` lies in.
void shiftClusterLevels(YcRaster& raster, YcBand& border, int level, int delta);

}  // namespace engine
