// What a calendar answers about work time.

#include <algorithm>
#include <limits>

#include "calendar/calendar.h"
#include "foundation/time/base_system.h"

namespace calendar {
namespace {

using foundation::fail;

// Leaves every accepted amount of work representable in 32 bits with either sign.
constexpr std::int64_t kMostUnits = std::numeric_limits<std::int32_t>::max() - 1;
constexpr auto kWork = IntervalType::work;
constexpr auto kNonWork = IntervalType::nonWork;

// Counts time in a unit. Units with a length of their own are counted in seconds; of days, in those
// that the clocks show: then no day is longer than another one.
class Count {
 public:
  // A length of 1 from getWorkUnitSeconds means that the unit is counted as it is, days by
  // midnights. Otherwise everything is in seconds, and the caller multiplies or divides by the
  // length.
  Count(const GsCalendar& calendar, const LocalClock& clock, TimeUnit unit)
      : clock_(clock), unit_(unit) {
    if (calendar.getWorkUnitSeconds(unit) <= 1) return;
    showsClocks_ = unit == TimeUnit::day;
    unit_ = TimeUnit::second;
  }
  std::int64_t between(Seconds from, Seconds to) const {
    // With clock time, a day on which the clocks go forward still counts 86400 seconds from
    // midnight to midnight, although only 82800 pass.
    return calcUnitsBetween(clock_, unit_, shown(from), shown(to));
  }
  std::optional<Seconds> add(Seconds time, std::int64_t count) const {
    const std::optional<Seconds> moved = addUnitsInRange(clock_, unit_, shown(time), count);
    if (!moved || !showsClocks_) return moved;
    // Turns shown seconds back into a moment: 2 * 86400 + 30600 is 8:30 on the second day after
    // the origin day.
    return clock_.firstMomentAt(clock_.getOriginDayNumber() + *moved / kDay, *moved % kDay);
  }

 private:
  Seconds shown(Seconds time) const { return showsClocks_ ? clock_.getLocalSeconds(time) : time; }

  const LocalClock& clock_;
  TimeUnit unit_;
  bool showsClocks_ = false;
};

// What part of some units counts as work.
std::int64_t weigh(std::int64_t units, const Interval& interval, Percentages percentages) {
  // Multiplies before it divides; the fraction is dropped, so 3 units at 50 percent weigh 1.
  return percentages == Percentages::ignore ? units : units * interval.percentage / 100;
}

}  // namespace

// Finds the interval that holds a second and extends generated_ until both its ends are real ones
// or the caller has enough. The pointer leads into generated_, so it must not be used after a call
// that may extend the line. Null from kLastTime on.
template <class Enough>
const Interval* GsCalendar::intervalAt(Seconds second, const Enough& isEnough) {
  second = std::max(second, kFirstTime);
  if (second >= kLastTime) return nullptr;
  if (second < generated_.start() || second >= generated_.end()) cover(second, second + 1);
  for (;;) {
    const Interval& found = generated_.at(second);
    // An interval that touches the edge of what is generated may go on beyond it, unless that edge
    // is the end of the calendar.
    const bool endsLater = found.end == generated_.end() && found.end < kLastTime;
    const bool startsEarlier = found.start == generated_.start() && found.start > kFirstTime;
    if ((!endsLater && !startsEarlier) || isEnough(found)) return &found;
    // The flags count as one second on each open side: 1000 to 2000 with an open end asks for 1000
    // to 2001. The next round looks the interval up again, since it may have grown or moved.
    cover(found.start - startsEarlier, found.end + endsLater);
  }
}

template <class Enough>
const Interval* GsCalendar::neighbour(Seconds time, Direction direction, const Enough& isEnough) {
  if (direction == Direction::forward) return intervalAt(time, isEnough);
  // Ends are exclusive, so the interval that ends at a time holds the second before it.
  return time > kFirstTime ? intervalAt(time - 1, isEnough) : nullptr;
}

const Interval* GsCalendar::findInterval(IntervalType type, Seconds time, Direction direction) {
  // The interval at the time itself counts when it has the type, so the result can start before
  // the time on the way forward.
  const Interval* found = neighbour(time, direction);
  while (found && found->type != type) found = neighbour(farEnd(*found, direction), direction);
  return found;
}

bool GsCalendar::isTimeOfIntervalType(IntervalType type, Seconds time) {
  if (isAllWorkCalendar()) return type == kWork;
  // Only the type matters here, so any part of the interval is enough and nothing more is
  // generated.
  const Interval* found = intervalAt(time, [](const Interval&) { return true; });
  if (!found) fail(Result::beyondCalendar, this, "GsCalendar::isTimeOfIntervalType");
  return found->type == type;
}

Seconds GsCalendar::getStartOfNextWorktime(Seconds time, bool keepWorktime) {
  if (isAllWorkCalendar() || time >= kLastTime || (keepWorktime && isWorktime(time))) return time;
  // Goes by way of non-work time to leave the whole stretch of work, even one of several
  // intervals. With work from 8 to 12 and 13 to 17, 10:00 leads to 13:00, or stays with
  // keepWorktime. Without later work the time comes back unchanged.
  const Interval* found = findInterval(kNonWork, time, Direction::forward);
  if (found) found = findInterval(kWork, found->end, Direction::forward);
  return found ? found->start : time;
}

Seconds GsCalendar::getEndOfPreviousWorktime(Seconds time, bool keepWorktime) {
  if (isAllWorkCalendar()) return time;
  // The interval before the time decides, so 12:00 as an end of work is kept with keepWorktime,
  // while 13:00 as a start leads back to 12:00.
  const Interval* found = intervalBefore(time);
  if (!found || (keepWorktime && found->type == kWork)) return time;
  found = findInterval(kNonWork, time, Direction::backward);
  if (found) found = findInterval(kWork, found->start, Direction::backward);
  return found ? found->end : time;
}

Seconds GsCalendar::getNextIntervalBorder(Seconds time, bool keepBorder) {
  if (isAllWorkCalendar()) return time;
  const Interval* found = intervalBefore(time);
  // On a border the interval before ends right there; without keepBorder the end of the following
  // one is taken.
  if (found && time == found->end && !keepBorder) found = intervalAt(time);
  return found ? found->end : time;
}

Seconds GsCalendar::getPreviousIntervalBorder(Seconds time) {
  if (isAllWorkCalendar()) return time;
  const Interval* found = intervalBefore(time);
  // The start of the calendar is no border, so the time itself is returned instead.
  return found && found->start > kFirstTime ? found->start : time;
}

std::optional<Seconds> GsCalendar::getNextNonWorktimeStart(Seconds time, Seconds limit) {
  if (time >= limit) return std::nullopt;
  const Interval* found = findInterval(kNonWork, time, Direction::forward);
  // Non-work time that starts exactly at the limit still counts. If the time already lies in
  // non-work time, the result is its start, which can be earlier than the time.
  if (!found || found->start > limit) return std::nullopt;
  return found->start;
}

Interval GsCalendar::getIntAfterRefTime(Seconds time) {
  const Interval* found = intervalAt(time);
  if (!found) fail(Result::beyondCalendar, this, "GsCalendar::getIntAfterRefTime");
  return *found;
}

std::optional<Interval> GsCalendar::getIntAfterRefInt(const Interval& interval) {
  const Interval* found = intervalAt(interval.end);
  return found ? std::optional(*found) : std::nullopt;
}

std::optional<Interval> GsCalendar::getIntOfTypeAfterRefTime(IntervalType type, Seconds time) {
  const Interval* found = findInterval(type, time, Direction::forward);
  return found ? std::optional(*found) : std::nullopt;
}

std::optional<GsCalendar::WorkInterval> GsCalendar::getWorkIntAfterRefTime(Seconds time,
                                                                           TimeUnit unit) {
  const Interval* found = findInterval(kWork, time, Direction::forward);
  if (!found) return std::nullopt;
  // The returned interval is whole, but its work counts only from the time on: at 10:00 in 8 to 12
  // that is 2 hours, or 1 at 50 percent.
  const std::int64_t units =
      calcUnitsBetween(clock(), unit, std::max(time, found->start), found->end);
  const std::int64_t work = weigh(units, *found, Percentages::apply);
  return WorkInterval{*found, static_cast<std::int32_t>(std::min(work, kMostUnits))};
}

std::int32_t GsCalendar::getWorkUnitSeconds(TimeUnit unit) const {
  if (!durationMode) return 1;
  switch (unit) {
    case TimeUnit::day:
      // At least 1, because calcDuration divides by this length.
      return std::max(workDaySeconds, 1);
    case TimeUnit::hour:
      return std::max(workHourSeconds, 1);
    case TimeUnit::minute:
      return std::max(workMinuteSeconds, 1);
    default:
      return 1;
  }
}

bool GsCalendar::isFree(Seconds one, Seconds other) {
  return std::ranges::none_of(getIntervals(std::min(one, other), std::max(one, other)),
                              [](const Interval& interval) { return interval.type == kWork; });
}

Seconds GsCalendar::timeOffAround(Seconds time) {
  // Zero inside work, as both calls then return the time itself; in a break from 12 to 13 it is
  // one hour.
  return getStartOfNextWorktime(time, true) - getEndOfPreviousWorktime(time, true);
}

Seconds GsCalendar::roundToUnit(Seconds time, TimeUnit unit) {
  if (!roundTimes) return time;
  const Seconds nearest = roundTime(clock(), unit, time);
  if (unit != TimeUnit::day || nearest == time || isAllWorkCalendar()) return nearest;
  if (isFree(time, nearest)) return nearest;
  // The midnight on the other side of the time. After a shift from 6 to 11 the nearest one lies
  // before the work, but the next one is reached through free time and is taken.
  const Seconds other = addUnits(clock(), unit, nearest, nearest < time ? 1 : -1);
  if (isFree(time, other)) return other;
  // Work on both sides: a break is shorter than the nights around it, the day of who works at night
  // is longer.
  const Seconds nights = std::min(timeOffAround(nearest), timeOffAround(other));
  // At 12:30 in a break of one hour the nights are longer, so the day is rounded. At 14:00 between
  // shifts from 22 to 6, midnight lies in work and has no time off, so the time stays.
  return timeOffAround(time) > nights ? time : nearest;
}

Seconds GsCalendar::orFail(std::optional<Seconds> moved) {
  if (!moved) fail(Result::notEnoughWorkTime, nullptr, "");
  return *moved;
}

// Rounds the start, moves through the work and rounds the result. The count is expected not to be
// negative, as the direction gives the sign. With days of 28800 seconds and work from 8 to 12 and
// 13 to 17, one day from Monday 0:00 reaches 17:00 and becomes Tuesday 0:00.
std::optional<Seconds> GsCalendar::moveByWork(Seconds time, std::int32_t count, TimeUnit unit,
                                              Percentages percentages, Direction direction) {
  const std::int64_t unitLength = getWorkUnitSeconds(unit);
  const std::int64_t units = count * unitLength;
  const Seconds from = roundToUnit(time, unit);
  const bool isForward = direction == Direction::forward;
  const std::optional<Seconds> moved =
      isAllWorkCalendar() ? Count(*this, clock(), unit).add(from, isForward ? units : -units)
                          : moveThroughWork(from, units, unit, percentages, direction);
  if (!moved) return std::nullopt;
  const Seconds rounded = roundToUnit(*moved, unit);
  if (count == 0 || unit != TimeUnit::day) return rounded;
  // What was rounded back to the day after a weekend has ended before that, unless it started
  // there; and the other way round. No work ends before it starts.
  if (isForward) {
    // Work that runs until Monday 10:00 is rounded to Monday 0:00; its end then becomes Saturday
    // 0:00, after the work of Friday. If it started on that Monday, the condition below keeps
    // Monday.
    const Seconds end =
        rounded < *moved ? roundToUnit(getEndOfPreviousWorktime(rounded, true), unit) : rounded;
    return std::max(time, end > from ? end : rounded);
  }
  // Backwards, Friday 15:00 is rounded to Saturday 0:00, and the start becomes Monday 0:00.
  const Seconds start =
      rounded > *moved ? roundToUnit(getStartOfNextWorktime(rounded, true), unit) : rounded;
  return std::min(time, start < from ? start : rounded);
}

// Walks from interval to interval and takes the work of each from what is left, until one holds
// the rest. Nothing when the calendar ends first.
std::optional<Seconds> GsCalendar::moveThroughWork(Seconds time, std::int64_t left, TimeUnit unit,
                                                   Percentages percentages, Direction direction) {
  const Count count(*this, clock(), unit);
  const int sign = direction == Direction::forward ? 1 : -1;
  const auto workIn = [&](const Interval& interval) {
    // Measured from the current time, which the loop moves on, so an interval entered in the
    // middle counts only in part.
    const Seconds end = farEnd(interval, direction);
    return weigh(sign * count.between(time, end), interval, percentages);
  };
  const auto isEnough = [&](const Interval& interval) {
    return interval.type == kWork && workIn(interval) >= left;
  };
  // Also forwards it begins with the interval before the time, so that no work counted from an end
  // of work stays there and does not jump to the next start. At 0 the subtraction would wrap.
  const Interval* interval = intervalAt(time ? time - 1 : 0, isEnough);
  for (; interval; interval = neighbour(time, direction, isEnough)) {
    if (interval->type == kWork) {
      const std::int64_t work = workIn(*interval);
      // Equal is enough: work that fills an interval ends at its end, not at the start of the next
      // one.
      if (work >= left) break;
      left -= work;
    }
    time = farEnd(*interval, direction);
  }
  if (!interval) return std::nullopt;
  if (left < 1) return time;
  // Half the capacity takes twice the time: 3600 left at 50 percent need 7200. The percentage
  // cannot be 0 here, as such an interval weighs 0 and never holds a rest of 1 or more.
  if (percentages == Percentages::apply) left = left * 100 / interval->percentage;
  return count.add(time, sign * left);
}

std::int32_t GsCalendar::calcDuration(Seconds to, Seconds from, TimeUnit unit,
                                      Percentages percentages) {
  to = roundToUnit(to, unit);
  from = roundToUnit(from, unit);
  const std::int64_t unitLength = getWorkUnitSeconds(unit);
  const std::int64_t units = workBetween(std::min(from, to), std::max(from, to), unit, percentages);
  // Rounds to the nearest unit, a half up: with days of 28800 seconds, 43200 seconds of work are 2
  // days. The sign comes afterwards, so swapping the dates only changes the sign.
  const std::int64_t work = (units + unitLength / 2) / unitLength;
  if (work > kMostUnits) fail(Result::durationTooLong, nullptr, "");
  return static_cast<std::int32_t>(to < from ? -work : work);
}

// Needs `from` not after `to`. An all-work calendar has no percentages to apply.
std::int64_t GsCalendar::workBetween(Seconds from, Seconds to, TimeUnit unit,
                                     Percentages percentages) {
  const Count count(*this, clock(), unit);
  if (isAllWorkCalendar()) return count.between(from, to);
  std::int64_t work = 0;
  for (const Interval& interval : getIntervals(from, to)) {
    const Seconds end = std::min(interval.end, to);
    if (interval.type == kWork) work += weigh(count.between(from, end), interval, percentages);
    // Moves on over non-work time too, so each interval is counted from its own start and only the
    // first from the given time: 10:00 to 14:00 with a break from 12 to 13 gives 2 + 1 hours.
    from = end;
  }
  return work;
}

std::vector<GsCalendar::Period> GsCalendar::getWorkPeriods(Seconds from, Seconds to) {
  if (isAllWorkCalendar()) return {{from, to}};
  std::vector<Period> periods;
  for (const Interval& interval : getIntervals(from, to)) {
    if (interval.type != kWork) continue;
    // Cut to the asked range; work intervals that touch stay separate periods.
    periods.push_back({std::max(interval.start, from), std::min(interval.end, to)});
  }
  return periods;
}

}  // namespace calendar
