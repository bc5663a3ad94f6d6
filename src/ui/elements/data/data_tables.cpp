/*
 * Describes data tables and their fields to the element editor, as two lists of which the second
 * shows the fields of a table in the first. The functions for fields reach their table as the
 * owner of the list, and the other tables through the list that holds the owner, so checks across
 * tables see the state in the dialog. Once a table has records it can't be removed, and its list
 * of fields, their keys, types and relationships are locked. Refusals go through the context,
 * which gets the text to show.
 */
#include "ui/elements/data/data_tables.h"

#include "app/base/texts/number_text.h"
#include "app/base/texts/resource_text.h"
#include "app/data/data_table_handler.h"
#include "app/data/interface.h"
#include "app/data/relationships.h"
#include "ui/controls/pickers/data_table_combo.h"
#include "ui/elements/base/editor_helper.h"
#include "ui/elements/base/typed_formats.h"
#include "ui/elements/base/usual_columns.h"

namespace ui {
namespace {

using app::ElementType;
using app::KeyChange;
using app::RyDataTable;
using app::RyDataTableField;
using app::RyDataTableHandler;

enum DataText {
  kFieldTypes = 10001,
  kDateFormats = 10011,
  kNameNotUnique = 14604,
  kRelationshipsLeadInACircle = 15802,
  kIllegalCharacters = 18379,
  kHasRecords = 18411,
};

RyDataTable& tableOf(const RyEditorHelper& fields) {
  // Needs a list with an owner, as it is dereferenced unchecked. In the list of fields that owner
  // is the table.
  return static_cast<RyDataTable&>(*fields.getOwner());
}

// With the edited table and the others as they are in the dialog.
RyDataTableHandler& tablesAround(const RyEditorHelper& fields) {
  return static_cast<RyDataTableHandler&>(*fields.getOwnersList()->list());
}

bool mayChangeStructure(const RyEditorHelper& list, const RyDataTable& table) {
  // refuse runs only when there are records, and what it returns becomes the answer.
  return table.getDataRecordCount() == 0 || list.context().refuse(kHasRecords, list.kind().type);
}

bool mayChangeFields(RyEditorHelper& fields) { return mayChangeStructure(fields, tableOf(fields)); }

// References are stored as "Table:Field".
bool acceptsName(RyEditorHelper& list, app::TextView name) {
  // With a colon in a name the stored form could be split in two ways: "A:B:C" might be field "C"
  // of table "A:B" or field "B:C" of table "A".
  return name.find(u':') == name.npos ||
         list.context().refuse(kIllegalCharacters, list.kind().type);
}

bool acceptsTableName(RyEditorHelper& tables, app::TextView name) {
  // The pseudo table is compared on its own, so that no ordinary table takes its name. There may
  // be none, and then only the rule about colons applies.
  const RyDataTable* const pseudo =
      static_cast<RyDataTableHandler*>(tables.list())->getPseudoDataTable();
  if (pseudo && pseudo->getName() == name) {
    return tables.context().refuse(kNameNotUnique, ElementType::dataTable, {name});
  }
  return acceptsName(tables, name);
}

// Fields

bool changeKey(RyEditorHelper& fields, RyDataTableField& field) {
  // Perform::yes makes this call carry out the change as well as check it, which is why the
  // column's setBy does not set the field itself. Any result other than done is used as the number
  // of the message, so the values of KeyChange have to be text ids.
  const KeyChange result = tablesAround(fields).checkAndPerformPrimaryKeyChanging(
      field, RyDataTableHandler::Perform::yes);
  return result == KeyChange::done ||
         fields.context().refuse(static_cast<int>(result), ElementType::dataTableField);
}

bool canBecomeKey(RyDataTableField& field) {
  const RyDataTable& table = field.getDataTable();
  // A field that is a key stays enabled, so that the mark can be taken off again. Another one is
  // disabled only if the table allows several keys and already has the most. For a table with a
  // single key the limit is not looked at, and changeKey decides.
  return field.isPrimaryKey() || table.getPrimaryKeyCount() < RyDataTable::kMostPrimaryKeys ||
         !table.evaluateYesNoString(RyDataTable::kMultiplePrimaryKeysAllowed);
}

bool isDate(RyDataTableField& field) { return field.getType() == app::DataFieldType::dateTime; }

void giveDateFormat(app::RyAttribute& changed) {
  auto& field = static_cast<RyDataTableField&>(changed);
  // Runs after a change of type. A field that has become a date without a format gets the first
  // one on the list; a format that is already there is kept.
  if (!isDate(field) || !field.getDateFormat().empty()) return;
  field.setString(RyDataTableField::kDateFormat, textChoices(kDateFormats).list().front().value);
}

// All key fields; each column leaves out those that don't suit a row.
Choices<Text> keysOfTables(const RyEditorHelper& fields) {
  // The list is built from the tables as they are when it is asked for. It holds fields by
  // reference, so the editor's list has to outlive the choices.
  return Choices<Text>([&fields] {
    const RyDataTableHandler& tables = tablesAround(fields);
    std::vector<Choice<Text>> all;
    for (const Choice<int>& key :
         listFields(tables, {.keys = FieldOffer::Keys::only, .sorted = true, .emptyEntry = true})) {
      // listFields gives each key as a number, but a relationship is stored as text, so the number
      // is translated to "Table:Field". The empty entry becomes an empty text, which means no
      // relationship.
      all.push_back({key.text, key.value == app::kNoField
                                   ? Text()
                                   : tables.getCombinationByEncryptedYcDCEntry(key.value)});
    }
    return all;
  });
}

bool leadsInNoCircle(const RyEditorHelper& fields, const CellContent& relationship) {
  const RyDataTableHandler& tables = tablesAround(fields);
  const int entry = tables.getEncryptedYcDCEntryByCombination(std::get<Text>(relationship));
  // The search starts at the table that the new relationship would lead to and looks for the
  // edited one, also by way of others. If Orders already refers to Customers, a relationship from
  // Customers to Orders is refused. No relationship at all can't close a circle and passes at
  // once.
  return entry == app::kNoField ||
         !tables.relationships().searchRelationshipsForYcDCIndex(
             app::tableOfEntry(entry), tableOf(fields).getYcDCIndex(),
             app::Relationships::Reach::throughOthers) ||
         fields.context().refuse(kRelationshipsLeadInACircle, ElementType::dataTableField);
}

Columns<RyDataTableField> fieldColumns(RyEditorHelper& list) {
  using In = Column<RyDataTableField>;
  // The row and the new value don't matter here: records lock the table as a whole.
  const auto mayChange = [&list](RyDataTableField&, const CellContent&) {
    return mayChangeFields(list);
  };
  Columns<RyDataTableField> all = {
      In::shown(u"Index", [](RyDataTableField& field) { return app::toText(field.getId()); })
          .width(20),
      In(nameColumn(list)).width(110),
      In::check(u"Primary key", yesNo(RyDataTableField::kPrimaryKey))
          .setBy([&list](RyDataTableField& field, const CellContent&) {
            return changeKey(list, field);
          })
          .allowedIf(mayChange)
          .enabledIf(canBecomeKey)
          .width(70),
      In(typeColumn(list, numberChoices(kFieldTypes), {.afterwards = giveDateFormat}))
          .allowedIf(mayChange)
          .width(90),
      In::choice(u"Date format", text(RyDataTableField::kDateFormat), textChoices(kDateFormats))
          .typedBy(readStoredDateFormat)
          .enabledIf(isDate)
          .width(150),
      In::check(u"Editable", yesNo(RyDataTableField::kEditable)).width(50),
      In::check(u"Hidden", yesNo(RyDataTableField::kHidden)).width(50),
  };
  // Relationships exist only with extended data tables; otherwise the column is left out.
  if (tablesAround(list).getInterface().hasExtendedDataTables()) {
    all.push_back(
        In::choice(u"Relationship", text(RyDataTableField::kRelationship), keysOfTables(list))
            .offersIf([&list](RyDataTableField&, const CellContent& key) {
              // Keys of the edited table itself are not offered, so a table can't be related to
              // itself.
              return app::splitCombination(std::get<Text>(key)).table != tableOf(list).getName();
            })
            .allowedIf([&list](RyDataTableField&, const CellContent& relationship) {
              return leadsInNoCircle(list, relationship);
            })
            .allowedIf(mayChange)
            .takesRest());
  }
  return all;
}

ElementKind dataTableFields() {
  return {.type = ElementType::dataTableField,
          .columns = columnsOf<RyDataTableField>(fieldColumns),
          .hasNames = false,
          .acceptsName = acceptsName,
          .renamesUsers = true,
          .prepareNew =
              [](RyEditorHelper& fields, app::RyAttribute& field) {
                // The new field is already counted, so a size of 1 means that it is the first. It
                // becomes the primary key, and a new table has one from the start.
                if (fields.size() == 1) field.setYesNoString(RyDataTableField::kPrimaryKey, true);
              },
          .mayChangeList = mayChangeFields};
}

// Tables

Columns<RyDataTable> tableColumns(RyEditorHelper&) {
  using In = Column<RyDataTable>;
  // Several keys can be allowed or forbidden only while the table has fewer than two. With two in
  // place the box is locked, since forbidding them would contradict the keys that exist.
  return {
      In::check(u"Multiple primary keys allowed", yesNo(RyDataTable::kMultiplePrimaryKeysAllowed))
          .enabledIf([](RyDataTable& table) { return table.getPrimaryKeyCount() < 2; })
          .width(150),
      In::edit(u"Description", text(RyDataTable::kDescription)).width(150)};
}

}  // namespace

ElementKind dataTables() {
  return {
      .type = ElementType::dataTable,
      .columns = columnsOf<RyDataTable>(tableColumns),
      .acceptsName = acceptsTableName,
      .renamesUsers = true,
      .mayRemove =
          [](RyEditorHelper& tables, int row) {
            // Removing a table would take its records along, so the same rule applies as for
            // changes to its fields.
            return mayChangeStructure(tables, static_cast<RyDataTable&>(*tables.getElement(row)));
          },
      .details = {{dataTableFields,
                   [](app::RyAttribute& table) -> app::RyHandler& {
                     return static_cast<RyDataTable&>(table).getDataTableFieldHandler();
                   }}},
      .copyList = [](const app::RyHandler& tables) -> std::unique_ptr<app::RyHandler> {
        // The copy has to be a RyDataTableHandler again, because tablesAround and acceptsTableName
        // cast the list to that type.
        return std::make_unique<RyDataTableHandler>(static_cast<const RyDataTableHandler&>(tables));
      },
      .takeOver =
          [](app::RyBarChart&, app::RyAttribute& table, app::RyAttribute&) {
            static_cast<RyDataTable&>(table).takeOverDataRecordCollection();
          }};
}

}  // namespace ui
