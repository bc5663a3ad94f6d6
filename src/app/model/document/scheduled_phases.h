#pragma once

#include <cstddef>
#include <memory>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "app/engine_names.h"
#include "app/model/document/phases.h"
#include "vocabulary/scheduling_commands.h"

namespace app {

class RyLink;
class RyLogicNode;
class RyMultiProject;

// What binds the tasks of phases to the links of these, in the scheduler's net. It is made for each
// run that reads the whole net, and lasts until the next one.
//
// In the net, a phase is a point in time at which its tasks can start. If a link needs it, a second
// point stands where all of them have ended. These points have no days off: tasks have.
class ScheduledPhases {
 public:
  ScheduledPhases(RyMultiProject& project, GfgsProject& net);
  ~ScheduledPhases();

  const Phases& phases() const { return phases_; }
  const GfCalendar& calendar() const;  // without days off

  // False for a link between two tasks. One between a phase and its own tasks binds nothing.
  bool bind(const RyLink& link, GsLinkType type, int lag);
  // The links of phases are in the net: none of them is bound again.
  void settle() { isSettled_ = true; }
  // Whether a run goes by dates of phases that the one before has moved.
  bool serveOnce() const;
  // After a run. Where a phase that others start with has turned out to start later, the net says
  // so now, and needs another run.
  bool hasLaterStarts();
  // Whether that goes on for ever: the tasks of a phase wait for one that starts with the phase.
  bool areInCircle() const;

  // Then, for the floats: the task with which a phase starts may slip no further than what starts
  // with the phase. True when that needs one more run; if it ends in a circle, the tasks can be
  // released again.
  bool bindFirstTasks();
  void releaseFirstTasks();

 private:
  // What starts with a phase.
  struct Follower {
    const GfgsNode* activity;
    GsLinkType type;
    int lag;
  };

  const GfgsNode& startOf(const RyLogicNode& phase);
  const GfgsNode& endOf(const RyLogicNode& phase);
  static uint32_t earlyStartOf(const GfgsNode& activity);
  std::vector<const GfgsNode*> firstTasksOf(const RyLogicNode& phase) const;
  // By activities: those that may move with them.
  using Moves = std::unordered_map<const GfgsNode*, std::vector<const GfgsNode*>>;
  bool takesAlong(const Moves& moves, const GfgsNode& task,
                  const std::vector<const GfgsNode*>& others) const;
  void connect(const GfgsNode& from, const GfgsNode& to, GsLinkType type, int lag);

  RyMultiProject& project_;
  const Phases phases_;
  GfgsProject& net_;
  std::unordered_map<const RyLogicNode*, std::unique_ptr<GfgsNode>> ends_;
  std::unordered_map<const RyLogicNode*, std::vector<Follower>> starts_;
  std::vector<std::unique_ptr<GfgsLink>> links_;
  bool isSettled_ = false;
  std::size_t linksOfNet_ = 0;  // those before the ones that bind first tasks
  std::unordered_set<const RyLogicNode*> startedLater_;
  std::size_t timesLater_ = 0;
};

}  // namespace app
