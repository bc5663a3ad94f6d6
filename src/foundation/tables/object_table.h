#pragma once

#include <cstdint>
#include <optional>
#include <unordered_map>
#include <vector>

#include "foundation/collections/dictionary.h"

namespace foundation {

// The two ways in which users name an object. A table uses one of them.
struct ObjectID {
  std::int32_t number = 0;
  KlString name;
};

// Objects of one group by their IDs; it holds them. An ordered table is walked in the order in
// which the objects came.
class KlObjectTable : public KlObject {
  KL_CLASS(1, 1300)

 public:
  int getNumObjects() const { return dictionary_->size(); }
  KlObject* getFirstObject() { return valueOf(dictionary_->getFirst()); }
  KlObject* getNextObject() { return valueOf(dictionary_->getNext()); }
  // The objects as they are now, for loops that change the table.
  std::vector<Ref<KlObject>> objects() const;

  KlObject* getObject(const ObjectID& id) const;  // null when absent
  bool contains(const KlObject* object) const;    // this very one
  // Answers 0. For an absent object the ID is 0 or empty; an ordered table by numbers answers −1
  // and leaves it.
  virtual int getID(const KlObject* object, ObjectID& id) const;

  // Enters an object. A library table chooses the ID and tells it.
  virtual void addObject(KlObject* object, ObjectID& id) { addObjectWithID(object, id); }
  // Does nothing when the ID is taken.
  virtual void addObjectWithID(KlObject* object, const ObjectID& id);
  // Puts another object in the place of one. 0, or −1 when the ID names none.
  int changeObjectAtID(KlObject* object, const ObjectID& id);
  void delObjectAtID(const ObjectID& id);
  int removeObject(const KlObject* object);  // 0, or Result::absent when absent
  // Drops the objects that nobody else holds.
  void removeUnreferenced();

  // Takes over the objects of another table; for a taken ID only with `replace`.
  void merge(const KlObjectTable& other, bool replace);
  // Enters an object under the ID that another one has in another table.
  void addWithKeyOf(const KlObjectTable& source, const KlObject* sourceObject, KlObject* object);

  void printOn(std::ostream& out) const override;
  void fields(Fields& fields) override;
  void reorganize() override;

 protected:
  void start(bool ordered) { dictionary_ = newDictionary(ordered); }
  bool isOrdered() const { return dictionary_->isKindOf(KlOrdDictionary::kind); }
  // The entry of this very object, else of the first equal one, or null.
  KlAssociation* entryOf(const KlObject* object) const;

  virtual Ref<KlSet> newDictionary(bool ordered) const = 0;
  virtual Ref<KlAssociation> newEntry(const ObjectID& id, KlObject* object) const = 0;
  virtual KlAssociation* entryAt(const ObjectID& id) const = 0;  // null when absent
  virtual ObjectID idOf(const KlAssociation& entry) const = 0;
  const KlSet& dictionary() const { return *dictionary_; }

 private:
  static KlObject* valueOf(KlObject* entry) {
    return entry ? static_cast<KlAssociation*>(entry)->getValue() : nullptr;
  }
  void forgetEntries();

  Ref<KlSet> dictionary_;  // a KlDictionary or a KlOrdDictionary
  // The ways from an object to its entry. Mostly it is the newest one that gets another ID or goes
  // again; the map is made when another is first asked for.
  KlAssociation* newest_ = nullptr;
  mutable std::optional<std::unordered_map<const KlObject*, KlAssociation*>> entries_;
};

// By numbers.
class KlNumObjTable : public KlObjectTable {
  KL_CLASS(61, 1300)

 public:
  explicit KlNumObjTable(bool ordered = false) { start(ordered); }
  int getID(const KlObject* object, ObjectID& id) const override;

 protected:
  Ref<KlSet> newDictionary(bool ordered) const override;
  Ref<KlAssociation> newEntry(const ObjectID& id, KlObject* object) const override;
  KlAssociation* entryAt(const ObjectID& id) const override;
  ObjectID idOf(const KlAssociation& entry) const override;
};

// By numbers that the table hands out: 1, 2, 3 …
class KlLibObjTable : public KlNumObjTable {
  KL_CLASS(60, 1300)

 public:
  using KlNumObjTable::KlNumObjTable;
  void addObject(KlObject* object, ObjectID& id) override;
  void addObjectWithID(KlObject* object, const ObjectID& id) override;
  void fields(Fields& fields) override;

 private:
  std::int32_t nextNumber_ = 1;
};

// By numbers that the user chooses.
class KlUserNumTable : public KlNumObjTable {
  KL_CLASS(72, 1300)

 public:
  using KlNumObjTable::KlNumObjTable;
};

// By names that the user chooses.
class KlUserStrTable : public KlObjectTable {
  KL_CLASS(73, 1300)

 public:
  explicit KlUserStrTable(bool ordered = false) { start(ordered); }

 protected:
  Ref<KlSet> newDictionary(bool ordered) const override;
  Ref<KlAssociation> newEntry(const ObjectID& id, KlObject* object) const override;
  KlAssociation* entryAt(const ObjectID& id) const override;
  ObjectID idOf(const KlAssociation& entry) const override;
};

}  // namespace foundation
