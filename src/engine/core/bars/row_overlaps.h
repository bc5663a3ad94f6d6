#pragma once

#include "vocabulary/band.h"

namespace engine {

class YcBand;
class YcBarChart;

// Whether two bars of the row lie on each other; to touch is enough. The bars of a cluster count as
// one, and those with a fixed sub-row do not count. A hidden row is measured as if it were shown.
bool hasOverlappingObjects(YcBarChart& chart, YcBand& row);

// The first or the last such row of the chart, or the next one before or after a row; or null.
YcBand* findOverlapRow(YcBarChart& chart, vocabulary::Placement where, YcBand* reference = nullptr);

}  // namespace engine
