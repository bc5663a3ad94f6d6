#include "ui/controls/grid/grid.h"

#include <algorithm>
#include <numeric>
#include <stdexcept>

#include "app/base/texts/resource_text.h"
#include "platform/ui/controls/dialog.h"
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

KlBAGridCtrl::KlBAGridCtrl(GridListener* listener) : listener_(listener), list_(listedEntries()) {
  for (ScrollBar* const bar : {&verticalBar_, &horizontalBar_}) {
    add(*bar);
    bar->onScroll = [this] { scrolled(); };
  }
  list_.onChoose = [this](int index) { chooseEntry(index); };
  list_.onCancel = [this] { becomeIdle(); };
}

// The listener

void GridListener::textRefused(KlBAGridCtrl& grid, const TextChange& change) {
  if (grid.desktop() && !change.reason.empty()) showMessage(*grid.desktop(), change.reason);
}

GridListener& KlBAGridCtrl::listener() const {
  static GridListener& nobody = *new GridListener;
  return listener_ ? *listener_ : nobody;
}

KlBAGridCtrl::Anchor KlBAGridCtrl::anchorAt(CellPosition cell) const {
  if (!isValidCell(cell)) return {};
  return {cell, columns_[cell.column].serial, rows_[cell.row].serial};
}

std::optional<CellPosition> KlBAGridCtrl::find(const Anchor& anchor) const {
  const CellPosition cell{indexOfSerial(columns_, anchor.column, anchor.formerly.column),
                          indexOfSerial(rows_, anchor.row, anchor.formerly.row)};
  return isValidCell(cell) ? std::optional(cell) : std::nullopt;
}

std::optional<int> KlBAGridCtrl::findRow(const Anchor& anchor) const {
  const int row = indexOfSerial(rows_, anchor.row, anchor.formerly.row);
  return row >= 0 ? std::optional(row) : std::nullopt;
}

std::optional<CellPosition> KlBAGridCtrl::ifAccepted(CellPosition cell,
                                                     const std::function<Answer()>& ask) {
  const Anchor anchor = anchorAt(cell);
  return ask() == Answer::accept ? find(anchor) : std::nullopt;
}

bool KlBAGridCtrl::staysCurrent(const std::function<Answer()>& ask) {
  const std::optional<CellPosition> cell = ifAccepted(current_, ask);
  return cell == current_;
}

bool KlBAGridCtrl::readCurrentRow() {
  const auto read = [&] { return listener().rowShowing(*this, current_.row), Answer::accept; };
  return isValidCell(current_) && staysCurrent(read) && canEnter(current_);
}

// Columns

int KlBAGridCtrl::InsertColumn(int column, TextView heading, int leastWidth, Traits traits) {
  column = std::min(column, getNoOfColumns());
  requireIndex(column, getNoOfColumns() + 1);
  becomeIdle();
  Column& made = *columns_.emplace(columns_.begin() + column);
  made.serial = ++lastSerial_;
  made.heading = heading;
  made.givenWidth = leastWidth;
  for (Row& row : rows_) row.cells.emplace(row.cells.begin() + column);
  if (newRowLine_ && newRowLine_->column >= column) ++newRowLine_->column;
  setColumnType(column, traits);
  fit(column);
  ensureCurrentCell();
  return column;
}

void KlBAGridCtrl::DeleteColumn(int column) {
  requireIndex(column, getNoOfColumns());
  becomeIdle();
  columns_.erase(columns_.begin() + column);
  for (Row& row : rows_) row.cells.erase(row.cells.begin() + column);
  if (newRowLine_ && newRowLine_->column == column) newRowLine_.reset();
  if (newRowLine_ && newRowLine_->column > column) --newRowLine_->column;
  ensureCurrentCell();
}

int KlBAGridCtrl::getColumnByID(int id) const {
  const auto found = std::ranges::find(columns_, id, &Column::id);
  return found == columns_.end() ? -1 : static_cast<int>(found - columns_.begin());
}

void KlBAGridCtrl::setColumnHeading(int column, TextView heading) {
  columns_.at(column).heading = heading;
  fit(column);
}

void KlBAGridCtrl::setColumnType(int column, Traits traits) {
  if (column == kAllColumns) {
    for (int each = 0; each < getNoOfColumns(); ++each) setColumnType(each, traits);
    return;
  }
  Column& changed = columns_.at(column);
  changed.traits = traits == Traits::none ? traits : completed(changed.traits | traits);
  changed.entries.keepSorted(hasAny(changed.traits, Traits::sortedEntries));
}

void KlBAGridCtrl::removeColumnType(int column, Traits traits) {
  Column& changed = columns_.at(column);
  changed.traits = without(changed.traits, traits);
  changed.entries.keepSorted(hasAny(changed.traits, Traits::sortedEntries));
}

void KlBAGridCtrl::enableColumn(int column, bool enabled) {
  requireIndex(column, getNoOfColumns());
  for (Row& row : rows_) row.cells[column].enabled = enabled;
}

void KlBAGridCtrl::addComboEntry(int column, ComboEntry entry, bool noDuplicates) {
  ComboEntries& entries = columns_.at(column).entries;
  if (!noDuplicates || !entries.contains(entry.text)) entries.add(std::move(entry));
}

void KlBAGridCtrl::fillComboEntriesFromList(int column, const app::KlBAListItemObList& elements,
                                            TextView category) {
  columns_.at(column).entries.clear();
  for (const Choice<Text>& choice : choicesOf(elements, category)) {
    addComboEntry(column, {choice.text});
  }
}

// Rows

bool KlBAGridCtrl::isValidCell(CellPosition cell) const {
  return cell.column >= 0 && cell.column < getNoOfColumns() && cell.row >= 0 &&
         cell.row < getNoOfRows();
}

int KlBAGridCtrl::InsertItem(int row, TextView text, std::int64_t data) {
  row = std::min(row, getNoOfRows() - (newRowLine_ ? 1 : 0));
  requireIndex(row, getNoOfRows() + 1);
  const bool shiftsCurrentRow = row <= current_.row;
  if (shiftsCurrentRow) becomeIdle();
  Row made{++lastSerial_, std::vector<KlBAGridCell>(columns_.size())};
  if (!made.cells.empty()) {
    made.cells.front().text = text;
    made.cells.front().itemData = data;
  }
  rows_.insert(rows_.begin() + row, std::move(made));
  if (shiftsCurrentRow) onCurrentCellChanged();
  ensureCurrentCell();
  return row;
}

// The current cell keeps its place, so that the next row comes under it. The listener hears of
// that, but there is nothing left to refuse.
bool KlBAGridCtrl::DeleteItem(int row, bool force) {
  requireIndex(row, getNoOfRows());
  if (!force && getNoOfRows() < 2) return false;
  becomeIdle();
  if (isNewRowLine(row)) newRowLine_.reset();
  rows_.erase(rows_.begin() + row);
  current_ = nearestEnterable().value_or(CellPosition());
  if (isValidCell(current_)) scrollIntoSight(current_);
  listener().currentCellChanging(*this, current_);
  onCurrentCellChanged();
  return true;
}

void KlBAGridCtrl::DeleteAllItems() {
  resetCurrentCell();
  previous_ = {};
  newRowLine_.reset();
  rows_.clear();
}

void KlBAGridCtrl::swapRows(int one, int other) {
  if (!isUsualRow(one) || !isUsualRow(other) || one == other) return;
  becomeIdle();
  std::swap(rows_[one], rows_[other]);
  if (current_.row != one && current_.row != other) return;
  moveTo({current_.column, current_.row == one ? other : one});
}

void KlBAGridCtrl::copyRow(int to, int from) {
  if (!isUsualRow(to) || !isUsualRow(from) || to == from) return;
  rows_[to].cells = rows_[from].cells;
  for (int column = 0; column < getNoOfColumns(); ++column) {
    if (hasColumnType(column, Traits::limitedChecks)) setCheck({column, to}, false);
  }
}

void KlBAGridCtrl::sortByColumn(int column) {
  if (!endTextEditing()) return;
  requireIndex(column, getNoOfColumns());
  sortRows([&](int row, int other) {
    return rows_[row].cells[column].text < rows_[other].cells[column].text;
  });
}

void KlBAGridCtrl::restoreRowOrder() {
  sortRows([&](int row, int other) { return rows_[row].serial < rows_[other].serial; });
}

void KlBAGridCtrl::sortRows(const std::function<bool(int, int)>& isBefore) {
  if (!endTextEditing()) return;
  becomeIdle();
  std::vector<int> order(rows_.size());
  std::iota(order.begin(), order.end(), 0);
  std::stable_sort(order.begin(), order.end() - (newRowLine_ ? 1 : 0), isBefore);

  const Anchor current = anchorAt(current_);
  std::vector<Row> sorted;
  sorted.reserve(rows_.size());
  for (const int row : order) sorted.push_back(std::move(rows_[row]));
  rows_ = std::move(sorted);
  current_ = find(current).value_or(CellPosition());
  if (!isValidCell(current_)) return;
  scrollIntoSight(current_);
  onCurrentCellChanged();
}

void KlBAGridCtrl::showNewRowLine(int column, int maxRows) {
  requireIndex(column, getNoOfColumns());
  if (newRowLine_) rows_.pop_back();
  newRowLine_.reset();
  if (getNoOfRows() < maxRows) {
    rows_.push_back({++lastSerial_, std::vector<KlBAGridCell>(columns_.size())});
    rows_.back().cells[column].text = u"New...";
    newRowLine_ = {column, maxRows};
  }
  ensureCurrentCell();
}

}  // namespace ui
