#pragma once

#include <cstdint>
#include <unordered_map>
#include <vector>

#include "platform/graphics/bitmap.h"

namespace platform {

// At most 256 colours that stand for all of a picture's. A picture that has no more keeps its own,
// and so do large areas of one colour.
class Palette {
 public:
  explicit Palette(const Bitmap& bitmap);  // as it looks on white

  const std::vector<Argb>& colors() const { return colors_; }
  // For colours of the bitmap.
  std::uint8_t indexOf(Argb color) const { return indices_.at(color); }

 private:
  std::vector<Argb> colors_;
  std::unordered_map<Argb, std::uint8_t> indices_;
};

}  // namespace platform
