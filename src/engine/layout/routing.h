#pragma once

#include <optional>
#include <span>

#include "engine/core/structure/node_graph.h"
#include "engine/layout/routing_queue.h"

// When the links of a project are routed in a chart. Nothing here fails: a link that cannot be
// drawn yet is drawn when its nodes are.
namespace engine {

class YcChart;
class YcProjectLink;
class YcStructNode;
class YcStructure;

// What becomes of a link while the chart's routing is suspended.
enum class WhileSuspended { route, defer };

// Shows the link in the chart. Unless it may be deferred, a link that is tied into a bundle there
// is left to the bundle.
void routeLink(YcChart& chart, YcProjectLink& link, const RouteWishes& wishes = {},
               WhileSuspended suspended = WhileSuspended::route);
void routeLinksInChart(YcChart& chart, std::span<YcProjectLink* const> links,
                       WhileSuspended suspended = WhileSuspended::route);
void routeChartLinkBetween(YcStructNode& from, YcStructNode& to, YcChartLink& link,
                           const RouteWishes& wishes = {},
                           WhileSuspended suspended = WhileSuspended::route);

// Gives the link's chart link, which is made if need be, the head section of that kind. A link that
// was drawn is routed again.
void setRoutingKind(YcChart& chart, YcProjectLink& link, RoutingKind kind);
// The same for a chart link that its project link has just made.
void giveHeadSection(YcChartLink& chartLink, YcProjectLink& link, RoutingKind kind);

// Those that the chart draws at the node, in one structure or, for null, in all that hold it.
LinkList linksOfNode(const YcStructNode& node, LinkDirection direction = LinkDirection::both,
                     YcStructure* structure = nullptr);

// Which links of a node are routed again. Without `all`: those that were routed before and are
// not drawn now, and every link of a node that is placed freely.
struct Rerouting {
  bool all = false;           // also makes the chart links that are missing
  bool onlyUnrouted = false;  // never one that is drawn
  LinkDirection direction = LinkDirection::both;
  YcStructure* structure = nullptr;              // null: every one that holds the node
  RoutingKind kind = RoutingKind::byChart;       // byChart: any
  std::span<YcProjectLink* const> handled = {};  // see RouteWishes
  std::optional<Span> outOf = {};  // only of nodes that don't lie within this range of x
};
void rerouteNodeLinks(YcStructNode& node, const Rerouting& which = {});

// After a bar has moved within its row. Connectors follow it by themselves; this lays those links
// anew that run on tracks, or lead straight to the sides at which bars look at each other.
void rerouteLinksOfNode(YcStructNode& node);

// After a change that moves all nodes against their bands, such as that of the time scale: takes
// the links of a kind out of the chart (none with `onlyUnrouted`) and routes them again, and with
// them those that wait for a route. `direction` and `handled` are not read, and `outOf` only
// here.
void repositionChartNodes(YcChart& chart, const Rerouting& which = {});

// Routes those that wait, whoever holds them back.
void routeWaitingLinks(YcChart& chart);
// In bar charts, links on tracks lie around those that were there before them. Before the chart is
// shown after changes, this lays the links in the way of changed ones anew together with those, and
// where there are few, all: so what has come first makes little difference.
void settleLinks(YcChart& chart);

}  // namespace engine
