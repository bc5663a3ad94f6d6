/*
 * Keeps a chart's tree of groups: builds and dissolves it, answers which group, parent or row a
 * node has, and asks for its display to be renewed. Work that alters the tree goes through
 * change(), which may be nested; only the outermost call runs the update pass, inside one
 * suspension of the chart's updates. groupNodes settles the wanted state and hands it to the
 * chart, while createGroupsForNodes and ungroup do the work on the tree itself. Queries that start
 * from getRoot() find nothing in state none, even if a tree still stands.
 */
#include "app/grouping/group_handler.h"

#include <algorithm>
#include <unordered_map>
#include <vector>

#include "app/chart_view.h"
#include "app/data/interface.h"
#include "app/grouping/display/row_look.h"
#include "app/grouping/display/update_pass.h"
#include "app/grouping/grouped_chart.h"
#include "app/grouping/operations/group_finding.h"
#include "app/grouping/operations/ordering.h"
#include "app/grouping/operations/outline_filter.h"
#include "app/grouping/operations/regrouping.h"
#include "app/grouping/operations/related_tables.h"
#include "app/grouping/operations/selection.h"
#include "app/grouping/rows/logic_node.h"
#include "app/grouping/tree/group_tree.h"
#include "app/grouping/tree/walk.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/decisions.h"
#include "app/model/chart/nodes/node_placement.h"
#include "app/model/chart/nodes/same_nodes.h"
#include "app/model/chart/raster/diagram_rows.h"
#include "app/model/document/project.h"
#include "app/model/records/hierarchy_placement.h"
#include "app/model/records/logic_module.h"

namespace app {
namespace {

// Only sets marks; nothing is redrawn until a pass runs, so call it inside change().
void markAll(GroupTree& tree, Mark mark) {
  if (!tree.root()) return;
  walkBelow(*tree.root(), [&](GroupEntry& entry) { tree.marks().set(entry, mark); });
}

// The members of a group stand before its subgroups.
void takeOverOrder(GroupTree& tree, const RyBarGroup& former, const SameNodes& same) {
  // Collects the present entries in their former order. Former B, A against present A, B: B has
  // index 1 where 0 is expected, so the group is reordered to B, A.
  std::vector<GroupEntry*> order;
  bool differs = false;
  for (const RyLogicNode* node : former.getNodes()) {
    RyLogicNode* const own = same[node];
    GroupEntry* const entry = own ? tree.entryOf(own) : nullptr;
    // One node without a counterpart, or under another holder, ends the attempt for this group, so
    // reorder() never gets a list with gaps or from two holders.
    if (!entry || (!order.empty() && entry->holder != order.front()->holder)) return;
    differs |= entry->index() != std::ssize(order);
    order.push_back(entry);
  }
  // An entry is pushed right after each comparison, so when differs is true the list has a front;
  // an empty group never gets here.
  if (differs) tree.reorder(*order.front()->holder, order);
}

// Does nothing for groups by levels or related tables: only in an outline is the node of a
// subgroup a parent with dates of its own.
void forParentsInOutline(GroupTree& tree, const auto& work) {
  if (!tree.root() || !tree.isHierarchy()) return;
  walkBelow(*tree.root(), [&](GroupEntry& entry) {
    if (entry.subgroup) work(*entry.node);
  });
}

// Parents become ordinary nodes, and have the dates that are theirs.
void uncoverOwnDates(GroupTree& tree) {
  forParentsInOutline(tree, [](RyLogicNode& parent) { parent.uncoverOwnDates(); });
}

}  // namespace

// The tree keeps to the rows and the pass to the tree, so the members must stay declared in this
// order; they are then also destroyed in reverse, the pass first.
RyGroupHandler::RyGroupHandler(RyBarChart& chart)
    : GroupingLevels(chart),
      rows_(std::make_unique<GroupedChart>(chart)),
      tree_(std::make_unique<GroupTree>(*this, *rows_)),
      pass_(std::make_unique<UpdatePass>(*tree_)) {}

// With changing_ set, a change() reached while the tree is cleared just runs its work and starts
// no pass on a handler that is ending.
RyGroupHandler::~RyGroupHandler() {
  changing_ = true;
  tree_->clear();
}

void RyGroupHandler::takeOver(RyGroupHandler& former, const SameNodes& same) {
  if (!tree_->isHierarchy()) {  // its codes say the order
    // One change around all groups, so that the pass runs once and not for each group.
    change([&] {
      for (const RyBarGroup* group : former.getGroups()) takeOverOrder(*tree_, *group, same);
    });
  }
  if (!isAnyGroupSelected(former)) return;
  std::unordered_map<Text, RyBarGroup*> groups;
  for (RyBarGroup* group : getGroups()) groups.emplace(group->getGroupKey(), group);
  for (const RyBarGroup* group : getSelectedGroups(former)) {
    // A key that has no group here yields null from the map, and that former selection is dropped.
    if (RyBarGroup* const own = groups[group->getGroupKey()]) {
      selectGroup(*this, *own, {.shift = true});
    }
  }
}

// Lists the covered parents before revealing the first, so exactly those that were covered at the
// start are covered again.
void RyGroupHandler::withOwnDates(const std::function<void()>& work) {
  std::vector<RyLogicNode*> covered;
  forParentsInOutline(*tree_, [&](RyLogicNode& parent) {
    if (parent.ownDates().areCoveredIn(parent)) covered.push_back(&parent);
  });
  // Set up before the first reveal, so that the dates are covered again even when revealing or the
  // work throws.
  const OnExit cover([&] {
    for (RyLogicNode* const parent : covered) parent->ownDates().coverUnlessChanged(*parent);
  });
  for (RyLogicNode* const parent : covered) parent->ownDates().reveal(*parent);
  work();
}

// Work that is nested, or that finds neither a grouping state nor a tree, runs directly without a
// pass of its own. So when createGroupsForNodes calls ungroup, both share the pass of the outer
// change.
void RyGroupHandler::change(const std::function<void()>& work) {
  const bool hasNoGroups = getCurrentState() == RyBarGroupingState::none && !tree_->root();
  if (changing_ || hasNoGroups) return work();
  rows_->runAsOneChange([&] {
    // Stays set during the pass too, so that a change() made from there doesn't start a second
    // pass; Restore resets it even after an exception.
    const Restore open(changing_, true);
    work();
    pass_->run();
  });
}

void RyGroupHandler::createGroupsForNodes(std::span<RyLogicNode* const> nodes) {
  if (getCurrentState() == RyBarGroupingState::none) return;
  change([&] {
    // Dissolves the former tree with the default options, so its groups' states are saved before
    // the new groups are made.
    ungroup({});
    tree_->offDisplay([&] {
      tree_->provideRoot();
      for (RyLogicNode* node : nodes) getChart().placement().takeNodeOut(*node);
      // Leaves only the inner function; the pass of the surrounding change still follows.
      if (!tree_->isHierarchy()) return groupByLevels(*this, nodes);
      tree_->project().getLogicModule().hierarchy().arrangeBufferedNodes(
          getChart(), {nodes.begin(), nodes.end()});
      walkBelow(*tree_->root(), [](GroupEntry& entry) {
        if (!entry.subgroup) entry.node->showOwnDates();
      });
      tree_->codes().acceptLoaded();
      applyFilter(*this);
    });
  });
}

// States are saved, records deleted and own dates uncovered before clear(), since each of these
// still needs the tree.
bool RyGroupHandler::ungroup(Ungrouping how) {
  const bool hadTree = tree_->root() != nullptr;
  change([&] {
    tree_->codes().letChildrenFollow();
    tree_->codes().renew();
    if (how.saveStates) tree_->savedStates().saveAll();
    if (how.deleteRecords && !tree_->isHierarchy()) {
      tree_->offDisplay([&] { removeGroupsFromLevel(*this, 0, true); });
    }
    uncoverOwnDates(*tree_);
    tree_->clear();
    if (hadTree) rows_->fitRows();
  });
  // Must come before the state can become none below, or the test would fail. Level 0 stays
  // active: of three levels, 1 and 2 are switched off.
  if (how.onlyFirstLevel && getCurrentState() == RyBarGroupingState::grouping) {
    for (int level = 1; level < getNoOfGroupingLevels(); ++level) {
      getLevelInfo(level)->setActive(false);
    }
  }
  if (how.endGrouping && setState(RyBarGroupingState::none) != RyBarGroupingState::none) {
    noteChange();
  }
  return hadTree;
}

bool RyGroupHandler::groupNodes(bool on) {
  const RyBarGroupingState state = on ? getArrangedState() : RyBarGroupingState::none;
  // Tested before anything is altered, so that a refusal leaves the state, the pending changes and
  // the chart as they were.
  if (state == RyBarGroupingState::grouping && !isDataStructureSupported(*this)) {
    ChartView* const view = getChart().getView();
    if (view) view->setLastError(DataError::structureNotSupported, {});
    return false;
  }
  // Has to be asked before the pending changes are cleared in the next step.
  if (hasPendingChange(PendingLevelChange::groupField)) tree_->arrivals().forgetAll();
  clearPendingChanges();
  setGroupingOn(state != RyBarGroupingState::none);
  noteChange();
  getChart().switchGroupingState(state, /*force=*/getGroupingOn());
  // Switching on without a field gives the state none, so grouping is off and the result false;
  // switching off gives true.
  return getGroupingOn() == on;
}

// Null in state none even while the tree has a root, which is why change() and ungroup() ask the
// tree directly.
RyBarGroup* RyGroupHandler::getRoot() const {
  return getCurrentState() == RyBarGroupingState::none ? nullptr : tree_->root();
}

RyBarGroup* RyGroupHandler::getMappedGroupForNode(const RyLogicNode* node,
                                                  bool rootIfMissing) const {
  const GroupEntry* const entry = tree_->entryOf(node);
  if (entry && entry->subgroup) return entry->subgroup.get();
  // Goes by the group in which the entry is shown, whereas getParentOf goes by its holder.
  if (entry && !entry->shownIn().isRoot()) return &entry->shownIn();
  return rootIfMissing ? getRoot() : nullptr;
}

RyLogicNode* RyGroupHandler::getParentOf(const RyLogicNode& node) const {
  const GroupEntry* const entry = tree_->isHierarchy() ? tree_->entryOf(&node) : nullptr;
  return entry ? entry->holder->getNode() : nullptr;
}

RyBarGroup* RyGroupHandler::getGroupForSummaryBarNode(const GfNode* node) const {
  return tree_->groupOfSummaryNode(node);
}

// A row without an entry gives null, but one of a node directly under the root gives the root.
RyBarGroup* RyGroupHandler::findGroupForRow(int diagramRow) const {
  return getNodeOfRow(diagramRow) ? getMappedGroupForNode(getNodeOfRow(diagramRow), true) : nullptr;
}

RyLogicNode* RyGroupHandler::getNodeOfRow(int diagramRow) const {
  const GroupEntry* const entry = tree_->entryAtRow(diagramRow);
  return entry ? entry->node : nullptr;
}

std::vector<RyBarGroup*> RyGroupHandler::getGroups() const {
  if (!getRoot()) return {};
  return getRoot()->getSubgroups(RyBarGroup::Depth::recursive);
}

// Counts as 0 while the tree is off display, as during building, whatever it already holds.
int RyGroupHandler::getNoOfRows() const {
  return tree_->root() && tree_->isOnDisplay() ? tree_->root()->rowsWhenShown() : 0;
}

bool RyGroupHandler::holdsNode(const RyLogicNode& node) const { return tree_->entryOf(&node); }

bool RyGroupHandler::isHierarchySummaryNode(const GfDCUser* object, bool mustBeVisible) const {
  const auto* const node = dynamic_cast<const RyLogicNode*>(object);
  if (!node || !node->getHeadedGroup() || !getNewDataStructureBehaviourForGrouping()) return false;
  return !mustBeVisible || getChart().placement().isNodeShown(*node);
}

Text RyGroupHandler::getGroupStringForDCUser(const GfDCUser* object, int level) const {
  if (!object || getCurrentState() == RyBarGroupingState::none) return {};
  // In an outline the level is ignored and determineLevelForNode isn't called; as that function
  // calls this one without a level there, the two would otherwise never end.
  const int field = getCurrentState() == RyBarGroupingState::hierarchy
                        ? getHierarchyBy()
                        : getGroupBy(level < 0 ? determineLevelForNode(*object) : level);
  return object->readEntry(field).value_or(Text());
}

int RyGroupHandler::determineLevelForNode(const GfDCUser& object) const {
  if (getCurrentState() == RyBarGroupingState::hierarchy) {
    if (getHierarchyBy() == kNoField) return -1;
    const Text code = getGroupStringForDCUser(&object);
    // The depth is the number of separators: with a full stop as separator, 1.2.3 gives 2, and a
    // code without one gives 0.
    return static_cast<int>(std::ranges::count(code, getStructureCodeSeparator()));
  }
  const int deepest = getNoOfActiveLevels() - 1;
  if (getNewDataStructureBehaviourForGrouping()) return deepest;
  // Starts at 0, or at −1 when no level is active, and goes deeper while the next level makes a
  // group. It stops at the first that doesn't, even if a deeper one would.
  int level = std::min(deepest, 0);
  while (level < deepest &&
         makesGroup(*this, level + 1, getGroupStringForDCUser(&object, level + 1))) {
    ++level;
  }
  return level;
}

void RyGroupHandler::updateGraphicalObjects() {
  // The work is empty because the pass that follows it is what counts; inside another change this
  // call adds nothing.
  change([] {});
}

void RyGroupHandler::updateAllSumBars() {
  change([&] { pass_->requestAllSummaries(); });
}

void RyGroupHandler::updateAllOptimizedGroups() {
  change([&] {
    for (const RyBarGroup* group : getGroups()) {
      if (group->areNodesOptimized()) tree_->marks().set(group->entry(), Mark::packing);
    }
  });
}

void RyGroupHandler::noteOtherWidth(const RyLogicNode& node) {
  const RyBarGroup* const group = getMappedGroupForNode(&node);
  const RyBarGroup* const host = group ? group->getElementsDisplayGroup() : nullptr;
  // Only marks and opens no change, so the packing waits until some change runs the pass.
  if (host && host->areNodesOptimized()) tree_->marks().set(host->entry(), Mark::packing);
}

void RyGroupHandler::relayoutAllGroups() {
  if (!getRoot()) return;
  change([&] {
    tree_->offDisplay([&] { sortGroupsOfAllLevels(*this); });
    markAll(*tree_, Mark::stateFields);
    pass_->requestAllSummaries();
  });
}

void RyGroupHandler::updateTableRowFormat(RyLogicNode& node) {
  // A node in the tree is renewed by the pass. One that isn't is drawn directly, but only without
  // grouping; with grouping on, nothing happens.
  if (GroupEntry* const entry = tree_->entryOf(&node)) return change([&] { tree_->touch(*entry); });
  if (getCurrentState() != RyBarGroupingState::none) return;
  if (const std::optional<int> row = getChart().placement().positionOf(node))
    showRowOfUngroupedNode(getChart(), node, *row);
}

void RyGroupHandler::writeSettings(KlBAIniFile& ini) {
  // Saved first, so that the settings are written with the states that the groups have now.
  tree_->savedStates().saveAll();
  GroupingLevels::writeSettings(ini);
}

void RyGroupHandler::applyToChart(RyBarChart&) {
  using enum PendingLevelChange;
  if (getArrangement() != RyArrangementTypeEnum::groupwise) return;
  // Only building the groups again brings back the order in which they came.
  const bool endsSorting = std::ranges::any_of(getActiveLevels(), [](const auto* level) {
    return level->getAutomationUpdateFlag(sorting) && !level->isSorted();
  });
  // Building anew also sorts, so a pending sorting matters only when none of these reasons holds.
  // groupNodes clears the pending changes itself.
  if (hasPendingChange(groupField) || hasPendingChange(emptyEntries) || endsSorting) {
    groupNodes(true);
  } else if (hasPendingChange(sorting)) {
    clearPendingChanges();
    sortGroupsOfAllLevels(*this);
  }
}

void RyGroupHandler::releaseChartObjects(RyAttribute&, RyBarChart& chart) {
  // Noted before grouping goes off, as the state is none afterwards. An outline doesn't depend on
  // levels and is left alone.
  groupsAgainAfterDeletion_ = getCurrentState() == RyBarGroupingState::grouping;
  if (groupsAgainAfterDeletion_) chart.decisions().atOnce([&] { groupNodes(false); });
}

void RyGroupHandler::updateChart(RyBarChart& chart) {
  // Resets the flag as it reads it, so that grouping comes back once for each release and later
  // updates leave it alone.
  if (std::exchange(groupsAgainAfterDeletion_, false))
    chart.decisions().atOnce([&] { groupNodes(true); });
}

}  // namespace app
