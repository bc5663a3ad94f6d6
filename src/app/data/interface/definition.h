#pragma once

#include <array>
#include <bitset>
#include <deque>
#include <memory>
#include <vector>

#include "app/base/dates/date_format.h"
#include "app/data/field_reference.h"

// What the tables of a data file look like.
namespace app {

struct GqDefinitionField {
  // How the type code of a date field names its format.
  enum class DateSubtype { spelledOut = 0, standard = 1, second = 2, third = 3, custom = 5 };
  // The places of the five flags in a definition. The others are only kept.
  static constexpr std::size_t kEditable = 1;
  static constexpr std::size_t kHidden = 4;

  Text name;
  int id = 0;  // its place in a record; its position in the table is its column in a file
  DataFieldType type = DataFieldType::none;
  int length = 0;  // −1: unlimited
  int decimals = 0;
  DateSubtype dateSubtype = DateSubtype::spelledOut;
  Text dateFormat = {};
  Text alias = {};
  Text shortName = {};
  Text extraText = {};
  Text description = {};  // in data tables the relationship, such as "Tasks:ID"
  std::bitset<5> flags = {};
  bool defined = true;  // else it is neither read from a file nor written
  bool inRecordEditor = true;

  bool operator==(const GqDefinitionField&) const = default;
};

// The fields of one table, its key, and which fields have the roles of PseudoField. Keys, roles and
// qualifiers name their fields by id; an id that no field has is taken as kNoField.
class GqTableInfo {
 public:
  static constexpr int kMostFields = 500;
  static constexpr int kMostKeyFields = 4;
  static constexpr int kMostQualifiers = 40;

  struct Qualifier {
    Text name;
    int field;
    bool operator==(const Qualifier&) const = default;
  };

  explicit GqTableInfo(int tableNumber);

  Text name;
  int number;  // its data-container index
  Text description;
  StructureType structureType = StructureType::none;
  Text structureCode;
  RelationType relationType = RelationType::none;

  // In the order of their columns. A field keeps its address, and must keep its id.
  const std::deque<GqDefinitionField>& fields() const { return fields_; }
  int getNoOfFields() const { return static_cast<int>(fields_.size()); }
  int getMaxFieldID() const { return static_cast<int>(positionByID_.size()) - 1; }
  // Appends it. Null when the table is full, or the id is taken or outside of 0 to 9999.
  GqDefinitionField* createField(GqDefinitionField field);
  // Keys, roles and qualifiers stay as far as their ids do.
  void replaceFields(std::vector<GqDefinitionField> fields);

  const GqDefinitionField* getFieldByID(int id) const;
  GqDefinitionField* getFieldByID(int id);
  const GqDefinitionField* getFieldByShortName(TextView shortName) const;

  // The key ends before the first place that has no field.
  std::vector<int> getKeyFieldIDs() const;
  int getKeyFieldID(int place) const;
  bool hasKeyFields() const { return keys_[0] != kNoField; }
  void setKeyField(int place, int id);
  void addKeyField(int id);  // behind the last one
  void clearKeyFields() { keys_.fill(kNoField); }
  // Whether users may give it several, also while it has one.
  bool allowsSeveralKeys() const { return allowsSeveralKeys_ || keys_[1] != kNoField; }
  void allowSeveralKeys(bool allowed) { allowsSeveralKeys_ = allowed; }

  // The three parts of the ID are the first three key fields. The roles of links may be played by
  // fields of the relation table, so these ids are not checked.
  int getSlotFieldID(PseudoField role) const;
  void setSlotField(PseudoField role, int id);

  // Fields by names of the definition's own choice. "IF_ID4" is none, but the third key field.
  const std::vector<Qualifier>& qualifiers() const { return qualifiers_; }
  int getQualifierFieldID(TextView qualifier) const;
  void setQualifier(TextView qualifier, int id);  // kNoField removes it

  bool operator==(const GqTableInfo&) const = default;

 private:
  int known(int id) const { return getFieldByID(id) ? id : kNoField; }

  std::deque<GqDefinitionField> fields_;
  std::vector<int> positionByID_;
  std::array<int, kMostKeyFields> keys_;
  bool allowsSeveralKeys_ = false;
  std::array<int, kDefinedPseudoFields> slots_;
  std::vector<Qualifier> qualifiers_;
};

using KlBADefinitionField = GqDefinitionField;
using KlBATableInfo = GqTableInfo;

// All tables, by their index in the interface. There may be gaps between them.
class Definition {
 public:
  static constexpr int kMostTables = 99;

  char16_t separator = u';';  // of its text
  // Files may have their records without the name of the table. No two are one; kNoTable for none.
  int nodes = 0;
  int links = 1;

  Definition() = default;
  Definition(const Definition& other);
  Definition(Definition&&) = default;
  Definition& operator=(Definition&&) = default;

  int getNoOfTables() const { return static_cast<int>(tables_.size()); }  // with the gaps
  GqTableInfo* getTable(int index);
  const GqTableInfo* getTable(int index) const;
  // The table at an index below kMostTables; a new one has that index as its number.
  GqTableInfo& createTableAt(int index);
  void deleteTable(int index);

  bool operator==(const Definition& other) const;

 private:
  std::vector<std::unique_ptr<GqTableInfo>> tables_;
};

}  // namespace app
