#include "engine/feedback/dates/date_placement.h"

#include <cstdlib>

namespace engine {
namespace {

constexpr int kMostLimitPasses = 200;

// To a multiple of the step: towards 0, to the nearest one (a half away from 0), away from 0.
int64_t wholeSteps(int64_t amount, int64_t step) { return amount / step * step; }
int64_t nearestSteps(int64_t amount, int64_t step) {
  return wholeSteps(amount + (amount < 0 ? -step : step) / 2, step);
}
int64_t begunSteps(int64_t amount, int64_t step) {
  return wholeSteps(amount + (amount < 0 ? 1 - step : step - 1), step);
}

Bound oppositeOf(Bound bound) { return bound == Bound::start ? Bound::end : Bound::start; }

// Limits

// Where the start of the bar can be while the bar keeps its limits, or its end.
Seconds withinLayerLimits(Seconds time, Bound bound, const DateRules& rules) {
  TimeLimits range = rules.layers;
  if (bound == Bound::start) {
    if (range.upper) range.upper = rules.work.add(*range.upper, -int64_t{rules.duration});
  } else if (range.lower) {
    range.lower = rules.work.add(*range.lower, rules.duration);
  }
  return range.clamp(time);
}

// For what rounding and snapping have pushed over a limit after all.
DragDates backWithinLayerLimits(DragDates dates, const DateRules& rules) {
  if (rules.layers.isTooLate(dates.end)) dates = rules.until(*rules.layers.upper);
  return rules.layers.isTooEarly(dates.start) ? rules.from(*rules.layers.lower) : dates;
}

// Where some days are shorter, no number of whole ones may lead to the day that is pointed at. Then
// a date that was moved by whole days goes there, with the hour that it had.
Seconds onPointedUnit(Seconds moved, Seconds old, Seconds wanted, Bound edge,
                      const DateRules& rules) {
  const WorkClock& work = rules.work;
  const bool isThere = std::abs(work.between(moved, wanted)) <= work.secondsOf(rules.unit) / 10;
  if (rules.count != 1 || isThere) return moved;
  const int64_t hours = work.between(work.borderOfUnit(old, rules.unit, edge), old);
  for (const Bound side : {Bound::start, Bound::end}) {
    const Seconds border = work.borderOfUnit(wanted, rules.unit, side);
    const Seconds other = work.intoWork(work.add(work.intoWork(border, edge), hours), edge);
    const int64_t nearer = rules.shownApart(moved, wanted) - rules.shownApart(other, wanted);
    if (nearer > 0 || (nearer == 0 && border == wanted)) moved = other;
  }
  return moved;
}

// Moves

// What lies on a notch with one end stays there. Else the nearer one wins. One that attracts both
// ends goes to the start of a bar that moves on.
DragDates snapToNotches(DragDates dates, const DateDrag& drag, const DateRules& rules) {
  const std::optional<Seconds> start = rules.notchAt(dates.start), end = rules.notchAt(dates.end);
  if ((!start && !end) || start == dates.start || end == dates.end) return dates;
  const bool startWins =
      start && (!end || (start == end && drag.last.start <= dates.start) ||
                rules.shownApart(*start, dates.start) <= rules.shownApart(*end, dates.end));
  const DragDates snapped = startWins ? rules.from(rules.intoShownUnit(*start, Bound::start))
                                      : rules.until(rules.intoShownUnit(*end, Bound::end));
  return rules.layers.holds(snapped) ? snapped : dates;
}

// A date that lay within a unit keeps its place there, as the hour of a day.
DragDates roundedForCalendar(DragDates dates, const DateDrag& drag, const DateRules& rules) {
  for (const Bound bound : {Bound::start, Bound::end}) {
    if (rules.isRounded(drag.original[bound])) dates[bound] = rules.roundForCalendar(dates[bound]);
  }
  return dates;
}

// Where the pointer puts the start, before any raster.
Seconds wantedStart(const DateDrag& drag, const DateRules& rules) {
  return withinLayerLimits(drag.now.edges.start, Bound::start, rules);
}

DragDates moveInWorkTime(const DateDrag& drag, const DateRules& rules) {
  const WorkClock& work = rules.work;
  const auto startAfter = [&](int64_t steps) {
    const Seconds start =
        work.next(work.shift(drag.original.start, steps * rules.count, rules.unit));
    const bool isOnRaster = steps != 0 && rules.step() > 1;
    return isOnRaster ? work.next(rules.intoShownUnit(start, Bound::start)) : start;
  };
  const int64_t step = rules.count * work.secondsOf(rules.unit);

  // A bar that lies in a gap of the work may stay there.
  const Seconds old = drag.original.start, pointed = wantedStart(drag, rules);
  const Seconds wanted = work.next(pointed);
  if (work.next(old) == wanted &&
      rules.shownApart(pointed, old) < rules.shownApart(pointed, wanted))
    return drag.original;

  // Of two steps, the one that looks nearer: not that behind a gap.
  const int64_t distance = work.between(old, wanted);
  int64_t steps = distance / step;
  if (const int64_t next = begunSteps(distance, step) / step;
      next != steps &&
      rules.shownApart(startAfter(next), wanted) <= rules.shownApart(startAfter(steps), wanted)) {
    steps = next;
  }
  DragDates dates =
      placeFromStart(onPointedUnit(startAfter(steps), old, wanted, Bound::start, rules), rules);

  // Back from each limit by as many steps as it takes, unless the frame is in the way.
  for (const Bound bound : {Bound::end, Bound::start}) {
    const Bound other = oppositeOf(bound);
    for (int pass = 0; pass < kMostLimitPasses; ++pass) {
      const Seconds time = roundedForCalendar(dates, drag, rules)[bound];
      if (!rules.layers.stops(time, bound)) break;
      if (rules.frame.stops(rules.from(startAfter(steps))[other], other)) break;
      const int64_t excess =
          std::max<int64_t>(std::abs(work.between(time, *rules.layers[bound])), 1);
      steps += begunSteps(bound == Bound::end ? -excess : excess, step) / step;
      dates = placeFromStart(startAfter(steps), rules);
    }
  }
  return roundedForCalendar(snapToNotches(dates, drag, rules), drag, rules);
}

// A milestone can stand on either side of a gap in the work; it takes the one that it is put on.
Seconds moveMilestone(const DateDrag& drag, const DateRules& rules) {
  const WorkClock& work = rules.work;
  const auto endsWork = [&](Seconds time) { return !work.isWork(time) && work.isWork(time - 1); };
  const auto atWork = [&](Seconds time) { return endsWork(time) ? time : work.next(time); };

  const Seconds old = atWork(drag.original.start);
  const Seconds wanted = rules.round(wantedStart(drag, rules));
  const int64_t distance = work.between(old, atWork(wanted), rules.unit);
  const int64_t units = nearestSteps(distance, rules.count);
  const Seconds time = work.add(old, units, rules.unit);
  if (units != distance) return time;
  if (endsWork(wanted)) return work.previous(time);
  return work.isWork(wanted) && !work.isWork(wanted - 1) ? work.next(time) : time;
}

DragDates moveByElapsedTime(const DateDrag& drag, const DateRules& rules) {
  const Bound leading = rules.workTimeMode == WorkTimeMode::ofEnd     ? Bound::start
                        : rules.workTimeMode == WorkTimeMode::ofStart ? Bound::end
                                                                      : drag.leading;
  const int64_t shift = int64_t{wantedStart(drag, rules)} - drag.grabbed.edges.start;
  Seconds old = drag.grabbed.edges[leading];
  if (leading == Bound::start) old = rules.intoShownUnit(old, Bound::start);
  return placeByLeadingEdge(
      elapse(old, rules.snaps(leading) ? shift : wholeSteps(shift, rules.step())), leading, rules);
}

bool movesInWorkTime(const DateRules& rules) {
  return rules.work.hasCalendar() && rules.workTimeMode == WorkTimeMode::always;
}

// Edges

bool changesInWorkTime(Bound edge, const DateRules& rules) {
  const WorkTimeMode own = edge == Bound::start ? WorkTimeMode::ofStart : WorkTimeMode::ofEnd;
  return rules.work.hasCalendar() &&
         (rules.workTimeMode == WorkTimeMode::always || rules.workTimeMode == own);
}

DragDates changeInWorkTime(DragDates dates, Bound edge, Seconds wanted, const DateRules& rules) {
  const WorkClock& work = rules.work;
  const int64_t unit = work.secondsOf(rules.unit);
  const int64_t units = nearestSteps(work.between(dates[edge], wanted), unit) / unit;
  const int64_t tolerance = units < 0 ? -(rules.count / 10) : rules.count / 10;
  const int64_t steps = wholeSteps(units + tolerance, rules.count);
  const Seconds old = dates[edge];
  const Seconds moved = work.intoWork(work.shift(old, steps, rules.unit), edge);
  dates[edge] = onPointedUnit(moved, old, work.intoWork(wanted, edge), edge, rules);
  dates[edge] = rules.notchAt(dates[edge]).value_or(dates[edge]);
  return {work.next(dates.start), work.previous(dates.end)};
}

DragDates changeInElapsedTime(DragDates dates, Bound edge, Seconds wanted, const DateRules& rules) {
  dates[edge] = rules.notchAt(wanted).value_or(wanted);
  dates = {rules.round(dates.start), rules.round(dates.end)};
  // A day on which the clocks change is a whole one too.
  const int64_t unit = calendar::getSecondsPerUnit(rules.unit);
  const int64_t length =
      wholeSteps(nearestSteps(int64_t{dates.end} - dates.start, unit), rules.step());
  dates[edge] =
      rules.round(edge == Bound::end ? elapse(dates.start, length) : elapse(dates.end, -length));
  return dates;
}

// The nearer border of its interval, unless that lies outside of the frame.
Seconds snapEdgeToInterval(Seconds time, Bound edge, const DateRules& rules) {
  const Bound other = oppositeOf(edge);
  const DragDates interval = rules.intervalOf(time);
  const bool outerIsNearer =
      rules.shownApart(time, interval[edge]) <= rules.shownApart(time, interval[other]);
  if (outerIsNearer && !rules.frame.stops(interval[edge], edge)) return interval[edge];
  return rules.frame.stops(interval[other], other) ? interval[edge] : interval[other];
}

}  // namespace

DragDates moveBar(const DateDrag& drag, const DateRules& rules) {
  if (!rules.work.hasCalendar()) {
    const DragDates dates = placeWithoutCalendar(wantedStart(drag, rules), rules);
    return backWithinLayerLimits(snapToNotches(dates, drag, rules), rules);
  }
  if (!movesInWorkTime(rules)) return backWithinLayerLimits(moveByElapsedTime(drag, rules), rules);
  const bool takesSides = drag.isMilestone && rules.isRounded(drag.original.start);
  if (!takesSides) return moveInWorkTime(drag, rules);
  const Seconds time = rules.layers.clamp(rules.frame.clamp(moveMilestone(drag, rules)));
  return {time, time};
}

DragDates moveBarByEdge(const DateDrag& drag, Bound edge, const DateRules& rules) {
  if (drag.isMilestone || !movesInWorkTime(rules)) return moveBar(drag, rules);
  const WorkClock& work = rules.work;
  const auto onRaster = [&](Seconds time) { return work.intoWork(rules.round(time), edge); };
  const Seconds old = onRaster(drag.grabbed.edges[edge]);
  const Seconds wanted = onRaster(withinLayerLimits(drag.now.edges[edge], edge, rules));
  const int64_t units = wholeSteps(work.between(old, wanted, rules.unit), rules.count);
  const Seconds time = work.intoWork(work.add(old, units, rules.unit), edge);
  return backWithinLayerLimits(
      edge == Bound::start ? placeFromStart(time, rules) : placeFromEnd(time, rules), rules);
}

DragDates changeEdge(const DateDrag& drag, Bound edge, const DateRules& rules) {
  const auto stopped = [&](Seconds time, const TimeLimits& limits) {
    return limits.stops(time, edge) ? *limits[edge] : time;
  };
  const Seconds wanted = stopped(stopped(drag.now.edges[edge], rules.layers), rules.frame);
  DragDates dates = changesInWorkTime(edge, rules)
                        ? changeInWorkTime(drag.last, edge, wanted, rules)
                        : changeInElapsedTime(drag.last, edge, wanted, rules);
  if (dates[edge] != drag.original[edge]) dates[edge] = rules.intoShownUnit(dates[edge], edge);
  if (rules.snaps(edge)) dates[edge] = snapEdgeToInterval(dates[edge], edge, rules);
  dates[edge] = stopped(dates[edge], rules.layers);
  if (dates.end < dates.start) dates[edge] = dates[oppositeOf(edge)];
  return dates;
}

// Holds

void Hold::holdWithin(TimeLimits times, bool holds) {
  times_ = times;
  state_ = holds ? State::holding : State::released;
}

void Hold::test(const TimeLimits& limits, Seconds pointer) {
  if (limits.isTooEarly(pointer)) return holdWithin({std::nullopt, *limits.lower - 1}, true);
  holdWithin({limits.upper.value_or(0) + 1, std::nullopt}, limits.isTooLate(pointer));
}

bool Hold::holdsAt(Seconds pointer) {
  if (state_ == State::holding && !times_.holds({pointer, pointer})) state_ = State::released;
  return state_ == State::holding;
}

}  // namespace engine
