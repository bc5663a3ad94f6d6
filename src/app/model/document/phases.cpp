#include "app/model/document/phases.h"

#include "app/grouping/rows/logic_node.h"
#include "app/grouping/tree/walk.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/document/project.h"

namespace app {

Phases::Phases(const RyMultiProject& project)
    : isOutlineOn_(project.getRyBarChart() &&
                   project.getRyBarChart()->getGroupingState() == RyBarGroupingState::hierarchy) {}

bool Phases::contains(const RyLogicNode& node) const {
  return isOutlineOn_ && node.getHeadedGroup();
}

std::vector<RyLogicNode*> Phases::tasksBelow(const RyLogicNode& phase) const {
  std::vector<RyLogicNode*> tasks;
  if (!contains(phase)) return tasks;
  walkBelow(*phase.getHeadedGroup(), [&](const GroupEntry& entry) {
    if (!entry.subgroup) tasks.push_back(entry.node);
  });
  return tasks;
}

bool Phases::isWithin(const RyLogicNode& node, const RyLogicNode& phase) const {
  const GroupEntry* entry = contains(phase) ? node.getGroupEntry() : nullptr;
  while (entry && entry->node != &phase) entry = entry->holder->entry();
  return entry || &node == &phase;
}

}  // namespace app
