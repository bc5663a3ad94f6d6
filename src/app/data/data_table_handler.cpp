/*
 * Keeps the list of data tables in step with the definition that the interface holds, and
 * translates between field entries, combinations such as "Tasks:Start" and the texts that users
 * see. Reading empties the list, builds one table for each definition found and then, once, the
 * pseudo table; writing deletes the definitions that no table claims before the tables write their
 * own. An entry holds a table's index and a field's id, so lookups by entry pass through
 * getDataTableByYcDCIndex. Tables that join after initAllDataRecordCollections get their record
 * collections from the project remembered there.
 */
#include "app/data/data_table_handler.h"

#include <algorithm>

#include "app/base/configuration/ini_file.h"
#include "app/base/messenger.h"
#include "app/base/texts/resource_text.h"
#include "app/data/field_dates.h"
#include "app/data/field_sources.h"
#include "app/data/former_file.h"
#include "app/data/interface.h"
#include "app/data/interface/csv_interface.h"
#include "app/data/relationships.h"
#include "app/settings/global_data.h"
#include "app/settings/parameters.h"
#include "wrapper/appearance.h"

namespace app {
namespace {

constexpr int kMostPlainTables = 2;
constexpr int kMostExtendedTables = 90;
constexpr int kPseudoTablePosition = -1;

// What stands between these two at the ends of a text.
std::optional<TextView> enclosedBy(TextView text, char16_t open, char16_t close) {
  // The size is tested first because a single character can't be both ends: "<" gives nothing,
  // while "<>" gives an empty text.
  if (text.size() < 2 || text.front() != open || text.back() != close) return std::nullopt;
  return text.substr(1, text.size() - 2);
}

// A configuration may have been stored before such formats were refused.
void reportUnreadableDates(const RyDataTableHandler& tables) {
  Text fields;
  for (const RyDataTable& table : tables) {
    for (const RyDataTableField& field : table.getDataTableFieldHandler()) {
      const Text& format = field.getDateFormat();
      if (field.getType() != DataFieldType::dateTime || !explainFormatOfField(format)) continue;
      fields += (fields.empty() ? u"" : u", ") + formatText(u"%1 (%2)", {field.getName(), format});
    }
  }
  // All affected fields go into one message, listed as "Start (format), End (format)"; without
  // any, nothing is shown.
  if (fields.empty()) return;
  KlBAMessenger::showError(formatText(
      u"These fields have date formats in which a date can't be read again: %1.", {fields}));
}

}  // namespace

RyDataTableHandler::RyDataTableHandler(RyInterface& interface)
    : RyDataStructureHandlerBase(
          {.type = ElementType::dataTable, .baseName = u"DataTable", .registers = true},
          &interface.getGlobalDataHolder()),
      interface_(interface),
      relationships_(std::make_unique<Relationships>(*this)) {}

// The project and the former file aren't copied, so a table added to the copy gets no record
// collection. The copy has its own Relationships, which refer to it and not to the source.
RyDataTableHandler::RyDataTableHandler(const RyDataTableHandler& other)
    : RyDataStructureHandlerBase(other),
      DataFieldNames(other),
      interface_(other.interface_),
      isCopy_(true),
      pseudoTable_(other.pseudoTable_ ? std::make_unique<RyDataTable>(*other.pseudoTable_)
                                      : nullptr),
      relationships_(std::make_unique<Relationships>(*this)) {}

RyDataTableHandler::~RyDataTableHandler() {
  // A copy only borrows its records and hasn't registered its pseudo table, so both must stay as
  // they are when it goes.
  if (isCopy_) return;
  deleteDataRecords({}, RyDataRecordCollection::EngineObjects::kept);
  interface_.setPseudoDataTableYcDCIndex(kNoTable);
}

// The list

bool RyDataTableHandler::readSettings(KlBAIniFile&) {
  readDefinitions();
  // The pseudo table isn't in the list and doesn't count: a definition without tables gives false
  // although the pseudo table exists by now.
  return !isEmpty();
}

void RyDataTableHandler::readDefinitions() {
  // The records go first, because deleteDataRecords reaches them through the listed tables and
  // would find none after deleteAllElements. The empty braces stand for all three groups, since
  // the flags of Tables default to true.
  deleteDataRecords({}, RyDataRecordCollection::EngineObjects::deleted);
  deleteAllElements();
  for (int index = 0; index < interface_.getNoOfTables(); ++index) {
    const GqTableInfo* const definition = interface_.getTableInfo(index);
    // A missing definition leaves a gap, so a table's position in the list can be lower than the
    // index it was read from.
    if (!definition) continue;
    auto table = std::make_unique<RyDataTable>(interface_);
    // A table without a name is called after its index, without a blank: index 3 gives "Data
    // table3".
    table->setName(definition->name.empty() ? u"Data table" + toText(index) : definition->name);
    // The definition is read before the table joins the list, because elementAdded gives the
    // lowest free index to a table that still has none.
    table->readDefinition(index);
    add(std::move(table)).setModified(false);
  }
  // The pseudo table outlives later readings, so pointers to it stay valid. It comes after the
  // listed tables because its index is detected against them.
  if (!pseudoTable_) createPseudoTable();
  reportUnreadableDates(*this);
}

// The pseudo table doesn't pass through elementAdded, so its index is detected here, before the
// interface is told of it. The destructor withdraws it there again.
void RyDataTableHandler::createPseudoTable() {
  pseudoTable_ = std::make_unique<RyDataTable>(interface_);
  pseudoTable_->setName(u"PSEUDO");
  pseudoTable_->detectYcDCIndex(*this);
  pseudoTable_->createPseudoFields();
  interface_.setPseudoDataTableYcDCIndex(pseudoTable_->getYcDCIndex());
}

void RyDataTableHandler::writeDefinitions() {
  // Counting down keeps the indexes still to be visited right even if a deletion moves later
  // tables up. With three definitions and listed tables for 0 and 2, only 1 is deleted.
  for (int index = interface_.getNoOfTables() - 1; index >= 0; --index) {
    if (!hasInterfaceTable(index)) interface_.getModule().definition().deleteTable(index);
  }
  for (RyDataTable& table : *this) table.writeDefinition();
}

void RyDataTableHandler::writeSettings(KlBAIniFile& ini) {
  // Only the parameters go into the configuration, and there may be none; the tables are written
  // to the interface's definition in either case.
  if (RyParameterData* const parameters = interface_.getParameterData())
    parameters->writeSettings(ini);
  writeDefinitions();
  noteChange();
}

void RyDataTableHandler::applyToChart(RyBarChart&) {
  KlBAIniFile ini(interface_.getGlobalDataHolder());
  writeSettings(ini);
}

int RyDataTableHandler::getMaximumElementCount() const {
  return interface_.hasExtendedDataTables() ? kMostExtendedTables : kMostPlainTables;
}

std::unique_ptr<RyAttribute> RyDataTableHandler::newElement() const {
  return std::make_unique<RyDataTable>(interface_);
}

std::unique_ptr<RyAttribute> RyDataTableHandler::cloneElementNamed(const RyAttribute& source,
                                                                   TextView name) const {
  std::unique_ptr<RyAttribute> copy = RyHandler::cloneElementNamed(source, name);
  auto& table = static_cast<RyDataTable&>(*copy);
  // The copy still carries the indexes of its source. With kNoTable in their place elementAdded
  // assigns new ones when it joins the list; otherwise two tables would claim the same definition.
  table.interfaceTableIndex_ = table.dataContainerIndex_ = kNoTable;
  table.records_ = {};
  return copy;
}

bool RyDataTableHandler::hasInterfaceTable(int index) const {
  return std::any_of(begin(), end(), [&](const RyDataTable& table) {
    return table.getInterfaceTableIndex() == index;
  });
}

void RyDataTableHandler::elementAdded(RyAttribute& element) {
  auto& table = static_cast<RyDataTable&>(element);
  if (table.getInterfaceTableIndex() == kNoTable) {
    // Takes the lowest index that no listed table uses: beside 0, 1 and 3 the new table gets 2.
    int index = 0;
    while (hasInterfaceTable(index)) ++index;
    table.interfaceTableIndex_ = index;
  }
  if (table.getYcDCIndex() == kNoTable) table.detectYcDCIndex(*this);
  // Before initAllDataRecordCollections there is no project, and the tables get their collections
  // from that call instead.
  if (project_) table.initDataRecordCollection(*project_);
  table.relationships_ = relationships_.get();
  interface_.noteStructureChange();
}

void RyDataTableHandler::elementLeaves(RyAttribute&) { interface_.noteStructureChange(); }

// Tables

RyDataTable* RyDataTableHandler::getDataTableByKind(TableKind kind) const {
  const RyParameterData* const parameters = interface_.getParameterData();
  RyDataTable* const table =
      getDataTableByYcDCIndex(parameters ? parameters->getDataTableYcDCIndex(kind)
                                         : interface_.getDataTableYcDCIndex(kind));
  // The index set for a kind may be that of the pseudo table, which can't serve as one of the
  // kinds and so counts as not found.
  return table == pseudoTable_.get() ? nullptr : table;
}

RyDataTable* RyDataTableHandler::getDataTableByIndex(int position) const {
  return position == kPseudoTablePosition ? pseudoTable_.get() : at(position);
}

// The name of the pseudo table comes before those of the list, whereas a lookup by index tries the
// list first.
RyDataTable* RyDataTableHandler::getDataTableByName(TextView name) const {
  return pseudoTable_ && pseudoTable_->getName() == name ? pseudoTable_.get() : find(name);
}

RyDataTable* RyDataTableHandler::getDataTableByYcDCIndex(int index) const {
  // Tables that haven't got an index yet hold kNoTable too, and would match without this test.
  if (index == kNoTable) return nullptr;
  for (RyDataTable& table : *this) {
    if (table.getYcDCIndex() == index) return &table;
  }
  return pseudoTable_ && pseudoTable_->getYcDCIndex() == index ? pseudoTable_.get() : nullptr;
}

// Fields

RyDataTableField* RyDataTableHandler::getDataTableFieldByEncryptedYcDCEntry(int entry) const {
  // A negative entry stands for no field and mustn't be split into table and field.
  const RyDataTable* const table =
      entry < 0 ? nullptr : getDataTableByYcDCIndex(tableOfEntry(entry));
  return table ? table->getDataTableFieldByID(fieldOfEntry(entry)) : nullptr;
}

DataFieldType RyDataTableHandler::getDataTableFieldDataTypeByEncryptedYcDCEntry(int entry) const {
  const RyDataTableField* const field = getDataTableFieldByEncryptedYcDCEntry(entry);
  return field ? field->getType() : DataFieldType::none;
}

bool RyDataTableHandler::checkEncryptedYcDCEntry(int entry) const {
  return getDataTableFieldByEncryptedYcDCEntry(entry) != nullptr;
}

int RyDataTableHandler::getEncryptedYcDCEntryByDataTableNameAndDataTableFieldName(
    TextView table, TextView field) const {
  const RyDataTable* const found = getDataTableByName(table);
  return found ? found->getEncryptedYcDCEntryByFieldName(field) : kNoField;
}

// The fields of the pseudo table that have no name keep their numbers.
Text RyDataTableHandler::getCombinationByEncryptedYcDCEntry(int entry) const {
  if (entry < 0) return toText(entry);
  const RyDataTable* const table = getDataTableByYcDCIndex(tableOfEntry(entry));
  // An unknown table gives an empty text, not the number, so a stale entry isn't written out.
  if (!table) return {};
  const Text combination = table->getQualifiedFieldName(fieldOfEntry(entry));
  return combination.empty() && table == pseudoTable_.get() ? toText(entry) : combination;
}

int RyDataTableHandler::getEncryptedYcDCEntryByCombination(TextView combination) const {
  if (combination.empty()) return kNoField;
  // Without a colon the text is read as a number, the counterpart to the numbers written by
  // getCombinationByEncryptedYcDCEntry: "-1" becomes -1. A field's name without its table isn't
  // looked up here.
  if (combination.find(u':') == combination.npos) return toInt(combination);
  const auto [table, field] = splitCombination(combination);
  return getEncryptedYcDCEntryByDataTableNameAndDataTableFieldName(table, field);
}

Text RyDataTableHandler::getFieldTextByEncryptedYcDCEntry(int entry, FieldText form) const {
  const RyDataTableField* const field = getDataTableFieldByEncryptedYcDCEntry(entry);
  if (!field) return {};
  // The table is recognized by its address, so a listed table can't be mistaken for it whatever
  // its name.
  if (&field->getDataTable() == pseudoTable_.get()) {
    return (form.blankBeforePseudoField ? u" <" : u"<") + field->getName() + u'>';
  }
  const Text text = field->getDataTable().getFieldDisplayName(field->getId());
  return form.brackets ? u'[' + text + u']' : text;
}

int RyDataTableHandler::getEncryptedYcDCEntryByFieldText(TextView text, int defaultTable) const {
  // One leading blank is dropped for this test only, so " <Grouping level>" is found as "Grouping
  // level". A text in angle brackets is sought in the pseudo table alone, and an unknown one
  // doesn't go on to the others.
  if (const auto name = enclosedBy(text.substr(text.starts_with(u' ') ? 1 : 0), u'<', u'>')) {
    return pseudoTable_ ? pseudoTable_->getEncryptedYcDCEntryByFieldName(*name) : kNoField;
  }
  text = enclosedBy(text, u'[', u']').value_or(text);
  if (interface_.hasExtendedDataTables()) {
    // The colon is required here because getEncryptedYcDCEntryByCombination would take a text such
    // as "12" for entry 12.
    return text.find(u':') == text.npos ? kNoField : getEncryptedYcDCEntryByCombination(text);
  }
  // The default table matters only without extended data tables, where the shown text doesn't name
  // its table.
  const RyDataTable* const table = getDataTableByYcDCIndex(defaultTable);
  return table ? table->getEncryptedYcDCEntryByFieldName(text) : kNoField;
}

void RyDataTableHandler::convertFormatFieldTexts(GfFormat& format,
                                                 FieldConversion direction) const {
  for (const Text& name : format.fieldNames()) {
    auto field = format.field(name);
    if (field.get(FieldAttr::kind) != FieldKind::text) continue;
    int entry = kNoField;
    Text text;
    if (direction == FieldConversion::toNames) {
      text = getSourceText(field.get(FieldAttr::dataField));
    } else {
      entry = getSourceEntry(field.get(FieldAttr::constantText));
    }
    // Where neither was found the field stays untouched, so a constant text that names no field
    // survives the way back.
    if (entry == kNoField && text.empty()) continue;
    // Just one of the two is filled by now, so setting both also clears the other: the entry of
    // "Start" becomes the constant text "Start" with kNoField, and the reverse restores it.
    field.set(FieldAttr::dataField, entry);
    field.set(FieldAttr::constantText, text);
  }
}

Text RyDataTableHandler::getSourceText(int entry) const {
  const FieldSource* const source = findFieldSource(entry, &FieldSource::entry);
  return source ? Text(source->shown) : getFieldTextByEncryptedYcDCEntry(entry, {});
}

int RyDataTableHandler::getSourceEntry(TextView text) const {
  const FieldSource* const source = findFieldSource(text, &FieldSource::shown);
  // A source may have a text but no entry; the search then goes on in the tables.
  if (source && source->entry) return *source->entry;
  const RyDataTable* const main = getDataTableByKind(TableKind::mainData);
  return getEncryptedYcDCEntryByFieldText(text, main ? main->getYcDCIndex() : kNoTable);
}

KeyChange RyDataTableHandler::checkAndPerformPrimaryKeyChanging(RyDataTableField& field,
                                                                Perform perform) {
  const RyDataTable& table = field.getDataTable();
  // The field's present state decides the direction: a key loses its role, another field gains it.
  const bool becomesKey = !field.isPrimaryKey();
  // The field that stops being a key: this one, the former single key, or none where a further key
  // is merely added.
  RyDataTableField* givenUp = becomesKey ? nullptr : &field;
  if (becomesKey && table.evaluateYesNoString(RyDataTable::kMultiplePrimaryKeysAllowed)) {
    if (table.getPrimaryKeyCount() >= RyDataTable::kMostPrimaryKeys) return KeyChange::noFurtherKey;
  } else if (becomesKey && table.getPrimaryKeyCount() > 0) {
    givenUp = table.getDataTableFieldByID(table.getPrimaryKeyFields().front());
  }

  if (givenUp) {
    const Text combination = table.getQualifiedFieldName(givenUp->getId());
    for (const RyDataTable& other : *this) {
      // Relationships name the key they point to, so it can't be given up while a field of some
      // table refers to it. If "Tasks:ID" is referred to, moving the key to another field of Tasks
      // is refused as well.
      if (other.getFieldIndexByRelationship(combination) != kNoField) {
        return KeyChange::relationshipsExist;
      }
    }
  }
  // With Perform::no the caller gets the same answer and nothing changes. The old key is cleared
  // before the new one is set, so a table with a single key doesn't hold two in between.
  if (perform == Perform::yes) {
    if (givenUp) givenUp->setYesNoString(RyDataTableField::kPrimaryKey, false);
    if (becomesKey) field.setYesNoString(RyDataTableField::kPrimaryKey, true);
  }
  return KeyChange::done;
}

// Records

void RyDataTableHandler::initAllDataRecordCollections(GfProject& project) {
  // Kept for elementAdded, which sets up the tables that join later.
  project_ = &project;
  for (RyDataTable& table : *this) table.initDataRecordCollection(project);
  if (pseudoTable_) pseudoTable_->initDataRecordCollection(project);
}

bool RyDataTableHandler::hasDataRecords() const {
  return std::any_of(begin(), end(),
                     [](const RyDataTable& table) { return table.getDataRecordCount() > 0; });
}

void RyDataTableHandler::deleteDataRecords(Tables which,
                                           RyDataRecordCollection::EngineObjects engineObjects) {
  const auto empty = [&](RyDataTable* table) {
    // Borrowed records are left alone; only a table that owns its collection empties it. A null
    // table, for a kind that isn't there, is passed over.
    if (table && table->ownRecords_) table->ownRecords_->deleteDataRecords(engineObjects);
  };
  RyDataTable* const relations = getDataTableByKind(TableKind::relation);
  RyDataTable* const main = getDataTableByKind(TableKind::mainData);
  if (which.relations) empty(relations);
  if (which.mainData) empty(main);
  for (RyDataTable& table : *this) {
    // The relation and main tables are left out here even if their own flags are off, so asking
    // for the others alone doesn't touch them.
    if (which.others && &table != relations && &table != main) empty(&table);
  }
  // The former file and its decimal marks describe the records as a whole, so they stay until all
  // three groups are deleted in one call.
  if (!which.relations || !which.mainData || !which.others) return;
  formerFile_.reset();
  interface_.getModule().setDecimalMarks(DecimalMarks());
}

void RyDataTableHandler::setFormerFile(std::unique_ptr<FormerFile> file) {
  formerFile_ = std::move(file);
}

}  // namespace app
