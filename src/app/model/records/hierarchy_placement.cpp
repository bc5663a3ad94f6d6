/*
 * Finds the place of a node in the outline from its record's data: from a level, from the ID of a
 * parent, or from a structure code. determineParent picks the way by structure type and answers a
 * TreeSpot, which placeExistingNode hands to the outline. Two maps carry state between the calls:
 * known_ leads from a key to its node, and orphans_ keeps nodes under the keys of parents that
 * were not found. arrangeBufferedNodes starts both anew and places a whole set in order, with the
 * keys read once beforehand; later nodes are placed singly and can collect their waiting children.
 */
#include "app/model/records/hierarchy_placement.h"

#include <algorithm>
#include <ranges>
#include <utility>

#include "app/data/data_table_handler.h"
#include "app/data/interface.h"
#include "app/data/record_collection.h"
#include "app/data/sort_handler.h"
#include "app/data/structure_code.h"
#include "app/grouping/group.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/operations/outline.h"
#include "app/grouping/rows/logic_node.h"
#include "app/grouping/tree/group_tree.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/document/project.h"
#include "app/model/records/place_fields.h"
#include "app/model/records/placing_order.h"
#include "app/model/records/records.h"
#include "app/settings/parameters.h"

namespace app {
namespace {

// Its top level has the code "0", or none.
bool hasEmptyRootCode(const RyInterface& interface) {
  return interface.getSubKind() == u"MSPROJECTNXF";
}

bool isComparedAsNumber(DataFieldType type) {
  using enum DataFieldType;
  return type == integer || type == fixedPoint || type == smallInteger || type == floatingPoint ||
         type == binary;
}

// The entries below a node of the outline, or at its top; null when there are none.
const EntryList* childrenOf(const RyMultiProject& project, const RyLogicNode* parent) {
  const RyBarChart* const chart = project.getRyBarChart();
  const RyBarGroup* const group = parent  ? parent->getHeadedGroup()
                                  : chart ? chart->getGroupHandler().getRoot()
                                          : nullptr;
  return group ? &group->entries() : nullptr;
}

// Whose row comes before the node's; the last one if it has none yet.
const GroupEntry* entryBefore(const RyMultiProject& project, const RyLogicNode& node) {
  const GroupEntry* const own = node.getGroupEntry();
  // The first child comes right after the row of its group's head. At the top there is no such
  // entry, and the result is null.
  if (own && !own->previous()) return own->holder->entry();
  const EntryList* const top = childrenOf(project, nullptr);
  const GroupEntry* before = own ? own->previous() : top ? top->last() : nullptr;
  // The row directly above is the deepest last descendant of the previous sibling, not that
  // sibling itself.
  while (before && before->subgroup && !before->subgroup->entries().empty())
    before = before->subgroup->entries().last();
  return before;
}

}  // namespace

TreeSpot HierarchyPlacement::determineParent(RyLogicNode& node) {
  // Cleared on leaving, because the ways below still have to see the flag for the first node.
  const OnExit started([&] { isFirstRecord_ = false; });
  // The maps are swept now and then rather than on each call; forgetDeletedNodes sets the counter
  // again.
  if (asksLeft_-- == 0) forgetDeletedNodes();
  switch (project_.getParameterData().getStructureType()) {
    case StructureType::level:
      return determineParentByLevel(node);
    case StructureType::parentChild:
      return determineParentByParentID(node);
    case StructureType::hierarchy:
      return determineParentByStructureCode(node);
    default:
      return {};
  }
}

// The first node is at the top, whichever level it has. If that is 0, all levels count from 0.
TreeSpot HierarchyPlacement::determineParentByLevel(const RyLogicNode& node) {
  const int64_t level = toInt(PlaceFields(project_).read(node, PseudoField::level));
  if (isFirstRecord_) levelOffset_ = level == 0 ? 1 : 0;
  std::vector<RyLogicNode*> open;  // from the one before it up to the top, then the other way
  for (const GroupEntry* entry = entryBefore(project_, node); entry; entry = entry->holder->entry())
    open.push_back(entry->node);
  std::ranges::reverse(open);
  // Say the row before is at level 3, so open holds three nodes, and levels count from 1. Level 2
  // gives depth 1 and a place after open[1]; level 4 gives depth 3 and a first child of the last
  // one. Level 9 is clamped to 3 as well, so a jump goes down by one step only.
  const auto depth = std::clamp<int64_t>(level + levelOffset_ - 1, 0, std::ssize(open));
  if (depth < std::ssize(open)) return {open[depth], TreePlace::after};
  return {open.empty() ? nullptr : open.back(), TreePlace::firstChild};
}

TreeSpot HierarchyPlacement::determineParentByParentID(RyLogicNode& node) {
  const Text parentID = PlaceFields(project_).read(node, PseudoField::wbsParent);
  // Looked up before the node is entered under its own ID. If another node has the same ID and is
  // the parent named here, entering first would hide it.
  RyLogicNode* const parent = parentID.empty() ? nullptr : findParent(parentID, node);
  updateCodeMapEntry(node);
  const int field = project_.getParameterData().getEncryptedYcDCEntry(PseudoField::siblingOrder);
  if (field < 0 && arranging_) return {parent};  // in the order of the records
  if (field < 0) {
    // A node that comes singly is put among its siblings by the rank of its record.
    return spotAmongChildren(parent, node, [&](const RyLogicNode& sibling) {
      return sibling.getRecord()->getRank() < node.getRecord()->getRank();
    });
  }
  const bool asNumbers = isComparedAsNumber(
      project_.getDataTableHandler().getDataTableFieldDataTypeByEncryptedYcDCEntry(field));
  const Text own = PlaceFields(project_).read(node, PseudoField::siblingOrder);
  return spotAmongChildren(parent, node, [&](const RyLogicNode& sibling) {
    const Text other = PlaceFields(project_).read(sibling, PseudoField::siblingOrder);
    return asNumbers ? toInt(other) <= toInt(own) : other < own;
  });
}

TreeSpot HierarchyPlacement::determineParentByStructureCode(RyLogicNode& node) {
  Text code = keyOf(node);
  // A leading "0" is treated as no code at all, unless the interface has such a root.
  if (isFirstRecord_ && code == u"0" && !hasEmptyRootCode(project_.getInterface())) code.clear();
  RyLogicNode* const parent = findParentByStructureCode(code, node);
  // Asked before remember, which replaces the entry of an earlier node with the same code.
  RyLogicNode* const twin = find(code);
  remember(code, node, keyTextOf(node));
  isAmbiguous_ |= twin && twin != &node && !code.empty();

  const bool isNew = !arranging_ && !node.getGroupEntry();  // one that loses its code goes last
  if (isNew && isAtTopWithoutCode(node)) {
    // Goes behind the siblings that lack a code and have a lower rank, and thus before the first
    // one with a code.
    return spotAmongChildren(nullptr, node, [&](const RyLogicNode& sibling) {
      return keyOf(sibling).empty() && sibling.getRecord()->getRank() < node.getRecord()->getRank();
    });
  }
  // Codes that aren't numeric can't be compared for order, so just the parent is determined.
  if (!isNumericStructureCode(project_.getParameterData().getStructureCodeDelimiters(), code)) {
    return {parent};
  }
  const RyBarChart* const chart = project_.getRyBarChart();
  // Of two nodes with one code under the same parent, the one placed later goes directly before
  // the other.
  if (twin && twin != &node && chart && chart->getGroupHandler().getParentOf(*twin) == parent)
    return {twin, TreePlace::before};
  if (!doCodesTellOrder(project_)) return {parent};
  const char16_t delimiter =
      structureCodeDelimiter(project_.getParameterData().getStructureCodeDelimiters());
  return spotAmongChildren(parent, node, [&](const RyLogicNode& sibling) {
    return compareStructureCodes(keyOf(sibling), code, delimiter) < 0;
  });
}

// Those without a code stand before all others, in the order of their records.
bool HierarchyPlacement::isAtTopWithoutCode(const RyLogicNode& node) const {
  return project_.getParameterData().getStructureType() == StructureType::hierarchy &&
         keyOf(node).empty() && !hasEmptyRootCode(project_.getInterface());
}

RyLogicNode* HierarchyPlacement::findParentByStructureCode(TextView code, RyLogicNode& node) {
  std::vector<TextView> candidates =
      parentCodesOf(project_.getParameterData().getStructureCodeDelimiters(), code);
  if (hasEmptyRootCode(project_.getInterface()) && !code.empty()) candidates.emplace_back();
  // The nearest parent code is tried first. With "." as delimiter, "1.2.3" asks for "1.2" and then
  // for "1". If just "1" exists, the node goes below it but is also noted as an orphan of "1.2",
  // so that it can move when that one comes.
  for (const TextView candidate : candidates) {
    if (RyLogicNode* const parent = findParent(Text(candidate), node)) return parent;
  }
  return nullptr;
}

// A node that finds none is remembered, for a parent that comes later.
RyLogicNode* HierarchyPlacement::findParent(const Text& key, RyLogicNode& node) {
  RyLogicNode* const parent = find(key);
  // A node that names itself gets no parent, since that would close a circle in the outline.
  if (parent && parent != &node) return parent;
  if (key.empty()) return nullptr;
  std::vector<Watched<RyLogicNode>>& orphans = orphans_[key];
  // Only the last entry is compared, which catches a node asked about twice in a row without a
  // search.
  if (orphans.empty() || orphans.back().get() != &node) orphans.emplace_back(&node);
  return nullptr;
}

// Behind the last child that goes before the node. That is mostly the last of all, or the one that
// it stands behind or below already, or the one with the node that was arranged before it;
// otherwise the children are taken to be in order.
template <class GoesBefore>
TreeSpot HierarchyPlacement::spotAmongChildren(RyLogicNode* parent, const RyLogicNode& node,
                                               GoesBefore goesBefore) {
  const EntryList* const children = childrenOf(project_, parent);
  if (!children) return {parent, TreePlace::firstChild};
  // A node that moves among its siblings doesn't count: the one before it stands in.
  const auto childAt = [&](int index) {
    const GroupEntry* entry = children->at(index);
    // If the node itself is the first child, nothing stands in for it. The null then counts as
    // going before, which moves the search on to the next index.
    if (entry && entry->node == &node) entry = entry->previous();
    return entry ? entry->node : nullptr;
  };
  // The search keeps two bounds: the child at before goes before the node, the one at behind
  // doesn't. At the start they lie just outside the list. Each probe moves one of them, and the
  // place is found when they are neighbours.
  int before = -1;
  int behind = children->size();
  const auto probe = [&](int index) {
    if (index <= before || index >= behind) return;
    const RyLogicNode* const child = childAt(index);
    (!child || goesBefore(*child) ? before : behind) = index;
  };
  // With five children and a place behind the third, this sets behind to 4. If the hints below
  // give nothing, halving probes 1, 2 and 3 and ends with before at 2. If the last child goes
  // before the node, one probe is enough.
  probe(behind - 1);
  const GroupTree& tree = project_.getRyBarChart()->getGroupHandler().tree();
  // Both hints are climbed up to the level of these children. Probing the index found and the next
  // one closes the search at once if the place is right behind it.
  for (const RyLogicNode* const near : {&node, arranging_ ? arranging_->last : nullptr}) {
    const GroupEntry* entry = tree.entryOf(near);
    while (entry && &entry->holder->entries() != children) entry = entry->holder->entry();
    if (!entry) continue;
    const int index = entry->index();
    probe(index);
    probe(index + 1);
  }
  while (behind - before > 1) probe((before + behind) / 2);
  RyLogicNode* const sibling = childAt(before);
  // If before is still -1, no child goes before the node, and it becomes the first one.
  return sibling ? TreeSpot{sibling, TreePlace::after} : TreeSpot{parent, TreePlace::firstChild};
}

void HierarchyPlacement::placeExistingNode(RyBarChart& chart, RyLogicNode& node) {
  if (!chart.isOutline()) return;
  const TreeSpot spot = determineParent(node);
  insertNodeIntoHierarchy(chart.getGroupHandler(), node, spot);
}

// Whether the node's own data and the present outline are enough to place it singly. For codes
// that means a numeric one, or a new node without any; for parent IDs it means that no field for
// structure codes is set.
bool HierarchyPlacement::findsPlaceOfLateNode(const RyLogicNode& node) const {
  const RyParameterData& parameters = project_.getParameterData();
  switch (parameters.getStructureType()) {
    case StructureType::hierarchy:
      return doCodesTellOrder(project_) &&
             ((!node.getGroupEntry() && isAtTopWithoutCode(node)) ||
              isNumericStructureCode(parameters.getStructureCodeDelimiters(), keyOf(node)));
    case StructureType::parentChild:
      return parameters.getEncryptedYcDCEntry(PseudoField::structureCode) < 0;
    case StructureType::level: {  // which tells it only from the nodes before it
      const GroupEntry* const last = entryBefore(project_, node);
      return !node.getGroupEntry() && last &&
             last->node->getRecord()->getRank() < node.getRecord()->getRank();
    }
    default:
      return false;
  }
}

std::vector<Watched<RyLogicNode>> HierarchyPlacement::takeOrphansOf(const RyLogicNode& node) {
  const Text key = keyOf(node);
  // The whole list leaves the map, so a second call for the same key finds nothing.
  auto taken = orphans_.extract(key);
  if (!taken) return {};
  std::vector<Watched<RyLogicNode>> orphans = std::move(taken.mapped());
  // Nodes may have been deleted or given another parent while they waited; these are left out.
  std::erase_if(orphans,
                [&](const auto& child) { return !child.get() || !isBelow(*child.get(), key); });
  return orphans;
}

std::vector<Watched<RyLogicNode>> HierarchyPlacement::childrenOfLateNode(const RyLogicNode& node) {
  if (isAtTopWithoutCode(node)) return {};
  std::vector<Watched<RyLogicNode>> children = takeOrphansOf(node);
  // Children of another node with the same key are offered too. It is found only as long as the
  // new node isn't entered under that key, which determineParent does.
  const RyLogicNode* const twin = find(keyOf(node));
  const RyBarGroup* const group = twin && twin != &node ? twin->getHeadedGroup() : nullptr;
  if (!group) return children;
  for (const GroupEntry& entry : group->entries()) children.emplace_back(entry.node);
  return children;
}

// By its present data.
bool HierarchyPlacement::isBelow(const RyLogicNode& node, TextView key) const {
  if (doNodesNameParents()) return PlaceFields(project_).read(node, PseudoField::wbsParent) == key;
  const Text code = keyOf(node);
  const Text& delimiters = project_.getParameterData().getStructureCodeDelimiters();
  // Any code above counts, not just the nearest: "1.2.3" is below "1.2" and below "1".
  return std::ranges::count(parentCodesOf(delimiters, code), key) > 0;
}

void HierarchyPlacement::arrangeBufferedNodes(RyBarChart& chart, std::vector<RyLogicNode*> nodes) {
  // Must come before the first placement, which relies on the flag for the first record and on
  // empty orphan lists.
  beginAnew();
  nodes = inPlacingOrder(project_, std::move(nodes));
  // The keys read in advance hold only for this run. Afterwards they have to go, or later changes
  // of codes would not be seen.
  const OnExit over([this] { arranging_.reset(); });
  Arrangement& arrangement = arranging_.emplace();
  // Room for all is reserved because byNode is given the elements themselves; a growing vector
  // would move them.
  arrangement.keys.reserve(nodes.size());
  for (const RyLogicNode* const node : nodes) {
    // The node isn't in byNode yet, so this reads its fields; from the next step on, its key comes
    // from the arrangement.
    Text text = keyTextOf(*node);
    Text normalized = normalizeKey(text);
    arrangement.byNode.add(
        arrangement.keys.emplace_back(Key{node, std::move(text), std::move(normalized)}));
  }
  for (RyLogicNode* const node : nodes) {
    placeExistingNode(chart, *node);
    arrangement.last = node;
  }
  // A key that has both orphans and a node means that the parent came after a child that was
  // looking for it.
  isAmbiguous_ |= std::ranges::any_of(orphans_, [&](const auto& each) { return find(each.first); });
}

bool HierarchyPlacement::doNodesNameParents() const {
  return project_.getParameterData().getStructureType() == StructureType::parentChild;
}

// Most codes come again, so that their entries stay and wait for it.
void HierarchyPlacement::beginAnew() {
  // Raising the number puts all entries of known_ out of force at once, as nodeOf compares it.
  ++timesArranged_;
  isAmbiguous_ = false;
  const RyDataRecordCollection* const records =
      project_.records().getRecordCollectionByContext(TableKind::mainData);
  // Entries out of force are cleared only when they pile up: with 100 records, from 201 entries
  // on.
  if (!records || std::ssize(known_) > 2 * records->getDataRecordCount()) known_.clear();
  orphans_.clear();
  isFirstRecord_ = true;
}

Text HierarchyPlacement::normalizeStructureCode(TextView code) const {
  const RyParameterData& parameters = project_.getParameterData();
  if (!parameters.getFlag(ParameterFlag::trimStructureCode)) return Text(trim(code));
  return trimStructureCode(parameters.getStructureCodeDelimiters(), trim(code));
}

bool HierarchyPlacement::canBeCode(TextView typed, const RyLogicNode& node) const {
  const Text& delimiters = project_.getParameterData().getStructureCodeDelimiters();
  const Text code = normalizeStructureCode(typed);
  const RyLogicNode* parent = nullptr;
  for (const TextView parentCode : parentCodesOf(delimiters, code)) {
    // The loop goes on but keeps the first hit, which is the nearest parent that exists.
    if (!parent && !parentCode.empty()) parent = find(Text(parentCode));
  }
  const RyBarChart* const chart = project_.getRyBarChart();
  // For the node with code "1.2", a typed "1.2.5" finds the node itself as parent and is refused;
  // so is a code that leads below one of its descendants.
  for (const RyLogicNode* above = parent; above && chart;
       above = chart->getGroupHandler().getParentOf(*above)) {
    if (above == &node) return false;  // no task lies below itself
  }
  // Without an existing parent, the code has to be empty or fit the pattern of the delimiters, if
  // there are any.
  return parent || code.empty() || delimiters.empty() ||
         StructurePattern(delimiters).isFollowedBy(code);
}

const HierarchyPlacement::Key* HierarchyPlacement::findKey(const RyLogicNode& node) const {
  // Outside an arrangement there are no stored keys, and callers read the fields.
  if (!arranging_) return nullptr;
  return arranging_->byNode.find(foundation::hashOf(&node),
                                 [&](const Key& key) { return key.node == &node; });
}

// The value by which children name the node. Until the outline follows another code, that is the
// former one.
Text HierarchyPlacement::keyTextOf(const RyLogicNode& node) const {
  if (const Key* const known = findKey(node)) return known->text;
  const PlaceFields fields(project_);
  if (doNodesNameParents()) return fields.read(node, PseudoField::wbsChild);
  const RyBarChart* const chart = project_.getRyBarChart();
  const WrittenPlaces* const written =
      chart ? &chart->getGroupHandler().tree().writtenPlaces() : nullptr;
  // A node whose code was written but not yet followed answers its former one, which is empty if
  // it had none.
  if (written && written->has(node)) return written->formerOf(node).value_or(Text());
  return fields.read(node, PseudoField::structureCode);
}

Text HierarchyPlacement::keyOf(const RyLogicNode& node) const {
  if (const Key* const known = findKey(node)) return known->normalized;
  return normalizeKey(keyTextOf(node));
}

Text HierarchyPlacement::normalizeKey(const Text& text) const {
  return doNodesNameParents() ? text : normalizeStructureCode(text);
}

// Where levels tell the places, no node is named.
bool HierarchyPlacement::haveSameCode(const RyLogicNode& a, const RyLogicNode& b) const {
  // Two nodes without a code count as having the same one.
  return project_.getParameterData().getStructureType() != StructureType::level &&
         keyOf(a) == keyOf(b);
}

void HierarchyPlacement::updateCodeMapEntry(RyLogicNode& node) {
  const StructureType type = project_.getParameterData().getStructureType();
  if (type == StructureType::parentChild || type == StructureType::hierarchy)
    remember(keyOf(node), node, keyTextOf(node));
}

bool HierarchyPlacement::waitsForParent(const RyLogicNode& node) const {
  if (!doNodesNameParents()) return false;
  const Text parent = PlaceFields(project_).read(node, PseudoField::wbsParent);
  // The answer comes from a fresh lookup, not from orphans_, so it is right even if the parent has
  // appeared since.
  return !parent.empty() && !find(parent);
}

bool HierarchyPlacement::isParentAwaited(const Text& id) const {
  const auto orphans = orphans_.find(id);
  // Stale entries don't count: the child must still exist and still name this ID.
  const auto names = [&](const auto& child) { return child.get() && isBelow(*child.get(), id); };
  return doNodesNameParents() && orphans != orphans_.end() &&
         std::ranges::any_of(orphans->second, names);
}

Text HierarchyPlacement::getParentID(const GfDCUser& node) const {
  // This is the node's own ID, the one its children name, and not that of its parent. It is empty
  // with the other structure types.
  return doNodesNameParents() ? PlaceFields(project_).read(node, PseudoField::wbsChild) : Text();
}

void HierarchyPlacement::provideParentID(RyLogicNode& node) {
  if (!doNodesNameParents() || !getParentID(node).empty()) return;
  const RyNode& record = *node.getRecord();
  // The record's own ID is tried first. If it is empty, taken, or awaited by orphans, numbers
  // follow from the record count on: with 40 records "41", then "42". An awaited ID is avoided
  // because those orphans would be taken for children of this node.
  Text id = record.getIDString();
  int number = record.getDataRecordCollection().getDataRecordCount();
  while (id.empty() || find(id) || isParentAwaited(id)) id = toText(++number);
  node.writeEntry(project_.getParameterData().getEncryptedYcDCEntry(PseudoField::wbsChild), id);
  updateCodeMapEntry(node);
  PlaceFields(project_).report(node);
}

void HierarchyPlacement::clearParentID(RyNode& record) const {
  const int field = project_.getParameterData().getEncryptedYcDCEntry(PseudoField::wbsChild);
  if (doNodesNameParents() && field >= 0) record.writeEntry(fieldOfEntry(field), TextView());
}

bool HierarchyPlacement::followParentID(RyLogicNode& node, const GfDCUser& before) {
  const Text former = getParentID(before), present = getParentID(node);
  if (former == present) return false;
  // The map has to know the new ID before the children are changed to it.
  updateCodeMapEntry(node);
  // Without a former ID no child can have named the node, so nothing is to be renamed.
  if (former.empty()) return true;
  renameParent(project_.records().getAllNodes(), former, present);
  const int entry = project_.getParameterData().getEncryptedYcDCEntry(PseudoField::wbsParent);
  // The values kept from before the changes get the new ID as well; otherwise they would name a
  // parent that no longer exists. The table is compared first, as a field number means something
  // only within its own table.
  for (RyNode* const each : project_.records().valuesBeforeChanges()) {
    if (each->getYcDCIndex() == tableOfEntry(entry) && each->getText(fieldOfEntry(entry)) == former)
      each->writeEntry(fieldOfEntry(entry), present);
  }
  return true;
}

std::vector<RyLogicNode*> HierarchyPlacement::renameParent(std::span<RyLogicNode* const> nodes,
                                                           TextView formerID, TextView id) {
  const int field = project_.getParameterData().getEncryptedYcDCEntry(PseudoField::wbsParent);
  std::vector<RyLogicNode*> children;
  for (RyLogicNode* const node : nodes) {
    if (node->readEntry(field) != formerID) continue;
    node->writeEntry(field, id);
    // Each renamed child is noted as a follower, since its record changes without having been
    // edited itself.
    project_.records().noteFollower(node->getRecord());
    children.push_back(node);
  }
  return children;
}

void HierarchyPlacement::rememberCounted(RyLogicNode& node) {
  const Text key = keyOf(node);
  // Doesn't replace a node that still holds the key, unlike remember, where the last one wins.
  if (!nodeOf(known_[key])) remember(key, node, keyTextOf(node));
}

void HierarchyPlacement::remember(const Text& key, RyLogicNode& node, Text value) {
  known_[key] = {&node, std::move(value), timesArranged_};
}

void HierarchyPlacement::forgetDeletedNodes() {
  const auto isDeleted = [](const Watched<RyLogicNode>& node) { return !node.get(); };
  std::erase_if(known_, [&](const auto& entry) {
    const RyLogicNode* const node = entry.second.node.get();
    // An entry is also dropped when its node lives on with another value, since nodeOf would
    // refuse it anyway.
    return !node || keyTextOf(*node) != entry.second.value;
  });
  for (auto& [parent, orphans] : orphans_) std::erase_if(orphans, isDeleted);
  // Comes after the lists have been thinned out, which may have left some of them empty.
  std::erase_if(orphans_, [](const auto& entry) { return entry.second.empty(); });
  constexpr std::size_t kFewest = 100;
  // With 1000 known keys and 20 awaited ones, the next sweep comes after 1120 further calls of
  // determineParent.
  asksLeft_ = kFewest + known_.size() + orphans_.size();  // so that this costs each little
}

RyLogicNode* HierarchyPlacement::find(const Text& key) const {
  const auto known = known_.find(key);
  RyLogicNode* const node = known == known_.end() ? nullptr : nodeOf(known->second);
  // The outline is searched only if the map has no valid entry, as that takes a walk down the
  // tree.
  return node ? node : findCounted(key);
}

// Nodes that are counted again get other codes, and are not remembered by them.
RyLogicNode* HierarchyPlacement::findCounted(const Text& key) const {
  const RyBarChart* const chart = project_.getRyBarChart();
  const RyParameterData& parameters = project_.getParameterData();
  // While arranging, none has been counted.
  if (!chart || arranging_ || parameters.getStructureType() != StructureType::hierarchy)
    return nullptr;
  const OutlineCodes& codes = chart->getGroupHandler().tree().codes();
  const Text& delimiters = parameters.getStructureCodeDelimiters();
  // Reversed and completed by the key, this is the way down from the top: "2", then "2.3" for the
  // key "2.3". An empty key leaves nothing to follow and ends in null.
  std::vector<TextView> way = parentCodesOf(delimiters, key);
  std::ranges::reverse(way);
  way.push_back(key);
  const GroupEntry* entry = nullptr;
  for (const TextView code : way) {
    if (code.empty()) continue;
    const EntryList* const children = childrenOf(project_, entry ? entry->node : nullptr);
    if (!children) return nullptr;
    const auto indexes = std::views::iota(0, children->size());
    const auto goesBefore = [&](int index) {
      const Text other = normalizeKey(codes.codeOf(*children->at(index)));
      return compareStructureCodes(other, code, structureCodeDelimiter(delimiters)) < 0;
    };
    // Siblings are in the order of their counted codes, so halving finds the first one that
    // doesn't go before the wanted code.
    const auto place = std::ranges::partition_point(indexes, goesBefore);
    entry = children->at(static_cast<int>(place - indexes.begin()));
    if (!entry) return nullptr;
  }
  // The search may stop at a greater code when the wanted one doesn't exist, so the key is
  // compared at the end. One check is enough: a wrong turn higher up can't lead to the right key.
  return entry && keyOf(*entry->node) == key ? entry->node : nullptr;
}

// Null when the entry no longer counts.
RyLogicNode* HierarchyPlacement::nodeOf(const Known& known) const {
  RyLogicNode* const node = known.arrangement == timesArranged_ ? known.node.get() : nullptr;
  // The unnormalized value is compared, as remember stored it. A node whose code has changed since
  // is thus no longer found by the old one.
  return node && keyTextOf(*node) == known.value ? node : nullptr;
}

}  // namespace app
