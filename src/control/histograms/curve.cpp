/*
 * Implements the curves of a histogram: their settings, values, overloads and the list that holds
 * them. Most settings are written to a slot of the curve and then reported to the curve handler
 * beside it, which applies the change. Names of layers, filters, calendars and other curves are
 * looked up first, and references between curves are also checked for loops of stacking or for a
 * curve filling to itself. Settings that decide what is overloaded take a longer way, since the
 * calendar filled with the overloads has to follow them.
 */
#include <algorithm>

#include "app/appearance/layers/layer_handler.h"
#include "app/calendars/calendar_handler.h"
#include "app/filters/filter_handler.h"
#include "app/histograms/histogram_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/document/project.h"
#include "app/views/histogram_commands.h"
#include "control/base/look_properties.h"
#include "control/base/marking.h"
#include "control/base/picture.h"
#include "control/histograms/histogram_binding.h"
#include "foundation/core/whole_number.h"
#include "gantt/histogram.h"

namespace gantt {

using namespace detail;

namespace {

RyCurve& curveOf(ElementBinding& binding) { return binding.as<RyCurve>(); }

// The cast is unchecked, so the binding must be one of a curve, whose handler is an
// RyCurveHandler.
RyCurveHandler& curvesBeside(ElementBinding& curve) {
  return static_cast<RyCurveHandler&>(*curve.handler());
}

// How changes are shown

void showCurveChange(ElementBinding& curve, Place changed) {
  curvesBeside(curve).applyChange(curveOf(curve), changed.slot);
}

// Reports which of the two highlights changed instead of the single slot within it. The curve's
// own highlight carries the line and the first filling, the additional one the second filling.
void showCurveLook(ElementBinding& curve, Place changed) {
  const bool isFirst = changed.highlight == RyCurve::kCurveHighlight;
  showCurveChange(curve,
                  {isFirst ? RyCurve::kHighlightChange : RyCurve::kAdditionalHighlightChange});
}

constexpr Slots kOfCurve{showCurveChange};
constexpr Look kCurveLook{showCurveLook, RyCurve::kCurveHighlight};
constexpr Look kOverloadLook{showCurveLook, RyCurve::kAdditionalHighlight};

// Type and source

struct CurveType {
  using Bound = ElementBinding;
  static constexpr YcCurveType kNeutral = YcCurveType::ycCapacityCurve;
  // Names the change that is reported, not where the value lies: the type is kept as the subtype
  // of the element.
  Place at{RyCurve::kKindChange};

  int read(Bound& curve) const { return curve.object().getElementSubType(); }
  void write(Bound& curve, int type) const { curve.object().setElementSubType(type); }
};

// The type arrives as a number, so values without an enumerator are possible and must be stopped
// before they become a subtype. A type added outside these two ends is refused until the range is
// widened.
constexpr Range kCurveTypes{static_cast<int>(YcCurveType::ycLineCurve),
                            static_cast<int>(YcCurveType::ycStepCurve)};

// By their public values, of which two have a name.
constexpr Determination kSources[] = {Determination::dates, Determination::layer,
                                      Determination::containers, Determination::setExtern};

struct CurveSource {
  using Bound = ElementBinding;
  static constexpr YcCurveSource kNeutral = YcCurveSource::ycCalculateFromLayer;
  Place at{RyCurve::kDetermination};

  // The public value is the index in kSources, from 0 to 3. Anything else is replaced by the
  // present source: a curve fed from a layer reads 1 and keeps 1 when 7 is set.
  int prepare(Bound& curve, int source) const {
    return source >= 0 && source < std::ssize(kSources) ? source : read(curve);
  }
  // Translates back by position, so setExtern reads 3. A determination that isn't in the table
  // reads as the neutral source.
  int read(Bound& curve) const {
    const auto found = std::ranges::find(kSources, curveOf(curve).getCurveDeterminationType());
    return found == std::end(kSources) ? static_cast<int>(kNeutral) : found - kSources;
  }
  // Indexes without a test and relies on prepare() having replaced values outside the table.
  void write(Bound& curve, int source) const {
    curveOf(curve).setCurveDeterminationType(kSources[source]);
  }
};

// References

// A name that is not known is ignored.
struct KnownName : String {
  bool (*isKnown)(Bound&, TextView name);

  // An empty name passes without a lookup, so a reference can be taken away again. For an unknown
  // name the present one is returned, and the setting stays as it was.
  std::string prepare(Bound& curve, const std::string& name) const {
    return name.empty() || isKnown(curve, fromUtf8(name)) ? name : read(curve);
  }
};

bool namesLayer(ElementBinding& curve, TextView name) {
  return curve.chart().getLayerHandler().find(name);
}
bool namesFilter(ElementBinding& curve, TextView name) {
  return curve.project().getFilterHandler().find(name);
}
bool namesCalendar(ElementBinding& curve, TextView name) {
  return curve.project().getCalendarHandler().getCalendarByName(name);
}
bool namesCurve(ElementBinding& curve, TextView name) { return curvesBeside(curve).find(name); }
// A filling may also reach down to the axis, which is accepted by its fixed name without asking
// the handler.
bool namesCurveOrAxis(ElementBinding& curve, TextView name) {
  return name == RyCurve::kAxis || namesCurve(curve, name);
}

constexpr auto knownName(Slot slot, bool (*isKnown)(ElementBinding&, TextView)) {
  return kOfCurve.row(KnownName{{{slot}}, isKnown});
}

// Follows the stack references from the named curve and refuses if they lead back to this one: if
// A stands on B, B can't be put on A. A name that finds no curve passes, because
// KnownName::prepare() keeps the former name for it.
void checkStacking(ElementBinding& curve, const std::string& name) {
  const RyCurveHandler& curves = curvesBeside(curve);
  const RyCurve* const base = curves.find(fromUtf8(name));
  checkRange(
      !base || !curves.isReferenceChain(*base, curveOf(curve), RyCurve::kStackReferenceCurve),
      u"the curves would stand on each other");
}

// Refuses the curve itself and nothing more, so two curves may fill towards each other. A name
// that finds no curve gives null, which differs from this curve and passes.
void checkFilling(ElementBinding& curve, const std::string& name) {
  checkRange(curvesBeside(curve).find(fromUtf8(name)) != &curveOf(curve));
}

constexpr auto fillReference(Slot slot) {
  return kOfCurve.row(KnownName{{{slot}}, namesCurveOrAxis}, checkFilling);
}

// What the curve no longer overloads is open again, also while its histogram is hidden.
template <Slot slot>
void changeOverloads(ElementBinding& curve, const std::function<void()>& write) {
  RyCurve& changed = curveOf(curve);
  // Taken before the write, which may replace the name. Afterwards the calendar that has to be
  // filled again could no longer be found.
  const Text former = changed.getOverloadCalendarName();
  kOfCurve.shown(slot)(curve, write);
  // What a hidden one has filled elsewhere doesn't come along.
  if (!changed.isInstalled() && changed.getOverloadCalendarName() != former)
    changed.clearOverloads();
  // Runs after the write, so the former calendar is filled by the new state. When the second fill
  // reference was changed the calendar name is still the same, and this refills the calendar in
  // use.
  curve.chart().getHistogramHandler()->fillOverloadCalendar(former);
}

// Marking

bool isMarkedCurve(ElementBinding& curve) { return curveOf(curve).isMarked(); }

// Unmarking goes the same way as marking, so setting false clears the marks of the other curves of
// the histogram too. A curve that can't be marked leaves both the marks and the current histogram
// alone.
void markAsOnlyCurve(ElementBinding& curve, bool marked) {
  if (!curveOf(curve).isMarkable()) return;
  markForAll(curve.control(), Text(), [&] {
    // Has to come before markCurve(), or it would take away the mark just set.
    curvesBeside(curve).unmarkAllCurves();
    curveOf(curve).markCurve(marked);
  });
  curve.chart().getHistogramHandler()->setCurrentHistogram(curvesBeside(curve).getHistogram());
}

// Values

template <class Value>
Value asCurveValue(double value) {
  // For whole types the value is brought into the range of int first, because casting a double
  // beyond it is undefined: 3e9 becomes INT_MAX. The cast then cuts off what fraction is left. A
  // double passes unchanged.
  if constexpr (std::is_integral_v<Value>)
    value = std::clamp<double>(foundation::wholeIfNearly(value), INT_MIN, INT_MAX);
  return static_cast<Value>(value);
}

template <class Value>
std::optional<YcCurveValues<Value>> valuesAround(const YcCurve& handle, DateTime date) {
  return call(handle, [&](ElementBinding& curve) -> std::optional<YcCurveValues<Value>> {
    curve.control().endLoading();
    const uint32_t time = toSeconds(curve.control(), date);
    // Done before the points are read, so the neighbours come from the curve without its traces.
    curvesBeside(curve).removeTraces(curveOf(curve));
    const std::optional<RyCurve::Neighbours> points = curveOf(curve).getValues(time);
    if (!points) return std::nullopt;
    const auto [left, right] = *points;
    // A neighbour gets its date only if it lies on its own side. With points at 100 and 200 a time
    // of 150 yields both dates; if the left point lies after the time, its date is kNoDate
    // although its value is still delivered. A point exactly at the time qualifies for either
    // side.
    return YcCurveValues<Value>{
        left.time <= time ? toDateTime(curve.control(), left.time) : kNoDate,
        asCurveValue<Value>(left.value),
        right.time >= time ? toDateTime(curve.control(), right.time) : kNoDate,
        asCurveValue<Value>(right.value)};
  });
}

template <class Value>
std::optional<YcOverload<Value>> overloadOf(const YcCurve& handle, RyCurve::Step step) {
  return call(handle, [&](ElementBinding& curve) -> std::optional<YcOverload<Value>> {
    // Loading is ended at the start of a run and not between its steps, so a run has to begin with
    // Step::first.
    if (step == RyCurve::Step::first) curve.control().endLoading();
    const auto overload = curveOf(curve).getOverload(curve.chart().getGfChart(), step);
    if (!overload) return std::nullopt;
    const auto [from, to] = *overload;
    return YcOverload<Value>{toDateTime(curve.control(), from.time),
                             asCurveValue<Value>(from.value), toDateTime(curve.control(), to.time),
                             asCurveValue<Value>(to.value)};
  });
}

class CurveList final : public ElementList {
 public:
  using ElementList::ElementList;

 private:
  // The origin isn't looked at: a curve that was copied or made from a specification is updated
  // just like a new one. The cast of object() holds because CurveCollection() builds the list on a
  // curve handler.
  void elementAdded(RyAttribute& curve, Origin) override {
    static_cast<RyCurveHandler&>(object()).updateCurve(static_cast<RyCurve&>(curve));
  }
};

}  // namespace

GANTT_NAME(YcCurve)
GANTT_SPECIFICATION(YcCurve)

YcHistogram YcCurve::Histogram() const {
  return call(*this, [](ElementBinding& curve) {
    return histogramHandle(curve.control(), curvesBeside(curve).getHistogram());
  });
}

// Of these properties, OverloadResultsCalendarName and FillReference2Name go through
// changeOverloads(), since both decide which overloads end up in the calendar. Marked has
// accessors instead of a slot, because marking one curve also changes its neighbours.
GANTT_PROPERTY(YcCurve, Visible, bool, kOfCurve.yesNo(RyCurve::kVisible))
GANTT_PROPERTY(YcCurve, Type, YcCurveType, kOfCurve.row(CurveType{}, kCurveTypes))
GANTT_PROPERTY(YcCurve, Source, YcCurveSource, kOfCurve.row(CurveSource{}))
GANTT_PROPERTY(YcCurve, Addend, int, kOfCurve.number(RyCurve::kAddValue))
GANTT_PROPERTY(YcCurve, StackReferenceName, std::string,
               kOfCurve.row(KnownName{{{RyCurve::kStackReferenceCurve}}, namesCurve},
                            checkStacking))

GANTT_PROPERTY(YcCurve, LayerName, std::string, knownName(RyCurve::kLayerName, namesLayer))
GANTT_PROPERTY(YcCurve, FilterName, std::string, knownName(RyCurve::kFilterName, namesFilter))
GANTT_PROPERTY(YcCurve, ValencyDataFieldIndex, int,
               kOfCurve.row(FieldIndex{{RyCurve::kValencyField}, FieldIndex::refused}))

GANTT_PROPERTY(YcCurve, PointsEquidistant, bool, kOfCurve.yesNo(RyCurve::kEquidistant))
GANTT_PROPERTY(YcCurve, TimeUnit, YcTimeUnit, kOfCurve.row(Symbol{{RyCurve::kTimeUnit}}))
GANTT_PROPERTY(YcCurve, UnitsPerStep, int, kOfCurve.number(RyCurve::kTimeUnitsPerStep))
GANTT_PROPERTY(YcCurve, Marked, bool,
               Property{Accessors<ElementBinding, bool>{isMarkedCurve, markAsOnlyCurve}})

GANTT_PROPERTY(YcCurve, OverloadResultsCalendarName, std::string,
               Property{KnownName{{{RyCurve::kOverloadResultsCalendarName}}, namesCalendar},
                        Unchecked{}, changeOverloads<RyCurve::kOverloadResultsCalendarName>})

GANTT_LINE(YcCurve, kCurveLook)
GANTT_PROPERTY(YcCurve, FillReference1Name, std::string,
               fillReference(RyCurve::kFillReferenceCurve))
GANTT_PROPERTY(YcCurve, FillReference1BackgroundColor, Argb, kCurveLook.backgroundColor())
GANTT_PROPERTY(YcCurve, FillReference1Pattern, YcFillPattern, kCurveLook.pattern())
GANTT_PROPERTY(YcCurve, FillReference1PatternColor, Argb, kCurveLook.patternColor())
GANTT_PROPERTY(YcCurve, FillReference2Name, std::string,
               Property{KnownName{{{RyCurve::kFillReference2Curve}}, namesCurveOrAxis},
                        checkFilling, changeOverloads<RyCurve::kFillReference2Curve>})
GANTT_PROPERTY(YcCurve, FillReference2BackgroundColor, Argb, kOverloadLook.backgroundColor())
GANTT_PROPERTY(YcCurve, FillReference2Pattern, YcFillPattern, kOverloadLook.pattern())
GANTT_PROPERTY(YcCurve, FillReference2PatternColor, Argb, kOverloadLook.patternColor())

bool YcCurve::SetValues(DateTime startDate, const std::string& values) const {
  return call(*this, [&](ElementBinding& curve) {
    const uint32_t time = toSeconds(curve.control(), startDate);
    // A start date that converts to 0 gives false before the handler is asked, so the curve keeps
    // its values. Otherwise the handler's answer is returned.
    return time != 0 && curvesBeside(curve).setValues(curveOf(curve), time, fromUtf8(values));
  });
}

void YcCurve::Clear() const {
  call(*this,
       [](ElementBinding& curve) { curvesBeside(curve).resetSetExternCurve(curveOf(curve)); });
}

std::optional<DateTime> YcCurve::DeletePoint(int x, int y) const {
  return call(*this, [&](ElementBinding& binding) -> std::optional<DateTime> {
    ActXBaseControl& control = binding.control();
    control.endLoading();
    RyCurve& curve = curveOf(binding);
    // The position is given in the picture and must be converted to the view, in which the point
    // is searched. The result is the time of the deleted point, or nothing if none was deleted.
    const std::optional<uint32_t> time =
        deleteCurvePointByDV(control.view(), curvesBeside(binding).getHistogram(), curve,
                             pictureOf(control).inView(PicturePoint{x, y}));
    return time ? std::optional(toDateTime(control, *time)) : std::nullopt;
  });
}

// Finds the same neighbours as GetValuesEx(), but fractions are lost and large values end at the
// limits of int.
std::optional<YcCurveValues<int>> YcCurve::GetValues(DateTime date) const {
  return valuesAround<int>(*this, date);
}
std::optional<YcCurveValues<double>> YcCurve::GetValuesEx(DateTime date) const {
  return valuesAround<double>(*this, date);
}

std::optional<YcOverload<int>> YcCurve::GetFirstOverload() const {
  return overloadOf<int>(*this, RyCurve::Step::first);
}
// Continues the run that GetFirstOverload() begins. An empty result means that there is no further
// overload.
std::optional<YcOverload<int>> YcCurve::GetNextOverload() const {
  return overloadOf<int>(*this, RyCurve::Step::next);
}
std::optional<YcOverload<double>> YcCurve::GetFirstOverloadEx() const {
  return overloadOf<double>(*this, RyCurve::Step::first);
}
std::optional<YcOverload<double>> YcCurve::GetNextOverloadEx() const {
  return overloadOf<double>(*this, RyCurve::Step::next);
}

GANTT_ELEMENTS(YcCurveCollection, YcCurve, Curve)
GANTT_ADD_AND_COPY(YcCurveCollection, YcCurve)
GANTT_ADD_BY_SPECIFICATION(YcCurveCollection, YcCurve)
GANTT_REMOVE(YcCurveCollection)

YcCurveCollection YcHistogram::CurveCollection() const {
  return handleFor<YcCurveCollection>(call(*this, [](ElementBinding& binding) {
    // The binding has to be one of a histogram, as the cast requires. The histogram is handed to
    // the list along with the handler of its curves.
    RyHistogram& histogram = binding.as<RyHistogram>();
    return std::make_shared<CurveList>(binding.control(), histogram.getCurveHandler(), &histogram);
  }));
}

}  // namespace gantt
