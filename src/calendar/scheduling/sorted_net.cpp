/*
 * Lays out nodes and links in flat rows, sorts the nodes so that predecessors come first, and
 * answers questions about paths and cycles from that. The constructor sets aside the links by
 * which points choose among activities; connect() then builds both rows of neighbours and order_
 * from the rest. Who reaches whom is found for up to 64 marks at once: each node has a word of
 * bits, and passBack() carries them from successors to predecessors. As it walks order_, connect()
 * has to come first.
 */
#include "calendar/scheduling/sorted_net.h"

#include <algorithm>
#include <functional>
#include <iterator>
#include <limits>
#include <numeric>
#include <ranges>
#include <utility>

namespace calendar {
namespace {

// As many as an element of Sets has bits.
constexpr std::size_t kSetSize = 64;

}  // namespace

SortedNet::SortedNet(std::vector<GsNode*> nodes, std::vector<Edge> edges)
    : nodes_(std::move(nodes)) {
  using enum GsNode::Kind;
  const auto is = [&](std::uint32_t number, GsNode::Kind kind) {
    return nodes_[number]->kind() == kind;
  };
  // Both groups keep their order, which decides which of several parallel links counts as the
  // first.
  const auto takeOut = [&](auto belongs) {
    const auto others = std::ranges::stable_partition(edges, std::not_fn(belongs));
    const std::vector<Edge> taken(others.begin(), others.end());
    edges.erase(others.begin(), others.end());
    return taken;
  };
  bool hasLastEnds = false;
  for (std::uint32_t number = 0; number < nodes_.size(); ++number) {
    if (is(number, activity)) continue;
    isPoint_.resize(nodes_.size());
    isPoint_[number] = true;
    if (is(number, firstStart)) firstStarts_.push_back(number);
    hasLastEnds |= is(number, lastEnd);
  }
  // At a point, a link whose type binds no dates counts as finish-start without lag. This precedes
  // takeOut(), so that the links taken out are changed as well.
  for (Edge& edge : edges) {
    if (!hasPoints() || edge.relation.bindsDates()) continue;
    if (isPoint(edge.predecessor) || isPoint(edge.successor))
      edge.relation = {Relation::Type::finishStart, 0, true};
  }
  if (!firstStarts_.empty()) {
    // From here on only startingWith() finds these links: they neither hold a point back in order_
    // nor show up in findCycleLinks().
    const auto starting = takeOut([&](const Edge& edge) { return is(edge.successor, firstStart); });
    starting_ = Side(nodes_.size(), starting, &Edge::successor, &Edge::predecessor);
  }
  // findLastEnds() needs successors_ and order_, so the net is connected once without these links,
  // and again with those that it picks.
  if (hasLastEnds) {
    const auto ends = takeOut([&](const Edge& edge) { return is(edge.predecessor, lastEnd); });
    connect(edges);
    std::ranges::copy(findLastEnds(ends), std::back_inserter(edges));
  }
  connect(edges);
}

void SortedNet::connect(const std::vector<Edge>& edges) {
  predecessors_ = Side(nodes_.size(), edges, &Edge::successor, &Edge::predecessor);
  successors_ = Side(nodes_.size(), edges, &Edge::predecessor, &Edge::successor);
  order_ = lineUp(predecessors_, successors_);
}

SortedNet::Side::Side(std::size_t nodes, const std::vector<Edge>& edges, End own, End other)
    : starts_(nodes + 1), neighbours_(edges.size()) {
  // Counts go one place further on, so that their sums are starts: own ends 0, 0 and 2 among 3
  // nodes give counts 0, 2, 0, 1 and starts 0, 2, 2, 3. Node 1 has the empty range from 2 to 2.
  for (const Edge& edge : edges) ++starts_[edge.*own + 1];
  std::partial_sum(starts_.begin(), starts_.end(), starts_.begin());
  std::vector<std::uint32_t> next = starts_;
  for (const Edge& edge : edges)
    neighbours_[next[edge.*own]++] = {edge.link, edge.relation, edge.*other, false};

  // Keeps, for each neighbour, the node that met it last, so nothing has to be cleared between
  // nodes.
  std::vector<std::uint32_t> lastMetBy(nodes, std::numeric_limits<std::uint32_t>::max());
  for (std::uint32_t number = 0; number < nodes; ++number) {
    for (std::uint32_t i = starts_[number]; i < starts_[number + 1]; ++i) {
      Neighbour& neighbour = neighbours_[i];
      neighbour.isParallel = std::exchange(lastMetBy[neighbour.number], number) == number;
    }
  }
}

// The activities that no link from behind holds back, then those that only these held back, and so
// on. Within such a round the last comes first: neighbours in memory stay neighbours.
std::vector<std::uint32_t> SortedNet::lineUp(const Side& behind, const Side& ahead) const {
  std::vector<std::uint32_t> line;
  std::vector<std::uint32_t> heldBackBy;
  line.reserve(nodes_.size());
  heldBackBy.reserve(nodes_.size());
  for (std::uint32_t number = 0; number < nodes_.size(); ++number) {
    // Parallel links count one by one here and are taken off one by one below, so both sides have
    // to come from the same edges.
    heldBackBy.push_back(static_cast<std::uint32_t>(behind.of(number).size()));
    if (heldBackBy.back() == 0) line.push_back(number);
  }

  std::vector<std::uint32_t> roundOf(nodes_.size());
  std::vector<std::uint32_t> places;  // where the next activity of each round stands
  // The line grows while it is walked, round after round, so a round starts where its number first
  // turns up.
  for (std::uint32_t place = 0; place < line.size(); ++place) {
    const std::uint32_t round = roundOf[line[place]];
    if (round == places.size()) places.push_back(place);
    for (const Neighbour& next : ahead.of(line[place])) {
      if (--heldBackBy[next.number] > 0) continue;
      roundOf[next.number] = round + 1;
      line.push_back(next.number);
    }
  }
  for (std::uint32_t number = static_cast<std::uint32_t>(nodes_.size()); number-- > 0;) {
    if (heldBackBy[number] == 0) line[places[roundOf[number]]++] = number;
  }
  return line;
}

void SortedNet::passBack(Sets& sets) const {
  // One pass is enough: in this order the sets of successors are complete. Nodes missing from
  // order_ collect nothing, but the bits they were given still count for those before them.
  for (const std::uint32_t number : std::views::reverse(order_)) {
    for (const Neighbour& next : successorsOf(number)) sets[number] |= sets[next.number];
  }
}

// Those that lead to activities which no other one of their point follows. An activity that leads
// to the point itself can't end behind it; where all do, they are a circle.
std::vector<SortedNet::Edge> SortedNet::findLastEnds(std::vector<Edge> ends) const {
  std::ranges::stable_sort(ends, {}, &Edge::predecessor);
  const auto forEachPoint = [&](auto first, auto action) {  // as many as a set holds
    // After 64 points the bit is shifted out and becomes 0; the next batch goes on from the
    // returned place.
    for (std::uint64_t bit = 1; bit != 0 && first != ends.end(); bit <<= 1) {
      const std::uint32_t point = first->predecessor;
      const auto last = std::find_if(first, ends.end(),
                                     [&](const Edge& edge) { return edge.predecessor != point; });
      action(std::span(first, last), bit);
      first = last;
    }
    return first;
  };
  std::vector<Edge> found;
  for (auto first = ends.begin(); first != ends.end();) {
    Sets sets(nodes_.size());
    forEachPoint(first, [&](std::span<const Edge> links, std::uint64_t bit) {
      // The point has its bit, too, so an activity that leads to the point counts as followed.
      sets[links.front().predecessor] |= bit;
      for (const Edge& link : links) sets[link.successor] |= bit;
    });
    passBack(sets);
    first = forEachPoint(first, [&](std::span<const Edge> links, std::uint64_t bit) {
      // Asks the successors, as the activity itself has the bit anyway. If A and B belong to a
      // point and A leads to B, only the link to B stays.
      const auto isFollowed = [&](const Edge& link) {
        return std::ranges::any_of(successorsOf(link.successor), [&](const Neighbour& next) {
          return (sets[next.number] & bit) != 0;
        });
      };
      // Without this case, a point whose activities are all followed would lose all its links.
      const bool isCircle = std::ranges::all_of(links, isFollowed);
      for (Edge link : links) {
        if (!isCircle && isFollowed(link)) continue;
        link.relation = {Relation::Type::finishFinish, 0, true};
        found.push_back(link);
      }
    });
  }
  return found;
}

// A mover has the bits of all moved ones, in every group of 64. If R leads to S, and S to both A
// and B, then R and S have both bits, but only S is returned, since R leads on to a mover.
std::vector<std::uint32_t> SortedNet::findMovers(std::span<const std::uint32_t> moved) const {
  std::vector<bool> isMover(nodes_.size(), true);
  for (std::size_t first = 0; first < moved.size(); first += kSetSize) {
    Sets sets(nodes_.size());
    std::uint64_t all = 0;
    for (const std::uint32_t number :
         moved.subspan(first).first(std::min(kSetSize, moved.size() - first))) {
      // The next free bit: 0, 1 and 3 give 1, 2 and 4. The numbers have to differ, as a repeated
      // one would overwrite its first bit and no node could have them all.
      const std::uint64_t bit = all + 1;
      sets[number] = bit;
      all |= bit;
    }
    passBack(sets);
    for (std::size_t number = 0; number < sets.size(); ++number)
      isMover[number] = isMover[number] && sets[number] == all;
  }
  std::vector<std::uint32_t> last;
  for (std::uint32_t number = 0; number < nodes_.size(); ++number) {
    const auto leadsOn = [&](const Neighbour& next) { return isMover[next.number]; };
    if (isMover[number] && std::ranges::none_of(successorsOf(number), leadsOn))
      last.push_back(number);
  }
  return last;
}

// With A to B, B to C, C to B and C to D, the first line-up frees A and the reverse one D. The
// links between B and C remain. Of parallel links only the first is given.
std::vector<GsLink*> SortedNet::findCycleLinks() const {
  std::vector<bool> isFree(nodes_.size());  // no cycle leads there, or none can be reached
  for (const std::uint32_t number : order_) isFree[number] = true;
  for (const std::uint32_t number : lineUp(successors_, predecessors_)) isFree[number] = true;
  std::vector<GsLink*> links;
  for (std::uint32_t number = 0; number < nodes_.size(); ++number) {
    for (const Neighbour& before : predecessorsOf(number)) {
      const bool isOnCycle = !isFree[number] && !isFree[before.number];
      if (isOnCycle && !before.isParallel) links.push_back(before.link);
    }
  }
  return links;
}

}  // namespace calendar
