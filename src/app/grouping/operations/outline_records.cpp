/*
 * Lets the outline follow the fields that tell a node's place, and puts those fields back when the
 * tree refuses. A change goes through followStructureData, which moves the node at once or, in a
 * run of changes, leaves it to the layout at the end. For the second way the tree's written places
 * keep the former place of each waiting node. Direct writing uses the same notes, from which the
 * old record gets its place back before the update compares the two.
 */
#include "app/grouping/operations/outline_records.h"

#include <memory>
#include <optional>

#include "app/data/record.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/operations/outline.h"
#include "app/grouping/operations/outline_layout.h"
#include "app/grouping/rows/logic_node.h"
#include "app/grouping/tree/group_tree.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/node_changes.h"
#include "app/model/chart/update_suspension.h"
#include "app/model/document/consistency.h"
#include "app/model/document/project.h"
#include "app/model/document/task_dates.h"
#include "app/model/records/carrier.h"
#include "app/model/records/hierarchy_placement.h"
#include "app/model/records/logic_module.h"
#include "app/model/records/place_fields.h"
#include "app/model/records/records.h"
#include "app/settings/parameters.h"

namespace app {
namespace {

PlaceFields fieldsOf(const RyGroupHandler& groups) { return PlaceFields(groups.tree().project()); }

Text placeTextOf(const RyGroupHandler& groups, const GfDCUser& node) {
  return fieldsOf(groups).read(node);
}

HierarchyPlacement& finderOf(const RyGroupHandler& groups) {
  return groups.tree().project().getLogicModule().hierarchy();
}

// A code below the node's own former one.
bool namesOwnDescendant(const RyGroupHandler& groups, const GfDCUser& node, const GfDCUser& old) {
  // Only codes of this type spell out their ancestors.
  const RyParameterData& parameters = groups.tree().project().getParameterData();
  if (parameters.getStructureType() != StructureType::hierarchy) return false;
  const auto codeOf = [&](const GfDCUser& object) {
    return finderOf(groups).normalizeStructureCode(
        object.readEntry(parameters.getEncryptedYcDCEntry(PseudoField::structureCode))
            .value_or(Text()));
  };
  // The separator keeps mere prefixes apart: with a dot, a node that was 1.2 may become 1.20, but
  // not 1.2.3. An unchanged code does not count as a descendant.
  return codeOf(node).starts_with(codeOf(old) + groups.getStructureCodeSeparator());
}

// Puts back the deciding field alone; other changes to the record stay. The code map is renewed
// even without such a field, so that a search by code agrees with the record.
void restoreStructureData(const RyGroupHandler& groups, RyLogicNode& node, const GfDCUser& old) {
  const int field = fieldsOf(groups).deciding();
  if (field >= 0) copyFieldValue(groups.tree().project(), old, node, field);
  finderOf(groups).updateCodeMapEntry(node);
}

// Who may name a node as the parent without standing below it: those that go elsewhere, or come, in
// this run of changes, and those that have waited for it. Its own children, too, if it goes itself.
std::vector<RyLogicNode*> possibleChildrenOf(const RyGroupHandler& groups,
                                             const RyLogicNode& node) {
  GroupTree& tree = groups.tree();
  if (tree.project().getLogicModule().isLoading()) return tree.project().records().getAllNodes();
  std::vector<RyLogicNode*> nodes =
      tree.writtenPlaces().nodesTelling(finderOf(groups).getParentID(node), fieldsOf(groups));
  for (const Watched<RyLogicNode>& child : finderOf(groups).takeOrphansOf(node))
    nodes.push_back(child.get());
  if (node.getHeadedGroup() && tree.writtenPlaces().has(node))
    for (const GroupEntry& child : node.getHeadedGroup()->entries()) nodes.push_back(child.node);
  return nodes;
}

}  // namespace

void takeChildrenThatWait(RyGroupHandler& groups, const RyLogicNode& node) {
  if (!outlineEntryOf(groups, node)) return;
  HierarchyPlacement& finder = finderOf(groups);
  for (const Watched<RyLogicNode>& child : finder.takeOrphansOf(node)) {
    // A child may be gone by now, and one outside of the tree has no entry there to move.
    if (!child.get() || !groups.holdsNode(*child.get())) continue;
    finder.placeExistingNode(groups.getChart(), *child.get());
    tellPlace(groups, *child.get());
  }
}

bool waitsForLayout(RyGroupHandler& groups, RyLogicNode* changed, const GfDCUser* oldRecord) {
  UpdateSuspension& updates = groups.getChart().updates();
  const StructureType type = groups.tree().project().getParameterData().getStructureType();
  // A level tells the place only from the order of all nodes.
  if (type != StructureType::level && !isBeforeLayout(groups)) return false;
  std::optional<Text> formerCode;
  if (oldRecord) formerCode = placeTextOf(groups, *oldRecord);
  // Done before the outline is owed: the changed record gets its old place back while makeWay
  // runs, so that this meets the codes the tree was built with. The old place is then read again,
  // as it may have been rewritten, and the new one returns from the carrier.
  if (!updates.isOwed(Update::outline)) {
    std::optional<RyDCCarrier> given;
    if (changed) given.emplace(groups.tree().project(), *changed);
    if (oldRecord) restoreStructureData(groups, *changed, *oldRecord);
    groups.tree().codes().makeWay();
    if (oldRecord) formerCode = placeTextOf(groups, *changed);
    if (given) restoreStructureData(groups, *changed, *given);
  }
  // When nothing can be deferred, the caller has to place the node at once.
  if (!updates.defer(Update::outline)) return false;
  if (changed) groups.tree().writtenPlaces().note(*changed, std::move(formerCode));
  return true;
}

void noteWholeRecord(RyGroupHandler& groups, RyLogicNode& parent, RyNode* values) {
  if (!isOutline(groups) || !groups.getChart().updates().isInRunOfChanges()) return;
  if (!parent.getHeadedGroup()) return;
  // Dropped first, so that nothing of the former record remains if the new one is missing or fails
  // a check below.
  parent.provideOwnDates().forgetGiven();
  if (!values) return;
  RyMultiProject& project = groups.tree().project();
  // The dates are made to agree on a copy, so the caller's values stay as they came.
  const std::unique_ptr<RyNode> own = values->makeLooseCopy();
  RyDCCarrier changed(project, parent, *own);
  if (letShownDatesAgree(project, parent, changed, WrittenFields::all()) &&
      groups.getChart().getConsistencyHandler().checkRecord(parent, changed))
    parent.provideOwnDates().noteGiven(changed);
}

Regrouping followStructureData(RyGroupHandler& groups, RyLogicNode& node,
                               const GfDCUser* oldRecord) {
  GroupTree& tree = groups.tree();
  const bool isNew = !groups.holdsNode(node);
  if (!isNew) tree.touch(*tree.entryOf(&node));
  if (isNew) oldRecord = nullptr;
  const bool isChanged = oldRecord && placeTextOf(groups, node) != placeTextOf(groups, *oldRecord);
  if (!isNew && !isChanged) return Regrouping::stayed;
  // A waiting node counts as stayed, even a new one that the tree does not hold yet.
  if (waitsForLayout(groups, &node, oldRecord)) return Regrouping::stayed;
  if (isChanged) tree.writtenPlaces().forget(node);  // the outline follows now

  // Others may have looked for its former code meanwhile.
  const auto refuse = [&] {
    restoreStructureData(groups, node, *oldRecord);
    takeChildrenThatWait(groups, node);
    return Regrouping::refused;
  };
  // Asked before the finder looks for a parent, because the new code would lead to the node's own
  // descendants.
  if (isChanged && namesOwnDescendant(groups, node, *oldRecord)) return refuse();
  const TreeSpot spot = finderOf(groups).determineParent(node);
  if (insertNodeIntoHierarchy(groups, node, spot)) {
    tree.marks().set(tree.entryOf(&node), Mark::codes);
    // A new node put before another one takes a code that is in use, so the codes are updated. In
    // other places a new node keeps its code without that.
    const bool takesCodeOfOther = spot.place == TreePlace::before;
    if (!isNew || takesCodeOfOther) updateStructureCodes(groups);
    takeChildrenThatWait(groups, node);
    return Regrouping::placed;
  }
  return refuse();
}

bool tellsPlace(const RyGroupHandler& groups, const RyLogicNode& node, int field) {
  return outlineEntryOf(groups, node) && fieldOfEntry(fieldsOf(groups).deciding()) == field;
}

void noteDirectWriting(RyGroupHandler& groups, RyLogicNode& node, RyNode& newValues) {
  if (!isOutline(groups)) return;
  const RyDCCarrier changed(groups.tree().project(), node, newValues);
  if (placeTextOf(groups, node) == placeTextOf(groups, changed)) return;
  // Comes before the note, so that the noted text is the one the record has after makeWay.
  groups.tree().codes().makeWay();
  groups.tree().writtenPlaces().note(node, placeTextOf(groups, node));
}

void restoreBeforeDirectWriting(RyGroupHandler& groups, const RyLogicNode& node, GfDCUser& record) {
  if (!isOutline(groups)) return;
  WrittenPlaces& written = groups.tree().writtenPlaces();
  // Read before the note is forgotten. Without a note, what the node tells now goes into the old
  // record.
  const std::optional<Text> place = written.formerOf(node);
  // The end of a run of changes asks for it, too.
  if (!groups.getChart().updates().isOwed(Update::outline)) written.forget(node);
  record.writeEntry(fieldsOf(groups).deciding(), place.value_or(placeTextOf(groups, node)));
}

void joinDirectWriting(RyGroupHandler& groups, const RyLogicNode* node) {
  if (isOutline(groups) && groups.tree().writtenPlaces().hasOthersThan(node))
    groups.getChart().updates().defer(Update::outline);
}

void leaveChildrenToParent(RyGroupHandler& groups, const RyLogicNode& node) {
  HierarchyPlacement& placement = finderOf(groups);
  const bool isTreeComplete = !groups.getChart().updates().isOwed(Update::outline) &&
                              !groups.tree().project().getLogicModule().isLoading();
  if (!isOutline(groups) || isTreeComplete || placement.getParentID(node).empty()) return;
  const Text id = placement.getParentID(node);
  const Text parentID = placeTextOf(groups, node);
  // If node 7 names 3 as its parent, its children change from 7 to 3. A node that names itself
  // leaves them without a parent, since its ID is about to go.
  const auto children = placement.renameParent(possibleChildrenOf(groups, node), id,
                                               parentID == id ? Text() : parentID);
  // The old ID is noted as their former place, although their records tell the new one already.
  for (RyLogicNode* const child : children) groups.tree().writtenPlaces().note(*child, id);
  RyBarChart& chart = groups.getChart();
  // For a node that the tree does not hold, the children get their places at the end of the run,
  // or by a whole layout at once when nothing can be deferred.
  if (!children.empty() && !groups.holdsNode(node) && !chart.updates().defer(Update::outline))
    layOutWholeOutline(chart);
}

}  // namespace app
