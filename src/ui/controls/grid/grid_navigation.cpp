#include <algorithm>
#include <stdexcept>
#include <utility>

#include "platform/ui/controls/desktop.h"
#include "ui/controls/grid/grid.h"

namespace ui {

// Where the current cell can go

bool KlBAGridCtrl::isBlank(CellPosition cell) const {
  return isNewRowLine(cell.row) && cell.column != newRowLine_->column;
}

bool KlBAGridCtrl::canStayOn(CellPosition cell) const {
  return isValidCell(cell) && isFocusable(getColumnType(cell.column)) && !isBlank(cell) &&
         columns_[cell.column].fittedWidth > 0;
}

bool KlBAGridCtrl::canEnter(CellPosition cell) const {
  return canStayOn(cell) && getCell(cell).enabled;
}

// A cell that can't be entered leads to the one of its row that is there for typing.
std::optional<CellPosition> KlBAGridCtrl::enterableFor(CellPosition target) const {
  if (canEnter(target)) return target;
  for (CellPosition cell{0, target.row}; isValidCell(cell); ++cell.column) {
    if (hasColumnType(cell.column, Traits::editsAtOnce) && canEnter(cell)) return cell;
  }
  return {};
}

std::optional<CellPosition> KlBAGridCtrl::nextEnterable(CellPosition from, int columns,
                                                        int rows) const {
  do {
    from = {from.column + columns, from.row + rows};
  } while (isValidCell(from) && !canEnter(from));
  return isValidCell(from) ? std::optional(from) : std::nullopt;
}

// To the current one, after rows or columns have come or gone.
std::optional<CellPosition> KlBAGridCtrl::nearestEnterable() const {
  if (getNoOfRows() == 0) return {};
  const CellPosition from{std::min(current_.column, getNoOfColumns() - 1),
                          std::clamp(current_.row, 0, getNoOfRows() - 1)};
  if (canEnter(from)) return from;
  const std::optional<CellPosition> before = nextEnterable(from, -1, 0);
  return before ? before : nextEnterable({-1, from.row}, 1, 0);
}

std::optional<CellPosition> KlBAGridCtrl::targetOfKey(const Input& input) const {
  const int rightwards = isMirrored() ? -1 : 1, page = std::max(getNoOfVisibleRows(), 1);
  const auto within = [&](int row, int back) -> std::optional<CellPosition> {
    const CellPosition cell{current_.column, std::max(std::min(row, getNoOfRows() - 1), 0)};
    return canEnter(cell) ? cell : nextEnterable(cell, 0, back);
  };
  switch (input.key) {
    case Key::tab:
      return nextEnterable(current_, input.held.shift ? -1 : 1, 0);
    case Key::right:
      return nextEnterable(current_, rightwards, 0);
    case Key::left:
      return nextEnterable(current_, -rightwards, 0);
    case Key::down:
      return nextEnterable(current_, 0, 1);
    case Key::up:
      return nextEnterable(current_, 0, -1);
    case Key::home:
      return nextEnterable({-1, current_.row}, 1, 0);
    case Key::end:
      return nextEnterable({getNoOfColumns(), current_.row}, -1, 0);
    case Key::pageDown:
      return within(current_.row + page, -1);
    case Key::pageUp:
      return within(current_.row - page, 1);
    default:
      return {};
  }
}

// Moving it

// False after a refusal, and when the listener has led it elsewhere.
bool KlBAGridCtrl::moveTo(CellPosition cell) {
  becomeIdle();
  const Anchor former = anchorAt(current_), target = anchorAt(cell);
  current_ = cell;
  const Answer answer = listener().currentCellChanging(*this, cell);
  if (find(target) != current_) return false;
  if (answer == Answer::refuse) {
    current_ = find(former).value_or(CellPosition());
    return false;
  }
  previous_ = former.formerly;
  scrollIntoSight(current_);
  onCurrentCellChanged();
  return isValidCell(current_);
}

bool KlBAGridCtrl::arriveAt(CellPosition cell) {
  if (!moveTo(cell)) return false;
  if (hasColumnType(current_.column, Traits::editsAtOnce)) startTextEditing();
  return true;
}

void KlBAGridCtrl::ensureCurrentCell() {
  if (canStayOn(current_)) return;
  const std::optional<CellPosition> nearest = nearestEnterable();
  current_ = {};
  if (nearest) moveTo(*nearest);
}

// Without a current cell to go on from, any row will do.
void KlBAGridCtrl::enterByKey() {
  std::optional<CellPosition> target = nearestEnterable();
  for (int row = 0; !target && row < getNoOfRows(); ++row) target = nextEnterable({-1, row}, 1, 0);
  if (target) arriveAt(*target);
}

bool KlBAGridCtrl::setCurrentCell(CellPosition cell) {
  if (!isValidCell(cell)) throw std::out_of_range("The grid has no such cell");
  if (!endTextEditing()) return false;
  const std::optional<CellPosition> target = enterableFor(cell);
  return target && arriveAt(*target);
}

void KlBAGridCtrl::resetCurrentCell() {
  becomeIdle();
  current_ = {};
}

// Keys

bool KlBAGridCtrl::keyDown(const Input& input) {
  const auto isOneOf = [&](std::initializer_list<Key> keys) {
    return std::ranges::count(keys, input.key) > 0;
  };
  if (const auto* const open = std::get_if<ListOpen>(&state_)) {
    if (std::function(open->keyDown)(input)) return true;  // a copy, since it may close
  }
  const bool movesUpOrDown = isOneOf({Key::up, Key::down, Key::pageUp, Key::pageDown});
  if (isEditing()) {
    const bool leaves = isOneOf({Key::tab, Key::enter, Key::escape, Key::f1, Key::f4});
    if (!movesUpOrDown && !leaves) return false;
    closeEditor(input.key != Key::escape);
    if (isEditing() || isOneOf({Key::enter, Key::escape})) return true;
  }
  if (listener().keyPressed(*this, input) == Answer::refuse || !desktop()) return true;
  if (commandKey(input)) return true;
  if (input.held.control || input.held.alt) return false;

  const bool isArrow = movesUpOrDown || isOneOf({Key::left, Key::right});
  if (isArrow && !canStayOn(current_)) return enterByKey(), true;
  const std::optional<CellPosition> target = targetOfKey(input);
  if (target && target != current_) arriveAt(*target);
  return target || isArrow;
}

bool KlBAGridCtrl::commandKey(const Input& input) {
  const bool control = input.held.control;
  if (opensDropDown(input)) {
    openDropDown();
  } else if (input.key == Key::space) {
    activateCurrentCell();
  } else if (input.key == Key::f2) {
    startTextEditing();
  } else if (input.key == Key::enter && input.held.alt) {
    if (isValidCell(current_)) listener().cellDoubleClicked(*this, current_);
  } else if (input.key == Key::insert) {
    if (!isNewRowLine(current_.row)) listener().insertRequested(*this, current_);
  } else if (input.key == Key::remove) {
    listener().deleteRequested(*this, current_);
  } else if (control && (input.key == Key::up || input.key == Key::down)) {
    spin(input.key == Key::up ? 1 : -1);
  } else if (control && input.key == keyOf('C')) {
    if (isValidCell(current_)) desktop()->clipboard = getText(current_);
  } else if (control && input.key == keyOf('V')) {
    const Text firstLine =
        desktop()->clipboard.substr(0, desktop()->clipboard.find_first_of(u"\r\n"));
    if (mayType()) commitCellText(current_, firstLine);
  } else {
    return false;
  }
  return true;
}

// What is typed takes the place of the cell's text. A blank is the key that switches check boxes.
bool KlBAGridCtrl::type(TextView text) {
  if (list_.isOpen()) return list_.type(text);
  const bool hasText = isValidCell(current_) && !hasColumnType(current_.column, Traits::checkBox);
  if (!isIdle() || !hasText || text == u" ") return true;
  if (!mayType()) {
    // The listener may have taken the cell away.
    const bool offers =
        isValidCell(current_) && hasColumnType(current_.column, Traits::takesEntryText);
    if (offers) openDropDown();
    return !list_.isOpen() || list_.type(text);
  }
  openTextEditor({});
  return std::get<Editing>(state_).field->type(text);
}

// The mouse

void KlBAGridCtrl::press(const Input& input) {
  if (!endTextEditing()) return;
  if (const std::optional<int> column = borderAt(input.at)) {
    const Column& held = columns_[*column];
    state_ = Resizing{*column, distanceFromStart(input.at) - held.start - held.width};
    return;
  }
  if (pressButtonAt(input.at)) return;
  const CellPosition hit = cellFromPoint(input.at);
  if (hit.row == CellPosition::kHeading) {
    if (listener().headingClicked(*this, hit.column) == Answer::accept &&
        hit.column < getNoOfColumns() && hasColumnType(hit.column, Traits::sortable)) {
      sortByColumn(hit.column);
    }
  } else if (const std::optional<CellPosition> cell = ifAccepted(hit, [&] {
               return listener().cellClicked(*this, isCellEnabled(hit) ? hit : CellPosition());
             })) {
    clickCell(*cell, input);
  }
}

void KlBAGridCtrl::clickCell(CellPosition cell, const Input& input) {
  const std::optional<CellPosition> target =
      isCellEnabled(cell) ? enterableFor(cell) : std::nullopt;
  if (!target) return;
  const bool isAgain = target == current_ && hadFocus_;
  if (target != current_ && !moveTo(*target)) return;
  const Traits traits = getColumnType(current_.column);
  if (hasAny(traits, Traits::checkBox)) {
    toggleCheck(current_);
  } else if (hasAny(traits, Traits::readOnly)) {
    if (isAgain) onCurrentCellClicked(input);
  } else if (isAgain || hasAny(traits, Traits::editsAtOnce)) {
    startTextEditing();
  }
}

bool KlBAGridCtrl::pressButtonAt(Point point) {
  const std::optional<CellButton> button = buttonAt(point);
  if (button == CellButton::spin) {
    const Rect arrows = getButtonRect(*button);
    spin(point.y < arrows.y + arrows.height / 2 ? 1 : -1);
  } else if (button) {
    pressEditorButton(*button);
  }
  return button.has_value();
}

void KlBAGridCtrl::doubleClick(const Input& input) {
  if (!endTextEditing() || pressButtonAt(input.at)) return;
  const CellPosition hit = cellFromPoint(input.at);
  if (!isCellEnabled(hit)) return;
  const std::optional<CellPosition> cell =
      ifAccepted(hit, [&] { return listener().cellDoubleClicked(*this, hit); });
  if (cell && canEnter(*cell)) clickCell(*cell, input);
}

void KlBAGridCtrl::move(const Input& input) {
  const auto* const resizing = std::get_if<Resizing>(&state_);
  if (!resizing) return;
  Column& column = columns_[resizing->column];
  const int width = distanceFromStart(input.at) - resizing->grip - column.start;
  if (width == column.width) return;
  column.draggedWidth = std::clamp(width, theme().iconSize(), desktop()->size.width);
  layOut();
}

void KlBAGridCtrl::release(const Input& input) {
  move(input);
  cancelPress();
}

void KlBAGridCtrl::cancelPress() {
  if (std::holds_alternative<Resizing>(state_)) state_ = Idle();
}

bool KlBAGridCtrl::wheel(const Input& input) {
  verticalBar_.setPosition(verticalBar_.position() + 1LL * input.notches * getRowHeight());
  scrolled();
  return true;
}

const char* KlBAGridCtrl::cursorAt(Point point) const {
  return std::holds_alternative<Resizing>(state_) || borderAt(point) ? "col-resize" : "default";
}

ToolTip KlBAGridCtrl::toolTipAt(Point point) {
  const CellPosition cell = cellFromPoint(point);
  const bool isHeading = cell.row == CellPosition::kHeading;
  if (!isIdle() || !(isHeading || isCellEnabled(cell))) return {};

  ToolTipRequest request{cell, buttonAt(point),
                         isHeading ? columns_[cell.column].heading : shownText(cell)};
  if (neededWidth(cell) <= textRect(cell).width) request.text.clear();
  if (!isHeading) request.text = getToolTipText(request);
  const auto picture = isHeading ? nullptr : getCell(cell).picture;
  if (listener().toolTipShowing(*this, request) == Answer::refuse) request.text.clear();
  return {request.text, request.text.empty() ? picture : nullptr};
}

}  // namespace ui
