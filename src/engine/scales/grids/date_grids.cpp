/*
 * Draws lines along a time band at regular units of time, at whole folded ranges or where calendar
 * intervals start, and offers the regular ones as snap notches. drawGrid cuts a section down to
 * the time in view and hands it to drawRange, while collectTimeMarks hands all its time in the
 * band to addNotches. For date lines both then go through planLines, which settles rule and form,
 * and forEachLine, which walks the rule. The daylight saving of the system's clock has to be set
 * before these two run.
 */
#include "engine/scales/grids/date_grids.h"

#include <algorithm>
#include <cmath>

#include "canvas/painter.h"
#include "engine/core/views/clip.h"
#include "engine/raster/bands/time_band.h"
#include "engine/scales/grids/period_marking.h"
#include "foundation/axis/notches.h"
#include "foundation/core/fields.h"
#include "foundation/core/guards.h"
#include "foundation/time/base_system.h"

namespace engine {
namespace {

TimeRange rangeIn(const YcTimeBand& band, const KlTimeSection& section) {
  return intersect(TimeRange{section.getStartTime(), section.getEndTime()},
                   {band.getStartTime(), band.getEndTime()});
}

}  // namespace

// The cast holds because YcGrid::drawObject passes on only sections that getSpanOf accepts.
void YcDateGrid::drawGrid(const GridPass& pass, const KlSection& anySection) {
  const YcTimeBand& band = *getTimeBand();
  const auto& section = static_cast<const KlTimeSection&>(anySection);
  const TimeRange all = rangeIn(band, section);
  TimeRange range = intersect(all, {band.getVisibleStartTime(), band.getVisibleEndTime()});
  if (range.isEmpty()) return;
  if (!section.isFolded()) return drawRange(pass, section, range);

  // A band that starts or ends within a folded range has times that lie beside it.
  const bool cutsARange =
      section.toStartOfRange(all.from) != all.from || section.toStartOfRange(all.to) != all.to;
  // Declared outside the condition so that the clip lasts until drawRange has returned.
  std::optional<Clip> clip;
  if (cutsARange)
    clip.emplace(pass.painter, rectOf(Axis::x, band.span(), along(pass.clip, Axis::y)));
  // The rows of a folded range share the same stretch of x, so a glimpse of one row can show times
  // of the whole range. With weeks folded into days, a view from Wednesday to Thursday is widened
  // to that week, then cut to the band again.
  range = intersect(all, {section.toStartOfRange(range.from), section.toEndOfRange(range.to)});
  drawRange(pass, section, range);
}

void YcDateGrid::collectTimeMarks(KlTimeNotchHandler& notches) {
  if (!isSnapTarget()) return;
  for (const Ref<KlSection>& anySection : getSections()) {
    // Sections of another axis have to be left out before the cast.
    if (!getSpanOf(*anySection)) continue;
    const auto& section = static_cast<const KlTimeSection&>(*anySection);
    const TimeRange range = rangeIn(*getTimeBand(), section);
    if (!range.isEmpty()) addNotches(notches, section, range);
  }
}

std::vector<calendar::Interval> YcDateGrid::getIntervalsAround(calendar::GsCalendar& calendar,
                                                               TimeRange range) {
  // The margin shrinks near the limits of the unsigned time so that nothing wraps: a range that
  // starts 3 days after zero is widened by 3 days, not 10.
  constexpr Seconds margin = 10 * calendar::kDay;
  std::vector<calendar::Interval> intervals;
  for (const calendar::Interval& interval :
       calendar.getIntervals(range.from - std::min(range.from, margin),
                             range.to + std::min(UINT32_MAX - range.to, margin))) {
    // An interval that ends just where the range starts is dropped, but one that starts just where
    // it ends is kept, since its start is a border there.
    if (interval.end > range.from && interval.start <= range.to) intervals.push_back(interval);
  }
  return intervals;
}

// The grid's own setting wins; only bySection asks the section, which then needs a calendar as
// well.
bool YcDateGrid::marksHiddenTime(const KlTimeSection& section) const {
  if (collapseMarking != CollapseMarking::bySection) return collapseMarking == CollapseMarking::on;
  return section.getCalendar() && section.marksHiddenTime;
}

bool YcDateGrid::showsLineAt(const KlTimeSection& section, Seconds time) const {
  const TimeRange all = rangeIn(*getTimeBand(), section);
  if (time < all.from || time > all.to) return false;
  // The end of the shared time gets its line even in hidden non-work time, so that the section is
  // closed off.
  return time == all.to || !section.isInNonWorkPeriod(time) || marksHiddenTime(section);
}

void YcDateGrid::drawLine(const GridPass& pass, Seconds time, LineForm form) {
  const YcTimeBand& band = *getTimeBand();
  const Span painted = along(pass.clip, Axis::x);
  setDrawnTimes(time, time);
  if (form == LineForm::full) {
    const int32_t x = band.timeToWorld(time, YcTimeBand::Outside::tolerated).x;
    if (isLineOrAnnotationVisible(x, painted)) drawAcrossAreas(pass, {x, x});
    return;
  }
  const FoldedPlace place(band, time);
  // showsLineAt lets the very end of the band through. A full line may stand there, but in the
  // rows that time would open a place beyond the band.
  if (!touches(place.period, painted) || time >= band.getEndTime()) return;
  (form == LineForm::inItsRow ? drawLineInRow : drawLineAboveRow)(*this, pass, place);
}

// Date-line grids

YcDateLineGrid::Lines YcDateLineGrid::planLines(const KlTimeSection& section) {
  if (unit == GridUnit::foldedRange && !section.isFolded()) unit = GridUnit::day;
  if (unit == GridUnit::foldedRange) {
    const TickRule rule = planRanges(section);
    // The reference is also the first line, so forEachLine drops what the rule yields before it.
    return {.rule = rule, .first = rule.reference};
  }

  const bool followsAnother = section.getAxis()->getSections().at(0) != &section;
  const int32_t units = std::max(period, 1);
  // The number of the GridUnit is taken over as a TimeUnit, so foldedRange must have been dealt
  // with above.
  Lines lines{{.unit = static_cast<TimeUnit>(unit),
               .major = units,
               .minor = units,
               .start = rangeIn(*getTimeBand(), section).from,
               .precedingEnd = followsAnother ? section.getStartTime() : 0,
               .reference = referenceTime,
               .shortUnitsFromReference = useReferenceTime,
               .longUnitsFromReference = true}};
  if (section.isFolded()) fold(lines, section);
  return lines;
}

// Whole ranges, from the first full unit of the kind that their periods are made of.
TickRule YcDateLineGrid::planRanges(const KlTimeSection& section) const {
  const LocalClock& clock = KlBaseSystem::of(getSystem()).clock;
  Seconds first = std::max(section.getStartTime(), referenceTime);
  // The longest unit that divides the period wins: one day is no multiple of a week but is one of
  // a day, so the first line moves to the next start of a day. Asking for the label after first -
  // 1 keeps a time that is already on such a start. A period of 90 seconds fits none, and first
  // stays.
  for (const TimeUnit whole : {TimeUnit::week, TimeUnit::day, TimeUnit::hour, TimeUnit::minute}) {
    if (section.getPeriodLength() % secondsOf(whole) != 0) continue;
    const auto next = YcTimeIterator(clock, {.unit = whole, .start = first}).labelAfter(first - 1);
    if (next) first = next->time;
    break;
  }
  // Multiplied as double, so that the product cannot overflow on the way: 1 range of 7 periods of
  // 86400 seconds gives 604800.
  const int32_t seconds = truncToInt32(double(std::max(period, 1)) * section.getPeriodLength() *
                                       section.getPeriodsPerRange());
  return {.unit = TimeUnit::second,
          .major = seconds,
          .minor = seconds,
          .start = first,
          .reference = first,
          .shortUnitsFromReference = true};
}

// Lines have the full height where all rows would have one at the same x, or where they part the
// ranges.
void YcDateLineGrid::fold(Lines& lines, const KlTimeSection& section) const {
  TickRule& rule = lines.rule;
  const int64_t periodLength = section.getPeriodLength();
  // Months, quarters and years have no fixed length and count as longer than any range, which
  // leads them into the first branch.
  const int64_t unitLength = rule.unit < TimeUnit::week ? INT64_MAX : secondsOf(rule.unit);
  lines.form = LineForm::inItsRow;

  if (unitLength >= periodLength * section.getPeriodsPerRange()) {
    if (multiUnitLineMode == FoldedBorders::fullLines) lines.form = LineForm::full;
  } else if (unitLength != periodLength) {
    // Six-hour lines divide a day evenly (86400 % 21600 is 0), so each row would repeat them at
    // the same x and those of row 0 are drawn for all. Five-hour lines leave 14400 and shift from
    // row to row, so each stays in its own.
    lines.oneRowOnly = periodLength % (unitLength * rule.major) == 0;
    if (lines.oneRowOnly) lines.form = LineForm::full;
  } else if (lineStyleMode == FoldedDayLines::betweenRows) {
    lines.form = LineForm::aboveItsRow;
  } else if (rule.major == 1) {
    // A line per period would fall on the same x in every row. With 7 periods per range one line
    // every 7 periods remains, which parts the ranges.
    rule.major = rule.minor = section.getPeriodsPerRange();
    lines.form = LineForm::full;
  }
}

void YcDateLineGrid::forEachLine(const Lines& lines, const KlTimeSection& section, TimeRange range,
                                 const std::function<void(Seconds)>& action) const {
  if (lines.rule.unit < TimeUnit::year || lines.rule.unit > TimeUnit::second) {
    return traceUnknownKind("YcTimeIterator::checkInitialTicksValue");
  }
  const YcTimeIterator ticks(KlBaseSystem::of(getSystem()).clock, lines.rule);
  // Starts one label before the range, or with the first one after it if there is none before.
  auto tick = ticks.labelBefore(range.from);
  if (!tick) tick = ticks.labelAfter(range.from);
  while (tick) {
    Seconds time = tick->time;
    if (time >= lines.first && showsLineAt(section, time) &&
        (!lines.oneRowOnly || section.getPeriodIndex(time) == 0)) {
      action(time);
    }
    // Tested after the action, so that one line beyond the range is still reported.
    if (time > range.to) break;
    // One line stands for all that lie in the same hidden time.
    if (time >= range.from) {
      // Goes on from one second before work resumes, so that a label right at that moment is still
      // found. The max keeps the walk from stepping back, without which it could meet the same
      // label forever. If no work follows, it goes on from just before the end of the range.
      time = std::max(time, section.skipNonWorkForward(time).value_or(range.to) - 1);
    }
    tick = ticks.labelAfter(time);
  }
}

// Lines of all months over decades would be a wall.
void YcDateLineGrid::thinOut(TickRule& rule, double leastDistance) const {
  const auto hasRoom = [&](int months) {
    return months * 30.0 * secondsOf(TimeUnit::day) >= leastDistance;
  };
  // A period above 1 or a reference time was chosen on purpose and is left as it is.
  if (rule.major > 1 || rule.reference || hasRoom(monthsOf(rule.unit))) return;
  spreadMonths(rule, KlBaseSystem::of(getSystem()).clock, hasRoom);
}

void YcDateLineGrid::drawRange(const GridPass& pass, const KlTimeSection& section,
                               TimeRange range) {
  LocalClock& clock = KlBaseSystem::of(getSystem()).clock;
  const Restore daylight(clock.daylightSaving, isObserved(daylightSaving, clock));
  Lines lines = planLines(section);
  const canvas::KlCanvas& canvas = pass.painter.getCanvas();
  if (lines.rule.unit < TimeUnit::week && !section.isFolded()) {
    const double pixel = getFinestStep(canvas, section.getScale(), range);
    // Only units longer than a week are thinned, to three times the least distance; the shorter
    // ones are left out altogether below.
    thinOut(lines.rule, 3 * leastDistance(canvas) * pixel);
  }

  const TickRule& rule = lines.rule;
  const double step = double(secondsOf(rule.unit)) * rule.major;
  const double finest = getFinestStep(canvas, section.getScale(), range);
  const bool isUpright = lines.form != LineForm::aboveItsRow;
  // Two-hour lines have a step of 7200 seconds, and if that is less than the least distance at
  // this scale, none is drawn. Lines above rows run level, so their distance along x does not
  // matter.
  if (isUpright && rule.unit >= TimeUnit::week && step < leastDistance(canvas) * finest) return;
  forEachLine(lines, section, range, [&](Seconds time) { drawLine(pass, time, lines.form); });
}

void YcDateLineGrid::addNotches(KlTimeNotchHandler& notches, const KlTimeSection& section,
                                TimeRange range) {
  LocalClock& clock = KlBaseSystem::of(getSystem()).clock;
  const Restore daylight(clock.daylightSaving, isObserved(daylightSaving, clock));
  const Lines lines = planLines(section);
  // A notch is given as a time without a row, so only lines of full height can have one.
  if (lines.form != LineForm::full) return;
  constexpr double mostNotches = 1'000'000;  // with more, nobody could aim at one
  // For minutes the limit is 60,000,000 seconds, about 694 days. Longer units than weeks cannot
  // reach it within 32-bit time.
  if (lines.rule.unit >= TimeUnit::week &&
      range.to - range.from > mostNotches * secondsOf(lines.rule.unit) * lines.rule.major) {
    return;
  }
  forEachLine(lines, section, range, [&](Seconds time) { notches.addNotch(time, this); });
}

void YcDateLineGrid::copyAttributesTo(YcGridAndLineBase& other) const {
  YcDateGrid::copyAttributesTo(other);
  auto* const grid = dynamic_cast<YcDateLineGrid*>(&other);
  if (!grid) return;
  grid->unit = unit;
  grid->period = period;
  grid->referenceTime = referenceTime;
  grid->useReferenceTime = useReferenceTime;
  grid->daylightSaving = daylightSaving;
  grid->snapTarget = snapTarget;
}

void YcDateLineGrid::fields(Fields& f) {
  YcDateGrid::fields(f);
  // The order of these calls is the layout of the archive; older files keep the unit in a single
  // byte.
  f.since(20, 11, 1997).absent() ? f.u8(unit) : f.i32(unit);
  f.i32(period);
  // Old files hold two links here, which must be read past to reach the fields behind them.
  if (f.since(26, 3, 1994).absent()) {
    KlObject* unused = nullptr;
    f.link(unused).link(unused);
  }
  f.since(19, 12, 1995).u32(referenceTime);
  f.since(15, 10, 2008).u8(useReferenceTime);
  f.since(2, 4, 2015).u8(snapTarget);
}

// Shift grids

void YcShiftGrid::drawRange(const GridPass& pass, const KlTimeSection& section, TimeRange range) {
  if (!calendar || pass.painter.viewOption) return;
  const LineForm form = section.isFolded() ? LineForm::inItsRow : LineForm::full;
  for (const calendar::Interval& interval : getIntervalsAround(*calendar, range)) {
    // An interval may have begun before the visible range. showsLineAt tests only section and
    // band, and drawLine then drops what lies outside the clip.
    if (showsLineAt(section, interval.start)) drawLine(pass, interval.start, form);
  }
}

void YcShiftGrid::copyAttributesTo(YcGridAndLineBase& other) const {
  YcDateGrid::copyAttributesTo(other);
  if (auto* const grid = dynamic_cast<YcShiftGrid*>(&other)) grid->calendar = calendar;
}

void YcShiftGrid::fields(Fields& f) {
  YcDateGrid::fields(f);
  f.ref(calendar);
}

}  // namespace engine
