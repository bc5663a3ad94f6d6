#pragma once

#include <algorithm>
#include <vector>

namespace foundation {

// Moves the slots `from` to `end` − 1 one place up (delta 1) or down (−1). The slot left behind is
// emptied, and what stood in the way is gone. Nothing happens when they have no room.
template <class Slot>
void shiftSlots(std::vector<Slot>& slots, int from, int end, int delta) {
  const int size = static_cast<int>(slots.size());
  if (delta > 0 && end > 0 && end < size) {
    std::rotate(slots.begin() + from, slots.begin() + end, slots.begin() + end + 1);
    slots[from] = Slot{};
  } else if (delta < 0 && end > 0 && end <= size) {
    std::rotate(slots.begin() + from - 1, slots.begin() + from, slots.begin() + end);
    slots[end - 1] = Slot{};
  }
}

}  // namespace foundation
