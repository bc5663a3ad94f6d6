/*
 * Finds cells and lanes in a net chart such that the frame of a cluster need enclose nothing but
 * its members. The functions work from a survey made for one node, which parts the chart's frames
 * into those around the node and the others. It notes the areas of the others once, so it has to
 * be made afresh after frames have moved. Where the clusters themselves have changed, the nodes
 * leave the chart together and are placed again, each through the same search for a cell.
 */
#include "engine/netchart/net/enclosing.h"

#include <algorithm>

#include "engine/core/chart/suspension.h"
#include "engine/core/project/group_nodes.h"
#include "engine/core/project/placing.h"
#include "engine/core/project/project.h"
#include "engine/core/structure/structure.h"
#include "engine/graph/chart_node.h"
#include "engine/layout/link_layouter.h"
#include "engine/layout/nets/occupancy.h"
#include "engine/netchart/net/cluster_frame.h"
#include "engine/netchart/net/net_chart.h"
#include "engine/netchart/net/net_places.h"
#include "engine/raster/raster.h"

namespace engine {
namespace {

bool isAmong(const FrameList& frames, const YcClusterFrame* frame) {
  return std::ranges::count(frames, frame) > 0;
}

// A null node and a node in no cluster both give an empty list, so a shape that shows no project
// node is a stranger to each frame.
FrameList framesAroundNode(const YcChart& chart, const YcProjectNode* node) {
  YcClusterFrame* const innermost = node ? findClusterFrameOfNode(chart, *node) : nullptr;
  return innermost ? innermost->withFramesAround() : FrameList();
}

// A chart as one node sees it: with frames of its own, and others.
class Surroundings {
 public:
  Surroundings(YcNetChart& chart, const YcProjectNode& node)
      : chart_(chart), own_(framesAroundNode(chart, &node)) {
    for (YcClusterFrame* const frame : clusterFramesOf(chart)) {
      if (!isAmong(own_, frame)) others_.push_back({frame, frame->getArea()});
    }
  }

  // Of all other frames that meet the area.
  BandArea otherFramesAt(const BandArea& area) const {
    BandArea all;
    for (const Other& other : others_) {
      if (other.area.meets(area)) all.add(other.area);
    }
    return all;
  }

  bool isVacant(Crossing cell) const {
    return isCellFree(chart_, cell) && otherFramesAt({cell, cell}).isEmpty();
  }

  std::vector<YcStructNode*> nodesIn(const BandArea& area) const {
    const Stretch columns =
        Stretch::over(*area.at(Axis::column, Edge::start), *area.at(Axis::column, Edge::end));
    std::vector<YcStructNode*> nodes;
    for (YcBand* const row : chart_.getRaster().getBandsBetween(*area.at(Axis::row, Edge::start),
                                                                *area.at(Axis::row, Edge::end))) {
      for (YcStructNode* const node : chart_.occupancy().nodesIn(*row, columns)) {
        nodes.push_back(node);
      }
    }
    return nodes;
  }

  bool canOwnFramesTake(const BandArea& addition) const {
    return std::ranges::all_of(own_, [&](YcClusterFrame* frame) {
      BandArea grown = frame->collectMemberExtent();
      const BandArea before = grown;
      grown.add(addition);
      const auto stays = [&](Axis axis) { return grown.indexes(axis) == before.indexes(axis); };
      // A cell within the present extent is allowed even in a fixed frame: with members in rows 3
      // to 6 and columns 2 to 4, row 5 and column 4 change neither range.
      if (!before.isEmpty() && std::ranges::all_of(bothAxes, stays)) return true;
      // The whole grown area is tested, not just the new cell. With members in rows 3 to 4 and a
      // cell in row 9, strangers in rows 5 to 8 count too.
      return !(frame->isFixed() && frame->hasAllBands()) && !holdsStrangers(*frame, grown);
    });
  }

  bool ownFramesHoldStrangers() const {
    return std::ranges::any_of(own_, [&](const YcClusterFrame* frame) {
      const BandArea area = frame->collectMemberExtent();
      return !area.isEmpty() && holdsStrangers(*frame, area);
    });
  }

  // The lane itself, or the last border behind it that ends other frames.
  YcBand* lastOfOtherFramesBehind(YcBand& lane) const {
    const auto endsOwn = [&](const YcBand& border) {
      return std::ranges::any_of(own_, [&](const YcClusterFrame* frame) {
        return frame->getBand(border.getOrientation(), Edge::end) == &border;
      });
    };
    // Lanes put behind the result lie outside the other frames that end here, yet still inside the
    // node's own. If the borders behind the lane end first a foreign frame and then an own one,
    // the walk stops at the foreign one.
    YcBand* last = &lane;
    for (YcBand* next = last; next && !endsOwn(*next);) {
      last = next;
      next = chart_.getRaster().getNeighbor(*last, Edge::end, BandType::closing,
                                            BandType::rank | BandType::opening);
    }
    return last;
  }

  // Of the innermost of its own frames that has anything to enclose.
  BandArea home() const {
    for (const YcClusterFrame* const frame : own_) {
      if (const BandArea area = frame->collectMemberExtent(); !area.isEmpty()) return area;
    }
    return {};
  }

 private:
  struct Other {
    YcClusterFrame* frame;
    BandArea area;
  };

  bool holdsStrangers(const YcClusterFrame& frame, const BandArea& area) const {
    // Frames nested in the given one are no strangers. Those around the node are not tested at
    // all, since others_ leaves them out.
    const auto isStrangeFrame = [&](const Other& other) {
      return other.area.meets(area) && !isAmong(other.frame->withFramesAround(), &frame);
    };
    const auto isStranger = [&](const YcStructNode* node) {
      return !isAmong(framesAroundNode(chart_, projectNodeOf(*node)), &frame);
    };
    return std::ranges::any_of(others_, isStrangeFrame) ||
           std::ranges::any_of(nodesIn(area), isStranger);
  }

  YcNetChart& chart_;
  const FrameList own_;
  std::vector<Other> others_;
};

// In an area over lanes 4 to 8, lane 5 is nearer to the start (1 < 3), while lane 6 in the middle
// goes to the end (2 < 2 is false).
Edge nearerEdgeOf(const BandArea& area, const YcBand& band) {
  const Span indexes = area.indexes(band.getOrientation());
  return indexInRaster(band) - indexes.from < indexes.to - indexInRaster(band) ? Edge::start
                                                                               : Edge::end;
}

// A new lane directly beside an area lies in no frame that the area does not lie in.
Crossing inNewLane(YcNetChart& chart, const BandArea& area, Crossing cell) {
  const Axis axis = chart.getOrientation();
  const Edge edge = nearerEdgeOf(area, *cell[axis]);
  cell[axis] = chart.createBand(axis, placementAt(edge), area.at(axis, edge));
  return cell;
}

// The existing lane beyond the nearer edge is tried first; a new one is made if there is none, or
// if the cell there is taken or framed.
Crossing besideFrames(YcNetChart& chart, const Surroundings& around, const BandArea& frames,
                      Crossing cell) {
  const Axis axis = chart.getOrientation();
  const Edge edge = nearerEdgeOf(frames, *cell[axis]);
  Crossing next = cell;
  next[axis] = chart.getRaster().getNeighbor(*frames.at(axis, edge), edge, BandType::rank);
  return next[axis] && around.isVacant(next) ? next : inNewLane(chart, frames, cell);
}

// The node and, of a cluster, all that lies in it: they leave the chart together, and each returns
// to its cell or to the nearest one that the frames allow.
void placeAnew(YcNetChart& chart, const YcStructure& structure, YcProjectNode& top) {
  const auto isCluster = [](const YcProjectNode& node) {
    return node.isKindOf(YcClusterNode::classId);
  };
  NodeList nodes = isCluster(top) ? membersOfCluster(structure, top, isCluster) : NodeList();
  nodes.push_back(&top);

  // While frames are suspended, the moves of single nodes do not refit them, so none is fitted
  // around half of its members. Emptied bands are kept because the noted cells still name them.
  const HoldRouting hold(chart);
  const SuspendUpdates together(chart, Updates::frames);
  const KeepEmptiedBands keep(chart.getRaster());
  std::vector<std::pair<YcStructNode*, Crossing>> leaving;
  for (const YcProjectNode* const node : nodes) {
    YcStructNode* const shown = node->findChartNode(chart);
    if (shown && shown->isPlaced()) leaving.emplace_back(shown, cellOf(*shown));
  }
  for (const auto& [shown, cell] : leaving) removeNodeFromChart(*shown);
  // The old frames go before the first node returns, or their areas would stand in the way of the
  // search for cells.
  for (const YcProjectNode* const node : nodes) {
    if (YcClusterFrame* const frame = getClusterFrame(chart, *node)) frame->removeFromRaster();
  }
  for (const auto& [shown, cell] : leaving) {
    placeChartNodeInCell(*shown, cell.row, cell.column, Reroute::yes);
  }
}

}  // namespace

Crossing fitCellIntoClusterFrame(YcNetChart& chart, const YcProjectNode& node, Crossing cell) {
  if (!chart.findTable(YcFrame::classId)) return cell;
  const Surroundings around(chart, node);
  // Other frames come first, because the node's own must be tested with the cell that the node
  // would really take.
  if (const BandArea frames = around.otherFramesAt({cell, cell}); !frames.isEmpty()) {
    cell = besideFrames(chart, around, frames, cell);
  }
  if (around.canOwnFramesTake({cell, cell})) return cell;
  const BandArea home = around.home();
  if (home.isEmpty()) return cell;
  // If the members take lanes 4 to 8 and lane 12 is refused, the cell moves to lane 8. If it is
  // not vacant there, a new lane is made behind lane 8.
  cell = home.nearestCellInside(cell);
  return around.isVacant(cell) ? cell : inNewLane(chart, home, cell);
}

void followChangeOfParent(const YcStructure& structure, YcProjectNode* node) {
  if (!node || structure.clusterFrames.empty() || !structure.getProject()) return;
  for (YcChart* const each : structure.getProject()->getCharts()) {
    auto* const chart = dynamic_cast<YcNetChart*>(each);
    if (!chart) continue;
    YcClusterFrame* const own = getClusterFrame(*chart, *node);
    // A cluster that shows its frame for this structure moves only if strangers would be enclosed.
    // Any other node, a collapsed cluster among them, is placed anew.
    if (own && own->getStructure() == &structure && !node->isCollapsedIn(*chart)) {
      gatherMembers(*own);
    } else {
      placeAnew(*chart, structure, *node);
    }
  }
}

void gatherMembers(YcClusterFrame& frame) {
  auto* const chart = dynamic_cast<YcNetChart*>(frame.getChart());
  if (!chart || !frame.getClusterNode() || !frame.getStructure()) return;
  const SuspendUpdates together(*chart, Updates::frames);
  frame.awaitFitting();
  // Those that it has left are among the ones that it meets.
  for (YcClusterFrame* const other : clusterFramesOf(*chart)) {
    if (other->getOwnArea().meets(frame.getOwnArea())) other->awaitFitting();
  }
  // The test reads the extent of the members, not the frame, which is still waiting to be fitted.
  if (Surroundings(*chart, *frame.getClusterNode()).ownFramesHoldStrangers()) {
    placeAnew(*chart, *frame.getStructure(), *frame.getClusterNode());
  }
}

YcBand* insertLanesBelow(YcNetChart& chart, const YcProjectNode& node, BandArea area, int count) {
  const Surroundings around(chart, node);
  const Axis lanes = chart.getOrientation();
  const auto lastLane = [&] { return area.at(lanes, Edge::end); };
  // Frames taken in by one pass can bring the area up against more. If it ends in lane 5 and
  // frames on the same columns cover lanes 4 to 8 and 7 to 10, the last lane goes from 5 to 8 to
  // 10, and the next pass changes nothing.
  for (const YcBand* passed = nullptr; passed != lastLane();) {
    passed = lastLane();
    area.add(around.otherFramesAt(area));
  }
  YcRaster& raster = chart.getRaster();
  YcBand* const last = around.lastOfOtherFramesBehind(*lastLane());
  raster.insertBands(count, lanes, Placement::after, last);
  return raster.getNeighbor(*last, Edge::end, BandType::rank);
}

// The area must not be empty, since nodesIn dereferences its bands at both ends of each axis.
bool isRoomFor(YcNetChart& chart, const YcProjectNode& node, const BandArea& area) {
  const Surroundings around(chart, node);
  return around.nodesIn(area).empty() && around.otherFramesAt(area).isEmpty() &&
         around.canOwnFramesTake(area);
}

}  // namespace engine
