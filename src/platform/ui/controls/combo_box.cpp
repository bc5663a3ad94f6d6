/*
 * Provides two fields with a list that drops down: ComboBox chooses an entry by its index, and
 * EditableCombo is an Edit that can also take its text from an entry. Both own a DropDownList,
 * which shows the entries in a popup and reports a choice through onChoose. The field forwards
 * keys and typed text to the list while that is open, and handles them itself otherwise. Moving
 * through the open list changes just the list's own selected_; the field's value follows when a
 * choice is made.
 */
#include "platform/ui/controls/combo_box.h"

#include <array>

namespace controls {
namespace {

constexpr int kDroppedRows = 12;

class EditableCombo final : public Edit {
 public:
  EditableCombo(TypedValue value, Entries entries, EditOptions options)
      : Edit(std::move(value), options), entries_(entries), list_(entries) {
    list_.onChoose = [this](int index) {
      // With everything selected, the typed entry replaces the whole text. Edit::type() is named
      // outright, because type() of this class may pass the text to the list instead. store() then
      // takes the value over at once, without waiting for the focus to leave.
      buffer().selectAll();
      Edit::type(entries_.text(index));
      store();
    };
  }

  Size naturalSize() const override {
    const Size field = Edit::naturalSize();
    return {field.width + dropArrowWidth(theme()), field.height};
  }

 private:
  int buttonWidth() const override { return dropArrowWidth(theme()); }

  void open() {
    // Looks for the entry that equals the current text, from the last one down, so of equal
    // entries the last is selected. A text that is in no entry ends at -1, and the list opens with
    // that.
    int index = entries_.count() - 1;
    while (index >= 0 && entries_.text(index) != text()) --index;
    list_.open(*this, area(), index);
  }

  void paint(Graphics& graphics) override {
    Edit::paint(graphics);
    drawDropArrow(graphics, theme(), buttonArea(), isEnabled());
  }
  void press(const Input& input) override {
    buttonArea().contains(input.at) ? open() : Edit::press(input);
  }
  bool keyDown(const Input& input) override {
    if (list_.isOpen()) return list_.keyDown(input);
    return opensDropDown(input) ? open(), true : Edit::keyDown(input);
  }
  bool type(TextView typed) override {
    return list_.isOpen() ? list_.type(typed) : Edit::type(typed);
  }
  void focusChanged(bool has) override {
    // The popup goes first, so that it is closed by the time Edit reacts to the change of focus.
    list_.close();
    Edit::focusChanged(has);
  }

  Entries entries_;
  DropDownList list_;
};

}  // namespace

bool opensDropDown(const Input& input) {
  return input.key == Key::f4 ||
         (input.held.alt && (input.key == Key::down || input.key == Key::up));
}

void drawDropArrow(Graphics& graphics, const Theme& theme, const Rect& box, bool enabled, bool up) {
  const platform::SavedState saved(graphics);
  graphics.setSmoothing(true);
  graphics.translate(box.x + box.width / 2.0 - 0.5, box.y + box.height / 2.0 - 0.5);
  // The sign of `down` turns the arrow over: with `across` at 4 the tip is at (0, 2) below ends at
  // -2, and for `up` at (0, -2) above ends at 2.
  const double across = theme.scaled(4), down = up ? -across / 2 : across / 2;
  graphics.drawLines(
      {enabled ? Theme::kSoftInk : Theme::kDisabledInk, 1.5},
      std::array<platform::PointF, 3>{{{-across, -down}, {0, down}, {across, -down}}});
}

// The list works on selected_ through a Value, so the entry that the keys have reached can be read
// there when Enter or Tab takes it.
DropDownList::DropDownList(Entries entries)
    : list_(std::move(entries), value(selected_), kDroppedRows) {
  list_.isInPopup = true;
  list_.onChoose = [this](int index) { choose(index); };
  popup_.onDismiss = [this] {
    if (const std::function<void()> tell = onCancel) tell();
  };
}

void DropDownList::open(Control& owner, const Rect& anchor, int selected) {
  // Set before the popup opens, so that the list starts at the field's entry and not at that of
  // the last time.
  selected_ = selected;
  popup_.open(owner, anchor);
}

void DropDownList::choose(int index) {
  // Without a selected entry, Enter or Tab has nothing to report and ends the list as Escape does.
  if (index < 0) return popup_.interrupt();
  // The popup is closed before the owner hears of the choice, so what onChoose does meets no open
  // list.
  close();
  if (const std::function<void(int)> tell = onChoose) tell(index);
}

bool DropDownList::keyDown(const Input& input) {
  if (input.key == Key::escape) {
    popup_.interrupt();
  } else if (input.key == Key::enter || input.key == Key::tab || opensDropDown(input)) {
    choose(selected_);
  } else {
    list_.keyDown(input);
  }
  // Tab takes the entry but counts as unhandled, so that it can still move the focus. The other
  // keys stop here, even those that the list has no use for.
  return input.key != Key::tab;
}

ComboBox::ComboBox(Entries entries, Value<int> selected)
    : entries_(entries), selected_(std::move(selected)), list_(entries) {
  list_.onChoose = [this](int index) { select(index); };
}

Size ComboBox::naturalSize() const {
  return {std::max(entries_.naturalWidth(theme()), theme().scaled(48)) + theme().scaled(8) +
              dropArrowWidth(theme()),
          theme().fieldHeight()};
}

void ComboBox::select(int index) {
  // Filters for all callers: no match (-1), an index beyond the entries, and the entry that is
  // selected already change nothing and tell nobody.
  if (index < 0 || index >= entries_.count() || index == selected_.get()) return;
  selected_.set(index);
  changed();
}

bool ComboBox::keyDown(const Input& input) {
  if (list_.isOpen()) return list_.keyDown(input);
  // The keys open the list by the same way as a mouse press.
  if (opensDropDown(input)) return press(input), true;
  const std::optional<int> next = entries_.afterKey(input.key, selected_.get(), kDroppedRows);
  if (next) select(*next);
  // A key that moves through the entries counts as handled even at an end, where select() finds
  // nothing to change.
  return next.has_value();
}

bool ComboBox::type(TextView text) {
  if (list_.isOpen()) return list_.type(text);
  // Typed text without a matching entry becomes -1, which select() ignores, so the selection
  // stays.
  select(typed_.add(text, entries_, selected_.get()).value_or(-1));
  return true;
}

void ComboBox::paint(Graphics& graphics) {
  theme().drawField(graphics, area(), isEnabled(), hasFocus());
  // `arrow` is where the drop button starts: in a field 100 wide with a button of 16 it is 84, and
  // the entry gets the 78 from 6 up to there.
  const int left = theme().scaled(6), arrow = bounds().width - dropArrowWidth(theme());
  const int height = theme().rowHeight();
  entries_.draw(graphics, selected_.get(),
                mirrored({left, (bounds().height - height) / 2, arrow - left, height}),
                textStyle());
  drawDropArrow(graphics, theme(), mirrored({arrow, 0, dropArrowWidth(theme()), bounds().height}),
                isEnabled());
}

Layout combo(Entries entries, Value<int> selected) {
  return std::make_shared<ComboBox>(std::move(entries), std::move(selected));
}

Layout editableCombo(TypedValue value, Entries entries, EditOptions options) {
  return std::make_shared<EditableCombo>(std::move(value), std::move(entries), options);
}

}  // namespace controls
