#pragma once

#include <vector>

#include "engine/raster/bands/band.h"

namespace engine {

class YcFrame;

struct HitOptions {
  bool frames = false;    // when no object is hit
  bool subBands = false;  // the link tracks of ranks
  bool linksOnly = false;
  bool rowsOnly = false;
};
Hit identifyAt(const YcRaster& raster, const RectWd& rect, HitOptions options = {});
Hit identifyFrame(const YcChart& chart, const RectWd& rect);  // the innermost without a priority
std::vector<YcFrame*> getSortedFrames(const YcChart& chart);  // inner ones first

// The band at a place. Beyond the content they go on in the default size.
Span getRangeAt(const YcRaster& raster, Axis axis, int32_t coordinate);

}  // namespace engine
