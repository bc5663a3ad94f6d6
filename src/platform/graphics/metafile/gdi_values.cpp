/*
 * Turns the raw numbers of metafile records into rectangles, matrices, colours, brushes and
 * bitmaps for the player. The functions that take a reader move it on, so they must be called in
 * the order of the fields.
 */
#include "platform/graphics/metafile/gdi_values.h"

#include <algorithm>
#include <cmath>

#include "platform/graphics/formats/bmp.h"

namespace platform {

// The corners may come in any order: (10, 20) and (4, 5) give a box at (4, 5) of 6 by 15.
RectF rectOf(PointF a, PointF b) {
  return {std::min(a.x, b.x), std::min(a.y, b.y), std::abs(b.x - a.x), std::abs(b.y - a.y)};
}

Matrix readMatrix(ByteReader& reader) {
  Matrix matrix;
  for (double* part : {&matrix.xx, &matrix.yx, &matrix.xy, &matrix.yy, &matrix.dx, &matrix.dy}) {
    *part = reader.get<float>();
  }
  return matrix;
}

Argb readColor(ByteReader& reader) {
  const std::uint32_t value = reader.u32();
  // Swaps red and blue, ignores the highest byte and makes the colour opaque: 0x000000FF becomes
  // 0xFFFF0000, red.
  return 0xFF000000 | (value & 0xFF) << 16 | (value & 0xFF00) | (value >> 16 & 0xFF);
}

Dashes dashesOf(std::uint32_t lineStyle) {
  static constexpr Dashes dashes[] = {{}, {3, 1}, {1, 1}, {3, 1, 1, 1}, {3, 1, 1, 1, 1, 1}};
  // Styles beyond the table count as solid, also the invisible one, which the player tests for
  // itself.
  return dashes[lineStyle < std::size(dashes) ? lineStyle : 0];
}

Brush brushOf(std::uint32_t style, Argb color, std::uint32_t hatch, const GdiTextState& text) {
  constexpr std::uint32_t solid = 0, hatched = 2;
  if (style == solid) return color;
  if (style != hatched) return Argb{0};
  // Higher hatch numbers become 5. Where texts have no background, the gaps stay transparent.
  return Hatch{static_cast<int>(std::min(hatch, 5U)), color, text.opaque ? text.background : 0};
}

Bitmap readDib(ByteReader& reader) {
  const DibHeader header = DibHeader::read(reader);
  return header.readPixels(reader.take(reader.left()));
}

Bitmap readDib(std::span<const std::byte> head, std::span<const std::byte> pixels, bool alpha) {
  ByteReader reader(head);
  DibHeader header = DibHeader::read(reader);
  // Only pixels of 32 bits have room for alpha, so the wish is ignored for others.
  header.multiplied = alpha && header.bits == 32;
  return header.readPixels(pixels);
}

}  // namespace platform
