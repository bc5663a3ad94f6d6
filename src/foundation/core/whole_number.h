#pragma once

#include <algorithm>
#include <cmath>

namespace foundation {

// Sums of decimals miss whole numbers by a hair: 8.7 + 1.7 + 5.6 is 15.999999999999998. Such a
// number becomes the whole one; others stay.
inline double wholeIfNearly(double value) {
  constexpr double kHair = 1e-12;
  const double whole = std::round(value);
  return std::abs(value - whole) <= kHair * std::max(1.0, std::abs(value)) ? whole : value;
}

}  // namespace foundation
