/*
 * Keeps what a drag writes into records of other tables through its nodes. A record is noted with
 * a copy of its old values, and one entry serves all nodes that lead to it; whether it counts as
 * changed is found by comparing it with that copy. Dates are then written with the records that
 * mustn't follow put back afterwards. What still differs is asked about, shown, written and told.
 * A node has to be noted before its dates are written, or else its related records are put back
 * too.
 */
#include "app/interaction/bars/changes/related_edits.h"

#include <algorithm>
#include <unordered_set>

#include "app/data/data_table_handler.h"
#include "app/data/record.h"
#include "app/data/record_collection.h"
#include "app/data/relationships.h"
#include "app/grouping/rows/logic_node.h"
#include "app/interaction/base/undo_list.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/node_changes.h"
#include "app/model/document/project.h"
#include "app/model/document/scheduling.h"
#include "app/model/records/record_writer.h"
#include "app/model/records/records.h"
#include "app/model/selection/record_events.h"

namespace app {
namespace {

// The node's own two tables are left out, since their records are no related ones. The cast gives
// null where a table has no such record for the node.
std::vector<RyNode*> relatedRecordsOf(const RyLogicNode& node) {
  std::vector<RyNode*> records;
  for (int table = 0, last = node.getClient()->getHighestContext(); table <= last; ++table) {
    if (table == node.getContextYcDCIndex() || table == node.getSecondYcDCIndex()) continue;
    auto* const record = dynamic_cast<RyNode*>(node.getDataContainer(table));
    if (record && record->isEntered()) records.push_back(record);
  }
  return records;
}

// Gives records back the values that they have now.
class KeptValues {
 public:
  // The copies are taken here and written back by the destructor, so the end of the scope decides
  // when the values return, also if an exception ends it. The records have to outlive this object.
  explicit KeptValues(const std::vector<RyNode*>& records) : records_(records) {
    for (const RyNode* const record : records) values_.push_back(record->makeLooseCopy());
  }
  ~KeptValues() {
    for (std::size_t i = 0; i < records_.size(); ++i) records_[i]->copyValuesFrom(*values_[i]);
  }
  KeptValues(const KeptValues&) = delete;

 private:
  std::vector<RyNode*> records_;
  std::vector<std::unique_ptr<RyNode>> values_;
};

// All that shows a record shows the values that it has for the time being.
void showForNow(RyBarChart& chart, RyNode& record) {
  RyMultiProject& project = chart.getProject();
  const Restore known = project.scheduling().knowsChanges();
  if (RyLogicNode* const group = record.getLogicNode())
    chart.changes().updateGroupNodeWithData(*group, record);
  const std::vector<RyNode*> found =
      project.getDataTableHandler().relationships().getRecordsLeadingTo(record);
  chart.changes().showRelated(std::vector<Watched<RyNode>>(found.begin(), found.end()));
}

}  // namespace

// One related record with its state in the drag. As long as isMoved holds, the record already has
// the drag's shift in it, and answer keeps the application's reply so that it isn't asked twice.
struct RelatedEdits::Edit {
  enum class Answer { none, accepted, acceptedUntold, refused };

  Watched<RyNode> record;
  std::unique_ptr<RyNode> before;
  Modification what = Modification::none;
  bool isMoved = false;
  Answer answer = Answer::none;

  // A record that is gone counts as unchanged, so whoever gets true here may use the record
  // without a further check.
  bool isChanged() const { return record.get() && !record.get()->areAllEntriesEqual(before.get()); }
  void undo(RyBarChart& chart);
};

// The mark is cleared even if there is nothing to put back. The picture follows last, when the old
// values are in place.
void RelatedEdits::Edit::undo(RyBarChart& chart) {
  isMoved = false;
  if (!isChanged()) return;
  record.get()->copyValuesFrom(*before);
  chart.getProject().records().settleID(*record.get());
  showForNow(chart, *record.get());
}

void RelatedEdits::note(const RyLogicNode& node, Modification what) {
  std::vector<Edit*>& own = byNode_[&node];
  for (RyNode* const record : relatedRecordsOf(node)) {
    // A new slot in the map is null, which tells the first meeting with a record. Two bars of one
    // order thus share one entry and one note in the undo list, but each has it in its own list.
    Edit*& edit = byRecord_[record];
    if (!edit) {
      edits_.push_back(std::make_shared<Edit>(Edit{record, record->makeLooseCopy()}));
      edit = edits_.back().get();
      // The function holds the entry by shared ownership, so it can run even after this object is
      // gone. The bare pointer is the key by which playBack finds it.
      undo_.note([edit = edits_.back(), &chart = chart_] { edit->undo(chart); }, edit);
    }
    edit->what |= what;
    if (std::ranges::find(own, edit) == own.end()) own.push_back(edit);
  }
}

const std::vector<RelatedEdits::Edit*>& RelatedEdits::ownOf(const RyLogicNode& node) {
  // A node that was never noted gets an empty list here.
  return byNode_[&node];
}

void RelatedEdits::writeDates(const RyLogicNode& node, const std::function<void()>& write) {
  // Looked up anew at each call, because the node may lead to other records by now than when it
  // was noted.
  std::vector<RyNode*> others = relatedRecordsOf(node);
  for (const Edit* const own : ownOf(node)) std::erase(others, own->record.get());
  const KeptValues kept(others);
  write();
}

// Example: the first bar moves the order from day 10 to 12. For the second bar the order goes back
// to 10, the move makes it 12 again, and then the kept 12 returns. Without this it would come to
// 14.
void RelatedEdits::moveDates(const RyLogicNode& node, const std::function<void()>& move) {
  std::vector<RyNode*> moved;
  for (const Edit* const own : ownOf(node))
    if (own->isMoved && own->record.get()) moved.push_back(own->record.get());
  {
    const KeptValues kept(moved);
    // The node goes from where its bar has been.
    for (RyNode* const record : moved) record->copyValuesFrom(*byRecord_.at(record)->before);
    writeDates(node, move);
  }
  // Only after the block, when the kept values are back, does the comparison show the final state.
  for (Edit* const own : ownOf(node)) own->isMoved = own->isChanged();
}

// Asking

bool RelatedEdits::areAccepted(const RyLogicNode& node) {
  using enum Edit::Answer;
  for (Edit* const edit : ownOf(node)) {
    // An unchanged record isn't asked about and keeps the answer none, so it can still be asked
    // about later.
    if (edit->answer == none && edit->isChanged()) {
      RyNode& record = *edit->record.get();
      const EventStatus status =
          fireDataRecordModify(chart_.getProject(), edit->before.get(), record, edit->what);
      // The handler may have removed the record, so the watch is read again before the record is
      // touched. An ID that fails the check counts as a refusal.
      const bool hasOwnID =
          edit->record.get() && record.getDataRecordCollection().checkDataRecordID(record, &record);
      edit->answer = status == EventStatus::refused || !hasOwnID ? refused
                     : has(status, EventStatus::handled)         ? acceptedUntold
                                                                 : accepted;
      // Taken back at once. The stored refusal then rules out every other node that leads to this
      // record, without a new question.
      if (edit->answer == refused) undo_.playBack(edit);
    }
    if (edit->answer == refused) return false;
  }
  return true;
}

// An entry stays if at least one of the given nodes leads to it. Letting go of the record makes
// isChanged false for good, so the later steps pass over it.
void RelatedEdits::keepOnlyThoseOf(const std::vector<RyLogicNode*>& nodes) {
  std::unordered_set<const Edit*> kept;
  for (const RyLogicNode* const node : nodes)
    if (const auto own = byNode_.find(node); own != byNode_.end())
      kept.insert(own->second.begin(), own->second.end());
  for (const std::shared_ptr<Edit>& edit : edits_) {
    if (!kept.contains(edit.get())) undo_.playBack(edit.get());
    // What a handler writes there later is no change of the drag.
    if (!edit->isChanged()) edit->record = Watched<RyNode>();
  }
}

// The chart follows

void RelatedEdits::preview() const {
  for (const std::shared_ptr<Edit>& edit : edits_)
    if (edit->isChanged()) showForNow(chart_, *edit->record.get());
}

void RelatedEdits::apply() const {
  // The old values stay in the entries, so report can still compare after this.
  RecordWriter writer(chart_);
  for (const std::shared_ptr<Edit>& edit : edits_)
    if (edit->isChanged()) writer.updateObjectAtLast(*edit->record.get(), nullptr);
}

void RelatedEdits::report() const {
  for (const std::shared_ptr<Edit>& edit : edits_)
    if (edit->isChanged() && edit->answer != Edit::Answer::acceptedUntold)
      tellRecordModified(chart_.getProject(), *edit->record.get(), edit->what);
}

}  // namespace app
