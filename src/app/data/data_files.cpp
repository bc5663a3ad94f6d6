/*
 * Loads a data file into the tables of a document, writes the tables out, and copies them from one
 * document to another. Loading first makes a record of each usable line, then enters the records
 * by their IDs or deletes them, and then looks for reversed tasks and loose links among those
 * entered. A LoadReport collects complaints by line and shows them at the end. A FormerFile learns
 * what became of the records and stays with the tables, so that a later writing can start from its
 * lines. Tables are matched by their index in the interface.
 */
#include "app/data/data_files.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <span>
#include <unordered_set>
#include <utility>

#include "app/base/files/download.h"
#include "app/base/files/file_access.h"
#include "app/base/messenger.h"
#include "app/base/texts/resource_text.h"
#include "app/data/data_table_handler.h"
#include "app/data/former_file.h"
#include "app/data/interface.h"
#include "app/data/interface/csv_interface.h"
#include "app/data/record_transfer.h"
#include "app/data/record_values.h"
#include "app/data/structure_code.h"
#include "app/settings/parameters.h"
#include "wrapper/project.h"

namespace app {
namespace {

constexpr int kKeyNotUniqueText = 18414;
constexpr int kKeyEmptyText = 18415;
constexpr int kKeyNotDefinedText = 18416;

// What went wrong with the lines of a file.
class LoadReport {
 public:
  void noteRefused(int line, TextView reason) {
    ++refused_;
    note(line, reason);
  }

  void noteUnreadable(int line, TextView reason) {
    ++unreadable_;
    note(line, reason);
  }

  void noteSurplus(int line, TextView value) {
    ++withSurplus_;
    note(line, formatText(u"There is no field for the value \"%1\".", {value}));
  }

  void noteSingleValue(int line, TextView value) {
    ++unreadable_;
    note(line, formatText(u"The line has one value only, \"%1\".", {value}));
  }

  // It has no bar.
  void noteReversed(int line, TextView end, TextView start) {
    ++reversed_;
    note(line, formatText(u"The \"%1\" lies before the \"%2\".", {end, start}));
  }

  void noteLooseLink(int line, TextView reason) {
    ++looseLinks_;
    note(line, reason);
  }

  void noteDamage(FileDamage damage) { damage_ = std::move(damage); }

  void show(TextView fileName) const {
    if (damage_.isCutOff) {
      KlBAMessenger::showError(
          formatText(u"Loading \"%1\": the file is cut off. Its end is missing.", {fileName}));
    } else if (!damage_.missingHeading.empty()) {
      KlBAMessenger::showError(formatText(
          u"Loading \"%1\": the file has no line \"%2\", below which the links stand. It may be "
          u"cut off.",
          {fileName, damage_.missingHeading}));
    }
    if (damage_.strayLine != 0) {
      KlBAMessenger::showError(
          formatText(u"Loading \"%1\": some letters are not in UTF-8, and "
                     u"were read as Windows-1252. The first is in line %2.",
                     {fileName, toText(damage_.strayLine)}));
    }
    // Each of the counters above rises together with a call of note, which leaves at least one
    // reason behind. So no reasons means that all the counts are zero.
    if (reasons_.empty()) return;
    const Text others = countIfAny(u", %1 with values that have no field", withSurplus_) +
                        countIfAny(u", %1 that end before they start", reversed_) +
                        countIfAny(u", %1 link(s) not connected", looseLinks_);
    Text message = formatText(
        u"Loading \"%1\": %2 record(s) refused, %3 loaded with unreadable values%4. "
        u"What the chart doesn't show is kept in the file.",
        {fileName, toText(refused_), toText(unreadable_), others});
    for (const auto& [line, reason] : reasons_)
      message += formatText(u"\nLine %1: %2", {toText(line), reason});
    KlBAMessenger::showError(message);
  }

 private:
  static Text countIfAny(TextView text, int count) {
    return count == 0 ? Text() : formatText(text, {toText(count)});
  }

  // Of one line the last reason counts: that it is refused is noted behind all else. Most name a
  // value, which may be a whole page.
  void note(int line, TextView reason) {
    constexpr std::size_t most = 20, longest = 300;
    const TextView start = firstLine(reason).substr(0, longest);
    // The mark of omission appears when the reason was longer than the limit, and also when it had
    // further lines.
    reasons_.insert_or_assign(line, Text(start) + (start.size() < reason.size() ? u"…" : u""));
    // The map is sorted by line, so the highest line goes and the 20 lowest stay, in whatever
    // order they were noted. The counters still include the lines that are no longer listed.
    if (reasons_.size() > most) reasons_.erase(std::prev(reasons_.end()));
  }

  FileDamage damage_;
  int refused_ = 0;
  int unreadable_ = 0;
  int withSurplus_ = 0;
  int reversed_ = 0;
  int looseLinks_ = 0;
  std::map<int, Text> reasons_;  // of the first lines
};

// What is remembered of a line between reading and entering. The record belongs to its collection,
// and `unreadable` is null when all its values could be read.
struct ReadRecord {
  RyNode* record;
  int line;
  const GqDefinitionField* unreadable;
};

// By the indexes of the interface; null where it has no data table.
std::vector<RyDataRecordCollection*> collectionsOf(const RyDataTableHandler& tables) {
  // As long as the most tables there can be, so that an index of the interface fits without a
  // shift. An entry is set only where the interface has table info, which is why callers use
  // getTableInfo unchecked once they have found a collection.
  std::vector<RyDataRecordCollection*> collections(Definition::kMostTables);
  for (const RyDataTable& table : tables) {
    if (table.getInterface().getTableInfo(table.getInterfaceTableIndex())) {
      collections[table.getInterfaceTableIndex()] = table.getDataRecordCollection();
    }
  }
  return collections;
}

// As a line that was pasted from another file.
bool seemsToHaveOtherSeparators(const CsvRow& values) {
  // A line "7;Paint;3" read with commas puts everything into the first of at least three columns
  // and leaves the others empty. Its two semicolons then give it away. The size is asked first, so
  // begin() + 1 exists.
  return values.size() > 2 && std::ranges::all_of(values.begin() + 1, values.end(), &Text::empty) &&
         std::ranges::count_if(values[0], [](char16_t unit) {
           return unit == u',' || unit == u';' || unit == u'\t';
         }) >= 2;
}

struct ReadRecords {
  std::vector<ReadRecord> records;
  std::unique_ptr<FormerFile> file;
};

ReadRecords readTableRecords(const RyDataTableHandler& tables, GfProject& project,
                             LoadReport& report) {
  // The lines are turned into records as they come, while the decimal marks are still being
  // learned from them. If the marks gain a meaning at the end, the kept text is gone through again
  // and the same records are filled a second time.
  const RyInterface& interface = tables.getInterface();
  const std::vector<RyDataRecordCollection*> collections = collectionsOf(tables);
  struct Columns {
    std::optional<std::size_t> linkType, duration;
  };
  // Looked up once for each table, as fill needs these columns for every line.
  std::vector<Columns> columns(collections.size());
  for (std::size_t index = 0; index < collections.size(); ++index) {
    if (!collections[index]) continue;
    const GqTableInfo& table = *interface.getTableInfo(static_cast<int>(index));
    columns[index] = {columnOf(interface, table, PseudoField::linkType),
                      columnOf(interface, table, PseudoField::duration)};
  }
  std::vector<ReadRecord> read;
  DecimalMarks marks;
  RecordTransfer transfer(*project.getClient());
  const auto fill = [&](RyNode& record, const DataLine& line) {
    const GqTableInfo& table = *interface.getTableInfo(line.table);
    transfer.setDecimalMarks(table.number, marks);
    const GqDefinitionField* unreadable =
        transfer.copyInterfaceRecordToDataContainer(table, line.values, record);
    const auto [type, duration] = columns[line.table];
    // The link type and the sign of a duration are checked here, after the transfer. Of several
    // unreadable fields only one is kept: the duration goes before the link type, and that before
    // the one the transfer found.
    if (type && !interface.relationTypes().find(line.values[*type]))
      unreadable = &table.fields()[*type];
    if (duration &&
        interface.isNegativeDuration(table, table.fields()[*duration], line.values[*duration])) {
      unreadable = &table.fields()[*duration];
    }
    // Also clears the flag where `unreadable` is null. A record whose value made no sense in the
    // first pass may be readable in the second.
    record.setNodeFlag(NodeFlag::unreadable, unreadable);
    return unreadable;
  };
  const auto readLine = [&](const DataLine& line) {
    // Until a record has been read, every line starts the marks anew with its own separator. After
    // that they must be kept, since they hold what was learned from the values.
    if (read.empty()) marks = DecimalMarks(line.separator);
    if (line.kind != DataLine::Kind::record) return;
    if (line.table == kNoTable || !collections[line.table]) {
      return report.noteRefused(line.number, u"The record belongs to no table.");
    }
    // Comes before fill, so that the line's own amounts already count when its values are
    // transferred.
    marks.look(*interface.getTableInfo(line.table), line.values);
    // The record isn't in the ID map yet. Duplicates are therefore noticed only in enterRecord,
    // not here.
    RyNode& record = collections[line.table]->createDataRecord();
    read.push_back({&record, line.number, fill(record, line)});
    if (!line.surplus.empty()) report.noteSurplus(line.number, line.surplus);
    if (seemsToHaveOtherSeparators(line.values))
      report.noteSingleValue(line.number, line.values[0]);
  };
  GqCSVInterface::ReadFile file = interface.getModule().readRecords(readLine);
  report.noteDamage(std::move(file.damage));
  interface.getModule().setDecimalMarks(marks);
  if (!file.text) return {std::move(read), nullptr};

  // Some amounts may have shown only now what others mean.
  if (marks.giveMeaning()) {
    auto next = read.begin();
    file.text->readLines(fromUtf8(file.text->utf8), [&](const DataLine& line) {
      // Records stand in the order of their lines, so one iterator is enough. A line whose number
      // isn't the next one gave no record in the first pass and is passed over. Surplus and single
      // values were reported then, and only fill is repeated.
      if (next == read.end() || next->line != line.number) return;
      next->unreadable = fill(*next->record, line);
      ++next;
    });
  }
  return {std::move(read), std::make_unique<FormerFile>(std::move(file.text))};
}

Text reasonOf(const RyDataRecordCollection::IDCheck& check) {
  // Any error besides the first two gets the third text, so another kind of DataError would need a
  // branch of its own. enterRecord asks only when there is an error.
  const int text = check.error == DataError::keyNotUnique ? kKeyNotUniqueText
                   : check.error == DataError::keyEmpty   ? kKeyEmptyText
                                                          : kKeyNotDefinedText;
  return formatText(text, {check.id});
}

// False when it is refused.
bool enterRecord(const RyInterface& interface, const ReadRecord& read, FormerFile& file,
                 LoadReport& report) {
  RyDataRecordCollection& records = read.record->getDataRecordCollection();
  // Examined before the record itself goes into the ID map. Of two records with the same ID, the
  // one entered first is already there, and the later one is refused.
  const RyDataRecordCollection::IDCheck check = records.examineID(*read.record);
  if (check.error != DataError::none) {
    report.noteRefused(read.line, reasonOf(check));
    // The former file is told which record holds the ID, if there is one. This and the report come
    // before the deletion, after which `read.record` must not be used.
    file.noteRefused(records, records.getDataRecordByIDString(check.id));
    records.deleteDataRecord(*read.record);
    return false;
  }
  records.insertIntoIDMap(*read.record);
  file.noteRecord(*read.record);
  if (read.unreadable) {
    const Text value = read.record->readEntry(read.unreadable->id).value_or(Text());
    report.noteUnreadable(read.line, interface.explainMisfit(*read.unreadable, value));
  }
  return true;
}

using PhaseRecords = std::unordered_set<const RyNode*>;

// A deeper level than that of the task before makes a phase of that. The first task is at the top.
PhaseRecords findPhasesByLevel(const RyParameterData& parameters,
                               std::span<const ReadRecord> tasks) {
  const auto levelOf = [&](const ReadRecord& task) {
    const int entry = parameters.getEncryptedYcDCEntry(PseudoField::level);
    return toInt(task.record->readEntry(entry).value_or(Text()));
  };
  PhaseRecords phases;
  // Levels may count from 0 or from 1, and the first task tells which. Levels 1, 2, 2, 3 become
  // the depths 0, 1, 1, 2, which makes phases of the first and the third task.
  const int topLevel = !tasks.empty() && levelOf(tasks[0]) == 0 ? 0 : 1;
  int depth = 0;
  for (std::size_t index = 1; index < tasks.size(); ++index) {
    // A task can lie only one step deeper than the one before it: level 5 right after the top
    // counts as depth 1. Levels above the top count as the top.
    const int next = std::clamp(levelOf(tasks[index]) - topLevel, 0, depth + 1);
    if (next > depth) phases.insert(tasks[index - 1].record);
    depth = next;
  }
  return phases;
}

// The tasks that have others below them in the outline.
PhaseRecords findPhases(const RyParameterData& parameters, std::span<const ReadRecord> tasks) {
  const StructureType type = parameters.getStructureType();
  if (type == StructureType::level) return findPhasesByLevel(parameters, tasks);
  const Text& delimiters = parameters.getStructureCodeDelimiters();
  const bool hasCodes = type != StructureType::parentChild;
  const auto read = [&](const ReadRecord& task, PseudoField role) {
    return task.record->readEntry(parameters.getEncryptedYcDCEntry(role)).value_or(Text());
  };
  const auto nameOf = [&](const ReadRecord& task) {
    return hasCodes ? trimStructureCode(delimiters, read(task, PseudoField::structureCode))
                    : read(task, PseudoField::wbsChild);
  };
  // The names of all parents are gathered first and compared in a second round, because a parent
  // may stand behind its children in the file. With structure codes they are derived from each
  // task's code, otherwise read from its parent field.
  std::unordered_set<Text> parents;
  for (const ReadRecord& task : tasks) {
    if (!hasCodes) parents.insert(read(task, PseudoField::wbsParent));
    const Text code = hasCodes ? nameOf(task) : Text();
    for (const TextView parent : parentCodesOf(delimiters, code)) parents.emplace(parent);
  }
  // A task at the top may have left an empty name here. It would make a phase of every task that
  // has no name itself.
  parents.erase(Text());
  PhaseRecords phases;
  for (const ReadRecord& task : tasks)
    if (parents.contains(nameOf(task))) phases.insert(task.record);
  return phases;
}

// A task that ends before it starts has no bar. A phase has that of its tasks, whatever its own
// dates are.
void reportReversed(const RyDataTableHandler& tables, std::span<const ReadRecord> entered,
                    LoadReport& report) {
  const RyInterface& interface = tables.getInterface();
  const int index = interface.getMappedTableIndex(TableKind::mainData);
  if (index == kNoTable) return;
  const GqTableInfo& table = *interface.getTableInfo(index);
  const auto startColumn = columnOf(interface, table, PseudoField::start);
  const auto endColumn = columnOf(interface, table, PseudoField::finish);
  if (!startColumn || !endColumn) return;
  const GqDefinitionField& start = table.fields()[*startColumn];
  const GqDefinitionField& end = table.fields()[*endColumn];

  std::vector<ReadRecord> nodes(entered.begin(), entered.end());
  // Only tasks may stay: findPhases compares each with its neighbours, and records of other tables
  // between them would disturb the levels.
  std::erase_if(nodes, [nodesTable = collectionsOf(tables)[index]](const ReadRecord& read) {
    return &read.record->getDataRecordCollection() != nodesTable;
  });
  std::optional<PhaseRecords> phases;
  for (const auto& [record, line, unreadable] : nodes) {
    const uint32_t last = record->readSecondsEntry(end.id).value_or(0);
    // A missing end reads as 0 and is left out; a missing start reads as 0 too and can't lie after
    // the end. Equal start and end are not reversed.
    const bool isReversed = last != 0 && record->readSecondsEntry(start.id).value_or(0) > last;
    // A record with an unreadable value has been reported already. A second note for its line
    // would replace that reason.
    if (unreadable || !isReversed) continue;
    // Worked out at the first reversed task and kept for the rest, so a file without any doesn't
    // pay for it.
    if (!phases) phases = findPhases(*interface.getParameterData(), nodes);
    if (!phases->contains(record)) report.noteReversed(line, end.name, start.name);
  }
}

// Such a record stays, and waits for its nodes.
void reportLooseLinks(const RyDataTableHandler& tables, std::span<const ReadRecord> entered,
                      LoadReport& report) {
  const RyInterface& interface = tables.getInterface();
  if (interface.getRelationType() != RelationType::pairs) return;
  const std::vector<RyDataRecordCollection*> collections = collectionsOf(tables);
  const auto collectionOf = [&](TableKind kind) {
    const int index = interface.getMappedTableIndex(kind);
    return index == kNoTable ? nullptr : collections[index];
  };
  const RyDataRecordCollection* const nodes = collectionOf(TableKind::mainData);
  const RyDataRecordCollection* const links = collectionOf(TableKind::relation);
  if (!nodes || !links) return;
  // All records have been entered by now, so a link may stand before its nodes in the file. A link
  // to a refused record does count as loose, for that record is no longer found.
  for (const ReadRecord& read : entered) {
    if (&read.record->getDataRecordCollection() != links) continue;
    const auto isNode = [&](TextView id) { return nodes->getDataRecordByIDString(id) != nullptr; };
    if (const std::optional<Text> reason = interface.explainLinkEnds(*read.record, isNode))
      report.noteLooseLink(read.line, *reason);
  }
}

// False after a message.
template <class Work>
bool withFileErrorsShown(const Work& work) {
  // Only these two kinds of error end in a message here. Any other exception goes on to the
  // caller.
  try {
    work();
    return true;
  } catch (const FileError& error) {
    KlBAMessenger::showError(error);
  } catch (const DownloadError& error) {
    KlBAMessenger::showError(error);
  }
  return false;
}

}  // namespace

// The records are entered when all are read: a file that breaks off with an error enters none.
bool readDataFile(RyDataTableHandler& tables, GfProject& project) {
  LoadReport report;
  ReadRecords read;
  if (!withFileErrorsShown([&] { read = readTableRecords(tables, project, report); })) return false;
  // Refused records have been deleted, so they must leave the list too: both reports below read
  // from the records that remain.
  std::erase_if(read.records, [&](const ReadRecord& record) {
    return !enterRecord(tables.getInterface(), record, *read.file, report);
  });
  reportReversed(tables, read.records, report);
  reportLooseLinks(tables, read.records, report);
  report.show(tables.getInterface().getModule().getDataFileName());
  tables.setFormerFile(std::move(read.file));
  return true;
}

bool writeDataFile(const RyDataTableHandler& tables, const GfProject& project) {
  const FormerFile* const former = tables.getFormerFile();
  const auto writeAll = [&](DataTextWriter& writer) {
    // The former file knows the lines it came from and does the writing itself. Without one, the
    // tables are written in the order of their indexes, with decimal marks that know nothing but
    // the separator.
    if (former) return former->write(tables, writer);
    const std::vector<RyDataRecordCollection*> collections = collectionsOf(tables);
    const DecimalMarks marks(writer.separator());
    for (int index = 0; index < std::ssize(collections); ++index) {
      if (!collections[index]) continue;
      const GqTableInfo& table = *tables.getInterface().getTableInfo(index);
      const RecordValues values(tables.getInterface(), table, *project.getClient(),
                                writer.separator(), marks);
      for (const RyNode& record : *collections[index])
        writer.writeRecord(index, values.rowOf(record));
    }
  };
  using enum DataTextWriter::Start;
  return withFileErrorsShown([&] {
    // The start has to suit what writeAll does: with the former lines exactly when the former file
    // writes, anew otherwise.
    tables.getInterface().getModule().writeRecords(former ? withFormerLines : anew, writeAll);
  });
}

void copyRecords(const RyDataTableHandler& from, RyDataTableHandler& tables, GfProject& project) {
  const std::vector<RyDataRecordCollection*> sources = collectionsOf(from);
  const std::vector<RyDataRecordCollection*> targets = collectionsOf(tables);
  RecordTransfer transfer(*project.getClient());
  struct Copy {
    const RyNode& source;
    RyNode& record;
  };
  std::vector<Copy> copies;
  for (int index = 0; index < std::ssize(sources); ++index) {
    // A table that only one of the two documents has is left out.
    if (!sources[index] || !targets[index]) continue;
    for (const RyNode& source : *sources[index]) {
      // `copy` refers to the record in its collection and not to the element of `copies`, so it
      // stays valid when the vector grows.
      RyNode& copy = copies.emplace_back(source, targets[index]->createDataRecord()).record;
      transfer.copyRecord(*tables.getInterface().getTableInfo(index), source, copy);
      // The flags are taken over with the values, among them the one for unreadable values, as
      // nothing is examined again here.
      copy.setNodeFlag(source.getNodeFlags(), true);
    }
  }
  // Entered in a second round, when the copies of all tables have been made and filled.
  for (const Copy& copy : copies)
    copy.record.getDataRecordCollection().enterCopy(copy.record, copy.source);
  for (std::size_t index = 0; index < sources.size(); ++index)
    if (sources[index] && targets[index]) targets[index]->continueNumbersOf(*sources[index]);
  tables.getInterface().getModule().takeFormOfFile(from.getInterface().getModule());
  // When the source has no former file, none is set here.
  if (const FormerFile* const former = from.getFormerFile())
    tables.setFormerFile(std::make_unique<FormerFile>(*former, tables));
}

}  // namespace app
