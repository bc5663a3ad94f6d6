#pragma once

#include <functional>

#include "app/data/data_table.h"
#include "control/base/property.h"

// What the public classes of tables and fields share with those of the data definition.
namespace gantt::detail {

// A table or a field. Others refer to it by number.
class StructureBinding : public ElementBinding {
 public:
  using ElementBinding::ElementBinding;

  RyDataTable& table() const { return as<RyDataTable>(); }
  RyDataTableField& field() const { return as<RyDataTableField>(); }

  void rename(TextView name) override;
  bool isUsed() const override;
};

// The tables, or the fields of one.
class StructureList : public ElementList {
 public:
  using ElementList::ElementList;

 protected:
  Binder binder() const override { return binderOf<StructureBinding>(); }
  void checkNewName(TextView name) const override;
  void elementAdded(RyAttribute&, Origin) override;

  template <class B>
  Binder binderOf() const {
    return [list = Watched(&object()), table = Watched(owner())](ActXBaseControl& control,
                                                                 RyAttribute& element) {
      return std::make_shared<B>(control, element, list.get(), table.get());
    };
  }
};

// Records are converted and identified by the definition, so that has to follow each change.
void writeDefinitions(const Binding& binding);

// The types between those of the public enumerations are accepted too.
template <class Exception>
void checkFieldType(Binding&, int type) {
  if (type < static_cast<int>(DataFieldType::string) ||
      type > static_cast<int>(DataFieldType::floatingPoint)) {
    refuse<Exception>({toText(type)});
  }
}

void checkFieldDates(Binding&, const std::string& format);

inline constexpr Then kInDefinition{writeDefinitions};
inline constexpr Property kFieldHidden{YesNo{{RyDataTableField::kHidden}}, Unchecked{},
                                       kInDefinition};
inline constexpr Property kFieldEditable{YesNo{{RyDataTableField::kEditable}}, Unchecked{},
                                         kInDefinition};

int getFieldIndex(const Handle& field);

}  // namespace gantt::detail
