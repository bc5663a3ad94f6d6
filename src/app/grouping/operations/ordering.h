#pragma once

#include "app/engine_names.h"

// The order of groups and of their members. Every sort is stable, and leaves a hierarchy alone.
namespace app {

class RyBarGroup;
class RyGroupHandler;
class RyLogicNode;

// Each level sorts its groups by its first key. With persistence they keep the order they have.
void sortGroupsOfAllLevels(RyGroupHandler& groups);

// Sorts the members of every group by a specification like "3/A,5/D"; without one, by that of the
// node level. Members whose row numbers are active stay as they were arranged.
void sortNodesInGroups(RyGroupHandler& groups, TextView sortText = {});

// After an edit: the node takes its sorted place among the members, if the node level sorts, and
// among the bars of a shared row.
void sortGroupOfNode(RyGroupHandler& groups, RyLogicNode& node);

// After the order of overlaid or packed nodes was set anew for a level; −1 means all groups.
void sortGroupRowsNodes(RyGroupHandler& groups, int level = -1);

}  // namespace app
