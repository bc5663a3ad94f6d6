#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <utility>

namespace foundation {

// A short list. It mostly has one element, and then needs no memory of its own. With elements of 8
// bytes the list itself takes 16.
template <class T>
class OneOrMany {
 public:
  OneOrMany() noexcept : one_{} {}
  OneOrMany(const OneOrMany& other) : OneOrMany() {
    if (other.isList()) growTo(std::max(other.size_, 1u));
    std::copy(other.begin(), other.end(), begin());
    size_ = other.size_;
  }
  OneOrMany(OneOrMany&& other) noexcept
      : size_(std::exchange(other.size_, 0)), room_(std::exchange(other.room_, 0)) {
    if (isList()) {
      many_ = other.many_;
      std::construct_at(&other.one_);
    } else {
      std::construct_at(&one_, std::exchange(other.one_, T{}));
    }
  }
  OneOrMany& operator=(OneOrMany other) noexcept {
    [[maybe_unused]] const OneOrMany leaving = std::move(*this);  // ends when the list is sound
    std::destroy_at(this);
    std::construct_at(this, std::move(other));
    return *this;
  }
  ~OneOrMany() { isList() ? release(many_, room_) : std::destroy_at(&one_); }

  T* begin() { return isList() ? many_ : &one_; }
  T* end() { return begin() + size_; }
  const T* begin() const { return isList() ? many_ : &one_; }
  const T* end() const { return begin() + size_; }
  std::size_t size() const { return size_; }
  bool empty() const { return size_ == 0; }
  T& operator[](std::size_t index) { return begin()[index]; }
  const T& operator[](std::size_t index) const { return begin()[index]; }
  const T& front() const { return *begin(); }
  const T& back() const { return *(end() - 1); }

  // Files tell a list from a single element. A list stays one until it is empty.
  bool isList() const { return room_ > 0; }

  void reserve(std::size_t room) {
    if (room > std::max(room_, 1u)) growTo(static_cast<std::uint32_t>(room));
  }
  void resize(std::size_t size) {
    reserve(size);
    for (std::size_t index = size; index < size_; ++index) begin()[index] = T{};
    size_ = static_cast<std::uint32_t>(size);
  }
  void push_back(T element) {
    if (size_ >= std::max(room_, 1u)) growTo(size_ + std::max(size_ / 2, 1u));
    begin()[size_++] = std::move(element);
  }
  void insert(std::size_t index, T element) {
    push_back(std::move(element));
    std::rotate(begin() + index, end() - 1, end());
  }
  // Takes out the element at an index, and answers it.
  T take(std::size_t index) {
    std::rotate(begin() + index, begin() + index + 1, end());
    T leaving = std::exchange(begin()[--size_], T{});
    if (size_ == 0) clear();
    return leaving;
  }
  // Takes out the first element that is equal to this; false when there is none.
  bool remove(const auto& element) {
    const T* const found = std::find(begin(), end(), element);
    if (found == end()) return false;
    take(static_cast<std::size_t>(found - begin()));
    return true;
  }
  void clear() { *this = {}; }

 private:
  // Not new T[], which would keep their number too.
  static T* allocate(std::uint32_t room) {
    T* const elements = std::allocator<T>().allocate(room);
    std::uninitialized_value_construct_n(elements, room);
    return elements;
  }
  static void release(T* elements, std::uint32_t room) {
    std::destroy_n(elements, room);
    std::allocator<T>().deallocate(elements, room);
  }
  void growTo(std::uint32_t room) {
    T* const longer = allocate(room);
    std::move(begin(), end(), longer);
    isList() ? release(many_, room_) : std::destroy_at(&one_);
    many_ = longer;
    room_ = room;
  }

  union {
    T one_;    // while `room_` is 0
    T* many_;  // at least `size_`
  };
  std::uint32_t size_ = 0;
  std::uint32_t room_ = 0;
};

}  // namespace foundation
