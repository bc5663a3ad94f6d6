/*
 * Lays out a whole net, or finds places for some of its nodes among the others. For the whole net,
 * layoutGraph renews the bundles, has a plan made, checks the room for it and then lets runLayout
 * carry it out. layoutExpandedMembers works without a plan: it takes the chosen nodes out of the
 * chart and puts them back one at a time, each in a free cell searched from a neighbour that is
 * already placed. Both end a preview before they do anything else.
 */
#include "engine/layout/nets/net_node_layouter.h"

#include <algorithm>
#include <map>
#include <unordered_set>

#include "engine/core/output/chart_output.h"
#include "engine/core/project/group_nodes.h"
#include "engine/core/project/placing.h"
#include "engine/core/structure/chart_structure.h"
#include "engine/core/structure/structure.h"
#include "engine/graph/chart_node.h"
#include "engine/layout/link_layouter.h"
#include "engine/layout/nets/layout_run.h"
#include "engine/layout/routing.h"
#include "engine/netchart/bundling.h"
#include "engine/netchart/net/cluster_frame.h"
#include "engine/netchart/net/net_chart.h"
#include "engine/netchart/net/net_places.h"
#include "engine/raster/fixed_bands.h"
#include "engine/raster/raster.h"
#include "foundation/core/fields.h"

namespace engine {
namespace {

bool isHiddenInCluster(const NetLayoutTask& task, YcProjectNode& node) {
  // A node is hidden when another one is shown in its stead. Without a cluster structure none is.
  return task.clusters && &visibleAncestorOf(task.clusters->graph(), node, task.chart) != &node;
}

// A preview leaves the chart as its page shows it, with bands hidden that the layout needs.
void endPreview(YcNetChart& chart) {
  if (chart.isOutputActive()) chart.output().endOutput();
}

void renewBundles(const NetLayoutTask& task, BundleSide side) {
  YcChartStructure& net = task.net.getChartStructure(task.chart);
  NodeList nodes = task.net.graph().nodes();
  // The old bundles are dissolved for the full list, hidden nodes included. These are struck out
  // only afterwards, so that the new bundles form among the visible ones.
  dissolveBundles(net, nodes);
  std::erase_if(nodes, [&](YcProjectNode* node) { return isHiddenInCluster(task, *node); });
  formBundles(net, nodes, side == BundleSide::successors ? LinkEnd::end : LinkEnd::start,
              task.clusters);
}

// The cell of the neighbour that lies furthest that way; nothing while none is placed.
std::optional<Crossing> outermostCellOf(const NodeList& neighbours, const YcNetChart& chart,
                                        Edge towards) {
  std::optional<Crossing> found;
  const auto reach = [&](Crossing cell) {
    // The sign makes the furthest cell the one of greatest reach: of bands 3 and 7, 7 wins towards
    // the end, and 3 towards the start, as -3 is more than -7. Of equals the first one stays.
    return (towards == Edge::end ? 1 : -1) * indexInRaster(*cell[chart.getRankAxis()]);
  };
  for (const YcProjectNode* const neighbour : neighbours) {
    const YcStructNode* const shown = neighbour->findChartNode(chart);
    if (!shown || !shown->isPlaced()) continue;
    if (!found || reach(cellOf(*shown)) > reach(*found)) found = cellOf(*shown);
  }
  return found;
}

// Two bands behind its last predecessor, or else before its first successor. A bundle takes the
// band between them.
Crossing cellNearNeighbours(YcNetChart& chart, const NodeGraph& graph, const YcProjectNode& node) {
  for (const Edge towards : {Edge::end, Edge::start}) {
    std::optional<Crossing> cell = outermostCellOf(
        towards == Edge::end ? graph.predecessors(node) : graph.successors(node), chart, towards);
    if (!cell) continue;
    // Refers into the cell, so that the steps change the rank of what is returned, while the lane
    // stays the neighbour's. From a last predecessor in band 4, a bundle comes to band 5 and
    // another node to band 6.
    YcBand*& rank = (*cell)[chart.getRankAxis()];
    rank = stepBand(chart, *rank, towards);
    if (!node.isKindOf(YcBundleNode::classId)) rank = stepBand(chart, *rank, towards);
    return *cell;
  }
  return {ensureRankBand(chart, Axis::row, fixedBandsOf(Axis::row)),
          ensureRankBand(chart, Axis::column, fixedBandsOf(Axis::column))};
}

// The clusters around the nodes get their frames. One that has members in the chart already stays
// without, as these might have to move for it.
void ensureFramesAround(const NetLayoutTask& task, const NodeList& nodes) {
  const NodeGraph clusters = task.clusters->graph();
  const auto isShown = [&](const YcProjectNode* node) { return node->isShownIn(task.chart); };
  std::unordered_set<const YcClusterNode*> seen;
  for (const YcProjectNode* node : nodes) {
    while (auto* const cluster = dynamic_cast<YcClusterNode*>(clusters.mainPredecessor(*node))) {
      // The climb ends at a cluster that has its frame or was met before, and does not look at
      // those around it. As seen takes in each cluster once, it also ends where clusters contain
      // each other.
      if (getClusterFrame(task.chart, *cluster) || !seen.insert(cluster).second ||
          std::ranges::any_of(subtreeOf(clusters, *cluster), isShown)) {
        break;
      }
      ensureClusterFrame(task.chart, *cluster, *task.clusters);
      node = cluster;
    }
  }
}

}  // namespace

void YcNetNodeLayouter::layoutGraph(const NetLayoutTask& task) const {
  endPreview(task.chart);
  // Comes before the plan, which reads the bundle nodes from the net.
  if (settings.bundleSide != BundleSide::none) renewBundles(task, settings.bundleSide);
  NetPlan plan = planLayout(task, settings);
  // Has to come before setFlow and runLayout, so that a plan without room leaves the flow and the
  // nodes as they were.
  checkRoomFor(plan, task.chart);
  const Axis lanes = task.chart.getOrientation();
  if (settings.flow) task.chart.setFlow(*settings.flow);
  if (task.chart.getOrientation() != lanes) plan = planLayout(task, settings);  // matrices differ
  runLayout(task, settings, plan);
}

void YcNetNodeLayouter::layoutExpandedMembers(const NetLayoutTask& task,
                                              std::span<YcProjectNode* const> chosen) const {
  YcNetChart& chart = task.chart;
  endPreview(chart);
  const NodeGraph graph = task.net.graphIn(&chart);
  // Predecessors go first, so that they are in place when their successors look for a cell.
  NodeList nodes = inFlowOrder(graph, chosen);
  std::erase_if(nodes, [&](YcProjectNode* node) {
    const bool isOpenCluster =
        node->isKindOf(YcClusterNode::classId) && !node->isCollapsedIn(chart);
    return node->isLegend() || isOpenCluster || isHiddenInCluster(task, *node);
  });

  // Made after the filter, so that the total is the number of nodes to be placed.
  LayoutProgress progress(task, nodes.size());
  for (YcProjectNode* const node : nodes) progress.watch(node);
  const HoldRouting hold(chart);
  // Made after the hold on routing, and so ends before it. Bands emptied by the removal stay while
  // the nodes look for cells.
  const KeepEmptiedBands keep(chart.getRaster());
  // All go out before the first is placed, so that none takes its bearings from a place that
  // another is about to leave.
  for (YcProjectNode* const node : nodes) removeNodeFromChart(*node->getChartNode(chart));
  if (task.clusters) ensureFramesAround(task, nodes);

  std::map<std::pair<YcBand*, YcBand*>, Crossing> searched;  // from each cell, and how far
  for (YcProjectNode* const node : nodes) {
    const Crossing near = cellNearNeighbours(chart, graph, *node);
    // A reference into the map, so that the cell found is kept for the next node with the same
    // start. Ten nodes behind one predecessor thus go on from the last find instead of trying the
    // taken cells again.
    Crossing& cell = searched.try_emplace({near.row, near.column}, near).first->second;
    cell = findFreeCell(chart, cell);
    YcStructNode& shown = *node->getChartNode(chart);
    placeChartNodeInCell(shown, cell.row, cell.column, Reroute::yes);
    if (&task.net != task.clusters) rerouteNodeLinks(shown, {.all = true, .structure = &task.net});
    progress.countNode();
  }
}

void YcNetNodeLayouter::fields(Fields& f) {
  KlRObj::fields(f);
  int32_t flow = settings.flow ? int32_t(*settings.flow) : 0;
  // Loading and saving share these calls, so their order is the order of the stored values. No
  // flow is stored as 0.
  f.i32(flow).i32(settings.usesFixedPositions).i32(settings.compactsFixedPositions);
  f.i32(settings.matrixPlace).i32(settings.bundleSide).i32(settings.ignoresClusterCells);
  // The keys of a map cannot be written in place, so loading fills this list, from which the map
  // is made anew.
  std::vector<std::pair<int32_t, int32_t>> stored(settings.stored.begin(), settings.stored.end());
  f.elements(stored, [&](auto& entry) { f.i32(entry.first).i32(entry.second); });
  if (!f.loading()) return;
  if (flow != 0) settings.flow = MainFlow{flow};
  settings.stored = {stored.begin(), stored.end()};
}

}  // namespace engine
