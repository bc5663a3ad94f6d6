/*
 * Reduces a picture to one 64-bit sum per tile of 32 by 32 pixels, and compares two such sets of
 * sums to find the areas that differ. The constructor goes through the picture row by row and
 * mixes each row of a tile into the sum of that tile. changesTo() joins changed tiles into
 * rectangles, first along a row and then downwards, and only then turns tiles into pixels.
 */
#include "control/web/picture_sums.h"

#include <algorithm>
#include <array>
#include <bit>
#include <numeric>

namespace gantt::detail {
namespace {

constexpr int kTile = 32;
constexpr std::size_t kMostParts = 16;
constexpr uint64_t kFactor = 0x9E3779B97F4A7C15;

// Of any value, but none that makes 0 of an opaque pixel.
constexpr auto kKeys = [] {
  std::array<uint32_t, kTile> keys{};
  uint64_t state = 1;
  // The top bit makes a key at least 0x80000000. A pixel with 0xFF in its top byte would need a
  // key of at most 0x01000000 to wrap to 0, and a factor of 0 would hide changes of its partner.
  for (uint32_t& key : keys) key = static_cast<uint32_t>((state *= kFactor) >> 32) | 0x80000000;
  return keys;
}();

// Of one row of a tile. No product waits for another, so the processor works on many at a time.
uint64_t sumOf(const uint32_t* pixels) {
  constexpr int half = kTile / 2;
  uint64_t sum = 0;
  for (int i = 0; i < half; ++i) {
    sum += uint64_t{pixels[i] + kKeys[i]} * (pixels[i + half] + kKeys[i + half]);
  }
  return sum;
}

int tilesOver(int length) { return (length + kTile - 1) / kTile; }

platform::Rect around(const platform::Rect& a, const platform::Rect& b) {
  const int left = std::min(a.x, b.x), top = std::min(a.y, b.y);
  return {left, top, std::max(a.right(), b.right()) - left, std::max(a.bottom(), b.bottom()) - top};
}

}  // namespace

PictureSums::PictureSums(const platform::Bitmap& picture) : size_(picture.size()) {
  const int columns = tilesOver(size_.width);
  tiles_.resize(std::size_t{1} * columns * tilesOver(size_.height));
  for (int y = 0; y < size_.height; ++y) {
    const uint32_t* const row = picture.row(y);
    uint64_t* const tiles = &tiles_[std::size_t{1} * columns * (y / kTile)];
    const auto add = [&](int column, const uint32_t* pixels) {
      // The former sum goes into the next one, so rows that trade places change the result.
      tiles[column] = std::rotl((tiles[column] ^ sumOf(pixels)) * kFactor, 29);
    };
    const int whole = size_.width / kTile;
    for (int column = 0; column < whole; ++column) add(column, row + column * kTile);
    if (whole == columns) continue;
    // sumOf() reads 32 pixels. At a width of 70 the third tile has only 6, and zeros fill up the
    // rest.
    std::array<uint32_t, kTile> last{};
    std::copy(row + whole * kTile, row + size_.width, last.begin());
    add(whole, last.data());
  }
}

std::vector<platform::Rect> PictureSums::changesTo(const PictureSums& later) const {
  if (size_ != later.size_) return {later.whole()};
  const int columns = tilesOver(size_.width), rows = tilesOver(size_.height);
  const auto isChanged = [&](int row, int column) {
    const std::size_t tile = std::size_t{1} * row * columns + column;
    return tiles_[tile] != later.tiles_[tile];
  };
  std::vector<platform::Rect> parts;  // in tiles at first
  for (int row = 0; row < rows; ++row) {
    for (int start = 0; start < columns; ++start) {
      int end = start;
      while (end < columns && isChanged(row, end)) ++end;
      if (end == start) continue;
      const auto above = std::ranges::find_if(parts, [&](const platform::Rect& part) {
        return part.bottom() == row && part.x == start && part.right() == end;
      });
      if (above == parts.end()) {
        parts.push_back({start, row, end - start, 1});
      } else {
        ++above->height;
      }
      // The tile at end is unchanged or past the edge, so the loop may step over it.
      start = end;
    }
  }
  for (platform::Rect& part : parts) {
    // Tiles at the right and lower edge can reach beyond the picture and are cut to it.
    part = intersection(whole(),
                        {part.x * kTile, part.y * kTile, part.width * kTile, part.height * kTile});
  }
  if (parts.size() <= kMostParts) return parts;
  return {std::accumulate(parts.begin(), parts.end(), parts.front(), around)};
}

}  // namespace gantt::detail
