/*
 * Orders the nodes of a net and ranks them, on the basis of one depth-first search. Building a
 * Flow runs the search, which leaves the order and the steps; from these come the places and the
 * lists of followers, with links that close a cycle already turned round. The rank methods only
 * read this, and both rely on followers standing later in the order.
 */
#include "engine/layout/layered/ranking.h"

#include <algorithm>
#include <cstddef>
#include <numeric>
#include <ranges>

namespace engine::layered {
namespace {

// For each node the links that leave it and count.
std::vector<std::vector<int>> outgoingLinks(int nodeCount, const std::vector<Link>& links) {
  std::vector<std::vector<int>> outgoing(nodeCount);
  for (int link = 0; link < std::ssize(links); ++link) outgoing[links[link].from].push_back(link);

  // Holds the node whose links last reached this one, so it needs no reset between nodes. A node
  // marks itself first, which drops its loops: of 0-0, 0-1, 0-1 only the first 0-1 stays.
  std::vector<int> lastReachedFrom(nodeCount, -1);
  for (int node = 0; node < nodeCount; ++node) {
    std::vector<int> distinct;
    lastReachedFrom[node] = node;
    for (const int link : outgoing[node]) {
      if (lastReachedFrom[links[link].to] != node) distinct.push_back(link);
      lastReachedFrom[links[link].to] = node;
    }
    outgoing[node] = std::move(distinct);
  }
  return outgoing;
}

// The others come too, for cycles that nothing leads into.
std::vector<int> startNodesFirst(int nodeCount, const std::vector<Link>& links) {
  std::vector<bool> isStart(nodeCount, true);
  for (const Link& link : links) {
    if (link.from != link.to) isStart[link.to] = false;
  }
  std::vector<int> nodes(nodeCount);
  std::iota(nodes.begin(), nodes.end(), 0);
  std::ranges::stable_partition(nodes, [&](int node) -> bool { return isStart[node]; });
  return nodes;
}

}  // namespace

Flow::Flow(int nodeCount, const std::vector<Link>& links)
    : placeInOrder_(nodeCount), followers_(nodeCount) {
  search(links);
  for (int place = 0; place < nodeCount; ++place) placeInOrder_[order_[place]] = place;
  for (const Step& step : steps_) {
    if (step.kind != Step::Kind::link) continue;
    const Link link = directed(links[step.number]);
    followers_[link.from].push_back(link.to);
  }
}

void Flow::search(const std::vector<Link>& links) {
  struct Visit {
    int node;
    std::size_t linksFollowed = 0;
  };
  const int nodeCount = static_cast<int>(followers_.size());
  const auto outgoing = outgoingLinks(nodeCount, links);
  std::vector<bool> entered(nodeCount);
  std::vector<Visit> way;
  const auto enter = [&](int node) {
    if (entered[node]) return;
    entered[node] = true;
    steps_.push_back({Step::Kind::node, node});
    way.push_back({node});
  };
  for (const int root : startNodesFirst(nodeCount, links)) {
    for (enter(root); !way.empty();) {
      if (Visit& last = way.back(); last.linksFollowed < outgoing[last.node].size()) {
        // The count goes up before enter is called, which may grow the way and leave `last`
        // dangling.
        const int link = outgoing[last.node][last.linksFollowed++];
        steps_.push_back({Step::Kind::link, link});
        enter(links[link].to);
      } else {
        // A node is listed once all its links are followed. With 0-1, 1-2, 2-0 that gives 2, 1, 0;
        // reversed, 0 comes first, so 2-0 counts as 0-2.
        order_.push_back(last.node);
        way.pop_back();
      }
    }
  }
  std::ranges::reverse(order_);
}

Link Flow::directed(Link link) const {
  return placeInOrder_[link.from] <= placeInOrder_[link.to] ? link : Link{link.to, link.from};
}

std::vector<int> Flow::earliestRanks() const {
  std::vector<int> ranks(order_.size());
  for (const int node : order_) {
    for (const int follower : followers_[node]) {
      ranks[follower] = std::max(ranks[follower], ranks[node] + 1);
    }
  }
  return ranks;
}

std::vector<int> Flow::tightRanks() const {
  std::vector<std::size_t> predecessorCount(order_.size());
  for (const std::vector<int>& followers : followers_) {
    for (const int follower : followers) ++predecessorCount[follower];
  }
  std::vector<int> ranks = earliestRanks();
  const auto rankOf = [&](int node) { return ranks[node]; };
  // Backwards, so that followers have their final ranks. A node can only move right: with 0-1,
  // 1-2, 3-2, node 3 goes from rank 0 to 1.
  for (const int node : order_ | std::views::reverse) {
    // Also stops nodes without followers, as the minimum of an empty list is undefined.
    if (followers_[node].size() <= predecessorCount[node]) continue;
    ranks[node] = rankOf(std::ranges::min(followers_[node], {}, rankOf)) - 1;
  }
  return ranks;
}

}  // namespace engine::layered
