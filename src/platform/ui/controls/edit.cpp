#include "platform/ui/controls/edit.h"

#include <algorithm>
#include <cmath>

#include "platform/ui/controls/desktop.h"

namespace controls {

Edit::Edit(TypedValue value, EditOptions options) : value_(std::move(value)), options_(options) {
  buffer_.longest = options.longest;
}

// Its value

void Edit::setText(TextView text) {
  touched_ = refused_ = false;
  if (text != buffer_.text()) buffer_.setText(text);
}

void Edit::refresh() {
  if (value_.show && !touched_) setText(value_.show());
}

Refusal Edit::store() {
  if (!touched_ || !value_.take) return {};
  if (text() == value_.show()) return setText(value_.show()), Refusal();
  const Refusal refusal = value_.take(Text(text()));
  refused_ = refusal.has_value();
  if (refusal) return refusal;
  setText(value_.show());
  changed();
  return {};
}

void Edit::focusChanged(bool has) {
  if (!has) return void(store());
  if (options_.lines == 1) buffer_.selectAll();
}

// Keys

void Edit::replaceSelection(TextView with) {
  if (options_.readOnly || !buffer_.replaceSelection(with)) return;
  touched_ = true;
  refused_ = false;
  if (onTyping) onTyping();
}

bool Edit::type(TextView typed) {
  Text text(typed);
  std::erase_if(text, [&](char16_t c) { return c < u' ' && (c != u'\n' || options_.lines == 1); });
  if (!text.empty()) replaceSelection(text);
  return true;
}

bool Edit::useClipboard(Key key) {
  if (key == keyOf('V')) {
    Text text = desktop()->clipboard;
    text.erase(text.find_last_not_of(u"\r\n") + 1);
    if (options_.lines == 1) std::ranges::replace(text, u'\n', u' ');
    return type(text);
  }
  if (key != keyOf('C') && key != keyOf('X')) return false;
  if (buffer_.hasSelection()) desktop()->clipboard = buffer_.selected();
  if (key == keyOf('X')) replaceSelection({});
  return true;
}

std::optional<std::size_t> Edit::placeAfterKey(const Input& input) const {
  const std::size_t caret = buffer_.caret();
  const bool far = input.held.control;
  const bool leavesSelection = buffer_.hasSelection() && !input.held.shift && !far;
  switch (input.key) {
    case Key::left:
    case Key::backspace:
      return leavesSelection ? buffer_.selectionStart()
             : far           ? buffer_.wordBefore(caret)
                             : buffer_.before(caret);
    case Key::right:
    case Key::remove:
      return leavesSelection ? buffer_.selectionEnd()
             : far           ? buffer_.wordAfter(caret)
                             : buffer_.after(caret);
    case Key::home:
      return far ? 0 : buffer_.lineStart(caret);
    case Key::end:
      return far ? text().size() : buffer_.lineEnd(caret);
    case Key::up:
    case Key::down: {
      if (options_.lines == 1) return {};
      const Point from = offsetOf(caret);
      return placeAt({from.x, from.y + (input.key == Key::up ? -lineHeight() : lineHeight())});
    }
    default:
      return {};
  }
}

bool Edit::keyDown(const Input& input) {
  if (input.held.alt) return false;
  if (input.held.control && input.key == keyOf('A')) return buffer_.selectAll(), true;
  if (input.held.control && useClipboard(input.key)) return true;
  if (input.key == Key::enter && options_.lines > 1 && !options_.readOnly && !input.held.control) {
    return type(u"\n");
  }
  const std::optional<std::size_t> place = placeAfterKey(input);
  if (!place) return false;
  if (input.key != Key::backspace && input.key != Key::remove) {
    buffer_.moveCaret(*place, input.held.shift);
  } else if (!options_.readOnly) {
    if (!buffer_.hasSelection()) buffer_.moveCaret(*place, true);
    replaceSelection({});
  }
  return true;
}

// The mouse

void Edit::press(const Input& input) {
  const Point corner = textCorner();
  buffer_.moveCaret(placeAt({input.at.x - corner.x, input.at.y - corner.y}),
                    selecting_ || input.held.shift);
  selecting_ = true;
}

void Edit::move(const Input& input) {
  if (selecting_) Edit::press(input);
}

void Edit::doubleClick(const Input&) {
  const std::size_t start = buffer_.wordBefore(buffer_.after(buffer_.caret()));
  buffer_.select(start, text().find_first_of(u" \t\n", start));
}

const char* Edit::cursorAt(Point point) const {
  return textArea().contains(point) ? "text" : "default";
}

// Where the text lies

int Edit::lineHeight() const { return static_cast<int>(std::ceil(theme().font.lineSpacing())); }

Size Edit::naturalSize() const {
  const int digit = measureText(u"0", theme().font).width;
  return {options_.characters * digit + theme().scaled(12),
          theme().fieldHeight() + (options_.lines - 1) * lineHeight()};
}

Rect Edit::textArea() const {
  const int line = options_.lines == 1 ? bounds().height : theme().fieldHeight();
  return inset(area(), theme().scaled(6), std::max(line - lineHeight(), 0) / 2);
}

int Edit::widthOf(std::size_t from, std::size_t to) const {
  return measureText(TextView(text()).substr(from, to - from), theme().font).width;
}

Point Edit::offsetOf(std::size_t place) const {
  const auto line = std::count(text().begin(), text().begin() + place, u'\n');
  return {widthOf(buffer_.lineStart(place), place), static_cast<int>(line) * lineHeight()};
}

std::size_t Edit::placeAt(Point offset) const {
  std::size_t start = 0;
  for (int line = offset.y / lineHeight(); line > 0 && buffer_.lineEnd(start) < text().size();
       --line) {
    start = buffer_.lineEnd(start) + 1;
  }
  std::size_t low = start, high = buffer_.lineEnd(start);
  while (low < high) {
    const std::size_t middle = low + (high - low) / 2;
    const bool isBehind = widthOf(start, middle) + widthOf(start, middle + 1) < 2 * offset.x;
    isBehind ? low = middle + 1 : high = middle;
  }
  return low;
}

Point Edit::textCorner() const {
  const Rect room = textArea();
  const int rest =
      options_.align == Align::near ? 0 : std::max(room.width - 1 - widthOf(0, text().size()), 0);
  return {room.x - scrolled_.x + (options_.align == Align::center ? rest / 2 : rest),
          room.y - scrolled_.y};
}

Rect Edit::caretArea() const {
  const Point corner = textCorner(), caret = offsetOf(buffer_.caret());
  return {corner.x + caret.x, corner.y + caret.y, 1, lineHeight()};
}

Rect Edit::caretOnDesktop() const {
  const Rect bounds = boundsOnDesktop(), caret = caretArea();
  return {bounds.x + caret.x, bounds.y + caret.y, caret.width, caret.height};
}

// Without the focus it shows the start of its text.
void Edit::scrollToCaret() {
  const Point caret = hasFocus() ? offsetOf(buffer_.caret()) : Point();
  const Rect room = textArea();
  const int widest = widthOf(0, text().size());
  scrolled_.x = std::max(
      {std::min({scrolled_.x, caret.x, widest + 1 - room.width}), caret.x + 1 - room.width, 0});
  scrolled_.y = std::max({std::min(scrolled_.y, caret.y), caret.y + lineHeight() - room.height, 0});
}

void Edit::paint(Graphics& graphics) {
  theme().drawField(graphics, area(), isEnabled() && !options_.readOnly, hasFocus());
  if (refused_) theme().drawBox(graphics, area(), 0, Theme::kRefusal);
  const platform::SavedState saved(graphics);
  graphics.clipTo(toRectF(textArea()));
  scrollToCaret();
  const Point corner = textCorner();
  int y = corner.y;
  for (std::size_t start = 0; start <= text().size() && y < bounds().height; y += lineHeight()) {
    const std::size_t end = buffer_.lineEnd(start);
    if (hasFocus() && buffer_.hasSelection()) {
      const int from = widthOf(start, std::clamp(buffer_.selectionStart(), start, end));
      const int to = widthOf(start, std::clamp(buffer_.selectionEnd(), start, end));
      fill(graphics, {corner.x + from, y, to - from, lineHeight()}, Theme::kSelection);
    }
    graphics.drawText(TextView(text()).substr(start, end - start), theme().font, textStyle().color,
                      platform::PointF{double(corner.x), double(y)});
    start = end + 1;
  }
  if (!hasFocus() || buffer_.hasSelection() || options_.readOnly) return;
  fill(graphics, caretArea(), Theme::kInk);
}

Layout edit(TypedValue value, EditOptions options) {
  return std::make_shared<Edit>(std::move(value), options);
}

}  // namespace controls
