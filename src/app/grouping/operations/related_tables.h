#pragma once

#include <vector>

#include "app/engine_names.h"

// Grouping by fields of related tables: a group is a record of its level's table, and a node
// belongs to the group that its relationships lead to.
namespace app {

class RyBarGroup;
class RyGroupHandler;
class RyLogicNode;
class RyNode;

// Whether the nodes' table leads to that of the deepest level, and each level's to the one above.
// It asks the levels that would be active.
bool isDataStructureSupported(const RyGroupHandler& groups);

// Makes a group for every record of the levels' tables that has none yet, also an empty one.
void createGroupsFromLevelRecords(RyGroupHandler& groups);
// The same for one new record. Null if its table is no level's, or if it finds no parent.
RyBarGroup* createGroupForRecord(RyGroupHandler& groups, RyNode& record);
// Where the group of such a record's node belongs, on that level; null for nowhere.
RyBarGroup* findParentOfRecordGroup(const RyGroupHandler& groups, const RyLogicNode& node,
                                    int level);

// The group that an object's values lead to, under any grouping by levels; none is made.
RyBarGroup* findGroupForRecord(const RyGroupHandler& groups, const GfDCUser& record);

// A key field of one table and the field of another that refers to it, both as entries.
struct RelationshipFieldPair {
  int levelField;
  int otherField;
};
// Empty unless `otherTable` refers to every key field of `levelTable`.
std::vector<RelationshipFieldPair> getRelationshipFieldPairs(const RyGroupHandler& groups,
                                                             int levelTable, int otherTable);
// Whether the nodes' table refers directly to that of a level.
bool hasRelationshipFromLevel(const RyGroupHandler& groups, int level);
// Whether nodes can be moved or created in this group. Always, unless related tables group.
bool mayTakeNodeIntoGroup(const RyGroupHandler& groups, const RyBarGroup& group);

// False for the fields that tie a group's record to the level above, and if asked for key fields.
// `field` counts within the record's table.
bool isGroupDataModificationAllowed(const RyGroupHandler& groups, const RyNode& record, int field,
                                    bool checkPrimaryKey);
// Whether moving a node into another group may give it another calendar.
bool isCalendarFieldGroupingRelevant(const RyGroupHandler& groups);

}  // namespace app
