#pragma once

#include <array>
#include <memory>

#include "app/data/interface/definition.h"

namespace app {

class GqCSVInterface;
class RyGlobalDataHolder;

// A control's definition and its data file, and which of the tables plays each TableKind. A table
// is named by its index in the interface, or by its kind.
class KlBAInterface {
 public:
  explicit KlBAInterface(RyGlobalDataHolder& holder);
  virtual ~KlBAInterface();
  KlBAInterface(const KlBAInterface&) = delete;
  KlBAInterface& operator=(const KlBAInterface&) = delete;

  RyGlobalDataHolder& getGlobalDataHolder() const { return holder_; }
  GqCSVInterface& getModule() const { return *module_; }

  // The definition file is "<name>.ifd" in the working directory. The name also chooses the dialect
  // of the data file.
  void handleInit(TextView definitionName, TextView dataFileName);
  void setWorkingDirectory(TextView directory);
  void setMainFileName(TextView dataFileName);

  // Both keep the former tables when they fail. They show a message then. After the second has
  // taken a text, the first reads no file any more.
  bool readDefinition();
  bool loadDefinitionFromStream(TextView text);
  void discardDefinition();
  Text getDefinitionText() const;

  // Of data files, and of the lists of links in fields.
  char16_t getCSVSeparator() const;
  void setCSVSeparator(char16_t separator);

  int getNoOfTables() const;  // one more than the highest index
  KlBATableInfo* getTableInfo(int tableIndex) const;
  KlBATableInfo* getTableInfo(TableKind kind) const {
    return getTableInfo(getMappedTableIndex(kind));
  }
  KlBATableInfo* getOrCreateTableInfo(int tableIndex);  // null beyond the last possible one
  Text getTableName(TableKind kind) const;
  bool hasKeyFields(TableKind kind) const;
  // By the name of a table, or one like "Relation" or "UserTable2"; else kNoTable.
  int getTableKindByName(TextView name) const;

  // The index of the table whose number was set for this kind; without one, the kind's own number.
  int getMappedTableIndex(TableKind kind) const;
  int getDataTableYcDCIndex(TableKind kind) const;
  void setDataTableYcDCIndex(TableKind kind, int dataContainerIndex);

  // What the data comes from, such as "CSV" or "XER", and such as "MSPROJECT". Both start empty.
  const Text& getKind() const { return kind_; }
  const Text& getSubKind() const { return subKind_; }
  void setKind(TextView kind, TextView subKind = {});
  // Such data have fixed fields for the projects of a link, and one that marks a summary.
  bool hasProjectSubKind() const {
    return subKind_ == u"MSPROJECT" || subKind_ == u"MSPROJECTXML" || subKind_ == u"MSPROJECTNXF";
  }

 private:
  static bool reportFailedLoad(TextView name, const std::exception& reason);
  void takeStandardSeparator();

  RyGlobalDataHolder& holder_;
  std::unique_ptr<GqCSVInterface> module_;
  std::array<int, 4> dataContainerIndexes_{0, 1, 2, 3};
  bool mapsTables_ = false;
  Text kind_;
  Text subKind_;
};

}  // namespace app
