/*
 * Tells which fields of a record the grouping holds fast, and brings a task's dates into line
 * after it has taken over values of its group. Fields are compared as entries, which join a field
 * with its table, because levels name what they group by in that form. Whether a field may change
 * depends on the kind of record: one of a level, one that a group has made for itself, or one of a
 * plain table. Dates of summary bars are a separate question, with an answer of their own.
 */
#include "app/grouping/operations/grouped_fields.h"

#include <algorithm>

#include "app/data/data_table_handler.h"
#include "app/data/interface.h"
#include "app/data/relationships.h"
#include "app/grouping/display/summary_bar.h"
#include "app/grouping/group.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/operations/related_tables.h"
#include "app/grouping/rows/logic_node.h"
#include "app/grouping/tree/group_tree.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/document/project.h"
#include "app/model/document/task_dates.h"
#include "app/settings/parameters.h"

namespace app {
namespace {

// A record of a table between two levels, or between a level and the nodes, stays with its level.
bool tiesRecordToLevel(RyBarChart& chart, const RyNode& record, int field) {
  const RyGroupHandler& groups = chart.getGroupHandler();
  if (!groups.getNewDataStructureBehaviourForGrouping()) return false;
  const int table = record.getYcDCIndex();
  const std::vector<RyBarGroupLevelInfo*> levels = groups.getActiveLevels();
  const auto tableOf = [](const RyBarGroupLevelInfo* level) {
    return tableOfEntry(level->getGroupBy());
  };

  // The first level whose table is related to the record's table through this very field.
  const auto tied = std::ranges::find_if(levels, [&](const RyBarGroupLevelInfo* level) {
    return std::ranges::count(getRelationshipFieldPairs(groups, tableOf(level), table),
                              encryptYcDCEntry(field, table),
                              &RelationshipFieldPair::otherField) > 0;
  });
  if (tied == levels.end()) return false;

  const Relationships& relationships = chart.getProject().getDataTableHandler().relationships();
  const auto isReferredBy = [&](int other) {
    return other != table && relationships.searchRelationshipsForYcDCIndex(
                                 other, table, Relationships::Reach::throughOthers);
  };
  // The field counts only if something further down hangs on the record: the nodes' table, or the
  // table of a level below the tied one. Say level 0 groups by table 1, and the nodes refer to
  // table 2, which refers to table 1: changing that reference in table 2 would move its nodes to
  // another group.
  return isReferredBy(chart.getParameterData().getDataTableYcDCIndex(TableKind::mainData)) ||
         std::any_of(tied + 1, levels.end(),
                     [&](auto* level) { return isReferredBy(tableOf(level)); });
}

}  // namespace

bool isGroupedBy(const RyBarGroup& group, int entry) {
  // The levels above count too: with level 0 by one field and level 1 by another, a group of level
  // 1 answers true for both.
  for (int level = group.getLevel(); level >= 0; --level) {
    if (group.tree().handler().getGroupBy(level) == entry) return true;
  }
  return false;
}

bool mayDataFieldBeModified(RyBarChart& chart, const RyNode& record, int field) {
  switch (record.getDRObjectType()) {
    case DRObjectType::levelNode:
      return isGroupDataModificationAllowed(chart.getGroupHandler(), record, field, true);
    case DRObjectType::groupNode: {
      const RyBarGroup* const group =
          chart.getGroupHandler().getMappedGroupForNode(record.getLogicNode());
      // A record whose node has no mapped group is free. Otherwise the fields that make the group,
      // or one above it, are fixed.
      return !group || !isGroupedBy(*group, encryptYcDCEntry(field, record.getYcDCIndex()));
    }
    case DRObjectType::record:
      return !tiesRecordToLevel(chart, record, field);
    default:
      return true;
  }
}

bool isDateOfSummaryBar(RyBarChart& chart, const RyNode& record, int field) {
  const RyLogicNode* const node = record.getLogicNode();
  const RyBarGroup* const group = node ? node->getHeadedGroup() : nullptr;
  // Only a node that heads a group with a summary node can have such dates.
  if (!group || !group->getSummaryNode()) return false;
  // A record of another table keeps its own dates.
  if (record.getDRObjectType() == DRObjectType::levelNode) return false;
  const int entry = encryptYcDCEntry(field, record.getYcDCIndex());
  // One summary layer that tells its dates in this field is enough.
  return std::ranges::any_of(findSummaryLayers(chart),
                             [=](const SummaryLayer& layer) { return layer.tellsIn(entry); });
}

void letDatesFollowGroup(RyMultiProject& project, const GfDCUser& former, GfDCUser& task,
                         std::vector<int> written) {
  const auto entryOf = [&](PseudoField role) {
    return project.getInterface().getEncryptedYcDCEntry(role);
  };
  // An entry that isn't defined and a date that isn't set both read as 0.
  const auto dateIn = [&](PseudoField role) {
    return entryOf(role) < 0 ? 0 : task.readSecondsEntry(entryOf(role)).value_or(0);
  };
  const bool hasNewStart =
      std::ranges::count(written, fieldOfEntry(entryOf(PseudoField::start))) > 0;
  const uint32_t end = dateIn(PseudoField::finish);
  // The duration then counts as written too, so the start has to give way. With a start of 500 and
  // a new end of 300 it joins the list, and so it does when both are 500. With an end of 0, or a
  // start of 0 and an end of 300, it doesn't.
  if (!hasNewStart && end != 0 && end <= dateIn(PseudoField::start))
    written.push_back(fieldOfEntry(entryOf(PseudoField::duration)));
  letShownDatesAgree(project, former, task, WrittenFields::only(std::move(written)));
}

}  // namespace app
