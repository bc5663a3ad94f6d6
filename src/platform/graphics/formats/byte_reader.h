/*
 * Moves a cursor through bytes it doesn't own, so these have to outlive it and the spans it hands
 * out. Numbers and skips go through take(), which checks the length before it moves the position.
 * With seek() checking as well, the position stays within the bytes and left() can't wrap around.
 */
#pragma once

#include <cmath>
#include <cstdint>
#include <cstring>
#include <span>
#include <type_traits>

#include "platform/graphics/formats/image_codec.h"

namespace platform {

// Walks through the numbers of a file in memory, lowest byte first. Throws ImageError instead of
// reading beyond the end, or infinite numbers.
class ByteReader {
 public:
  explicit ByteReader(std::span<const std::byte> bytes) : bytes_(bytes) {}

  std::size_t position() const { return position_; }
  std::size_t left() const { return bytes_.size() - position_; }
  void seek(std::size_t position) {
    if (position > bytes_.size()) fail();
    position_ = position;
  }

  std::span<const std::byte> take(std::size_t count) {
    // Compared with what is left, since position_ + count could overflow for a huge count.
    if (count > left()) fail();
    position_ += count;
    return bytes_.subspan(position_ - count, count);
  }
  void skip(std::size_t count) { take(count); }

  template <class Number>
  Number get() {
    Number number;
    // Copied, as a number may begin at an odd address. The bytes aren't swapped, so the processor
    // has to store the lowest first too.
    std::memcpy(&number, take(sizeof number).data(), sizeof number);
    if constexpr (std::is_floating_point_v<Number>) {
      if (!std::isfinite(number)) {
        throw ImageError(ImageError::Cause::unsupported, "The picture file has a broken number.");
      }
    }
    return number;
  }
  std::uint8_t u8() { return get<std::uint8_t>(); }
  std::uint16_t u16() { return get<std::uint16_t>(); }
  std::int16_t i16() { return get<std::int16_t>(); }
  std::uint32_t u32() { return get<std::uint32_t>(); }
  std::int32_t i32() { return get<std::int32_t>(); }

 private:
  [[noreturn]] static void fail() {
    throw ImageError(ImageError::Cause::truncated, "The picture file ends early.");
  }

  std::span<const std::byte> bytes_;
  std::size_t position_ = 0;
};

}  // namespace platform
