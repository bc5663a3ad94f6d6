/*
 * Changes the columns and rows of the grid and puts questions to its listener. Most changes first
 * close an open editor or list, then alter the inherited table, and last put the current cell
 * right, which might otherwise point at another row or at none. Listeners may change the grid
 * while they are asked, so a cell is remembered by an anchor and looked up again afterwards.
 */
#include "ui/controls/grid/grid.h"

#include "app/base/texts/resource_text.h"
#include "platform/ui/controls/dialog.h"

namespace ui {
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
  // Gives callers a listener in any case, with the default answers. It is never deleted, so it can
  // still be used while static objects are destroyed.
  static GridListener& nobody = *new GridListener;
  return listener_ ? *listener_ : nobody;
}

std::optional<CellPosition> KlBAGridCtrl::ifAccepted(CellPosition cell,
                                                     const std::function<Answer()>& ask) {
  // Taken before the question, because the row may have another number after it.
  const Anchor anchor = anchorAt(cell);
  return ask() == Answer::accept ? find(anchor) : std::nullopt;
}

bool KlBAGridCtrl::staysCurrent(const std::function<Answer()>& ask) {
  const std::optional<CellPosition> cell = ifAccepted(current_, ask);
  // A refusal or a vanished cell gives nothing, which never equals a position.
  return cell == current_;
}

bool KlBAGridCtrl::readCurrentRow() {
  // The comma drops whatever rowShowing answers: the row can't be refused, only changed. That is
  // why canEnter is asked last.
  const auto read = [&] { return listener().rowShowing(*this, current_.row), Answer::accept; };
  return isValidCell(current_) && staysCurrent(read) && canEnter(current_);
}

// Columns

int KlBAGridCtrl::InsertColumn(int column, TextView heading, int leastWidth, Traits traits) {
  becomeIdle();
  // The column may end up at another index than the one asked for, and the lines below need the
  // real one.
  column = addColumn(column, heading);
  columns_[column].givenWidth = leastWidth;
  setColumnType(column, traits);
  fit(column);
  ensureCurrentCell();
  return column;
}

void KlBAGridCtrl::DeleteColumn(int column) {
  becomeIdle();
  removeColumn(column);
  ensureCurrentCell();
}

void KlBAGridCtrl::setColumnHeading(int column, TextView heading) {
  columns_.at(column).heading = heading;
  fit(column);
}

// Rows

int KlBAGridCtrl::InsertItem(int row, TextView text, std::int64_t data) {
  row = addRow(row, text, data);
  // The current position keeps its numbers and so holds another row now: after an insertion at 1,
  // row 3 is the former row 2.
  if (row <= current_.row) {
    becomeIdle();
    onCurrentCellChanged();
  }
  ensureCurrentCell();
  return row;
}

// The current cell keeps its place, so that the next row comes under it. The listener hears of
// that, but there is nothing left to refuse.
bool KlBAGridCtrl::DeleteItem(int row, bool force) {
  if (!force && getNoOfRows() < 2) return false;
  becomeIdle();
  removeRow(row);
  // With no cell left to enter this is the position -1, -1, and the listener is told of that as
  // well.
  current_ = nearestEnterable().value_or(CellPosition());
  if (isValidCell(current_)) scrollIntoSight(current_);
  listener().currentCellChanging(*this, current_);
  onCurrentCellChanged();
  return true;
}

void KlBAGridCtrl::DeleteAllItems() {
  resetCurrentCell();
  // Would otherwise still name a row that is about to go.
  previous_ = {};
  removeAllRows();
}

void KlBAGridCtrl::swapRows(int one, int other) {
  if (!isUsualRow(one) || !isUsualRow(other) || one == other) return;
  becomeIdle();
  exchangeRows(one, other);
  if (current_.row != one && current_.row != other) return;
  // The current cell follows its row: when 2 and 5 are swapped, it goes from 2 to 5.
  moveTo({current_.column, current_.row == one ? other : one});
}

void KlBAGridCtrl::sortByColumn(int column) {
  // A refused text keeps its editor, and the rows stay as they are.
  if (!endTextEditing()) return;
  sortRows([&](int row, int other) {
    return getCell({column, row}).text < getCell({column, other}).text;
  });
}

void KlBAGridCtrl::restoreRowOrder() {
  sortRows([&](int row, int other) { return isOlderRow(row, other); });
}

void KlBAGridCtrl::sortRows(const std::function<bool(int, int)>& isBefore) {
  if (!endTextEditing()) return;
  becomeIdle();
  // Taken after the editor has closed, since storing its text calls the listener, which may move
  // rows.
  const Anchor current = anchorAt(current_);
  orderRows(isBefore);
  current_ = find(current).value_or(CellPosition());
  if (!isValidCell(current_)) return;
  scrollIntoSight(current_);
  onCurrentCellChanged();
}

void KlBAGridCtrl::showNewRowLine(int column, int maxRows) {
  putNewRowLine(column, maxRows);
  // In a grid without rows, this line may be the first place for a current cell.
  ensureCurrentCell();
}

}  // namespace ui
