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
#include "engine/layout/band_path.h"
#include "engine/layout/link_tracks.h"
#include "engine/layout/routing.h"
#include "engine/layout/routing_queue.h"
#include "engine/links/chart_link.h"
#include "engine/links/connector_route.h"
#include "engine/links/unique_section.h"
#include "engine/raster/bands/time_band.h"
#include "engine/raster/raster.h"
#include "foundation/core/kind_cast.h"

namespace engine {
namespace {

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
void addLinksThatGiveWay(const YcChart& chart, std::vector<RouteRequest>& requests) {
  const auto onBands = [](const RouteRequest& request) {
    return request.link->getLinkKind() == RoutingKind::bands;
  };
  const int total = chart.routingQueue().counts->ofKind(RoutingKind::bands);
  if (std::ranges::count_if(requests, onBands) >= total) return;  // there are no others
  const std::size_t most = 4 * requests.size() + 30;
  std::unordered_set<const YcChartLink*> known;
  for (const RouteRequest& request : requests) known.insert(request.link.get());
  for (std::size_t i = 0; i < requests.size() && requests.size() < most; ++i) {
    if (!onBands(requests[i])) continue;
    const RowsOfLink rows = rowsOf(*requests[i].link);
    for (YcChartLink* const other : findLinksBeside(*requests[i].link)) {
      if (rowsOf(*other) <= rows || !known.insert(other).second) continue;
      requests.emplace_back().link = other;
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
void YcBarLinkLayouter::layInOrder(YcChart& chart, std::vector<RouteRequest> requests) {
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
  YcLinkLayouter::routeBatch(chart, std::move(requests));
}

// After a small change the others make way later, once for several changes. To lay many links twice
// would take long.
void YcBarLinkLayouter::routeBatch(YcChart& chart, std::vector<RouteRequest> requests) {
  constexpr std::size_t many = 30;
  if (requests.size() > many) {
    addLinksThatGiveWay(chart, requests);
  } else {
    for (const RouteRequest& request : requests) chart.routingQueue().unsettled.add(*request.link);
  }
  layInOrder(chart, std::move(requests));
}

void YcBarLinkLayouter::settle(YcChart& chart) {
  RoutingQueue& queue = chart.routingQueue();
  if (queue.counts->areFewOnBands()) {
    repositionChartNodes(chart, {.kind = RoutingKind::bands});
    queue.unsettled.takeAll();
  } else if (std::vector<RouteRequest> requests = queue.unsettled.takeAll(); !requests.empty()) {
    addLinksThatGiveWay(chart, requests);
    layInOrder(chart, std::move(requests));
  }
}

void YcBarLinkLayouter::route(YcLinkInfo& info) {
  const BandPath path = layBandPath(*info.start.port, *info.end.port);
  if (!path.empty()) laySections(info, path);
}

}  // namespace engine
