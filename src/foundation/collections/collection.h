#pragma once

#include <cstddef>
#include <iterator>
#include <vector>

#include "foundation/core/object.h"

namespace foundation {

// What every collection of objects answers. It holds one reference on each member, and is walked by
// range-for. The lists that callers of the engine's interface walk also have a cursor of their own.
class KlCollection : public KlObject {
  KL_CLASS(1, 94)

 public:
  virtual void add(KlObject* object);
  // Removes a member that is equal to the object. Answers 0, or another code when there is none.
  virtual int remove(const KlObject* object);
  virtual void clear();
  // Keeps the first of several places of one object.
  virtual void removeDuplicates() {}
  virtual int size() const;
  bool isEmpty() const { return size() == 0; }

  virtual int occurrencesOf(const KlObject* object) const;
  virtual bool includes(const KlObject* object) const { return occurrencesOf(object) > 0; }

  // Both also take the collection itself.
  void addAll(const KlCollection& others);
  virtual void removeAll(const KlCollection& others);

  // The members as they are now, for loops that change the collection.
  std::vector<Ref<KlObject>> members() const;

  // The members stand at places from 0 to places() − 1; a place may be empty.
  virtual int places() const { return size(); }
  virtual KlObject* memberAt(int place) const;

  void printOn(std::ostream& out) const override;
};

// A collection whose members have a position.
class KlSeqCltn : public KlCollection {
 public:
  virtual KlObject* at(int index) const;  // null outside
  virtual int indexOf(const KlObject* object) const;
  virtual void removeIndex(int index);

  KlObject* memberAt(int place) const override { return at(place); }
};

// The members of a collection for a range-for loop, as the class that they are known to have:
//
//   for (GsNode* node : as<GsNode>(nodes)) …
//
// Empty places are left out. The loop stands on a place, not on a member, and so survives changes.
template <class Value, class Collection>
class Members {
 public:
  explicit Members(const Collection& collection) : collection_(&collection) {}

  class Iterator {
   public:
    using value_type = Value;
    using difference_type = std::ptrdiff_t;
    explicit Iterator(const Collection* collection) : collection_(collection) { skipEmpty(); }
    Value operator*() const { return static_cast<Value>(collection_->memberAt(place_)); }
    Iterator& operator++() {
      ++place_;
      skipEmpty();
      return *this;
    }
    bool operator==(std::default_sentinel_t) const { return place_ >= collection_->places(); }

   private:
    void skipEmpty() {
      while (place_ < collection_->places() && !collection_->memberAt(place_)) ++place_;
    }
    const Collection* collection_;
    int place_ = 0;
  };

  Iterator begin() const { return Iterator(collection_); }
  std::default_sentinel_t end() const { return {}; }

 private:
  const Collection* collection_;
};

template <class Member, class Collection>
Members<Member*, Collection> as(const Collection& collection) {
  return Members<Member*, Collection>(collection);
}

}  // namespace foundation
