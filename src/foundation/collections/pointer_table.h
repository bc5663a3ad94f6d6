#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <vector>

namespace foundation {

// Finds objects by something that they tell themselves, such as their ID, in 12 to 18 bytes for
// each. The table only points to them. `Hash` answers the hash of an object, which stays the same
// while that is here.
template <class T, auto Hash>
class PointerTable {
 public:
  // The first match among the objects of that hash; null without one.
  template <class Matches>
  T* find(std::uint32_t hash, const Matches& matches) const {
    if (slots_.empty()) return nullptr;
    std::size_t slot = homeOf(hash);
    while (slots_[slot] && !matches(*slots_[slot])) slot = behind(slot);
    return slots_[slot];
  }

  // Adding the next one can't fail then.
  void makeRoom() {
    if (3 * (size_ + 1) > 2 * slots_.size()) grow();
  }
  void add(T& object) {
    makeRoom();
    put(object);
    ++size_;
  }

  // Takes this very object out, once; false when it isn't here.
  bool remove(const T& object) {
    if (slots_.empty()) return false;
    std::size_t hole = homeOf(Hash(object));
    while (slots_[hole] && slots_[hole] != &object) hole = behind(hole);
    if (!slots_[hole]) return false;
    // Those behind it move up, unless that would put them before their home.
    for (std::size_t slot = behind(hole); slots_[slot]; slot = behind(slot)) {
      const std::size_t home = homeOf(Hash(*slots_[slot]));
      if (distance(home, slot) < distance(hole, slot)) continue;
      slots_[hole] = slots_[slot];
      hole = slot;
    }
    slots_[hole] = nullptr;
    --size_;
    return true;
  }

  std::size_t size() const { return size_; }
  void clear() { *this = {}; }
  template <class Visit>
  void forEach(const Visit& visit) const {
    for (T* const object : slots_) {
      if (object) visit(*object);
    }
  }

 private:
  void put(T& object) {
    std::size_t slot = homeOf(Hash(object));
    while (slots_[slot]) slot = behind(slot);
    slots_[slot] = &object;
  }
  void grow() {
    std::vector<T*> former(std::max<std::size_t>(slots_.size() + slots_.size() / 2, 8));
    former.swap(slots_);
    for (T* const object : former) {
      if (object) put(*object);
    }
  }

  std::size_t homeOf(std::uint32_t hash) const {
    return (hash * 0x9E3779B97F4A7C15u >> 32) * slots_.size() >> 32;
  }
  std::size_t behind(std::size_t slot) const { return slot + 1 < slots_.size() ? slot + 1 : 0; }
  std::size_t distance(std::size_t from, std::size_t to) const {
    return from <= to ? to - from : to + slots_.size() - from;
  }

  std::vector<T*> slots_;
  std::size_t size_ = 0;
};

}  // namespace foundation
