#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "platform/graphics/bitmap.h"

namespace platform {

// A drawing with one byte for each pixel. Its areas and lines have few colours, but the edges of
// letters some hundred more: the rarer ones may then be off by 4 of 255, which nobody sees.
class IndexedPicture {
 public:
  // Nothing for a picture that has more, such as one with a photograph, or that is not opaque.
  static std::optional<IndexedPicture> of(const Bitmap& bitmap, const Rect& part);

  int height() const { return static_cast<int>(rows_.size()); }
  std::span<const Argb> palette() const { return palette_; }
  void writeRow(int y, std::uint8_t* to) const;

 private:
  struct Color {
    std::uint32_t pixel = 0;  // none is 0, for all are opaque
    std::int64_t count = 0;
    std::uint8_t index = 0;
  };
  struct Run {
    std::uint16_t place;  // of the colour
    std::uint16_t length;
  };
  static constexpr int placeBits = 12;

  bool findRuns(const Bitmap& bitmap, const Rect& part);
  bool choosePalette();
  std::uint16_t placeOf(std::uint32_t pixel);

  std::vector<Color> colors_{std::size_t{1} << placeBits};  // by a hash of their pixels
  std::size_t found_ = 0;
  std::vector<Run> runs_;
  std::vector<std::size_t> rows_;  // where each begins; equal ones share theirs
  int width_ = 0;
  std::vector<Argb> palette_;
};

}  // namespace platform
