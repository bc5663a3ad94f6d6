/*
 * Indents and outdents nodes, and tells where a dragged row would land. A step first lets an owed
 * layout happen, then looks for its place in the tree. If events are to be fired, the handler sees
 * the record with the proposed place and may refuse; the place is then looked up again before the
 * tree changes. Only visible neighbours count as targets, so that a step follows what is seen in
 * the chart.
 */
#include "app/grouping/operations/outline_moves.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "app/grouping/group_handler.h"
#include "app/grouping/operations/outline.h"
#include "app/grouping/operations/outline_layout.h"
#include "app/grouping/operations/proposed_place.h"
#include "app/grouping/rows/logic_node.h"
#include "app/grouping/tree/group_tree.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/decisions.h"
#include "app/model/chart/nodes/node_changes.h"
#include "app/model/document/project.h"
#include "app/model/records/carrier.h"
#include "app/model/records/place_fields.h"
#include "app/model/selection/record_events.h"

namespace app {
namespace {

// A holder that is the root has no entry, hence the test before it.
bool isBelowHidden(const GroupEntry& entry) {
  return !entry.holder->isRoot() && entry.holder->entry()->isHidden;
}

// The one before it, as a visitor sees them; null when that stands below a hidden one.
GroupEntry* siblingAbove(const GroupEntry& entry) {
  // Hidden siblings without rows are passed over: with A, a hidden B and C, the one above C is A.
  // If B has rows of its own, the search ends there and gives null, because what stands above C
  // then lies below a hidden node.
  GroupEntry* sibling = entry.previous();
  while (sibling && sibling->isHidden && sibling->rows(true) == 0) sibling = sibling->previous();
  return sibling && !sibling->isHidden ? sibling : nullptr;
}

enum class Step { indent, outdent };

// Where it takes the node; nothing when it can't be taken.
std::optional<TreeSpot> spotAfter(const RyGroupHandler& groups, const RyLogicNode& node,
                                  Step step) {
  const GroupEntry* const entry = outlineEntryOf(groups, node);
  if (!entry) return std::nullopt;
  if (step == Step::indent) {
    const GroupEntry* const sibling = siblingAbove(*entry);
    // Without a place given, the spot is that of the last child.
    return sibling ? std::optional(TreeSpot{sibling->node}) : std::nullopt;
  }
  const GroupEntry* const parent = entry->holder->entry();
  // A node at the top has no parent to leave. If the parent lies below a hidden node, the place
  // after it would too.
  if (!parent || isBelowHidden(*parent)) return std::nullopt;
  return TreeSpot{parent->node, TreePlace::after};
}

// Also when the handler throws, the node is where it was then.
bool isStepConfirmed(RyGroupHandler& groups, RyLogicNode& node, const TreeSpot& spot) {
  RyMultiProject& project = groups.tree().project();
  RyLogicNode* const leaving[] = {&node};
  const OutlinePlace place = placeAt(groups, spot, leaving);
  // A handler may delete the node or its new parent, so both are watched and asked for again after
  // the events.
  const Watched<RyLogicNode> watched(&node), parent(place.parent);
  const RyDCCarrier before(project, node);
  // Read before the handler runs, so that tellFormerPlace can tell whether codes have been renewed
  // since.
  const int timesRenewed = groups.tree().codes().timesRenewed();
  bool isConfirmed = false, isBoundForPlace = false;
  groups.getChart().decisions().whileDeciding([&] {
    {
      const ProposedPlace proposed(groups, node, place);
      // Declared after `proposed`, this runs before that is destroyed, on an exception as well.
      // The block closes before nodeChanged, so the proposal has ended by then.
      const OnExit end([&] {
        isBoundForPlace = proposed.end(&before, parent.get());
        if (isBoundForPlace) groups.tree().writtenPlaces().forget(node);
      });
      isConfirmed = confirmRecordChange(project, node, before, Modification::hierarchy) !=
                    EventStatus::refused;
    }
    if (watched.get()) groups.getChart().changes().nodeChanged(node, &before);
    if (!watched.get()) return;
    // A handler may have numbered the others, or moved the task and refused this step.
    const GroupEntry* const entry = outlineEntryOf(groups, node);
    // If a place is still noted as written, it is a wish of its own and has to stay.
    if (entry && !groups.tree().writtenPlaces().has(node))
      tellFormerPlace(groups, node, timesRenewed);
  });
  catchUpWithOutline(groups.getChart());  // the handler may have changed the outline
  return isConfirmed && isBoundForPlace;
}

// A step starts from what the changes before it, and its own handler, have made of the outline.
std::optional<TreeSpot> decideStep(RyGroupHandler& groups, RyLogicNode& node, Step step,
                                   bool fireEvents) {
  catchUpWithOutline(groups.getChart());
  const std::optional<TreeSpot> spot = spotAfter(groups, node, step);
  if (!spot || !fireEvents) return spot;
  // The events and the layout after them may have moved the sibling or parent that the first spot
  // names. The second look may also find no place, and then the step is dropped.
  return isStepConfirmed(groups, node, *spot) ? spotAfter(groups, node, step) : std::nullopt;
}

}  // namespace

bool mayTakeDrop(const RyGroupHandler& groups, RowDrop drop) {
  const TreeSpot spot = spotOfDrop(groups, drop);
  const GroupEntry* const reference =
      isOutline(groups) ? groups.tree().entryOf(spot.reference) : nullptr;
  // Beside a target below a hidden node there is no place to drop; inside the target there is.
  // Outside of an outline nothing speaks against a drop here.
  return !reference || spot.place == TreePlace::firstChild || !isBelowHidden(*reference);
}

TreeSpot spotOfDrop(const RyGroupHandler& groups, RowDrop drop) {
  // A row above the first counts as row 0. Where no entry is found, the drop goes to the end of
  // the top.
  const GroupEntry* const target = groups.tree().entryAtRow(std::max(drop.diagramRow, 0));
  if (!target) return {nullptr, TreePlace::lastChild};
  if (!drop.after) return {target->node, TreePlace::before};
  // Behind the row of an open parent come its children, so the drop becomes the first of them.
  // Behind a collapsed parent or a leaf it goes beside the target.
  const bool leadsInside =
      target->subgroup && target->subgroup->getArrangementState() != Arrangement::belowCollapsed;
  return {target->node, leadsInside ? TreePlace::firstChild : TreePlace::after};
}

bool outlineIndent(RyGroupHandler& groups, RyLogicNode& node, bool fireEvents) {
  const std::optional<TreeSpot> spot = decideStep(groups, node, Step::indent, fireEvents);
  if (!spot) return false;
  groups.change([&] {
    // Asked before the move, which makes the group. Only a parent made by this step has its flags
    // set as after expanding; one that was there before stays open or closed.
    const bool isNewParent = !spot->reference->getHeadedGroup();
    moveInOutline(groups, node, *spot);
    if (!isNewParent) return;
    RyBarGroup& parent = *spot->reference->getHeadedGroup();
    groups.tree().setFlags(parent, afterExpand(parent.flags(), {.keepArrangement = true}));
  });
  return true;
}

bool outlineOutdent(RyGroupHandler& groups, RyLogicNode& node, bool fireEvents) {
  const std::optional<TreeSpot> spot = decideStep(groups, node, Step::outdent, fireEvents);
  if (!spot) return false;
  groups.change([&] {
    // The siblings behind the node become its last children, in their order, and go along with it.
    // Outdenting 2.2 among 2.1 to 2.4 makes it 3, with the former 2.3 and 2.4 as 3.1 and 3.2. They
    // are listed first, because each move changes what next() gives.
    std::vector<RyLogicNode*> followers;
    for (const GroupEntry* next = groups.tree().entryOf(&node)->next(); next; next = next->next())
      followers.push_back(next->node);
    for (RyLogicNode* const follower : followers) {
      insertNodeIntoHierarchy(groups, *follower, {&node});
      nameParent(groups.tree(), *groups.tree().entryOf(follower));
    }
    // Comes last, so that the node takes its new children along.
    moveInOutline(groups, node, *spot);
  });
  return true;
}

}  // namespace app
