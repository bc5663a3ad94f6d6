#pragma once

#include <optional>

#include "app/data/field_value.h"
#include "app/engine_names.h"
#include "app/model/document/task_dates.h"

namespace app {

class RyBarChart;
class RyDataRecordCollection;
class RyMultiProject;
class RyNode;

// The one way in which values reach the records of an open document: from the application's calls,
// its handles, cells and dialogs. Only a data file enters its records by itself, since it shows
// them together (data_files.h). Each change takes the same steps, in updateObjectAtLast:
//
//   convert  each value becomes what its field stores; one that doesn't fit refuses all
//   check    the record has an ID of its own; the dates of a node agree (task_dates.h), and it
//            keeps the rules of "Consistency"
//   ask      the application may refuse, or write values of its own
//   store    the record has the values, and what names it by its ID goes on naming it
//   follow   links, related records, groups, rows, curves and the scheduler
//
// Between the first two, the new values stand complete beside the record, which still has the
// former ones. There is the place for what one value makes of another.
//
// What is refused leaves the record as it was, and a DataError as the view's last error.
class RecordWriter {
 public:
  explicit RecordWriter(RyBarChart& chart);

  // The record that has the ID of this value; null for none.
  RyNode* findRecord(RyDataRecordCollection& records, const RecordValue& value);

  // Null when it is refused, and nothing is left of it then. A record that needs a node or link of
  // its own begins a loading phase; any other one of a link may wait for its nodes.
  enum class Needs { record, chartObject };
  RyNode* insertRecord(RyDataRecordCollection& records, const RecordValue& value, Needs needs);
  // Updates the record that has the ID of this value, or inserts it.
  struct Refreshed {
    bool done = false;         // false also when the application has refused an update
    RyNode* record = nullptr;  // that has this ID now
  };
  Refreshed refreshRecord(RyDataRecordCollection& records, const RecordValue& value, Needs needs);

  // Gives a record new values; without any it is taken as written already. A user's change of any
  // record is asked about; of the application's own changes only those of nodes are. Who has
  // written some fields only says which: it decides between dates that don't agree.
  enum class By { application, user };
  bool updateObjectAtLast(RyNode& record, RyNode* newValues, By by = By::application,
                          const WrittenFields& written = WrittenFields::all());
  // For an application that writes directly: converted and checked values are stored, and the next
  // update without new ones takes the other steps.
  bool storeDirectly(RyNode& record, RyNode& newValues,
                     const WrittenFields& written = WrittenFields::all()) const;
  bool deleteObjectAtLast(RyNode& record);

  // Lets the dates of new values agree. Answers why the record can't have them all the same: there
  // are no such dates, they would break a rule of section "Consistency", or there can be no such
  // link.
  std::optional<Text> makeConsistent(const RyNode& record, RyNode& newValues,
                                     const WrittenFields& written = WrittenFields::all()) const;

 private:
  bool fill(RyNode& record, const RecordValue& value) const;
  RyNode* findRecordLike(const RyNode& values) const;
  bool hasOwnID(const RyNode& record, const RyNode* newValues) const;
  bool check(const RyNode& record, RyNode& newValues, const WrittenFields& written) const;
  bool isAccepted(RyNode& record, RyNode& values) const;
  bool applyValues(RyNode& record, const RyNode& values) const;
  void followInRelatedObjects(RyNode& record, TextView formerID) const;
  void makeObjectIfPossible(RyNode& record) const;

  RyBarChart& chart_;
  RyMultiProject& project_;
};

}  // namespace app
