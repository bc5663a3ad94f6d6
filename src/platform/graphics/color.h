#pragma once

#include <cstdint>

namespace platform {

// A colour with straight (not premultiplied) alpha: 0xAARRGGBB.
using Argb = std::uint32_t;

constexpr int alphaOf(Argb color) { return static_cast<int>(color >> 24); }
constexpr int redOf(Argb color) { return static_cast<int>(color >> 16 & 0xFF); }
constexpr int greenOf(Argb color) { return static_cast<int>(color >> 8 & 0xFF); }
constexpr int blueOf(Argb color) { return static_cast<int>(color & 0xFF); }

// Each part from 0 to 255.
constexpr Argb argb(int alpha, int red, int green, int blue) {
  return static_cast<Argb>(alpha) << 24 | static_cast<Argb>(red) << 16 |
         static_cast<Argb>(green) << 8 | static_cast<Argb>(blue);
}

// How bright a colour looks, from 0 to 255.
constexpr int greyOf(Argb color) {
  return (30 * redOf(color) + 59 * greenOf(color) + 11 * blueOf(color)) / 100;
}

}  // namespace platform
