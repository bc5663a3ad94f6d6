/*
 * Leads an object to its group, and builds the whole tree of groups by levels. Two ways lead down:
 * by a related record whose own entry in the tree heads a group, and by values compared with the
 * codes of subgroups. findGroupForNode takes the first way as far as it can, and goes on from
 * there by the second. New groups pass through createGroup, which settles their key, flags and
 * place. groupByLevels needs the groups of records in the tree before it looks for any node's
 * group, since that search can make only groups by values.
 */
#include "app/grouping/operations/group_finding.h"

#include "app/data/data_table_handler.h"
#include "app/data/sort_handler.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/operations/ordering.h"
#include "app/grouping/operations/related_tables.h"
#include "app/grouping/rows/logic_node.h"
#include "app/grouping/tree/entry_order.h"
#include "app/grouping/tree/group_tree.h"
#include "app/model/document/project.h"
#include "app/model/records/chart_objects.h"
#include "app/model/records/records.h"
#include "app/settings/parameters.h"

namespace app {
namespace {

// Null when the object has no record in this table, when that record's node is not in the tree, or
// when its entry heads no group.
RyBarGroup* groupOfRelatedRecord(const GroupTree& tree, const GfDCUser& object, int table) {
  const auto* const record = dynamic_cast<const RyNode*>(object.getDataContainer(table));
  const GroupEntry* const entry = record ? tree.entryOf(record->getLogicNode()) : nullptr;
  return entry ? entry->subgroup.get() : nullptr;
}

RyBarGroup& createGroupByValue(GroupTree& tree, RyBarGroup& parent, const GfDCUser& member,
                               Text code) {
  // The group gets a record of its own, made from its first member. That record supplies the node,
  // and is then handed over to the group.
  auto record = std::make_unique<GroupRecord>(tree.handler(), parent.getLevel() + 1, member);
  const auto* const first =
      dynamic_cast<const RyNode*>(member.getDataContainer(nodeTableOf(tree.handler())));
  // The rank is that of the first member's node record, or 0 without one. Left out, it would
  // default to the rank of the group's own new record.
  return createGroup(tree, parent,
                     {.node = record->node(),
                      .code = std::move(code),
                      .ownRecord = std::move(record),
                      .rank = first ? first->getRank() : 0});
}

// Goes on from `group` through the levels that group by values.
RyBarGroup* descendByValues(const RyGroupHandler& groups, RyBarGroup* group, const GfDCUser& object,
                            int deepest, MissingGroups missing) {
  // With MissingGroups::leave, a value that has no group yet makes `group` null, which ends the
  // loop and is the answer.
  for (int level = group->getLevel() + 1; group && level <= deepest; ++level) {
    Text code = groups.getGroupStringForDCUser(&object, level);
    // Stopping here keeps the group reached so far. With an empty value on level 1 that makes no
    // group, the object stays in its group of level 0, even if it has a value for level 2.
    if (isGroupedByRecords(groups, level) || !makesGroup(groups, level, code)) break;
    RyBarGroup* const found = group->findSubgroup(code);
    const bool creates = !found && missing == MissingGroups::create;
    group = creates ? &createGroupByValue(groups.tree(), *group, object, std::move(code)) : found;
  }
  return group;
}

// In a hierarchy the key comes from the node's outline. Otherwise it is the path of codes: "A"
// below the root, and "A|B" for code "B" within that group.
Text keyOfNewGroup(const GroupTree& tree, const RyBarGroup& parent, const NewGroup& group) {
  if (tree.isHierarchy()) return getOutlineKey(tree, group.node);
  return parent.isRoot() ? group.code : parent.getGroupKey() + u'|' + group.code;
}

}  // namespace

bool makesGroup(const RyGroupHandler& groups, int level, TextView value) {
  return level == 0 || !value.empty() || groups.getLevelInfo(level)->getCreateGroupForEmptyEntry();
}

int tableOfLevel(const RyGroupHandler& groups, int level) {
  return tableOfEntry(groups.getGroupBy(level));
}

int nodeTableOf(const RyGroupHandler& groups) {
  return groups.tree().project().getParameterData().getDataTableYcDCIndex(TableKind::mainData);
}

bool isGroupedByRecords(const RyGroupHandler& groups, int level) {
  // Both are needed: the level's field lies outside the nodes' own table, and the newer data
  // structure behaviour is on. Otherwise the level groups by values.
  return tableOfLevel(groups, level) != nodeTableOf(groups) &&
         groups.getNewDataStructureBehaviourForGrouping();
}

RyBarGroup* findGroupForNode(const RyGroupHandler& groups, const GfDCUser& object, int level,
                             MissingGroups missing) {
  if (!groups.getRoot()) return nullptr;
  RyBarGroup* start = nullptr;
  // Searches from the deepest level upwards, so the deepest group of a related record wins. Unless
  // nodes may lie on sublevels, only the deepest level grouped by records is tried.
  for (int above = level; above >= 0 && !start; --above) {
    if (!isGroupedByRecords(groups, above)) continue;
    start = groupOfRelatedRecord(groups.tree(), object, tableOfLevel(groups, above));
    if (!groups.getNodesOnSubLevelsBehaviour()) break;
  }
  // Without such a group the descent begins at the root. It ends before the first level that is
  // grouped by records, as values can't lead into that one.
  return descendByValues(groups, start ? start : groups.getRoot(), object, level, missing);
}

RyBarGroup& createGroup(GroupTree& tree, RyBarGroup& parent, NewGroup group) {
  const int level = parent.getLevel() + 1;
  // The key is made while the code is still in `group`; further down the code is moved into the
  // new group.
  const Text key = keyOfNewGroup(tree, parent, group);
  GroupFlags flags = tree.levelInfo(level)->getGroupingFlags();
  const GroupInfo* const saved = tree.savedStates().find(level, key);
  // A saved state replaces the flags of the level as a whole.
  if (saved) flags = saved->flags;
  // Nodes below a group can't be overlaid as well, so nodesBelow wins over nodesOverlaid, also in
  // saved flags.
  flags.nodesOverlaid &= !flags.nodesBelow;
  const int index = group.index < 0 ? indexForNewGroup(tree, parent, group, key) : group.index;
  RyBarGroup& created =
      tree.insertGroup(parent, index,
                       std::make_unique<RyBarGroup>(tree, &group.node, std::move(group.code), flags,
                                                    std::move(group.ownRecord)));
  // The row numbers are switched on for a group that is already in the tree, hence after the
  // insertion.
  if (saved && saved->rowNumbersActive) tree.setRowNumbersActive(created);
  return created;
}

void groupByLevels(RyGroupHandler& groups, std::span<RyLogicNode* const> nodes) {
  GroupTree& tree = groups.tree();
  createGroupsFromLevelRecords(groups);

  // Groups come in the order of their records, whatever sorts these.
  struct Member {
    RyLogicNode* node;
    RyBarGroup* group;
  };
  std::vector<Member> members;
  const int deepest = groups.getNoOfActiveLevels() - 1;
  for (RyLogicNode* const node : nodes) {
    // Every node gets its group before any is inserted, in the order given. Sorting the members
    // first would let their order decide when a group is made.
    members.push_back({node, findGroupForNode(groups, *node, deepest, MissingGroups::create)});
  }
  memberOrderOf(tree).sort(tree.project().getDataTableHandler(), members, TextOrder::collated,
                           [](const Member& member) -> RyLogicNode& { return *member.node; });
  for (const auto& [node, group] : members) {
    // A node that already has an entry is left where it is, so one that is given twice goes in
    // only once.
    if (!tree.entryOf(node))
      tree.insertMember(*group, indexForNewMember(tree, *group, *node), *node);
  }
  sortGroupsOfAllLevels(groups);
}

}  // namespace app
