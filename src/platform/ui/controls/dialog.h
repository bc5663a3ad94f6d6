#pragma once

#include "platform/ui/controls/buttons.h"
#include "platform/ui/controls/desktop.h"

namespace controls {

// A window with a title, a content and a row of buttons, as large as these need. It edits a working
// copy, so that Cancel has nothing to undo. Enter presses the primary button, and Escape cancels.
class Dialog : public TopWindow {
 public:
  Dialog(Desktop& desktop, TextView title);

  void openAt(Point corner) { openingCorner_ = corner; }  // and not in the middle
  // Whether the user has confirmed it. Without an input source it answers false at once. An
  // exception from one of its handlers closes it and travels on.
  bool run();
  // Opens it as long as the work takes; see Desktop::runMeanwhile.
  void runMeanwhile(const std::function<void()>& work);
  // Opens it beside the present dialog, which goes on taking input. It closes when it ends.
  void show();

  Size naturalSize() const override;
  bool storeAll() override;
  // From one of its buttons to the primary one, as nobody has chosen another; else within the
  // content.
  void passFocusOn() override;

 protected:
  // Both are asked once, when it first opens.
  virtual Layout content() = 0;
  virtual std::vector<Layout> buttons() { return {okButton(), cancelButton()}; }
  Layout okButton() { return okButton(home_.textOf(CommonText::ok)); }
  Layout okButton(TextView caption);
  // It leaves what was typed unstored; without an action of its own it cancels.
  Layout cancelButton() { return cancelButton(home_.textOf(CommonText::cancel)); }
  Layout cancelButton(TextView caption, std::function<void()> action = {});

  virtual void described() {}             // its controls are made, and not yet shown
  virtual bool commit() { return true; }  // OK; after false it stays open
  virtual void cancel() { end(false); }
  void end(bool confirmed);
  bool hasEnded() const { return confirmed_.has_value(); }

  bool isTyping();  // a field has a text that is not yet stored
  Desktop& home() const { return home_; }
  void arrange() override;
  bool keyDown(const Input& input) override;

 private:
  void describe();
  Button* primaryButton() const;  // null unless it can be pressed
  int titleHeight() const { return theme().scaled(40); }
  int footHeight() const;
  Rect closeBox() const;

  void paint(Graphics& graphics) override;
  void adjustBounds() override;
  void press(const Input& input) override;
  void move(const Input& input) override;
  void release(const Input& input) override;
  void cancelPress() override { pressedAt_.reset(); }

  Desktop& home_;
  Control* content_ = nullptr;
  Control* buttons_ = nullptr;
  std::optional<Point> pressedAt_;  // in the title
  std::optional<Point> openingCorner_;
  bool isPlaced_ = false;
  bool isModal_ = false;
  std::optional<bool> confirmed_;
};

// Message boxes. Without an input source the answer is no.
void showMessage(Desktop& desktop, TextView text, TextView title = {});
bool askYesOrNo(Desktop& desktop, TextView question, TextView title = {});

}  // namespace controls
