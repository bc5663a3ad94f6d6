#include <algorithm>
#include <cstddef>
#include <initializer_list>
#include <optional>
#include <queue>
#include <set>
#include <utility>

#include "engine/layout/layered/ranked_graph.h"

namespace engine::layered {
namespace {

// Heights count from the top, four to a row: the borders of clusters above it, the lanes above its
// nodes, the row itself, and the lanes below. One node or lane takes a row; the others share
// theirs.
enum class Level { border, aboveNodes, nodes, belowNodes };
constexpr int kHeightOfRow = 4;
constexpr int heightAt(int row, Level level) {
  return kHeightOfRow * row + static_cast<int>(level);
}
constexpr int heightOfRow(int row) { return heightAt(row, Level::nodes); }
constexpr int rowAt(int height) { return height / kHeightOfRow; }
constexpr Level levelAt(int height) { return Level{height % kHeightOfRow}; }
constexpr bool isRow(int height) { return levelAt(height) == Level::nodes; }
// The first row that does not lie above it.
constexpr int rowFrom(int height) { return rowAt(height + 1); }
constexpr int laneAbove(int row) {
  return row == 0 ? heightAt(0, Level::aboveNodes) : heightAt(row - 1, Level::belowNodes);
}

constexpr int kNoCluster = -1;

// A node, all placeholders of a link, or those of a border.
struct Strand {
  enum class Kind { node, lane, border } kind = Kind::node;
  int cluster = kNoCluster;  // the outermost one around it, or that it belongs to
  int height = 0;
  int track = 0;                // from 1, among the lanes that share a height
  std::vector<int> above = {};  // the strands next to it in each of its ranks
  std::vector<int> below = {};
  // Of a lane: the nodes at its ends, and their ranks.
  int from = 0;
  int to = 0;
  std::size_t fromRank = 0;
  std::size_t toRank = 0;

  bool isNode() const { return kind == Kind::node; }
  bool isLane() const { return kind == Kind::lane; }

  int heightIn(int row) const {
    return isNode() ? heightOfRow(row) : isLane() ? laneAbove(row) : heightAt(row, Level::border);
  }
  // The nearest height for it below a strand that lies there, or above one.
  int heightBelow(int height) const {
    constexpr int lastLevel = kHeightOfRow - 1;
    return isNode()   ? heightOfRow(rowAt(height + static_cast<int>(Level::nodes)))
           : isLane() ? height | 1
                      : heightAt(rowAt(height + lastLevel), Level::border);
  }
  int heightAbove(int height) const {
    return isNode()   ? heightOfRow(rowFrom(height) - 1)
           : isLane() ? (height - 1) | 1
                      : heightAt(rowAt(height), Level::border);
  }
};

// One that lies in no other.
struct Cluster {
  int upperBorder;  // strands
  int lowerBorder = 0;
  std::vector<int> vertices = {};
};

class LaneAssignment {
 public:
  LaneAssignment(Vertices& vertices, const std::vector<Rank>& ranks)
      : vertices_(vertices), ranks_(ranks) {
    formStrands();
    fromTheTop_ = sortFromTheTop();
  }

  int run() {
    spread();
    for (const Rank& rank : ranks_) alignNodes(rank, {&Vertex::predecessors});
    alignClusters();
    placeLanes();
    for (std::size_t i = ranks_.size(); i-- > 0;) alignNodes(ranks_[i], {&Vertex::successors});
    alignClusters();
    placeLanes();
    for (const Rank& rank : ranks_) {
      alignNodes(rank, {&Vertex::predecessors, &Vertex::successors});
    }
    placeLanes();
    numberTracks();
    for (const Rank& rank : ranks_) {
      for (const int vertex : rank) {
        vertices_[vertex].lane = laneOf(strand(vertex));
        if (vertices_[vertex].kind == Vertex::Kind::lowerBorder) --vertices_[vertex].lane.row;
      }
    }
    return rowCount_;
  }

 private:
  using Side = std::vector<int> Vertex::*;

  Strand& strand(int vertex) { return strands_[vertices_[vertex].strand]; }
  const Strand& strand(int vertex) const { return strands_[vertices_[vertex].strand]; }

  void formStrands() {
    for (std::size_t number = 0; number < ranks_.size(); ++number) {
      std::optional<int> above;
      int openBorders = 0;
      for (const int vertex : ranks_[number]) {
        const int own = vertices_[vertex].strand = joinStrand(vertex, number);
        if (above) {
          strands_[*above].below.push_back(own);
          strands_[own].above.push_back(*above);
        }
        const bool isAround = openBorders == 0;
        if (vertices_[vertex].kind == Vertex::Kind::upperBorder) ++openBorders;
        if (vertices_[vertex].kind == Vertex::Kind::lowerBorder) --openBorders;
        if (isAround && openBorders > 0) enterCluster(own);
        if (!isAround) joinCluster(vertex, strands_[*above].cluster);
        if (!isAround && openBorders == 0) clusters_[strands_[own].cluster].lowerBorder = own;
        above = own;
      }
    }
  }

  void enterCluster(int upperBorder) {
    int& cluster = strands_[upperBorder].cluster;
    if (cluster != kNoCluster) return;
    cluster = static_cast<int>(clusters_.size());
    clusters_.push_back({upperBorder});
  }

  void joinCluster(int vertex, int cluster) {
    strand(vertex).cluster = cluster;
    clusters_[cluster].vertices.push_back(vertex);
  }

  int joinStrand(int vertex, std::size_t rank) {
    const auto made = static_cast<int>(strands_.size());
    const Vertex& own = vertices_[vertex];
    if (own.isBorder()) {
      if (!own.predecessors.empty()) return vertices_[own.predecessors.front()].strand;
      return strands_.push_back({.kind = Strand::Kind::border}), made;
    }
    if (!own.isPlaceholder()) return strands_.emplace_back(), made;
    const int before = own.predecessors.front();
    const bool starts = !vertices_[before].isPlaceholder();
    if (starts) {
      strands_.push_back({.kind = Strand::Kind::lane, .from = before, .fromRank = rank - 1});
    }
    const int joined = starts ? made : vertices_[before].strand;
    strands_[joined].to = own.successors.front();
    strands_[joined].toRank = rank + 1;
    return joined;
  }

  // Lanes and borders don't cross each other, so no strand lies above itself.
  std::vector<Strand*> sortFromTheTop() {
    std::vector<std::size_t> waitsFor;
    std::vector<Strand*> sorted;
    for (Strand& each : strands_) {
      waitsFor.push_back(each.above.size());
      if (each.above.empty()) sorted.push_back(&each);
    }
    for (std::size_t i = 0; i < sorted.size(); ++i) {
      for (const int below : sorted[i]->below) {
        if (--waitsFor[below] == 0) sorted.push_back(&strands_[below]);
      }
    }
    return sorted;
  }

  int highest(const Strand& own) const {
    int height = own.heightIn(0);
    for (const int above : own.above) {
      height = std::max(height, own.heightBelow(strands_[above].height));
    }
    return height;
  }

  int lowest(const Strand& own) const {
    int height = own.heightIn(own.isNode() ? rowCount_ - 1 : rowCount_);
    for (const int below : own.below) {
      height = std::min(height, own.heightAbove(strands_[below].height));
    }
    return height;
  }

  // As few rows as the order allows, and each strand in the middle between its limits there. What
  // lies in a cluster keeps close to its upper border.
  void spread() {
    std::vector<int> uppermost;
    for (Strand* const each : fromTheTop_) {
      each->height = highest(*each);
      uppermost.push_back(each->height);
      if (each->kind != Strand::Kind::border) {
        rowCount_ = std::max(rowCount_, rowAt(each->height) + 1);
      }
    }
    for (std::size_t i = fromTheTop_.size(); i-- > 0;) {
      fromTheTop_[i]->height = lowest(*fromTheTop_[i]);
    }
    for (std::size_t i = 0; i < fromTheTop_.size(); ++i) {
      Strand& own = *fromTheTop_[i];
      const int middle = (rowFrom(uppermost[i]) + rowFrom(own.height)) / 2;
      const bool isInside =
          own.cluster != kNoCluster && &own != &strands_[clusters_[own.cluster].upperBorder];
      own.height = isInside ? highest(own) : std::max(highest(own), own.heightIn(middle));
    }
  }

  // ---- Nodes in line with their neighbours

  void alignNodes(const Rank& rank, std::initializer_list<Side> sides) {
    for (std::size_t first = 0; first < rank.size();) {
      std::size_t end = first;
      while (end < rank.size() && strand(rank[end]).isNode()) ++end;
      if (end > first) alignBetweenLanes(rank, first, end, sides);
      first = end + 1;
    }
  }

  // Sums up the distances to the rows that they wish for, and makes that the least: an isotonic
  // regression, as a node that is the n-th from the first must stand n rows below it.
  void alignBetweenLanes(const Rank& rank, std::size_t first, std::size_t end,
                         std::initializer_list<Side> sides) {
    const int count = static_cast<int>(end - first);
    const Strand& node = strand(rank[first]);
    const int highestRow = first == 0 ? 0 : rowAt(node.heightBelow(strand(rank[first - 1]).height));
    const int lowestRow =
        end == rank.size() ? rowCount_ - 1 : rowAt(node.heightAbove(strand(rank[end]).height));

    std::vector<int> rows;
    std::priority_queue<int> wishes;
    for (int i = 0; i < count; ++i) {
      const int wish =
          std::clamp(wishedRow(rank[first + i], sides) - i, highestRow, lowestRow - count + 1);
      wishes.push(wish);
      if (wishes.top() > wish) {
        wishes.pop();
        wishes.push(wish);
      }
      rows.push_back(wishes.top());
    }
    for (int i = count; i-- > 0;) {
      if (i + 1 < count) rows[i] = std::min(rows[i], rows[i + 1]);
      strand(rank[first + i]).height = heightOfRow(rows[i] + i);
    }
  }

  // That of the middle neighbour; lanes count only where there are no nodes.
  int wishedRow(int vertex, std::initializer_list<Side> sides) {
    std::vector<int>& heights = heightsOfNeighbours_;
    heights.clear();
    for (const bool lanes : {false, true}) {
      for (const Side side : sides) {
        for (const int neighbour : vertices_[vertex].*side) {
          if (strand(neighbour).isLane() == lanes) heights.push_back(strand(neighbour).height);
        }
      }
      if (!heights.empty()) break;
    }
    if (heights.empty()) return rowFrom(strand(vertex).height);
    const auto middle = heights.begin() + (std::ssize(heights) - 1) / 2;
    std::ranges::nth_element(heights, middle);
    return rowFrom(*middle);
  }

  // ---- Clusters

  // Each as a whole goes to where most of its links to others are level, as far as there is room.
  void alignClusters() {
    for (const Cluster& cluster : clusters_) {
      const Strand& upper = strands_[cluster.upperBorder];
      const Strand& lower = strands_[cluster.lowerBorder];
      std::vector<int> wishes;
      for (const int vertex : cluster.vertices) {
        for (const Side side : {&Vertex::predecessors, &Vertex::successors}) {
          for (const int neighbour : vertices_[vertex].*side) {
            if (strand(neighbour).cluster == upper.cluster) continue;
            wishes.push_back(rowFrom(strand(neighbour).height) - rowFrom(strand(vertex).height));
          }
        }
      }
      if (wishes.empty()) continue;
      const auto middle = wishes.begin() + (std::ssize(wishes) - 1) / 2;
      std::ranges::nth_element(wishes, middle);
      const int rows = std::clamp(*middle, rowAt(highest(upper)) - rowAt(upper.height),
                                  rowAt(lowest(lower)) - rowAt(lower.height));
      move(cluster, rows);
    }
  }

  void move(const Cluster& cluster, int rows) {
    if (rows == 0) return;
    std::set<int> strands{cluster.upperBorder};
    for (const int vertex : cluster.vertices) strands.insert(vertices_[vertex].strand);
    for (const int each : strands) strands_[each].height += kHeightOfRow * rows;
  }

  // ---- Lanes

  // In the row of its last node or else of its first, so that the link has fewer corners; or in
  // another row, which costs no height; or between two.
  void placeLanes() {
    for (Strand& lane : strands_) {
      if (!lane.isLane()) continue;
      const int top = highest(lane);
      const int bottom = lowest(lane);
      const int from = rowAt(strand(lane.from).height);
      const int to = rowAt(strand(lane.to).height);
      lane.height = std::clamp(laneAbove(from < to ? to : to + 1), top, bottom);
      const int below = rowFrom(lane.height);
      lane.height = std::max(laneAbove(below), top);
      for (const int row : {to, from, below - 1, below, below - 2, below + 1}) {
        const int height = heightOfRow(row);
        if (height <= top || height >= bottom || !isFreeAtEnds(lane, height)) continue;
        lane.height = height;
        break;
      }
    }
  }

  // Links of another node there would lie on those of the lane.
  bool isFreeAtEnds(const Strand& lane, int height) const {
    const auto isFree = [&](std::size_t rank, int end) {
      const auto heightOf = [&](int vertex) { return strand(vertex).height; };
      const auto found = std::ranges::lower_bound(ranks_[rank], height, {}, heightOf);
      return found == ranks_[rank].end() || heightOf(*found) != height || *found == end;
    };
    return isFree(lane.fromRank, lane.from) && isFree(lane.toRank, lane.to);
  }

  // From the nodes outwards.
  void numberTracks() {
    const auto number = [&](Strand& lane, const std::vector<int>& nearer) {
      lane.track = 1;
      for (const int other : nearer) {
        if (strands_[other].height != lane.height) continue;
        lane.track = std::max(lane.track, strands_[other].track + 1);
      }
    };
    for (std::size_t i = fromTheTop_.size(); i-- > 0;) {
      Strand& each = *fromTheTop_[i];
      if (levelAt(each.height) == Level::aboveNodes) number(each, each.below);
    }
    for (Strand* const each : fromTheTop_) {
      if (levelAt(each->height) == Level::belowNodes) number(*each, each->above);
    }
  }

  static Lane laneOf(const Strand& own) {
    const Level level = levelAt(own.height);
    return {rowAt(own.height), level == Level::aboveNodes   ? -own.track
                               : level == Level::belowNodes ? own.track
                                                            : 0};
  }

  Vertices& vertices_;
  const std::vector<Rank>& ranks_;
  std::vector<Strand> strands_;
  std::vector<Cluster> clusters_;
  std::vector<Strand*> fromTheTop_;
  std::vector<int> heightsOfNeighbours_;  // of one vertex at a time
  int rowCount_ = 0;
};

}  // namespace

int assignLanes(Vertices& vertices, const std::vector<Rank>& ranks) {
  return LaneAssignment(vertices, ranks).run();
}

}  // namespace engine::layered
