#pragma once

#include <cstdint>
#include <vector>

#include "platform/graphics/bitmap.h"

namespace gantt::detail {

// What is left of a picture to find out later what has changed since.
class PictureSums {
 public:
  explicit PictureSums(const platform::Bitmap& picture);

  std::size_t bytes() const { return tiles_.size() * sizeof(uint64_t); }
  platform::Rect whole() const { return {0, 0, size_.width, size_.height}; }
  // A few areas with all that differs; the whole picture when it has another size.
  std::vector<platform::Rect> changesTo(const PictureSums& later) const;

 private:
  platform::Size size_;
  std::vector<uint64_t> tiles_;  // row by row
};

}  // namespace gantt::detail
