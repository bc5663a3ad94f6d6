#pragma once

#include "platform/ui/controls/control.h"

namespace controls {

// The open list, calendar or palette of a control. The focus stays with that owner, which passes
// its keys on. A press beside it closes it, and so does a dialog that opens.
class Popup final : public TopWindow {
 public:
  explicit Popup(Control& content) : content_(content) { add(content); }

  std::function<void()> onDismiss;  // it was closed by something other than `close`

  // Below a rectangle of the owner, or above it where there is more room; at least as wide.
  void open(Control& owner, const Rect& anchor);
  void close();

  bool takesKeys() const override { return false; }
  bool pressedBeside(Point onDesktop) override;
  void interrupt() override;

 private:
  void arrange() override { content_.setBounds(inset(area(), 1, 1)); }
  void paint(Graphics& graphics) override { theme().drawBox(graphics, area(), Theme::kGround, 0); }
  void paintOver(Graphics& graphics) override {
    theme().drawBox(graphics, area(), 0, Theme::kFieldLines);
  }

  Control& content_;
  Rect anchor_;  // on the desktop
};

}  // namespace controls
