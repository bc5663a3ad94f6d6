#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "app/base/watched.h"
#include "app/data/interface/data_file.h"

namespace app {

class RyDataRecordCollection;
class RyDataTableHandler;
class RyNode;

// What a document remembers of the data file that it was read from, so that saving changes nothing
// but what has changed in the chart.
//
// A line belongs to the record that was made of it. It is written as it stood while it still says
// what the record has; else only the values that differ are written anew, in the way of their
// columns. It goes with its record, and moves with it. What has no place in the chart comes back
// too: columns without a field, lines without a record, and tables that the configuration lacks.
class FormerFile {
 public:
  explicit FormerFile(std::unique_ptr<const FormerText> text) : text_(std::move(text)) {}
  // For a document whose records are copies of the other's, with the same numbers.
  FormerFile(const FormerFile& other, const RyDataTableHandler& copies);

  // What has become of the next line of a table: a record, or none. That may be for its ID, which
  // is another's: then the line stays only as long as that one.
  void noteRecord(const RyNode& record);
  void noteRefused(RyDataRecordCollection& records, const RyNode* holderOfID);

  // May be called more than once.
  void write(const RyDataTableHandler& tables, DataTextWriter& writer) const;

 private:
  class Manner;
  class TableInFile;

  struct Line {
    uint32_t record : 31 = 0;  // from 1 for the first one of the file; 0 for none
    uint32_t repeatsItsID : 1 = false;
  };
  struct Table {
    Watched<RyDataRecordCollection> records;
    std::optional<uint64_t> firstRecord;  // its number
    std::vector<Line> lines;
    uint32_t placeOf(const RyNode& record) const;
  };

  Table& tableOf(RyDataRecordCollection& records);

  std::shared_ptr<const FormerText> text_;
  std::vector<Table> tables_;  // by the indexes of the interface
};

}  // namespace app
