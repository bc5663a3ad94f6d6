#pragma once

#include <string>

#include "gantt/handle.h"
#include "gantt/values.h"

namespace gantt {

class YcDataRecord;

// What records, nodes and links have in common: the values of one record.
//
//   const YcNode node = chart.NodeByID("2");
//   node.SetDataField(1, "Roof");
//   node.SetDataField(5, 40);
//   node.Update();
//
// Single fields wait for `Update`. Until then this handle and its copies read the new values, and
// the chart and every other handle the old ones. With YcGantt::DirectDataWritingModeEnabled they
// are written at once, and `Update` shows them; keys need none. One `Update` moves all tasks whose
// places in the outline have been written.
//
// A value that its field cannot take, or that breaks a rule of section "Consistency", throws
// YcOutOfRangeException; an index outside of the table throws YcIndexOutOfRangeException. Records
// that an event hands out only for reading throw YcReadOnlyException when they are changed.
class RecordHandle : public Handle {
 public:
  // The values of its key fields, joined by "|".
  std::string ID() const;

  FieldValue DataField(int index) const;
  // A field that ties a node to its group may be written, and moves it. False for such a field of
  // the group's own record: that is not written. Also when it needs no `Update`, and is refused.
  bool SetDataField(int index, const FieldValue& value) const;
  FieldValues AllData() const;
  // Needs no `Update`.
  void SetAllData(const FieldValues& values) const;

  // Brings the fields that were written into the chart; false when there are none. A key that is
  // empty or in use throws, and drops them all.
  bool Update() const;
  // With its links; asks no handler. False while others need it, also the row of an emptied group.
  bool Delete() const;

  // The record of another table that this field names; empty when there is none.
  YcDataRecord RelatedDataRecord(int index) const;
};

// A record of any table. From YcDataTable::DataRecordCollection, or from a node or link.
class YcDataRecord : public RecordHandle {
 public:
  std::string DataTableName() const;
};

// The records of one table, in the order in which they came. A row that a visitor moves takes its
// record along, unless a sort decides the order of rows.
//
//   const YcDataTable table = chart.DataTableCollection().DataTableByName("Maindata");
//   for (const YcDataRecord& record : table.DataRecordCollection()) std::cout << record.ID();
class YcDataRecordCollection : public Handle {
 public:
  int Count() const;
  Iterator<YcDataRecord> begin() const;
  Iterator<YcDataRecord> end() const;
  // The same walk in steps; both answer an empty handle behind the last.
  YcDataRecord FirstDataRecord() const;
  YcDataRecord NextDataRecord() const;
  // Empty when there is none.
  YcDataRecord DataRecordByID(const std::string& id) const;
  YcDataRecord DataRecordByID(int id) const;

  // Begins a loading phase, which YcGantt::EndLoading ends. Throws for a key that is empty or in
  // use. The record of a link is shown if its nodes are there: with extended data tables by the end
  // of the phase, otherwise already.
  YcDataRecord Add(const FieldValues& values) const;
  // Replaces the values of the record that has their key, or adds one.
  YcDataRecord Update(const FieldValues& values) const;
  // Deletes the record that has their key; false when there is none.
  bool Remove(const FieldValues& values) const;
  // A number above all that were used as an ID here, or answered before.
  int GetNewUniqueID() const;
};

}  // namespace gantt
