#pragma once

#include <optional>

#include "app/data/interface/csv.h"
#include "app/data/interface/definition.h"

// How a data file is recognised.
namespace app {

// What the first lines of a file have shown. It is saved in the same form.
struct DataFileForm {
  // Each table below a line "**** <name> ****"; else the records of table 0, a line "****", and
  // those of table 1.
  bool hasSections = true;
  // The lines above the first record: a header "CSV;..." or "MPX;...", which names a separator, as
  // "sep=;" does, and the titles of the columns.
  Text head = {};
  char16_t separator = 0;         // if the file has another than the standard one
  CsvRow titles = {};             // empty for a file without any
  bool hasPlainLineEnds = false;  // line feeds without carriage returns

  bool operator==(const DataFileForm&) const = default;
};

// The programs whose files are read in a way of their own.
enum class Dialect { standard, titledColumns, projectExport };
Dialect dialectOf(TextView moduleName);

// Those that are recognised, the likeliest first.
inline constexpr TextView kKnownSeparators = u";\t,";

Text sectionLineOf(const GqTableInfo& table);
// For a line of marks, which spreadsheets fill up with separators.
bool isSectionLine(TextView line, const GqTableInfo& table);
bool isPlainMark(TextView line);

bool isNameOf(TextView title, const GqDefinitionField& field);

// Whether a row tells the names of its columns, and nothing else.
bool areFieldNames(const GqTableInfo& table, const CsvRow& row);

// Where no line names the separator, it is the standard one, the semicolon, the tab or the comma:
// the one that most of the first lines have, with dates and numbers in their fields. The first line
// holds titles if it has names of fields, or words where lines below have dates and numbers. A text
// without any line has no form.
std::optional<DataFileForm> recogniseForm(TextView text, const Definition& definition,
                                          Dialect dialect, char16_t standardSeparator);

// Why a text is no data file of this definition; nothing when it may be one.
std::optional<Text> reasonToRefuse(TextView text, const Definition& definition, Dialect dialect,
                                   char16_t standardSeparator);

}  // namespace app
