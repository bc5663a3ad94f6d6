#include "app/data/interface/data_file_form.h"

#include <algorithm>

#include "app/base/texts/resource_text.h"
#include "app/data/interface/csv.h"

namespace app {
namespace {

using Layout = DataFileForm::Layout;

TextView withoutBlankLines(TextView text) {
  GqCSVLineParser parser(text);
  while (!parser.atEnd() && trim(parser.peekLine()).empty()) parser.readLine();
  return parser.rest();
}

// The first lines with records, without what stands in quotes.
std::vector<Text> firstRecordLines(TextView text) {
  constexpr std::size_t kExaminedLines = 10;
  std::vector<Text> lines;
  Text line;
  bool quoted = false;
  const auto endLine = [&] {
    if (!trim(line).empty() && !line.starts_with(kTableMark)) lines.push_back(line);
    line.clear();
  };
  for (const char16_t unit : text) {
    quoted ^= unit == u'"';
    if (unit != u'\n' || quoted) {
      if (!quoted) line += unit;
      continue;
    }
    endLine();
    if (lines.size() == kExaminedLines) return lines;
  }
  endLine();
  return lines;
}

auto has(char16_t separator) {
  return [separator](TextView line) { return line.find(separator) != line.npos; };
}

char16_t separatorOf(TextView text, char16_t standard) {
  const std::vector<Text> lines = firstRecordLines(text);
  for (const char16_t separator : standard + Text(kKnownSeparators)) {
    if (std::ranges::all_of(lines, has(separator))) return separator;
  }
  return standard;
}

// The column's own field comes first, as names may occur twice.
const GqDefinitionField* findTitledField(const GqTableInfo& table, std::size_t column,
                                         TextView title) {
  const auto isTitled = [&](const GqDefinitionField& field) {
    return equalIgnoringCase(title, field.name) || equalIgnoringCase(title, field.alias);
  };
  const auto& fields = table.fields();
  if (column < fields.size() && isTitled(fields[column])) return &fields[column];
  const auto found = std::ranges::find_if(fields, isTitled);
  return found == fields.end() ? nullptr : &*found;
}

bool areFieldNames(const GqTableInfo& table, const CsvRow& row) {
  std::size_t named = 0;
  for (std::size_t column = 0; column < row.size(); ++column) {
    const TextView title = trim(row[column]);
    if (!title.empty() && !findTitledField(table, column, title)) return false;
    named += !title.empty();
  }
  return named > 1;
}

// Words stand where dates or numbers belong.
bool areWords(const GqTableInfo& table, const CsvRow& row) {
  constexpr int kEnoughWords = 2;  // a single one may be a slip of the pen
  if (std::ranges::any_of(row, [](TextView v) { return std::ranges::any_of(v, isDigit); }))
    return false;
  int misplaced = 0;
  for (std::size_t column = 0; column < std::min(row.size(), table.fields().size()); ++column) {
    const bool isText = table.fields()[column].type == DataFieldType::string;
    misplaced += !isText && !trim(row[column]).empty();
  }
  return misplaced >= kEnoughWords;
}

struct FirstRow {
  CsvRow values;
  TextView text;  // without its line end

  FirstRow(TextView file, char16_t separator) {
    GqCSVLineParser parser(file);
    parser.readRow(separator, values);
    text = trimRight(file.substr(0, file.size() - parser.rest().size()));
  }
};

bool startsAsMarkup(TextView text, bool hasStandardSeparator) {
  for (const TextView start : {u"<!", u"<?", u"<html"}) {
    if (equalIgnoringCase(text.substr(0, start.size()), start)) return true;
  }
  return !hasStandardSeparator && TextView(u"<{[").find(text[0]) != TextView::npos;
}

}  // namespace

Dialect dialectOf(TextView moduleName) {
  if (moduleName == u"EXCEL") return Dialect::titledColumns;
  return moduleName == u"MSPROJECTNXF" ? Dialect::projectExport : Dialect::standard;
}

Text sectionLineOf(const GqTableInfo& table) {
  return Text(kTableMark) + u' ' + table.name + u' ' + Text(kTableMark);
}

std::optional<DataFileForm> recogniseForm(TextView text, const Definition& definition,
                                          Dialect dialect, char16_t standardSeparator) {
  text = withoutBlankLines(text);
  if (text.empty()) return std::nullopt;
  const Text line(GqCSVLineParser(text).peekLine());
  if (const std::optional<CsvHeader> header = parseHeader(line)) {
    return DataFileForm{Layout::headerLine, line, header->separator};
  }
  const bool hasSections = line.starts_with(kTableMark);
  if (dialect == Dialect::titledColumns && !hasSections) {
    const char16_t separator = line.find(u',') == line.npos ? u';' : u',';
    return DataFileForm{Layout::titleLine, Text(FirstRow(text, separator).text), separator};
  }

  const char16_t separator = separatorOf(text, standardSeparator);
  DataFileForm form{.layout = hasSections ? Layout::sections : Layout::plain};
  if (separator != standardSeparator) form.separator = separator;
  const GqTableInfo* const table = definition.getTable(0);
  if (hasSections || !table) return form;

  const FirstRow row(text, separator);
  if (areFieldNames(*table, row.values) || (form.separator != 0 && areWords(*table, row.values))) {
    form.layout = Layout::titleLine;
    form.firstLine = row.text;
  }
  return form;
}

std::optional<Text> reasonToRefuse(TextView text, const Definition& definition, Dialect dialect,
                                   char16_t standardSeparator) {
  const std::optional<DataFileForm> form =
      recogniseForm(text, definition, dialect, standardSeparator);
  if (!form) return u"The file is empty.";
  if (const std::size_t zero = text.find(u'\0'); zero != text.npos) {
    const auto line = std::count(text.begin(), text.begin() + zero, u'\n') + 1;
    return formatText(u"Line %1 holds a zero byte: the file is damaged, or no text.",
                      {toText(static_cast<int>(line))});
  }

  const GqTableInfo* const table = definition.getTable(0);
  if (!table || form->layout == Layout::headerLine || form->layout == Layout::sections) return {};
  text = withoutBlankLines(text);
  if (startsAsMarkup(text, form->separator == 0)) {
    return u"The file begins like a web page, and not like a list of records.";
  }
  const char16_t separator = form->separator != 0 ? form->separator : standardSeparator;
  if (table->fields().size() > 1 && std::ranges::none_of(firstRecordLines(text), has(separator))) {
    return formatText(u"The file has no lines of values with \"%1\" between them.",
                      {Text(1, separator)});
  }
  if (form->layout == Layout::titleLine && dialect == Dialect::standard) {
    const CsvRow titles = FirstRow(text, separator).values;
    for (std::size_t column = 0; column < titles.size(); ++column) {
      const GqDefinitionField* const field = findTitledField(*table, column, trim(titles[column]));
      const bool isInPlace = column < table->fields().size() && field == &table->fields()[column];
      if (field && !isInPlace) {
        return formatText(u"The column \"%1\" is not in the place of its field.", {titles[column]});
      }
    }
  }
  return {};
}

bool isCutOff(TextView text, const Definition& definition) {
  if (!withoutBlankLines(text).starts_with(kTableMark)) return false;
  const GqTableInfo* const links = definition.getTable(static_cast<int>(TableKind::relation));
  const bool needsLinks = links && links->getNoOfFields() > 0;
  return !text.ends_with(u'\n') || (needsLinks && text.find(sectionLineOf(*links)) == text.npos);
}

}  // namespace app
