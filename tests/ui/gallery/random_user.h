#pragma once

#include <deque>
#include <random>

#include "platform/ui/controls/desktop.h"

namespace gallery {

// Clicks, drags, turns the wheel and types without a plan, mostly at the controls of the topmost
// window, and now and then looks at the picture. It is the desktop's source and clock while it
// lives, and leaves after so many inputs.
class RandomUser {
 public:
  RandomUser(controls::Desktop& desktop, int inputs, unsigned seed);
  ~RandomUser();

  int inputsLeft() const { return left_; }
  // Gives it a value that it offers. Gestures alone rarely get that far.
  void fillSomeCell();

 private:
  int below(std::size_t end) { return static_cast<int>(random_() % end); }
  controls::Point somewhere();
  controls::Modifiers someModifiers();
  std::deque<controls::Input> someGesture();
  std::optional<controls::Input> next();

  controls::Desktop& desktop_;
  int left_;
  std::mt19937 random_;
  controls::Desktop::Clock::time_point now_;
  std::deque<controls::Input> gesture_;
};

}  // namespace gallery
