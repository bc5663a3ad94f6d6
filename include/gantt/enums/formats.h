#pragma once

#include <cstdint>

// The enumerations for formats, boxes and legend.
namespace gantt {

// What a field of a format shows.
enum class YcFormatFieldType : std::int32_t {
  ycFFTText = 36,
  ycFFTGraphics = 64,
};

// Where a new field of a layer's format goes, seen from another one.
enum class YcFormatFieldPosition : std::int32_t {
  ycLeftOf = 0,
  ycAbove = 1,
  ycBelow = 3,
  ycRightOf = 4,
  ycOutsideLeftOf = 8,
  ycOutsideAbove = 9,
  ycOutsideBelow = 11,
  ycOutsideRightOf = 12,
};

// Where a new field of a box's format goes, seen from another one.
enum class YcFormatFieldInnerPosition : std::int32_t {
  ycInnerLeftOf = 0,
  ycInnerAbove = 1,
  ycInnerBelow = 3,
  ycInnerRightOf = 4,
};

// Where a new field of a table's format goes, seen from another one. For programs to use: no member
// takes it.
enum class YcTableFormatFieldPosition : std::int32_t {
  ycSplitLeftOf = 0,
  ycSplitRightOf = 4,
  ycSplitAbove = 17,
  ycSplitBelow = 19,
  ycLineAbove = 33,
  ycLineBelow = 35,
};

// Where the content lies within its field.
enum class YcFormatFieldAlignment : std::int32_t {
  ycFFATopLeft = 21,
  ycFFATop = 22,
  ycFFATopRight = 23,
  ycFFALeft = 24,
  ycFFACenter = 25,
  ycFFARight = 26,
  ycFFABottomLeft = 27,
  ycFFABottom = 28,
  ycFFABottomRight = 29,
};

// The places around the chart, on paper and in exported pictures.
enum class YcBorderBoxPosition : std::int32_t {
  ycBBXPTopLeft = 1,
  ycBBXPTopCentered = 2,
  ycBBXPTopRight = 3,
  ycBBXPBottomTopLeft = 4,
  ycBBXPBottomTopCentered = 5,
  ycBBXPBottomTopRight = 6,
  ycBBXPBottomBottomLeft = 7,
  ycBBXPBottomBottomCentered = 8,
  ycBBXPBottomBottomRight = 9,
  ycBBXPLegend = 51,
};

// What a border box shows.
enum class YcBorderBoxType : std::int32_t {
  ycBBXTNothing = 0,
  ycBBXTText = 1,
  ycBBXTTextWithGraphics = 2,
  ycBBXTGraphics = 3,
  ycBBXTLegend = 4,
};

// Of the text of a border box.
enum class YcBorderBoxAlignment : std::int32_t {
  ycBBXALeft = -3,
  ycBBXARight = -2,
  ycBBXACentered = -1,
};

// What fixes the shape of the legend.
enum class YcLegendElementsArrangement : std::int32_t {
  ycLEAFixedToRows = 0,
  ycLEAFixedToColumns = 1,
  ycLEAFixedToRowsAndColumns = 2,
};

// The point of the diagram from which the offsets of a box count.
enum class YcBoxOrigin : std::int32_t {
  ycBOTopLeft = 21,
  ycBOTopCenter = 22,
  ycBOTopRight = 23,
  ycBOCenterLeft = 24,
  ycBOCenterCenter = 25,
  ycBOCenterRight = 26,
  ycBOBottomLeft = 27,
  ycBOBottomCenter = 28,
  ycBOBottomRight = 29,
};

// The point of a box that lies at its offsets.
enum class YcBoxReferencePoint : std::int32_t {
  ycBRPTopLeft = 21,
  ycBRPTopCenter = 22,
  ycBRPTopRight = 23,
  ycBRPCenterLeft = 24,
  ycBRPCenterCenter = 25,
  ycBRPCenterRight = 26,
  ycBRPBottomLeft = 27,
  ycBRPBottomCenter = 28,
  ycBRPBottomRight = 29,
};

// The extents of a box that a user may change. For programs to use: no member takes it.
enum class YcBoxResizing : std::int32_t {
  ycBRNo = 0,
  ycBRHeight = 23,
  ycBRWidth = 24,
  ycBRWidthHeight = 1050,
};

}  // namespace gantt
