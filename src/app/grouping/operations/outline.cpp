/*
 * Keeps the tree of a hierarchy in shape while nodes are put in, moved and taken out. A leaf that
 * gets a child is swapped for a group at the same index, and a group that loses its last child is
 * swapped back. Moving functions work on the tree first, then let the records name their parents
 * and ask for new structure codes. Written places, noted in the tree, are wishes that others have
 * put into records; as long as one is noted, the parent isn't written over it.
 */
#include "app/grouping/operations/outline.h"

#include <algorithm>
#include <ranges>
#include <vector>

#include "app/grouping/display/state_fields.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/operations/group_finding.h"
#include "app/grouping/operations/outline_records.h"
#include "app/grouping/rows/logic_node.h"
#include "app/grouping/tree/group_tree.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/node_changes.h"
#include "app/model/chart/nodes/node_placement.h"
#include "app/model/chart/update_suspension.h"
#include "app/model/document/project.h"
#include "app/model/records/hierarchy_placement.h"
#include "app/model/records/logic_module.h"
#include "app/model/records/place_fields.h"
#include "app/model/records/record_order.h"
#include "app/settings/parameters.h"

namespace app {
namespace {

// A task and a phase have different layers. In a folded phase nobody else gives them, and the time
// scale has to reach it there, too.
void renewBar(GroupTree& tree, RyLogicNode& node) {
  RyBarChart& chart = tree.handler().getChart();
  if (chart.placement().isInChart(node)) {
    writeStateFields(tree, *tree.entryOf(&node));
    chart.placement().adoptNode(node);
  }
  chart.changes().datesChanged(node);
}

// The group of the entry's node. For a leaf it is made, and the entry ends. A parent no longer
// shows dates of its own.
RyBarGroup& provideOutlineGroup(GroupTree& tree, GroupEntry& entry) {
  if (entry.subgroup) return *entry.subgroup;
  RyLogicNode& node = *entry.node;
  RyBarGroup& holder = *entry.holder;
  // Node, holder and index are read before the entry is erased, since the new group takes the same
  // place: a leaf at index 3 becomes a group at index 3.
  const int index = entry.index();
  tree.erase(entry);
  tree.project().getLogicModule().hierarchy().provideParentID(node);
  RyBarGroup& group = createGroup(
      tree, holder,
      {.node = node, .code = tree.handler().getGroupStringForDCUser(&node), .index = index});
  renewBar(tree, node);
  return group;
}

// Then its own dates show again.
void makeLeafIfChildless(GroupTree& tree, RyBarGroup& group) {
  // The reverse of provideOutlineGroup. The root has neither entry nor node to turn into a leaf,
  // so it stays even when empty. The entry owns the group, so all that is needed later is read
  // before the erasure.
  if (group.isRoot() || !group.entries().empty()) return;
  RyLogicNode& node = *group.getNode();
  RyBarGroup& holder = *group.entry()->holder;
  const int index = group.entry()->index();
  tree.erase(*group.entry());
  node.showOwnDates();
  tree.insertMember(holder, index, node);
  renewBar(tree, node);
}

// Whether its record has got another parent already, and the outline has yet to follow.
bool isGoingElsewhere(const RyGroupHandler& groups, const RyLogicNode& node,
                      const RyLogicNode& parent) {
  return groups.tree().writtenPlaces().has(node) &&
         !PlaceFields(groups.tree().project()).isBelow(node, &parent);
}

void writeParent(GroupTree& tree, GroupEntry& entry) {
  if (PlaceFields(tree.project()).writeParent(entry)) tree.touch(entry);
}

// The children follow their parent, whose group is left empty.
void liftChildren(GroupTree& tree, RyBarGroup& group) {
  const int behind = group.entry()->index() + 1;
  // Taking the last child each time and putting it at the same index keeps their order. With the
  // group at 2 and children A, B, C, first C goes to 3, then B to 3, then A to 3, which leaves A,
  // B, C at 3, 4, 5.
  while (GroupEntry* const child = group.entries().last()) {
    tree.move(*child, *group.entry()->holder, behind);
    // A child whose record already names a parent elsewhere keeps that wish; the others name the
    // one they have now.
    if (!isGoingElsewhere(tree.handler(), *child->node, *group.getNode()))
      writeParent(tree, *child);
    takeRecordAlong(tree.handler().getChart(), *child->node);
  }
}

bool liesWithin(const GroupEntry& inner, const GroupEntry& outer) {
  const GroupEntry* entry = &inner;
  // A leaf holds nothing but itself, which spares the climb. For a group, the climb from `inner`
  // ends at `outer` or, above the top level, at null; an entry counts as lying within itself.
  if (!outer.subgroup) return entry == &outer;
  while (entry && entry != &outer) entry = entry->holder->entry();
  return entry != nullptr;
}

// A layout that is still to come does it too, or first.
void requestStructureCodes(RyGroupHandler& groups, OutlineCodes::Present present) {
  if (!isOutline(groups)) return;
  OutlineCodes& codes = groups.tree().codes();
  // With no layout owed, the request is made within a change. With one owed, it is only noted, and
  // only where parents' IDs or levels tell the places: where codes do, the layout has to read them
  // as they were given.
  if (!groups.getChart().updates().isOwed(Update::outline)) {
    groups.change([&] { codes.request(present); });
  } else if (!usesCodes(groups)) {
    codes.request(present);
  }
}

}  // namespace

bool isOutline(const RyGroupHandler& groups) {
  return groups.getCurrentState() == RyBarGroupingState::hierarchy;
}

GroupEntry* outlineEntryOf(const RyGroupHandler& groups, const RyLogicNode& node) {
  return isOutline(groups) ? groups.tree().entryOf(&node) : nullptr;
}

bool usesCodes(const RyGroupHandler& groups) {
  return groups.tree().project().getParameterData().getStructureType() == StructureType::hierarchy;
}

bool isBeforeLayout(const RyGroupHandler& groups) {
  const UpdateSuspension& updates = groups.getChart().updates();
  return updates.isInRunOfChanges() || updates.isOwed(Update::outline);
}

OutlinePlace placeAt(const RyGroupHandler& groups, const TreeSpot& spot,
                     std::span<RyLogicNode* const> leaving) {
  const GroupTree& tree = groups.tree();
  const GroupEntry* const reference = tree.entryOf(spot.reference);
  const bool isBeside = spot.place == TreePlace::before || spot.place == TreePlace::after;
  // Beside the reference, its parent is the one above; otherwise the reference itself is. A
  // reference that is still a leaf has no group, so the node would be number 1 in it.
  const GroupEntry* above = reference && isBeside ? reference->holder->entry() : reference;
  const RyBarGroup* holder = above ? above->subgroup.get() : tree.root();
  int index = !holder || spot.place == TreePlace::firstChild ? 0 : holder->entries().size();
  if (reference && isBeside) index = reference->index() + (spot.place == TreePlace::after);

  OutlinePlace place{.parent = above ? above->node : nullptr};
  // Climbs from the new place to the top and collects one number per level. Index and holder are
  // taken from `above` before it moves up itself.
  for (;; index = above->index(), holder = above->holder, above = holder->entry()) {
    const auto leavesBefore = [&](const RyLogicNode* node) {
      const GroupEntry* const entry = tree.entryOf(node);
      return entry && entry->holder == holder && entry->index() < index;
    };
    // Indexes count from 0, numbers from 1, less the leaving nodes that stand before the place in
    // the same holder. After a reference at index 2, whose parent is at index 0 of the top, this
    // gives 4, then 1, reversed to 1, 4. If a node at index 1 beside the reference leaves, it is
    // 1, 3.
    place.numbers.push_back(1 + index - std::ranges::count_if(leaving, leavesBefore));
    if (!above) break;
  }
  std::ranges::reverse(place.numbers);
  return place;
}

bool insertNodeIntoHierarchy(RyGroupHandler& groups, RyLogicNode& node, const TreeSpot& spot) {
  if (!isOutline(groups)) return false;
  GroupTree& tree = groups.tree();
  RyBarGroup& root = tree.provideRoot();
  GroupEntry* const entry = tree.entryOf(&node);
  GroupEntry* const reference = tree.entryOf(spot.reference);
  const bool isBeside = spot.place == TreePlace::before || spot.place == TreePlace::after;
  // Before or after itself is where the node is already, which counts as done. Any other place
  // within its own subtree is refused, as the node would end up below itself.
  if (entry && reference && liesWithin(*reference, *entry)) return isBeside && reference == entry;

  groups.change([&] {
    // For a leaf, provideOutlineGroup erases the entry that `reference` points to. From here on it
    // is followed only when the node goes beside it, where no group is made.
    RyBarGroup& holder = !reference ? root
                         : isBeside ? *reference->holder
                                    : provideOutlineGroup(tree, *reference);
    int index = spot.place == TreePlace::firstChild ? 0 : holder.entries().size();
    if (reference && isBeside) index = reference->index() + (spot.place == TreePlace::after);
    if (!entry) {
      if (tree.isOnDisplay()) groups.getChart().placement().takeNodeOut(node);
      tree.insertMember(holder, index, node);
      return;
    }
    RyBarGroup& former = *entry->holder;
    tree.move(*entry, holder, index);
    // Only after the move can the former holder be empty. After a move within one holder it still
    // has the node and stays a group.
    makeLeafIfChildless(tree, former);
  });
  return true;
}

void nameParent(GroupTree& tree, GroupEntry& entry) {
  if (!tree.writtenPlaces().has(*entry.node)) writeParent(tree, entry);
}

void tellPlace(RyGroupHandler& groups, RyLogicNode& node) {
  groups.tree().writtenPlaces().forget(node);
  groups.tree().marks().set(groups.tree().entryOf(&node), Mark::codes);
  updateStructureCodes(groups);
}

void tellFormerPlace(RyGroupHandler& groups, RyLogicNode& node, int timesRenewed) {
  const OutlineCodes& codes = groups.tree().codes();
  const bool areOthersCounted = codes.areRequested() || codes.timesRenewed() != timesRenewed;
  areOthersCounted ? tellPlace(groups, node) : groups.tree().writtenPlaces().forget(node);
}

bool moveInOutline(RyGroupHandler& groups, RyLogicNode& node, const TreeSpot& spot) {
  if (!isOutline(groups)) return false;
  // Asked before the insertion, after which the node is held in any case.
  const bool isNew = !groups.holdsNode(node);
  const bool isPlaced = insertNodeIntoHierarchy(groups, node, spot);
  // This drops the written place, so it has to come before nameParent, which leaves a record alone
  // while a place is noted for it. The node has an entry even after a refusal, because in an
  // outline only a node that is already there can be refused.
  tellPlace(groups, node);
  nameParent(groups.tree(), *groups.tree().entryOf(&node));
  takeRecordAlong(groups.getChart(), node);
  if (isNew && !usesCodes(groups)) {  // a handler may have named it as a parent already
    groups.tree().project().getLogicModule().hierarchy().updateCodeMapEntry(node);
    takeChildrenThatWait(groups, node);
  }
  return isPlaced;
}

void updateStructureCodes(RyGroupHandler& groups) {
  requestStructureCodes(groups, OutlineCodes::Present::areWrong);
}

void settleStructureCodes(RyGroupHandler& groups) {
  if (isOutline(groups)) groups.change([&] { groups.tree().codes().renew(); });
}

void removeFromOutline(RyGroupHandler& groups, RyLogicNode& node) {
  GroupTree& tree = groups.tree();
  GroupEntry& entry = *tree.entryOf(&node);
  RyBarGroup& holder = *entry.holder;
  const bool wasParent = entry.subgroup != nullptr;
  std::vector<RyLogicNode*> children;
  if (wasParent) {
    // Listed before they are lifted, because afterwards they stand among the other members of the
    // holder.
    for (const GroupEntry& child : entry.subgroup->entries()) children.push_back(child.node);
    liftChildren(tree, *entry.subgroup);
  }
  tree.erase(entry);
  // Lifted children are in the holder by now, so it turns into a leaf only if the removed node had
  // none and was its last member.
  makeLeafIfChildless(tree, holder);
  // A run of changes leaves the codes as they come, and its end finds the children their places.
  // Children that name their parent by its ID get another one to name, and others another level.
  const bool inRun = isBeforeLayout(groups);
  if (inRun && wasParent && usesCodes(groups)) {
    waitsForLayout(groups);
    const PlaceFields fields(tree.project());
    for (RyLogicNode* const child : children)
      tree.writtenPlaces().note(*child, fields.read(*child));
  } else if (!inRun || wasParent) {
    using enum OutlineCodes::Present;
    // Outside of a run, or for a parent whose children go by IDs or levels, codes are requested.
    // They count as wrong only in the case of such a parent, and otherwise just have gaps. A leaf
    // that is removed in a run requests nothing.
    requestStructureCodes(groups, wasParent && !usesCodes(groups) ? areWrong : haveGaps);
  }
}

void flattenOutlineGroup(RyGroupHandler& groups, RyBarGroup& group) {
  // The group needs an entry to lift its children to, so the root must not be passed. Once
  // emptied, it becomes a leaf, and `group` is gone after that.
  liftChildren(groups.tree(), group);
  makeLeafIfChildless(groups.tree(), group);
  updateStructureCodes(groups);
}

}  // namespace app
