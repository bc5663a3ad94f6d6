/*
 * Creates layer definitions and serves their attributes, among them data fields, shapes, insets,
 * highlights, labels and symbols. Rows either call a setter of the definition or write one of its
 * settings directly. A row made with plain does not repaint by itself; where it carries
 * kRepaintsUsers, afterLayerChange repaints the users once the row has run. That function also
 * advances the change stamp of the chart and lets the chart follow its snap targets, whatever the
 * effect of the row.
 */
#include "api/commands/object_kind.h"
#include "engine/core/bars/bar_chart.h"
#include "engine/layers/layer_definition.h"
#include "engine/layers/layer_format.h"
#include "engine/raster/areas/free_objects.h"
#include "vocabulary/layer.h"

namespace api {
namespace {

// Takes the kinds from rectangle to symbol, both included. Any other number gives null, for which
// kLayerKind names unknownLayerKind.
Ref<KlObject> makeLayer(YcClient& client, KlObject&, int32_t kind) {
  const LayerKind layerKind{kind};
  if (layerKind < LayerKind::rectangle || layerKind > LayerKind::symbol) return nullptr;
  return make<YcLayerDef>(&client.system(), layerKind);
}

constexpr ObjectKind kLayerKind{
    .make = makeLayer, .includes = is<YcLayerDef>, .createError = Result::unknownLayerKind};

// Its users are repainted after a row with this effect; the setters of the others see to that.
constexpr uint32_t kRepaintsUsers = 1;

// Repaints the users before it looks for the chart, so that this happens for a layer without one
// too. The change stamp and the snap targets need the chart.
void afterLayerChange(Call& call, uint32_t effect) {
  auto& layer = static_cast<YcLayerDef&>(*call.object);
  if (effect & kRepaintsUsers) layer.invalidateUsers();
  YcChart* const chart = layer.getChart();
  if (!chart) return;
  chart->advanceChangeStamp();
  chart->followSnapTargets();
}

// Turns the caller's number into a DataField and compares its container with the one before. Users
// are repainted only when the container differs, so setting the same number again causes no
// repaint. Reading turns the field back into a number.
template <DataField LayerSettings::*field>
constexpr Attribute dataField(const auto& name) {
  return value(
      name,
      [](YcLayerDef& layer, int number) {
        const int before = (layer.*field).container;
        layer.*field = DataField(number);
        if ((layer.*field).container != before) layer.invalidateUsers();
      },
      [](YcLayerDef& layer) { return (layer.*field).number(); });
}

template <BarEnd end>
constexpr Attribute continuationLayer(const auto& name) {
  return value(
      name,
      [](YcLayerDef& layer, YcLayerDef* symbol) {
        // Only a symbol layer is accepted for the continued end of a bar. Null passes the check
        // and goes on to setContinuationLayer.
        if (symbol && !symbol->isSymbol()) refuse(Result::wrongClass);
        layer.setContinuationLayer(end, symbol);
      },
      [](YcLayerDef& layer) { return layer.getContinuationLayer(end); });
}

// The settings are a base of the definition that is no object itself.
template <auto setting>
constexpr Attribute plain(const auto& name) {
  using Type = std::remove_reference_t<decltype(std::declval<LayerSettings>().*setting)>;
  // &Def::cornerRadius has the type of a pointer to a member of LayerSettings, the base that
  // declares it. The lambdas name YcLayerDef instead, so that the row works on the class of the
  // object itself.
  return value(
      name, [](YcLayerDef& layer, Type given) { layer.*setting = given; },
      [](YcLayerDef& layer) { return layer.*setting; });
}

using Def = YcLayerDef;
using enum LayerShape;

// The ranges of shape are pairs of first and last: rectangle and triangleLeft stand for
// themselves, then come triangleRight to triangleBottomLeft and summaryBar1 to summaryBar4. The
// map of zeroLength translates the caller's two values to true and false. Setting roundCorners
// drops bits outside RoundCorners::all instead of refusing them.
constexpr AttributeRows kLayerRows = attributes({
    value(
        LayerAttr::kind, [](Def& layer, int kind) { layer.layerType = LayerKind{int8_t(kind)}; },
        [](Def& layer) { return layer.layerType; }),
    value<&Def::setDrawingPriority, &Def::getDrawingPriority>(LayerAttr::drawingPriority),
    value<&Def::setHeight, &Def::getHeight>(LayerAttr::height).atLeast<0>(),
    value<&Def::setVerticalOffset, &Def::getVerticalOffset>(LayerAttr::verticalOffset),

    dataField<&Def::startDateField>(LayerAttr::startDateField),
    dataField<&Def::endDateField>(LayerAttr::endDateField),
    dataField<&Def::durationField>(LayerAttr::durationField),
    dataField<&Def::completionField>(LayerAttr::completionField),
    dataField<&Def::lowerLimitField>(LayerAttr::minimumStartDateField),
    dataField<&Def::upperLimitField>(LayerAttr::maximumEndDateField),
    plain<&Def::completionInWorkTime>(LayerAttr::completionInWorkTime).onOff().then(kRepaintsUsers),
    plain<&Def::endDateIsLastUnit>(LayerAttr::endDateIsLastUnit).onOff().then(kRepaintsUsers),
    value<&Def::snapToWorkTime>(LayerAttr::snapToWorkTime).onOff().then(kRepaintsUsers),
    plain<&Def::drawZeroLength>(LayerAttr::zeroLength)
        .map<ZeroLength::drawn, true, ZeroLength::leftOut, false>()
        .then(kRepaintsUsers),

    value<&Def::setHilite, &Def::getHilite>(LayerAttr::hilite),
    value<&Def::setNonWorkHilite, &Def::getNonWorkHilite>(LayerAttr::nonWorkHilite),
    value<&Def::setAlternativeHilite, &Def::getAlternativeHilite>(LayerAttr::blinkHilite),
    value<&Def::setAlternativeNonWorkHilite, &Def::getAlternativeNonWorkHilite>(
        LayerAttr::nonWorkBlinkHilite),
    value(
        LayerAttr::labelFormat,
        [](Def& layer, YcFormat* format) {
          // A format of another kind is refused with wrongClass; null takes the label format away.
          layer.setLabelFormat(format ? &objectAs<YcLayerFormat>(*format, Result::wrongClass)
                                      : nullptr);
        },
        [](Def& layer) { return layer.getLabelFormat(); }),

    value<&Def::shape>(LayerAttr::shape)
        .in<rectangle, rectangle, triangleLeft, triangleLeft, triangleRight, triangleBottomLeft,
            summaryBar1, summaryBar4>(),
    value(
        LayerAttr::roundCorners,
        [](Def& layer, RoundCorners corners) { layer.cornerMask = corners & RoundCorners::all; },
        [](Def& layer) { return layer.cornerMask; }),
    plain<&Def::cornerRadius>(LayerAttr::cornerRadius),
    plain<&Def::nonWorkShape>(LayerAttr::nonWorkShape)
        .oneOf<NonWorkShape::uninterrupted, NonWorkShape::line, NonWorkShape::empty,
               NonWorkShape::rectangle>()
        .then(kRepaintsUsers),
    plain<&Def::startInset>(LayerAttr::startInset).atLeast<0>(),
    plain<&Def::endInset>(LayerAttr::endInset).atLeast<0>(),

    value<&Def::setSymbolType, &Def::getSymbolType>(LayerAttr::symbol),
    value<&Def::setUserSymbol, &Def::getUserSymbol>(LayerAttr::userSymbol),
    value<&Def::setGraphicObject, &Def::getGraphicObject>(LayerAttr::graphic),
    value<&Def::horizontalRefOffset>(LayerAttr::horizontalOffsetPercent).in<-50, 50>(),
    continuationLayer<BarEnd::left>(LayerAttr::leftContinuationLayer),
    continuationLayer<BarEnd::right>(LayerAttr::rightContinuationLayer),
    value<&Def::continuationSymbols>(LayerAttr::continuationSymbols)
        .oneOf<Continuation::byChart, Continuation::off, Continuation::on>()
        .then(kRepaintsUsers),

    plain<&Def::hotRegionWidth>(LayerAttr::hotRegionWidth),
    plain<&Def::legendSampleWidth>(LayerAttr::legendSampleWidth),
    plain<&Def::legendOffsetX>(LayerAttr::legendOffsetX),
    plain<&Def::noColourMarking>(LayerAttr::noColourMarking).onOff(),
    plain<&Def::applicationDrawing>(LayerAttr::applicationDrawing),
    plain<&Def::leftNotched>(LayerAttr::leftNotched).onOff(),
    plain<&Def::rightNotched>(LayerAttr::rightNotched).onOff(),
});
constexpr Attributes kLayer{.rows = kLayerRows, .after = afterLayerChange};

}  // namespace
}  // namespace api

using namespace api;

YC_LIFE_FUNCTIONS(Layer, kLayerKind)
YC_ATTRIBUTE_FUNCTIONS(Layer, only<YcLayerDef, kLayer>)
