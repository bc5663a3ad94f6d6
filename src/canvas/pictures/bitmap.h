#pragma once

#include <cstdint>
#include <vector>

namespace canvas {

// A decoded picture for painters that write pixels into files: rows from the top, three bytes (red,
// green, blue) for each pixel, no gaps.
class KlBitmap {
 public:
  KlBitmap() = default;
  KlBitmap(std::int32_t width, std::int32_t height)
      : width_(width),
        height_(height),
        pixels_(3 * static_cast<std::size_t>(width) * static_cast<std::size_t>(height)) {}

  std::int32_t width() const { return width_; }
  std::int32_t height() const { return height_; }
  std::uint8_t* row(std::int32_t y) { return pixels_.data() + offset(y); }
  const std::uint8_t* row(std::int32_t y) const { return pixels_.data() + offset(y); }

 private:
  std::size_t offset(std::int32_t y) const {
    return 3 * static_cast<std::size_t>(width_) * static_cast<std::size_t>(y);
  }

  std::int32_t width_ = 0;
  std::int32_t height_ = 0;
  std::vector<std::uint8_t> pixels_;
};

}  // namespace canvas
