#pragma once

#include "platform/ui/controls/edit.h"
#include "platform/ui/controls/list_box.h"
#include "platform/ui/controls/popup.h"

namespace controls {

// The list that drops down from a combo box or from a cell.
class DropDownList {
 public:
  explicit DropDownList(Entries entries);

  std::function<void(int index)> onChoose;  // after it has closed
  std::function<void()> onCancel;           // by Escape, or a press beside it

  bool isOpen() const { return popup_.isOpen(); }
  void open(Control& owner, const Rect& anchor, int selected);
  void close() { popup_.close(); }

  // The owner hands its keys over while it is open. Tab chooses, and is not used up.
  bool keyDown(const Input& input);
  bool type(TextView text) { return list_.type(text); }

 private:
  void choose(int index);

  int selected_ = -1;
  ListBox list_;
  Popup popup_{list_};
};

// F4, and Alt with Down or Up.
bool opensDropDown(const Input& input);
// The arrow of a field that has something to drop down, within that box.
void drawDropArrow(Graphics& graphics, const Theme& theme, const Rect& box, bool enabled,
                   bool up = false);
inline int dropArrowWidth(const Theme& theme) { return theme.scaled(22); }

// One of its entries, or with −1 none.
class ComboBox : public Control {
 public:
  ComboBox(Entries entries, Value<int> selected);

  Size naturalSize() const override;
  bool takesFocus() const override { return true; }

 protected:
  void paint(Graphics& graphics) override;
  void press(const Input&) override { list_.open(*this, area(), selected_.get()); }
  bool keyDown(const Input& input) override;
  bool type(TextView text) override;
  void focusChanged(bool) override { list_.close(); }
  Text shownValue() const override { return entries_.textOf(selected_.get()); }

 private:
  void select(int index);

  Entries entries_;
  Value<int> selected_;
  TypedStart typed_;
  DropDownList list_;
};

Layout combo(Entries entries, Value<int> selected);
template <class T>
Layout combo(Value<T> value, const std::vector<Choice<T>>& choices) {
  return combo(Entries::of(choices), indexAmong(std::move(value), choices));
}
// A field to type in, with texts to choose from.
Layout editableCombo(TypedValue value, Entries entries, EditOptions options = {});

}  // namespace controls
