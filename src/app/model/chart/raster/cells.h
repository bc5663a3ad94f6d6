#pragma once

#include <optional>

#include "app/engine_names.h"
#include "wrapper/places.h"

// Rows and columns of the raster count from 1.
namespace app {

// A position in the cell of these numbers, which stays with its bands when others come and go.
class Cell : public GfCellPosition {
 public:
  explicit Cell(GfChart& chart) : GfCellPosition(chart) {}
  Cell(GfChart& chart, int column, int row);

  void moveTo(int column, int row);  // numbers below 1 count as 1
  int row() const;                   // 0 while it is nowhere
  int column() const;
};

// Inserts a row without a height that stays while it is empty, and is its cell in the time column.
class DummyRow : public Cell {
 public:
  explicit DummyRow(GfChart& chart, Placement placement = Placement::atEnd,
                    const Cell* beside = nullptr);
};

// The cells between two corners, which stay with their bands too.
class CellRect : public GfRect {
 public:
  CellRect(GfChart& chart, BandNumbers first, BandNumbers last);
};

// The attributes of one row: `rows.band(row).set(BandAttr::pageBreak, PageBreak::forced)`.
class RowBand : public AspectOf<BandAttr> {
 public:
  RowBand(GfChart& chart, int column, int row);

 private:
  Cell cell_;
};

// Keeps the column of a position.
void setPositionToRow(GfPosition& position, int row);
// Nothing for a position outside of the raster.
std::optional<int> rowOf(const GfPosition& position);

}  // namespace app
