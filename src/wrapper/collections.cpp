/*
 * Gives the engine's collections, selectors, dictionaries and structures a C++ face. A Family
 * constant binds the C functions for each kind, and the base class uses it to create, delete, read
 * and write the object, so only the operations beyond that are spelled out below. Constructors
 * that take a client and a handle refer to an object that exists already and do not own it.
 * Results come back through variables that are preset to the answer for "nothing", which stands
 * when the engine writes none.
 */
#include "wrapper/collections.h"

#include "wrapper/chart.h"
#include "wrapper/core/family.h"
#include "wrapper/nodes.h"
#include "wrapper/project.h"

namespace wrapper {
namespace {

// The values fill type, create, remove, set and get in that order. The pointer functions stay
// null, so a pointer attribute asked of this family itself answers Result::unknownAttribute.
constexpr Family kCollections{ObjectType::collection, ycCreateCltn, ycDeleteCltn, ycSetCltnAttr,
                              ycGetCltnAttr};
constexpr Family kSelectors{ObjectType::selector, ycCreateSelector, ycDeleteSelector,
                            ycSetSelectorAttr, ycGetSelectorAttr};
constexpr Family kDictionaries{ObjectType::dictionary, ycCreateDict, ycDeleteDict, ycSetDictAttr,
                               ycGetDictAttr};
constexpr Family kStructures{ObjectType::structure, ycCreateStructure, ycDeleteStructure,
                             ycSetStructureAttr, ycGetStructureAttr};

// The engine remembers where a walk stands, so entries must be asked for in order from index 0,
// which starts the walk afresh. Three entries are asked for as first, next, next.
constexpr int32_t stepOf(std::size_t index) {
  return int32_t(index == 0 ? Walk::first : Walk::next);
}

}  // namespace

std::vector<Handle> GfObjects::handles() const {
  std::vector<Handle> all;
  call(api::getMembersOf, getHandle(), &all);
  return all;
}

// Collections

GfCollection::GfCollection(GfObject& parent, CollectionKind kind)
    : Typed(kCollections, parent, int32_t(kind)) {}
GfCollection::GfCollection(GfClient& client, Handle handle)
    : Typed(kCollections, client, handle, Ownership::refers) {}

int32_t GfCollection::add(const GfObject& objects) {
  int32_t count = 0;
  call(ycAddToCltn, getHandle(), objects.getHandle(), &count);
  return count;
}

int32_t GfCollection::remove(const GfObject& objects) {
  int32_t count = 0;
  // What has no handle can be no member, so the engine is not bothered and the count stays 0.
  if (objects.getHandle() != 0) call(ycRemoveFromCltn, getHandle(), objects.getHandle(), &count);
  return count;
}

void GfCollection::clear() { call(ycClearCltn, getHandle()); }

bool GfCollection::contains(const GfObject& object) const {
  int32_t isMember = 0;
  if (object.getHandle() != 0) call(ycIsMemberOfCltn, getHandle(), object.getHandle(), &isMember);
  return isMember != 0;
}

GfObject* GfCollection::getItem(Walk end) const {
  int32_t type = 0;
  Handle member = 0;
  // The engine wants a place for the type too, though the handle alone finds the wrapper.
  call(ycGetCltnElement, getHandle(), int32_t(end), &type, &member);
  return wrapperOf(member);
}

// Selectors

GfSelector::GfSelector(GfProject& project, SelectorKind kind)
    : Typed(kSelectors, project, int32_t(kind)) {}
GfSelector::GfSelector(GfClient& client, Handle handle)
    : Typed(kSelectors, client, handle, Ownership::refers) {}

int GfSelector::lookIn(SelectorSource source, const GfObject* object) {
  // The source goes in as the attribute's id and the object as its value, so this is an ordinary
  // write to the selector.
  Access access{.id = int32_t(source), .value = handleOf(object)};
  return write(access);
}

int GfSelector::setReferenceChart(const GfChart& chart) {
  return lookIn(SelectorSource::chart, &chart);
}

int GfSelector::select(Criterion criterion, const GfObject* value) {
  Access access{.id = int32_t(criterion), .value = handleOf(value)};
  return write(access);
}

// Dictionaries

GfDictionary::GfDictionary(GfClient& client, DictionaryKind kind)
    : Typed(kDictionaries, client, int32_t(kind)) {}

int GfNumberKeyDictionary::add(int32_t key, int32_t value) {
  return call(ycAddToDict, getHandle(), key, nullptr, value);
}

int GfNumberKeyDictionary::remove(int32_t key) {
  return call(ycRemoveFromDict, getHandle(), key, nullptr);
}

int32_t GfNumberKeyDictionary::getValue(int32_t key) const {
  // An entry whose value really is −1 cannot be told from a missing one.
  int32_t value = -1;
  call(ycGetValueFromDict, getHandle(), key, nullptr, &value);
  return value;
}

int32_t GfNumberKeyDictionary::getKey(int32_t value) const {
  int32_t key = -1;
  call(ycGetKeyFromDict, getHandle(), value, &key, 0, nullptr);
  return key;
}

std::vector<std::pair<int32_t, int32_t>> GfNumberKeyDictionary::pairs() const {
  std::vector<std::pair<int32_t, int32_t>> all(static_cast<std::size_t>(get(DictionaryAttr::size)));
  for (std::size_t i = 0; i < all.size(); ++i) {
    call(ycGetDictElement, getHandle(), stepOf(i), &all[i].first, 0, nullptr, &all[i].second);
  }
  return all;
}

int GfStringKeyDictionary::add(TextView key, int32_t value) {
  // A view need not end in a zero, but the engine's text must. The temporary copy lives until the
  // call is over.
  return call(ycAddToDict, getHandle(), 0, Text(key).c_str(), value);
}

int GfStringKeyDictionary::remove(TextView key) {
  return call(ycRemoveFromDict, getHandle(), 0, Text(key).c_str());
}

int32_t GfStringKeyDictionary::getValue(TextView key) const {
  int32_t value = 0;
  call(ycGetValueFromDict, getHandle(), 0, Text(key).c_str(), &value);
  return value;
}

Text GfStringKeyDictionary::getKey(int32_t value) const {
  Text key;
  // May run several times: readText repeats it with a larger buffer as long as the key does not
  // fit.
  readText(key, [&](int32_t size, char16_t* buffer) {
    return call(ycGetKeyFromDict, getHandle(), value, nullptr, size, buffer);
  });
  return key;
}

std::vector<std::pair<Text, int32_t>> GfStringKeyDictionary::pairs() const {
  std::vector<std::pair<Text, int32_t>> all(static_cast<std::size_t>(get(DictionaryAttr::size)));
  // A key that finds no room has moved the walk on, so all of it starts again with more.
  Text unused;
  readText(unused, [&](int32_t size, char16_t* buffer) {
    for (std::size_t i = 0; i < all.size(); ++i) {
      const int result =
          call(ycGetDictElement, getHandle(), stepOf(i), nullptr, size, buffer, &all[i].second);
      // Leaving at once lets readText see bufferTooSmall and run the whole loop again, overwriting
      // what was filled. Another failure ends the walk, and the entries from there on keep empty
      // keys.
      if (result != Result::ok) return result;
      all[i].first = buffer;
    }
    return int{Result::ok};
  });
  return all;
}

// Structures

GfStructure::GfStructure(GfProject& project, StructureKind kind)
    : Typed(kStructures, project, int32_t(kind)) {}
GfStructure::GfStructure(GfClient& client, Handle handle)
    : Typed(kStructures, client, handle, Ownership::refers) {}
// The project's own handle is used, so the structure must only refer to it: owning it would delete
// the project at the end.
GfStructure::GfStructure(GfProject& project, OfProject)
    : Typed(kStructures, project, project.getHandle(), Ownership::refers), ofProject_(true) {}

void GfNetStructure::getLinksInCycles(GfCollection& links) const {
  // Links are added one at a time, and what the collection held before stays in it.
  for (const GfLink* link : getAll(StructureAttr::firstCycleLink, StructureAttr::nextCycleLink)) {
    links.add(*link);
  }
}

}  // namespace wrapper
