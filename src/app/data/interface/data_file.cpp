/*
 * Turns the text of a data file into lines with a kind, a table and values, and builds such a text
 * again from former lines and new records. LineReader reads the head, then follows the marks,
 * asking TableFinder which table each one leads to, and hands one reused DataLine to the callback.
 * DataTextWriter collects a text for each section and remembers where the next record goes in it.
 * writeDataText reads its own result back and tries plainer forms until one is recognised as
 * intended.
 */
#include "app/data/interface/data_file.h"

#include <algorithm>
#include <tuple>
#include <utility>

#include "app/data/interface/project_export.h"

namespace app {
namespace {

bool hasSection(const GqTableInfo* table) { return table && table->getNoOfFields() > 0; }

// Which table the lines of marks lead to.
class TableFinder {
 public:
  // Whether a table has been seen is kept by index, so the definition must not gain tables while
  // this is in use.
  TableFinder(const Definition& definition, bool hasSections)
      : definition_(definition), hasSections_(hasSections), seen_(definition.getNoOfTables()) {}

  int tableBelow(TextView line) {
    if (!hasSections_ && isPlainMark(line)) return definition_.links;

    // Tables of one name, or of none, take their turns.
    int found = kNoTable;
    // Takes the first match not yet seen, else the last match. If tables 2 and 3 share a name, the
    // first mark leads to 2, the second to 3, and a third to 3 again.
    for (int index = 0; index < definition_.getNoOfTables(); ++index) {
      const GqTableInfo* const table = definition_.getTable(index);
      if (!hasSection(table) || !isSectionLine(line, *table)) continue;
      found = index;
      if (!seen_[index]) break;
    }
    if (found != kNoTable) seen_[found] = true;
    return found;
  }

  // Plain marks aren't recorded, so this tells something only for files with sections. LineReader
  // first makes sure that the table exists.
  bool hasSeen(int table) const { return table < std::ssize(seen_) && seen_[table]; }

 private:
  const Definition& definition_;
  bool hasSections_;
  std::vector<bool> seen_;
};

bool endsLine(TextView text) { return text.ends_with(u'\n') || text.ends_with(u'\r'); }

bool isBlankRow(const CsvRow& row) {
  // A single value may hold white space and still be blank. With several, each must be empty: ";;"
  // is blank, but "; ;" is a record.
  return row.size() == 1 ? trim(row[0]).empty() : std::ranges::all_of(row, &Text::empty);
}

// In a section. An ID that is the name of its field is quoted there.
bool seemTitles(const GqTableInfo& table, const CsvRow& values) {
  return !values[0].empty() && areFieldNames(table, values);
}

// The values beyond the fields of their table.
Text takeSurplus(CsvRow& values, std::size_t fields) {
  // With three fields, "a;b;c;;x" returns "x" and keeps the first three values. A short row such
  // as "a;b" gets an empty third value, so callers can use each field's index.
  const auto end = values.begin() + std::min(fields, values.size());
  const auto surplus = std::ranges::find_if_not(end, values.end(), &Text::empty);
  Text first = surplus == values.end() ? Text() : std::move(*surplus);
  values.resize(fields);
  return first;
}

// Reads the lines of a text one after the other.
class LineReader {
 public:
  using Take = std::function<void(const DataLine&)>;

  // Holds references to the form, the definition and the callback, so it must not outlive them.
  LineReader(TextView text, const DataFileForm& form, const Definition& definition, Dialect dialect,
             char16_t separator, const Take& take)
      : text_(text),
        form_(form),
        definition_(definition),
        dialect_(dialect),
        separator_(form.separator != 0 ? form.separator : separator),
        take_(take),
        isUnfinished_(form.hasSections && !endsLine(text)),
        finder_(definition, form.hasSections),
        parser_(text),
        line_{.kind = Kind::other,
              .table = definition.nodes,
              .number = 1,
              .text = {},
              .separator = separator_,
              .values = {},
              .surplus = {},
              .cells = {},
              .isCutOff = false} {
    const GqTableInfo* const nodes = definition.getTable(definition.nodes);
    nodesListLinks_ = nodes && isList(nodes->relationType);
  }

  ReadData read() {
    readHead();
    while (!parser_.atEnd()) takeUpTo(readLine());
    const GqTableInfo* const links = definition_.getTable(definition_.links);
    // Only a definition whose links have fields can miss their heading.
    const bool lacksLinks =
        form_.hasSections && hasSection(links) && !finder_.hasSeen(definition_.links);
    return {form_, isUnfinished_, lacksLinks ? sectionLineOf(*links) : Text()};
  }

 private:
  using Kind = DataLine::Kind;

  void takeUpTo(Kind kind) {
    line_.kind = kind;
    // The start was set before the line was parsed; the end is where the parser is now. So the
    // text includes the line end, and also the lines that a quoted value spans.
    line_.text = TextView(line_.text.data(), parser_.rest().data() - line_.text.data());
    take_(line_);
  }

  void readHead() {
    while (trim(parser_.peekLine()).empty()) parser_.readLine();
    // The head begins at the first line that isn't blank. The parser then starts over, so that the
    // blank lines before it reach the callback as well.
    const std::size_t end = text_.size() - parser_.rest().size() + form_.head.size();
    parser_ = GqCSVLineParser(text_);
    const auto isInHead = [&] { return text_.size() - parser_.rest().size() < end; };
    while (isInHead()) {
      line_.text = parser_.rest();
      parser_.readRow(separator_, line_.values, &line_.cells);
      // If the form has titles, they are the last line of the head, known by the parser having
      // passed its end.
      takeUpTo(!form_.titles.empty() && !isInHead() ? Kind::titles : Kind::other);
    }
  }

  Kind readLine() {
    line_.number = parser_.lineNumber();
    line_.text = parser_.rest();
    if (line_.text.starts_with(kTableMark)) {
      line_.table = finder_.tableBelow(parser_.readLine());
      // A quote right below the mark shows a record whose first value merely equals a field name;
      // writeRecord puts it there.
      mayHaveTitles_ = !parser_.rest().starts_with(u'"');
      return Kind::section;
    }
    parser_.readRow(separator_, line_.values, &line_.cells);
    line_.isCutOff = parser_.atEnd() && isUnfinished_;
    // The last value may be incomplete, so it is emptied together with its cell; the values before
    // it are kept.
    if (line_.isCutOff) line_.values.back().clear(), line_.cells.back() = {};
    if (isBlankRow(line_.values)) return Kind::other;
    // When the main table lists the links in a field, rows of the links table aren't records. They
    // keep their values as read, without being fitted to the fields.
    if (line_.table == definition_.links && nodesListLinks_) return Kind::listedLink;

    const GqTableInfo* const table = definition_.getTable(line_.table);
    // The rows that follow have no table either, until the next mark sets one.
    if (!hasSection(table)) line_.table = kNoTable;
    if (line_.table == kNoTable) return Kind::record;
    // The first row that isn't blank uses up the chance; a later row of field names is a record.
    if (std::exchange(mayHaveTitles_, false) && seemTitles(*table, line_.values))
      return Kind::titles;
    // Comes before the conversion, which thus gets one value for each field.
    line_.surplus = takeSurplus(line_.values, table->fields().size());
    if (line_.table == definition_.nodes && dialect_ == Dialect::projectExport)
      converter_.convert(*table, line_.values);
    return Kind::record;
  }

  const TextView text_;
  const DataFileForm& form_;
  const Definition& definition_;
  const Dialect dialect_;
  const char16_t separator_;
  const Take& take_;
  const bool isUnfinished_;
  bool nodesListLinks_ = false;
  bool mayHaveTitles_ = false;
  TableFinder finder_;
  ProjectExportConverter converter_;
  GqCSVLineParser parser_;
  DataLine line_;
};

}  // namespace

std::optional<ReadData> readDataText(TextView text, const Definition& definition, Dialect dialect,
                                     char16_t separator,
                                     const std::function<void(const DataLine&)>& take) {
  const std::optional<DataFileForm> form = recogniseForm(text, definition, dialect, separator);
  if (!form) return std::nullopt;
  return LineReader(text, *form, definition, dialect, separator, take).read();
}

void FormerText::readLines(TextView text, const std::function<void(const DataLine&)>& take) const {
  // The stored form is used without recognising it again, so the text has to be of that form.
  LineReader(text, form, definition, dialect, separator, take).read();
}

DataTextWriter::DataTextWriter(const Definition& definition, const DataFileForm& form,
                               char16_t separator, Start start, Quotes quotes)
    : definition_(definition),
      form_(form),
      separator_(form.separator != 0 ? form.separator : separator),
      lineEnd_(form.hasPlainLineEnds ? u"\n" : u"\r\n"),
      start_(start) {
  if (quotes == Quotes::aroundAnySeparator) alsoQuoted_ = Text(kKnownSeparators) + separator;
  // The sections then come from the lines that copyLine and copyRecord are given.
  if (start == Start::withFormerLines) return;
  if (!form.hasSections) {
    // Only the main data begins here. The mark of the links comes from sectionOf, when the first
    // link is written.
    beginSection(definition.nodes, form.head.empty() ? Text() : form.head + lineEnd_);
    return;
  }
  for (int index = 0; index < definition.getNoOfTables(); ++index) {
    const GqTableInfo* const table = definition.getTable(index);
    // Tables get their heading even if no record follows, since a reader takes a missing heading
    // of the links for damage.
    if (hasSection(table)) beginSection(index, sectionLineOf(*table) + lineEnd_);
  }
}

Text DataTextWriter::toCell(TextView value, bool isFirst) const {
  return needsQuotes(value, separator_, isFirst) || value.find_first_of(alsoQuoted_) != value.npos
             ? inQuotes(value)
             : Text(value);
}

void DataTextWriter::copyLine(const DataLine& line) {
  const bool beginsSection = line.kind == DataLine::Kind::section;
  if (start_ == Start::withFormerLines) {
    // Lines before the first mark need a section too.
    if (beginsSection || sections_.empty()) beginSection(line.table, {});
    Section& section = sections_.back();
    section.text += line.text;
    section.hasRecords |= line.kind == DataLine::Kind::record;
    // New records go to section.end. Lines of no kind below the last record don't move it, so a
    // record added after "7;A" and a blank line lands between the two.
    if (line.kind != DataLine::Kind::other || !section.hasRecords)
      section.end = section.text.size();
  } else if (line.table == kNoTable) {
    // Sections that the definition doesn't know are copied as they stand, with their marks.
    if (beginsSection) beginSection(kNoTable, {});
    sections_.back().text += line.text;
  } else if (line.kind == DataLine::Kind::record) {
    // The cells still have their quotes, so an unchanged record keeps its spelling. Other lines of
    // known tables are left out, as the constructor has written the headings.
    copyRecord(line, std::vector<Text>(line.cells.begin(), line.cells.end()));
  }
}

void DataTextWriter::copyRecord(const DataLine& line, std::span<const Text> cells) {
  reach(line);
  // Puts the record behind everything copied so far, also behind blank lines, so that the former
  // order stays.
  if (start_ == Start::withFormerLines) sections_.back().end = sections_.back().text.size();
  moveRecord(line, cells);
}

void DataTextWriter::reach(const DataLine& line) {
  if (start_ == Start::withFormerLines && sections_.empty()) beginSection(line.table, {});
}

void DataTextWriter::moveRecord(const DataLine& line, std::span<const Text> cells) {
  // Keeps the line's own end: for "7;A\r\n" the last other character is at 2, and "\r\n" follows.
  // A line that was cut off gets the usual one.
  const std::size_t last = line.text.find_last_not_of(u"\r\n");
  writeCells(line.table, cells, line.isCutOff ? lineEnd_ : line.text.substr(last + 1));
}

void DataTextWriter::writeRecord(int table, const CsvRow& values) {
  // Other programs want no more columns than there are titles. Without titles, each value ends in a
  // separator.
  const bool hasTitles = table == definition_.nodes && !form_.titles.empty();
  // With three titles, "a", "b", "c", "", "" is written as three values. A value that isn't empty
  // stops the cutting, so none is lost.
  std::size_t count = values.size();
  while (hasTitles && count > form_.titles.size() && values[count - 1].empty()) --count;
  // As the first record below a mark, such a row would be read back as titles; the quotes around
  // its first value prevent that.
  const bool looksLikeTitles =
      !sectionOf(table).hasRecords && seemTitles(*definition_.getTable(table), values);
  std::vector<Text> cells;
  for (const Text& value : std::span(values).first(count)) {
    cells.push_back(toCell(value, cells.empty()));
    if (looksLikeTitles && cells.size() == 1) cells[0] = inQuotes(value);
  }
  if (!hasTitles) cells.emplace_back();
  writeCells(table, cells);
}

void DataTextWriter::writeCells(int table, std::span<const Text> cells, TextView lineEnd) {
  Section& section = sectionOf(table);
  Text line;
  for (const Text& cell : cells) {
    if (&cell != cells.data()) line += separator_;
    line += cell;
  }
  line += lineEnd;
  // The line before may be the last of a file without a final line end, and the record would
  // otherwise run on in it.
  if (section.end > 0 && !endsLine(TextView(section.text).substr(0, section.end)))
    line.insert(0, lineEnd_);
  section.text.insert(section.end, line);
  // Moves past the new line, so that records written one after the other keep their order.
  section.end += line.size();
  section.hasRecords = true;
}

// The last one of the table, if there is any.
DataTextWriter::Section& DataTextWriter::sectionOf(int table) {
  // Searches from the back, so that records of a table with several sections go into the last one.
  for (auto section = sections_.rbegin(); section != sections_.rend(); ++section) {
    if (section->table == table) return *section;
  }
  const bool isPlain = !form_.hasSections && table == definition_.links;
  const Text mark = isPlain ? Text(kTableMark) : sectionLineOf(*definition_.getTable(table));
  return beginSection(table, mark + lineEnd_);
}

DataTextWriter::Section& DataTextWriter::beginSection(int table, Text firstLines) {
  // Otherwise the mark would continue the last line of the section before and not be found by a
  // reader.
  if (!sections_.empty() && !sections_.back().text.empty() && !endsLine(sections_.back().text))
    sections_.back().text += lineEnd_;
  const std::size_t end = firstLines.size();
  return sections_.emplace_back(table, std::move(firstLines), end);
}

Text DataTextWriter::text() const {
  Text text;
  for (const Section& section : sections_) text += section.text;
  return text;
}

Text writeDataText(const Definition& definition, const DataFileForm& form, Dialect dialect,
                   char16_t separator, DataTextWriter::Start start,
                   const std::function<void(DataTextWriter&)>& write) {
  using enum DataTextWriter::Start;
  using enum DataTextWriter::Quotes;
  // Keeps the separator but drops the head and the titles; the standard form below drops the
  // separator as well.
  const DataFileForm sections{.separator = form.separator,
                              .hasPlainLineEnds = form.hasPlainLineEnds};
  const DataFileForm standard{.hasPlainLineEnds = form.hasPlainLineEnds};
  // From closest to the former file to plainest, each first with few quotes and then with more.
  // The extra quotes hide characters that could be mistaken for the separator.
  const struct {
    const DataFileForm& form;
    DataTextWriter::Start start;
    DataTextWriter::Quotes quotes;
  } attempts[] = {{form, start, whereNeeded},    {form, start, aroundAnySeparator},
                  {sections, anew, whereNeeded}, {sections, anew, aroundAnySeparator},
                  {standard, anew, whereNeeded}, {standard, anew, aroundAnySeparator}};
  const auto meaningOf = [](const DataFileForm& form) {
    // These decide how lines are split and assigned to tables, so they have to survive; the
    // wording of the head isn't compared.
    return std::tuple(form.hasSections, form.separator, !form.titles.empty());
  };
  Text text;
  for (const auto& attempt : attempts) {
    DataTextWriter writer(definition, attempt.form, separator, attempt.start, attempt.quotes);
    // Runs once for each attempt, so it must produce the same records each time.
    write(writer);
    text = writer.text();
    const auto form = recogniseForm(text, definition, dialect, separator);
    if (form && meaningOf(*form) == meaningOf(attempt.form) &&
        !reasonToRefuse(text, definition, dialect, separator))
      break;
  }
  // If no attempt passes the check, this is the text of the last one.
  return text;
}

}  // namespace app
