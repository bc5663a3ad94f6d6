#pragma once

#include <bit>
#include <cstdint>
#include <utility>

#include "foundation/core/object.h"

namespace foundation {

inline std::uint32_t hashOf(const KlObject* member) { return member->hash(); }
inline std::uint32_t hashOf(std::int32_t member) { return static_cast<std::uint32_t>(member); }
inline std::uint32_t hashOf(const void* member) {
  const std::uint64_t address = reinterpret_cast<std::uintptr_t>(member);
  return static_cast<std::uint32_t>(address ^ address >> 32);
}

// An open hash table over an array (KlArrayOfObj or a ValueArray), whose empty slots hold null or
// 0.
//
// Sets and dictionaries are walked in the order of the slots. That order is visible, so it must
// stay as it is: the place of a hash, the search downwards, and doubling above half full.
//
// What a member is compared with is up to the caller: `matches(member)`.
template <class Array>
class HashTable {
 public:
  using Member = typename Array::Value;
  static constexpr int emptyCapacity = 64;  // of a table that starts anew

  // The capacity is rounded up to a power of two. The owner refuses one that is not sound.
  explicit HashTable(int capacity) { setCapacity(isSound(capacity) ? capacity : 1); }
  static constexpr bool isSound(int capacity) { return capacity >= 1 && capacity <= 1 << 30; }

  int size() const { return count_; }
  int capacity() const { return slots_->size(); }
  Member at(int slot) const { return slots_->at(slot); }

  // Empties the table and gives it a new array. Answers the old one.
  Ref<Array> setCapacity(int capacity) {
    count_ = 0;
    const std::uint32_t size = std::bit_ceil(static_cast<std::uint32_t>(capacity));
    return std::exchange(slots_, make<Array>(static_cast<int>(size)));
  }

  // The slot of the first match, or the empty one where the search ends.
  template <class Matches>
  int findSlot(std::uint32_t hash, Matches matches) const {
    int slot = hashIndex(hash);
    for (Member member; (member = at(slot)) && !matches(member);) slot = before(slot);
    return slot;
  }

  // Both take a slot that findSlot gave.
  //
  // Puts a member into an empty slot, and doubles the table when more than half of it is taken.
  // False when the slot is taken.
  bool fillIfEmpty(int slot, Member member) {
    if (at(slot)) return false;
    slots_->atPut(slot, member);
    if (++count_ > capacity() / 2) grow();
    return true;
  }

  // Empties a slot and moves the members behind it up, so that every search still finds them. False
  // when it is empty.
  bool removeAt(int slot) {
    if (!at(slot)) return false;
    int hole = slot;
    for (int i = before(slot); at(i); i = before(i)) {
      const int home = hashIndex(hashOf(at(i)));
      const bool reachable = i < hole ? i <= home && home < hole : i <= home || home < hole;
      if (reachable) continue;
      slots_->swap(i, *slots_, hole);
      hole = i;
    }
    --count_;
    slots_->atPut(hole, Member{});
    return true;
  }

  // For archives. A loaded array can be walked, but not searched before the set has rebuilt itself.
  Ref<Array>& array() { return slots_; }

 private:
  void grow() {
    const int members = count_;
    const Ref<Array> old = setCapacity(2 * capacity());
    for (int i = 0; i < old->size(); ++i) {
      if (!old->at(i)) continue;
      slots_->swap(findSlot(hashOf(old->at(i)), [](Member) { return false; }), *old, i);
    }
    count_ = members;
  }

  int hashIndex(std::uint32_t hash) const {
    const std::uint32_t size = static_cast<std::uint32_t>(capacity());
    const int hashBits = std::bit_width(size);
    return static_cast<int>((hash * 0x9E3779B9u >> (32 - hashBits)) & (size - 1));
  }
  int before(int slot) const { return (slot - 1) & (capacity() - 1); }

  Ref<Array> slots_;
  int count_ = 0;
};

}  // namespace foundation
