#pragma once

#include <functional>
#include <vector>

#include "app/data/interface/csv.h"
#include "app/data/interface/data_file_form.h"

// The text of a data file: the records of all tables, each a row in the order of its fields.
namespace app {

// A line of a data file. A record has several of them where there are line breaks in its values.
struct DataLine {
  enum class Kind {
    record,
    listedLink,  // the nodes list it too, so it is no record here
    section,     // the marks above the records of a table
    titles,
    other,  // headers and blank lines
  };

  Kind kind;
  int table;      // kNoTable in a section that belongs to none
  int number;     // of the line in which it begins
  TextView text;  // as it stands, with its end
  char16_t separator;

  // Of a record, and the cells also of titles:
  CsvRow values;                // one for each field
  Text surplus;                 // the first value for which there is no field
  std::vector<TextView> cells;  // all values as they stand
  bool isCutOff;                // by the end of the file, in one of sections
};

struct ReadData {
  DataFileForm form;
  // In a file of sections: whether the last line has no end, and the line that should stand above
  // the links, if there is none.
  bool isCutOff;
  Text missingHeading;
};

// Hands over each line in the order of the file: together they are the whole text. Where a file of
// sections is cut off, its last value is left out. A text without any line has no form.
std::optional<ReadData> readDataText(TextView text, const Definition& definition, Dialect dialect,
                                     char16_t separator,
                                     const std::function<void(const DataLine&)>& take);

// A text that has been read, and how: so it can be divided into the same lines again, whatever
// becomes of the definition.
struct FormerText {
  std::string utf8;
  DataFileForm form;
  Definition definition;
  Dialect dialect;
  char16_t separator;

  char16_t usedSeparator() const { return form.separator != 0 ? form.separator : separator; }
  void readLines(TextView text, const std::function<void(const DataLine&)>& take) const;
};

// Puts a data file together: first the lines that a former one had, in their order, if there are
// any, and then new records, each behind the last one of its table.
class DataTextWriter {
 public:
  enum class Start { anew, withFormerLines };
  enum class Quotes { whereNeeded, aroundAnySeparator };

  DataTextWriter(const Definition& definition, const DataFileForm& form, char16_t separator,
                 Start start, Quotes quotes);

  char16_t separator() const { return separator_; }  // of the form that is written
  Text toCell(TextView value, bool isFirst) const;

  // A line as it stood, or a record with other cells. Of a file that begins anew, titles and marks
  // don't pass.
  void copyLine(const DataLine& line);
  void copyRecord(const DataLine& line, std::span<const Text> cells);
  // Before a record is written that stands before a line, and that line comes.
  void reach(const DataLine& line);
  // A record whose line stood elsewhere: it goes where a new one would.
  void moveRecord(const DataLine& line, std::span<const Text> cells);

  // A new record, and one whose values are cells already.
  void writeRecord(int table, const CsvRow& values);
  void writeCells(int table, std::span<const Text> cells) { writeCells(table, cells, lineEnd_); }

  Text text() const;

 private:
  // Some lines of one table, with the marks above them.
  struct Section {
    int table;
    Text text;
    std::size_t end;  // of its last record: blank lines may follow
    bool hasRecords = false;
  };

  void writeCells(int table, std::span<const Text> cells, TextView lineEnd);
  Section& sectionOf(int table);
  Section& beginSection(int table, Text firstLines);

  const Definition& definition_;
  const DataFileForm& form_;
  char16_t separator_;
  Text lineEnd_;
  Start start_;
  Text alsoQuoted_;
  std::vector<Section> sections_;  // in the order of the text
};

// Calls `write` until the text would be recognised as what it is: in this form, and else in
// sections, which don't begin with the lines of a former file.
Text writeDataText(const Definition& definition, const DataFileForm& form, Dialect dialect,
                   char16_t separator, DataTextWriter::Start start,
                   const std::function<void(DataTextWriter&)>& write);

}  // namespace app
