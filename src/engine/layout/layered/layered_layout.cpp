#include "engine/layout/layered/layered_layout.h"

#include <algorithm>
#include <cstddef>
#include <map>
#include <numeric>
#include <utility>

#include "engine/layout/layered/ranked_graph.h"

namespace engine::layered {
namespace {

// Tells which nodes hang together, also by way of other clusters.
class Connections {
 public:
  explicit Connections(const Net& net) : leader_(net.nodeCount) {
    std::iota(leader_.begin(), leader_.end(), 0);
    for (const Link& link : net.links) leader_[leaderOf(link.to)] = leaderOf(link.from);
  }
  int leaderOf(int node) {
    while (leader_[node] != node) node = leader_[node] = leader_[leader_[node]];
    return node;
  }

 private:
  std::vector<int> leader_;
};

// For each rank the first row below all that is placed in it.
class Skyline {
 public:
  // Takes the first rows that are free in all these ranks, but none above `highest`, and answers
  // the first of them.
  int take(int firstRank, int lastRank, int rowCount, int highest = 0) {
    const auto end = splitAt(lastRank + 1);
    const auto first = splitAt(firstRank);
    int row = highest;
    for (auto run = first; run != end; ++run) row = std::max(row, run->second);
    freeFrom_.erase(std::next(first), end);
    first->second = row + rowCount;
    return row;
  }

 private:
  using Runs = std::map<int, int>;  // an entry holds from its rank up to the next entry

  Runs::iterator splitAt(int rank) {
    return freeFrom_.emplace(rank, std::prev(freeFrom_.upper_bound(rank))->second).first;
  }

  Runs freeFrom_{{0, 0}};
};

// Vertices that hang together in one cluster, by the number of their rank.
using Part = std::map<int, Rank>;

// A cluster, or the whole net. Its rows count from its own top.
struct Region {
  std::vector<Part> parts;
  std::vector<Region*> inner;
  Skyline skyline;
  std::optional<Area> area;
  int top = 0;  // at first in its parent, at last in the net

  void enclose(const Area& more) {
    if (!area) area = more;
    area->first.rank = std::min(area->first.rank, more.first.rank);
    area->last.rank = std::max(area->last.rank, more.last.rank);
    area->first.row = 0;
    area->last.row = std::max(area->last.row, more.last.row);
  }
  int rowCount() const { return area ? area->last.row + 1 : 0; }
};

class Layouter {
 public:
  explicit Layouter(const Net& net)
      : net_(net),
        flow_(net.nodeCount, net.links),
        ranks_(flow_.tightRanks()),
        connections_(net),
        vertices_(net.nodeCount),
        regions_(net.parentOfCluster.size() + 1) {}

  Layout run() {
    for (const Flow::Step& step : flow_.steps()) {
      if (step.kind == Flow::Step::Kind::node) {
        partOf(step.number)[ranks_[step.number]].push_back(step.number);
      } else {
        addLink(flow_.directed(net_.links[step.number]));
      }
    }
    const std::vector<Region*> regions = outermostFirst();
    std::for_each(regions.rbegin(), regions.rend(), [&](Region* region) { arrange(*region); });
    for (const Region* region : regions) {
      for (Region* inner : region->inner) inner->top += region->top;
    }
    return result();
  }

 private:
  int clusterOf(int node) const {
    return net_.clusterOfNode.empty() ? kNoCluster : net_.clusterOfNode[node];
  }
  Region& regionOf(int cluster) { return regions_[cluster - kNoCluster]; }

  Part& partOf(int node) {
    std::vector<Part>& parts = regionOf(clusterOf(node)).parts;
    const auto [entry, isNew] =
        partNumbers_.try_emplace({clusterOf(node), connections_.leaderOf(node)}, parts.size());
    if (isNew) parts.emplace_back();
    return parts[entry->second];
  }

  void join(int from, int to) {
    vertices_[from].successors.push_back(to);
    vertices_[to].predecessors.push_back(from);
  }

  void addLink(Link link) {
    if (clusterOf(link.from) != clusterOf(link.to)) return;
    if (ranks_[link.to] - ranks_[link.from] > kLongestLane) return;
    // A link that is turned round may have become parallel to another.
    const auto [entry, isNew] = placeholderOf_.try_emplace({link.from, link.to});
    if (!isNew) return;
    int last = link.from;
    for (int rank = ranks_[link.from] + 1; rank < ranks_[link.to]; ++rank) {
      const int placeholder = static_cast<int>(vertices_.size());
      vertices_.push_back({.isPlaceholder = true});
      partOf(link.from)[rank].push_back(placeholder);
      join(std::exchange(last, placeholder), placeholder);
      entry->second = placeholder;
    }
    join(last, link.to);
  }

  std::vector<Region*> outermostFirst() {
    for (int cluster = 0; cluster < std::ssize(net_.parentOfCluster); ++cluster) {
      regionOf(net_.parentOfCluster[cluster]).inner.push_back(&regionOf(cluster));
    }
    std::vector<Region*> regions{&regionOf(kNoCluster)};
    for (std::size_t next = 0; next < regions.size(); ++next) {
      regions.insert(regions.end(), regions[next]->inner.begin(), regions[next]->inner.end());
    }
    return regions;
  }

  void arrange(Region& region) {
    for (const Part& part : region.parts) append(part, region);
    for (Region* inner : region.inner) {
      if (!inner->area) continue;
      const auto [first, last] = *inner->area;
      inner->top = region.skyline.take(first.rank, last.rank, inner->rowCount());
      region.enclose({{first.rank, inner->top}, {last.rank, inner->top + last.row}});
    }
  }

  // Below all that the region has.
  void append(const Part& part, Region& region) {
    std::vector<Rank> ranks;
    for (const auto& [number, rank] : part) ranks.push_back(rank);
    reduceCrossings(vertices_, ranks);
    const int top = region.rowCount();
    const int rowCount = assignRows(vertices_, ranks);
    region.enclose({{part.begin()->first, top}, {part.rbegin()->first, top + rowCount - 1}});
    for (const auto& [number, rank] : part) {
      int lowest = 0;
      for (const int vertex : rank) lowest = std::max(lowest, vertices_[vertex].row += top);
      region.skyline.take(number, number, 1, lowest);
    }
  }

  std::optional<int> laneOf(Link link) {
    const auto found = placeholderOf_.find({link.from, link.to});
    if (found == placeholderOf_.end() || !found->second) return {};
    return regionOf(clusterOf(link.from)).top + vertices_[*found->second].row;
  }

  std::optional<Area> areaOf(const Region& region) const {
    if (!region.area) return {};
    const auto [first, last] = *region.area;
    return Area{{first.rank, region.top}, {last.rank, region.top + last.row}};
  }

  Layout result() {
    Layout layout;
    for (int node = 0; node < net_.nodeCount; ++node) {
      layout.cells.push_back({ranks_[node], regionOf(clusterOf(node)).top + vertices_[node].row});
      layout.rankCount = std::max(layout.rankCount, ranks_[node] + 1);
    }
    for (const Link& link : net_.links) layout.lanes.push_back(laneOf(flow_.directed(link)));
    for (int cluster = 0; cluster < std::ssize(net_.parentOfCluster); ++cluster) {
      layout.clusters.push_back(areaOf(regionOf(cluster)));
    }
    layout.rowCount = regionOf(kNoCluster).rowCount();
    return layout;
  }

  const Net& net_;
  const Flow flow_;
  const std::vector<int> ranks_;
  Connections connections_;
  Vertices vertices_;  // the nodes, then the placeholders
  std::vector<Region> regions_;
  std::map<std::pair<int, int>, std::size_t> partNumbers_;  // by cluster and leader
  // Of each link that counts, by its ends.
  std::map<std::pair<int, int>, std::optional<int>> placeholderOf_;
};

}  // namespace

Layout layOut(const Net& net) { return Layouter(net).run(); }

}  // namespace engine::layered
