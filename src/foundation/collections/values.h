#pragma once

#include <concepts>
#include <cstdint>
#include <string_view>
#include <vector>

#include "foundation/collections/collection.h"
#include "foundation/collections/hash_table.h"

namespace foundation {

// Arrays, lists and sets of plain values: 32-bit numbers (the classes named OfLong) and addresses
// (OfPointer). They hold no references. A walk with the cursor of a list answers 0 at the
// end; range-for also gets past a 0 in the list.

template <class Value>
struct ValueKind;
template <>
struct ValueKind<std::int32_t> {
  static constexpr ClassId arrayId = 1014, setId = 1015, listId = 1016;
  static constexpr std::string_view name = "OfLong";
  static constexpr int notFound =
      Result::absent;  // what a list answers to the removal of an absent value
};
template <>
struct ValueKind<void*> {
  static constexpr ClassId arrayId = 1033, setId = 1034, listId = 1035;
  static constexpr std::string_view name = "OfPointer";
  static constexpr int notFound = -1;
};

template <class T>
class ValueArray : public KlObject {
  KL_CLASS(ValueKind<T>::arrayId)

 public:
  using Value = T;
  explicit ValueArray(int size = 0) { grow(size); }

  int size() const { return static_cast<int>(slots_.size()); }
  T at(int index) const {  // 0 outside the array
    return static_cast<std::size_t>(index) < slots_.size() ? slots_[index] : T{};
  }
  void atPut(int index, T value) { slots_.at(index) = value; }
  void grow(int count);  // by at least 1, else nothing happens
  void swap(int i, int j) { swap(i, *this, j); }
  void swap(int i, ValueArray& other, int j) { std::swap(slots_.at(i), other.slots_.at(j)); }
  // Moves the slots `from` to `end` − 1 one place up (delta 1) or down (−1).
  void shift(int from, int end, int delta);
  void clear();  // all 0; the size stays

  int indexOf(T value) const;  // −1 when absent

  auto begin() const { return slots_.begin(); }
  auto end() const { return slots_.end(); }

  void fields(Fields& fields) override;

 private:
  std::vector<T> slots_;
};

// What lists and sets of values answer; see KlCollection.
template <class T>
class ValueCollection : public KlObject {
 public:
  virtual void add(T value) = 0;
  virtual int remove(T value) = 0;  // 0, or another code when absent
  virtual void clear() = 0;
  virtual void removeDuplicates() {}
  virtual int size() const = 0;
  virtual int occurrencesOf(T value) const = 0;
  virtual std::vector<T> members() const = 0;  // as they are now

  bool includes(T value) const { return occurrencesOf(value) > 0; }
  // Both also take the collection itself.
  void addAll(const ValueCollection& others);
  void removeAll(const ValueCollection& others);
  void addAsIntegersTo(KlCollection& other) const requires std::same_as<T, std::int32_t>;
};

template <class T>
class ValueList : public ValueCollection<T> {
  KL_CLASS(ValueKind<T>::listId)

 public:
  explicit ValueList(int room = 0) { grow(room); }

  int size() const override { return static_cast<int>(members_.size()); }
  T at(int index) const {  // 0 outside the list
    return static_cast<std::size_t>(index) < members_.size() ? members_[index] : T{};
  }
  void atPut(int index, T value) { members_.at(index) = value; }

  void add(T value) override { members_.push_back(value); }
  void addFirst(T value) { addAfterIndex(-1, value); }
  void addAfterIndex(int index, T value);  // −1 inserts at the front
  void addAfter(T existing, T value) { addAfterIndex(indexOf(existing), value); }
  void addBefore(T existing, T value);  // Result::notFound when the existing one is absent
  void grow(int count);                 // room for more members

  int remove(T value) override;  // the first one; 0, or ValueKind::notFound
  void removeIndex(int index);   // the cursor keeps its index
  void removeLast();
  void removeDuplicates() override;
  void clear() override { members_.clear(); }
  void reverse();

  int occurrencesOf(T value) const override;
  int indexOf(T value) const;  // −1 when absent

  // Steps beyond an end answer 0 and leave the cursor.
  T getFirst() { return at(cursor_ = 0); }
  T getNext();
  T getPrev();
  T getLast();
  T getAfter(T value);
  T getBefore(T value);
  int getCursor() const { return cursor_; }
  void decCursor() { --cursor_; }  // after the removal of the member at the cursor

  std::vector<T> members() const override { return members_; }
  auto begin() const { return members_.begin(); }
  auto end() const { return members_.end(); }

  void fields(Fields& fields) override;

 private:
  std::vector<T> members_;
  int cursor_ = 0;
};

template <class T>
class ValueSet : public ValueCollection<T> {
  KL_CLASS(ValueKind<T>::setId)

 public:
  explicit ValueSet(int capacity = 64);  // Result::invalidSize below 1

  int size() const override { return table_.size(); }
  void add(T value) override { addIfAbsent(value); }
  bool addIfAbsent(T value);     // false when present; 0 is no member
  int remove(T value) override;  // 0, or −1 when absent
  void clear() override;
  bool contains(T value) const;
  int occurrencesOf(T value) const override { return contains(value); }

  int places() const { return table_.capacity(); }
  T memberAt(int place) const { return table_.at(place); }
  std::vector<T> members() const override;
  auto begin() const { return Members<T, ValueSet>(*this).begin(); }
  std::default_sentinel_t end() const { return {}; }

  Ref<ValueSet> unionWith(const ValueCollection<T>& other);
  Ref<ValueSet> differenceWith(const ValueCollection<T>& other);
  Ref<ValueSet> intersectionWith(const ValueCollection<T>& other);

  void reorganize() override;
  void fields(Fields& fields) override;

 private:
  int slotOf(T value) const;
  HashTable<ValueArray<T>> table_;
};

using KlArrayOfLong = ValueArray<std::int32_t>;
using KlArrayOfPointer = ValueArray<void*>;
using KlCollectionOfLong = ValueCollection<std::int32_t>;
using KlCollectionOfPointer = ValueCollection<void*>;
using KlOrdCltnOfLong = ValueList<std::int32_t>;
using KlOrdCltnOfPointer = ValueList<void*>;
using KlSetOfLong = ValueSet<std::int32_t>;
using KlSetOfPointer = ValueSet<void*>;

}  // namespace foundation
