/*
 * Keeps the selected links of one chart in a set, and their marks in the engine's chart in step
 * with it. The set changes through selectLink, deselectLink and clearLinkSelection, which touch
 * the mark just for links that enter or leave. The larger commands gather links from the project's
 * records or the engine's net structure and pass them on one by one in extending mode, after
 * clearAll where they replace the selection. Those that start from nodes extend the chart's node
 * selection first and then add the links between selected nodes.
 */
#include "app/model/links/link_selection.h"

#include <algorithm>
#include <unordered_set>
#include <utility>

#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/document/project.h"
#include "app/model/links/link.h"
#include "app/model/records/records.h"
#include "wrapper/collections.h"

namespace app {

bool LinkSelection::isSelected(const RyLink& link) const {
  return links_.contains(const_cast<RyLink*>(&link));
}

std::vector<RyLink*> LinkSelection::links() const {
  std::vector<RyLink*> links(links_.begin(), links_.end());
  // The set has no order of its own; sorting by handle gives callers the same sequence for the
  // same selection.
  std::sort(links.begin(), links.end(),
            [](const RyLink* a, const RyLink* b) { return a->getHandle() < b->getHandle(); });
  return links;
}

void LinkSelection::markLink(RyLink& link, bool marked) {
  link.in(chart_.getGfChart())
      .set(ChartLinkAttr::markType, marked ? MarkType::byFormat : MarkType::none);
}

void LinkSelection::selectLink(RyLink& link, SelectMode mode) {
  // Toggling a link that isn't selected falls through to the insertion and leaves the other links
  // selected.
  if (mode == SelectMode::toggle && isSelected(link)) return deselectLink(link);
  if (mode == SelectMode::replace) clearAll();
  if (links_.insert(&link).second) markLink(link, true);
}

void LinkSelection::deselectLink(RyLink& link) {
  if (links_.erase(&link)) markLink(link, false);
}

void LinkSelection::clearLinkSelection() {
  // The set is emptied before the marks go, so the loop runs over a copy that nothing else can
  // change.
  for (RyLink* const link : std::exchange(links_, {})) markLink(*link, false);
}

void LinkSelection::clearAll() {
  chart_.selection().clearSelection();
  clearLinkSelection();
}

void LinkSelection::selectAllLinks() {
  for (RyLink* const link : chart_.getProject().records().getAllLinks()) {
    selectLink(*link, SelectMode::extend);
  }
}

void LinkSelection::selectLinksOfSelection() {
  const Selection& nodes = chart_.selection();
  for (const RyLogicNode* const node : nodes.nodes()) {
    for (RyLink* const link : chart_.getProject().records().getLinksOfNode(*node)) {
      const RyLogicNode* const successor = link->getSuccessor();
      // A link is taken from its predecessor's side only, and just when both ends are selected.
      if (link->getPredecessor() == node && successor && nodes.isSelected(*successor)) {
        selectLink(*link, SelectMode::extend);
      }
    }
  }
}

// The records of both charts have one order.
void LinkSelection::takeOver(const LinkSelection& former) {
  const std::vector<RyLink*> selected = former.links();
  if (selected.empty()) return;
  const std::vector<RyLink*> links = former.chart_.getProject().records().getAllLinks();
  const std::vector<RyLink*> own = chart_.getProject().records().getAllLinks();
  const std::unordered_set<const RyLink*> isSelected(selected.begin(), selected.end());
  // Links are matched by position, the third of the former chart to the third of this one. With 5
  // links there and 3 here, the last two are passed over.
  for (std::size_t i = 0; i < std::min(links.size(), own.size()); ++i) {
    if (isSelected.contains(links[i])) selectLink(*own[i], SelectMode::extend);
  }
}

void LinkSelection::selectLinkEndNodes(std::span<RyLink* const> links) {
  // Without links the selected nodes stay as they are.
  if (!links.empty()) chart_.selection().clearSelection();
  for (const RyLink* const link : links) {
    for (RyLogicNode* const end : {link->getPredecessor(), link->getSuccessor()}) {
      if (end) chart_.selection().selectNode(*end, SelectMode::extend);
    }
  }
}

void LinkSelection::selectStructureLinks() {
  clearAll();
  GfOrderedCollection redundant(chart_.getGfProject());
  GfNetStructure::ofProject(chart_.getGfProject()).fill(StructureAttr::redundantLinks, redundant);
  for (RyLink* const link : redundant.items<RyLink>()) selectLink(*link, SelectMode::extend);
}

void LinkSelection::selectStructurePath(bool withNodes) {
  clearAll();
  const GfNetStructure net = GfNetStructure::ofProject(chart_.getGfProject());
  // The former selection is gone by now, so a net without cycles ends with nothing selected.
  if (!net.get(StructureAttr::hasCycles)) return;
  GfOrderedCollection inCycles(chart_.getGfProject());
  net.getLinksInCycles(inCycles);
  const std::vector<RyLink*> links = inCycles.items<RyLink>();
  for (RyLink* const link : links) selectLink(*link, SelectMode::extend);
  if (withNodes) selectLinkEndNodes(links);
}

void LinkSelection::selectConnectedNodes(Direction direction) {
  Selection& selection = chart_.selection();
  // The node selection doubles as the list of visited nodes: a node goes into the open list only
  // when it has just been selected, so that a cycle of links comes to an end.
  for (std::vector<RyLogicNode*> open = selection.nodes(); !open.empty();) {
    const RyLogicNode& node = *open.back();
    open.pop_back();
    for (const RyLink* const link : chart_.getProject().records().getLinksOfNode(node)) {
      RyLogicNode* const next =
          direction == Direction::successors ? link->getSuccessor() : link->getPredecessor();
      // Seen from its far end, a link leads back to the node itself, which is selected already and
      // is skipped here.
      if (!next || selection.isSelected(*next)) continue;
      selection.selectNode(*next, SelectMode::extend);
      open.push_back(next);
    }
  }
  selectLinksOfSelection();
}

void LinkSelection::selectRelatedNodes() {
  GfProject& project = chart_.getGfProject();
  GfSetCollection nodes(project);
  for (const RyLogicNode* const node : chart_.selection().nodes()) nodes.add(*node);
  GfObjectSelector onPaths(project);
  onPaths.lookIn(SelectorSource::mainNet, &project);
  onPaths.select(Criterion::nodesOnPaths, &nodes);
  GfOrderedCollection found(project);
  found.add(onPaths);
  for (RyLogicNode* const node : found.items<RyLogicNode>()) {
    chart_.selection().selectNode(*node, SelectMode::extend);
  }
  selectLinksOfSelection();
}

}  // namespace app
