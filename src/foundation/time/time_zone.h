#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "foundation/time/local_clock.h"

namespace foundation {

struct TimeZone {
  std::int32_t bias = 0;          // minutes ahead of universal time
  std::int32_t daylightBias = 0;  // minutes; 0: no daylight saving, and no rules
  DaylightRule start{};
  DaylightRule end{};
};

// Reads a rule as POSIX writes it, such as "CET-1CEST,M3.5.0,M10.5.0/3". Nothing when it is none;
// changes told by the day of the year count as no daylight saving.
std::optional<TimeZone> parseTimeZone(std::string_view rule);

// The zone of the environment variable TZ, else of the machine; universal time without either.
TimeZone readSystemTimeZone();

}  // namespace foundation
