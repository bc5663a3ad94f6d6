#pragma once

#include <vector>

#include "engine/raster/bands/band.h"

namespace engine {

// The rows or columns that reach into a rectangle, without the hidden ones. The rows of a collapsed
// group of bars cost one step, however many they are.
std::vector<YcBand*> shownBandsIn(const YcRaster& raster, Axis axis, const RectWd& rect);

}  // namespace engine
