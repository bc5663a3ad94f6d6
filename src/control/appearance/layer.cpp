/*
 * Carries the public properties of a layer over to the engine's layer and picks, for each, how the
 * chart shows the change. Calls arrive with an ElementBinding, from which layerOf takes the
 * engine's object. Values that fill one slot go through Slots or Look rows; shape, overlap role
 * and label size use pairs of functions joined by ofAllBars. The checks for shape and overlap role
 * look at each other's state, so that neither setter turns a symbol into the overlap layer.
 */
#include "gantt/layer.h"

#include "app/appearance/layers/layer_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/dates/node_layers.h"
#include "app/settings/parameters.h"
#include "control/appearance/formats.h"
#include "control/base/look_properties.h"
#include "control/base/shown_text.h"
#include "control/data/record_binding.h"
#include "control/gantt/session.h"
#include "wrapper/nodes.h"

namespace gantt {

using namespace detail;

namespace {

RyLayerBase& layerOf(ElementBinding& binding) { return binding.as<RyLayerBase>(); }

bool isSymbol(ElementBinding& layer) { return layerOf(layer).getLayerType() == LayerKind::symbol; }

// How changes are shown

void modifyLayer(ElementBinding& layer, int change, int slotOfPart = kAllSlots) {
  RyBarChart& chart = layer.chart();
  chart.getLayerHandler().modifyGfObject(chart.context(), layerOf(layer), change, slotOfPart);
}

void showLayerSlot(ElementBinding& layer, Place changed) { modifyLayer(layer, changed.slot); }

void rebuildLayers(ElementBinding& layer, Place) { layer.chart().layers().updateLayers(); }

void showLayerLook(ElementBinding& layer, Place changed) {
  // A slot of a mapping takes the way over all layers; a plain color or pattern is reported for
  // this layer alone, with its slot as the changed part.
  if (isMappingOfHighlight(changed.slot)) return rebuildLayers(layer, changed);
  modifyLayer(layer, RyLayerBase::kHighlightChanged, changed.slot);
}

void showLabelFrame(ElementBinding& layer, Place) {
  modifyLayer(layer, RyLayerBase::kFormatChanged);
}

constexpr Slots kOnlyStored{};
constexpr Slots kInEngineLayer{showLayerSlot};
constexpr Slots kOfAllBars{rebuildLayers};
constexpr Look kLayerLook{showLayerLook};

// Makes a row for a value that has no single slot of its own, so its change is shown as one of
// kAllSlots. Without a check, the row accepts what it is given.
template <class Value>
constexpr auto ofAllBars(
    Accessors<ElementBinding, Value> value,
    void (*check)(ElementBinding&, Value) = [](ElementBinding&, Value) {}) {
  return Property{value, check, kOfAllBars.shown(kAllSlots)};
}

// A field that only layers with an end have.
struct SpanField : FieldIndex {
  // A symbol gets kNoField whatever index is given. FieldIndex::prepare is not reached then, so an
  // index that it would refuse raises nothing here.
  int prepare(Bound& layer, int index) const {
    return isSymbol(layer) ? kNoField : FieldIndex::prepare(layer, index);
  }
  int read(Bound& layer) const { return isSymbol(layer) ? kNoField : FieldIndex::read(layer); }
};

constexpr auto spanField(Slot slot) {
  return kOfAllBars.row(SpanField{{{slot}, FieldIndex::refused}});
}

// The shape. The public value of a rectangle is its corners plus 1, the engine's its corners
// plus 2.

constexpr int kShapeWithoutCorners = 0xFFF;
constexpr int kPublicRectangle = static_cast<int>(YcLayerShape::ycRectangleLayer);
constexpr int kEngineRectangle = static_cast<int>(LayerShape::rectangle);

// Moves a rectangle between the two numberings and leaves other shapes alone. The low twelve bits
// tell the shape, those above them the corners: 0x1001 with `from` 1 and `to` 2 has low bits 1, so
// it becomes 0x1001 - 1 + 2 = 0x1002 and keeps its corners.
int withRectangleAs(int to, int shape, int from) {
  return (shape & kShapeWithoutCorners) == from ? shape - from + to : shape;
}

// Nothing for a shape that there is not.
std::optional<LayerKind> kindOfShape(int shape) {
  if (YcLayerShape{shape} == YcLayerShape::ycLineLayer) return LayerKind::line;
  // An engine value given from outside, such as 0x1002, would pass withRectangleAs unchanged and
  // count as a rectangle. Excluding it leaves one public number for each rectangle; the value may
  // still turn out to be a symbol below.
  const bool isEngines = (shape & kShapeWithoutCorners) == kEngineRectangle;
  const int ofBar = withRectangleAs(kEngineRectangle, shape, kPublicRectangle);
  if (!isEngines && isLayerFigure(LayerKind::rectangle, ofBar)) return LayerKind::rectangle;
  if (isLayerFigure(LayerKind::symbol, shape)) return LayerKind::symbol;
  return {};
}

// The reverse of writeShape: a symbol's number is the same on both sides, a line has one fixed
// value, and what is neither is put into the public numbering as a rectangle.
int readShape(ElementBinding& binding) {
  const RyLayerBase& layer = layerOf(binding);
  if (layer.getLayerType() == LayerKind::symbol) return layer.getSymbolType();
  if (layer.getLayerType() == LayerKind::line) return static_cast<int>(YcLayerShape::ycLineLayer);
  return withRectangleAs(kPublicRectangle, static_cast<int>(layer.getRectangleLayerShape()),
                         kEngineRectangle);
}

void writeShape(ElementBinding& binding, int shape) {
  RyLayerBase& layer = layerOf(binding);
  // Dereferenced without a test: the shape must be one that kindOfShape knows, which checkShape
  // demands of a new shape.
  const LayerKind kind = *kindOfShape(shape);
  layer.setLayerType(kind);
  if (kind == LayerKind::symbol) layer.setSymbolType(shape);
  if (kind == LayerKind::rectangle) {
    layer.setRectangleLayerShape(
        LayerShape{withRectangleAs(kEngineRectangle, shape, kPublicRectangle)});
  }
}

// The overlap layer

bool isOverlapLayer(ElementBinding& layer) {
  // The role is a name in the chart's parameters, not a mark on the layer. Hence one name holds it
  // at a time, and a renamed layer would lose it without the care taken in SetName.
  return layer.chart().getParameterData().getOverlapLayerName() == layer.object().getName();
}

void makeOverlapLayer(ElementBinding& layer, bool used) {
  layer.chart().getParameterData().setOverlapLayerName(used ? layer.object().getName() : Text());
}

void checkShape(ElementBinding& layer, int shape) {
  if (shape == readShape(layer)) return;
  checkRange(kindOfShape(shape).has_value());
  // A layer that is a symbol already may change to another symbol; just the step from bar or line
  // to symbol is closed to the overlap layer.
  if (kindOfShape(shape) == LayerKind::symbol && !isSymbol(layer) && isOverlapLayer(layer)) {
    refuse<YcInvalidOverlapLayerTypeException>();
  }
}

// The counterpart of checkShape, for a symbol that is to take the role. Giving up the role, or
// confirming one already held, is not refused.
void checkOverlapUse(ElementBinding& layer, bool used) {
  if (used && isSymbol(layer) && !isOverlapLayer(layer)) {
    refuse<YcInvalidOverlapLayerTypeException>();
  }
}

// The label's size

YcLabelSizeDependence readLabelSize(ElementBinding& layer) {
  using enum YcLabelSizeDependence;
  // The engine stores what is fixed to the bar, the public value names what is independent, so
  // both flags are negated. Height free and length fixed gives ycTextHeightIndependent.
  const RyFormat& label = layerOf(layer).getRyFormat();
  const bool height = !label.isFixedToBar(RyFormat::kTextHeight);
  const bool width = !label.isFixedToBar(RyFormat::kTextLength);
  if (height) return width ? ycTextHeightAndWidthIndependent : ycTextHeightIndependent;
  return width ? ycTextWidthIndependent : ycFixedToBar;
}

void writeLabelSize(ElementBinding& layer, YcLabelSizeDependence dependence) {
  using enum YcLabelSizeDependence;
  // An extent is independent if the value names it alone or names both. With
  // ycTextWidthIndependent the height matches neither and is fixed, while the length matches
  // `alone` and is freed; ycFixedToBar matches nowhere and fixes both.
  const auto store = [&](Slot extent, YcLabelSizeDependence alone) {
    const bool independent = dependence == alone || dependence == ycTextHeightAndWidthIndependent;
    layerOf(layer).getRyFormat().setFixedToBar(extent, !independent);
  };
  store(RyFormat::kTextHeight, ycTextHeightIndependent);
  store(RyFormat::kTextLength, ycTextWidthIndependent);
}

constexpr Mapping kMappedHeight{RyLayerBase::kHeightField, RyLayerBase::kHeightFieldMap,
                                MapKind::millimeter};
constexpr Mapping kMappedOffset{RyLayerBase::kOffsetField, RyLayerBase::kOffsetFieldMap,
                                MapKind::millimeter};
constexpr Mapping kMappedSymbolFile{RyLayerBase::kSymbolField, RyLayerBase::kSymbolFieldMap,
                                    MapKind::graphicsFile};

}  // namespace

std::string YcLayer::Name() const { return getElementName(*this); }

void YcLayer::SetName(const std::string& name) const {
  call(*this, [&](ElementBinding& layer) {
    // Asked before the rename, because the role is found by comparing names. If the overlap layer
    // goes from "A" to "B", the parameters still say "A" afterwards and isOverlapLayer would
    // answer no; writing the name anew keeps the role.
    const bool showsOverlaps = isOverlapLayer(layer);
    layer.rename(fromUtf8(name));
    if (showsOverlaps) makeOverlapLayer(layer, true);
  });
}

GANTT_SPECIFICATION(YcLayer)
GANTT_PUT_IN_ORDER(YcLayer)

GANTT_PROPERTY(YcLayer, Visible, bool, kOfAllBars.yesNo(RyLayerBase::kVisible))
GANTT_PROPERTY(YcLayer, FilterName, std::string,
               kOfAllBars.reference(RyLayerBase::kFilterName, ElementType::filter,
                                    static_cast<int>(TableKind::mainData)))
GANTT_PROPERTY(YcLayer, UsedAsOverlapLayer, bool,
               ofAllBars<bool>({isOverlapLayer, makeOverlapLayer}, checkOverlapUse))

GANTT_PROPERTY(YcLayer, StartDataFieldIndex, int,
               kOfAllBars.row(FieldIndex{{RyLayerBase::kFirstDate}, FieldIndex::refused}))
GANTT_PROPERTY(YcLayer, EndDataFieldIndex, int, spanField(RyLayerBase::kSecondDate))
GANTT_PROPERTY(YcLayer, DurationDataFieldIndex, int, spanField(RyLayerBase::kDuration))
GANTT_PROPERTY(YcLayer, CompletionDataFieldIndex, int, spanField(RyLayerBase::kCompletion))

GANTT_PROPERTY(YcLayer, Shape, YcLayerShape, ofAllBars<int>({readShape, writeShape}, checkShape))
GANTT_PROPERTY(YcLayer, NonWorkIntervalShape, YcNonWorkIntervalShape,
               kOfAllBars.symbol(RyLayerBase::kNonWorkIntervalShape, Symbol::asEmpty))
GANTT_PROPERTY(YcLayer, GraphicsFileName, std::string,
               kOfAllBars.text(RyLayerBase::kGraphicsFilename))
GANTT_MAPPED(YcLayer, GraphicsFileName, kOfAllBars, kMappedSymbolFile)
GANTT_PROPERTY(YcLayer, Height, int, kOfAllBars.number(RyLayerBase::kHeight))
GANTT_MAPPED(YcLayer, Height, kOfAllBars, kMappedHeight)
GANTT_PROPERTY(YcLayer, VerticalOffset, int, kOfAllBars.number(RyLayerBase::kOffset))
GANTT_MAPPED(YcLayer, VerticalOffset, kOfAllBars, kMappedOffset)
GANTT_PROPERTY(YcLayer, HorizontalOffset, int, kOfAllBars.number(RyLayerBase::kHorOffsetPercent))

GANTT_PROPERTY(YcLayer, BackgroundColor, Argb, kLayerLook.backgroundColor())
GANTT_MAPPED(YcLayer, BackgroundColor, kLayerLook, kMappedBackgroundColor)
GANTT_PROPERTY(YcLayer, Pattern, YcFillPattern, kLayerLook.pattern())
GANTT_MAPPED(YcLayer, Pattern, kLayerLook, kMappedPattern)
GANTT_PROPERTY(YcLayer, PatternColor, Argb, kLayerLook.patternColor())
GANTT_MAPPED(YcLayer, PatternColor, kLayerLook, kMappedPatternColor)
GANTT_PROPERTY(YcLayer, ThreeDEffect, bool, Look{showLabelFrame}.threeDEffect())
GANTT_LINE(YcLayer, kLayerLook)
GANTT_MAPPED(YcLayer, LineColor, kLayerLook, kMappedLineColor)

YcLayerFormat YcLayer::Format() const {
  return call(*this, [](ElementBinding& layer) { return formatOfLayer(layer); });
}

GANTT_PROPERTY(YcLayer, LabelSizeDependence, YcLabelSizeDependence,
               ofAllBars<YcLabelSizeDependence>({readLabelSize, writeLabelSize}))
GANTT_PROPERTY(YcLayer, VisibleInLegend, bool, kOnlyStored.yesNo(RyLayerBase::kVisibleInLegend))
GANTT_PROPERTY(YcLayer, LegendText, std::string,
               kOnlyStored.row(ShownText{{{RyLayerBase::kLegendText}}}))

GANTT_PROPERTY(YcLayer, StartSnapTarget, bool, kInEngineLayer.yesNo(RyLayerBase::kLeftNotched))
GANTT_PROPERTY(YcLayer, EndSnapTarget, bool, kInEngineLayer.yesNo(RyLayerBase::kRightNotched))

int YcLayer::CalculateCurrentWidth(const YcNode& node) const {
  // Answers -1 both for a node without a bar in this chart and for a bar on which this layer is
  // not shown. If several shown layers belong to this one, the first decides.
  return call(*this, [&](ElementBinding& layer) {
    const GfNode* const bar = barOf(node, layer.control());
    if (!bar) return -1;
    for (const GfLayer* const shown : layer.chart().layers().getLayersOf(*bar)) {
      if (!layer.object().isShownBy(*shown)) continue;
      return bar->in(layer.chart().getGfChart()).get(ChartNodeAttr::layerWidth, shown);
    }
    return -1;
  });
}

GANTT_ELEMENTS(YcLayerCollection, YcLayer, Layer)
GANTT_ADMIN(YcLayerCollection)
GANTT_ADD_AND_COPY(YcLayerCollection, YcLayer)
GANTT_ADD_BY_SPECIFICATION(YcLayerCollection, YcLayer)
GANTT_REMOVE(YcLayerCollection)
GANTT_UPDATE(YcLayerCollection)

YcLayerCollection YcGantt::LayerCollection() const {
  return handleFor<YcLayerCollection>(call(*this, [](ActXBaseControl& control) {
    return std::make_shared<ElementList>(control, control.chart().getLayerHandler());
  }));
}

}  // namespace gantt
