/*
 * Numbers the units of time from longest to shortest, so a smaller value means a longer unit.
 */
#pragma once

#include <cstdint>

namespace vocabulary {

enum class TimeUnit : std::uint8_t {
  year = 1,
  quarter = 2,
  month = 3,
  week = 4,
  day = 5,
  hour = 6,
  minute = 7,
  second = 8,
};

}  // namespace vocabulary
