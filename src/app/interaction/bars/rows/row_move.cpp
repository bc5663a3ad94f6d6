#include "app/interaction/bars/rows/row_move.h"

#include <algorithm>

#include "app/data/field_reference.h"
#include "app/data/structure_code.h"
#include "app/grouping/group.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/operations/outline.h"
#include "app/grouping/operations/regrouping.h"
#include "app/grouping/operations/related_tables.h"
#include "app/grouping/rows/logic_node.h"
#include "app/grouping/tree/group_tree.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/dates/node_dates.h"
#include "app/model/chart/nodes/node_changes.h"
#include "app/model/chart/nodes/node_collections.h"
#include "app/model/chart/nodes/node_placement.h"
#include "app/model/chart/raster/diagram_rows.h"
#include "app/model/document/node_calendars.h"
#include "app/model/document/project.h"
#include "app/model/records/carrier.h"
#include "app/model/records/hierarchy_placement.h"
#include "app/model/records/logic_module.h"
#include "app/model/records/record_order.h"
#include "app/model/records/records.h"
#include "app/model/selection/edits.h"
#include "app/settings/parameters.h"

namespace app {
namespace {

constexpr PseudoField kStructureRoles[] = {PseudoField::structureCode, PseudoField::wbsParent,
                                           PseudoField::level};

void leaveOutDescendants(const RyGroupHandler& groups, std::vector<RyLogicNode*>& nodes) {
  const std::unordered_set<const RyLogicNode*> all(nodes.begin(), nodes.end());
  std::erase_if(nodes, [&](const RyLogicNode* node) {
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

// The numbers count as the outline will be when the travellers have left their places.
void RowMove::findOutlineSpot() {
  RyGroupHandler& groups = chart_.getGroupHandler();
  GroupTree& tree = groups.tree();
  const TreeSpot spot =
      spotOfDrop(groups, {.diagramRow = target_.row - chart_.rows().getFirstDiagramRow(),
                          .after = target_.side != RowSide::above});
  reference_ = spot.reference;
  placeAtReference_ = spot.place;

  const GroupEntry* const reference = tree.entryOf(spot.reference);
  const RyBarGroup* holder = tree.root();
  int index = holder ? holder->entries().size() : 0;
  if (reference && spot.place == TreePlace::firstChild) {
    holder = reference->subgroup.get();
    index = 0;
  } else if (reference) {
    holder = reference->holder;
    index = reference->index() + (spot.place == TreePlace::after);
  }
  parent_ = holder ? holder->getNode() : nullptr;

  for (;; index = holder->entry()->index(), holder = holder->entry()->holder) {
    const auto leavesBefore = [&](const Traveller& traveller) {
      const GroupEntry* const entry = tree.entryOf(traveller.node.get());
      return entry && entry->holder == holder && entry->index() < index;
    };
    firstNumbers_.push_back(1 + index - std::ranges::count_if(travellers_, leavesBefore));
    if (!holder || holder->isRoot()) break;
  }
  std::ranges::reverse(firstNumbers_);
}

// The nearest one above it that the application has not refused.
RyLogicNode* RowMove::newParentOf(const Traveller& traveller) const {
  for (auto above = traveller.parent; above; above = travellers_[*above].parent)
    if (RyLogicNode* const parent = travellers_[*above].node.get()) return parent;
  return nullptr;
}

void RowMove::numberTravellers() {
  std::unordered_map<const RyLogicNode*, int> childrenOf;
  for (Traveller& traveller : travellers_) {
    if (!traveller.node.get()) continue;
    const RyLogicNode* const parent = newParentOf(traveller);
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

void RowMove::renumberAfterRefusals() {
  const auto hasLostParent = [&](const Traveller& traveller) {
    return traveller.parent && !travellers_[*traveller.parent].node.get();
  };
  if (std::ranges::none_of(travellers_, hasLostParent)) return;
  numberTravellers();
  for (const Traveller& traveller : travellers_) {
    RyLogicNode* const node = traveller.node.get();
    const bool isWhereItWas = node && !haveDifferentStructurePositions(chart_.getGroupHandler(),
                                                                       *node, *traveller.promised);
    if (isWhereItWas) writeStructureFields(*node);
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
  copyGroupValues(groups, node, *group);
  return Modification::changedGroup;
}

Modification RowMove::writeStructureFields(RyLogicNode& node) {
  const RyParameterData& parameters = chart_.getParameterData();
  const auto fieldOf = [&](PseudoField role) { return parameters.getEncryptedYcDCEntry(role); };
  Traveller& traveller = travellers_[indexOf_.at(&node)];
  const RyLogicNode* const newParent = newParentOf(traveller);
  const RyLogicNode* const parent = newParent ? newParent : parent_.get();
  const int levels = static_cast<int>(traveller.numbers.size());

  if (parameters.getStructureType() == StructureType::parentChild) {
    const std::optional<Text> id =
        parent ? parent->readEntry(fieldOf(PseudoField::wbsChild)) : std::nullopt;
    node.writeEntry(fieldOf(PseudoField::wbsParent), id.value_or(Text()));
  } else {
    const StructurePattern pattern(parameters.getStructureCodeDelimiters());
    Text code;
    for (int level = 0; level < levels; ++level)
      pattern.appendPart(code, level, traveller.numbers[level]);
    node.writeEntry(fieldOf(PseudoField::structureCode), code);
  }
  const int topLevel = chart_.getProject().getLogicModule().hierarchy().getTopLevel();
  node.writeEntry(fieldOf(PseudoField::level), toText(topLevel + levels - 1));
  traveller.promised = copyRecords(chart_.getProject(), node);

  const bool keepsParent = parent == chart_.getGroupHandler().getParentOf(node);
  return Modification::hierarchy | (keepsParent ? Modification::none : Modification::changedGroup);
}

void RowMove::claimStructureFields(const RyLogicNode& node, GfDCUser& before) const {
  const auto found = indexOf_.find(&node);
  if (found == indexOf_.end() || !travellers_[found->second].promised) return;
  for (const PseudoField role : kStructureRoles) {
    const int field = chart_.getParameterData().getEncryptedYcDCEntry(role);
    if (field < 0) continue;
    copyFieldValue(chart_.getProject(), *travellers_[found->second].promised, before, field);
  }
}

const GfCalendar* calendarInGroup(RyBarChart& chart, RyDCCarrier&& values,
                                  const RyBarGroup& group) {
  copyGroupValues(chart.getGroupHandler(), values, group);
  return chart.getProject().nodeCalendars().getEngineCalendar(&values);
}

// Rows

void RowMove::place(const std::unordered_set<const RyLogicNode*>& accepted) {
  if (chart_.getGroupingState() != grouping_) return;  // a handler has done away with the place
  if (grouping_ == RyBarGroupingState::hierarchy) renumberAfterRefusals();
  RyLogicNode* previous = nullptr;
  for (const Traveller& traveller : travellers_) {
    RyLogicNode* const node = traveller.node.get();
    bool leadsNext = true;
    const bool hasPlace =  // in an outline also one that a filter hides
        grouping_ == RyBarGroupingState::hierarchy || (node && chart_.nodes().contains(*node));
    if (!accepted.contains(node) || !hasPlace) continue;
    switch (grouping_) {
      case RyBarGroupingState::none:
        placeUngrouped(*node, previous);
        break;
      case RyBarGroupingState::grouping:
        if (!isInTargetGroup(*node)) continue;
        placeInGroup(*node, previous);
        break;
      case RyBarGroupingState::hierarchy:
        leadsNext = placeInOutline(traveller, previous);
        break;
    }
    takeRecordAlong(chart_, *node);
    if (leadsNext) previous = node;
  }
}

void RowMove::placeUngrouped(RyLogicNode& node, const RyLogicNode* previous) const {
  NodePlacement& placement = chart_.placement();
  const RyLogicNode* const neighbour = previous ? previous : target_.owner.get();
  const int row = neighbour ? placement.positionOf(*neighbour).value_or(target_.row) : target_.row;
  std::optional<Placement> newRow;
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
  const RyLogicNode* const neighbour = previous && hasRows ? previous : target_.owner.get();
  const GroupEntry* const entry = groups.tree().entryOf(neighbour);
  if (!entry || !isInTargetGroup(*neighbour)) return;
  const int row = groups.tree().rowOf(*entry);
  if (row == RyBarGroup::kNoRow) return;
  const bool after = previous || !hasRows || target_.side == RowSide::below;
  dropNode(groups, node, {.diagramRow = row, .after = after});
}

bool RowMove::placeInOutline(const Traveller& traveller, RyLogicNode* previous) const {
  RyGroupHandler& groups = chart_.getGroupHandler();
  RyLogicNode& node = *traveller.node.get();
  if (haveDifferentStructurePositions(groups, node, *traveller.promised)) return false;
  RyLogicNode* const newParent = newParentOf(traveller);
  const TreeSpot spot = newParent  ? TreeSpot{newParent}
                        : previous ? TreeSpot{previous, TreePlace::after}
                                   : TreeSpot{reference_.get(), placeAtReference_};
  const bool isPlaced = insertNodeIntoHierarchy(groups, node, spot.reference, spot.place);
  // A handler may have moved that place below the node. Then its record tells the present one.
  if (!isPlaced) groups.tree().marks().set(groups.tree().entryOf(&node), Mark::codes);
  updateStructureCodes(groups);
  return !newParent;
}

}  // namespace app
