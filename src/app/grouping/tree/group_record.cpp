/*
 * Maintains a record for a group node that takes its values from one member. Changes in the group
 * are merely noted, by noteEntry and forgetEntry; catchUp later does the copying, after a search
 * for the member of lowest rank on any level below if none is followed. Fields in own_ belong to
 * the group itself and are left out of that copy.
 */
#include "app/grouping/tree/group_record.h"

#include <utility>

#include "app/data/data_table.h"
#include "app/data/record.h"
#include "app/data/sort_handler.h"
#include "app/grouping/group.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/rows/logic_node.h"
#include "app/grouping/tree/entry_order.h"
#include "app/grouping/tree/group_tree.h"
#include "app/model/document/project.h"
#include "app/model/records/chart_objects.h"
#include "app/model/records/records.h"

namespace app {
namespace {

template <class Visit>
void forEachField(const RyNode& record, Visit visit) {
  const RyDataTable& table = record.getDataTable();
  for (int position = 0; position < table.getDataTableFieldCount(); ++position)
    visit(*table.getDataTableField(position));
}

// Null when there is no member. Those that stand in the order of their records cost O(log n).
RyNode* findFirstRecord(const RyBarGroup& group) {
  const bool isSorted = group.areRowNumbersActive() || !memberOrderOf(group.tree()).infos().empty();
  RyNode* first = nullptr;
  for (const GroupEntry* entry = group.entries().first(); entry; entry = entry->next()) {
    RyNode* const record =
        entry->subgroup ? findFirstRecord(*entry->subgroup) : entry->node->getRecord();
    if (record && (!first || record->getRank() < first->getRank())) first = record;
    // In record order the first member has the lowest rank, so the others can be skipped: with 500
    // members, this looks at index 0, jumps to 499 and goes on with the subgroups.
    if (!entry->subgroup && !isSorted) entry = group.entries().at(group.getNoOfMembers() - 1);
  }
  return first;
}

}  // namespace

GroupRecord::GroupRecord(const RyGroupHandler& groups, int level, const GfDCUser& member) {
  RyMultiProject& project = groups.tree().project();
  record_ = std::make_unique<RyNode>(
      *project.records().getRecordCollectionByContext(TableKind::mainData));
  const int table = record_->getYcDCIndex();
  if (auto* const values = dynamic_cast<RyNode*>(member.getDataContainer(table))) {
    record_->copyValuesFrom(*values);
    followed_ = values;
  }
  // Comes after the copy, which would bring the member's values back. A deeper level with the same
  // field as this one leaves it filled, as that value holds for the whole group.
  for (int deeper = level + 1; deeper < groups.getNoOfActiveLevels(); ++deeper) {
    const int field = groups.getGroupBy(deeper);
    if (field == groups.getGroupBy(level) || tableOfEntry(field) != table) continue;
    record_->writeEntry(fieldOfEntry(field), TextView());
    own_.insert(fieldOfEntry(field));
  }
  provideGfDCUser(project, *record_, DRObjectType::groupNode);
}

GroupRecord::~GroupRecord() = default;

RyLogicNode& GroupRecord::node() const { return *record_->getLogicNode(); }

bool GroupRecord::noteEntry(const GroupEntry& entry) {
  if (entry.subgroup) return forgetEntry(entry);
  RyNode* const record = entry.node->getRecord();
  // With none followed, the new record is not taken at once, since others may rank lower; catchUp
  // searches. The followed record itself passes this check, so its changes are copied too.
  if (const RyNode* const followed = followed_.get()) {
    if (followed->getRank() < record->getRank()) return false;
    followed_ = record;
  }
  return isOutdated_ = true;
}

bool GroupRecord::forgetEntry(const GroupEntry& entry) {
  // A subgroup with entries may contain the followed record, so it counts as if it did, without a
  // search.
  const bool isOther = entry.subgroup ? entry.subgroup->entries().empty()
                                      : followed_.get() != entry.node->getRecord();
  if (isOther) return false;
  followed_ = {};
  return isOutdated_ = true;
}

void GroupRecord::catchUp(const RyBarGroup& group) {
  if (!std::exchange(isOutdated_, false)) return;
  if (!followed_.get()) followed_ = findFirstRecord(group);
  const RyNode* const values = followed_.get();
  // A group with no member left keeps the values it had.
  if (!values) return;
  node().uncoverOwnDates();
  forEachField(*record_, [&](const RyDataTableField& field) {
    if (!own_.contains(field.getId()) && !record_->isEntryEqual(values, field.getId()))
      copyEntry(*values, *record_, field.getId(), field.getType());
  });
}

void GroupRecord::noteOwnValues(const GfDCUser& before) {
  const GfDataContainer* const former = before.getDataContainer(record_->getYcDCIndex());
  forEachField(*record_, [&](const RyDataTableField& field) {
    // What differs from the former values is the group's own from now on, and catchUp passes it
    // over.
    if (!record_->isEntryEqual(former, field.getId())) own_.insert(field.getId());
  });
}

}  // namespace app
