#pragma once

#include <cstdint>

#include "vocabulary/attribute.h"
#include "vocabulary/bars.h"
#include "vocabulary/marking.h"

namespace vocabulary {

enum class FormatKind : int32_t { node = 1, box = 2, table = 3, layer = 4 };

// The outline around the fields of a format.
enum class FrameShape : int16_t {
  none = 1,
  rectangle = 2,
  rounded = 3,
  oval = 4,
  hexagon = 7,
  parallelogram = 9,
  pointedLeft = 10,  // a triangle as long as its text
  circle = 11,
  ellipse = 12,
  triangleUp = 13,
  triangleDown = 14,  // this and the next two cannot be set by callers
  triangleLeft = 15,
  triangleRight = 16,
  arrowLeft = 17,
  arrowRight = 18,
  file = 19,
  listing = 20,
  rhombus = 21,
};

// Light and dark edges. Fields show them only when raised.
enum class Effect3D : int16_t { none = 0, raised = 1, raisedFrame = 2 };

// Of a rounded frame's shadow and pile.
enum class ShadowForm : int16_t { asFrame = 0, hexagon = 7 };

enum class SeparationLines : int32_t { all = 1, none = 2 };

// How a group of fields shares out room that none of them needs.
enum class SpaceDistribution : int32_t { equal = 0, proportional = 1 };

// When a row of a hierarchy shows its symbol for collapsing and expanding.
enum class StateSymbolMode : uint8_t {
  withChildren = 0,
  always = 1,
  withoutChildLine = 2,  // always, and no line leads down to its children
  never = 3,
  forced = 4,  // added to one of the others: whatever the rows below are
};

// Lengths are 1/100 mm.
struct FormatAttr : Names<FormatAttr, ObjectAttr> {
  static constexpr Get<FormatKind> kind{11};
  static constexpr Both<Chars> layoutDefinition{1};
  static constexpr Set<SeparationLines> separationLines{1160};
  static constexpr Get<int> fieldCount{1313};
  static constexpr Get<Chars> firstFieldName{12};
  static constexpr Get<Chars> nextFieldName{13};  // empty after the last one
  // Calls nest. What changed meanwhile is laid out once, at the end.
  static constexpr Set<bool> suspendLayout{1754};

  static constexpr Both<int> topMargin{1184, 2};
  static constexpr Both<int> leftMargin{1185, 3};
  static constexpr Both<int> rightMargin{1186, 4};
  static constexpr Both<int> bottomMargin{1187, 5};
  static constexpr Set<int> allMargins{27};
  static constexpr Get<int> totalWidth{1076};
  static constexpr Get<int> totalHeight{1077};

  static constexpr Both<FrameShape> frameShape{7};
  static constexpr Both<int> lineThickness{6};
  static constexpr Both<int> doubleFrame{10};
  static constexpr Both<bool> innerFrame{1830};
  static constexpr Both<Effect3D> effect3D{14};
  static constexpr Both<int> shadow{8};
  static constexpr Both<int> shadowColor{9};
  static constexpr Both<ShadowForm> shadowForm{36};  // also sets the pile offset
  static constexpr Both<int> pileDepth{31};
  static constexpr Both<int> pileOffset{37};
  static constexpr Both<int> pileSeparationColor{32};
  static constexpr Both<int> labelled{20};
  static constexpr Both<Chars> title{21};

  static constexpr Both<int> portsAtFrame{17};
  static constexpr Both<int> noFieldPorts{1402};
  static constexpr Both<MarkType> markType{1180};
  static constexpr Both<StateSymbolMode> stateSymbolMode{1601};  // reads as 0 or 1

  // Table formats. The texts are names of fields.
  static constexpr Both<bool> sizesColumns{35};
  static constexpr Set<Chars> insertBehind{1366};  // empty: columns are inserted at the front
  static constexpr Set<Chars> insertColumn{1346};
  static constexpr Set<Chars> removeColumn{1345};
  static constexpr Set<Chars> cutColumn{1347};
  static constexpr Set<Chars> copyColumn{1348};
  static constexpr Set<Chars> pasteColumn{1349};
  static constexpr Get<Chars> heldColumn{1379};

  // Layer formats.
  static constexpr Both<LabelExtent> labelHeight{39};
  static constexpr Both<LabelExtent> labelWidth{40};
  static constexpr Both<LabelDistribution> labelDistribution{1569};
  static constexpr Both<bool> dividesHeightAmongLines{1781};
};

}  // namespace vocabulary
