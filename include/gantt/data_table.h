#pragma once

#include <string>

#include "gantt/enums/data.h"
#include "gantt/record.h"

// The structure of the data: tables, their fields, and which record names which.
//
//   YcGantt chart;  // tables change while they are empty
//   chart.SetExtendedDataTablesEnabled(true);
//   const YcDataTable teams = chart.DataTableCollection().Add("Teams");
//   const YcDataTableField name = teams.DataTableFieldCollection().Add("Name");
//   name.SetPrimaryKey(true);
//   const YcDataTable tasks = chart.DataTableCollection().DataTableByName("Maindata");
//   const YcDataTableField team = tasks.DataTableFieldCollection().DataTableFieldByName("Team");
//   team.SetRelationshipFieldIndex(name.DataFieldIndex());
//   teams.DataRecordCollection().Add({"Roofers"});
//
// Every change counts at once, and is kept in YcConfigurationStorage::InterfaceDefinition. No name
// may hold a colon, which stands between table and field: YcIllegalCharsFoundException.
namespace gantt {

class YcDataTableField : public Handle {
 public:
  // One that is in use, by a layer or a relationship for instance, can't be renamed.
  std::string Name() const;
  void SetName(const std::string& name) const;
  std::string DataTableName() const;
  // Its number for DataField and SetDataField, which it keeps. For its place in a whole record see
  // the collection.
  int Index() const;
  // What names it among the fields of all tables: the value for RelationshipFieldIndex, and for the
  // `…DataFieldIndex` of layers, filters and groups. In "Maindata" it equals `Index`.
  int DataFieldIndex() const;

  // A text at first. Values that records have already are not converted.
  YcDataTableFieldType Type() const;
  void SetType(YcDataTableFieldType type) const;
  // Of dates in data files, and of those given as texts. "YYYY-MM-DD hh:mm:ss", as the built-in
  // fields have it, also reads "24.12.2027" and "24 Dec 2027"; "12/24/2027" needs "MM/DD/YYYY".
  // "/e" behind it is for ends that name the last day: "12/24/2027" is the end of that day then.
  // Empty means "DD.MM.YYYY;hh:mm:ss;". One without the day, month or year, in which a date could
  // not be read again, throws YcNoValidDateFormatException.
  std::string DateFormat() const;
  void SetDateFormat(const std::string& format) const;
  // For users; a program reads and writes every field.
  bool Hidden() const;
  void SetHidden(bool hidden) const;
  bool Editable() const;
  void SetEditable(bool editable) const;

  // Only while the table has no record, and not away from a field that a relationship names. Unless
  // the table allows several, the key moves to this field.
  bool PrimaryKey() const;
  void SetPrimaryKey(bool isKey) const;
  // The DataFieldIndex of the key field of another table, whose record this field names; −1 for
  // none. Relationships must not lead in a circle.
  int RelationshipFieldIndex() const;
  void SetRelationshipFieldIndex(int index) const;
};

// Up to 500, in the order of the values of a whole record, as InsertNodeRecord takes and AllData
// gives them. Users may arrange them in a dialog. A program that lets them finds each place here:
//
//   const YcDataTable tasks = chart.DataTableCollection().DataTableByName("Maindata");
//   for (const auto& field : tasks.DataTableFieldCollection()) values.push_back(valueFor(field));
class YcDataTableFieldCollection : public Handle {
 public:
  int Count() const;
  Iterator<YcDataTableField> begin() const;
  Iterator<YcDataTableField> end() const;
  // These four answer an empty handle where there is none.
  YcDataTableField FirstDataTableField() const;
  YcDataTableField NextDataTableField() const;
  YcDataTableField DataTableFieldByName(const std::string& name) const;
  YcDataTableField DataTableFieldByIndex(int index) const;

  // Only while the table has no record.
  YcDataTableField Add(const std::string& name) const;
  // The copy is no key, and is empty in the records that there are.
  YcDataTableField Copy(const std::string& source, const std::string& name) const;
};

class YcDataTable : public Handle {
 public:
  // One whose fields are in use can't be renamed.
  std::string Name() const;
  void SetName(const std::string& name) const;
  std::string Description() const;
  void SetDescription(const std::string& description) const;
  // A key of up to three fields.
  bool MultiplePrimaryKeysAllowed() const;
  void SetMultiplePrimaryKeysAllowed(bool allowed) const;

  YcDataTableFieldCollection DataTableFieldCollection() const;
  YcDataRecordCollection DataRecordCollection() const;
};

// Two tables, or with YcGantt::ExtendedDataTablesEnabled up to 90.
class YcDataTableCollection : public Handle {
 public:
  int Count() const;
  Iterator<YcDataTable> begin() const;
  Iterator<YcDataTable> end() const;
  // These four answer an empty handle where there is none.
  YcDataTable FirstDataTable() const;
  YcDataTable NextDataTable() const;
  YcDataTable DataTableByName(const std::string& name) const;
  YcDataTable DataTableByIndex(int index) const;

  // It takes records once it has a key.
  YcDataTable Add(const std::string& name) const;
  // With its fields, keys and relationships, and without its records.
  YcDataTable Copy(const std::string& source, const std::string& name) const;
  // Lets the chart follow; no change has to wait for this.
  void Update() const;
  bool AdminElements() const;  // in a dialog: see YcLinkAppearanceCollection
};

// The following three are a plainer way to the fields of the nodes and of the links.

class YcDataDefinitionField : public Handle {
 public:
  // It may be renamed while it is in use: its users follow.
  std::string Name() const;
  void SetName(const std::string& name) const;
  int Index() const;
  // Another type brings its own date format: "DD.MM.YYYY;hh:mm:ss;" for dates, else none.
  YcDataDefinitionFieldType Type() const;
  void SetType(YcDataDefinitionFieldType type) const;
  // An empty one is ignored.
  std::string DateFormat() const;
  void SetDateFormat(const std::string& format) const;
  bool Hidden() const;
  void SetHidden(bool hidden) const;
  bool Editable() const;
  void SetEditable(bool editable) const;
};

class YcDataDefinitionTable : public Handle {
 public:
  int Count() const;
  Iterator<YcDataDefinitionField> begin() const;
  Iterator<YcDataDefinitionField> end() const;
  // These four answer an empty handle where there is none.
  YcDataDefinitionField FirstDataDefinitionField() const;
  YcDataDefinitionField NextDataDefinitionField() const;
  YcDataDefinitionField DataDefinitionFieldByName(const std::string& name) const;
  YcDataDefinitionField DataDefinitionFieldByIndex(int index) const;

  // An integer field, which is empty in the records that there are.
  YcDataDefinitionField CreateDataDefinitionField(const std::string& name) const;
};

class YcDataDefinition : public Handle {
 public:
  // Empty when no table has that role.
  YcDataDefinitionTable DataDefinitionTable(YcDataTableType type) const;
};

}  // namespace gantt
