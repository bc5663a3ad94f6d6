/*
 * Finds a cell for a node that goes into a net chart, and makes bands where the raster has none.
 * `insertNodeInNet` turns the wanted place into two directions, then looks beside the neighbours
 * of a placed reference, or else in a corner of the chart. Both ways end in `findFreeCell`, which
 * goes from lane to lane. As `stepBand` makes a band at the end of the list, a mere search can
 * enlarge the raster.
 */
#include "engine/netchart/net/net_places.h"

#include <algorithm>

#include "engine/core/handles.h"
#include "engine/core/project/placing.h"
#include "engine/core/project/project.h"
#include "engine/core/project/project_node.h"
#include "engine/core/structure/structure.h"
#include "engine/graph/chart_node.h"
#include "engine/layout/nets/occupancy.h"
#include "engine/netchart/net/band_area.h"
#include "engine/netchart/net/net_chart.h"
#include "engine/raster/areas/box.h"
#include "engine/raster/fixed_bands.h"
#include "engine/raster/raster.h"
#include "engine/raster/raster_growth.h"

namespace engine {
namespace {

// A place as two directions: along the flow, and across it.
struct Heading {
  // The end stands for the side of the successors, the start for that of the predecessors.
  Edge rank;
  Edge lane;
};

Heading headingOf(NetPlace place) {
  switch (place) {
    case NetPlace::beforeSuccessors:
      return {Edge::end, Edge::start};
    case NetPlace::afterSuccessors:
      return {Edge::end, Edge::end};
    case NetPlace::beforePredecessors:
      return {Edge::start, Edge::start};
    case NetPlace::afterPredecessors:
      return {Edge::start, Edge::end};
  }
  refuse(Result::badInsertMode);
}

constexpr int signOf(Edge edge) { return edge == Edge::start ? -1 : 1; }

// Beside the outermost of the neighbours in the nearest rank; without any, two bands further on.
Crossing findPlace(YcNetChart& chart, const YcProjectNode& reference, Heading heading) {
  // The reference must be placed in this chart, which `insertNodeInNet` checks before it calls.
  const Axis ranks = chart.getRankAxis();
  const Axis lanes = chart.getOrientation();
  Crossing cell = cellOf(*reference.findChartNode(chart));
  const int ownRank = indexInRaster(*cell[ranks]);

  const NodeGraph graph = chart.getProject()->getMainNet().graph();
  std::optional<std::pair<int, int>> best;
  for (const YcProjectNode* const neighbour :
       heading.rank == Edge::end ? graph.successors(reference) : graph.predecessors(reference)) {
    const YcStructNode* const shown = neighbour->findChartNode(chart);
    if (!shown || !shown->isPlaced()) continue;
    const Crossing other = cellOf(*shown);
    // Pairs compare the steps along the flow first, then the lane, negated so that the outermost
    // is the smallest. For `afterSuccessors`, two neighbours one rank ahead in lanes 3 and 5 give
    // (1, -3) and (1, -5): the second wins, and one at (2, -9) loses to both.
    const std::pair distances(signOf(heading.rank) * (indexInRaster(*other[ranks]) - ownRank),
                              -signOf(heading.lane) * indexInRaster(*other[lanes]));
    // Neighbours in the same rank, or behind it because their link runs against the flow, cannot
    // show where the next rank is.
    if (distances.first <= 0 || (best && distances >= *best)) continue;
    best = distances;
    cell = other;
  }
  if (best) {
    cell[lanes] = stepBand(chart, *cell[lanes], heading.lane);
  } else {
    // Here `cell` is still that of the reference, so the node stays in its lane, with one rank
    // band between the two.
    cell[ranks] = stepBand(chart, *stepBand(chart, *cell[ranks], heading.rank), heading.rank);
  }
  return findFreeCell(chart, cell, heading.lane);
}

// The corner stays the same whichever way the chart flows.
Crossing findCorner(YcNetChart& chart, Heading heading) {
  // Lane and rank give row and column directly, without asking for the flow: `afterSuccessors` is
  // the last row and last column in any chart. The search then runs back from that edge, so that
  // it tries existing lanes before it makes new ones.
  const PerAxis<Edge> corner{.row = heading.lane, .column = heading.rank};
  const Crossing cell{getEdgeBand(chart, Axis::row, corner.row),
                      getEdgeBand(chart, Axis::column, corner.column)};
  return findFreeCell(chart, cell, opposite(corner[chart.getOrientation()]));
}

}  // namespace

Crossing cellOf(const YcStructNode& node) {
  return {node.getRow()->getRootBand(), node.getColumn()->getRootBand()};
}

bool isCellFree(YcNetChart& chart, Crossing cell) {
  if (chart.occupancy().holdsNode(cell)) return false;
  if (!chart.findTable(YcBox::classId)) return true;
  // Only the crossing of the two node sub-bands counts. Links found there fail the cast, as does
  // an empty crossing, and both leave the cell free.
  const YcGraphObject* const object =
      cell.row->getNodeBand()->getObjectInCrossband(*cell.column->getNodeBand());
  return !dynamic_cast<const YcBandObj*>(object);
}

Crossing findFreeCell(YcNetChart& chart, Crossing cell, Edge towards) {
  // A reference into `cell`, so each step of the loop moves the cell that is returned. The rank
  // stays as it is.
  YcBand*& lane = cell[chart.getOrientation()];
  while (!isCellFree(chart, cell)) lane = stepBand(chart, *lane, towards);
  return cell;
}

YcBand* stepBand(YcNetChart& chart, YcBand& band, Edge towards) {
  YcBand* const next = chart.getRaster().getNeighbor(*band.getRootBand(), towards, BandType::rank);
  if (next) return next;
  return chart.createBand(band.getOrientation(),
                          towards == Edge::start ? Placement::atStart : Placement::atEnd, nullptr);
}

YcBand* getEdgeBand(YcNetChart& chart, Axis axis, Edge edge) {
  const YcRaster& raster = chart.getRaster();
  // Border bands are asked for too, so that one lying outermost is noticed. It is no rank band, so
  // a new one is made beyond it, as in an empty list.
  const BandType types = BandType::rank | BandType::clusterBorder;
  YcBand* const band =
      edge == Edge::start ? raster.getFirstBand(axis, types) : raster.getLastBand(axis, types);
  if (band && band->is(BandType::rank)) return band;
  return chart.createBand(axis, edge == Edge::start ? Placement::atStart : Placement::atEnd,
                          nullptr);
}

YcBand* ensureRankBand(YcNetChart& chart, Axis axis, int number) {
  YcRaster& raster = chart.getRaster();
  YcBand* const band =
      raster.getBandByNo(axis, ensureBandNo(raster, axis, std::max(number, fixedBandsOf(axis))));
  if (!band || band->is(BandType::fixed | BandType::adjust)) refuse(Result::tooManyBands);
  return band->is(BandType::rank) ? band : stepBand(chart, *band, Edge::end);
}

void insertNodeInNet(YcNetChart& chart, YcProjectNode& node, NetPlace place,
                     const YcProjectNode* reference) {
  // Comes first, so that an invalid place is refused before a chart node or a band is made.
  const Heading heading = headingOf(place);
  YcStructNode& shown = *node.getChartNode(chart);
  const YcStructNode* const beside = reference ? reference->findChartNode(chart) : nullptr;
  const Crossing cell = beside && beside->isPlaced() ? findPlace(chart, *reference, heading)
                                                     : findCorner(chart, heading);
  placeChartNodeInCell(shown, cell.row, cell.column, Reroute::yes);
}

}  // namespace engine
