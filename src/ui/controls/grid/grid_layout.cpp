/*
 * Works out how wide columns are, where cells, buttons and scroll bars lie, and which cell is
 * under a point. Widths go from the given or measured `fittedWidth`, or a dragged one, through
 * `layOut`, which sets each column's `width` and `start` and the ranges of both bars. The
 * functions for places read those results, so they hold only after a layout. `arrange` ties this
 * together: it lays out, lets the listener update the rows in sight, refreshes the buttons, and
 * places the editor last.
 */
#include <algorithm>
#include <utility>

#include "platform/ui/controls/desktop.h"
#include "ui/controls/grid/grid.h"

// Places are worked out for left-to-right languages, and mirrored last.
namespace ui {

// The widths of columns

void KlBAGridCtrl::setColumnWidth(int column, int width) {
  // The width is given unscaled, and `fit` scales it. A dragged width would win in `layOut` and
  // `takesRest` would widen the column again, so both are cleared.
  Column& changed = columns_.at(column);
  changed.fit = Column::Fit::exact;
  changed.givenWidth = std::max(width, 0);
  changed.takesRest = false;
  changed.draggedWidth.reset();
  fit(column);
  // A width of 0 can leave the current cell in a column that no longer shows.
  if (column == current_.column) ensureCurrentCell();
}

// `leastWidth` is a lower bound: the heading and the texts of all rows can only widen the column
// beyond it.
void KlBAGridCtrl::optimizeColumnWidth(int column, int leastWidth) {
  Column& changed = columns_.at(column);
  changed.fit = Column::Fit::texts;
  changed.givenWidth = leastWidth;
  changed.draggedWidth.reset();
  fit(column);
}

void KlBAGridCtrl::adjustColumnWidth(int column) {
  // `at` throws on a bad index before any flag has changed. After the loop exactly one column
  // takes the rest.
  columns_.at(column).draggedWidth.reset();
  for (Column& one : columns_) one.takesRest = &one == &columns_[column];
  layOut();
}

int KlBAGridCtrl::neededWidth(CellPosition at) const {
  const int margins = 2 * textMargin();
  if (at.row == CellPosition::kHeading) {
    return margins +
           (look.showsHeading ? measureText(columns_[at.column].heading, theme().bold).width : 0);
  }
  const KlBAGridCell& cell = getCell(at);
  int width = margins + measureText(shownText(at), styleOf(at).font).width;
  if (hasColumnType(at.column, Traits::centredImage)) return width;
  // A check box and an icon count once even if both are there. With a text margin of 4, a text of
  // 50 and an icon of 16, the width is 8 + 50 + 16 + 4 = 78.
  if (hasColumnType(at.column, Traits::checkBox) || cell.icon != Icon::none) {
    width += theme().iconSize() + textMargin();
  }
  if (cell.picture) width += cell.picture->size().width - 2 * look.imageMargin + textMargin();
  return width;
}

void KlBAGridCtrl::widenFor(CellPosition cell) {
  Column& column = columns_.at(cell.column);
  // Room is kept for every button of the column type, shown or not, so a text still fits when its
  // cell becomes current. The width only grows here, and the caller has to lay out.
  const int buttons = static_cast<int>(buttonsOf(column.traits).size()) * buttonWidth();
  column.fittedWidth = std::max(column.fittedWidth, neededWidth(cell) + buttons);
}

void KlBAGridCtrl::fit(int index) {
  Column& column = columns_[index];
  // An exact width ignores the heading, which may then be cut.
  const int forHeading =
      column.fit == Column::Fit::exact ? 0 : neededWidth({index, CellPosition::kHeading});
  column.fittedWidth = std::max(theme().scaled(column.givenWidth), forHeading);
  if (column.fit == Column::Fit::texts) {
    // Measures every row, so the cost grows with the grid.
    for (int row = 0; row < getNoOfRows(); ++row) widenFor({index, row});
  }
  layOut();
}

// Arranging

int KlBAGridCtrl::headingHeight() const { return look.showsHeading ? theme().fieldHeight() : 0; }

// Neither rows nor dragged columns count: the dialog would grow with them.
Size KlBAGridCtrl::naturalSize() const {
  const int bar = verticalBar_.thickness();
  const int most = std::min(theme().scaled(look.widest), widest());
  int width = bar + 2 * kFrameWidth;
  for (const Column& column : columns_) width += column.fittedWidth;
  // If the columns don't fit into `most`, a horizontal bar will be needed, and its thickness is
  // added to the height so that `look.rows` rows still fit.
  return {std::min(width, most), headingHeight() + look.rows * getRowHeight() +
                                     (width > most ? bar : 0) + 2 * kFrameWidth};
}

void KlBAGridCtrl::layOut() {
  int width = 0;
  for (Column& column : columns_) {
    // Starts anew from the dragged or fitted width, so what an earlier layout added or took away
    // does not pile up.
    width += column.width = column.draggedWidth.value_or(column.fittedWidth);
  }
  const int height = getNoOfRows() * getRowHeight(), bar = verticalBar_.thickness();
  Rect room = inset(area(), kFrameWidth, kFrameWidth);
  room.height -= headingHeight();
  const auto rest = std::ranges::find(columns_, true, &Column::takesRest);
  const bool isScreenNarrow = widest() < theme().scaled(look.widest);
  if (isScreenNarrow && rest != columns_.end() && !rest->draggedWidth) {
    // The column gives up what is missing, but keeps a scaled 100. With columns of 600, a bar of
    // 20 and room for 500, 120 are missing; a column of 180 gives 80, and the grid scrolls for the
    // remainder. The outer `max` keeps the range for `clamp` valid when the column is narrower
    // than that.
    const int most = std::max(rest->width - theme().scaled(100), 0);
    const int given = std::clamp(width + bar - room.width, 0, most);
    rest->width -= given;
    width -= given;
  }
  // Each bar takes room, which may call for the other.
  const bool scrollsSideways = width > room.width - (height > room.height ? bar : 0);
  // In a room of 300 by 200 with bars of 20, columns of 310 and rows of 190 need both bars: the
  // horizontal one leaves a height of 180, which is too little for the rows.
  if (scrollsSideways) room.height -= bar;
  if (height > room.height) room.width -= bar;

  int start = 0;
  for (Column& column : columns_) {
    // `width` is not updated here, so the sum comes out right as long as one column at most takes
    // the rest.
    if (column.takesRest && !column.draggedWidth) column.width += std::max(room.width - width, 0);
    // Stores the old `start` and moves on: widths of 80 and 120 give starts of 0 and 80, and leave
    // 200 as the range of the horizontal bar.
    column.start = std::exchange(start, start + column.width);
  }
  room.y += headingHeight();
  verticalBar_.setRange(height, room.height);
  horizontalBar_.setRange(start, room.width);
  verticalBar_.setBounds(mirrored({room.right(), room.y, bar, room.height}));
  horizontalBar_.setBounds(mirrored({room.x, room.bottom(), room.width, bar}));
}

void KlBAGridCtrl::refresh() {
  // Columns are measured again only when the theme's font differs from the one they were fitted
  // with.
  if (std::exchange(fittedFont_, theme().font) == theme().font) return;
  for (int column = 0; column < getNoOfColumns(); ++column) fit(column);
}

void KlBAGridCtrl::arrange() {
  layOut();
  // Taken out before scrolling, because `scrollIntoSight` stores the cell again if the grid still
  // has no size.
  if (const std::optional<CellPosition> cell = std::exchange(wantedInSight_, {});
      cell && isValidCell(*cell)) {
    scrollIntoSight(*cell);
  }
  const auto [first, end] = rowsInSight();
  // The number of rows is read on each pass, since the listener may delete some.
  for (int row = first; row < std::min(end, getNoOfRows()); ++row)
    listener().rowShowing(*this, row);
  // The editor goes without its text being stored, as there is no cell left that could take it.
  if (!canEnter(current_) && !std::holds_alternative<Resizing>(state_)) becomeIdle();
  updateButtons();
  hadFocus_ = holdsFocus();
  // The listener may have changed columns or rows since the first layout, and the field's place
  // below depends on the result and on the new buttons.
  layOut();
  if (isEditing()) std::get<Editing>(state_).field->setBounds(textRect(current_));
}

bool KlBAGridCtrl::holdsFocus() const {
  return desktop() && desktop()->getFocus() && contains(*desktop()->getFocus());
}

// Scrolling

void KlBAGridCtrl::scrollIntoSight(CellPosition cell) {
  const Column& column = columns_.at(cell.column);
  if (bounds().empty()) return void(wantedInSight_ = cell);
  // `column` is a reference, so the start and width used below are those of this fresh layout.
  layOut();
  verticalBar_.scrollIntoSight(cell.row * getRowHeight(), (cell.row + 1) * getRowHeight());
  horizontalBar_.scrollIntoSight(column.start, column.start + column.width);
}

// An editor never leaves the sight.
void KlBAGridCtrl::scrolled() {
  if (std::holds_alternative<ListOpen>(state_)) becomeIdle();
  // If the text is refused or the editor comes back, the scrolling is undone as far as the current
  // cell needs.
  if (!endTextEditing()) scrollIntoSight(current_);
}

std::pair<int, int> KlBAGridCtrl::rowsInSight() const {
  // The end is exclusive, and rows cut at either edge count. With rows of 20, a position of 50 and
  // a height of 100, the result is 2 and (150 + 19) / 20 = 8, so rows 2 to 7.
  const int top = verticalBar_.position(), bottom = top + getCellArea().height;
  return {top / getRowHeight(),
          std::min((bottom + getRowHeight() - 1) / getRowHeight(), getNoOfRows())};
}

// From cells to places

Rect KlBAGridCtrl::getCellArea() const {
  return mirrored(
      {kFrameWidth, kFrameWidth + headingHeight(), horizontalBar_.page(), verticalBar_.page()});
}

Rect KlBAGridCtrl::getCellRect(CellPosition cell) const {
  const Column& column = columns_.at(cell.column);
  // Not clipped, so the place may lie outside the grid. Headings follow the horizontal bar but not
  // the vertical one.
  const int x = kFrameWidth + column.start - horizontalBar_.position();
  if (cell.row == CellPosition::kHeading) {
    return mirrored({x, kFrameWidth, column.width, headingHeight()});
  }
  return mirrored({x, getCellArea().y + cell.row * getRowHeight() - verticalBar_.position(),
                   column.width, getRowHeight()});
}

Rect KlBAGridCtrl::getVisibleCellRect(CellPosition cell) const {
  return intersection(getCellRect(cell), getCellArea());
}

// The buttons stay in sight where the end of their cell does not.
Rect KlBAGridCtrl::getButtonRect(CellButton button) const {
  const auto found = std::ranges::find(buttons_, button);
  if (found == buttons_.end() || !isValidCell(current_)) return {};
  // Mirroring the visible part again brings it back to left-to-right, where the buttons are
  // counted from the end: with an end at 200 and buttons of 20, the first starts at 180 and the
  // second at 160.
  const Rect whole = getCellRect(current_), shown = mirrored(getVisibleCellRect(current_));
  const int fromEnd = static_cast<int>(found - buttons_.begin() + 1) * buttonWidth();
  return mirrored(
      intersection({shown.right() - fromEnd, whole.y, buttonWidth(), whole.height}, shown));
}

Rect KlBAGridCtrl::textRect(CellPosition cell) const {
  if (cell != current_ || (buttons_.empty() && !isEditing())) return getCellRect(cell);
  const Rect whole = getCellRect(cell), shown = mirrored(getVisibleCellRect(cell));
  const int buttons = static_cast<int>(buttons_.size()) * buttonWidth();
  // Only the width follows the visible part. Top and height are those of the whole cell, so a text
  // in a half-scrolled row is not squeezed.
  return mirrored({shown.x, whole.y, std::max(shown.width - buttons, 0), whole.height});
}

// From places to cells

int KlBAGridCtrl::distanceFromStart(Point point) const {
  // The reverse of the horizontal step in `getCellRect`, and comparable with `Column::start`.
  return mirrored(point).x - kFrameWidth + horizontalBar_.position();
}

CellPosition KlBAGridCtrl::cellFromPoint(Point point) const {
  const Rect cells = getCellArea();
  const int x = distanceFromStart(point);
  const auto found = std::ranges::find_if(
      columns_, [&](const Column& one) { return x >= one.start && x < one.start + one.width; });
  if (found == columns_.end()) return {};
  const int column = static_cast<int>(found - columns_.begin());
  if (getCellRect({column, CellPosition::kHeading}).contains(point)) {
    return {column, CellPosition::kHeading};
  }
  const CellPosition cell{column, (point.y - cells.y + verticalBar_.position()) / getRowHeight()};
  // The division rounds towards zero, so a point just above the cells would give row 0; the test
  // against the area rules that out.
  return cells.contains(point) && isValidCell(cell) ? cell : CellPosition();
}

std::optional<CellButton> KlBAGridCtrl::buttonAt(Point point) const {
  for (const CellButton button : buttons_) {
    if (getButtonRect(button).contains(point)) return button;
  }
  return {};
}

// The column whose end can be dragged there.
std::optional<int> KlBAGridCtrl::borderAt(Point point) const {
  if (!look.showsHeading || point.y >= getCellArea().y) return {};
  for (int index = 0; index < getNoOfColumns(); ++index) {
    const Column& column = columns_[index];
    const int beside = std::abs(distanceFromStart(point) - column.start - column.width);
    // A column that starts at 80 and is 120 wide can be grasped from 193 to 207 at a scale of 1.
    // Where two ends are that close, the earlier column wins. Columns of width 0 are passed over,
    // as their end coincides with that of the one before.
    if (beside <= theme().scaled(7) && column.width > 0 &&
        !hasAny(column.traits, Traits::fixedWidth)) {
      return index;
    }
  }
  return {};
}

}  // namespace ui
