#pragma once

#include <cstdint>

// Colours, line types and fill patterns. They are plain numbers, since data fields may hold them
// and not all of them have names.
namespace vocabulary {

// The colours that every palette starts with. Further indices are those that the client adds.
struct Color {
  static constexpr int none = -1;
  static constexpr int standard = 0;  // black
  static constexpr int unset = 0;     // in highlights and fields: somebody else decides
  static constexpr int white = 1;
  static constexpr int blue = 2;
  static constexpr int red = 3;
  static constexpr int magenta = 4;
  static constexpr int green = 5;
  static constexpr int cyan = 6;
  static constexpr int yellow = 7;
  static constexpr int black = 8;
  static constexpr int grey = 9;
  static constexpr int darkBlue = 10;
  static constexpr int darkRed = 11;
  static constexpr int darkMagenta = 12;
  static constexpr int darkGreen = 13;
  static constexpr int darkCyan = 14;
  static constexpr int darkYellow = 15;
  static constexpr int lightGrey = 16;
  // From here downwards: colours that last for one drawing pass.
  static constexpr int firstTemporary = -1000;

  // From here upwards an index is the colour itself, and needs no place in a palette. Its alpha has
  // 127 steps.
  static constexpr int firstDirect = 1 << 24;
  static constexpr int direct(uint32_t argb) {
    const uint32_t steps = ((argb >> 24) * 127 + 254) / 255;  // 0 only without any
    return steps == 0 ? none : static_cast<int>(steps << 24 | (argb & 0xFFFFFF));
  }
  static constexpr uint32_t argbOfDirect(int index) {
    const auto steps = static_cast<uint32_t>(index) >> 24;
    return steps * 255 / 127 << 24 | (static_cast<uint32_t>(index) & 0xFFFFFF);
  }

  // Callers and files that keep indices in 16 bits mean a negative one by its upper half.
  static constexpr int fromCaller(int given) {
    return given >= 0x8000 && given <= 0xFFFF ? given - 0x10000 : given;
  }
};

struct LineType {
  static constexpr uint8_t unset = 0;
  static constexpr uint8_t none = 1;
  static constexpr uint8_t solid = 2;
  static constexpr uint8_t dotted = 3;
  static constexpr uint8_t dashed = 4;
  static constexpr uint8_t dashDot = 5;
  // Dashes of many kinds; metafiles have solid lines in their place.
  static constexpr uint8_t firstNumbered = 100;
  static constexpr uint8_t lastNumbered = 118;
  static constexpr uint16_t asFrameLine = 65534;  // for lines that strike through
};

// Hatches are drawn in the first colour on the second.
struct FillPattern {
  static constexpr uint16_t unset = 0;
  static constexpr uint16_t solid = 1;
  static constexpr uint16_t vertical = 2;
  static constexpr uint16_t horizontal = 3;
  static constexpr uint16_t forwardDiagonal = 4;
  static constexpr uint16_t backwardDiagonal = 5;
  static constexpr uint16_t cross = 6;
  static constexpr uint16_t diagonalCross = 7;
  static constexpr uint16_t solidSecondColor = 8;
  static constexpr uint16_t concave = 40;  // gradients of the first colour, from top to bottom
  static constexpr uint16_t convex = 41;
  static constexpr uint16_t litFromTop = 42;
  static constexpr uint16_t litFromBottom = 43;
  static constexpr uint16_t glass = 44;
  static constexpr uint16_t horizontalGradient = 52;
  static constexpr uint16_t verticalGradient = 62;
  static constexpr uint16_t threeColorGradient = 63;
  static constexpr uint16_t firstLineHatch = 101;  // made of single lines, see canvas::hatching
  static constexpr uint16_t lastLineHatch = 118;
  static constexpr uint16_t lineHatchFull = 119;  // these two at a distance that the caller gives
  static constexpr uint16_t lineHatchSpaced = 220;
  static constexpr uint16_t noPattern = 1276;        // callers' name for solidSecondColor
  static constexpr uint16_t firstHatchStyle = 2000;  // dots, bricks, weaves and the like
  static constexpr uint16_t lastKnownHatchStyle = 2046;
  static constexpr uint16_t lastHatchStyle = 2999;
};

}  // namespace vocabulary
