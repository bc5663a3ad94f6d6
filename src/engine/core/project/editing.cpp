/*
 * Carries changes of links and nodes into the structures that hold them and the charts that show
 * them. A link leaves its structure while it still has its old ends, then gets the new ones, and
 * enters again only if it has both. Bundle links and bundle nodes go through the chart structure
 * of their net instead, where there is one. Tree layouts are not requested on the way;
 * recalcChartLayouts() does that for the caller afterwards.
 */
#include "engine/core/project/editing.h"

#include "engine/core/chart/chart.h"
#include "engine/core/project/group_nodes.h"
#include "engine/core/project/hierarchy.h"
#include "engine/core/project/project.h"
#include "engine/core/structure/chart_structure.h"
#include "engine/core/structure/structure.h"
#include "engine/layout/routing.h"
#include "engine/links/chart_link.h"
#include "engine/netchart/net/enclosing.h"
#include "engine/netchart/tree/tree_editing.h"
#include "engine/raster/raster.h"
#include "foundation/core/kind_cast.h"

namespace engine {
namespace {

struct Ends {
  YcProjectNode* predecessor;
  YcProjectNode* successor;
};

// Tells the ends that the link would have, without touching it, so that canLink() can be asked
// before anything changes.
Ends endsWith(const YcProjectLink& link, LinkEnd end, YcProjectNode* node) {
  return end == LinkEnd::start ? Ends{node, link.getSuccessor()}
                               : Ends{link.getPredecessor(), node};
}

void routeAnew(YcProjectLink& link) {
  for (const Ref<YcChartLink>& chartLink : link.getChartLinks()) {
    chartLink->detach();
    routeLink(*chartLink->getChart(), link);
  }
}

// A parent has got a button by its first child, or lost it with the last one.
void repaintExpandButtons(const YcStructure& structure) {
  const YcProject& project = *structure.getProject();
  if (&structure != &project.getMainTree()) return;
  for (YcChart* const chart : project.getCharts()) {
    if (chart->getExpandButtons()) chart->invalidateAll();
  }
}

int moveEnd(YcProjectLink& link, LinkEnd end, YcProjectNode* node, const YcChart* keepsTie) {
  YcStructure& structure = *link.getStructure();
  const auto [predecessor, successor] = endsWith(link, end, node);
  // Read before setEnds() overwrites it: an end that was open until now gets no new route below.
  const bool hadEnd = link.getEnd(end);
  if (node != link.getEnd(end)) {
    if (predecessor && successor && !structure.canLink(link, *predecessor, *successor)) {
      return Result::linkRefused;
    }
    // Doubles as the sign that the link was in the structure, which takes only links with both
    // ends. The reference keeps the old successor for the call after the link has gone.
    const Ref<YcProjectNode> left = link.hasBothEnds() ? link.getSuccessor() : nullptr;
    if (left) structure.removeLink(link, keepsTie);
    link.setEnds(predecessor, successor);
    if (link.hasBothEnds()) structure.addLink(link, keepsTie);
    followChangeOfParent(structure, left.get());
    // When the predecessor's end moves, the successor stays the same node and has been handled
    // just above.
    if (link.hasBothEnds() && left != successor) followChangeOfParent(structure, successor);
    if (left || link.hasBothEnds()) repaintExpandButtons(structure);
  }
  // Reached with an unchanged end too, so setting the same node again still routes the link anew.
  if (node) structure.addNode(*node);
  if (hadEnd) node ? routeAnew(link) : link.removeChartLinks();
  return Result::ok;
}

// The links that it carries go along, and stay tied.
int moveBundleEnd(YcBundleLink& link, LinkEnd end, YcProjectNode* node) {
  YcChartStructure* const net = chartStructureOf(link);
  // The other end is fixed to the bundle node, and the outer one cannot be left open.
  if (!net || !node || end != link.getOuterEnd()) return Result::linkRefused;
  for (YcProjectLink* member : link.getMemberLinks()) {
    if (const int result = moveEnd(*member, end, node, &net->getChart())) return result;
  }
  const auto [predecessor, successor] = endsWith(link, end, node);
  // The net keeps the bundle link apart from its members, so it must leave with the old ends and
  // enter with the new.
  net->removeLink(link);
  link.setEnds(predecessor, successor);
  net->enterLink(link);
  routeAnew(link);
  return Result::ok;
}

}  // namespace

int setLinkEnd(YcProjectLink& link, LinkEnd end, YcProjectNode* node) {
  if (!link.getStructure()) return Result::wrongClass;
  auto* const bundleLink = kindCast<YcBundleLink>(&link);
  return bundleLink ? moveBundleEnd(*bundleLink, end, node) : moveEnd(link, end, node, nullptr);
}

void removeNodeFromStructure(YcProjectNode& node, YcStructure& structure) {
  if (&structure == &structure.getProject()->getMainTree()) return removeNodeFromTree(node);
  // Both lists are taken before the links go, because the graph would not tell the members
  // afterwards.
  const NodeList members = structure.graph().successors(node);
  const LinkList links = structure.graph().links(node);
  for (auto link = links.rbegin(); link != links.rend(); ++link)
    deleteLink(**link);  // leaves no gaps
  structure.removeNode(node);
  for (YcProjectNode* const member : members) {
    // A link from the node to itself makes it its own successor; it has just been removed and
    // needs no follow-up.
    if (member != &node) followChangeOfParent(structure, member);
  }
}

void deleteLink(YcProjectLink& link) {
  if (auto* const bundleLink = kindCast<YcBundleLink>(&link)) {
    if (YcChartStructure* const net = chartStructureOf(*bundleLink)) {
      return net->deleteBundleLink(*bundleLink);
    }
  }
  if (YcProject* const project = link.getProject()) {
    project->getGeneratedLinks().remove(&link);
    // The structure needs the ends to take the link out, so they are cleared last. With an open
    // end the link is not in there.
    if (link.hasBothEnds()) {
      link.getStructure()->removeLink(link);
      repaintExpandButtons(*link.getStructure());
    }
  }
  link.removeChartLinks();
  link.setEnds(nullptr, nullptr);
}

void deleteNode(YcProjectNode& node) {
  if (auto* const bundle = dynamic_cast<YcBundleNode*>(&node)) {
    if (YcChartStructure* const net = chartStructureOf(*bundle)) {
      return net->deleteBundleNode(*bundle);
    }
  }
  YcProject* const project = node.getProject();
  if (!project) return;
  for (YcStructure* structure : project->getStructuresWith(node)) {
    removeNodeFromStructure(node, *structure);
  }
  node.removeAllChartNodes();
  for (YcChart* chart : project->getCharts()) chart->forgetSnapTarget(node);
  project->setFixedPosition(node, 0);
  project->setExtraValue(node, nullptr);
}

void recalcChartLayouts(const YcProject& project) {
  requestTreeLayouts(project);
  for (YcChart* chart : project.getCharts()) {
    // Tree charts have been dealt with by requestTreeLayouts().
    if (chart->isLayoutSuspended() || chart->isTreeChart()) continue;
    chart->getRaster().recalcLayout(Axis::column);
  }
}

}  // namespace engine
