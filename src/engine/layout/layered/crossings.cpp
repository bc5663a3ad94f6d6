#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <iterator>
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

// A part of a rank that stays together: a vertex, or a cluster from border to border.
struct Item {
  int first;
  int end;
};

// From the top; of clusters only the outer ones. All vertices know their places.
template <class Visit>
void forEachItem(const Vertices& vertices, const Rank& rank, Item part, const Visit& visit) {
  for (Item item{part.first, 0}; item.first < part.end; item.first = item.end) {
    const Vertex& vertex = vertices[rank[item.first]];
    item.end = vertex.isBorder() ? vertices[vertex.otherBorder].place + 1 : item.first + 1;
    visit(item);
  }
}

// What lies inside of each.
template <class Visit>
void forEachCluster(const Vertices& vertices, const Rank& rank, Item part, const Visit& visit) {
  forEachItem(vertices, rank, part, [&](Item item) {
    if (item.end - item.first > 2) visit(Item{item.first + 1, item.end - 1});
  });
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
      Rank& rank = ranks[forwards ? done : ranks.size() - 1 - done];
      sortByNeighbours(rank, {0, static_cast<int>(rank.size())},
                       forwards ? &Vertex::predecessors : &Vertex::successors);
      notePlaces(vertices_, rank);
    }
  }

 private:
  // From the innermost clusters out. What has no neighbours there keeps its place.
  void sortByNeighbours(Rank& rank, Item part, Side side) {
    forEachCluster(vertices_, rank, part,
                   [&](Item inside) { sortByNeighbours(rank, inside, side); });
    movable_.clear();
    items_.clear();
    forEachItem(vertices_, rank, part, [&](Item item) {
      places_.clear();
      collectPlaces(rank, item, side);
      if (!places_.empty()) movable_.emplace_back(middleOf_(places_), items_.size());
      items_.push_back({item, !places_.empty()});
    });
    if (std::ranges::is_sorted(movable_)) return;
    std::ranges::sort(movable_);
    before_.assign(rank.begin() + part.first, rank.begin() + part.end);
    auto to = rank.begin() + part.first;
    auto next = movable_.begin();
    for (const auto& [own, isMovable] : items_) {
      const Item item = isMovable ? items_[(next++)->second].first : own;
      to = std::copy(before_.begin() + (item.first - part.first),
                     before_.begin() + (item.end - part.first), to);
    }
  }

  // A cluster that comes from there keeps between its borders, as a link keeps to its lane.
  void collectPlaces(const Rank& rank, Item item, Side side) {
    const auto collect = [&](int vertex) {
      for (const int neighbour : vertices_[vertex].*side) {
        places_.push_back(vertices_[neighbour].place);
      }
    };
    if (vertices_[rank[item.first]].isBorder()) {
      for (const int border : {rank[item.first], rank[item.end - 1]}) collect(border);
      if (!places_.empty()) return;
    }
    for (int at = item.first; at < item.end; ++at) collect(rank[at]);
  }

  Vertices& vertices_;
  const Middle middleOf_;
  std::vector<std::pair<double, std::size_t>> movable_;  // the middle of its neighbours
  std::vector<std::pair<Item, bool>> items_;             // and whether it is movable
  std::vector<int> places_;
  Rank before_;
};

// ---- Exchanging vertices that stand next to each other

class Exchange {
 public:
  Exchange(Vertices& vertices, const std::vector<Rank>& ranks) : vertices_(vertices) {
    std::size_t most = 0;
    for (const Rank& rank : ranks) {
      std::size_t ends = 0;
      for (const int vertex : rank) {
        ends += vertices[vertex].predecessors.size() + vertices[vertex].successors.size();
      }
      most = std::max(most, ends);
    }
    places_.resize(most);
  }

  enum class Outcome { none, other, better };  // another order, or one with fewer crossings

  // In one rank, while the others keep their order. `alsoEqual`: where it neither helps nor harms,
  // which may open the way for others.
  Outcome run(Rank& rank, bool alsoEqual) {
    const Outcome outcome = run(rank, {0, static_cast<int>(rank.size())}, alsoEqual);
    if (outcome != Outcome::none) notePlaces(vertices_, rank);
    return outcome;
  }

 private:
  using Places = std::span<const int>;  // sorted

  struct Entry {
    Item item;
    bool comesAsLane;  // from the rank before
    bool goesOnAsLane;
    bool knowsPlaces = false;
    Places before = {};  // of its neighbours
    Places behind = {};

    // Both in one rank, in which they must not cross.
    bool isLaneBeside(const Entry& other) const {
      return (comesAsLane && other.comesAsLane) || (goesOnAsLane && other.goesOnAsLane);
    }
  };

  // From the innermost clusters out.
  Outcome run(Rank& rank, Item part, bool alsoEqual) {
    Outcome outcome = Outcome::none;
    forEachCluster(vertices_, rank, part,
                   [&](Item inside) { outcome = std::max(outcome, run(rank, inside, alsoEqual)); });
    enter(rank, part);
    if (entries_.size() < 2) return outcome;
    constexpr int rounds = 8;
    bool hasMoved = false;
    for (int round = 0; round < rounds; ++round) {
      bool helpsNow = false;
      for (std::size_t place = 1; place < entries_.size(); ++place) {
        Entry& upper = entries_[place - 1];
        Entry& lower = entries_[place];
        if (upper.isLaneBeside(lower)) continue;
        for (Entry* const entry : {&upper, &lower}) {
          if (!entry->knowsPlaces) findPlaces(rank, *entry);
        }
        const int64_t now = crossingsOf(upper, lower);
        if (now == 0) continue;
        const int64_t then = crossingsOf(lower, upper);
        if (then > now || (then == now && !(alsoEqual && round == 0))) continue;
        helpsNow |= then < now;
        hasMoved = true;
        std::swap(upper, lower);
      }
      if (helpsNow) outcome = Outcome::better;
      if (!helpsNow) break;
    }
    if (!hasMoved) return outcome;
    before_.assign(rank.begin() + part.first, rank.begin() + part.end);
    auto to = rank.begin() + part.first;
    for (const Entry& entry : entries_) {
      to = std::copy(before_.begin() + (entry.item.first - part.first),
                     before_.begin() + (entry.item.end - part.first), to);
    }
    return std::max(outcome, Outcome::other);
  }

  void enter(const Rank& rank, Item part) {
    entries_.clear();
    placesEnd_ = places_.begin();
    forEachItem(vertices_, rank, part, [&](Item item) {
      const Vertex& first = vertices_[rank[item.first]];
      const auto isLaneTo = [&](const std::vector<int>& neighbours) {
        return first.isPlaceholder() && !neighbours.empty() &&
               vertices_[neighbours.front()].isPlaceholder();
      };
      entries_.push_back({item, isLaneTo(first.predecessors), isLaneTo(first.successors)});
    });
  }

  void findPlaces(const Rank& rank, Entry& entry) {
    entry.before = placesOf(rank, entry.item, &Vertex::predecessors);
    entry.behind = placesOf(rank, entry.item, &Vertex::successors);
    entry.knowsPlaces = true;
  }

  Places placesOf(const Rank& rank, Item item, Side side) {
    const auto first = placesEnd_;
    for (int at = item.first; at < item.end; ++at) {
      for (const int neighbour : vertices_[rank[at]].*side) {
        *placesEnd_++ = vertices_[neighbour].place;
      }
    }
    if (placesEnd_ - first > 1) std::sort(first, placesEnd_);
    return {first, placesEnd_};
  }

  static int64_t inversions(Places upper, Places lower) {
    if (upper.empty() || lower.empty() || upper.back() <= lower.front()) return 0;
    if (upper.front() > lower.back()) return std::ssize(upper) * std::ssize(lower);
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

  Vertices& vertices_;
  std::vector<int> places_;  // with room for those of any rank, so that none moves
  std::vector<int>::iterator placesEnd_;
  std::vector<Entry> entries_;
  Rank before_;
};

// A rank has another turn when its order has changed, or that of a neighbour.
void exchangeNeighbours(Exchange& exchange, std::vector<Rank>& ranks, bool alsoEqual) {
  constexpr int rounds = 4;
  std::vector<bool> isDue(ranks.size() + 2, true);  // with one before them, and one behind
  for (int round = 0; round < rounds; ++round) {
    bool helped = false;
    for (std::size_t i = 0; i < ranks.size(); ++i) {
      if (!isDue[i + 1]) continue;
      const Exchange::Outcome outcome = exchange.run(ranks[i], alsoEqual && round == 0);
      const bool hasChanged = outcome != Exchange::Outcome::none;
      isDue[i + 1] = hasChanged;
      if (hasChanged) isDue[i] = isDue[i + 2] = true;
      helped |= outcome == Exchange::Outcome::better;
    }
    if (!helped) break;
  }
}

// ---- One search from a given order

struct Order {
  std::vector<Rank> ranks;
  int64_t crossings;
};

class Search {
 public:
  Search(Vertices& vertices, std::vector<Rank> ranks, Middle middleOf)
      : vertices_(vertices), ranks_(std::move(ranks)), middleOf_(middleOf) {}

  // Goes on until it has done so many sweeps in all, or the last ones were without success.
  void run(int sweeps, int patience, Order& best) {
    for (const Rank& rank : ranks_) notePlaces(vertices_, rank);
    Sweeper sweeper(vertices_, middleOf_);
    Exchange exchange(vertices_, ranks_);
    for (; done_ < sweeps && done_ - last_ < patience && fewest_ > 0; ++done_) {
      sweeper.run(ranks_, done_ % 2 == 0);
      exchangeNeighbours(exchange, ranks_, done_ % 4 >= 2);
      const int64_t crossings = countCrossings(vertices_, ranks_);
      if (crossings < fewest_) {
        fewest_ = crossings;
        last_ = done_;
      }
      if (crossings < best.crossings) best = {ranks_, crossings};
    }
  }

  int64_t fewest() const { return fewest_; }

 private:
  Vertices& vertices_;
  std::vector<Rank> ranks_;
  const Middle middleOf_;
  int64_t fewest_ = INT64_MAX;
  int done_ = 0;
  int last_ = 0;  // with success
};

// From either order, and with either middle. In a large net only two of these searches begin, and
// the better one goes on.
void search(Vertices& vertices, const std::vector<Rank>& ranks, const std::vector<Rank>& upsideDown,
            Order& best) {
  constexpr std::size_t large = 5'000;  // vertices, with those of links and clusters
  std::size_t size = 0;
  for (const Rank& rank : ranks) size += rank.size();
  const bool isLarge = size >= large;
  constexpr int mostSweeps = 32;
  const int firstSweeps = isLarge ? 2 : mostSweeps;
  const int patience = isLarge ? 4 : 6;

  using Start = std::pair<const std::vector<Rank>&, Middle>;
  const Start all[] = {{ranks, meanOf},
                       {ranks, weightedMedianOf},
                       {upsideDown, meanOf},
                       {upsideDown, weightedMedianOf}};
  std::span<const Start> starts = all;
  if (isLarge) starts = starts.subspan(1, 2);

  std::vector<Search> searches;
  for (const auto& [order, middleOf] : starts) {
    if (best.crossings == 0) return;
    searches.emplace_back(vertices, order, middleOf).run(firstSweeps, patience, best);
  }
  std::ranges::min_element(searches, {}, &Search::fewest)->run(mostSweeps, patience, best);
}

void turnUpsideDown(const Vertices& vertices, Rank& rank) {
  std::ranges::reverse(rank);
  for (int& vertex : rank) {
    if (vertices[vertex].isBorder()) vertex = vertices[vertex].otherBorder;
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
  for (Rank& rank : upsideDown) turnUpsideDown(vertices, rank);
  search(vertices, wide, upsideDown, best);
  auto found = best.ranks.begin();
  for (Rank& rank : ranks) {
    if (!isWide(rank)) continue;
    rank = std::move(*found++);
    notePlaces(vertices, rank);
  }
}

}  // namespace engine::layered
