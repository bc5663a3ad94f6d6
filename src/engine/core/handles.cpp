/*
 * Translates between handles and objects, and enters objects in their owner's table or deletes
 * them from it. A lookup tries the given system first and then, by the slower way, other systems
 * that the command system includes. Failures to enter or delete end the command with a result
 * code.
 */
#include "engine/core/handles.h"

#include "engine/core/command_system.h"
#include "foundation/tables/handle_table.h"

namespace engine {

namespace {

// Apart, so that the usual way has no registers to save.
[[gnu::noinline]] KlObject* objectOfServices(KlSystem& system, Handle handle) {
  const KlSystem* const itsSystem = KlHandleTable::getSystemFromHandle(handle);
  if (!itsSystem || !YcCmdSystem::of(&system).includes(itsSystem)) return nullptr;
  return KlHandleTable::getObjOfSystem(handle, *itsSystem);
}

}  // namespace

void refuse(int code) { fail(code, nullptr, ""); }

KlObject* objectOf(KlSystem& system, Handle handle) {
  KlObject* const object = KlHandleTable::getObjOfSystem(handle, system);
  return object ? object : objectOfServices(system, handle);
}

Handle handleOf(const KlObject* object) {
  return KlHandleTable::getHandleFromRefObj(object ? object->getRefObj() : nullptr);
}

ObjectType typeOf(const KlObject& object) {
  const KlRObj* const named = object.getRefObj();
  // The type code depends on the owner as well as on the class, as it is read from the owner's
  // table.
  KlTableManager* const owner = named ? named->getTableManager() : nullptr;
  return owner ? ObjectType{owner->getTable(object.isA()).typeCode} : ObjectType::none;
}

Handle enter(KlTableManager& owner, KlObject& object) {
  KlRObj& named = objectAs<KlRObj>(object);
  // The table comes first: if it refuses the object, neither owner nor handle has been set.
  owner.addObject(&object);
  named.setTableManager(&owner);
  // An object that already has a system keeps it.
  if (!named.getSystem()) named.setSystem(dynamic_cast<KlRObj&>(owner).getSystem());
  return KlHandleTable::newHandle(&named, &object);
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
