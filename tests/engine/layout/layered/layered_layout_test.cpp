/*
 * Checks layOut, which gives each node of a net a cell of rank and row, and gives links a lane
 * through the ranks they pass. Small nets are spelled as pairs of letters and compared with exact
 * cells. Random ones come from fixed seeds and are checked for rules that hold for any net, such
 * as that strangers never share a cell. No test leaves state behind for another.
 */
#include "engine/layout/layered/layered_layout.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <ostream>
#include <random>
#include <set>
#include <string_view>

#include "engine/layout/layered/ranked_graph.h"

namespace engine::layered {

// GoogleTest finds this through argument-dependent lookup, which does not look into the unnamed
// namespace, so it has to stay outside.
void PrintTo(const Cell& cell, std::ostream* out) { *out << cell.rank << '/' << cell.row; }

namespace {

// Of pairs of letters: "AB AC".
Net netOf(int nodeCount, std::string_view links) {
  Net net{nodeCount};
  // Each step passes two letters and a blank; the last pair needs no blank. "AC BD" gives the
  // links {0, 2} and {1, 3}.
  for (std::size_t at = 0; at < links.size(); at += 3) {
    net.links.push_back({links[at] - 'A', links[at + 1] - 'A'});
  }
  return net;
}

TEST(LayeredLayout, GivesEachNodeItsCell) {
  // The number of cells is also the number of nodes, so F in "parts one below the other" exists
  // without any link. In "a start moves up" D gets rank 1, just before C, instead of 0. In
  // "parallel links count once" C follows rows 0 and 1 and takes 0; counting B three times would
  // make the median 1.
  const struct {
    const char* what;
    std::string_view links;
    std::vector<Cell> cells;
  } cases[] = {
      {"nothing", "", {}},
      {"a diamond", "AB AC BD CD", {{0, 0}, {1, 0}, {1, 1}, {2, 0}}},
      {"a crossing is undone", "AC AD BC", {{0, 0}, {0, 1}, {1, 1}, {1, 0}}},
      {"a short cut goes round", "AB BC AC", {{0, 0}, {1, 0}, {2, 0}}},
      {"a start moves up", "AB BC DC", {{0, 0}, {1, 0}, {2, 0}, {1, 1}}},
      {"a cycle with a loop", "AB BC CA BB", {{0, 0}, {1, 0}, {2, 0}}},
      {"a cycle is entered from its start", "AB BA CB", {{2, 0}, {1, 0}, {0, 0}}},
      {"parallel links count once", "AC BC BC BC", {{0, 0}, {0, 1}, {1, 0}}},
      {"parts one below the other", "AB AC DE", {{0, 0}, {1, 0}, {1, 1}, {0, 2}, {1, 2}, {0, 3}}},
      {"the median of three", "AD BD CD", {{0, 0}, {0, 1}, {0, 2}, {1, 1}}},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(layOut(netOf(static_cast<int>(c.cells.size()), c.links)).cells, c.cells) << c.what;
  }
}

Net chainOf(int nodeCount) {
  Net net{nodeCount};
  for (int node = 1; node < nodeCount; ++node) net.links.push_back({node - 1, node});
  return net;
}

TEST(LayeredLayout, KeepsLanesForLinksThatPassRanks) {
  // The chain fills links 0 to 8, so AI, IA and AJ are 9, 10 and 11. AI and IA join the same two
  // nodes and may share a lane. Lanes lie within row 0, hence one row in all.
  const Layout layout = layOut(netOf(10, "AB BC CD DE EF FG GH HI IJ AI IA AJ"));
  const Lane below{0, 1};
  const Lane lowest{0, 2};
  EXPECT_EQ(layout.routes[0].lane, Lane{});
  EXPECT_EQ(layout.routes[9].lane, below);
  EXPECT_EQ(layout.routes[10].lane, below);
  EXPECT_EQ(layout.routes[11].lane, lowest);
  EXPECT_EQ(layout.rankCount, 10);
  EXPECT_EQ(layout.rowCount, 1);
}

TEST(LayeredLayout, HasRoomForTheShortestOfTheLongLinks) {
  Net net = chainOf(kRanksOfLongLinks);
  const std::size_t shortOne = net.links.size();
  net.links.push_back({0, kShortLink});
  // Together these two lengths make five quarters of kRanksOfLongLinks. The longer one goes
  // without a lane although it was added first.
  for (const int length : {kRanksOfLongLinks * 3 / 4, kRanksOfLongLinks / 2}) {
    net.links.push_back({1, 1 + length});
  }
  const Layout layout = layOut(net);
  EXPECT_TRUE(layout.routes[shortOne].lane);
  EXPECT_FALSE(layout.routes[shortOne + 1].lane);
  EXPECT_TRUE(layout.routes[shortOne + 2].lane);
}

TEST(LayeredLayout, KeepsTheRowsOfAClusterFreeInAllOfItsRanks) {
  Net net = netOf(3, "AB BC");
  net.parentOfCluster = {kNoCluster, kNoCluster};
  // A and C span ranks 0 to 2 of row 0, so the stranger B has to leave that row. With B alone
  // inside, the cluster covers only rank 1 and nobody needs to move. The second cluster has no
  // nodes and so no area.
  net.clusterOfNode = {0, kNoCluster, 0};
  EXPECT_EQ(layOut(net).cells, (std::vector<Cell>{{0, 0}, {1, 1}, {2, 0}}));
  EXPECT_EQ(layOut(net).clusters, (std::vector<std::optional<Area>>{Area{{0, 0}, {2, 0}}, {}}));
  net.clusterOfNode = {kNoCluster, 0, kNoCluster};
  EXPECT_EQ(layOut(net).cells, (std::vector<Cell>{{0, 0}, {1, 0}, {2, 0}}));
}

TEST(LayeredLayout, TakesAVeryLongChain) {
  EXPECT_EQ(layOut(chainOf(30'000)).cells.back(), (Cell{29'999, 0}));
}

TEST(LayeredLayout, CountsCrossings) {
  Vertices vertices(6);
  // Places run 0 to 2 in both ranks and must agree with the lists passed below. Any two of the
  // three upper vertices cross once for any two of the lower: 3 * 3 = 9.
  for (int vertex = 0; vertex < 6; ++vertex) vertices[vertex].place = vertex % 3;
  for (int vertex = 0; vertex < 3; ++vertex) vertices[vertex].successors = {3, 4, 5};
  EXPECT_EQ(countCrossings(vertices, {{0, 1, 2}, {3, 4, 5}}), 9);
}

TEST(LayeredLayout, DrawsTreesWithoutCrossings) {
  std::mt19937 random(1);
  Net net{200};
  for (int node = 1; node < net.nodeCount; ++node) {
    // Linking each node from one with a smaller number yields a single tree with node 0 as its
    // root.
    net.links.push_back({static_cast<int>(random() % node), node});
  }
  const std::vector<Cell> cells = layOut(net).cells;
  for (const Link& a : net.links) {
    for (const Link& b : net.links) {
      if (cells[a.from].rank != cells[b.from].rank) continue;
      ASSERT_FALSE(cells[a.from].row < cells[b.from].row && cells[a.to].row > cells[b.to].row);
    }
  }
}

Net randomNet(unsigned seed) {
  std::mt19937 random(seed);
  const auto below = [&](int limit) { return static_cast<int>(random() % limit); };
  Net net{1 + below(40)};
  for (int left = below(3 * net.nodeCount); left > 0; --left) {
    net.links.push_back({below(net.nodeCount), below(net.nodeCount)});
  }
  const int clusterCount = below(6);
  // A parent is -1 or an earlier cluster, so the nesting has no cycles and the walk in liesIn
  // ends. This relies on kNoCluster being -1.
  for (int made = 0; made < clusterCount; ++made)
    net.parentOfCluster.push_back(below(made + 1) - 1);
  for (int node = 0; node < net.nodeCount; ++node) {
    net.clusterOfNode.push_back(below(clusterCount + 1) - 1);
  }
  return net;
}

bool liesIn(const Net& net, int node, int cluster) {
  int around = net.clusterOfNode[node];
  while (around != cluster && around != kNoCluster) around = net.parentOfCluster[around];
  return around == cluster;
}

bool covers(const Area& area, Cell cell) {
  return area.first.rank <= cell.rank && cell.rank <= area.last.rank &&
         area.first.row <= cell.row && cell.row <= area.last.row;
}

TEST(LayeredLayout, LetsNothingShareACellAndNoStrangerIntoACluster) {
  for (unsigned seed = 0; seed < 300; ++seed) {
    SCOPED_TRACE(seed);
    const Net net = randomNet(seed);
    const Layout layout = layOut(net);
    std::map<std::pair<int, Lane>, std::set<int>> taken;  // by a node, or by the ends of a link
    const auto take = [&](int rank, Lane lane, std::set<int> nodes) {
      // try_emplace keeps an earlier entry, so a place may be taken twice only by the same set of
      // nodes: parallel or opposite links may share a lane, while a node and a link never may.
      EXPECT_EQ(taken.try_emplace({rank, lane}, nodes).first->second, nodes);
      const Cell cell{rank, lane.row};
      EXPECT_TRUE(covers({{0, 0}, {layout.rankCount - 1, layout.rowCount - 1}}, cell));
      for (int cluster = 0; cluster < std::ssize(layout.clusters); ++cluster) {
        const auto& area = layout.clusters[cluster];
        // A link belongs to a cluster only if both of its ends do. Its lane must then stay inside
        // the area, and otherwise outside.
        EXPECT_EQ(area && covers(*area, cell),
                  std::ranges::all_of(nodes, [&](int node) { return liesIn(net, node, cluster); }));
      }
    };
    for (int node = 0; node < net.nodeCount; ++node) {
      take(layout.cells[node].rank, {layout.cells[node].row}, {node});
    }
    for (std::size_t link = 0; link < net.links.size(); ++link) {
      const auto [from, to] = net.links[link];
      const auto [first, last] = std::minmax(layout.cells[from].rank, layout.cells[to].rank);
      EXPECT_EQ(first == last, from == to);
      if (from == to) continue;
      ASSERT_TRUE(layout.routes[link].lane);
      // Only the ranks strictly between the ends are taken: a link from rank 2 to 5 takes 3 and 4,
      // one to the next rank takes none.
      for (int rank = first + 1; rank < last; ++rank) {
        take(rank, *layout.routes[link].lane, {from, to});
      }
    }
  }
}

}  // namespace
}  // namespace engine::layered
