/*
 * Puts one definition and its data file behind lookups by table index or by kind, and leaves
 * reading and storing to the GqCSVInterface it owns. Names and the directory have to be set before
 * readDefinition, which works with what is set by then. Both ways of loading turn a
 * DefinitionError into a message and false, and after a success take the separator of the
 * settings. Lookups by kind pass through getMappedTableIndex, which compares table numbers once
 * setDataTableYcDCIndex has been called.
 */
#include "app/data/interface/binding.h"

#include "app/base/configuration/ini_file.h"
#include "app/base/texts/resource_text.h"
#include "app/data/interface/csv_interface.h"
#include "app/data/interface/definition_text.h"
#include "app/settings/global_data.h"

namespace app {
namespace {

// The place of a name here is the number that getTableKindByName returns, so the order has to
// follow TableKind.
constexpr TextView kTableKindNames[] = {u"Maindata", u"Relation", u"Headings", u"Multiproject"};
constexpr TextView kUserTablePrefix = u"UserTable";

}  // namespace

KlBAInterface::KlBAInterface(RyGlobalDataHolder& holder)
    : holder_(holder), module_(std::make_unique<GqCSVInterface>()) {}

// Defined here because the header only declares GqCSVInterface, and unique_ptr needs the complete
// type to delete it.
KlBAInterface::~KlBAInterface() = default;

void KlBAInterface::handleInit(TextView definitionName, TextView dataFileName) {
  if (!dataFileName.empty()) setMainFileName(dataFileName);
  module_->init(definitionName);
}

void KlBAInterface::setWorkingDirectory(TextView directory) {
  module_->setDefinitionDirectory(directory);
}

void KlBAInterface::setMainFileName(TextView dataFileName) {
  module_->setDataFileName(dataFileName);
}

bool KlBAInterface::readDefinition() {
  try {
    module_->open();
  } catch (const DefinitionError& error) {
    // Asked for after the failure, since open() may have taken another module name from the header
    // of the data file.
    return reportFailedLoad(module_->getDefinitionFileName(), error);
  }
  takeStandardSeparator();
  return true;
}

bool KlBAInterface::loadDefinitionFromStream(TextView text) {
  try {
    module_->readDefinitionFromText(text);
  } catch (const DefinitionError& error) {
    return reportFailedLoad(module_->getModuleName(), error);
  }
  takeStandardSeparator();
  return true;
}

bool KlBAInterface::reportFailedLoad(TextView name, const std::exception& reason) {
  KlBAMessenger::showError(formatText(u"Loading the interface (%1) failed. %2",
                                      {name, KlBAMessenger::getExceptionMessage(reason)}));
  return false;
}

void KlBAInterface::takeStandardSeparator() {
  KlBAIniFile ini(holder_);
  ini.setSection(u"Settings");
  const Text separator = ini.readString(u"StandardCSVSeparator");
  // Overrides the separator of the definition's text; without the setting, the former choice
  // stays.
  if (!separator.empty()) setCSVSeparator(separator[0]);
}

void KlBAInterface::discardDefinition() { module_->deleteAllTables(); }

Text KlBAInterface::getDefinitionText() const { return writeDefinitionText(module_->definition()); }

char16_t KlBAInterface::getCSVSeparator() const { return module_->getSeparator(); }

void KlBAInterface::setCSVSeparator(char16_t separator) { module_->setSeparator(separator); }

int KlBAInterface::getNoOfTables() const { return module_->definition().getNoOfTables(); }

KlBATableInfo* KlBAInterface::getTableInfo(int tableIndex) const {
  return module_->definition().getTable(tableIndex);
}

KlBATableInfo* KlBAInterface::getOrCreateTableInfo(int tableIndex) {
  if (tableIndex < 0 || tableIndex >= Definition::kMostTables) return nullptr;
  return &module_->definition().createTableAt(tableIndex);
}

Text KlBAInterface::getTableName(TableKind kind) const {
  const KlBATableInfo* const table = getTableInfo(kind);
  return table ? table->name : Text();
}

bool KlBAInterface::hasKeyFields(TableKind kind) const {
  const KlBATableInfo* const table = getTableInfo(kind);
  return table && table->hasKeyFields();
}

// The definition's own names come first and must match exactly; the built-in ones ignore case.
// "relation" gives 1 if no table has that name, and "UserTable2" gives 4 + 2 = 6.
int KlBAInterface::getTableKindByName(TextView name) const {
  if (name.empty()) return kNoTable;
  for (int index = 0; index < getNoOfTables(); ++index) {
    if (getTableInfo(index) && getTableInfo(index)->name == name) return index;
  }
  const int kinds = std::ssize(kTableKindNames);
  for (int kind = 0; kind < kinds; ++kind) {
    if (equalIgnoringCase(name, kTableKindNames[kind])) return kind;
  }
  if (!equalIgnoringCase(name.substr(0, kUserTablePrefix.size()), kUserTablePrefix))
    return kNoTable;
  const int number = toInt(name.substr(kUserTablePrefix.size()));
  return number >= 1 && number < Definition::kMostTables ? kinds + number : kNoTable;
}

int KlBAInterface::getMappedTableIndex(TableKind kind) const {
  const int own = static_cast<int>(kind);
  if (!mapsTables_) return own;
  const int wanted = getDataTableYcDCIndex(kind);
  const auto isWanted = [&](int index) {
    return getTableInfo(index) && getTableInfo(index)->number == wanted;
  };
  // The kind's own place wins over an earlier table with the same number. If relation was set to 5
  // and only table 3 has that number, the result is 3; if none has it, the own place again.
  if (isWanted(own)) return own;
  for (int index = 0; index < getNoOfTables(); ++index) {
    if (isWanted(index)) return index;
  }
  return own;
}

int KlBAInterface::getDataTableYcDCIndex(TableKind kind) const {
  return dataContainerIndexes_.at(static_cast<std::size_t>(kind));
}

void KlBAInterface::setDataTableYcDCIndex(TableKind kind, int dataContainerIndex) {
  dataContainerIndexes_.at(static_cast<std::size_t>(kind)) = dataContainerIndex;
  // From here on the other kinds are matched by number too, starting from 0 to 3.
  mapsTables_ = true;
  Definition& definition = module_->definition();
  definition.nodes = getMappedTableIndex(TableKind::mainData);
  definition.links = getMappedTableIndex(TableKind::relation);
  // One table can't play both parts, so the main data keeps it and the links go without.
  if (definition.links == definition.nodes) definition.links = kNoTable;
}

void KlBAInterface::setKind(TextView kind, TextView subKind) {
  kind_ = kind;
  subKind_ = subKind;
}

}  // namespace app
