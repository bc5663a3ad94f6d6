/*
 * Works out where the nodes of a net are to stand and how its links run, without touching the
 * chart. Survey parts the nodes into shown and hidden ones and lists the open clusters; arcsOf
 * then ties the links of hidden nodes to those shown for them. If a matrix is wanted, formMatrices
 * takes out nodes without links, and findCells has layered::layOut arrange the rest. Fixed
 * positions come last, as they overrule the lanes found. The steps hand on one plan, so their
 * order matters. inFlowOrder stands apart and merely sorts nodes by rank.
 */
#include "engine/layout/nets/net_plan.h"

#include <algorithm>
#include <map>
#include <unordered_map>
#include <unordered_set>

#include "engine/core/project/group_nodes.h"
#include "engine/core/project/project.h"
#include "engine/core/structure/structure.h"
#include "engine/layout/nets/matrix_placement.h"
#include "engine/netchart/net/net_chart.h"
#include "foundation/collections/set.h"

namespace engine {
namespace {

using layered::kNoCluster;

// Sorts the nodes of the net and of its clusters into the plan's lists.
class Survey {
 public:
  Survey(const NetLayoutTask& task, NetPlan& plan)
      : task_(task), graph_(task.net.graphIn(&task.chart)), plan_(plan) {
    // The clusters come first, as enter looks up the standings they leave. Their nodes are entered
    // after those of the net, for any that the net lacks; entered_ drops the ones that come twice.
    if (task.clusters) surveyClusters();
    for (YcProjectNode* const node : graph_.nodes()) enter(*node);
    for (YcProjectNode* const node : inClusters_) enter(*node);
  }

  // The node that is shown for one; itself unless it lies in a collapsed one.
  const YcProjectNode* shownFor(const YcProjectNode* node) const {
    const auto found = standings_.find(node);
    return found != standings_.end() && found->second.hiddenIn ? found->second.hiddenIn : node;
  }

 private:
  // For an open cluster, cluster is its own number in the plan, not that of the one around it.
  struct Standing {
    int cluster = kNoCluster;  // in which its cell lies
    const YcProjectNode* hiddenIn = nullptr;
    bool isOpenCluster = false;
  };

  // From the top down. Clusters that contain each other have no top, and are not reached.
  void surveyClusters() {
    const NodeGraph clusters = task_.clusters->graph();
    std::vector<std::pair<YcProjectNode*, Standing>> queue;
    for (YcProjectNode* const top : startNodesOf(clusters, nullptr)) queue.push_back({top, {}});
    // Goes by index and copies the entry, as the queue grows in the loop and may move its
    // elements.
    for (std::size_t i = 0; i < queue.size(); ++i) {
      auto [node, own] = queue[i];
      const bool collapsed = node->isCollapsedIn(task_.chart);
      auto* const cluster = dynamic_cast<YcClusterNode*>(node);
      if (cluster && !collapsed && !own.hiddenIn) {
        // The parent is noted before own takes the new number. Parents are reached first, so they
        // have lower numbers than the clusters in them.
        plan_.clusters.push_back({cluster, own.cluster});
        own = {.cluster = static_cast<int>(plan_.clusters.size()) - 1, .isOpenCluster = true};
      }
      standings_[node] = own;
      if (cluster || own.cluster != kNoCluster || own.hiddenIn) inClusters_.push_back(node);

      // The outermost collapsed node hides everything below it: if A is collapsed and holds B,
      // which holds C, both B and C are hidden in A. Hidden nodes belong to no cluster of the
      // plan.
      const Standing below{.cluster = own.isOpenCluster ? own.cluster : kNoCluster,
                           .hiddenIn = own.hiddenIn ? own.hiddenIn
                                       : collapsed  ? node
                                                    : nullptr};
      for (YcProjectNode* const member : clusters.successors(*node)) {
        // A member with several predecessors is followed from its main one, and so is queued once.
        if (clusters.mainPredecessor(*member) == node) queue.push_back({member, below});
      }
    }
  }

  void enter(YcProjectNode& node) {
    if (node.isLegend() || !node.getProject() || !entered_.insert(&node).second) return;
    const Standing standing = standingOf(node);
    const bool isRoot = &node == &node.getProject()->getRootNode();  // of the project's own tree
    // An open cluster is shown by its frame. It needs a cell of its own just when links of the net
    // lead to or from it.
    if (isRoot || standing.hiddenIn || (standing.isOpenCluster && !hasOwnLinks(node))) {
      plan_.hidden.push_back(&node);
    } else {
      plan_.nodes.push_back({.node = &node, .cluster = standing.cluster});
    }
  }

  // A bundle lies in the cluster of its neighbours, if they have the same.
  Standing standingOf(const YcProjectNode& node) const {
    const auto known = [&](const YcProjectNode* each) {
      const auto found = standings_.find(each);
      return found != standings_.end() ? found->second : Standing{};
    };
    if (!node.isKindOf(YcBundleNode::classId)) return known(&node);
    // Neighbours in clusters 2 and 2 put the bundle into 2. With 2 and 3, with 2 and none, or
    // without neighbours it lies in no cluster.
    std::unordered_set<int> clusters;
    for (const NodeList& side : {graph_.predecessors(node), graph_.successors(node)}) {
      for (const YcProjectNode* const neighbour : side) clusters.insert(known(neighbour).cluster);
    }
    return {.cluster = clusters.size() == 1 ? *clusters.begin() : kNoCluster};
  }

  bool hasOwnLinks(const YcProjectNode& node) const {
    const KlSet& generated = task_.chart.getProject()->getGeneratedLinks();
    // Where the net is the cluster structure itself, links merely say what contains what, and do
    // not count. Nor do generated ones.
    return task_.clusters != &task_.net &&
           std::ranges::any_of(graph_.links(node), [&](const YcProjectLink* link) {
             return !generated.contains(link);
           });
  }

  const NetLayoutTask& task_;
  const NodeGraph graph_;
  NetPlan& plan_;
  std::unordered_map<const YcProjectNode*, Standing> standings_;
  NodeList inClusters_;
  std::unordered_set<const YcProjectNode*> entered_;
};

// A link as the layout sees it. One that has a hidden end is not drawn, but still orders the
// others.
struct Arc {
  const YcProjectNode* from;
  const YcProjectNode* to;
  // Null if the arc only helps to order the nodes.
  YcProjectLink* drawn;
};

std::vector<Arc> arcsOf(const NodeGraph& graph, const Survey& survey) {
  std::vector<Arc> arcs;
  for (const YcProjectNode* const node : graph.nodes()) {
    for (YcProjectLink* const link : graph.links(*node, LinkDirection::outgoing)) {
      const YcProjectNode* const from = survey.shownFor(node);
      const YcProjectNode* const to = survey.shownFor(link->getSuccessor());
      const bool drawn = from == node && to == link->getSuccessor();
      // With a hidden in X, a link from a to b becomes an arc from X to b that is not drawn. One
      // between two nodes hidden in X is dropped, but a shown node keeps a link to itself.
      if (drawn || from != to) arcs.push_back({from, to, drawn ? link : nullptr});
    }
  }
  return arcs;
}

int fixedPositionOf(const YcProjectNode& node, const NetLayoutSettings& settings) {
  return settings.usesFixedPositions ? node.getProject()->getFixedPosition(node) : 0;
}

// Nodes without links leave the plan for the matrix. Those of a cluster stay in it, where they form
// theirs as chains, one for each lane.
void formMatrices(NetPlan& plan, std::vector<Arc>& arcs, const YcChart& chart,
                  const NetLayoutSettings& settings) {
  // Arcs that are not drawn count too, so a collapsed cluster whose members have links to the
  // outside stays out of the matrix.
  std::unordered_set<const YcProjectNode*> linked;
  for (const Arc& arc : arcs) linked.insert({arc.from, arc.to});
  std::map<int, NodeList> byCluster;
  std::erase_if(plan.nodes, [&](const NetPlan::Node& each) {
    // A node with a fixed position keeps out of the matrix, as its lane is given. The test also
    // files the node, which works because std::erase_if asks once for each element.
    if (linked.contains(each.node) || fixedPositionOf(*each.node, settings) > 0) return false;
    (each.cluster == kNoCluster ? plan.matrix : byCluster[each.cluster]).push_back(each.node);
    return each.cluster == kNoCluster;
  });

  const bool fillsLanes = axisOf(settings.matrixPlace) == chart.getOrientation();
  for (const auto& [cluster, nodes] : byCluster) {
    const int count = static_cast<int>(nodes.size());
    const int width = matrixWidth(count, chart, settings.matrixPlace);
    // Seven nodes that fill lanes have a width of 3 and form the chains 0-1-2, 3-4-5 and 6.
    // Otherwise the width is 2 and the step as well, which gives 0-2-4-6 and 1-3-5.
    const int step = fillsLanes ? 1 : width;
    for (int i = step; i < count; ++i) {
      if (!fillsLanes || i % width != 0) arcs.push_back({nodes[i - step], nodes[i], nullptr});
    }
  }
}

void findCells(NetPlan& plan, const std::vector<Arc>& arcs, const NetLayoutSettings& settings) {
  layered::Net net{.nodeCount = static_cast<int>(plan.nodes.size()),
                   .clustersStandApart = !settings.ignoresClusterCells};
  std::unordered_map<const YcProjectNode*, int> numberOf;
  for (const NetPlan::Node& each : plan.nodes) {
    // The number is the node's index in plan.nodes, by which the cells are handed back below. The
    // list must keep its order until then.
    numberOf.emplace(each.node, static_cast<int>(net.clusterOfNode.size()));
    net.clusterOfNode.push_back(each.cluster);
  }
  for (const NetPlan::Cluster& cluster : plan.clusters) {
    net.parentOfCluster.push_back(cluster.parent);
  }
  LinkList drawn;
  for (const Arc& arc : arcs) {
    // Arcs to nodes outside the plan are left out. The two lists grow together, so that one index
    // finds a link and its route.
    if (!numberOf.contains(arc.from) || !numberOf.contains(arc.to)) continue;
    net.links.push_back({numberOf[arc.from], numberOf[arc.to]});
    drawn.push_back(arc.drawn);
  }

  const layered::Layout layout = layered::layOut(net);
  for (std::size_t i = 0; i < plan.nodes.size(); ++i) plan.nodes[i].cell = layout.cells[i];
  for (std::size_t i = 0; i < plan.clusters.size(); ++i) plan.clusters[i].area = layout.clusters[i];
  for (std::size_t i = 0; i < drawn.size(); ++i) {
    const auto [from, to] = net.links[i];
    if (!drawn[i]) continue;
    // A link from rank 2 to rank 5 is noted with 2 and 4, the last rank before its target.
    plan.links.push_back(
        {drawn[i], layout.routes[i], layout.cells[from].rank, layout.cells[to].rank - 1});
  }
  plan.rankCount = layout.rankCount;
  plan.laneCount = layout.rowCount;
}

// At the top they count from 0, in a cluster from 1 at its first lane.
void placeNodesAtFixedPositions(NetPlan& plan, const NetLayoutSettings& settings) {
  // Sorted by position, as compacting numbers the positions in the order of the map.
  std::map<int, std::map<int, std::vector<NetPlan::Node*>>> byClusterAndPosition;
  for (NetPlan::Node& each : plan.nodes) {
    const int position = fixedPositionOf(*each.node, settings);
    if (position > 0) byClusterAndPosition[each.cluster][position].push_back(&each);
  }
  for (const auto& [cluster, byPosition] : byClusterAndPosition) {
    const bool atTop = cluster == kNoCluster;
    // The area of a cluster comes from findCells, which has to run first.
    const int64_t first = atTop ? 0 : plan.clusters[cluster].area->first.row;
    int taken = 0;
    for (const auto& [position, nodes] : byPosition) {
      // Positions 3, 3 and 7 become the offsets 0, 0 and 1 when compacted. Otherwise they are 3, 3
      // and 7 at the top, and 2, 2 and 6 in a cluster.
      const int offset = settings.compactsFixedPositions ? taken++ : position - (atTop ? 0 : 1);
      // Limited with the 1 added and then taken off again, so that lane + 1 still fits in the next
      // line.
      const int lane = limited(first + offset + 1) - 1;
      plan.laneCount = std::max(plan.laneCount, lane + 1);
      for (NetPlan::Node* const each : nodes) {
        each->cell.row = lane;
        each->isFixed = true;
      }
    }
  }
  // Puts the fixed nodes in front, and both groups keep their order. It must follow the loop,
  // whose pointers lead into this list.
  std::ranges::stable_partition(plan.nodes, &NetPlan::Node::isFixed);
}

}  // namespace

NetPlan planLayout(const NetLayoutTask& task, const NetLayoutSettings& settings) {
  NetPlan plan;
  // Its constructor fills the plan's nodes, clusters and hidden ones, so everything below builds
  // on it.
  const Survey survey(task, plan);
  std::vector<Arc> arcs = arcsOf(task.net.graphIn(&task.chart), survey);
  if (isMatrix(settings.matrixPlace)) formMatrices(plan, arcs, task.chart, settings);
  findCells(plan, arcs, settings);
  // From rank to rank each band gets its nodes in their order.
  std::ranges::stable_sort(plan.nodes, {}, [](const NetPlan::Node& each) {
    return std::pair(each.cell.rank, each.cell.row);
  });
  // Comes after the sort, so that nodes of one rank that share a fixed lane stay in the order of
  // the lanes found for them.
  placeNodesAtFixedPositions(plan, settings);
  return plan;
}

NodeList inFlowOrder(const NodeGraph& graph, std::span<YcProjectNode* const> nodes) {
  std::unordered_map<const YcProjectNode*, int> numberOf;
  for (std::size_t i = 0; i < nodes.size(); ++i) numberOf.emplace(nodes[i], static_cast<int>(i));
  std::vector<layered::Link> links;
  for (const YcProjectNode* const node : nodes) {
    for (const YcProjectNode* const successor : graph.successors(*node)) {
      // Links that lead out of the given nodes have no say in the order.
      if (numberOf.contains(successor)) links.push_back({numberOf[node], numberOf[successor]});
    }
  }
  const std::vector<int> ranks =
      layered::Flow(static_cast<int>(nodes.size()), links).earliestRanks();
  NodeList ordered(nodes.begin(), nodes.end());
  // Nodes of equal rank stay in the order the caller gave.
  std::ranges::stable_sort(ordered, {}, [&](YcProjectNode* node) { return ranks[numberOf[node]]; });
  return ordered;
}

}  // namespace engine
