/*
 * Turns a net into cells of rank and row for its nodes, areas for its clusters, and lanes and
 * tracks for its links. The ranks come first; they decide which clusters stand apart as regions of
 * their own. Nodes, the way stations of longer links and the cluster borders then become vertices
 * of one graph, split into parts that hang together. Each part gets its order and its rows by
 * itself, and regions are put together from the innermost out. Until their tops are summed up from
 * the outside in, rows count from the top of a region.
 */
#include "engine/layout/layered/layered_layout.h"

#include <algorithm>
#include <cstddef>
#include <cstdlib>
#include <map>
#include <numeric>
#include <unordered_map>
#include <utility>

#include "engine/layout/layered/clusters.h"
#include "engine/layout/layered/ranked_graph.h"
#include "engine/layout/layered/skyline.h"

namespace engine::layered {
namespace {

// Tells which nodes hang together, also by way of other clusters. What shares a bordered one does.
class Connections {
 public:
  // All connecting is done in the constructor, so that a leader no longer changes and can serve as
  // a key for the parts.
  Connections(const Net& net, const Clusters& clusters) : leader_(net.nodeCount) {
    std::iota(leader_.begin(), leader_.end(), 0);
    for (const Link& link : net.links) connect(link.from, link.to);

    std::vector<std::optional<int>> member(clusters.count());
    for (int node = 0; node < net.nodeCount; ++node) {
      // Only bordered clusters are passed on the way out. The walk ends at kNoCluster at the
      // latest, since that counts as standing apart.
      for (int cluster = clusters.ofNode(node); !clusters.standsApart(cluster);
           cluster = clusters.parentOf(cluster)) {
        // A cluster remembers the last node met in it, so that one connection for each newcomer is
        // enough: nodes 2, 5 and 7 are joined as 2 with 5, and 5 with 7.
        const std::optional<int> other = std::exchange(member[cluster], node);
        if (!other) continue;
        connect(*other, node);
        break;  // those around it have met the other one
      }
    }
  }
  // Each step also hangs the node on the leader of its leader, which shortens the path for later
  // calls; hence a lookup writes too.
  int leaderOf(int node) {
    while (leader_[node] != node) node = leader_[node] = leader_[leader_[node]];
    return node;
  }

 private:
  // If both have the same leader already, it is set to itself and nothing changes.
  void connect(int a, int b) { leader_[leaderOf(b)] = leaderOf(a); }

  std::vector<int> leader_;
};

// Vertices that hang together in one cluster, by the number of their rank.
using Part = std::map<int, Rank>;

// The whole net, or a cluster that stands apart. Its rows count from its own top.
struct Region {
  std::vector<Part> parts;
  std::vector<Region*> inner;
  Skyline skyline;  // for each rank the first row below all that is placed in it
  std::optional<Area> area;
  int top = 0;  // at first in its parent, at last in the net

  // The first area is taken over as it is. Its first row becomes 0 all the same, because a region
  // counts from its own top even if what it encloses begins further down.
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
        clusters_(net, ranks_),
        connections_(net, clusters_),
        vertices_(net.nodeCount),
        regions_(clusters_.count() + 1),
        firstBorders_(clusters_.count()),
        getsLane_(chooseLanes()) {}

  // To be called once: it adds to the vertices, parts and tops that are there, so a second run
  // would enter everything again.
  Layout run() {
    for (const Flow::Step& step : flow_.steps()) {
      if (step.kind == Flow::Step::Kind::node) {
        rankIn(clusters_.ofNode(step.number), ranks_[step.number], step.number)
            .push_back(step.number);
      } else if (getsLane_[step.number]) {
        addLink(flow_.directed(net_.links[step.number]));
      }
    }
    const std::vector<Region*> regions = outermostFirst();
    // Innermost first, because a region can find room for an inner one only when that one knows
    // its ranks and its number of rows.
    std::for_each(regions.rbegin(), regions.rend(), [&](Region* region) { arrange(*region); });
    // Outermost first, because the top of the outer region must already count in the net: with 5
    // there and 3 within it, the inner top becomes 8.
    for (const Region* region : regions) {
      for (Region* inner : region->inner) inner->top += region->top;
    }
    return result();
  }

 private:
  int regionOfNode(int node) const { return clusters_.regionOf(clusters_.ofNode(node)); }
  // The whole net has the first place, and each cluster the one after its number.
  Region& regionOf(int cluster) { return regions_[clusters_.regionOf(cluster) - kNoCluster]; }

  // ---- The vertices

  // The vertices of a cluster in one rank. They stand next to those that hang together with the
  // node.
  Rank& rankIn(int cluster, int rank, int node) {
    if (clusters_.standsApart(cluster)) return partOf(cluster, node)[rank];
    // Zero means that there are no borders yet. It can't be the number of one, as the nodes come
    // first among the vertices and a cluster gets borders only for a node in it. Which node that
    // is makes no difference, since all in a bordered cluster hang together.
    if (firstBorders_[cluster] == 0) makeBorders(cluster, node);
    return insides_[upperBorderOf(cluster, rank)];
  }

  // Borders lie in pairs, rank by rank. If the first is 10 in rank 2, the upper one in rank 4 is
  // 14 and its lower one 15.
  int upperBorderOf(int cluster, int rank) const {
    return firstBorders_[cluster] + 2 * (rank - clusters_.extentOf(cluster).firstRank);
  }

  void makeBorders(int cluster, int node) {
    const auto [firstRank, lastRank, _] = clusters_.extentOf(cluster);
    const int first = firstBorders_[cluster] = static_cast<int>(vertices_.size());
    for (int rank = firstRank; rank <= lastRank; ++rank) {
      const int upper = upperBorderOf(cluster, rank);
      vertices_.push_back({.kind = Vertex::Kind::upperBorder, .otherBorder = upper + 1});
      vertices_.push_back({.kind = Vertex::Kind::lowerBorder, .otherBorder = upper});
      // Each border is linked to the same one in the rank before, two numbers back, so that it
      // forms a chain through all ranks of the cluster.
      for (const int border : {upper, upper + 1}) {
        if (upper > first) join(border - 2, border);
      }
    }
    // Not in the loop above: the parent may make its own borders here, which would break into the
    // unbroken numbering of these. Only the upper border is entered; the lower one follows in
    // appendWhole.
    for (int rank = firstRank; rank <= lastRank; ++rank) {
      rankIn(clusters_.parentOf(cluster), rank, node).push_back(upperBorderOf(cluster, rank));
    }
  }

  // With all that lies between borders.
  void appendWhole(const Rank& part, Rank& rank) const {
    for (const int vertex : part) {
      rank.push_back(vertex);
      if (!vertices_[vertex].isBorder()) continue;
      // A cluster can have a rank in which nothing of it lies; then its two borders stand next to
      // each other.
      if (const auto inside = insides_.find(vertex); inside != insides_.end()) {
        appendWhole(inside->second, rank);
      }
      rank.push_back(vertices_[vertex].otherBorder);
    }
  }

  Part& partOf(int region, int node) {
    std::vector<Part>& parts = regionOf(region).parts;
    // The number for a new part is the count of parts so far, so parts are stacked later in the
    // order in which their first vertices came.
    const auto [entry, isNew] =
        partNumbers_.try_emplace({region, connections_.leaderOf(node)}, parts.size());
    if (isNew) parts.emplace_back();
    return parts[entry->second];
  }

  void join(int from, int to) {
    vertices_[from].successors.push_back(to);
    vertices_[to].predecessors.push_back(from);
  }

  // For each link whether its way through the ranks is planned.
  std::vector<bool> chooseLanes() const {
    const auto lengthOf = [&](int link) {
      return std::abs(ranks_[net_.links[link].to] - ranks_[net_.links[link].from]);
    };
    std::vector<int> shortestFirst;
    for (int link = 0; link < std::ssize(net_.links); ++link) {
      const auto [from, to] = net_.links[link];
      if (regionOfNode(from) == regionOfNode(to)) shortestFirst.push_back(link);
    }
    std::ranges::stable_sort(shortestFirst, {}, lengthOf);

    std::vector<bool> chosen(net_.links.size());
    int room = kRanksOfLongLinks;
    for (const int link : shortestFirst) {
      const int length = lengthOf(link);
      // Short links take no room. As the others come by length, the first that doesn't fit ends
      // the search: with room for 10, links of 4 and 5 ranks leave 1, and one of 6 gets no lane,
      // nor do those after it.
      if (length > kShortLink && (room -= length) < 0) break;
      chosen[link] = true;
    }
    return chosen;
  }

  // Expects a link that leads to a higher rank. From rank 1 to 4 it gets placeholders in ranks 2
  // and 3, which are joined in a chain between its ends.
  void addLink(Link link) {
    // A link that is turned round may have become parallel to another.
    const auto [entry, isNew] = placeholderOf_.try_emplace({link.from, link.to});
    if (!isNew) return;
    int last = link.from;
    const int cluster = clusters_.around(clusters_.ofNode(link.from), clusters_.ofNode(link.to));
    for (int rank = ranks_[link.from] + 1; rank < ranks_[link.to]; ++rank) {
      // The placeholder must be among the vertices before rankIn is called, which may add borders
      // there and so take its number.
      const int placeholder = static_cast<int>(vertices_.size());
      vertices_.push_back({.kind = Vertex::Kind::link});
      rankIn(cluster, rank, link.from).push_back(placeholder);
      join(std::exchange(last, placeholder), placeholder);
      // The last one remains, but any would do, as all placeholders of a link share a lane. A link
      // to the next rank has none and leaves the entry empty.
      entry->second = placeholder;
    }
    join(last, link.to);
  }

  std::vector<Region*> outermostFirst() {
    for (int cluster = 0; cluster < clusters_.count(); ++cluster) {
      if (!clusters_.standsApart(cluster)) continue;
      regionOf(clusters_.parentOf(cluster)).inner.push_back(&regionOf(cluster));
    }
    std::vector<Region*> regions{&regionOf(kNoCluster)};
    // By index, as the list grows while it is walked through.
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
      // The inner region claims only its own ranks, so it can lie beside parts that reach further
      // down in others. Its top counts in this region for now.
      inner->top = region.skyline.take(first.rank, last.rank, inner->rowCount());
      region.enclose({{first.rank, inner->top}, {last.rank, inner->top + last.row}});
    }
  }

  // Below all that the region has.
  void append(const Part& part, Region& region) {
    std::vector<Rank> ranks;
    // Ranks without vertices are left out, so a place in this list is not the number of a rank;
    // the keys of the part have those.
    for (const auto& [number, rank] : part) appendWhole(rank, ranks.emplace_back());
    reduceCrossings(vertices_, ranks);
    // Must be read before the region encloses the part: with 4 rows so far, a part of 3 rows takes
    // rows 4 to 6.
    const int top = region.rowCount();
    const int rowCount = assignLanes(vertices_, ranks);
    region.enclose({{part.begin()->first, top}, {part.rbegin()->first, top + rowCount - 1}});
    auto rank = ranks.begin();
    for (const auto& [number, _] : part) {
      int lowest = 0;
      // Also moves the vertices from the rows of the part to those of the region.
      for (const int vertex : *rank++) lowest = std::max(lowest, vertices_[vertex].lane.row += top);
      region.skyline.take(number, number, 1, lowest);
    }
  }

  std::optional<Lane> laneOf(Link link) {
    const auto found = placeholderOf_.find({link.from, link.to});
    if (found == placeholderOf_.end() || !found->second) return {};
    const Lane lane = vertices_[*found->second].lane;
    // Both ends lie in the same region, since other links get no placeholders; so the top of
    // either would do.
    return Lane{regionOf(clusters_.ofNode(link.from)).top + lane.row, lane.track};
  }

  std::optional<Area> areaOf(int cluster) {
    const Region& region = regionOf(cluster);
    const auto [firstRank, lastRank, nodeCount] = clusters_.extentOf(cluster);
    if (nodeCount == 0) return {};
    if (clusters_.standsApart(cluster)) {
      return Area{{firstRank, region.top}, {lastRank, region.top + region.rowCount() - 1}};
    }
    // The borders in the first rank stand for all, since each border keeps one row through its
    // ranks. That of the lower one is already the last row within the cluster.
    const int border = firstBorders_[cluster];
    return Area{{firstRank, region.top + vertices_[border].lane.row},
                {lastRank, region.top + vertices_[border + 1].lane.row}};
  }

  struct LinkCounts {
    std::vector<int> leaving;
    std::vector<int> arriving;
  };
  LinkCounts countLinks() const {
    LinkCounts counts{std::vector<int>(net_.nodeCount), std::vector<int>(net_.nodeCount)};
    for (const Link& link : net_.links) {
      ++counts.leaving[link.from];
      ++counts.arriving[link.to];
    }
    return counts;
  }

  // A link that is turned round finds its tracks by itself: it leaves and enters on the far sides.
  void planRoutes(Layout& layout) {
    struct Bend {
      std::size_t link;
      // The turn is kept by its index, as the channel still grows; chooseTracks must therefore
      // leave the turns in their places.
      int Route::*track;
      std::size_t turn;
    };
    std::vector<std::vector<Turn>> channels(layout.rankCount);
    std::vector<std::vector<Bend>> bends(layout.rankCount);
    layout.routes.resize(net_.links.size());
    const auto [leaving, arriving] = countLinks();
    for (std::size_t i = 0; i < net_.links.size(); ++i) {
      const Link link = flow_.directed(net_.links[i]);
      if (link.from == link.to) continue;
      const auto [start, end] = std::pair(layout.cells[link.from], layout.cells[link.to]);
      Route& route = layout.routes[i];
      // A link to the next rank needs no lane of its own and runs in the row of its end, even
      // between regions. Others without a planned way remain without a lane and get no turns.
      route.lane = end.rank - start.rank == 1 ? Lane{end.row} : laneOf(link);
      if (!route.lane || link.from != net_.links[i].from) continue;
      const auto turn = [&](int channel, int Route::*track, const Turn& way) {
        bends[channel].push_back({i, track, channels[channel].size()});
        channels[channel].push_back(way);
      };
      // Even numbers for exits and odd ones for entries, so that no two nodes or sides share one:
      // node 3 has 6 and 7.
      const int exit = 2 * link.from;
      const int entry = 2 * link.to + 1;
      if (end.rank - start.rank == 1) {
        // The only bend goes with the end that has more links: with 3 arriving and 1 leaving it
        // counts as an entry, and with equal numbers as an exit.
        const bool joinsAtEnd = arriving[link.to] > leaving[link.from];
        turn(start.rank, &Route::exitTrack,
             {Lane{start.row}, *route.lane, joinsAtEnd ? entry : exit});
      } else {
        turn(start.rank, &Route::exitTrack, {Lane{start.row}, *route.lane, exit});
        // Channel n lies between ranks n and n + 1, so the way into the end is in the one before
        // its rank.
        turn(end.rank - 1, &Route::entryTrack, {*route.lane, Lane{end.row}, entry});
      }
    }
    for (int channel = 0; channel < layout.rankCount; ++channel) {
      chooseTracks(channels[channel]);
      for (const Bend& bend : bends[channel]) {
        const Turn& turn = channels[channel][bend.turn];
        // Without a change of row or track there is no bend, and the route keeps its initial
        // track.
        if (turn.from != turn.to) layout.routes[bend.link].*bend.track = turn.track;
      }
    }
  }

  Layout result() {
    Layout layout;
    for (int node = 0; node < net_.nodeCount; ++node) {
      layout.cells.push_back(
          {ranks_[node], regionOf(clusters_.ofNode(node)).top + vertices_[node].lane.row});
      layout.rankCount = std::max(layout.rankCount, ranks_[node] + 1);
    }
    // Needs the cells and the number of ranks from the loop above.
    planRoutes(layout);
    for (int cluster = 0; cluster < clusters_.count(); ++cluster) {
      layout.clusters.push_back(areaOf(cluster));
    }
    layout.rowCount = regionOf(kNoCluster).rowCount();
    return layout;
  }

  const Net& net_;
  // The order of these members counts, as each is initialised from those before it: the ranks from
  // the flow, the clusters from the ranks, and the connections and lanes from the clusters.
  const Flow flow_;
  const std::vector<int> ranks_;
  const Clusters clusters_;
  Connections connections_;
  Vertices vertices_;  // the nodes, then the placeholders
  // Never resized after construction, since the regions point to each other.
  std::vector<Region> regions_;
  std::vector<int> firstBorders_;          // of each cluster the upper one in its first rank
  std::unordered_map<int, Rank> insides_;  // what lies below an upper border
  std::map<std::pair<int, int>, std::size_t> partNumbers_;  // by cluster and leader
  // Of each link that counts, by its ends.
  std::map<std::pair<int, int>, std::optional<int>> placeholderOf_;
  const std::vector<bool> getsLane_;
};

}  // namespace

Layout layOut(const Net& net) { return Layouter(net).run(); }

}  // namespace engine::layered
