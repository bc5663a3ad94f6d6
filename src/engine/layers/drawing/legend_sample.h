#pragma once

#include "engine/core/geometry.h"

namespace canvas {
class KlPainter;
}

namespace engine {

class YcAreaObject;
class YcLayerDef;

// The room that a layer takes in a legend, with its label. The sample's line halves the height.
SizeWd legendSampleSize(const YcLayerDef& layer, YcAreaObject& node);

// `start` is the left end of that line. The node gives the data, and a highlight if it has one.
void drawLegendSample(KlPainter& painter, YcLayerDef& layer, PointWd start, YcAreaObject& node);

}  // namespace engine
