#pragma once

#include <memory>
#include <vector>

#include "app/data/field_reference.h"
#include "app/elements/handler.h"

// The tables of a document as elements that can be named, copied and edited. They have no sections:
// they are read from the interface's definition and written back to it. Records are converted and
// identified by that definition, so a change counts for them from
// RyDataTableHandler::writeDefinitions on.
namespace app {

class GqTableInfo;
class Relationships;
class RyDataRecordCollection;
class RyDataTable;
class RyInterface;
class RyNode;
struct GqDefinitionField;

// Relationships name their fields at all times, so they need no conversion when the tables change.
template <class T>
class RyDataStructureHandlerBase : public ElementHandler<T> {
 public:
  using ElementHandler<T>::ElementHandler;
  void convertDataFieldReferences(const DataFieldNames&, FieldConversion) override {}
};

class RyDataTableField : public RyAttribute {
 public:
  enum : Slot {
    kPrimaryKey = 0,
    kDateFormat = 1,
    kType = 2,
    kEditable = 3,
    kHidden = 4,
    kDefined = 5,       // else it is left out of data files
    kRelationship = 6,  // the key field of another table, as "Tasks:ID"
    kLength = 7,
    kDecimals = 8,
    kInRecordEditor = 9,
  };

  explicit RyDataTableField(RyDataTable& table);
  RyDataTableField(RyDataTable& table, const RyDataTableField& source);
  RyDataTableField(const RyDataTableField&) = default;

  RyDataTable& getDataTable() const { return *table_; }
  // Its place in a record. A new field gets the next one when it joins its table.
  int getId() const { return id_; }
  int getEncryptedYcDCEntry() const;

  DataFieldType getType() const { return type_; }
  void setType(DataFieldType type) { setInt(kType, static_cast<int>(type)); }
  bool isPrimaryKey() const { return evaluateYesNoString(kPrimaryKey); }
  bool isEditable() const { return evaluateYesNoString(kEditable); }
  bool isHidden() const { return evaluateYesNoString(kHidden); }
  const Text& getDateFormat() const { return getString(kDateFormat); }
  const Text& getRelationship() const { return getString(kRelationship); }

  void setName(TextView name) override;
  void setElementSubType(int subType) override { setInt(kType, subType); }
  void setDefaults(int subType = kNoSubType) override;
  void handleRefElementUsage(KlBAElementUsageDescriptor& descriptor) override;

 private:
  friend class RyDataTable;
  friend class RyDataTableFieldHandler;

  void slotChanged(Slot slot) override;
  void readDefinition(const GqDefinitionField& definition, bool isKey);
  void writeDefinition(GqDefinitionField& definition) const;

  RyDataTable* table_;
  int id_ = kNoField;
  DataFieldType type_ = DataFieldType::string;
};

class RyDataTableFieldHandler : public RyDataStructureHandlerBase<RyDataTableField> {
 public:
  explicit RyDataTableFieldHandler(RyDataTable& table);

  RyDataTable& getDataTable() const { return table_; }

  std::unique_ptr<RyAttribute> newElement() const override;
  std::unique_ptr<RyAttribute> cloneElement(const RyAttribute& source) const override;
  // A field of its own, which is no key.
  std::unique_ptr<RyAttribute> cloneElementNamed(const RyAttribute& source,
                                                 TextView name) const override;
  void applyToChart(RyBarChart&) override;  // writes the table's definition

 private:
  void elementAdded(RyAttribute& field) override;
  void elementLeaves(RyAttribute& field) override;

  RyDataTable& table_;
};

// A table with its fields and its records. Fields are named by their ids, except where a position
// is asked for.
class RyDataTable : public RyAttribute {
 public:
  enum : Slot { kDescription = 2, kMultiplePrimaryKeysAllowed = 3 };
  static constexpr int kMostPrimaryKeys = 3;

  explicit RyDataTable(RyInterface& interface);
  // Borrows the records of the source.
  RyDataTable(const RyDataTable& source);
  ~RyDataTable() override;

  RyInterface& getInterface() const { return interface_; }
  // Those of the handler that lists it; null outside of one.
  Relationships* getRelationships() const { return relationships_.get(); }
  // Both are kNoTable in a new table.
  int getInterfaceTableIndex() const { return interfaceTableIndex_; }
  int getYcDCIndex() const { return dataContainerIndex_; }
  // Takes the smallest index from 2 on that neither these tables nor the pseudo table have.
  void detectYcDCIndex(const ElementHandler<RyDataTable>& tables);

  RyDataTableFieldHandler& getDataTableFieldHandler() { return fields_; }
  const RyDataTableFieldHandler& getDataTableFieldHandler() const { return fields_; }
  int getDataTableFieldCount() const { return fields_.size(); }
  RyDataTableField* getDataTableField(int position) const { return fields_.at(position); }
  RyDataTableField* getDataTableFieldByName(TextView name) const { return fields_.find(name); }
  RyDataTableField* getDataTableFieldByID(int field) const;
  int getEncryptedYcDCEntryByFieldName(TextView name) const;
  // "Tasks:Start"; empty for no field. Users see the table's name only with extended data tables.
  Text getQualifiedFieldName(int field) const;
  Text getFieldDisplayName(int field) const;

  // In the order of the definition; after a change, in that of the fields.
  const std::vector<int>& getPrimaryKeyFields() const { return keyFields_; }
  int getPrimaryKeyCount() const { return static_cast<int>(keyFields_.size()); }
  int getPrimaryKeyEncryptedYcDCEntry(int place) const;
  int getPrimaryKeyFieldIndex(TextView fieldName) const;  // its place in the key, or −1
  bool isPrimaryKeyField(int field) const;
  // Needed only after fields were moved: one that changes, comes or goes does it by itself.
  void detectPrimaryKeyFields();

  Text getFieldRelationship(int field) const;
  bool isRelationshipField(int field) const { return !getFieldRelationship(field).empty(); }
  int getFieldIndexByRelationship(TextView combination) const;

  // Null until it is made; with `replaceBorrowed`, a copy of a table gets an empty one of its own.
  RyDataRecordCollection* getDataRecordCollection() const { return records_.get(); }
  void initDataRecordCollection(GfProject& project, bool replaceBorrowed = false);
  // The borrowed records become its own, and their former table borrows them.
  void takeOverDataRecordCollection();
  int getDataRecordCount() const;
  RyNode* getDataRecordByIDString(TextView id) const;

  void setName(TextView name) override;

 protected:
  std::vector<OwnedPart> parts(TextView section) override;

 private:
  friend class RyDataTableFieldHandler;
  friend class RyDataTableHandler;

  void readDefinition(int interfaceTableIndex);
  void writeDefinition();
  void createPseudoFields();

  RyInterface& interface_;
  int interfaceTableIndex_ = kNoTable;
  int dataContainerIndex_ = kNoTable;
  std::vector<int> keyFields_;
  Watched<Relationships> relationships_;
  RyDataTableFieldHandler fields_;
  Watched<RyDataRecordCollection> records_;
  std::unique_ptr<RyDataRecordCollection> ownRecords_;
};

}  // namespace app
