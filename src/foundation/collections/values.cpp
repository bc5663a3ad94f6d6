/*
 * Implements the arrays, lists and sets of plain values once as templates and instantiates them at
 * the end for 32-bit numbers and addresses. Arrays and lists work directly on a vector, while a
 * set finds its slot by hash and takes 0 as the mark of an empty one, so 0 can't be a member. Bulk
 * operations walk a copy of the other collection's members and go through the virtual add and
 * remove. A loaded set needs reorganize before its slots match the hashes.
 */
#include "foundation/collections/values.h"

#include <algorithm>
#include <string>
#include <unordered_set>

#include "foundation/collections/shift_slots.h"
#include "foundation/core/boxes.h"
#include "foundation/core/error.h"
#include "foundation/core/fields.h"

namespace foundation {
namespace {

void valueFields(Fields& f, std::int32_t& value) { f.i32(value); }

// Files keep the low 32 bits of an address: a number that means nothing in another run.
void valueFields(Fields& f, void*& value) {
  std::int32_t number = static_cast<std::int32_t>(reinterpret_cast<std::intptr_t>(value));
  f.i32(number);
  // Only loading writes back; saving would otherwise cut the live address to its low half. The
  // number is widened with its sign: −16 becomes an address whose upper bits are all set.
  if (f.loading()) value = reinterpret_cast<void*>(static_cast<std::intptr_t>(number));
}

template <class Range, class T>
int indexIn(const Range& values, T value) {
  const auto found = std::ranges::find(values, value);
  return found == values.end() ? -1 : static_cast<int>(found - values.begin());
}

template <class T>
[[noreturn]] void failIn(const char* kind, int code, const KlObject* origin, const char* message) {
  // For numbers, "KlOrdCltn" and "::removeLast: empty" give "KlOrdCltnOfLong::removeLast: empty".
  fail(code, origin, kind + std::string(ValueKind<T>::name) + message);
}

}  // namespace

template <class T>
void ValueArray<T>::grow(int count) {
  // New slots hold 0. A negative count must not reach the cast, which would make it huge.
  if (count > 0) slots_.resize(slots_.size() + static_cast<std::size_t>(count));
}

template <class T>
void ValueArray<T>::shift(int from, int end, int delta) {
  // In 1, 2, 3, 4 a shift from 1 to end 3 by 1 gives 1, 0, 2, 3: the 4 is gone.
  shiftSlots(slots_, from, end, delta);
}

template <class T>
void ValueArray<T>::clear() {
  std::ranges::fill(slots_, T{});
}

template <class T>
int ValueArray<T>::indexOf(T value) const {
  return indexIn(slots_, value);
}

template <class T>
void ValueArray<T>::fields(Fields& f) {
  f.elements(slots_, [&](T& slot) { valueFields(f, slot); });
}

template <class T>
void ValueCollection<T>::addAll(const ValueCollection& others) {
  // members() answers a copy, so a list can be added to itself: 1, 2 becomes 1, 2, 1, 2 and the
  // walk ends.
  for (const T member : others.members()) add(member);
}

template <class T>
void ValueCollection<T>::removeAll(const ValueCollection& others) {
  // A list loses one occurrence for each value in the others: 5, 5, 7 without a single 5 leaves 5,
  // 7.
  for (const T member : others.members()) remove(member);
}

template <class T>
void ValueCollection<T>::addAsIntegersTo(
    KlCollection& other) const requires std::same_as<T, std::int32_t> {
  // The temporary Ref holds the new number until add has returned.
  for (const T member : members()) other.add(make<KlInteger>(member).get());
}

template <class T>
void ValueList<T>::addAfterIndex(int index, T value) {
  // Indexes beyond the ends are clamped: −1 or less inserts at the front, size() or more appends.
  // Hence addAfter with an absent value inserts at the front.
  members_.insert(members_.begin() + std::clamp(index + 1, 0, size()), value);
}

template <class T>
void ValueList<T>::addBefore(T existing, T value) {
  const int index = indexOf(existing);
  if (index < 0) failIn<T>("KlOrdCltn", 12, this, "::addBefore: object not found");
  // With the existing value at 2, the new one is inserted after 1 and takes place 2; the existing
  // one moves to 3.
  addAfterIndex(index - 1, value);
}

template <class T>
void ValueList<T>::grow(int count) {
  // Reserves memory only; the size stays, unlike in ValueArray.
  if (count > 0) members_.reserve(members_.size() + static_cast<std::size_t>(count));
}

template <class T>
int ValueList<T>::remove(T value) {
  const int index = indexOf(value);
  if (index < 0) return ValueKind<T>::notFound;
  removeIndex(index);
  return 0;
}

template <class T>
void ValueList<T>::removeIndex(int index) {
  if (index < 0 || index >= size()) {
    failIn<T>("KlOrdCltn", 146, this, "::removeIndex: index out of range");
  }
  // The cursor now points to the follower if its own member went. After decCursor, getNext answers
  // that follower instead of passing over it.
  members_.erase(members_.begin() + index);
}

template <class T>
void ValueList<T>::removeLast() {
  if (members_.empty()) failIn<T>("KlOrdCltn", 12, this, "::removeLast: empty");
  members_.pop_back();
}

template <class T>
void ValueList<T>::removeDuplicates() {
  std::unordered_set<T> seen;
  // A value is erased when the insertion finds it already seen, so the first of each stays: 3, 1,
  // 3 becomes 3, 1.
  std::erase_if(members_, [&](T member) { return !seen.insert(member).second; });
}

template <class T>
void ValueList<T>::reverse() {
  std::ranges::reverse(members_);
}

template <class T>
int ValueList<T>::occurrencesOf(T value) const {
  return static_cast<int>(std::ranges::count(members_, value));
}

template <class T>
int ValueList<T>::indexOf(T value) const {
  return indexIn(members_, value);
}

template <class T>
T ValueList<T>::getNext() {
  // size() is an int, so an empty list compares with −1 and the cursor stays.
  return cursor_ < size() - 1 ? at(++cursor_) : T{};
}

template <class T>
T ValueList<T>::getPrev() {
  return cursor_ > 0 ? at(--cursor_) : T{};
}

template <class T>
T ValueList<T>::getLast() {
  return members_.empty() ? T{} : at(cursor_ = size() - 1);
}

template <class T>
T ValueList<T>::getAfter(T value) {
  const int index = indexOf(value);
  // Of several equal values the first counts: in 4, 9, 4, 7 the one after 4 is 9.
  return index < 0 || index == size() - 1 ? T{} : at(cursor_ = index + 1);
}

template <class T>
T ValueList<T>::getBefore(T value) {
  const int index = indexOf(value);
  return index <= 0 ? T{} : at(cursor_ = index - 1);
}

template <class T>
void ValueList<T>::fields(Fields& f) {
  f.elements(members_, [&](T& member) { valueFields(f, member); });
  // Zeros are dropped on loading: 5, 0, 7 comes back as 5, 7.
  if (f.loading()) std::erase(members_, T{});
}

template <class T>
ValueSet<T>::ValueSet(int capacity) : table_(capacity) {
  if (!table_.isSound(capacity))
    failIn<T>("KlSet", Result::invalidSize, this, "::setCapacity: invalid size");
}

template <class T>
int ValueSet<T>::slotOf(T value) const {
  return table_.findSlot(hashOf(value), [&](T member) { return member == value; });
}

template <class T>
bool ValueSet<T>::contains(T value) const {
  // 0 is turned away before the search, since an empty slot also reads as 0.
  return value && table_.at(slotOf(value));
}

template <class T>
bool ValueSet<T>::addIfAbsent(T value) {
  return value && table_.fillIfEmpty(slotOf(value), value);
}

template <class T>
int ValueSet<T>::remove(T value) {
  return value && table_.removeAt(slotOf(value)) ? 0 : -1;
}

template <class T>
void ValueSet<T>::clear() {
  table_.setCapacity(table_.emptyCapacity);
}

template <class T>
std::vector<T> ValueSet<T>::members() const {
  std::vector<T> all;
  for (const T member : *this) all.push_back(member);
  return all;
}

template <class T>
Ref<ValueSet<T>> ValueSet<T>::unionWith(const ValueCollection<T>& other) {
  Ref<ValueSet> all = make<ValueSet>();
  all->addAll(*this);
  all->addAll(other);
  return all;
}

template <class T>
Ref<ValueSet<T>> ValueSet<T>::differenceWith(const ValueCollection<T>& other) {
  Ref<ValueSet> rest = make<ValueSet>();
  rest->addAll(*this);
  rest->removeAll(other);
  return rest;
}

template <class T>
Ref<ValueSet<T>> ValueSet<T>::intersectionWith(const ValueCollection<T>& other) {
  Ref<ValueSet> common = make<ValueSet>();
  for (const T member : *this) {
    if (other.includes(member)) common->add(member);
  }
  return common;
}

template <class T>
void ValueSet<T>::reorganize() {
  // The table starts anew and hands over its former array, which the Ref keeps alive during the
  // walk. Its empty slots come along as 0, and add ignores them.
  const Ref<ValueArray<T>> loaded = table_.setCapacity(table_.emptyCapacity);
  for (const T member : *loaded) add(member);
}

template <class T>
void ValueSet<T>::fields(Fields& f) {
  f.required(table_.array());
  if (f.loading()) f.archive().addToReorganize(this, Archive::setsFirst);
}

// The definitions above are visible only here, so another value type needs its own lines below,
// besides a ValueKind and a matching valueFields.
template class ValueArray<std::int32_t>;
template class ValueArray<void*>;
template class ValueCollection<std::int32_t>;
template class ValueCollection<void*>;
template class ValueList<std::int32_t>;
template class ValueList<void*>;
template class ValueSet<std::int32_t>;
template class ValueSet<void*>;

}  // namespace foundation
