#pragma once

#include <bit>
#include <cstddef>
#include <cstdint>
#include <vector>

namespace foundation {

// Finds places in a list by a hash of what stands there, in some eight bytes for each.
//
// Whoever empties a place need not say so: a search then passes it by. An index that is full is
// filled anew, and loses what it has of such places.
class PlaceIndex {
 public:
  bool isFull() const { return 3 * taken_ >= 2 * slots_.size(); }
  void startAnew(std::size_t places) {
    slots_.assign(std::bit_ceil(2 * places + 8), 0);
    taken_ = 0;
  }

  void add(std::uint32_t hash, int place) {
    std::size_t slot = home(hash);
    while (slots_[slot] != 0) slot = next(slot);
    slots_[slot] = static_cast<std::uint32_t>(place) + 1;
    last_ = slot;
    ++taken_;
  }
  // Undoes the last `add`.
  void takeBack() {
    slots_[last_] = 0;
    --taken_;
  }

  // The first place with that hash for which `matches(place)` holds; −1 without one.
  template <class Matches>
  int find(std::uint32_t hash, Matches matches) const {
    if (slots_.empty()) return -1;
    for (std::size_t slot = home(hash); slots_[slot] != 0; slot = next(slot)) {
      const int place = static_cast<int>(slots_[slot] - 1);
      if (matches(place)) return place;
    }
    return -1;
  }

 private:
  std::size_t home(std::uint32_t hash) const {
    return hash * 0x9E3779B97F4A7C15u >> 32 & (slots_.size() - 1);
  }
  std::size_t next(std::size_t slot) const { return (slot + 1) & (slots_.size() - 1); }

  std::vector<std::uint32_t> slots_;  // a place and 1; 0 where there is none
  std::size_t taken_ = 0;
  std::size_t last_ = 0;
};

}  // namespace foundation
