#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "platform/graphics/bitmap.h"

namespace platform {

// Makes the bitmap of a picture file from its rows, and shrinks a picture that has more pixels than
// anyone needs while it is read: then each pixel is the mean of a square.
class BitmapRows {
 public:
  // The size of the result, which has about `enough` pixels at most. Throws ImageError when that is
  // too large for memory.
  static Size sizeFor(Size size, std::int64_t enough);

  BitmapRows(Size size, Bitmap::Format format, std::int64_t enough);

  // Where to write that row, in the form of Bitmap::row(). When the picture is shrunk, rows must
  // come from the top or from the bottom, and each is gone when the next one is asked for.
  std::uint32_t* row(int y);
  Bitmap finish();

 private:
  using Sum = std::array<std::uint64_t, 4>;  // of blue, green, red and alpha

  void addRow();
  void writeMeans();

  Size size_;
  int side_;  // of the squares that become one pixel
  Bitmap bitmap_;
  std::vector<std::uint32_t> row_;  // the one that is being written
  int y_ = -1;
  std::vector<Sum> sums_;  // of the squares in one row of the bitmap
  int rowsAdded_ = 0;
};

}  // namespace platform
