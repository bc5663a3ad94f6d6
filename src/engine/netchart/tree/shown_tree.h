#pragma once

#include <vector>

#include "engine/layout/trees/tree_layout.h"

namespace engine {

class YcChart;
class YcProjectLink;
class YcWBSNode;

// What a chart shows of its project's tree. A node whose parent has no node in the chart is the top
// of a tree of its own, and so is one that lies in the chart though it has no parent at all.
struct ShownTree {
  explicit ShownTree(const YcChart& chart);

  // These three go together, tree after tree, each in the order of the project's.
  std::vector<YcWBSNode*> nodes;
  std::vector<YcProjectLink*> links;  // from their parents; null for a top
  std::vector<TreeItem> items;

  // Those that still lie in the chart, though they are below a collapsed node or in a pile.
  std::vector<YcWBSNode*> leaving;
};

}  // namespace engine
