#include <algorithm>
#include <array>
#include <cstddef>
#include <iterator>
#include <optional>
#include <span>
#include <utility>

#include "engine/layout/layered/ranked_graph.h"

namespace engine::layered {
namespace {

using Side = std::vector<int> Vertex::*;

// Counts the links that end at each place of a rank: the accumulator tree of Barth, Jünger and
// Mutzel, with places counted from the bottom.
class LinkEnds {
 public:
  void clear(std::size_t places) { sums_.assign(places + 1, 0); }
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

// ---- Sorting a rank by the places of the neighbours on one side

using Middle = double (*)(std::vector<int>& places);

double meanOf(std::vector<int>& places) {
  double sum = 0;
  for (const int place : places) sum += place;
  return sum / static_cast<double>(places.size());
}

// Between the two in the middle it leans towards the side where the others lie closer together.
double weightedMedianOf(std::vector<int>& places) {
  std::ranges::sort(places);
  const std::size_t half = places.size() / 2;
  if (places.size() % 2 != 0) return places[half];
  const double above = places[half - 1] - places.front();
  const double below = places.back() - places[half];
  if (above + below == 0) return (places[half - 1] + places[half]) / 2.0;
  return (places[half - 1] * below + places[half] * above) / (above + below);
}

class Sweeper {
 public:
  Sweeper(Vertices& vertices, Middle middleOf) : vertices_(vertices), middleOf_(middleOf) {}

  void run(std::vector<Rank>& ranks, bool forwards) {
    for (std::size_t done = 0; done < ranks.size(); ++done) {
      sortByNeighbours(ranks[forwards ? done : ranks.size() - 1 - done],
                       forwards ? &Vertex::predecessors : &Vertex::successors);
    }
  }

 private:
  // A vertex without neighbours there keeps its place.
  void sortByNeighbours(Rank& rank, Side side) {
    movable_.clear();
    for (const int vertex : rank) {
      places_.clear();
      for (const int neighbour : vertices_[vertex].*side) {
        places_.push_back(vertices_[neighbour].place);
      }
      if (!places_.empty()) movable_.emplace_back(middleOf_(places_), vertices_[vertex].place);
    }
    std::ranges::sort(movable_);
    before_ = rank;
    auto next = movable_.begin();
    for (int& vertex : rank) {
      if (!(vertices_[vertex].*side).empty()) vertex = before_[(next++)->second];
    }
    notePlaces(vertices_, rank);
  }

  Vertices& vertices_;
  const Middle middleOf_;
  std::vector<std::pair<double, int>> movable_;  // the middle of its neighbours, and its own place
  std::vector<int> places_;
  Rank before_;
};

// ---- Exchanging vertices that stand next to each other

class Exchange {
 public:
  explicit Exchange(Vertices& vertices) : vertices_(vertices) {}

  // In one rank, while the others keep their order. Answers whether that has taken crossings away.
  // `alsoEqual`: where it neither helps nor harms, which may open the way for others.
  bool run(Rank& rank, bool alsoEqual) {
    enter(rank);
    constexpr int rounds = 8;
    bool helped = false;
    for (int round = 0; round < rounds; ++round) {
      bool helpsNow = false;
      for (std::size_t place = 1; place < entries_.size(); ++place) {
        Entry& upper = entries_[place - 1];
        Entry& lower = entries_[place];
        const int64_t now = crossingsOf(upper, lower);
        if (now == 0 || areLanesSideBySide(upper.vertex, lower.vertex)) continue;
        const int64_t then = crossingsOf(lower, upper);
        if (then > now || (then == now && !(alsoEqual && round == 0))) continue;
        helpsNow |= then < now;
        std::swap(upper, lower);
      }
      helped |= helpsNow;
      if (!helpsNow) break;
    }
    for (std::size_t place = 0; place < entries_.size(); ++place) {
      rank[place] = entries_[place].vertex;
    }
    notePlaces(vertices_, rank);
    return helped;
  }

 private:
  using Places = std::span<const int>;  // sorted

  struct Entry {
    int vertex;
    Places before;  // of its neighbours
    Places behind;
  };

  void enter(const Rank& rank) {
    std::size_t ends = 0;
    for (const int vertex : rank) {
      ends += vertices_[vertex].predecessors.size() + vertices_[vertex].successors.size();
    }
    entries_.clear();
    places_.clear();
    places_.reserve(ends);  // so that none moves
    for (const int vertex : rank) {
      entries_.push_back({vertex, placesOf(vertices_[vertex].predecessors),
                          placesOf(vertices_[vertex].successors)});
    }
  }

  Places placesOf(const std::vector<int>& neighbours) {
    const std::size_t first = places_.size();
    for (const int neighbour : neighbours) places_.push_back(vertices_[neighbour].place);
    std::sort(places_.begin() + first, places_.end());
    return Places(places_).subspan(first);
  }

  static int64_t inversions(Places upper, Places lower) {
    if (upper.empty() || lower.empty() || upper.back() <= lower.front()) return 0;
    int64_t count = 0;
    auto above = lower.begin();
    for (const int place : upper) {
      while (above != lower.end() && *above < place) ++above;
      count += above - lower.begin();
    }
    return count;
  }

  static int64_t crossingsOf(const Entry& upper, const Entry& lower) {
    return inversions(upper.before, lower.before) + inversions(upper.behind, lower.behind);
  }

  // Both go on into the same rank as lanes, which must not cross there.
  bool areLanesSideBySide(int a, int b) const {
    if (!vertices_[a].isPlaceholder || !vertices_[b].isPlaceholder) return false;
    return std::ranges::any_of(
        std::array{&Vertex::predecessors, &Vertex::successors}, [&](Side side) {
          const auto goesOn = [&](int vertex) {
            return vertices_[(vertices_[vertex].*side).front()].isPlaceholder;
          };
          return goesOn(a) && goesOn(b);
        });
  }

  Vertices& vertices_;
  std::vector<int> places_;
  std::vector<Entry> entries_;
};

void exchangeNeighbours(Exchange& exchange, std::vector<Rank>& ranks, bool alsoEqual) {
  constexpr int rounds = 4;
  for (int round = 0; round < rounds; ++round) {
    bool helped = false;
    for (Rank& rank : ranks) helped |= exchange.run(rank, alsoEqual && round == 0);
    if (!helped) break;
  }
}

// ---- One search from a given order

struct Order {
  std::vector<Rank> ranks;
  int64_t crossings;
};

void improve(Vertices& vertices, std::vector<Rank> ranks, Middle middleOf, Order& best) {
  constexpr int mostSweeps = 32;
  constexpr int patience = 6;  // sweeps without success
  for (const Rank& rank : ranks) notePlaces(vertices, rank);
  Sweeper sweeper(vertices, middleOf);
  Exchange exchange(vertices);
  std::optional<int64_t> fewest;
  for (int done = 0, last = 0; done < mostSweeps && done - last < patience; ++done) {
    sweeper.run(ranks, done % 2 == 0);
    exchangeNeighbours(exchange, ranks, done % 4 >= 2);
    const int64_t crossings = countCrossings(vertices, ranks);
    if (!fewest || crossings < *fewest) {
      fewest = crossings;
      last = done;
    }
    if (crossings < best.crossings) best = {ranks, crossings};
    if (crossings == 0) break;
  }
}

}  // namespace

int64_t countCrossings(const Vertices& vertices, const std::vector<Rank>& ranks) {
  int64_t crossings = 0;
  LinkEnds ends;
  for (std::size_t next = 1; next < ranks.size(); ++next) {
    ends.clear(ranks[next].size());
    for (const int vertex : ranks[next - 1]) {
      const std::vector<int>& successors = vertices[vertex].successors;
      for (const int successor : successors)
        crossings += ends.countBelow(vertices[successor].place);
      for (const int successor : successors) ends.add(vertices[successor].place);
    }
  }
  return crossings;
}

// Next to a rank with a single vertex no links cross, so such ranks are left out of the search.
void reduceCrossings(Vertices& vertices, std::vector<Rank>& ranks) {
  for (const Rank& rank : ranks) notePlaces(vertices, rank);
  const auto isWide = [](const Rank& rank) { return rank.size() > 1; };
  std::vector<Rank> wide;
  std::ranges::copy_if(ranks, std::back_inserter(wide), isWide);
  Order best{wide, countCrossings(vertices, wide)};
  std::vector<Rank> upsideDown = wide;
  for (Rank& rank : upsideDown) std::ranges::reverse(rank);
  for (const std::vector<Rank>* const start : {&std::as_const(wide), &std::as_const(upsideDown)}) {
    for (const Middle middleOf : {meanOf, weightedMedianOf}) {
      if (best.crossings > 0) improve(vertices, *start, middleOf, best);
    }
  }
  auto found = best.ranks.begin();
  for (Rank& rank : ranks) {
    if (!isWide(rank)) continue;
    rank = std::move(*found++);
    notePlaces(vertices, rank);
  }
}

}  // namespace engine::layered
