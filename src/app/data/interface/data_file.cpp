#include "app/data/interface/data_file.h"

#include <algorithm>
#include <utility>

#include "app/data/interface/project_export.h"

namespace app {
namespace {

bool hasSection(const GqTableInfo* table) { return table && table->getNoOfFields() > 0; }

// Which table the lines of marks lead to.
class TableFinder {
 public:
  TableFinder(const Definition& definition, bool hasSections)
      : definition_(definition), hasSections_(hasSections), seen_(definition.getNoOfTables()) {}

  int tableBelow(TextView line) {
    if (!hasSections_ && isPlainMark(line)) return definition_.links;

    // Tables of one name, or of none, take their turns.
    int found = kNoTable;
    for (int index = 0; index < definition_.getNoOfTables(); ++index) {
      const GqTableInfo* const table = definition_.getTable(index);
      if (!hasSection(table) || !isSectionLine(line, *table)) continue;
      found = index;
      if (!seen_[index]) break;
    }
    if (found != kNoTable) seen_[found] = true;
    return found;
  }

  bool hasSeen(int table) const { return table < std::ssize(seen_) && seen_[table]; }

 private:
  const Definition& definition_;
  bool hasSections_;
  std::vector<bool> seen_;
};

bool endsLine(TextView text) { return text.ends_with(u'\n') || text.ends_with(u'\r'); }

bool isBlankRow(const CsvRow& row) {
  return row.size() == 1 ? trim(row[0]).empty() : std::ranges::all_of(row, &Text::empty);
}

// In a section. An ID that is the name of its field is quoted there.
bool seemTitles(const GqTableInfo& table, const CsvRow& values) {
  return !values[0].empty() && areFieldNames(table, values);
}

// Whether there are dates, and whether one has a time of day.
struct SeenDates {
  bool any = false;
  bool withTime = false;

  void look(const GqTableInfo& table, const CsvRow& values) {
    for (std::size_t column = 0; column < values.size(); ++column) {
      if (table.fields()[column].type != DataFieldType::dateTime || values[column].empty())
        continue;
      any = true;
      withTime |= values[column].find(u':') != Text::npos;
    }
  }
};

// The values beyond the fields of their table.
Text takeSurplus(CsvRow& values, std::size_t fields) {
  const auto end = values.begin() + std::min(fields, values.size());
  const auto surplus = std::ranges::find_if_not(end, values.end(), &Text::empty);
  Text first = surplus == values.end() ? Text() : std::move(*surplus);
  values.resize(fields);
  return first;
}

}  // namespace

std::optional<ReadData> readDataText(TextView text, const Definition& definition, Dialect dialect,
                                     char16_t separator,
                                     const std::function<void(const DataLine&)>& take) {
  const std::optional<DataFileForm> form = recogniseForm(text, definition, dialect, separator);
  if (!form) return std::nullopt;
  if (form->separator != 0) separator = form->separator;
  const GqTableInfo* const nodes = definition.getTable(definition.nodes);
  const bool nodesListLinks = nodes && isList(nodes->relationType);
  const bool isUnfinished = form->hasSections && !endsLine(text);
  TableFinder finder(definition, form->hasSections);
  ProjectExportConverter converter;

  GqCSVLineParser parser(text);
  while (trim(parser.peekLine()).empty()) parser.readLine();
  const std::size_t records = text.size() - parser.rest().size() + form->head.size();
  while (text.size() - parser.rest().size() < records) parser.readLine();

  DataLine line{.table = definition.nodes, .number = 0, .values = {}, .surplus = {}};
  bool mayHaveTitles = false;
  SeenDates dates;
  while (!parser.atEnd()) {
    if (parser.rest().starts_with(kTableMark)) {
      line.table = finder.tableBelow(parser.readLine());
      mayHaveTitles = !parser.rest().starts_with(u'"');
      continue;
    }
    line.number = parser.lineNumber();
    parser.readRow(separator, line.values);
    if (parser.atEnd() && isUnfinished) line.values.back().clear();
    if (isBlankRow(line.values) || (line.table == definition.links && nodesListLinks)) continue;

    const GqTableInfo* const table = definition.getTable(line.table);
    if (!hasSection(table)) line.table = kNoTable;
    if (line.table != kNoTable) {
      if (std::exchange(mayHaveTitles, false) && seemTitles(*table, line.values)) continue;
      line.surplus = takeSurplus(line.values, table->fields().size());
      dates.look(*table, line.values);
      if (line.table == definition.nodes && dialect == Dialect::projectExport)
        converter.convert(*table, line.values);
    }
    take(line);
  }
  const GqTableInfo* const links = definition.getTable(definition.links);
  const bool lacksLinks =
      form->hasSections && hasSection(links) && !finder.hasSeen(definition.links);
  return ReadData{*form, isUnfinished, lacksLinks ? sectionLineOf(*links) : Text(),
                  dates.any && !dates.withTime};
}

DataTextWriter::DataTextWriter(const Definition& definition, const DataFileForm& form,
                               char16_t separator, Quotes quotes)
    : definition_(definition),
      form_(form),
      separator_(form.separator != 0 ? form.separator : separator),
      lineEnd_(form.hasPlainLineEnds ? u"\n" : u"\r\n"),
      lines_(Definition::kMostTables) {
  if (quotes == Quotes::aroundAnySeparator) alsoQuoted_ = Text(kKnownSeparators) + separator;
}

void DataTextWriter::writeRecord(int table, const CsvRow& values) {
  Text& lines = lines_.at(table);
  const bool looksLikeTitles = lines.empty() && seemTitles(*definition_.getTable(table), values);
  // Other programs want no more columns than there are titles. Without titles, each value ends in a
  // separator.
  const bool hasTitles = table == definition_.nodes && form_.titles > 0;
  std::size_t count = values.size();
  while (hasTitles && count > form_.titles && values[count - 1].empty()) --count;
  appendCsvRow(lines, std::span(values).first(count), separator_,
               looksLikeTitles ? TextView(values[0]) : alsoQuoted_);
  if (!hasTitles) lines.append(1, separator_);
  lines.append(lineEnd_);
}

bool DataTextWriter::hasRoomForAll() const {
  if (form_.hasSections) return true;
  for (int table = 0; table < std::ssize(lines_); ++table) {
    if (table != definition_.nodes && table != definition_.links && !lines_[table].empty())
      return false;
  }
  return true;
}

Text DataTextWriter::text() const {
  Text text = form_.head;
  if (!text.empty()) text += lineEnd_;
  if (!form_.hasSections) {
    text += lines_[definition_.nodes];
    if (definition_.links != kNoTable && !lines_[definition_.links].empty())
      text.append(kTableMark).append(lineEnd_).append(lines_[definition_.links]);
    return text;
  }
  for (int index = 0; index < definition_.getNoOfTables(); ++index) {
    const GqTableInfo* const table = definition_.getTable(index);
    if (hasSection(table))
      text.append(sectionLineOf(*table)).append(lineEnd_).append(lines_[index]);
  }
  return text;
}

Text writeDataText(const Definition& definition, const DataFileForm& form, Dialect dialect,
                   char16_t separator, const std::function<void(DataTextWriter&)>& write) {
  using Quotes = DataTextWriter::Quotes;
  const DataFileForm sections{.hasPlainLineEnds = form.hasPlainLineEnds};
  const std::pair<const DataFileForm&, Quotes> attempts[] = {
      {form, Quotes::whereNeeded},
      {form, Quotes::aroundAnySeparator},
      {sections, Quotes::whereNeeded},
      {sections, Quotes::aroundAnySeparator}};
  Text text;
  for (const auto& [attempted, quotes] : attempts) {
    DataTextWriter writer(definition, attempted, separator, quotes);
    write(writer);
    text = writer.text();
    if (writer.hasRoomForAll() && !reasonToRefuse(text, definition, dialect, separator) &&
        recogniseForm(text, definition, dialect, separator) == attempted)
      break;
  }
  return text;
}

}  // namespace app
