#pragma once

#include "platform/graphics/bitmap.h"
#include "platform/graphics/brush.h"

namespace platform {

// The brush that comes closest to a repeated tile: a hatch when the tile is one, else the mean
// colour.
Brush brushOfTile(const Bitmap& tile);

}  // namespace platform
