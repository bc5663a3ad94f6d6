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
  Key key = input.key;
  if (key == Key::left || key == Key::right) {
    const bool turns = lineFrom(buffer_.lineStart(caret)).letters.rightToLeft();
    key = (key == Key::left) != turns ? Key::left : Key::right;
  }
  switch (key) {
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
  const Point corner = contentCorner();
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
  Rect room = inset(area(), theme().scaled(6), std::max(line - lineHeight(), 0) / 2);
  if (buttonWidth() > 0) room.width = std::max(bounds().width - buttonWidth() - room.x, 0);
  return mirrored(room);
}

Rect Edit::buttonArea() const {
  return mirrored({bounds().width - buttonWidth(), 0, buttonWidth(), bounds().height});
}

// With a column for the caret behind the text.
int Edit::contentWidth() const {
  return std::max(measureText(text(), theme().font).width + 1, textArea().width);
}

Edit::Line Edit::lineFrom(std::size_t start) const {
  const std::size_t end = buffer_.lineEnd(start);
  platform::CaretPlaces letters(TextView(text()).substr(start, end - start), theme().font,
                                isMirrored());
  const int rest = contentWidth() - 1 - static_cast<int>(std::ceil(letters.width()));
  const bool atRight = (options_.align == Align::far) != isMirrored();
  const int left = options_.align == Align::center ? rest / 2 : atRight ? rest : 0;
  return {start, end, left, std::move(letters)};
}

Point Edit::offsetOf(std::size_t place) const {
  const auto above = std::count(text().begin(), text().begin() + place, u'\n');
  const Line line = lineFrom(buffer_.lineStart(place));
  return {line.left + static_cast<int>(std::ceil(line.letters.caretAt(place - line.start))),
          static_cast<int>(above) * lineHeight()};
}

std::size_t Edit::placeAt(Point offset) const {
  std::size_t start = 0;
  for (int line = offset.y / lineHeight(); line > 0 && buffer_.lineEnd(start) < text().size();
       --line) {
    start = buffer_.lineEnd(start) + 1;
  }
  const Line line = lineFrom(start);
  return start + line.letters.placeAt(offset.x - line.left);
}

Point Edit::contentCorner() const {
  const Rect room = textArea();
  return {room.x - scrolled_.x, room.y - scrolled_.y};
}

Rect Edit::caretArea() const {
  const Point corner = contentCorner(), caret = offsetOf(buffer_.caret());
  return {corner.x + caret.x, corner.y + caret.y, 1, lineHeight()};
}

Rect Edit::caretOnDesktop() const {
  const Rect bounds = boundsOnDesktop(), caret = caretArea();
  return {bounds.x + caret.x, bounds.y + caret.y, caret.width, caret.height};
}

// Without the focus it shows the start of its text.
void Edit::scrollToCaret() {
  const Point caret = offsetOf(hasFocus() ? buffer_.caret() : 0);
  const Rect room = textArea();
  scrolled_.x = std::max(std::min({scrolled_.x, caret.x, contentWidth() - room.width}),
                         caret.x + 1 - room.width);
  scrolled_.y = std::max({std::min(scrolled_.y, caret.y), caret.y + lineHeight() - room.height, 0});
}

void Edit::paint(Graphics& graphics) {
  theme().drawField(graphics, area(), isEnabled() && !options_.readOnly, hasFocus());
  if (refused_) theme().drawBox(graphics, area(), 0, Theme::kRefusal);
  const platform::SavedState saved(graphics);
  graphics.clipTo(toRectF(textArea()));
  scrollToCaret();
  const Point corner = contentCorner();
  int y = corner.y;
  for (std::size_t next = 0; next <= text().size() && y < bounds().height; y += lineHeight()) {
    const auto [start, end, left, letters] = lineFrom(next);
    if (hasFocus() && buffer_.hasSelection()) {
      const std::size_t from = std::clamp(buffer_.selectionStart(), start, end);
      const std::size_t to = std::clamp(buffer_.selectionEnd(), start, end);
      for (const auto& span : letters.spansOf(from - start, to - start)) {
        const int x = static_cast<int>(std::ceil(span.from)),
                  behind = static_cast<int>(std::ceil(span.to));
        fill(graphics, {corner.x + left + x, y, behind - x, lineHeight()}, Theme::kSelection);
      }
    }
    graphics.drawText(TextView(text()).substr(start, end - start), theme().font, textStyle().color,
                      platform::RectF{double(corner.x + left), double(y), letters.width(), 0},
                      {.wrap = false, .trailingBlanks = true, .rightToLeft = isMirrored()});
    next = end + 1;
  }
  if (!hasFocus() || buffer_.hasSelection() || options_.readOnly) return;
  fill(graphics, caretArea(), Theme::kInk);
}

Layout edit(TypedValue value, EditOptions options) {
  return std::make_shared<Edit>(std::move(value), options);
}

}  // namespace controls
