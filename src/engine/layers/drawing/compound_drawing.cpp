/*
 * Draws a bar into a view, in an order that decides what covers what: a halo, the layers from the
 * lowest up, the node's format, and last the other kinds of marking. Everything rests on the boxes
 * measured before, and a clip is set only when the bar reaches beyond its time band. Layers draw
 * themselves, with the highlight that is chosen for them here.
 */
#include <algorithm>

#include "canvas/graphics_system.h"
#include "engine/core/bars/bar_chart.h"
#include "engine/core/views/clip.h"
#include "engine/core/views/view.h"
#include "engine/formats/fields/field.h"
#include "engine/layers/compound.h"
#include "engine/layers/drawing/layer_painter.h"
#include "engine/layers/layer_definition.h"
#include "engine/layers/layer_format.h"
#include "engine/raster/bands/time_band.h"

namespace engine {
namespace {

// Of a bar that only touches the scale, nothing but its label is seen there.
Span withoutTouchingLine(Span scale, const RectWd& bar, const KlPainter& painter) {
  const int32_t line = std::max(static_cast<int32_t>(painter.graphicsSystem().getPixelSizeWd().x),
                                painter.getCanvas().lengthDvToWdX(1) + 1);
  // With a scale from 1000 to 5000 and a line of 20, a bar that ends at 1000 is clipped to 1020
  // and 5000, one that begins at 5000 to 1001 and 4980.
  return {scale.from + (bar.x2 <= scale.from ? line : 1),
          scale.to - (bar.x1 >= scale.to ? line : 0)};
}

}  // namespace

void YcCompoundObj::draw(YcView& view, YcBand& band) {
  // The bar lies in a row and in a time band. Answering the row alone keeps it from being drawn
  // twice.
  if (&band == row_) YcGraphObject::draw(view, band);
}

void YcCompoundObj::drawItself(YcView& view) {
  if (isHidden()) return;
  const RectWd box = getBoundingBox();
  // A bar that cannot be measured has a zero box, so below this line both bands and the site
  // exist.
  if (box == RectWd{}) return;
  writeOwnerDataTexts(view, box);

  std::optional<Clip> clip;
  if (box.x1 < timeBand_->from() || box.x2 > timeBand_->to()) {
    const RectWd shown = view.getCanvas().getRectWd();
    const Span scale = withoutTouchingLine(timeBand_->span(), getLayerBox(), view.getPainter());
    clip.emplace(view.getPainter(), intersect(shown, {scale.from, shown.y1, scale.to, shown.y2}));
  }

  const MarkType mark = getMarkType();
  if (mark == MarkType::halo) drawMarking(view, getInnerRect(), mark);
  const BarSite site = *getSite();
  // A callback that draws a layer may change the list.
  for (std::size_t i = 0; i < layers_.size(); ++i) drawLayer(view, site, *Ref(layers_[i]));
  if (YcLayerFormat* const format = getOwnLayerFormat()) drawNodeFormat(view, *format);
  if (mark != MarkType::halo && mark != MarkType::none) {
    const RectWd all = getInnerRect();
    // The mark is cut by its coordinates, as a deferred one may be drawn after this function and
    // its clip have ended.
    const RectWd onScale = intersect(all, {timeBand_->from(), all.y1, timeBand_->to(), all.y2});
    drawOrDeferMarking(view, onScale, mark);
  }
}

void YcCompoundObj::drawLayer(YcView& view, const BarSite& site, YcLayerObj& layer) {
  const YcLayerDef& definition = layer.getLayerDef();
  // A layer whose highlight is the default one takes that of the bar.
  YcHilite& hilite = definition.getHilite().isDefault() ? *getHilite() : definition.getHilite();
  // Has to live until the layer is drawn, hence declared outside the condition.
  std::optional<MarkingColors> marked;
  if (getMarkType() == MarkType::color && view.showsMarkings) {
    marked.emplace(*view.getChart(), definition, hilite);
  }
  const YcHilite* const alternative =
      layer.alternativeFlag ? definition.getAlternativeHilite() : nullptr;
  layer.draw(view, site, alternative ? *alternative : hilite, interruptSwitch);
}

void YcCompoundObj::drawNodeFormat(YcView& view, YcLayerFormat& format) {
  // Must come before the drawing: it fits the format to the layers as they are now and gives the
  // origin for both the format and the field mark.
  const PointWd origin = layOutNodeFormat();
  const RectWd clip = rectOf(Axis::x, timeBand_->getWholeSpan(), row_->span());
  FormatPaint paint{view.getPainter(), origin, *getHilite(), &getDC(), this, &clip};

  YcChart& chart = *view.getChart();
  const YcFmtField* const field = view.showsMarkings ? getActiveField() : nullptr;
  const MarkType type = field ? getActiveFieldMark().type : MarkType::none;
  const engine::FieldColor marked{field, chart.getMarkColorIndex()};
  // Only points to `marked`, which therefore must outlive the call of draw.
  if (type == MarkType::color) paint.fieldColors = {&marked, 1};
  format.draw(paint);
  if (field) field->drawMark(type, paint.painter, origin, getMarkingHilite(chart));
}

}  // namespace engine
