#pragma once

#include "platform/ui/controls/edit.h"

namespace controls {

// An edit with two arrows. They, Up, Down and the wheel store what was typed, and then take steps.
class SpinEdit : public Edit {
 public:
  // `step` changes the value, upwards for a positive count. It answers false at the limits.
  SpinEdit(TypedValue value, std::function<bool(int count)> step,
           EditOptions options = {.characters = 9});

  Size naturalSize() const override;
  bool keyDown(const Input& input) override;
  Rect arrow(bool up) const;

 protected:
  int buttonWidth() const override { return arrowWidth() + 2; }
  void paint(Graphics& graphics) override;
  void press(const Input& input) override;
  void doubleClick(const Input& input) override;
  bool wheel(const Input& input) override;

 private:
  int arrowWidth() const { return theme().scaled(18); }
  void spin(int count);

  std::function<bool(int)> step_;
};

// For a whole number in a range without negative ones.
Layout integerSpin(const Desktop& home, Value<int> number, int least, int most);

}  // namespace controls
