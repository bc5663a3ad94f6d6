/*
 * Blends a glyph's mask in one colour into the part of the bitmap that the clip leaves. Each pixel
 * is spread over 64 bits, where its four parts are scaled and summed together, then divided by 255
 * and joined again.
 */
#include "platform/graphics/text/glyph_blending.h"

namespace platform {
namespace {

// The four parts of a pixel, each with room for a product: one multiplication serves them all.
constexpr std::uint64_t everyPart = 0x00FF00FF00FF00FF;

// 0x11223344 becomes 0x0011003300220044, and joined() leads the parts back.
std::uint64_t spread(std::uint64_t pixel) { return (pixel | pixel << 24) & everyPart; }

std::uint32_t joined(std::uint64_t parts) {
  return static_cast<std::uint32_t>(parts | parts >> 24);
}

// Each part divided by 255 and rounded.
std::uint64_t by255(std::uint64_t products) {
  // Adds half, then a 256th of the sum: 65025 becomes 65153, then 65407, whose upper byte is 255.
  const std::uint64_t rounded = products + 0x0080008000800080;
  return (rounded + (rounded >> 8 & everyPart)) >> 8 & everyPart;
}

}  // namespace

void blendGlyph(Bitmap& bitmap, const GlyphMask& mask, Point origin, std::uint32_t color,
                const Rect& clip) {
  const Rect box{origin.x + mask.left, origin.y + mask.top, mask.width, mask.height};
  const Rect part = intersection(box, clip);
  const std::uint64_t ink = spread(color);
  const std::uint32_t alpha = color >> 24;
  for (int y = part.y; y < part.bottom(); ++y) {
    std::uint32_t* pixel = bitmap.row(y) + part.x;
    const std::uint8_t* coverage = mask.coverage + (y - box.y) * mask.width + (part.x - box.x);
    for (int i = 0; i < part.width; ++i, ++pixel, ++coverage) {
      if (*coverage == 0) continue;
      // Alpha 128 at coverage 128 gives 64, so 191 parts of the old pixel stay. With premultiplied
      // colours each sum fits into its 16 bits.
      const std::uint32_t kept = 255 - (alpha * *coverage + 127) / 255;
      *pixel = joined(by255(ink * *coverage + spread(*pixel) * kept));
    }
  }
}

}  // namespace platform
