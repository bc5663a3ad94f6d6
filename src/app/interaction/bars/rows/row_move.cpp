/*
 * Brings nodes to a target row in one of three ways: without groups, inside a group, or in an
 * outline. The constructor sorts them by row number and, for an outline, works out the spot and
 * the numbers of each. writeValues() then puts the values of the place into a record, and place()
 * later moves the accepted nodes, lining each up behind the one before. Nodes are held as Watched
 * because handlers may delete them in between, and the grouping state is compared with the one at
 * the start before anything is moved.
 */
#include "app/interaction/bars/rows/row_move.h"

#include <algorithm>

#include "app/grouping/group.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/operations/outline.h"
#include "app/grouping/operations/outline_moves.h"
#include "app/grouping/operations/regrouping.h"
#include "app/grouping/operations/related_tables.h"
#include "app/grouping/rows/logic_node.h"
#include "app/grouping/tree/group_tree.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/dates/node_dates.h"
#include "app/model/chart/decisions.h"
#include "app/model/chart/nodes/node_changes.h"
#include "app/model/chart/nodes/node_collections.h"
#include "app/model/chart/nodes/node_placement.h"
#include "app/model/chart/raster/diagram_rows.h"
#include "app/model/document/node_calendars.h"
#include "app/model/document/project.h"
#include "app/model/records/carrier.h"
#include "app/model/records/place_fields.h"
#include "app/model/records/record_order.h"
#include "app/model/records/records.h"

namespace app {
namespace {

void leaveOutDescendants(const RyGroupHandler& groups, std::vector<RyLogicNode*>& nodes) {
  const std::unordered_set<const RyLogicNode*> all(nodes.begin(), nodes.end());
  std::erase_if(nodes, [&](const RyLogicNode* node) {
    // Climbs from the parent, not from the node itself, to the nearest ancestor that is in the
    // set. If A and its grandchild C are taken but not B between them, C passes B, meets A and is
    // left out. The set is a copy, as erase_if() shifts the vector meanwhile.
    do node = groups.getParentOf(*node);
    while (node && !all.contains(node));
    return node != nullptr;
  });
}

}  // namespace

RowMove::RowMove(RyBarChart& chart, RowTarget target, std::vector<RyLogicNode*> nodes,
                 const Parents& parents)
    : chart_(chart), grouping_(chart.getGroupingState()), target_(std::move(target)) {
  const bool inOutline = grouping_ == RyBarGroupingState::hierarchy;
  if (inOutline) leaveOutDescendants(chart.getGroupHandler(), nodes);
  chart.placement().sortNodesByRowNumber(nodes);
  for (RyLogicNode* const node : nodes) {
    indexOf_[node] = travellers_.size();
    Traveller& traveller = travellers_.emplace_back(Traveller{node});
    // Only nodes that are already in indexOf_ can be found, and at() throws for others, so a new
    // parent has to sort ahead of its children.
    if (const auto parent = parents.find(node); parent != parents.end() && parent->second)
      traveller.parent = indexOf_.at(parent->second);
  }
  if (!inOutline) return;
  findOutlineSpot();
  numberTravellers();
}

std::vector<RyLogicNode*> RowMove::nodes() const {
  std::vector<RyLogicNode*> nodes;
  for (const Traveller& traveller : travellers_) nodes.push_back(traveller.node.get());
  return nodes;
}

void RowMove::findOutlineSpot() {
  RyGroupHandler& groups = chart_.getGroupHandler();
  // The target counts rows of the raster, the outline those of the diagram, hence the subtraction.
  // Every side but above counts as after.
  const TreeSpot spot =
      spotOfDrop(groups, {.diagramRow = target_.row - chart_.rows().getFirstDiagramRow(),
                          .after = target_.side != RowSide::above});
  reference_ = spot.reference;
  placeAtReference_ = spot.place;
  OutlinePlace first = placeAt(groups, spot, nodes());
  parent_ = first.parent;
  firstNumbers_ = std::move(first.numbers);
}

// The nearest one above it that the application has not refused.
RyLogicNode* RowMove::newParentOf(const Traveller& traveller) const {
  // With new nodes A over B over C, C goes below A once B is gone. When A is gone as well, the
  // answer is null, and the parent at the target takes over.
  for (auto above = traveller.parent; above; above = travellers_[*above].parent)
    if (RyLogicNode* const parent = travellers_[*above].node.get()) return parent;
  return nullptr;
}

RyLogicNode* RowMove::parentAtTarget() const {
  RyLogicNode* const reference = reference_.get();
  // While the reference exists, its place is worked out anew on each call, so the answer follows
  // changes that the outline has seen since the drop.
  return reference ? placeAt(chart_.getGroupHandler(), {reference, placeAtReference_}).parent
                   : parent_.get();  // a handler has deleted the other
}

OutlinePlace RowMove::placeOf(const Traveller& traveller) const {
  RyLogicNode* const newParent = newParentOf(traveller);
  return {newParent ? newParent : parentAtTarget(), traveller.numbers};
}

void RowMove::numberTravellers() {
  std::unordered_map<const RyLogicNode*, int> childrenOf;
  for (Traveller& traveller : travellers_) {
    if (!traveller.node.get()) continue;
    const RyLogicNode* const parent = newParentOf(traveller);
    // Counts the siblings so far, with null standing for the level of the drop. If firstNumbers_
    // is 2, 3, the first node there gets 2, 3 and the second 2, 4, while two children of the first
    // get 2, 3, 1 and 2, 3, 2. A parent has its numbers by then because it comes earlier in the
    // list.
    const int before = childrenOf[parent]++;
    if (parent) {
      traveller.numbers = travellers_[indexOf_.at(parent)].numbers;
      traveller.numbers.push_back(before + 1);
    } else {
      traveller.numbers = firstNumbers_;
      traveller.numbers.back() += before;
    }
  }
}

// Values

Modification RowMove::writeValues(RyLogicNode& node) {
  switch (grouping_) {
    case RyBarGroupingState::grouping:
      return writeGroupValues(node);
    case RyBarGroupingState::hierarchy:
      return writeStructureFields(node);
    case RyBarGroupingState::none:
      break;
  }
  return Modification::none;
}

Modification RowMove::writeGroupValues(RyLogicNode& node) const {
  RyGroupHandler& groups = chart_.getGroupHandler();
  const RyBarGroup* const group = target_.group.get();
  if (!group || group == groups.getMappedGroupForNode(&node)) return Modification::none;
  // Outside of all groups, a name that leads to none stays.
  if (group->isRoot() && group == findGroupForRecord(groups, node)) return Modification::none;
  const bool isNew = !groups.holdsNode(node);
  copyGroupValues(groups, node, *group);
  if (isNew) chart_.getProject().records().provideOwnID(*node.getRecord());
  return Modification::changedGroup;
}

Modification RowMove::writeStructureFields(RyLogicNode& node) {
  Traveller& traveller = travellers_[indexOf_.at(&node)];
  const OutlinePlace place = placeOf(traveller);
  // The proposal is kept with the traveller so that takeBackStructureFields() can end it later.
  traveller.proposed.emplace(chart_.getGroupHandler(), node, place);
  const bool keepsParent = place.parent == chart_.getGroupHandler().getParentOf(node);
  return Modification::hierarchy | (keepsParent ? Modification::none : Modification::changedGroup);
}

void RowMove::takeBackStructureFields(const RyLogicNode& node, const GfDCUser* before) const {
  const auto found = indexOf_.find(&node);
  if (found == indexOf_.end()) return;
  const Traveller& traveller = travellers_[found->second];
  if (traveller.proposed) traveller.proposed->end(before, placeOf(traveller).parent);
}

const GfCalendar* calendarInGroup(RyBarChart& chart, RyDCCarrier&& values,
                                  const RyBarGroup& group) {
  copyGroupValues(chart.getGroupHandler(), values, group);
  return chart.getProject().nodeCalendars().getEngineCalendar(&values);
}

// Rows

void RowMove::place(const std::unordered_set<const RyLogicNode*>& accepted) {
  if (grouping_ == RyBarGroupingState::hierarchy) return placeInOutline(accepted);
  if (chart_.getGroupingState() != grouping_) return;  // a handler has done away with the place
  RyLogicNode* previous = nullptr;
  for (const Traveller& traveller : travellers_) {
    RyLogicNode* const node = traveller.node.get();
    if (!accepted.contains(node)) continue;
    if (!chart_.nodes().contains(*node)) continue;
    if (grouping_ == RyBarGroupingState::none) {
      placeUngrouped(*node, previous);
    } else if (isInTargetGroup(*node)) {
      placeInGroup(*node, previous);
    } else {
      continue;
    }
    takeRecordAlong(chart_, *node);
    // A node that was refused, deleted or sent to another group does not get here, so the next one
    // lines up behind the last that passed.
    previous = node;
  }
}

void RowMove::placeUngrouped(RyLogicNode& node, const RyLogicNode* previous) const {
  NodePlacement& placement = chart_.placement();
  const RyLogicNode* const neighbour = previous ? previous : target_.owner.get();
  const int row = neighbour ? placement.positionOf(*neighbour).value_or(target_.row) : target_.row;
  std::optional<Placement> newRow;
  // A free target row is taken as it is, without a new one. If row 5 is occupied and the side is
  // below, the first node gets a new row after 5, and the second one after the first, whose
  // position is looked up again since rows may have shifted.
  if (previous || !placement.isRowFreeFor(node, row)) {
    newRow = previous || target_.side == RowSide::below ? Placement::after : Placement::before;
  }
  placement.moveNodeToRow(node, row, newRow);
}

bool RowMove::isInTargetGroup(const RyLogicNode& node) const {
  const RyBarGroup* const group = target_.group.get();
  return group &&
         chart_.getGroupHandler().getMappedGroupForNode(&node, /*rootIfMissing=*/true) == group;
}

void RowMove::placeInGroup(RyLogicNode& node, const RyLogicNode* previous) const {
  RyGroupHandler& groups = chart_.getGroupHandler();
  const RyBarGroup* const group = target_.group.get();
  const bool hasRows = group->haveNodesOwnRows();
  // Without rows of their own, the nodes of a group have no order to keep, so each is dropped
  // after the owner of the target row instead of after the previous node.
  const RyLogicNode* const neighbour = previous && hasRows ? previous : target_.owner.get();
  const GroupEntry* const entry = groups.tree().entryOf(neighbour);
  if (!entry || !isInTargetGroup(*neighbour)) return;
  const int row = groups.tree().rowOf(*entry);
  if (row == RyBarGroup::kNoRow) return;
  const bool after = previous || !hasRows || target_.side == RowSide::below;
  dropNode(groups, node, {.diagramRow = row, .after = after});
}

// Hidden ones have a place there, too. What handlers have done to the outline comes first, and all
// records tell what it has then.
void RowMove::placeInOutline(const std::unordered_set<const RyLogicNode*>& accepted) const {
  RyGroupHandler& groups = chart_.getGroupHandler();
  std::unordered_set<const RyLogicNode*> bound;
  for (const Traveller& traveller : travellers_) {
    RyLogicNode* const node = traveller.node.get();
    if (!node) continue;
    // Noted before the outline is brought up to date below. Nodes without a written place are not
    // moved later; they just take their records along.
    if (groups.tree().writtenPlaces().has(*node)) bound.insert(node);
    tellPlace(groups, *node);
  }
  chart_.decisions().makeUpForHandlers();
  if (chart_.getGroupingState() != grouping_) return;  // a handler has done away with the place

  RyLogicNode* previous = nullptr;
  for (const Traveller& traveller : travellers_) {
    RyLogicNode* const node = traveller.node.get();
    if (!accepted.contains(node)) continue;
    if (!bound.contains(node)) {
      takeRecordAlong(chart_, *node);
      continue;
    }
    moveInOutline(groups, *node, spotFor(traveller, previous));
    // Children of new nodes do not count here. After A and its child A1, the next node B goes
    // after A, not after A1.
    if (!newParentOf(traveller)) previous = node;
  }
}

TreeSpot RowMove::spotFor(const Traveller& traveller, RyLogicNode* previous) const {
  if (RyLogicNode* const newParent = newParentOf(traveller)) return {newParent};
  // Later nodes follow the previous one, so the reference serves just the first. If that has been
  // deleted, the parent found at the drop is what remains.
  if (previous) return {previous, TreePlace::after};
  if (reference_.get()) return {reference_.get(), placeAtReference_};
  return {parent_.get()};
}

}  // namespace app
