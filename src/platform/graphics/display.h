#pragma once

#include "platform/graphics/geometry.h"

namespace platform {

// The screen that pictures are made for. A server has none, so it is fixed data; the size of its
// pixels decides the scale of every served picture.
struct Display {
  Size pixels{1920, 1080};
  Size millimetres{508, 286};
  int dpi = 96;
  int bitsPerPixel = 32;
};
inline constexpr Display display;

}  // namespace platform
