#pragma once

#include <cstdint>
#include <optional>

#include "foundation/time/local_clock.h"

namespace calendar {

using foundation::DayNumber;
using foundation::LocalClock;
using foundation::Seconds;
using foundation::TimeUnit;

inline constexpr Seconds kHour = 3600;
inline constexpr Seconds kDay = 86400;

// The whole days that 32 bits of seconds hold: calendars know what is work time from here to there.
inline constexpr Seconds kFirstTime = kDay;
inline constexpr Seconds kLastTime = 4294857600;

// Times are computed in days, hours, minutes and seconds; any other unit counts as seconds.
constexpr Seconds getSecondsPerUnit(TimeUnit unit) {
  switch (unit) {
    case TimeUnit::day:
      return kDay;
    case TimeUnit::hour:
      return kHour;
    case TimeUnit::minute:
      return 60;
    default:
      return 1;
  }
}

// To the nearest full unit, a half goes up. Days are local ones.
Seconds roundTime(const LocalClock& clock, TimeUnit unit, Seconds time);

// Days lead to the start of a day: also 0 of them. What leaves the 32 bits wraps; for days it
// becomes the first or last one.
Seconds addUnits(const LocalClock& clock, TimeUnit unit, Seconds time, std::int64_t count);
// The same, or nothing when the result leaves the 32 bits.
std::optional<Seconds> addUnitsInRange(const LocalClock& clock, TimeUnit unit, Seconds time,
                                       std::int64_t count);

// Full units from one time to a later one, negative to an earlier one. Days are midnights passed.
std::int64_t calcUnitsBetween(const LocalClock& clock, TimeUnit unit, Seconds from, Seconds to);

// What a ResolutionCode of the time scales stands for.
struct Resolution {
  std::int32_t count;
  std::int32_t unit;  // a TimeUnit; unknown codes stand for themselves
};
Resolution splitResolutionCode(std::int32_t code);

}  // namespace calendar
