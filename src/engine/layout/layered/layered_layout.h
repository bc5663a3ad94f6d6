#pragma once

#include <optional>
#include <vector>

#include "engine/layout/layered/channel.h"
#include "engine/layout/layered/ranking.h"

// Lays a net out in whole cells, by the layered method of Sugiyama. It knows no chart: nodes, links
// and clusters are numbers from 0. Here ranks run from left to right, and rows from the top down.
namespace engine::layered {

inline constexpr int kNoCluster = -1;
// A link that leads no further than this many ranks gets a lane in any case. The longer ones get
// one, the shortest first, until they pass that many ranks together: so the work stays linear.
inline constexpr int kShortLink = 8;
inline constexpr int kRanksOfLongLinks = 2'000;
// In the same way, the smallest clusters take part in the search for few crossings, until they have
// so many nodes and ranks together, and so many for each node of the net. The others stand below
// what their parents have in the same ranks, and no link between them and others gets a lane.
inline constexpr int kSizeOfClusters = 2'000;
inline constexpr int kSizeOfClustersPerNode = 4;

// Any net will do: with cycles, loops, parallel links, and parts that do not hang together. Where
// the layout has a choice, the order of the numbers decides.
struct Net {
  int nodeCount = 0;
  std::vector<Link> links = {};
  // The innermost cluster of each node; may be empty when there are no clusters. A collapsed
  // cluster is handed in as one node.
  std::vector<int> clusterOfNode = {};
  // For each cluster the one around it. They must not enclose each other.
  std::vector<int> parentOfCluster = {};
  // All other nodes stand as if the clusters weren't there, for callers that put them elsewhere.
  bool clustersStandApart = false;
};

struct Cell {
  int rank = 0;
  int row = 0;
  friend bool operator==(const Cell&, const Cell&) = default;
};

// A rectangle of cells; both corners belong to it.
struct Area {
  Cell first;
  Cell last;
  friend bool operator==(const Area&, const Area&) = default;
};

// The way of a link: along its first node's row, on a track to its lane, and on another one to the
// row of its last node. A track counts in the channel that it lies in, from 1; it is 0 if the link
// goes straight on there, or has to find its own.
struct Route {
  std::optional<Lane> lane = {};
  int exitTrack = 0;   // in the channel behind its first node
  int entryTrack = 0;  // in the channel before its last node
};

struct Layout {
  std::vector<Cell> cells;  // of each node; no two are the same
  // Of each link. The lane is kept free for it in the ranks that it passes, and lies in no cluster
  // but those around both of its ends; parallel links share it. None has a link that finds no room
  // as a long one.
  std::vector<Route> routes;
  // For each cluster the cells around its nodes, lanes and inner clusters, in which nothing else
  // lies. None for a cluster without nodes.
  std::vector<std::optional<Area>> clusters;
  int rankCount = 0;
  int rowCount = 0;
};

// Links lead to higher ranks, except those that close a cycle. Chains come out straight, a tree has
// no crossing, and parts that do not hang together stand one below the other. O(n log n) in nodes
// and links.
Layout layOut(const Net& net);

}  // namespace engine::layered
