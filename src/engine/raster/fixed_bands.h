#pragma once

#include "engine/core/geometry.h"

namespace engine {

// The fixed bands at each end of a list.
constexpr int fixedBandsOf(Axis axis) { return axis == Axis::row ? 2 : 1; }

// The adjust band stands before those at the end.
constexpr int adjustBandIndex(Axis axis, int bandCount) {
  return bandCount - fixedBandsOf(axis) - 1;
}

}  // namespace engine
