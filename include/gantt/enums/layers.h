#pragma once

#include <cstdint>

// The enumerations for layers, curves, histograms and tables.
namespace gantt {

// The figure that a layer draws.
enum class YcLayerShape : std::int32_t {
  ycRectangleLayer = 1,
  ycLineLayer = 2,
  ycTriangleBottomRightLayer = 1564,
  ycTriangleBottomLeftLayer = 1566,
  ycSummaryBar1 = 1858,
  ycSummaryBar2 = 1859,
  ycSummaryBar3 = 1860,
  ycSummaryBar4 = 1861,
  ycNWRoundedRectangleLayer = 4097,
  ycNERoundedRectangleLayer = 8193,
  ycNRoundedRectangleLayer = 12289,
  ycSWRoundedRectangleLayer = 16385,
  ycNWAndSWRoundedRectangleLayer = 20481,
  ycNEAndSWRoundedRectangleLayer = 24577,
  ycNAndSWRoundedRectangleLayer = 28673,
  ycSERoundedRectangleLayer = 32769,
  ycNWAndSERoundedRectangleLayer = 36865,
  ycNEAndSERoundedRectangleLayer = 40961,
  ycNAndSERoundedRectangleLayer = 45057,
  ycSRoundedRectangleLayer = 49153,
  ycNWAndSRoundedRectangleLayer = 53249,
  ycNEAndSRoundedRectangleLayer = 57345,
  ycAllRoundedRectangleLayer = 61441,
  ycInvisibleSymbolLayer = 101000,
  ycSymbolLayer1 = 101001,
  ycSymbolLayer2 = 101002,
  ycSymbolLayer3 = 101003,
  ycSymbolLayer4 = 101004,
  ycSymbolLayer5 = 101005,
  ycSymbolLayer6 = 101006,
  ycSymbolLayer7 = 101007,
  ycSymbolLayer8 = 101008,
  ycSymbolLayer9 = 101009,
  ycSymbolLayer10 = 101010,
  ycSymbolLayer11 = 101032,
  ycSymbolLayer12 = 101033,
  ycSymbolLayer13 = 101034,
  ycSymbolLayer14 = 101035,
  ycSymbolLayer15 = 101036,
  ycSymbolLayer16 = 101037,
  ycSymbolLayer17 = 101038,
  ycSymbolLayer18 = 101039,
  ycSymbolLayer19 = 101040,
  ycSymbolLayer20 = 101041,
  ycSymbolLayer21 = 101042,
  ycSymbolLayer25 = 102016,
  ycSymbolLayer23 = 102031,
  ycSymbolLayer24 = 102034,
  ycSymbolLayer26 = 102051,
  ycSymbolLayer27 = 102054,
  ycSymbolLayer22 = 103001,
  ycBitmapLayer = 103007,
};

// How a bar looks where its calendar has no work time.
enum class YcNonWorkIntervalShape : std::int32_t {
  ycNo = 0,
  ycLine = 1,
  ycEmptyArea = 2,
  ycRectangle = 112,
};

// Which extents of a label follow its bar.
enum class YcLabelSizeDependence : std::int32_t {
  ycFixedToBar = 1,
  ycTextHeightIndependent = 39,
  ycTextWidthIndependent = 40,
  ycTextHeightAndWidthIndependent = 79,
};

// Where the label of a date line stands.
enum class YcLabelPosition : std::int32_t {
  ycLPNo = 0,
  ycLPTopLeft = 21,
  ycLPTopCenter = 22,
  ycLPTopRight = 23,
  ycLPCenterLeft = 24,
  ycLPCenterCenter = 25,
  ycLPCenterRight = 26,
  ycLPBottomLeft = 27,
  ycLPBottomCenter = 28,
  ycLPBottomRight = 29,
};

// How the points of a curve are joined.
enum class YcCurveType : std::int32_t {
  ycLineCurve = 214,
  ycCapacityCurve = 215,  // a value holds up to the next point: so do loads and limits
  ycStepCurve = 216,      // it changes half-way between two points
};

// Whether a curve sums up bars, or has values that were set.
enum class YcCurveSource : std::int32_t {
  ycCalculateFromLayer = 1,
  ycSetCurve = 3,
};

// The height of a text within a numeric ribbon.
enum class YcNumericAnnotationPosition : std::int32_t {
  yc90PercentFromTop = 0,
  yc70PercentFromTop = 1,
  yc50PercentFromTop = 2,
  yc30PercentFromTop = 3,
  yc10PercentFromTop = 4,
};

// On which side of the diagram a table stands.
enum class YcTablePosition : std::int32_t {
  ycLeftTable = 0,
  ycRightTable = 1,
};

}  // namespace gantt
