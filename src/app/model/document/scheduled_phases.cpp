/*
 * Gives phases a place in the scheduler's net as points in time instead of activities. Making the
 * links creates the points that their types need, one per phase and kind of joint, and joining the
 * tasks then connects them with whatever points exist by that time, so the links have to come
 * first.
 */
#include "app/model/document/scheduled_phases.h"

#include "app/grouping/rows/logic_node.h"
#include "app/model/links/link.h"

namespace app {

GfgsLink* ScheduledPhases::provideLink(RyLink& link, GsLinkType type) {
  using enum GsLinkType;
  constexpr Joint kFirstStart{GsNodeKind::firstStart, startStart, true};
  constexpr Joint kAllEnds{GsNodeKind::point, finishStart, true};
  constexpr Joint kAllStarts{GsNodeKind::point, finishStart, false};
  constexpr Joint kLastEnd{GsNodeKind::lastEnd, finishFinish, false};
  const RyLogicNode &from = *link.getPredecessor(), &to = *link.getSuccessor();
  if (!canBeLinked(from, to)) return link.provideGfgsLink(net_, nullptr, nullptr);
  const bool leavesStart = type == startStart || type == startFinish;
  return link.provideGfgsLink(net_, activityAt(from, leavesStart ? kFirstStart : kAllEnds),
                              activityAt(to, reachesStart(type) ? kAllStarts : kLastEnd));
}

const GfgsNode* ScheduledPhases::activityAt(const RyLogicNode& node, const Joint& joint) {
  if (!contains(node)) return node.getGfgsNode();
  const auto [found, isNew] = points_[&node].try_emplace(joint, net_);
  if (isNew) found->second.setUp({.kind = joint.point});
  return &found->second;
}

void ScheduledPhases::join(const RyLogicNode& task) {
  const GfgsNode* const activity = task.getGfgsNode();
  if (!activity) return;
  // A task is joined with the points of each phase above it, up to the outermost, so the points of
  // nested phases need no links among themselves.
  for (const RyLogicNode* phase = phaseOf(task); phase; phase = phaseOf(*phase)) {
    for (const auto& [joint, point] : points_[phase]) {
      GfgsLink& link = joins_.emplace_front(net_, joint.type);
      link.set(GsLinkAttr::predecessor, joint.isLeft ? activity : &point);
      link.set(GsLinkAttr::successor, joint.isLeft ? &point : activity);
    }
  }
}

}  // namespace app
