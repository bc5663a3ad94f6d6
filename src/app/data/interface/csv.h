#pragma once

#include <optional>
#include <span>
#include <vector>

#include "app/base/texts/text.h"

// Separated values, as data files, definitions and the texts of records have them.
namespace app {

using CsvRow = std::vector<Text>;

// Begins the lines that stand between the tables of a data file.
inline constexpr TextView kTableMark = u"****";

// Reads a text that stays with the caller, a row at a time. Lines end in LF, CR or both.
//
// A value is quoted when it begins with a quote. It may then span lines, and quotes within it are
// doubled. Older files don't double them: such a value loses its outer quotes, if it has both on
// one line. Any other quote is a plain character.
class GqCSVLineParser {
 public:
  explicit GqCSVLineParser(TextView text) : rest_(text) {}

  bool atEnd() const { return rest_.empty(); }
  TextView rest() const { return rest_; }
  int lineNumber() const { return lineNumber_; }  // of the next line, from 1

  // Both without the end of the line.
  TextView peekLine() const { return firstLine(rest_); }
  TextView readLine();

  // A line that ends in a separator has an empty last value. The cells are the values as they stand
  // in the text, with their quotes.
  void readRow(char16_t separator, CsvRow& row, std::vector<TextView>* cells = nullptr);

 private:
  bool readWellQuoted(char16_t separator, Text& value);
  bool readLooselyQuoted(char16_t separator, Text& value);
  void readPlain(char16_t separator, Text& value);

  TextView rest_;
  int lineNumber_ = 1;
};

// The values of one record. Line breaks are plain characters here, but for one at the end.
CsvRow splitRecordText(TextView text, char16_t separator);

// Appends the values with separators between them, in quotes where they would not read back, or
// where they hold one of the other characters.
void appendCsvRow(Text& text, std::span<const Text> values, char16_t separator,
                  TextView alsoQuoted = {});
// Whether one would not read back. The first of a line can be taken for more than a value.
bool needsQuotes(TextView value, char16_t separator, bool isFirst);
Text inQuotes(TextView value);

// A first line such as "CSV;Generated;1.1;ANSI".
struct CsvHeader {
  char16_t separator;
  Text program;
};
std::optional<CsvHeader> parseHeader(TextView line);

}  // namespace app
