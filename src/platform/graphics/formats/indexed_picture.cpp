/*
 * Turns a part of a bitmap into runs of palette indexes, if it is opaque and has few enough
 * colours. findRuns() gathers the runs and counts the colours in a hash table; choosePalette()
 * then gives each colour its index. Runs refer to places in that table, so they needn't change
 * when the indexes are known, and writeRow() looks these up.
 */
#include "platform/graphics/formats/indexed_picture.h"

#include <algorithm>
#include <cstring>

namespace platform {
namespace {

constexpr std::size_t countableColors = 2048;  // so many are found fast
constexpr std::size_t paletteSize = 256;
// The other half is left for rounded colours.
constexpr std::size_t exactColors = paletteSize / 2;
constexpr std::int64_t rarePart = 8192;  // of all pixels: no area or line has fewer

// By itself, so that a text looks the same whatever else the picture shows.
Argb rounded(Argb color) {
  constexpr Argb step = 8;
  Argb result = color & 0xFF000000;
  for (const int shift : {0, 8, 16}) {
    // To the nearest multiple of 8: 99 becomes 96, 100 becomes 104. 252 would become 256 and is
    // held at 255.
    const Argb part = ((color >> shift & 0xFF) + step / 2) / step * step;
    result |= std::min<Argb>(part, 0xFF) << shift;
  }
  return result;
}

// The end of the run of equal pixels that begins at `start`.
int endOfRun(const std::uint32_t* row, int start, int last) {
  constexpr int step = 8;  // which the compiler compares at once
  const std::uint32_t pixel = row[start];
  const auto isAllEqual = [pixel](const std::uint32_t* pixels) {
    std::uint32_t difference = 0;
    for (int i = 0; i < step; ++i) difference |= pixels[i] ^ pixel;
    return difference == 0;
  };
  int end = start + 1;
  while (end + step <= last && isAllEqual(row + end)) end += step;
  while (end < last && row[end] == pixel) ++end;
  return end;
}

}  // namespace

std::optional<IndexedPicture> IndexedPicture::of(const Bitmap& bitmap, const Rect& part) {
  IndexedPicture picture;
  if (!picture.findRuns(bitmap, part) || !picture.choosePalette()) return std::nullopt;
  return picture;
}

std::uint16_t IndexedPicture::placeOf(std::uint32_t pixel) {
  // The upper bits of the product choose the place; if another colour has it, the next free one is
  // taken. A pixel of 0 marks a free place, so the search needs at least one to end. findRuns()
  // gives up soon after countableColors, and also at a pixel of 0, which can't be stored.
  std::size_t place = pixel * 0x9E3779B1u >> (32 - placeBits);
  while (colors_[place].pixel != pixel && colors_[place].pixel != 0) {
    place = (place + 1) % colors_.size();
  }
  if (colors_[place].pixel == 0) ++found_;
  colors_[place].pixel = pixel;
  return static_cast<std::uint16_t>(place);
}

// Most rows of a chart equal the one above, and most pixels the one before.
bool IndexedPicture::findRuns(const Bitmap& bitmap, const Rect& part) {
  width_ = part.width;
  rows_.reserve(static_cast<std::size_t>(part.height));
  for (int y = part.y; y < part.bottom();) {
    const std::uint32_t* const row = bitmap.row(y) + part.x;
    const int first = y;
    do ++y;
    while (y < part.bottom() && std::equal(row, row + width_, bitmap.row(y) + part.x));
    // Equal rows share their runs: each gets the index of the same first run.
    rows_.insert(rows_.end(), static_cast<std::size_t>(y - first), runs_.size());
    for (int x = 0; x < width_;) {
      const std::uint32_t pixel = row[x];
      const int start = x;
      // A run's length has 16 bits, so 70,000 equal pixels become runs of 65,535 and 4,465.
      x = endOfRun(row, start, std::min(width_, start + UINT16_MAX));
      const std::uint16_t place = placeOf(pixel);
      if (pixel >> 24 != 0xFF || found_ > countableColors) return false;
      // A run of 10 pixels in three equal rows counts as 30.
      colors_[place].count += std::int64_t{x - start} * (y - first);
      runs_.push_back({place, static_cast<std::uint16_t>(x - start)});
    }
  }
  return true;
}

bool IndexedPicture::choosePalette() {
  std::vector<Color*> byCount;
  for (Color& color : colors_) {
    if (color.pixel != 0) byCount.push_back(&color);
  }
  // Equal counts are ordered by colour, so that the palette doesn't depend on places in the table.
  std::ranges::sort(byCount, [](const Color* a, const Color* b) {
    return a->count != b->count ? a->count > b->count : a->pixel < b->pixel;
  });
  // With 1600 x 1024 pixels this is 200: if there are more than 256 colours, those with 200 pixels
  // or fewer are rounded.
  const std::int64_t rare = std::int64_t{width_} * height() / rarePart;
  for (std::size_t rank = 0; Color* const color : byCount) {
    const bool isExact =
        byCount.size() <= paletteSize || (rank++ < exactColors && color->count > rare);
    const Argb shown = isExact ? color->pixel : rounded(color->pixel);
    // Colours that look the same after rounding share an entry. For a new one the index is the
    // palette's length, which is where it is added below.
    const auto place = std::ranges::find(palette_, shown);
    color->index = static_cast<std::uint8_t>(place - palette_.begin());
    if (place != palette_.end()) continue;
    if (palette_.size() == paletteSize) return false;
    palette_.push_back(shown);
  }
  // An empty part has no colours and gives no picture.
  return !palette_.empty();
}

void IndexedPicture::writeRow(int y, std::uint8_t* to) const {
  const std::uint8_t* const end = to + width_;
  // `y` counts from the top of the part. The runs of a row add up to width_, so the last ends
  // exactly at `end`.
  for (const Run* run = runs_.data() + rows_[static_cast<std::size_t>(y)]; to < end; ++run) {
    std::memset(to, colors_[run->place].index, run->length);
    to += run->length;
  }
}

}  // namespace platform
