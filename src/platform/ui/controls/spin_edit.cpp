#include "platform/ui/controls/spin_edit.h"

#include "platform/ui/controls/combo_box.h"

namespace controls {

SpinEdit::SpinEdit(TypedValue value, std::function<bool(int)> step, EditOptions options)
    : Edit(std::move(value), options), step_(std::move(step)) {}

Size SpinEdit::naturalSize() const {
  const Size field = Edit::naturalSize();
  return {field.width + arrowWidth(), field.height};
}

Rect SpinEdit::arrow(bool up) const {
  const int half = bounds().height / 2 - 2;
  return {bounds().width - arrowWidth() - 2, up ? 2 : bounds().height / 2, arrowWidth(), half};
}

Rect SpinEdit::textArea() const {
  Rect room = Edit::textArea();
  room.width = std::max(arrow(true).x - room.x, 0);
  return room;
}

void SpinEdit::spin(int count) {
  if (store() || !step_(count)) return;
  refresh();
  buffer().selectAll();
  changed();
}

bool SpinEdit::keyDown(const Input& input) {
  if (input.held.alt || (input.key != Key::up && input.key != Key::down))
    return Edit::keyDown(input);
  spin(input.key == Key::up ? 1 : -1);
  return true;
}

void SpinEdit::press(const Input& input) {
  if (input.at.x < arrow(true).x) return Edit::press(input);
  spin(input.at.y < arrow(false).y ? 1 : -1);
}

void SpinEdit::doubleClick(const Input& input) {
  input.at.x < arrow(true).x ? Edit::doubleClick(input) : press(input);
}

bool SpinEdit::wheel(const Input& input) {
  if (!hasFocus() || input.notches == 0) return false;
  spin(input.notches < 0 ? 1 : -1);
  return true;
}

void SpinEdit::paint(Graphics& graphics) {
  Edit::paint(graphics);
  for (const bool up : {true, false}) drawDropArrow(graphics, theme(), arrow(up), isEnabled(), up);
}

}  // namespace controls
