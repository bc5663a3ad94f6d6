#pragma once

#include <optional>

#include "app/data/interface/definition.h"

// How a data file is recognised.
namespace app {

// What the first lines of a file have shown. It is saved in the same form.
struct DataFileForm {
  enum class Layout {
    plain,       // the records of table 0, a line "****", and those of table 1
    headerLine,  // the same below a "CSV" or "MPX" header
    titleLine,   // the same below the titles of the columns
    sections,    // each table below a line "**** <name> ****"
  };

  Layout layout = Layout::sections;
  Text firstLine = {};     // the header or the titles
  char16_t separator = 0;  // if the file has another than the standard one
};

// The programs whose files are read in a way of their own.
enum class Dialect { standard, titledColumns, projectExport };
Dialect dialectOf(TextView moduleName);

// Those that are recognised, the likeliest first.
inline constexpr TextView kKnownSeparators = u";\t,";

Text sectionLineOf(const GqTableInfo& table);

// Without a header, the separator is the standard one, or else the semicolon, tab or comma that
// each of the first lines has. Titles are recognised as the names of the fields, and with another
// separator than that also as words in place of dates and numbers. A text without any line has no
// form.
std::optional<DataFileForm> recogniseForm(TextView text, const Definition& definition,
                                          Dialect dialect, char16_t standardSeparator);

// Why a text is no data file of this definition; nothing when it may be one.
std::optional<Text> reasonToRefuse(TextView text, const Definition& definition, Dialect dialect,
                                   char16_t standardSeparator);

// A file of sections ends in a line break, and has a section for links, even if that is empty.
bool isCutOff(TextView text, const Definition& definition);

}  // namespace app
