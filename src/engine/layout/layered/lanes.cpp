#include <algorithm>
#include <cstddef>
#include <initializer_list>
#include <optional>
#include <queue>
#include <utility>

#include "engine/layout/layered/ranked_graph.h"

namespace engine::layered {
namespace {

// Heights count from the top. The odd ones are rows, for nodes and for lanes; the even ones lie
// between two rows, and any number of lanes share them.
constexpr int heightOfRow(int row) { return 2 * row + 1; }
constexpr int rowAt(int height) { return height / 2; }
constexpr bool isRow(int height) { return height % 2 != 0; }

// A node, or all placeholders of a link.
struct Strand {
  bool isLane = false;
  int height = 0;
  int track = 0;                // from 1, among the lanes between two rows
  std::vector<int> above = {};  // the strands next to it in each of its ranks
  std::vector<int> below = {};
  // Of a lane: the nodes at its ends, and their ranks.
  int from = 0;
  int to = 0;
  std::size_t fromRank = 0;
  std::size_t toRank = 0;

  // The nearest height for it below a strand that lies there, or above one.
  int heightBelow(int height) const { return isLane ? (height + 1) & ~1 : (height + 1) | 1; }
  int heightAbove(int height) const { return isLane ? height & ~1 : (height - 2) | 1; }
};

class LaneAssignment {
 public:
  LaneAssignment(Vertices& vertices, const std::vector<Rank>& ranks)
      : vertices_(vertices), ranks_(ranks), strandOf_(vertices.size()) {
    formStrands();
    fromTheTop_ = sortFromTheTop();
  }

  int run() {
    spread();
    for (const Rank& rank : ranks_) alignNodes(rank, {&Vertex::predecessors});
    placeLanes();
    for (std::size_t i = ranks_.size(); i-- > 0;) alignNodes(ranks_[i], {&Vertex::successors});
    placeLanes();
    for (const Rank& rank : ranks_) {
      alignNodes(rank, {&Vertex::predecessors, &Vertex::successors});
    }
    placeLanes();
    numberTracks();
    for (const Rank& rank : ranks_) {
      for (const int vertex : rank) vertices_[vertex].lane = laneOf(strand(vertex));
    }
    return rowCount_;
  }

 private:
  using Side = std::vector<int> Vertex::*;

  Strand& strand(int vertex) { return strands_[strandOf_[vertex]]; }
  const Strand& strand(int vertex) const { return strands_[strandOf_[vertex]]; }

  void formStrands() {
    for (std::size_t number = 0; number < ranks_.size(); ++number) {
      std::optional<int> above;
      for (const int vertex : ranks_[number]) {
        const int own = strandOf_[vertex] = joinStrand(vertex, number);
        if (above) {
          strands_[*above].below.push_back(own);
          strands_[own].above.push_back(*above);
        }
        above = own;
      }
    }
  }

  int joinStrand(int vertex, std::size_t rank) {
    const auto made = static_cast<int>(strands_.size());
    if (!vertices_[vertex].isPlaceholder) return strands_.emplace_back(), made;
    const int before = vertices_[vertex].predecessors.front();
    const bool starts = !vertices_[before].isPlaceholder;
    if (starts) strands_.push_back({.isLane = true, .from = before, .fromRank = rank - 1});
    const int own = starts ? made : strandOf_[before];
    strands_[own].to = vertices_[vertex].successors.front();
    strands_[own].toRank = rank + 1;
    return own;
  }

  // Lanes don't cross each other, so no strand lies above itself.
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
    int height = own.isLane ? 0 : heightOfRow(0);
    for (const int above : own.above) {
      height = std::max(height, own.heightBelow(strands_[above].height));
    }
    return height;
  }

  int lowest(const Strand& own) const {
    int height = own.isLane ? 2 * rowCount_ : heightOfRow(rowCount_ - 1);
    for (const int below : own.below) {
      height = std::min(height, own.heightAbove(strands_[below].height));
    }
    return height;
  }

  // As few rows as the order allows, and each strand in the middle between its limits there.
  void spread() {
    std::vector<int> uppermost;
    for (Strand* const each : fromTheTop_) {
      each->height = highest(*each);
      uppermost.push_back(each->height);
      if (!each->isLane) rowCount_ = std::max(rowCount_, rowAt(each->height) + 1);
    }
    for (std::size_t i = fromTheTop_.size(); i-- > 0;) {
      fromTheTop_[i]->height = lowest(*fromTheTop_[i]);
    }
    for (std::size_t i = 0; i < fromTheTop_.size(); ++i) {
      Strand& own = *fromTheTop_[i];
      const int middle = (rowAt(uppermost[i]) + rowAt(own.height)) / 2;
      own.height = own.isLane ? 2 * middle : heightOfRow(middle);
    }
  }

  // ---- Nodes in line with their neighbours

  void alignNodes(const Rank& rank, std::initializer_list<Side> sides) {
    for (std::size_t first = 0; first < rank.size();) {
      std::size_t end = first;
      while (end < rank.size() && !strand(rank[end]).isLane) ++end;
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
  int wishedRow(int vertex, std::initializer_list<Side> sides) const {
    std::vector<int> heights;
    for (const bool lanes : {false, true}) {
      for (const Side side : sides) {
        for (const int neighbour : vertices_[vertex].*side) {
          if (strand(neighbour).isLane == lanes) heights.push_back(strand(neighbour).height);
        }
      }
      if (!heights.empty()) break;
    }
    if (heights.empty()) return rowAt(strand(vertex).height);
    const auto middle = heights.begin() + (std::ssize(heights) - 1) / 2;
    std::ranges::nth_element(heights, middle);
    return rowAt(*middle);
  }

  // ---- Lanes

  // In the row of its last node or else of its first, so that the link has fewer corners; or in
  // another row, which costs no height; or between two.
  void placeLanes() {
    for (Strand& lane : strands_) {
      if (!lane.isLane) continue;
      const int top = highest(lane);
      const int bottom = lowest(lane);
      const int from = strand(lane.from).height;
      const int to = strand(lane.to).height;
      const int beside = std::clamp(from < to ? to - 1 : to + 1, top, bottom);
      lane.height = beside;
      for (const int row : {to, from, beside - 1, beside + 1, beside - 3, beside + 3}) {
        if (row <= top || row >= bottom || !isFreeAtEnds(lane, row)) continue;
        lane.height = row;
        break;
      }
    }
  }

  // Links of another node there would lie on those of the lane.
  bool isFreeAtEnds(const Strand& lane, int row) const {
    const auto isFree = [&](std::size_t rank, int end) {
      const auto heightOf = [&](int vertex) { return strand(vertex).height; };
      const auto found = std::ranges::lower_bound(ranks_[rank], row, {}, heightOf);
      return found == ranks_[rank].end() || heightOf(*found) != row || *found == end;
    };
    return isFree(lane.fromRank, lane.from) && isFree(lane.toRank, lane.to);
  }

  // Lanes above the first row count upwards, from its nodes, and all others downwards.
  void numberTracks() {
    const auto number = [&](Strand& lane, const std::vector<int>& nearer) {
      lane.track = 1;
      for (const int other : nearer) {
        if (strands_[other].height != lane.height) continue;
        lane.track = std::max(lane.track, strands_[other].track + 1);
      }
    };
    for (std::size_t i = fromTheTop_.size(); i-- > 0;) {
      if (fromTheTop_[i]->height == 0) number(*fromTheTop_[i], fromTheTop_[i]->below);
    }
    for (Strand* const each : fromTheTop_) {
      if (each->height > 0 && !isRow(each->height)) number(*each, each->above);
    }
  }

  static Lane laneOf(const Strand& own) {
    if (own.height == 0) return {0, -own.track};
    return isRow(own.height) ? Lane{rowAt(own.height)} : Lane{rowAt(own.height) - 1, own.track};
  }

  Vertices& vertices_;
  const std::vector<Rank>& ranks_;
  std::vector<Strand> strands_;
  std::vector<int> strandOf_;  // by vertex
  std::vector<Strand*> fromTheTop_;
  int rowCount_ = 0;
};

}  // namespace

int assignLanes(Vertices& vertices, const std::vector<Rank>& ranks) {
  return LaneAssignment(vertices, ranks).run();
}

}  // namespace engine::layered
