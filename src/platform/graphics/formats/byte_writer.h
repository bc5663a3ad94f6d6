#pragma once

#include <algorithm>
#include <cstddef>
#include <initializer_list>
#include <span>
#include <stdexcept>
#include <utility>
#include <vector>

namespace platform {

// Puts a file together in memory, the lowest byte of each number first. Throws std::length_error
// when it grows out of hand.
class ByteWriter {
 public:
  static constexpr std::size_t longest = 128 * 1024 * 1024;  // plans with 50,000 bars have room

  std::size_t size() const { return bytes_.size(); }
  const std::vector<std::byte>& bytes() const { return bytes_; }
  std::vector<std::byte> take() { return std::move(bytes_); }

  template <class Number>
  void put(Number number) {
    append(std::as_bytes(std::span(&number, 1)));
  }
  template <class Number>
  void put(std::initializer_list<Number> numbers) {
    append(std::as_bytes(std::span(numbers.begin(), numbers.size())));
  }
  void append(std::span<const std::byte> bytes) { insert(bytes_.size(), bytes); }
  void insert(std::size_t at, std::span<const std::byte> bytes) {
    if (bytes_.size() + bytes.size() > longest) {
      throw std::length_error("The file would be too long.");
    }
    bytes_.insert(bytes_.begin() + static_cast<std::ptrdiff_t>(at), bytes.begin(), bytes.end());
  }
  void overwrite(std::size_t at, std::span<const std::byte> bytes) {
    std::ranges::copy(bytes, bytes_.begin() + static_cast<std::ptrdiff_t>(at));
  }
  void fill(std::size_t count) { bytes_.resize(bytes_.size() + count); }  // with zeros

 private:
  std::vector<std::byte> bytes_;
};

}  // namespace platform
