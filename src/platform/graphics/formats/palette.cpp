/*
 * Chooses up to 256 colours for a picture by cutting its set of colours again and again. The
 * colours are counted as they look on white and start in one box; the box with the greatest weight
 * is cut in two until there are enough or none has different colours left. Each box then gives one
 * entry of the palette, and its colours are mapped to that. All boxes are views of one vector of
 * counts, which must stay in place until the end.
 */
#include "platform/graphics/formats/palette.h"

#include <algorithm>
#include <array>
#include <queue>
#include <span>

#include "platform/graphics/formats/image_formats.h"

namespace platform {
namespace {

constexpr std::size_t mostColors = 256;

struct Count {
  Argb color;
  std::int64_t pixels;
};

int part(Argb color, int shift) { return static_cast<int>(color >> shift & 0xFF); }

// Colours that will share one place of the palette.
struct Box {
  std::span<Count> counts;
  int shift = 0;            // of the part of the colours that differs most: red, green or blue
  std::int64_t weight = 0;  // how much it would gain by being cut

  explicit Box(std::span<Count> counts) : counts(counts) {
    std::int64_t pixels = 0;
    for (const Count& count : counts) pixels += count.pixels;
    for (const int candidate : {0, 8, 16}) {
      const auto [low, high] = std::ranges::minmax(
          counts, {}, [candidate](const Count& count) { return part(count.color, candidate); });
      const std::int64_t range = part(high.color, candidate) - part(low.color, candidate);
      // 100 pixels whose red goes from 10 to 30 weigh 100 * 20 * 20 = 40000. A box of a single
      // colour weighs 0 and is never cut.
      const std::int64_t gain = pixels * range * range;
      if (gain > weight) {
        weight = gain;
        shift = candidate;
      }
    }
  }
  bool operator<(const Box& other) const { return weight < other.weight; }
};

// Cuts where half of the pixels lie on each side, as far as the colours allow it.
std::pair<Box, Box> cut(const Box& box) {
  // Reorders the shared counts, but only those of this box. The whole colour breaks ties, so the
  // order is definite.
  std::ranges::sort(box.counts, {}, [&box](const Count& count) {
    return std::pair(part(count.color, box.shift), count.color);
  });
  std::int64_t pixels = 0;
  for (const Count& count : box.counts) pixels += count.pixels;
  std::size_t place = 0;
  std::int64_t before = 0;
  // Needs two colours or more, and leaves at least one on each side. With 10, 10, 60 and 20 pixels
  // it stops after the second, as 20 + 30 is not below 50.
  do {
    before += box.counts[place++].pixels;
  } while (place < box.counts.size() - 1 && before + box.counts[place].pixels / 2 < pixels / 2);
  return {Box(box.counts.first(place)), Box(box.counts.subspan(place))};
}

// The colour that most pixels have, or else the mean.
Argb commonColor(std::span<const Count> counts) {
  std::int64_t pixels = 0;
  std::array<std::int64_t, 3> sums{};
  for (const Count& count : counts) {
    pixels += count.pixels;
    for (int i = 0; i < 3; ++i) sums[i] += count.pixels * part(count.color, 8 * i);
  }
  const Count& most = *std::ranges::max_element(counts, {}, &Count::pixels);
  if (most.pixels * 2 > pixels) return most.color;
  Argb mean = 0xFF000000;
  // Half of the divisor is added to round: single pixels of 10 and 13 give (23 + 1) / 2 = 12.
  for (int i = 0; i < 3; ++i) mean |= static_cast<Argb>((sums[i] + pixels / 2) / pixels) << 8 * i;
  return mean;
}

std::vector<Count> countColors(const Bitmap& bitmap) {
  std::unordered_map<Argb, std::int64_t> found;
  for (int y = 0; y < bitmap.height(); ++y) {
    const std::uint32_t* row = bitmap.row(y);
    const std::uint32_t* const end = row + bitmap.width();
    while (row < end) {
      // Equal neighbours are counted as one run, which saves looking up each pixel.
      const std::uint32_t* const next =
          std::find_if(row, end, [first = *row](std::uint32_t pixel) { return pixel != first; });
      found[onWhite(*row)] += next - row;
      row = next;
    }
  }
  std::vector<Count> counts;
  for (const auto& [color, pixels] : found) counts.push_back({color, pixels});
  // The map has no definite order, and the palette must not depend on it.
  std::ranges::sort(counts, {}, &Count::color);
  return counts;
}

}  // namespace

Palette::Palette(const Bitmap& bitmap) {
  std::vector<Count> counts = countColors(bitmap);
  std::priority_queue<Box> boxes;
  boxes.push(Box(counts));
  while (boxes.size() < mostColors && boxes.top().weight > 0) {
    // `top` refers into the queue, so the cut comes before the pop.
    const auto [a, b] = cut(boxes.top());
    boxes.pop();
    boxes.push(a);
    boxes.push(b);
  }
  for (; !boxes.empty(); boxes.pop()) {
    const auto index = static_cast<std::uint8_t>(colors_.size());
    for (const Count& count : boxes.top().counts) indices_.emplace(count.color, index);
    colors_.push_back(commonColor(boxes.top().counts));
  }
}

}  // namespace platform
