#pragma once

namespace app {

class RyGroupHandler;

// After a run of changes, in which HierarchyPlacement remembers the nodes that have got other
// codes. Those below them follow, unless they have got codes of their own, or another node has
// taken the one that their parent had. The outline is still the one from before.
void letChildrenFollowCodes(RyGroupHandler& groups);

}  // namespace app
