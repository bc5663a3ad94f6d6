/*
 * Shows a date entry as a field and connects it to a bound value and a drop-down calendar. Keys,
 * typed text and presses change the entry; store() then takes the finished date from it, and
 * writes and announces it only if it differs from the last one. Steps, chosen days and emptying
 * are stored at once, typed digits when the field loses the focus. Until then the entry counts as
 * touched, which keeps refresh() from overwriting it.
 */
#include "platform/ui/controls/pickers/date_picker.h"

#include <utility>

#include "platform/ui/controls/combo_box.h"
#include "platform/ui/controls/icons.h"

namespace controls {

DatePicker::DatePicker(Value<std::optional<DateTime>> value) : value_(std::move(value)) {
  popup_.onDismiss = [this] { closeCalendar(); };
  // The day is stored before the calendar closes, so onCloseUp already finds the new date.
  calendar_.onChoose = [this](Day day) {
    entry_.setDay(day);
    store();
    closeCalendar();
  };
}

// Its value

void DatePicker::setDate(std::optional<DateTime> date) {
  stored_ = date;
  entry_.set(date);
}

// After store() the entry is untouched again, so the next refresh follows the bound value.
void DatePicker::refresh() {
  if (value_.get && !entry_.isTouched()) setDate(value_.get());
}

Refusal DatePicker::store() {
  // Remembered first, because setDate() overwrites it. Setting the entry to its own result also
  // makes the corrected date visible, for instance one moved into the range.
  const std::optional<DateTime> before = stored_;
  setDate(entry_.get());
  if (stored_ == before) return {};
  if (value_.set) value_.set(entry_.get());
  changed();
  return {};
}

void DatePicker::focusChanged(bool has) {
  if (has) return;
  popup_.close();
  store();
}

// The calendar

void DatePicker::openCalendar() {
  if (isCalendarOpen() || !namesDate(entry_.format())) return;
  // Called before the date and the bounds are read, so the callback can still change them.
  if (onDropDown) onDropDown();
  const auto dayNear = [this](DateTime date) {
    return std::chrono::floor<std::chrono::days>(range().nearest(date));
  };
  // Bringing the smallest and largest times into the range yields its first and last day, or those
  // of the years 1 and 9999 where a bound is open.
  calendar_.show(dayNear(getDate().value_or(today())), dayNear(DateTime::min()),
                 dayNear(DateTime::max()));
  popup_.open(*this, area());
}

void DatePicker::closeCalendar() {
  popup_.close();
  // Calls a copy, so that the callback may replace onCloseUp while it runs.
  if (const std::function<void()> tell = onCloseUp) tell();
}

// Input

void DatePicker::step(int count) {
  entry_.step(count);
  store();
}

bool DatePicker::keyDown(const Input& input) {
  const Key key = input.key;
  if (isCalendarOpen()) {
    const bool closes = key == Key::escape || key == Key::tab || opensDropDown(input);
    closes ? closeCalendar() : void(calendar_.keyDown(input));
    // Tab closes the calendar but is reported as not used, so it can still do its work elsewhere.
    // Other keys are used up even if the calendar ignores them.
    return key != Key::tab;
  }
  if (opensDropDown(input)) {
    openCalendar();
  } else if (key == Key::left || key == Key::right) {
    entry_.goOn(key == Key::right ? 1 : -1);
  } else if (key == Key::home || key == Key::end) {
    while (entry_.goOn(key == Key::end ? 1 : -1)) continue;
  } else if (key == Key::up || key == Key::down) {
    step(key == Key::up ? 1 : -1);
  } else if ((key == Key::remove || key == Key::backspace) && mayBeEmpty) {
    entry_.clear();
    store();
  } else {
    return false;
  }
  return true;
}

bool DatePicker::type(TextView text) {
  // Text is swallowed while the calendar is open, so it can't change the entry behind it.
  if (isCalendarOpen()) return true;
  for (const char16_t character : text) entry_.type(character);
  return true;
}

void DatePicker::press(const Input& input) {
  if (button().contains(input.at)) {
    // Without a date in the format the button is two arrows: the upper half steps up, the lower
    // one down.
    return namesDate(entry_.format()) ? openCalendar()
                                      : step(input.at.y < bounds().height / 2 ? 1 : -1);
  }
  for (int part = std::ssize(entry_.format()) - 1; part >= 0; --part) {
    if (part == 0 || input.at.x < rectOf(part).right()) entry_.goToPart(part);
  }
}

bool DatePicker::wheel(const Input& input) {
  if (!hasFocus() || isCalendarOpen() || input.notches == 0) return false;
  step(input.notches < 0 ? 1 : -1);
  return true;
}

// The picture

// Wide enough for the longest names.
Size DatePicker::naturalSize() const {
  using namespace std::chrono_literals;
  DateEntry longest;
  longest.setFormat(entry_.format());
  // This is a Wednesday in September, the longest English names of both kinds, and its hour falls
  // in the afternoon.
  longest.set(Day(2000y / 9 / 20) + 20h);
  return {measureText(longest.text(), theme().font).width + theme().scaled(12) + button().width,
          theme().fieldHeight()};
}

Rect DatePicker::button() const {
  const int width = theme().scaled(24);
  return {bounds().width - width, 0, width, bounds().height};
}

// Measures the text up to the part, then with it, and takes the difference, so the place agrees
// with the whole text drawn in one go, whatever the spacing between letters.
Rect DatePicker::rectOf(int part) const {
  Text before;
  for (int one = 0; one < part; ++one) before += entry_.textOf(one);
  const int start = measureText(before, theme().font).width;
  const Size end = measureText(before + entry_.textOf(part), theme().font);
  return {theme().scaled(6) + start, (bounds().height - end.height) / 2, end.width - start,
          end.height};
}

void DatePicker::paint(Graphics& graphics) {
  theme().drawField(graphics, area(), isEnabled(), hasFocus());
  if (namesDate(entry_.format())) {
    drawIcon(graphics, theme(), Icon::calendar, button(),
             isEnabled() ? Theme::kSoftInk : Theme::kDisabledInk);
  } else {
    Rect arrow = inset(button(), 0, 2);
    arrow.height /= 2;
    drawDropArrow(graphics, theme(), arrow, isEnabled(), true);
    arrow.y += arrow.height;
    drawDropArrow(graphics, theme(), arrow, isEnabled());
  }
  const platform::SavedState saved(graphics);
  graphics.clipTo(toRectF({2, 2, button().x - 2, bounds().height - 4}));
  if (hasFocus() && entry_.currentPart() >= 0) {
    // In a field that is too narrow the current part stays in sight.
    const Rect part = rectOf(entry_.currentPart());
    // Moves left only as far as needed: with the button at 100 and the part ending at 130 it
    // shifts by -30, and a part that fits gives 0. The text drawn below moves along.
    graphics.translate(std::min(button().x - part.right(), 0), 0);
    fill(graphics, part, Theme::kSelection);
  }
  // The same indent as in rectOf(), or the highlight would not lie behind its part.
  const int left = theme().scaled(6);
  const Size size = measureText(shownText(), theme().font);
  graphics.drawText(shownText(), theme().font, textStyle().color,
                    platform::PointF{double(left), double((bounds().height - size.height) / 2)});
}

}  // namespace controls
