#pragma once

#include "app/engine_names.h"

// Keeps the other codes of an outline in step with those that come from outside. This goes by the
// codes alone: the tree may have been laid out anew meanwhile, and lacks what a filter hides.
namespace app {

class RyGroupHandler;
class RyLogicNode;

// During a run of changes, HierarchyPlacement remembers which nodes have got other codes. Those
// that have got none follow their parent, unless a node has the code that it had.
void letChildrenFollowCodes(RyGroupHandler& groups);

// In a filtered outline, for one node that is new or has had another code: its children follow, and
// who has its code already moves on by one with all below, and so on up to a gap. True when that
// leaves the tree wrong, so that it has to be laid out anew. O(n).
bool makeWayForCode(RyGroupHandler& groups, const RyLogicNode& node, const GfDCUser* oldRecord);

}  // namespace app
