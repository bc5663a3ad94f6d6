#include <algorithm>
#include <cstddef>
#include <utility>

#include "engine/layout/layered/ranked_graph.h"

namespace engine::layered {
namespace {

constexpr int kSweepsEachWay = 8;

// Counts the links that end at each place of a rank: the accumulator tree of Barth, Jünger and
// Mutzel, with places counted from the bottom.
class LinkEnds {
 public:
  explicit LinkEnds(std::size_t places) : sums_(places + 1) {}

  void add(int place) {
    for (int at = fromBottom(place); at < std::ssize(sums_); at += at & -at) ++sums_[at];
  }
  int countBelow(int place) const {
    int count = 0;
    for (int at = fromBottom(place) - 1; at > 0; at -= at & -at) count += sums_[at];
    return count;
  }

 private:
  int fromBottom(int place) const { return static_cast<int>(sums_.size()) - 1 - place; }

  std::vector<int> sums_;
};

void notePlaces(Vertices& vertices, const Rank& rank) {
  for (int place = 0; place < std::ssize(rank); ++place) vertices[rank[place]].place = place;
}

// Sorts by the mean place of the neighbours on one side. A vertex without any keeps its place.
void sortByBarycentre(Vertices& vertices, Rank& rank, std::vector<int> Vertex::*side) {
  std::vector<std::pair<double, int>> movable;
  for (const int vertex : rank) {
    const std::vector<int>& neighbours = vertices[vertex].*side;
    if (neighbours.empty()) continue;
    double sum = 0;
    for (const int neighbour : neighbours) sum += vertices[neighbour].place;
    movable.emplace_back(sum / static_cast<double>(neighbours.size()), vertex);
  }
  std::ranges::stable_sort(movable, {}, &std::pair<double, int>::first);
  auto next = movable.begin();
  for (int& vertex : rank) {
    if (!(vertices[vertex].*side).empty()) vertex = (next++)->second;
  }
  notePlaces(vertices, rank);
}

void sweep(Vertices& vertices, std::vector<Rank>& ranks, bool forwards) {
  for (std::size_t done = 0; done < ranks.size(); ++done) {
    sortByBarycentre(vertices, ranks[forwards ? done : ranks.size() - 1 - done],
                     forwards ? &Vertex::predecessors : &Vertex::successors);
  }
}

}  // namespace

int64_t countCrossings(const Vertices& vertices, const std::vector<Rank>& ranks) {
  int64_t crossings = 0;
  for (std::size_t next = 1; next < ranks.size(); ++next) {
    LinkEnds ends(ranks[next].size());
    for (const int vertex : ranks[next - 1]) {
      const std::vector<int>& successors = vertices[vertex].successors;
      for (const int successor : successors)
        crossings += ends.countBelow(vertices[successor].place);
      for (const int successor : successors) ends.add(vertices[successor].place);
    }
  }
  return crossings;
}

void reduceCrossings(Vertices& vertices, std::vector<Rank>& ranks) {
  for (const Rank& rank : ranks) notePlaces(vertices, rank);
  int64_t fewest = countCrossings(vertices, ranks);
  if (fewest == 0) return;

  std::vector<Rank> tried = ranks;
  for (int done = 0; done < 2 * kSweepsEachWay && fewest > 0; ++done) {
    sweep(vertices, tried, done % 2 == 0);
    if (const int64_t crossings = countCrossings(vertices, tried); crossings < fewest) {
      fewest = crossings;
      ranks = tried;
    }
  }
  for (const Rank& rank : ranks) notePlaces(vertices, rank);
}

}  // namespace engine::layered
