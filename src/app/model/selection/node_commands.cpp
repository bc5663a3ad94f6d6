#include "app/model/selection/node_commands.h"

#include <memory>
#include <unordered_set>
#include <vector>

#include "app/data/interface.h"
#include "app/data/loading/logic_module.h"
#include "app/data/loading/relation_lists.h"
#include "app/data/record.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/node_changes.h"
#include "app/model/chart/nodes/node_collections.h"
#include "app/model/chart/update_suspension.h"
#include "app/model/chart_view.h"
#include "app/model/document/project.h"
#include "app/model/document/records.h"
#include "app/model/links/link.h"
#include "app/model/selection/record_events.h"
#include "app/model/selection/selection.h"

namespace app {
namespace {

using WatchedNodes = std::vector<Watched<RyLogicNode>>;

void deleteEach(RyBarChart& chart, const std::vector<RyLogicNode*>& nodes, DeleteOptions options) {
  const WatchedNodes watched(nodes.begin(), nodes.end());
  for (const Watched<RyLogicNode>& node : watched) {
    if (!node.get()) continue;
    const RyNode* const record = RyNode::of(*node.get());
    const std::unique_ptr<RyNode> copy = options.ask && record ? record->makeLooseCopy() : nullptr;
    if (chart.changes().deleteNode(*node.get(), options) && copy) {
      tellNodeDeleted(chart.getProject(), *copy);
    }
  }
}

// Those whose fields may list one of these nodes.
WatchedNodes getNeighboursOf(RyBarChart& chart, const std::vector<RyLogicNode*>& nodes) {
  WatchedNodes neighbours;
  if (chart.getInterface().getRelationType() == RelationType::pairs) return neighbours;
  std::unordered_set<const RyLogicNode*> seen;
  for (const RyLogicNode* const node : nodes) {
    for (const RyLink* const link : chart.getProject().records().getLinksOfNode(*node)) {
      for (RyLogicNode* const end : {link->getPredecessor(), link->getSuccessor()}) {
        if (end != node && seen.insert(end).second) neighbours.emplace_back(end);
      }
    }
  }
  return neighbours;
}

}  // namespace

RyLogicNode* findNodeByRecord(RyBarChart& chart, RyNode& values, RyNodeStatus status) {
  const Watched<RyLogicNode> node =
      chart.getProject().records().getNodeByID(chart.getInterface().getMainDataIDString(values));
  if (!node.get()) return nullptr;
  if (status == RyNodeStatus::remove) {
    if (ChartView* const view = chart.getView()) view->terminateInteractionsOnObject(*node.get());
    if (node.get()) chart.changes().deleteNode(*node.get());
  } else {
    chart.changes().refreshNodeFromRecord(*node.get(), values);
  }
  return node.get();
}

void deleteAllNodes(RyBarChart& chart) {
  chart.selection().clearSelection();
  chart.nodes().deleteNodeCollections(NodeCollections::Manual::dropped);
  chart.updates().whileSuspended([&] { deleteEach(chart, chart.nodes().getNodeCollection(), {}); });
}

void deleteMarkedNodes(RyBarChart& chart) {
  deleteNodesUnlessRefused(chart, chart.selection().nodes());
}

void deleteNodesUnlessRefused(RyBarChart& chart, const std::vector<RyLogicNode*>& nodes) {
  chart.updates().whileSuspended(
      [&] {
        const WatchedNodes neighbours = getNeighboursOf(chart, nodes);
        deleteEach(chart, nodes, {.ask = true});
        RelationLists& lists = chart.getProject().getLogicModule().relations();
        for (const Watched<RyLogicNode>& node : neighbours) {
          if (node.get()) lists.writeNodeRelationLists(*node.get());
        }
      },
      nodes.size() > 1 ? Hold::layout : Hold::updatesOnly);
}

}  // namespace app
