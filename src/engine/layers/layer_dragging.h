#pragma once

#include <optional>

#include "engine/layers/compound.h"

// What moving and resizing with the mouse need to know about the layers of a bar. A filter that
// selects nothing means all layers.
namespace engine {

struct LayerPositions {
  std::optional<RectWd> extent;          // from end to end
  YcLayerDef* onlyLayer = nullptr;       // when just one is to be seen
  std::optional<Seconds> earliestLimit;  // of their lower limits the nearest to its layer's start
  std::optional<Seconds> latestLimit;    // of their upper limits the farthest from its layer's end
};
LayerPositions getPositionsOfLayers(const YcCompoundObj& bar, LayerFilter filter);

struct DurationBetween {
  int32_t seconds = 0;  // of work
  Span height;          // of the layers, from the centre line of the row
};
// From one point of the bar's row to another. Result::noTimeBand without a time axis, for both.
DurationBetween getDurationForPositions(const YcCompoundObj& bar, PointWd from, PointWd to,
                                        LayerFilter filter);
// From end to end of the layers as they are drawn.
int32_t getDurationForGeometry(const YcCompoundObj& bar, LayerFilter filter);

}  // namespace engine
