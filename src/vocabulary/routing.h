#pragma once

#include <cstdint>

namespace vocabulary {

// How a link finds its way in a chart.
enum class RoutingKind : uint8_t {
  byChart = 0,    // `corridor` in bar charts, `bands` in all others
  corridor = 1,   // at right angles, along a line that no third bar crosses
  bands = 2,      // at right angles, on tracks of its own that move aside for other links
  unchanged = 3,  // drawn as it was before
  direct = 4,     // straight from the stub of one port to that of the other
};

// Which points a walk along the path of a link hands out.
enum class PathPoints : int32_t { all = 1, corners = 2 };

enum class PathStep : int32_t { next = 1, first = 3, last = 4, previous = 1049 };

// The direction in which the links of a link type mostly run.
enum class LinkFlow : int32_t { leftToRight = 1, topToBottom = 2 };

}  // namespace vocabulary
