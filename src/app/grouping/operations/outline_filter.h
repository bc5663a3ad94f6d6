#pragma once

#include <vector>

// What a filter shows of an outline. The tree holds all its nodes, so that codes, parents, the
// dates of phases and the filter itself go by the whole plan.
namespace app {

class RyGroupHandler;
class RyLogicNode;

// Asks the chart's filter about all nodes, which tell what the outline makes of them by then, and
// answers those that were hidden and show again. The tree is off display, or keeps its rows.
std::vector<RyLogicNode*> applyFilter(RyGroupHandler& groups);

// The same for another filter. Rows that stay are left alone.
std::vector<RyLogicNode*> showOtherNodes(RyGroupHandler& groups);

// Asks the filter again about nodes that have changed, and about their parents, which can be shown
// for their children's sake. One node costs O(log n) and what is below it.
void followFilter(RyGroupHandler& groups);

}  // namespace app
