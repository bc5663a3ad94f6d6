#pragma once

#include <functional>
#include <vector>

#include "app/data/interface/csv.h"
#include "app/data/interface/data_file_form.h"

// The text of a data file: the records of all tables, each a row in the order of its fields.
namespace app {

struct DataLine {
  int table;      // kNoTable in a section that belongs to none
  int number;     // of the line in which it begins
  CsvRow values;  // one for each field
};

// Hands over each record in the order of the file. Where the nodes list their links, those of table
// 1 are passed over. Where a file of sections is cut off, its last value is left out. A text
// without any line has no form.
std::optional<DataFileForm> readDataText(TextView text, const Definition& definition,
                                         Dialect dialect, char16_t separator,
                                         const std::function<void(const DataLine&)>& take);

class DataTextWriter {
 public:
  // A form that has no room for the tables that have records gives way to sections.
  DataTextWriter(const Definition& definition, DataFileForm form, char16_t separator,
                 const std::vector<int>& tablesWithRecords);

  char16_t separator() const { return separator_; }  // of the form that is written
  void writeRecord(int table, const CsvRow& values);
  Text text() const;

 private:
  const Definition& definition_;
  DataFileForm form_;
  char16_t separator_;
  Text alsoQuoted_;          // or the file would seem to have another separator
  std::vector<Text> lines_;  // by table
};

}  // namespace app
