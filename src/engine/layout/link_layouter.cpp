/*
 * Gives the links of a chart their ports and paths, either at once or after waiting in the chart's
 * routing queue. A link that may not be routed yet is queued with its wishes; otherwise its port
 * codes are chosen, ports are fetched for them, and the link is laid between these. Holds are
 * counted in the queue, and when the last one is released the waiting links are routed as a batch,
 * in which one failure does not stop the others. HoldRouting ties a hold to a scope.
 */
#include "engine/layout/link_layouter.h"

#include <algorithm>
#include <exception>

#include "engine/core/chart/chart.h"
#include "engine/core/chart/chart_system.h"
#include "engine/core/project/project_link.h"
#include "engine/core/project/project_node.h"
#include "engine/graph/chart_node.h"
#include "engine/links/chart_link.h"
#include "engine/links/link_type.h"
#include "engine/links/path_remains.h"
#include "engine/links/port_connector.h"
#include "engine/raster/raster.h"

namespace engine {
namespace {

bool needsBands(const YcChartLink& link) {
  return link.getSection()->isA() != YcPortConnector::classId;
}

// The other box lies wholly beyond that side of the own one.
bool looksAt(Side side, const RectWd& own, const RectWd& other) {
  // Boxes that merely touch count as beyond: with own.x2 at 20, an other.x1 of 20 is enough. For a
  // box that lies off diagonally two sides hold, for one that overlaps the own box none does.
  return Sides<bool>{other.x2 <= own.x1, other.y2 <= own.y1, other.x1 >= own.x2,
                     other.y1 >= own.y2}[side];
}

void connectPorts(YcLinkInfo& info) {
  YcUnqLinkSect& connector = *info.link.getSection();
  connector.setFromBand(info.start.node->getColumn());
  connector.setFirstObj(info.start.port.get());
  connector.setNextObj(info.end.port.get());
  connector.insertIntoRaster(info.start.node->getRow());
}

YcStructNode* drawnNodeOf(const YcProjectNode* node, const YcChart& chart) {
  YcStructNode* const chartNode = node ? node->findChartNodeForLinks(chart) : nullptr;
  return chartNode && chartNode->isShown() ? chartNode : nullptr;
}

YcBand* unlessDeleted(const Ref<YcBand>& band) {
  return band && band->isInRaster() ? band.get() : nullptr;
}

}  // namespace

void YcLinkLayouter::routeChartLink(YcChartLink& link, YcStructNode& from, YcStructNode& to,
                                    const RouteWishes& wishes) {
  if (!link.getSection()) return;
  YcChart& chart = *link.getChart();
  // Links that are plain port connectors never wait; they are laid even while routing is held.
  if (needsBands(link) && (chart.routingQueue().holds > 0 || chart.isLayoutSuspended())) {
    chart.routingQueue().waiting.add(link, wishes);
  } else {
    routeNow({link, {&from}, {&to}, chart.getOrientation(), wishes});
  }
}

void YcLinkLayouter::routeNow(YcLinkInfo info) {
  YcChartLink& link = info.link;
  const KeepEmptiedBands keep(link.getChart()->getRaster());
  try {
    if (link.getChart()->isBarChart() && needsBands(link)) {  // ports depend on what is free
      // The old ports are fetched while the link is still attached, and given up only after it is
      // detached. Both must happen before new codes and ports are sought, or the link's own old
      // path would stand in its way.
      for (const LinkEnd end : bothEnds) info.at(end).port = link.getPort(end);
      link.detach();
      for (const LinkEnd end : bothEnds) YcPort::remove(std::move(info.at(end).port));
    }
    for (const LinkEnd end : bothEnds) {
      info.at(end).code = findPortCode(info, end);
      link.setPortCode(end, info.at(end).code);
    }
    // Without both ports nothing is laid. Outside the branch for bar charts the link has not been
    // detached by then, so it keeps its former path.
    if (assignPorts(info)) layLink(info);
  } catch (...) {
    takeBack(info);
    throw;
  }
  for (const LinkEnd end : bothEnds) YcPort::remove(std::move(info.at(end).port));
}

void YcLinkLayouter::layLink(YcLinkInfo& info) {
  YcChartLink& link = info.link;
  // For links that went through the bar chart branch of routeNow this is the second detach in a
  // row.
  link.detach();
  needsBands(link) ? route(info) : connectPorts(info);
  if (!link.isDrawn()) return;
  link.getSection()->joinChains();
  link.setRouted(true);
  link.invalidate();
}

// Leaves nothing in the chart of a link that could not be laid.
void YcLinkLayouter::takeBack(YcLinkInfo& info) {
  // Declared first, so that the reserve stays in use until the remains are cleared.
  const MemoryReserve::Use memory(info.link.getChart()->getChartSystem().reserve);
  info.link.detach();
  for (const LinkEnd end : bothEnds) info.at(end).port = nullptr;
  removePathRemains(*info.link.getSection(), info.start.node, info.end.node);
}

RectWd YcLinkLayouter::getNodeBox(const YcStructNode& node) const { return node.getInnerBox(); }

YcLinkType* YcLinkLayouter::getTypeOf(const YcChartLink& link) const {
  return link.getOwnLinkType();
}

PortCode YcLinkLayouter::findPortCode(const YcLinkInfo& info, LinkEnd end) const {
  const YcLinkType* const type = info.link.isPortFixed(end) ? nullptr : getTypeOf(info.link);
  const std::vector<PortCode> codes = type ? type->getCodes(end) : std::vector<PortCode>();
  // With a fixed port, no type or no codes in it, the link's own code is kept, tolerance included.
  // Only codes that come from a type lose theirs.
  if (codes.empty()) return info.link.getPortCode(end);
  return (codes.size() > 1 ? choosePortCode(info, end, codes) : codes.front()).withoutTolerance();
}

PortCode YcLinkLayouter::choosePortCode(const YcLinkInfo& info, LinkEnd end,
                                        const std::vector<PortCode>& codes) const {
  const RectWd own = getNodeBox(*info.at(end).node);
  const RectWd other = getNodeBox(*info.at(opposite(end)).node);
  const auto looks = [&](PortCode code) { return looksAt(code.side(), own, other); };
  // The order of the codes is their priority. If the type lists right before bottom and the other
  // box lies below and to the left, right fails and bottom is taken; if no side fits, it is right
  // after all.
  const auto found = std::ranges::find_if(codes, looks);
  return found == codes.end() ? codes.front() : *found;
}

bool YcLinkLayouter::assignPorts(YcLinkInfo& info) {
  // The port at the end is fetched before the one at the start. On failure the first may already
  // be set, so the caller has to give up ports in either case.
  for (const LinkEnd end : {LinkEnd::end, LinkEnd::start}) {
    YcLinkInfo::End& at = info.at(end);
    YcLayerDef* const own = info.link.getLayerDef(end);
    at.port = at.node->getPort(
        {at.code, end, info.orientation, own ? own : getUsualLayer(*at.node, end)});
    if (!at.port) return false;
  }
  return true;
}

// Holding

void YcLinkLayouter::hold(YcChart& chart) { ++chart.routingQueue().holds; }

void YcLinkLayouter::release(YcChart& chart) {
  int& holds = chart.routingQueue().holds;
  // Stops at 0 because resume may have cleared the count while holds were still out: after two
  // holds and a resume, both releases leave it at 0.
  holds = std::max(holds - 1, 0);
  processPendingRoutes(chart);
}

void YcLinkLayouter::resume(YcChart& chart) {
  // Drops all holds at once, and unlike processPendingRoutes does not ask whether updates are
  // suspended.
  chart.routingQueue().holds = 0;
  routeWaitingLinks(chart);
}

void YcLinkLayouter::processPendingRoutes(YcChart& chart) {
  if (chart.routingQueue().holds == 0 &&
      !chart.isSuspended(Updates::layout | Updates::linkRouting)) {
    routeWaitingLinks(chart);
  }
}

void YcLinkLayouter::routeWaitingLinks(YcChart& chart) {
  // The requests leave the queue before any is routed, so a link that has to wait again joins the
  // next batch and not this one.
  std::vector<RouteRequest> requests = chart.routingQueue().waiting.takeAll();
  if (!requests.empty()) routeBatch(chart, std::move(requests));
}

void YcLinkLayouter::Turns::take(const std::function<void()>& route) {
  try {
    route();
  } catch (...) {
    // Keeps the first error only: if the second and third of three requests fail, end throws that
    // of the second.
    if (!error_) error_ = std::current_exception();
  }
}

void YcLinkLayouter::Turns::end() const {
  if (error_) std::rethrow_exception(error_);
}

void YcLinkLayouter::routeBatch(YcChart&, std::vector<RouteRequest> requests) {
  Turns turns;
  for (const RouteRequest& request : requests) turns.take([&] { routeRequest(request); });
  turns.end();
}

void YcLinkLayouter::routeRequest(const RouteRequest& request, WhileLayoutWaits mode) {
  YcChartLink& link = *request.link;
  const YcProjectLink* const shown = link.getProjectLink();
  // Meanwhile it may have left the project or the chart.
  if (!shown || link.getRoutingState() == RoutingState::never) return;
  // Set before the nodes are looked up, so a link whose nodes are not drawn gets this state too.
  link.setRoutingState(RoutingState::routed);
  YcStructNode* const from = drawnNodeOf(shown->getPredecessor(), *link.getChart());
  YcStructNode* const to = drawnNodeOf(shown->getSuccessor(), *link.getChart());
  if (!from || !to) return;
  // The bands were chosen when the request was made and may have left the raster since; such a
  // wish is dropped, the others still count.
  const RouteWishes wishes{unlessDeleted(request.row),
                           unlessDeleted(request.column),
                           request.mark,
                           request.handled,
                           unlessDeleted(request.exitTrack),
                           unlessDeleted(request.entryTrack)};
  // In this mode holds are checked again, and the link may go back into the queue. The call below
  // skips that check.
  if (mode == WhileLayoutWaits::wait) return routeChartLink(link, *from, *to, wishes);
  routeNow({link, {from}, {to}, link.getChart()->getOrientation(), wishes});
}

HoldRouting::HoldRouting(YcChart& chart)
    : chart_(chart),
      layouter_(chart.getLinkLayouter()),
      errorsUnderWay_(std::uncaught_exceptions()) {
  if (layouter_) layouter_->hold(chart);
}

// While an error passes through, the links go on waiting.
HoldRouting::~HoldRouting() noexcept(false) {
  if (!layouter_) return;
  // Compares with the count from the constructor instead of with 0, so a guard made while another
  // error is being handled by a destructor still releases normally. Releasing may route links and
  // throw, hence noexcept(false).
  if (std::uncaught_exceptions() == errorsUnderWay_) {
    layouter_->release(chart_);
  } else if (int& holds = chart_.routingQueue().holds; holds > 0) {
    --holds;
  }
}

}  // namespace engine
