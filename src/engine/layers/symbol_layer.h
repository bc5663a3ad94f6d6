#pragma once

#include <optional>

#include "engine/layers/layer_object.h"

namespace engine {

// Where the symbol of a layer lies when it is that high and stands at the anchor.
RectWd symbolRectAt(const YcLayerDef& layer, PointWd anchor, int32_t height);

// The point of its date in its row; beyond the time band as if the scale went on. Nothing when no
// part of the symbol reaches into the band, or the axis hides its date.
std::optional<PointWd> findSymbolAnchor(const YcLayerObj& layer, const BarSite& site);

// With the line and the fill of the painter.
void drawSymbolAt(KlPainter& painter, const YcLayerDef& layer, PointWd anchor, int32_t height);

}  // namespace engine
