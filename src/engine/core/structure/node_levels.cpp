/*
 * Puts the nodes of a graph on levels by their earliest ranks, and uses the levels to tell which
 * links close cycles and which are redundant. The constructor does all the ranking, so later
 * questions are mere lookups. The search for redundant links follows only links that go down the
 * levels, and so it ends even in a net with cycles.
 */
#include "engine/core/structure/node_levels.h"

#include <algorithm>
#include <unordered_set>

#include "engine/core/project/project_link.h"
#include "engine/layout/layered/ranking.h"

namespace engine {
namespace {

// The successors to which a longer way leads as well, and maybe other nodes.
std::unordered_set<const YcProjectNode*> reachedByDetours(const NodeGraph& graph,
                                                          const NodeLevels& levels,
                                                          const YcProjectNode& start) {
  NodeList open = graph.successors(start);
  std::erase_if(open, [&](auto* node) { return levels.of(node) <= levels.of(&start); });
  int lowest = 0;
  for (const YcProjectNode* successor : open) lowest = std::max(lowest, levels.of(successor));

  std::unordered_set<const YcProjectNode*> reached;
  while (!open.empty()) {
    const YcProjectNode* const node = open.back();
    open.pop_back();
    // Each step goes down at least one level, so a node as deep as the deepest successor cannot
    // lead to any of them. With A on level 1, B on 2, C on 3 and links A-B, A-C and B-C, only B is
    // expanded, and it reaches C.
    if (levels.of(node) >= lowest) continue;
    for (YcProjectNode* next : graph.successors(*node)) {
      if (levels.of(next) > levels.of(node) && reached.insert(next).second) open.push_back(next);
    }
  }
  return reached;
}

}  // namespace

NodeLevels::NodeLevels(const NodeGraph& graph, bool backwards) {
  const NodeList nodes = graph.nodes();
  const int count = static_cast<int>(nodes.size());
  std::unordered_map<const YcProjectNode*, int> numberOf;
  for (int number = 0; number < count; ++number) numberOf[nodes[number]] = number;
  std::vector<layered::Link> links;
  for (int number = 0; number < count; ++number) {
    const YcProjectNode& node = *nodes[number];
    for (const auto* follower : backwards ? graph.predecessors(node) : graph.successors(node)) {
      links.push_back({number, numberOf.at(follower)});
    }
  }

  const std::vector<int> ranks = layered::Flow(count, links).earliestRanks();
  for (int number = 0; number < count; ++number) {
    // Ranks count from 0 and levels from 1, which leaves 0 free as the answer for unknown nodes.
    const int level = levelOf_[nodes[number]] = ranks[number] + 1;
    if (level > std::ssize(levels_)) levels_.resize(level);
    levels_[level - 1].push_back(nodes[number]);
  }
}

int NodeLevels::of(const YcProjectNode* node) const {
  const auto found = levelOf_.find(node);
  return found == levelOf_.end() ? 0 : found->second;
}

bool NodeLevels::leadsBack(const YcProjectLink& link) const {
  // Needs levels counted forwards, as backwards ones would make ordinary links qualify. A link
  // from a node to itself qualifies, since both levels are equal.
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
      // Without a detour one of the parallel links has to stay: the first with the greatest level,
      // so of 2, 5 and 5 the middle one. The list must not be empty here, as erasing its end is
      // undefined.
      if (!parallel.empty() && !bypassed.contains(successor)) {
        parallel.erase(std::ranges::max_element(parallel, {}, &YcProjectLink::level));
      }
      redundant.insert(redundant.end(), parallel.begin(), parallel.end());
    }
  }
  return redundant;
}

}  // namespace engine
