#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <utility>

namespace engine {

// A short list. It mostly has one element, and then needs no memory of its own.
template <class T>
class OneOrMany {
 public:
  OneOrMany() = default;
  OneOrMany(const OneOrMany& other) : one_(other.one_), size_(other.size_), room_(other.size_) {
    if (!other.many_) return;
    many_ = std::make_unique<T[]>(room_);
    std::copy(other.begin(), other.end(), begin());
  }
  OneOrMany(OneOrMany&& other) noexcept { swap(other); }
  OneOrMany& operator=(OneOrMany other) noexcept { return swap(other), *this; }

  T* begin() { return many_ ? many_.get() : &one_; }
  T* end() { return begin() + size_; }
  const T* begin() const { return many_ ? many_.get() : &one_; }
  const T* end() const { return begin() + size_; }
  std::size_t size() const { return size_; }
  bool empty() const { return size_ == 0; }
  T& operator[](std::size_t index) { return begin()[index]; }
  const T& operator[](std::size_t index) const { return begin()[index]; }

  // Files tell a list from a single element. A list stays one until it is empty.
  bool isList() const { return many_ != nullptr; }

  void push_back(T element) {
    if (size_ > 0 && (!many_ || size_ == room_)) {
      const std::uint32_t room = size_ + std::max(size_ / 2, 1u);
      auto longer = std::make_unique<T[]>(room);
      std::move(begin(), end(), longer.get());
      many_ = std::move(longer);
      room_ = room;
    }
    begin()[size_++] = std::move(element);
  }
  // Takes out the first element that is equal to this; false when there is none.
  bool remove(const auto& element) {
    T* const found = std::find(begin(), end(), element);
    if (found == end()) return false;
    [[maybe_unused]] const T leaving = std::exchange(*found, T{});  // ends when the list is sound
    std::move(found + 1, end(), found);
    if (--size_ == 0) many_.reset();
    return true;
  }
  void clear() { [[maybe_unused]] const OneOrMany leaving = std::exchange(*this, {}); }

 private:
  void swap(OneOrMany& other) noexcept {
    std::swap(one_, other.one_);
    std::swap(many_, other.many_);
    std::swap(size_, other.size_);
    std::swap(room_, other.room_);
  }

  T one_{};
  std::unique_ptr<T[]> many_;
  std::uint32_t size_ = 0;
  std::uint32_t room_ = 0;  // of `many_`
};

}  // namespace engine
