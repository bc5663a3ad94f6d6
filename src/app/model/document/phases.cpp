/*
 * Answers where a node stands among the parents of the outline, and puts these phases into the
 * scheduler's net as points in time. A Phases object notes the outline's shape when it is made;
 * with shape 0, no node is a phase. During a run, provideLink makes the points that the links
 * need, then join ties each task to the points of all phases around it.
 */
#include "app/model/document/phases.h"

#include <algorithm>

#include "app/grouping/group_handler.h"
#include "app/grouping/rows/logic_node.h"
#include "app/grouping/tree/group_tree.h"
#include "app/grouping/tree/walk.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/document/project.h"
#include "app/model/links/link.h"

namespace app {
namespace {

unsigned shapeOfOutline(const RyMultiProject& project) {
  const RyBarChart* const chart = project.getRyBarChart();
  const bool isOn = chart && chart->isOutline();
  return isOn ? chart->getGroupHandler().tree().shape() : 0;
}

}  // namespace

void DateLimits::narrow(DateLimits other) {
  start = std::max(start, other.start);
  // An end of 0 is none and must not win as the minimum: 10 to 0 narrowed by 5 to 20 gives 10 to
  // 20.
  if (other.end != 0) end = end == 0 ? other.end : std::min(end, other.end);
}

Phases::Phases(const RyMultiProject& project)
    : project_(project), shape_(shapeOfOutline(project)) {}

bool Phases::areCurrent() const { return shape_ == shapeOfOutline(project_); }

bool Phases::contains(const RyLogicNode& node) const {
  return shape_ != 0 && node.getHeadedGroup();
}

bool Phases::isPlaced(const RyLogicNode& node) const { return shape_ == 0 || node.getGroupEntry(); }

std::vector<RyLogicNode*> Phases::allIn(RyLogicNode& node) const {
  std::vector<RyLogicNode*> nodes{&node};
  if (contains(node)) {
    walkBelow(*node.getHeadedGroup(),
              [&](const GroupEntry& entry) { nodes.push_back(entry.node); });
  }
  return nodes;
}

RyLogicNode* Phases::phaseOf(const RyLogicNode& node) const {
  const GroupEntry* const entry = shape_ != 0 ? node.getGroupEntry() : nullptr;
  const GroupEntry* const phase = entry ? entry->holder->entry() : nullptr;
  return phase ? phase->node : nullptr;
}

bool Phases::isWithin(const RyLogicNode& node, const RyLogicNode& phase) const {
  const RyLogicNode* outer = &node;
  while (outer && outer != &phase) outer = phaseOf(*outer);
  // A node counts as within itself, so canBeLinked refuses a link from a node to itself.
  return outer;
}

GfgsLink* ScheduledPhases::provideLink(RyLink& link, GsLinkType type) {
  using enum GsLinkType;
  constexpr Joint kFirstStart{GsNodeKind::firstStart, startStart, true};
  constexpr Joint kAllEnds{GsNodeKind::point, finishStart, true};
  constexpr Joint kAllStarts{GsNodeKind::point, finishStart, false};
  constexpr Joint kLastEnd{GsNodeKind::lastEnd, finishFinish, false};
  const RyLogicNode &from = *link.getPredecessor(), &to = *link.getSuccessor();
  if (!canBeLinked(from, to)) return link.provideGfgsLink(net_, nullptr, nullptr);
  // A finish-finish link between two phases leaves the point behind all ends of the first and
  // reaches the last end of the second.
  const bool leavesStart = type == startStart || type == startFinish;
  return link.provideGfgsLink(net_, activityAt(from, leavesStart ? kFirstStart : kAllEnds),
                              activityAt(to, reachesStart(type) ? kAllStarts : kLastEnd));
}

const GfgsNode* ScheduledPhases::activityAt(const RyLogicNode& node, const Joint& joint) {
  if (!contains(node)) return node.getGfgsNode();
  // Links with the same joint share one point, which is set up once. Elements of these maps don't
  // move, so its address holds while others are added.
  const auto [found, isNew] = points_[&node].try_emplace(joint, net_);
  if (isNew) found->second.setUp({.kind = joint.point});
  return &found->second;
}

void ScheduledPhases::join(const RyLogicNode& task) {
  const GfgsNode* const activity = task.getGfgsNode();
  if (!activity) return;
  // Outer phases count too, since their points bind the tasks at each depth below them.
  for (const RyLogicNode* phase = phaseOf(task); phase; phase = phaseOf(*phase)) {
    for (const auto& [joint, point] : points_[phase]) {
      GfgsLink& link = joins_.emplace_front(net_, joint.type);
      link.set(GsLinkAttr::predecessor, joint.isLeft ? activity : &point);
      link.set(GsLinkAttr::successor, joint.isLeft ? &point : activity);
    }
  }
}

}  // namespace app
