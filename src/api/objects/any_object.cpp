// What objects of every kind answer: their names, references, IDs and handles.

#include <cstring>

#include "api/commands/object_kind.h"
#include "api/typed/objects.h"
#include "engine/core/project/project.h"
#include "engine/core/project/project_link.h"
#include "engine/core/structure/structure.h"
#include "engine/formats/format.h"
#include "foundation/tables/handle_table.h"
#include "vocabulary/system.h"

namespace api {
namespace {

int holdFor(YcClient& client, KlObject& object, int change) {
  if (change > 0) client.hold(object);
  return change >= 0 || client.letGo(object) ? Result::ok : Result::outOfRange;
}

int hold(KlObject& object, int change, Call& call) {
  return holdFor(clientOf(YcCmdSystem::of(&call.system).clientId()), object, change);
}

constexpr AttributeRows kAnyObjectRows = attributes({
    value<&KlRObj::setName, &KlRObj::getName>(AnyObjectAttr::name),
    gets<typeOf>(AnyObjectAttr::type),
    gets<&KlObject::referenceCount>(AnyObjectAttr::referenceCount),
    sets<hold>(AnyObjectAttr::hold),
});
constexpr Attributes kAnyObject{.rows = kAnyObjectRows};

int accessAnyObject(Handle handle, const Call& call) {
  KlObject* const object = objectOf(call.system, handle);
  return object ? kAnyObject.access(*object, call) : Result::invalidHandle;
}

// The two main structures of a project have no handles: their links seem to be the project's.
Handle ownerHandleOf(const KlRObj& object) {
  const KlTableManager* const owner = object.getTableManager();
  if (!owner) return 0;
  if (const auto* const project = kindCast<const YcProject>(owner)) return project->getHandle();
  const auto* const structure = kindCast<const YcStructure>(owner);
  const bool isHidden = structure && structure->getHandle() == 0;
  return isHidden ? handleOf(YcProject::of(*structure)) : owner->getHolderHandle();
}

void writeID(KlObject& object, char16_t* buffer) {
  constexpr std::size_t room = 80;
  KlTableManager* const owner = objectAs<KlRObj>(object).getTableManager();
  ObjectID id;
  if (!owner || owner->getTable(object.isA()).table->getID(&object, id) != 0) refuse(Result::noID);
  if (owner->getTableType(object.isA()) == KlTableManager::userName) {
    TextBuffer{room, buffer}.write(id.name.view().substr(0, room - 1));
  } else {
    std::memcpy(buffer, &id.number, sizeof id.number);
  }
}

KlObject* findByID(KlTableManager& owner, ObjectType type, const void* key) {
  if (const auto* const project = kindCast<YcProject>(&owner)) {
    if (type == ObjectType::link) return findByID(project->getMainNet(), type, key);
    if (type == ObjectType::treeLink)
      return findByID(project->getMainTree(), ObjectType::link, key);
  }
  const ClassId classId = owner.getClassOfType(static_cast<int>(type));
  ObjectID id;
  if (owner.getTableType(classId) == KlTableManager::userName) {
    id.name = static_cast<const char16_t*>(key);
  } else {
    std::memcpy(&id.number, key, sizeof id.number);
  }
  return owner.findObject(classId, id);
}

int convertHandle(YcClient& client, HandleOperation operation, void* address, Handle* handle) {
  switch (operation) {
    case HandleOperation::find:
      return put(handle, static_cast<KlRObj*>(address)->getHandle()), Result::ok;
    case HandleOperation::give:
      return put(handle, KlHandleTable::newHandle(static_cast<KlRObj*>(address))), Result::ok;
    case HandleOperation::resolve:
      if (!handle) return Result::unknownHandle;
      return put(static_cast<KlRObj**>(address), client.tryFind<KlRObj>(*handle)), Result::ok;
    case HandleOperation::takeBack:
      if (!handle) return Result::unknownHandle;
      if (!client.tryFind(*handle)) return Result::stillInUse;
      return KlHandleTable::freeHandle(*handle), Result::ok;
  }
  return Result::ok;
}

}  // namespace

int changeHold(YcClientId clientId, Handle handle, int32_t change) {
  return command(blind("ycSetObjectAttr"), clientId,
                 {handle, int32_t{AnyObjectAttr::hold}, change, YcText(nullptr)},
                 [&](YcClient& client) {
                   KlObject* const object = client.tryFind(handle);
                   return object ? holdFor(client, *object, change) : Result::invalidHandle;
                 });
}

int isInUse(YcClientId clientId, Handle handle, bool* inUse) {
  constexpr int32_t kUnused = 2;  // the count starts at 1, and the table adds one
  int32_t count = 0;
  const Outputs outputs{&count, {}};
  return query(blind("ycGetObjectAttr"), clientId,
               {handle, int32_t{AnyObjectAttr::referenceCount}, &outputs}, [&](YcClient& client) {
                 const KlObject* const object = client.tryFind(handle);
                 if (!object) return Result::invalidHandle;
                 const auto* const format = kindCast<const YcFormat>(object);
                 count = static_cast<int32_t>(object->referenceCount());
                 *inUse = format ? format->isUsed() : count > kUnused;
                 return Result::ok;
               });
}

int setName(YcClientId clientId, Handle handle, std::u16string_view id) {
  return command(blind("ycSetObjectAttr"), clientId, {handle, int32_t{ObjectAttr::id}, 0, id},
                 [&](YcClient& client) {
                   KlObject* const object = client.tryFind(handle);
                   return object ? objectAs<KlRObj>(*object).setID(0, id) : Result::invalidHandle;
                 });
}

}  // namespace api

using namespace api;

int ycSetObjectAttr(YcClientId clientId, int32_t /*type*/, YcHandle object, int32_t attribute,
                    int32_t value, YcText text) {
  return command(
      blind(__func__), clientId, {object, attribute, value, text}, [&](YcClient& client) {
        return accessAnyObject(object, Call::toSet(client.system(), attribute, value, text));
      });
}

int ycGetObjectAttr(YcClientId clientId, int32_t /*type*/, YcHandle object, int32_t attribute,
                    int32_t* value, int32_t size, char16_t* buffer) {
  const Outputs outputs{value, {size, buffer}};
  return query(blind(__func__), clientId, {object, attribute, &outputs}, [&](YcClient& client) {
    return accessAnyObject(object, Call::toGet(client.system(), attribute, outputs));
  });
}

int ycSetObjectPtrAttr(YcClientId clientId, int32_t /*type*/, YcHandle object, int32_t attribute,
                       int64_t pointer) {
  return command(blind(__func__), clientId, {object, attribute, pointer}, [&](YcClient& client) {
    return accessAnyObject(object, Call::toSetPointer(client.system(), attribute, pointer));
  });
}

int ycGetObjectPtrAttr(YcClientId clientId, int32_t /*type*/, YcHandle object, int32_t attribute,
                       int64_t* pointer) {
  return query(blind(__func__), clientId, {object, attribute}, [&](YcClient& client) {
    return accessAnyObject(object, Call::toGetPointer(client.system(), attribute, pointer));
  });
}

int ycGetIDFromSystem(YcClientId clientId, YcHandle handle, YcHandle* owner, int32_t* type,
                      char16_t* id) {
  return query(blind(__func__), clientId, {handle, owner, type}, [&](YcClient& client) {
    KlObject* const object = client.tryFind(handle);
    if (!object) refuse(Result::unknownHandle);
    if (owner) *owner = ownerHandleOf(objectAs<KlRObj>(*object));
    put(type, typeOf(*object));
    if (id) writeID(*object, id);
  });
}

int ycGetHandleFromSystem(YcClientId clientId, YcHandle owner, int32_t type, void* key,
                          YcHandle* object) {
  return query(blind(__func__), clientId, {owner, type, object}, [&](YcClient& client) {
    const bool needsKey = owner != kNoOwner || HandleOperation{type} != HandleOperation::takeBack;
    if (needsKey && !key) return Result::noResultPointer;
    if (owner == kNoOwner) return convertHandle(client, HandleOperation{type}, key, object);
    put(object, 0);
    put(object, handleOf(findByID(ownerPartOf(client.find(owner)), ObjectType{type}, key)));
    return Result::ok;
  });
}
