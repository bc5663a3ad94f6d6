#pragma once

#include <cstdint>
#include <functional>
#include <limits>
#include <optional>
#include <vector>

#include "ui/controls/grid/cell.h"
#include "ui/controls/grid/column.h"

namespace app {
class KlBAListItemObList;
}

namespace ui {

// What a grid holds: its columns, and rows that have a cell in each. Both count from 0, and an
// index outside of them throws std::out_of_range. Nobody is told of what changes here.
class GridTable {
 public:
  static constexpr int kAllColumns = -1;
  static constexpr int kAtEnd = std::numeric_limits<int>::max();

  // ---- Columns

  int getNoOfColumns() const { return static_cast<int>(columns_.size()); }
  GridColumn& getColumnDescription(int column) { return columns_.at(column); }
  const GridColumn& getColumnDescription(int column) const { return columns_.at(column); }
  int getColumnByID(int id) const;  // −1 without one

  void setColumnType(int column, Traits traits);  // adds them; `none` takes all away
  void removeColumnType(int column, Traits traits);
  Traits getColumnType(int column) const { return columns_.at(column).traits; }
  bool hasColumnType(int column, Traits any) const { return hasAny(getColumnType(column), any); }

  // The entries of lists. For the rest see `GridColumn::entries`.
  void addComboEntry(int column, ComboEntry entry, bool noDuplicates = false);

  // ---- Rows

  int getNoOfRows() const { return static_cast<int>(rows_.size()); }
  bool isNewRowLine(int row) const { return newRowLine_ && row == getNoOfRows() - 1; }
  // All but a limited check. Does nothing for a row that is not there, or is the line for new rows.
  void copyRow(int to, int from);
  // Names for copied rows. No dialog uses these two: RyEditorHelper::copyElement names its copies.
  // "Layer 3" becomes "Layer 4", or has the next number that is free.
  void renameByNumber(CellPosition name);
  // With "Copy" and "of", "Plan" becomes "Copy of Plan", and then "Copy (2) of Plan".
  void renameAsCopy(CellPosition name, TextView copy, TextView of);
  // The first name with a number between those texts that no other row has, whatever its case.
  Text makeNameUnique(CellPosition name, TextView before, std::int64_t from,
                      TextView after = {}) const;
  bool isTextUniqueInColumn(int column, int exceptRow, TextView text) const;

  // ---- Cells. What has no function here is changed through `getCell`.

  bool isValidCell(CellPosition cell) const;
  // Good until rows or columns change, as they may in any call of a listener.
  KlBAGridCell& getCell(CellPosition cell) { return rows_.at(cell.row).cells.at(cell.column); }
  const KlBAGridCell& getCell(CellPosition cell) const {
    return rows_.at(cell.row).cells.at(cell.column);
  }

  Text getText(CellPosition cell) const { return getCell(cell).text; }
  void setText(CellPosition cell, TextView text) { getCell(cell).text = text; }
  std::int64_t getCellData(CellPosition cell) const { return getCell(cell).itemData; }
  bool getCheck(CellPosition cell) const { return getCell(cell).checked; }
  void setCheck(CellPosition cell, bool checked) { getCell(cell).checked = checked; }
  bool isCellEnabled(CellPosition cell) const { return isValidCell(cell) && getCell(cell).enabled; }
  void enableCell(CellPosition cell, bool enabled) { getCell(cell).enabled = enabled; }
  void enableColumn(int column, bool enabled);

  // With the spin settings of the column: nothing without them, or for a text that they refuse.
  std::optional<int> getSpinCellValue(CellPosition cell) const;
  bool setSpinCellText(CellPosition cell, int value);

 protected:
  ~GridTable() = default;

  // A cell as it is known while rows and columns come and go.
  struct Anchor {
    CellPosition formerly;
    std::uint64_t column = 0;
    std::uint64_t row = 0;
  };
  Anchor anchorAt(CellPosition cell) const;
  std::optional<CellPosition> find(const Anchor& anchor) const;
  std::optional<int> findRow(const Anchor& anchor) const;  // even if its column has gone

  // These answer where it has gone.
  int addColumn(int column, TextView heading);
  int addRow(int row, TextView text, std::int64_t data);  // see KlBAGridCtrl::InsertItem
  void removeColumn(int column);
  void removeRow(int row);
  void removeAllRows();
  bool isUsualRow(int row) const { return isValidCell({0, row}) && !isNewRowLine(row); }
  void exchangeRows(int one, int other) { std::swap(rows_[one], rows_[other]); }
  void orderRows(const std::function<bool(int row, int other)>& isBefore);
  bool isOlderRow(int row, int other) const { return rows_[row].serial < rows_[other].serial; }
  void putNewRowLine(int column, int maxRows);  // see KlBAGridCtrl::showNewRowLine

  struct Column : GridColumn {
    std::uint64_t serial = 0;
    // How the control shows it: what it was told, and what has come of it.
    enum class Fit { heading, texts, exact };
    int givenWidth = 0;
    Fit fit = Fit::heading;
    bool takesRest = false;
    int fittedWidth = 0;  // at the present font
    std::optional<int> draggedWidth = {};
    int start = 0;
    int width = 0;
  };
  std::vector<Column> columns_;
  struct NewRowLine {
    int column;
    int maxRows;
  };
  std::optional<NewRowLine> newRowLine_;

 private:
  struct Row {
    std::uint64_t serial;
    std::vector<KlBAGridCell> cells;
  };
  Row makeRow();

  std::vector<Row> rows_;
  std::uint64_t lastSerial_ = 0;
};

}  // namespace ui
