#pragma once

#include <cstdint>

namespace foundation {

// Seconds since the start of the time origin's year; 0 means no time. See KlTime.
using Seconds = std::uint32_t;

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

}  // namespace foundation
