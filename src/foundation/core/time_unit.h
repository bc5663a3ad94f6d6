#pragma once

#include <cstdint>

#include "vocabulary/time_unit.h"

namespace foundation {

// Seconds since the start of the time origin's year; 0 means no time. See KlTime.
using Seconds = std::uint32_t;

using vocabulary::TimeUnit;

}  // namespace foundation
