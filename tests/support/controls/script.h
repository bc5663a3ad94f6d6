#pragma once

#include <deque>

#include "platform/ui/controls/desktop.h"

namespace support {

// A user who does what the test says, with real mouse and key input. It is the desktop's source and
// clock as long as it lives. A step that is left over fails the test, and so does a dialog that is
// left open.
//
//   Script user(desktop);
//   user.type(u"Top margin:", u"2.5").click(u"OK");
//   EXPECT_TRUE(dialog.run());
//
// Controls are found in the topmost window that has one with that caption or tool tip.
class Script {
 public:
  using Inputs = std::vector<controls::Input>;

  explicit Script(controls::Desktop& desktop);
  ~Script();

  Script& click(controls::TextView name);
  // At a point of the desktop, which is asked for when the step's turn has come.
  Script& clickAt(std::function<controls::Point()> point, controls::Modifiers held = {});
  Script& doubleClickAt(std::function<controls::Point()> point);
  Script& drag(std::function<controls::Point()> from, controls::Point by);
  // Scrolls to a cell of the first grid of the topmost dialog, or of a later one, and clicks it.
  // This is in support/ui/grids.cpp.
  Script& cell(int column, int row, int grid = 0);
  Script& hover(controls::TextView name);

  Script& type(controls::TextView name, controls::TextView text);  // in the place of the field's
  Script& type(controls::TextView text);                           // where the focus is
  Script& key(controls::Key key, controls::Modifiers held = {});
  Script& wait(std::chrono::milliseconds time);

  // Its text must contain this. Then that button is pressed.
  Script& expectMessage(controls::TextView part, controls::TextView button = u"OK");
  Script& look(std::function<void()> check);
  Script& step(std::function<Inputs()> inputs);
  Script& leave();  // the source ends, whatever is open

  // Runs the steps on windows that are open without a modal loop.
  void play();
  controls::Control& find(controls::TextView name) const;  // throws without one

 private:
  std::optional<controls::Input> next();

  controls::Desktop& desktop_;
  controls::Desktop::Clock::time_point now_;
  std::deque<std::function<Inputs()>> steps_;
  std::deque<controls::Input> inputs_;
  bool leaves_ = false;
};

controls::Point middleOf(const controls::Control& control);  // on the desktop

}  // namespace support
