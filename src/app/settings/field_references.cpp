/*
 * Carries references to data fields across a change of the tables, by noting the names of their
 * fields before it and looking these up after it. The noted names also show that a conversion is
 * under way: without them there is nothing to restore, and usages are handled on them alone.
 */
#include "app/settings/field_references.h"

#include "app/data/data_table_handler.h"
#include "app/data/interface/definition.h"

namespace app {

void FieldReferringRecord::convertFieldReferences(const RyDataTableHandler& tables,
                                                  FieldConversion direction) {
  if (direction == FieldConversion::toNames) keepFieldNames(tables);
  if (direction == FieldConversion::toIndexes && !fieldNames_.empty()) restoreFields(tables);
}

void FieldReferringRecord::keepFieldNames(const RyDataTableHandler& tables) {
  fieldNames_.clear();
  for (const int* entry : fieldReferences()) {
    fieldNames_.push_back(tables.getCombinationByEncryptedYcDCEntry(*entry));
  }
}

void FieldReferringRecord::restoreFields(const RyDataTableHandler& tables) {
  auto name = fieldNames_.begin();
  // Names and references are matched by position alone, so fieldReferences() has to give the same
  // number in the same order in both steps.
  for (int* entry : fieldReferences()) *entry = tables.getEncryptedYcDCEntryByCombination(*name++);
  fieldNames_.clear();
  // Called before the settings are written, so that what a derived record adjusts here is stored
  // too.
  fieldReferencesRestored(tables);

  setModified(true);
  if (!getOwner()) return;
  KlBAIniFile ini(*getOwner());
  writeSettings(ini);
}

void FieldReferringRecord::handleRefElementUsage(KlBAElementUsageDescriptor& usage) {
  if (!isPartOfDataStructure(usage.elementType) || isAnswered(usage)) return;
  for (Text& name : fieldNames_) handleUsageOfName(usage, name);
}

bool FieldReferringRecord::canHold(const GqTableInfo& table, int reference, bool isDate) {
  const GqDefinitionField* const field = table.getFieldByID(fieldOfEntry(reference));
  if (!field || tableOfEntry(reference) != table.number) return false;
  if (isDate) return field->type == DataFieldType::dateTime;
  return field->type != DataFieldType::dateTime && field->type != DataFieldType::string;
}

int FieldReferringRecord::inTable(int reference, int table) {
  // Field 0 of table 2 is encoded with its table, while kFieldNotConfigured, being negative,
  // passes unchanged.
  const bool lacksTable = reference >= 0 && reference < kFieldsPerTable;
  return lacksTable ? encryptYcDCEntry(reference, table) : reference;
}

}  // namespace app
