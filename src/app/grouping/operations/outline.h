#pragma once

#include <span>

#include "app/engine_names.h"
#include "app/grouping/operations/regrouping.h"
#include "vocabulary/node.h"

// Where the nodes of a hierarchy lie. What counts is the group tree. Records follow it: in their
// order (record_order.h), and in the fields that tell their places (place_fields.h), of which the
// structure codes are worked out when they are read (outline_codes.h). What others write into these
// fields is a wish: HierarchyPlacement finds the place that is meant, and the tree follows.
//
// A refusal changes nothing. Outside of the hierarchy state everything is refused.
namespace app {

class RyBarChart;
class RyGroupHandler;
class RyLogicNode;
class RyNode;
struct OutlinePlace;
struct TreeSpot;

// Puts a node where it is told, or at the end of the top without a reference. A node that is in the
// outline moves, with all below it. A leaf that gets a child becomes a summary node. What records
// tell of places stays as it is, so that this serves for loading. False if the node would get below
// itself.
bool insertNodeIntoHierarchy(RyGroupHandler& groups, RyLogicNode& node, const TreeSpot& spot);
// The same for people and programs that put it there: its record goes along, and all records tell
// their new places.
bool moveInOutline(RyGroupHandler& groups, RyLogicNode& node, const TreeSpot& spot);
// After somebody has written another place into its record, or has put it into the outline.
void tellPlace(RyGroupHandler& groups, RyLogicNode& node);
// Where a node will lie that goes there, when these nodes have left their places.
OutlinePlace placeAt(const RyGroupHandler& groups, const TreeSpot& spot,
                     std::span<RyLogicNode* const> leaving = {});

// Where a node gets that is dropped there. What a visitor moves never comes below a node that a
// filter hides.
bool mayTakeDrop(const RyGroupHandler& groups, RowDrop drop);
TreeSpot spotOfDrop(const RyGroupHandler& groups, RowDrop drop);

// Makes the node the last child of the sibling before it. False when there is none, or a handler of
// the event refuses.
bool outlineIndent(RyGroupHandler& groups, RyLogicNode& node, bool fireEvents = true);
// Puts the node behind its parent. The siblings that followed it become its last children.
bool outlineOutdent(RyGroupHandler& groups, RyLogicNode& node, bool fireEvents = true);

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
// the numbering does that; this is for children that the tree doesn't show below it. O(n).
void leaveChildrenToParent(RyGroupHandler& groups, const RyLogicNode& node);

// Numbers the whole outline anew, at the end of the change or when updates resume.
void updateStructureCodes(RyGroupHandler& groups);
// At once, if that has been asked for: new nodes find their places by the codes of others.
void settleStructureCodes(RyGroupHandler& groups);

// What updateGroupingOfNode, ungroupNode and removeGroup do in a hierarchy.
Regrouping followStructureData(RyGroupHandler& groups, RyLogicNode& node,
                               const GfDCUser* oldRecord);
void removeFromOutline(RyGroupHandler& groups, RyLogicNode& node);
void flattenOutlineGroup(RyGroupHandler& groups, RyBarGroup& group);

}  // namespace app
