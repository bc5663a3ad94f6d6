#include "app/model/document/phases.h"

#include <algorithm>

#include "app/grouping/group_handler.h"
#include "app/grouping/rows/logic_node.h"
#include "app/grouping/tree/group_tree.h"
#include "app/grouping/tree/walk.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/document/project.h"

namespace app {
namespace {

unsigned shapeOfOutline(const RyMultiProject& project) {
  const RyBarChart* const chart = project.getRyBarChart();
  const bool isOn = chart && chart->getGroupingState() == RyBarGroupingState::hierarchy;
  return isOn ? chart->getGroupHandler().tree().shape() : 0;
}

}  // namespace

void DateLimits::narrow(DateLimits other) {
  start = std::max(start, other.start);
  if (other.end != 0) end = end == 0 ? other.end : std::min(end, other.end);
}

Phases::Phases(const RyMultiProject& project)
    : project_(project), shape_(shapeOfOutline(project)) {}

bool Phases::areCurrent() const { return shape_ == shapeOfOutline(project_); }

bool Phases::contains(const RyLogicNode& node) const {
  return shape_ != 0 && node.getHeadedGroup();
}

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
  return outer;
}

}  // namespace app
