#pragma once

#include <algorithm>
#include <cstddef>
#include <utility>
#include <vector>

namespace engine {

// A list that mostly has one element, and then needs no memory of its own.
template <class T>
class OneOrMany {
 public:
  T* begin() { return many_.empty() ? &one_ : many_.data(); }
  T* end() { return begin() + size(); }
  const T* begin() const { return many_.empty() ? &one_ : many_.data(); }
  const T* end() const { return begin() + size(); }
  std::size_t size() const { return many_.empty() ? hasOne_ : many_.size(); }
  bool empty() const { return size() == 0; }
  T& operator[](std::size_t index) { return begin()[index]; }
  const T& operator[](std::size_t index) const { return begin()[index]; }

  // Files tell a list from a single element. A list stays one until it is empty.
  bool isList() const { return !many_.empty(); }

  void push_back(T element) {
    if (empty()) {
      one_ = std::move(element);
      hasOne_ = true;
      return;
    }
    if (std::exchange(hasOne_, false)) many_.push_back(std::exchange(one_, T{}));
    many_.push_back(std::move(element));
  }
  // Takes out the first element that is equal to this; false when there is none.
  bool remove(const auto& element) {
    T* const found = std::find(begin(), end(), element);
    if (found == end()) return false;
    [[maybe_unused]] const T leaving = std::exchange(*found, T{});  // ends when the list is sound
    if (!std::exchange(hasOne_, false)) many_.erase(many_.begin() + (found - many_.data()));
    return true;
  }
  void clear() { [[maybe_unused]] const OneOrMany leaving = std::exchange(*this, {}); }

 private:
  T one_{};
  bool hasOne_ = false;
  std::vector<T> many_;
};

}  // namespace engine
