#include "app/model/document/scheduled_phases.h"

#include <algorithm>
#include <unordered_set>

#include "app/data/record.h"
#include "app/grouping/group.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/rows/logic_node.h"
#include "app/grouping/tree/group_tree.h"
#include "app/model/chart/bar_chart.h"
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

// Whether the node is the other one, or stands below it.
bool isWithin(const RyMultiProject& project, const RyLogicNode& node, const RyLogicNode& phase) {
  const RyBarChart* const chart = project.getRyBarChart();
  const GroupEntry* entry = chart ? chart->getGroupHandler().tree().entryOf(&node) : nullptr;
  while (entry && entry->node != &phase) entry = entry->holder->entry();
  return entry;
}

}  // namespace

bool isPhase(const RyLogicNode& node) {
  const RyBarGroup* const group = node.getHeadedGroup();
  const RyNode* const record = node.getRecord();
  return group && !group->ownsGroupNode() && record &&
         record->getDRObjectType() == DRObjectType::node && !group->entries().empty();
}

std::vector<RyLogicNode*> tasksBelow(const RyLogicNode& phase) {
  return isPhase(phase) ? phase.getHeadedGroup()->getNodes(RyBarGroup::Depth::recursive)
                        : std::vector<RyLogicNode*>();
}

ScheduledPhases::ScheduledPhases(RyMultiProject& project, GfgsProject& net)
    : project_(project), net_(net) {}

ScheduledPhases::~ScheduledPhases() = default;

bool ScheduledPhases::bind(const RyLink& link, GsLinkType type, int lag) {
  const RyLogicNode& from = *link.getPredecessor();
  const RyLogicNode& to = *link.getSuccessor();
  if (!isPhase(from) && !isPhase(to)) return false;
  if (isWithin(project_, from, to) || isWithin(project_, to, from)) return true;

  const GfgsNode* source = from.getGfgsNode();
  if (isPhase(from)) {
    source = leavesStart(type) ? &startOf(from) : &endOf(from);
    starts_[&from] |= leavesStart(type);
  }
  if (!isPhase(to)) {
    connect(*source, *to.getGfgsNode(), type, lag);
  } else if (reachesStart(type)) {
    connect(*source, startOf(to), type, lag);
  } else {
    // Those that no other task of the phase follows.
    const std::vector<RyLogicNode*> tasks = tasksBelow(to);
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
    for (const RyLogicNode* const task : tasksBelow(phase))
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
    for (const RyLogicNode* const task : tasksBelow(phase))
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
    for (const RyLogicNode* const task : tasksBelow(*phase))
      first = std::min(first, startOf(*task->getGfgsNode()));
    GfgsNode& start = *phase->getGfgsNode();
    if (first == UINT32_MAX || first <= startOf(start)) continue;
    start.set(GsNodeAttr::startNotEarlierThan, RyTool::dateULongToString(project_, first));
    found = true;
  }
  return found;
}

}  // namespace app
