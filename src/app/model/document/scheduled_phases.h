#pragma once

#include <forward_list>
#include <map>
#include <unordered_map>

#include "app/engine_names.h"
#include "app/model/document/phases.h"
#include "wrapper/scheduling.h"

namespace app {

class RyLink;
class RyLogicNode;
class RyMultiProject;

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
