/*
 * Looks up the dash pattern of a numbered line type in a fixed table and gives an empty pattern
 * for types outside the numbered range.
 */
#include "canvas/figures/dashes.h"

#include "canvas/geometry.h"

namespace canvas {

platform::Dashes numberedDashes(int lineType) {
  // The position in the table is the distance from firstNumbered, so firstNumbered + 5 gives {14,
  // 2}. New entries belong at the end, together with a higher lastNumbered, or the later types
  // change their pattern.
  static constexpr platform::Dashes dashes[] = {{},
                                                {5, 2},
                                                dotted,
                                                {3, 1},
                                                dotted,
                                                {14, 2},
                                                {10, 10},
                                                {2, 6},
                                                dashed,
                                                {14, 2, 2, 2, 2, 2, 2, 2},
                                                {8, 1, 1, 1, 1, 1, 1, 1},
                                                {10, 2, 2, 2, 2, 2},
                                                {6, 1, 1, 1, 1, 1},
                                                {8, 2, 2, 2},
                                                dashDotted,
                                                {10, 1, 1, 1},
                                                {6, 3, 3, 3, 3, 3, 3, 3},
                                                {10, 4, 4, 4, 4, 4},
                                                {18, 2, 2, 2, 2, 2, 2, 2, 2, 2}};
  // The range check guards the index below. Its empty answer equals the entry of firstNumbered, so
  // callers cannot tell the two apart.
  if (lineType < LineType::firstNumbered || lineType > LineType::lastNumbered) return {};
  return dashes[lineType - LineType::firstNumbered];
}

}  // namespace canvas
