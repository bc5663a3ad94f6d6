#pragma once

#include <cstdint>

#include "foundation/core/object.h"

namespace foundation {

class KlRObj;
class KlSystem;
class KlTableManager;

// Gives objects the numbers by which callers name them. All handle tables of the process share one
// row of handles: 10000 plus an index, the last one given back first. It starts anew when the last
// table goes. Any thread may call, and looking up takes no lock.
//
// A library has a table of its own for what it says about its classes, and may refuse objects of
// others in the four ways between an object, its KlRObj part and its part as an owner of tables.
class KlHandleTable : public KlObject {
 public:
  static constexpr std::int32_t firstHandle = 10000;

  KlHandleTable();
  ~KlHandleTable() override;

  // Gives the object a handle, unless it has one. 0 for null, or when none is left. The whole
  // object saves looking for it, where it is at hand.
  static std::int32_t newHandle(KlRObj* refObj, KlObject* object = nullptr);
  std::int32_t newHandleForObj(KlObject* object) {
    return newHandle(getRefObjFromObj(object), object);
  }
  // False when the handle names nothing. An object that goes gives its handle back by itself.
  static bool freeHandle(std::int32_t handle);
  bool freeHandleOfObj(KlObject* object) { return freeHandle(getHandleFromObj(object)); }
  static void forget(KlRObj& refObj);

  // The object of a handle. With a type, it must be of this class or kind, or have this API type.
  // Result::wrongObject when there is none; `findObject` answers null instead.
  KlObject* getObjFromHandle(std::int32_t handle, ClassId type = 0);
  KlObject* findObject(std::int32_t handle, ClassId type = 0);
  // The owner of tables that a handle names: Result::unknownHolder when it names none,
  // Result::wrongObject for another type.
  KlTableManager* getHolderFromHandle(std::int32_t handle, ClassId type = 0);
  static KlRObj* getRefObjFromHandle(std::int32_t handle);  // null when it names nothing

  // Tells whose object a handle names without touching the object, which another thread may be
  // deleting: its system when it got the handle. Null when it had none, or there is no object.
  static const KlSystem* getSystemFromHandle(std::int32_t handle);
  // Null unless the object had this system when it got the handle.
  static KlObject* getObjOfSystem(std::int32_t handle, const KlSystem& system);

  // 0 without one.
  static std::int32_t getHandleFromRefObj(const KlRObj* refObj);
  std::int32_t getHandleFromObj(KlObject* object) {
    return getHandleFromRefObj(getRefObjFromObj(object));
  }
  std::int32_t getHandleFromHolder(KlTableManager* holder) {
    return getHandleFromRefObj(getRefObjFromHolder(holder));
  }

  // Null for null, and when there is no such part.
  virtual KlObject* getObjFromRefObj(KlRObj* refObj);
  virtual KlRObj* getRefObjFromObj(KlObject* object);
  virtual KlTableManager* getHolderFromRefObj(KlRObj* refObj);
  virtual KlRObj* getRefObjFromHolder(KlTableManager* holder);
  // The result of a command that misses an object of a class.
  virtual int getErrorMessage(ClassId classId);

  void printOn(std::ostream&) const override {}
};

}  // namespace foundation
