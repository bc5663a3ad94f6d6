/*
 * Keeps a band's objects in the order of their compare method, in a store with a gap at the last
 * change, where further changes are cheap. Adding and resorting use placeFor, which relies on the
 * present order; removing and resorting find an object by identity with indexOf. guests_ must
 * equal the number of entries marked as guests, so each change of an entry adjusts it.
 */
#include "engine/raster/bands/sorted_objects.h"

#include <algorithm>

#include "engine/raster/bands/band_contents.h"
#include "foundation/collections/sorted.h"
#include "foundation/core/fields.h"
#include "foundation/core/guards.h"

namespace engine {

std::vector<Ref<YcGraphObject>> SortedObjects::copy() const {
  std::vector<Ref<YcGraphObject>> objects;
  objects.reserve(size());
  for (YcGraphObject* object : *this) objects.emplace_back(object);
  return objects;
}

// Behind the last one that does not sort after it.
int SortedObjects::placeFor(const YcGraphObject& object) const {
  // Objects that arrive in order are appended after a single comparison. The test for an empty
  // list must come first, as last() needs an entry.
  if (empty() || object.compare(last()) >= 0) return size();
  // A binary search: among 10, 20, 20, 30 another 20 goes to index 3, behind its equals.
  return partitionPoint([&](const YcGraphObject& other) { return object.compare(&other) >= 0; });
}

// An object is mostly near the last change, or where it belongs; but it may have moved meanwhile.
int SortedObjects::indexOf(const YcGraphObject& object) const {
  // Looks alternately before and behind start: for 5 at 4, 5, 3, 6 and so on. The indexes may
  // leave the list, so at() has to cope with that.
  const auto searchAround = [&](int start, int reach) {
    for (int distance = 0; distance < reach; ++distance) {
      if (at(start - distance - 1) == &object) return start - distance - 1;
      if (at(start + distance) == &object) return start + distance;
    }
    return -1;
  };
  constexpr int near = 4;
  int index = searchAround(entries_.gap(), near);
  // Up to four entries have all been seen already. The last scan reaches everything from any gap,
  // and so finds an object whose changed position misleads placeFor.
  if (index < 0 && size() > near) index = searchAround(placeFor(object), near);
  return index < 0 ? searchAround(entries_.gap(), size()) : index;
}

void SortedObjects::add(YcGraphObject& object, bool guest) {
  entries_.insert(placeFor(object), {&object, guest});
  guests_ += guest;
}

Ref<YcGraphObject> SortedObjects::remove(const YcGraphObject& object) {
  const int index = indexOf(object);
  if (index < 0) return nullptr;
  Entry entry = entries_.take(index);
  guests_ -= entry.guest;
  return std::move(entry.object);
}

// Whatever its comparison raises, it stays in the list.
void SortedObjects::resort(YcGraphObject& object, bool guest) {
  const int index = indexOf(object);
  if (index < 0) return;
  Entry entry = entries_.take(index);
  // The difference is 1, 0 or -1, and needs the old mark before it is overwritten.
  guests_ += guest - entry.guest;
  entry.guest = guest;
  int place = index;
  // The entry goes back in on every way out: at its old index if placeFor raises, else at the new
  // place. It is out of the list during the search, so the object is not compared with itself.
  const OnExit back([&] { entries_.insert(place, std::move(entry)); });
  place = placeFor(object);
}

void SortedObjects::sort() {
  std::vector<Entry> entries;
  for (int index = 0; index < size(); ++index) entries.push_back(entries_[index]);
  std::ranges::stable_sort(entries, [](const Entry& a, const Entry& b) {
    // Both directions must agree; a pair that contradicts itself counts as equal and keeps its
    // order.
    return a.object->compare(b.object.get()) < 0 && b.object->compare(a.object.get()) > 0;
  });
  for (int index = 0; index < size(); ++index) entries_[index] = std::move(entries[index]);
}

void SortedObjects::fields(Fields& f, std::function<bool(const YcGraphObject&)> isGuest) {
  Ref<KlOrdCltn> list;
  if (!f.loading()) {
    list = make<KlSortedCltn>(size());
    // The base class's add is called on purpose, so that the present order is stored without
    // sorting again.
    for (YcGraphObject* object : *this) list->KlOrdCltn::add(object);
  }
  f.ref(list);
  if (!f.loading()) return;

  *this = {};
  if (!list) return;
  // Members are appended in stored order without comparing them, once the archive has loaded.
  f.archive().whenLoaded([this, list, isGuest, &archive = f.archive()] {
    for (KlObject* member : *list) {
      auto* const object = dynamic_cast<YcGraphObject*>(member);
      if (!object || !canLieInBands(*object)) archive.corrupted();
      entries_.insert(size(), {object, isGuest(*object)});
      guests_ += entries_[size() - 1].guest;
    }
  });
}

}  // namespace engine
