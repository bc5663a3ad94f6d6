/*
 * Computes with times held as 32-bit seconds. Days go through the LocalClock, by the numbers and
 * starts of local days, while other units are multiples of a fixed length. No function keeps
 * state. The two ways of adding differ in what they do at the edge of the range: one gives
 * nothing, the other wraps or clamps. The table of resolutions stands apart and needs no clock.
 */
#include "calendar/time_math.h"

#include <algorithm>

#include <limits>
#include "vocabulary/resolution.h"

namespace calendar {
Seconds roundTime(const LocalClock& clock, TimeUnit unit, Seconds time) {
  if (unit == TimeUnit::day) {
    // Noon is read from the local clock, so exactly 12:00 already leads to the next midnight.
    const bool isAfternoon = clock.getLocalSeconds(time) % kDay >= kDay / 2;
    return clock.startOfDay(clock.dayOf(time) + (isAfternoon ? 1 : 0));
  }
  const Seconds length = getSecondsPerUnit(unit);
  const Seconds rest = time % length;
  // In hours, 5400 leaves a rest of 1800, twice that reaches 3600, and the result is 7200; 5399
  // goes down to 3600.
  return 2 * rest >= length && length > 1 ? time - rest + length : time - rest;
}

std::optional<Seconds> addUnitsInRange(const LocalClock& clock, TimeUnit unit, Seconds time,
                                       std::int64_t count) {
  if (unit == TimeUnit::day) {
    // Added in 64 bits, so a day before the origin is seen as such and refused.
    const std::int64_t day = clock.dayOf(time) + count;
    if (day < clock.getOriginDayNumber() || day > clock.getLastDayNumber()) return std::nullopt;
    return clock.startOfDay(static_cast<DayNumber>(day));
  }
  const std::int64_t result = time + count * getSecondsPerUnit(unit);
  if (result < 0 || result > std::numeric_limits<Seconds>::max()) return std::nullopt;
  return static_cast<Seconds>(result);
}

Seconds addUnits(const LocalClock& clock, TimeUnit unit, Seconds time, std::int64_t count) {
  // A negative count wraps in the cast and the sum wraps back: 7200 and -1 hour give 3600.
  if (unit != TimeUnit::day) return time + static_cast<Seconds>(count) * getSecondsPerUnit(unit);
  const std::int64_t day = clock.dayOf(time) + count;
  return clock.startOfDay(static_cast<DayNumber>(
      std::clamp<std::int64_t>(day, clock.getOriginDayNumber(), clock.getLastDayNumber())));
}

std::int64_t calcUnitsBetween(const LocalClock& clock, TimeUnit unit, Seconds from, Seconds to) {
  if (unit == TimeUnit::day) return std::int64_t{clock.dayOf(to)} - clock.dayOf(from);
  // Signed 64 bits keep the sign; the rest is dropped towards zero, so 5399 seconds are 1 hour,
  // and -1 backwards.
  return (std::int64_t{to} - from) / getSecondsPerUnit(unit);
}

Resolution splitResolutionCode(std::int32_t code) {
  struct Row {
    vocabulary::ResolutionCode code;
    std::int32_t count;
    TimeUnit unit;
  };
  using enum TimeUnit;
  using Code = vocabulary::ResolutionCode;
  constexpr Row kRows[] = {
      {Code::quarter, 3, month},          {Code::oneWeek, 1, week},
      {Code::twoWeeks, 2, week},          {Code::oneMonth, 1, month},
      {Code::twoMonths, 2, month},        {Code::threeMonths, 3, month},
      {Code::sixMonths, 6, month},        {Code::halfYear, 6, month},
      {Code::oneYear, 1, year},           {Code::twoYears, 2, year},
      {Code::fiveYears, 5, year},         {Code::oneSecond, 1, second},
      {Code::fifteenSeconds, 15, second}, {Code::thirtySeconds, 30, second},
      {Code::oneMinute, 1, minute},       {Code::fifteenMinutes, 15, minute},
      {Code::thirtyMinutes, 30, minute},  {Code::oneHour, 1, hour},
      {Code::twoHours, 2, hour},          {Code::threeHours, 3, hour},
      {Code::fourHours, 4, hour},         {Code::sixHours, 6, hour},
      {Code::twelveHours, 12, hour},
  };
  const auto row = std::ranges::find(kRows, vocabulary::ResolutionCode{code}, &Row::code);
  // A code without a row becomes one unit of that number, so a plain TimeUnit passes through.
  return row == std::end(kRows) ? Resolution{1, code}
                                : Resolution{row->count, static_cast<std::int32_t>(row->unit)};
}

}  // namespace calendar
