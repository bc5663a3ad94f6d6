#pragma once

#include <cstdint>

#include "canvas/geometry.h"

namespace canvas {

class KlPainter;

// The built-in symbols: arrows, triangles, circles, crosses, digits. Ids are group * 1000 + number.
// A symbol lies on a grid of 99 x 99 points; a grid code is x * 100 + y, its centre 5050.
class KlSymbolPainter {
 public:
  static bool isValidSymbol(std::int32_t id);

  // Where symbols are to be placed so that their tip, or else their centre, lies at a point: in
  // percent of their size, to the left and up.
  static PointWd getSymbolOffset(std::int32_t id);

  // With the line and the fill of the painter. The grid point of `reference` lies at `at`.
  static void drawSymbol(KlPainter& painter, std::int32_t id, PointWd at, SizeWd size,
                         std::int32_t reference = 5050);
};

}  // namespace canvas
