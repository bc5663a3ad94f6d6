#pragma once

#include "app/engine_names.h"
#include "app/grouping/operations/regrouping.h"

// What others write into the fields that tell the places of an outline's records: the tree follows,
// at once or at the end of a run of changes.
namespace app {

class RyGroupHandler;
class RyLogicNode;
class RyNode;

// What updateGroupingOfNode does in a hierarchy.
Regrouping followStructureData(RyGroupHandler& groups, RyLogicNode& node,
                               const GfDCUser* oldRecord);
// After a node has got another name for its children: those come that have named it so already.
void takeChildrenThatWait(RyGroupHandler& groups, const RyLogicNode& node);

// During a run of changes, what comes from outside only changes the records. At its end the outline
// gets the places that they tell, as if they were loaded anew, whatever the order in which they
// have come. So this answers true when a new or changed node, if one is given, has to wait for
// layOutChangedOutline; a changed one comes with its old record.
bool waitsForLayout(RyGroupHandler& groups, RyLogicNode* changed = nullptr,
                    const GfDCUser* oldRecord = nullptr);
// Meanwhile nobody knows whether a parent keeps its children. A whole new record for it says its
// own dates if it doesn't. Without one, the former says nothing any more.
void noteWholeRecord(RyGroupHandler& groups, RyLogicNode& parent, RyNode* values);

// Whether this field of its record tells where the outline has the node.
bool tellsPlace(const RyGroupHandler& groups, const RyLogicNode& node, int field);

// What an application writes directly into a record may move the node before the update that
// follows. The first remembers what told its place, and the second puts that into the old record,
// or what tells it now if it has moved.
void noteDirectWriting(RyGroupHandler& groups, RyLogicNode& node, RyNode& newValues);
void restoreBeforeDirectWriting(RyGroupHandler& groups, const RyLogicNode& node, GfDCUser& record);
// Before the update of a record, which may have no node: if others have got places directly as
// well, all find theirs together when it ends, as after a run of changes.
void joinDirectWriting(RyGroupHandler& groups, const RyLogicNode* node);

// Before a node is deleted whose children name it by its ID: they name its parent then. Otherwise
// the numbering does that; this is for children that the tree doesn't show below it.
void leaveChildrenToParent(RyGroupHandler& groups, const RyLogicNode& node);

}  // namespace app
