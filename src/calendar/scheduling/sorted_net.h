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
  SortedNet(std::vector<GsNode*> nodes, const std::vector<Edge>& edges);

  const std::vector<GsNode*>& nodes() const { return nodes_; }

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
  std::vector<std::uint32_t> lineUp(const Side& behind, const Side& ahead) const;

  std::vector<GsNode*> nodes_;
  Side predecessors_;
  Side successors_;
  std::vector<std::uint32_t> order_;
};

}  // namespace calendar
