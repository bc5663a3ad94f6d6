/*
 * Measures and draws the legend sample of a layer, with its label. Both entry points share one
 * placement step, which also lays out the label, so drawing has to place the sample before it
 * draws the label.
 */
#include "engine/layers/drawing/legend_sample.h"

#include <algorithm>
#include <cstdlib>

#include "engine/layers/drawing/layer_painter.h"
#include "engine/layers/layer_definition.h"
#include "engine/layers/layer_format.h"
#include "engine/layers/symbol_layer.h"
#include "engine/raster/areas/area_object.h"

namespace engine {
namespace {

struct Sample {
  RectWd body;
  Sides<int32_t> overhang;
};

// The label is laid out for it. What stands before the body moves that to the right.
Sample placeSample(const YcLayerDef& layer, PointWd start, YcAreaObject& node) {
  const int32_t height = layer.getHeight();
  const int32_t width =
      layer.isSymbol() ? widthOf(symbolRectAt(layer, {}, height)) : layer.legendSampleWidth;
  YcLayerFormat* const label = layer.getLabelFormat();
  const Sides<int32_t> overhang =
      label ? label->layout({width, height}, &node.getDC(), &node) : Sides<int32_t>{};
  const int32_t x = start.x + layer.legendOffsetX + overhang.left;
  const int32_t y = start.y + layer.getVerticalOffset() - height / 2;
  return {{x, y, x + width, y + height}, overhang};
}

}  // namespace

SizeWd legendSampleSize(const YcLayerDef& layer, YcAreaObject& node) {
  const Sample sample = placeSample(layer, {}, node);
  // Measured from a start at zero: a body from x 150 to 450 and y -200 to 200, with overhangs of
  // 30 on the right and 100 above, gives a width of 480 and a height of 2 * 300 = 600.
  const RectWd all = widened(sample.body, sample.overhang);
  return {all.x2, 2 * std::max(std::abs(all.y1), std::abs(all.y2))};
}

void drawLegendSample(KlPainter& painter, YcLayerDef& layer, PointWd start, YcAreaObject& node) {
  const RectWd body = placeSample(layer, start, node).body;
  // Lives to the end of the function, so that its closing call comes after the engine's own
  // drawing.
  std::optional<OwnerDraw> offer;
  if (layer.applicationDrawing) {
    offer.emplace(painter, node.getOwner(), layer, body);
    if (!offer->leftToEngine()) return;
  }

  const YcHilite& hilite = node.getHilite()->isDefault() ? layer.getHilite() : *node.getHilite();
  LayerPainter sample(painter, layer, &node.getDC());
  if (layer.isSymbol()) {
    const RectWd atOrigin = symbolRectAt(layer, {}, layer.getHeight());
    // Turns the corner of the body back into an anchor: if the symbol at the origin begins at x
    // -200, a body at 150 has its anchor at 350.
    sample.drawSymbol(hilite, {body.x1 - atOrigin.x1, body.y1 - atOrigin.y1}, layer.getHeight());
  } else {
    // Leaves out the label too. A line layer may have no height.
    if (body.x1 >= body.x2 || (layer.layerType == LayerKind::rectangle && body.y1 >= body.y2))
      return;
    sample.drawSample(hilite, body);
    if (hasRaisedEdges(layer)) painter.draw3DFrameWd(body, raisedFrame);
  }
  if (layer.getLabelFormat()) {
    drawLabel(layer, {painter, {body.x1, body.y1}, hilite, &node.getDC(), &node},
              hasRaisedEdges(layer));
  }
}

}  // namespace engine
