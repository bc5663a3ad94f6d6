#pragma once

#include "platform/ui/controls/value.h"
#include "ui/names.h"

// The settings of a chart count from the side where its lines begin. So from right to left, what
// they call left lies at the right, and is to be read so.
namespace ui {

Text sideAsSeen(TextView text, bool mirrored);

template <class T>
std::vector<controls::Choice<T>> sidesAsSeen(std::vector<controls::Choice<T>> choices,
                                             bool mirrored) {
  for (controls::Choice<T>& choice : choices) choice.text = sideAsSeen(choice.text, mirrored);
  return choices;
}

}  // namespace ui
