#include "foundation/tables/object_table.h"

#include <algorithm>
#include <limits>
#include <optional>

#include "foundation/collections/dictionary.h"
#include "foundation/core/boxes.h"
#include "foundation/core/error.h"
#include "foundation/core/fields.h"

namespace foundation {
namespace {

// The usual hash of a text is the sum of its units, which thousands of IDs like "4711" share.
std::uint32_t wellSpreadHash(std::u16string_view name) {
  std::uint32_t mixed = 2166136261;
  for (const char16_t unit : name) mixed = (mixed ^ unit) * 16777619;
  return mixed;
}

std::uint32_t hashOfObject(const KlObject* object) {
  return hashOf(static_cast<const void*>(object));
}

// The eight digits that name an object as long as its user hasn't.
class Hexadecimal {
 public:
  explicit Hexadecimal(std::int32_t number) {
    for (int place = 0; place < 8; ++place) {
      digits_[place] =
          u"0123456789abcdef"[static_cast<std::uint32_t>(number) >> 4 * (7 - place) & 15];
    }
  }
  operator std::u16string_view() const { return {digits_, std::size(digits_)}; }

 private:
  char16_t digits_[8];
};

// The number that has those digits; nothing for other names.
std::optional<std::int32_t> numberOf(std::u16string_view name) {
  if (name.size() != 8) return {};
  std::uint32_t number = 0;
  for (const char16_t unit : name) {
    const std::size_t digit = std::u16string_view(u"0123456789abcdef").find(unit);
    if (digit == name.npos) return {};
    number = number << 4 | static_cast<std::uint32_t>(digit);
  }
  return static_cast<std::int32_t>(number);
}

// An entry of the dictionary that stands for a table in files. It doesn't count as a holder of its
// object: files tell how many there are.
template <class Kind>
class StoredEntry : public KeyAssociation<Kind> {
 public:
  StoredEntry(typename Kind::Key key, KlObject* object)
      : KeyAssociation<Kind>(key), object_(object) {}

 protected:
  void valueFields(Fields& fields) override { fields.link(object_); }

 private:
  KlObject* object_;
};

// In ordered dictionaries the order of the slots is not seen, so they can afford a better hash.
class WellSpreadEntry : public StoredEntry<StringKey> {
 public:
  using StoredEntry::StoredEntry;
  std::uint32_t hash() const override { return wellSpreadHash(getKey()); }
};

// Nothing for what a damaged file has in the place of an entry.
std::optional<ObjectID> idOf(const KlObject* entry) {
  if (const auto* const numbered = dynamic_cast<const KlLongKeyAssociation*>(entry)) {
    return ObjectID{numbered->getKey(), {}};
  }
  if (const auto* const named = dynamic_cast<const KlStringKeyAssociation*>(entry)) {
    return ObjectID{0, named->getKey()};
  }
  const auto* const ordered = dynamic_cast<const KlObjectKeyAssociation*>(entry);
  if (!ordered) return {};
  const auto* const number = dynamic_cast<const KlInteger*>(ordered->getKey());
  return ObjectID{number ? number->value() : 0, {}};
}

}  // namespace

// Walking

int KlObjectTable::placeBehind(int place) const {
  const int end = static_cast<int>(entries_.size());
  for (++place; place < end && !entries_[place].object;) ++place;
  return place;
}

std::vector<int> KlObjectTable::placesInOrder() const {
  std::vector<int> places;
  places.reserve(count_);
  if (ordered_) {
    for (int place = placeBehind(first_ - 1); isTakenAt(place); place = placeBehind(place)) {
      places.push_back(place);
    }
  } else {
    const Ref<KlSet> dictionary = makeDictionary();
    for (const KlAssociation* entry : as<KlAssociation>(*dictionary)) {
      places.push_back(placeOf(*idOf(entry)));
    }
  }
  return places;
}

std::vector<Ref<KlObject>> KlObjectTable::objects() const {
  std::vector<Ref<KlObject>> all;
  all.reserve(count_);
  for (const int place : placesInOrder()) all.push_back(entries_[place].object);
  return all;
}

KlObject* KlObjectTable::getFirstObject() {
  cursor_ = first_ - 1;
  if (!ordered_) {
    toCome_ = placesInOrder();
    std::ranges::reverse(toCome_);
  }
  return getNextObject();
}

KlObject* KlObjectTable::getNextObject() {
  if (ordered_) {
    const int next = placeBehind(cursor_);
    if (!isTakenAt(next)) return nullptr;
    cursor_ = next;
    return entries_[next].object.get();
  }
  while (!toCome_.empty()) {
    const int next = toCome_.back();
    toCome_.pop_back();
    if (isTakenAt(next)) return entries_[next].object.get();
  }
  return nullptr;
}

// Finding

std::uint32_t KlObjectTable::hashAt(int place) const {
  const EntryValue& id = entries_[place].id;
  return id.isText() ? wellSpreadHash(id.text()) : hashOf(*id.integer());
}

const PlaceIndex& KlObjectTable::index() const {
  for (const int end = static_cast<int>(entries_.size()); indexed_ < end; ++indexed_) {
    if (byID_.isFull()) {
      byID_.startAnew(count_);
      indexed_ = 0;
    }
    if (isTakenAt(indexed_)) addTo(byID_, hashAt(indexed_), indexed_);
  }
  return byID_;
}

int KlObjectTable::placeOf(std::int32_t number) const {
  if (number > highest_) return -1;  // as most new ones are
  return index().find(hashOf(number), [&](int place) {
    return isTakenAt(place) && entries_[place].id.integer() == number;
  });
}

int KlObjectTable::placeOfText(std::u16string_view name) const {
  return index().find(wellSpreadHash(name), [&](int place) {
    return isTakenAt(place) && entries_[place].id.isText() && entries_[place].id.text() == name;
  });
}

int KlObjectTable::placeOf(const ObjectID& id) const {
  if (namedBy_ == NamedBy::number) return placeOf(id.number);
  const int place = placeOfText(id.name);
  if (place >= 0) return place;
  const std::optional<std::int32_t> number = numberOf(id.name);
  return number ? placeOf(*number) : -1;
}

ObjectID KlObjectTable::idAt(int place) const {
  const EntryValue& id = entries_[place].id;
  if (id.isText()) return {0, id.text()};
  if (namedBy_ == NamedBy::number) return {*id.integer(), {}};
  return {0, std::u16string_view(Hexadecimal(*id.integer()))};
}

// Objects mostly enter a table in the order of their creation, so most are found by halves. −1
// where that fails, or where many have gone.
int KlObjectTable::findByAge(const KlObject* object) const {
  constexpr int widestGap = 100;
  const auto ageOf = [](const KlObject& one) { return one.KlObject::hash(); };
  int first = first_, end = static_cast<int>(entries_.size());
  while (first < end) {
    const int middle = first + (end - first) / 2;
    const int place = std::min(placeBehind(middle - 1), end);
    if (place - middle > widestGap) return -1;
    if (place < end && entries_[place].object == object) return place;
    if (place < end && ageOf(*entries_[place].object) < ageOf(*object)) {
      first = place + 1;
    } else {
      end = middle;
    }
  }
  return -1;
}

int KlObjectTable::placeOf(const KlObject* object) const {
  if (!object) return -1;
  const int last = static_cast<int>(entries_.size()) - 1;
  if (last >= 0 && entries_[last].object == object) return last;
  if (!byObject_) {
    if (const int place = findByAge(object); place >= 0) return place;
    PlaceIndex index;
    index.startAnew(entries_.size());
    for (int place = 0; place <= last; ++place) {
      if (isTakenAt(place)) addTo(index, hashOfObject(entries_[place].object.get()), place);
    }
    byObject_ = std::move(index);
  }
  return byObject_->find(hashOfObject(object), [&](int place) {
    return isTakenAt(place) && entries_[place].object == object;
  });
}

int KlObjectTable::placeOfEqual(const KlObject* object) const {
  if (const int place = placeOf(object); place >= 0) return place;
  const auto found = std::ranges::find_if(entries_, [object](const Entry& entry) {
    return entry.object && entry.object->isEqual(object);
  });
  return found == entries_.end() ? -1 : static_cast<int>(found - entries_.begin());
}

KlObject* KlObjectTable::getObject(const ObjectID& id) const {
  const int place = placeOf(id);
  return place < 0 ? nullptr : entries_[place].object.get();
}

bool KlObjectTable::contains(const KlObject* object) const { return placeOf(object) >= 0; }

int KlObjectTable::getID(const KlObject* object, ObjectID& id) const {
  const int place = placeOfEqual(object);
  if (place < 0 && ordered_ && namedBy_ == NamedBy::number) return -1;
  id = place < 0 ? ObjectID() : idAt(place);
  return 0;
}

// Changing

void KlObjectTable::noteObjectAt(int place) {
  if (!byObject_) return;
  if (byObject_->isFull()) return byObject_.reset();
  addTo(*byObject_, hashOfObject(entries_[place].object.get()), place);
}

void KlObjectTable::addObjectWithID(KlObject* object, const ObjectID& id) {
  if (placeOf(id) < 0) append(object, valueOf(id));
}

bool KlObjectTable::addObjectWithNumber(KlObject* object, std::int32_t number) {
  const bool isTaken = placeOf(number) >= 0 || (namedBy_ == NamedBy::name && number <= highest_ &&
                                                placeOfText(Hexadecimal(number)) >= 0);
  if (!isTaken) append(object, EntryValue(number));
  return !isTaken;
}

void KlObjectTable::changeID(KlObject* object, const ObjectID& id) {
  EntryValue changed = valueOf(id);
  if (entries_.empty() || entries_.back().object != object) {
    const Ref<KlObject> kept = object;
    removeObject(object);
    return append(object, std::move(changed));
  }
  const int last = static_cast<int>(entries_.size()) - 1;
  if (indexed_ > last) {
    byID_.takeBack();  // mostly its former ID, else that of an object that has gone
    indexed_ = last;
  }
  entries_.back().id = std::move(changed);
  noteNumberOf(entries_.back().id);
}

void KlObjectTable::append(KlObject* object, EntryValue id) {
  entries_.push_back({object, std::move(id)});
  noteNumberOf(entries_.back().id);
  ++count_;
  noteObjectAt(static_cast<int>(entries_.size()) - 1);
}

void KlObjectTable::noteNumberOf(const EntryValue& id) {
  highest_ =
      std::max(highest_, (id.isText() ? numberOf(id.text()) : id.integer()).value_or(highest_));
}

int KlObjectTable::changeObjectAtID(KlObject* object, const ObjectID& id) {
  const int place = placeOf(id);
  if (place < 0) return -1;
  if (!object) fail(Result::internalError, this, "KlObjectTable::changeObjectAtID: Nil object");
  const Ref<KlObject> former = std::exchange(entries_[place].object, object);
  noteObjectAt(place);
  return 0;
}

void KlObjectTable::delObjectAtID(const ObjectID& id) {
  if (const KlObject* const object = getObject(id)) removeObject(object);
}

int KlObjectTable::removeObject(const KlObject* object) {
  const int place = placeOfEqual(object);
  if (place < 0) return Result::absent;
  const Ref<KlObject> gone = std::exchange(entries_[place].object, nullptr);  // may end with this
  --count_;
  while (!entries_.empty() && !entries_.back().object) entries_.pop_back();
  indexed_ = std::min(indexed_, static_cast<int>(entries_.size()));
  first_ = count_ == 0 ? 0 : placeBehind(first_ - 1);
  if (entries_.size() > 2 * static_cast<std::size_t>(count_) + 16) closeGaps();
  return 0;
}

void KlObjectTable::closeGaps() {
  std::vector<int> objectsBefore{0};
  for (const Entry& entry : entries_) {
    objectsBefore.push_back(objectsBefore.back() + (entry.object ? 1 : 0));
  }
  cursor_ = objectsBefore[std::min(cursor_ + 1, static_cast<int>(entries_.size()))] - 1;
  std::erase_if(toCome_, [this](int place) { return !isTakenAt(place); });
  for (int& place : toCome_) place = objectsBefore[place];
  std::erase_if(entries_, [](const Entry& entry) { return !entry.object; });
  first_ = 0;
  byObject_.reset();
  byID_ = {};
  indexed_ = 0;
}

void KlObjectTable::merge(const KlObjectTable& other, bool replace) {
  for (const int place : other.placesInOrder()) {
    const ObjectID id = other.idAt(place);
    KlObject* const object = other.entries_[place].object.get();
    if (placeOf(id) < 0) {
      addObjectWithID(object, id);
    } else if (replace) {
      changeObjectAtID(object, id);
    }
  }
}

void KlObjectTable::addWithKeyOf(const KlObjectTable& source, const KlObject* sourceObject,
                                 KlObject* object) {
  const int place = source.placeOfEqual(sourceObject);
  if (place >= 0) addObjectWithID(object, source.idAt(place));
}

void KlObjectTable::printOn(std::ostream& out) const {
  for (const Ref<KlObject>& object : objects()) object->printOn(out);
}

// Files

Ref<KlSet> KlObjectTable::newDictionary() const {
  if (namedBy_ == NamedBy::name) {
    if (ordered_) return make<KlStringKeyOrdDictionary>();
    return make<KlStringKeyDictionary>();
  }
  if (ordered_) return make<KlObjectKeyOrdDictionary>();
  return make<KlLongKeyDictionary>();
}

Ref<KlSet> KlObjectTable::makeDictionary() const {
  const auto entryAt = [this](int place) -> Ref<KlAssociation> {
    KlObject* const object = entries_[place].object.get();
    const auto [number, name] = idAt(place);
    if (namedBy_ == NamedBy::name) {
      if (ordered_) return make<WellSpreadEntry>(name, object);
      return make<StoredEntry<StringKey>>(name, object);
    }
    if (!ordered_) return make<StoredEntry<LongKey>>(number, object);
    return make<StoredEntry<ObjectKey>>(make<KlInteger>(number).get(), object);
  };
  const Ref<KlSet> dictionary = newDictionary();
  for (int place = 0; place < static_cast<int>(entries_.size()); ++place) {
    if (isTakenAt(place)) dictionary->addIfAbsent(entryAt(place).get());
  }
  return dictionary;
}

void KlObjectTable::takeFrom(const KlSet& dictionary) {
  for (const KlObject* const member : dictionary) {
    const std::optional<ObjectID> id = idOf(member);
    if (!id) fail(Result::corruptedArchive, this, "KlObjectTable::takeFrom: no entry");
    KlObject* const object = static_cast<const KlAssociation*>(member)->getValue();
    if (object) KlObjectTable::addObjectWithID(object, *id);
  }
}

void KlObjectTable::fields(Fields& f) {
  Ref<KlSet> dictionary = f.loading() ? newDictionary() : makeDictionary();
  f.required(dictionary);
  if (!f.loading()) return;
  ordered_ = dictionary->isKindOf(KlOrdDictionary::kind);
  if (dictionary->isA() != newDictionary()->isA()) f.archive().corrupted();
  // Tables of old files get an order.
  ordered_ |= f.archive().isVersionBefore(17, 1, 1995);
  // The dictionary gets its own order only now.
  f.archive().whenLoaded([this, dictionary, &archive = f.archive()] {
    archive.whenLoaded([this, dictionary] { takeFrom(*dictionary); });
  });
}

void KlLibObjTable::addObject(KlObject* object, ObjectID& id) {
  do {
    id.number = nextNumber_;
    nextNumber_ = id.number == std::numeric_limits<std::int32_t>::max() ? 1 : id.number + 1;
  } while (getObject(id));
  append(object, EntryValue(id.number));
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

}  // namespace foundation
