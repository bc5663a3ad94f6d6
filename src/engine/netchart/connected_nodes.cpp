/*
 * Collects the nodes that hang together with a start node, by a breadth-first walk over links and,
 * on request, over cluster memberships. Each node taken from the queue offers its neighbours to
 * reach, which lets a node in once. The queue drives the walk, while found_ holds the answer and
 * may lack clusters that were only passed through. A ConnectedWalk does not reset its state, so it
 * serves for one walk.
 */
#include "engine/netchart/connected_nodes.h"

#include "engine/core/project/project_node.h"
#include "engine/core/structure/structure.h"
#include "engine/graph/chart_node.h"

namespace engine {
namespace {

class ConnectedWalk {
 public:
  ConnectedWalk(const YcStructure& structure, const ConnectedSearch& search)
      : search_(search), graph_(structure.graphIn(search.chart)) {}

  NodeList from(YcProjectNode& start) {
    // Unlike nodes met later, a start outside of the scope needs only a chart node, not a placed
    // one, and the start is not put to `skips`.
    if (!(inScope(start) || chartNodeOf(start)) || !graph_.contains(start)) return {};
    reached_.insert(&start);
    queue_ = found_ = {&start};
    // Runs by index because reach appends to the queue meanwhile.
    for (size_t next = 0; next < queue_.size(); ++next) {
      followLinks(*queue_[next]);
      if (search_.clusters) followMemberships(*queue_[next]);
    }
    return found_;
  }

 private:
  bool inScope(const YcProjectNode& node) const { return search_.scope.contains(&node); }
  const YcStructNode* chartNodeOf(const YcProjectNode& node) const {
    return search_.chart ? node.findChartNode(*search_.chart) : nullptr;
  }
  bool belongs(const YcProjectNode& node) const {
    return inScope(node) || (chartNodeOf(node) && chartNodeOf(node)->isPlaced());
  }

  bool ascends(const YcProjectNode& predecessor, const YcProjectNode& successor) const {
    constexpr uint8_t mayShareRank = 2;  // with its predecessors
    if (!search_.rankOf) return true;
    const int step = search_.rankOf(successor) - search_.rankOf(predecessor);
    // Rank 1 to 3 ascends and 3 to 1 does not; 2 to 2 does so only when the successor's
    // callerState is 2.
    return step > 0 || (step == 0 && successor.callerState == mayShareRank);
  }

  void reach(YcProjectNode& node, bool reported = true) {
    if ((search_.skips && search_.skips(node)) || !reached_.insert(&node).second) return;
    queue_.push_back(&node);
    if (reported) found_.push_back(&node);
  }

  void followLinks(const YcProjectNode& node) {
    if (search_.direction != LinkDirection::incoming) {
      for (YcProjectNode* next : graph_.successors(node)) {
        if (ascends(node, *next) && belongs(*next)) reach(*next);
      }
    }
    if (search_.direction != LinkDirection::outgoing) {
      for (YcProjectNode* previous : graph_.predecessors(node)) {
        // Rank 0 would otherwise pass for a lower rank: 0 to 3 looks like a step of 3.
        const bool unranked = search_.rankOf && search_.rankOf(*previous) == 0;
        if (!unranked && ascends(*previous, node) && belongs(*previous)) reach(*previous);
      }
    }
  }

  void followMemberships(const YcProjectNode& node) {
    const NodeGraph clusters = search_.clusters->graph();
    const auto join = [&](YcProjectNode& other) {
      reach(other, !other.isCluster() || inScope(other));
    };
    for (YcProjectNode* cluster : clusters.predecessors(node)) {
      const YcStructNode* const shown = chartNodeOf(*cluster);
      // A cluster frame in the chart is enough to let a cluster in, even when it is neither in
      // scope nor placed.
      if (belongs(*cluster) || (shown && shown->getClusterFrame())) join(*cluster);
    }
    if (!node.isCluster()) return;
    for (YcProjectNode* member : clusters.successors(node)) {
      if (member->isCluster() || belongs(*member)) join(*member);
    }
  }

  const ConnectedSearch& search_;
  const NodeGraph graph_;
  std::unordered_set<const YcProjectNode*> reached_;
  NodeList queue_;
  NodeList found_;
};

}  // namespace

NodeList collectConnectedNodes(const YcStructure& structure, YcProjectNode& start,
                               const ConnectedSearch& search) {
  return ConnectedWalk(structure, search).from(start);
}

}  // namespace engine
