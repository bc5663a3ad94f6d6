#pragma once

#include <cstdint>

#include "vocabulary/attribute.h"
#include "vocabulary/flags.h"

namespace vocabulary {

enum class LayerKind : int32_t { rectangle = 1, line = 2, symbol = 3 };

// Of a rectangle layer. A triangle is named after the place of its tip.
enum class LayerShape : int32_t {
  rectangle = 2,
  triangleLeft = 10,
  triangleRight = 1562,
  triangleTopRight = 1563,
  triangleBottomRight = 1564,
  triangleTopLeft = 1565,
  triangleBottomLeft = 1566,
  summaryBar1 = 1858,  // feet inside of the bar's ends
  summaryBar2 = 1859,  // slanted ends that reach out
  summaryBar3 = 1860,  // narrow pointers under the ends
  summaryBar4 = 1861,  // wide pointers under the ends
};
constexpr bool isSummaryBar(LayerShape shape) {
  return shape >= LayerShape::summaryBar1 && shape <= LayerShape::summaryBar4;
}

enum class RoundCorners : int32_t {
  none = 0,
  topLeft = 1,
  topRight = 2,
  bottomLeft = 4,
  bottomRight = 8,
  all = 15,
};
VOCABULARY_FLAGS(RoundCorners);

// Above the engine's interface a shape is one number with its corners.
inline constexpr int32_t kCornersFactor = 4096;
constexpr LayerShape withCorners(LayerShape shape, RoundCorners corners) {
  return LayerShape{int32_t(shape) + int32_t(corners) * kCornersFactor};
}

// What a bar looks like where its calendar has no work.
enum class NonWorkShape : int32_t { uninterrupted = 0, line = 1, empty = 2, rectangle = 112 };

// Whether symbols show that a bar goes on beyond the time scale.
enum class Continuation : int32_t { byChart = -9999, off = 0, on = 1 };

enum class ZeroLength : int32_t { drawn = 1, leftOut = 2 };

// Vertical offsets of an overlap layer that put it into a margin of its row.
struct OverlapOffset {
  static constexpr int topMargin = 37;
  static constexpr int bottomMargin = 39;
};

// Data fields are given as container * 10000 + entry; −1 is none. Lengths are 1/100 mm.
struct LayerAttr : Names<LayerAttr, ObjectAttr> {
  static constexpr Both<int> drawingPriority{1};  // higher ones lie on top
  static constexpr Both<int> symbol{2};           // a built-in one, or the number of a user's
  static constexpr Both<HighlightAttr> hilite{3};
  static constexpr Both<FormatAttr> labelFormat{4};
  static constexpr Both<int> height{6};
  static constexpr Both<int> verticalOffset{1028, 7};
  static constexpr Both<int> startDateField{8};
  static constexpr Both<int> endDateField{9};
  static constexpr Both<LayerKind> kind{10};
  static constexpr Both<int> durationField{11};
  static constexpr Both<int> legendSampleWidth{12};
  static constexpr Both<int> legendOffsetX{13};
  static constexpr Both<ZeroLength> zeroLength{14};
  static constexpr Both<NonWorkShape> nonWorkShape{15};
  static constexpr Both<HighlightAttr> nonWorkHilite{16};
  static constexpr Both<SymbolAttr> userSymbol{17};
  static constexpr Both<int> hotRegionWidth{56};
  static constexpr Both<ObjectAttr> graphic{1026};  // a picture, a user's symbol or a box
  static constexpr Both<int> horizontalOffsetPercent{1027};
  static constexpr Both<int> completionField{1323};
  static constexpr Both<bool> completionInWorkTime{1324};
  static constexpr Both<LayerAttr> leftContinuationLayer{1394};
  static constexpr Both<LayerAttr> rightContinuationLayer{1395};
  static constexpr Both<Continuation> continuationSymbols{1396};
  static constexpr Both<HighlightAttr> blinkHilite{1448};
  static constexpr Both<bool> snapToWorkTime{1546};
  static constexpr Both<LayerShape> shape{1561};
  static constexpr Both<HighlightAttr> nonWorkBlinkHilite{1602};
  static constexpr Both<bool> noColourMarking{1624};  // nor does it count for hits and overlaps
  static constexpr Both<bool> applicationDrawing{1635};
  static constexpr Both<int> startInset{1729};
  static constexpr Both<int> endInset{1730};
  static constexpr Both<RoundCorners> roundCorners{1835};
  static constexpr Both<int> cornerRadius{1836};
  static constexpr Both<int> minimumStartDateField{1837};
  static constexpr Both<int> maximumEndDateField{1838};
  static constexpr Both<bool> leftNotched{1899};  // its start is a time that editing snaps to
  static constexpr Both<bool> rightNotched{1900};
  static constexpr Both<bool> endDateIsLastUnit{1941};  // the bar goes to the end of that day
};

}  // namespace vocabulary
