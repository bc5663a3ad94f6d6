/*
 * Tells how the two ends of a link lie to each other, as flags, and between which two bands the
 * search for its route runs. The flags go by port codes, since a port may not exist yet. The bands
 * are read from the ports themselves, so those must be set before getRouteBands is called.
 */
#include "engine/layout/route_bands.h"

#include "engine/graph/chart_node.h"
#include "engine/raster/raster.h"

namespace engine {
namespace {

YcBand* bandOf(const YcStructNode& node, Axis axis) {
  return axis == Axis::row ? node.getRow() : node.getColumn();
}

LinkEndFlags flagsOfPort(const YcLinkInfo::End& end, LinkEndFlags missing, LinkEndFlags crowded) {
  const YcPort* const port = end.node->getPortByCode(end.code);
  return !port ? missing : port->hasNeighbours() ? crowded : LinkEndFlags::none;
}

// Opposite sides are not enough: the end must also lie where the start looks. With an outward sign
// of 1 its band has to compare higher than the start's, with -1 lower, hence the product.
bool sidesFace(const YcLinkInfo& info) {
  const PortCode start = info.start.code;
  if (start.outward() != opposite(info.end.code.outward())) return false;
  const Axis axis = across(start.bandAxis());
  const YcBand* const target = bandOf(*info.end.node, axis);
  return target && target->compare(bandOf(*info.start.node, axis)) * start.outwardSign() > 0;
}

bool endsInNextColumn(const YcLinkInfo& info) {
  const auto outerColumn = [](const YcLinkInfo::End& end) {
    return end.node->getColumn() ? end.node->getColumn()->getParentBand() : nullptr;
  };
  const YcBand* const start = outerColumn(info.start);
  const YcBand* const next =
      start ? start->getRaster().getNextBand(Axis::column, start, BandType::nodesOrLinks) : nullptr;
  return next == outerColumn(info.end);
}

// Where a route leaves a port; `edge` tells whether that is the first band of the route or its
// last.
YcBand* routeBandAt(const YcPort& port, bool withinRank, Axis orientation, Edge edge) {
  if (port.getOrientation() == orientation) return port.getBand();
  YcBand* const own = port.getFromBand();
  if (!own) return nullptr;
  const bool first = edge == Edge::start;
  // The first band is left towards higher ones, so a port with a negative sign looks away there.
  // At the last band it is the other way round.
  const bool looksAway = (port.getCode().outwardSign() < 0) == first;  // from the rest of the route
  YcBand* const outer = own->getParentBand() ? own->getParentBand() : own;

  // Tracks are taken on the port's side of the rank's nodes. For the first band, a port that looks
  // away gets the rank's first sub-band, and one that looks ahead the sibling right after the
  // nodes. For the last band this is mirrored.
  if ((withinRank || looksAway) && outer->is(BandType::rank) && outer->getNodeBand()) {
    YcBand* const nodes = outer->getNodeBand();
    YcBand* const track = looksAway ? (first ? outer->getFirstSubBand() : outer->getLastSubBand())
                                    : (first ? nodes->getNextSibling() : nodes->getPrevSibling());
    // Without a track on that side the sub-band found is the node band itself, or none, and the
    // choice goes on below.
    if (track && track != nodes) return track;
  }
  if (looksAway) return outer;
  const YcRaster& raster = own->getRaster();
  const Axis axis = own->getOrientation();
  YcBand* const neighbour = first ? raster.getNextBand(axis, outer, BandType::nodesOrLinks)
                                  : raster.getPrevBand(axis, outer, BandType::nodesOrLinks);
  // At the edge of the raster there is no neighbour, and the port's own band has to do.
  return neighbour ? neighbour : own;
}

}  // namespace

LinkEndFlags getLinkEndFlags(const YcLinkInfo& info) {
  using enum LinkEndFlags;
  LinkEndFlags flags = flagsOfPort(info.start, noStartPort, startHasNeighbours) |
                       flagsOfPort(info.end, noEndPort, endHasNeighbours);
  if (info.start.node->getRow() == info.end.node->getRow()) flags |= sameRow;
  if (info.start.node->getColumn() == info.end.node->getColumn()) flags |= sameColumn;
  if (!sidesFace(info)) flags |= notFacing;
  if (endsInNextColumn(info)) flags |= nextColumn;
  return flags;
}

RouteBands getRouteBands(const YcLinkInfo& info, bool reversed, WithinRank withinRank) {
  const auto bandAt = [&](Edge edge) {
    // When reversed, the first band belongs to the link's end and the last one to its start.
    const bool atStart = (edge == Edge::start) != reversed;
    const YcLinkInfo::End& end = atStart ? info.start : info.end;
    const PortCode code = end.port->getCode();
    const bool looksAlongRoute =
        code.bandAxis() != info.orientation && (code.outwardSign() > 0) == (edge == Edge::start);
    if (reversed && !looksAlongRoute) return bandOf(*end.node, info.orientation);
    return routeBandAt(*end.port, atStart ? withinRank.atStart : withinRank.atEnd, info.orientation,
                       edge);
  };
  YcBand* const first = bandAt(Edge::start);
  // A link from a node to itself gets one band for both, so the range of the search can't run
  // backwards.
  return {first, info.start.node == info.end.node ? first : bandAt(Edge::end)};
}

}  // namespace engine
