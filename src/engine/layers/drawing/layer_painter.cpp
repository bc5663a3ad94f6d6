/*
 * Takes line and fill attributes from a highlight and draws a layer's bar, line or symbol with
 * them, so the body methods set the attributes before they call the painter. With a marking
 * colour, these attributes are tinted in local copies and the highlights stay unchanged. The two
 * scope classes instead change highlight values or open a client callback, so they have to live as
 * long as the drawing that depends on them.
 */
#include "engine/layers/drawing/layer_painter.h"

#include <algorithm>

#include "canvas/graphics_system.h"
#include "engine/core/chart/chart.h"
#include "engine/core/chart/chart_system.h"
#include "engine/formats/partition.h"
#include "engine/layers/layer_definition.h"
#include "engine/layers/layer_format.h"
#include "engine/layers/symbol_layer.h"
#include "engine/raster/areas/free_objects.h"

namespace engine {
namespace {

void fillSolidly(YcHilite& hilite, int32_t color) {
  hilite.values.fillPattern = FillPattern::solid;
  hilite.values.fill[0] = {color};
}

}  // namespace

// The marking is first lightened by averaging each channel with twice its brightest one, and the
// result counts three times against the colour itself. Marking (0, 0, 255) lightens to (170, 170,
// 255), so black becomes (127, 127, 191) and white (191, 191, 255). Alpha stays that of the
// colour.
KlColor tinted(KlColor color, KlColor marking) {
  const int brightest = std::max({marking.red(), marking.green(), marking.blue()});
  const auto mix = [brightest](int own, int mark) {
    return (own + 3 * ((2 * brightest + mark) / 3)) / 4;
  };
  return {color.alpha(), mix(color.red(), marking.red()), mix(color.green(), marking.green()),
          mix(color.blue(), marking.blue())};
}

LayerPainter::LayerPainter(KlPainter& painter, const YcLayerDef& layer, const DataRecord* record,
                           std::optional<KlColor> marking)
    : painter_(painter), layer_(layer), record_(record), marking_(marking) {}

void LayerPainter::tint(int32_t& color) {
  if (!marking_ || color < 0) return;
  const KlColor own = painter_.graphicsSystem().getColorAtIndex(color);
  color = painter_.getNextTempColorIndex(tinted(own, *marking_));
}

void LayerPainter::useLine(const YcHilite& hilite, bool flatEnds) {
  KlLineAttributes line = hilite.getLineStyle(record_);
  if (flatEnds) line.startCap = line.endCap = KlLineAttributes::flat;
  tint(line.color);
  painter_.setLineAttributes(line);
}

void LayerPainter::useFill(const YcHilite& hilite) {
  KlFillAttributes fill = hilite.getFillStyle(record_);
  int32_t* const colors[] = {&fill.color1, &fill.color2, &fill.color3};
  // Tints as many colours as the fill reports; that count must not exceed the three listed here.
  for (int32_t* color : std::span(colors).first(fill.getColorCount())) tint(*color);
  painter_.setFillAttributes(fill);
}

void LayerPainter::drawBar(const YcHilite& hilite, const RectWd& rect, uint32_t flags, bool asLine,
                           BarShare share) {
  // Comes first, because the line width asked for below is that of the attributes set here.
  useLine(hilite, asLine);
  if (asLine) {
    // A summary bar from 0 to 40 has its middle at 20 and its line at 20 - 10 = 10.
    const int32_t rise = isSummaryBar(layer_.shape) ? heightOf(rect) / 4 : 0;  // to the beam
    const int32_t y = along(rect, Axis::y).middle() - rise;
    // With flat ends only a thin line covers its last pixel.
    const bool thin = painter_.getLineWidthDv() <= 1;
    painter_.drawLineWd({rect.x1, y}, {rect.x2, y}, thin ? flags & allInsets : 0);
    return;
  }
  useFill(hilite);
  const ClosedEnds ends{(flags & edgeLeft) != 0, (flags & edgeRight) != 0};
  if (layer_.shape == LayerShape::rectangle) {
    // The multiplication moves the layer's mask up to the corner bits of the flags, which must
    // therefore have the same order as those of the mask.
    const uint32_t corners = static_cast<uint32_t>(layer_.cornerMask) * cornerTopLeft;
    painter_.drawRectWd(rect, flags | corners, layer_.cornerRadius);
  } else {
    const Outline outline = outlineOf(layer_.shape, rect, ends, share);
    painter_.drawPolylineWd(outline.points(), 0, outline.edges());
  }
}

void LayerPainter::drawSample(const YcHilite& hilite, const RectWd& rect) {
  if (layer_.isSymbol() || rect.x1 >= rect.x2) return;
  drawBar(hilite, rect, allEdges | keepThin, layer_.layerType == LayerKind::line);
}

void LayerPainter::drawSymbol(const YcHilite& hilite, PointWd anchor, int32_t height) {
  const KlFreeObject* const graphic = layer_.getGraphicObject();
  // A highlight of the graphic object itself takes precedence over the one passed in, for both
  // line and fill.
  const YcHilite* const own = graphic ? ownHiliteOf(*graphic) : nullptr;
  useLine(own ? *own : hilite, false);
  useFill(own ? *own : hilite);
  drawSymbolAt(painter_, layer_, anchor, height);
}

bool hasRaisedEdges(const YcLayerDef& layer) {
  const YcLayerFormat* const label = layer.getLabelFormat();
  return label && label->getEffect3D() != Effect3D::none &&
         layer.layerType == LayerKind::rectangle && layer.shape == LayerShape::rectangle &&
         layer.cornerMask == RoundCorners::none;
}

void drawLabel(const YcLayerDef& layer, const FormatPaint& paint, bool raised) {
  YcLayerFormat& label = *layer.getLabelFormat();
  const Effect3D effect = label.getEffect3D();
  const bool flattened = !raised && effect != Effect3D::none;
  if (flattened) label.setEffect3D(Effect3D::none);
  // The format belongs to the layer, so its effect is put back on leaving the scope.
  const OnExit restore([&] {
    if (flattened) label.setEffect3D(effect);
  });
  label.draw(paint);
}

MarkingColors::MarkingColors(const YcChart& chart, const YcLayerDef& layer, YcHilite& hilite)
    : hilite_(hilite.values) {
  const ChartDefaults& defaults = chart.getChartSystem().defaults;
  fillSolidly(hilite, chart.getMarkColorIndex());
  if (layer.layerType == LayerKind::line && defaults.markingLineColor != 0) {
    hilite.values.line.type = LineType::solid;
    hilite.values.line.color = {defaults.markingLineColor};
  }
  YcHilite& nonWork = layer.getNonWorkHilite();
  // Where both are one object, the second fill would replace the mark colour just set. The old
  // values are saved before the fill changes them.
  if (defaults.secondMarkingColor != 0 && &nonWork != &hilite) {
    nonWorkHilite_.emplace(nonWork.values);
    fillSolidly(nonWork, defaults.secondMarkingColor);
  }
}

OwnerDraw::OwnerDraw(KlPainter& painter, KlObject* node, YcLayerDef& layer, const RectWd& rect)
    : layer_(layer),
      leftToEngine_(
          YcChartSystem::of(layer.getSystem()).beginOwnerDraw(painter, node, &layer, rect)) {}

// The closing call is made only if the constructor left the drawing to the engine.
OwnerDraw::~OwnerDraw() {
  if (leftToEngine_) YcChartSystem::of(layer_.getSystem()).endOwnerDraw();
}

}  // namespace engine
