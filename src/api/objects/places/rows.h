#pragma once

#include <span>

#include "api/yc_api.h"
#include "vocabulary/rows.h"

// The rows of a chart by their numbers, for callers in C++ that have very many. They count from 1,
// like those of positions.
namespace api {

using vocabulary::RowLines;
using vocabulary::RowLook;
using vocabulary::RowShape;

// Above a row. `inserted` counts them, also when there is no room for all.
int insertRows(YcClientId, YcHandle chart, int32_t below, int32_t count, int32_t* inserted);
int deleteEmptyRows(YcClientId, YcHandle chart, int32_t first, int32_t count, int32_t* deleted);
// Puts these rows one below the other, below that one.
int moveRows(YcClientId, YcHandle chart, std::span<const int32_t> rows, int32_t above);

// That of a node; 0 while the chart doesn't show it.
int getRowOf(YcClientId, YcHandle chart, YcHandle node, int32_t* row);
// Puts the bar of a node there, in the time column.
int placeInRow(YcClientId, YcHandle chart, YcHandle node, int32_t row);

int setRowShape(YcClientId, YcHandle chart, int32_t first, int32_t count, const RowShape&);
int setRowLines(YcClientId, YcHandle chart, int32_t first, int32_t count, const RowLines&);
int setRowLook(YcClientId, YcHandle chart, int32_t row, const RowLook&);
// Only this of the look.
int setRowOverlay(YcClientId, YcHandle chart, int32_t first, int32_t count, YcHandle hilite);

}  // namespace api
