#include "app/model/document/scheduled_phases.h"

#include "app/grouping/rows/logic_node.h"
#include "app/model/document/project.h"
#include "app/model/links/link.h"
#include "app/model/records/records.h"
#include "wrapper/scheduling.h"

namespace app {
namespace {

bool leavesStart(GsLinkType type) {
  return type == GsLinkType::startStart || type == GsLinkType::startFinish;
}
bool reachesStart(GsLinkType type) {
  return type == GsLinkType::startStart || type == GsLinkType::finishStart;
}

}  // namespace

ScheduledPhases::ScheduledPhases(RyMultiProject& project, GfgsProject& net)
    : phases_(project), net_(net) {
  for (RyLogicNode* const node : project.records().getAllNodes())
    if (phases_.contains(*node)) node->provideGfgsNode(net).setKind(GsNodeKind::point);
}

ScheduledPhases::~ScheduledPhases() {
  for (const auto& [address, link] : links_)
    if (link.get()) link.get()->deleteGfgsLink();
  for (auto& [phase, point] : points_)
    while (!point.links.empty()) point.links.pop_back();  // the last first: see GsProject::connect
}

GfgsLink* ScheduledPhases::provideLink(RyLink& link, GsLinkType type) {
  RyLogicNode& from = *link.getPredecessor();
  RyLogicNode& to = *link.getSuccessor();
  if (phases_.contains(from) || phases_.contains(to)) {
    if (!links_.try_emplace(&link, &link).second) return link.getGfgsLink();
    link.deleteGfgsLink();
    if (!phases_.canBeLinked(from, to)) return nullptr;
  }
  return link.provideGfgsLink(
      net_, activityAt(from, leavesStart(type) ? Side::leftStart : Side::leftEnd),
      activityAt(to, reachesStart(type) ? Side::reachedStart : Side::reachedEnd));
}

void ScheduledPhases::add(const RyLogicNode& task) {
  for (const RyLogicNode* phase = phases_.phaseOf(task); phase; phase = phases_.phaseOf(*phase)) {
    auto point = points_.lower_bound({phase, Side{}});
    for (; point != points_.end() && point->first.first == phase; ++point)
      join(point->second, point->first.second, task);
  }
}

const GfgsNode* ScheduledPhases::activityAt(RyLogicNode& node, Side side) {
  if (!phases_.contains(node)) return node.getGfgsNode();
  auto point = points_.find({&node, side});
  if (point == points_.end())
    point = points_.emplace(std::pair(&node, side), makePoint(node, side)).first;
  return point->second.node;
}

ScheduledPhases::Point ScheduledPhases::makePoint(RyLogicNode& phase, Side side) {
  Point point;
  if (side != Side::leftStart) point.own = std::make_unique<GfgsNode>(net_);
  point.node = point.own ? point.own.get() : phase.getGfgsNode();
  point.node->setKind(side == Side::leftStart    ? GsNodeKind::firstStart
                      : side == Side::reachedEnd ? GsNodeKind::lastEnd
                                                 : GsNodeKind::point);
  for (const RyLogicNode* const node : phases_.allIn(phase)) join(point, side, *node);
  return point;
}

void ScheduledPhases::join(Point& point, Side side, const RyLogicNode& task) {
  if (phases_.contains(task) || !task.getGfgsNode()) return;
  GfgsLink& link = *point.links.emplace_back(std::make_unique<GfgsLink>(net_, GsLinkType::none));
  const bool isLeft = side == Side::leftStart || side == Side::leftEnd;
  link.set(GsLinkAttr::predecessor, isLeft ? task.getGfgsNode() : point.node);
  link.set(GsLinkAttr::successor, isLeft ? point.node : task.getGfgsNode());
}

}  // namespace app
