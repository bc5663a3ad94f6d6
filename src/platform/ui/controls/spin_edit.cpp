/*
 * Adds two arrows to an edit and turns keys, clicks and the wheel into steps. They all meet in
 * `spin`, which stores the typed text, calls `step_` and shows the new value. `integerSpin`
 * supplies both halves for a whole number: a reader that refuses bad text, and a step that stops
 * at the limits.
 */
#include "platform/ui/controls/spin_edit.h"

#include <algorithm>

#include "platform/ui/controls/combo_box.h"
#include "platform/ui/controls/desktop.h"

namespace controls {

SpinEdit::SpinEdit(TypedValue value, std::function<bool(int)> step, EditOptions options)
    : Edit(std::move(value), options), step_(std::move(step)) {}

Size SpinEdit::naturalSize() const {
  const Size field = Edit::naturalSize();
  return {field.width + arrowWidth(), field.height};
}

Rect SpinEdit::arrow(bool up) const {
  // A height of 28 gives arrows of 12, from 2 to 14 and from 14 to 26, which leaves 2 free at
  // either edge.
  const int half = bounds().height / 2 - 2;
  return mirrored(
      {bounds().width - buttonWidth(), up ? 2 : bounds().height / 2, arrowWidth(), half});
}

void SpinEdit::spin(int count) {
  // Storing comes first, so that the step starts from what was typed. A text that is refused stays
  // there to be corrected, and no step is taken.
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
  if (!buttonArea().contains(input.at)) return Edit::press(input);
  spin(input.at.y < arrow(false).y ? 1 : -1);
}

void SpinEdit::doubleClick(const Input& input) {
  // The second click of a quick pair is one more step, not a selection of text.
  buttonArea().contains(input.at) ? press(input) : Edit::doubleClick(input);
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

Layout integerSpin(const Desktop& home, Value<int> number, int least, int most) {
  // `home` is held by reference, so the desktop must outlive the control.
  const auto take = [=, &home](const Text& typed) -> Refusal {
    long long read = 0;
    bool fits = !typed.empty();
    for (const char16_t digit : typed) {
      // Once `fits` is false no further digit is read, so `read` cannot overflow however long the
      // text is. With a `most` of 60, "605" passes 6 and 60 and fails at 605.
      fits = fits && digit >= u'0' && digit <= u'9' && (read = 10 * read + digit - u'0') <= most;
    }
    if (!fits || read < least) {
      return fillPlaces(home.textOf(CommonText::wrongWholeNumber),
                        {digitsOf(least), digitsOf(most)});
    }
    number.set(static_cast<int>(read));
    return {};
  };
  const auto step = [=](int count) {
    const int next =
        static_cast<int>(std::clamp<long long>(0LL + number.get() + count, least, most));
    // The comma sets the number and then answers true; at a limit nothing is set and the answer is
    // false.
    return next != number.get() && (number.set(next), true);
  };
  return std::make_shared<SpinEdit>(TypedValue{[=] { return digitsOf(number.get()); }, take}, step,
                                    EditOptions{.characters = 5});
}

}  // namespace controls
