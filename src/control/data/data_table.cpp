/*
 * Gives access to the data tables of a project, to their fields and to the choice of the table
 * that holds the nodes. Tables and fields are reached through lists over the handlers of the
 * project, and each handle works on the live object behind its binding. Two rules shape the code:
 * adding a field and changing a primary key need a table without records, and a relationship must
 * lead to a primary key of another table without closing a circle.
 */
#include "gantt/data_table.h"

#include "app/data/data_table_handler.h"
#include "app/data/relationships.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/node_changes.h"
#include "app/model/chart/options.h"
#include "app/model/document/element_usage.h"
#include "app/model/document/project.h"
#include "control/data/collections.h"
#include "control/data/structure.h"
#include "control/gantt/session.h"

namespace gantt {

using namespace detail;

// Fields

namespace {

void checkNoRecords(const RyDataTable& table) {
  if (table.getDataRecordCount() > 0) refuse<YcAlreadyExistingDataException>();
}

bool isKeyField(StructureBinding& binding) { return binding.field().isPrimaryKey(); }

// The handler gets the field but not the wanted value, so a call makes sense only if that value
// differs from what isKeyField returns. The records are checked first, before any key is touched.
// The handler then tests and performs the change in one step, and its two refusals are turned into
// exceptions.
void toggleKeyField(StructureBinding& binding, bool) {
  checkNoRecords(binding.field().getDataTable());
  withFieldsByName(binding.project(), [&] {
    const KeyChange result =
        binding.project().getDataTableHandler().checkAndPerformPrimaryKeyChanging(
            binding.field(), RyDataTableHandler::Perform::yes);
    if (result == KeyChange::noFurtherKey) refuse<YcNoFurtherPrimaryKeyAllowedException>();
    if (result == KeyChange::relationshipsExist) refuse<YcPrimaryKeyCannotBeChangedException>();
  });
}

// Translates between the two forms of a relationship: the field stores a text that names the
// related field, while callers use one number for table and field together. Reading and writing
// both convert through the table handler.
struct RelatedField {
  using Bound = StructureBinding;
  static constexpr int kNeutral = kNoField;

  int read(Bound& binding) const {
    return tablesOf(binding).getEncryptedYcDCEntryByCombination(binding.field().getRelationship());
  }

  int prepare(Bound& binding, int entry) const {
    // Removing the relationship and repeating the present one need no checks, since neither can
    // create a new connection.
    if (entry == kNoField || entry == read(binding)) return entry;
    const RyDataTableHandler& tables = tablesOf(binding);
    const RyDataTableField* const key = tables.getDataTableFieldByEncryptedYcDCEntry(entry);
    const int own = binding.field().getDataTable().getYcDCIndex();
    // This test must stay ahead of the next one, which dereferences the key.
    if (!key) refuse<YcIndexOutOfRangeException>({toText(entry)});
    if (!key->isPrimaryKey()) refuse<YcSpecifiedFieldIsNotPrimaryKeyException>();
    // The tables are compared and not the fields, so another primary key of the field's own table
    // is refused too.
    if (tableOfEntry(entry) == own) refuse<YcOwnPrimaryKeyCannotBeUsedException>();
    // The search starts at the table to be related and follows relationships through other tables.
    // If table 1 relates to table 2 and table 2 to table 3, a field of table 3 cannot relate to
    // table 1, because the search from 1 arrives at 3.
    if (tables.relationships().searchRelationshipsForYcDCIndex(
            tableOfEntry(entry), own, Relationships::Reach::throughOthers)) {
      refuse<YcRelationshipGeneratesCircleException>();
    }
    return entry;
  }

  // No relationship is stored as an empty text.
  void write(Bound& binding, int entry) const {
    binding.field().setString(
        RyDataTableField::kRelationship,
        entry == kNoField ? Text() : tablesOf(binding).getCombinationByEncryptedYcDCEntry(entry));
  }

  static RyDataTableHandler& tablesOf(Bound& binding) {
    return binding.project().getDataTableHandler();
  }
};

// A changed relationship concerns the records as well as the definitions. Once the definitions are
// written, the chart is told that all relations have changed.
void reconnectRecords(const Binding& binding) {
  writeDefinitions(binding);
  binding.chart().changes().allChanged(app::Shared::relations);
}

// Only the type slot is written here. Length and date format keep their values, unlike in a data
// definition.
constexpr Property kTableFieldType{Number{{RyDataTableField::kType}},
                                   checkFieldType<YcDataTableFieldTypeOutOfRangeException>,
                                   kInDefinition};
constexpr Property kTableFieldDateFormat{String{{RyDataTableField::kDateFormat}}, checkFieldDates,
                                         kInDefinition};
// No separate check is given because toggleKeyField does its own refusing.
constexpr Property kIsKeyField{Accessors<StructureBinding, bool>{isKeyField, toggleKeyField},
                               Unchecked{}, kInDefinition};
// RelatedField::prepare already refuses unsuitable fields, so no further check is attached.
constexpr Property kRelatedField{RelatedField{}, Unchecked{}, Then{reconnectRecords}};

}  // namespace

GANTT_NAME(YcDataTableField)
GANTT_PROPERTY(YcDataTableField, Type, YcDataTableFieldType, kTableFieldType)
GANTT_PROPERTY(YcDataTableField, DateFormat, std::string, kTableFieldDateFormat)
GANTT_PROPERTY(YcDataTableField, Hidden, bool, kFieldHidden)
GANTT_PROPERTY(YcDataTableField, Editable, bool, kFieldEditable)
GANTT_PROPERTY(YcDataTableField, PrimaryKey, bool, kIsKeyField)
GANTT_PROPERTY(YcDataTableField, RelationshipFieldIndex, int, kRelatedField)

int YcDataTableField::Index() const { return getFieldIndex(*this); }

// This number identifies the table along with the field, as tableOfEntry relies on. It is the form
// in which RelationshipFieldIndex expects a key field.
int YcDataTableField::DataFieldIndex() const {
  return readElement(*this, kNoField,
                     [](StructureBinding& it) { return it.field().getEncryptedYcDCEntry(); });
}

std::string YcDataTableField::DataTableName() const {
  return toUtf8(readElement(
      *this, Text(), [](StructureBinding& it) { return it.field().getDataTable().getName(); }));
}

GANTT_ELEMENTS(YcDataTableFieldCollection, YcDataTableField, DataTableField)

YcDataTableField YcDataTableFieldCollection::Add(const std::string& name) const {
  return handleFor<YcDataTableField>(call(*this, [&](StructureList& fields) {
    // The cast holds because the list of fields is created with its table as owner. The check
    // comes before the add, so a refused call leaves the table unchanged.
    checkNoRecords(static_cast<RyDataTable&>(*fields.owner()));
    return fields.add(fromUtf8(name));
  }));
}

YcDataTableField YcDataTableFieldCollection::Copy(const std::string& source,
                                                  const std::string& name) const {
  return handleFor<YcDataTableField>(call(
      *this, [&](StructureList& fields) { return fields.copy(fromUtf8(source), fromUtf8(name)); }));
}

// Tables

namespace {

// Only switching the permission off can fail. With two key fields it is refused, with one or none
// it goes through.
void checkSingleKey(ElementBinding& table, bool allowsMany) {
  if (!allowsMany && table.as<RyDataTable>().getPrimaryKeyCount() > 1) {
    refuse<YcMultiplePrimaryKeysSpecifiedYetException>();
  }
}

constexpr Property kTableDescription{String{{RyDataTable::kDescription}}, Unchecked{},
                                     kInDefinition};
constexpr Property kAllowsManyKeys{YesNo{{RyDataTable::kMultiplePrimaryKeysAllowed}},
                                   checkSingleKey};

}  // namespace

GANTT_NAME(YcDataTable)
GANTT_PROPERTY(YcDataTable, Description, std::string, kTableDescription)
GANTT_PROPERTY(YcDataTable, MultiplePrimaryKeysAllowed, bool, kAllowsManyKeys)

YcDataTableFieldCollection YcDataTable::DataTableFieldCollection() const {
  // The table is handed over as the owner of the list, which Add later casts back to a table.
  return handleFor<YcDataTableFieldCollection>(call(*this, [](StructureBinding& it) {
    return std::make_shared<StructureList>(it.control(), it.table().getDataTableFieldHandler(),
                                           &it.table());
  }));
}

YcDataRecordCollection YcDataTable::DataRecordCollection() const {
  return call(*this, [](StructureBinding& it) { return recordsOfTable(it.control(), it.table()); });
}

GANTT_ELEMENTS(YcDataTableCollection, YcDataTable, DataTable)
GANTT_ADMIN(YcDataTableCollection)
GANTT_ADD_AND_COPY(YcDataTableCollection, YcDataTable)
GANTT_UPDATE(YcDataTableCollection)

YcDataTableCollection YcGantt::DataTableCollection() const {
  return handleFor<YcDataTableCollection>(call(*this, [](ActXBaseControl& control) {
    return std::make_shared<StructureList>(control, control.project().getDataTableHandler());
  }));
}

std::string YcGantt::NodesDataTableName() const {
  return call(*this, [](ActXBaseControl& control) {
    // Without a main data table the result is an empty name, not an exception.
    const RyDataTable* const table = control.project().getRyDataTableByContext(TableKind::mainData);
    return table ? toUtf8(table->getName()) : std::string();
  });
}

void YcGantt::SetNodesDataTableName(const std::string& name) {
  call(*this, [&](ActXBaseControl& control) {
    // The state of the control is checked before the name is looked up, so that check decides
    // first when both would refuse.
    control.checkForInitializing();
    const RyDataTable* const table = control.project().getDataTableHandler().find(fromUtf8(name));
    if (!table)
      refuseElement<YcElementNotExistsException>(control, ElementType::dataTable, fromUtf8(name));
    // Naming the table that already holds the nodes does nothing, so setTableOfNodes runs only for
    // a real change.
    if (table != control.project().getRyDataTableByContext(TableKind::mainData))
      setTableOfNodes(control.chart(), *table);
  });
}

}  // namespace gantt
