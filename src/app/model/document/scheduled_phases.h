#pragma once

#include <forward_list>
#include <map>
#include <utility>

#include "app/engine_names.h"
#include "app/model/document/phases.h"
#include "wrapper/scheduling.h"

namespace app {

class RyLink;
class RyLogicNode;
class RyMultiProject;

// Phases in the scheduler's net. They are no activities there: up to four points in time join the
// tasks of each with what the phase is linked to. The points are made for a run that reads the
// whole net, and last until the next one.
class ScheduledPhases : public Phases {
 public:
  ScheduledPhases(RyMultiProject& project, GfgsProject& net) : Phases(project), net_(net) {}

  // The counterpart of a link in the net; null for one that binds nothing there.
  GfgsLink* provideLink(RyLink& link, GsLinkType type);
  // Joins a task that is new in the net with the links of its phases.
  void add(const RyLogicNode& task);

 private:
  // Where links leave a phase, or reach it.
  enum Side { leftStart, leftEnd, reachedStart, reachedEnd };

  const GfgsNode* activityAt(RyLogicNode& node, Side side);
  void join(const GfgsNode& point, Side side, const RyLogicNode& task);

  GfgsProject& net_;
  std::map<std::pair<const RyLogicNode*, Side>, GfgsNode> points_;
  std::forward_list<GfgsLink> joins_;  // of tasks with them; the last goes first, which is fastest
};

}  // namespace app
