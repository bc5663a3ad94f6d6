#include "engine/netchart/structure.h"

#include "api/commands/object_kind.h"
#include "engine/core/project/project.h"

namespace api {
namespace {

// Its links go with it, unless it cannot go.
void deleteStructure(KlObject& object) {
  constexpr uint32_t heldByTableAlone = 2;
  if (object.referenceCount() <= heldByTableAlone) objectAs<YcStructure>(object).clear();
  deleteFromOwner(object);
}

constexpr ObjectKind kStructureKind{
    .make = [](YcClient& client, KlObject&, int32_t kind) -> Ref<KlObject> {
      return make<YcStructure>(&client.system(), StructureKind{kind});
    },
    .includes = is<YcStructure>,
    .remove = deleteStructure,
};

constexpr AttributeRows kStructureRows = attributes({
    gets<&YcStructure::getKind>(StructureAttr::kind),
    value<&YcStructure::createLinkTable, &YcStructure::getLinkTableKind>(StructureAttr::linkIDs),
    gets<&YcStructure::findCycleLinks>(StructureAttr::hasCycles),
    gets<&YcStructure::getFirstCycleLink>(StructureAttr::firstCycleLink),
    gets<&YcStructure::getNextCycleLink>(StructureAttr::nextCycleLink),
    value<&YcStructure::option>(StructureAttr::stored1591),
});
constexpr Attributes kStructure{.rows = kStructureRows};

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
  const Outputs outputs{value, {size, buffer}};
  return query(__func__, clientId, {structure, attribute, &outputs}, [&](YcClient& client) {
    return accessStructure(structure, Call::toGet(client.system(), attribute, outputs));
  });
}
