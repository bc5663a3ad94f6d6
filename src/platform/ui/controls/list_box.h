#pragma once

#include <chrono>

#include "platform/ui/controls/layout.h"
#include "platform/ui/controls/scroll_bar.h"

namespace controls {

// What a list offers. It is asked for each picture, for the visible entries only.
struct Entries {
  std::function<int()> count;
  std::function<Text(int)> text;
  // In the place of the text, such as a sample of a line; its ground is painted.
  std::function<void(Graphics&, int index, const Rect& area, const TextStyle&)> paint = {};
  int paintedWidth = 0;  // that this needs at the usual font

  static Entries of(std::vector<Text> texts);
  template <class T>
  static Entries of(const std::vector<Choice<T>>& choices) {
    std::vector<Text> texts;
    for (const Choice<T>& choice : choices) texts.push_back(choice.text);
    return of(std::move(texts));
  }

  int naturalWidth(const Theme& theme) const;  // judged by the first few hundred
  void draw(Graphics& graphics, int index, const Rect& area, const TextStyle& style) const;
  Text textOf(int selected) const {
    return selected >= 0 && selected < count() ? text(selected) : Text();
  }
  // The entry to which a key leads from this one; nothing for another key, or without entries.
  std::optional<int> afterKey(Key key, int from, int page) const;
};

// Finds an entry by the start of its text, in either case.
class TypedStart {
 public:
  using Clock = std::chrono::steady_clock;
  // After a longer pause a letter begins a new word.
  static constexpr std::chrono::seconds kPause{2};

  // Where the next letter leads from the selected entry: to one that goes on as all that was typed,
  // or else to the next one that begins with the letter.
  std::optional<int> add(TextView letter, const Entries& entries, int selected,
                         Clock::time_point now = Clock::now());

 private:
  Text typed_;
  Clock::time_point last_;
  int found_ = -1;
};

// One entry is selected, or with −1 none.
class ListBox final : public Control {
 public:
  ListBox(Entries entries, Value<int> selected, int rows = 8);

  // By a double click or Enter; in a popup by a click.
  std::function<void(int index)> onChoose;
  // Then it has no frame, is no longer than its entries, and its selection follows the pointer.
  bool isInPopup = false;

  Size naturalSize() const override;
  bool takesFocus() const override { return !isInPopup; }
  bool keyDown(const Input& input) override;
  bool type(TextView text) override;
  Rect rectOf(int index) const;

 private:
  Rect inner() const { return inset(area(), isInPopup ? 0 : 2, isInPopup ? 0 : 2); }
  int indexAt(Point point) const;
  void select(int index);
  void choose(int index);

  void arrange() override;
  void paint(Graphics& graphics) override;
  void press(const Input& input) override { select(indexAt(input.at)); }
  void doubleClick(const Input& input) override;
  void move(const Input& input) override;
  void release(const Input& input) override;
  bool wheel(const Input& input) override;
  Text shownValue() const override { return entries_.textOf(selected_.get()); }

  Entries entries_;
  Value<int> selected_;
  int rows_;
  TypedStart typed_;
  int broughtIntoSight_ = -1;
  ScrollBar bar_{ScrollBar::Direction::vertical};
};

Layout list(Entries entries, Value<int> selected, int rows = 8,
            std::function<void(int)> onChoose = {});

}  // namespace controls
