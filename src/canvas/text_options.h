#pragma once

#include <cstdint>

namespace canvas {

// How a text is placed in a rectangle. One word, as the formats of charts hold it.
enum TextFlag : std::uint32_t {
  textCentered = 0x2,
  textRight = 0x4,  // leading blanks are left out
  textMiddle = 0x10,
  textBottom = 0x20,

  // For single lines only (drawTextLineInRectWd).
  textFitted = 0x40,      // as many characters as fit
  textFirstLine = 0x100,  // up to the first carriage return
  textWhole = 0x200,      // all of the text or nothing

  textReportsRect = 0x400,  // the result is the rectangle that the text takes
  textNotDrawn = 0x800,     // with textReportsRect: measures only
  textUnpadded = 0x100000,
  textInFrame = 0x200000,  // both: may run past the right edge unless it is centred
  textOutsideFrame = 0x400000,
  textOrNothing = 0x800000,  // shrinks the font until the text fits, else leaves it out
  textShrinks = 0x1000000,   // shrinks the font until the text fits

  textTrimPath = 0x2000000,  // what becomes of a text that is too long
  textTrimWordEllipsis = 0x4000000,
  textTrimCharacterEllipsis = 0x8000000,
  textTrimWord = 0x10000000,
  textTrimCharacter = 0x20000000,
  textTrimming = 0x3E000000,

  textUnclipped = 0x40000000,
  textUnwrapped = 0x80000000,
};

struct TextOptions {
  std::uint32_t flags = 0;
  int rotation = 0;       // 0, or in degrees: 90 reads upwards, 270 downwards
  int maximumLines = -1;  // −1: as many as fit
  int minimumSize = 0;    // in points, where shrinking ends; 0: as small as it takes
};

// The side of a text that lies at the point where it is drawn. Only files that keep texts with
// their place (ZMF) tell them apart; the others draw from the top left corner on.
struct TextAnchor {
  enum Horizontal : std::int8_t { left = -3, right = -2, center = -1 };
  enum Vertical : std::int8_t { middle = -1, top = 1, bottom = 2 };

  std::int8_t horizontal = left;
  std::int8_t vertical = middle;
};

}  // namespace canvas
