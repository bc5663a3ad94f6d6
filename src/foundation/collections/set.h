#pragma once

#include <unordered_map>

#include "foundation/collections/array.h"
#include "foundation/collections/hash_table.h"

namespace foundation {

class KlOrdCltn;

// Objects of which no two are equal, found through their hash and isEqual.
class KlSet : public KlCollection {
  KL_CLASS(9, 9)

 public:
  explicit KlSet(int capacity = 64);  // Result::invalidSize below 1

  int size() const override { return table_.size(); }
  void add(KlObject* object) override { addIfAbsent(object); }
  // False when an equal member is there, which stays. Null is no member.
  virtual bool addIfAbsent(KlObject* object);
  int remove(const KlObject* object) override;  // 0, or −1 when absent
  void clear() override;

  // The member that is equal to the object, or null.
  KlObject* find(const KlObject* object) const;
  // The same without an object to compare with: `matches(member)` tells.
  template <class Matches>
  KlObject* find(std::uint32_t hash, Matches matches) const {
    return table_.at(table_.findSlot(hash, matches));
  }
  bool contains(const KlObject* object) const { return find(object) != nullptr; }
  bool includes(const KlObject* object) const final { return contains(object); }
  int occurrencesOf(const KlObject* object) const override { return contains(object); }

  int places() const override { return table_.capacity(); }
  KlObject* memberAt(int place) const override { return table_.at(place); }
  auto begin() const { return as<KlObject>(*this).begin(); }
  std::default_sentinel_t end() const { return {}; }

  Ref<KlSet> unionWith(const KlCollection& other);
  Ref<KlSet> differenceWith(const KlCollection& other);
  Ref<KlSet> intersectionWith(const KlCollection& other);

  // Keeps only the associations whose value somebody holds besides them.
  virtual void removeUnreferenced();

  void reorganize() override;  // completes a loaded set
  void fields(Fields& fields) override;

 private:
  int slotOf(const KlObject* object) const;

  HashTable<KlArrayOfObj> table_;
};

// A set that is walked in the order in which its members were added.
class KlOrdSet : public KlSet {
 public:
  static constexpr ClassId classId = 1004;
  ClassId isA() const override { return classId; }

  explicit KlOrdSet(int capacity = 64);
  ~KlOrdSet() override;

  bool addIfAbsent(KlObject* object) override;
  int remove(const KlObject* object) override;
  void clear() override;

  int places() const override;
  KlObject* memberAt(int place) const override;

  void fields(Fields& fields) override;

 private:
  void removeFromOrder(const KlObject* member);
  void closeGaps();

  Ref<KlOrdCltn> orderList_;
  // Where the members of a long list stand. In use once some have left gaps there.
  std::unordered_map<const KlObject*, int> placeOf_;
  int first_ = 0;  // the place of the first member
};

}  // namespace foundation
