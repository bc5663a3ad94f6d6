#pragma once

#include <cstdint>
#include <forward_list>
#include <map>
#include <unordered_map>
#include <vector>

#include "app/engine_names.h"
#include "wrapper/scheduling.h"

namespace app {

class RyLink;
class RyLogicNode;
class RyMultiProject;

// The dates between which something has to lie; 0 is none.
struct DateLimits {
  uint32_t start = 0;
  uint32_t end = 0;

  void narrow(DateLimits other);
};

// The parents in the outline that is on, with their tasks, also those that a filter hides.
//
// A phase begins with its first task and ends with its last. So its links and its limits hold for
// each of them, and what has happened is told by them alone: both schedulers plan tasks only.
class Phases {
 public:
  explicit Phases(const RyMultiProject& project);

  // Whether they still are the same, with the same tasks but for those that are new or gone.
  bool areCurrent() const;
  bool contains(const RyLogicNode& node) const;
  // A new task gets its place in the outline after its record.
  bool isPlaced(const RyLogicNode& node) const;
  // The node, and all tasks and phases below it.
  std::vector<RyLogicNode*> allIn(RyLogicNode& node) const;
  // The innermost phase around a node; null when it stands in none.
  RyLogicNode* phaseOf(const RyLogicNode& node) const;
  // Whether a link between them binds any tasks: one between a phase and what it holds doesn't.
  bool canBeLinked(const RyLogicNode& from, const RyLogicNode& to) const {
    return !isWithin(from, to) && !isWithin(to, from);
  }
  // What `limitsOf` tells of a task and of each phase around it, together.
  template <class LimitsOf>
  DateLimits limit(const RyLogicNode& task, LimitsOf limitsOf) const {
    DateLimits limits;
    for (const RyLogicNode* node = &task; node; node = phaseOf(*node))
      limits.narrow(limitsOf(*node));
    return limits;
  }

 private:
  bool isWithin(const RyLogicNode& node, const RyLogicNode& phase) const;

  const RyMultiProject& project_;
  const unsigned shape_;  // of the outline; 0 while it is off or has no phases
};

inline bool reachesStart(GsLinkType type) {
  return type == GsLinkType::startStart || type == GsLinkType::finishStart;
}

// Phases in the scheduler's net. They are no activities there: up to four points in time join the
// tasks of each with what the phase is linked to. The points are made for a run that reads the
// whole net, and last until the next one.
class ScheduledPhases : public Phases {
 public:
  ScheduledPhases(RyMultiProject& project, GfgsProject& net) : Phases(project), net_(net) {}

  // The counterpart of a link in the net; null for one that binds nothing there.
  GfgsLink* provideLink(RyLink& link, GsLinkType type);
  // Then joins a task with the points of its phases. Of equal ones, the first start or the last end
  // is told by the order in which they come.
  void join(const RyLogicNode& task);

 private:
  // How tasks are joined with a point, from which links leave, or which they reach.
  struct Joint {
    GsNodeKind point;
    GsLinkType type;
    bool isLeft;
    auto operator<=>(const Joint&) const = default;
  };
  const GfgsNode* activityAt(const RyLogicNode& node, const Joint& joint);

  GfgsProject& net_;
  std::unordered_map<const RyLogicNode*, std::map<Joint, GfgsNode>> points_;
  std::forward_list<GfgsLink> joins_;  // the last goes first, which is fastest
};

}  // namespace app
