#include "app/model/document/scheduled_phases.h"

#include <algorithm>

#include "app/data/record.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/links/link.h"

namespace app {

GfgsLink* ScheduledPhases::provideLink(RyLink& link, GsLinkType type) {
  using enum GsLinkType;
  RyLogicNode &from = *link.getPredecessor(), &to = *link.getSuccessor();
  if (!canBeLinked(from, to)) return link.provideGfgsLink(net_, nullptr, nullptr);
  const bool leavesStart = type == startStart || type == startFinish;
  const bool reachesStart = type == startStart || type == finishStart;
  return link.provideGfgsLink(net_, activityAt(from, leavesStart ? leftStart : leftEnd),
                              activityAt(to, reachesStart ? reachedStart : reachedEnd));
}

void ScheduledPhases::add(const RyLogicNode& task) {
  for (const RyLogicNode* phase = phaseOf(task); phase; phase = phaseOf(*phase)) {
    for (const Side side : {leftStart, leftEnd, reachedStart, reachedEnd})
      if (const auto point = points_.find({phase, side}); point != points_.end())
        join(point->second, side, task);
  }
}

const GfgsNode* ScheduledPhases::activityAt(RyLogicNode& node, Side side) {
  if (!contains(node)) return node.getGfgsNode();
  const auto [found, isNew] = points_.try_emplace({&node, side}, net_);
  GfgsNode& point = found->second;
  if (!isNew) return &point;
  point.setUp({.kind = side == leftStart    ? GsNodeKind::firstStart
                       : side == reachedEnd ? GsNodeKind::lastEnd
                                            : GsNodeKind::point});
  std::vector<RyLogicNode*> tasks = allIn(node);
  std::ranges::sort(tasks, {}, [](const auto* task) { return task->getRecord()->getRank(); });
  for (const RyLogicNode* const task : tasks) join(point, side, *task);
  return &point;
}

void ScheduledPhases::join(const GfgsNode& point, Side side, const RyLogicNode& task) {
  if (!task.getGfgsNode()) return;
  const bool isLeft = side == leftStart || side == leftEnd;
  GfgsLink& link = joins_.emplace_front(net_, side == leftStart    ? GsLinkType::startStart
                                              : side == reachedEnd ? GsLinkType::finishFinish
                                                                   : GsLinkType::finishStart);
  link.set(GsLinkAttr::predecessor, isLeft ? task.getGfgsNode() : &point);
  link.set(GsLinkAttr::successor, isLeft ? &point : task.getGfgsNode());
}

}  // namespace app
