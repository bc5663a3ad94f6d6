#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "calendar/scheduling/activities.h"

namespace calendar {

// The activities of a project and the links between them, laid out for computing: nets can be
// large, and the scheduler goes through them several times. Activities go by numbers from 0 on.
class SortedNet {
 public:
  struct Edge {
    GsLink* link;
    Relation relation;
    std::uint32_t predecessor;
    std::uint32_t successor;
  };
  SortedNet() = default;
  SortedNet(std::vector<GsNode*> nodes, std::vector<Edge> edges);

  const std::vector<GsNode*>& nodes() const { return nodes_; }
  bool hasPoints() const { return !isPoint_.empty(); }
  bool isPoint(std::uint32_t number) const { return hasPoints() && isPoint_[number]; }

  // The activities so that predecessors come first. Those on a cycle or behind one are missing.
  const std::vector<std::uint32_t>& order() const { return order_; }
  // The links on cycles and between them.
  std::vector<GsLink*> findCycleLinks() const;

  struct Neighbour {
    GsLink* link;
    Relation relation;
    std::uint32_t number;
    bool isParallel;  // an earlier link leads to the same neighbour
  };
  using Neighbours = std::span<const Neighbour>;
  Neighbours predecessorsOf(std::uint32_t number) const { return predecessors_.of(number); }
  Neighbours successorsOf(std::uint32_t number) const { return successors_.of(number); }

  // The points of this kind. The activities among which the first one counts are no predecessors of
  // theirs: the others may wait for what starts with the first.
  const std::vector<std::uint32_t>& firstStarts() const { return firstStarts_; }
  Neighbours startingWith(std::uint32_t number) const {
    return firstStarts_.empty() ? Neighbours() : starting_.of(number);
  }

  // Those that move all of these when they move: the last ones before all of them, or the one of
  // them that leads to the others.
  std::vector<std::uint32_t> findMovers(std::span<const std::uint32_t> moved) const;

 private:
  // The neighbours of all activities on one side, in one row.
  class Side {
   public:
    using End = std::uint32_t Edge::*;
    Side() = default;
    Side(std::size_t nodes, const std::vector<Edge>& edges, End own, End other);
    Neighbours of(std::uint32_t number) const {
      return {neighbours_.data() + starts_[number], neighbours_.data() + starts_[number + 1]};
    }

   private:
    std::vector<std::uint32_t> starts_;  // of each activity, and the end of the last one
    std::vector<Neighbour> neighbours_;
  };
  void connect(const std::vector<Edge>& edges);
  std::vector<std::uint32_t> lineUp(const Side& behind, const Side& ahead) const;
  std::vector<Edge> findLastEnds(std::vector<Edge> ends) const;
  // A set of 64 for each activity, to which those of all that follow it are added.
  using Sets = std::vector<std::uint64_t>;
  void passBack(Sets& sets) const;

  std::vector<GsNode*> nodes_;
  std::vector<bool> isPoint_;  // empty without any
  Side predecessors_;
  Side successors_;
  std::vector<std::uint32_t> order_;
  std::vector<std::uint32_t> firstStarts_;
  Side starting_;
};

}  // namespace calendar
