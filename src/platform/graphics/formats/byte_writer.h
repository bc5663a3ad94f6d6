#pragma once

#include <algorithm>
#include <cstddef>
#include <initializer_list>
#include <span>
#include <utility>
#include <vector>

namespace platform {

// Puts a file together in memory, the lowest byte of each number first.
class ByteWriter {
 public:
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
  void append(std::span<const std::byte> bytes) {
    bytes_.insert(bytes_.end(), bytes.begin(), bytes.end());
  }
  void fill(std::size_t count) { bytes_.resize(bytes_.size() + count); }  // with zeros

 private:
  std::vector<std::byte> bytes_;
};

}  // namespace platform
