/*
 * Adds up, for each side of a bar, how far its links may reach there, from the ports they could
 * use and not from routes already laid. Each link end at the bar's own node offers the reach of
 * its section to the sides of its possible port codes, and the largest offer per side wins.
 */
#include "engine/layout/room_for_links.h"

#include <algorithm>

#include "engine/core/bars/bar_chart.h"
#include "engine/core/bars/bar_node.h"
#include "engine/core/project/project_link.h"
#include "engine/core/project/project_node.h"
#include "engine/layout/routing.h"
#include "engine/links/chart_link.h"
#include "engine/links/link_type.h"
#include "engine/links/port.h"
#include "engine/links/unique_section.h"

namespace engine {
namespace {

// A fixed port leaves just its present code. Otherwise the type's codes for that end count, with
// the present one standing in when there is no type or its list is empty, so the result has at
// least one entry.
std::vector<PortCode> possibleCodes(const YcChartLink& link, LinkEnd end) {
  const YcLinkType* const type = link.isPortFixed(end) ? nullptr : link.getOwnLinkType();
  std::vector<PortCode> codes = type ? type->getCodes(end) : std::vector<PortCode>();
  if (codes.empty()) codes.push_back(link.getPortCode(end));
  return codes;
}

// As YcBarNode::getRoomForLinks has it for those that are drawn.
int32_t reachOf(const YcUnqLinkSect& link, LinkEnd end, const YcChart& chart) {
  const int32_t toTurn = link.runsOnBands()
                             ? YcPort::getRoomForTracks(chart)
                             : YcPort::getReachOfConnector(chart, link.getSymbol(end) != 0);
  return toTurn + chart.getLinkTrackWidth() / 2;
}

}  // namespace

Sides<int32_t> getRoomForLinksToCome(const YcBarNode& node) {
  Sides<int32_t> room;
  const YcChart& chart = *node.getChart();
  if (!chart.routingQueue().counts->any()) return room;
  const YcProjectNode* const owner = nodeWithLinksAt(node);
  for (const YcProjectLink* const link : linksOfNode(node)) {
    const YcChartLink* const shown = link->findChartLink(chart);
    if (!shown || !shown->getSection() || shown->getSection()->isHidden()) continue;
    for (const LinkEnd end : bothEnds) {
      // A link from the node to itself passes here at both ends, so both sides get their room.
      if (link->getEnd(end) != owner) continue;
      const int32_t reach = reachOf(*shown->getSection(), end, chart);
      for (const PortCode code : possibleCodes(*shown, end)) {
        if (!code.isTopOrBottom()) room[code.side()] = std::max(room[code.side()], reach);
      }
    }
  }
  return room;
}

}  // namespace engine
