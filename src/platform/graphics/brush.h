#pragma once

#include <array>
#include <cstdint>
#include <initializer_list>
#include <span>
#include <variant>

#include "platform/graphics/color.h"
#include "platform/graphics/geometry.h"

namespace platform {

// A pattern of 8 x 8 pixels that is repeated from the hatch origin of the Graphics on, so that
// neighbouring and scrolled shapes fit together.
struct Hatch {
  int style = 0;  // 0 to hatchStyles - 1; other styles draw nothing
  Argb foreground = 0xFF000000;
  Argb background = 0xFFFFFFFF;

  bool operator==(const Hatch&) const = default;
};

constexpr int hatchStyles = 53;

// Eight rows of eight pixels: the highest byte is the top row, the highest bit of each the left
// pixel; 1 is the foreground. `style` must be valid.
std::uint64_t hatchRows(int style);

// Colours that change from the top of `rect` to its bottom, or from left to right. Row y has the
// colour at (y - rect.y) / rect.height; outside of the rectangle the gradient goes on as its mirror
// image.
class Gradient {
 public:
  enum class Direction { horizontal, vertical };
  struct Stop {
    double position = 0;  // 0 to 1, ascending
    Argb color = 0;
    bool operator==(const Stop&) const = default;
  };

  // Two to four stops, the first at 0 and the last at 1.
  Gradient(const RectF& rect, Direction direction, std::span<const Stop> stops);
  Gradient(const RectF& rect, Direction direction, std::initializer_list<Stop> stops)
      : Gradient(rect, direction, std::span(stops.begin(), stops.size())) {}

  const RectF& rect() const { return rect_; }
  Direction direction() const { return direction_; }
  std::span<const Stop> stops() const { return {stops_.data(), count_}; }

  bool operator==(const Gradient&) const = default;

 private:
  RectF rect_;
  Direction direction_;
  std::array<Stop, 4> stops_;
  std::size_t count_ = 0;
};

// What fills an area: one colour, a hatch or a gradient. A plain value; making one costs nothing.
using Brush = std::variant<Argb, Hatch, Gradient>;

// For files without patterns: from afar an area looks the same in this colour, and lets as much
// shine through. 0 when the brush draws nothing.
Argb meanColor(const Brush& brush);

}  // namespace platform
