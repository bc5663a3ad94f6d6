/*
 * Answers which nodes the chart shows, and why. One list holds the nodes that the filter or a
 * manual choice has chosen, another the interface nodes: neighbours across a link that are shown
 * for a chosen node's sake. Both are built when first asked for and dropped when the filter
 * changes. Changed nodes are noted as untested, and checkActiveFilter or hasFilterResultChanged
 * compares them with the list, so that a change of one node doesn't need a new run over all. A
 * manual list has no filter behind it and can't be rebuilt, which is why several methods treat it
 * apart.
 */
#include "app/model/chart/nodes/node_collections.h"

#include <algorithm>
#include <utility>

#include "app/appearance/boxes/box_handler.h"
#include "app/base/elements/element_usage.h"
#include "app/chart_view.h"
#include "app/data/data_table.h"
#include "app/data/data_table_handler.h"
#include "app/data/event_list.h"
#include "app/data/record.h"
#include "app/data/record_collection.h"
#include "app/data/relationships.h"
#include "app/elements/element_type.h"
#include "app/filters/filter.h"
#include "app/filters/filter_handler.h"
#include "app/grouping/group.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/arrangement.h"
#include "app/model/chart/nodes/node_changes.h"
#include "app/model/chart/nodes/node_placement.h"
#include "app/model/chart/nodes/same_nodes.h"
#include "app/model/chart/update_suspension.h"
#include "app/model/document/project.h"
#include "app/model/links/chart_links.h"
#include "app/model/links/link.h"
#include "app/model/records/records.h"
#include "app/model/selection/marked_field.h"
#include "app/model/selection/selection.h"
#include "app/settings/client.h"
#include "app/settings/parameters.h"
#include "foundation/core/kind_cast.h"
#include "wrapper/chart.h"
#include "wrapper/collections.h"

namespace app {

// What is shown

std::vector<RyLogicNode*> NodeCollections::getAllNodes() const {
  return chart_.getProject().records().getAllNodes();
}

int NodeCollections::countRecords() const {
  // Zero as long as the main table has no collection of records.
  const RyDataRecordCollection* const records =
      chart_.getProject().records().getRecordCollectionByContext(TableKind::mainData);
  return records ? records->getDataRecordCount() : 0;
}

bool NodeCollections::isEmpty() const { return countRecords() == 0; }

// The two lists as built have no node in common, so their sizes add up. With 10 records, 6 chosen
// nodes and 4 neighbours nothing is hidden; with 3 neighbours one node is.
bool NodeCollections::hidesAny() {
  return isFiltered() &&
         std::cmp_less(filtered().size() + getInterfaceNodes().size(), countRecords());
}

std::vector<RyLogicNode*> NodeCollections::getNodeCollection(NodeCollectionOptions options) {
  std::vector<RyLogicNode*> nodes = getAllNodes();
  if (!isFiltered()) return nodes;
  std::erase_if(nodes, [&](const RyLogicNode* node) {
    // Without interface nodes only the chosen ones remain, otherwise also their neighbours.
    // Without a filter the method has returned all nodes before this.
    return !(options.withoutInterfaceNodes ? filtered().contains(*node) : contains(*node));
  });
  return nodes;
}

bool NodeCollections::contains(const GfDCUser& node) {
  return !isFiltered() || filtered().contains(node) || getInterfaceNodes().contains(node);
}

std::vector<GfNode*> NodeCollections::getNodesInChart() const {
  std::vector<GfNode*> nodes = getNodesWithBars();
  // Nodes of other kinds than RyLogicNode can't be left out in this sense and stay in the list.
  std::erase_if(nodes, [](const GfNode* node) {
    const auto* const activity = foundation::kindCast<const RyLogicNode>(node);
    return activity && activity->isLeftOut();
  });
  return nodes;
}

std::vector<GfNode*> NodeCollections::getHiddenNodes() {
  std::vector<GfNode*> nodes;
  // Spares a look at each node when the numbers already show that none is missing.
  if (!hidesAny()) return nodes;
  for (RyLogicNode* const node : getAllNodes()) {
    if (!contains(*node)) nodes.push_back(node);
  }
  return nodes;
}

std::vector<GfNode*> NodeCollections::getNodesWithBars() const {
  GfObjectSelector selector(chart_.getGfProject());
  selector.lookIn(SelectorSource::chart, &chart_.getGfChart());
  selector.select(Criterion::nodes);
  return selector.items<GfNode>();
}

// Null for a manual list, and also when the project has no filter of that name. isChosen uses the
// result untested, so its callers have to make sure first that there is one.
const RyFilter* NodeCollections::findFilter() const {
  return manual_ ? nullptr : chart_.getProject().getFilterHandler().find(filterName_);
}

RyFilteredDCUserCollection& NodeCollections::filtered() {
  if (filtered_) return *filtered_;
  // The list exists before it is filled. addAncestors calls filtered() again and gets this one,
  // instead of starting over without end. With no filter to be found it stays empty, which is what
  // a new manual list begins with.
  filtered_.emplace();
  if (const RyFilter* const filter = findFilter()) {
    for (const RyLogicNode* const node : getAllNodes()) {
      if (filter->evaluateFilterForDCUser(node)) filtered_->addDCUser(*node);
    }
    if (showsParents()) addAncestors();
  }
  return *filtered_;
}

void NodeCollections::addAncestors() {
  const RyGroupHandler& groups = chart_.getGroupHandler();
  // If C under B under A is chosen, B and A are added. For D, also under B, the walk stops at
  // once, as B is there and sees to A.
  for (const RyLogicNode* const node : filtered().items<RyLogicNode>()) {
    // An ancestor that is there has had its turn, or will have it.
    for (const RyLogicNode* parent = groups.getParentOf(*node);
         parent && !filtered_->contains(*parent); parent = groups.getParentOf(*parent)) {
      filtered_->addDCUser(*parent);
    }
  }
}

// Interface nodes

void NodeCollections::setInterfaceNodesShown(bool shown) {
  // Only drops the list; the next question builds it by the new setting.
  showsInterfaceNodes_ = shown;
  interface_.reset();
}

RyFilteredDCUserCollection& NodeCollections::interfaceNodes() {
  if (interface_) return *interface_;
  // Kept even if it stays empty, so that the links aren't searched at each question.
  interface_.emplace();
  if (!showsInterfaceNodes_ || !isFiltered()) return *interface_;
  for (const RyLink* const link : chart_.getProject().records().getAllLinks()) {
    if (!link->hasBothEnds()) continue;
    const RyLogicNode& from = *link->getPredecessor();
    const RyLogicNode& to = *link->getSuccessor();
    // Exactly one end must be chosen, and the other becomes an interface node. If A is chosen and
    // linked to B, and B to C, then B is added but not C: its link has no chosen end. So
    // neighbours are shown one step away at most.
    const bool leadsAway = filtered().contains(from);
    if (leadsAway != filtered().contains(to)) interface_->addDCUser(leadsAway ? to : from);
  }
  return *interface_;
}

const RyFilteredDCUserCollection& NodeCollections::getInterfaceNodes() { return interfaceNodes(); }

bool NodeCollections::isInterfaceLink(const GfDCUser& object) {
  const auto* const link = foundation::kindCast<const RyLink>(&object);
  if (!link || !link->hasBothEnds() || interfaceNodes().size() == 0) return false;
  const RyLogicNode& from = *link->getPredecessor();
  const RyLogicNode& to = *link->getSuccessor();
  // Both ends have to be shown, and at least one of them only as a neighbour. A link between two
  // neighbours counts too.
  return contains(from) && contains(to) &&
         (interfaceNodes().contains(from) || interfaceNodes().contains(to));
}

std::vector<const RyLogicNode*> NodeCollections::getNeighbours(const RyLogicNode& node) const {
  std::vector<const RyLogicNode*> neighbours;
  for (const RyLink* const link : chart_.getProject().records().getLinksOfNode(node)) {
    if (!link->hasBothEnds()) continue;
    const RyLogicNode* const from = link->getPredecessor();
    // Two links to the same node name it twice, which does no harm where this is used.
    neighbours.push_back(from == &node ? link->getSuccessor() : from);
  }
  return neighbours;
}

// The node may be shown for its neighbours' sake, and they for its own.
void NodeCollections::testNeighbourhood(const RyLogicNode& node, bool wasChosen) {
  // A chosen node is never a neighbour in the list as well. If the choice has turned, the
  // neighbours are noted, since they may gain or lose their reason to be shown. If A, linked to B
  // and B to C, is no longer chosen, B is tested next and vanishes too. B wasn't chosen before
  // either, so C isn't noted and the chain ends there.
  const std::vector<const RyLogicNode*> neighbours = getNeighbours(node);
  const bool isChosenNow = filtered().contains(node);
  const bool isNeighbour = !isChosenNow && std::ranges::any_of(neighbours, [&](const auto* other) {
    return filtered().contains(*other);
  });
  isNeighbour ? interfaceNodes().addDCUser(node) : interfaceNodes().removeDCUser(node);
  if (isChosenNow == wasChosen) return;
  chart_.links().updateLinksOfNode(node);
  for (const RyLogicNode* const neighbour : neighbours) noteChangedNode(*neighbour);
}

// The filter

void NodeCollections::setFilter(Text name, ManualSelection manual) {
  // Read before the lists are dropped, as that resets manual_. Asked again for a manual list with
  // nothing selected, the present list stays; with a selection it is begun anew from that.
  const bool staysManual = manual_ && manual == ManualSelection::on && chart_.selection().isEmpty();
  deleteNodeCollections(staysManual ? Manual::kept : Manual::dropped);
  filterName_ = std::move(name);
  manual_ = manual == ManualSelection::on;
  if (!manual_) return;
  // Creates the empty list if none was kept. manual_ is set by now, so the name isn't looked up as
  // a filter.
  filtered();
  addSelectedNodes();
}

void NodeCollections::freezeFilter() {
  // The list has to be built while the name and the filter still hold; afterwards findFilter
  // answers null and the result would be empty.
  filtered();
  filterName_.clear();
  manual_ = true;
  addSelectedNodes();
}

void NodeCollections::addSelectedNodes() {
  for (const RyLogicNode* const node : chart_.selection().nodes()) filtered().addDCUser(*node);
}

void NodeCollections::takeOver(NodeCollections& former, const SameNodes& same) {
  if (!former.isFiltered()) return;
  if (!former.manual_) {
    // A filter that this project doesn't know is not taken over, and the nodes stay as they are.
    const bool isKnown = chart_.getProject().getFilterHandler().find(former.filterName_);
    return isKnown ? chart_.setDataFilter(former.filterName_) : void();
  }
  // The selection carries the nodes over: their counterparts here are selected, the manual filter
  // takes what is selected as its list, and then the selection is cleared. Nodes without a
  // counterpart are passed over.
  for (const RyLogicNode* node : former.getNodeCollection({.withoutInterfaceNodes = true})) {
    if (RyLogicNode* const own = same[node])
      chart_.selection().selectNode(*own, SelectMode::extend);
  }
  chart_.setDataFilter(former.filterName_, ManualSelection::on);
  chart_.selection().clearSelection();
}

bool NodeCollections::getKeepActiveNodeFilter() const {
  return chart_.getParameterData().getFlag(ParameterFlag::keepActiveNodeFilterActive);
}

bool NodeCollections::freezeUnlessFilterKept() {
  // True means that nothing had to be frozen, because there is no filter name or the filter goes
  // on judging nodes. False means that the list is manual from now on or was so already. Unlike in
  // freezeFilter the name stays.
  if (filterName_.empty()) return true;
  if (manual_) return false;
  if (getKeepActiveNodeFilter()) return true;
  // Before manual_ is set, for the same reason as in freezeFilter: a manual list can't be computed
  // from the filter.
  filtered();
  manual_ = true;
  return false;
}

bool NodeCollections::hasFilterResultChanged() {
  if (!findFilter() || !filtered_) return false;
  // Only compares and leaves the list as it is. Without a difference the untested nodes are
  // settled and forgotten; with one they stay noted.
  const bool changed = std::ranges::any_of(untested_.items(), [&](const GfDCUser* node) {
    return isChosen(*node) != filtered_->contains(*node);
  });
  if (!changed) untested_.clear();
  return changed;
}

bool NodeCollections::showsParents() const {
  return chart_.isOutline() && chart_.getParameterData().getFlag(
                                   ParameterFlag::hierarchyExtendFilteredNodeListWithParents);
}

// By the filter, or for the sake of chosen children.
bool NodeCollections::isChosen(const GfDCUser& node) const {
  // Works only with a filter and with filtered_ already built, as both are used without a test
  // here.
  if (findFilter()->evaluateFilterForDCUser(&node)) return true;
  const RyBarGroup* const group =
      showsParents() ? chart_.placement().getHeadedGroup(node) : nullptr;
  if (!group || group->getNoOfElements() == 0) return false;
  // Without interface nodes a parent whose group has entries is taken as chosen. With them a child
  // may be there merely as a neighbour, so one must be in the chosen list itself.
  if (!showsInterfaceNodes_) return true;
  for (const GroupEntry& child : group->entries())
    if (filtered_->contains(*child.node)) return true;
  return false;
}

void NodeCollections::reapplyDataFilter() {
  // When updates are held back this is only noted. handleDataRecordChanged may cancel it later.
  if (chart_.updates().defer(Update::dataFilter)) return;
  if (!filterName_.empty() && !manual_) chart_.setDataFilter(filterName_);
}

void NodeCollections::handleFilterChanged(TextView filter) {
  chart_.getProject().getFilterHandler().noteChange();
  // Nodes are filtered again only if it is their filter. Links, curves and the like may use
  // others, so applyFilters tells the followers in either case.
  applyFilters(filterName_ == filter);
}

void NodeCollections::followClock(ClockStep step) {
  const RyFilterHandler& filters = chart_.getProject().getFilterHandler();
  // Any filter of the project may be used for something other than the nodes, so one that depends
  // on the clock is enough.
  if (std::ranges::any_of(filters, [step](const RyFilter& filter) {
        return filter.getValueArr().followsClock(step);
      })) {
    applyFilters(true);
  }
}

void NodeCollections::applyFilters(bool toNodes) {
  // The nodes are filtered before the followers are told, so that those find the nodes that are
  // shown now. All of it counts as one change.
  chart_.updates().whileSuspended([&] {
    if (toNodes) reapplyDataFilter();
    chart_.update();
    chart_.changes().allChanged(Shared::filters);
  });
}

// Single nodes

void NodeCollections::addNodeToCollections(GfDCUser& node) {
  // If no list exists yet, it will include the node when it is built. A manual list takes a new
  // node without a test; otherwise the node would vanish as soon as it is made.
  if (!filtered_) return;
  const RyFilter* const filter = findFilter();
  if (manual_ || (filter && filter->evaluateFilterForDCUser(&node))) filtered().addDCUser(node);
}

void NodeCollections::noteChangedNode(const GfDCUser& node) {
  // Without a list there is nothing to correct, and a manual one isn't judged by any filter.
  if (filtered_ && !manual_) untested_.addDCUser(node);
}

void NodeCollections::noteChangedLink(const RyLink& link) {
  // A link matters to the filter only through interface nodes. Both ends are noted, as either may
  // be the one that is shown for the other.
  if (!showsInterfaceNodes_ || !link.hasBothEnds()) return;
  noteChangedNode(*link.getPredecessor());
  noteChangedNode(*link.getSuccessor());
}

bool NodeCollections::followsChanges() const {
  const ChartView* const view = chart_.getView();
  // A node must not vanish under the mouse, so nothing is judged while an interaction runs;
  // NodeChanges::catchUpAfterDrag does that later.
  return findFilter() && getKeepActiveNodeFilter() && !(view && view->isInteractionRunning());
}

FilterVerdict NodeCollections::checkActiveFilter(const RyLogicNode& node) {
  // In the outline parents and children depend on each other, so a single node gets no verdict
  // there and is only noted.
  if (chart_.isOutline() || !followsChanges()) {
    noteChangedNode(node);
    return FilterVerdict::unchanged;
  }
  // testNode changes the lists, so the former state has to be read first. A node that is no longer
  // chosen but has a chosen neighbour is still shown, and counts as unchanged.
  const bool wasShown = contains(node);
  if (testNode(node) == wasShown) return FilterVerdict::unchanged;
  return wasShown ? FilterVerdict::leaves : FilterVerdict::joins;
}

std::vector<RyLogicNode*> NodeCollections::takeUntestedNodes() {
  std::vector<RyLogicNode*> nodes = untested_.items<RyLogicNode>();
  untested_.clear();
  return nodes;
}

bool NodeCollections::testNode(const RyLogicNode& node) {
  // Whether the node was chosen, not whether it was shown: only that decides if its neighbours
  // have to be tested too.
  const bool wasChosen = filtered().contains(node);
  isChosen(node) ? filtered().addDCUser(node) : filtered().removeDCUser(node);
  if (showsInterfaceNodes_) testNeighbourhood(node, wasChosen);
  return contains(node);
}

void NodeCollections::removeNodeFromCollections(RyLogicNode& node) {
  chart_.selection().removeFromSelection(node);
  chart_.markedField().unmarkFieldOf(node);
  // The members are used directly, since filtered() would build a list just to take a node from
  // it. The untested list must let go of the node as well, or a later test would reach one that no
  // longer exists.
  if (filtered_) filtered_->removeDCUser(node);
  if (interface_) interface_->removeDCUser(node);
  untested_.removeDCUser(node);
  chart_.getProject().getObjectContainerHandler().updateAnchoredObjectContainers(chart_, node);
  ChartView* const view = chart_.getView();
  if (view && node.getRecord()) view->getEventInfoHandler().removeObject(node.getRecord());
}

void NodeCollections::deleteNodeCollections(Manual manual) {
  // A manual list is lost for good when dropped, so it goes only on request. One from a filter can
  // go at any time, as it is built again when needed.
  if (!manual_ || manual == Manual::dropped) {
    filtered_.reset();
    manual_ = false;
  }
  interface_.reset();
  untested_.clear();
}

// References

void NodeCollections::handleRefElementUsage(KlBAElementUsageDescriptor& usage) {
  if (usage.elementType != ElementType::filter || filterName_.empty() ||
      !equalIgnoringCase(filterName_, usage.name)) {
    return;
  }
  // When a filter is renamed, the name here follows. Any other descriptor only asks whether the
  // filter is in use, and gets a hit.
  if (const auto* const renaming = dynamic_cast<KlBAElementUsageRenameElementDescriptor*>(&usage)) {
    filterName_ = renaming->newName;
  } else {
    usage.hit = true;
  }
}

bool NodeCollections::isFilterField(int field) const {
  // Looks through all filters, in use or not. kNone stands for no field and must not match entries
  // that name none.
  for (RyFilter& filter : chart_.getProject().getFilterHandler()) {
    for (const FilterField* const named : filter.getValueArr().fields()) {
      if (field != FilterField::kNone && named->code == field) return true;
    }
  }
  return false;
}

// Related tables

void NodeCollections::updateAllDataRecordConnections() {
  // Needed only with extended tables. Goes through the tables of this chart that have records, and
  // passes over records without an object.
  if (!chart_.getParameterData().getFlag(ParameterFlag::extendedDataTables)) return;
  if (chart_.updates().defer(Update::recordConnections)) return;
  RyDataTableHandler& tables = chart_.getProject().getDataTableHandler();
  for (RyDataTable& table : tables) {
    if (!chart_.isChartDataTable(table.getYcDCIndex()) || !table.getDataRecordCollection())
      continue;
    for (const RyNode& record : *table.getDataRecordCollection()) {
      if (GfDCUser* const object = record.getGfDCUser()) tables.relationships().reconnect(*object);
    }
  }
}

// The new layout applies the filter too.
void NodeCollections::handleDataRecordChanged() {
  if (!chart_.getParameterData().getFlag(ParameterFlag::extendedDataTables)) return;
  // Deferring comes first: if it succeeds, a waiting filter stays owed. Only when the layout
  // really happens now is that cancelled, so that the nodes aren't filtered twice.
  if (chart_.updates().defer(Update::changedRecords)) return;
  chart_.updates().cancel(Update::dataFilter);
  relayoutAllNodes(chart_);
}

}  // namespace app
