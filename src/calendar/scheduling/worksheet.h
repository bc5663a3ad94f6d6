#pragma once

#include <utility>
#include <vector>

#include "calendar/scheduling/scheduler.h"

namespace calendar {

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
      const bool isMarked = std::exchange(node->isMarked, false) || everything;
      marks.push_back({isMarked, isMarked, isMarked});
    }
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

  // What is to be computed.
  struct Marks {
    bool early;
    bool late;
    bool floats;
  };
  std::vector<Marks> marks;
};

}  // namespace calendar
