#pragma once

#include <bit>
#include <cstddef>
#include <cstdint>
#include <vector>

namespace foundation {

// Finds places in a list by a hash of what stands there, in some eight bytes for each.
//
// Whoever empties a place need not say so: a search then passes it by, and what comes later may
// take its slot. An index that is full is filled anew, and loses what it has of such places.
class PlaceIndex {
 public:
  bool isFull() const { return 3 * taken_ >= 2 * slots_.size(); }
  void startAnew(std::size_t places) {
    slots_.assign(std::bit_ceil(2 * places + 8), 0);
    taken_ = 0;
  }

  // `isEmpty(place)` tells whether nothing stands there any more. It is asked only where many have
  // the same hash, as objects have that come and go at one address.
  template <class IsEmpty>
  void add(std::uint32_t hash, int place, IsEmpty isEmpty) {
    constexpr int kUsualTries = 8;
    const std::uint32_t entry = static_cast<std::uint32_t>(place) + 1;
    std::size_t slot = home(hash);
    for (int tries = 1; slots_[slot] != 0; slot = next(slot), ++tries) {
      if (tries < kUsualTries) continue;
      if (slots_[slot] != entry && !isEmpty(static_cast<int>(slots_[slot] - 1))) continue;
      slots_[slot] = entry;
      last_ = kNone;
      return;
    }
    slots_[slot] = entry;
    last_ = slot;
    ++taken_;
  }
  // Undoes the last `add`, unless others have come to rely on its slot.
  void takeBack() {
    if (last_ == kNone) return;
    slots_[last_] = 0;
    last_ = kNone;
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
  static constexpr std::size_t kNone = SIZE_MAX;

  std::size_t home(std::uint32_t hash) const {
    return hash * 0x9E3779B97F4A7C15u >> 32 & (slots_.size() - 1);
  }
  std::size_t next(std::size_t slot) const { return (slot + 1) & (slots_.size() - 1); }

  std::vector<std::uint32_t> slots_;  // a place and 1; 0 where there is none
  std::size_t taken_ = 0;
  std::size_t last_ = kNone;  // the slot that the last `add` has filled
};

}  // namespace foundation
