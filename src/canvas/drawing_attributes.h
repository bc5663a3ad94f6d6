#pragma once

#include <cstdint>

#include "canvas/geometry.h"

namespace canvas {

// Colours are indices into the palette of the graphics system; see Color.

struct KlLineAttributes {
  enum Cap : std::uint8_t { byPainter = 0, flat = 1, round = 2 };

  std::int16_t width = 1;  // up to 4 in device pixels, above in world units
  std::uint8_t type = LineType::solid;
  std::uint8_t startCap = byPainter;
  std::uint8_t endCap = byPainter;
  std::int32_t color = Color::black;

  bool operator==(const KlLineAttributes&) const = default;
};

struct KlFillAttributes {
  std::uint16_t pattern = FillPattern::solid;
  std::int32_t color1 = Color::black;
  std::int32_t color2 = Color::standard;
  std::int32_t color3 = Color::standard;

  // Takes over the colours that the pattern of `other` uses; the other ones stay.
  void set(const KlFillAttributes& other);

  // How many of the colours a pattern uses.
  static constexpr int colorCountOf(int pattern) {
    if (pattern == FillPattern::threeColorGradient) return 3;
    const bool one = pattern == FillPattern::solid || pattern == FillPattern::glass ||
                     pattern == FillPattern::lineHatchFull;
    return one ? 1 : 2;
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
  uncutLine = 0x200,  // drawLineWd: wholeLine for drawLineDv
  edgeLeft = 0x1000,  // which border lines are drawn
  edgeTop = 0x2000,
  edgeRight = 0x4000,
  edgeBottom = 0x8000,
  allEdges = 0xF000,
  noFill = 0x10000,
  shadedBox = 0x20000,
  alternativeInsets = 0x40000,  // the other half of a line of even width
  pixelInsets = 0x80000,        // one pixel, however wide the line: for ends without one

  cornerTopLeft = 0x100000,  // which corners are rounded
  cornerTopRight = 0x200000,
  cornerBottomLeft = 0x400000,
  cornerBottomRight = 0x800000,
  allCorners = 0xF00000,
};

// Beside the insets of RectFlag, for drawLineWd: the line is straightened to one of its ends.
enum LineFlag : std::uint32_t {
  horizontalAtFirst = 0x7000,
  horizontalAtSecond = 0x8000,
  verticalAtSecond = 0x9000,
  verticalAtFirst = 0xC000,
};

// For drawLineDv: the line is not cut at what the canvas shows.
constexpr unsigned wholeLine = 2;

// Beside insets and edges, for draw3DFrameWd. Both styles have all four edges; without a style the
// named edges are raised.
enum FrameFlag : std::uint32_t { raisedFrame = 0x400000, sunkenFrame = 0xB00000 };

// Beside the insets, for drawMarkingFrameWd: the frame lies so many line widths further out.
constexpr std::uint32_t frameGrowth(int lineWidths) {
  return static_cast<std::uint32_t>(lineWidths) << 12;
}

// Beside the insets, for drawMarkingHandlesWd.
enum HandleFlag : std::uint32_t {
  handlesOutside = 0,  // of the four corners
  handlesInside = 0x1000,
  singleHandle = 0x2000,  // on the first corner
};

// What lies over a marked rectangle; any other value darkens it.
enum MarkingOverlay : int { invertedOverlay = 2, lightOverlay = 11, lighterOverlay = 12 };

// How polygons are drawn.
enum PolygonFlag : std::uint32_t {
  noOutline = 1,
  openPolyline = 2,  // no fill
  lessX = 4,         // drawPolylineWd: one device unit to the left
  lessY = 8,         // drawPolylineWd: one device unit up
};

}  // namespace canvas
