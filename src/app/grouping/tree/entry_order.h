#pragma once

#include <vector>

#include "app/engine_names.h"

// Where the sorts of the levels want entries and bars. Only grouping by levels sorts entries.
namespace app {

class GroupEntry;
class GroupTree;
struct NewGroup;
class RyBarGroup;
class RyLogicNode;
class RySortHandler;

// The index for one that is not yet in the tree: behind its equals. Saved states go before the
// sorts. Without either, members stand in the order of their records, and groups in that in which
// they came.
int indexForNewMember(GroupTree& tree, const RyBarGroup& holder, const RyLogicNode& node);
int indexForNewGroup(GroupTree& tree, const RyBarGroup& holder, const NewGroup& group,
                     const Text& key);

RySortHandler memberOrderOf(const GroupTree& tree);  // by the node level; empty for none
bool areSubgroupsSorted(const GroupTree& tree, const RyBarGroup& group);
// All entries of the group, with its subgroups or its members sorted; none if they stand so.
std::vector<GroupEntry*> withSubgroupsSorted(const GroupTree& tree, const RyBarGroup& group);
std::vector<GroupEntry*> withMembersSorted(const GroupTree& tree, const RyBarGroup& group,
                                           const RySortHandler& order);
// Moves entries whose keys may have changed to their places among the others.
void sortStrays(GroupTree& tree, std::vector<GroupEntry*> strays);

// The bars of a shared row. False when its level has no order for them.
bool sortsItsBars(const RyBarGroup& group);
bool sortBars(const GroupTree& tree, const RyBarGroup& group, std::vector<RyLogicNode*>& nodes);

}  // namespace app
