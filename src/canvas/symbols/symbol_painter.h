#pragma once

#include <cstdint>
#include <span>

#include "canvas/geometry.h"

namespace foundation {
class KlMatrix;
}

namespace canvas {

class KlCanvas;
class KlPainter;

// The middle of the pixel that the point falls on. What is drawn around it is even.
PointWd centerOfPixel(const KlCanvas& canvas, PointWd point);

// Symbols lie on a grid of 99 x 99 points. A grid code is x * 100 + y, its centre 5050. In a list
// of them a negative code starts an open figure, and a 0 closes the one before it.
class SymbolGrid {
 public:
  // `cells` tells what the codes stand for. The point `reference` lies at `at`.
  SymbolGrid(const foundation::KlMatrix& cells, std::int32_t reference, PointWd at, SizeWd size);

  PointWd toWorld(std::int32_t code) const;

 private:
  const foundation::KlMatrix& cells_;
  PointWd at_;
  double scaleX_;
  double scaleY_;
  double referenceX_;
  double referenceY_;
};

// The built-in symbols: arrows, triangles, circles, crosses, digits. Ids are group * 1000 + number.
class KlSymbolPainter {
 public:
  static bool isValidSymbol(std::int32_t id);

  // Where symbols are to be placed so that their tip, or else their centre, lies at a point: in
  // percent of their size, to the left and up.
  static PointWd getSymbolOffset(std::int32_t id);

  // With the line and the fill of the painter. The grid point of `reference` lies at `at`, except
  // for the pointing symbols of group 0: these stand with their tip there.
  static void drawSymbol(KlPainter& painter, std::int32_t id, PointWd at, SizeWd size,
                         std::int32_t reference = 5050);

  // Closed figures as polygons, open ones as lines unless they are to be filled. Looks at the first
  // 100 codes only.
  static void drawFigures(KlPainter& painter, std::span<const std::int32_t> codes,
                          const SymbolGrid& grid, bool filled = false);
};

}  // namespace canvas
