/*
 * Shows a scrolling column of entries and turns keys, typed letters, clicks and the wheel into a
 * selection. Entries supplies count, text and painting on demand, and TypedStart turns letters
 * into an index. Keys, letters and the pointer all end in select(), which stores the index in
 * selected_ and then reports the change, while choose() hands an index to onChoose. An index of −1
 * means no entry, and both ignore it. arrange() sets the range of bar_, on whose position
 * rectOf(), indexAt() and paint() rely.
 */
#include "platform/ui/controls/list_box.h"

#include <algorithm>
#include <utility>

namespace controls {

// Entries

Entries Entries::of(std::vector<Text> texts) {
  // Both functions hold the same vector, so copies of the Entries share the texts and keep them
  // alive.
  const auto all = std::make_shared<const std::vector<Text>>(std::move(texts));
  return {[all] { return static_cast<int>(all->size()); },
          [all](int index) { return all->at(index); }};
}

int Entries::naturalWidth(const Theme& theme) const {
  constexpr int kMeasured = 200;
  int widest = theme.scaled(paintedWidth);
  // With a paintedWidth the loop is empty, and no text is asked for.
  for (int index = 0, end = paintedWidth ? 0 : std::min(count(), kMeasured); index < end; ++index) {
    widest = std::max(widest, measureText(text(index), theme.font).width);
  }
  return std::min(widest, theme.scaled(360));
}

void Entries::draw(Graphics& graphics, int index, const Rect& area, const TextStyle& style) const {
  if (index < 0 || index >= count()) return;
  paint ? paint(graphics, index, area, style) : drawText(graphics, text(index), area, style);
}

std::optional<int> Entries::afterKey(Key key, int from, int page) const {
  const int last = count() - 1;
  const std::pair<Key, int> targets[] = {
      {Key::up, from - 1},          {Key::down, from + 1}, {Key::pageUp, from - page},
      {Key::pageDown, from + page}, {Key::home, 0},        {Key::end, last}};
  for (const auto& [known, target] : targets) {
    // The clamp needs last to be at least 0. From −1, down leads to 0, and up gives −2, which
    // becomes 0 too.
    if (known == key && last >= 0) return std::clamp(target, 0, last);
  }
  return {};
}

std::optional<int> TypedStart::add(TextView letter, const Entries& entries, int selected,
                                   Clock::time_point now) {
  const auto isSame = [](char16_t a, char16_t b) {
    const auto capital = [](char16_t c) { return c >= u'a' && c <= u'z' ? c - u'a' + u'A' : +c; };
    return capital(a) == capital(b);
  };
  const auto find = [&](const Text& start, int firstStep) -> std::optional<int> {
    for (int step = firstStep, all = entries.count(); step < all + firstStep; ++step) {
      // The search wraps round the end. With firstStep 1 it tries the selected entry last, and
      // from −1 it begins at 0.
      const int index = (std::max(selected, -1) + step) % all;
      const Text text = entries.text(index);
      if (std::ranges::mismatch(start, text, isSame).in1 == start.end()) return index;
    }
    return {};
  };
  if (letter.empty()) return {};
  if (now - std::exchange(last_, now) > kPause) typed_.clear();
  std::optional<int> next;
  // The word goes on only while the selection is where the last letter led, and step 0 lets that
  // entry match again. With Arial, Bahn and Book, b leads to 1 and o to 2; another b finds no
  // "bob", begins a new word and leads back to 1.
  if (!typed_.empty() && selected == found_) next = find(typed_.append(letter), 0);
  if (!next) next = find(typed_ = letter, 1);
  if (!next) typed_.clear();
  found_ = next.value_or(-1);
  return next;
}

// The list

ListBox::ListBox(Entries entries, Value<int> selected, int rows)
    : entries_(std::move(entries)), selected_(std::move(selected)), rows_(rows) {
  add(bar_);
}

Size ListBox::naturalSize() const {
  const int width = entries_.naturalWidth(theme()) + theme().scaled(14) + bar_.thickness();
  // An empty popup keeps the height of one row. The 4 added below is the frame of 2 on each side
  // that inner() takes off.
  if (isInPopup) return {width, std::clamp(entries_.count(), 1, rows_) * theme().rowHeight()};
  return {std::max(width, theme().scaled(100)) + 4, rows_ * theme().rowHeight() + 4};
}

void ListBox::arrange() {
  const Rect room = inner();
  bar_.setRange(entries_.count(), room.height / theme().rowHeight());
  bar_.setBounds(
      mirrored({room.right() - bar_.thickness(), room.y, bar_.thickness(), room.height}));
  const int selected = selected_.get();
  // Only a new selection scrolls, so a later arrange() leaves the wheel's position alone. While
  // there is no room the exchange is skipped, and the selection is brought into sight once there
  // is some.
  if (!room.empty() && std::exchange(broughtIntoSight_, selected) != selected) {
    bar_.scrollIntoSight(selected, selected + 1);
  }
}

Rect ListBox::rectOf(int index) const {
  const Rect room = inner();
  return mirrored({room.x, room.y + (index - bar_.position()) * theme().rowHeight(),
                   room.width - (bar_.isNeeded() ? bar_.thickness() : 0), theme().rowHeight()});
}

int ListBox::indexAt(Point point) const {
  // Division rounds towards zero, so a point just above the list would give a row; contains()
  // rules that out.
  const int index = bar_.position() + (point.y - inner().y) / theme().rowHeight();
  return inner().contains(point) && index < entries_.count() ? index : -1;
}

void ListBox::select(int index) {
  if (index < 0 || index == selected_.get()) return;
  selected_.set(index);
  changed();
}

void ListBox::choose(int index) {
  // The copy keeps the function alive while it runs, even if it replaces onChoose or destroys the
  // list.
  if (const std::function<void(int)> tell = onChoose; tell && index >= 0) tell(index);
}

bool ListBox::keyDown(const Input& input) {
  if (input.key == Key::enter && onChoose && selected_.get() >= 0) {
    choose(selected_.get());
    return true;
  }
  const std::optional<int> next = entries_.afterKey(input.key, selected_.get(), bar_.page());
  // At either end the key still counts as handled, though select() then changes nothing.
  if (!next || input.held.alt) return false;
  select(*next);
  return true;
}

bool ListBox::type(TextView text) {
  select(typed_.add(text, entries_, selected_.get()).value_or(-1));
  return true;
}

void ListBox::doubleClick(const Input& input) {
  // Selecting first lets onChoose find selected_ up to date. In a popup release() does the
  // choosing.
  press(input);
  if (!isInPopup) choose(indexAt(input.at));
}

void ListBox::move(const Input& input) {
  if (isInPopup) select(indexAt(input.at));
}

void ListBox::release(const Input& input) {
  if (isInPopup) choose(indexAt(input.at));
}

bool ListBox::wheel(const Input& input) {
  bar_.setPosition(bar_.position() + 3LL * input.notches);
  return true;
}

void ListBox::paint(Graphics& graphics) {
  if (!isInPopup) theme().drawField(graphics, area(), isEnabled(), hasFocus());
  const platform::SavedState saved(graphics);
  graphics.clipTo(toRectF(inner()));
  // One entry more than a page is drawn, for a row that fits only in part; the clip cuts it off.
  const int selected = selected_.get(),
            end = std::min(entries_.count(), bar_.position() + bar_.page() + 1);
  for (int index = bar_.position(); index < end; ++index) {
    if (index == selected)
      fill(graphics, rectOf(index), isEnabled() ? Theme::kSelection : Theme::kLines);
    entries_.draw(graphics, index, inset(rectOf(index), theme().scaled(6), 0), textStyle());
  }
}

Layout list(Entries entries, Value<int> selected, int rows, std::function<void(int)> onChoose) {
  const auto made = std::make_shared<ListBox>(std::move(entries), std::move(selected), rows);
  made->onChoose = std::move(onChoose);
  return made;
}

}  // namespace controls
