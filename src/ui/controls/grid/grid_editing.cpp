/*
 * Carries out what the user does to the current cell: typing, checking, pressing buttons, choosing
 * from the list and spinning. What is open lives in `state_`, and `openEditor`, `closeEditor` and
 * `becomeIdle` move it between an open field or list and idle. Typed text runs from `closeEditor`
 * through `textEditorClosed` to `offerText`, which asks the listener before it writes. Since a
 * listener may move or delete rows, cells are held as anchors and looked up again after a
 * question. A refused text brings the editor back, so callers have to test `endTextEditing` before
 * they go on.
 */
#include <algorithm>
#include <utility>

#include "platform/ui/controls/desktop.h"
#include "ui/controls/grid/grid.h"

namespace ui {
namespace {

// It is as large as its cell, whatever a field would need.
class KlBAGridEditControl final : public Edit {
 public:
  explicit KlBAGridEditControl(Align align) : Edit({}, {.align = align}) {}
  Size naturalSize() const override { return {}; }
};

}  // namespace

// The editor. It is taken away before the listener is asked, which so finds the grid idle.

void KlBAGridCtrl::becomeIdle() {
  // The state is swapped first, so whatever `remove` or `close` sets off finds nothing open and
  // can't end the same editor twice. `former` keeps the field alive until then.
  const auto former = std::exchange(state_, Idle());
  if (const auto* const editing = std::get_if<Editing>(&former)) remove(*editing->field);
  if (const auto* const open = std::get_if<ListOpen>(&former)) open->close();
}

void KlBAGridCtrl::openEditor(std::shared_ptr<Control> field, std::function<void(bool)> closed,
                              bool hidesButtons) {
  // An editor still open is dropped here without its `closed` being called, so its text is lost.
  // Callers that want it kept end the editing first.
  becomeIdle();
  state_ = Editing{field, std::move(closed), hidesButtons};
  if (hidesButtons) buttons_.clear();
  add(field);
  scrollIntoSight(current_);
  // `textRect` depends on the state, on `buttons_` and on the scroll position, so it is asked
  // after all three are settled.
  field->setBounds(textRect(current_));
  field->focus();
}

void KlBAGridCtrl::closeEditor(bool keeps) {
  if (!isEditing()) return;
  // A copy, because `becomeIdle` wipes the state while `closed` is still to be called.
  const Editing editing = std::get<Editing>(state_);
  if (const Refusal reason = keeps ? editing.field->store() : Refusal()) {
    editing.field->focus();
    return listener().textRefused(*this, {current_, {}, *reason});
  }
  becomeIdle();
  // `closed` may open an editor again, as `textEditorClosed` does after a refusal. That is why
  // `endTextEditing` looks at the state afterwards instead of trusting the call.
  editing.closed(keeps);
}

// True as well when no editor was open. False means that the field refused its text or that the
// editor was opened again.
bool KlBAGridCtrl::endTextEditing() {
  closeEditor(true);
  return !isEditing();
}

// The listener has told the user why.
Refusal KlBAGridCtrl::store() { return endTextEditing() ? Refusal() : Text(); }

void KlBAGridCtrl::focusChanged(bool has) {
  // While a field is open the grid hands the focus on to it, so that keys reach the text.
  if (isEditing() && has) std::get<Editing>(state_).field->focus();
  if (std::holds_alternative<ListOpen>(state_) && !has) becomeIdle();
}

// From a message or a dialog over it, the focus comes back.
void KlBAGridCtrl::childLostFocus() {
  Control* const focus = desktop() ? desktop()->getFocus() : nullptr;
  // With no focus at all, or with the focus in another window, the editor stays open.
  if (focus && !contains(*focus) && focus->window() == window()) endTextEditing();
}

// Texts

bool KlBAGridCtrl::mayType() {
  if (!desktop() || !readCurrentRow() || hasColumnType(current_.column, Traits::readOnly)) {
    return false;
  }
  return staysCurrent([&] { return listener().editorOpening(*this, current_); });
}

void KlBAGridCtrl::startTextEditing() {
  if (!isEditing() && mayType()) openTextEditor(getText(current_));
}

void KlBAGridCtrl::openTextEditor(TextView text) {
  const auto field = std::make_shared<KlBAGridEditControl>(styleOf(current_).align);
  field->setText(text);
  // The callback shares the field, so its text can be read after it has left the grid. Without
  // `keeps` the cell's own text is passed on: `offerText` then finds no change, but `editorClosed`
  // is still asked.
  openEditor(field, [this, field](bool keeps) {
    if (isValidCell(current_)) textEditorClosed(keeps ? field->text() : getText(current_));
  });
}

void KlBAGridCtrl::textEditorClosed(const Text& typed) {
  const Anchor edited = anchorAt(current_);
  const Text former = getText(current_);
  // Opens the editor with what was typed, not with the cell's text, and only if the edited cell
  // still exists and is the current one.
  const auto reopen = [&] {
    if (find(edited) == current_) openTextEditor(typed);
  };
  // The editor is back before the refusal is reported, so the user returns to a field that still
  // holds the text to correct.
  if (TextChange change{current_, typed}; !offerText(change)) {
    reopen();
    return listener().textRefused(*this, change);
  }
  if (listener().editorClosed(*this, current_) == Answer::accept) return;
  // The text was already written by `offerText`, so a late refusal has to put the former one back,
  // wherever the cell is now.
  if (const std::optional<CellPosition> cell = find(edited)) setText(*cell, former);
  reopen();
}

// Takes the same way as typed text, but without an editor to reopen. An unchanged text gives true
// without a question.
bool KlBAGridCtrl::commitCellText(CellPosition cell, TextView text) {
  TextChange change{cell, Text(text)};
  if (offerText(change)) return true;
  listener().textRefused(*this, change);
  return false;
}

// False when the user has to correct it. A new row that is not wanted is only dropped.
bool KlBAGridCtrl::offerText(TextChange& change) {
  if (change.text == getText(change.cell)) return true;
  const Anchor edited = anchorAt(change.cell);
  // Read before the question, since the listener may add rows itself and the line for new rows may
  // then be elsewhere.
  const bool addsRow = isNewRowLine(change.cell.row);
  const Answer answer =
      addsRow ? listener().rowAdding(*this, change) : listener().textChanging(*this, change);
  if (answer == Answer::refuse) return addsRow;
  if (const std::optional<CellPosition> cell = find(edited)) {
    setText(*cell, change.text);
    // If the cell is still on the line for new rows, that line is used up by the text. It is given
    // up first, and a fresh one is shown with the same column and limit.
    if (addsRow && isNewRowLine(cell->row)) {
      const NewRowLine line = *std::exchange(newRowLine_, {});
      showNewRowLine(line.column, line.maxRows);
    }
  }
  changed();
  return true;
}

// Check boxes

Answer KlBAGridCtrl::askToToggle(const CheckChange& change) {
  return listener().checkToggling(*this, change);
}

void KlBAGridCtrl::flipCheck(CellPosition asked) {
  // Kept from before the question, so the cell ends up as the listener was told even if it changed
  // the check meanwhile.
  const bool former = getCheck(asked);
  const auto cell = ifAccepted(asked, [&] { return askToToggle({asked, !former}); });
  if (!cell) return;
  setCheck(*cell, !former);
  listener().checkToggled(*this, {*cell, former});
  changed();
}

// Where checks are limited, the last ones of the column make room first.
void KlBAGridCtrl::toggleCheck(CellPosition toggled) {
  const Anchor anchor = anchorAt(toggled);
  std::vector<Anchor> surplus;
  if (!getCheck(toggled) && hasColumnType(toggled.column, Traits::limitedChecks)) {
    int count = 0;
    for (CellPosition cell{toggled.column, 0}; cell.row < getNoOfRows(); ++cell.row) {
      // One place is left for the new check. With `maxChecked` 3 and checks in rows 1, 4, 6 and 8,
      // the count reaches 3 at row 6, so rows 6 and 8 are cleared and two remain.
      if (getCheck(cell) && ++count >= columns_[cell.column].maxChecked) {
        surplus.push_back(anchorAt(cell));
      }
    }
  }
  for (const Anchor& other : surplus) {
    const std::optional<CellPosition> cell = find(other);
    // Looked up and tested again, because the listener asked about an earlier one may have moved
    // this cell or cleared it.
    if (cell && getCheck(*cell)) flipCheck(*cell);
  }
  if (const std::optional<CellPosition> cell = find(anchor)) flipCheck(*cell);
}

// Buttons

bool KlBAGridCtrl::offersButton(CellButton button) {
  if (!canEnter(current_) ||
      std::ranges::count(buttonsOf(getColumnType(current_.column)), button) == 0) {
    return false;
  }
  return staysCurrent([&] { return listener().buttonShowing(*this, {current_, button}); });
}

void KlBAGridCtrl::updateButtons() {
  std::vector<CellButton> shown;
  const bool areHidden = isEditing() && std::get<Editing>(state_).hidesButtons;
  if (holdsFocus() && isValidCell(current_) && !areHidden) {
    shown = buttonsOf(getColumnType(current_.column));
  }
  // The listener is asked about each button, so the answers are gathered in a local list and
  // `buttons_` is replaced at the end.
  std::erase_if(shown, [&](CellButton button) { return !offersButton(button); });
  buttons_ = std::move(shown);
}

void KlBAGridCtrl::pressEditorButton(CellButton button) {
  // The order matters: pending text is settled first, then the row is read, and then the button is
  // offered on the basis of fresh data.
  if (!endTextEditing() || !readCurrentRow() || !offersButton(button)) return;
  if (!staysCurrent([&] { return listener().buttonPressed(*this, {current_, button}); })) return;
  focus();
  scrollIntoSight(current_);
  button == CellButton::dropDown ? openList() : onEditorButton(button);
}

void KlBAGridCtrl::activateCurrentCell() {
  if (!canEnter(current_)) return;
  const Traits traits = getColumnType(current_.column);
  // The button goes before the check box where a column has both traits.
  if (hasAny(traits, Traits::ellipsisButton)) {
    pressEditorButton(hasAny(traits, Traits::arrowButton) ? CellButton::arrow
                                                          : CellButton::ellipsis);
  } else if (hasAny(traits, Traits::checkBox)) {
    toggleCheck(current_);
  }
}

// The list, which is always that of the current column

Entries KlBAGridCtrl::listedEntries() {
  // These functions look at `current_` when they are called, not when they are made, so the list
  // follows the current cell.
  const auto count = [this] {
    return isValidCell(current_) ? columns_[current_.column].entries.size() : 0;
  };
  const auto text = [this](int index) {
    const ComboEntry& entry = columns_[current_.column].entries.at(index);
    return entry.text.empty() ? textOfValue(current_.column, entry.value) : entry.text;
  };
  const auto paint = [=, this](Graphics& graphics, int index, const Rect& area,
                               const TextStyle& style) {
    if (!hasColumnType(current_.column, Traits::ownerDrawnEntries)) {
      return drawText(graphics, text(index), area, style);
    }
    const EntryDrawInfo info{current_.column, index, graphics, area, style};
    const platform::SavedState saved(graphics);
    // The grid's own drawing comes first, and the listener's goes over it.
    drawComboItem(info);
    listener().drawEntry(*this, info);
  };
  return {count, text, paint};
}

int KlBAGridCtrl::presentEntry(CellPosition cell) const {
  return columns_[cell.column].entries.find(getCell(cell).text);
}

void KlBAGridCtrl::openList() {
  if (!desktop() || !staysCurrent([&] { return listener().listOpening(*this, current_); })) return;
  dropDown(list_, presentEntry(current_));
}

void KlBAGridCtrl::chooseEntry(int index) {
  becomeIdle();
  // The index comes from a list opened earlier, so it is checked against the entries as they are
  // now.
  if (!isValidCell(current_) || index >= columns_[current_.column].entries.size()) return;
  ComboSelection selection{current_, columns_[current_.column].entries.at(index), index};
  const bool takesText = hasColumnType(current_.column, Traits::takesEntryText);
  // Choosing the text that is already there neither asks the listener nor reports a change.
  // Columns that don't take the entry's text are asked even then.
  if (takesText && selection.entry.text == getText(current_)) return;
  const auto cell = ifAccepted(current_, [&] { return listener().entryChosen(*this, selection); });
  if (!cell) return;
  selection.cell = *cell;
  if (takesText) setText(*cell, selection.entry.text);
  onComboSelection(selection);
  changed();
}

// Numbers

void KlBAGridCtrl::spin(int steps) {
  if (!offersButton(CellButton::spin)) return;
  const Anchor anchor = anchorAt(current_);
  const KlBASpinControlInfo usual = columns_[current_.column].spin.value_or(KlBASpinControlInfo());
  KlBASpinControlInfo info = usual;
  // Undoes whatever the listener wrote into `info` before it refused.
  if (listener().spinPreparing(*this, current_, info) == Answer::refuse) info = usual;
  if (find(anchor) != current_) return;

  // The present number may lie beyond the limits.
  KlBASpinControlInfo unlimited = info;
  // Only the reading is unlimited: a 250 in a column that ends at 100 is still read as 250, while
  // the step itself uses the real limits. A text that gives no number counts as 0.
  unlimited.minimum = -(unlimited.maximum = std::numeric_limits<int>::max());
  const std::optional<int> value =
      stepSpinValue(info, spinValueOf(unlimited, getText(current_)).value_or(0), steps);
  if (!value) return;
  SpinChange change{current_, *value, formatSpinValue(info, *value)};
  const auto cell = ifAccepted(current_, [&] { return listener().spinChanging(*this, change); });
  if (!cell) return;
  // The listener may empty the text to leave the cell's text alone; the change is reported all the
  // same.
  if (!change.text.empty()) setText(*cell, change.text);
  changed();
}

}  // namespace ui
