#include "app/model/document/scheduled_phases.h"

#include <algorithm>
#include <unordered_set>

#include "app/grouping/rows/logic_node.h"
#include "app/model/document/node_calendars.h"
#include "app/model/document/project.h"
#include "app/model/links/link.h"
#include "app/model/records/records.h"
#include "app/settings/project_data.h"
#include "app/settings/tools.h"
#include "wrapper/calendars.h"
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
    : project_(project), phases_(project), net_(net) {}

ScheduledPhases::~ScheduledPhases() = default;

bool ScheduledPhases::bind(const RyLink& link, GsLinkType type, int lag) {
  const RyLogicNode& from = *link.getPredecessor();
  const RyLogicNode& to = *link.getSuccessor();
  if (!phases_.contains(from) && !phases_.contains(to)) return false;
  if (phases_.isWithin(from, to) || phases_.isWithin(to, from)) return true;

  const GfgsNode* source = from.getGfgsNode();
  if (phases_.contains(from)) {
    source = leavesStart(type) ? &startOf(from) : &endOf(from);
    starts_[&from] |= leavesStart(type);
  }
  if (!phases_.contains(to)) {
    connect(*source, *to.getGfgsNode(), type, lag);
  } else if (reachesStart(type)) {
    connect(*source, startOf(to), type, lag);
  } else {
    // Those that no other task of the phase follows.
    const std::vector<RyLogicNode*> tasks = phases_.tasksBelow(to);
    const std::unordered_set<const RyLogicNode*> inside(tasks.begin(), tasks.end());
    for (const RyLogicNode* const task : tasks) {
      const bool isLast =
          std::ranges::none_of(project_.records().getLinksOfNode(*task), [&](const RyLink* each) {
            return each->getPredecessor() == task && inside.contains(each->getSuccessor());
          });
      if (isLast) connect(*source, *task->getGfgsNode(), type, lag);
    }
  }
  return true;
}

const GfgsNode& ScheduledPhases::startOf(const RyLogicNode& phase) {
  if (starts_.try_emplace(&phase, false).second) {
    for (const RyLogicNode* const task : phases_.tasksBelow(phase))
      connect(*phase.getGfgsNode(), *task->getGfgsNode(), GsLinkType::finishStart, 0);
  }
  return *phase.getGfgsNode();
}

const GfgsNode& ScheduledPhases::endOf(const RyLogicNode& phase) {
  std::unique_ptr<GfgsNode>& end = ends_[&phase];
  if (!end) {
    end = std::make_unique<GfgsNode>(net_);
    end->set(GsScheduledAttr::timeUnit, project_.getProjectData().getTimeUnit());
    end->set(GsScheduledAttr::calendar, project_.nodeCalendars().getEngineCalendar(&phase));
    for (const RyLogicNode* const task : phases_.tasksBelow(phase))
      connect(*task->getGfgsNode(), *end, GsLinkType::finishStart, 0);
  }
  return *end;
}

void ScheduledPhases::connect(const GfgsNode& from, const GfgsNode& to, GsLinkType type, int lag) {
  GfgsLink& link = *links_.emplace_back(std::make_unique<GfgsLink>(net_));
  link.set(GsLinkAttr::predecessor, &from);
  link.set(GsLinkAttr::successor, &to);
  link.set(GsLinkAttr::type, type);
  link.set(GsLinkAttr::lag, lag);
}

bool ScheduledPhases::hasLaterStarts() {
  bool found = false;
  for (const auto& [phase, isFollowed] : starts_) {
    if (!isFollowed) continue;
    const auto startOf = [&](const GfgsNode& activity) {
      return RyTool::dateStringToULong(project_, activity.get(GsScheduledAttr::earlyStart));
    };
    uint32_t first = UINT32_MAX;
    for (const RyLogicNode* const task : phases_.tasksBelow(*phase))
      first = std::min(first, startOf(*task->getGfgsNode()));
    GfgsNode& start = *phase->getGfgsNode();
    if (first == UINT32_MAX || first <= startOf(start)) continue;
    start.set(GsNodeAttr::startNotEarlierThan, RyTool::dateULongToString(project_, first));
    startedLater_.insert(phase);
    found = true;
  }
  if (found) ++timesLater_;
  return found;
}

// Without a circle, each time puts at least one of the phases right. Days off may take it a few
// times, where the calendar of a phase isn't that of its tasks.
bool ScheduledPhases::areInCircle() const {
  constexpr std::size_t timesForEach = 4;
  return timesLater_ > timesForEach * startedLater_.size();
}

}  // namespace app
