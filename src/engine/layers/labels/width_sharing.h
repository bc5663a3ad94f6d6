#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/core/geometry.h"
#include "vocabulary/bars.h"

namespace engine {

// What one of the fields in a row of a label asks for.
struct WidthClaim {
  int32_t natural = 0;
  int32_t least = 0;     // what its text needs
  int32_t priority = 0;  // a group of fields has the lowest one there is
  bool symbol = false;
};

// Shares a width out in proportion to the natural widths. Fields of a higher priority get what
// their texts need before the others get anything. Symbols keep their width unless they are to
// shrink; those for which there is no room get 0, from the right.
std::vector<int32_t> shareWidth(std::span<const WidthClaim> claims, int32_t total,
                                LabelDistribution mode);

}  // namespace engine
