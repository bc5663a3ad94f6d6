#pragma once

#include "engine/core/geometry.h"
#include "foundation/core/kind_cast.h"
#include "foundation/core/system.h"
#include "foundation/tables/reference_object.h"
#include "foundation/tables/table_manager.h"
#include "vocabulary/object_type.h"

// The ways between objects and the handles by which callers name them.
namespace engine {

// Ends the running command with a result code.
[[noreturn]] void refuse(int code);

// The object of a handle. Null when it names nothing, or an object of another client.
KlObject* objectOf(KlSystem& system, Handle handle);

// 0 for null, and for an object without a handle.
Handle handleOf(const KlObject* object);

// As the object's owner reports it; `none` without an owner.
ObjectType typeOf(const KlObject& object);

template <class T>
T& objectAs(KlObject& object, int otherKind = Result::wrongObject) {
  T* const typed = kindCast<T>(&object);
  if (!typed) refuse(otherKind);
  return *typed;
}

// Null unless the handle names a T.
template <class T>
T* tryFind(KlSystem& system, Handle handle) {
  return kindCast<T>(objectOf(system, handle));
}

// Refuses a handle that names nothing with `wrongObject`, one of another kind with `otherKind`.
template <class T = KlObject>
T& find(KlSystem& system, Handle handle, int otherKind = Result::wrongObject) {
  KlObject* const object = objectOf(system, handle);
  if (!object) refuse(Result::wrongObject);
  return objectAs<T>(*object, otherKind);
}

// The same, but handle 0 is null.
template <class T = KlObject>
T* findOrNull(KlSystem& system, Handle handle, int otherKind = Result::wrongObject) {
  return handle == 0 ? nullptr : &find<T>(system, handle, otherKind);
}

// The chart, project or structure whose table holds an object. Null unless that is a T.
template <class T>
T* ownerOf(const KlRObj& object) {
  return kindCast<T>(object.getTableManager());
}

// Enters a new object in its owner's table and gives it a handle. `wrongClass` when the owner has
// no table for such objects.
Handle enter(KlTableManager& owner, KlObject& object);

// Takes an object out of its owner's table, which ends it and frees its handle. `stillInUse` while
// somebody else holds it, and for an object without an owner.
void deleteFromOwner(KlObject& object);

}  // namespace engine
