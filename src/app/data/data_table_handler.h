#pragma once

#include <memory>

#include "app/data/data_table.h"
#include "app/data/record_collection.h"

namespace app {

class FormerFile;
class Relationships;

// Why a key can't be changed; each is the number of its message.
enum class KeyChange { done = 0, relationshipsExist = 15803, noFurtherKey = 15806 };

// The data tables of a document, and the one place that turns references to fields into names and
// back. Beside the listed tables there is the pseudo table, for what the chart works out. Names are
// compared with case. What is not found is null, kNoField, kNoTable or an empty text.
class RyDataTableHandler : public RyDataStructureHandlerBase<RyDataTable>, public DataFieldNames {
 public:
  explicit RyDataTableHandler(RyInterface& interface);
  // For editing: copies of the tables, which borrow the records. New ones have none.
  RyDataTableHandler(const RyDataTableHandler& other);
  ~RyDataTableHandler() override;

  RyInterface& getInterface() const { return interface_; }
  Relationships& relationships() const { return *relationships_; }

  // From the interface's definition, and back to it; the configuration keeps nothing of tables.
  // A new table gets its indexes and its record collection when it joins the list.
  bool readSettings(KlBAIniFile& ini) override;
  void writeSettings(KlBAIniFile& ini) override;  // with the parameters
  void applyToChart(RyBarChart&) override;        // the same, into the holder's configuration
  void readDefinitions();
  void writeDefinitions();
  int getMaximumElementCount() const override;  // 2, or with extended data tables 90

  std::unique_ptr<RyAttribute> newElement() const override;
  // A table of its own, without records.
  std::unique_ptr<RyAttribute> cloneElementNamed(const RyAttribute& source,
                                                 TextView name) const override;

  // Tables. Only the last three find the pseudo table, once the tables have been read.
  int getNoOfDataTables() const { return size(); }
  RyDataTable* getDataTableByKind(TableKind kind) const;
  RyDataTable* getDataTableByIndex(int position) const;  // −1: the pseudo table
  RyDataTable* getDataTableByName(TextView name) const;
  RyDataTable* getDataTableByYcDCIndex(int index) const;
  RyDataTable* getPseudoDataTable() const { return pseudoTable_.get(); }

  // Fields by their entries.
  RyDataTableField* getDataTableFieldByEncryptedYcDCEntry(int entry) const;
  DataFieldType getDataTableFieldDataTypeByEncryptedYcDCEntry(int entry) const;
  bool checkEncryptedYcDCEntry(int entry) const;  // whether there is such a field
  int getEncryptedYcDCEntryByDataTableNameAndDataTableFieldName(TextView table,
                                                                TextView field) const;

  // "Tasks:Start". A negative entry is written as its number, and a number is read as itself.
  Text getCombinationByEncryptedYcDCEntry(int entry) const override;
  int getEncryptedYcDCEntryByCombination(TextView combination) const override;

  // As users see a field: "Start", with extended data tables "Tasks:Start"; "<Grouping level>" for
  // one of the pseudo table, which never gets brackets.
  struct FieldText {
    bool brackets = false;
    bool blankBeforePseudoField = false;
  };
  Text getFieldTextByEncryptedYcDCEntry(int entry, FieldText form) const;
  int getEncryptedYcDCEntryByFieldText(TextView text, int defaultTable) const;
  // For previews: the text fields of a format show those texts in the place of data, or data again.
  void convertFormatFieldTexts(GfFormat& format, FieldConversion direction) const;

  // Makes a field a key, or takes that away. Where only one key is allowed, it moves to this field.
  enum class Perform { no, yes };
  KeyChange checkAndPerformPrimaryKeyChanging(RyDataTableField& field, Perform perform);

  // Records.
  void initAllDataRecordCollections(GfProject& project);
  bool hasDataRecords() const;
  struct Tables {
    bool relations = true;
    bool mainData = true;
    bool others = true;
  };
  // In that order. Their chart objects must have left the chart.
  void deleteDataRecords(Tables which, RyDataRecordCollection::EngineObjects engineObjects);

  // The data file that the records have come from, until all are deleted; null for none.
  const FormerFile* getFormerFile() const { return formerFile_.get(); }
  void setFormerFile(std::unique_ptr<FormerFile> file);

 private:
  void elementAdded(RyAttribute& table) override;
  void elementLeaves(RyAttribute& table) override;
  void createPseudoTable();
  bool hasInterfaceTable(int index) const;
  Text getSourceText(int entry) const;
  int getSourceEntry(TextView text) const;

  RyInterface& interface_;
  GfProject* project_ = nullptr;
  bool isCopy_ = false;
  std::unique_ptr<RyDataTable> pseudoTable_;
  std::unique_ptr<Relationships> relationships_;
  std::unique_ptr<FormerFile> formerFile_;
};

}  // namespace app
