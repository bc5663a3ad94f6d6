#pragma once

#include "platform/graphics/color.h"

namespace platform {

// Colours of windows and controls, by the numbers that callers use (5 is a window's background).
// Unknown numbers give black.
Argb systemColor(int number);

// Sizes of what the system draws, by the numbers that callers use (2 is the width of a vertical
// scroll bar). Unknown numbers give 0. Those of the screen are taken from Display.
int systemMetric(int number);

}  // namespace platform
