#pragma once

#include "foundation/core/boxes.h"
#include "foundation/core/fields.h"
#include "foundation/tables/reference_object.h"
#include "foundation/tables/table_manager.h"

namespace foundation {

// An object that callers can name; it is equal to others of its number.
class ApiObject : public KlInteger, public KlRObj {
 public:
  static constexpr ClassId classId = 9100;
  using KlInteger::KlInteger;
  ClassId isA() const override { return classId; }
  ClassId getApiType() const override { return 9101; }
  void fields(Fields& fields) override {
    KlInteger::fields(fields);
    KlRObj::fields(fields);
  }
};

// An owner with one table for such objects.
class Owner : public KlObject, public KlTableManager {
 public:
  explicit Owner(int type = library) : table(createTable(type)) {}
  TypedTable getTable(ClassId) override { return {table.get(), 101, 12}; }
  ClassId getHolderType() const override { return 9102; }
  ClassId getOwnerClassId() const override { return 9102; }

  // The object stays in the table's hands.
  ApiObject* newObject(int number) {
    ApiObject* const object = new ApiObject(number);
    addObject(object);
    return object;
  }
  KlObject* at(int number) const { return table->getObject({number, {}}); }

  Ref<KlObjectTable> table;
};

}  // namespace foundation
