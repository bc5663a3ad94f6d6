#pragma once

#include <span>
#include <vector>

#include "api/yc_api.h"
#include "vocabulary/rows.h"

// The rows of a chart by their numbers, in place of positions. They count from 1, like those do.
namespace api {

using vocabulary::RowLines;
using vocabulary::RowLook;
using vocabulary::RowShape;

// New rows above that one. Tells how many it were, also when no more could be made.
int insertRows(YcClientId, YcHandle chart, int32_t below, int32_t count, int32_t* inserted);
// The numbers of the last column and the last row.
int getLastBands(YcClientId, YcHandle chart, int32_t* column, int32_t* row);
// The corners of the cells from the first to the last, as positions at their start and end tell
// them.
struct CellRange {
  int32_t firstColumn, firstRow, lastColumn, lastRow;
};
struct Corners {
  int32_t left, top, right, bottom;
};
int getCornersOf(YcClientId, YcHandle chart, const CellRange&, Corners*);
// The nodes whose bars lie in these rows, from the top down.
int getNodesInRows(YcClientId, YcHandle chart, int32_t first, int32_t last,
                   std::vector<YcHandle>* nodes);
// Their bars in one row, as far as they reach between two x coordinates.
struct PlacedBar {
  YcHandle node;
  int32_t left, top, right, bottom;
};
int getBarsInRow(YcClientId, YcHandle chart, int32_t row, int32_t from, int32_t to,
                 std::vector<PlacedBar>* bars);
int setRowShape(YcClientId, YcHandle chart, int32_t first, int32_t count, const RowShape&);
int setRowLines(YcClientId, YcHandle chart, int32_t first, int32_t count, const RowLines&);
int setRowLook(YcClientId, YcHandle chart, int32_t row, const RowLook&);
// Only this of the look.
int setRowOverlay(YcClientId, YcHandle chart, int32_t first, int32_t count, YcHandle hilite);
// Puts these rows one below the other, below that one.
int moveRows(YcClientId, YcHandle chart, std::span<const int32_t> rows, int32_t above);

}  // namespace api
