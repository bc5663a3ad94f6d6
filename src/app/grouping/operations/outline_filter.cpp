/*
 * Hides and shows the entries of an outline as the chart's filter says, without taking them out of
 * the tree. A filter can be applied to all entries in one walk, or only to nodes whose test is
 * due, in which case the nodes are also adopted into the chart or left out of it.
 */
#include "app/grouping/operations/outline_filter.h"

#include <vector>

#include "app/grouping/display/update_pass.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/rows/logic_node.h"
#include "app/grouping/tree/group_tree.h"
#include "app/grouping/tree/walk.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/node_changes.h"
#include "app/model/chart/nodes/node_collections.h"
#include "app/model/chart/nodes/node_placement.h"

namespace app {

std::vector<RyLogicNode*> applyFilter(RyGroupHandler& groups) {
  NodeCollections& nodes = groups.getChart().nodes();
  if (nodes.isFiltered()) groups.pass().renewData();
  std::vector<RyLogicNode*> showing;
  walkBelow(*groups.tree().root(), [&](GroupEntry& entry) {
    const bool isShown = nodes.contains(*entry.node);
    // The old state has to be read before setHidden overwrites it.
    if (isShown && entry.isHidden) showing.push_back(entry.node);
    groups.tree().setHidden(entry, !isShown);
  });
  return showing;
}

std::vector<RyLogicNode*> showOtherNodes(RyGroupHandler& groups) {
  std::vector<RyLogicNode*> showing;
  groups.change([&] { groups.tree().keepingRows([&] { showing = applyFilter(groups); }); });
  return showing;
}

void followFilter(RyGroupHandler& groups) {
  RyBarChart& chart = groups.getChart();
  const auto comesOrGoes = [&](GroupEntry& entry) {
    RyLogicNode& node = *entry.node;
    const bool isShown = chart.nodes().testNode(node);
    // Unequal values mean agreement: a shown node with isHidden false is already right. False
    // tells the caller that nothing came or went.
    if (isShown != entry.isHidden) return false;
    groups.tree().setHidden(entry, !isShown);
    isShown ? chart.placement().adoptNode(node) : chart.placement().leaveOut(node);
    chart.changes().datesChanged(node);
    return true;
  };
  while (chart.nodes().hasUntestedNodes()) {  // each may bring or take its neighbours along
    for (const RyLogicNode* node : chart.nodes().takeUntestedNodes()) {
      GroupEntry* entry = groups.tree().entryOf(node);
      if (!entry) continue;
      comesOrGoes(*entry);
      // The direct parent is asked even when the node itself stays as it was. Above it, the climb
      // goes on only while the last one asked has come or gone.
      do entry = entry->holder->entry();
      while (entry && comesOrGoes(*entry));
    }
  }
}

}  // namespace app
