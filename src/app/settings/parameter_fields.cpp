// The roles of the data fields, as the parameter record keeps them.

#include <algorithm>
#include <span>

#include "app/base/configuration/ini_text.h"
#include "app/base/messenger.h"
#include "app/base/texts/number_text.h"
#include "app/data/data_table.h"
#include "app/data/data_table_handler.h"
#include "app/data/interface.h"
#include "app/settings/flag_keys.h"
#include "app/settings/parameters.h"

namespace app {
namespace {

// A drag, the scheduler and new nodes write into these.
constexpr PseudoField kWrittenDates[] = {PseudoField::start, PseudoField::finish,
                                         PseudoField::secondStart, PseudoField::secondFinish,
                                         PseudoField::duration};

// Both ends count. The ranges below rest on the order of the enumerators, so a role inserted
// between two others joins their range.
constexpr bool isWithin(PseudoField role, PseudoField first, PseudoField last) {
  return role >= first && role <= last;
}

constexpr bool isRole(PseudoField role) {
  return isWithin(role, PseudoField::id, PseudoField::hyperlink);
}

// Those that go when another table becomes the main one.
constexpr bool isBoundToMainTable(PseudoField role) {
  return isWithin(role, PseudoField::id, PseudoField::level) || role == PseudoField::wbs ||
         isWithin(role, PseudoField::start, PseudoField::siblingOrder) ||
         role == PseudoField::wbsCollapse;
}

// Null for roles that have nothing to do with bars.
constexpr int DateFields::*partOf(PseudoField role) {
  switch (role) {
    case PseudoField::start:
      return &DateFields::start;
    case PseudoField::finish:
      return &DateFields::end;
    case PseudoField::duration:
      return &DateFields::duration;
    default:
      return nullptr;
  }
}

constexpr bool isTableKind(TableKind kind) {
  return kind >= TableKind::mainData && kind <= TableKind::multiProject;
}

}  // namespace

// A bar role without a named field is looked up through findFieldsOfBars_, which gets all three
// parts at once and so can tell which are already fixed. With start 3 and no finish, start gives 3
// straight away and finish gives what the function finds. A duration that is left out goes in as
// kNoField. Other roles return their entry as it stands, negative or not.
int RyParameterData::getEncryptedYcDCEntry(PseudoField role) const {
  if (!isRole(role)) return kNoField;
  int DateFields::*const part = partOf(role);
  if (!part) return field(role);
  const int duration = field(PseudoField::duration);
  const DateFields named{.start = field(PseudoField::start),
                         .end = field(PseudoField::finish),
                         .duration = isLeftOut(duration) ? kNoField : duration};
  return named.*part >= 0 || !findFieldsOfBars_ ? named.*part : findFieldsOfBars_(named).*part;
}

// The sign test keeps a role without a field from matching a duration that has none either.
bool RyParameterData::isLeftOut(int entry) const {
  return leavesDurationsOut_ && entry >= 0 && entry == field(PseudoField::duration);
}

// Skips the search through findFieldsOfBars_. A bar role with no field gives kFieldNotConfigured
// even where kNoField is stored; other roles keep the two apart.
int RyParameterData::getNamedEntry(PseudoField role) const {
  if (!isRole(role)) return kNoField;
  return field(role) < 0 && partOf(role) ? kFieldNotConfigured : field(role);
}

void RyParameterData::setEncryptedYcDCEntry(PseudoField role, int entry) {
  if (isRole(role)) change(field(role), entry);
}

int RyParameterData::getDataTableYcDCIndex(TableKind kind) const {
  return isTableKind(kind) ? tableIndexes_[static_cast<int>(kind)] : kNoTable;
}

void RyParameterData::setDataTableYcDCIndex(TableKind kind, int index) {
  if (isTableKind(kind)) tableIndexes_[static_cast<int>(kind)] = index;
}

// Without a table for the main data everything stays as it is. The order counts: tables first,
// then the check of the named fields, then the roles still open, and the link fields last, because
// they start from the entries found here.
void RyParameterData::connectToDataDefinition(RyInterface* dataInterface) {
  const GqTableInfo* first =
      dataInterface ? dataInterface->getTableInfo(TableKind::mainData) : nullptr;
  if (!first) return;

  // A program may keep the nodes in a table of its own.
  connectTables(*dataInterface);
  const GqTableInfo& nodes = *dataInterface->getTableInfo(TableKind::mainData);
  leaveOutForeignFields(nodes);
  if (relationType_ == RelationType::none) setRelationType(first->relationType);
  connectCalendarField(*first);
  // Turned into kNoField so that the loop below doesn't fill it from the table's slot.
  if (field(PseudoField::tooltipText) == kFieldNotConfigured)
    setEncryptedYcDCEntry(PseudoField::tooltipText, kNoField);
  // Only kFieldNotConfigured asks for a field; kNoField means none and stays.
  for (int number = 0; number < kDefinedPseudoFields; ++number) {
    const PseudoField role{number};
    if (field(role) != kFieldNotConfigured) continue;
    field(role) = isRoleOfLinks(role) ? first->getSlotFieldID(role)
                                      : inTable(nodes.getSlotFieldID(role), nodes.number);
  }
  connectLinkFields();
  dataInterface->setParameterData(this);
}

// One unfit date or duration field is taken as a sign that the settings belong to another
// definition, so all five are opened again for the loop in connectToDataDefinition. The message
// names just the first one found.
void RyParameterData::leaveOutForeignFields(const GqTableInfo& mainTable) {
  const auto isForeign = [&](PseudoField role) {
    const bool isDate = role != PseudoField::duration;
    return field(role) >= 0 && !canHold(mainTable, field(role), isDate);
  };
  const auto foreign = std::ranges::find_if(kWrittenDates, isForeign);
  isOfOtherDefinition_ = foreign != std::end(kWrittenDates);
  if (!isOfOtherDefinition_) return;
  KlBAMessenger::showError(unusableSetting(
      kFieldSection, kPseudoFieldKeys[static_cast<int>(*foreign)], toText(field(*foreign))));
  for (const PseudoField role : kWrittenDates) field(role) = kFieldNotConfigured;
  // In outlines of other kinds that field has something else, such as IDs.
  field(PseudoField::structureCode) =
      mainTable.structureType == StructureType::hierarchy ? kFieldNotConfigured : kNoField;
}

// A named field stays. Both kFieldNotConfigured and kNoField let the older key decide, but the
// search by qualifier is only for the first, so that kNoField isn't overridden by the definition.
void RyParameterData::connectCalendarField(const GqTableInfo& mainTable) {
  const int configured = field(PseudoField::calendar);
  if (configured != kFieldNotConfigured && configured != kNoField) return;
  int found = takeOverOlderCalendarField();
  if (found < 0 && configured == kFieldNotConfigured) {
    found = mainTable.getQualifierFieldID(u"IF_CALENDAR_FOR_NODE");
  }
  setEncryptedYcDCEntry(PseudoField::calendar, found);
}

int RyParameterData::takeOverOlderCalendarField() {
  if (!getOwner()) return kNoField;
  constexpr TextView kOlderKey = u"CalendarForNodeFieldId";
  KlBAIniFile ini(*getOwner());
  ini.setSection(u"Calendar");
  const int entry = ini.readInt(kOlderKey, kNoField);
  // Moves the value to a key that generalSettings still reads, so the next connection no longer
  // finds it here.
  if (ini.deleteKey(kOlderKey)) {
    ini.setSection(kParameterSection);
    ini.writeInt(u"CalendarFieldID", entry);
  }
  return entry;
}

void RyParameterData::connectTables(RyInterface& dataInterface) {
  // One table can't hold both nodes and links.
  if (getDataTableYcDCIndex(TableKind::relation) == getDataTableYcDCIndex(TableKind::mainData)) {
    setDataTableYcDCIndex(TableKind::relation, kNoTable);
  }
  // The index is passed on first because getTableInfo is then asked about that kind. If no table
  // answers, or the index is out of range, both sides go back to kNoTable.
  for (int number = 0; number < std::ssize(tableIndexes_); ++number) {
    const TableKind kind{number};
    dataInterface.setDataTableYcDCIndex(kind, tableIndexes_[number]);
    if (tableIndexes_[number] < kDataContainerIndexes && dataInterface.getTableInfo(kind)) continue;
    tableIndexes_[number] = kNoTable;
    dataInterface.setDataTableYcDCIndex(kind, kNoTable);
  }
}

// Without a relation table the link roles lose their fields. With one, inTable moves their entries
// into it, apart from the list roles, which keep their entries.
void RyParameterData::connectLinkFields() {
  const int relations = getDataTableYcDCIndex(TableKind::relation);
  const bool hasLists = relationType_ == RelationType::successorList ||
                        relationType_ == RelationType::predecessorList;
  for (int number = 0; number < kPseudoFields; ++number) {
    const PseudoField role{number};
    if (!isRoleOfLinks(role)) continue;
    // Lists are fields of the nodes.
    const bool isList =
        hasLists && isWithin(role, PseudoField::predecessor, PseudoField::successor);
    if (relations < 0) {
      field(role) = kNoField;
    } else if (!isList) {
      field(role) = inTable(field(role), relations);
    }
  }
}

// Clears with kNoField, not kFieldNotConfigured, so the loop over the slots in a later connection
// passes these roles by. The ID parts are then taken from the main table's key, which has to
// happen after the clearing.
void RyParameterData::resetEncryptedYcDCEntries(TableKind kind, const RyDataTableHandler& tables) {
  for (int number = 0; number < kPseudoFields; ++number) {
    const PseudoField role{number};
    if ((kind == TableKind::mainData && isBoundToMainTable(role)) ||
        (kind == TableKind::relation && isRoleOfLinks(role))) {
      field(role) = kNoField;
    }
  }
  if (kind == TableKind::mainData) takeIdPartsFromKey(tables);
}

void RyParameterData::takeIdPartsFromKey(const RyDataTableHandler& tables) {
  const RyDataTable* mainTable =
      tables.getDataTableByYcDCIndex(getDataTableYcDCIndex(TableKind::mainData));
  if (!mainTable) return;
  for (int part = 0; part < std::ssize(kIdParts); ++part) {
    field(kIdParts[part]) = mainTable->getPrimaryKeyEncryptedYcDCEntry(part);
  }
}

// The pointers lead into the record itself: they end with it, and writing through them bypasses
// change().
std::vector<int*> RyParameterData::fieldReferences() {
  std::vector<int*> references;
  for (int& entry : fields_) references.push_back(&entry);
  return references;
}

// The main table's key overrules whatever was restored for the ID parts.
void RyParameterData::fieldReferencesRestored(const RyDataTableHandler& tables) {
  takeIdPartsFromKey(tables);
}

}  // namespace app
