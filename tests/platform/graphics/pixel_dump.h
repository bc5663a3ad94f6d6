#pragma once

#include <algorithm>
#include <string>

#include "platform/graphics/bitmap.h"

namespace platform {

constexpr Argb black = 0xFF000000, red = 0xFFFF0000, green = 0xFF00FF00, white = 0xFFFFFFFF;

// A line of text for each row, a character for each pixel: "." transparent, "#" black, the initial
// of red, green, blue and white, and "?" for anything else.
inline std::string dump(const Bitmap& bitmap, const Rect& part) {
  std::string text;
  for (int y = part.y; y < part.bottom(); ++y) {
    for (int x = part.x; x < part.right(); ++x) {
      switch (bitmap.pixel(x, y)) {
        case 0:
          text += '.';
          break;
        case 0xFF000000:
          text += '#';
          break;
        case 0xFFFF0000:
          text += 'r';
          break;
        case 0xFF00FF00:
          text += 'g';
          break;
        case 0xFF0000FF:
          text += 'b';
          break;
        case 0xFFFFFFFF:
          text += 'w';
          break;
        default:
          text += '?';
      }
    }
    text += '\n';
  }
  return text;
}

inline std::string dump(const Bitmap& bitmap) { return dump(bitmap, bitmap.bounds()); }

// Around all pixels of the colour.
inline Rect boxOf(const Bitmap& bitmap, Argb color) {
  int left = bitmap.width(), top = bitmap.height(), right = 0, bottom = 0;
  for (int y = 0; y < bitmap.height(); ++y) {
    for (int x = 0; x < bitmap.width(); ++x) {
      if (bitmap.pixel(x, y) != color) continue;
      left = std::min(left, x);
      top = std::min(top, y);
      right = std::max(right, x + 1);
      bottom = std::max(bottom, y + 1);
    }
  }
  return right == 0 ? Rect{} : Rect{left, top, right - left, bottom - top};
}

}  // namespace platform
