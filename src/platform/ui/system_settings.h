#pragma once

#include "platform/graphics/color.h"

namespace platform {

// Colours of windows and controls, by the numbers that callers use (5 is a window's background).
// Unknown numbers give black.
Argb systemColor(int number);

}  // namespace platform
