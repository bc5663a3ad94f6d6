#pragma once

#include <algorithm>
#include <climits>
#include <cstdint>
#include <vector>

#include "engine/layout/layered/layered_layout.h"

namespace engine::layered {

// The clusters of a net whose nodes have their ranks. Most are bordered: in each of their ranks
// they have two borders among the other vertices, so that these go around them. Those for which
// that would take too much stand apart, with all that encloses them. kNoCluster is the whole net.
class Clusters {
 public:
  // With inner clusters.
  struct Extent {
    int firstRank = INT_MAX;
    int lastRank = -1;
    int nodeCount = 0;

    bool isEmpty() const { return nodeCount == 0; }
  };

  Clusters(const Net& net, const std::vector<int>& ranks);

  int count() const { return static_cast<int>(extents_.size()); }
  int ofNode(int node) const {
    return net_.clusterOfNode.empty() ? kNoCluster : net_.clusterOfNode[node];
  }
  int parentOf(int cluster) const { return net_.parentOfCluster[cluster]; }
  const Extent& extentOf(int cluster) const { return extents_[cluster]; }

  // The innermost cluster around it that stands apart, which can be itself.
  int regionOf(int cluster) const { return cluster == kNoCluster ? kNoCluster : regions_[cluster]; }
  bool standsApart(int cluster) const { return regionOf(cluster) == cluster; }
  // The innermost one around two that lie in the same region.
  int around(int a, int b) const;

 private:
  void findExtents(const std::vector<int>& ranks, const std::vector<int>& innermostFirst);
  void chooseRegions(const std::vector<int>& innermostFirst);

  const Net& net_;
  std::vector<Extent> extents_;
  std::vector<int> regions_;
};

}  // namespace engine::layered
