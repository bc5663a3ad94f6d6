#pragma once

#include <vector>

#include "foundation/collections/collection.h"

namespace foundation {

// A member of such a list in files of before 13.09.1996.
class KlDoubleLinkedObject : public KlObject {
  KL_CLASS(1017)

 public:
  ~KlDoubleLinkedObject() override;

  void fields(Fields& fields) override;

 private:
  friend class KlDoubleLinkedList;
  KlDoubleLinkedObject* prev_ = nullptr;
  Ref<KlDoubleLinkedObject> next_;
  Ref<KlObject> object_;
};

// A short list, or the form that a long one has in files. Whoever adds an object sees to it that it
// is there once.
class KlDoubleLinkedList : public KlCollection {
  KL_CLASS(1006, 1006, 94)

 public:
  int size() const override { return static_cast<int>(members_.size()); }
  KlObject* memberAt(int place) const override { return members_[place].object.get(); }
  auto begin() const { return as<KlObject>(*this).begin(); }
  std::default_sentinel_t end() const { return {}; }

  void add(KlObject* object) override { insert(size(), object); }  // at the end
  // Nothing when the existing object is no member.
  void addAfter(const KlObject* existing, KlObject* object);
  void addBefore(const KlObject* existing, KlObject* object);
  int remove(const KlObject* object) override;  // 0, or Result::absent when absent
  void clear() override { members_.clear(); }
  int occurrencesOf(const KlObject* object) const override { return placeOf(object) < size(); }

  void fields(Fields& fields) override;
  void reorganize() override;

 private:
  // Files tell the number of holders, and older readers let go of each member twice.
  struct Member {
    Ref<KlObject> object;
    Ref<KlObject> again = object;
  };
  int placeOf(const KlObject* object) const;  // size() when absent
  void insert(int place, KlObject* object);

  std::vector<Member> members_;
  Ref<KlDoubleLinkedObject> loadedFirst_;  // of an old file, until reorganize
};

}  // namespace foundation
