/*
 * Gives each node of a graph a level, one more than the highest among the nodes that lead to it,
 * and finds links that a longer way makes superfluous. The constructor sorts the nodes along the
 * flow and then sets all levels in one pass. Levels start at 1, and 0 means that the node is
 * unknown. `redundantLinksOf` needs levels that were counted forwards, since it passes over links
 * that do not lead to a higher one.
 */
#include "engine/netchart/node_levels.h"

#include <algorithm>
#include <unordered_set>

#include "engine/core/project/project_link.h"

namespace engine {
namespace {

// Each node stands before all that follow it, but for the links that close cycles.
template <class Followers>
NodeList inFlowOrder(const NodeList& roots, Followers followersOf) {
  // A step of the depth-first search, kept on a stack of its own so that long chains do not use up
  // the call stack.
  struct Visit {
    YcProjectNode* node;
    NodeList followers;
    std::size_t next = 0;
  };
  NodeList finished;
  std::unordered_set<const YcProjectNode*> entered;
  std::vector<Visit> way;
  const auto enter = [&](YcProjectNode* node) {
    if (entered.insert(node).second) way.push_back({node, followersOf(*node)});
  };
  for (YcProjectNode* root : roots) {
    for (enter(root); !way.empty();) {
      // `enter` may enlarge `way` and so invalidate `last`; `next` is therefore advanced before
      // the call, and `last` is not used after it.
      if (Visit& last = way.back(); last.next < last.followers.size()) {
        enter(last.followers[last.next++]);
      } else {
        finished.push_back(last.node);
        way.pop_back();
      }
    }
  }
  // A node is finished after its followers: A to B to C ends as C, B, A, and reversing that gives
  // the flow.
  std::ranges::reverse(finished);
  return finished;
}

// The successors to which a longer way leads as well, and maybe other nodes.
std::unordered_set<const YcProjectNode*> reachedByDetours(const NodeGraph& graph,
                                                          const NodeLevels& levels,
                                                          const YcProjectNode& start) {
  NodeList open = graph.successors(start);
  std::erase_if(open, [&](auto* node) { return levels.of(node) <= levels.of(&start); });
  // Despite its name, the highest level among the successors. Ways only climb, so none that has
  // come this far can still lead to a successor.
  int lowest = 0;
  for (const YcProjectNode* successor : open) lowest = std::max(lowest, levels.of(successor));

  std::unordered_set<const YcProjectNode*> reached;
  while (!open.empty()) {
    const YcProjectNode* const node = open.back();
    open.pop_back();
    if (levels.of(node) >= lowest) continue;
    for (YcProjectNode* next : graph.successors(*node)) {
      if (levels.of(next) > levels.of(node) && reached.insert(next).second) open.push_back(next);
    }
  }
  return reached;
}

}  // namespace

NodeLevels::NodeLevels(const NodeGraph& graph, bool backwards) {
  const auto followersOf = [&](const YcProjectNode& node) {
    return backwards ? graph.predecessors(node) : graph.successors(node);
  };
  const NodeList nodes = graph.nodes();
  NodeList roots = nodes;  // the others too, for cycles that nothing leads into
  // Nodes without leaders come first, including those linked only to themselves. Otherwise a
  // search could start in the middle of a chain.
  std::ranges::stable_partition(roots, [&](YcProjectNode* node) {
    const NodeList leaders = backwards ? graph.successors(*node) : graph.predecessors(*node);
    return leaders.empty() || leaders == NodeList{node};
  });

  std::unordered_map<const YcProjectNode*, int> levelAbove;
  for (const YcProjectNode* node : inFlowOrder(roots, followersOf)) {
    // A level is final once it is set. With A to B to C and back to A, the levels are 1, 2 and 3;
    // the last link raises only `levelAbove` of A, which is not read again.
    const int level = levelOf_[node] = levelAbove[node] + 1;
    for (const YcProjectNode* follower : followersOf(*node)) {
      levelAbove[follower] = std::max(levelAbove[follower], level);
    }
    // One new list is enough, as a node of level n follows one of level n - 1 that was handled
    // before.
    if (level > std::ssize(levels_)) levels_.emplace_back();
  }
  for (YcProjectNode* node : nodes) levels_[of(node) - 1].push_back(node);
}

int NodeLevels::of(const YcProjectNode* node) const {
  const auto found = levelOf_.find(node);
  return found == levelOf_.end() ? 0 : found->second;
}

bool NodeLevels::leadsBack(const YcProjectLink& link) const {
  const int level = of(link.getSuccessor());
  return level > 0 && level <= of(link.getPredecessor());
}

LinkList redundantLinksOf(const NodeGraph& graph, const NodeLevels& levels) {
  LinkList redundant;
  for (const YcProjectNode* node : graph.nodes()) {
    const auto bypassed = reachedByDetours(graph, levels, *node);
    for (const YcProjectNode* successor : graph.successors(*node)) {
      if (levels.of(successor) <= levels.of(node)) continue;
      LinkList parallel = graph.linksBetween(*node, *successor);
      // Without a detour, one of the parallel links has to stay, the one with the highest `level`.
      // With A to B, B to C and A to C, C is bypassed, and all links from A to C are redundant.
      if (!parallel.empty() && !bypassed.contains(successor)) {
        parallel.erase(std::ranges::max_element(parallel, {}, &YcProjectLink::level));
      }
      redundant.insert(redundant.end(), parallel.begin(), parallel.end());
    }
  }
  return redundant;
}

}  // namespace engine
