#pragma once

#include <cstdint>

namespace canvas {

// Colours are indices into the palette of the graphics system: 0 to 1023, −1000 and below for the
// temporary colours of a drawing pass, −1 for none.

struct KlLineAttributes {
  // Further types, 100 to 118, are dashes of many kinds; only the screen painter knows them.
  enum Type : std::uint8_t { none = 1, solid = 2, dotted = 3, dashed = 4, dashDot = 5 };
  enum Cap : std::uint8_t { byPainter = 0, flat = 1, round = 2 };

  std::int16_t width = 1;  // up to 4 in device pixels, above in world units
  std::uint8_t type = solid;
  std::uint8_t startCap = byPainter;
  std::uint8_t endCap = byPainter;
  std::int32_t color = 8;

  bool operator==(const KlLineAttributes&) const = default;
};

struct KlFillAttributes {
  // 2 to 7 and 2000 to 2046 are hatches in colour 1 on colour 2; 40 to 44, 52, 62 and 63 gradients.
  enum Pattern : std::uint16_t { solid = 1, solidSecondColor = 8 };

  std::uint16_t pattern = solid;
  std::int32_t color1 = 8;
  std::int32_t color2 = 0;
  std::int32_t color3 = 0;

  // Takes over the colours that the pattern of `other` uses; the other ones stay.
  void set(const KlFillAttributes& other);

  // How many of the colours a pattern uses.
  static constexpr int colorCountOf(int pattern) {
    return pattern == 1 || pattern == 44 || pattern == 119 ? 1 : pattern == 63 ? 3 : 2;
  }
  int getColorCount() const { return colorCountOf(pattern); }

  bool operator==(const KlFillAttributes&) const = default;
};

// How rectangles, lines and markings are drawn. One word, as the formats of charts hold it.
enum RectFlag : std::uint32_t {
  // Draws inside of a border line on that edge: the rectangle shrinks by the line's width.
  insetLeft = 0x01,
  insetTop = 0x02,
  insetRight = 0x04,
  insetBottom = 0x08,
  allInsets = 0x0F,
  // The same, but only where the edge lies inside of what the canvas shows.
  insetVisibleLeft = 0x10,
  insetVisibleTop = 0x20,
  insetVisibleRight = 0x40,
  insetVisibleBottom = 0x80,

  keepThin = 0x100,   // a rectangle without width is filled all the same
  uncutLine = 0x200,  // drawLineWd: style 2 for drawLineDv
  edgeLeft = 0x1000,  // which border lines are drawn
  edgeTop = 0x2000,
  edgeRight = 0x4000,
  edgeBottom = 0x8000,
  allEdges = 0xF000,
  noFill = 0x10000,
  shadedBox = 0x20000,
  alternativeInsets = 0x40000,  // the other half of a line of even width

  cornerTopLeft = 0x100000,  // which corners are rounded
  cornerTopRight = 0x200000,
  cornerBottomLeft = 0x400000,
  cornerBottomRight = 0x800000,
  allCorners = 0xF00000,
};

// How polygons are drawn.
enum PolygonFlag : std::uint32_t {
  noOutline = 1,
  openPolyline = 2,  // no fill
  lessX = 4,         // drawPolylineWd: one device unit to the left
  lessY = 8,         // drawPolylineWd: one device unit up
};

}  // namespace canvas
