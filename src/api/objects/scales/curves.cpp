/*
 * Creates, places, configures and deletes curves, and changes their points. Attribute calls reach
 * kCurve for a single curve or kCurveGroup for a group, and the rows there call the small setters
 * and getters below or members of YcCurve. Placing goes through chartOf, so a curve must belong to
 * a chart before it can be given a position. Changes to the data take another path: both ycModify
 * functions end in one CurveChange, which modifyCurveData hands on according to its operation.
 */
#include <array>
#include <cmath>

#include "api/objects/scales/chart_objects.h"
#include "calendar/calendar.h"
#include "engine/core/chart/chart.h"
#include "engine/core/data/dispatcher.h"
#include "engine/core/project/project_node.h"
#include "engine/layers/layer_definition.h"
#include "engine/raster/position.h"
#include "engine/scales/curves/curve.h"
#include "engine/scales/curves/curve_data.h"
#include "engine/scales/grids/value_lines.h"
#include "foundation/core/rounding.h"
#include "foundation/core/whole_number.h"

namespace api {
namespace {

// Without a position the curve gives up its bands and then leaves the draw list.
void placeCurve(YcCurve& curve, YcPosition* position) {
  if (!position) {
    curve.setBands({});
    return leaveDrawList(curve);
  }
  // Both bands are checked before setBands, so a refused position leaves the curve where it was. A
  // curve needs a numeric row for its values and a time column for its dates; a missing band is
  // refused like one of the wrong type.
  const Crossing cell = cellOf(*position, chartOf(curve));
  if (!cell.row || !cell.row->is(BandType::numeric)) refuse(Result::rowNotNumeric);
  if (!cell.column || !cell.column->is(BandType::time)) refuse(Result::noTimeBand);
  curve.setBands(cell);
  enterDrawList(curve);
}

void readCurvePosition(YcCurve& curve, YcPosition& position) {
  if (!curve.isPlaced()) refuse(Result::curveNotPlaced);
  position.setPositionViaBands({curve.getRow(), curve.getColumn()});
}

template <YcCurve::Fill fill>
void setFill(YcCurve& curve, Call& call) {
  // The caller's single number is either a kind or a handle. The kinds none and axis are
  // recognised first, and what remains is looked up as an object.
  const FillKind kind{call.value};
  if (kind == FillKind::none || kind == FillKind::axis)
    return curve.setFillReference(fill, {kind, {}});
  KlObject& object = find(call.system, call.value);
  // A curve cannot be its own fill reference, and only other curves and numeric lines are
  // accepted. The kind stored below is derived from the class of the object, so the caller never
  // names it.
  if (&object == &curve || !is<YcCurve, YcNumericLine>(object)) refuse(Result::outOfRange);
  curve.setFillReference(fill,
                         {is<YcCurve>(object) ? FillKind::curve : FillKind::numericLine, &object});
}

template <YcCurve::Fill fill>
int32_t getFill(const YcCurve& curve) {
  // The axis has no object, so its kind number is returned. Otherwise the answer is the handle of
  // the stored object, the same form that setFill takes.
  const auto& [kind, object] = curve.getFillReference(fill);
  return kind == FillKind::axis ? int32_t(kind) : handleOf(object.get());
}

void markWholeCurve(YcCurve& curve, MarkType type) {
  curve.setMarkType(type);
  curve.unmarkPoint(-1);
}

template <MarkType type>
void markCurvePoint(YcCurve& curve, int32_t entry) {
  curve.markPoint(entry, type);
}

// These two are also asked of collections and selectors.
CurveExtents extentsOfCurves(KlObject& curves, Call& call) {
  // Starting without a value rather than at zero keeps zero out of the union: curves from 40 to 60
  // and from 50 to 90 give 40 to 90, not 0 to 90. If there are no curves, a default CurveExtents
  // is returned.
  std::optional<CurveExtents> all;
  for (const YcCurve& curve : YcDispatcher<YcCurve>(call.system, membersOf(curves))) {
    all = unite(all, curve.getExtents());
  }
  return all.value_or(CurveExtents{});
}

// The whole numbers enclose the extents: a lowest value of 2.3 is reported as 2 and a highest of
// 7.2 as 8. wholeIfNearly has to run before the rounding, because floor would turn a tiny error
// just below 7 into 6, and ceil one just above 7 into 8.
constexpr AttributeRows kCurveGroupRows = attributes({
    gets(CurveAttr::lowestValue,
         [](KlObject& curves, Call& call) {
           return truncToInt32(std::floor(wholeIfNearly(extentsOfCurves(curves, call).lowest)));
         }),
    gets(CurveAttr::highestValue,
         [](KlObject& curves, Call& call) {
           return truncToInt32(std::ceil(wholeIfNearly(extentsOfCurves(curves, call).highest)));
         }),
});
constexpr Attributes kCurveGroup{
    .rows = kCurveGroupRows, .unknownSet = Result::wrongObject, .unknownGet = Result::wrongObject};

template <bool first>
void readOverloadPosition(YcCurve& curve, YcPosition& position) {
  // The template argument tells the curve whether to answer with the first overload point or the
  // next one. If it has none to give, the call is refused and the position stays as it was.
  const auto point = curve.getOverloadPosition(first);
  if (!point) refuse(Result::noOverload);
  position.setPositionViaWd(chartOf(curve).getRaster(), *point);
}

template <bool first>
void readOverloadPoint(YcCurve& curve, YcPosition& position) {
  // The class of the answer is checked before the curve is asked, so a position that cannot hold a
  // curve point is refused without a call of getOverloadPoint.
  auto& answer = objectAs<YcCurvePointPosition>(position, Result::wrongClass);
  const auto point = curve.getOverloadPoint(first);
  if (!point) refuse(Result::noOverload);
  answer.key = point->time;
  answer.value = point->value;
  answer.index = point->entry;
}

// Rows wrapped in repainting mark the object before and after the change, since its old place has
// to be redrawn too; those with a plain then(kRepaint) do so only afterwards. The divisor takes
// two ranges, up to -1 and from 1, which leaves out just 0.
constexpr AttributeRows kCurveRows = attributes({
    repainting(value<&YcCurve::kind>(CurveAttr::kind).in<CurveKind::line, CurveKind::step>()),
    repainting(sets<placeCurve>(CurveAttr::position)),
    gets<readCurvePosition>(CurveAttr::readPosition),
    value<setVisible, isVisible>(CurveAttr::visible).onOff().then(kRepaint),
    sets<setVisible>(CurveAttr::visibleQuietly).onOff(),
    value<setCallersPriority, getCallersPriority>(CurveAttr::priority)
        .in<-1000, 1000>()
        .then(kRepaint),

    repainting(value<&YcCurve::hilite>(CurveAttr::hilite)),
    value<&YcCurve::secondHilite>(CurveAttr::secondHilite).then(kRepaint),
    value<&YcCurve::fillMode>(CurveAttr::fillMode)
        .in<CurveFillMode::plain, CurveFillMode::overload>(),
    value<setFill<YcCurve::firstFill>, getFill<YcCurve::firstFill>>(CurveAttr::fillReference)
        .then(kRepaint),
    value<setFill<YcCurve::secondFill>, getFill<YcCurve::secondFill>>(
        CurveAttr::secondFillReference)
        .then(kRepaint),
    repainting(value<&YcCurve::setStackRefCurve, &YcCurve::getStackRefCurve>(CurveAttr::stackedOn)),

    value<&YcCurve::setTimeDataContainer, &YcCurve::getTimeDataContainer>(CurveAttr::times),
    value<&YcCurve::setValueDataContainer, &YcCurve::getValueDataContainer>(CurveAttr::values),
    value<&YcCurve::pointsFromDataContainers>(CurveAttr::pointsFromContainers).onOff(),
    member<&YcCurve::steps, &CurveSteps::unit>(CurveAttr::stepUnit)
        .in<TimeUnit::day, TimeUnit::second>(),
    member<&YcCurve::steps, &CurveSteps::count>(CurveAttr::unitsPerStep).atLeast<0>(),

    value<&YcCurve::sortsPoints>(CurveAttr::sortsPoints).onOff(),
    value<&YcCurve::period>(CurveAttr::period)
        .in<CurvePeriod::none, CurvePeriod::none, CurvePeriod::years, CurvePeriod::minutes>(),
    value<&YcCurve::accumulates>(CurveAttr::accumulates).onOff(),
    value<&YcCurve::multiplier>(CurveAttr::multiplier),
    value<&YcCurve::divisor>(CurveAttr::divisor).in<INT32_MIN, -1, 1, INT32_MAX>(),
    value<&YcCurve::addend>(CurveAttr::addend),
    value<&YcCurve::subtrahend>(CurveAttr::subtrahend),
    value<&YcCurve::specification>(CurveAttr::operationOrder),
    sets<&YcCurve::invalidatePoints>(CurveAttr::recompute),

    value<markWholeCurve, &YcCurve::getMarkType>(CurveAttr::markType)
        .oneOf<MarkType::frame, MarkType::handles, MarkType::none>()
        .then(kRepaint),
    sets<markCurvePoint<MarkType::handles>>(CurveAttr::markPointWithHandles).then(kRepaint),
    sets<markCurvePoint<MarkType::frame>>(CurveAttr::markPointWithFrame).then(kRepaint),
    sets<&YcCurve::unmarkPoint>(CurveAttr::unmarkPoint).then(kRepaint),
    gets<&YcCurve::getFirstMarkedPoint>(CurveAttr::firstMarkedPoint),
    gets<&YcCurve::getNextMarkedPoint>(CurveAttr::nextMarkedPoint),

    gets<readOverloadPosition<true>>(CurveAttr::firstOverloadPosition),
    gets<readOverloadPosition<false>>(CurveAttr::nextOverloadPosition),
    gets<readOverloadPoint<true>>(CurveAttr::firstOverloadPoint),
    gets<readOverloadPoint<false>>(CurveAttr::nextOverloadPoint),
});
constexpr Attributes kCurve = repaintingTable(kCurveRows, &kCurveGroup);

// A group is offered only the two extents. A single curve has these as well, through the base of
// kCurve.
const Attributes& curveAttributes(KlObject& object) {
  return isGroup(object) ? kCurveGroup : only<YcCurve, kCurve>(object);
}

// One that is still in use leaves the chart, but keeps its fills.
void deleteCurve(KlObject& object) {
  auto& curve = objectAs<YcCurve>(object);
  // The array holds copies, so the fills outlive whatever the removal does to the curve. They must
  // be taken before deleteDrawnObject.
  const std::array fills{curve.getFillReference(YcCurve::firstFill),
                         curve.getFillReference(YcCurve::secondFill)};
  try {
    deleteDrawnObject(curve);
  } catch (const KlError&) {
    // The fill serves as the index into the array, so firstFill and secondFill must be 0 and 1, in
    // the order in which the array was filled. The error is then passed on, while the priority
    // that deleteDrawnObject set to 0 is not restored.
    for (const auto fill : {YcCurve::firstFill, YcCurve::secondFill})
      curve.setFillReference(fill, fills[fill]);
    throw;
  }
}

constexpr ObjectKind kCurveKind{
    .make = [](YcClient& client, KlObject&, int32_t number) -> Ref<KlObject> {
      const CurveKind kind{number};
      // The number comes straight from the caller, so it is checked before a curve is made. A null
      // result stands for an unknown kind.
      if (kind < CurveKind::line || kind > CurveKind::step) return nullptr;
      return make<YcCurve>(&client.system(), kind);
    },
    .includes = is<YcCurve>,
    .createError = Result::unknownCurveKind,
    .remove = deleteCurve,
    .kindOf = [](const KlObject&) { return int32_t(ObjectType::curve); },
};

// Changing the data

struct CurveChange {
  // The operation decides what the numbers mean. For generate and addBlock, first and second are
  // times and third is a calendar's handle; for addNodeBlock they are the handles of a node and a
  // layer, and third can be kIgnoreNodeCalendar. The remaining operations read none of them.
  CurveOperation operation;
  int32_t first;
  int32_t second;
  int32_t third;
  double value;
};

CurveBlock givenBlock(YcClient& client, const CurveChange& change) {
  // A negative third is looked up as 0, so -1 and 0 have the same effect. The lookup is told to
  // answer outOfRange for a handle that does not fit.
  return {static_cast<Seconds>(change.first), static_cast<Seconds>(change.second), change.value,
          client.findOrNull<calendar::GsCalendar>(std::max(change.third, 0), Result::outOfRange)};
}

CurveBlock blockOfNode(YcClient& client, YcChart& chart, const CurveChange& change) {
  // The order of the checks decides the answer: a number below 1 is out of range, then a missing
  // node is reported, and only then a missing layer.
  if (change.first < 1 || change.second < 1) refuse(Result::outOfRange);
  auto* const node = client.tryFind<YcProjectNode>(change.first);
  if (!node) refuse(Result::nodeNotInChart);
  auto* const layer = client.tryFind<YcLayerDef>(change.second);
  if (!layer) refuse(Result::unknownLayer);
  CurveBlock block = blockOf(*node, *layer, chart);
  // blockOf is not given the change, so the value has to be filled in afterwards, and the calendar
  // is taken out again if the caller does not want it.
  block.value = change.value;
  if (change.third == kIgnoreNodeCalendar) block.calendar = nullptr;
  return block;
}

int modifyCurveData(YcClient& client, YcCurve& curve, const CurveChange& change) {
  switch (change.operation) {
    case CurveOperation::generate:
      return generateCurve(curve, givenBlock(client, change));
    case CurveOperation::addBlock:
      return addBlock(curve, givenBlock(client, change));
    case CurveOperation::addNodeBlock:
      return addBlock(curve, blockOfNode(client, chartOf(curve), change));
    case CurveOperation::loadSetPoints:
      return loadSetPoints(curve);
    case CurveOperation::storeSetPoints:
      return storeSetPoints(curve);
    case CurveOperation::bake:
      return bakeCurve(curve);
  }
  // The operation is cast from a caller's number and may match no enumerator. Such a call ends
  // here without touching the curve.
  return Result::unknownMode;
}

}  // namespace
}  // namespace api

using namespace api;

YC_LIFE_FUNCTIONS(Curve, kCurveKind)
YC_ATTRIBUTE_FUNCTIONS(Curve, curveAttributes)

int ycModifyCurveDataDouble(YcClientId clientId, YcHandle curve, int32_t operation, int32_t first,
                            int32_t second, YcHandle object, double value) {
  const CurveChange change{CurveOperation{operation}, first, second, object, value};
  // The curve is looked up inside the lambda, so a wrong handle is refused while the command is
  // running and not ahead of it.
  return command("ycModifyCurveData", clientId, {curve, operation, first, second, object, value},
                 [&](YcClient& client) {
                   return modifyCurveData(client, client.find<YcCurve>(curve), change);
                 });
}

int ycModifyCurveData(YcClientId clientId, YcHandle curve, int32_t operation, int32_t first,
                      int32_t second, YcHandle object, int32_t value) {
  // A double holds every int32_t exactly, so no value is changed on the way.
  return ycModifyCurveDataDouble(clientId, curve, operation, first, second, object, value);
}
