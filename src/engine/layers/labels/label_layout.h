#pragma once

#include "engine/core/geometry.h"

namespace engine {

class DataRecord;
class YcGraphObject;
class YcLayerFormat;

// Puts the frame of a measured format on a bar whose top left corner is (0, 0), and the other
// fields around it: what stands before the frame in its group goes left or above, what follows it
// right or below. Texts that take their height from the bar get a font that fits.
void placeLabel(YcLayerFormat& format, SizeWd bar, const DataRecord* record, YcGraphObject* node);

}  // namespace engine
