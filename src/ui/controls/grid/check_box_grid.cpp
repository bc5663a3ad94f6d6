/*
 * Makes a list of options out of a grid with two read-only columns, one for the box and one for
 * the text. The owner's id is stored as the data of the box cell. The methods that take an id look
 * for its row at each call, so they keep working when rows change places.
 */
#include "ui/controls/grid/check_box_grid.h"

namespace ui {
namespace {

// Must be the first column, since InsertItem puts the id into the first cell and findItemRow reads
// it there.
constexpr int kBoxColumn = 0;
constexpr int kOptionColumn = 1;
constexpr int kBoxColumnWidth = 28;

}  // namespace

RyCheckBoxGridCtrl::RyCheckBoxGridCtrl(GridListener* listener) : KlBAGridCtrl(listener) {
  using enum Traits;
  look.showsHeading = look.showsLines = false;
  InsertColumn(kBoxColumn, {}, kBoxColumnWidth, readOnly | noHighlight | centredImage | checkBox);
  InsertColumn(kOptionColumn, {}, 0, readOnly | noHighlight | focusable);
  optimizeColumnWidth(kOptionColumn, 0);
  adjustColumnWidth(kOptionColumn);
}

int RyCheckBoxGridCtrl::addItem(int item, TextView text) {
  const int row = InsertItem(kAtEnd, {}, item);
  setText({kOptionColumn, row}, text);
  widenFor({kOptionColumn, row});
  return row;
}

// Of several rows with the same id the first is found.
int RyCheckBoxGridCtrl::findItemRow(int item) const {
  for (int row = 0; row < getNoOfRows(); ++row) {
    if (getCellData({kBoxColumn, row}) == item) return row;
  }
  return -1;
}

void RyCheckBoxGridCtrl::enableItem(int item, bool enabled) {
  const int row = findItemRow(item);
  if (row < 0) return;
  for (const int column : {kBoxColumn, kOptionColumn}) enableCell({column, row}, enabled);
}

void RyCheckBoxGridCtrl::checkItem(int item, bool checked) {
  if (const int row = findItemRow(item); row >= 0) setCheck({kBoxColumn, row}, checked);
}

bool RyCheckBoxGridCtrl::isItemChecked(int item) const {
  const int row = findItemRow(item);
  return row >= 0 && getCheck({kBoxColumn, row});
}

// Only the box column has check boxes, so the data of the changed cell is the id.
Answer RyCheckBoxGridCtrl::askToToggle(const CheckChange& change) {
  return listener().optionToggling(*this, static_cast<int>(getCellData(change.cell)), change.state);
}

}  // namespace ui
