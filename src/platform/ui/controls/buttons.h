#pragma once

#include "platform/ui/controls/layout.h"

namespace controls {

// Acts when the mouse is let go over it, at Space, and at its mnemonic.
class Clickable : public Control {
 public:
  bool takesFocus() const override { return true; }
  void activate() override;

 protected:
  virtual void click() = 0;
  bool looksPressed() const { return isPressed_ && isHovered(); }

  void press(const Input&) override { isPressed_ = true; }
  void release(const Input& input) override;
  void cancelPress() override { isPressed_ = false; }
  bool keyDown(const Input& input) override;

 private:
  bool isPressed_ = false;
};

class Button : public Clickable {
 public:
  enum class Role {
    usual,
    primary,  // has the accent colour
    cancel,   // leaves what was typed unstored, and the focus where it is
  };
  Role role = Role::usual;
  std::function<void()> action;

  Size naturalSize() const override;
  void activate() override;

 protected:
  void click() override;
  void paint(Graphics& graphics) override;
  bool keyDown(const Input& input) override;
  bool takesFocusByClick() const override { return role != Role::cancel; }
};

Layout button(TextView caption, std::function<void()> action);
Layout check(TextView caption, Value<bool> isOn);

// One below the other. With −1 none is chosen. Tab stops at one of them, and the arrows choose.
Layout radios(Value<int> chosen, const std::vector<Text>& captions);
template <class T>
Layout radios(Value<T> value, const std::vector<Choice<T>>& choices) {
  std::vector<Text> captions;
  for (const Choice<T>& choice : choices) captions.push_back(choice.text);
  return radios(indexAmong(std::move(value), choices), captions);
}

// The square of a check box, for lists and grids too.
void drawCheckMark(Graphics& graphics, const Theme& theme, const Rect& box, bool isOn,
                   bool enabled);
Text sayCheckMark(const Desktop& desktop, bool isOn);  // to who can't see it

}  // namespace controls
