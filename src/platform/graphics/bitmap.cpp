/*
 * Keeps pictures as premultiplied 32-bit pixels and recycles their memory. Constructors take a
 * block from a process-wide pool, which a mutex guards, and the destructor offers it back with the
 * same pixel count, by which the pool finds it again. Colours are passed in and out with straight
 * alpha and converted on the way. The flag plain_ lets fill() skip work that would change nothing;
 * the writable row() clears it, because its caller may write anything.
 */
#include "platform/graphics/bitmap.h"

#include <algorithm>
#include <cmath>
#include <cwchar>
#include <deque>
#include <memory>
#include <mutex>
#include <new>
#include <stdexcept>
#include <string>
#include <utility>

namespace platform {
namespace {

// Pixels of bitmaps that are gone, for the next ones of the same size.
class PixelPool {
 public:
  // Their contents are undefined.
  std::unique_ptr<std::uint32_t[]> take(std::size_t count) {
    {
      const std::lock_guard lock(mutex_);
      // Only an exact match will do, since the count isn't stored in the block itself. The newest
      // blocks are tried first.
      const auto found = std::find_if(free_.rbegin(), free_.rend(),
                                      [&](const Block& block) { return block.count == count; });
      if (found != free_.rend()) {
        auto pixels = std::move(found->pixels);
        // The base() of a reverse iterator lies one element further on, so it takes the next one's
        // base() to erase the block that was found.
        free_.erase(std::next(found).base());
        kept_ -= count;
        return pixels;
      }
    }
    return std::make_unique_for_overwrite<std::uint32_t[]>(count);
  }

  void give(std::unique_ptr<std::uint32_t[]> pixels, std::size_t count) {
    if (count < smallest || count > mostKept) return;
    // Declared before the lock and therefore destroyed after it, so that dropped blocks are freed
    // when the mutex is no longer held.
    std::deque<Block> dropped;
    const std::lock_guard lock(mutex_);
    free_.push_back({count, std::move(pixels)});
    for (kept_ += count; kept_ > mostKept; free_.pop_front()) {
      kept_ -= free_.front().count;
      dropped.push_back(std::move(free_.front()));
    }
  }

 private:
  // Both limits count pixels, not bytes: this one is 16384, as in a bitmap of 128 x 128.
  static constexpr std::size_t smallest = 64 * 1024 / 4;  // the allocator keeps smaller ones
  static constexpr std::size_t mostKept = 128 * 1024 * 1024 / 4;

  struct Block {
    std::size_t count;
    std::unique_ptr<std::uint32_t[]> pixels;
  };
  std::mutex mutex_;
  std::deque<Block> free_;
  std::size_t kept_ = 0;
};

// Never destroyed, as bitmaps may live as long as the process.
PixelPool& pool() {
  static auto* const instance = new PixelPool;
  return *instance;
}

std::size_t pixelCount(Size size) {
  return static_cast<std::size_t>(size.width) * static_cast<std::size_t>(size.height);
}

}  // namespace

Bitmap::Bitmap(int width, int height, Format format) : size_{width, height}, format_(format) {
  // Multiplied in 64 bits, as 65536 x 65536 would overflow an int before it could be compared.
  if (width < 0 || height < 0 || std::int64_t{width} * height > maximumPixels) {
    throw std::length_error("A bitmap of " + std::to_string(width) + " x " +
                            std::to_string(height) + " pixels is too big");
  }
  // The block may still hold an older picture, so it has to be cleared. As plain_ is false at this
  // point, fill() can't skip that.
  pixels_ = pool().take(pixelCount(size_)).release();
  clear(0);
}

Bitmap Bitmap::ofUnits(Size size, double pixelRatio, Format format) {
  const auto pixels = [&](int units) { return static_cast<int>(std::lround(units * pixelRatio)); };
  Bitmap bitmap(pixels(size.width), pixels(size.height), format);
  bitmap.pixelRatio_ = pixelRatio;
  return bitmap;
}

Bitmap::Bitmap(const Bitmap& other)
    : size_(other.size_),
      format_(other.format_),
      dpiX_(other.dpiX_),
      dpiY_(other.dpiY_),
      pixelRatio_(other.pixelRatio_),
      fileSize_(other.fileSize_) {
  // The copy doesn't take over plain_, which costs at most one needless fill later.
  if (other.pixels_ == nullptr) return;
  pixels_ = pool().take(pixelCount(size_)).release();
  std::copy_n(other.pixels_, pixelCount(size_), pixels_);
}

Bitmap::Bitmap(Bitmap&& other) noexcept { swap(*this, other); }

// The parameter is already a copy or a moved bitmap, so nothing can fail here, and the old pixels
// go when it is destroyed.
Bitmap& Bitmap::operator=(Bitmap other) noexcept {
  swap(*this, other);
  return *this;
}

Bitmap::~Bitmap() {
  if (pixels_ == nullptr) return;
  // Owned again before the pool is asked, so the block is freed even when the pool's list can't
  // grow.
  std::unique_ptr<std::uint32_t[]> pixels(pixels_);
  try {
    pool().give(std::move(pixels), pixelCount(size_));
  } catch (const std::bad_alloc&) {  // then nobody uses them again
  }
}

void swap(Bitmap& a, Bitmap& b) noexcept {
  std::swap(a.size_, b.size_);
  std::swap(a.format_, b.format_);
  std::swap(a.dpiX_, b.dpiX_);
  std::swap(a.dpiY_, b.dpiY_);
  std::swap(a.pixelRatio_, b.pixelRatio_);
  std::swap(a.fileSize_, b.fileSize_);
  std::swap(a.plain_, b.plain_);
  std::swap(a.pixels_, b.pixels_);
}

void Bitmap::setDpi(double x, double y) {
  dpiX_ = x;
  dpiY_ = y;
}

std::uint32_t Bitmap::stored(Argb color) const {
  return premultiplied(format_ == Format::rgb ? color | 0xFF000000 : color);
}

Argb Bitmap::pixel(int x, int y) const {
  return bounds().contains({x, y}) ? straight(row(y)[x]) : 0;
}

void Bitmap::setPixel(int x, int y, Argb color) {
  if (bounds().contains({x, y})) row(y)[x] = stored(color);
}

void Bitmap::invert(const Rect& rect) {
  const Rect part = intersection(rect, bounds());
  for (int y = part.y; y < part.bottom(); ++y) {
    std::uint32_t* const pixels = row(y);
    for (int x = part.x; x < part.right(); ++x) {
      // No colour is above its alpha, so nothing is borrowed between them.
      const std::uint32_t alpha = pixels[x] >> 24;
      // The inverse of a premultiplied colour is alpha minus colour: 0x80202020 becomes 0x80808080
      // - 0x00202020 = 0x80606060.
      pixels[x] = alpha * 0x01010101 - (pixels[x] & 0x00FFFFFF);
    }
  }
}

void Bitmap::clear(Argb color) { fill(bounds(), color); }

void Bitmap::fill(const Rect& rect, Argb color) {
  const Rect part = intersection(rect, bounds());
  const std::uint32_t pixel = stored(color);
  // Backgrounds lie on each other, and often have the same colour.
  if (part.empty() || (plain_ && *pixels_ == pixel)) return;
  // The C library has this loop in the widest instructions that the processor knows.
  static_assert(sizeof(wchar_t) == sizeof pixel);
  for (int y = part.y; y < part.bottom(); ++y) {
    std::wmemset(reinterpret_cast<wchar_t*>(row(y) + part.x), static_cast<wchar_t>(pixel),
                 part.width);
  }
  // Must come after the loop, in which row() clears the flag.
  plain_ = part == bounds();
}

std::uint32_t premultiplied(Argb color) {
  const int alpha = alphaOf(color);
  if (alpha == 255) return color;
  // Rounding loses a little: 200 at alpha 128 is stored as 100, and straight() makes 199 of it.
  const auto part = [alpha](int value) { return (value * alpha + 127) / 255; };
  return argb(alpha, part(redOf(color)), part(greenOf(color)), part(blueOf(color)));
}

Argb straight(std::uint32_t pixel) {
  const int alpha = alphaOf(pixel);
  // Alpha 0 has to leave here, as it would be the divisor below.
  if (alpha == 255 || alpha == 0) return pixel;
  const auto part = [alpha](int value) { return (value * 255 + alpha / 2) / alpha; };
  return argb(alpha, part(redOf(pixel)), part(greenOf(pixel)), part(blueOf(pixel)));
}

}  // namespace platform
