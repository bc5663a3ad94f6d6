#include "app/grouping/operations/outline.h"

#include <algorithm>
#include <memory>
#include <optional>
#include <ranges>
#include <vector>

#include "app/data/record.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/operations/group_finding.h"
#include "app/grouping/operations/outline_layout.h"
#include "app/grouping/rows/logic_node.h"
#include "app/grouping/tree/group_tree.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/node_changes.h"
#include "app/model/chart/nodes/node_placement.h"
#include "app/model/chart/update_suspension.h"
#include "app/model/document/consistency.h"
#include "app/model/document/project.h"
#include "app/model/document/scheduling.h"
#include "app/model/document/task_dates.h"
#include "app/model/records/carrier.h"
#include "app/model/records/hierarchy_placement.h"
#include "app/model/records/logic_module.h"
#include "app/model/records/place_fields.h"
#include "app/model/records/record_order.h"
#include "app/model/records/records.h"
#include "app/model/selection/record_events.h"
#include "app/settings/parameters.h"

namespace app {
namespace {

bool isOutline(const RyGroupHandler& groups) {
  return groups.getCurrentState() == RyBarGroupingState::hierarchy;
}

GroupEntry* outlineEntryOf(const RyGroupHandler& groups, const RyLogicNode& node) {
  return isOutline(groups) ? groups.tree().entryOf(&node) : nullptr;
}

HierarchyPlacement& hierarchyPlacementOf(const RyGroupHandler& groups) {
  return groups.tree().project().getLogicModule().hierarchy();
}

PlaceFields fieldsOf(const RyGroupHandler& groups) { return PlaceFields(groups.tree().project()); }

Text placeTextOf(const RyGroupHandler& groups, const GfDCUser& node) {
  return fieldsOf(groups).read(node);
}

// The group of the entry's node. For a leaf it is made, and the entry ends. A parent no longer
// shows dates of its own.
RyBarGroup& provideOutlineGroup(GroupTree& tree, GroupEntry& entry) {
  if (entry.subgroup) return *entry.subgroup;
  RyLogicNode& node = *entry.node;
  RyBarGroup& holder = *entry.holder;
  const int index = entry.index();
  tree.erase(entry);
  RyBarGroup& group = createGroup(
      tree, holder,
      {.node = node, .code = tree.handler().getGroupStringForDCUser(&node), .index = index});
  tree.handler().getChart().changes().datesChanged(node);
  return group;
}

// Then its own dates show again.
void makeLeafIfChildless(GroupTree& tree, RyBarGroup& group) {
  if (group.isRoot() || !group.entries().empty()) return;
  RyLogicNode& node = *group.getNode();
  RyBarGroup& holder = *group.entry()->holder;
  const int index = group.entry()->index();
  tree.erase(*group.entry());
  node.showOwnDates();
  tree.insertMember(holder, index, node);
  tree.handler().getChart().changes().datesChanged(node);
}

bool isBelowHidden(const GroupEntry& entry) {
  return !entry.holder->isRoot() && entry.holder->entry()->isHidden;
}

// The one before it, as a visitor sees them; null when that stands below a hidden one.
GroupEntry* siblingAbove(const GroupEntry& entry) {
  GroupEntry* sibling = entry.previous();
  while (sibling && sibling->isHidden && sibling->rows(true) == 0) sibling = sibling->previous();
  return sibling && !sibling->isHidden ? sibling : nullptr;
}

// At once, since the parent that its record names may be gone when the outline is numbered, and
// another node may have got its ID.
void nameParent(GroupTree& tree, GroupEntry& entry) {
  if (entry.node->isOnItsWay()) return;
  if (PlaceFields(tree.project()).writeParent(entry)) tree.touch(entry);
}

// Whether its record has got another parent during a run of changes, whose end moves it there.
bool isGoingElsewhere(const RyGroupHandler& groups, const RyLogicNode& node,
                      const RyLogicNode& parent) {
  const HierarchyPlacement& placement = hierarchyPlacementOf(groups);
  return placement.hasFormerCode(node) &&
         placeTextOf(groups, node) != placement.getParentID(parent);
}

// The children follow their parent, whose group is left empty.
void liftChildren(GroupTree& tree, RyBarGroup& group) {
  const int behind = group.entry()->index() + 1;
  while (GroupEntry* const child = group.entries().last()) {
    tree.move(*child, *group.entry()->holder, behind);
    if (!isGoingElsewhere(tree.handler(), *child->node, *group.getNode())) nameParent(tree, *child);
    takeRecordAlong(tree.handler().getChart(), *child->node);
  }
}

bool liesWithin(const GroupEntry& inner, const GroupEntry& outer) {
  const GroupEntry* entry = &inner;
  if (!outer.subgroup) return entry == &outer;
  while (entry && entry != &outer) entry = entry->holder->entry();
  return entry != nullptr;
}

// A code below the node's own former one.
bool namesOwnDescendant(const RyGroupHandler& groups, const GfDCUser& node, const GfDCUser& old) {
  const RyParameterData& parameters = groups.tree().project().getParameterData();
  if (parameters.getStructureType() != StructureType::hierarchy) return false;
  const auto codeOf = [&](const GfDCUser& object) {
    return hierarchyPlacementOf(groups).normalizeStructureCode(
        object.readEntry(parameters.getStructureCodeFieldID()).value_or(Text()));
  };
  return codeOf(node).starts_with(codeOf(old) + groups.getStructureCodeSeparator());
}

bool usesCodes(const RyGroupHandler& groups) {
  return groups.tree().project().getParameterData().getStructureType() == StructureType::hierarchy;
}

// In a run of changes. The change whose handler has made one comes after it, and before its layout.
bool isBeforeLayout(const RyGroupHandler& groups) {
  const UpdateSuspension& updates = groups.getChart().updates();
  return updates.isInRunOfChanges() || updates.isOwed(Update::outline);
}

// The layout that is still to come does it too.
void requestStructureCodes(RyGroupHandler& groups, OutlineCodes::Present present) {
  if (!isOutline(groups)) return;
  groups.tree().project().scheduling().scheduleProject();  // it knows whether phases have changed
  if (groups.getChart().updates().isOwed(Update::outline)) return;
  groups.change([&] { groups.tree().codes().request(present); });
}

// A step starts from what the changes before it have made of the outline.
void finishLayout(RyGroupHandler& groups) {
  UpdateSuspension& updates = groups.getChart().updates();
  if (!isOutline(groups) || !updates.isOwed(Update::outline)) return;
  updates.cancel(Update::outline);
  layOutChangedOutline(groups.getChart());
}

void restoreStructureData(const RyGroupHandler& groups, RyLogicNode& node, const GfDCUser& old) {
  const int field = fieldsOf(groups).deciding();
  if (field >= 0) copyFieldValue(groups.tree().project(), old, node, field);
  hierarchyPlacementOf(groups).updateCodeMapEntry(node);
}

enum class Step { indent, outdent };

// Where it takes the node; nothing when it can't be taken.
std::optional<TreeSpot> spotAfter(const RyGroupHandler& groups, const RyLogicNode& node,
                                  Step step) {
  const GroupEntry* const entry = outlineEntryOf(groups, node);
  if (!entry) return std::nullopt;
  if (step == Step::indent) {
    const GroupEntry* const sibling = siblingAbove(*entry);
    return sibling ? std::optional(TreeSpot{sibling->node}) : std::nullopt;
  }
  const GroupEntry* const parent = entry->holder->entry();
  if (!parent || isBelowHidden(*parent)) return std::nullopt;
  return TreeSpot{parent->node, TreePlace::after};
}

// Shows the application the code that the node is going to get. Writing it for good is left to the
// numbering, which reports it like all the others.
bool isStepConfirmed(RyGroupHandler& groups, RyLogicNode& node, const TreeSpot& spot) {
  RyMultiProject& project = groups.tree().project();
  const PlaceFields fields(project);
  RyLogicNode* const leaving[] = {&node};
  const Watched<RyLogicNode> watched(&node);
  const RyDCCarrier before(project, node);
  const auto placeOf = [&] { return placeAt(groups, {&node, TreePlace::before}).numbers; };
  const std::vector<int> place = placeOf();
  bool isConfirmed = false;
  groups.getChart().updates().whileDeciding([&] {
    if (usesCodes(groups)) fields.write(node, placeAt(groups, spot, leaving));
    {
      const OnExit restore([&] {
        if (watched.get() && usesCodes(groups)) fields.copy(before, node);
      });
      isConfirmed = confirmRecordChange(project, node, before, Modification::hierarchy) !=
                    EventStatus::refused;
    }
    if (watched.get()) groups.getChart().changes().nodeChanged(node, &before);
    // A handler may have given the node another place, and so another code.
    if (watched.get() && outlineEntryOf(groups, node) && placeOf() != place)
      tellPlace(groups, node);
  });
  finishLayout(groups);  // the handler may have changed the outline
  return isConfirmed;
}

// A step starts from what the changes before it, and its own handler, have made of the outline.
std::optional<TreeSpot> decideStep(RyGroupHandler& groups, RyLogicNode& node, Step step,
                                   bool fireEvents) {
  finishLayout(groups);
  const std::optional<TreeSpot> spot = spotAfter(groups, node, step);
  if (!spot || !fireEvents) return spot;
  return isStepConfirmed(groups, node, *spot) ? spotAfter(groups, node, step) : std::nullopt;
}

}  // namespace

OutlinePlace placeAt(const RyGroupHandler& groups, const TreeSpot& spot,
                     std::span<RyLogicNode* const> leaving) {
  const GroupTree& tree = groups.tree();
  const GroupEntry* const reference = tree.entryOf(spot.reference);
  const bool isBeside = spot.place == TreePlace::before || spot.place == TreePlace::after;
  const GroupEntry* above = reference && isBeside ? reference->holder->entry() : reference;
  const RyBarGroup* holder = above ? above->subgroup.get() : tree.root();
  int index = !holder || spot.place == TreePlace::firstChild ? 0 : holder->entries().size();
  if (reference && isBeside) index = reference->index() + (spot.place == TreePlace::after);

  OutlinePlace place{.parent = above ? above->node : nullptr};
  for (;; index = above->index(), holder = above->holder, above = holder->entry()) {
    const auto leavesBefore = [&](const RyLogicNode* node) {
      const GroupEntry* const entry = tree.entryOf(node);
      return entry && entry->holder == holder && entry->index() < index;
    };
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
  if (entry && reference && liesWithin(*reference, *entry)) return isBeside && reference == entry;

  groups.change([&] {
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
    makeLeafIfChildless(tree, former);
  });
  return true;
}

void tellPlace(RyGroupHandler& groups, RyLogicNode& node) {
  node.setOnItsWay(false);
  groups.tree().marks().set(groups.tree().entryOf(&node), Mark::codes);
  updateStructureCodes(groups);
}

bool moveInOutline(RyGroupHandler& groups, RyLogicNode& node, const TreeSpot& spot) {
  if (!isOutline(groups)) return false;
  const bool isPlaced = insertNodeIntoHierarchy(groups, node, spot);
  tellPlace(groups, node);
  nameParent(groups.tree(), *groups.tree().entryOf(&node));
  takeRecordAlong(groups.getChart(), node);
  return isPlaced;
}

bool waitsForLayout(RyGroupHandler& groups, RyLogicNode* changed, const GfDCUser* oldRecord) {
  UpdateSuspension& updates = groups.getChart().updates();
  const StructureType type = groups.tree().project().getParameterData().getStructureType();
  // A level tells the place only from the order of all nodes.
  if (type != StructureType::level && !isBeforeLayout(groups)) return false;
  std::optional<Text> formerCode;
  if (oldRecord) formerCode = placeTextOf(groups, *oldRecord);
  if (!updates.isOwed(Update::outline)) {
    std::optional<RyDCCarrier> given;
    if (changed) given.emplace(groups.tree().project(), *changed);
    if (oldRecord) restoreStructureData(groups, *changed, *oldRecord);
    groups.tree().codes().makeWay();
    if (oldRecord) formerCode = placeTextOf(groups, *changed);
    if (given) restoreStructureData(groups, *changed, *given);
  }
  if (!updates.defer(Update::outline)) return false;
  if (changed) hierarchyPlacementOf(groups).noteFormerCode(*changed, std::move(formerCode));
  return true;
}

void noteWholeRecord(RyGroupHandler& groups, RyLogicNode& parent, RyNode* values) {
  if (!isOutline(groups) || !groups.getChart().updates().isInRunOfChanges()) return;
  if (!parent.getHeadedGroup()) return;
  parent.provideOwnDates().forgetGiven();
  if (!values) return;
  RyMultiProject& project = groups.tree().project();
  const std::unique_ptr<RyNode> own = values->makeLooseCopy();
  RyDCCarrier changed(project, parent, *own);
  if (letShownDatesAgree(project, parent, changed, WrittenFields::all()) &&
      groups.getChart().getConsistencyHandler().checkRecord(parent, changed))
    parent.provideOwnDates().noteGiven(changed);
}

bool outlineIndent(RyGroupHandler& groups, RyLogicNode& node, bool fireEvents) {
  const std::optional<TreeSpot> spot = decideStep(groups, node, Step::indent, fireEvents);
  if (!spot) return false;
  groups.change([&] {
    GroupTree& tree = groups.tree();
    GroupEntry& sibling = *tree.entryOf(spot->reference);
    if (!sibling.subgroup) {
      RyBarGroup& parent = provideOutlineGroup(tree, sibling);
      tree.setFlags(parent, afterExpand(parent.flags(), {.keepArrangement = true}));
    }
    moveInOutline(groups, node, *spot);
  });
  return true;
}

bool outlineOutdent(RyGroupHandler& groups, RyLogicNode& node, bool fireEvents) {
  const std::optional<TreeSpot> spot = decideStep(groups, node, Step::outdent, fireEvents);
  if (!spot) return false;
  groups.change([&] {
    GroupTree& tree = groups.tree();
    std::vector<RyLogicNode*> followers;
    for (const GroupEntry* next = tree.entryOf(&node)->next(); next; next = next->next())
      followers.push_back(next->node);
    for (RyLogicNode* const follower : followers) {
      insertNodeIntoHierarchy(groups, *follower, {&node});
      nameParent(tree, *tree.entryOf(follower));
    }
    moveInOutline(groups, node, *spot);
  });
  return true;
}

void updateStructureCodes(RyGroupHandler& groups) {
  requestStructureCodes(groups, OutlineCodes::Present::areWrong);
}

void settleStructureCodes(RyGroupHandler& groups) {
  if (isOutline(groups)) groups.change([&] { groups.tree().codes().renew(); });
}

Regrouping followStructureData(RyGroupHandler& groups, RyLogicNode& node,
                               const GfDCUser* oldRecord) {
  GroupTree& tree = groups.tree();
  const bool isNew = !groups.holdsNode(node);
  if (!isNew) tree.touch(*tree.entryOf(&node));
  if (isNew) oldRecord = nullptr;
  const bool isChanged = oldRecord && placeTextOf(groups, node) != placeTextOf(groups, *oldRecord);
  if (!isNew && !isChanged) return Regrouping::stayed;
  if (waitsForLayout(groups, &node, oldRecord)) return Regrouping::stayed;

  if (isChanged && namesOwnDescendant(groups, node, *oldRecord)) {
    restoreStructureData(groups, node, *oldRecord);
    return Regrouping::refused;
  }
  const TreeSpot spot = hierarchyPlacementOf(groups).determineParent(node);
  if (insertNodeIntoHierarchy(groups, node, spot)) {
    tree.marks().set(tree.entryOf(&node), Mark::codes);
    const bool takesCodeOfOther = spot.place == TreePlace::before;
    if (!isNew || takesCodeOfOther) updateStructureCodes(groups);
    return Regrouping::placed;
  }
  restoreStructureData(groups, node, *oldRecord);
  return Regrouping::refused;
}

bool tellsPlace(const RyGroupHandler& groups, const RyLogicNode& node, int field) {
  return outlineEntryOf(groups, node) && fieldOfEntry(fieldsOf(groups).deciding()) == field;
}

void noteDirectWriting(RyGroupHandler& groups, RyLogicNode& node, RyNode& newValues) {
  if (!isOutline(groups)) return;
  const RyDCCarrier changed(groups.tree().project(), node, newValues);
  if (placeTextOf(groups, node) == placeTextOf(groups, changed)) return;
  groups.tree().codes().makeWay();
  hierarchyPlacementOf(groups).noteFormerCode(node, placeTextOf(groups, node));
}

void restoreBeforeDirectWriting(RyGroupHandler& groups, const RyLogicNode& node, GfDCUser& record) {
  if (!isOutline(groups)) return;
  HierarchyPlacement& placement = hierarchyPlacementOf(groups);
  const std::optional<Text> place = placement.getFormerCodeOf(node);
  // The end of a run of changes asks for it, too.
  if (!groups.getChart().updates().isOwed(Update::outline)) placement.forgetFormerCodeOf(node);
  record.writeEntry(fieldsOf(groups).deciding(), place.value_or(placeTextOf(groups, node)));
}

void joinDirectWriting(RyGroupHandler& groups, const RyLogicNode* node) {
  if (isOutline(groups) && hierarchyPlacementOf(groups).haveOthersFormerCodes(node))
    groups.getChart().updates().defer(Update::outline);
}

void leaveChildrenToParent(RyGroupHandler& groups, const RyLogicNode& node) {
  HierarchyPlacement& placement = hierarchyPlacementOf(groups);
  const bool isTreeComplete = !groups.getChart().updates().isOwed(Update::outline) &&
                              !groups.tree().project().getLogicModule().isLoading();
  if (!isOutline(groups) || isTreeComplete || placement.getParentID(node).empty()) return;
  const Text id = placement.getParentID(node);
  const Text parentID = placeTextOf(groups, node);
  const bool hasChildren = placement.renameParent(id, parentID == id ? Text() : parentID);
  RyBarChart& chart = groups.getChart();
  if (hasChildren && !groups.holdsNode(node) && !chart.updates().defer(Update::outline))
    layOutWholeOutline(chart);
}

bool mayTakeDrop(const RyGroupHandler& groups, RowDrop drop) {
  const TreeSpot spot = spotOfDrop(groups, drop);
  const GroupEntry* const reference =
      isOutline(groups) ? groups.tree().entryOf(spot.reference) : nullptr;
  return !reference || spot.place == TreePlace::firstChild || !isBelowHidden(*reference);
}

TreeSpot spotOfDrop(const RyGroupHandler& groups, RowDrop drop) {
  const GroupEntry* const target = groups.tree().entryAtRow(std::max(drop.diagramRow, 0));
  if (!target) return {nullptr, TreePlace::lastChild};
  if (!drop.after) return {target->node, TreePlace::before};
  const bool leadsInside =
      target->subgroup && target->subgroup->getArrangementState() != Arrangement::belowCollapsed;
  return {target->node, leadsInside ? TreePlace::firstChild : TreePlace::after};
}

void removeFromOutline(RyGroupHandler& groups, RyLogicNode& node) {
  GroupTree& tree = groups.tree();
  GroupEntry& entry = *tree.entryOf(&node);
  RyBarGroup& holder = *entry.holder;
  const bool wasParent = entry.subgroup != nullptr;
  std::vector<RyLogicNode*> children;
  if (wasParent) {
    for (const GroupEntry& child : entry.subgroup->entries()) children.push_back(child.node);
    liftChildren(tree, *entry.subgroup);
  }
  tree.erase(entry);
  makeLeafIfChildless(tree, holder);
  // A run of changes leaves the codes as they come, and its end finds the children their places.
  // Children that name their parent by its ID get another one to name.
  const bool inRun = isBeforeLayout(groups);
  if (inRun && wasParent && usesCodes(groups)) {
    waitsForLayout(groups);
    for (RyLogicNode* const child : children)
      hierarchyPlacementOf(groups).noteFormerCode(*child, placeTextOf(groups, *child));
  } else if (!inRun || wasParent) {
    requestStructureCodes(
        groups, inRun ? OutlineCodes::Present::areWrong : OutlineCodes::Present::haveGaps);
  }
}

void flattenOutlineGroup(RyGroupHandler& groups, RyBarGroup& group) {
  liftChildren(groups.tree(), group);
  makeLeafIfChildless(groups.tree(), group);
  updateStructureCodes(groups);
}

}  // namespace app
