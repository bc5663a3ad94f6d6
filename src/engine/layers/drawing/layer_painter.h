#pragma once

#include <optional>
#include <span>

#include "canvas/painter.h"
#include "engine/formats/highlight.h"
#include "engine/formats/paint.h"
#include "engine/layers/drawing/bar_shapes.h"
#include "foundation/core/guards.h"

namespace engine {

class YcChart;
class YcLayerDef;

// A quarter of the colour's own, and three quarters of the lightened marking colour.
KlColor tinted(KlColor color, KlColor marking);

// Draws the bodies of one layer for one record: bars, lines and symbols.
class LayerPainter {
 public:
  // With a marking colour all colours are tinted.
  LayerPainter(KlPainter& painter, const YcLayerDef& layer, const DataRecord* record = nullptr,
               std::optional<KlColor> marking = {});

  // The rectangle or shape, or with `asLine` a line through it. The flags are RectFlags; a shape
  // has the ends that they give an edge.
  void drawBar(const YcHilite& hilite, const RectWd& rect, uint32_t flags, bool asLine,
               BarShare share = {});
  // Whole, as the kind of the layer has it. Nothing for a symbol layer, or without width.
  void drawSample(const YcHilite& hilite, const RectWd& rect);
  void drawSymbol(const YcHilite& hilite, PointWd anchor, int32_t height);

 private:
  void useLine(const YcHilite& hilite, bool flatEnds);
  void useFill(const YcHilite& hilite);
  void tint(int32_t& color);

  KlPainter& painter_;
  const YcLayerDef& layer_;
  const DataRecord* const record_;
  const std::optional<KlColor> marking_;
};

// Whether the light and dark edges of its label format suit a layer: it is a plain rectangle.
bool hasRaisedEdges(const YcLayerDef& layer);

// Draws the label format of a layer as it is laid out. Its fields are raised only on request.
void drawLabel(const YcLayerDef& layer, const FormatPaint& paint, bool raised);

// Gives the highlights of a layer the chart's marking colours for a scope.
class [[nodiscard]] MarkingColors {
 public:
  MarkingColors(const YcChart& chart, const YcLayerDef& layer, YcHilite& hilite);

 private:
  Restore<HiliteValues> hilite_;
  std::optional<Restore<HiliteValues>> nonWorkHilite_;
};

// Offers a layer to the client's drawing callback, before and after the scope.
class [[nodiscard]] OwnerDraw {
 public:
  OwnerDraw(KlPainter& painter, KlObject* node, YcLayerDef& layer, const RectWd& rect);
  ~OwnerDraw();
  OwnerDraw(const OwnerDraw&) = delete;
  OwnerDraw& operator=(const OwnerDraw&) = delete;

  bool leftToEngine() const { return leftToEngine_; }

 private:
  YcLayerDef& layer_;
  const bool leftToEngine_;
};

}  // namespace engine
