/*
 * Writes a data file anew from its former text, so that lines and cells whose values haven't
 * changed keep their spelling. noteRecord and noteRefused note what became of each record line, in
 * the order of the file, and write counts the lines in the same order to find their records again.
 * For each table a TableInFile joins lines, columns and present records. write reads the text for
 * examples first, then ahead if records have moved or decimal marks may change their meaning, and
 * at last to write. New and moved records are put in between on the way.
 */
#include "app/data/former_file.h"

#include <algorithm>
#include <ranges>

#include "app/data/data_table_handler.h"
#include "app/data/interface/csv_interface.h"
#include "app/data/record_values.h"
#include "foundation/collections/longest_ascent.h"
#include "wrapper/project.h"

namespace app {
namespace {

// As the highest index there is, it fails each check against a number of cells, so cellOf and
// exampleOf give an empty text for it without a case of their own.
constexpr std::size_t kNoColumn = TextView::npos;

// Enough lines to see how values are written.
TextView beginningOf(TextView text) {
  constexpr std::size_t kExamined = 10000;
  // The cut is behind a line break, so that no half line is taken for an example. Without a break
  // in that range, npos + 1 wraps to 0 and the result is empty.
  return text.size() <= kExamined ? text : text.substr(0, text.rfind(u'\n', kExamined) + 1);
}

Text valueOf(TextView cell) {
  CsvRow row;
  GqCSVLineParser(cell).readRow(u'\0', row);
  // An empty cell is passed here too, so readRow has to give at least one value even for that.
  return std::move(row.front());
}

bool hasDigit(TextView text) { return std::ranges::any_of(text, isDigit); }

}  // namespace

FormerFile::FormerFile(const FormerFile& other, const RyDataTableHandler& copies)
    : text_(other.text_), tables_(other.tables_) {
  // The copied pointers would still name the records of the other project, and write would then
  // treat the tables as having no lines. The line numbers are kept, so the copied records need the
  // serial numbers of their originals.
  for (Table& table : tables_) table.records = {};
  for (const RyDataTable& table : copies) {
    const auto index = static_cast<std::size_t>(table.getInterfaceTableIndex());
    if (index < tables_.size()) tables_[index].records = table.getDataRecordCollection();
  }
}

FormerFile::Table& FormerFile::tableOf(RyDataRecordCollection& records) {
  const auto index = static_cast<std::size_t>(records.getDataTable().getInterfaceTableIndex());
  if (index >= tables_.size()) tables_.resize(index + 1);
  tables_[index].records = &records;
  return tables_[index];
}

void FormerFile::noteRecord(const RyNode& record) {
  Table& table = tableOf(record.getDataRecordCollection());
  // placeOf counts from this record, so it must be set first. With 500 as the first serial number,
  // record 503 gets 503 - 500 + 1 = 4; 0 is left for lines without a record.
  if (!table.firstRecord) table.firstRecord = record.getSerialNumber();
  table.lines.push_back({.record = table.placeOf(record)});
}

void FormerFile::noteRefused(RyDataRecordCollection& records, const RyNode* holderOfID) {
  Table& table = tableOf(records);
  // A holder with a lower serial number was there before this file, so none of its lines can be
  // named. The refused line then has no record and is copied as it is.
  const bool isOfFile =
      holderOfID && table.firstRecord && holderOfID->getSerialNumber() >= *table.firstRecord;
  table.lines.push_back(isOfFile ? Line{.record = table.placeOf(*holderOfID), .repeatsItsID = true}
                                 : Line());
}

uint32_t FormerFile::Table::placeOf(const RyNode& record) const {
  return static_cast<uint32_t>(record.getSerialNumber() - *firstRecord + 1);
}

// How the values of a table are written. The example of a column is its shortest value, since a
// longer one may have its quotes, or its time of day, for a reason; and rather one with digits,
// since "open" is no date.
class FormerFile::Manner {
 public:
  void look(const std::vector<TextView>& cells) {
    width_ = cells.size();
    if (examples_.size() < cells.size()) examples_.resize(cells.size());
    for (std::size_t column = 0; column < cells.size(); ++column) {
      const TextView cell = cells[column];
      quotesEmpty_ |= cell == u"\"\"";
      if (cell.empty() || cell == u"\"\"") continue;
      TextView& example = examples_[column];
      // After "open", "24.12.2027" wins by its digits, then "5.1.2027" by its length, and a later
      // "closed" changes nothing. At equal length the later cell wins.
      const bool isPlainer =
          hasDigit(cell) == hasDigit(example) ? cell.size() <= example.size() : hasDigit(cell);
      if (example.empty() || isPlainer) example = cell;
    }
  }

  std::size_t width() const { return width_; }  // of the last line
  TextView exampleOf(std::size_t column) const {
    return column < examples_.size() ? examples_[column] : TextView();
  }
  bool quotesEmpty() const { return quotesEmpty_; }

 private:
  std::size_t width_ = 0;
  // These are views, so the text that was looked at must live as long as they are used.
  std::vector<TextView> examples_;
  bool quotesEmpty_ = false;
};

// The lines of one table beside its records.
class FormerFile::TableInFile {
 public:
  // `then` is null when the file could have no such table, and `lines` when it had none. The
  // separator is that of the file which is written.
  TableInFile(const RyInterface& interface, int index, const GqTableInfo* then,
              RyDataRecordCollection& records, const Table* lines, char16_t separator,
              const DecimalMarks& written)
      : index_(index),
        info_(*interface.getTableInfo(index)),
        values_(interface, info_, *records.getGfProject().getClient(), separator, written),
        lines_(lines),
        fieldsThen_(then ? then->fields().size() : 0) {
    for (const GqDefinitionField& field : info_.fields()) {
      const GqDefinitionField* const former = then ? then->getFieldByID(field.id) : nullptr;
      columns_.push_back(former
                             ? std::ranges::find(then->fields(), field.id, &GqDefinitionField::id) -
                                   then->fields().begin()
                             : kNoColumn);
      // Each field must stand in the column of its own number. With A, B, C then and A, C now, C
      // has column 2 at place 1, which fails; with A, B now, the count below fails.
      hasFieldsAsThen_ &= columns_.back() == columns_.size() - 1;
    }
    hasFieldsAsThen_ &= columns_.size() == fieldsThen_;
    findLinesOf(records);
  }

  int index() const { return index_; }
  void look(const DataLine& line) { manner_.look(line.cells); }

  void writeTitles(const DataLine& line, DataTextWriter& writer) const {
    if (hasFieldsAsThen_) return writer.copyLine(line);
    writer.copyRecord(line, arranged(line, [&](std::size_t field) {
                        const TextView title = cellOf(line, field);
                        return columns_[field] == kNoColumn
                                   ? writer.toCell(info_.fields()[field].name, field == 0)
                                   : Text(title);
                      }));
  }

  bool hasMovedRecords() const { return hasMovedRecords_; }
  // When records have moved, or when some amounts show what others mean, each line is handed over
  // here first. Then the marks, if any, look at the numbers that will be written.
  void lookAhead(const DataLine& line, DecimalMarks* marks) {
    // Taken before any return, since the index moves on with each record line and would otherwise
    // fall behind the file. Reading ahead has an index of its own, apart from that of writing.
    const Line owner = lineBehind(linesAhead_);
    LineOfRecord* const place = placeOf(owner);
    if (place && !place->record) return;
    if (place && !place->stays) place->moved.push_back(line);
    if (!marks) return;
    look(line);  // so that the examples are those that it will be written by
    // A line that repeats an ID is written as it stands, so its own numbers count and not those of
    // the record.
    const RyNode* const record = place && !owner.repeatsItsID ? place->record : nullptr;
    marks->look(info_, numbersOf([&](std::size_t field) {
                  if (record && !isAsItStood(*record, line, field))
                    return newValue(*record, field, cellOf(line, field));
                  return columns_[field] == kNoColumn ? Text() : line.values[columns_[field]];
                }));
  }
  // Those without a line in the file. Moved ones have been seen by lookAhead already.
  void lookAtNewRecords(DecimalMarks& marks) {
    for (const RyNode* const record : records_)
      if (!placeOf(*record))
        marks.look(info_, numbersOf([&](auto field) { return newValue(*record, field, {}); }));
  }

  void writeLine(const DataLine& line, DataTextWriter& writer) {
    const Line owner = lineBehind(writtenLine_);
    const LineOfRecord* const place = placeOf(owner);
    // A refused line without a record in this file stays in it unchanged.
    if (!place) return writer.copyLine(line);
    if (!place->record || !place->stays) return;
    if (owner.repeatsItsID) return writer.copyLine(line);

    // Records that stay have the same order here as in the file, so this one still lies ahead in
    // records_. Those before it are new or moved, and are written first. If a record were marked
    // as staying out of this order, the loop would run past the end.
    writer.reach(line);
    while (records_[nextRecord_] != place->record) writeNextRecord(writer);
    ++nextRecord_;
    const RyNode& record = *place->record;
    isUntouched(record, line) ? writer.copyLine(line)
                              : writer.copyRecord(line, cellsOf(record, line, writer));
  }

  void writeOtherRecords(DataTextWriter& writer) {
    while (nextRecord_ < records_.size()) writeNextRecord(writer);
  }

 private:
  struct LineOfRecord {
    const RyNode* record = nullptr;  // null when it has gone
    bool stays = true;               // among the other lines
    // From there, and behind it the refused ones that repeat its ID: the first one counts.
    std::vector<DataLine> moved = {};
  };

  // As few lines as possible move.
  void findLinesOf(RyDataRecordCollection& records) {
    for (const RyNode& record : records) records_.push_back(&record);
    // places_ stays empty then, and each record counts as new.
    if (!lines_ || !lines_->firstRecord) return;
    uint32_t last = 0;
    for (const Line line : lines_->lines) last = std::max<uint32_t>(last, line.record);
    places_.resize(last + 1);
    std::vector<int64_t> order;
    for (const RyNode* const record : records_) {
      if (LineOfRecord* const place = placeOf(*record)) {
        place->record = record;
        order.push_back(place - places_.data());
      }
    }
    // If the records now stand as 1, 4, 2, 3, the longest ascent is 1, 2, 3: these lines stay and
    // the line of 4 moves behind that of 1. longestAscent gives indexes into `order`, not places.
    hasMovedRecords_ = !std::ranges::is_sorted(order);
    if (!hasMovedRecords_) return;
    for (const int64_t place : order) places_[place].stays = false;
    for (const std::size_t index : foundation::longestAscent(order))
      places_[order[index]].stays = true;
  }

  LineOfRecord* placeOf(const RyNode& record) {
    if (places_.empty() || record.getSerialNumber() < *lines_->firstRecord) return nullptr;
    // Must agree with Table::placeOf. A record that was added later has a number beyond the last
    // line, and gets null.
    const uint64_t place = record.getSerialNumber() - *lines_->firstRecord + 1;
    return place < places_.size() ? &places_[place] : nullptr;
  }
  LineOfRecord* placeOf(Line line) { return line.record == 0 ? nullptr : &places_[line.record]; }
  Line lineBehind(std::size_t& index) const {
    return lines_ && index < lines_->lines.size() ? lines_->lines[index++] : Line();
  }

  // One that stands before the next line, or behind the last one.
  void writeNextRecord(DataTextWriter& writer) {
    const RyNode& record = *records_[nextRecord_++];
    const LineOfRecord* const place = placeOf(record);
    if (!place || place->moved.empty()) return writeNewRecord(record, writer);
    for (const DataLine& line : place->moved) {
      // The first line is that of the record itself. Those behind it repeat its ID and are moved
      // without a change.
      const bool isKept = &line != &place->moved.front() || isUntouched(record, line);
      writer.moveRecord(line, isKept ? std::vector<Text>(line.cells.begin(), line.cells.end())
                                     : cellsOf(record, line, writer));
    }
  }

  bool isAsItStood(const RyNode& record, const DataLine& line, std::size_t field) const {
    const std::size_t column = columns_[field];
    // A field that isn't defined can't differ. One that is defined but had no column does, so its
    // value gets written.
    return !info_.fields()[field].defined ||
           (column != kNoColumn && values_.isAsIn(record, field, line.values[column]));
  }
  bool isUntouched(const RyNode& record, const DataLine& line) const {
    const auto fields = std::views::iota(std::size_t{0}, columns_.size());
    // A whole line can be copied only if its columns still mean the same fields; otherwise single
    // cells are kept by cellsOf.
    return hasFieldsAsThen_ && !line.isCutOff && std::ranges::all_of(fields, [&](auto field) {
             return isAsItStood(record, line, field);
           });
  }
  std::vector<Text> cellsOf(const RyNode& record, const DataLine& line,
                            const DataTextWriter& writer) const {
    return arranged(line, [&](std::size_t field) {
      const TextView cell = cellOf(line, field);
      return isAsItStood(record, line, field) ? Text(cell) : newCell(record, field, cell, writer);
    });
  }

  TextView cellOf(const DataLine& line, std::size_t field) const {
    const std::size_t column = columns_[field];
    return column < line.cells.size() ? line.cells[column] : TextView();
  }

  // The other fields are empty.
  template <class ValueOf>
  CsvRow numbersOf(const ValueOf& valueOf) const {
    CsvRow values(columns_.size());
    for (std::size_t field = 0; field < columns_.size(); ++field)
      if (isNumberType(info_.fields()[field].type)) values[field] = valueOf(field);
    return values;
  }

  // The fields, and behind them the columns that have none.
  template <class CellOf>
  std::vector<Text> arranged(const DataLine& line, const CellOf& cellOf) const {
    // With the fields A, B, C then and C, A now, the line "1;2;3;x" gives "3;1;x": B goes, and x,
    // which never had a field, stays. Empty cells at the end are dropped down to the former number
    // of cells, so that a short line doesn't grow without need.
    std::vector<Text> cells;
    for (std::size_t field = 0; field < columns_.size(); ++field) cells.push_back(cellOf(field));
    for (std::size_t column = fieldsThen_; column < line.cells.size(); ++column)
      cells.emplace_back(line.cells[column]);
    while (cells.size() > line.cells.size() && cells.back().empty()) cells.pop_back();
    return cells;
  }

  void writeNewRecord(const RyNode& record, DataTextWriter& writer) const {
    // No line of this table has been looked at, so there is no manner to follow.
    if (manner_.width() == 0) return writer.writeRecord(index_, values_.rowOf(record));
    std::vector<Text> cells;
    for (std::size_t field = 0; field < columns_.size(); ++field)
      cells.push_back(newCell(record, field, {}, writer));
    // The new line gets the width of the line looked at last. At a width of 5, seven cells lose up
    // to two empty ones at the end, and four cells get one more. Cells with values are kept beyond
    // the width.
    const Text nothing = manner_.quotesEmpty() ? u"\"\"" : u"";
    while (cells.size() > manner_.width() && cells.back() == nothing) cells.pop_back();
    cells.resize(std::max(cells.size(), manner_.width()), nothing);
    writer.writeCells(index_, cells);
  }

  Text newValue(const RyNode& record, std::size_t field, TextView formerCell) const {
    Text like = valueOf(formerCell);
    // A former cell that is empty or has a word where a date belongs shows no way of writing, so
    // the example of the column takes its place.
    if (!isValueOf(info_.fields()[field], like)) like = exampleOf(field);
    return values_.textOf(record, field, like);
  }
  Text newCell(const RyNode& record, std::size_t field, TextView former,
               const DataTextWriter& writer) const {
    const Text text = newValue(record, field, former);
    return isQuoted(field, text, writer) ? inQuotes(text) : writer.toCell(text, field == 0);
  }

  // Where others have quotes that they don't need.
  bool isQuoted(std::size_t field, TextView value, const DataTextWriter& writer) const {
    if (value.empty()) return manner_.quotesEmpty();
    const TextView example = manner_.exampleOf(columns_[field]);
    // The example is written again without regard to its quotes. If they come back, its content
    // needed them and says nothing about other cells; if not, the column has quotes by habit.
    return example.starts_with(u'"') && writer.toCell(valueOf(example), false) != example;
  }

  // Empty without one. For a date in a column that has none, that of another column.
  Text exampleOf(std::size_t field) const {
    const GqDefinitionField& wanted = info_.fields()[field];
    Text own = valueOf(manner_.exampleOf(columns_[field]));
    if (isValueOf(wanted, own)) return own;
    if (wanted.type != DataFieldType::dateTime) return {};
    // The other column must have the same date format, or its example would show a spelling that
    // this field isn't read by.
    for (std::size_t other = 0; other < columns_.size(); ++other) {
      const GqDefinitionField& each = info_.fields()[other];
      if (each.type != wanted.type || each.dateFormat != wanted.dateFormat) continue;
      Text example = valueOf(manner_.exampleOf(columns_[other]));
      if (isValueOf(each, example)) return example;
    }
    return {};
  }

  int index_;
  const GqTableInfo& info_;
  RecordValues values_;
  std::vector<const RyNode*> records_;  // in their order
  std::size_t nextRecord_ = 0;

  const Table* lines_;
  std::vector<LineOfRecord> places_;  // by the numbers that lines have for their records
  bool hasMovedRecords_ = false;
  std::size_t linesAhead_ = 0;
  std::size_t writtenLine_ = 0;

  std::vector<std::size_t> columns_;  // of the fields, in the lines
  std::size_t fieldsThen_;            // columns from here on have none
  bool hasFieldsAsThen_ = true;
  Manner manner_;
};

void FormerFile::write(const RyDataTableHandler& handler, DataTextWriter& writer) const {
  const RyInterface& interface = handler.getInterface();
  const Definition& then = text_->definition;
  const DecimalMarks& read = interface.getModule().decimalMarks();
  DecimalMarks written = read;
  std::vector<std::unique_ptr<TableInFile>> tables(Definition::kMostTables);
  for (const RyDataTable& table : handler) {
    const auto index = static_cast<std::size_t>(table.getInterfaceTableIndex());
    RyDataRecordCollection* const records = table.getDataRecordCollection();
    // A negative index becomes a huge one by the cast and is skipped here as well. Lines of a
    // skipped table are copied unchanged.
    if (index >= tables.size() || !records || !interface.getTableInfo(index)) continue;
    // The noted lines count for the very records that were read. If the table holds another
    // collection now, all its records are written as new ones.
    const bool hasLines = index < tables_.size() && tables_[index].records.get() == records;
    tables[index] = std::make_unique<TableInFile>(interface, index, then.getTable(index), *records,
                                                  hasLines ? &tables_[index] : nullptr,
                                                  writer.separator(), written);
  }
  const auto tableOf = [&](const DataLine& line) {
    return line.table == kNoTable ? nullptr : tables[line.table].get();
  };

  using Kind = DataLine::Kind;
  const Text text = fromUtf8(text_->utf8);
  // Needed before the first line is written, since new records may stand in front of it and
  // already need examples.
  text_->readLines(beginningOf(text), [&](const DataLine& line) {
    TableInFile* const table = line.kind == Kind::record ? tableOf(line) : nullptr;
    if (table) table->look(line);
  });
  const auto hasMoved = [](const auto& table) { return table && table->hasMovedRecords(); };
  DecimalMarks ahead(writer.separator());
  // Reading ahead is also needed for moved records, as one may have to be written before its
  // former line is reached. It must happen once at most: it moves linesAhead_ on and gathers the
  // moved lines.
  const bool mayMeanOthers = read.giveMeaning() || read.usual() != ahead.usual();
  if (mayMeanOthers || std::ranges::any_of(tables, hasMoved)) {
    text_->readLines(text, [&](const DataLine& line) {
      TableInFile* const table = line.kind == Kind::record ? tableOf(line) : nullptr;
      if (table) table->lookAhead(line, mayMeanOthers ? &ahead : nullptr);
    });
  }
  if (mayMeanOthers) {
    for (const auto& table : tables)
      if (table) table->lookAtNewRecords(ahead);
    // Not before lines and new records have all been seen, since each number among them can bear
    // on the marks.
    written = std::move(ahead);
  }
  bool hasListedLinks = false;
  text_->readLines(text, [&](const DataLine& line) {
    TableInFile* const table = tableOf(line);
    hasListedLinks |= line.kind == Kind::listedLink;
    // Comes before writeLine, so that records put in front of this line already take its width.
    if (table && (line.kind == Kind::record || line.kind == Kind::listedLink)) table->look(line);
    if (line.kind == Kind::listedLink) return;  // it is written anew
    if (table && line.kind == Kind::titles) return table->writeTitles(line, writer);
    if (table && line.kind == Kind::record) return table->writeLine(line, writer);
    writer.copyLine(line);
  });
  for (const std::unique_ptr<TableInFile>& table : tables) {
    // Where links stand in list fields of the nodes, their table is written only if the file had
    // listed links as well, whose lines were left out above.
    const bool isListed =
        table && table->index() == then.links && isList(interface.getRelationType());
    if (table && (!isListed || hasListedLinks)) table->writeOtherRecords(writer);
  }
}

}  // namespace app
