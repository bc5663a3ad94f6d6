#pragma once

#include "engine/core/geometry.h"

namespace engine {

class YcRaster;
class YcView;

// The three passes of a picture: other things lie between them.
void drawBandBackgrounds(YcRaster& raster, YcView& view, const RectWd& painted);
void drawBandSeparators(const YcRaster& raster, YcView& view, const RectWd& painted);
void drawBands(const YcRaster& raster, YcView& view, const RectWd& painted);  // with their objects

}  // namespace engine
