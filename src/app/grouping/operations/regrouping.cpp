/*
 * Moves single nodes and whole groups to where their values lead, or where a drop puts them, and
 * takes them out again. Every public change of the tree runs inside of groups.change. Members look
 * for the group that their values name, while groups that stand for records look for a parent by
 * the fields of that record. A drop works the other way round: it first writes the group's values
 * into the node and then checks that they really lead there. Outlines are handed on to their own
 * operations.
 */
#include "app/grouping/operations/regrouping.h"

#include <algorithm>
#include <ranges>
#include <set>

#include "app/data/data_table_handler.h"
#include "app/data/relationships.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/operations/group_finding.h"
#include "app/grouping/operations/grouped_fields.h"
#include "app/grouping/operations/outline.h"
#include "app/grouping/operations/outline_records.h"
#include "app/grouping/operations/related_tables.h"
#include "app/grouping/rows/logic_node.h"
#include "app/grouping/tree/entry_order.h"
#include "app/grouping/tree/group_tree.h"
#include "app/grouping/tree/walk.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/dates/node_dates.h"
#include "app/model/chart/dates/node_layers.h"
#include "app/model/chart/nodes/node_collections.h"
#include "app/model/chart/nodes/node_placement.h"
#include "app/model/document/project.h"
#include "app/model/records/carrier.h"
#include "app/model/records/records.h"

namespace app {
namespace {

// Goes down to the deepest active level and creates what is missing on the way, which is why the
// result can be dereferenced.
RyBarGroup& provideGroupForNode(RyGroupHandler& groups, const RyLogicNode& node) {
  return *findGroupForNode(groups, node, groups.getNoOfActiveLevels() - 1, MissingGroups::create);
}

// Without an index it takes its place by the order of the level, or by that of the records.
void putInto(GroupTree& tree, RyLogicNode& node, RyBarGroup& group, std::optional<int> index) {
  const int place = index ? *index : indexForNewMember(tree, group, node);
  // A node of the tree keeps its entry and is only moved. One that is new to it first leaves its
  // present placement in the chart.
  if (GroupEntry* const entry = tree.entryOf(&node)) {
    tree.move(*entry, group, place);
    return tree.touch(*entry);
  }
  tree.handler().getChart().placement().takeNodeOut(node);
  tree.insertMember(group, place, node);
}

Regrouping followMemberValues(RyGroupHandler& groups, RyLogicNode& node) {
  GroupTree& tree = groups.tree();
  RyBarGroup& group = provideGroupForNode(groups, node);
  GroupEntry* const entry = tree.entryOf(&node);
  // In the same group it keeps its position, even if the order of the level would now put it
  // elsewhere.
  if (entry && entry->holder == &group) {
    tree.touch(*entry);
    return Regrouping::stayed;
  }
  putInto(tree, node, group, {});
  return Regrouping::placed;
}

// Its members go where their records lead without it.
void endRecordGroup(RyGroupHandler& groups, GroupEntry& entry) {
  // Collected before the erasure, which takes the entries with it. Subgroups are not kept: only
  // the nodes in them are placed again, by their own values.
  std::vector<RyLogicNode*> members;
  walkFrom(entry, [&](const GroupEntry& below) {
    if (!below.subgroup) members.push_back(below.node);
  });
  groups.tree().erase(entry);
  for (RyLogicNode* const member : members) followMemberValues(groups, *member);
}

Regrouping followGroupRecord(RyGroupHandler& groups, RyBarGroup& group) {
  GroupTree& tree = groups.tree();
  GroupEntry& entry = *group.entry();
  tree.touch(entry);
  tree.marks().set(entry, Mark::stray);
  Text code = groups.getGroupStringForDCUser(entry.node, group.getLevel());
  // A group with a node of its own never moves here. Its code changes only to one that is not
  // empty and that no sibling has, since two groups of one parent must not answer to the same
  // code.
  if (group.ownsGroupNode()) {
    // What it names may have another ID now, by which its members name it, too.
    if (code != group.getCode() && !code.empty() && !group.getParent()->findSubgroup(code))
      tree.setCode(group, std::move(code));
    return Regrouping::stayed;
  }

  // The members show the fields of the record too.
  walkBelow(group, [&](GroupEntry& below) { tree.touch(below); });
  tree.setCode(group, std::move(code));
  // Searched anew, because the changed record may name another parent. Without one the group
  // cannot stay, and its members are distributed.
  RyBarGroup* const parent = findParentOfRecordGroup(groups, *entry.node, group.getLevel());
  if (!parent) {
    endRecordGroup(groups, entry);
    return Regrouping::ended;
  }
  if (parent == group.getParent()) return Regrouping::stayed;
  tree.move(entry, *parent, parent->entries().size());
  Relationships& relationships = tree.project().getDataTableHandler().relationships();
  // The whole branch has moved with the group, so the relationships of each node in it are
  // connected anew.
  walkBelow(group, [&](GroupEntry& below) { relationships.reconnect(*below.node); });
  return Regrouping::placed;
}

Regrouping followGroupValues(RyGroupHandler& groups, RyLogicNode& node) {
  RyBarGroup* const headed = node.getHeadedGroup();
  return headed ? followGroupRecord(groups, *headed) : followMemberValues(groups, node);
}

Regrouping dropGroup(GroupTree& tree, GroupEntry& entry, GroupEntry* target, bool after) {
  RyBarGroup& parent = *entry.holder;
  int index = parent.entries().size();
  // Dropped on the title of its parent or on a direct member, the group goes right behind the
  // members, before the first subgroup.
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
  tree.savedStates().noteChange();
  return Regrouping::placed;
}

// Only its values decide the group of a node.
Regrouping dropMember(RyGroupHandler& groups, RyLogicNode& node, GroupEntry* target, RowDrop drop) {
  if (!target) return followMemberValues(groups, node);
  if (target->node == &node) return Regrouping::stayed;
  GroupTree& tree = groups.tree();
  RyBarGroup& group = target->subgroup ? *target->subgroup : *target->holder;
  // A node whose values lead here already is only put in another position. Otherwise it takes the
  // values first, and if its deeper ones then lead elsewhere, they win and the row of the drop no
  // longer counts.
  if (findGroupForRecord(groups, node) != &group) {
    if (!mayTakeNodeIntoGroup(groups, group)) return Regrouping::refused;
    copyGroupValues(groups, node, group);
    if (&provideGroupForNode(groups, node) != &group) return followMemberValues(groups, node);
  }
  const int behindTitle = drop.after ? group.getNoOfMembers() : 0;
  // On a title the member becomes the first of the group, or with `after` the last. On the member
  // at index 2 it gets index 2, or with `after` 3.
  putInto(tree, node, group, target->subgroup ? behindTitle : target->index() + drop.after);
  if (groups.getPersistence() && group.areNodesBelow()) tree.setRowNumbersActive(group);
  tree.savedStates().noteChange();
  return Regrouping::placed;
}

// The fields of the nodes' table that decide a level, each with the field of the group's record
// that it follows.
std::vector<RelationshipFieldPair> decidingFieldsOf(const RyGroupHandler& groups, int level) {
  // For records, the key fields of the level's table are paired with the node fields that refer to
  // them. For plain values, both sides are the same field.
  if (isGroupedByRecords(groups, level)) {
    return getRelationshipFieldPairs(groups, tableOfLevel(groups, level), nodeTableOf(groups));
  }
  return {{groups.getGroupBy(level), groups.getGroupBy(level)}};
}

// To which the values of nodes lead, also of those that a filter hides.
std::set<GroupPlace> placesOfGroups(const RyGroupHandler& groups) {
  std::set<GroupPlace> places;
  for (const RyLogicNode* const node : groups.getChart().nodes().getAllNodes()) {
    Text key;
    for (int level = 0; level < groups.getNoOfActiveLevels(); ++level) {
      const Text code = groups.getGroupStringForDCUser(node, level);
      // Deeper levels are not looked at, as their groups would have no parent.
      if (!makesGroup(groups, level, code)) break;
      // Codes A and B give the keys A on level 0 and A|B on level 1, so equal codes below
      // different parents stay apart.
      key += level == 0 ? code : u'|' + code;
      places.emplace(level, key);
    }
  }
  return places;
}

}  // namespace

Regrouping updateGroupingOfNode(RyGroupHandler& groups, RyLogicNode& node,
                                const GfDCUser* oldRecord) {
  Regrouping result = Regrouping::refused;
  if (groups.getCurrentState() == RyBarGroupingState::none) return result;
  groups.change([&] {
    groups.tree().provideRoot();
    result = groups.tree().isHierarchy() ? followStructureData(groups, node, oldRecord)
                                         : followGroupValues(groups, node);
  });
  return result;
}

Regrouping dropNode(RyGroupHandler& groups, RyLogicNode& node, RowDrop drop) {
  if (groups.getCurrentState() != RyBarGroupingState::grouping) return Regrouping::refused;
  Regrouping result = Regrouping::refused;
  groups.change([&] {
    GroupTree& tree = groups.tree();
    tree.provideRoot();
    GroupEntry* const entry = tree.entryOf(&node);
    // A row above the first counts as the first.
    GroupEntry* const target = tree.entryAtRow(std::max(drop.diagramRow, 0));
    result = entry && entry->subgroup ? dropGroup(tree, *entry, target, drop.after)
                                      : dropMember(groups, node, target, drop);
  });
  return result;
}

void copyGroupValues(RyGroupHandler& groups, GfDCUser& record, const RyBarGroup& group) {
  RyBarChart& chart = groups.getChart();
  RyMultiProject& project = chart.getProject();
  // Holds the values before any writing, for the dates and lengths below.
  const RyDCCarrier former(project, record);
  bool movesDates = false;
  std::vector<int> written;
  const auto write = [&](int level, const RyLogicNode* source) {
    for (const auto [from, to] : decidingFieldsOf(groups, level)) {
      // Equal fields are copied as they are; between different fields the value goes as text.
      // Without a source the field is emptied.
      if (source && from == to) {
        copyFieldValue(project, *source, record, to);
      } else {
        record.writeEntry(to, source ? source->readEntry(from).value_or(Text()) : Text());
      }
      movesDates |= chart.layers().isLayerDateField(to);
      if (tableOfEntry(to) == nodeTableOf(groups)) written.push_back(fieldOfEntry(to));
    }
  };
  // What deeper levels go by leads on from there. Only the record of a deeper group, which would
  // lead to that group at once, is no longer named.
  const int levels = groups.getNoOfActiveLevels();
  for (int level = group.getLevel() + 1; level < levels; ++level) {
    if (isGroupedByRecords(groups, level)) write(level, nullptr);
  }
  // Where levels share a field or a table, the deepest group that the node is in has the last word.
  std::vector<const RyBarGroup*> path;
  for (const RyBarGroup* step = &group; !step->isRoot(); step = step->getParent()) {
    // Levels that are not active decide nothing and are left out.
    if (step->getLevel() < levels) path.push_back(step);
  }
  // The path was built upwards, so it is written in reverse: for a group on level 2 the order is
  // 0, 1, 2. With the root it is empty, and only the emptying above takes effect.
  for (const RyBarGroup* step : path | std::views::reverse)
    write(step->getLevel(), step->getNode());

  letDatesFollowGroup(project, former, record, std::move(written));
  // A carrier has no place in the chart, so the calendar and the mark for changed records concern
  // real nodes only.
  auto* const node = dynamic_cast<RyLogicNode*>(&record);
  if (!node) return;
  const bool hasNewCalendar = chart.placement().renewCalendar(*node);
  // The lengths are taken over from the former values before the dates are set for the new
  // calendar.
  if (hasNewCalendar) chart.dates().keepLengths(*node, former, *node);
  if (hasNewCalendar || movesDates) chart.dates().redateForCalendar(*node);
  project.records().markRecordModified(*node, NodeFlag::modified);
}

bool ungroupNode(RyGroupHandler& groups, RyLogicNode& node) {
  GroupTree& tree = groups.tree();
  GroupEntry* const entry = tree.entryOf(&node);
  // The group node of a level stands for its group and goes with removeGroup. In an outline a
  // summary node can be taken out like any other.
  if (!entry || (entry->subgroup && !tree.isHierarchy())) return false;
  groups.change([&] { tree.isHierarchy() ? removeFromOutline(groups, node) : tree.erase(*entry); });
  return true;
}

void removeGroup(RyGroupHandler& groups, RyBarGroup& group, bool deleteRecord) {
  if (group.isRoot()) return;
  groups.change([&] {
    if (groups.tree().isHierarchy()) return flattenOutlineGroup(groups, group);
    std::vector<RyNode*> records;
    // Gathered while the entries still exist. Groups with a node of their own are skipped, as no
    // record of a table stands behind them.
    walkFrom(*group.entry(), [&](GroupEntry& entry) {
      if (!deleteRecord || !entry.subgroup || entry.subgroup->ownsGroupNode()) return;
      records.push_back(entry.node->getRecord());
    });
    groups.tree().erase(*group.entry());
    // Deleted only after the tree has let go of the groups, and backwards, so the group's own
    // record does not go before those found later in the walk.
    for (RyNode* record : records | std::views::reverse) {
      record->getDataRecordCollection().deleteDataRecord(*record);
    }
  });
}

void removeGroupsFromLevel(RyGroupHandler& groups, int level, bool deleteRecords) {
  groups.change([&] {
    const std::vector<RyBarGroup*> all = groups.getGroups();
    // Backwards over a copy of the list, because removing a group also removes its subgroups, and
    // a pointer to one of these must not be used after that.
    for (RyBarGroup* group : all | std::views::reverse) {
      if (group->getLevel() >= level) removeGroup(groups, *group, deleteRecords);
    }
  });
}

void forgetEmptyGroups(RyGroupHandler& groups) {
  if (groups.getCurrentState() != RyBarGroupingState::grouping || !groups.getRoot()) return;
  groups.change([&] {
    const std::vector<RyBarGroup*> all = groups.getGroups();
    // Backwards, so that a group listed before its subgroups can go in the same pass once they
    // have left it empty. Groups of records stay even when empty.
    for (RyBarGroup* const group : all | std::views::reverse)
      if (group->ownsGroupNode() && group->entries().size() == 0) removeGroup(groups, *group);
  });
  // Outside of the change, when the emptied groups have gone. Places to which hidden nodes lead
  // are kept as well.
  groups.tree().arrivals().keepOnly(placesOfGroups(groups));
}

}  // namespace app
