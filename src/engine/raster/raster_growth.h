#pragma once

#include "engine/raster/raster.h"

// Bands for places that the raster doesn't reach yet: all that it takes, or none.
namespace engine {

// Bands that go in at the start change the numbers. These two answer those that hold now.
int ensureBandNo(YcRaster& raster, Axis axis, int number);
PerAxis<int> ensureBandNumbers(YcRaster& raster, PerAxis<int> numbers);  // none for one below 0
void ensureCell(YcRaster& raster, int column, int row);
void ensureWorldPoint(YcRaster& raster, PointWd point);
// The second band for nodes `before` or `after` one.
YcBand* getSecondContentBand(YcRaster& raster, Axis axis, Placement placement, YcBand* band);

}  // namespace engine
