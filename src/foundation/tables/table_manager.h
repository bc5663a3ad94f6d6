#pragma once

#include <cstdint>

#include "foundation/tables/object_table.h"

namespace foundation {

class KlArchiver;
class KlRObj;

// The part of an owner of object tables, such as a client, a project or a chart. The owner says
// which of its tables holds the objects of a class.
class KlTableManager {
 public:
  struct TypedTable {
    KlObjectTable* table;
    int typeCode;      // names the class in commands
    int notFoundCode;  // the result of a command that misses such an object
  };
  // Makes the table on first use. This and the next one are Result::notImplemented unless the owner
  // defines them.
  virtual TypedTable getTable(ClassId classId);
  virtual ClassId getClassOfType(int typeCode);
  // The type by which handles of owners are checked.
  virtual ClassId getHolderType() const { return 0; }
  virtual ClassId getOwnerClassId() const = 0;
  // Of the owner; 0 without one.
  std::int32_t getHolderHandle() const;

  enum TableType { none = 0, library = 1, userName = 2, userNumber = 3 };
  static Ref<KlObjectTable> createTable(int type,
                                        bool ordered = false);  // Result::unknownHandle for others
  TableType getTableType(ClassId classId) { return typeOf(getTable(classId).table); }

  // Enters an object in the table of its class, under an ID of the table's choice.
  void addObject(KlObject* object);
  // Gives an object the number or name, as its table wants. 0, or Result::idTaken when another
  // object has it, or Result::idsAreChosen when the table chooses the IDs.
  int setObjectID(KlRObj* refObj, std::int32_t number, const KlString& name);
  KlObject* findObject(ClassId classId, const ObjectID& id);  // null when absent

  // Detaches the object and takes it out of its table. Result::stillInUse when somebody else holds
  // it: then it stays in the table. Result::notFound when the table does not have it.
  void deleteObject(KlObject* object);
  void deleteObjectByID(ClassId classId, const ObjectID& id);

  // Detaches all objects of a table, takes their handles back and lets go of the table.
  static void deleteTable(Ref<KlObjectTable>& table);

  // Makes this the owner of the objects of a loaded table, and gives handles to those without one.
  void registerTableObjects(KlObjectTable& table);
  // Loads the next root of the archive into a table, or merges it with the objects that are there.
  // 0, Result::nothingLoaded when that root is no table, or Result::otherKindOfTable.
  int loadTable(KlArchiver& archiver, Ref<KlObjectTable>& table, bool replace);

 protected:
  ~KlTableManager() = default;
  static TableType typeOf(const KlObjectTable* table);

 private:
  // IDs of objects that got none from the user, who chooses small numbers.
  std::int32_t nextDefaultId_ = 0x40000000;
};

}  // namespace foundation
