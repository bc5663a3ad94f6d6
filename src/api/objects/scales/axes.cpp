/*
 * Binds axes and their sections to the exported functions and keeps charts in step with them. Each
 * of the two has a common attribute table and one for times and one for numbers, chosen by the
 * class of the object at hand. After a change, followAxis goes through the charts of the system,
 * finds the bands that carry the axis, updates their widths and redraws the chart. A change to a
 * section takes the same path through the axis it belongs to.
 */
#include <algorithm>
#include <cmath>

#include "api/commands/object_kind.h"
#include "calendar/calendar.h"
#include "engine/core/chart/chart.h"
#include "engine/core/chart/chart_system.h"
#include "engine/raster/bands/numeric_band.h"
#include "engine/raster/bands/time_band.h"
#include "engine/raster/raster.h"
#include "engine/scales/grids/band_grid.h"
#include "engine/scales/scale.h"
#include "foundation/core/format_number.h"
#include "foundation/core/rounding.h"

namespace api {
namespace {

// Following a change

std::vector<YcBand*> bandsCarrying(const KlAxis& axis, const YcChart& chart) {
  // Time axes are looked for among the columns and numeric axes among the rows, so only one
  // direction of the raster is searched.
  const bool isOfTimes = axis.isA() == KlTimeAxis::classId;
  std::vector<YcBand*> bands;
  for (YcBand* const band : chart.getRaster().bands(isOfTimes ? Axis::column : Axis::row)) {
    if (band->is(BandType::time)) {
      const auto& times = static_cast<const YcTimeBand&>(*band);
      // The axis of a time band is asked for only once the band is complete.
      if (times.isComplete() && times.getTimeAxis() == &axis) bands.push_back(band);
    } else if (band->is(BandType::numeric)) {
      if (static_cast<const YcNumericBand*>(band)->getNumericAxis() == &axis) bands.push_back(band);
    }
  }
  return bands;
}

// Folding a section changes the height of the rows that have a band grid.
void remeasureGridRows(const KlAxis& axis, YcChart& chart) {
  // Compares addresses, so a section counts only if it lies on this very axis.
  const auto isOnAxis = [&](const Ref<KlSection>& section) { return section->getAxis() == &axis; };
  for (const Ref<YcBandGrid>& grid : chart.objectsOf<YcBandGrid>(YcGrid::classId)) {
    if (grid->isPlaced() && std::ranges::any_of(grid->getSections(), isOnAxis)) {
      // One placed grid with a section on the axis is enough, because the rows are recalculated
      // together. Going on would only repeat that work.
      return chart.getRaster().recalcBands(Axis::row);
    }
  }
}

// What is within the axis keeps its place.
constexpr uint32_t kAxisEnds = 1;

// Charts without a band on the axis are skipped entirely, so they are neither measured nor
// redrawn. Callers that pass no effect get the full treatment, in which time bands are told that
// their times have moved.
void followAxis(const KlAxis& axis, uint32_t effect = 0) {
  for (YcChart* const chart : YcChartSystem::of(axis.getSystem()).getCharts()) {
    const std::vector<YcBand*> bands = bandsCarrying(axis, *chart);
    if (bands.empty()) continue;
    chart->advanceChangeStamp();
    chart->followSnapTargets();
    for (YcBand* const band : bands) {
      // When only the start or end of the axis was set, times within it have not moved, so the
      // note is left out. The width of the band is updated in either case.
      if (effect != kAxisEnds && band->is(BandType::time))
        static_cast<YcTimeBand*>(band)->noteTimesMoved();
      chart->getRaster().updateBandWidth(band);
    }
    remeasureGridRows(axis, *chart);
    chart->invalidateAll();
  }
}

void followAxisChange(Call& call, uint32_t effect) {
  followAxis(objectAs<KlAxis>(*call.object), effect);
}

void followSectionChange(Call& call, uint32_t) {
  // A section that is not yet on an axis has no bands to update, so nothing follows.
  if (const KlAxis* const axis = objectAs<KlSection>(*call.object).getAxis()) followAxis(*axis);
}

// Axes

AxisKind kindOfAxis(const KlAxis& axis) {
  // Anything that is not exactly a numeric axis counts as a time axis; axisAttributes relies on
  // this when it picks a table.
  return axis.isA() == KlNumericAxis::classId ? AxisKind::numeric : AxisKind::time;
}

// Scales hold their own graph sections for a section of the axis. These are removed in each chart
// of the system, or they would go on referring to a section that the axis no longer has.
void removeAxisSection(KlAxis& axis, KlSection& section) {
  axis.removeSection(&section);
  for (const YcChart* const chart : YcChartSystem::of(axis.getSystem()).getCharts()) {
    for (const Ref<YcScale>& scale : chart->objectsOf<YcScale>())
      scale->removeGraphSection(section);
  }
}

// nextSection takes no position from the caller, so the walk goes on from where the last step on
// this axis stopped. It has to begin with firstSection, and two walks over one axis disturb each
// other.
constexpr AttributeRows kAxisRows = attributes({
    gets<kindOfAxis>(AxisAttr::kind),
    sets(AxisAttr::addSection, [](KlAxis& axis, KlSection& section) { axis.addSection(&section); }),
    sets<removeAxisSection>(AxisAttr::removeSection),
    gets(AxisAttr::firstSection, [](KlAxis& axis) { return axis.getSections().getFirst(); }),
    gets(AxisAttr::nextSection, [](KlAxis& axis) { return axis.getSections().getNext(); }),
});
constexpr Attributes kAxis{.rows = kAxisRows, .after = followAxisChange};

// Both rows carry kAxisEnds, which spares the time bands the note about moved times. The numeric
// rows below need no such mark, since followAxis tests it for time bands only.
constexpr AttributeRows kTimeAxisRows = attributes({
    value<&KlTimeAxis::setStartTime, &KlTimeAxis::getStartTime>(AxisAttr::startTime)
        .noneIs(Result::noStartTime)
        .then(kAxisEnds),
    value<&KlTimeAxis::setEndTime, &KlTimeAxis::getEndTime>(AxisAttr::endTime)
        .noneIs(Result::noEndTime)
        .then(kAxisEnds),
});
constexpr Attributes kTimeAxis{.rows = kTimeAxisRows, .base = &kAxis, .after = followAxisChange};

constexpr AttributeRows kNumericAxisRows = attributes({
    value<&KlNumericAxis::setStartValue, &KlNumericAxis::getStartValue>(AxisAttr::startValue),
    value<&KlNumericAxis::setEndValue, &KlNumericAxis::getEndValue>(AxisAttr::endValue),
    value<&KlNumericAxis::setCommaFactor, &KlNumericAxis::getCommaFactor>(AxisAttr::commaFactor),
});
constexpr Attributes kNumericAxis{
    .rows = kNumericAxisRows, .base = &kAxis, .after = followAxisChange};

// One pair of exported functions serves both kinds of axis, so the table is chosen anew for each
// object.
const Attributes& axisAttributes(KlObject& object) {
  return kindOfAxis(objectAs<KlAxis>(object)) == AxisKind::time ? kTimeAxis : kNumericAxis;
}

constexpr ObjectKind kAxisKind{
    .make = [](YcClient& client, KlObject&, int32_t kind) -> Ref<KlObject> {
      // Only the numeric kind is tested, so any other number makes a time axis.
      if (AxisKind{kind} == AxisKind::numeric) return make<KlNumericAxis>(&client.system());
      return make<KlTimeAxis>(&client.system());
    },
    .includes = is<KlAxis>,
    .kindOf =
        [](const KlObject& axis) { return int32_t(kindOfAxis(static_cast<const KlAxis&>(axis))); },
};

// Sections

SectionKind kindOfSection(const KlSection& section) {
  return section.isA() == KlNumericSection::classId ? SectionKind::numeric : SectionKind::time;
}

// The caller counts in such parts of a world unit.
template <int parts>
void setUnitWidth(KlSection& section, int32_t width) {
  // Widths below 1 are ignored without an error and the old width stays. With 10000 parts, a width
  // of 25 is stored as 0.0025.
  if (width >= 1) section.setBasicUnitWidth(double(width) / parts);
}
template <int parts>
int32_t getUnitWidth(const KlSection& section) {
  // Rounds before truncating, because a product such as 24.999999 would otherwise lose a whole
  // part. Read in whole units, a width of 0.0025 gives 0; in 10000 parts it gives 25 again.
  return truncToInt32(std::round(section.getBasicUnitWidth() * parts));
}

void setUnitWidthText(KlSection& section, const KlString& text) {
  // Zero, a negative number or NaN fails the comparison and leaves the width as it was.
  if (const double width = text.toDouble(); width > 0) section.setBasicUnitWidth(width);
}
KlString getUnitWidthText(const KlSection& section) {
  // The %g format gives six significant digits, so 0.12345678 is returned as 0.123457, and setting
  // that text again may change the width slightly.
  return KlString(formatNumber("%g", section.getBasicUnitWidth()));
}

constexpr AttributeRows kSectionRows = attributes({
    gets<kindOfSection>(SectionAttr::kind),
    answers<Result::unknownAttribute>(SectionAttr::Set<>{SectionAttr::kind}),
    value<setUnitWidth<1>, getUnitWidth<1>>(SectionAttr::unitWidth),
    value<setUnitWidth<10000>, getUnitWidth<10000>>(SectionAttr::unitWidthTimes10000),
    value<setUnitWidthText, getUnitWidthText>(SectionAttr::unitWidthText),
});
constexpr Attributes kSection{.rows = kSectionRows, .after = followSectionChange};

// The end time can only be read; it has no setter. A period must be at least 1 long, while 0 is
// allowed for the periods in a range.
constexpr AttributeRows kTimeSectionRows = attributes({
    value<&KlSection::setBasicUnit, &KlSection::getBasicUnit>(SectionAttr::timeUnit)
        .in<TimeUnit::day, TimeUnit::second>(),
    value<&KlTimeSection::setStartTime, &KlTimeSection::getStartTime>(SectionAttr::startTime)
        .noneIs(Result::noStartTime),
    gets<&KlTimeSection::getEndTime>(SectionAttr::endTime).noneIs(Result::noEndTime),
    value<&KlTimeSection::setCalendar, &KlTimeSection::getCalendar>(SectionAttr::calendar)
        .wrongKindIs(Result::wrongClass),
    value<&KlTimeSection::marksHiddenTime>(SectionAttr::marksHiddenTime).onOff(),
    value<&KlTimeSection::setPeriodLength, &KlTimeSection::getPeriodLength>(
        SectionAttr::periodLength)
        .atLeast<1>(),
    value<&KlTimeSection::setPeriodsPerRange, &KlTimeSection::getPeriodsPerRange>(
        SectionAttr::periodsPerRange)
        .atLeast<0>(),
});
constexpr Attributes kTimeSection{
    .rows = kTimeSectionRows, .base = &kSection, .after = followSectionChange};

// Unit and unit count together take the place that the time unit has in a time section. The end
// value can only be read.
constexpr AttributeRows kNumericSectionRows = attributes({
    value<&KlSection::setBasicUnit, &KlSection::getBasicUnit>(SectionAttr::valueUnit),
    value<&KlSection::setBasicUnitCount, &KlSection::getBasicUnitCount>(
        SectionAttr::valueUnitDivisor),
    value<&KlNumericSection::setStartValue, &KlNumericSection::getStartValue>(
        SectionAttr::startValue),
    gets<&KlNumericSection::getEndValue>(SectionAttr::endValue),
});
// Setting an attribute that a numeric section lacks is answered with outOfRange. The kind is
// exempt, because kSectionRows gives the attempt to set it a result of its own.
constexpr Attributes kNumericSection{.rows = kNumericSectionRows,
                                     .base = &kSection,
                                     .after = followSectionChange,
                                     .unknownSet = Result::outOfRange};

// The choice follows the class of the section, not that of the axis it lies on, so it also works
// for a section without an axis.
const Attributes& sectionAttributes(KlObject& object) {
  const bool isOfTimes = kindOfSection(objectAs<KlSection>(object)) == SectionKind::time;
  return isOfTimes ? kTimeSection : kNumericSection;
}

constexpr ObjectKind kSectionKind{
    .make = [](YcClient& client, KlObject&, int32_t kind) -> Ref<KlObject> {
      // As with axes, any number other than the numeric kind makes a time section.
      if (SectionKind{kind} == SectionKind::numeric)
        return make<KlNumericSection>(&client.system());
      return make<KlTimeSection>(&client.system());
    },
    .includes = is<KlSection>,
    .kindOf =
        [](const KlObject& section) {
          return int32_t(kindOfSection(static_cast<const KlSection&>(section)));
        },
};

}  // namespace
}  // namespace api

using namespace api;

YC_LIFE_FUNCTIONS(Axis, kAxisKind)
YC_ATTRIBUTE_FUNCTIONS(Axis, axisAttributes)
YC_LIFE_FUNCTIONS(Section, kSectionKind)
YC_ATTRIBUTE_FUNCTIONS(Section, sectionAttributes)
