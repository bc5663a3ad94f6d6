#pragma once

#include <cstdint>

#include "vocabulary/attribute.h"
#include "vocabulary/marking.h"

namespace vocabulary {

// Where something goes in a list, or which member of it is meant.
enum class Placement : int32_t {
  atStart = 3,
  atEnd = 4,
  before = 31,  // the reference
  after = 32,
  // For new bands: directly beside the reference, also where that is inside of a cluster's border.
  rightBefore = 1589,
  rightAfter = 1590,
};

// The bands that callers insert, and what they are told that a band is.
enum class BandKind : int32_t {
  other = 0,
  row = 1,
  column = 2,
  timeColumn = 3,
  numericRow = 8,
  tableColumn = 10,
  // Never inserted.
  linkRow = 3,
  linkColumn = 4,
  fixedRow = 5,
  fixedColumn = 6,
};

// The bands through which a position steps.
enum class BandSearch : int32_t {
  rows = 1,
  columns = 2,
  timeColumns = 3,
  topBand = 4,  // these four are the outermost bands, in whatever direction one steps
  bottomBand = 5,
  leftBand = 6,
  rightBand = 7,
  numericRows = 8,
  rowsWithOverlaps = 9,  // of bars
  tableColumns = 10,
  allRows = 1170,
  allColumns = 1171,
};

// Positions and rectangles know only the first two.
enum class EmptyBands : int32_t {
  rows = 1,
  columns = 2,
  leadingRows = 3,
  trailingRows = 4,
  leadingColumns = 5,
  trailingColumns = 6,
};

// The edges of a band that have a separation line.
enum class SeparatorKind : uint8_t { byChart = 0, none = 1, both = 2, atStart = 31, atEnd = 32 };

// Whether a page must or may end behind a band. Screens show it as a line along the band's end.
enum class PageBreak : uint8_t { none = 0, forced = 1, allowed = 2 };

// What a caller wants done with the bars of a row, and what has become of them. Only
// `packAndCompare` finds out whether a bar has changed its sub-row.
enum class RowPacking : int32_t { pack = 1, unpack = 2, packAndCompare = 1887 };
enum class PackingState : uint8_t { unpacked = 0, packed = 1, packedAndChanged = 3 };

// What can be given in place of a height or a width.
struct BandSize {
  static constexpr int largestOfAll = -1;       // of the bands that are addressed
  static constexpr int fitAllCells = -2;        // columns: to the table cells of the addressed rows
  static constexpr int fitShownCells = -3;  // the same without hidden rows
};

// Bands have no handles: a position, a rectangle or a collection of those addresses them. Names
// that say neither row nor column go by PositionAttr::addressing. Lengths are 1/100 mm.
struct BandAttr : Names<BandAttr> {
  static constexpr Both<int> rowHeight{1};  // the least one; or a BandSize
  static constexpr Both<int> columnWidth{2};
  static constexpr Set<int> minimumSize{1400};
  static constexpr Get<int> rowExtent{1295};  // what it really takes
  static constexpr Get<int> columnExtent{1296};
  static constexpr Get<Filled<RectAttr>> rowRect{1254};
  static constexpr Get<Filled<RectAttr>> columnRect{1255};
  static constexpr Both<int> topMargin{220};
  static constexpr Both<int> bottomMargin{221};
  static constexpr Both<int> leftMargin{222};
  static constexpr Both<int> rightMargin{223};
  static constexpr Set<int> rowMargins{1297};
  static constexpr Set<int> columnMargins{1298};

  static constexpr Get<BandKind> rowKind{1172};
  static constexpr Get<BandKind> columnKind{1173};
  static constexpr Get<bool> rowIsEmpty{1549};
  static constexpr Get<bool> columnIsEmpty{1550};
  static constexpr Both<bool> deleteEmptiedRow{3};  // when its last object leaves
  static constexpr Both<bool> deleteEmptiedColumn{4};
  static constexpr Set<PositionAttr> moveRowBefore{1261};
  static constexpr Set<PositionAttr> moveRowAfter{1262};

  static constexpr Both<MarkType> markType{5};
  static constexpr Get<MarkType> ownMarkType{1182};
  static constexpr Both<SeparatorKind> separators{6};  // byChart reads as none
  static constexpr Get<SeparatorKind> ownSeparators{1440};
  static constexpr Both<bool> separatorsInTimeArea{1622};
  static constexpr Both<PageBreak> pageBreak{1017};
  static constexpr Both<int> backgroundColor{8, 1125};
  static constexpr Both<HighlightAttr> hilite{9, 1438};
  static constexpr Both<HighlightAttr> endSeparatorHilite{1623};
  static constexpr Both<HighlightAttr> startSeparatorHilite{1726};
  static constexpr Set<HighlightAttr> overlaidHilite{1779};
  static constexpr Set<HighlightAttr> addOverlaidHilite{1710};
  static constexpr Set<HighlightAttr> removeOverlaidHilite{1711};
  static constexpr Get<HighlightAttr> firstOverlaidHilite{1712};
  static constexpr Get<HighlightAttr> nextOverlaidHilite{1713};
  static constexpr Both<bool> striped{1890};  // false: the alternating colours start anew

  // Rows of bars.
  static constexpr Set<RowPacking> packRow{7};
  static constexpr Get<PackingState> packingState{10};
  static constexpr Get<bool> hasOverlappingBars{11};
  static constexpr Both<LayerAttr> overlapLayer{1078};
  static constexpr Both<GridAttr> bandGrid{1196};

  // Time columns and numeric rows.
  static constexpr Both<Moment> startTime{50};
  static constexpr Both<Moment> endTime{51};
  static constexpr Both<AxisAttr> timeAxis{131};
  static constexpr Both<int> minValue{62};
  static constexpr Both<int> maxValue{63};
  static constexpr Both<AxisAttr> numericAxis{154};
};

}  // namespace vocabulary
