#pragma once

#include "app/grouping/operations/regrouping.h"

// How visitors and programs take nodes to other places in an outline: by drops, and in steps. What
// they move never comes below a node that a filter hides.
namespace app {

class RyGroupHandler;
class RyLogicNode;
struct TreeSpot;

// Where a node gets that is dropped there.
bool mayTakeDrop(const RyGroupHandler& groups, RowDrop drop);
TreeSpot spotOfDrop(const RyGroupHandler& groups, RowDrop drop);

// Makes the node the last child of the sibling before it. False when there is none, or a handler of
// the event refuses.
bool outlineIndent(RyGroupHandler& groups, RyLogicNode& node, bool fireEvents = true);
// Puts the node behind its parent. The siblings that followed it become its last children.
bool outlineOutdent(RyGroupHandler& groups, RyLogicNode& node, bool fireEvents = true);

}  // namespace app
