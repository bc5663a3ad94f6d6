#pragma once

#include <cstdint>

namespace vocabulary {

// A corner of a box, the middle of a side, or its centre: anchors, origins, alignments.
enum class NinePoint : int32_t {
  topLeft = 21,
  top = 22,
  topRight = 23,
  left = 24,
  center = 25,
  right = 26,
  bottomLeft = 27,
  bottom = 28,
  bottomRight = 29,
};

constexpr bool isValid(NinePoint point) {
  return point >= NinePoint::topLeft && point <= NinePoint::bottomRight;
}

// Column and row count from 0 to 2. A value that names no point stands for the top left.
constexpr int columnOf(NinePoint point) {
  return isValid(point) ? (int(point) - int(NinePoint::topLeft)) % 3 : 0;
}
constexpr int rowOf(NinePoint point) {
  return isValid(point) ? (int(point) - int(NinePoint::topLeft)) / 3 : 0;
}

}  // namespace vocabulary
