#pragma once

#include <cstdint>
#include <utility>
#include <vector>

#include "foundation/collections/collection.h"

namespace foundation {

// Slots for objects, which may be empty (null). It grows on demand and never shrinks.
class KlArrayOfObj : public KlCollection {
  KL_CLASS(4, 94)

 public:
  using Value = KlObject*;
  explicit KlArrayOfObj(int size = 0) { grow(size); }

  int size() const final { return static_cast<int>(slots_.size()); }
  KlObject* at(int index) const {  // null outside the array
    return static_cast<std::size_t>(index) < slots_.size() ? slots_[index].get() : nullptr;
  }
  void atPut(int index, KlObject* object) { slots_.at(index) = object; }
  void atPutAndGrow(int index, KlObject* object);
  void grow(int count);  // by at least 1, else nothing happens
  void swap(int i, int j) { swap(i, *this, j); }
  void swap(int i, KlArrayOfObj& other, int j) { std::swap(slots_.at(i), other.slots_.at(j)); }
  // Moves the slots `from` to `end` − 1 one place up (delta 1) or down (−1).
  void shift(int from, int end, int delta);
  void releaseAll();

  int indexOf(const KlObject* object) const;  // of this very object; −1 when absent
  int occurrencesOf(const KlObject* object) const override;

  KlObject* memberAt(int place) const final { return at(place); }
  auto begin() const { return as<KlObject>(*this).begin(); }
  std::default_sentinel_t end() const { return {}; }

  void fields(Fields& fields) override;

 private:
  std::vector<Ref<KlObject>> slots_;
};

// Bytes. A position outside the array is Result::positionOutOfRange.
class KlArrayOfChar : public KlCollection {
  KL_CLASS(2, 94)

 public:
  explicit KlArrayOfChar(int size = 0);  // Result::invalidSize when negative

  int size() const override { return static_cast<int>(bytes_.size()); }
  std::uint8_t at(int position) const { return bytes_[checked(position)]; }
  void atPut(int position, std::uint8_t byte) { bytes_[checked(position)] = byte; }
  // New bytes are 0. A size or count below 1 is Result::cannotGrow.
  void resize(int newSize);
  void grow(int count);
  void assign(const KlArrayOfChar& other) { bytes_ = other.bytes_; }
  void clear() override { bytes_.clear(); }

  // Equal are arrays with the same bytes up to the first zero, or up to the end.
  bool isEqual(const KlObject* other) const override;
  std::uint32_t hash() const override;

 private:
  std::size_t checked(int position) const;

  std::vector<std::uint8_t> bytes_;
};

}  // namespace foundation
