#include "app/data/interface/data_file.h"

#include <algorithm>

#include "app/data/interface/project_export.h"

namespace app {
namespace {

using Layout = DataFileForm::Layout;

constexpr TextView kDataLineEnd = u"\r\n";

bool hasSection(const GqTableInfo* table) { return table && table->getNoOfFields() > 0; }

// Which table the lines of marks lead to.
class TableFinder {
 public:
  TableFinder(const Definition& definition, Layout layout)
      : definition_(definition), layout_(layout), seen_(definition.getNoOfTables()) {}

  int tableBelow(TextView mark) {
    if (layout_ != Layout::sections) return mark == kTableMark ? 1 : kNoTable;

    // Tables of one name, or of none, take their turns.
    int found = kNoTable;
    for (int index = 0; index < definition_.getNoOfTables(); ++index) {
      const GqTableInfo* const table = definition_.getTable(index);
      if (!hasSection(table) || mark != sectionLineOf(*table)) continue;
      found = index;
      if (!seen_[index]) break;
    }
    if (found != kNoTable) seen_[found] = true;
    return found;
  }

 private:
  const Definition& definition_;
  Layout layout_;
  std::vector<bool> seen_;
};

bool isBlankRow(const CsvRow& row) {
  return row.size() == 1 ? trim(row[0]).empty() : std::ranges::all_of(row, &Text::empty);
}

bool hasRoomFor(Layout layout, const std::vector<int>& tables) {
  const auto has = [&](int table) { return std::ranges::count(tables, table) > 0; };
  if (std::ranges::any_of(tables, [](int table) { return table > 1; })) return false;
  return layout != Layout::plain || has(0) || !has(1);  // a first line of marks means sections
}

}  // namespace

std::optional<DataFileForm> readDataText(TextView text, const Definition& definition,
                                         Dialect dialect, char16_t separator,
                                         const std::function<void(const DataLine&)>& take) {
  const std::optional<DataFileForm> form = recogniseForm(text, definition, dialect, separator);
  if (!form) return form;
  if (form->separator != 0) separator = form->separator;
  const bool nodesListLinks =
      definition.getTable(0) && isList(definition.getTable(0)->relationType);
  TableFinder finder(definition, form->layout);
  ProjectExportConverter converter;

  GqCSVLineParser parser(text);
  while (trim(parser.peekLine()).empty()) parser.readLine();
  DataLine line{.table = 0, .number = 0, .values = {}};
  if (!form->firstLine.empty()) parser.readRow(separator, line.values);
  while (!parser.atEnd()) {
    if (parser.rest().starts_with(kTableMark)) {
      line.table = finder.tableBelow(trimRight(parser.readLine()));
      continue;
    }
    line.number = parser.lineNumber();
    parser.readRow(separator, line.values);
    const bool isCut = form->layout == Layout::sections && parser.atEnd() && !text.ends_with(u'\n');
    if (isCut) line.values.back().clear();
    if (isBlankRow(line.values) || (line.table == 1 && nodesListLinks)) continue;

    if (const GqTableInfo* const table = definition.getTable(line.table); hasSection(table)) {
      line.values.resize(table->fields().size());
      if (line.table == 0 && dialect == Dialect::projectExport)
        converter.convert(*table, line.values);
    } else {
      line.table = kNoTable;
    }
    take(line);
  }
  return form;
}

DataTextWriter::DataTextWriter(const Definition& definition, DataFileForm form, char16_t separator,
                               const std::vector<int>& tablesWithRecords)
    : definition_(definition),
      form_(hasRoomFor(form.layout, tablesWithRecords) ? std::move(form) : DataFileForm()),
      separator_(form_.separator != 0 ? form_.separator : separator),
      lines_(Definition::kMostTables) {
  if (separator_ != separator && form_.layout != Layout::headerLine)
    alsoQuoted_ = Text(kKnownSeparators) + separator;
}

void DataTextWriter::writeRecord(int table, const CsvRow& values) {
  Text& lines = lines_.at(table);
  appendCsvRow(lines, values, separator_, alsoQuoted_);
  lines.append(1, separator_).append(kDataLineEnd);
}

Text DataTextWriter::text() const {
  Text text;
  if (form_.layout == Layout::sections) {
    for (int index = 0; index < definition_.getNoOfTables(); ++index) {
      const GqTableInfo* const table = definition_.getTable(index);
      if (hasSection(table))
        text.append(sectionLineOf(*table)).append(kDataLineEnd).append(lines_[index]);
    }
    return text;
  }
  if (form_.layout != Layout::plain) text.append(form_.firstLine).append(kDataLineEnd);
  text += lines_[0];
  if (!lines_[1].empty()) text.append(kTableMark).append(kDataLineEnd).append(lines_[1]);
  return text;
}

}  // namespace app
