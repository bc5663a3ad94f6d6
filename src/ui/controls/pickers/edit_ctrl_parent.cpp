/*
 * Lays an editing control over a field and carries its value back through EditedField. The window
 * holds one control at a time and stretches it over its whole area. The text, number and date
 * controls start from the field's text, pass Tab and Enter to leaveByKey, and give their value to
 * setCurrentFieldText before the field is left. A refused value keeps the control open, because
 * changeEditField and close run there only after a successful write.
 */
#include "ui/controls/pickers/edit_ctrl_parent.h"

#include <algorithm>

#include "platform/ui/controls/desktop.h"
#include "ui/controls/dialog/dialog.h"

namespace ui {

bool EditedField::leaveByKey(const Input& input, const std::function<bool()>& write) {
  const bool goesOn = input.key == Key::tab && !input.held.alt;
  // Shift and Tab go on backwards, but Shift and Enter, like Alt and Tab, return false here, so
  // the control itself can treat them.
  if (!goesOn && (input.key != Key::enter || input.held.shift)) return false;
  // The key counts as used even when the write fails. Nothing of the control is touched after
  // these calls, since both may take it away.
  if (write()) goesOn ? changeEditField(input.held.shift) : close();
  return true;
}

void RyEditCtrlParent::show(Desktop& desktop, const Rect& field, std::shared_ptr<Control> control) {
  hide();
  add(std::move(control));
  // A field 15 high with a scaled minimum of 20 gives 20, and its top moves up by 5 / 2 = 2. One
  // 30 high gives 31 and stays where it is.
  const int height = std::max(field.height + 1, desktop.theme.scaled(20));
  setBounds({field.x, field.y - (height - field.height) / 2, field.width + 1, height});
  desktop.open(*this);
}

void RyEditCtrlParent::hide() {
  // Removing the first child empties the window, because show calls this before it adds the next
  // control.
  if (!children().empty()) remove(*children().front());
  if (Desktop* const on = desktop()) on->close(*this);
}

void RyEditCtrlParent::arrange() {
  for (const auto& control : children()) control->setBounds(area());
}

bool RyEditCtrlParent::pressedBeside(Point) {
  // Nothing is written here. The control loses the focus, and its own focusChanged deals with the
  // value.
  desktop()->setFocus(nullptr);
  return false;
}

// Texts

RyEditCtrl::RyEditCtrl(EditedField& field, EditOptions options)
    : Edit({[&field] { return field.getCurrentFieldText(); },
            [&field](const Text& typed) {
              // Refusal() accepts the text; a Refusal with an empty text refuses it without giving
              // words for the reason.
              return field.setCurrentFieldText(typed) ? Refusal() : Refusal(Text());
            }},
           options),
      field_(field) {}

bool RyEditCtrl::keyDown(const Input& input) {
  if (field_.leaveByKey(input, [this] { return !store(); })) return true;
  if (input.key == Key::escape) return field_.close(), true;
  return Edit::keyDown(input);
}

void RyEditCtrl::focusChanged(bool has) {
  // The base class goes first, so that isTouched is asked after it has dealt with the loss of
  // focus.
  Edit::focusChanged(has);
  if (has) return buffer().selectAll();
  if (!isTouched()) field_.close();
}

// Numbers

RySpinCtrl::RySpinCtrl(EditedField& field, const KlBASpinControlInfo& info)
    : KlBASpinControl(value(number_), [info] { return info; }), field_(field) {
  const std::variant<int, Text> shown =
      readSpinValue(info, field.getCurrentFieldText(), reporterOf(*this));
  const int* const number = std::get_if<int>(&shown);
  // A text that can't be read as a number starts as 0 in both members, so leaving it alone does
  // not overwrite the field with 0.
  original_ = number_ = number ? *number : 0;
}

// A number that the user has not changed is not written.
bool RySpinCtrl::handOver() {
  // store must come first, since number_ is compared and written below.
  if (store()) return false;
  if (number_ != original_ && !field_.setCurrentFieldText(text())) return false;
  // Set only after an accepted write, so that a second call, such as one on losing the focus, does
  // not write again.
  original_ = number_;
  return true;
}

bool RySpinCtrl::keyDown(const Input& input) {
  if (field_.leaveByKey(input, [this] { return handOver(); })) return true;
  if (input.key != Key::escape) return KlBASpinControl::keyDown(input);
  // Escape closes only when nothing has changed. If 5 was changed to 8, it puts 5 back and the
  // control stays.
  if (!isTouched() && number_ == original_) return field_.close(), true;
  number_ = original_;
  setText({});
  return true;
}

void RySpinCtrl::focusChanged(bool has) {
  // After a successful handover the base class is not called, as close may take this control away.
  if (!has && handOver()) return field_.close();
  KlBASpinControl::focusChanged(has);
}

// Dates

FieldDateCtrl::FieldDateCtrl(app::RyGlobalDataHolder& holder, EditedField& field, TextView layout)
    : RyDateTimeCtrl(holder), field_(field) {
  // The layout has to be set before the text that is written in it.
  setValueLayout(layout);
  setValueText(field.getCurrentFieldText());
  // Dates are compared later, not texts, so another spelling of the same date is no change.
  original_ = getDate();
  onCloseUp = [this] { commitToEditor(); };
}

// A date that the user has not changed is not written.
bool FieldDateCtrl::handOver() {
  if (store()) return false;
  if (getDate() != original_ && !field_.setCurrentFieldText(getValueText())) return false;
  original_ = getDate();
  return true;
}

void FieldDateCtrl::commitToEditor() {
  if (handOver()) field_.close();
}

bool FieldDateCtrl::keyDown(const Input& input) {
  // While the calendar is open it gets all keys, so Tab, Enter and Escape can't leave the field
  // under it.
  if (isCalendarOpen()) return RyDateTimeCtrl::keyDown(input), true;
  if (field_.leaveByKey(input, [this] { return handOver(); })) return true;
  if (input.key == Key::escape) {
    // With the old date back, a handOver that follows finds nothing to write.
    setDate(original_);
    field_.close();
  } else if (input.key == Key::remove && buffer().selected() == text()) {
    // This writes the empty text directly, without handOver, and closes only if the field accepts
    // it.
    if (field_.setCurrentFieldText({})) field_.close();
  } else {
    return RyDateTimeCtrl::keyDown(input);
  }
  return true;
}

}  // namespace ui
