/*
 * Collects the rows of a picture into a bitmap, shrinking it on the way if needed. Without
 * shrinking, callers write straight into the bitmap. Otherwise they fill a buffer, which is added
 * to the sums of its squares only when the next row is asked for or finish() is called, as it is
 * complete only then.
 */
#include "platform/graphics/formats/bitmap_rows.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "platform/graphics/formats/image_codec.h"

namespace platform {
namespace {

constexpr std::int64_t mostPixelsInMemory = std::int64_t{1} << 25;

int sideFor(Size size, std::int64_t enough) {
  const double pixels = double(size.width) * size.height;
  // 6000 by 4000 pixels with 1,000,000 as enough give the root of 24, rounded up to 5, and so a
  // bitmap of 1200 by 800.
  return pixels <= double(enough) ? 1 : int(std::ceil(std::sqrt(pixels / double(enough))));
}

}  // namespace

Size BitmapRows::sizeFor(Size size, std::int64_t enough) {
  const int side = sideFor(size, enough);
  const Size shrunk{(size.width + side - 1) / side, (size.height + side - 1) / side};
  if (std::int64_t{shrunk.width} * shrunk.height > mostPixelsInMemory) {
    throw ImageError(ImageError::Cause::tooLarge, "The picture is too large.");
  }
  return shrunk;
}

BitmapRows::BitmapRows(Size size, Bitmap::Format format, std::int64_t enough)
    : size_(size), side_(sideFor(size, enough)) {
  const Size shrunk = sizeFor(size, enough);
  bitmap_ = Bitmap(shrunk.width, shrunk.height, format);
  if (side_ == 1) return;
  row_.resize(static_cast<std::size_t>(size.width));
  sums_.resize(static_cast<std::size_t>(shrunk.width));
}

std::uint32_t* BitmapRows::row(int y) {
  if (side_ == 1) return bitmap_.row(y);
  if (y_ >= 0) addRow();
  // Must come before y_ changes, since writeMeans() takes its target row from it. The buffer is
  // not cleared, so callers must write the full width each time.
  if (y_ >= 0 && y / side_ != y_ / side_) writeMeans();
  y_ = y;
  return row_.data();
}

void BitmapRows::addRow() {
  ++rowsAdded_;
  int x = 0;
  for (Sum& sum : sums_) {
    for (const int end = std::min(x + side_, size_.width); x < end; ++x) {
      for (int part = 0; part < 4; ++part) sum[part] += row_[x] >> (8 * part) & 0xFF;
    }
  }
}

void BitmapRows::writeMeans() {
  std::uint32_t* const to = bitmap_.row(y_ / side_);
  for (int x = 0; x < bitmap_.width(); ++x) {
    const int columns = std::min(side_, size_.width - x * side_);
    // Squares at the right and at the last rows may be incomplete, so the pixels really added are
    // counted.
    const std::uint64_t count = static_cast<std::uint64_t>(columns) * rowsAdded_;
    to[x] = 0;
    for (int part = 0; part < 4; ++part) {
      to[x] |= static_cast<std::uint32_t>((sums_[x][part] + count / 2) / count) << (8 * part);
    }
  }
  std::ranges::fill(sums_, Sum{});
  rowsAdded_ = 0;
}

Bitmap BitmapRows::finish() {
  // Still -1 when nothing was shrunk, as row() then returns early.
  if (y_ >= 0) {
    addRow();
    writeMeans();
  }
  bitmap_.setFileSize(size_);
  return std::move(bitmap_);
}

}  // namespace platform
