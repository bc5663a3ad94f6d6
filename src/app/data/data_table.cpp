/*
 * Keeps the tables of a document as editable elements and mirrors them to the table definitions of
 * their interface. Reading a definition builds the fields first and then sets the key order;
 * writing goes the other way and replaces the definition's field list. In between, fields report
 * to their table and the interface: a changed key slot makes the table gather its key ids again,
 * and changes of structure are noted at the interface. Field ids, not positions, tie fields, keys
 * and definitions together. Records hang on a table either owned or borrowed, so a copied table
 * can show those of its source.
 */
#include "app/data/data_table.h"

#include <algorithm>

#include "app/data/interface.h"
#include "app/data/record_collection.h"
#include "app/settings/global_data.h"

namespace app {
namespace {

// detectYcDCIndex begins its search here and so hands out neither 0 nor 1; an index read from a
// definition is taken as it is.
constexpr int kFirstFreeDataContainerIndex = 2;
constexpr int kNamedAdditionalFields = 8;

// Built at the first call and shared by the fields from then on. The table is not deleted, so
// fields that go at program end can still use it.
const KeyTable& dataTableFieldKeys() {
  using Field = RyDataTableField;
  static constexpr Key keys[] = {
      {.slot = Field::kPrimaryKey},
      {.slot = Field::kDateFormat},
      {.slot = Field::kType, .ifEmpty = u"1"},
      {.slot = Field::kEditable, .fresh = u"YES"},
      {.slot = Field::kHidden},
      {.slot = Field::kDefined, .fresh = u"YES"},
      {.slot = Field::kRelationship},
      {.slot = Field::kLength},
      {.slot = Field::kDecimals},
      {.slot = Field::kInRecordEditor},
  };
  static const KeyTable& table = *new KeyTable(keys);
  return table;
}

const KeyTable& dataTableKeys() {
  static constexpr Key keys[] = {{.slot = RyDataTable::kDescription},
                                 {.slot = RyDataTable::kMultiplePrimaryKeysAllowed}};
  static const KeyTable& table = *new KeyTable(keys);
  return table;
}

}  // namespace

// Fields

RyDataTableField::RyDataTableField(RyDataTable& table)
    : RyAttribute(dataTableFieldKeys()), table_(&table) {}

// The delegated copy still points to the source's table, so the pointer must be set anew. The id
// is kept; elementAdded replaces it if it is taken in the new table.
RyDataTableField::RyDataTableField(RyDataTable& table, const RyDataTableField& source)
    : RyDataTableField(source) {
  table_ = &table;
}

// Composed anew at each call from the field's id and the table's current index, so a result kept
// from before detectYcDCIndex may no longer fit. Without either part there is no entry.
int RyDataTableField::getEncryptedYcDCEntry() const {
  const int table = table_->getYcDCIndex();
  return id_ == kNoField || table == kNoTable ? kNoField : encryptYcDCEntry(id_, table);
}

void RyDataTableField::setName(TextView name) {
  RyAttribute::setName(name);
  table_->getInterface().noteStructureChange();
}

void RyDataTableField::setDefaults(int subType) {
  RyAttribute::setDefaults(subType == kNoSubType ? static_cast<int>(DataFieldType::string)
                                                 : subType);
}

// Keeps what is derived from the slots in step with them: type_, the element's sub type and the
// table's key list.
void RyDataTableField::slotChanged(Slot slot) {
  if (slot == kType) {
    const int type = getInt(kType);
    type_ = DataFieldType{type};
    // Calls the base version on purpose: the override here sets kType and would lead back to this
    // method.
    RyAttribute::setElementSubType(type);
  }
  // A field without an id is not listed in its table yet; elementAdded gathers the keys once it
  // has one.
  if (slot == kPrimaryKey && id_ != kNoField) table_->detectPrimaryKeyFields();
  table_->getInterface().noteStructureChange();
}

// Works on a copy of the relationship and stores it only when the usage handler reports a change,
// so slotChanged does not run for nothing. An empty relationship names no field and is passed
// over.
void RyDataTableField::handleRefElementUsage(KlBAElementUsageDescriptor& descriptor) {
  Text relationship = getRelationship();
  if (isPartOfDataStructure(descriptor.elementType) && !relationship.empty() &&
      handleUsageOfName(descriptor, relationship)) {
    setString(kRelationship, relationship);
  }
}

void RyDataTableField::readDefinition(const GqDefinitionField& definition, bool isKey) {
  setName(definition.name);
  setType(definition.type);
  setYesNoString(kPrimaryKey, isKey);
  setString(kDateFormat, definition.dateFormat);
  setYesNoString(kEditable, definition.flags[GqDefinitionField::kEditable]);
  setYesNoString(kHidden, definition.flags[GqDefinitionField::kHidden]);
  setYesNoString(kDefined, definition.defined);
  setString(kRelationship, definition.description);
  setInt(kLength, definition.length);
  setInt(kDecimals, definition.decimals);
  setYesNoString(kInRecordEditor, definition.inRecordEditor);
  setModified(false);
  // Set last: while the id is kNoField, setting the key slot above does not make the table gather
  // its keys from a half-read list.
  id_ = definition.id;
}

void RyDataTableField::writeDefinition(GqDefinitionField& definition) const {
  // Must come before the name is replaced. An alias equal to the former name follows a renaming:
  // "Start"/"Start" becomes "Begin"/"Begin", while an alias "Kickoff" stays.
  if (definition.alias == definition.name) definition.alias = getName();
  definition.name = getName();
  definition.id = id_;
  definition.type = type_;
  // For other types the definition keeps the date format it had.
  if (type_ == DataFieldType::dateTime) definition.dateFormat = getDateFormat();
  definition.flags[GqDefinitionField::kEditable] = isEditable();
  definition.flags[GqDefinitionField::kHidden] = isHidden();
  definition.defined = evaluateYesNoString(kDefined);
  definition.description = getRelationship();
  definition.length = getInt(kLength);
  definition.decimals = getInt(kDecimals);
  definition.inRecordEditor = evaluateYesNoString(kInRecordEditor);
}

// Runs while the table is still being constructed and already asks it for its interface, so
// interface_ must stay declared before fields_ in RyDataTable.
RyDataTableFieldHandler::RyDataTableFieldHandler(RyDataTable& table)
    : RyDataStructureHandlerBase({.type = ElementType::dataTableField,
                                  .baseName = u"DataTableField",
                                  .limit = GqTableInfo::kMostFields},
                                 &table.getInterface().getGlobalDataHolder()),
      table_(table) {}

std::unique_ptr<RyAttribute> RyDataTableFieldHandler::newElement() const {
  return std::make_unique<RyDataTableField>(table_);
}

std::unique_ptr<RyAttribute> RyDataTableFieldHandler::cloneElement(
    const RyAttribute& source) const {
  return std::make_unique<RyDataTableField>(table_, static_cast<const RyDataTableField&>(source));
}

std::unique_ptr<RyAttribute> RyDataTableFieldHandler::cloneElementNamed(const RyAttribute& source,
                                                                        TextView name) const {
  std::unique_ptr<RyAttribute> copy = RyHandler::cloneElementNamed(source, name);
  // Cleared before the key slot, so that slotChanged leaves the table's keys alone; elementAdded
  // then gives the copy an id of its own.
  static_cast<RyDataTableField&>(*copy).id_ = kNoField;
  copy->setYesNoString(RyDataTableField::kPrimaryKey, false);
  return copy;
}

// Keeps an id that is still free, as one read from a definition, and otherwise gives the one after
// the highest. With 0, 1 and 4 listed, a new field or a second 1 gets 5; gaps are not filled. The
// id must be settled before the keys are gathered, since the key list holds ids.
void RyDataTableFieldHandler::elementAdded(RyAttribute& element) {
  auto& field = static_cast<RyDataTableField&>(element);
  int highest = kNoField;
  for (const RyDataTableField& other : *this) {
    if (&other == &field) continue;
    highest = std::max(highest, other.id_);
    if (other.id_ == field.id_) field.id_ = kNoField;
  }
  if (field.id_ == kNoField) field.id_ = highest + 1;
  if (field.isPrimaryKey()) table_.detectPrimaryKeyFields();
  table_.getInterface().noteStructureChange();
}

void RyDataTableFieldHandler::elementLeaves(RyAttribute& element) {
  // Removing just this id keeps the order of the remaining keys, which detectPrimaryKeyFields
  // would replace by the order of the fields.
  std::erase(table_.keyFields_, static_cast<RyDataTableField&>(element).id_);
  table_.getInterface().noteStructureChange();
}

void RyDataTableFieldHandler::applyToChart(RyBarChart&) { table_.writeDefinition(); }

// Tables

RyDataTable::RyDataTable(RyInterface& interface)
    : RyAttribute(dataTableKeys()), interface_(interface), fields_(*this) {}

// The copy has the same indexes as its source and points to the same records without owning them:
// ownRecords_ stays null until initDataRecordCollection or takeOverDataRecordCollection fills it.
RyDataTable::RyDataTable(const RyDataTable& source)
    : RyAttribute(source),
      interface_(source.interface_),
      interfaceTableIndex_(source.interfaceTableIndex_),
      dataContainerIndex_(source.dataContainerIndex_),
      fields_(*this),
      records_(source.records_) {
  fields_.copyElements(source.fields_);
  // Comes after the fields, because adding key fields gathers the keys in field order, which may
  // differ from the source's.
  keyFields_ = source.keyFields_;
}

RyDataTable::~RyDataTable() = default;

void RyDataTable::setName(TextView name) {
  RyAttribute::setName(name);
  interface_.noteStructureChange();
}

std::vector<OwnedPart> RyDataTable::parts(TextView section) {
  return {{.list = &fields_, .section = Text(section) + u"DataTableField"}};
}

// This table itself is left out of the comparison, so its present index counts as free. With 2 and
// 3 used by others and 4 by the pseudo table, it gets 5. If none is free, the index stays and no
// change is noted.
void RyDataTable::detectYcDCIndex(const ElementHandler<RyDataTable>& tables) {
  for (int index = kFirstFreeDataContainerIndex; index < kDataContainerIndexes; ++index) {
    const bool taken = index == interface_.getPseudoDataTableYcDCIndex() ||
                       std::any_of(tables.begin(), tables.end(), [&](const RyDataTable& other) {
                         return &other != this && other.dataContainerIndex_ == index;
                       });
    if (taken) continue;
    dataContainerIndex_ = index;
    return interface_.noteStructureChange();
  }
}

// Tries the position equal to the id first, which fits as long as no field was removed or moved.
// Once field 1 of 0, 1, 2 is gone, id 2 stands at position 1 and the search finds it. Null if no
// field has the id.
RyDataTableField* RyDataTable::getDataTableFieldByID(int field) const {
  RyDataTableField* const usual = fields_.at(field);
  if (usual && usual->getId() == field) return usual;
  for (RyDataTableField& each : fields_) {
    if (each.getId() == field) return &each;
  }
  return nullptr;
}

int RyDataTable::getEncryptedYcDCEntryByFieldName(TextView name) const {
  const RyDataTableField* const field = fields_.find(name);
  return field ? field->getEncryptedYcDCEntry() : kNoField;
}

Text RyDataTable::getQualifiedFieldName(int field) const {
  const RyDataTableField* const found = getDataTableFieldByID(field);
  return found ? joinCombination(getName(), found->getName()) : Text();
}

Text RyDataTable::getFieldDisplayName(int field) const {
  if (interface_.hasExtendedDataTables()) return getQualifiedFieldName(field);
  const RyDataTableField* const found = getDataTableFieldByID(field);
  return found ? found->getName() : Text();
}

// Takes a place within the key, not a field id; a place outside of the key gives kNoField.
int RyDataTable::getPrimaryKeyEncryptedYcDCEntry(int place) const {
  if (place < 0 || place >= getPrimaryKeyCount()) return kNoField;
  return encryptYcDCEntry(keyFields_[place], dataContainerIndex_);
}

int RyDataTable::getPrimaryKeyFieldIndex(TextView fieldName) const {
  const RyDataTableField* const field = fields_.find(fieldName);
  // An unknown name is looked up as kNoField, which is no listed field's id, and so ends at −1
  // like a field outside of the key.
  const auto place = std::ranges::find(keyFields_, field ? field->getId() : kNoField);
  return place == keyFields_.end() ? -1 : static_cast<int>(place - keyFields_.begin());
}

bool RyDataTable::isPrimaryKeyField(int field) const {
  return std::ranges::count(keyFields_, field) > 0;
}

// Rebuilds the list from the fields' key slots, in the order of the fields; an order that came
// from the definition is lost.
void RyDataTable::detectPrimaryKeyFields() {
  keyFields_.clear();
  for (const RyDataTableField& field : fields_) {
    if (field.isPrimaryKey()) keyFields_.push_back(field.getId());
  }
  interface_.noteStructureChange();
}

Text RyDataTable::getFieldRelationship(int field) const {
  const RyDataTableField* const found = getDataTableFieldByID(field);
  return found ? found->getRelationship() : Text();
}

// Gives the id of the first match, not its position. An empty combination matches nothing;
// otherwise it would find the first field without a relationship.
int RyDataTable::getFieldIndexByRelationship(TextView combination) const {
  for (const RyDataTableField& field : fields_) {
    if (!combination.empty() && field.getRelationship() == combination) return field.getId();
  }
  return kNoField;
}

void RyDataTable::initDataRecordCollection(GfProject& project, bool replaceBorrowed) {
  // Records of its own are not replaced, and borrowed ones only on request; they stay with their
  // owner then.
  if (ownRecords_ || (records_.get() && !replaceBorrowed)) return;
  ownRecords_ = std::make_unique<RyDataRecordCollection>(*this, project);
  records_ = ownRecords_.get();
}

// Ownership moves from the table the collection names as its own to this one. The collection must
// then name this table, or a later takeover would look for the owner in the wrong place. The
// former table's records_ is untouched, so it now borrows. Nothing happens without records or when
// they are owned already.
void RyDataTable::takeOverDataRecordCollection() {
  RyDataRecordCollection* const records = records_.get();
  if (!records || ownRecords_) return;
  ownRecords_ = std::move(records->table_->ownRecords_);
  records->table_ = this;
}

int RyDataTable::getDataRecordCount() const {
  return records_.get() ? records_.get()->getDataRecordCount() : 0;
}

RyNode* RyDataTable::getDataRecordByIDString(TextView id) const {
  return records_.get() ? records_.get()->getDataRecordByIDString(id) : nullptr;
}

// The index must belong to an existing table, as the result is used without a check. Fields get
// their ids before they are added, so elementAdded can keep them.
void RyDataTable::readDefinition(int interfaceTableIndex) {
  const GqTableInfo& definition = *interface_.getTableInfo(interfaceTableIndex);
  const std::vector<int> key = definition.getKeyFieldIDs();
  interfaceTableIndex_ = interfaceTableIndex;
  dataContainerIndex_ = definition.number;
  setString(kDescription, definition.description);
  setYesNoString(kMultiplePrimaryKeysAllowed, definition.allowsSeveralKeys());
  for (const GqDefinitionField& each : definition.fields()) {
    auto field = std::make_unique<RyDataTableField>(*this);
    field->readDefinition(each, std::ranges::count(key, each.id) > 0);
    fields_.add(std::move(field));
  }
  // Restores the definition's key order: for a key of 4, 1 the added fields had gathered 1, 4.
  keyFields_ = key;
}

// What a field's definition says beyond the field's own values stays.
void RyDataTable::writeDefinition() {
  // Without a definition to write to, nothing is changed or noted.
  GqTableInfo* const definition = interface_.getOrCreateTableInfo(interfaceTableIndex_);
  if (!definition) return;
  definition->name = getName();
  definition->number = dataContainerIndex_;
  definition->description = getString(kDescription);

  // Collected apart, because each field starts from its former definition, which must still be
  // there until replaceFields. The keys follow afterwards, in the order of keyFields_.
  std::vector<GqDefinitionField> fields;
  for (const RyDataTableField& field : fields_) {
    const GqDefinitionField* const former = definition->getFieldByID(field.getId());
    field.writeDefinition(fields.emplace_back(former ? *former : GqDefinitionField()));
  }
  definition->replaceFields(std::move(fields));
  definition->clearKeyFields();
  for (const int field : keyFields_) definition->addKeyField(field);
  definition->allowSeveralKeys(evaluateYesNoString(kMultiplePrimaryKeysAllowed));
  interface_.noteStructureChange();
}

// Adds integer fields under the interface's names for the additional fields 0 to 7; elementAdded
// numbers them as they join.
void RyDataTable::createPseudoFields() {
  for (int field = 0; field < kNamedAdditionalFields; ++field) {
    fields_.addWithDefaults(RyInterface::getAdditionalFieldName(AdditionalField{field}),
                            static_cast<int>(DataFieldType::integer));
  }
}

}  // namespace app
