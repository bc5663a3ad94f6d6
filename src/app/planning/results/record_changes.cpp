/*
 * Writes changes to the records of a run, and asks the application first wherever its events are
 * switched on. `change`, `create` and `remove` each raise one event and give way when it is
 * refused; what went through is collected in lists that `tell` reports at the end, so `tell` has
 * to come after them. A handler may delete the very record it is asked about, so the pointer is
 * fetched again after each event. With events off, nothing is copied or collected.
 */
#include "app/planning/results/record_changes.h"

#include "app/chart_view.h"
#include "app/data/data_table_handler.h"
#include "app/data/relationships.h"
#include "app/model/document/project.h"
#include "app/model/records/logic_module.h"
#include "app/model/records/record_writer.h"
#include "app/model/records/records.h"

namespace app::RyResourceScheduler {
namespace {

// Its ID, and the records that it names, may be others now.
void refile(RyNode& record) {
  RyDataRecordCollection& records = record.getDataRecordCollection();
  records.changeIDString(record, records.examineID(record, &record).id);
  if (Relationships* const all = record.getDataTable().getRelationships()) all->noteRecord(record);
}

// A handler may delete those that are still to come.
void tellOfEach(std::vector<Watched<RyNode>>& records, const auto& tell) {
  // Records that have gone are dropped from the end before each call, so `isLast` is true for the
  // last one that still exists. If the third of three is gone, the second is told of as the last.
  // The size is read anew in each round because this shrinks the list.
  for (std::size_t next = 0; next < records.size(); ++next) {
    while (records.size() > next + 1 && !records.back().get()) records.pop_back();
    if (RyNode* const record = records[next].get()) tell(*record, next + 1 == records.size());
  }
}

}  // namespace

RecordChanges::RecordChanges(const Context& context) : context_(context) {}
RecordChanges::~RecordChanges() = default;

// Null means that nobody is asked, and the callers then skip the copies and the lists as well.
ChartView* RecordChanges::viewToAsk() const {
  return context_.isOn(Setting::dataRecordEventsDisabled) ? nullptr : context_.project.getView();
}

void RecordChanges::change(const Watched<RyNode>& record, Kind kind, const Write& write) {
  if (!record.get()) return;
  ChartView* const view = viewToAsk();
  // The copy serves twice: to see whether the write changed anything, and to bring the old values
  // back after a refusal.
  const std::unique_ptr<RyNode> before = view ? record.get()->makeLooseCopy() : nullptr;
  {
    // The inner block ends the silence before the application is asked, so that it covers the
    // write alone.
    const QuietErrors quiet(*context_.project.getClient());
    write(*record.get());
  }
  if (view) {
    // A write that leaves all entries equal raises no event and needs no new filing.
    if (before->areAllEntriesEqual(record.get())) return;
    EventStatus status = EventStatus::byDefault;
    view->eventDataRecordModify(before.get(), *record.get(), Modification::byResourceScheduling,
                                status);
    if (!record.get()) return;
    // The record has not been refiled at this point, so its old ID still fits the values that come
    // back.
    if (status == EventStatus::refused) return record.get()->copyValuesFrom(*before);
    modified_[static_cast<int>(kind)].push_back(record);
  }
  refile(*record.get());
}

// Where operation and resource are the key, they have given it one already.
void RecordChanges::giveID(RyNode& record) const {
  const RyDataTable& table = record.getDataTable();
  if (!table.isPrimaryKeyField(context_.settings[Field::assignmentOperation])) {
    context_.project.records().generateIDForRecord(record);
  }
}

Watched<RyNode> RecordChanges::create(const RyNode& pattern, const Write& write) {
  RyDataRecordCollection& records = pattern.getDataRecordCollection();
  const Watched<RyNode> record = &records.createDataRecord();
  record.get()->copyValuesFrom(pattern);
  // This has to follow the copying, which would overwrite a new ID with that of the pattern.
  giveID(*record.get());
  write(*record.get());

  // A record whose ID is faulty or cannot be entered in the map counts as refused without an
  // event, and is deleted on the same path.
  const bool hasID = records.examineID(*record.get()).error == DataError::none &&
                     records.insertIntoIDMap(*record.get());
  EventStatus status = hasID ? EventStatus::byDefault : EventStatus::refused;
  if (ChartView* const view = hasID ? viewToAsk() : nullptr) {
    view->eventDataRecordCreate(*record.get(), status);
  }
  if (!record.get()) return {};
  if (status == EventStatus::refused) {
    records.deleteDataRecord(*record.get());
    return {};
  }
  refile(*record.get());
  if (&records.getDataTable() == context_.project.getRyDataTableByContext(TableKind::mainData)) {
    context_.project.getLogicModule().insertRecordObject(*record.get(), TableKind::mainData,
                                                         context_.chart, {.inChart = false});
  }
  if (viewToAsk()) created_.push_back(record);
  return record;
}

void RecordChanges::remove(const Watched<RyNode>& record) {
  ChartView* const view = viewToAsk();
  EventStatus status = EventStatus::byDefault;
  if (view && record.get()) view->eventDataRecordDelete(*record.get(), status);
  if (!record.get() || status == EventStatus::refused) return;
  // The copy is taken before the deletion, because `tell` needs the values when the record is
  // gone. It is kept only if the deletion succeeds.
  std::unique_ptr<RyNode> copy = view ? record.get()->makeLooseCopy() : nullptr;
  if (RecordWriter(context_.chart).deleteObjectAtLast(*record.get()) && copy) {
    deleted_.push_back(std::move(copy));
  }
}

void RecordChanges::tell() {
  constexpr Modification kHow = Modification::byResourceScheduling;
  ChartView* const view = viewToAsk();
  if (!view) return;
  // A node is told of once, as the operation that it is too.
  if (!context_.usesTables()) modified_[static_cast<int>(Kind::task)].clear();
  // The lists go in the order of `Kind`, and `isLast` holds for each list by itself, not for the
  // whole run.
  for (std::vector<Watched<RyNode>>& records : modified_) {
    tellOfEach(records, [&](RyNode& record, bool isLast) {
      view->eventDataRecordModifyComplete(record, isLast, kHow);
    });
  }
  tellOfEach(created_, [&](RyNode& record, bool isLast) {
    view->eventDataRecordCreateComplete(record, isLast, kHow);
  });
  for (const std::unique_ptr<RyNode>& copy : deleted_) {
    view->eventDataRecordDeleteComplete(*copy, copy == deleted_.back());
  }
}

}  // namespace app::RyResourceScheduler
