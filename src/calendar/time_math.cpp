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
    Resolution resolution;
  };
  constexpr std::array<Row, 23> kRows{{
      {2, {3, 3}},     {1237, {1, 4}},  {1238, {2, 4}},  {1239, {1, 3}},  {1240, {2, 3}},
      {1241, {3, 3}},  {1242, {6, 3}},  {1243, {6, 3}},  {1244, {1, 1}},  {1245, {2, 1}},
      {1246, {5, 1}},  {1844, {1, 8}},  {1845, {15, 8}}, {1846, {30, 8}}, {1847, {1, 7}},
      {1848, {15, 7}}, {1849, {30, 7}}, {1850, {1, 6}},  {1851, {2, 6}},  {1852, {3, 6}},
      {1853, {4, 6}},  {1854, {6, 6}},  {1855, {12, 6}},
  }};
  const auto row = std::ranges::find(kRows, code, &Row::code);
  return row == kRows.end() ? Resolution{1, code} : row->resolution;
}

}  // namespace calendar
