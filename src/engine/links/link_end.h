#pragma once

#include <cstdint>

namespace engine {

// A link starts at its predecessor and ends at its successor.
enum class LinkEnd : uint8_t { predecessor, successor, start = predecessor, end = successor };

constexpr LinkEnd bothEnds[] = {LinkEnd::start, LinkEnd::end};

constexpr LinkEnd opposite(LinkEnd end) {
  return end == LinkEnd::start ? LinkEnd::end : LinkEnd::start;
}

}  // namespace engine
