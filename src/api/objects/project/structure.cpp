/*
 * Binds structures, the link networks of a project, to the exported functions, together with
 * questions about cycles, levels and redundant links. Some queries store their result in the
 * findings of the structure, and later queries walk through it link by link or level by level.
 * Gets therefore change state, and their order matters. The access functions also take a project's
 * handle, which stands for its main net.
 */
#include "engine/core/structure/structure.h"

#include "api/commands/object_kind.h"
#include "engine/core/data/collections.h"
#include "engine/core/project/project.h"
#include "engine/core/project/project_link.h"
#include "engine/netchart/net/cluster_frame.h"

namespace api {
namespace {

// Its links go with it, unless it cannot go.
void deleteStructure(KlObject& object) {
  constexpr uint32_t heldByTableAlone = 2;
  YcStructure& structure = objectAs<YcStructure>(object);
  // Clearing is done only when no more than two references exist. With a third one the links and
  // cluster frames stay untouched, and deleteFromOwner is still called to decide the outcome.
  if (structure.referenceCount() <= heldByTableAlone) {
    detachClusterFrames(structure);
    structure.clear();
  }
  deleteFromOwner(object);
}

constexpr ObjectKind kStructureKind{
    .make = [](YcClient& client, KlObject&, int32_t kind) -> Ref<KlObject> {
      return make<YcStructure>(&client.system(), StructureKind{kind});
    },
    .includes = is<YcStructure>,
    .remove = deleteStructure,
};

// Keeps the links found, so that firstCycleLink and nextCycleLink can walk them. Those two do not
// search, so a caller has to ask for hasCycles first, and again after the links have changed.
bool findCycles(YcStructure& structure) {
  structure.findings.onCycles.keep(cycleLinksOf(structure.graph()));
  return !structure.findings.onCycles.isEmpty();
}

template <bool backwards>
int findLevels(YcStructure& structure, Call& call) {
  // Refusing before the search leaves the levels of an earlier search in place. The levels found
  // here are those that nextLevel then steps through.
  if (!call.outputs.value) refuse(Result::noResultPointer);
  return structure.findings.levels.find(structure, backwards);
}

// Turns a missing collection into a refusal, so the callers can work with a reference.
YcUserCltn& toFill(YcUserCltn* collection) {
  if (!collection) refuse(Result::noResultPointer);
  return *collection;
}

// The handles are added to whatever the collection already holds; it is not emptied here.
void addLinksTo(YcUserCltn& collection, const LinkList& links) {
  for (const YcProjectLink* link : links) collection.add(link->getHandle());
}

template <bool alsoCausingCycles>
void fillRedundantLinks(YcStructure& structure, YcUserCltn* collection) {
  addLinksTo(toFill(collection), redundantLinks(structure, alsoCausingCycles));
}

// Searches anew at each call, unlike firstCycleLink. Both variants keep their links in the same
// place, so starting one walk ends the other, and nextFoundLink goes on with whichever was started
// last.
template <bool alsoCausingCycles>
Handle firstRedundantLink(YcStructure& structure) {
  structure.findings.redundant.keep(redundantLinks(structure, alsoCausingCycles));
  return structure.findings.redundant.getFirst();
}

// The first member pointer picks the list of found links, the second the step to take in it, so
// one template serves both walks.
template <auto found, auto step>
Handle walkFoundLinks(YcStructure& structure) {
  return (structure.findings.*found.*step)();
}

constexpr AttributeRows kStructureRows = attributes({
    gets<&YcStructure::getKind>(StructureAttr::kind),
    value<&YcStructure::createLinkTable, &YcStructure::getLinkTableKind>(StructureAttr::linkIDs),
    value<&YcStructure::option>(StructureAttr::stored1591),

    gets<findCycles>(StructureAttr::hasCycles),
    gets<walkFoundLinks<&StructureFindings::onCycles, &FoundLinks::getFirst>>(
        StructureAttr::firstCycleLink),
    gets<walkFoundLinks<&StructureFindings::onCycles, &FoundLinks::getNext>>(
        StructureAttr::nextCycleLink),
    gets(StructureAttr::linksCausingCycles,
         [](YcStructure& structure, YcUserCltn* links) {
           addLinksTo(toFill(links), linksCausingCycles(structure));
         }),

    gets<findLevels<false>>(StructureAttr::levelCount),
    gets<findLevels<true>>(StructureAttr::levelCountFromEnd),
    gets(StructureAttr::nextLevel,
         [](YcStructure& structure, YcUserCltn* nodes) {
           structure.findings.levels.step(structure, toFill(nodes));
         }),

    gets<fillRedundantLinks<false>>(StructureAttr::redundantLinks),
    gets<fillRedundantLinks<true>>(StructureAttr::needlessLinks),
    gets<firstRedundantLink<false>>(StructureAttr::firstRedundantLink),
    gets<firstRedundantLink<true>>(StructureAttr::firstNeedlessLink),
    gets<walkFoundLinks<&StructureFindings::redundant, &FoundLinks::getNext>>(
        StructureAttr::nextFoundLink),
});
constexpr Attributes kStructure{.rows = kStructureRows};

// A project's handle is accepted in place of a structure's and leads to its main net. An object
// that is neither is answered with wrongClass.
int accessStructure(Handle handle, const Call& call) {
  KlObject& object = find(call.system, handle);
  const auto* const project = dynamic_cast<YcProject*>(&object);
  return kStructure.access(
      project ? project->getMainNet() : objectAs<YcStructure>(object, Result::wrongClass), call);
}

}  // namespace
}  // namespace api

using namespace api;

YC_LIFE_FUNCTIONS(Structure, kStructureKind)

int ycSetStructureAttr(YcClientId clientId, YcHandle structure, int32_t attribute, int32_t value,
                       YcText text) {
  return command(__func__, clientId, {structure, attribute, value, text}, [&](YcClient& client) {
    return accessStructure(structure, Call::toSet(client.system(), attribute, value, text));
  });
}

int ycGetStructureAttr(YcClientId clientId, YcHandle structure, int32_t attribute, int32_t* value,
                       int32_t size, char16_t* buffer) {
  // The pointers of the caller are bundled here and may be null; findLevels checks the one for the
  // value before it searches.
  const Outputs outputs{value, {size, buffer}};
  return query(__func__, clientId, {structure, attribute, &outputs}, [&](YcClient& client) {
    return accessStructure(structure, Call::toGet(client.system(), attribute, outputs));
  });
}
