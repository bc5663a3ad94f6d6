#include "engine/core/handles.h"

#include "engine/core/command_system.h"
#include "foundation/tables/handle_table.h"

namespace engine {

void refuse(int code) { fail(code, nullptr, ""); }

KlObject* objectOf(KlSystem& system, Handle handle) {
  const KlSystem* const itsSystem = KlHandleTable::getSystemFromHandle(handle);
  const bool isOwn = itsSystem == &system || YcCmdSystem::of(&system).includes(itsSystem);
  return isOwn ? KlHandleTable::getAnyObjFromHandle(handle) : nullptr;
}

Handle handleOf(const KlObject* object) {
  return KlHandleTable::getHandleFromRefObj(dynamic_cast<const KlRObj*>(object));
}

ObjectType typeOf(const KlObject& object) {
  const auto* const named = dynamic_cast<const KlRObj*>(&object);
  KlTableManager* const owner = named ? named->getTableManager() : nullptr;
  return owner ? ObjectType{owner->getTable(object.isA()).typeCode} : ObjectType::none;
}

Handle enter(KlTableManager& owner, KlObject& object) {
  KlRObj& named = objectAs<KlRObj>(object);
  owner.addObject(&object);
  named.setTableManager(&owner);
  if (!named.getSystem()) named.setSystem(dynamic_cast<KlRObj&>(owner).getSystem());
  return KlHandleTable::newHandle(&named);
}

void deleteFromOwner(KlObject& object) {
  KlTableManager* const owner = objectAs<KlRObj>(object).getTableManager();
  if (!owner) {
    fail(Result::stillInUse, &object,
         "YcCreateDeleteCmd::deleteMyObj: Trying to delete a probably internal object");
  }
  owner->deleteObject(&object);
}

}  // namespace engine
