#pragma once

#include <unordered_map>
#include <vector>

#include "engine/core/structure/node_graph.h"

namespace engine {

// The nodes of a net level by level: start nodes have level 1, any other node lies one below the
// lowest of its predecessors. A link that closes a cycle does not count; which one that is, a
// search from the start nodes decides, in the order of the structure. O(nodes + links).
class NodeLevels {
 public:
  // `backwards` counts from the end nodes, against the links.
  explicit NodeLevels(const NodeGraph& graph, bool backwards = false);

  int of(const YcProjectNode* node) const;  // 0 for one that is not in the net
  // The first level first; each in the order of the structure.
  const std::vector<NodeList>& all() const { return levels_; }
  // Without all such links the net has no cycle.
  bool leadsBack(const YcProjectLink& link) const;

 private:
  std::unordered_map<const YcProjectNode*, int> levelOf_;
  std::vector<NodeList> levels_;
};

// The links that say nothing new: another way leads down the levels from their predecessor to their
// successor, or they run beside a link that comes first or has a higher `level` of its own.
// Searches once for each node with a link that skips a level, and so may take O(nodes × links).
LinkList redundantLinksOf(const NodeGraph& graph, const NodeLevels& levels);

}  // namespace engine
