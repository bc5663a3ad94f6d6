/*
 * Does arithmetic on times, either in the work time of a calendar or, without one, in plain
 * elapsed seconds. Most methods choose between the two and pass the work on. shift() combines the
 * others: it goes to the start of the unit, moves by whole units and puts the remainder back on.
 */
#include "engine/feedback/dates/work_clock.h"

#include <algorithm>

#include "calendar/calendar.h"

namespace engine {

bool WorkClock::isWork(Seconds time) const { return !calendar_ || calendar_->isWorktime(time); }

int64_t WorkClock::secondsOf(TimeUnit unit) const {
  return calendar_ && calendar_->durationMode ? calendar_->getWorkUnitSeconds(unit)
                                              : calendar::getSecondsPerUnit(unit);
}

Seconds WorkClock::add(Seconds time, int64_t amount, TimeUnit unit) const {
  if (amount == 0) return time;
  if (!calendar_) return elapse(time, amount * calendar::getSecondsPerUnit(unit));
  // The calendar gets the amount without its sign; the sign only picks the direction.
  return amount > 0 ? calendar_->addDuration(time, limited(amount), unit)
                    : calendar_->subtractDuration(time, limited(-amount), unit);
}

int64_t WorkClock::between(Seconds from, Seconds to, TimeUnit unit) const {
  // Without a calendar the division drops the fraction towards zero: 90 seconds are 1 minute, and
  // -90 are -1.
  return calendar_ ? calendar_->calcDuration(to, from, unit)
                   : (int64_t{to} - from) / calendar::getSecondsPerUnit(unit);
}

Seconds WorkClock::shift(Seconds time, int64_t units, TimeUnit unit) const {
  if (units == 0) return time;
  const Seconds start = borderOfUnit(time, unit, Bound::start), moved = add(start, units, unit);
  const int64_t rest = between(start, time);
  if (unit != TimeUnit::day) return add(moved, rest);
  const Seconds hour = clock_.getLocalSeconds(time) % calendar::kDay;
  const Seconds sameHour = clock_.firstMomentAt(clock_.dayOf(moved), hour);
  // If the clocks go forward in the night after a day without calendar, 08:00 is only 7 hours past
  // the next midnight, not 8. Adding the rest would give 09:00, so sameHour is taken. If a break
  // lies in either span, the rest counts as work instead.
  const bool haveClocksChanged = sameHour - moved != time - start;
  const bool isAllWork = rest == time - start && between(moved, sameHour) == sameHour - moved;
  return haveClocksChanged && isAllWork ? sameHour : add(moved, rest);
}

Seconds WorkClock::roundForCalendar(Seconds time, TimeUnit unit) const {
  return calendar_ ? calendar_->roundToUnit(time, unit) : time;
}

Seconds WorkClock::borderOfUnit(Seconds time, TimeUnit unit, Bound bound) const {
  // Rounding may land on the wrong side, and then one unit is added or taken off. 10:40 in hours
  // rounds to 11:00, which serves an end, while a start steps back to 10:00.
  const Seconds nearest = round(time, unit);
  const bool isInside = bound == Bound::start ? nearest <= time : nearest >= time;
  return isInside ? nearest
                  : calendar::addUnits(clock_, unit, nearest, bound == Bound::start ? -1 : 1);
}

Seconds WorkClock::next(Seconds time) const {
  return calendar_ ? calendar_->getStartOfNextWorktime(time, true) : time;
}

Seconds WorkClock::previous(Seconds time) const {
  return calendar_ ? calendar_->getEndOfPreviousWorktime(time, true) : time;
}

Seconds elapse(Seconds time, int64_t seconds) {
  // Clamped in 64 bits before the cast, so a shift beyond the last time gives the last time and
  // does not wrap.
  return static_cast<Seconds>(
      std::clamp<int64_t>(time + seconds, calendar::kFirstTime, calendar::kLastTime));
}

}  // namespace engine
