#pragma once

#include <vector>

namespace app {

class RyLogicNode;
class RyMultiProject;

// The order in which the nodes of an outline get their places: that of their codes, and parents
// before their children. Where parents lie below each other in a circle, the first of these nodes
// stands at its top. O(n log n).
std::vector<RyLogicNode*> inPlacingOrder(RyMultiProject& project, std::vector<RyLogicNode*> nodes);

// Some codes say only who is whose parent.
bool doCodesTellOrder(const RyMultiProject& project);

}  // namespace app
