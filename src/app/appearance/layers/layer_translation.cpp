// The way of layers into the engine, and onto nodes.

#include "app/appearance/formats/format_translation.h"
#include "app/appearance/layers/layer_handler.h"
#include "app/appearance/maps/data_mapping.h"
#include "app/elements/engine_settings.h"
#include "app/settings/global_data.h"
#include "wrapper/collections.h"
#include "wrapper/nodes.h"

namespace app {
namespace {

using Layer = RyLayerBase;

// Serves as the adjustment of the height: -5 reaches the engine as 0, while 300 stays 300.
constexpr int atLeastZero(int value) { return std::max(value, 0); }

// clang-format off
constexpr Setting<LayerAttr> kLayerSettings[] = {
    {.slot = Layer::kType, .attribute = LayerAttr::kind, .as = Conversion::symbolicName,
     .group = Layer::kShapeChanged},
    {.slot = Layer::kFirstDate, .attribute = LayerAttr::startDateField},
    {.slot = Layer::kSecondDate, .attribute = LayerAttr::endDateField},
    {.slot = Layer::kDuration, .attribute = LayerAttr::durationField},
    {.slot = Layer::kAddOneUnitToSecondDate, .attribute = LayerAttr::endDateIsLastUnit,
     .as = Conversion::yesNo},
    {.slot = Layer::kCompletion, .attribute = LayerAttr::completionField},
    {.slot = Layer::kSymbol, .attribute = LayerAttr::symbol, .group = Layer::kShapeChanged,
     .mapped = true},
    {.slot = Layer::kRectangleLayerShape, .attribute = LayerAttr::shape,
     .as = Conversion::symbolicName, .group = Layer::kShapeChanged},
    {.slot = Layer::kObjectDrawEvents, .attribute = LayerAttr::applicationDrawing,
     .as = Conversion::yesNo},
    {.slot = Layer::kDrawingPriority, .attribute = LayerAttr::drawingPriority},
    {.slot = Layer::kHorOffsetPercent, .attribute = LayerAttr::horizontalOffsetPercent},
    {.slot = Layer::kHeight, .attribute = LayerAttr::height, .item = 0, .adjust = atLeastZero,
     .mapped = true},
    {.slot = Layer::kOffset, .attribute = LayerAttr::verticalOffset, .mapped = true},
    {.slot = Layer::kMinimumStartDateField, .attribute = LayerAttr::minimumStartDateField},
    {.slot = Layer::kMaximumEndDateField, .attribute = LayerAttr::maximumEndDateField},
    {.slot = Layer::kLeftNotched, .attribute = LayerAttr::leftNotched, .as = Conversion::yesNo},
    {.slot = Layer::kRightNotched, .attribute = LayerAttr::rightNotched, .as = Conversion::yesNo},
};
// clang-format on

void modifyGraphicsFile(const EngineContext& context, RyLayerBase& layer) {
  layer.engine().forEachFollower({LayerAttr::symbol}, [&](RyLayer& target) {
    target.setGraphicsFile(context.holder, layer.getImportFilename());
  });
}

// The change code counts in slots of the format here, not of the layer, since modifyGfObject
// passes its slotOfPart on. The layer's highlight goes along as the frame of the label.
void modifyLabel(const EngineContext& context, RyLayerBase& layer, int change) {
  RyFormat& format = layer.getRyFormat();
  modifyGfFormat(context, format.engine(), format, change, {.frame = layer.getHighlight()});
  restoreMappedValues(context, format.engine());
}

// A mapped offset counts upwards, a fixed one downwards.
void showMappedValue(const EngineContext& context, RyLayer& copy, const MappedProperty& mapped) {
  // Attributes other than these three are ignored on purpose of the caller's key: it also holds
  // the handles of label and highlight, which getLayerObjectFor has set on the copy itself.
  const std::int32_t attribute = mapped.property.attribute;
  const MappedValue& value = mapped.value;
  if (attribute == LayerAttr::verticalOffset) {
    // The smallest 32-bit number has no positive counterpart, so it is raised by one before the
    // sign changes. A mapped 200 becomes -200.
    copy.set(LayerAttr::verticalOffset, -std::max(value.number, -INT32_MAX));
  } else if (attribute == LayerAttr::height) {
    // A negative height is skipped, and the copy keeps the one taken over from the main layer.
    if (isNotNegative(value.number)) copy.set(LayerAttr::height, value.number);
  } else if (attribute == LayerAttr::symbol && value.text.empty()) {
    // A mapped symbol is a number or a file name; an empty text means that the number counts.
    copy.set(LayerAttr::symbol, value.number);
  } else if (attribute == LayerAttr::symbol) {
    copy.setGraphicsFile(context.holder, value.text);
  }
}

// The parts are gathered in a fixed order: layer, label, highlight. The highlight joins under the
// same condition under which getLayerObjectFor lets the record decide on it.
MappedLegend legendOfRecord(const EngineContext& context, RyLayerBase& layer,
                            const GfDCUser& record) {
  MappedLegend legend;
  appendMappedLegend(context, layer, record, legend);
  appendMappedLegend(context, layer.getRyFormat(), record, legend);
  if (layer.isLookMapped()) appendMappedLegend(context, *layer.getHighlight(), record, legend);
  return legend;
}

}  // namespace

RyLayer& RyLayerHandler::applyLayer(const EngineContext& context, RyLayerBase& layer,
                                    std::optional<LayerKind> kind) {
  // The engine layer has to exist first, since modifyGfObject sets nothing without one. The
  // format's defaults are completed before that call so that they reach the engine with the other
  // values.
  RyLayer& main = layer.createGfObject(context.chart, kind);
  layer.completeFormatDefaults();
  modifyGfObject(context, layer);
  return main;
}

RyLayer& RyLayerHandler::getLayerObject(const EngineContext& context, RyLayerBase& layer) {
  // Settings are applied here just on creation. Later changes have to come through modifyGfObject,
  // as an existing object is returned as it stands.
  return layer.getGfObject() ? *layer.getGfObject() : applyLayer(context, layer);
}

bool RyLayerHandler::modifyGfObject(const EngineContext& context, RyLayerBase& layer, int change,
                                    int slotOfPart) {
  RyLayer* main = layer.getGfObject();
  if (!main) return false;

  applySettings<LayerAttr>(kLayerSettings, layer, change, context.client, layer.engine());
  // Follows the table above, which writes the symbol, so a changed symbol is followed by the file
  // name again.
  if (concerns(change, {Layer::kGraphicsFilename, Layer::kSymbol, Layer::kShapeChanged})) {
    modifyGraphicsFile(context, layer);
  }
  // The result depends on the type as well as on the slot itself, so a new type means a new
  // decision.
  if (concerns(change, {Layer::kNonWorkIntervalShape, Layer::kType, Layer::kShapeChanged})) {
    modifyNonWorkShape(layer);
  }
  if (concerns(change, {Layer::kHighlightChanged})) {
    RyHighlight& look = *layer.getHighlight();
    modifyGfHighlight(context.client, look.engine(), look, slotOfPart);
    // The highlight's values were changed in the object itself. The layer needs a new reference
    // just when it shows another object than the present one.
    if (main->get(LayerAttr::hilite) != look.getGfHighlight()) {
      showHighlight(*main, look.getGfHighlight());
    }
  }
  if (concerns(change, {Layer::kFormatChanged})) {
    modifyLabel(context, layer, slotOfPart);
    if (main->get(LayerAttr::labelFormat) != layer.getGfFormat()) {
      main->set(LayerAttr::labelFormat, layer.getGfFormat());
    }
  }
  return true;
}

void RyLayerHandler::modifyNonWorkShape(RyLayerBase& layer) const {
  NonWorkShape shape = layer.getNonWorkIntervalShape();
  const LayerKind kind = layer.getLayerType();
  const bool likeTheBar = (shape == NonWorkShape::rectangle && kind == LayerKind::rectangle) ||
                          (shape == NonWorkShape::line && kind == LayerKind::line);
  // With the flag set, a rectangle on a rectangular bar and a line on a line become uninterrupted.
  // A line on a rectangular bar keeps its own shape.
  if (nonWorkLikeOriginal_ && likeTheBar) shape = NonWorkShape::uninterrupted;
  layer.engine().forEach([shape](RyLayer& target) { target.set(LayerAttr::nonWorkShape, shape); });
}

void RyLayerHandler::showHighlight(RyLayer& target, GfHighlight* highlight) const {
  target.set(LayerAttr::hilite, highlight);
  // Without the flag the highlight of time without work is left untouched. Main layer and copies
  // both come through here, so they follow one rule.
  if (nonWorkLikeOriginal_) target.set(LayerAttr::nonWorkHilite, highlight);
}

RyLayer& RyLayerHandler::getLayerObjectFor(const EngineContext& context, RyLayerBase& layer,
                                           const GfDCUser& record) {
  RyLayer& main = getLayerObject(context, layer);
  // Without any mapping, records cannot differ, and the main layer serves them all.
  if (layer.getMappingStatus() == EnumMappingStatus::constant) return main;

  RyFormat& format = layer.getRyFormat();
  RyHighlight& look = *layer.getHighlight();
  GfFormat* label = modifyGfFormatDataDepending(context, format, format.engine(), &record);
  // A null record asks for the look that does not depend on data.
  GfHighlight* highlight = getDataDependentGfHighlight(context, look, look.engine(),
                                                       layer.isLookMapped() ? &record : nullptr);
  RecordValues values(context, layer, record);
  // The handles join the key, so two records with the same mapped height but different label
  // objects get different copies. A label or highlight equal to the main one adds nothing.
  if (label != format.getGfFormat()) values.add({LayerAttr::labelFormat}, {label->getHandle()});
  if (highlight != look.getGfHighlight()) values.add({LayerAttr::hilite}, {highlight->getHandle()});
  if (values.isEmpty()) return main;
  // Equal values lead to one shared copy. Its legend may still speak of another record, which is
  // what nameCopyAfter is for.
  if (RyLayer* known = layer.engine().find(values.all())) return *known;

  auto copy = std::make_unique<RyLayer>(context.chart, main.get(LayerAttr::kind), layer);
  // The main layer's attributes form the base, and the record's own are laid over them. In the
  // reverse order they would be overwritten.
  context.holder.getGfSystem().copyObjectAttr(main, *copy);
  copy->set(LayerAttr::labelFormat, label);
  showHighlight(*copy, highlight);
  for (const MappedProperty& value : values.all()) showMappedValue(context, *copy, value);
  copy->setLegend(legendOfRecord(context, layer, record));
  // The copy is handed over together with its values, so the next record with the same ones finds
  // it above.
  return values.addCopy(layer.engine(), std::move(copy));
}

void RyLayerHandler::nameCopyAfter(const EngineContext& context, RyLayer& layer,
                                   const GfDCUser& record) {
  RyLayerBase& definition = layer.getLayerBase();
  // The main layer stands for no single record, so its legend is left alone.
  if (&layer != definition.getGfObject())
    layer.setLegend(legendOfRecord(context, definition, record));
}

bool RyLayerHandler::releaseUnusedCopies() {
  std::size_t gone = 0;
  for (RyLayerBase& layer : *this) {
    // Layer copies go first because they refer to copies of labels and highlights, which can
    // become unused through this. Those are not counted: if they alone go, the result is false.
    gone += layer.engine().releaseUnusedCopies();
    layer.getRyFormat().engine().releaseUnusedCopies();
    layer.getHighlight()->engine().releaseUnusedCopies();
  }
  return gone > 0;
}

}  // namespace app
