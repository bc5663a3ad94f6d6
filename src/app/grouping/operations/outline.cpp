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

// With its code, its parent's ID or its level, as the structure type says.
int placeFieldOf(const RyGroupHandler& groups) {
  const RyParameterData& parameters = groups.tree().project().getParameterData();
  switch (parameters.getStructureType()) {
    case StructureType::hierarchy:
      return parameters.getStructureCodeFieldID();
    case StructureType::level:
      return parameters.getEncryptedYcDCEntry(PseudoField::level);
    case StructureType::parentChild:
      return parameters.getEncryptedYcDCEntry(PseudoField::wbsParent);
    default:
      return kNoField;
  }
}

Text placeTextOf(const RyGroupHandler& groups, const GfDCUser& node) {
  return node.readEntry(placeFieldOf(groups)).value_or(Text());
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
  const int field = placeFieldOf(groups);
  if (field >= 0) copyFieldValue(groups.tree().project(), old, node, field);
  hierarchyPlacementOf(groups).updateCodeMapEntry(node);
}

// Its number in its group, and those of its ancestors in theirs.
std::vector<int> placeInOutline(const GroupEntry* entry) {
  std::vector<int> place;
  for (; entry; entry = entry->holder->entry()) place.push_back(entry->index());
  return place;
}

Text codeAfter(const RyGroupHandler& groups, const RyLogicNode& node, CodeStep step) {
  if (step == CodeStep::outdent)
    return computeStructureCode(placeTextOf(groups, node), step,
                                groups.getStructureCodeSeparator());
  const GroupEntry& parent = *siblingAbove(*outlineEntryOf(groups, node));
  return placeTextOf(groups, *parent.node) + groups.getStructureCodeSeparator() + u'1';
}

// Shows the application the code that the node is going to get. Writing it for good is left to the
// numbering, which reports it like all the others.
bool isStepConfirmed(RyGroupHandler& groups, RyLogicNode& node, CodeStep step) {
  RyMultiProject& project = groups.tree().project();
  const Watched<RyLogicNode> watched(&node);
  const RyDCCarrier before(project, node);
  const std::vector<int> place = placeInOutline(outlineEntryOf(groups, node));
  const int field = usesCodes(groups) ? placeFieldOf(groups) : kNoField;
  bool isConfirmed = false;
  groups.getChart().updates().whileDeciding([&] {
    if (field >= 0) node.writeEntry(field, codeAfter(groups, node, step));
    {
      const OnExit restore([&] {
        if (watched.get() && field >= 0) copyFieldValue(project, before, node, field);
      });
      isConfirmed = confirmRecordChange(project, node, before, Modification::hierarchy) !=
                    EventStatus::refused;
    }
    if (watched.get()) groups.getChart().changes().nodeChanged(node, &before);
    // A handler may have given the node another place, and so another code.
    GroupEntry* const entry = watched.get() ? outlineEntryOf(groups, node) : nullptr;
    if (!entry || placeInOutline(entry) == place) return;
    groups.tree().marks().set(*entry, Mark::codes);
    updateStructureCodes(groups);
  });
  finishLayout(groups);  // the handler may have changed the outline
  return isConfirmed;
}

}  // namespace

bool insertNodeIntoHierarchy(RyGroupHandler& groups, RyLogicNode& node, RyLogicNode* related,
                             TreePlace place) {
  if (!isOutline(groups)) return false;
  GroupTree& tree = groups.tree();
  RyBarGroup& root = tree.provideRoot();
  GroupEntry* const entry = tree.entryOf(&node);
  GroupEntry* const reference = tree.entryOf(related);
  const bool isBeside = place == TreePlace::before || place == TreePlace::after;
  if (entry && reference && liesWithin(*reference, *entry)) return isBeside && reference == entry;

  groups.change([&] {
    RyBarGroup& holder = !reference ? root
                         : isBeside ? *reference->holder
                                    : provideOutlineGroup(tree, *reference);
    int index = place == TreePlace::firstChild ? 0 : holder.entries().size();
    if (reference && isBeside) index = reference->index() + (place == TreePlace::after);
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

bool canIndent(const RyGroupHandler& groups, const RyLogicNode& node) {
  const GroupEntry* const entry = outlineEntryOf(groups, node);
  return entry && siblingAbove(*entry);
}

bool canOutdent(const RyGroupHandler& groups, const RyLogicNode& node) {
  const GroupEntry* const entry = outlineEntryOf(groups, node);
  return entry && !entry->holder->isRoot() && !isBelowHidden(*entry->holder->entry());
}

bool outlineIndent(RyGroupHandler& groups, RyLogicNode& node, bool fireEvents) {
  finishLayout(groups);
  if (!canIndent(groups, node)) return false;
  if (fireEvents && !(isStepConfirmed(groups, node, CodeStep::indent) && canIndent(groups, node))) {
    return false;
  }
  groups.change([&] {
    GroupTree& tree = groups.tree();
    GroupEntry& entry = *tree.entryOf(&node);
    GroupEntry& sibling = *siblingAbove(entry);
    const bool wasLeaf = !sibling.subgroup;
    RyBarGroup& parent = provideOutlineGroup(tree, sibling);
    if (wasLeaf) tree.setFlags(parent, afterExpand(parent.flags(), {.keepArrangement = true}));
    tree.move(entry, parent, parent.entries().size());
    takeRecordAlong(groups.getChart(), node);
    updateStructureCodes(groups);
  });
  return true;
}

bool outlineOutdent(RyGroupHandler& groups, RyLogicNode& node, bool fireEvents) {
  finishLayout(groups);
  if (!canOutdent(groups, node)) return false;
  if (fireEvents &&
      !(isStepConfirmed(groups, node, CodeStep::outdent) && canOutdent(groups, node))) {
    return false;
  }
  groups.change([&] {
    GroupTree& tree = groups.tree();
    GroupEntry& entry = *tree.entryOf(&node);
    RyBarGroup& parent = *entry.holder;
    const int index = entry.index();
    tree.move(entry, *parent.entry()->holder, parent.entry()->index() + 1);
    nameParent(tree, entry);
    if (index < parent.entries().size()) {
      RyBarGroup& own = provideOutlineGroup(tree, entry);
      while (GroupEntry* const follower = parent.entries().at(index)) {
        tree.move(*follower, own, own.entries().size());
      }
    }
    makeLeafIfChildless(tree, parent);
    takeRecordAlong(groups.getChart(), node);
    updateStructureCodes(groups);
  });
  return true;
}

void updateStructureCodes(RyGroupHandler& groups) {
  requestStructureCodes(groups, OutlineCodes::Present::areWrong);
}

void settleStructureCodes(RyGroupHandler& groups) {
  if (isOutline(groups)) groups.change([&] { groups.tree().codes().renew(); });
}

Text computeStructureCode(TextView code, CodeStep step, char16_t separator) {
  const auto counted = [&](TextView start, int by) {
    const std::size_t lastPart = start.rfind(separator) + 1;
    return Text(start.substr(0, lastPart)) + toText(int64_t{toInt(start.substr(lastPart))} + by);
  };
  switch (step) {
    case CodeStep::same:
      return Text(code);
    case CodeStep::nextSibling:
      return counted(code, 1);
    case CodeStep::indent:
      return counted(code, -1) + separator + u'1';
    case CodeStep::outdent:
      break;
  }
  const std::size_t endOfParent = code.rfind(separator);
  return endOfParent == code.npos ? Text() : counted(code.substr(0, endOfParent), 1);
}

Text computeStructureCode(const RyGroupHandler& groups, const GfDCUser& node, CodeStep step) {
  return computeStructureCode(node.readEntry(groups.getHierarchyBy()).value_or(Text()), step,
                              groups.getStructureCodeSeparator());
}

bool haveDifferentStructurePositions(const RyGroupHandler& groups, const GfDCUser& a,
                                     const GfDCUser& b) {
  const int field = placeFieldOf(groups);
  return field != kNoField && a.readEntry(field) != b.readEntry(field);
}

Regrouping followStructureData(RyGroupHandler& groups, RyLogicNode& node,
                               const GfDCUser* oldRecord) {
  GroupTree& tree = groups.tree();
  const bool isNew = !groups.holdsNode(node);
  if (!isNew) tree.touch(*tree.entryOf(&node));
  if (isNew) oldRecord = nullptr;
  const bool isChanged = oldRecord && haveDifferentStructurePositions(groups, node, *oldRecord);
  if (!isNew && !isChanged) return Regrouping::stayed;
  if (waitsForLayout(groups, &node, oldRecord)) return Regrouping::stayed;

  if (isChanged && namesOwnDescendant(groups, node, *oldRecord)) {
    restoreStructureData(groups, node, *oldRecord);
    return Regrouping::refused;
  }
  const TreeSpot spot = hierarchyPlacementOf(groups).determineParent(node);
  if (insertNodeIntoHierarchy(groups, node, spot.reference, spot.place)) {
    tree.marks().set(tree.entryOf(&node), Mark::codes);
    const bool takesCodeOfOther = spot.place == TreePlace::before;
    if (!isNew || takesCodeOfOther) updateStructureCodes(groups);
    return Regrouping::placed;
  }
  restoreStructureData(groups, node, *oldRecord);
  return Regrouping::refused;
}

void noteDirectWriting(RyGroupHandler& groups, RyLogicNode& node, RyNode& newValues) {
  if (!isOutline(groups)) return;
  const RyDCCarrier changed(groups.tree().project(), node, newValues);
  if (!haveDifferentStructurePositions(groups, node, changed)) return;
  groups.tree().codes().makeWay();
  hierarchyPlacementOf(groups).noteFormerCode(node, placeTextOf(groups, node));
}

void restoreBeforeDirectWriting(RyGroupHandler& groups, const RyLogicNode& node, GfDCUser& record) {
  if (!isOutline(groups)) return;
  HierarchyPlacement& placement = hierarchyPlacementOf(groups);
  const std::optional<Text> place = placement.getFormerCodeOf(node);
  // The end of a run of changes asks for it, too.
  if (!groups.getChart().updates().isOwed(Update::outline)) placement.forgetFormerCodeOf(node);
  record.writeEntry(placeFieldOf(groups), place.value_or(placeTextOf(groups, node)));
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

Regrouping dropInOutline(RyGroupHandler& groups, RyLogicNode& node, RowDrop drop) {
  finishLayout(groups);
  const TreeSpot spot = spotOfDrop(groups, drop);
  if (spot.reference == &node) return Regrouping::stayed;
  if (!mayTakeDrop(groups, drop) ||
      !insertNodeIntoHierarchy(groups, node, spot.reference, spot.place))
    return Regrouping::refused;
  hierarchyPlacementOf(groups).setIgnoredModifyNodeID(node);
  updateStructureCodes(groups);
  return Regrouping::placed;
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
