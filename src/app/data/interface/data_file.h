#pragma once

#include <functional>
#include <vector>

#include "app/data/interface/csv.h"
#include "app/data/interface/definition.h"

// The text of a data file: the records of all tables, each a row in the order of its fields.
namespace app {

// What the first line of a file has shown. It is saved in the same form.
struct DataFileForm {
  enum class Layout {
    plain,       // the records of table 0, a line "****", and those of table 1
    headerLine,  // the same below a "CSV" or "MPX" header
    titleLine,   // the same below the titles of the columns
    sections,    // each table below a line "**** <name> ****"
  };

  Layout layout = Layout::sections;
  Text firstLine = {};     // the header or the titles
  char16_t separator = 0;  // if that line has chosen one
};

// The programs whose files are read in a way of their own.
enum class Dialect { standard, titledColumns, projectExport };
Dialect dialectOf(TextView moduleName);

struct DataLine {
  int table;      // kNoTable in a section that belongs to none
  int number;     // of the line in which it begins
  CsvRow values;  // one for each field
};

// Hands over each record in the order of the file. Where the nodes list their links, those of table
// 1 are passed over. A text without any line has no form.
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
  std::vector<Text> lines_;  // by table
};

}  // namespace app
