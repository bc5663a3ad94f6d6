#include "foundation/tables/object_table.h"

#include <algorithm>
#include <limits>

#include "foundation/core/boxes.h"
#include "foundation/core/fields.h"

namespace foundation {
namespace {

// The usual hash of a text is the sum of its units, which thousands of IDs like "4711" share. Where
// the order of the slots is not seen, a table can afford a better one.
class WellSpreadEntry : public KlStringKeyAssociation {
 public:
  using KlStringKeyAssociation::KlStringKeyAssociation;
  std::uint32_t hash() const override { return hashOfName(getKey()); }
  static std::uint32_t hashOfName(std::u16string_view name) {
    std::uint32_t mixed = 2166136261;
    for (const char16_t unit : name) mixed = (mixed ^ unit) * 16777619;
    return mixed;
  }
};

template <class Entry>
Entry* findEntry(const KlSet& dictionary, std::uint32_t hash, const auto& key) {
  return static_cast<Entry*>(dictionary.find(
      hash, [&](const KlObject* entry) { return static_cast<const Entry*>(entry)->hasKey(key); }));
}

// Objects mostly enter a table in the order of their creation, so most are found by halves. Null
// where that fails, or where many have gone.
KlAssociation* findByAge(const KlSet& orderedEntries, const KlObject* object) {
  constexpr int widestGap = 100;
  const auto entryAt = [&](int place) {
    return static_cast<KlAssociation*>(orderedEntries.memberAt(place));
  };
  int first = 0, end = orderedEntries.places();
  while (first < end) {
    const int middle = first + (end - first) / 2;
    int place = middle;
    while (place < end && !entryAt(place)) ++place;
    if (place - middle > widestGap) return nullptr;
    const KlObject* const value = place < end ? entryAt(place)->getValue() : nullptr;
    if (value && value == object) return entryAt(place);
    if (value && value->KlObject::hash() < object->KlObject::hash()) {
      first = place + 1;
    } else {
      end = middle;
    }
  }
  return nullptr;
}

}  // namespace

std::vector<Ref<KlObject>> KlObjectTable::objects() const {
  std::vector<Ref<KlObject>> all;
  for (const KlAssociation* entry : as<KlAssociation>(*dictionary_)) {
    if (entry->getValue()) all.emplace_back(entry->getValue());
  }
  return all;
}

bool KlObjectTable::contains(const KlObject* object) const {
  if (!entries_) {
    std::unordered_map<const KlObject*, KlAssociation*> all;
    for (KlAssociation* entry : as<KlAssociation>(*dictionary_)) {
      all.emplace(entry->getValue(), entry);
    }
    entries_ = std::move(all);
  }
  return entries_->contains(object);
}

void KlObjectTable::forgetEntries() {
  newest_ = nullptr;
  entries_.reset();
}

KlAssociation* KlObjectTable::entryOf(const KlObject* object) const {
  if (newest_ && newest_->getValue() == object) return newest_;
  if (!entries_ && isOrdered()) {
    if (KlAssociation* const entry = findByAge(*dictionary_, object)) return entry;
  }
  if (contains(object)) return entries_->at(object);
  for (KlAssociation* entry : as<KlAssociation>(*dictionary_)) {
    if (entry->getValue() && entry->getValue()->isEqual(object)) return entry;
  }
  return nullptr;
}

KlObject* KlObjectTable::getObject(const ObjectID& id) const { return valueOf(entryAt(id)); }

int KlObjectTable::getID(const KlObject* object, ObjectID& id) const {
  const KlAssociation* const entry = entryOf(object);
  id = entry ? idOf(*entry) : ObjectID();
  return 0;
}

void KlObjectTable::addObjectWithID(KlObject* object, const ObjectID& id) {
  const Ref<KlAssociation> entry = newEntry(id, object);
  if (!dictionary_->addIfAbsent(entry.get())) return;
  newest_ = entry.get();
  if (entries_) (*entries_)[object] = newest_;
}

int KlObjectTable::changeObjectAtID(KlObject* object, const ObjectID& id) {
  KlAssociation* const entry = entryAt(id);
  if (!entry) return -1;
  if (entries_) entries_->erase(entry->getValue());
  entry->setValue(object);
  if (entries_) (*entries_)[object] = entry;
  return 0;
}

void KlObjectTable::delObjectAtID(const ObjectID& id) {
  if (const KlObject* const object = getObject(id)) removeObject(object);
}

int KlObjectTable::removeObject(const KlObject* object) {
  const KlAssociation* const entry = entryOf(object);
  if (!entry) return Result::absent;
  if (entries_) entries_->erase(entry->getValue());
  newest_ = nullptr;
  return dictionary_->remove(entry);
}

void KlObjectTable::removeUnreferenced() {
  dictionary_->removeUnreferenced();
  forgetEntries();
}

void KlObjectTable::merge(const KlObjectTable& other, bool replace) {
  const std::vector<Ref<KlObject>> entries = other.dictionary_->members();
  for (const Ref<KlObject>& member : entries) {
    const KlAssociation& entry = static_cast<const KlAssociation&>(*member);
    const ObjectID id = other.idOf(entry);
    if (!entryAt(id)) {
      addObjectWithID(entry.getValue(), id);
    } else if (replace) {
      changeObjectAtID(entry.getValue(), id);
    }
  }
}

void KlObjectTable::addWithKeyOf(const KlObjectTable& source, const KlObject* sourceObject,
                                 KlObject* object) {
  if (const KlAssociation* const entry = source.entryOf(sourceObject)) {
    addObjectWithID(object, source.idOf(*entry));
  }
}

void KlObjectTable::printOn(std::ostream& out) const {
  for (const Ref<KlObject>& object : objects()) object->printOn(out);
}

void KlObjectTable::fields(Fields& f) {
  Ref<KlSet> dictionary = dictionary_;
  f.required(dictionary);
  if (!f.loading()) return;

  const bool ordered = dictionary->isKindOf(KlOrdDictionary::kind);
  if (dictionary->isA() != newDictionary(ordered)->isA()) f.archive().corrupted();
  dictionary_ = dictionary;
  forgetEntries();
  if (!ordered && f.archive().isVersionBefore(17, 1, 1995)) f.archive().addToReorganize(this, 0);
  if (ordered && isA() == KlUserStrTable::classId)
    f.archive().addToReorganize(this, Archive::setsFirst);
}

// Tables of old files get an order, and ordered tables by names get their own kind of entries.
void KlObjectTable::reorganize() {
  const std::vector<Ref<KlObject>> entries = dictionary_->members();
  start(true);
  forgetEntries();
  for (const Ref<KlObject>& member : entries) {
    const KlAssociation& entry = static_cast<const KlAssociation&>(*member);
    addObjectWithID(entry.getValue(), idOf(entry));
  }
}

Ref<KlSet> KlNumObjTable::newDictionary(bool ordered) const {
  if (ordered) return make<KlObjectKeyOrdDictionary>();
  return make<KlLongKeyDictionary>();
}

Ref<KlAssociation> KlNumObjTable::newEntry(const ObjectID& id, KlObject* object) const {
  if (isOrdered()) return make<KlObjectKeyAssociation>(make<KlInteger>(id.number).get(), object);
  return make<KlLongKeyAssociation>(id.number, object);
}

KlAssociation* KlNumObjTable::entryAt(const ObjectID& id) const {
  if (!isOrdered())
    return findEntry<KlLongKeyAssociation>(dictionary(), hashOf(id.number), id.number);
  const KlInteger key(id.number);
  return findEntry<KlObjectKeyAssociation>(dictionary(), key.hash(), &key);
}

ObjectID KlNumObjTable::idOf(const KlAssociation& entry) const {
  if (entry.isA() == KlLongKeyAssociation::classId) {
    return {static_cast<const KlLongKeyAssociation&>(entry).getKey(), {}};
  }
  const KlObject* const key = static_cast<const KlObjectKeyAssociation&>(entry).getKey();
  const KlInteger* const number = dynamic_cast<const KlInteger*>(key);
  return {number ? number->value() : 0, {}};
}

int KlNumObjTable::getID(const KlObject* object, ObjectID& id) const {
  return isOrdered() && !entryOf(object) ? -1 : KlObjectTable::getID(object, id);
}

void KlLibObjTable::addObject(KlObject* object, ObjectID& id) {
  do {
    id.number = nextNumber_;
    nextNumber_ = id.number == std::numeric_limits<std::int32_t>::max() ? 1 : id.number + 1;
  } while (getObject(id));
  KlObjectTable::addObjectWithID(object, id);
}

void KlLibObjTable::addObjectWithID(KlObject* object, const ObjectID& id) {
  KlObjectTable::addObjectWithID(object, id);
  if (id.number != std::numeric_limits<std::int32_t>::max()) {
    nextNumber_ = std::max(nextNumber_, id.number + 1);
  }
}

void KlLibObjTable::fields(Fields& f) {
  KlNumObjTable::fields(f);
  f.i32(nextNumber_);
}

Ref<KlSet> KlUserStrTable::newDictionary(bool ordered) const {
  if (ordered) return make<KlStringKeyOrdDictionary>();
  return make<KlStringKeyDictionary>();
}

Ref<KlAssociation> KlUserStrTable::newEntry(const ObjectID& id, KlObject* object) const {
  if (isOrdered()) return make<WellSpreadEntry>(id.name, object);
  return make<KlStringKeyAssociation>(id.name, object);
}

KlAssociation* KlUserStrTable::entryAt(const ObjectID& id) const {
  const std::u16string_view name = id.name;
  return findEntry<KlStringKeyAssociation>(
      dictionary(), isOrdered() ? WellSpreadEntry::hashOfName(name) : hashOf(name), name);
}

ObjectID KlUserStrTable::idOf(const KlAssociation& entry) const {
  return {0, KlString(static_cast<const KlStringKeyAssociation&>(entry).getKey())};
}

}  // namespace foundation
