/*
 * Connects grouping levels with the tables whose records stand for their groups. Records become
 * groups from the top level down, and each finds its parent through relationships or, where levels
 * share a table, through its own values. The same relationships tell which fields a node must take
 * over to enter a group, whether it may, and which fields of a record must not be edited because
 * they decide its parent. Most of the answers build on getRelationshipFieldPairs and on
 * tableOfLevel.
 */
#include "app/grouping/operations/related_tables.h"

#include <algorithm>
#include <ranges>

#include "app/data/data_table_handler.h"
#include "app/data/relationships.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/operations/group_finding.h"
#include "app/grouping/rows/logic_node.h"
#include "app/grouping/tree/group_tree.h"
#include "app/model/document/project.h"
#include "app/model/records/chart_objects.h"
#include "app/settings/layout_attributes.h"
#include "app/settings/parameters.h"

namespace app {
namespace {

using Reach = Relationships::Reach;

RyDataTableHandler& dataTablesOf(const RyGroupHandler& groups) {
  return groups.tree().project().getDataTableHandler();
}

bool sharesTableWithNext(const RyGroupHandler& groups, int level) {
  return level + 1 < groups.getNoOfActiveLevels() &&
         tableOfLevel(groups, level + 1) == tableOfLevel(groups, level);
}

// Where several levels use one table, a record is a group of the last one for which it has a value.
int levelOfRecord(const RyGroupHandler& groups, const RyNode& record) {
  const RyBarGroupLevelInfo* const first = groups.findActiveLevelForTable(record.getYcDCIndex());
  if (!first || !isGroupedByRecords(groups, first->getLevel())) return RyBarGroup::kRootLevel;
  int level = first->getLevel();
  // If levels 0 to 2 share a table and a record has values for the fields of 0 and 1 only, it is a
  // group of level 1. A gap ends the search, whatever deeper fields hold.
  while (sharesTableWithNext(groups, level) &&
         !record.getText(groups.getGroupBy(level + 1)).empty()) {
    ++level;
  }
  return level;
}

bool nodesMayStandOnUpperLevels(const RyGroupHandler& groups) {
  const RyParameterData& parameters = groups.tree().project().getParameterData();
  if (!parameters.getFlag(ParameterFlag::extendedGroupingNodesOnSubLevelsAllowed)) return false;
  // The last level is left out, because nodes in its groups are not on an upper level.
  for (int level = 0; level + 1 < groups.getNoOfActiveLevels(); ++level) {
    if (hasRelationshipFromLevel(groups, level)) return true;
  }
  return false;
}

}  // namespace

bool isDataStructureSupported(const RyGroupHandler& groups) {
  const int levels = std::ssize(groups.getLevelsThatCanBeActive());
  const Relationships& relationships = dataTablesOf(groups).relationships();
  // Climbs from the nodes' table through the levels. Each table must be reached from the one below
  // it, also by way of others; the same table twice needs no relationship.
  for (int below = nodeTableOf(groups), level = levels - 1; level >= 0; --level) {
    const int table = tableOfLevel(groups, level);
    // Such a level is passed over, and the next one is still compared with the last real table.
    if (!dataTablesOf(groups).getDataTableByYcDCIndex(table)) continue;  // an additional field
    if (table != below &&
        !relationships.searchRelationshipsForYcDCIndex(below, table, Reach::throughOthers)) {
      return false;
    }
    below = table;
  }
  return true;
}

RyBarGroup* findParentOfRecordGroup(const RyGroupHandler& groups, const RyLogicNode& node,
                                    int level) {
  // Goes up to the first level that shares the table. For a record of level 3, with levels 1 to 3
  // on one table, the relationship gives the group on level 0, and the record's own values lead on
  // through levels 1 and 2.
  int first = level;
  while (first > 0 && sharesTableWithNext(groups, first - 1)) --first;
  RyBarGroup* parent = findGroupForNode(groups, node, first - 1, MissingGroups::create);
  for (int above = first; parent && above < level; ++above) {
    parent = parent->findSubgroup(groups.getGroupStringForDCUser(&node, above));
  }
  // A search that ends on a higher level has not found the parent, and the caller gets null.
  return parent && parent->getLevel() == level - 1 ? parent : nullptr;
}

RyBarGroup* createGroupForRecord(RyGroupHandler& groups, RyNode& record) {
  const int level = levelOfRecord(groups, record);
  if (level == RyBarGroup::kRootLevel) return nullptr;
  // A record that already has its object is not given a second group; the one it stands for, if
  // any, is the answer.
  if (record.getGfDCUser()) return groups.getMappedGroupForNode(record.getLogicNode());
  Text code = record.getText(groups.getGroupBy(level));
  if (!makesGroup(groups, level, code)) return nullptr;

  RyBarGroup* group = nullptr;
  groups.change([&] {
    GroupTree& tree = groups.tree();
    tree.provideRoot();
    groups.setNodesOnSubLevels(nodesMayStandOnUpperLevels(groups));
    // The search for a parent needs a node, so the record gets one first and gives it back if no
    // group comes of it.
    provideGfDCUser(tree.project(), record, DRObjectType::levelNode);
    RyLogicNode& node = *record.getLogicNode();
    RyBarGroup* const parent = findParentOfRecordGroup(groups, node, level);
    // Records of one table find their parents by value, which one record alone can stand for.
    if (!parent || (sharesTableWithNext(groups, level) && parent->findSubgroup(code))) {
      return record.releaseGfDCUser();
    }
    group = &createGroup(tree, *parent, {node, std::move(code)});
  });
  return group;
}

void createGroupsFromLevelRecords(RyGroupHandler& groups) {
  groups.change([&] {
    // From the top, so that the groups of upper levels exist when the records of lower ones look
    // for their parents. In a shared table each record waits for the pass of its own level.
    for (int level = 0; level < groups.getNoOfActiveLevels(); ++level) {
      const RyDataTable* const table =
          dataTablesOf(groups).getDataTableByYcDCIndex(tableOfLevel(groups, level));
      if (!table || !isGroupedByRecords(groups, level)) continue;
      for (RyNode& record : *table->getDataRecordCollection()) {
        if (levelOfRecord(groups, record) == level) createGroupForRecord(groups, record);
      }
    }
  });
}

RyBarGroup* findGroupForRecord(const RyGroupHandler& groups, const GfDCUser& record) {
  if (groups.getCurrentState() != RyBarGroupingState::grouping) return nullptr;
  // Only looks: missing groups are not created, unlike when a node is placed.
  return findGroupForNode(groups, record, groups.getNoOfActiveLevels() - 1, MissingGroups::leave);
}

std::vector<RelationshipFieldPair> getRelationshipFieldPairs(const RyGroupHandler& groups,
                                                             int levelTable, int otherTable) {
  const RyDataTableHandler& tables = dataTablesOf(groups);
  const RyDataTable* const table = tables.getDataTableByYcDCIndex(levelTable);
  std::vector<RelationshipFieldPair> pairs;
  for (int place = 0; table && place < table->getPrimaryKeyCount(); ++place) {
    const int key = table->getPrimaryKeyEncryptedYcDCEntry(place);
    const int referring =
        tables.relationships().searchRelationshipEncryptedYcDCEntry(otherTable, key, Reach::direct);
    // All or nothing: with one key field that nothing refers to, a record could not be named
    // unambiguously.
    if (referring == kNoField) return {};
    pairs.push_back({key, referring});
  }
  return pairs;
}

bool hasRelationshipFromLevel(const RyGroupHandler& groups, int level) {
  return groups.getNewDataStructureBehaviourForGrouping() &&
         !getRelationshipFieldPairs(groups, tableOfLevel(groups, level), nodeTableOf(groups))
              .empty();
}

bool mayTakeNodeIntoGroup(const RyGroupHandler& groups, const RyBarGroup& group) {
  if (!groups.getNewDataStructureBehaviourForGrouping()) return true;
  // The root takes nodes if at least one level is tied to them by a relationship.
  if (group.isRoot()) {
    return std::ranges::any_of(std::views::iota(0, groups.getNoOfActiveLevels()),
                               [&](int level) { return hasRelationshipFromLevel(groups, level); });
  }
  const int level = group.getLevel();
  if (!isGroupedByRecords(groups, level)) return true;
  if (!hasRelationshipFromLevel(groups, level)) return false;
  // The record of a deeper group would lead the node there again.
  const int table = tableOfLevel(groups, level);
  const bool hasOtherRecordsBelow = std::ranges::any_of(
      std::views::iota(level + 1, groups.getNoOfActiveLevels()), [&](int below) {
        return isGroupedByRecords(groups, below) && tableOfLevel(groups, below) != table;
      });
  // Then only a setting that lets nodes stand on upper levels keeps the node in this group.
  return !hasOtherRecordsBelow || groups.getNodesOnSubLevelsBehaviour();
}

bool isGroupDataModificationAllowed(const RyGroupHandler& groups, const RyNode& record, int field,
                                    bool checkPrimaryKey) {
  if (checkPrimaryKey && record.getDataTable().isPrimaryKeyField(field)) return false;
  const RyBarGroup* const group = groups.getMappedGroupForNode(record.getLogicNode());
  // A record without a group starts at the deepest level. From there the search goes up to the
  // level that uses its table.
  int level = group ? group->getLevel() : groups.getNoOfActiveLevels() - 1;
  while (level > 0 && tableOfLevel(groups, level) != record.getYcDCIndex()) --level;
  // On the top level, or when no level uses the table, there is no parent that a field could
  // decide.
  if (level <= 0) return true;
  // Fields that lead to the table of the level above tell where the group belongs; changing one
  // would move it.
  const std::vector<int> ties = dataTablesOf(groups).relationships().getFieldsLeadingTo(
      record.getYcDCIndex(), tableOfLevel(groups, level - 1), Reach::throughOthers);
  return std::ranges::find(ties, field) == ties.end();
}

bool isCalendarFieldGroupingRelevant(const RyGroupHandler& groups) {
  const RyMultiProject& project = groups.tree().project();
  const int field = project.getParameterData().getEncryptedYcDCEntry(PseudoField::calendar);
  if (field < 0 || !project.getLayoutAttributesData().getAssignCalendarToNodeFlag()) return false;
  const RyDataTableHandler& tables = project.getDataTableHandler();
  const RyDataTableField* const definition = tables.getDataTableFieldByEncryptedYcDCEntry(field);
  const Text refersTo = definition ? definition->getRelationship() : Text();

  for (int level = 0; level < groups.getNoOfActiveLevels(); ++level) {
    if (groups.getGroupBy(level) == field) return true;
    // Without the new behaviour only a level grouped by the calendar field itself counts.
    if (!groups.getNewDataStructureBehaviourForGrouping()) continue;
    const int table = tableOfLevel(groups, level);
    // Otherwise the level counts if its table holds the calendar field or leads to the table that
    // does, or if the field's own relationship names the field by which the level is grouped.
    if (table == tableOfEntry(field) ||
        tables.relationships().searchRelationshipsForYcDCIndex(table, tableOfEntry(field),
                                                               Reach::throughOthers) ||
        (!refersTo.empty() &&
         tables.getEncryptedYcDCEntryByCombination(refersTo) == groups.getGroupBy(level))) {
      return true;
    }
  }
  return false;
}

}  // namespace app
