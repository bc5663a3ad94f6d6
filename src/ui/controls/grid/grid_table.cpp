#include "ui/controls/grid/grid_table.h"

#include <algorithm>
#include <numeric>
#include <stdexcept>

#include "ui/controls/dialog/values.h"

namespace ui {
namespace {

// Where the one with that serial is now; −1 when it has gone.
int indexOfSerial(const auto& all, std::uint64_t serial, int formerly) {
  if (formerly < 0) return -1;
  if (formerly < std::ssize(all) && all[formerly].serial == serial) return formerly;
  const auto found = std::ranges::find_if(all, [&](auto& one) { return one.serial == serial; });
  return found == all.end() ? -1 : static_cast<int>(found - all.begin());
}

void requireIndex(int index, int end) {
  if (index < 0 || index >= end) throw std::out_of_range("The grid has no such row or column");
}

}  // namespace

GridTable::Anchor GridTable::anchorAt(CellPosition cell) const {
  if (!isValidCell(cell)) return {};
  return {cell, columns_[cell.column].serial, rows_[cell.row].serial};
}

std::optional<CellPosition> GridTable::find(const Anchor& anchor) const {
  const CellPosition cell{indexOfSerial(columns_, anchor.column, anchor.formerly.column),
                          indexOfSerial(rows_, anchor.row, anchor.formerly.row)};
  return isValidCell(cell) ? std::optional(cell) : std::nullopt;
}

std::optional<int> GridTable::findRow(const Anchor& anchor) const {
  const int row = indexOfSerial(rows_, anchor.row, anchor.formerly.row);
  return row >= 0 ? std::optional(row) : std::nullopt;
}

// Columns

int GridTable::getColumnByID(int id) const {
  const auto found = std::ranges::find(columns_, id, &Column::id);
  return found == columns_.end() ? -1 : static_cast<int>(found - columns_.begin());
}

void GridTable::setColumnType(int column, Traits traits) {
  if (column == kAllColumns) {
    for (int each = 0; each < getNoOfColumns(); ++each) setColumnType(each, traits);
    return;
  }
  Column& changed = columns_.at(column);
  changed.traits = traits == Traits::none ? traits : completed(changed.traits | traits);
  changed.entries.keepSorted(hasAny(changed.traits, Traits::sortedEntries));
}

void GridTable::removeColumnType(int column, Traits traits) {
  Column& changed = columns_.at(column);
  changed.traits = without(changed.traits, traits);
  changed.entries.keepSorted(hasAny(changed.traits, Traits::sortedEntries));
}

void GridTable::enableColumn(int column, bool enabled) {
  requireIndex(column, getNoOfColumns());
  for (Row& row : rows_) row.cells[column].enabled = enabled;
}

void GridTable::addComboEntry(int column, ComboEntry entry, bool noDuplicates) {
  ComboEntries& entries = columns_.at(column).entries;
  if (!noDuplicates || !entries.contains(entry.text)) entries.add(std::move(entry));
}

int GridTable::addColumn(int column, TextView heading) {
  column = std::min(column, getNoOfColumns());
  requireIndex(column, getNoOfColumns() + 1);
  Column& made = *columns_.emplace(columns_.begin() + column);
  made.serial = ++lastSerial_;
  made.heading = heading;
  for (Row& row : rows_) row.cells.emplace(row.cells.begin() + column);
  if (newRowLine_ && newRowLine_->column >= column) ++newRowLine_->column;
  return column;
}

void GridTable::removeColumn(int column) {
  requireIndex(column, getNoOfColumns());
  columns_.erase(columns_.begin() + column);
  for (Row& row : rows_) row.cells.erase(row.cells.begin() + column);
  if (newRowLine_ && newRowLine_->column == column) newRowLine_.reset();
  if (newRowLine_ && newRowLine_->column > column) --newRowLine_->column;
}

// Rows

GridTable::Row GridTable::makeRow() {
  return {++lastSerial_, std::vector<KlBAGridCell>(columns_.size())};
}

int GridTable::addRow(int row, TextView text, std::int64_t data) {
  row = std::min(row, getNoOfRows() - (newRowLine_ ? 1 : 0));
  requireIndex(row, getNoOfRows() + 1);
  Row& made = *rows_.insert(rows_.begin() + row, makeRow());
  if (!made.cells.empty()) {
    made.cells.front().text = text;
    made.cells.front().itemData = data;
  }
  return row;
}

void GridTable::removeRow(int row) {
  requireIndex(row, getNoOfRows());
  if (isNewRowLine(row)) newRowLine_.reset();
  rows_.erase(rows_.begin() + row);
}

void GridTable::removeAllRows() {
  newRowLine_.reset();
  rows_.clear();
}

void GridTable::orderRows(const std::function<bool(int, int)>& isBefore) {
  std::vector<int> order(rows_.size());
  std::iota(order.begin(), order.end(), 0);
  std::stable_sort(order.begin(), order.end() - (newRowLine_ ? 1 : 0), isBefore);
  std::vector<Row> sorted;
  sorted.reserve(rows_.size());
  for (const int row : order) sorted.push_back(std::move(rows_[row]));
  rows_ = std::move(sorted);
}

void GridTable::putNewRowLine(int column, int maxRows) {
  requireIndex(column, getNoOfColumns());
  if (newRowLine_) rows_.pop_back();
  newRowLine_.reset();
  if (getNoOfRows() >= maxRows) return;
  rows_.push_back(makeRow());
  rows_.back().cells[column].text = u"New...";
  newRowLine_ = {column, maxRows};
}

void GridTable::copyRow(int to, int from) {
  if (!isUsualRow(to) || !isUsualRow(from) || to == from) return;
  rows_[to].cells = rows_[from].cells;
  for (int column = 0; column < getNoOfColumns(); ++column) {
    if (hasColumnType(column, Traits::limitedChecks)) setCheck({column, to}, false);
  }
}

// Cells

bool GridTable::isValidCell(CellPosition cell) const {
  return cell.column >= 0 && cell.column < getNoOfColumns() && cell.row >= 0 &&
         cell.row < getNoOfRows();
}

std::optional<int> GridTable::getSpinCellValue(CellPosition cell) const {
  const Text text = getText(cell);
  const std::optional<KlBASpinControlInfo>& info = columns_[cell.column].spin;
  return info ? spinValueOf(*info, text) : std::nullopt;
}

bool GridTable::setSpinCellText(CellPosition cell, int value) {
  const std::optional<KlBASpinControlInfo>& info = columns_.at(cell.column).spin;
  const Text text = info ? formatSpinValue(*info, value) : Text();
  if (!text.empty()) setText(cell, text);
  return !text.empty();
}

}  // namespace ui
