/*
 * Stores objects in counted slots, and bytes in a plain vector. The object array is lenient about
 * growth and ignores counts below 1, while the byte array reports bad sizes and positions as
 * errors before it touches its storage.
 */
#include "foundation/collections/array.h"

#include <algorithm>

#include "foundation/collections/shift_slots.h"
#include "foundation/core/error.h"
#include "foundation/core/fields.h"

namespace foundation {

void KlArrayOfObj::atPutAndGrow(int index, KlObject* object) {
  // With 3 slots and index 5 this adds 3, leaving slots 3 and 4 empty. For an index already
  // inside, the count is 0 or less and nothing grows.
  grow(index - size() + 1);
  atPut(index, object);
}

void KlArrayOfObj::grow(int count) {
  if (count > 0) slots_.resize(slots_.size() + static_cast<std::size_t>(count));
}

void KlArrayOfObj::shift(int from, int end, int delta) { shiftSlots(slots_, from, end, delta); }

void KlArrayOfObj::releaseAll() {
  // The old references are dropped only when `released` goes out of scope. By then the array holds
  // empty slots, so an object's destructor that looks here finds no half-released state. The size
  // stays the same.
  std::vector<Ref<KlObject>> released(slots_.size());
  slots_.swap(released);
}

int KlArrayOfObj::indexOf(const KlObject* object) const {
  // Compares addresses, not isEqual, so null finds the first empty slot.
  const auto found = std::ranges::find(slots_, object, &Ref<KlObject>::get);
  return found == slots_.end() ? -1 : static_cast<int>(found - slots_.begin());
}

int KlArrayOfObj::occurrencesOf(const KlObject* object) const {
  return static_cast<int>(std::ranges::count(slots_, object, &Ref<KlObject>::get));
}

void KlArrayOfObj::fields(Fields& f) {
  f.elements(slots_, [&](Ref<KlObject>& slot) { f.ref(slot); });
}

KlArrayOfChar::KlArrayOfChar(int size) {
  if (size < 0) fail(Result::invalidSize, this, "KlArrayOfChar::KlArrayOfChar: invalid size");
  bytes_.resize(static_cast<std::size_t>(size));
}

std::size_t KlArrayOfChar::checked(int position) const {
  // Must precede the cast, which would turn a negative position into a huge one.
  if (position < 0 || position >= size())
    fail(Result::positionOutOfRange, this, "KlArrayOfChar::at: pos out of range");
  return static_cast<std::size_t>(position);
}

void KlArrayOfChar::resize(int newSize) {
  // Shrinking is allowed and drops the bytes at the end, but emptying the array is left to clear.
  if (newSize <= 0) fail(Result::cannotGrow, this, "KlArrayOfChar::resize: invalid newSize");
  bytes_.resize(static_cast<std::size_t>(newSize));
}

void KlArrayOfChar::grow(int count) {
  if (count <= 0) fail(Result::cannotGrow, this, "KlArrayOfChar::grow: invalid count");
  bytes_.resize(bytes_.size() + static_cast<std::size_t>(count));
}

bool KlArrayOfChar::isEqual(const KlObject* other) const {
  // The cast also yields null for a null `other`, so both that and a foreign class are unequal.
  const KlArrayOfChar* array = dynamic_cast<const KlArrayOfChar*>(other);
  if (!array) return false;
  const auto text = [](const std::vector<std::uint8_t>& bytes) {
    return std::ranges::subrange(bytes.begin(), std::ranges::find(bytes, 0));
  };
  return std::ranges::equal(text(bytes_), text(array->bytes_));
}

std::uint32_t KlArrayOfChar::hash() const {
  std::uint32_t result = static_cast<std::uint32_t>(size());
  for (const std::uint8_t byte : bytes_) {
    result ^= static_cast<std::uint32_t>(static_cast<std::int8_t>(byte));
  }
  return result;
}

}  // namespace foundation
