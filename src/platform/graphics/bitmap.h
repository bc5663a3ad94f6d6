#pragma once

#include <cstddef>
#include <cstdint>

#include "platform/graphics/color.h"
#include "platform/graphics/geometry.h"

namespace platform {

// A picture in memory. Copying copies all pixels; a moved-from bitmap has no pixels.
class Bitmap {
 public:
  enum class Format {
    argb,  // starts transparent
    rgb,   // starts black; every pixel stays opaque, and files of it have no alpha
  };

  Bitmap() = default;
  // Throws std::length_error when the size is negative or above maximumPixels.
  Bitmap(int width, int height, Format format = Format::argb);
  static Bitmap ofUnits(Size size, double pixelRatio, Format format = Format::argb);
  Bitmap(const Bitmap& other);
  Bitmap(Bitmap&& other) noexcept;
  Bitmap& operator=(Bitmap other) noexcept;
  ~Bitmap();

  static constexpr std::int64_t maximumPixels = std::int64_t{1} << 29;

  int width() const { return size_.width; }
  int height() const { return size_.height; }
  Size size() const { return size_; }
  Rect bounds() const { return {0, 0, size_.width, size_.height}; }
  bool empty() const { return size_.width == 0 || size_.height == 0; }
  Format format() const { return format_; }

  // Pixels per inch, as picture files tell them.
  double dpiX() const { return dpiX_; }
  double dpiY() const { return dpiY_; }
  void setDpi(double x, double y);
  // How many pixels, each way, make one unit for those who draw on it, or draw it somewhere.
  double pixelRatio() const { return pixelRatio_; }
  // The picture's size in its file, which may have been shrunk while it was read.
  Size fileSize() const { return fileSize_.width > 0 ? fileSize_ : size_; }
  void setFileSize(Size size) { fileSize_ = size; }

  // Straight alpha. Outside of the bitmap a pixel reads as 0, and setting one does nothing.
  Argb pixel(int x, int y) const;
  void setPixel(int x, int y, Argb color);

  // Both replace what is there; parts of the rectangle may lie outside.
  void clear(Argb color);
  void fill(const Rect& rect, Argb color);
  // Inverts red, green and blue of each pixel; its alpha stays.
  void invert(const Rect& rect);

  // The pixels as they lie in memory: 0xAARRGGBB with the colours multiplied by alpha, one row
  // after the other without a gap.
  std::uint32_t* row(int y) {
    plain_ = false;
    return pixels_ + static_cast<std::ptrdiff_t>(y) * size_.width;
  }
  const std::uint32_t* row(int y) const {
    return pixels_ + static_cast<std::ptrdiff_t>(y) * size_.width;
  }

 private:
  friend void swap(Bitmap& a, Bitmap& b) noexcept;
  std::uint32_t stored(Argb color) const;

  Size size_;
  Format format_ = Format::argb;
  double dpiX_ = 96;
  double dpiY_ = 96;
  double pixelRatio_ = 1;
  Size fileSize_{};
  bool plain_ = false;               // all pixels are known to equal the first one
  std::uint32_t* pixels_ = nullptr;  // from a pool, as fresh memory is slow to touch
};

// Between straight colours and those of Bitmap::row().
std::uint32_t premultiplied(Argb color);
Argb straight(std::uint32_t pixel);

}  // namespace platform
