/*
 * Shades the intervals of a calendar along a time band, and finds the interval at a point.
 * Drawing, snapping and identifying all go through selectInterval(), which cuts an interval to its
 * section and picks its highlight, or drops it. Time without work that the section hides becomes a
 * line, or nothing if the section does not mark it. drawShade() then works across the areas in an
 * unfolded section, and by rows in a folded one.
 */
#include <algorithm>

#include "canvas/painter.h"
#include "engine/core/project/stored_forms.h"
#include "engine/core/views/time_off.h"
#include "engine/raster/bands/graph_band.h"
#include "engine/raster/bands/time_band.h"
#include "engine/raster/raster.h"
#include "engine/scales/archived_fields.h"
#include "engine/scales/grids/date_grids.h"
#include "engine/scales/grids/period_marking.h"
#include "foundation/axis/notches.h"

namespace engine {

// Until this is turned on, identifyInterval() finds nothing.
YcCalendarGrid::YcCalendarGrid(KlSystem* system) : YcDateGrid(system) { setIdentifiable(false); }

std::optional<YcCalendarGrid::Shade> YcCalendarGrid::selectInterval(
    const calendar::Interval& interval, const KlTimeSection& section) const {
  const TimeRange time = intersect(TimeRange{interval.start, interval.end},
                                   {section.getStartTime(), section.getEndTime()});
  if (time.isEmpty()) return std::nullopt;
  const YcHilite* const own =
      appearanceContainer
          ? dynamic_cast<const YcHilite*>(appearanceContainer->getObject(interval.userCode))
          : nullptr;
  if (interval.type != calendar::IntervalType::nonWork) {
    // Time of other types shows only with a highlight for its user code; time without work falls
    // back to the highlight of the grid.
    return own ? std::optional(Shade{time, own, false}) : std::nullopt;
  }

  // Hidden if the section uses this same calendar, or if skipping from the start of the interval
  // reaches its end. No answer from the skip counts as hidden too. For an interval from 100 to
  // 200, a skip to 150 leaves it a strip, a skip to 200 makes it a line.
  const bool isHidden = section.getCalendar() == calendar.get() ||
                        section.skipNonWorkForward(time.from).value_or(time.to) >= time.to;
  if (isHidden && !marksHiddenTime(section)) return std::nullopt;
  return Shade{time, own ? own : getHilite(), isHidden};
}

std::vector<YcCalendarGrid::Shade> YcCalendarGrid::getShades(const KlTimeSection& section,
                                                             TimeRange range) const {
  std::vector<Shade> shades;
  if (!calendar) return shades;
  for (const calendar::Interval& interval : getIntervalsAround(*calendar, range)) {
    if (const auto shade = selectInterval(interval, section)) shades.push_back(*shade);
  }
  return shades;
}

void YcCalendarGrid::drawRange(const GridPass& pass, const KlTimeSection& section,
                               TimeRange range) {
  if (pass.painter.viewOption) return;
  const YcHilite* applied = nullptr;
  const VisibleTimeOff visible(pass.painter, section);
  for (const Shade& shade : getShades(section, range)) {
    // Lines are exempt, as the length of the time says nothing about how wide they are drawn.
    if (!shade.isLine && !visible.includes(shade.time.to - shade.time.from)) continue;
    if (std::exchange(applied, shade.hilite) != shade.hilite) applyHilite(pass.painter, *applied);
    // Has to come before the drawing, since labels can show these times.
    setDrawnTimes(shade.time.from, shade.time.to);
    drawShade(pass, section, shade);
  }
}

void YcCalendarGrid::drawShade(const GridPass& pass, const KlTimeSection& section,
                               const Shade& shade) {
  const YcTimeBand& band = *getTimeBand();
  const TimeRange time = intersect(shade.time, {band.getStartTime(), band.getEndTime()});
  if (time.isEmpty()) return;
  if (!section.isFolded()) {
    const auto xOf = [&](Seconds at) {
      return band.timeToWorld(at, YcTimeBand::Outside::tolerated).x;
    };
    // A line has both its ends at the start of the time, so its span has no width.
    const Span x{xOf(time.from), xOf(shade.isLine ? time.from : time.to)};
    return drawAcrossAreas(pass, x, time.to == band.getEndTime());
  }

  const FoldedPlace start(band, time.from);
  if (shade.isLine) return drawLineInRow(*this, pass, start);
  // What ends with a period ends in that period's row, not at the start of the next one.
  const bool endsPeriod = section.toEndOfPeriod(time.to - 1) == time.to - 1;
  // With periods of 86400 seconds from 0 on, a shade up to 172800 is placed by second 172799, in
  // the second period.
  const FoldedPlace end(band, endsPeriod ? time.to - 1 : time.to);
  if (touches(unite(start.period, end.period), along(pass.clip, Axis::x))) {
    drawPeriodMarking(*this, pass, start, end, marksHiddenTime(section));
  }
}

void YcCalendarGrid::addNotches(KlTimeNotchHandler& notches, const KlTimeSection& section,
                                TimeRange range) {
  if (section.isFolded()) return;
  // Uses the shades without the length test of drawRange(), so a strip that is not drawn for its
  // length still gives notches.
  for (const Shade& shade : getShades(section, range)) {
    if (startSnapTarget) notches.addNotch(shade.time.from, this);
    if (endSnapTarget) notches.addNotch(shade.time.to, this);
  }
}

std::optional<calendar::Interval> YcCalendarGrid::identifyInterval(PointWd point) const {
  const YcTimeBand* const band = getTimeBand();
  if (!isIdentifiable() || isHidden() || !calendar || !band || !getOuterLimits())
    return std::nullopt;
  if (!contains(getBoundingBox(), point)) return std::nullopt;

  const auto* const row =
      dynamic_cast<const YcGraphObjBand*>(band->getRaster().getBandAt(Axis::row, point.y));
  // In a folded section one x stands for a different time in each row, so the row under the point
  // is needed as well.
  const Seconds time = band->worldToTime(point.x, row ? row->getGridRowAt(point.y) : 0).time;
  const KlTimeSection* const section = band->getTimeAxis()->getSection(time);
  const auto intervals = getIntervalsAround(*calendar, {time, time});
  // An interval that selectInterval() drops is not found either. The answer is the whole interval
  // of the calendar, not the part cut to the section.
  if (!section || intervals.empty() || !selectInterval(intervals.front(), *section)) {
    return std::nullopt;
  }
  return intervals.front();
}

KlObject* YcCalendarGrid::identify(const RectWd& rect) {
  const PointWd centre{along(rect, Axis::x).middle(), along(rect, Axis::y).middle()};
  return identifyInterval(centre) ? this : nullptr;
}

void YcCalendarGrid::copyAttributesTo(YcGridAndLineBase& other) const {
  YcDateGrid::copyAttributesTo(other);
  auto* const grid = dynamic_cast<YcCalendarGrid*>(&other);
  // A grid of another kind takes over only what the base class copies.
  if (!grid) return;
  grid->calendar = calendar;
  grid->appearanceContainer = appearanceContainer;
  grid->timeUnit = timeUnit;
  grid->startSnapTarget = startSnapTarget;
  grid->endSnapTarget = endSnapTarget;
  grid->setIdentifiable(isIdentifiable());
}

void YcCalendarGrid::fields(Fields& f) {
  YcDateGrid::fields(f);
  f.ref(calendar);
  // Older files hold the unit in another form, which timeUnitField() handles.
  if (f.since(10, 12, 1999).absent()) {
    timeUnitField(f.since(25, 6, 1994), timeUnit);
  } else {
    f.u8(timeUnit);
  }
  f.since(2, 4, 2015).u8(startSnapTarget).u8(endSnapTarget);
}

}  // namespace engine
