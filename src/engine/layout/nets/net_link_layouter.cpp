/*
 * Finds paths over the bands of a net chart for its links and lays them as chains of sections. For
 * one link, findRoute names the bands, layRoute builds the sections from both ports to the lane,
 * and the chart's occupancy takes the link in, so that later searches reckon with it. A batch is
 * sorted, loses all its old paths and is then routed link by link. If it is large, measuresLater_
 * tells route to put the layout of the bands off, and measureAllBands makes up for it at the end.
 */
#include "engine/layout/nets/net_link_layouter.h"

#include <algorithm>
#include <tuple>

#include "engine/core/chart/suspension.h"
#include "engine/core/command_system.h"
#include "engine/core/project/project_link.h"
#include "engine/core/project/project_node.h"
#include "engine/core/project/project_system.h"
#include "engine/graph/chart_node.h"
#include "engine/layout/routing.h"
#include "engine/links/chart_link.h"
#include "engine/links/port.h"
#include "engine/links/track_section.h"
#include "engine/links/unique_section.h"
#include "engine/netchart/net/net_chart.h"
#include "engine/raster/areas/area_object.h"
#include "engine/raster/raster.h"
#include "foundation/core/guards.h"

namespace engine {
namespace {

bool liesInRanks(const YcStructNode& node) {
  const auto isRank = [](const YcBand* band) { return band->getRootBand()->is(BandType::rank); };
  return node.isPlaced() && isRank(node.getRow()) && isRank(node.getColumn());
}

// The band of that axis that the caller names, or else that at the annotation's offset.
YcBand* wishedBand(const YcLinkInfo& info, Axis axis) {
  YcBand* band = axis == Axis::row ? info.wishes.row : info.wishes.column;
  const YcChartLink::AnnotationOffsets& offsets = info.link.annotationOffsets;
  // Two offsets of 0 mean that there is no wish. Otherwise they count from the start node's band:
  // from band 5, an offset of 2 asks for band 7. The sum is formed in 64 bits and limited before
  // the lookup.
  if (!band && (offsets.rows != 0 || offsets.columns != 0)) {
    YcChart& chart = *info.link.getChart();
    const int64_t start = info.start.node->getCompoundObject()->getBandNumber(chart, axis);
    band = chart.getRaster().getBandByNo(
        axis, limited(start + (axis == Axis::row ? offsets.rows : offsets.columns)));
  }
  // A wished band may have left the raster, or lie in another chart or outside the ranks. The wish
  // then counts for nothing, and the search chooses for itself.
  const bool usable = band && band->isInRaster() && band->getChart() == info.link.getChart() &&
                      band->getRootBand()->is(BandType::rank);
  if (!usable) return nullptr;
  return band->is(BandType::link) ? band : band->getRootBand()->getNodeBand();
}

// A track goes with the last link in it, also while others wait for it.
YcBand* usableTrack(YcBand* track) { return track && track->isInRaster() ? track : nullptr; }

// Whether the link enters that band of its route on one side and leaves it on the other, as it
// goes with the flow or against it.
bool passesThroughTrack(const YcLinkInfo& info, const BandRoute& route, std::size_t index) {
  const std::vector<YcBand*>& bands = route.bands;
  const YcBand& track = *bands[index];
  if (!track.is(BandType::link) || track.getOrientation() == info.orientation) return false;
  if (index == 0 || index + 1 == bands.size()) return false;
  // What counts is where the link comes from and goes to, two steps away in the route. Near its
  // ends there is no such band, and the port stands in for it: at index 1 the start port, at the
  // last but one the end port.
  const Place from = index < 2 ? Place::of(*info.start.port) : Place{bands[index - 2]};
  const Place to = index + 2 < bands.size() ? Place{bands[index + 2]} : Place::of(*info.end.port);
  const int64_t own = Place{bands[index]}.order();
  // From 3 by way of 5 to 8 the link passes through, and so it does from 8 to 3. From 3 by way of
  // 5 to 4 it turns back, and the track is not passed.
  return std::min(from.order(), to.order()) < own && own < std::max(from.order(), to.order());
}

// The sections from one beside the lane on to a port. Each enters its band when it knows its way.
Ref<YcLinkableObj> layChain(YcLinkInfo& info, const BandRoute& route, LinkEnd end) {
  const int inwards = end == LinkEnd::start ? 1 : -1;
  const YcChart& chart = *info.link.getChart();
  Ref<YcLinkableObj> next = info.at(end).port;
  // Goes from the outer end of the route inwards, since each section needs to know the next one
  // towards the port. If the lane is itself the outermost band, no section is made and the port is
  // returned. The index stops at the lane and so does not run below 0.
  for (std::size_t i = end == LinkEnd::start ? 0 : route.bands.size() - 1; i != route.lane;
       i += inwards) {
    YcBand* const from = route.bands[i + inwards];
    const Ref<YcLinkSection> section =
        chart.settings.links.straightTracks && passesThroughTrack(info, route, i)
            ? make<YcStraightTrackSection>(chart.getSystem(), from)
            : make<YcLinkSection>(chart.getSystem(), from);
    section->setNextObj(next.get());
    route.bands[i]->getRaster().insertGraphObject(*section, route.bands[i]);
    next = section;
  }
  return next;
}

void layRoute(YcLinkInfo& info, const BandRoute& route) {
  YcUnqLinkSect& head = *info.link.getSection();
  // The head comes from the band before the lane. A lane that is first in the route has none, and
  // the band of the start port takes its part.
  head.setFromBand(route.lane > 0 ? route.bands[route.lane - 1] : info.start.port->getFromBand());
  head.setFirstObj(layChain(info, route, LinkEnd::start).get());
  head.setNextObj(layChain(info, route, LinkEnd::end).get());
  // Comes after both chains are set, so that the head, too, knows its way when it enters its band.
  head.insertIntoRaster(route.bands[route.lane], route.annotationBand);

  // The band between two ranks does not go with the last annotation in it.
  YcBand* const between = route.annotationBand;
  // A count of 1 just after the insertion means that the annotation is alone in the band.
  if (between && between->is(BandType::content) && between->goesWhenEmptied() &&
      between->getObjectCount() == 1) {
    between->keepWhenEmptied();
  }
}

// The rank, then straight before falling before rising, then the lane.
std::tuple<int, int, int> turnOf(const RouteRequest& request, const YcNetChart& chart) {
  const YcProjectLink* const link = request.link->getProjectLink();
  // A link that lacks an end, or a placed node at one, gets the turn (0, 0, 0).
  if (!link || !link->hasBothEnds()) return {};
  const YcStructNode* const from = link->getPredecessor()->findChartNode(chart);
  const YcStructNode* const to = link->getSuccessor()->findChartNode(chart);
  if (!from || !to || !from->isPlaced() || !to->isPlaced()) return {};
  const auto indexOf = [&](const YcStructNode* node, Axis axis) {
    return chart.getRaster().getBandIndex(*node->getCompoundObject()->getRowOrColumn(axis));
  };
  const int rank = indexOf(from, chart.getRankAxis());
  const int lane = indexOf(from, chart.getOrientation());
  const int fall = indexOf(to, chart.getOrientation()) - lane;
  // In rank 1, a link from lane 2 to lane 5 gets (1, 1, 2), one that stays in lane 2 gets (1, 0,
  // 2), and one from lane 2 to lane 0 gets (1, 2, -2). The minus sign puts the rising links that
  // start furthest down first.
  return fall >= 0 ? std::tuple(rank, int(fall > 0), lane) : std::tuple(rank, 2, -lane);
}

void sortIntoTurns(std::vector<RouteRequest>& requests, const YcNetChart& chart) {
  std::vector<std::pair<std::tuple<int, int, int>, RouteRequest>> turns;
  // Each key is worked out once, before anything is sorted. Requests with equal keys keep the
  // order they came in.
  for (RouteRequest& request : requests)
    turns.emplace_back(turnOf(request, chart), std::move(request));
  std::ranges::stable_sort(turns, {}, [](const auto& turn) { return turn.first; });
  for (std::size_t i = 0; i < turns.size(); ++i) requests[i] = std::move(turns[i].second);
}

// Measuring all bands once is then cheaper than measuring one after each section.
bool isLargeBatch(const YcChart& chart, int64_t links) {
  constexpr int fewest = 32;
  constexpr int share = 16;
  const LinkCounts& counts = *chart.routingQueue().counts;
  // A batch of 40 is large as long as the two counts come to 640 or less; one of 31 is not,
  // however few links there are.
  return links >= fewest &&
         links * share >= counts.ofKind(RoutingKind::byChart) + counts.ofKind(RoutingKind::bands);
}

// Lanes first: a slanted track is the wider, the further apart they lie.
void measureAllBands(const YcNetChart& chart) {
  YcRaster& raster = chart.getRaster();
  for (const Axis axis : {chart.getOrientation(), chart.getRankAxis()}) raster.recalcBands(axis);
  raster.recalcLayout();
}

}  // namespace

YcLinkType* YcNetLinkLayouter::getTypeOf(const YcChartLink& link) const {
  return link.getLinkType();
}

void YcNetLinkLayouter::route(YcLinkInfo& info) {
  auto* const chart = dynamic_cast<YcNetChart*>(info.link.getChart());
  if (!chart || !liesInRanks(*info.start.node) || !liesInRanks(*info.end.node)) return;
  const BandRoute route =
      findRoute(chart->occupancy(), {.start = *info.start.port,
                                     .end = *info.end.port,
                                     .laneAxis = info.orientation,
                                     .order = getLaneOrder(),
                                     .lane = wishedBand(info, info.orientation),
                                     .exitTrack = usableTrack(info.wishes.exitTrack),
                                     .entryTrack = usableTrack(info.wishes.entryTrack),
                                     .annotated = info.link.getOwnFormat() != nullptr,
                                     .annotationBand = wishedBand(info, across(info.orientation))});
  // Holds for the laying of this one link. In a large batch the layout of the bands waits for
  // measureAllBands.
  const OverrideSuspension later(*chart, measuresLater_ ? Updates::layout : Updates::none);
  layRoute(info, route);
  chart->occupancy().add(info.link);
}

void YcNetLinkLayouter::routeBatch(YcChart& chart, std::vector<RouteRequest> requests) {
  const auto* const net = dynamic_cast<YcNetChart*>(&chart);
  // The turns need the rank axis of a net chart, so other charts go to the base class unsorted, as
  // do charts whose layout is suspended.
  if (!net || chart.isLayoutSuspended()) return YcLinkLayouter::routeBatch(chart, requests);
  sortIntoTurns(requests, *net);

  const bool large = isLargeBatch(chart, std::ssize(requests));
  // The flag holds for this batch and gets its old value back at the end.
  const Restore measuring(measuresLater_, large);
  const SuspendUpdates drawing(chart, large ? Updates::drawing : Updates::none);
  {
    // All old paths go first, so that no new one moves aside for them.
    const KeepEmptiedBands keep(chart.getRaster());
    // Ends with the block, before the first link is routed; route then suspends anew for each
    // link.
    const OverrideSuspension later(chart, large ? Updates::layout : Updates::none);
    for (const RouteRequest& request : requests) request.link->detach();
  }

  constexpr int32_t progressStep = 10;
  const auto report = YcProjectSystem::of(chart.getSystem()).linkProgress;
  int32_t done = 0;
  Turns turns;
  for (const RouteRequest& request : requests) {
    turns.take([&] { routeRequest(request); });
    // Reports follow links 10, 20, 30 and so on, so a batch of 25 gives two.
    if (++done % progressStep != 0 || !report) continue;
    const Restore asking(YcCmdSystem::of(chart.getSystem()).asksClient, true);
    report(done, limited(std::ssize(requests)));
  }
  // The sections of a large batch lie in bands that are not measured yet, so this has to follow
  // the last link.
  if (large) measureAllBands(*net);
  turns.end();
}

void YcLinkOptimizer::optimize(YcChart& chart, std::span<YcProjectLink* const> links) {
  std::vector<YcProjectLink*> drawn;
  for (YcProjectLink* const link : links) {
    // A link may have no counterpart in this chart, so that is tested before whether it is drawn.
    const YcChartLink* const shown = link->findChartLink(chart);
    if (shown && shown->isDrawn()) drawn.push_back(link);
  }
  routeLinksInChart(chart, drawn);
}

}  // namespace engine
