/*
 * Works out which ranks and how many nodes each cluster of a net holds, and which clusters become
 * regions of their own. The constructor sorts inner clusters before outer ones, and both later
 * steps rely on that order: extents add up from the inside, then regions are chosen by size.
 */
#include "engine/layout/layered/clusters.h"

#include <cstddef>
#include <numeric>
#include <ranges>

namespace engine::layered {
namespace {

// Breadth-first from the clusters without a parent, in slot 0, then reversed: parents {none, 0, 0}
// give 0, 1, 2 and so 2, 1, 0.
std::vector<int> sortInnermostFirst(const std::vector<int>& parents) {
  std::vector<std::vector<int>> inner(parents.size() + 1);
  for (std::size_t i = 0; i < parents.size(); ++i) {
    inner[parents[i] - kNoCluster].push_back(static_cast<int>(i));
  }
  std::vector<int> clusters = inner.front();
  for (std::size_t next = 0; next < clusters.size(); ++next) {
    const std::vector<int>& more = inner[clusters[next] - kNoCluster];
    clusters.insert(clusters.end(), more.begin(), more.end());
  }
  std::ranges::reverse(clusters);
  return clusters;
}

}  // namespace

Clusters::Clusters(const Net& net, const std::vector<int>& ranks)
    : net_(net), extents_(net.parentOfCluster.size()), regions_(net.parentOfCluster.size()) {
  const std::vector<int> innermostFirst = sortInnermostFirst(net.parentOfCluster);
  findExtents(ranks, innermostFirst);
  chooseRegions(innermostFirst);
}

void Clusters::findExtents(const std::vector<int>& ranks, const std::vector<int>& innermostFirst) {
  const auto include = [&](int cluster, const Extent& more) {
    if (cluster == kNoCluster) return;
    Extent& extent = extents_[cluster];
    extent = {std::min(extent.firstRank, more.firstRank), std::max(extent.lastRank, more.lastRank),
              extent.nodeCount + more.nodeCount};
  };
  for (int node = 0; node < net_.nodeCount; ++node) {
    include(ofNode(node), {ranks[node], ranks[node], 1});
  }
  // A cluster has taken in its inner ones by its turn, so it passes on a complete extent.
  for (const int cluster : innermostFirst) include(parentOf(cluster), extents_[cluster]);
}

// The smallest ones get borders, so an inner one before those around it.
void Clusters::chooseRegions(const std::vector<int>& innermostFirst) {
  // Ranks 2 to 4 with 5 nodes make 3 + 5 = 8.
  const auto sizeOf = [&](int cluster) {
    const auto [firstRank, lastRank, nodeCount] = extents_[cluster];
    return nodeCount == 0 ? 0 : lastRank - firstRank + 1 + nodeCount;
  };
  std::vector<int> smallestFirst = innermostFirst;
  std::ranges::stable_sort(smallestFirst, {}, sizeOf);

  std::iota(regions_.begin(), regions_.end(), 0);
  if (net_.clustersStandApart) return;
  int64_t room = kSizeOfClusters + int64_t{kSizeOfClustersPerNode} * net_.nodeCount;
  for (const int cluster : smallestFirst) {
    if (extents_[cluster].isEmpty()) continue;
    // Later ones are no smaller, so they wouldn't fit either.
    if ((room -= sizeOf(cluster)) < 0) break;
    // Only a mark that it isn't its own region; the loop below sets the final one.
    regions_[cluster] = parentOf(cluster);
  }
  // Outermost first, as each takes over the finished region of its parent.
  for (const int cluster : innermostFirst | std::views::reverse) {
    if (regions_[cluster] != cluster) regions_[cluster] = regionOf(parentOf(cluster));
  }
}

// Climbs from b to the first cluster that a's parents also reach. The climb from a ends at one
// that stands apart, so b must lie in that one.
int Clusters::around(int a, int b) const {
  const auto isAroundFirst = [&](int cluster) {
    int around = a;
    while (around != cluster && !standsApart(around)) around = parentOf(around);
    return around == cluster;
  };
  while (!isAroundFirst(b)) b = parentOf(b);
  return b;
}

}  // namespace engine::layered
