/*
 * Holds the tables of a definition in memory and keeps their references to fields valid. A table
 * stores its fields in column order beside an index from id to position, while key, roles and
 * qualifiers name fields by id. Fields therefore have to exist before they are referred to: the
 * setters don't store an unknown id, except for the roles of links. The definition owns its tables
 * by index, and a null pointer there is a gap.
 */
#include "app/data/interface/definition.h"

#include <algorithm>
#include <utility>

namespace app {
namespace {

constexpr TextView kThirdKeyQualifier = kPseudoFieldKeys[static_cast<int>(PseudoField::thirdId)];
constexpr int kThirdKey = 2;

// The place in the key; −1 for a role that is no part of the ID.
int keyPlaceOf(PseudoField role) {
  const auto* const part = std::find(std::begin(kIdParts), std::end(kIdParts), role);
  return part == std::end(kIdParts) ? -1 : static_cast<int>(part - std::begin(kIdParts));
}

const GqDefinitionField* findField(const GqTableInfo& table, Text GqDefinitionField::*member,
                                   TextView text) {
  for (const GqDefinitionField& field : table.fields()) {
    if (field.*member == text) return &field;
  }
  return nullptr;
}

}  // namespace

GqTableInfo::GqTableInfo(int tableNumber) : number(tableNumber) {
  keys_.fill(kNoField);
  slots_.fill(kNoField);
}

GqDefinitionField* GqTableInfo::createField(GqDefinitionField field) {
  if (getNoOfFields() >= kMostFields || field.id < 0 || field.id >= kFieldsPerTable ||
      getFieldByID(field.id)) {
    return nullptr;
  }
  // The index may have holes: after the ids 0, 1 and 5 it has six entries, of which 2 to 4 hold
  // kNoField. The position is taken before the field is appended, so it equals the count so far.
  if (field.id > getMaxFieldID()) positionByID_.resize(field.id + 1, kNoField);
  positionByID_[field.id] = getNoOfFields();
  if (field.alias.empty()) field.alias = field.name;
  return &fields_.emplace_back(std::move(field));
}

// Fields that createField refuses, such as a second one with the same id, are dropped without
// notice. The references are checked once the new fields are in, since known() looks them up
// there.
void GqTableInfo::replaceFields(std::vector<GqDefinitionField> fields) {
  fields_.clear();
  positionByID_.clear();
  for (GqDefinitionField& field : fields) createField(std::move(field));

  for (int& key : keys_) key = known(key);
  for (int slot = 0; slot < kDefinedPseudoFields; ++slot) {
    // The ids of links may belong to the relation table, so their absence here proves nothing.
    if (!isRoleOfLinks(PseudoField{slot})) slots_[slot] = known(slots_[slot]);
  }
  std::erase_if(qualifiers_, [&](const Qualifier& each) { return !getFieldByID(each.field); });
}

const GqDefinitionField* GqTableInfo::getFieldByID(int id) const {
  const bool exists = id >= 0 && id <= getMaxFieldID() && positionByID_[id] != kNoField;
  return exists ? &fields_[positionByID_[id]] : nullptr;
}

GqDefinitionField* GqTableInfo::getFieldByID(int id) {
  return const_cast<GqDefinitionField*>(std::as_const(*this).getFieldByID(id));
}

const GqDefinitionField* GqTableInfo::getFieldByShortName(TextView shortName) const {
  return findField(*this, &GqDefinitionField::shortName, shortName);
}

std::vector<int> GqTableInfo::getKeyFieldIDs() const {
  return {keys_.begin(), std::find(keys_.begin(), keys_.end(), kNoField)};
}

int GqTableInfo::getKeyFieldID(int place) const {
  return place >= 0 && place < kMostKeyFields ? keys_[place] : kNoField;
}

void GqTableInfo::setKeyField(int place, int id) {
  if (place >= 0 && place < kMostKeyFields) keys_[place] = known(id);
}

void GqTableInfo::addKeyField(int id) {
  // An unknown id leaves the key as it is, and so does a fifth field, whose place 4 setKeyField
  // ignores.
  setKeyField(static_cast<int>(getKeyFieldIDs().size()), id);
}

int GqTableInfo::getSlotFieldID(PseudoField role) const {
  if (const int place = keyPlaceOf(role); place >= 0) return keys_[place];
  const auto slot = static_cast<std::size_t>(role);
  return slot < slots_.size() ? slots_[slot] : kNoField;
}

void GqTableInfo::setSlotField(PseudoField role, int id) {
  if (const int place = keyPlaceOf(role); place >= 0) return setKeyField(place, id);
  const auto slot = static_cast<std::size_t>(role);
  if (slot < slots_.size()) slots_[slot] = isRoleOfLinks(role) ? id : known(id);
}

int GqTableInfo::getQualifierFieldID(TextView qualifier) const {
  if (qualifier == kThirdKeyQualifier) return keys_[kThirdKey];
  const auto found = std::ranges::find(qualifiers_, qualifier, &Qualifier::name);
  return found == qualifiers_.end() ? kNoField : found->field;
}

void GqTableInfo::setQualifier(TextView qualifier, int id) {
  if (qualifier == kThirdKeyQualifier) return setKeyField(kThirdKey, id);
  const auto found = std::ranges::find(qualifiers_, qualifier, &Qualifier::name);
  if (found == qualifiers_.end()) {
    // A new name needs an existing field and room below the limit; otherwise nothing changes.
    if (getFieldByID(id) && qualifiers_.size() < kMostQualifiers) {
      qualifiers_.push_back({Text(qualifier), id});
    }
  } else if (getFieldByID(id)) {
    found->field = id;
  } else {
    qualifiers_.erase(found);
  }
}

// The copy is deep. Tables refer to their fields by id and position, not by pointer, so a copied
// table needs no repair.
Definition::Definition(const Definition& other)
    : separator(other.separator), nodes(other.nodes), links(other.links) {
  for (const auto& table : other.tables_)
    tables_.push_back(table ? std::make_unique<GqTableInfo>(*table) : nullptr);
}

GqTableInfo* Definition::getTable(int index) {
  return index >= 0 && index < getNoOfTables() ? tables_[index].get() : nullptr;
}

const GqTableInfo* Definition::getTable(int index) const {
  return const_cast<Definition*>(this)->getTable(index);
}

GqTableInfo& Definition::createTableAt(int index) {
  // The places skipped by resize become null pointers, which are the gaps. The index must not be
  // negative.
  if (index >= getNoOfTables()) tables_.resize(index + 1);
  if (!tables_[index]) tables_[index] = std::make_unique<GqTableInfo>(index);
  return *tables_[index];
}

// Gaps at the end go too, so the count ends right behind the last table: with tables 0 and 3,
// deleting 3 leaves a count of 1.
void Definition::deleteTable(int index) {
  if (getTable(index)) tables_[index].reset();
  while (!tables_.empty() && !tables_.back()) tables_.pop_back();
}

bool Definition::operator==(const Definition& other) const {
  return separator == other.separator && nodes == other.nodes && links == other.links &&
         std::ranges::equal(tables_, other.tables_, [](const auto& a, const auto& b) {
           // Compares the contents, as the pointers of two definitions differ. Two gaps are equal,
           // a gap and a table are not.
           return a && b ? *a == *b : a == b;
         });
}

}  // namespace app
