#pragma once

#include "app/data/record_collection.h"

namespace app {

class RyMultiProject;

// Changes records of any table, and lets the chart follow. What is refused for its ID or its values
// leaves a DataError as the view's last error.
class RecordWriter {
 public:
  explicit RecordWriter(RyBarChart& chart);

  // Gives a record new values; without any it is taken as written already. Its ID, its related
  // records, and the nodes and links that are related to it follow. False, and no change, when its
  // new ID is refused or the application objects.
  bool updateObjectAtLast(RyNode& record, RyNode* newValues);
  bool deleteObjectAtLast(RyNode& record);

  // Updates or deletes the record that has the ID of this value. An update inserts an unknown one.
  struct Refreshed {
    bool done = false;
    RyNode* record = nullptr;  // that was updated or inserted
  };
  Refreshed refreshDataRecord(RyDataRecordCollection& records, RyNodeStatus status,
                              const RecordValue& value);

 private:
  RyBarChart& chart_;
  RyMultiProject& project_;
};

}  // namespace app
