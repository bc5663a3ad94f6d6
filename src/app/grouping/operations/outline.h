#pragma once

#include <span>

#include "app/engine_names.h"
#include "vocabulary/node.h"

// Where the nodes of a hierarchy lie. What counts is the group tree. Records follow it: in their
// order (record_order.h), and in the fields that tell their places (place_fields.h), of which the
// structure codes are worked out when they are read (outline_codes.h). What others write into these
// fields is a wish: HierarchyPlacement finds the place that is meant, and the tree follows.
//
// A refusal changes nothing. Outside of the hierarchy state everything is refused.
namespace app {

class GroupEntry;
class GroupTree;
class RyBarGroup;
class RyGroupHandler;
class RyLogicNode;
struct OutlinePlace;

// Where a node goes: beside or below `reference`, or at the top without one.
struct TreeSpot {
  RyLogicNode* reference = nullptr;
  TreePlace place = TreePlace::lastChild;
};

bool isOutline(const RyGroupHandler& groups);
// Whether codes tell the places, rather than the IDs of parents or levels.
bool usesCodes(const RyGroupHandler& groups);
// In a run of changes. The change whose handler has made one comes after it, and before its layout.
bool isBeforeLayout(const RyGroupHandler& groups);
GroupEntry* outlineEntryOf(const RyGroupHandler& groups, const RyLogicNode& node);

// Puts a node where it is told, or at the end of the top without a reference. A node that is in the
// outline moves, with all below it. A leaf that gets a child becomes a summary node. What records
// tell of places stays as it is, so that this serves for loading. False if the node would get below
// itself.
bool insertNodeIntoHierarchy(RyGroupHandler& groups, RyLogicNode& node, const TreeSpot& spot);
// The same for people and programs that put it there: its record goes along, and all records tell
// their new places.
bool moveInOutline(RyGroupHandler& groups, RyLogicNode& node, const TreeSpot& spot);
// At once, since the parent that its record names may be gone when the outline is numbered, and
// another node may have got its ID.
void nameParent(GroupTree& tree, GroupEntry& entry);
// After somebody has written another place into its record, or has put it into the outline.
void tellPlace(RyGroupHandler& groups, RyLogicNode& node);
// After a move was refused and the record tells its former place again. The codes stay as they are,
// unless others have been counted since, when `timesRenewed` was read, or are about to be.
void tellFormerPlace(RyGroupHandler& groups, RyLogicNode& node, int timesRenewed);
// Where a node will lie that goes there, when these nodes have left their places.
OutlinePlace placeAt(const RyGroupHandler& groups, const TreeSpot& spot,
                     std::span<RyLogicNode* const> leaving = {});

// Numbers the whole outline anew, at the end of the change or when updates resume.
void updateStructureCodes(RyGroupHandler& groups);
// At once, if that has been asked for: new nodes find their places by the codes of others.
void settleStructureCodes(RyGroupHandler& groups);

// What ungroupNode and removeGroup do in a hierarchy.
void removeFromOutline(RyGroupHandler& groups, RyLogicNode& node);
void flattenOutlineGroup(RyGroupHandler& groups, RyBarGroup& group);

}  // namespace app
