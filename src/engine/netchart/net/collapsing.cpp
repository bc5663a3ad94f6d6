/*
 * Collapses a node of a net chart together with what lies below it into one cell, and expands it
 * again. Collapsing writes the place of each member, as an offset from its parent, into a chart
 * link between the two, takes the members out and sets the structure flag. Expanding reads the
 * offsets, makes room, puts the members back and leaves those without a place to the layouter.
 * Both finish by renewing the generated links that stand for links with hidden ends, and return
 * the handles of what was made and removed. Places have to be stored before anything leaves its
 * cell.
 */
#include "engine/netchart/net/collapsing.h"

#include <algorithm>
#include <optional>
#include <set>
#include <span>

#include "engine/core/chart/suspension.h"
#include "engine/core/project/editing.h"
#include "engine/core/project/group_nodes.h"
#include "engine/core/project/placing.h"
#include "engine/core/project/project.h"
#include "engine/core/project/project_system.h"
#include "engine/core/structure/chart_structure.h"
#include "engine/core/structure/structure.h"
#include "engine/graph/chart_node.h"
#include "engine/layout/link_layouter.h"
#include "engine/layout/nets/net_node_layouter.h"
#include "engine/layout/routing.h"
#include "engine/links/chart_link.h"
#include "engine/netchart/bundling.h"
#include "engine/netchart/net/cluster_frame.h"
#include "engine/netchart/net/enclosing.h"
#include "engine/netchart/net/net_chart.h"
#include "engine/netchart/net/net_places.h"
#include "engine/raster/fixed_bands.h"
#include "engine/raster/raster.h"
#include "foundation/collections/set.h"

namespace engine {
namespace {

using Numbers = PerAxis<int>;  // of bands

Numbers operator+(Numbers a, Numbers b) { return {a.row + b.row, a.column + b.column}; }
Numbers operator-(Numbers a, Numbers b) { return {a.row - b.row, a.column - b.column}; }

// Both bands must be there. The numbers hold only until bands are inserted or removed, so the code
// below keeps bands and numbers them anew when it needs to count.
Numbers numbersOf(Crossing cell) {
  const YcRaster& raster = cell.row->getRaster();
  return {raster.getBandNo(*cell.row), raster.getBandNo(*cell.column)};
}

Crossing cellAt(YcNetChart& chart, Numbers numbers) {
  return {ensureRankBand(chart, Axis::row, numbers.row),
          ensureRankBand(chart, Axis::column, numbers.column)};
}

// The first entry is the collapsed or expanded node itself; it has no memory, and its parent index
// has no meaning.
struct Member {
  YcProjectNode* node;
  YcChartLink* memory = nullptr;  // of its place, counted from its parent's origin
  std::size_t parent = 0;         // among the members
};

// The node itself, then all that is to be seen below it while it is expanded; parents come first.
std::vector<Member> membersBelow(const Collapsing& where, YcProjectNode& top) {
  const NodeGraph graph = where.clusters.graph();
  const auto isExpanded = [&](const YcProjectNode& node) {
    return !node.isCollapsedIn(where.chart);
  };
  std::vector<Member> members{{&top}};
  std::size_t parent = 0;
  // The members come breadth first, so the index of the parent only moves forward. With A and B
  // below the top, a below A and b below B, the list is top, A, B, a, b and the parents are 0, 0,
  // 1, 2.
  for (YcProjectNode* const node : membersOfCluster(where.clusters, top, isExpanded)) {
    while (members[parent].node != graph.mainPredecessor(*node)) ++parent;
    // When several links join the two, the first one carries the memory, both for storing and for
    // recalling.
    YcProjectLink& link = *graph.linksBetween(*members[parent].node, *node).front();
    members.push_back({node, &link.getChartLink(where.chart), parent});
  }
  return members;
}

// Where its frame starts, or else its cell.
std::optional<Numbers> originOf(const YcChart& chart, const YcProjectNode& node) {
  const YcClusterFrame* const frame = getClusterFrame(chart, node);
  // An expanded cluster has no cell, so its members count from the opening bands of its frame.
  if (frame && frame->hasAllBands()) return numbersOf(frame->getFirstBands());
  const YcStructNode* const shown = node.findChartNode(chart);
  return shown && shown->isPlaced() ? std::optional(numbersOf(cellOf(*shown))) : std::nullopt;
}

bool isHidden(const Collapsing& where, YcProjectNode& node) {
  return &visibleAncestorOf(where.clusters.graph(), node, where.chart) != &node;
}

// It has no cell of its own while it is expanded.
bool isOpenCluster(const YcChart& chart, const YcProjectNode& node) {
  return node.isKindOf(YcClusterNode::classId) && !node.isCollapsedIn(chart);
}

// ---- Links

// A link is replaced by one between the nodes that are shown for its ends.
void addStandIn(const Collapsing& where, const YcProjectLink& link, StandIns& changes) {
  const auto shownFor = [&](LinkEnd end) -> YcProjectNode& {
    return visibleAncestorOf(where.clusters.graph(), *link.getEnd(end), where.chart);
  };
  YcProjectNode& from = shownFor(LinkEnd::start);
  YcProjectNode& to = shownFor(LinkEnd::end);
  // Both ends are shown themselves, so the link needs no replacement.
  if (&from == link.getPredecessor() && &to == link.getSuccessor()) return;
  if (const YcProjectLink* const made = createGeneratedLink(*where.net, from, to, where.chart)) {
    changes.created.push_back(made->getHandle());
  }
  // Another chart may have made it.
  const KlSet& generated = where.chart.getProject()->getGeneratedLinks();
  // Also when nothing was made: a generated link that is there already still has to be routed in
  // this chart.
  for (YcProjectLink* const standIn : where.net->graph().linksBetween(from, to)) {
    if (generated.contains(standIn)) routeLink(where.chart, *standIn);
  }
}

// It stays in the net for as long as another chart needs it.
void dropStandIn(const Collapsing& where, YcProjectLink& link, StandIns& changes) {
  const auto isNeededElsewhere = [&](const Ref<YcChartLink>& shown) {
    const YcChart& chart = *shown->getChart();
    return &chart != &where.chart && (link.getPredecessor()->isCollapsedIn(chart) ||
                                      link.getSuccessor()->isCollapsedIn(chart));
  };
  if (std::ranges::any_of(link.getChartLinks(), isNeededElsewhere)) {
    // Only its appearance in this chart goes; the link and its handle stay, and it is not reported
    // as removed.
    return link.removeChartLink(where.chart, true);
  }
  // The handle has to be read before the link is deleted.
  changes.removed.push_back(link.getHandle());
  deleteLink(link);
  where.net->dropLink(link);
}

// Serves both directions. It goes by what is shown at the moment, so it has to run after the
// structure flag has been set or cleared. Without a net there is nothing to link.
void linkCollapsedNode(const Collapsing& where, YcProjectNode& top, StandIns& changes) {
  if (!where.net) return;
  const KlSet& generated = where.chart.getProject()->getGeneratedLinks();
  const NodeList below = subtreeOf(where.clusters.graph(), top);
  for (const YcProjectNode* const node : below) {
    for (YcProjectLink* const link : where.net->graph().links(*node)) {
      if (generated.contains(link)) dropStandIn(where, *link, changes);
    }
  }
  for (const YcProjectNode* const node : below) {
    for (const YcProjectLink* const link : where.net->graph().links(*node)) {
      if (!generated.contains(link)) addStandIn(where, *link, changes);
    }
  }
}

// A bundle cannot show a link of which one end is hidden.
void untieBundlesOf(const YcChart& chart, const YcProjectNode& node, StandIns& changes) {
  for (const YcStructure* const structure : chart.getProject()->getStructures()) {
    YcChartStructure* const net = structure->findChartStructure(chart);
    if (!net) continue;
    for (const auto side : {&NodeGraph::predecessors, &NodeGraph::successors}) {
      for (YcProjectNode* const neighbour : (net->graph().*side)(node)) {
        auto* const bundle = dynamic_cast<YcBundleNode*>(neighbour);
        if (!bundle) continue;
        // Noted before the deletion, which ends the bundle.
        changes.removed.push_back(bundle->getHandle());
        net->deleteBundleNode(*bundle);
      }
    }
  }
}

// ---- Collapsing

void rememberPlaces(const YcChart& chart, const std::vector<Member>& members) {
  std::vector<std::optional<Numbers>> origins;
  for (const Member& member : members) {
    // Kept in step with the members, one entry each, even an empty one. Since parents come first,
    // the origin of the parent is already there when a member needs it.
    origins.push_back(originOf(chart, *member.node));
    if (!member.memory) continue;
    // Clears what an earlier collapse has left, so that a member without a place now is not put
    // back at an old one.
    member.memory->labelPoint = YcChartLink::noLabelPoint;
    if (!origins.back() || !origins[member.parent]) continue;
    const Numbers offset = *origins.back() - *origins[member.parent];
    // Columns go into x and rows into y; recallPlaces reads them in the same way. A parent at row
    // 4, column 6 and a member at row 7, column 8 give the point (2, 3).
    member.memory->labelPoint = {offset.column, offset.row};
  }
}

// From the start of the frame. A middle one among ranks is a rank, not the band between two.
Numbers anchorOffsetOf(const YcNetChart& chart, const YcClusterFrame& frame, NinePoint anchor) {
  const Numbers span = numbersOf(frame.getLastBands()) - numbersOf(frame.getFirstBands());
  const Numbers step{rowOf(anchor), columnOf(anchor)};
  Numbers offset;
  for (const Axis axis : bothAxes) {
    // The span is the distance between the two borders, so the last offset lies one short of the
    // closing band. It does not fall below 0.
    const int last = std::max(span[axis] - 1, 0);
    // Steps 0, 1 and 2 mean start, middle and end. With borders at 3 and 10 the last offset is 6
    // and the middle one 3, which the next line lowers to 2 on the rank axis.
    offset[axis] = last * step[axis] / 2;
    if (axis == chart.getRankAxis() && last % 2 == 0) offset[axis] -= offset[axis] % 2;
  }
  return offset;
}

void removeMembersFromChart(YcNetChart& chart, std::span<const Member> members, StandIns& changes) {
  // Holds for the whole loop, so that taking out one member does not rearrange the others.
  const YcNetChart::ExactPlacement exactly(chart);
  for (const Member& member : members) {
    untieBundlesOf(chart, *member.node, changes);
    // The chart node outlives its removal from the cell: collapseNode places the same object
    // again, and the frame is still found through it.
    if (YcStructNode* const shown = member.node->findChartNode(chart)) removeNodeFromChart(*shown);
    if (YcClusterFrame* const frame = getClusterFrame(chart, *member.node))
      frame->removeFromRaster();
  }
}

// ---- Expanding

struct Return {
  YcProjectNode* node;
  Numbers offset;  // from the cell of the collapsed node
};

// Tells those that have a place from those that are left to the layouter.
std::vector<Return> recallPlaces(const YcChart& chart, const std::vector<Member>& members,
                                 NodeList& leftovers) {
  const YcProjectNode& top = *members.front().node;
  std::vector<std::optional<Numbers>> origins(members.size());
  if (top.findChartNode(chart)->isPlaced()) {
    const auto* const cluster = dynamic_cast<const YcClusterNode*>(&top);
    // The node was put at the start of its frame plus collapsedOffset, so the start lies that much
    // before its cell. With an offset of row 2, column 1 and a stored point (2, 3), the member
    // gets -2 + 3 and -1 + 2: one row and one column after the cell.
    origins[0] = cluster ? Numbers{-cluster->collapsedOffset.row, -cluster->collapsedOffset.column}
                         : Numbers{};
  }
  std::vector<Return> returns;
  for (std::size_t i = 1; i < members.size(); ++i) {
    const Member& member = members[i];
    const PointWd kept = member.memory->labelPoint;
    // Larger numbers are not taken for offsets. The 64 bits keep std::abs from overflowing on the
    // smallest 32-bit number.
    const auto isOffset = [](int32_t number) { return std::abs(int64_t{number}) < INT16_MAX; };
    // A member whose parent has no origin gets none either, so a gap passes on to everything below
    // it.
    if (origins[member.parent] && isOffset(kept.x) && isOffset(kept.y)) {
      origins[i] = *origins[member.parent] + Numbers{kept.y, kept.x};
    }
    // An expanded inner cluster passes its origin on to its members, but is neither placed nor
    // left to the layouter.
    if (isOpenCluster(chart, *member.node)) continue;
    origins[i] ? returns.push_back({member.node, *origins[i]}) : leftovers.push_back(member.node);
  }
  return returns;
}

// The cell from which the members count: that of the cluster if there is room around it, and else
// one in new lanes. New ranks come only where a frame around the cluster would take in strangers.
Crossing makeRoomAround(YcNetChart& chart, const YcProjectNode& cluster, Crossing cell,
                        const std::vector<Return>& returns) {
  Numbers least;
  Numbers most;
  for (const Return& member : returns) {
    for (const Axis axis : bothAxes) {
      // The range the members need around the cell: offsets -2, 1 and 3 give least -2 and most 3.
      least[axis] = std::min(least[axis], member.offset[axis]);
      most[axis] = std::max(most[axis], member.offset[axis]);
    }
  }
  const Axis lanes = chart.getOrientation();
  const Axis ranks = chart.getRankAxis();
  YcRaster& raster = chart.getRaster();
  const auto missing = [&](Axis axis) {
    // How many bands are lacking before the cell. With 1 fixed band, the cell at number 2 and
    // least -3, the first member would get number -1 instead of 1, so 2 are missing. The number is
    // read anew at each call.
    return fixedBandsOf(axis) - raster.getBandNo(*cell[axis]) - least[axis];
  };
  const auto areaAround = [&] {  // as far as there are bands
    Numbers end = numbersOf(cell) + most;
    for (const Axis axis : bothAxes) {
      end[axis] = std::min(end[axis], raster.getBandNo(*raster.getLastBand(axis, BandType::rank)));
    }
    return BandArea(cellAt(chart, numbersOf(cell) + least), cellAt(chart, end));
  };
  // Borders of frames have numbers too, but hold no nodes.
  const auto keepsApart = [&](Axis axis) {
    std::set<int> offsets;
    std::set<const YcBand*> bands;
    for (const Return& member : returns) {
      const int offset = member.offset[axis];
      offsets.insert(offset);
      bands.insert(ensureRankBand(chart, axis, raster.getBandNo(*cell[axis]) + offset));
    }
    // Two offsets that end in the same band would put members on top of each other, so there must
    // be as many bands as different offsets.
    return bands.size() == offsets.size();
  };
  const auto isRoom = [&] {
    return isRoomFor(chart, cluster, areaAround()) && std::ranges::all_of(bothAxes, keepsApart);
  };
  raster.insertBands(missing(ranks), ranks, Placement::atStart);
  // Ranks that lack at the start have just been added. Lacking lanes are not: the members then go
  // to new lanes, as they do when strangers are in the way.
  if (missing(lanes) <= 0 && isRoom()) return cell;

  // Held, because the cell is about to lose this lane, and it can be deleted only after the new
  // ones are found.
  const Ref<YcBand> old = cell[lanes];
  const int rank = raster.getBandNo(*cell[ranks]);
  Crossing first = cell;
  Crossing last = cell;
  first[ranks] = ensureRankBand(chart, ranks, rank + least[ranks]);
  last[ranks] = ensureRankBand(chart, ranks, rank + most[ranks]);
  // One lane for each offset from least to most: -1 to 2 needs 4. The lane returned stands for the
  // least offset, so the next line moves on by 1 to the one for offset 0.
  cell[lanes] = insertLanesBelow(chart, cluster, {first, last}, most[lanes] - least[lanes] + 1);
  cell[lanes] = ensureRankBand(chart, lanes, raster.getBandNo(*cell[lanes]) - least[lanes]);
  raster.deleteBandIfEmpty(old.get());
  // The cell now lies in the new lanes, and the test looks at the area around that place.
  if (isRoom()) return cell;
  // As many ranks as the members reach back, then as many as they reach forward: for -2 to 3, two
  // before the cell and three after it.
  raster.insertBands(-least[ranks], ranks, Placement::before, cell[ranks]);
  raster.insertBands(most[ranks], ranks, Placement::after, cell[ranks]);
  return cell;
}

void bringBack(YcNetChart& chart, YcProjectNode& top, const std::vector<Return>& returns) {
  YcStructNode& shown = *top.findChartNode(chart);
  // Read before the node is taken out. Without a cell the origin stays empty; recallPlaces then
  // has no places to return, and nothing counts from it.
  Crossing origin = shown.isPlaced() ? cellOf(shown) : Crossing{};
  std::optional<YcNetChart::ExactPlacement> exactly;
  if (top.isKindOf(YcClusterNode::classId)) {
    // An expanded cluster gives up its cell, which may then serve a member. Another node keeps its
    // cell, and its members go around it.
    removeNodeFromChart(shown);
    if (!returns.empty()) origin = makeRoomAround(chart, top, origin, returns);
    // Only after room has been made, so that it covers the placing of the members and not the
    // inserting of lanes and ranks.
    exactly.emplace(chart);
  }
  shown.clearStructureFlag();
  for (const Return& member : returns) {
    // The origin is numbered again for each member, because bands may have been added for the one
    // before. A cell that is taken gives way to a free one.
    const Crossing cell = findFreeCell(chart, cellAt(chart, numbersOf(origin) + member.offset));
    placeChartNodeInCell(*member.node->getChartNode(chart), cell.row, cell.column, Reroute::yes);
  }
}

}  // namespace

StandIns collapseNode(const Collapsing& where, YcProjectNode& node) {
  YcNetChart& chart = where.chart;
  YcStructNode& shown = *node.getChartNode(chart);
  // Nothing to do for a node that is collapsed already, or that lies inside another collapsed one.
  if (shown.hasStructureFlag() || isHidden(where, node)) return {};
  auto* const cluster = dynamic_cast<YcClusterNode*>(&node);
  const YcClusterFrame* const frame =
      cluster ? &ensureClusterFrame(chart, *cluster, where.clusters) : nullptr;
  // Before the updates are suspended, since the offsets and the new cell are counted from the
  // bands of the frame. It may have been made just now.
  chart.refitFrames();

  // These end in reverse order, so routing is held until the bands and frames have been released.
  const HoldRouting hold(chart);
  const SuspendUpdates later(chart, Updates::frames);
  const KeepEmptiedBands keep(chart.getRaster());
  const std::vector<Member> members = membersBelow(where, node);
  // While the members are still in their cells and the frames have their bands; after the removal
  // there would be nothing to count.
  rememberPlaces(chart, members);

  Crossing cell;
  if (frame && frame->hasAllBands()) {
    // Found before the removal too, which takes the frame out of the raster. The offset is kept in
    // the cluster, so that expanding can find the start of the frame again.
    const Numbers offset = anchorOffsetOf(chart, *frame, cluster->collapseAnchor);
    cell = cellAt(chart, numbersOf(frame->getFirstBands()) + offset);
    cluster->collapsedOffset = {static_cast<int16_t>(offset.row),
                                static_cast<int16_t>(offset.column)};
  }
  StandIns changes;
  // Without a frame the node stays where it is, and only the members after it go. Otherwise it
  // goes too and is placed in the new cell.
  removeMembersFromChart(chart, std::span(members).subspan(cell.row ? 0 : 1), changes);
  shown.setStructureFlag();
  if (cell.row) placeChartNodeInCell(shown, cell.row, cell.column, Reroute::yes);
  shown.invalidate();
  linkCollapsedNode(where, node, changes);
  return changes;
}

StandIns expandNode(const Collapsing& where, YcProjectNode& node) {
  YcNetChart& chart = where.chart;
  if (!node.isCollapsedIn(chart) || isHidden(where, node)) return {};
  const HoldRouting hold(chart);
  NodeList leftovers;
  {
    // The block ends the suspension of frames before the layouter below runs, while routing stays
    // held until the end.
    const SuspendUpdates later(chart, Updates::frames);
    const KeepEmptiedBands keep(chart.getRaster());
    // The places are recalled before bringBack starts, because they depend on the node still being
    // in its cell. This also fills the leftovers.
    bringBack(chart, node, recallPlaces(chart, membersBelow(where, node), leftovers));
  }
  if (!leftovers.empty()) {
    // The layouter needs a net, so the main net of the project stands in if none was given.
    YcStructure& net = where.net ? *where.net : chart.getProject()->getMainNet();
    YcProjectSystem::of(chart.getSystem())
        .getDefaultNodeLayouter()
        .layoutExpandedMembers({chart, net, &where.clusters}, leftovers);
  }
  node.findChartNode(chart)->invalidate();
  StandIns changes;
  linkCollapsedNode(where, node, changes);
  return changes;
}

}  // namespace engine
