/*
 * Works out from a text how its tables, separator and titles are laid out, and whether it can be a
 * data file of a definition at all. recogniseForm lets Opening pass the blank lines and a line
 * that names the separator. If none is named, separatorOf weighs the candidates for the standard
 * dialect. reasonToRefuse starts from the form found, but opens the text anew and sees any titles
 * again as its first row. Two samples feed the guesses: firstLines gives raw lines without their
 * quoted parts, and firstRows gives the cells that one separator yields. The samples are short,
 * while the searches for sections, zero bytes and the last line end may go through the whole text.
 */
#include "app/data/interface/data_file_form.h"

#include <algorithm>

#include "app/base/texts/resource_text.h"
#include "app/data/record_transfer.h"

namespace app {
namespace {

// Limits both samples alike, so the two counts that separatorOf adds up stay comparable: at most
// 10 for lines and 2 * 10 for rows.
constexpr std::size_t kExaminedLines = 10;

void skipBlankLines(GqCSVLineParser& lines) {
  while (!lines.atEnd() && trim(lines.peekLine()).empty()) lines.readLine();
}

// A line of marks with what spreadsheets put behind it.
TextView bareMark(TextView line) { return line.substr(0, line.find_last_not_of(u" ;\t,") + 1); }

// The first lines with records, without what stands in quotes. One of tabs alone is blank, unless
// there are quoted values between them.
std::vector<Text> firstLines(TextView text, char16_t standardSeparator) {
  std::vector<Text> lines;
  Text line;
  bool hasQuotes = false;
  const auto endLine = [&] {
    const bool isBlank = hasQuotes ? line.empty() : trim(line).empty();
    if (!isBlank && !line.starts_with(kTableMark)) lines.push_back(line);
    line.clear();
    hasQuotes = false;
  };
  const Text valueEnds = u"\r\n" + Text(kKnownSeparators) + standardSeparator;
  bool quoted = false, closesQuote = false, startsValue = true;
  for (const char16_t unit : text) {
    // A quote opens only at the start of a value, or right behind a closing one, which is how a
    // doubled quote inside a value goes on. Elsewhere, as in 5" pipe, it is an ordinary character.
    // So 1;"a;b";2 becomes 1;;2, and the semicolon in the text doesn't count as a separator.
    const bool opensQuote = unit == u'"' && !quoted && (startsValue || closesQuote);
    closesQuote = unit == u'"' && quoted;
    if (opensQuote || closesQuote) quoted = opensQuote;
    hasQuotes |= opensQuote;
    startsValue = !quoted && valueEnds.find(unit) != valueEnds.npos;
    if (quoted || closesQuote) continue;
    if (unit != u'\n' && unit != u'\r') {
      line += unit;
      continue;
    }
    // For "\r\n" this runs twice. The second time the line is empty and is dropped as blank, so
    // the pair counts as one line end.
    endLine();
    if (lines.size() == kExaminedLines) return lines;
  }
  endLine();
  return lines;
}

auto has(char16_t separator) {
  return [separator](TextView line) { return line.find(separator) != line.npos; };
}

// Stops at the next line of marks, so that rows of another table are never measured against the
// fields of this one.
std::vector<CsvRow> firstRows(TextView records, char16_t separator) {
  std::vector<CsvRow> rows;
  GqCSVLineParser parser(records);
  while (rows.size() < kExaminedLines && !parser.atEnd() &&
         !parser.rest().starts_with(kTableMark)) {
    parser.readRow(separator, rows.emplace_back());
  }
  return rows;
}

// The lines of table 0, where each table has a section.
TextView mainRecords(TextView text, const GqTableInfo& table) {
  GqCSVLineParser lines(text);
  if (!text.starts_with(kTableMark)) return text;
  // If the section is not there, the loop runs to the end and the rest is empty. Then no row
  // counts as well divided, and the lines alone decide on the separator.
  while (!lines.atEnd() && !isSectionLine(lines.readLine(), table)) {
  }
  return lines.rest();
}

bool hasDatesOrNumbers(const GqDefinitionField& field) {
  return field.type != DataFieldType::string && field.type != DataFieldType::binary;
}

// Whether a row has dates or numbers, and each in its field.
bool isDividedWell(const GqTableInfo& table, const CsvRow& row) {
  // Stays false for a row whose date and number fields are all blank: such a row says nothing
  // about the separator. A single value that doesn't fit its field spoils the whole row.
  bool hasValue = false;
  for (std::size_t column = 0; column < std::min(row.size(), table.fields().size()); ++column) {
    const GqDefinitionField& field = table.fields()[column];
    if (!hasDatesOrNumbers(field) || trim(row[column]).empty()) continue;
    if (!isValueOf(field, row[column])) return false;
    hasValue = true;
  }
  return hasValue;
}

int countWellDivided(TextView records, const GqTableInfo& table, char16_t separator) {
  return static_cast<int>(std::ranges::count_if(
      firstRows(records, separator), [&](const CsvRow& row) { return isDividedWell(table, row); }));
}

// Where texts hold semicolons, a file with commas may have both in each line.
char16_t separatorOf(TextView text, const GqTableInfo& table, char16_t standard) {
  const std::vector<Text> lines = firstLines(text, standard);
  std::vector<char16_t> present;
  // The standard separator comes first and may be among the known ones too, hence the check for
  // duplicates. The order matters below, where the first of several equal candidates wins.
  for (const char16_t separator : standard + Text(kKnownSeparators)) {
    if (std::ranges::any_of(lines, has(separator)) && std::ranges::count(present, separator) == 0)
      present.push_back(separator);
  }
  // Only the standard one is accepted here without a test. Another one that is the sole candidate
  // must still prove that it fits.
  if (present.empty() || (present.size() == 1 && present[0] == standard)) return standard;

  const TextView records = mainRecords(text, table);
  const auto wellDivided = [&](char16_t separator) {
    return countWellDivided(records, table, separator);
  };
  // A well divided row weighs twice as much as a line that merely has the character. With three
  // lines that hold both commas and semicolons, where only commas put the dates in place, the
  // comma gets 3 + 2 * 3 = 9 and the semicolon 3 + 0 = 3.
  const char16_t likeliest = std::ranges::max(present, {}, [&](char16_t separator) {
    return std::ranges::count_if(lines, has(separator)) + 2 * wellDivided(separator);
  });
  // The best candidate may still be mere punctuation in texts. It has to be in all sampled lines,
  // or divide at least one row well.
  const bool fits = std::ranges::all_of(lines, has(likeliest)) || wellDivided(likeliest) > 0;
  return fits ? likeliest : standard;
}

// The program's header, or the line by which spreadsheets know the separator.
std::optional<char16_t> separatorNamedBy(TextView line) {
  if (const std::optional<CsvHeader> header = parseHeader(line)) return header->separator;
  constexpr TextView kStart = u"sep=";
  if (!equalIgnoringCase(line.substr(0, kStart.size()), kStart)) return std::nullopt;
  line.remove_prefix(kStart.size());
  // Spreadsheets may fill up this line too: "sep=;;;" names the semicolon, while "sep=;," and a
  // bare "sep=" name nothing.
  const bool isSeparator = !line.empty() && kKnownSeparators.find(line[0]) != TextView::npos &&
                           line.find_first_not_of(line[0]) == TextView::npos;
  return isSeparator ? std::optional(line[0]) : std::nullopt;
}

// What stands above titles and records.
struct Opening {
  // If no separator is named, the parser stays at the first line that isn't blank, which then
  // belongs to the titles, marks or records. A header always names one, so hasHeader implies that
  // separator is set.
  explicit Opening(TextView text) : lines(text) {
    skipBlankLines(lines);
    start = lines.rest();
    hasHeader = parseHeader(lines.peekLine()).has_value();
    separator = separatorNamedBy(lines.peekLine());
    if (!separator) return;
    lines.readLine();
    skipBlankLines(lines);
  }

  GqCSVLineParser lines;  // behind it
  // From the first line that isn't blank to the end of the text, the line with the separator
  // included. recogniseForm measures the head from here.
  TextView start;
  bool hasHeader;
  std::optional<char16_t> separator;
};

// The first title that is the name of another column's field. Names may occur twice.
std::optional<Text> misplacedTitle(const GqTableInfo& table, const CsvRow& titles) {
  const auto& fields = table.fields();
  for (std::size_t column = 0; column < titles.size(); ++column) {
    const TextView title = trim(titles[column]);
    // The field in the same place is asked first: with a name that two fields share, a title in
    // its right place would otherwise be reported. Titles unknown to the table pass.
    if (title.empty() || (column < fields.size() && isNameOf(title, fields[column]))) continue;
    if (std::ranges::any_of(fields, [&](const auto& field) { return isNameOf(title, field); }))
      return titles[column];
  }
  return std::nullopt;
}

bool areNamesInAnyOrder(const GqTableInfo& table, const CsvRow& row) {
  int named = 0;
  // Cells beyond the last field are not looked at. At least two names are needed, since a single
  // one could be a value that happens to be equal.
  for (std::size_t column = 0; column < std::min(row.size(), table.fields().size()); ++column) {
    const TextView title = trim(row[column]);
    if (title.empty()) continue;
    const auto isNamed = [&](const GqDefinitionField& field) { return isNameOf(title, field); };
    if (!std::ranges::any_of(table.fields(), isNamed)) return false;
    ++named;
  }
  return named > 1;
}

// Titles are words where the rows below have dates and numbers. In a file without such rows, and
// with another separator than the standard one, words alone do.
bool startsWithTitles(const GqTableInfo& table, const std::vector<CsvRow>& rows,
                      bool hasStandardSeparator) {
  constexpr int kEnoughSigns = 2;  // a single one may be a slip of the pen
  if (rows.empty()) return false;
  const CsvRow& titles = rows[0];
  // Comes before the test for digits, so that names of fields which contain digits are still taken
  // for titles.
  if (areNamesInAnyOrder(table, titles)) return true;
  const auto hasDigit = [](TextView text) { return std::ranges::any_of(text, isDigit); };
  if (hasDigit(titles[0])) return false;  // it is an ID

  const bool wordsDo = !hasStandardSeparator && std::ranges::none_of(titles, hasDigit);
  int signs = 0;
  for (std::size_t column = 0; column < std::min(titles.size(), table.fields().size()); ++column) {
    const GqDefinitionField& field = table.fields()[column];
    const TextView title = trim(titles[column]);
    if (title.empty()) continue;
    // A cell that its field accepts as a value speaks for a record, whatever the signs so far.
    if (isValueOf(field, title)) return false;
    const auto hasValue = [&](const CsvRow& row) {
      return column < row.size() && isValueOf(field, row[column]);
    };
    // Each column adds one sign at most. "Activity;Begin;Days" above "A;2027-03-08;5" gets two,
    // from the date and the number, even if none of the words is a name of a field.
    signs += isNameOf(title, field) ||
             (hasDatesOrNumbers(field) && (wordsDo || std::ranges::any_of(rows, hasValue)));
  }
  return signs >= kEnoughSigns;
}

bool isFilled(const CsvRow& row, std::size_t column) {
  return column < row.size() && !trim(row[column]).empty();
}

// The column of something else that stands in the place of a date: its title is none of that field,
// most lines have a value there, and none is a date. A second column has to be as strange, since a
// single one may have dates that are still open.
std::optional<std::size_t> foreignColumn(const GqTableInfo& table,
                                         const std::vector<CsvRow>& rows) {
  // Needs at least one row; reasonToRefuse returns before this if there is none.
  const CsvRow& titles = rows[0];
  if (std::ranges::any_of(titles[0], isDigit)) return std::nullopt;  // it is an ID
  std::optional<std::size_t> inPlaceOfDate;
  int strange = 0;
  for (std::size_t column = 0; column < std::min(titles.size(), table.fields().size()); ++column) {
    const GqDefinitionField& field = table.fields()[column];
    if (!hasDatesOrNumbers(field) || isNameOf(trim(titles[column]), field)) continue;
    const auto hasValue = [&](const CsvRow& row) { return isFilled(row, column); };
    const auto fits = [&](const CsvRow& row) {
      return hasValue(row) && isValueOf(field, row[column]);
    };
    const std::size_t filled = std::count_if(rows.begin() + 1, rows.end(), hasValue);
    // An empty column proves nothing, and one fitting value, be it in the first row, clears the
    // column.
    if (filled == 0 || std::ranges::any_of(rows, fits)) continue;
    ++strange;
    // The size includes the row of titles. Of three records below titles, two must be filled (2 *
    // 2 >= 4); one is not enough (2 * 1 < 4).
    const bool isInMostLines = 2 * filled >= rows.size();
    if (!inPlaceOfDate && field.type == DataFieldType::dateTime && isInMostLines)
      inPlaceOfDate = column;
  }
  return strange > 1 ? inPlaceOfDate : std::nullopt;
}

Text namesOfFields(const GqTableInfo& table) {
  Text names;
  for (const GqDefinitionField& field : table.fields())
    names += (names.empty() ? u"" : u", ") + field.name;
  return names;
}

// What the first lines of records tell of their columns.
std::optional<Text> reasonToRefuseColumns(const GqTableInfo& table, const std::vector<CsvRow>& rows,
                                          bool hasStandardSeparator) {
  // Only a row that passes for titles is searched for misplaced names. In a record, a value may be
  // equal to the name of a field by chance.
  const std::optional<Text> misplaced = startsWithTitles(table, rows, hasStandardSeparator)
                                            ? misplacedTitle(table, rows[0])
                                            : std::nullopt;
  if (misplaced) {
    return formatText(u"The column \"%1\" is not in the place of its field. The columns are: %2.",
                      {*misplaced, namesOfFields(table)});
  }
  const std::optional<std::size_t> foreign = foreignColumn(table, rows);
  if (!foreign) return {};
  // Always finds a row, because foreignColumn passes over columns that are empty below the first
  // row.
  const auto line = std::find_if(rows.begin() + 1, rows.end(),
                                 [&](const CsvRow& row) { return isFilled(row, *foreign); });
  return formatText(
      u"The column \"%1\" is in the place of the field \"%2\", which takes a date "
      u"such as 2027-03-08, not \"%3\". The columns are: %4.",
      {rows[0][*foreign], table.fields()[*foreign].name, (*line)[*foreign], namesOfFields(table)});
}

bool startsAsMarkup(TextView text) {
  text = trimLeft(text);
  for (const TextView start : {u"<!", u"<?", u"<html", u"{\\rtf"}) {
    if (equalIgnoringCase(text.substr(0, start.size()), start)) return true;
  }
  return false;
}

// Unlike an ID such as "{3F25}" or "[A] 1".
bool mayBeMarkup(const CsvRow& firstRow) {
  const TextView value = trimLeft(firstRow[0]);
  // A bracket alone is not enough: the row must also have a single cell, no closing bracket in its
  // first cell, or a quote in it, as {"id":1 has.
  return !value.empty() && TextView(u"<{[").find(value[0]) != TextView::npos &&
         (firstRow.size() == 1 || value.find_first_of(u">}]") == value.npos ||
          value.find(u'"') != value.npos);
}

bool hasKnownSection(TextView text, const Definition& definition) {
  for (GqCSVLineParser lines(text); !lines.atEnd();) {
    const TextView line = lines.readLine();
    for (int index = 0; index < definition.getNoOfTables(); ++index) {
      const GqTableInfo* const table = definition.getTable(index);
      if (table && table->getNoOfFields() > 0 && isSectionLine(line, *table)) return true;
    }
  }
  return false;
}

bool hasPlainLineEnds(TextView text) {
  // Only the last line feed decides in a text with mixed ends. A text without any line feed counts
  // as one without plain line ends.
  text = text.substr(0, text.find_last_of(u'\n') + 1);
  return !text.empty() && !text.ends_with(u"\r\n");
}

}  // namespace

Dialect dialectOf(TextView moduleName) {
  if (moduleName == u"EXCEL") return Dialect::titledColumns;
  return moduleName == u"MSPROJECTNXF" ? Dialect::projectExport : Dialect::standard;
}

Text sectionLineOf(const GqTableInfo& table) {
  return Text(kTableMark) + u' ' + table.name + u' ' + Text(kTableMark);
}

bool isSectionLine(TextView line, const GqTableInfo& table) {
  // Case and trailing separators don't matter: "**** tasks ****;;" is the line of a table named
  // "Tasks".
  return line.starts_with(kTableMark) && equalIgnoringCase(bareMark(line), sectionLineOf(table));
}

bool isPlainMark(TextView line) { return bareMark(line) == kTableMark; }

bool isNameOf(TextView title, const GqDefinitionField& field) {
  return equalIgnoringCase(title, field.name) || equalIgnoringCase(title, field.alias);
}

bool areFieldNames(const GqTableInfo& table, const CsvRow& row) {
  // Each name must also stand at its own field. The second test covers cells beyond the last field
  // too, which the first one passes over.
  return areNamesInAnyOrder(table, row) && !misplacedTitle(table, row);
}

std::optional<DataFileForm> recogniseForm(TextView text, const Definition& definition,
                                          Dialect dialect, char16_t standardSeparator) {
  Opening opening(text);
  if (opening.start.empty()) return std::nullopt;
  const GqTableInfo* const table = definition.getTable(definition.nodes);
  GqCSVLineParser& lines = opening.lines;
  const TextView line = lines.peekLine();
  // Below a line that names the separator, a plain mark doesn't open sections: it is the one
  // between the records of table 0 and those of table 1, with none of table 0 above it.
  DataFileForm form{
      .hasSections = line.starts_with(kTableMark) && !(opening.separator && isPlainMark(line)),
      .hasPlainLineEnds = hasPlainLineEnds(text)};
  char16_t separator = standardSeparator;
  if (opening.separator) {
    separator = *opening.separator;
  } else if (dialect == Dialect::titledColumns && !form.hasSections) {
    // In this dialect the first line is taken for titles, so a comma in it is enough, and the
    // standard separator isn't considered.
    separator = line.find(u',') == line.npos ? u';' : u',';
  } else if (table) {
    separator = separatorOf(lines.rest(), *table, standardSeparator);
  }
  // Zero stands for the standard separator, even where the file names it expressly. Who reads the
  // form has to put the standard one in its place.
  if (separator != standardSeparator) form.separator = separator;

  // A header rules out titles, while a "sep=" line doesn't. Reading them moves the parser behind
  // them, and so they become part of the head.
  if (!opening.hasHeader && !form.hasSections && table) {
    if (dialect == Dialect::titledColumns ||
        startsWithTitles(*table, firstRows(lines.rest(), separator), form.separator == 0))
      lines.readRow(separator, form.titles);
  }
  // Both views end where the text ends, so the difference of their sizes is the length of what was
  // passed. With "sep=;\r\nA;B\r\n1;2" and A;B as titles, it is 15 - 3 = 12, and 10 without the
  // last line end.
  form.head = opening.start.substr(0, opening.start.size() - lines.rest().size());
  while (form.head.ends_with(u'\n') || form.head.ends_with(u'\r')) form.head.pop_back();
  return form;
}

std::optional<Text> reasonToRefuse(TextView text, const Definition& definition, Dialect dialect,
                                   char16_t standardSeparator) {
  const std::optional<DataFileForm> form =
      recogniseForm(text, definition, dialect, standardSeparator);
  if (!form) return u"The file is empty.";
  // Comes before the tests of the content, whose messages would mislead for a damaged file.
  if (const std::size_t zero = text.find(u'\0'); zero != text.npos) {
    const auto line = std::count(text.begin(), text.begin() + zero, u'\n') + 1;
    return formatText(u"Line %1 holds a zero byte: the file is damaged, or no text.",
                      {toText(static_cast<int>(line))});
  }

  const GqTableInfo* const table = definition.getTable(definition.nodes);
  if (!table) return {};
  if (form->hasSections) {
    // One section of any table with fields is enough: a file may leave out the nodes.
    if (hasKnownSection(text, definition)) return {};
    return formatText(u"The file has no line such as \"%1\".", {sectionLineOf(*table)});
  }
  const Opening opening(text);
  // A header vouches for the form, and a file with nothing below its opening is an empty list;
  // neither is examined further.
  if (opening.hasHeader || opening.lines.atEnd()) return {};

  text = opening.lines.rest();
  const char16_t separator = form->separator != 0 ? form->separator : standardSeparator;
  // The titles, if there are any, are the first of these rows, as the tests of the columns expect.
  const std::vector<CsvRow> rows = firstRows(text, separator);
  if (rows.empty()) return {};
  if (startsAsMarkup(text) ||
      (mayBeMarkup(rows[0]) && countWellDivided(text, *table, separator) == 0)) {
    const bool isJson = !startsAsMarkup(text) && trimLeft(text)[0] != u'<';
    return formatText(u"The file begins like %1, and not like a list of records.",
                      {isJson ? u"JSON" : u"a web page"});
  }
  const std::vector<Text> lines = firstLines(text, standardSeparator);
  // A table with one field needs no separator. As quoted parts are left out of the lines, a
  // separator within quotes doesn't count.
  if (table->fields().size() > 1 && std::ranges::none_of(lines, has(separator))) {
    return formatText(u"The file has no lines of values with \"%1\" between them.",
                      {Text(1, separator)});
  }
  const auto undivided = std::ranges::find_if_not(lines, has(separator));
  // Applies only to a separator that was inferred and differs from the standard one. It may have
  // been chosen for a few well divided rows, and a line without it casts doubt on the choice.
  if (form->separator != 0 && !opening.separator && undivided != lines.end()) {
    return formatText(u"The line \"%1\" has no \"%2\" between values.",
                      {*undivided, Text(1, separator)});
  }
  // The order of the columns is checked for the standard dialect only, so files of the others are
  // accepted here whatever their titles say.
  if (dialect != Dialect::standard) return {};
  return reasonToRefuseColumns(*table, rows, form->separator == 0);
}

}  // namespace app
