#pragma once

#include <cstdint>
#include <deque>
#include <limits>
#include <optional>
#include <vector>

#include "foundation/collections/set.h"
#include "foundation/core/entry_value.h"
#include "foundation/core/text.h"
#include "foundation/tables/place_index.h"

namespace foundation {

// The two ways in which users name an object. A table uses one of them.
struct ObjectID {
  std::int32_t number = 0;
  KlString name;
};

// Objects of one group by their IDs; it holds them. An ordered table is walked in the order in
// which the objects came, any other one in that of the dictionary which its files have.
class KlObjectTable : public KlObject {
  KL_CLASS(1, 1300)

 public:
  int getNumObjects() const { return count_; }
  KlObject* getFirstObject();
  KlObject* getNextObject();
  // The objects as they are now, for loops that change the table.
  std::vector<Ref<KlObject>> objects() const;

  KlObject* getObject(const ObjectID& id) const;  // null when absent
  bool contains(const KlObject* object) const;    // this very one
  // Answers 0. For an absent object the ID is 0 or empty; an ordered table by numbers answers −1
  // and leaves it.
  int getID(const KlObject* object, ObjectID& id) const;

  // Enters an object. A library table chooses the ID and tells it.
  virtual void addObject(KlObject* object, ObjectID& id) { addObjectWithID(object, id); }
  // Does nothing when the ID is taken.
  virtual void addObjectWithID(KlObject* object, const ObjectID& id);
  // Under a number that nobody has chosen, or its hexadecimal digits as a name. False when that is
  // taken.
  bool addObjectWithNumber(KlObject* object, std::int32_t number);
  // Gives an object a free ID. It comes last then, like a new one.
  void changeID(KlObject* object, const ObjectID& id);
  // Puts another object in the place of one. 0, or −1 when the ID names none.
  int changeObjectAtID(KlObject* object, const ObjectID& id);
  void delObjectAtID(const ObjectID& id);
  int removeObject(const KlObject* object);  // 0, or Result::absent when absent

  // Takes over the objects of another table; for a taken ID only with `replace`.
  void merge(const KlObjectTable& other, bool replace);
  // Enters an object under the ID that another one has in another table.
  void addWithKeyOf(const KlObjectTable& source, const KlObject* sourceObject, KlObject* object);

  void printOn(std::ostream& out) const override;
  void fields(Fields& fields) override;

 protected:
  enum class NamedBy : std::uint8_t { number, name };
  KlObjectTable(NamedBy namedBy, bool ordered) : namedBy_(namedBy), ordered_(ordered) {}
  void append(KlObject* object, EntryValue id);

 private:
  struct Entry {
    Ref<KlObject> object;  // null once it has gone
    EntryValue id;         // in a table by names, a number stands for its hexadecimal digits
  };

  bool isTakenAt(int place) const {
    return place < static_cast<int>(entries_.size()) && entries_[place].object;
  }
  int placeBehind(int place) const;  // of the next object
  std::vector<int> placesInOrder() const;
  // These answer −1 for what is absent.
  int placeOf(const ObjectID& id) const;
  int placeOf(std::int32_t number) const;
  int placeOfText(std::u16string_view name) const;
  int findByAge(const KlObject* object) const;
  int placeOf(const KlObject* object) const;       // of this very object
  int placeOfEqual(const KlObject* object) const;  // else of the first equal one
  ObjectID idAt(int place) const;
  EntryValue valueOf(const ObjectID& id) const {
    return namedBy_ == NamedBy::name ? EntryValue(id.name.view()) : EntryValue(id.number);
  }
  std::uint32_t hashAt(int place) const;
  void addTo(PlaceIndex& index, std::uint32_t hash, int place) const {
    index.add(hash, place, [this](int other) { return !isTakenAt(other); });
  }
  void noteNumberOf(const EntryValue& id);
  const PlaceIndex& index() const;
  void noteObjectAt(int place);
  void closeGaps();

  Ref<KlSet> newDictionary() const;
  Ref<KlSet> makeDictionary() const;
  void takeFrom(const KlSet& dictionary);

  std::deque<Entry> entries_;  // grows without being copied
  mutable PlaceIndex byID_;    // up to `indexed_`: the first search for an ID catches up
  mutable int indexed_ = 0;
  mutable std::optional<PlaceIndex> byObject_;  // made for the first object that is hard to find
  std::int32_t highest_ = std::numeric_limits<std::int32_t>::min();  // of all that stood here
  int count_ = 0;
  int first_ = 0;            // no object stands before this place
  int cursor_ = -1;          // of a walk through an ordered table
  std::vector<int> toCome_;  // in a walk through any other one: the places, the last one first
  const NamedBy namedBy_;
  bool ordered_;
};

// By numbers.
class KlNumObjTable : public KlObjectTable {
  KL_CLASS(61, 1300)

 public:
  explicit KlNumObjTable(bool ordered = false) : KlObjectTable(NamedBy::number, ordered) {}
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
  explicit KlUserStrTable(bool ordered = false) : KlObjectTable(NamedBy::name, ordered) {}
};

}  // namespace foundation
