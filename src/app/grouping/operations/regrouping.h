#pragma once

#include "app/engine_names.h"

// Keeps single nodes in the groups that their data name, in both kinds of grouping.
namespace app {

class RyBarGroup;
class RyGroupHandler;
class RyLogicNode;

// What has become of a node.
enum class Regrouping {
  refused,  // neither the tree nor its structure data have changed
  stayed,
  placed,  // it is new in the tree, or has moved
  ended,   // it stood for a group that no other one holds now
};

// For a node that is new to the tree, or whose record has changed; also for a group node.
// Everything follows: its row, table boxes, summary bars, packing, structure codes.
//
// `oldRecord` has the values before the change. Only a hierarchy needs it; without it a node that
// is in the outline stays where it is. A node cannot get below itself: its structure data are then
// put back from the old record.
Regrouping updateGroupingOfNode(RyGroupHandler& groups, RyLogicNode& node,
                                const GfDCUser* oldRecord = nullptr);

// Where a drag ends.
struct RowDrop {
  int diagramRow = 0;
  bool after = false;  // at the lower edge of the row; at that of a group's row: into it
};
// Under grouping by levels: moves a member, new or not, or a group with all in it. A member takes
// the values of its new group, and deeper ones that it has may lead to a group below that. A group
// stays in its parent.
Regrouping dropNode(RyGroupHandler& groups, RyLogicNode& node, RowDrop drop);

// Writes the values that make `group` into a node, or into the carrier for one, and leaves it those
// of deeper levels. Its other dates follow, also when it gets another calendar by that. With the
// root it names no record of any level any more.
void copyGroupValues(RyGroupHandler& groups, GfDCUser& record, const RyBarGroup& group);

// Takes a node out of the tree and the chart, before it is deleted or filtered out. A group that
// this empties stays under grouping by levels, and in an outline becomes a leaf. The children of an
// outline's summary node take its place. False when the tree does not hold the node, and for the
// group node of a level.
bool ungroupNode(RyGroupHandler& groups, RyLogicNode& node);

// Removes a group of a level with its subgroups; their members leave the chart. In an outline its
// node becomes a leaf, and the children follow it. `deleteRecord` concerns related tables.
void removeGroup(RyGroupHandler& groups, RyBarGroup& group, bool deleteRecord = false);
void removeGroupsFromLevel(RyGroupHandler& groups, int level, bool deleteRecords = false);
// Those of values that have been emptied, and what is remembered of others that have gone. They
// stay for a day, so that nodes can be dropped into them. O(n).
void forgetEmptyGroups(RyGroupHandler& groups);

}  // namespace app
