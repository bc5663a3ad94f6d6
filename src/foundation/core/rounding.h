#pragma once

#include <cmath>
#include <cstdint>
#include <limits>

namespace foundation {

// Cuts the decimals off. What 32 bits don't hold becomes the nearest number that they do, and what
// is no number becomes 0.
inline std::int32_t truncToInt32(double value) {
  constexpr double lowest = std::numeric_limits<std::int32_t>::min();
  constexpr double highest = std::numeric_limits<std::int32_t>::max();
  if (std::isnan(value)) return 0;
  return static_cast<std::int32_t>(value < lowest ? lowest : value > highest ? highest : value);
}

}  // namespace foundation
