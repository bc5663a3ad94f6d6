#pragma once

#include "app/engine_names.h"

// Keeps the other codes of an outline in step with those that come from outside. This goes by the
// codes alone: the tree may have been laid out anew meanwhile.
namespace app {

class RyGroupHandler;
class RyLogicNode;

// During a run of changes, HierarchyPlacement remembers which nodes have got other codes. Those
// that have got none follow their parent, unless a node has the code that it had.
void letChildrenFollowCodes(RyGroupHandler& groups);

}  // namespace app
