#include "engine/layout/bar_link_layouter.h"

#include <algorithm>
#include <compare>
#include <cstdlib>
#include <unordered_set>

#include "engine/core/bars/bar_node.h"
#include "engine/core/chart/chart.h"
#include "engine/core/chart/suspension.h"
#include "engine/core/project/project_link.h"
#include "engine/core/project/project_node.h"
#include "engine/layers/compound.h"
#include "engine/layers/layer_definition.h"
#include "engine/layout/link_tracks.h"
#include "engine/layout/routing.h"
#include "engine/links/band_lines.h"
#include "engine/links/bars_in_rows.h"
#include "engine/links/chart_link.h"
#include "engine/links/connector_route.h"
#include "engine/links/layer_port.h"
#include "engine/links/unique_section.h"
#include "engine/raster/bands/bar_bands.h"
#include "engine/raster/bands/time_band.h"
#include "engine/raster/raster.h"
#include "engine/raster/raster_search.h"
#include "foundation/core/kind_cast.h"

namespace engine {
namespace {

// The bands along which a link runs, from its start to its end; each crosses the one before.
using BandPath = std::vector<YcBand*>;

// One end of a link, at a bar that is to be seen.
struct Terminal {
  YcLayerPort& port;
  PointWd point;

  bool atSide() const { return !port.getCode().isTopOrBottom(); }
  int sign() const { return port.getCode().outwardSign(); }
  // From the port to where its track would lie if nothing were in the way.
  int32_t trackOffset() const {
    return atSide() ? sign() * port.getChart()->getPortSymbolSize() : 0;
  }
  int32_t trackX() const { return point.x + trackOffset(); }
  TrackSearch outwards() const {
    return !atSide() ? TrackSearch::none : sign() < 0 ? TrackSearch::left : TrackSearch::right;
  }

  // For a line between these two heights.
  TrackPlace findPlace(int32_t y1, int32_t y2) const {
    TrackWish wish{.x = point.x,
                   .offset = trackOffset(),
                   .range = {std::min(y1, y2), std::max(y1, y2)},
                   .search = outwards(),
                   .besideBar = port.getNode()->getCompoundObject()};
    if (YcBand* const shared = findSharedTrack(wish.range)) {
      return {.center = shared->getCenter(), .track = shared};
    }
    TrackPlace place = findTrackPlace(*port.getColumn(), wish);
    if (!strikesOnWayTo(place.center)) return place;
    wish.reach = TrackWish::Reach::nearest;
    place = findTrackPlace(*port.getColumn(), wish);
    place.crossesNames |= strikesOnWayTo(place.center);
    return place;
  }
  YcBand* makeTrack(const TrackPlace& place) const {
    return place.track ? place.track : &createLinkTrack(*port.getColumn(), point.x, place.center);
  }

  // The name of the bar, or what stands beside it.
  bool strikesOnWayTo(int32_t x) const {
    const bool isFar = sign() * (x - point.x) > port.getRoomForTracks();
    return atSide() &&
           ((isFar && hasNameUpTo(x)) || !isLevelWayFree(*port.getChart(), point, {x, point.y},
                                                         port.getNode()->getCompoundObject()));
  }

 private:
  bool hasNameUpTo(int32_t x) const {
    const YcCompoundObj* const bar = asBar(port.getNode()->getCompoundObject());
    return bar && bar->hasLabelAt(rectAround(point, {x, point.y + 1}));
  }

  // On which other links of the port run to the same edge of the row, along which they share a
  // line.
  YcBand* findSharedTrack(Span range) const {
    const Span row = port.getRow()->getRootBand()->span();
    if (unite(row, range) != row) return nullptr;
    for (const YcLinkSection* const section : port.getPredecessors()) {
      const YcLinkSection* const next = asSection(section->getNextObj());
      for (YcBand* const band :
           {section->getFromBand(), section->getBand(), next ? next->getBand() : nullptr}) {
        const auto* const track = dynamic_cast<const YcBarSubColumnBand*>(band);
        if (track && track->isUsedWithin(range)) return band;
      }
    }
    return nullptr;
  }
};

std::optional<Terminal> terminalAt(YcPort& port) {
  auto* const layerPort = dynamic_cast<YcLayerPort*>(&port);
  if (!layerPort || !port.getNode()->isPlaced()) return {};
  const std::optional<PointWd> point = port.findPoint();
  if (!point) return {};
  return Terminal{*layerPort, *point};
}

// With one track or none; nothing for ports that lie otherwise.
std::optional<BandPath> shortPath(const Terminal& start, const Terminal& end) {
  if (!start.atSide() || !end.atSide()) return {};
  const int sign = start.sign();
  const bool facing = sign != end.sign();
  if (start.point.y == end.point.y) {
    const bool leadsThere = facing && sign * (end.point.x - start.point.x) >= 0;
    if (!leadsThere || !isLevelWayFree(*start.port.getChart(), start.point, end.point)) return {};
    return BandPath{&start.port.ensurePortBand()};
  }
  const bool endIsFurtherOut = sign * (end.trackX() - start.trackX()) >= 0;
  if (facing && !endIsFurtherOut) return {};
  const bool turnsAtEnd = !facing && endIsFurtherOut;
  const Terminal& turning = turnsAtEnd ? end : start;
  const TrackPlace place = turning.findPlace(start.point.y, end.point.y);
  if (place.crossesNames || (turnsAtEnd ? start : end).strikesOnWayTo(place.center)) return {};
  return BandPath{&start.port.ensurePortBand(), turning.makeTrack(place),
                  &end.port.ensurePortBand()};
}

// From above or below a bar straight to the height of a side, where nothing lies in between.
std::optional<BandPath> bentPath(const Terminal& start, const Terminal& end) {
  if (start.atSide() || !end.atSide()) return {};
  const int32_t x = start.point.x;
  const int32_t tolerance = start.port.getChart()->getLinkTrackWidth() / 2;
  const bool leadsOn = start.sign() * (end.point.y - start.point.y) > 0;
  const Span y{std::min(start.point.y, end.point.y), std::max(start.point.y, end.point.y)};
  if (!leadsOn || std::abs(x - end.trackX()) > tolerance ||
      !isFreeForTrack(*start.port.getColumn(), x, y, 2 * tolerance)) {
    return {};
  }
  return BandPath{start.makeTrack(start.findPlace(y.from, y.to)), &end.port.ensurePortBand()};
}

// How far a line leads away from the end, and back.
int64_t detourOver(int32_t x, const Terminal& end) {
  return 2 * std::abs(int64_t{x} - end.trackX());
}

// A line that is clear of names, from the edge of the start's row to that of the end's row. It may
// lie far out, as it leads past all names: on the side where the detour is shorter, and than that.
std::optional<TrackPlace> findWayAroundNames(const Terminal& end, int32_t from, int32_t to,
                                             int64_t detour) {
  std::optional<TrackPlace> best;
  for (const TrackSearch search : {TrackSearch::left, TrackSearch::right}) {
    if (detour == 0) break;
    const TrackPlace place =
        findTrackPlace(*end.port.getColumn(), {.x = end.trackX(),
                                               .range = {std::min(from, to), std::max(from, to)},
                                               .search = search,
                                               .reach = TrackWish::Reach::pastNames});
    const int64_t own = detourOver(place.center, end);
    if (place.crossesNames || own >= detour) continue;
    best = place;
    detour = own;
  }
  return best;
}

// From a track at each end to the edge of the start's row; around names also to that of the end's
// row.
BandPath pathAlongRowEdge(const Terminal& start, const Terminal& end) {
  const Side edge = !start.atSide()                             ? start.port.getCode().side()
                    : end.point.y < start.point.y               ? Side::top
                    : end.point.y > start.point.y               ? Side::bottom
                    : end.port.getCode().side() == Side::bottom ? Side::bottom
                                                                : Side::top;
  YcBand& row = *start.port.getRow();
  const int32_t y = corridorAtEdge(row, edge);
  BandPath path{start.makeTrack(start.findPlace(start.point.y, y))};
  const auto leadTo = [&](const Terminal& at, YcBand& next, Side edge) {
    const auto [left, right] = std::minmax({path.back()->getCenter(), next.getCenter()});
    path.push_back(&ensureRowTrack(*at.port.getRow(), edge, {left, right}, at.port));
    path.push_back(&next);
  };
  TrackPlace last = end.findPlace(y, end.point.y);
  // Another way has more corners. Among so many links that they share lines, it isn't worth it.
  constexpr int64_t worthMoreCorners = 3000;
  const int64_t detour = last.crossesNames ? INT64_MAX
                         : last.track      ? 0
                                           : detourOver(last.center, end) - worthMoreCorners;
  if (detour > 0 && end.atSide() && &row != end.port.getRow()) {
    const Side nearEdge = end.point.y < start.point.y ? Side::bottom : Side::top;
    const int32_t nearY = corridorAtEdge(*end.port.getRow(), nearEdge);
    const auto around = findWayAroundNames(end, y, nearY, detour);
    if (around && (last.crossesNames || !around->track)) {
      leadTo(start, *end.makeTrack(*around), edge);
      last = end.findPlace(nearY, end.point.y);
      leadTo(end, *end.makeTrack(last), nearEdge);
    }
  }
  if (path.size() == 1) leadTo(start, *end.makeTrack(last), edge);
  if (start.atSide()) path.insert(path.begin(), &start.port.ensurePortBand());
  if (end.atSide()) path.push_back(&end.port.ensurePortBand());
  return path;
}

// From the end backwards, so that each section finds its line when it enters its band.
void laySections(YcLinkInfo& info, const BandPath& path) {
  YcRaster& raster = info.link.getChart()->getRaster();
  Ref<YcLinkableObj> next = info.end.port;
  for (std::size_t i = path.size() - 1; i > 0; --i) {
    const auto section = make<YcLinkSection>(info.link.getChart()->getSystem(), path[i - 1]);
    section->setNextObj(next.get());
    raster.insertGraphObject(*section, path[i]);
    next = section;
  }
  YcUnqLinkSect& head = *info.link.getSection();
  head.setFromBand(info.start.port->getFromBand());
  head.setFirstObj(info.start.port.get());
  head.setNextObj(next.get());
  head.insertIntoRaster(path.front());
}

YcStructNode* shownNodeAt(const YcChartLink& link, LinkEnd end) {
  const YcProjectLink* const shown = link.getProjectLink();
  const YcProjectNode* const node = shown ? shown->getEnd(end) : nullptr;
  return node ? node->findChartNodeForLinks(*link.getChart()) : nullptr;
}

// By which the links of a chart are laid one after the other.
struct RowsOfLink {
  int passed, start, end;
  auto operator<=>(const RowsOfLink&) const = default;
};
RowsOfLink rowsOf(const YcChartLink& link) {
  const auto rowAt = [&](LinkEnd end) {
    const YcStructNode* const node = shownNodeAt(link, end);
    const YcBand* const row = node ? node->getRow() : nullptr;
    return row ? row->getRaster().getBandIndex(*row->getRootBand()) : 0;
  };
  const int start = rowAt(LinkEnd::start), end = rowAt(LinkEnd::end);
  return {std::abs(start - end), start, end};
}

// Those whose lines lie beside one of its bars, in the rows that it passes.
std::vector<YcChartLink*> findLinksBeside(const YcChartLink& link) {
  constexpr int32_t near = 1500;
  const YcStructNode* const start = shownNodeAt(link, LinkEnd::start);
  const YcStructNode* const end = shownNodeAt(link, LinkEnd::end);
  std::vector<YcChartLink*> links;
  if (!start || !end || !start->getRow() || !end->getRow()) return links;
  const Span rows = unite(start->getRow()->span(), end->getRow()->span());
  for (const YcStructNode* const node : {start, end}) {
    auto* const times = dynamic_cast<YcTimeBand*>(node->getColumn());
    if (!times) continue;
    const Span bar = along(node->getInnerBox(), Axis::x);
    for (const auto& [place, track] :
         times->tracks().findTracks(*times, {bar.from - near, bar.to + near}, rows)) {
      for (const Ref<YcGraphObject>& object : track->getObjects()) {
        auto* const section = dynamic_cast<YcLinkSection*>(object.get());
        YcUnqLinkSect* const head = section ? section->findInChain() : nullptr;
        if (head && head->chartLink) links.push_back(head->chartLink);
      }
    }
  }
  return links;
}

// Links that come later in the order of laying give way to those of the requests, and others to
// them. In a tangle that nobody can follow, the nearest ones have to do.
void addLinksThatGiveWay(std::vector<RouteRequest>& requests) {
  const std::size_t most = 4 * requests.size() + 30;
  std::unordered_set<const YcChartLink*> known;
  for (const RouteRequest& request : requests) known.insert(request.link.get());
  for (std::size_t i = 0; i < requests.size() && requests.size() < most; ++i) {
    if (requests[i].link->getLinkKind() != RoutingKind::bands) continue;
    const RowsOfLink rows = rowsOf(*requests[i].link);
    for (YcChartLink* const other : findLinksBeside(*requests[i].link)) {
      if (rowsOf(*other) <= rows || !known.insert(other).second) continue;
      requests.push_back({other});
    }
  }
}

bool hasPort(const YcStructNode& node, PortCode code) {
  return std::ranges::any_of(node.getPorts(), [&](auto& port) { return port->getCode() == code; });
}

bool isSymbol(const YcStructNode& node) {
  const auto* const bar = dynamic_cast<const YcBarNode*>(&node);
  const YcLayerDef* const layer = bar ? bar->getEndLayerDef(LinkEnd::start) : nullptr;
  return layer && layer->isSymbol();
}

// Near that end of the bar, where the line to the edge of the row is clear of other links. All
// links that leave the end use one port.
PortCode findFreePort(const YcStructNode& node, const RectWd& box, PortCode wanted) {
  YcBand* const row = node.getRow();
  YcBand* const column = node.getColumn();
  if (!row || !column || wanted.offset() == 0) return wanted;
  if (isSymbol(node)) return PortCode(wanted.side());

  constexpr double innermost = 1 / 3.0;  // nearer to the middle it could be either end's
  const YcChart& chart = *node.getChart();
  const double half = std::max(widthOf(box) / 2.0, 1.0);
  const double usual = std::max(1 - chart.getPortSymbolSize() / half, innermost);
  const int32_t track = chart.getLinkTrackWidth();
  const int32_t edge = corridorAtEdge(*row, wanted.side());
  const int32_t side = wanted.side() == Side::top ? box.y1 : box.y2;
  const Span line{std::min(side, edge), std::max(side, edge)};
  const auto codeAt = [&](double place) {
    const double offset = wanted.offset() < 0 ? -place : place;
    return PortCode(wanted.side(), static_cast<int>(offset * PortCode::maxOffset));
  };
  for (const int32_t distance : {track, track / 2, track / 3}) {  // on short bars they lie closer
    for (const int steps : {0, -1, 1, -2, 2}) {
      const double place = usual + steps * distance / half;
      if (place < innermost || place > 1) continue;
      const PortCode code = codeAt(place);
      const auto x = static_cast<int32_t>((box.x1 + box.x2) / 2.0 +
                                          half * code.offset() / PortCode::maxOffset);
      if (hasPort(node, code) || isFreeForTrack(*column, x, line, distance)) return code;
    }
  }
  return codeAt(usual);
}

}  // namespace

RectWd YcBarLinkLayouter::getNodeBox(const YcStructNode& node) const {
  const auto* const bar = node.isPlaced() ? dynamic_cast<const YcBarNode*>(&node) : nullptr;
  if (!bar) return YcLinkLayouter::getNodeBox(node);
  const RectWd box = bar->getBar().getLayerBox();
  if (box != RectWd{}) return box;
  // Out of sight, as outside of the time scale, it is still above or below others.
  const int32_t y = node.getRow()->getCenter();
  return {0, y, 0, y};
}

YcLayerDef* YcBarLinkLayouter::getUsualLayer(const YcStructNode& node, LinkEnd end) const {
  const auto* const bar = kindCast<const YcBarNode>(&node);
  return bar ? bar->getEndLayerDef(end) : nullptr;
}

// Links on bands leave a bar above or below and enter it at a side, so that no two ends meet.
PortCode YcBarLinkLayouter::choosePortCode(const YcLinkInfo& info, LinkEnd end,
                                           const std::vector<PortCode>& codes) const {
  const PortCode usual = YcLinkLayouter::choosePortCode(info, end, codes);
  if (info.link.getLinkKind() != RoutingKind::bands) return usual;
  if (end == LinkEnd::start) {
    const YcStructNode& node = *info.start.node;
    return usual.isTopOrBottom() ? findFreePort(node, getNodeBox(node), usual) : usual;
  }
  const auto atSide = [](PortCode code) { return !code.isTopOrBottom(); };
  const auto side = std::ranges::find_if(codes, atSide);
  return side == codes.end() ? usual : *side;
}

// The shorter ones first, which lie closer to their bars; the longer ones then pass outside. Among
// equals the upper ones come first, whoever came first into the chart.
void YcBarLinkLayouter::routeBatch(YcChart& chart, std::vector<RouteRequest> requests) {
  std::vector<std::pair<RowsOfLink, RouteRequest>> byLength;
  for (RouteRequest& request : requests) {
    byLength.emplace_back(rowsOf(*request.link), std::move(request));
  }
  std::ranges::stable_sort(byLength, {}, [](const auto& entry) { return entry.first; });
  for (std::size_t i = 0; i < requests.size(); ++i) requests[i] = std::move(byLength[i].second);
  // To paint all anew is cheaper than to find out where each line was and will be.
  const SuspendUpdates drawing(chart, Updates::drawing);
  // The lines and ports that they had are in nobody's way.
  std::vector<Ref<YcPort>> ports;
  for (const RouteRequest& request : requests) {
    for (const LinkEnd end : bothEnds) ports.emplace_back(request.link->getPort(end));
    request.link->detach();
  }
  for (Ref<YcPort>& port : ports) YcPort::remove(std::move(port));

  RoutingQueue& queue = chart.routingQueue();
  const bool areAll = queue.counts->routedOfKind(RoutingKind::bands) == 0;
  YcLinkLayouter::routeBatch(chart, std::move(requests));
  if (areAll) queue.unsettled.takeAll();
}

void YcBarLinkLayouter::settle(YcChart& chart) {
  constexpr int few = 200;  // some 6 ms
  RoutingQueue& queue = chart.routingQueue();
  if (queue.counts->ofKind(RoutingKind::bands) <= few) {
    repositionChartNodes(chart, {.kind = RoutingKind::bands});
  } else {
    std::vector<RouteRequest> requests = queue.unsettled.takeAll();
    addLinksThatGiveWay(requests);
    routeBatch(chart, std::move(requests));
  }
  queue.unsettled.takeAll();
}

void YcBarLinkLayouter::route(YcLinkInfo& info) {
  const std::optional<Terminal> start = terminalAt(*info.start.port);
  const std::optional<Terminal> end = terminalAt(*info.end.port);
  if (!start || !end) return;
  std::optional<BandPath> path = shortPath(*start, *end);
  if (!path) path = bentPath(*start, *end);
  laySections(info, path ? *path : pathAlongRowEdge(*start, *end));
  info.link.getChart()->routingQueue().unsettled.add(info.link);
}

}  // namespace engine
