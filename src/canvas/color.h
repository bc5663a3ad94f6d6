#pragma once

#include <cstdint>

namespace canvas {

// A colour with alpha: 0xAARRGGBB. Transparent black at the start.
class KlColor {
 public:
  constexpr KlColor() = default;
  constexpr explicit KlColor(std::uint32_t argb) : argb_(argb) {}
  constexpr KlColor(int red, int green, int blue) : KlColor(255, red, green, blue) {}
  constexpr KlColor(int alpha, int red, int green, int blue)
      : argb_(byte(alpha) << 24 | byte(red) << 16 | byte(green) << 8 | byte(blue)) {}

  // Those of vocabulary::Color; none is transparent. Result::noSuchColor for others.
  static KlColor standard(int number);

  constexpr std::uint32_t getARGBValue() const { return argb_; }
  constexpr int alpha() const { return static_cast<int>(argb_ >> 24); }
  constexpr int red() const { return static_cast<int>(argb_ >> 16 & 0xFF); }
  constexpr int green() const { return static_cast<int>(argb_ >> 8 & 0xFF); }
  constexpr int blue() const { return static_cast<int>(argb_ & 0xFF); }

  // Opaque, unless the old alpha is kept.
  constexpr void setRGBValues(int red, int green, int blue, bool keepAlpha = false) {
    *this = KlColor(keepAlpha ? alpha() : 255, red, green, blue);
  }

  // Adds to red, green and blue, within 0 and 255.
  constexpr KlColor shifted(int red, int green, int blue) const {
    return KlColor(alpha(), clamp(this->red() + red), clamp(this->green() + green),
                   clamp(this->blue() + blue));
  }

  // What it looks like on paper, for devices without alpha.
  constexpr KlColor onWhite() const {
    const auto mixed = [this](int value) { return 255 - (255 - value) * alpha() / 255; };
    return KlColor(mixed(red()), mixed(green()), mixed(blue()));
  }

  bool operator==(const KlColor&) const = default;

 private:
  static constexpr std::uint32_t byte(int value) {
    return static_cast<std::uint32_t>(value) & 0xFF;
  }
  static constexpr int clamp(int value) { return value < 0 ? 0 : value > 255 ? 255 : value; }

  std::uint32_t argb_ = 0;
};

}  // namespace canvas
