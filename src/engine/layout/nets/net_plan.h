#pragma once

#include <optional>
#include <span>
#include <vector>

#include "engine/core/structure/node_graph.h"
#include "engine/layout/layered/layered_layout.h"
#include "engine/layout/nets/net_node_layouter.h"

// What a layout of a whole net is going to do, worked out without touching the chart. Ranks and
// lanes count from 0.
namespace engine {

class YcClusterNode;

struct NetPlan {
  struct Node {
    YcProjectNode* node;
    layered::Cell cell = {};
    int cluster = layered::kNoCluster;
    bool isFixed = false;  // the caller has chosen its lane
  };
  struct Link {
    YcProjectLink* link;
    layered::Route route;
    int firstRank;  // before the channel of its exit track
    int lastRank;   // before that of its entry track
  };
  struct Cluster {
    YcClusterNode* node;
    int parent = layered::kNoCluster;
    std::optional<layered::Area> area = {};
  };

  std::vector<Node> nodes;        // those with fixed positions first
  NodeList matrix;                // outside of all clusters, and without links
  NodeList hidden;                // in a collapsed cluster, or an expanded one that needs no cell
  std::vector<Link> links;        // whose ends are both shown
  std::vector<Cluster> clusters;  // the expanded ones; outer ones first
  int rankCount = 0;
  int laneCount = 0;

  bool hasFixedNodes() const { return !nodes.empty() && nodes.front().isFixed; }
};

NetPlan planLayout(const NetLayoutTask& task, const NetLayoutSettings& settings);

// Each node stands behind those of its predecessors that are among them, as far as cycles allow.
NodeList inFlowOrder(const NodeGraph& graph, std::span<YcProjectNode* const> nodes);

}  // namespace engine
