#pragma once

#include <algorithm>
#include <utility>
#include <vector>

#include "calendar/scheduling/scheduler.h"

namespace calendar {

// Of two dates of which 0 is none.
inline Seconds earlierOf(Seconds one, Seconds other) {
  return one && other ? std::min(one, other) : std::max(one, other);
}

// What the steps of a run hand on to each other. Activities go by their numbers in the net.
struct Worksheet {
  // With `everything`, all activities are marked, else those that changed since the last run.
  Worksheet(GsProject& project, const GsScheduler& scheduler, bool everything)
      : project(project), scheduler(scheduler), net(project.getSortedNodes()) {
    early.reserve(net.nodes().size());
    late.reserve(net.nodes().size());
    marks.reserve(net.nodes().size());
    for (GsNode* node : net.nodes()) {
      early.push_back(node->results().early);
      late.push_back(node->results().late);
      const bool wasHeld = std::exchange(node->isHeld, false);
      const bool isMarked = std::exchange(node->isMarked, false) || wasHeld || everything;
      marks.push_back({isMarked, isMarked, isMarked});
    }
    if (!net.firstStarts().empty()) latestStarts.resize(net.nodes().size());
  }

  // Should its dates not come out, the project can tell which activity it was.
  void beginNode(std::uint32_t number) const { project.failedNode_ = net.nodes()[number]; }
  void endNodes() const { project.failedNode_ = nullptr; }

  GsProject& project;
  const GsScheduler& scheduler;
  const SortedNet& net;

  std::vector<Dates> early;
  std::vector<Dates> late;
  bool lateFollowsEarly = false;  // the early dates of this run are known when the late ones come

  // Who has to start in time, or so much work ahead of it, for what starts with the first of
  // several activities.
  struct Hold {
    std::uint32_t activity;
    std::uint32_t firstStart;
    std::int32_t ahead;
  };
  std::vector<Hold> holds;
  std::vector<Seconds> latestStarts;  // that these leave to each activity; 0 is any
  Seconds latestStart(std::uint32_t number) const {
    return latestStarts.empty() ? 0 : latestStarts[number];
  }

  // What is to be computed.
  struct Marks {
    bool early;
    bool late;
    bool floats;
  };
  std::vector<Marks> marks;
};

}  // namespace calendar
