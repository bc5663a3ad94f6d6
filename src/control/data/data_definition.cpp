/*
 * Lets a caller describe the fields of the main data table and the relations table. Control goes
 * from the chart to a definition, from there to the field list of one table, and from the list to
 * single fields. Type, date format and length of a field depend on each other: writing a type
 * resets the other two, so a date format of one's own has to be set after the type.
 */
#include "app/base/dates/date_format.h"
#include "app/data/data_table_handler.h"
#include "app/model/document/project.h"
#include "control/base/date_formats.h"
#include "control/data/structure.h"
#include "control/gantt/session.h"
#include "gantt/data_table.h"

namespace gantt {

using namespace detail;

namespace {

// The widths that the definition states for values.
constexpr int kUnlimitedLength = -1;
constexpr int kSmallIntegerLength = 5;
constexpr int kNewFieldLength = 8;
constexpr int kNumberLength = 12;

class DefinitionField final : public StructureBinding {
 public:
  using StructureBinding::StructureBinding;

  // Of its users only relationships know it by name.
  void rename(TextView name) override {
    // The descriptor is filled before the base renames the field, because afterwards getName would
    // return the new name and the old one would be lost. Relationships are updated only once the
    // renaming has gone through, and the definitions are written last, when both agree.
    KlBAElementUsageRenameElementDescriptor renaming;
    renaming.elementType = ElementType::dataTableField;
    renaming.ownerName = field().getDataTable().getName();
    renaming.name = field().getName();
    renaming.newName = name;
    StructureBinding::rename(name);
    project().getDataTableHandler().handleElementUsage(renaming);
    writeDefinitions(*this);
  }
  bool isUsed() const override { return false; }
};

class DefinitionFields final : public StructureList {
 public:
  using StructureList::StructureList;

 private:
  Binder binder() const override { return binderOf<DefinitionField>(); }
  // A field for which no type is given becomes an integer field.
  int defaultSubType() const override { return static_cast<int>(DataFieldType::integer); }

  void checkNewName(TextView name) const override {
    // The duplicate is looked for before the base checks the name, so that a name already in the
    // list is refused with this exception.
    if (byName(name)) refuse<YcElementExistsException>();
    StructureList::checkNewName(name);
  }
  void elementAdded(RyAttribute& field, Origin origin) override {
    // A new field starts with length 8 although its default type is integer. Writing the integer
    // type later through writeDefinedType sets the length to 12.
    field.setInt(RyDataTableField::kLength, kNewFieldLength);
    StructureList::elementAdded(field, origin);
  }
};

// The length of a date field is the number of characters in its format, so the two are set
// together. A format such as "dd.MM.yyyy" gives 10.
void setDateFormatOf(RyDataTableField& field, TextView format) {
  field.setString(RyDataTableField::kDateFormat, format);
  field.setInt(RyDataTableField::kLength, static_cast<int>(format.size()));
}

int readDefinedType(DefinitionField& binding) {
  return static_cast<int>(binding.field().getType());
}

// Dates return early with the default format and its length. Every other type has its date format
// emptied and gets a fixed length: -1 for strings, 5 for small integers and 12 for the rest.
void writeDefinedType(DefinitionField& binding, int value) {
  RyDataTableField& field = binding.field();
  const DataFieldType type{value};
  field.setType(type);
  if (type == DataFieldType::dateTime) return setDateFormatOf(field, kDefaultDateFormat);
  field.setString(RyDataTableField::kDateFormat, {});
  field.setInt(RyDataTableField::kLength, type == DataFieldType::string ? kUnlimitedLength
                                          : type == DataFieldType::smallInteger
                                              ? kSmallIntegerLength
                                              : kNumberLength);
}

std::string readDefinedDateFormat(DefinitionField& binding) {
  return toUtf8(binding.field().getDateFormat());
}

void writeDefinedDateFormat(DefinitionField& binding, std::string format) {
  // An empty format is ignored. Taking it over would leave the field without a format and with
  // length 0.
  if (!format.empty()) setDateFormatOf(binding.field(), fromUtf8(format));
}

// Type and date format use functions in place of plain slots, because writing either of them
// touches more than one slot.
constexpr Property kDefinedType{Accessors<DefinitionField, int>{readDefinedType, writeDefinedType},
                                checkFieldType<YcDefFieldTypeOutOfRangeException>, kInDefinition};
constexpr Property kDefinedDateFormat{
    Accessors<DefinitionField, std::string>{readDefinedDateFormat, writeDefinedDateFormat},
    checkFieldDates, kInDefinition};

}  // namespace

GANTT_NAME(YcDataDefinitionField)
GANTT_PROPERTY(YcDataDefinitionField, Type, YcDataDefinitionFieldType, kDefinedType)
GANTT_PROPERTY(YcDataDefinitionField, DateFormat, std::string, kDefinedDateFormat)
GANTT_PROPERTY(YcDataDefinitionField, Hidden, bool, kFieldHidden)
GANTT_PROPERTY(YcDataDefinitionField, Editable, bool, kFieldEditable)

int YcDataDefinitionField::Index() const { return getFieldIndex(*this); }

GANTT_ELEMENTS(YcDataDefinitionTable, YcDataDefinitionField, DataDefinitionField)

YcDataDefinitionField YcDataDefinitionTable::CreateDataDefinitionField(
    const std::string& name) const {
  return handleFor<YcDataDefinitionField>(
      call(*this, [&](ElementList& fields) { return fields.add(fromUtf8(name)); }));
}

YcDataDefinitionTable YcDataDefinition::DataDefinitionTable(YcDataTableType type) const {
  return handleFor<YcDataDefinitionTable>(call(*this, [&](Binding& definition) {
    const int kind = static_cast<int>(type);
    // Only these two kinds of table have a definition. Any other number, also one cast to the
    // enumeration, is refused with the number in the message.
    if (type != YcDataTableType::ycMaindata && type != YcDataTableType::ycRelations) {
      refuse<YcTableIndexOutOfRangeException>({toText(kind)});
    }
    // The public number is used directly as a TableKind, so both enumerations must agree on these
    // two values. If the project has no such table, the handle is made from a null pointer and
    // nothing is refused.
    RyDataTable* const table = definition.project().getRyDataTableByContext(TableKind{kind});
    return table ? std::make_shared<DefinitionFields>(definition.control(),
                                                      table->getDataTableFieldHandler(), table)
                 : nullptr;
  }));
}

YcDataDefinition YcGantt::DataDefinition() const {
  return handleFor<YcDataDefinition>(
      call(*this, [](ActXBaseControl& control) { return std::make_shared<Binding>(control); }));
}

}  // namespace gantt
