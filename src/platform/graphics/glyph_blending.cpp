/*
 * Blends a glyph, given as one byte of coverage for each pixel, onto a bitmap. Coverage scales all
 * parts of the colour, alpha included, and what was there keeps the share that this alpha leaves.
 */
#include "platform/graphics/glyph_blending.h"

namespace platform {
namespace {

// All four parts of a pixel times factor / 255, rounded.
std::uint32_t scaled(std::uint32_t pixel, std::uint32_t factor) {
  const auto pair = [factor](std::uint32_t parts) {
    // Two parts at once, 16 bits for each: 255 * 255 + 128 is 65153, so none spills into the
    // other.
    const std::uint32_t product = parts * factor + 0x00800080;
    return (product + (product >> 8 & 0x00FF00FF)) >> 8 & 0x00FF00FF;
  };
  return pair(pixel & 0x00FF00FF) | pair(pixel >> 8 & 0x00FF00FF) << 8;
}

}  // namespace

void blendGlyph(Bitmap& bitmap, const GlyphMask& mask, Point origin, std::uint32_t color,
                const Rect& clip) {
  const Rect box{origin.x + mask.left, origin.y + mask.top, mask.width, mask.height};
  const Rect part = intersection(box, clip);
  const bool opaque = color >> 24 == 255;
  for (int y = part.y; y < part.bottom(); ++y) {
    std::uint32_t* const pixels = bitmap.row(y);
    // Shifted by the left edge of the box, so that the bitmap's x is the index.
    const std::uint8_t* const coverage = mask.coverage + (y - box.y) * mask.width - box.x;
    for (int x = part.x; x < part.right(); ++x) {
      const std::uint32_t covered = coverage[x];
      if (covered == 0) continue;
      if (covered == 255 && opaque) {
        pixels[x] = color;
        continue;
      }
      const std::uint32_t ink = scaled(color, covered);
      pixels[x] = ink + scaled(pixels[x], 255 - (ink >> 24));
    }
  }
}

}  // namespace platform
