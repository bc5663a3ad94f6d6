#include "calendar/scheduling/sorted_net.h"

#include <limits>
#include <numeric>
#include <utility>

namespace calendar {

SortedNet::SortedNet(std::vector<GsNode*> nodes, const std::vector<Edge>& edges)
    : nodes_(std::move(nodes)),
      predecessors_(nodes_.size(), edges, &Edge::successor, &Edge::predecessor),
      successors_(nodes_.size(), edges, &Edge::predecessor, &Edge::successor),
      order_(lineUp(predecessors_, successors_)) {}

SortedNet::Side::Side(std::size_t nodes, const std::vector<Edge>& edges, End own, End other)
    : starts_(nodes + 1), neighbours_(edges.size()) {
  for (const Edge& edge : edges) ++starts_[edge.*own + 1];
  std::partial_sum(starts_.begin(), starts_.end(), starts_.begin());
  std::vector<std::uint32_t> next = starts_;
  for (const Edge& edge : edges)
    neighbours_[next[edge.*own]++] = {edge.link, edge.relation, edge.*other, false};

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
    heldBackBy.push_back(static_cast<std::uint32_t>(behind.of(number).size()));
    if (heldBackBy.back() == 0) line.push_back(number);
  }

  std::vector<std::uint32_t> roundOf(nodes_.size());
  std::vector<std::uint32_t> places;  // where the next activity of each round stands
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
