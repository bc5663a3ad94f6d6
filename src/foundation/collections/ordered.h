#pragma once

#include "foundation/collections/collection.h"
#include "foundation/collections/one_or_many.h"

namespace foundation {

// A list of objects with a cursor: the workhorse of the engine.
//
// "Equal" members are found by their isEqual, "this very object" by identity.
class KlOrdCltn : public KlSeqCltn {
  KL_CLASS(6, 94)

 public:
  explicit KlOrdCltn(int room = 0);

  int size() const final { return static_cast<int>(members_.size()); }
  KlObject* at(int index) const final {
    return static_cast<std::size_t>(index) < members_.size() ? members_[index].get() : nullptr;
  }
  KlObject* memberAt(int place) const final { return at(place); }
  auto begin() const { return as<KlObject>(*this).begin(); }
  std::default_sentinel_t end() const { return {}; }

  void add(KlObject* object) override;
  virtual void addFirst(KlObject* object);  // the cursor keeps its index
  virtual void addLast(KlObject* object) { add(object); }
  // These set the cursor on the new member. `existing` is an equal member for addAfter, which
  // inserts at the front when there is none, and this very object for addBefore, which fails (12).
  virtual void addAfter(const KlObject* existing, KlObject* object);
  virtual void addBefore(const KlObject* existing, KlObject* object);
  void addAfter(int index, KlObject* object);  // −1 inserts at the front
  void atPut(int index, KlObject* object) { placeAt(index) = object; }
  void grow(int count);  // room for more members

  int remove(const KlObject* object) override;  // the first equal member; 0, or −1 without one
  int removeLastEqual(const KlObject* object);
  int removeIdentical(const KlObject* object);
  // The cursor stays on its member; on the follower when its member went.
  void removeIndex(int index) override;
  void removeLast();
  void removeAll(const KlCollection& others) override;
  void removeDuplicates() override;
  void clear() override;

  virtual void exchange(int i, int j);
  void reverse();

  int occurrencesOf(const KlObject* object) const override;
  int indexOf(const KlObject* object) const override;  // the first equal member; −1 without one

  // Steps beyond an end answer null and leave the cursor.
  KlObject* getFirst();
  KlObject* getNext();
  KlObject* getPrev();
  KlObject* getLast();
  KlObject* getCurrent() const { return at(cursor_); }
  // The neighbour of this very object; the cursor moves there.
  KlObject* getAfter(const KlObject* object);
  KlObject* getBefore(const KlObject* object);
  int getCursor() const { return cursor_; }
  void setCursor(int index) { cursor_ = index; }

  void fields(Fields& fields) override;

 private:
  Ref<KlObject>& placeAt(int index);  // std::out_of_range without one
  void insert(int index, KlObject* object);
  // Of this very object, first looked for at the cursor; −1 when absent.
  int positionOf(const KlObject* object) const;
  template <class Condition>
  void removeWhere(Condition condition);

  OneOrMany<Ref<KlObject>> members_;
  int cursor_ = 0;
};

class KlStack : public KlOrdCltn {
  KL_CLASS(132, 94)

 public:
  using KlOrdCltn::KlOrdCltn;
  void push(KlObject* object) { add(object); }
  KlObject* top() { return getLast(); }
  Ref<KlObject> pop();  // null when empty
};

}  // namespace foundation
