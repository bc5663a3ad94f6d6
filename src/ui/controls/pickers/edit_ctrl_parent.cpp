#include "ui/controls/pickers/edit_ctrl_parent.h"

#include <algorithm>

#include "platform/ui/controls/desktop.h"

namespace ui {

void RyEditCtrlParent::show(Desktop& desktop, const Rect& field, std::shared_ptr<Control> control) {
  hide();
  add(std::move(control));
  const int height = std::max(field.height + 1, desktop.theme.scaled(20));
  setBounds({field.x, field.y - (height - field.height) / 2, field.width + 1, height});
  desktop.open(*this);
}

void RyEditCtrlParent::hide() {
  if (!children().empty()) remove(*children().front());
  if (Desktop* const on = desktop()) on->close(*this);
}

void RyEditCtrlParent::arrange() {
  for (const auto& control : children()) control->setBounds(area());
}

FieldDateCtrl::FieldDateCtrl(app::RyGlobalDataHolder& holder, EditedField& field, TextView layout)
    : RyDateTimeCtrl(holder), field_(field) {
  setValueLayout(layout);
  setValueText(field.getCurrentFieldText());
  original_ = getDate();
  onCloseUp = [this] { commitToEditor(); };
}

// A date that the user has not changed is not written.
bool FieldDateCtrl::handOver() {
  store();
  if (getDate() != original_ && !field_.setCurrentFieldText(getValueText())) return false;
  original_ = getDate();
  return true;
}

void FieldDateCtrl::commitToEditor() {
  if (handOver()) field_.close();
}

bool FieldDateCtrl::keyDown(const Input& input) {
  if (isCalendarOpen()) return RyDateTimeCtrl::keyDown(input), true;
  if (input.key == Key::tab && !input.held.alt) {
    if (handOver()) field_.changeEditField(input.held.shift);
  } else if (input.key == Key::enter && !input.held.shift) {
    commitToEditor();
  } else if (input.key == Key::escape) {
    setDate(original_);
    field_.close();
  } else if (input.key == Key::remove) {
    if (field_.setCurrentFieldText({})) field_.close();
  } else {
    return RyDateTimeCtrl::keyDown(input);
  }
  return true;
}

}  // namespace ui
