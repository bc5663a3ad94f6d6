/*
 * Lays out, sorts and clears all nodes of a chart at once. relayoutAllNodes connects the records,
 * renews the node collection and takes the old rows down unless they would come out the same; then
 * it builds groups or gives the nodes rows. Grouping goes before sorting and sorting before
 * packing, and packsRows and keepsOrderOfRecords answer by that same ranking. Layout and reset run
 * with updates suspended, and links are updated only once the nodes have their places.
 */
#include "app/model/chart/nodes/arrangement.h"

#include <algorithm>
#include <climits>

#include "app/appearance/boxes/box_handler.h"
#include "app/data/sort_handler.h"
#include "app/grouping/display/update_pass.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/operations/ordering.h"
#include "app/grouping/operations/outline.h"
#include "app/grouping/rows/bar_layouter.h"
#include "app/grouping/rows/logic_node.h"
#include "app/grouping/tree/group_tree.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/dates/node_layers.h"
#include "app/model/chart/decisions.h"
#include "app/model/chart/decoration.h"
#include "app/model/chart/nodes/filtered_rows.h"
#include "app/model/chart/nodes/node_changes.h"
#include "app/model/chart/nodes/node_collections.h"
#include "app/model/chart/nodes/node_placement.h"
#include "app/model/chart/raster/diagram_rows.h"
#include "app/model/chart/update_suspension.h"
#include "app/model/document/project.h"
#include "app/model/links/chart_links.h"
#include "app/model/records/logic_module.h"
#include "app/model/selection/selection.h"
#include "app/settings/global_data.h"
#include "app/settings/layout_attributes.h"
#include "app/settings/master_settings.h"
#include "app/settings/parameters.h"

namespace app {
namespace {

// Empty also when the level has sort infos but its sorting is switched off; callers take empty as
// "not sorted".
Text sortTextOfNodeLevel(const RyBarChart& chart) {
  const RyBarGroupLevelInfo& level = *chart.getGroupHandler().getNodeLevelInfo();
  return level.isOn(RyBarGroupLevelInfo::kSortOn) ? level.getSortInfos() : Text();
}

// With extended data tables, records get their nodes and links only now.
void provideChartObjects(RyBarChart& chart) {
  // Nothing is placed in the chart here, as relayoutAllNodes places all nodes right afterwards.
  for (const TableKind kind : {TableKind::mainData, TableKind::relation}) {
    chart.getProject().getLogicModule().connectRelatedRecords(
        chart, kind, {.updateConnections = true, .placing = {.inChart = false}});
  }
}

void layOutInGroups(RyBarChart& chart) {
  // An outline is built from all nodes, groups by levels only from those of the collection.
  const bool inOutline = chart.isOutline();
  const std::vector<RyLogicNode*> nodes =
      inOutline ? chart.nodes().getAllNodes() : chart.nodes().getNodeCollection();
  NodePlacement& placement = chart.placement();
  for (RyLogicNode* const node : nodes)
    if (!placement.isInChart(*node)) placement.renewCalendar(*node);
  chart.getGroupHandler().createGroupsForNodes(nodes);
  // Those in collapsed groups have no bar, but the time scale has to reach them.
  for (RyLogicNode* const node : nodes)
    if (!placement.isNodeShown(*node)) placement.adoptNode(*node);
}

void layOutWithoutGroups(RyBarChart& chart, std::vector<RyLogicNode*> nodes) {
  for (RyLogicNode* const node : nodes) chart.placement().adoptNode(*node);
  RyBarLayouter layouter(chart);
  // The sort text is asked for first, so packing counts only without one. With neither, nodes get
  // their rows in the order of the collection.
  if (const Text sortText = sortTextOfNodeLevel(chart); !sortText.empty()) {
    layouter.sortNodes(std::move(nodes), RySortHandler(sortText));
  } else if (const std::optional<PackFrom> end = packsRows(chart)) {
    layouter.optimizeRows(nodes, *end);
  } else {
    // What sortedRows has kept of an earlier sorting does not fit these rows, and keepNodesSorted
    // must not restore from it.
    chart.placement().sortedRows().forget();
    layouter.placeNodesInRows(nodes);
  }
}

// Whether each node has the row already that it would get.
bool keepsRows(RyBarChart& chart) {
  // nodesByRow gives nothing when a row is empty or shared, and that never equals a collection.
  // With nodes A and B in the first two rows and a collection of A, B this is true, and the rows
  // need not be taken down.
  return !chart.getGroupHandler().getRoot() && keepsOrderOfRecords(chart) &&
         nodesByRow(chart) == chart.nodes().getNodeCollection();
}

}  // namespace

void startSelection(RyBarChart& chart) {
  // Groups go first, then the nodes leave their rows, and only then are the rows deleted, because
  // the engine keeps rows that are in use.
  chart.updates().whileSuspended([&] {
    DiagramRows& rows = chart.rows();
    // Read before ungrouping can change the rows. When the first free row is the first diagram
    // row, no row is taken and there are no nodes to take out.
    const bool isFirstLayout = rows.getFirstFreeRow() == rows.getFirstDiagramRow();
    if (chart.getGroupHandler().getRoot()) chart.getGroupHandler().ungroup({});
    if (!isFirstLayout) {
      for (RyLogicNode* const node : chart.nodes().getAllNodes())
        chart.placement().takeNodeOut(*node);
    }
    rows.deleteDiagramRows(rows.getFirstDiagramRow(), rows.getNoOfDiagramRows());
    rows.topUpRows();
  });
}

void relayoutAllNodes(RyBarChart& chart) {
  // When the call is held back, the same call is handed over to be run later, and nothing has been
  // changed yet.
  if (chart.decisions().holdBack([&chart] { relayoutAllNodes(chart); })) return;
  const auto layOut = [&] {
    chart.changes().allChanged(Shared::shownNodes);
    chart.updates().defer(Update::links);  // once, at the end
    {
      // Set for this block only: the overlap layer, links and panes below run with the former
      // value again.
      const Restore arranging(chart.state().arranging, true);
      provideChartObjects(chart);
      // Dropped after the records are connected, so that the collection which keepsRows and the
      // layout ask for next takes in nodes that have just been made.
      chart.nodes().deleteNodeCollections();
      if (!keepsRows(chart)) startSelection(chart);
      chart.isGrouped() ? layOutInGroups(chart)
                        : layOutWithoutGroups(chart, chart.nodes().getNodeCollection());
      chart.placement().leaveOutHiddenNodes();
    }
    chart.layers().applyOverlapLayer();
    // Makes up for the links update put off above, now that all nodes have been placed.
    chart.links().updateAllLinks();
    chart.rows().topUpRows();
    chart.updates().updatePanes(PaneUpdate::rows);
  };
  GroupTree& tree = chart.getGroupHandler().tree();
  // The states have to be kept around the whole layout, since startSelection takes the groups down
  // inside it and they are built again only later.
  chart.updates().whileSuspended([&] { tree.savedStates().withStatesOf(tree, layOut); });
}

bool keepsOrderOfRecords(const RyBarChart& chart) {
  // This is the case in which layOutWithoutGroups comes to placeNodesInRows. keepsRows and
  // exchangeFilteredRows rely on the two agreeing.
  return !chart.isGrouped() && sortTextOfNodeLevel(chart).empty() && !packsRows(chart);
}

std::optional<PackFrom> packsRows(const RyBarChart& chart) {
  // Groups or a sort text rule packing out whatever the positioning says: with "2/D" and
  // optimizedFromTop the nodes are sorted, not packed.
  if (chart.isGrouped() || !sortTextOfNodeLevel(chart).empty()) return std::nullopt;
  switch (chart.getLayoutAttributesData().getPositioning(PositioningKind::initial)) {
    case NodePositioning::optimizedFromTop:
      return PackFrom::top;
    case NodePositioning::optimizedFromBottom:
      return PackFrom::bottom;
    default:
      return std::nullopt;
  }
}

void finishLoading(RyBarChart& chart) {
  // Has to be set before the layout, which reads the node collection.
  chart.nodes().setInterfaceNodesShown(
      chart.getGlobalDataHolder().getMasterSettingsData().getBarInterfaceNodesFlag());
  chart.updates().whileSuspended([&] { relayoutAllNodes(chart); }, Hold::layout, Events::raise);
  chart.decoration().initializeObjectContainers();
}

void resetChart(RyBarChart& chart, bool keepRecords) {
  chart.updates().whileSuspended([&] {
    // Holds until the suspended part ends, so the object containers are set up again with the
    // former value.
    const Restore resetting(chart.state().resetting, true);
    chart.getProject().getObjectContainerHandler().leaveAllNodes();
    const std::vector<RyLogicNode*> collection = chart.nodes().getNodeCollection();
    // Deleting one node can make others go as well, so they are watched, and one that has gone is
    // skipped in the loop. The copy runs from the last node to the first.
    const std::vector<Watched<RyLogicNode>> nodes(collection.rbegin(), collection.rend());
    chart.selection().clearSelection();
    chart.changes().allChanged(Shared::shownNodes);
    startSelection(chart);
    for (const Watched<RyLogicNode>& node : nodes) {
      if (node.get()) chart.changes().deleteNode(*node.get(), {.keepRecord = keepRecords});
    }
    chart.nodes().deleteNodeCollections(NodeCollections::Manual::dropped);
  });
  chart.decoration().initializeObjectContainers();
}

// Sorting

bool sortNodes(RyBarChart& chart, TextView specification) {
  // True although nothing moves, because false means that there was nothing to sort by.
  if (chart.isOutline()) return true;
  const Text text = specification.empty() ? sortTextOfNodeLevel(chart) : Text(specification);
  if (text.empty()) return false;
  if (chart.isGrouped()) {
    sortNodesInGroups(chart.getGroupHandler(), text);
  } else {
    RyBarLayouter(chart).sortNodes(chart.nodes().getNodeCollection(), RySortHandler(text));
  }
  return true;
}

void keepNodesSorted(RyBarChart& chart) {
  // The quick way needs a sort text and no groups. If the kept order cannot be restored, or the
  // text is empty, sortNodes decides: it sorts within groups, or returns false and moves nothing.
  const Text text = chart.isGrouped() ? Text() : sortTextOfNodeLevel(chart);
  if (text.empty() || !chart.placement().sortedRows().restore(RySortHandler(text)))
    sortNodes(chart);
}

bool sortNodesByField(RyBarChart& chart, int field) {
  RySortHandler order;
  order.addSortInfo({.field = field});
  // The field goes through sortNodes as a text like any other specification. A negative field
  // gives false and moves nothing.
  return !chart.isGrouped() && field >= 0 && sortNodes(chart, order.getSortInfos());
}

bool sortAllGroups(RyBarChart& chart) {
  if (!chart.isGroupedByLevels()) return false;
  sortGroupsOfAllLevels(chart.getGroupHandler());
  // All levels have just been sorted, so none may keep a sorting pending that would be done again.
  for (RyBarGroupLevelInfo& level : chart.getGroupHandler()) {
    level.setAutomationUpdateFlag(PendingLevelChange::sorting, false);
  }
  return true;
}

// Separation lines

void updateNodeSeparationLines(RyBarChart& chart, int fromRow, std::optional<int> newRows) {
  const RyGroupHandler& groups = chart.getGroupHandler();
  const int nodesPerLine = groups.getNoOfNodesPerSeparationLine();
  // With a line below every row, those that move up or down are right as they are.
  const bool onlyNew = newRows && nodesPerLine == 1;
  // With a line below every third row, one row that comes in shifts the lines of all rows after
  // it, so they are redone to the end. With one below every row only the new rows matter, and none
  // means no work.
  if (chart.isGrouped() || nodesPerLine < 1 || (onlyNew && *newRows == 0)) return;
  // Only updates that reach to the last row are put off; the rows then note from where the lines
  // are stale.
  if (!onlyNew && chart.updates().defer(Update::groupGraphics))
    return chart.rows().noteStaleLines(fromRow);
  // The last row is included: three new rows from row 4 on give 4 to 6.
  RyBarLayouter(chart).updateNodeSeparationLines(
      nodesPerLine, groups.getNodeLevelInfo()->getSeparationLines(), fromRow,
      onlyNew ? fromRow + *newRows - 1 : INT_MAX);
}

void hideNodeSeparationLines(RyBarChart& chart) {
  if (!chart.isGrouped()) chart.rows().resetDiagramRows(RowReset::lines);
}

}  // namespace app
