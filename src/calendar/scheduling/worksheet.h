#pragma once

#include <algorithm>
#include <cstdint>
#include <queue>
#include <set>
#include <utility>
#include <vector>

#include "calendar/scheduling/scheduler.h"

namespace calendar {

// Of two dates of which 0 is none.
inline Seconds earlierOf(Seconds one, Seconds other) {
  return one && other ? std::min(one, other) : std::max(one, other);
}

// What a run of the scheduler has still to compute, and the results that it has changed. Unless
// they are kept, all activities get back those that they had.
class Worksheet {
 public:
  using Mark = bool GsNode::Marks::*;
  using Results = GsNode::Results;

  // With `everything`, all activities are marked, else those that changed since the last run.
  Worksheet(GsProject& project, const GsScheduler& scheduler, bool everything);
  ~Worksheet() { takeBack(); }
  void takeBack();
  void keep();

  GsProject& project;
  const GsScheduler& scheduler;
  bool lateFollowsEarly = false;  // the early dates of this run are known when the late ones come
  std::set<const GsNode*> insisting;  // points that others have left no choice
  bool hasRefused = false;            // a choice, for a circle that may be gone by the next run
  bool hasNodes(GsNode::Kind kind) const { return project.kinds_.contains(kind); }
  void forEachNode(const auto& action) const { project.nodes_.forEach(action); }

  void mark(GsNode& node, Mark dates);  // the early or the late ones; then also its floats
  void markFloats(GsNode& node);
  void markAll(Mark dates);
  // Then, the next one that is marked: early dates come after those of all that it waits for, late
  // ones before them. Null when there is none.
  void beginPass(Mark dates);
  GsNode* takeNext();
  // Should its dates not come out, the project can tell which one it was.
  void begin(GsNode* node) const { project.failedNode_ = node; }

  // How far the activities reach from this border, by these dates. Work that was done beyond it
  // makes the project no shorter than nothing.
  Seconds findOutermost(Dates Results::*dates, Seconds Dates::*border) const;

  static Results& resultsOf(GsNode& node) { return node.results_; }
  void copyDates(Dates Results::*from, Dates Results::*to) const;
  void store(GsLink& link, const Results& results) const;
  // Those whose floats are marked. More can come while they are computed.
  std::size_t touchedCount() const { return touched_.size(); }
  GsNode& touched(std::size_t place) const { return *touched_[place].node; }

 private:
  struct Turn {
    std::int64_t rank;  // by level, and among equals by the order in which they came
    GsNode* node;
    auto operator<=>(const Turn& other) const { return rank <=> other.rank; }
    bool operator==(const Turn&) const = default;
  };
  struct Touched {
    GsNode* node;
    Results former;
  };
  void lineUp(GsNode& node);

  Mark now_ = nullptr;
  std::priority_queue<Turn> turns_;
  std::vector<Touched> touched_;
};

}  // namespace calendar
