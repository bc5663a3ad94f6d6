#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>

namespace planning {

// Loads that differ by less are the same load.
inline constexpr double loadTolerance = 1e-10;
inline constexpr double quantityTolerance = 1e-9;

// Capacities are floats: such a small part of a period is left over from rounding. Loads are given
// in whole numbers, so that nothing near 1 is.
inline bool isDust(double load, double capacity) { return load <= std::min(capacity * 1e-5, 0.1); }

// A load that was worked out from a point in time has this precision, much finer than dust.
inline double roundLoad(double load) { return std::round(load * 1e9) / 1e9; }

// The whole part of a number from the caller's tables; a number too large becomes the largest one.
inline int32_t toInt(double value) {
  if (std::isnan(value)) return 0;
  constexpr double lowest = std::numeric_limits<int32_t>::min();
  constexpr double highest = std::numeric_limits<int32_t>::max();
  return static_cast<int32_t>(std::clamp(value, lowest, highest));
}

// The whole part of a divisor; 0 counts as 1.
inline double toDivisor(double value) {
  const int32_t whole = toInt(value);
  return whole == 0 ? 1 : whole;
}

}  // namespace planning
