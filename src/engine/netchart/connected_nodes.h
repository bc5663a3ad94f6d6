#pragma once

#include <functional>
#include <unordered_set>

#include "engine/core/structure/node_graph.h"

namespace engine {

class YcStructure;

// Which nodes belong to a layout: those of its scope, and those that lie in its chart.
struct ConnectedSearch {
  const YcChart* chart = nullptr;
  std::unordered_set<const YcProjectNode*> scope = {};
  LinkDirection direction = LinkDirection::both;
  // Joins clusters to their members. Clusters outside of the scope are only passed through.
  const YcStructure* clusters = nullptr;
  // Nodes that the layout has dealt with already.
  std::function<bool(const YcProjectNode&)> skips = {};
  // With ranks, links are followed only where they lead from a lower to a higher one; 0 is none.
  std::function<int(const YcProjectNode&)> rankOf = {};
};

// The nodes that hang together with one, breadth first, and that one before them. None when it does
// not belong to the layout itself.
NodeList collectConnectedNodes(const YcStructure& structure, YcProjectNode& start,
                               const ConnectedSearch& search);

}  // namespace engine
