#include "app/grouping/operations/outline_layout.h"

#include <algorithm>
#include <vector>

#include "app/data/record.h"
#include "app/data/record_collection.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/operations/outline.h"
#include "app/grouping/rows/logic_node.h"
#include "app/grouping/tree/group_tree.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/decisions.h"
#include "app/model/chart/nodes/arrangement.h"
#include "app/model/chart/nodes/node_changes.h"
#include "app/model/chart/nodes/node_collections.h"
#include "app/model/chart/nodes/node_placement.h"
#include "app/model/chart/update_suspension.h"
#include "app/model/document/project.h"
#include "app/model/records/hierarchy_placement.h"
#include "app/model/records/logic_module.h"
#include "app/model/records/placing_order.h"
#include "app/model/records/records.h"

namespace app {
namespace {

HierarchyPlacement& placementOf(const RyGroupHandler& groups) {
  return groups.tree().project().getLogicModule().hierarchy();
}

uint64_t rankOf(const RyLogicNode* node) { return node->getRecord()->getRank(); }

enum class Placing { failed, done, tookCodeOfOther };

// Also those that belong below it now. Fails where the place depends on the order of all nodes.
Placing placeByData(RyGroupHandler& groups, RyLogicNode& node) {
  const bool isNew = !groups.holdsNode(node);
  if (!placementOf(groups).findsPlaceOfLateNode(node)) return Placing::failed;
  if (isNew) {
    RyBarChart& chart = groups.getChart();
    const bool isShown = chart.nodes().contains(node);
    isShown ? chart.placement().adoptNode(node) : chart.placement().leaveOut(node);
  }
  HierarchyPlacement& placement = placementOf(groups);
  const std::vector<Watched<RyLogicNode>> children = placement.childrenOfLateNode(node);
  const TreeSpot spot = placement.determineParent(node);
  if (spot.reference && !groups.holdsNode(*spot.reference)) return Placing::failed;
  // Of two with one code, that of the later record goes before.
  const bool takesCode = spot.place == TreePlace::before;
  if (takesCode && rankOf(spot.reference) > rankOf(&node)) return Placing::failed;
  if (!insertNodeIntoHierarchy(groups, node, spot)) return Placing::failed;
  for (const Watched<RyLogicNode>& child : children) {
    if (!child.get() || !groups.holdsNode(*child.get())) continue;
    const TreeSpot below = placement.determineParent(*child.get());
    if (below.place == TreePlace::before) return Placing::failed;  // another has its code
    insertNodeIntoHierarchy(groups, *child.get(), below);
  }
  return takesCode ? Placing::tookCodeOfOther : Placing::done;
}

// Alone: of nodes that share a code, all are numbered anew.
bool standsWhereItBelongs(const RyGroupHandler& groups, RyLogicNode& node) {
  HierarchyPlacement& placement = placementOf(groups);
  const GroupEntry& entry = *groups.tree().entryOf(&node);
  const GroupEntry* const above = entry.previous();
  const GroupEntry* const below = entry.next();
  const auto isTwin = [&](const GroupEntry* other) {
    return other && placement.haveSameCode(*other->node, node);
  };
  if (isTwin(above) || isTwin(below)) return false;
  const TreeSpot spot = placement.determineParent(node);
  return above ? spot.reference == above->node && spot.place == TreePlace::after
               : spot.reference == entry.holder->getNode() && spot.place == TreePlace::firstChild;
}

// A single place costs as much as the share of some nodes in a new layout.
bool areFew(const RyGroupHandler& groups, const std::vector<RyLogicNode*>& nodes) {
  constexpr int few = 16, nodesPerPlace = 16;
  const RyDataRecordCollection* const records =
      groups.tree().project().records().getRecordCollectionByContext(TableKind::mainData);
  return records &&
         std::ssize(nodes) <= std::max(few, records->getDataRecordCount() / nodesPerPlace);
}

// False when all have to be laid out anew, which also rights what this has done. That goes by the
// codes as they have been given, so none is counted here.
bool placeChangedNodes(RyGroupHandler& groups, std::vector<RyLogicNode*> changed) {
  if (!groups.getRoot() || changed.empty() || !areFew(groups, changed)) return false;
  std::ranges::sort(changed, {}, rankOf);
  changed = inPlacingOrder(groups.tree().project(), std::move(changed));
  bool areRight = false;
  groups.change([&] {
    areRight = std::ranges::all_of(changed, [&](RyLogicNode* node) {
      const bool isNew = !groups.holdsNode(*node);
      const Placing placing = placeByData(groups, *node);
      if (isNew && placing != Placing::failed) groups.getChart().changes().datesChanged(*node);
      return placing != Placing::failed;
    });
    // Where several have changed places, one may have looked for its own among others that were
    // still to move.
    areRight = areRight && std::ranges::all_of(changed, [&](RyLogicNode* node) {
                 return standsWhereItBelongs(groups, *node);
               });
  });
  return areRight;
}

}  // namespace

bool insertByData(RyGroupHandler& groups, RyLogicNode& node) {
  groups.tree().writtenPlaces().forget(node);  // it may have been written directly since
  const Placing placing = placeByData(groups, node);
  if (placing == Placing::tookCodeOfOther) updateStructureCodes(groups);
  return placing != Placing::failed;
}

void layOutChangedOutline(RyBarChart& chart) {
  RyGroupHandler& groups = chart.getGroupHandler();
  if (groups.getCurrentState() != RyBarGroupingState::hierarchy) return layOutWholeOutline(chart);
  if (chart.decisions().holdBack([&chart] { layOutChangedOutline(chart); })) return;
  groups.tree().codes().makeWay();  // after a decision, others may have moved since
  const std::vector<RyLogicNode*> changed = groups.tree().codes().letChildrenFollow();
  if (!placeChangedNodes(groups, changed)) layOutWholeOutline(chart);
}

void catchUpWithOutline(RyBarChart& chart) {
  if (!isOutline(chart.getGroupHandler()) || !chart.updates().isOwed(Update::outline)) return;
  chart.updates().cancel(Update::outline);
  layOutChangedOutline(chart);
}

void layOutWholeOutline(RyBarChart& chart) {
  RyGroupHandler& groups = chart.getGroupHandler();
  chart.updates().cancel(Update::dataFilter);
  if (groups.getCurrentState() != RyBarGroupingState::hierarchy) return relayoutAllNodes(chart);
  groups.tree().codes().letChildrenFollow();
  relayoutAllNodes(chart);
  if (placementOf(groups).isAmbiguous()) updateStructureCodes(groups);
}

}  // namespace app
