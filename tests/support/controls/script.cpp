/*
 * Plays a queue of steps as the desktop's input. A step is a function that makes inputs; it runs
 * when the inputs of the steps before it are used up, so it can look for controls that those have
 * brought up. The desktop draws the inputs through its source, or play() dispatches them without a
 * modal loop. Time stands still except in wait().
 */
#include "support/controls/script.h"

#include <gtest/gtest.h>

#include "platform/ui/controls/label.h"
#include "platform/utf8.h"

namespace support {

using namespace controls;
using Kind = Input::Kind;

Point middleOf(const Control& control) {
  const Rect bounds = control.boundsOnDesktop();
  return {bounds.x + bounds.width / 2, bounds.y + bounds.height / 2};
}

Script::Script(Desktop& desktop) : desktop_(desktop) {
  // Both functions hold this object, so the destructor has to take them back from the desktop.
  desktop_.now = [this] { return now_; };
  desktop_.source = [this](auto until) {
    // When the awaited time has come, the desktop gets an empty input and no step is used up.
    if (until && *until <= now_) return std::optional(Input());
    const std::optional<Input> input = next();
    if (!input && !leaves_) {
      ADD_FAILURE() << "left open: " << platform::toUtf8(desktop_.windows().back()->caption);
    }
    return input;
  };
}

Script::~Script() {
  EXPECT_EQ(steps_.size(), 0u) << "steps are left over";
  desktop_.now = Desktop::Clock::now;
  desktop_.source = nullptr;
}

std::optional<Input> Script::next() {
  // A loop, because a step such as look() yields no input and the next one must then run at once.
  while (inputs_.empty() && !steps_.empty()) {
    const std::function<Inputs()> step = std::move(steps_.front());
    steps_.pop_front();
    for (Input& input : step()) inputs_.push_back(std::move(input));
  }
  if (inputs_.empty()) return {};
  const Input input = inputs_.front();
  inputs_.pop_front();
  return input;
}

void Script::play() {
  while (const std::optional<Input> input = next()) desktop_.dispatch(*input);
}

Control& Script::find(TextView name) const {
  for (auto window = desktop_.windows().rbegin(); window != desktop_.windows().rend(); ++window) {
    // The first match that takes the focus by click is kept; without such a one, the last match in
    // the window wins.
    Control* found = nullptr;
    for (Control* const one : (*window)->descendants()) {
      const bool isNamed = plainCaption(one->caption) == name || one->toolTip == name;
      // A field has the caption of its label, and wins.
      if (isNamed && one->isShown() && (!found || !found->takesFocusByClick())) found = one;
    }
    if (found) return *found;
  }
  throw std::runtime_error("no control is called " + platform::toUtf8(name));
}

Script& Script::step(std::function<Inputs()> inputs) {
  steps_.push_back(std::move(inputs));
  return *this;
}

Script& Script::look(std::function<void()> check) {
  return step([=] { return check(), Inputs(); });
}

// The flag is set when the step's turn comes. Steps behind it still run; it merely keeps the end
// of the input from failing the test.
Script& Script::leave() {
  return look([this] { leaves_ = true; });
}

Script& Script::clickAt(std::function<Point()> point, Modifiers held) {
  return step([=] {
    const Point at = point();
    return Inputs{{Kind::move, at, held}, {Kind::press, at, held}, {Kind::release, at, held}};
  });
}

Script& Script::doubleClickAt(std::function<Point()> point) {
  return step([=] {
    const Point at = point();
    return Inputs{{Kind::move, at},
                  {Kind::press, at},
                  {Kind::release, at},
                  {Kind::doubleClick, at},
                  {Kind::release, at}};
  });
}

Script& Script::drag(std::function<Point()> from, Point by) {
  return step([=] {
    const Point start = from(), end{start.x + by.x, start.y + by.y};
    return Inputs{
        {Kind::move, start}, {Kind::press, start}, {Kind::move, end}, {Kind::release, end}};
  });
}

// The name is copied, since the caller's text may be gone when the step runs.
Script& Script::click(TextView name) {
  return clickAt([this, name = Text(name)] { return middleOf(find(name)); });
}

Script& Script::hover(TextView name) {
  return step([this, name = Text(name)] { return Inputs{{Kind::move, middleOf(find(name))}}; });
}

Script& Script::key(Key key, Modifiers held) {
  return step([=] { return Inputs{{Kind::keyDown, {}, held, key}, {Kind::keyUp, {}, held, key}}; });
}

Script& Script::type(TextView text) {
  return step([text = Text(text)] { return Inputs{{.kind = Kind::text, .text = text}}; });
}

// Ctrl+A selects the old text for the new one to replace. An empty text has nothing to replace it
// with, so a key removes the selection.
Script& Script::type(TextView name, TextView text) {
  click(name).key(keyOf('A'), {.control = true});
  return text.empty() ? key(Key::remove) : type(text);
}

// The empty input gives the desktop a turn in which it sees the new time.
Script& Script::wait(std::chrono::milliseconds time) {
  return step([=, this] { return now_ += time, Inputs{Input()}; });
}

// The texts of the labels are joined without blanks before the search. The check is queued ahead
// of the click, while the message is still open.
Script& Script::expectMessage(TextView part, TextView button) {
  look([this, part = Text(part)] {
    Text shown;
    for (Control* const one : desktop_.windows().back()->descendants()) {
      if (const auto* const label = dynamic_cast<Label*>(one)) shown += label->shownText();
    }
    EXPECT_NE(shown.find(part), Text::npos) << "the message is: " << platform::toUtf8(shown);
  });
  return click(button);
}

}  // namespace support
