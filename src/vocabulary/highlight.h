#pragma once

#include <cstdint>

#include "vocabulary/attribute.h"
#include "vocabulary/drawing.h"

namespace vocabulary {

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
  static constexpr Both<int> lineType{15};  // a LineType
  static constexpr Both<int> lineThickness{1430, 16};

  static constexpr Both<int> fillPattern{1631, 17};  // a FillPattern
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
  static constexpr Both<int> separatorLineType{1628};  // a LineType
  static constexpr Both<int> separatorThickness{1627};

  static constexpr Both<StrikePattern> strikePattern{6};
  static constexpr Both<int> strikeColor{18};
  static constexpr Both<int> strikeColorField{1559};
  static constexpr Both<int> strikeLineType{1630};  // a LineType
  static constexpr Both<int> strikeThickness{1629};

  static constexpr Both<int> retired7{7};
  static constexpr Both<int> retired9To13{9, Through{13}};
};

}  // namespace vocabulary
