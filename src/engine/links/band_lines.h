#pragma once

#include "engine/core/geometry.h"

// Where bands lie as links see them. During an output that is where they would lie if the earlier
// pages were still there, so that a link runs on from one page to the next.
namespace engine {

class YcBand;

Span extentForLinks(const YcBand& band);
// The line that links follow: the middle of what the margins leave.
int32_t centerForLinks(const YcBand& band);

// A step of at most `distance` that does not pass the goal.
constexpr int32_t stepTowards(int32_t from, int32_t goal, int32_t distance) {
  return goal <= from ? std::max(from - distance, goal) : std::min(from + distance, goal);
}

// The smallest rectangle that holds both points.
constexpr RectWd rectAround(PointWd a, PointWd b) {
  return {std::min(a.x, b.x), std::min(a.y, b.y), std::max(a.x, b.x), std::max(a.y, b.y)};
}

}  // namespace engine
