#pragma once

#include <memory>
#include <span>

#include "app/data/record.h"
#include "app/engine_names.h"
#include "app/grouping/rows/logic_node.h"
#include "app/grouping/tree/group_flags.h"
#include "app/grouping/tree/group_record.h"

// What the operations share: which group an object belongs to, and how a new one begins.
namespace app {

class GroupTree;
class RyBarGroup;
class RyGroupHandler;
class RyLogicNode;

// An empty value makes no group below the top level, unless the level asks for that.
bool makesGroup(const RyGroupHandler& groups, int level, TextView value);
int tableOfLevel(const RyGroupHandler& groups, int level);
int nodeTableOf(const RyGroupHandler& groups);
// Whether the groups of an active level stand for the records of a related table.
bool isGroupedByRecords(const RyGroupHandler& groups, int level);

// Under grouping by levels: the deepest group down to `level` that the object's values and related
// records lead to, or the root when the records lead to none. Groups by values can be made on the
// way; those of records cannot.
enum class MissingGroups { leave, create };
RyBarGroup* findGroupForNode(const RyGroupHandler& groups, const GfDCUser& object, int level,
                             MissingGroups missing);

// A group starts as its level says, or as it was saved. Without an index it takes its sorted place.
struct NewGroup {
  RyLogicNode& node;
  Text code;
  std::unique_ptr<GroupRecord> ownRecord = {};
  uint64_t rank = node.getRecord()->getRank();  // of the record with which it comes
  int index = -1;
};
RyBarGroup& createGroup(GroupTree& tree, RyBarGroup& parent, NewGroup group);

// Fills an empty tree that is off display, and sorts it.
void groupByLevels(RyGroupHandler& groups, std::span<RyLogicNode* const> nodes);

}  // namespace app
