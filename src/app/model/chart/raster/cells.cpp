/*
 * Turns numbers of columns and rows into positions, rectangles and bands of the raster, and
 * positions back into numbers. On the way in, numbers below 1 are raised to 1; on the way out, a
 * position that is nowhere gives a default or nothing instead of an error.
 */
#include "app/model/chart/raster/cells.h"

#include <algorithm>

#include "wrapper/chart.h"

namespace app {

Cell::Cell(GfChart& chart, int column, int row) : GfCellPosition(chart) { moveTo(column, row); }

void Cell::moveTo(int column, int row) { setViaBandNumbers(std::max(column, 1), std::max(row, 1)); }

int Cell::row() const { return getBandNumbers().value_or(BandNumbers{}).row; }

int Cell::column() const { return getBandNumbers().value_or(BandNumbers{}).column; }

DummyRow::DummyRow(GfChart& chart, Placement placement, const Cell* beside) : Cell(chart) {
  chart.insertBand(BandKind::row, placement, beside);
  // Two searches settle this cell: the first finds the new row, the second the time column.
  chart.getNextRasterPosition(beside, BandSearch::allRows, placement, *this);
  chart.getNextRasterPosition(nullptr, BandSearch::timeColumns, Placement::atStart, *this);
  // Where a layer shows overlaps, new rows have one.
  chart.band(*this).set(BandAttr::overlapLayer, nullptr);
  chart.band(*this).set(BandAttr::rowHeight, 0);
  chart.band(*this).set(BandAttr::deleteEmptiedRow, false);
  set(PositionAttr::addressing, BandAddressing::row);
}

CellRect::CellRect(GfChart& chart, BandNumbers first, BandNumbers last)
    : GfRect(chart, RectKind::cells) {
  setPositions(Cell(chart, first.column, first.row), Cell(chart, last.column, last.row));
}

RowBand::RowBand(GfChart& chart, int column, int row)
    : Typed(chart.band(cell_)), cell_(chart, column, row) {
  cell_.set(PositionAttr::addressing, BandAddressing::row);
}

void setPositionToRow(GfPosition& position, int row) {
  // Asking a position that is nowhere is expected here, so its errors stay quiet until the
  // function ends. Such a position has no column to keep and lands in column 1.
  const QuietErrors mayBeNowhere(*position.getClient());
  const int column = position.getBandNumbers().value_or(BandNumbers{}).column;
  position.setViaBandNumbers(std::max(column, 1), std::max(row, 1));
}

std::optional<int> rowOf(const GfPosition& position) {
  const QuietErrors mayBeNowhere(*position.getClient());
  const std::optional<BandNumbers> numbers = position.getBandNumbers();
  // Rows count from 1, so row 0 is outside too.
  return numbers && numbers->row > 0 ? std::optional(numbers->row) : std::nullopt;
}

}  // namespace app
