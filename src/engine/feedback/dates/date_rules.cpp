/*
 * Turns one proposed time of a bar into a pair of start and end that lie a fixed amount of work
 * apart. Each of the place functions picks a branch by which end snaps to the intervals, moves
 * that end to a border, derives the other with from() or until(), and then corrects the pair
 * against the frame. The correction derives both dates anew instead of cutting one off. Nothing is
 * kept between calls: all input comes in the rules.
 */
#include "engine/feedback/dates/date_rules.h"

#include <cstdlib>

#include "calendar/calendar.h"

namespace engine {
namespace {

// The frame as the raster and the calendar see it.
TimeLimits frameInWork(const DateRules& rules) {
  // Both limits move forward, the upper one too: each is rounded to the unit, and if that is no
  // work time, it goes to where work starts next.
  TimeLimits frame = rules.frame;
  for (std::optional<Seconds>* const limit : {&frame.lower, &frame.upper}) {
    if (*limit) *limit = rules.work.next(rules.round(**limit));
  }
  return frame;
}

// A bar whose start snaps goes back to the last border from which it ends inside of the frame.
DragDates snapStartInsideFrame(DragDates dates, const DateRules& rules) {
  if (!rules.frame.isTooLate(dates.end)) return dates;
  // With an upper limit of 100, a duration of 30, intervals of 20 and no calendar, the latest
  // start is 70. Its interval begins at 60, so the bar becomes 60 to 90.
  return rules.from(rules.intervalOf(rules.until(*rules.frame.upper).start).start);
}

// One whose end snaps goes on to the first border at which it starts inside.
DragDates snapEndInsideFrame(DragDates dates, const DateRules& rules) {
  if (!rules.frame.isTooEarly(dates.start)) return dates;
  return rules.until(rules.intervalOf(rules.from(*rules.frame.lower).end).end);
}

DragDates endingAtBorder(Seconds border, const DateRules& rules) {
  if (rules.frame.isTooLate(border)) {
    // previous() comes first, so that a limit in a break counts from where work ended before it.
    // The lower limit is tested last and so has the final say.
    border = rules.intervalOf(rules.work.previous(*rules.frame.upper)).start;
  }
  return snapEndInsideFrame(rules.until(border), rules);
}

Seconds nearestBorderForStart(Seconds start, const DateRules& rules) {
  const DragDates interval = rules.intervalOf(start);
  // The comparison is strict, so a tie goes to the earlier border: in an interval from 0 to 10, a
  // start of 5 goes to 0 and one of 6 to 10.
  if (int64_t{start} - interval.start > int64_t{interval.end} - start) {
    return rules.work.next(interval.end);
  }
  start = rules.work.next(interval.start);
  return rules.frame.isTooEarly(start) ? rules.intervalOf(*rules.frame.lower).end : start;
}

// The border before a start, or the first one in the frame.
Seconds borderBeforeStart(Seconds start, const DateRules& rules) {
  start = rules.intervalOf(start).start;
  return rules.frame.isTooEarly(start) ? rules.intervalOf(*rules.frame.lower).end : start;
}

Seconds borderBeforeEnd(Seconds end, const DateRules& rules) {
  end = rules.intervalOf(end).start;
  return rules.frame.isTooLate(end) ? rules.intervalOf(*rules.frame.upper).start : end;
}

// Of two limits that leave too little room, that of the other end wins.
DragDates insideFrame(Seconds time, Bound bound, const TimeLimits& frame, const DateRules& rules) {
  // First the given end is brought to its own limit, then the other end is tested. In a frame from
  // 0 to 100, a start of 90 with a duration of 30 would end at 120, so the bar becomes 70 to 100.
  if (frame.stops(time, bound)) time = *frame[bound];
  if (bound == Bound::start) {
    const DragDates dates = rules.from(time);
    return frame.isTooLate(dates.end) ? rules.from(rules.until(*frame.upper).start) : dates;
  }
  const DragDates dates = rules.until(time);
  return frame.isTooEarly(dates.start) ? rules.from(*frame.lower) : dates;
}

}  // namespace

DragDates DateRules::intervalOf(Seconds time) const {
  const calendar::Interval interval = intervals->getIntAfterRefTime(time);
  return {interval.start, interval.end};
}

Seconds DateRules::intoShownUnit(Seconds time, Bound bound) const {
  if (!axis) return time;
  // The time moves by the distance between the two borders, so it keeps its offset from the border
  // of its unit. The shown time is taken to a border as well, since the difference must be one of
  // whole units.
  const Seconds border = work.borderOfUnit(time, unit, bound);
  const Seconds shown =
      bound == Bound::start ? axis->lastAtPlaceOf(border) : axis->firstAtPlaceOf(border);
  return elapse(time, int64_t{work.borderOfUnit(shown, unit, bound)} - border);
}

int64_t DateRules::shownApart(Seconds a, Seconds b) const {
  return std::abs(axis ? axis->shownBetween(a, b) : int64_t{b} - a);
}

DragDates placeFromStart(Seconds start, const DateRules& rules) {
  if (rules.snaps(Bound::start)) {
    return snapStartInsideFrame(rules.from(nearestBorderForStart(start, rules)), rules);
  }
  if (rules.snaps(Bound::end)) {
    // The end that follows from this start is what snaps, back to the beginning of its interval,
    // and the start is then counted back from there.
    return endingAtBorder(rules.work.next(rules.intervalOf(rules.from(start).end).start), rules);
  }
  return insideFrame(rules.work.next(start), Bound::start, frameInWork(rules), rules);
}

DragDates placeFromEnd(Seconds end, const DateRules& rules) {
  if (rules.snaps(Bound::start)) {
    Seconds start = rules.work.previous(rules.intervalOf(rules.until(end).start).start);
    // Tested only after previous(), which can itself carry the start back past the lower limit.
    if (rules.frame.isTooEarly(start)) {
      start = rules.work.next(rules.intervalOf(*rules.frame.lower).end);
    }
    return snapStartInsideFrame(rules.from(start), rules);
  }
  if (rules.snaps(Bound::end)) {
    return endingAtBorder(rules.work.previous(rules.intervalOf(end).start), rules);
  }
  return insideFrame(rules.work.previous(end), Bound::end, frameInWork(rules), rules);
}

DragDates placeWithoutCalendar(Seconds start, const DateRules& rules) {
  if (rules.snaps(Bound::start)) {
    const DragDates dates = rules.from(borderBeforeStart(start, rules));
    if (!rules.frame.isTooLate(dates.end)) return dates;
    return rules.from(rules.intervalOf(*rules.frame.upper).start);
  }
  if (rules.snaps(Bound::end)) {
    return snapEndInsideFrame(rules.until(borderBeforeEnd(rules.from(start).end, rules)), rules);
  }
  return insideFrame(start, Bound::start, rules.frame, rules);
}

DragDates placeByLeadingEdge(Seconds time, Bound leading, const DateRules& rules) {
  // Only snapping of the leading end counts here. If the intervals are for the other end, the bar
  // is placed as if there were none.
  if (!rules.snaps(leading)) {
    const DragDates dates = insideFrame(time, leading, rules.frame, rules);
    return {rules.round(dates.start), rules.round(dates.end)};
  }
  return leading == Bound::start
             ? snapStartInsideFrame(rules.from(borderBeforeStart(time, rules)), rules)
             : snapEndInsideFrame(rules.until(borderBeforeEnd(time, rules)), rules);
}

}  // namespace engine
