#pragma once

#include <cstddef>
#include <iterator>
#include <memory>

namespace gantt {

namespace detail {
struct Access;
class Binding;
class Walk;
}  // namespace detail

// The base of all classes but YcGantt. A handle stands for something that a control owns: it is
// cheap to copy, and neither keeps that object nor the control alive.
//
// What finds nothing answers an empty handle, whose members throw YcNullReferenceException and tell
// the name that was looked up; only Remove and Copy of a collection throw at once. Where an empty
// handle means none, as for SetDataFilter, that name is told by YcErrorOccurred.
//
// When the object or the control has gone, members throw YcObjectDisposedException, but for what
// belongs to the look, such as a layer, a map or a note: after its removal it still answers neutral
// values, which are no name, no colour, not visible. All of these handles test false.
//
// A control and all its handles are for one thread at a time.
class Handle {
 public:
  explicit operator bool() const;
  // Whether both stand for the same object, or are both empty.
  bool operator==(const Handle& other) const;

 private:
  friend struct detail::Access;
  std::shared_ptr<detail::Binding> binding_;
};

namespace detail {
// Moves `item` to the next one of a walk; false behind the last.
bool advance(Walk& walk, Handle& item);
}  // namespace detail

// Goes through what a collection held when the walk began, and skips what has gone since: the body
// of a loop may delete.
template <class Item>
class Iterator {
 public:
  using iterator_category = std::input_iterator_tag;
  using value_type = Item;
  using difference_type = std::ptrdiff_t;

  Iterator() = default;  // the end
  explicit Iterator(std::shared_ptr<detail::Walk> walk) : walk_(std::move(walk)) { ++*this; }

  const Item& operator*() const { return item_; }
  const Item* operator->() const { return &item_; }
  Iterator& operator++() {
    if (!detail::advance(*walk_, item_)) walk_ = nullptr;
    return *this;
  }
  Iterator operator++(int) {
    Iterator before = *this;
    ++*this;
    return before;
  }
  bool operator==(const Iterator& other) const { return walk_ == other.walk_; }

 private:
  std::shared_ptr<detail::Walk> walk_;
  Item item_;
};

}  // namespace gantt
