/*
 * Decides whether a link is routed now or later, and passes it to the chart's link layouter when
 * its turn comes. Requests for single links meet in routeChartLinkBetween, which notes the link's
 * state and either calls the layouter or leaves the link in the chart's queue. Rerouting picks
 * links by their state and whether they are drawn, then sends them the same way. Routing the
 * waiting links lifts the suspension and the holds for its duration, and settling does this first.
 */
#include "engine/layout/routing.h"

#include <algorithm>

#include "engine/core/chart/chart.h"
#include "engine/core/chart/suspension.h"
#include "engine/core/project/placing.h"
#include "engine/core/project/project.h"
#include "engine/core/project/project_link.h"
#include "engine/core/project/project_node.h"
#include "engine/core/structure/structure.h"
#include "engine/graph/chart_node.h"
#include "engine/layout/link_layouter.h"
#include "engine/links/annotated_section.h"
#include "engine/links/chart_link.h"
#include "engine/links/port_connector.h"
#include "engine/raster/raster.h"
#include "foundation/core/guards.h"
#include "foundation/core/kind_cast.h"

namespace engine {
namespace {

YcStructNode* chartNodeAt(const YcProjectLink& link, LinkEnd end, const YcChart& chart) {
  const YcProjectNode* const node = link.getEnd(end);
  return node ? node->findChartNodeForLinks(chart) : nullptr;
}

// Notes that the link is to be shown. False when it has to wait.
bool beginRouting(YcChartLink& link, const RouteWishes& wishes, WhileSuspended suspended) {
  YcChart& chart = *link.getChart();
  const bool waits = suspended == WhileSuspended::defer && chart.isSuspended(Updates::linkRouting);
  // The state says that the link is wanted, not that it has a path: it becomes `routed` even if
  // the nodes turn out to be hidden. isDue therefore asks for isDrawn as well.
  link.setRoutingState(waits ? RoutingState::deferred : RoutingState::routed);
  if (waits) chart.routingQueue().waiting.add(link, wishes);
  return !waits;
}

// With `byChart`, bar charts use connectors and the others bands. `unchanged` ends up with a
// connector too, which matters just where there is no section to keep.
ClassId headClassFor(RoutingKind kind, const YcChart& chart) {
  const bool onBands =
      kind == RoutingKind::bands || (kind == RoutingKind::byChart && !chart.isBarChart());
  if (!onBands) return YcPortConnector::classId;
  return chart.isTreeChart() ? YcUnqLinkSect::classId : YcAnnLinkSect::classId;
}

Ref<YcUnqLinkSect> makeHead(ClassId kind, KlSystem* system) {
  if (kind == YcPortConnector::classId) return make<YcPortConnector>(system);
  if (kind == YcAnnLinkSect::classId) return make<YcAnnLinkSect>(system);
  return make<YcUnqLinkSect>(system);
}

bool isOfKind(const YcChartLink& link, RoutingKind kind) {
  return kind == RoutingKind::byChart || link.getLinkKind() == kind;
}

bool isDue(const YcChartLink& link, const YcStructNode& node, const Rerouting& which) {
  if (!isOfKind(link, which.kind)) return false;
  const bool upToDate = link.getRoutingState() == RoutingState::routed && link.isDrawn();
  // With `all`, or at a freely placed node, even a link that is drawn is due, unless
  // `onlyUnrouted` spares it. In the other case below, a link qualifies if it was wanted at some
  // time and is not drawn, or still waits.
  if (which.all || node.getPlacementContainer()) return !(which.onlyUnrouted && upToDate);
  return !upToDate && link.getRoutingState() != RoutingState::never;
}

bool hasLinksToReposition(YcChart& chart, RoutingKind kind) {
  const LinkCounts& counts = *chart.routingQueue().counts;
  // `byChart` stands for any kind, so no single count can rule it out.
  return kind == RoutingKind::byChart || counts.ofKind(kind) > 0;
}

}  // namespace

void routeChartLinkBetween(YcStructNode& from, YcStructNode& to, YcChartLink& link,
                           const RouteWishes& wishes, WhileSuspended suspended) {
  // The state is noted before the nodes are looked at. If the order were turned round, a link
  // between hidden nodes would leave no trace, and isDue would not find it once they are shown.
  YcLinkLayouter* const layouter = link.getChart()->getLinkLayouter();
  if (!layouter || !beginRouting(link, wishes, suspended)) return;
  if (!from.isShown() || !to.isShown() || (&from == &to && from.isSuppressed())) return;
  layouter->routeChartLink(link, from, to, wishes);
}

void routeLink(YcChart& chart, YcProjectLink& link, const RouteWishes& wishes,
               WhileSuspended suspended) {
  const YcStructure* const structure = link.getStructure();
  if (suspended == WhileSuspended::route && structure && structure->isTiedIn(chart, link)) return;
  YcStructNode* const from = chartNodeAt(link, LinkEnd::start, chart);
  YcStructNode* const to = chartNodeAt(link, LinkEnd::end, chart);
  if (from && to) {
    routeChartLinkBetween(*from, *to, link.getChartLink(chart), wishes, suspended);
  } else if (chart.getLinkLayouter()) {
    // One of the nodes is not in the chart. The wish is noted all the same, so that the link
    // counts as due when the node appears.
    beginRouting(link.getChartLink(chart), wishes, suspended);
  }
}

void routeLinksInChart(YcChart& chart, std::span<YcProjectLink* const> links,
                       WhileSuspended suspended) {
  const HoldRouting hold(chart);
  for (YcProjectLink* const link : links) routeLink(chart, *link, {}, suspended);
}

void giveHeadSection(YcChartLink& chartLink, YcProjectLink& link, RoutingKind kind) {
  const YcChart& chart = *chartLink.getChart();
  const ClassId wanted = headClassFor(kind, chart);
  const YcUnqLinkSect* const old = chartLink.getSection();
  // `unchanged` keeps whatever section there is. For other kinds a section of the right class
  // stays, and one of another class is replaced.
  if (!old || (kind != RoutingKind::unchanged && old->isA() != wanted)) {
    chartLink.setSection(makeHead(wanted, chart.getSystem()));
  }
  chartLink.setProjectLink(&link);
  chartLink.setLinkKind(kind);
  if (auto* const connector = kindCast<YcPortConnector>(chartLink.getSection())) {
    connector->setKind(kind);
  }
}

void setRoutingKind(YcChart& chart, YcProjectLink& link, RoutingKind kind) {
  YcChartLink& chartLink = link.getChartLink(chart);
  if (chartLink.getSection() && chartLink.getLinkKind() == kind) return;
  // The old path leaves the chart while the section that drew it is still in place; the next step
  // may replace that section.
  chartLink.detach();
  giveHeadSection(chartLink, link, kind);
  // Also one that is to be shown, but found no path of its old kind.
  if (chartLink.getRoutingState() != RoutingState::never && !link.isLegend()) {
    YcStructNode* const from = chartNodeAt(link, LinkEnd::start, chart);
    YcStructNode* const to = chartNodeAt(link, LinkEnd::end, chart);
    if (from && to) routeChartLinkBetween(*from, *to, chartLink, {}, WhileSuspended::defer);
  }
}

LinkList linksOfNode(const YcStructNode& node, LinkDirection direction, YcStructure* structure) {
  YcProjectNode* const owner = nodeWithLinksAt(node);
  YcProject* const project = node.getChart()->getProject();
  if (!owner || !project) return {};
  LinkList links;
  // Without a given structure, the links of the structures that hold the node are strung together,
  // one structure after the other.
  for (const YcStructure* const one :
       structure ? std::vector{structure} : project->getStructuresWith(*owner)) {
    const LinkList own = one->graphIn(node.getChart()).links(*owner, direction);
    links.insert(links.end(), own.begin(), own.end());
  }
  return links;
}

void rerouteNodeLinks(YcStructNode& node, const Rerouting& which) {
  YcChart& chart = *node.getChart();
  if (!chart.getLinkLayouter()) return;
  // The same cases as in isDue, tested once for the whole node: if none applies, no link can be
  // due and the walk over them is spared.
  const bool anyDue =
      which.all || node.getPlacementContainer() || chart.routingQueue().counts->anyRouted;
  if (!anyDue) return;
  const HoldRouting hold(chart);
  for (YcProjectLink* const link : linksOfNode(node, which.direction, which.structure)) {
    YcStructNode* const from = chartNodeAt(*link, LinkEnd::start, chart);
    YcStructNode* const to = chartNodeAt(*link, LinkEnd::end, chart);
    // For a link from the node to itself this is the node again. It may be null here, and is read
    // below only after both ends have been tested.
    const YcStructNode* const other = from == &node ? to : from;
    if (!from || !to || !other->isShown()) continue;
    // Just `all` makes missing chart links. Otherwise a link without one has not been shown in
    // this chart, and is passed over.
    YcChartLink* const shown = which.all ? &link->getChartLink(chart) : link->findChartLink(chart);
    if (!shown || !isDue(*shown, node, which)) continue;
    const bool handled = std::ranges::count(which.handled, link) > 0;
    routeChartLinkBetween(*from, *to, *shown, {.handled = handled}, WhileSuspended::defer);
  }
}

void rerouteLinksOfNode(YcStructNode& node) {
  YcChart& chart = *node.getChart();
  if (node.getPorts().empty()) return;
  for (const RoutingKind kind : {RoutingKind::bands, RoutingKind::direct}) {
    if (!hasLinksToReposition(chart, kind)) continue;
    for (const YcProjectLink* const link : linksOfNode(node)) {
      YcChartLink* const shown = link->findChartLink(chart);
      // Rerouting without `all` skips what is drawn, so the old paths must go first, or the links
      // would count as up to date and stay where they were.
      if (shown && isOfKind(*shown, kind)) shown->detach();
    }
    rerouteNodeLinks(node, {.kind = kind});
  }
}

void repositionChartNodes(YcChart& chart, const Rerouting& which) {
  if (!chart.getLinkLayouter() || (!which.all && !hasLinksToReposition(chart, which.kind))) return;
  Rerouting own = which;
  // When all shown nodes are visited, taking the outgoing links reaches each link from its start.
  // With `outOf` some nodes drop out, and a link that starts at one of them can only be reached
  // from its end, so both directions are needed.
  own.direction = which.outOf ? LinkDirection::both : LinkDirection::outgoing;
  own.handled = {};
  std::vector<YcStructNode*> nodes = collectShownChartNodes(chart);
  if (which.outOf) {
    std::erase_if(nodes, [&](const YcStructNode* node) {
      const RectWd box = node->getInnerBox();  // empty out of sight
      // Drops nodes that lie wholly within the range. With 100 to 500, a box from 120 to 480 goes,
      // while one from 80 to 200 stays, as does an empty one.
      return box != RectWd{} && which.outOf->from <= box.x1 && box.x2 <= which.outOf->to;
    });
  }
  const SuspendUpdates drawing(chart, Updates::drawing);
  // All old paths go first, so that no new one moves aside for them.
  for (YcStructNode* const node : which.onlyUnrouted ? std::vector<YcStructNode*>() : nodes) {
    for (const YcProjectLink* const link : linksOfNode(*node, own.direction, own.structure)) {
      YcChartLink* const shown = link->findChartLink(chart);
      if (shown && isOfKind(*shown, which.kind)) shown->detach();
    }
  }
  {
    // The block ends this hold before the raster of a tree chart is laid out below.
    const HoldRouting hold(chart);
    for (YcStructNode* const node : nodes) rerouteNodeLinks(*node, own);
  }
  if (chart.isTreeChart() && !chart.isLayoutSuspended()) {
    chart.getRaster().overlaps.resolve();
    chart.getRaster().recalcLayout(Axis::column);
  }
}

void routeWaitingLinks(YcChart& chart) {
  // Both the suspension and the count of holds are put aside and come back on leaving, so this
  // works inside a caller's HoldRouting too. Otherwise links could be sent straight back to the
  // queue.
  const OverrideSuspension now(chart, Updates::linkRouting, false);
  const Restore held(chart.routingQueue().holds, 0);
  if (YcLinkLayouter* const layouter = chart.getLinkLayouter()) {
    layouter->processPendingRoutes(chart);
  }
}

void settleLinks(YcChart& chart) {
  // Waiting links get their paths first, so that settling finds them in place. The overrides in
  // that call end with it and are set again here.
  routeWaitingLinks(chart);
  const OverrideSuspension now(chart, Updates::linkRouting, false);
  const Restore held(chart.routingQueue().holds, 0);
  if (YcLinkLayouter* const layouter = chart.getLinkLayouter()) layouter->settle(chart);
}

}  // namespace engine
