#include "calendar/time_math.h"

#include <algorithm>
#include <array>
#include <limits>

namespace calendar {
Seconds roundTime(const LocalClock& clock, TimeUnit unit, Seconds time) {
  if (unit == TimeUnit::day) {
    const bool isAfternoon = clock.getLocalSeconds(time) % kDay >= kDay / 2;
    return clock.startOfDay(clock.dayOf(time) + (isAfternoon ? 1 : 0));
  }
  const Seconds length = getSecondsPerUnit(unit);
  const Seconds rest = time % length;
  return 2 * rest >= length && length > 1 ? time - rest + length : time - rest;
}

std::optional<Seconds> addUnitsInRange(const LocalClock& clock, TimeUnit unit, Seconds time,
                                       std::int64_t count) {
  if (unit == TimeUnit::day) {
    const std::int64_t day = clock.dayOf(time) + count;
    if (day < clock.getOriginDayNumber() || day > clock.getLastDayNumber()) return std::nullopt;
    return clock.startOfDay(static_cast<DayNumber>(day));
  }
  const std::int64_t result = time + count * getSecondsPerUnit(unit);
  if (result < 0 || result > std::numeric_limits<Seconds>::max()) return std::nullopt;
  return static_cast<Seconds>(result);
}

Seconds addUnits(const LocalClock& clock, TimeUnit unit, Seconds time, std::int64_t count) {
  if (unit != TimeUnit::day) return time + static_cast<Seconds>(count) * getSecondsPerUnit(unit);
  const std::int64_t day = clock.dayOf(time) + count;
  return clock.startOfDay(static_cast<DayNumber>(
      std::clamp<std::int64_t>(day, clock.getOriginDayNumber(), clock.getLastDayNumber())));
}

std::int64_t calcUnitsBetween(const LocalClock& clock, TimeUnit unit, Seconds from, Seconds to) {
  if (unit == TimeUnit::day) return std::int64_t{clock.dayOf(to)} - clock.dayOf(from);
  return (std::int64_t{to} - from) / getSecondsPerUnit(unit);
}

Resolution splitResolutionCode(std::int32_t code) {
  struct Row {
    std::int32_t code;
    std::int32_t count;
    TimeUnit unit;
  };
  using enum TimeUnit;
  constexpr std::array<Row, 23> kRows{{
      {2, 3, month},      {1237, 1, week},    {1238, 2, week},   {1239, 1, month},
      {1240, 2, month},   {1241, 3, month},   {1242, 6, month},  {1243, 6, month},
      {1244, 1, year},    {1245, 2, year},    {1246, 5, year},   {1844, 1, second},
      {1845, 15, second}, {1846, 30, second}, {1847, 1, minute}, {1848, 15, minute},
      {1849, 30, minute}, {1850, 1, hour},    {1851, 2, hour},   {1852, 3, hour},
      {1853, 4, hour},    {1854, 6, hour},    {1855, 12, hour},
  }};
  const auto row = std::ranges::find(kRows, code, &Row::code);
  return row == kRows.end() ? Resolution{1, code}
                            : Resolution{row->count, static_cast<std::int32_t>(row->unit)};
}

}  // namespace calendar
