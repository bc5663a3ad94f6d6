#include "foundation/tables/table_manager.h"

#include "foundation/archive/archiver.h"
#include "foundation/core/kind_cast.h"
#include "foundation/tables/handle_table.h"
#include "foundation/tables/reference_object.h"

namespace foundation {
namespace {

// The object that a part belongs to. Its handle mostly knows it.
KlObject* wholeObjectOf(KlRObj& part) {
  const KlSystem* const system = part.getSystem();
  KlObject* const known =
      system ? KlHandleTable::getObjOfSystem(part.getHandle(), *system) : nullptr;
  return known ? known : dynamic_cast<KlObject*>(&part);
}

// In a damaged file it may have another one. Each would think that the object ends with it.
void refuseOtherOwner(const KlRObj* refObj, const KlTableManager& owner) {
  const KlTableManager* const known = refObj ? refObj->getTableManager() : nullptr;
  if (known && known != &owner) fail(Result::corruptedArchive, nullptr, "Two owners");
}

}  // namespace

KlTableManager::TypedTable KlTableManager::getTable(ClassId) {
  fail(Result::notImplemented, nullptr, "");
}
ClassId KlTableManager::getClassOfType(int) { fail(Result::notImplemented, nullptr, ""); }

std::int32_t KlTableManager::getHolderHandle() const {
  const KlRObj* const owner = dynamic_cast<const KlRObj*>(this);
  return owner ? owner->getHandle() : 0;
}

Ref<KlObjectTable> KlTableManager::createTable(int type, bool ordered) {
  switch (type) {
    case library:
      return make<KlLibObjTable>(ordered);
    case userName:
      return make<KlUserStrTable>(ordered);
    case userNumber:
      return make<KlUserNumTable>(ordered);
    default:
      fail(Result::unknownHandle, nullptr, "");
  }
}

KlTableManager::TableType KlTableManager::typeOf(const KlObjectTable* table) {
  switch (table ? table->isA() : 0) {
    case KlLibObjTable::classId:
      return library;
    case KlUserStrTable::classId:
      return userName;
    case KlUserNumTable::classId:
      return userNumber;
    default:
      return none;
  }
}

void KlTableManager::addObject(KlObject* object) {
  KlObjectTable& table = *getTable(object->isA()).table;
  if (typeOf(&table) == library) {
    ObjectID chosen;
    return table.addObject(object, chosen);
  }
  while (!table.addObjectWithNumber(object, nextDefaultId_++)) continue;
}

int KlTableManager::setObjectID(KlRObj* refObj, std::int32_t number, const KlString& name) {
  const Ref<KlObject> object = wholeObjectOf(*refObj);
  KlObjectTable* const table = getTable(object->isA()).table;
  if (typeOf(table) == library) return Result::idsAreChosen;
  const ObjectID id{number, name};
  const KlObject* const holder = table->getObject(id);
  if (holder) return holder == object.get() ? Result::ok : Result::idTaken;
  table->changeID(object.get(), id);
  return 0;
}

KlObject* KlTableManager::findObject(ClassId classId, const ObjectID& id) {
  return getTable(classId).table->getObject(id);
}

void KlTableManager::deleteObject(KlObject* object) {
  object->detach();
  // Its table and its first reference, which belongs to nobody, are two.
  if (object->referenceCount() > 2) fail(Result::stillInUse, object, "Object not deleted");
  if (getTable(object->isA()).table->removeObject(object) != 0) fail(Result::notFound, nullptr, "");
}

void KlTableManager::deleteObjectByID(ClassId classId, const ObjectID& id) {
  const TypedTable table = getTable(classId);
  KlObject* const object = table.table->getObject(id);
  if (!object) fail(table.notFoundCode, nullptr, "");
  deleteObject(object);
}

void KlTableManager::deleteTable(Ref<KlObjectTable>& table) {
  if (!table) return;
  for (const Ref<KlObject>& object : table->objects()) {
    object->detach();
    if (KlRObj* const refObj = kindCast<KlRObj>(object.get())) KlHandleTable::forget(*refObj);
  }
  table = nullptr;
}

void KlTableManager::registerTableObjects(KlObjectTable& table) {
  for (const Ref<KlObject>& object : table.objects()) {
    KlRObj* const refObj = kindCast<KlRObj>(object.get());
    if (!refObj) continue;
    refuseOtherOwner(refObj, *this);
    KlHandleTable::newHandle(refObj, object.get());
    refObj->setTableManager(this);
  }
}

int KlTableManager::loadTable(KlArchiver& archiver, Ref<KlObjectTable>& table, bool replace) {
  const Ref<KlObject> root = archiver.startLoad();
  KlObjectTable* const loaded = dynamic_cast<KlObjectTable*>(root.get());
  if (!loaded) return Result::nothingLoaded;
  if (table && loaded->isA() != table->isA()) return Result::otherKindOfTable;
  for (const Ref<KlObject>& object : loaded->objects()) {
    refuseOtherOwner(kindCast<KlRObj>(object.get()), *this);  // while nothing has changed
  }
  if (table) {
    table->merge(*loaded, replace);
  } else {
    table = loaded;
  }
  registerTableObjects(*table);
  return 0;
}

}  // namespace foundation
