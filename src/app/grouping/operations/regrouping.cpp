#include "app/grouping/operations/regrouping.h"

#include <algorithm>
#include <ranges>

#include "app/data/data_table_handler.h"
#include "app/data/interface.h"
#include "app/data/relationships.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/operations/group_finding.h"
#include "app/grouping/operations/outline.h"
#include "app/grouping/operations/related_tables.h"
#include "app/grouping/rows/logic_node.h"
#include "app/grouping/tree/entry_order.h"
#include "app/grouping/tree/group_tree.h"
#include "app/grouping/tree/walk.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/dates/node_dates.h"
#include "app/model/chart/dates/node_layers.h"
#include "app/model/chart/nodes/node_changes.h"
#include "app/model/chart/nodes/node_placement.h"
#include "app/model/document/project.h"
#include "app/model/document/task_dates.h"
#include "app/model/records/carrier.h"
#include "app/model/records/records.h"

namespace app {
namespace {

// Runs the step for the present kind of grouping as one change.
template <class InOutline, class ByLevels>
Regrouping regroup(RyGroupHandler& groups, InOutline inOutline, ByLevels byLevels) {
  Regrouping result = Regrouping::refused;
  if (groups.getCurrentState() == RyBarGroupingState::none) return result;
  groups.change([&] {
    groups.tree().provideRoot();
    result = groups.tree().isHierarchy() ? inOutline() : byLevels();
  });
  return result;
}

RyBarGroup* provideGroupForNode(RyGroupHandler& groups, const RyLogicNode& node) {
  return findGroupForNode(groups, node, groups.getNoOfActiveLevels() - 1, MissingGroups::create);
}

// Without an index it takes its place by the order of the level, or by that of the records.
void putInto(GroupTree& tree, RyLogicNode& node, RyBarGroup& group, std::optional<int> index) {
  const int place = index ? *index : indexForNewMember(tree, group, node);
  if (GroupEntry* const entry = tree.entryOf(&node)) {
    tree.move(*entry, group, place);
    return tree.touch(*entry);
  }
  tree.handler().getChart().placement().takeNodeOut(node);
  tree.insertMember(group, place, node);
}

Regrouping followGroupRecord(RyGroupHandler& groups, RyBarGroup& group) {
  GroupTree& tree = groups.tree();
  GroupEntry& entry = *group.entry();
  tree.touch(entry);
  tree.marks().set(entry, Mark::stray);
  if (group.ownsGroupNode()) return Regrouping::stayed;

  // The members show the fields of the record too.
  walkBelow(group, [&](GroupEntry& below) { tree.touch(below); });
  tree.setCode(group, groups.getGroupStringForDCUser(entry.node, group.getLevel()));
  RyBarGroup* const parent = findParentOfRecordGroup(groups, *entry.node, group.getLevel());
  if (!parent) {
    tree.erase(entry);
    return Regrouping::noGroup;
  }
  if (parent == group.getParent()) return Regrouping::stayed;
  tree.move(entry, *parent, parent->entries().size());
  Relationships& relationships = tree.project().getDataTableHandler().relationships();
  walkBelow(group, [&](GroupEntry& below) { relationships.reconnect(*below.node); });
  return Regrouping::placed;
}

Regrouping followGroupValues(RyGroupHandler& groups, RyLogicNode& node) {
  GroupTree& tree = groups.tree();
  GroupEntry* const entry = tree.entryOf(&node);
  if (entry && entry->subgroup) return followGroupRecord(groups, *entry->subgroup);
  RyBarGroup* const group = provideGroupForNode(groups, node);
  if (!group) {
    if (entry) tree.erase(*entry);
    return Regrouping::noGroup;
  }
  if (entry && entry->holder == group) {
    tree.touch(*entry);
    return Regrouping::stayed;
  }
  putInto(tree, node, *group, {});
  return Regrouping::placed;
}

Regrouping dropGroup(GroupTree& tree, GroupEntry& entry, GroupEntry* target, bool after) {
  RyBarGroup& parent = *entry.holder;
  int index = parent.entries().size();
  if (target && (target == parent.entry() || (target->holder == &parent && !target->subgroup))) {
    index = parent.getNoOfMembers();
  } else if (target) {
    // Anywhere inside of a sibling is behind its title.
    for (; target && target->holder != &parent; after = true) target = target->holder->entry();
    if (!target) return Regrouping::refused;
    if (target == &entry) return Regrouping::stayed;
    index = target->index() + after;
  }
  tree.move(entry, parent, index);
  tree.savedStates().noteChange(parent);
  return Regrouping::placed;
}

Regrouping dropMember(RyGroupHandler& groups, RyLogicNode& node, GroupEntry* target, RowDrop drop) {
  if (!target) return followGroupValues(groups, node);
  if (target->node == &node) return Regrouping::stayed;
  GroupTree& tree = groups.tree();
  RyBarGroup* const former = groups.getMappedGroupForNode(&node);
  RyBarGroup* group = target->subgroup ? target->subgroup.get() : target->holder;
  const RyBarGroup* const aimedAt = group;
  int index = drop.after ? group->getNoOfMembers() : 0;
  if (!target->subgroup) index = target->index() + drop.after;

  if (group != former) {
    if (!mayTakeNodeIntoGroup(groups, *group)) return Regrouping::refused;
    copyGroupValues(groups, node, *group);
    // Its deeper fields are empty now, and a level may have a group for that.
    if (RyBarGroup* const byValues = provideGroupForNode(groups, node)) group = byValues;
  }
  putInto(tree, node, *group, group == aimedAt ? std::optional(index) : std::nullopt);
  if (groups.getPersistence() && group->areNodesBelow()) tree.setRowNumbersActive(*group);
  tree.savedStates().noteChange(*group);
  if (former) tree.savedStates().noteChange(*former);
  return Regrouping::placed;
}

// The fields of the nodes' table that decide a level, each with the field of the group's record
// that it follows.
std::vector<RelationshipFieldPair> decidingFieldsOf(const RyGroupHandler& groups, int level) {
  if (isGroupedByRecords(groups, level)) {
    return getRelationshipFieldPairs(groups, tableOfLevel(groups, level), nodeTableOf(groups));
  }
  return {{groups.getGroupBy(level), groups.getGroupBy(level)}};
}

}  // namespace

Regrouping updateGroupingOfNode(RyGroupHandler& groups, RyLogicNode& node,
                                const GfDCUser* oldRecord) {
  return regroup(
      groups, [&] { return followStructureData(groups, node, oldRecord); },
      [&] { return followGroupValues(groups, node); });
}

bool isGroupingChangedByRecord(const RyGroupHandler& groups, const GfDCUser& node,
                               const GfDCUser& record) {
  for (int level = groups.getNoOfActiveLevels() - 1; level >= 0; --level) {
    for (const RelationshipFieldPair& fields : decidingFieldsOf(groups, level)) {
      if (node.readEntry(fields.otherField) != record.readEntry(fields.otherField)) return true;
    }
    if (isGroupedByRecords(groups, level) && !groups.getNodesOnSubLevelsBehaviour()) break;
  }
  return false;
}

Regrouping dropNode(RyGroupHandler& groups, RyLogicNode& node, RowDrop drop) {
  const auto byLevels = [&] {
    GroupTree& tree = groups.tree();
    GroupEntry* const entry = tree.entryOf(&node);
    GroupEntry* const target = tree.entryAtRow(std::max(drop.diagramRow, 0));
    if (entry && entry->subgroup) return dropGroup(tree, *entry, target, drop.after);
    return dropMember(groups, node, target, drop);
  };
  return regroup(
      groups, [&] { return dropInOutline(groups, node, drop); }, byLevels);
}

void copyGroupValues(RyGroupHandler& groups, GfDCUser& record, const RyBarGroup& group) {
  if (group.isRoot()) return;
  RyBarChart& chart = groups.getChart();
  RyMultiProject& project = chart.getProject();
  const RyDCCarrier former(project, record);
  bool movesDates = false;
  std::vector<int> written;
  const auto write = [&](int level, const RyLogicNode* source) {
    for (const auto [from, to] : decidingFieldsOf(groups, level)) {
      if (source && from == to) {
        copyFieldValue(project, *source, record, to);
      } else {
        record.writeEntry(to, source ? source->readEntry(from).value_or(Text()) : Text());
      }
      movesDates |= chart.layers().isLayerDateField(to);
      if (tableOfEntry(to) == nodeTableOf(groups)) written.push_back(fieldOfEntry(to));
    }
  };
  // Where levels share a field or a table, the deepest group that the node is in has the last word.
  const int levels = groups.getNoOfActiveLevels();
  for (int level = group.getLevel() + 1; level < levels; ++level) write(level, nullptr);
  std::vector<const RyBarGroup*> path;
  for (const RyBarGroup* step = &group; !step->isRoot(); step = step->getParent()) {
    if (step->getLevel() < levels) path.push_back(step);
  }
  for (const RyBarGroup* step : path | std::views::reverse)
    write(step->getLevel(), step->getNode());

  letShownDatesAgree(project, former, record, WrittenFields::only(std::move(written)));
  auto* const node = dynamic_cast<RyLogicNode*>(&record);
  if (!node) return;
  const bool hasNewCalendar = chart.placement().renewCalendar(*node);
  if (hasNewCalendar || movesDates) chart.dates().redateForCalendar(*node);
  project.records().markRecordModified(*node, NodeFlag::modified);
}

bool ungroupNode(RyGroupHandler& groups, RyLogicNode& node) {
  GroupTree& tree = groups.tree();
  GroupEntry* const entry = tree.entryOf(&node);
  if (!entry || (entry->subgroup && !tree.isHierarchy())) return false;
  groups.change([&] { tree.isHierarchy() ? removeFromOutline(groups, node) : tree.erase(*entry); });
  return true;
}

void removeGroup(RyGroupHandler& groups, RyBarGroup& group, bool deleteRecord) {
  if (group.isRoot()) return;
  groups.change([&] {
    if (groups.tree().isHierarchy()) return flattenOutlineGroup(groups, group);
    std::vector<RyNode*> records;
    walkFrom(*group.entry(), [&](GroupEntry& entry) {
      if (!deleteRecord || !entry.subgroup || entry.subgroup->ownsGroupNode()) return;
      records.push_back(entry.node->getRecord());
    });
    groups.tree().erase(*group.entry());
    for (RyNode* record : records | std::views::reverse) {
      record->getDataRecordCollection().deleteDataRecord(*record);
    }
  });
}

void removeGroupsFromLevel(RyGroupHandler& groups, int level, bool deleteRecords) {
  groups.change([&] {
    const std::vector<RyBarGroup*> all = groups.getGroups();
    for (RyBarGroup* group : all | std::views::reverse) {
      if (group->getLevel() >= level) removeGroup(groups, *group, deleteRecords);
    }
  });
}

bool setGroupString(RyGroupHandler& groups, RyBarGroup& group, const Text& code) {
  GroupTree& tree = groups.tree();
  if (group.isRoot() || code.empty() || tree.isHierarchy()) return false;
  // The level may name another field by now than the one that has made the group.
  if (groups.hasPendingChange(PendingLevelChange::groupField)) return false;
  const int field = groups.getGroupBy(group.getLevel());
  RyLogicNode& node = *group.getNode();
  auto* const record = dynamic_cast<RyNode*>(node.getDataContainer(tableOfEntry(field)));
  if (!record || record->getDataTable().isPrimaryKeyField(fieldOfEntry(field))) return false;

  // The field may spell the value in its own way.
  const std::unique_ptr<RyNode> trial = record->makeLooseCopy();
  const auto writeCodeInto = [&](RyNode& target) {
    return tree.project().getInterface().copyOCXDataToDataContainer(
        record->getDataTable().getInterfaceTableIndex(), target, fieldOfEntry(field), code);
  };
  if (!writeCodeInto(*trial)) return false;
  Text spelled = trial->getText(field);
  if (spelled.empty() || group.getParent()->findSubgroup(spelled)) return false;

  groups.change([&] {
    writeCodeInto(*record);
    tree.setCode(group, std::move(spelled));
    std::vector<Watched<RyNode>> members;
    walkFrom(*group.entry(), [&](GroupEntry& entry) {
      const RyDCCarrier former(tree.project(), *entry.node);
      copyFieldValue(tree.project(), node, *entry.node, field);
      if (!entry.subgroup)
        letShownDatesAgree(tree.project(), former, *entry.node,
                           WrittenFields::only({fieldOfEntry(field)}));
      tree.project().records().markRecordModified(*entry.node, NodeFlag::modified);
      tree.touch(entry);
      if (!entry.subgroup) members.emplace_back(entry.node->getRecord());
    });
    groups.getChart().changes().relatedChanged(members);
    tree.marks().set(group.entry(), Mark::stray);
    tree.savedStates().noteChange(group);
  });
  tree.project().setModified(true);
  return true;
}

}  // namespace app
