#pragma once

#include <cstdint>

#include "vocabulary/attribute.h"

namespace vocabulary {

// Indices into a client's palette that mean the same in all of them.
struct PaletteColor {
  static constexpr int32_t none = -1;  // transparent; a line of this colour is not drawn
  static constexpr int32_t unset = 0;  // in highlights and fields: somebody else decides
  static constexpr int32_t white = 1;
  static constexpr int32_t black = 8;
  static constexpr int32_t darkGrey = 9;
};

enum class LineType : uint16_t {
  unset = 0,
  none = 1,
  solid = 2,
  dotted = 3,
  dashed = 4,
  dashDotted = 5,
  firstNumbered = 100,  // dashes of many kinds
  lastNumbered = 118,
  asFrameLine = 65534,  // strike-through lines only
};

enum class FillPattern : uint16_t {
  unset = 0,
  solid = 1,
  vertical = 2,  // hatches are drawn in the first colour on the second
  horizontal = 3,
  forwardDiagonal = 4,
  backwardDiagonal = 5,
  cross = 6,
  diagonalCross = 7,
  secondColor = 8,  // what is stored for noPattern
  concave = 40,
  convex = 41,
  topLighted = 42,
  bottomLighted = 43,
  glass = 44,
  horizontalGradient = 52,
  verticalGradient = 62,
  threeColorGradient = 63,
  noPattern = 1276,  // all of it in the second colour
  firstNumbered = 2000,
  lastNumbered = 2046,
};

// How the inside of a node or box is struck through.
enum class StrikePattern : uint8_t {
  unset = 0,
  none = 1,
  slashed = 2,
  backslashed = 3,
  crossed = 4,
  andSymbol = 5,
  orSymbol = 6,
  doubleSlashed = 7,
  doubleBackslashed = 8,
};

// The background of the fields inside a frame.
enum class FieldFill : uint16_t { unset = 0, plain = 1496, shaded = 1497 };

// Colours are indices into the palette. A `…Field` names the data field that holds such an index
// for each object, or is −1.
struct HighlightAttr : Names<HighlightAttr, ObjectAttr> {
  static constexpr Both<int> priority{1};  // 0 to 100; the higher one wins in a combination
  static constexpr Both<int> lineColor{14};
  static constexpr Both<int> lineColorField{1555};
  static constexpr Both<LineType> lineType{15};
  static constexpr Both<int> lineThickness{1430, 16};

  static constexpr Both<FillPattern> fillPattern{1631, 17};
  static constexpr Both<int> fillColor{1403, 1125, 8};
  static constexpr Both<int> fillColorField{1556};
  static constexpr Both<int> patternBackgroundColor{1827, 19};
  static constexpr Both<int> patternBackgroundColorField{1557};
  // The same two colours and the third one of gradients, and the fields of the last two. These
  // read as the default highlight's where they are not set.
  static constexpr Both<int> fillColors{100, Through{102}};
  static constexpr Both<int> furtherFillColorFields{201, Through{202}};
  static constexpr Both<FieldFill> fieldFill{1495};

  static constexpr Both<int> separatorColor{5};
  static constexpr Both<int> separatorColorField{1558};
  static constexpr Both<LineType> separatorLineType{1628};
  static constexpr Both<int> separatorThickness{1627};

  static constexpr Both<StrikePattern> strikePattern{6};
  static constexpr Both<int> strikeColor{18};
  static constexpr Both<int> strikeColorField{1559};
  static constexpr Both<LineType> strikeLineType{1630};
  static constexpr Both<int> strikeThickness{1629};

  static constexpr Both<int> retired7{7};
  static constexpr Both<int> retired9To13{9, Through{13}};
};

}  // namespace vocabulary
