#pragma once

#include <algorithm>
#include <cstddef>
#include <memory>
#include <utility>

namespace engine {

// A sequence with a gap of free slots at the place of its last change. A change costs the distance
// from the one before, so a run of insertions or removals at one place is as cheap as appending.
//
// `moved(element, slot)` hears of every element that gets a slot, which lets elements know theirs.
template <class T>
class GapList {
 public:
  struct Unheard {
    void operator()(T&, int) const {}
  };

  int size() const { return room_ - gapLength_; }
  bool empty() const { return size() == 0; }
  const T& operator[](int index) const { return slots_[index < gap_ ? index : index + gapLength_]; }
  T& operator[](int index) { return slots_[index < gap_ ? index : index + gapLength_]; }

  int gap() const { return gap_; }  // the index of the first element behind it
  int indexOfSlot(int slot) const { return slot < gap_ ? slot : slot - gapLength_; }

  // The first index from `first` on whose element fails a test that all before it pass.
  template <class Test>
  int partitionPoint(Test passes, int first = 0) const {
    for (int count = size() - first; count > 0;) {
      const int half = count / 2;
      const bool passed = passes((*this)[first + half]);
      if (passed) first += half + 1;
      count = passed ? count - half - 1 : half;
    }
    return first;
  }

  template <class Moved = Unheard>
  void moveGapTo(int index, Moved moved = {}) {
    while (gap_ > index) {
      --gap_;
      move(gap_, gap_ + gapLength_, moved);
    }
    while (gap_ < index) {
      ++gap_;
      move(gap_ - 1 + gapLength_, gap_ - 1, moved);
    }
  }

  // The gap then lies behind the new element.
  template <class Moved = Unheard>
  void insert(int index, T element, Moved moved = {}) {
    moveGapTo(index, moved);
    if (gapLength_ == 0) widenGap(moved);
    --gapLength_;
    slots_[gap_++] = std::move(element);
    moved(slots_[index], index);
  }

  template <class Moved = Unheard>
  T take(int index, Moved moved = {}) {
    moveGapTo(index + 1, moved);
    ++gapLength_;
    return std::exchange(slots_[--gap_], T{});
  }

 private:
  template <class Moved>
  void move(int from, int to, Moved& moved) {
    if (from != to) slots_[to] = std::exchange(slots_[from], T{});
    moved(slots_[to], to);
  }

  template <class Moved>
  void widenGap(Moved& moved) {
    const int count = size(), length = std::max(count, 1);
    auto wider = std::make_unique<T[]>(static_cast<std::size_t>(count + length));
    std::move(slots_.get(), slots_.get() + count, wider.get());
    slots_ = std::move(wider);
    room_ = count + length;
    gapLength_ = length;
    for (int slot = count - 1; slot >= gap_; --slot) move(slot, slot + gapLength_, moved);
  }

  std::unique_ptr<T[]> slots_;
  int room_ = 0;
  int gap_ = 0;
  int gapLength_ = 0;
};

// For range-for over anything that has size() and at(index).
template <class List>
class IndexIterator {
 public:
  IndexIterator(const List& list, int index) : list_(&list), index_(index) {}
  auto operator*() const { return list_->at(index_); }
  IndexIterator& operator++() {
    ++index_;
    return *this;
  }
  bool operator==(const IndexIterator& end) const { return index_ >= end.list_->size(); }

 private:
  const List* list_;
  int index_;
};

}  // namespace engine
