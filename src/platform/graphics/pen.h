#pragma once

#include <array>
#include <initializer_list>
#include <span>

#include "platform/graphics/color.h"

namespace platform {

// Lengths of dash, gap, dash, ..., in pen widths.
class Dashes {
 public:
  constexpr Dashes() = default;
  constexpr Dashes(std::initializer_list<int> lengths) {
    for (int length : lengths) lengths_[count_++] = static_cast<unsigned char>(length);
  }

  bool empty() const { return count_ == 0; }
  std::span<const unsigned char> lengths() const { return {lengths_.data(), count_}; }
  bool operator==(const Dashes&) const = default;

 private:
  std::array<unsigned char, 10> lengths_{};
  std::size_t count_ = 0;
};

enum class Cap : unsigned char { flat, square, round };

// A plain value; making one costs nothing.
//
// The line lies half on each side of its coordinates; of an even width, the larger half lies
// towards smaller coordinates: width 2 at column x covers x - 1 and x. A line of one pixel or less
// covers one pixel, and both of its end pixels, whatever the caps. The dashes start anew with every
// figure; the caps stand at the ends of the figure, not of each dash.
struct Pen {
  Argb color = 0xFF000000;
  double width = 1;
  Cap startCap = Cap::flat;
  Cap endCap = Cap::flat;
  Dashes dashes = {};
  double dashOffset = 0;  // in pen widths: how far into the dashes the line starts

  bool operator==(const Pen&) const = default;
};

}  // namespace platform
