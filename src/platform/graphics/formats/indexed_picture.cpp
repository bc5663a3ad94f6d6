#include "platform/graphics/formats/indexed_picture.h"

#include <algorithm>
#include <array>
#include <cstring>

namespace platform {
namespace {

constexpr std::size_t countableColors = 2048;  // so many are found fast
constexpr std::size_t paletteSize = 256;
constexpr std::size_t exactColors = paletteSize / 2;
constexpr int colorTolerance = 4;

// Finds the first of the palette's colours that can stand for another one.
class Neighbours {
 public:
  void add(Argb color) {
    for (int part = 0; part < 3; ++part) parts_[part][size_] = partOf(color, part);
    ++size_;
  }

  std::optional<std::size_t> near(Argb color) const {
    std::array<std::uint8_t, paletteSize> far{};  // of bytes, which are compared many at a time
    for (int part = 0; part < 3; ++part) {
      const int wanted = partOf(color, part);
      const std::uint8_t low = std::max(wanted - colorTolerance, 0);
      const std::uint8_t high = std::min(wanted + colorTolerance, 255);
      for (std::size_t i = 0; i < paletteSize; ++i) {
        far[i] |= (parts_[part][i] < low) | (parts_[part][i] > high);
      }
    }
    const auto end = far.begin() + static_cast<std::ptrdiff_t>(size_);
    const auto found = std::find(far.begin(), end, 0);
    return found == end ? std::nullopt : std::optional<std::size_t>(found - far.begin());
  }

 private:
  static std::uint8_t partOf(Argb color, int part) { return color >> 8 * part & 0xFF; }

  std::array<std::array<std::uint8_t, paletteSize>, 3> parts_{};
  std::size_t size_ = 0;
};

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
    rows_.insert(rows_.end(), static_cast<std::size_t>(y - first), runs_.size());
    for (int x = 0; x < width_;) {
      const std::uint32_t pixel = row[x];
      const int start = x;
      x = endOfRun(row, start, std::min(width_, start + UINT16_MAX));
      const std::uint16_t place = placeOf(pixel);
      if (pixel >> 24 != 0xFF || found_ > countableColors) return false;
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
  std::ranges::sort(byCount, [](const Color* a, const Color* b) {
    return a->count != b->count ? a->count > b->count : a->pixel < b->pixel;
  });
  Neighbours neighbours;
  const std::size_t exact = byCount.size() <= paletteSize ? paletteSize : exactColors;
  for (Color* const color : byCount) {
    const std::optional<std::size_t> near =
        palette_.size() < exact ? std::nullopt : neighbours.near(color->pixel);
    if (!near && palette_.size() == paletteSize) return false;
    color->index = static_cast<std::uint8_t>(near.value_or(palette_.size()));
    if (near) continue;
    palette_.push_back(color->pixel);
    neighbours.add(color->pixel);
  }
  return !palette_.empty();
}

void IndexedPicture::writeRow(int y, std::uint8_t* to) const {
  const std::uint8_t* const end = to + width_;
  for (const Run* run = runs_.data() + rows_[static_cast<std::size_t>(y)]; to < end; ++run) {
    std::memset(to, colors_[run->place].index, run->length);
    to += run->length;
  }
}

}  // namespace platform
