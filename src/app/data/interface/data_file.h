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
  Text surplus;   // the first value for which there is no field
};

struct ReadData {
  DataFileForm form;
  // In a file of sections: whether the last line has no end, and the line that should stand above
  // the links, if there is none.
  bool isCutOff;
  Text missingHeading;
  bool hasPlainDays;  // dates, and none with a time of day
};

// Hands over each record in the order of the file. Where the nodes list their links, the table
// of the links is passed over. Where a file of sections is cut off, its last value is left out. A
// text without any line has no form.
std::optional<ReadData> readDataText(TextView text, const Definition& definition, Dialect dialect,
                                     char16_t separator,
                                     const std::function<void(const DataLine&)>& take);

class DataTextWriter {
 public:
  enum class Quotes { whereNeeded, aroundAnySeparator };

  DataTextWriter(const Definition& definition, const DataFileForm& form, char16_t separator,
                 Quotes quotes);

  char16_t separator() const { return separator_; }  // of the form that is written
  void writeRecord(int table, const CsvRow& values);
  bool hasRoomForAll() const;  // only sections have room for more than nodes and links
  Text text() const;

 private:
  const Definition& definition_;
  const DataFileForm& form_;
  char16_t separator_;
  TextView lineEnd_;
  Text alsoQuoted_;
  std::vector<Text> lines_;  // by table
};

// Calls `write` until the text would be recognised as what it is: in this form, and else in
// sections.
Text writeDataText(const Definition& definition, const DataFileForm& form, Dialect dialect,
                   char16_t separator, const std::function<void(DataTextWriter&)>& write);

}  // namespace app
