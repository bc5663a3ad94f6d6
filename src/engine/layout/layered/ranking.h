#pragma once

#include <vector>

// The first steps of the layered layout, which are of use alone: in which order the nodes of a net
// follow each other, and which rank each gets. Nodes and links are numbers from 0.
namespace engine::layered {

struct Link {
  int from;
  int to;
};

// A depth-first search through a net, from the nodes without predecessors first, and else in the
// order of the numbers. Links of a node to itself are left out, and of parallel links all but the
// first. A link that closes a cycle counts as turned round. O(nodes + links), without recursion.
class Flow {
 public:
  // What the search has met.
  struct Step {
    enum class Kind { node, link } kind;
    int number;
  };

  Flow(int nodeCount, const std::vector<Link>& links);

  // Each node stands before all that follow it.
  const std::vector<int>& order() const { return order_; }
  // Every node once, and every link that counts.
  const std::vector<Step>& steps() const { return steps_; }
  // The link as it counts.
  Link directed(Link link) const;

  // From 0: each node lies one behind the last of its predecessors.
  std::vector<int> earliestRanks() const;
  // The same, but a node with more successors than predecessors lies just before the nearest of
  // them, so that links are short.
  std::vector<int> tightRanks() const;

 private:
  void search(const std::vector<Link>& links);

  std::vector<int> order_;
  std::vector<int> placeInOrder_;
  std::vector<Step> steps_;
  std::vector<std::vector<int>> followers_;
};

}  // namespace engine::layered
