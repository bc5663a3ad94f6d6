/*
 * Finds a brush for a tile by comparing its pixels, as 64 bits, with the rows of each hatch style.
 * Tiles of another size, with more than two colours or with an unknown pattern end as their mean
 * colour.
 */
#include "platform/graphics/metafile/pattern_brush.h"

#include <cstdint>
#include <optional>

namespace platform {
namespace {

std::optional<Hatch> hatchOfTile(const Bitmap& tile) {
  if (tile.size() != Size{8, 8}) return {};
  const Argb first = tile.pixel(0, 0);
  Argb second = first;
  std::uint64_t rows = 0;  // 1 is the first colour
  for (int i = 0; i < 64; ++i) {
    const Argb color = tile.pixel(i % 8, i / 8);
    if (color != first && second == first) second = color;
    if (color != first && color != second) return {};
    // The first pixel ends in the highest bit, which is therefore 1 in each tile.
    rows = rows << 1 | (color == first);
  }
  for (int style = 0; style < hatchStyles; ++style) {
    if (hatchRows(style) == rows) return Hatch{style, first, second};
    // A style whose highest bit is 0 can only match inverted, and then the colours change places.
    if (hatchRows(style) == ~rows) return Hatch{style, second, first};
  }
  return {};
}

}  // namespace

Brush brushOfTile(const Bitmap& tile) {
  // This also keeps `count` below from being 0.
  if (tile.empty()) return Argb{0};
  if (const auto hatch = hatchOfTile(tile)) return *hatch;
  // 32 bits would overflow beyond some 8.4 million pixels of 255.
  std::int64_t red = 0;
  std::int64_t green = 0;
  std::int64_t blue = 0;
  for (int y = 0; y < tile.height(); ++y) {
    for (int x = 0; x < tile.width(); ++x) {
      const Argb color = tile.pixel(x, y);
      red += redOf(color);
      green += greenOf(color);
      blue += blueOf(color);
    }
  }
  const std::int64_t count = std::int64_t{tile.width()} * tile.height();
  const auto mean = [count](std::int64_t sum) { return static_cast<int>(sum / count); };
  // Alpha is left out of the mean. Division rounds down: reds of 255 and 0 give 127.
  return argb(255, mean(red), mean(green), mean(blue));
}

}  // namespace platform
