/*
 * Deletes many nodes in one go while the chart's updates are held back, and afterwards rewrites
 * the relation lists of the nodes that were linked to them. Deleting all nodes asks nobody and
 * reports nothing; the other two commands ask about each node and report those that went.
 */
#include "app/model/selection/node_commands.h"

#include <memory>
#include <vector>

#include "app/data/record.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/node_changes.h"
#include "app/model/chart/nodes/node_collections.h"
#include "app/model/chart/update_suspension.h"
#include "app/model/document/project.h"
#include "app/model/records/chart_objects.h"
#include "app/model/records/logic_module.h"
#include "app/model/records/records.h"
#include "app/model/records/relation_lists.h"
#include "app/model/selection/record_events.h"
#include "app/model/selection/selection.h"

namespace app {
namespace {

using WatchedNodes = std::vector<Watched<RyLogicNode>>;

// The nodes are watched because one may have ended before its turn comes, and is then skipped.
// Neighbours are collected before the first deletion, as the links that lead to them go with the
// nodes.
void deleteEach(RyBarChart& chart, const std::vector<RyLogicNode*>& nodes, DeleteOptions options) {
  const WatchedNodes watched(nodes.begin(), nodes.end());
  RelationLists& lists = chart.getProject().getLogicModule().relations();
  const WatchedNodes neighbours = lists.getNeighboursOf(nodes);
  for (const Watched<RyLogicNode>& node : watched) {
    if (!node.get()) continue;
    const RyNode* const record = recordOf(*node.get());
    // The copy is made while the record still exists, for the report after the deletion. It is
    // made only when the application is asked, so a deletion without a question stays unreported,
    // and so does a node without a record.
    const std::unique_ptr<RyNode> copy = options.ask && record ? record->makeLooseCopy() : nullptr;
    if (chart.changes().deleteNode(*node.get(), options) && copy) {
      tellNodeDeleted(chart.getProject(), *copy);
    }
  }
  lists.writeRelationListsOf(neighbours);
}

}  // namespace

void deleteAllNodes(RyBarChart& chart) {
  // Selection and node collections are dropped before any node is, so neither is left to follow
  // the deletions one at a time.
  chart.selection().clearSelection();
  chart.nodes().deleteNodeCollections(NodeCollections::Manual::dropped);
  chart.updates().whileSuspended([&] { deleteEach(chart, chart.nodes().getNodeCollection(), {}); });
}

void deleteMarkedNodes(RyBarChart& chart) {
  deleteNodesUnlessRefused(chart, chart.selection().nodesWithFolded());
}

void deleteNodesUnlessRefused(RyBarChart& chart, const std::vector<RyLogicNode*>& nodes) {
  chart.updates().whileChanging(nodes.size(), [&] { deleteEach(chart, nodes, {.ask = true}); });
}

}  // namespace app
