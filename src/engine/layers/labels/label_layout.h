#pragma once

#include "engine/core/geometry.h"

namespace engine {

class DataRecord;
class YcGraphObject;
class YcLayerFormat;

// What a label is laid out for.
struct LabelledBar {
  SizeWd size;
  const DataRecord* record;
  YcGraphObject* node;
  Sides<int32_t> roomForLinks;  // between its ends and the fields beside them
};

// Puts the frame of a measured format on a bar whose top left corner is (0, 0), and the other
// fields around it: what stands before the frame in its group goes left or above, what follows it
// right or below. Texts that take their height from the bar get a font that fits.
void placeLabel(YcLayerFormat& format, const LabelledBar& bar);

}  // namespace engine
