#include "app/model/document/phases.h"

#include "app/grouping/group_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/node_collections.h"
#include "app/model/document/project.h"
#include "app/model/records/hierarchy_placement.h"

namespace app {

Phases::Phases(RyMultiProject& project) {
  RyBarChart* const chart = project.getRyBarChart();
  if (!chart || chart->getGroupingState() != RyBarGroupingState::hierarchy) return;
  const auto add = [this](RyLogicNode& node, const RyLogicNode* parent) {
    if (!parent) return;
    parents_.emplace(&node, parent);
    children_[parent].push_back(&node);
  };
  const std::vector<RyLogicNode*> nodes = chart->nodes().getAllNodes();
  if (chart->nodes().isFiltered()) {
    HierarchyPlacement placement(project);
    for (RyLogicNode* const node : placement.inOrderOfStructure(nodes))
      add(*node, placement.findParentOf(*node));
  } else {
    for (RyLogicNode* const node : nodes) add(*node, chart->getGroupHandler().getParentOf(*node));
  }
}

std::vector<RyLogicNode*> Phases::tasksBelow(const RyLogicNode& phase) const {
  std::vector<RyLogicNode*> tasks;
  std::vector<const RyLogicNode*> open = {&phase};
  while (!open.empty()) {
    const auto found = children_.find(open.back());
    open.pop_back();
    if (found == children_.end()) continue;
    for (RyLogicNode* const child : found->second) {
      if (contains(*child)) {
        open.push_back(child);
      } else {
        tasks.push_back(child);
      }
    }
  }
  return tasks;
}

bool Phases::isWithin(const RyLogicNode& node, const RyLogicNode& phase) const {
  const RyLogicNode* at = &node;
  while (at != &phase) {
    const auto parent = parents_.find(at);
    if (parent == parents_.end()) return false;
    at = parent->second;
  }
  return true;
}

}  // namespace app
