#pragma once

#include <cstdint>
#include <vector>

#include "canvas/geometry.h"

namespace canvas {

class KlPainter;

// The mark where a link meets a node: an arrowhead, half circle, triangle or diamond, doubled,
// filled or crossed by bars.
class KlPortSymbol {
 public:
  // The side of the node from which the symbol extends.
  enum Orientation : std::int32_t { up = 1, toRight = 2, down = 3, toLeft = 4 };

  // The type in the bits from 5 on, and options: 1 a second copy, 2 and 4 bars, 8 the first copy
  // filled, 16 the second one. 0 and unknown types: no symbol.
  std::int32_t code = 0;
  PointWd position;
  std::int16_t size = 10;  // an arrowhead is 30 times as wide, in world units
  std::int32_t orientation = up;

  void setPosition(PointWd at) { position = at; }

  enum class Part { firstCopy, secondCopy, bars };
  struct Line {
    PointWd from;
    PointWd to;
    bool operator==(const Line&) const = default;
  };
  struct Segments {
    std::vector<Line> lines;
    bool filled = false;
  };
  Segments getSegments(Part part) const;

  // Of the position and the outermost part.
  RectWd getBoundingBox() const;
  SizeWd getExtent() const;

  void draw(KlPainter& painter) const;
  // The dot that shows a connection.
  void drawDot(KlPainter& painter, std::int32_t colorIndex) const;
};

}  // namespace canvas
