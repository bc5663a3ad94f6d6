#pragma once

#include <cstddef>
#include <span>

#include "platform/graphics/formats/image_codec.h"
#include "platform/graphics/raster_graphics.h"

// What the platform layer needs for a chart, with no engine above it.
namespace bench {

inline constexpr int width = 1920, height = 1080;

// Of 60 x 14 pixels, row by row and over one another when there are more than fit.
inline platform::Rect placeOfBar(int i) {
  return {i % 30 * 64, i / 30 * 18 % (height - 14), 60, 14};
}

inline void drawBars(platform::Bitmap& bitmap, int count) {
  using namespace platform;
  static const Font font = Font::make(u"Arial", 12);
  RasterGraphics graphics(bitmap);
  graphics.clear(0xFFFFFFFF);
  for (int i = 0; i < count; ++i) {
    const Rect bar = placeOfBar(i);
    const double x = bar.x, y = bar.y;
    const Argb color = 0xFF80A0C0 + static_cast<Argb>(i % 8) * 0x080402;
    graphics.fillRectangle(color, {x, y, 60, 14});
    graphics.drawRectangle({.color = 0xFF203040}, {x, y, 59, 13});
    graphics.drawText(u"Task 0123 done", font, 0xFF000000, PointF{x + 2, y});
  }
}

inline std::size_t packed(const platform::Bitmap& bitmap) {
  using namespace platform;
  std::size_t size = 0;
  encodeImage(bitmap, ImageKind::png,
              [&](std::span<const std::byte> part) { size += part.size(); });
  return size;
}

}  // namespace bench
