/*
 * Places bars in the rows of one chart, takes them out again and answers which node stands where.
 * A bar's position is read back from the engine's chart each time, so no second record of it has
 * to be kept in step. Without groups, positionNodes does the work for positionNode,
 * placeUngroupedNode, moveNodeToRow and takeOver: it first makes the rows, then places bars, then
 * refreshes tables, grids and selection marks. Hiding by a filter goes through leaveOut, and
 * adoptNode reverses its mark. Nodes that may overlap in packed rows collect in toSeparate_ until
 * separateNodes can run.
 */
#include "app/model/chart/nodes/node_placement.h"

#include <algorithm>
#include <climits>
#include <ranges>

#include "app/appearance/boxes/box_handler.h"
#include "app/appearance/tables/band_box.h"
#include "app/appearance/tables/table_handler.h"
#include "app/data/interface.h"
#include "app/data/record.h"
#include "app/grouping/display/row_look.h"
#include "app/grouping/group.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/operations/selection.h"
#include "app/grouping/rows/bar_layouter.h"
#include "app/grouping/rows/logic_node.h"
#include "app/grouping/rows/node_grids.h"
#include "app/grouping/tree/display_order.h"
#include "app/grouping/tree/entry_list.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/dates/node_dates.h"
#include "app/model/chart/dates/node_layers.h"
#include "app/model/chart/nodes/arrangement.h"
#include "app/model/chart/nodes/node_collections.h"
#include "app/model/chart/nodes/same_nodes.h"
#include "app/model/chart/raster/diagram_rows.h"
#include "app/model/chart/update_suspension.h"
#include "app/model/document/node_calendars.h"
#include "app/model/document/project.h"
#include "app/model/links/chart_links.h"
#include "app/model/selection/selection.h"
#include "app/settings/client.h"
#include "app/settings/layout_attributes.h"
#include "foundation/core/kind_cast.h"
#include "wrapper/calendars.h"
#include "wrapper/chart.h"

namespace app {
namespace {

// Nodes with a group entry come first, in display order; the others follow in the order they had.
void sortByGroup(std::vector<RyLogicNode*>& nodes) {
  std::ranges::stable_partition(nodes, &RyLogicNode::getGroupEntry);
  std::vector<GroupEntry*> entries;
  for (const RyLogicNode* const node : nodes)
    if (GroupEntry* const entry = node->getGroupEntry()) entries.push_back(entry);
  // Overwrites just the front part that the partition filled with these same nodes, so
  // inDisplayOrder must give back as many entries as it gets.
  std::ranges::transform(inDisplayOrder(entries), nodes.begin(), &GroupEntry::node);
}

}  // namespace

bool NodePlacement::isNodeShown(const GfNode& node) const { return positionOf(node).has_value(); }

// The left-out mark is tested first because the engine may still hold the bar of a node that a
// filter hides.
bool NodePlacement::isInChart(const GfNode& node) const {
  const auto* const activity = dynamic_cast<const RyLogicNode*>(&node);
  return !(activity && activity->isLeftOut()) &&
         node.in(chart_.getGfChart()).get(ChartNodeAttr::isInChart);
}

// The engine's row counts as a place only above 0; anything else becomes nullopt, so callers need
// not know that convention.
std::optional<int> NodePlacement::positionOf(const GfNode& node) const {
  const int row = node.getRow(chart_.getGfChart());
  return row > 0 ? std::optional(row) : std::nullopt;
}

// Bars

void NodePlacement::placeNode(GfNode& node, int row) {
  placeBar(node, row);
  chart_.rows().noteRowInUse(row);
}

void NodePlacement::placeBar(GfNode& node, int row) {
  RyObjectContainerHandler& boxes = chart_.getProject().getObjectContainerHandler();
  // Must be read before the bar is placed, since afterwards the node is shown in any case. A bar
  // that merely changes its row brings no boxes.
  const bool bringsBoxes = boxes.hasAnchoredBoxes() && !isNodeShown(node);
  node.placeInRow(chart_.getGfChart(), row);
  if (bringsBoxes) boxes.handleNodeVisibility(chart_, true, node);
}

void NodePlacement::unplaceNode(GfNode& node, bool keep) {
  RyObjectContainerHandler& boxes = chart_.getProject().getObjectContainerHandler();
  // The boxes are told while the bar still has its row; after the next step isNodeShown would be
  // false and they would be missed.
  if (boxes.hasAnchoredBoxes() && isNodeShown(node))
    boxes.handleNodeVisibility(chart_, false, node);
  auto inChart = node.in(chart_.getGfChart());
  if (keep) {
    inChart.set(ChartNodeAttr::placeAt, nullptr);  // nothing for one that has no place
  } else if (inChart.get(ChartNodeAttr::isInChart)) {
    inChart.set(ChartNodeAttr::removeFromChart);
  }
}

// Selection and row are cleared before the mark is set. A second call returns at once, so
// leaveOutHiddenNodes can go over all nodes again.
void NodePlacement::leaveOut(RyLogicNode& node) {
  if (node.isLeftOut()) return;
  if (RyBarGroup* const group = getHeadedGroup(node))
    deselectGroup(chart_.getGroupHandler(), *group);
  if (chart_.selection().isSelected(node)) chart_.selection().deselectNode(node);
  if (isNodeShown(node)) unplaceNode(node);
  node.setLeftOut(true);
}

void NodePlacement::leaveOutHiddenNodes() {
  if (!chart_.nodes().isFiltered()) return;
  for (RyLogicNode* const node : chart_.nodes().getAllNodes())
    if (!chart_.nodes().contains(*node)) leaveOut(*node);
}

void NodePlacement::adoptNode(GfNode& node, BarRole role) {
  if (auto* const activity = foundation::kindCast<RyLogicNode>(&node)) activity->setLeftOut(false);
  const std::vector<const GfLayer*> layers = chart_.layers().layersFor(node);
  // One without a bar, such as a parent's, takes no room.
  const bool isHead = role == BarRole::head && !layers.empty();
  // Only a packed member reads its sub-row from the field. A head with layers gets its own row
  // above and is kept out of the overlap bar; a head without layers, or any other role, is left to
  // the engine.
  const int subRow = role == BarRole::packedMember ? getNodeBarSepGroup(node)
                     : isHead                      ? SubRowCode::ownRowAbove
                                                   : SubRowCode::automatic;
  const bool hadOtherLayers =
      node.setUpBar(chart_.getGfChart(),
                    {.calendar = chart_.getProject().nodeCalendars().getEngineCalendar(&node),
                     .bandMarking = BandMarking::row,
                     .subRowCode = subRow,
                     .excludedFromOverlapBar = isHead,
                     .layers = layers});
  // Needed only when the bar existed with a different set of layers, as may happen when a filter
  // lets a node back in.
  if (hadOtherLayers) chart_.layers().followOtherLayers(node);
}

bool NodePlacement::renewCalendar(GfNode& node) {
  const GfCalendar* const calendar = chart_.getProject().nodeCalendars().getEngineCalendar(&node);
  if (node.get(NodeAttr::calendar) == calendar) return false;
  node.setCalendar(nullptr, calendar);  // its bar follows
  return true;
}

// Nodes without groups

void NodePlacement::positionNode(RyLogicNode& node, int row) {
  RyLogicNode* const one = &node;
  positionNodes({&one, 1}, row);
}

// Node i goes to row + i. With five nodes from row 10, row 14 is asked for; if only three rows
// exist from 10 on, the first three nodes are placed and row 12 is noted as the last in use.
void NodePlacement::positionNodes(std::span<RyLogicNode* const> nodes, int row) {
  DiagramRows& rows = chart_.rows();
  rows.ensureDiagramRow(row + static_cast<int>(nodes.size()) - 1);
  // The others wait until rows come free.
  nodes = nodes.first(std::min<std::size_t>(nodes.size(), rows.countRowsFrom(row)));
  if (nodes.empty()) return;
  rows.noteRowInUse(row + static_cast<int>(nodes.size()) - 1);
  showRowsOfUngroupedNodes(chart_, nodes, row);
  const bool haveGrids = doNodesHaveGrids(chart_);
  for (RyLogicNode* const node : nodes) {
    placeBar(*node, row);
    chart_.getTableHandler().updateTableRows(*node, row, RowLook::renewed);
    if (haveGrids || node->hasGridAndLineBases()) updateGridAndLineBases(chart_, *node);
    chart_.selection().refreshSelectionMark(*node);
    sortedRows_.noteStray(*node);
    ++row;
  }
}

void NodePlacement::placeUngroupedNode(RyLogicNode& node) {
  if (isNodeShown(node)) return;
  const int row = rowInOrderOfRecords(node);
  // A row before the first free one is occupied, so a new row is inserted there. At the end the
  // node simply takes the free row.
  if (row < chart_.rows().getFirstFreeRow()) return moveNodeToRow(node, row, Placement::before);
  positionNode(node, row);
  updateNodeSeparationLines(chart_, row, /*newRows=*/1);
}

// Where rows are sorted or shared, this is one of several right places.
int NodePlacement::rowInOrderOfRecords(const RyLogicNode& node) const {
  const int end = chart_.rows().getFirstFreeRow();
  const auto goesBefore = [&](int row) {
    const RyLogicNode* const other = getNodeAtRasterPosition(row);
    return !other || other->getRecord()->getRank() < node.getRecord()->getRank();
  };
  // The binary search needs ranks that ascend from row to row, hence the check of
  // keepsOrderOfRecords. Testing the last row first settles the common case of a newest record.
  // With ranks 1, 2, 4, 5 in rows 3 to 6, a node of rank 3 gets row 5, before rank 4.
  const auto rows = std::views::iota(chart_.rows().getFirstDiagramRow(), end);
  if (!keepsOrderOfRecords(chart_) || rows.empty() || goesBefore(end - 1)) return end;
  return *std::ranges::partition_point(rows, goesBefore);
}

std::optional<int> NodePlacement::takeNodeOut(RyLogicNode& node) {
  // Read first, because unplaceNode clears it. Grids and table rows are removed even if the node
  // has no row.
  const std::optional<int> row = positionOf(node);
  removeGridAndLineBases(chart_, node);
  chart_.getTableHandler().removeNodeFromTables(node);
  if (row) unplaceNode(node);
  return row;
}

void NodePlacement::moveNodeToRow(RyLogicNode& node, int row, std::optional<Placement> newRow) {
  DiagramRows& rows = chart_.rows();
  if (newRow) {
    // "After row 5" is the same as "before row 6", so from here on only insertion before a row is
    // handled.
    if (newRow == Placement::after) ++row;
    rows.ensureDiagramRow(row - 1);
    rows.insertDiagramRows(row, 1);
  } else {
    sortedRows_.forget();
  }
  // Read after the insertion, which may have pushed the node's old row down. It must also precede
  // positionNode, which overwrites it.
  const std::optional<int> left = positionOf(node);
  positionNode(node, row);
  updateNodeSeparationLines(chart_, row, /*newRows=*/1);
  if (left) {
    // Comes last, as removing a row above the target shifts the target too; `row` is not used for
    // placing after this.
    rows.removeRowIfEmpty(*left);
    updateNodeSeparationLines(chart_, *left, /*newRows=*/0);
  }
  rows.topUpRows();
}

void NodePlacement::keepApart(RyLogicNode& node) {
  if (!packsRows(chart_)) return;
  toSeparate_.emplace_back(&node);
  separateNodes();
}

void NodePlacement::separateNodes() {
  // While updates are suspended the list is kept, and the deferred update comes back for it.
  if (toSeparate_.empty() || chart_.updates().defer(Update::optimizedGroups)) return;
  std::vector<RyLogicNode*> overlapping;
  // The list is emptied before the work, so that nodes noted meanwhile are not lost. Nodes deleted
  // since then yield null, and those that no longer overlap are dropped.
  for (const Watched<RyLogicNode>& each : std::exchange(toSeparate_, {})) {
    const std::optional<int> row = each.get() ? positionOf(*each.get()) : std::nullopt;
    if (row && overlapsInRow(*each.get(), *row)) overlapping.push_back(each.get());
  }
  const std::optional<PackFrom> end = packsRows(chart_);
  if (overlapping.empty() || !end) return;
  RyBarLayouter(chart_).optimizeRows(overlapping, *end);
  DiagramRows& rows = chart_.rows();
  rows.deleteDiagramRows(rows.getFirstDiagramRow(), rows.getNoOfDiagramRows());  // the empty ones
  rows.topUpRows();
}

// Finding

void NodePlacement::takeOver(const NodePlacement& former, const SameNodes& same) {
  // Rows of a grouped chart follow from its groups, so there is nothing to carry over.
  if (former.chart_.isGrouped()) return;
  std::vector<std::pair<int, RyLogicNode*>> rows;
  bool differ = false;
  for (const RyLogicNode* node : former.chart_.nodes().getAllNodes()) {
    RyLogicNode* const own = same[node];
    if (!own) continue;
    const std::optional<int> row = former.positionOf(*node);
    if (row) rows.emplace_back(*row, own);
    // Compares optionals, so a node placed in only one of the two charts also counts as a
    // difference.
    differ |= row != positionOf(*own);
  }
  if (!differ) return;
  // From the top down, so that rows are added in sequence. Nodes that shared a row keep their
  // relative order, as only the row is compared.
  std::ranges::stable_sort(rows, {}, &std::pair<int, RyLogicNode*>::first);
  chart_.updates().whileSuspended([&] {
    startSelection(chart_);
    sortedRows_.forget();
    // Uses positionNode rather than moveNodeToRow, which would remove emptied rows and so shift
    // the row numbers still to come.
    for (const auto& [row, node] : rows) positionNode(*node, row);
    chart_.rows().topUpRows();
    updateNodeSeparationLines(chart_);
  });
}

std::vector<GfNode*> NodePlacement::getNodesInRows(int first, int last) const {
  return chart_.getGfChart().getNodesInRows(first, last);
}

std::vector<RyLogicNode*> NodePlacement::getOwnersOfRows(int first, int last) const {
  std::vector<RyLogicNode*> nodes;
  if (chart_.isGrouped()) {
    const int top = chart_.rows().getFirstDiagramRow();
    // The group handler counts rows from 0 at the first diagram row, the raster does not.
    for (int row = first; row <= last; ++row)
      nodes.push_back(chart_.getGroupHandler().getNodeOfRow(row - top));
  } else {
    for (GfNode* const node : getNodesInRows(first, last))
      nodes.push_back(dynamic_cast<RyLogicNode*>(node));
  }
  // Removes the gaps left by rows without a node and by engine nodes that are no RyLogicNode.
  std::erase(nodes, nullptr);
  return nodes;
}

RyLogicNode* NodePlacement::getNodeAtRasterPosition(int row) const {
  const std::vector<GfNode*> nodes = getNodesInRow(row);
  if (nodes.empty()) return nullptr;
  const RyBarGroup* const group = chart_.getGroupHandler().getGroupForSummaryBarNode(nodes.front());
  return group ? group->getNode() : dynamic_cast<RyLogicNode*>(nodes.front());
}

NodeAndGroup NodePlacement::getNodeAndGroupForBox(const GfBox& box) const {
  const auto* const row = dynamic_cast<const RyBandBox*>(&box);
  RyLogicNode* const node = row ? row->getOwnerNode() : nullptr;
  return {node, node ? chart_.getGroupHandler().getMappedGroupForNode(node) : nullptr};
}

RyBarGroup* NodePlacement::getHeadedGroup(const GfDCUser& node) const {
  const auto* const logicNode = foundation::kindCast<const RyLogicNode>(&node);
  return logicNode && chart_.isGrouped() ? logicNode->getHeadedGroup() : nullptr;
}

bool NodePlacement::isRowFreeFor(const GfNode& node, int row) const {
  // Rows from the first free one on hold no bars, so they need no test.
  if (row >= chart_.rows().getFirstFreeRow()) return true;
  const bool alone = chart_.getLayoutAttributesData().getPositioning(PositioningKind::current) ==
                     NodePositioning::below;
  if (!alone) return !overlapsInRow(node, row);
  // The node itself does not count, so its own row is free for it if nobody else is there.
  return std::ranges::all_of(getNodesInRow(row), [&](auto* other) { return other == &node; });
}

bool NodePlacement::overlapsInRow(const GfNode& node, int row) const {
  const std::optional<DateSpan> own = chart_.dates().getNodeStartEnd(node);
  return own && std::ranges::any_of(getNodesInRow(row), [&](const GfNode* other) {
           const std::optional<DateSpan> others = chart_.dates().getNodeStartEnd(*other);
           // Spans that only touch do not overlap: 1 to 5 and 5 to 9 fail at 5 < 5, while 1 to 6
           // and 5 to 9 collide. Nodes without dates never collide.
           return other != &node && others && own->start < others->end && others->start < own->end;
         });
}

bool NodePlacement::isRowAcceptingNode(int row) const {
  const DiagramRows& rows = chart_.rows();
  if (!chart_.isGroupedByLevels() || rows.isRowEmpty(row)) return true;
  const RyBarGroup* const group =
      chart_.getGroupHandler().findGroupForRow(row - rows.getFirstDiagramRow());
  // Refuses only the start row of a group whose nodes have rows of their own; where they share the
  // group's row, that row takes them.
  return !group || group->getStartRow() != row || !group->haveNodesOwnRows();
}

// A shown group's start row wins over the bar's own position, since a heading node may have no bar
// of its own in a row.
std::optional<int> NodePlacement::rowShowing(const RyLogicNode& node) const {
  const RyBarGroup* const headed = getHeadedGroup(node);
  return headed && headed->isShown() ? headed->getStartRow() : positionOf(node);
}

void NodePlacement::sortNodesByRowNumber(std::vector<RyLogicNode*>& nodes) const {
  if (chart_.isGrouped()) return sortByGroup(nodes);
  std::vector<std::pair<int, RyLogicNode*>> byRow;
  byRow.reserve(nodes.size());
  // INT_MAX puts nodes without a row last, and the stable sort keeps them in the order given. Rows
  // are looked up once per node here rather than in each comparison.
  for (RyLogicNode* const node : nodes)
    byRow.emplace_back(positionOf(*node).value_or(INT_MAX), node);
  std::ranges::stable_sort(byRow, {}, &std::pair<int, RyLogicNode*>::first);
  std::ranges::transform(byRow, nodes.begin(), &std::pair<int, RyLogicNode*>::second);
}

// Fields

// The node of an outline's group leaves its row to its summary bar.
void NodePlacement::setRowNumberField(GfNode& node, int field) const {
  if (field < 0) return;
  int number = 0;
  if (const std::optional<int> row = positionOf(node)) {
    // With the first diagram row at 3, a bar in row 5 gets number 3.
    number = *row - chart_.rows().getFirstDiagramRow() + 1;
  } else if (const RyBarGroup* const group = getHeadedGroup(node)) {
    number = group->getDiagramRow() + 1;
  }
  node.writeEntry(field, number);
}

int NodePlacement::getNodeBarSepGroup(const GfNode& node) const {
  const int field = chart_.getLayoutAttributesData().getBarSepGroupBy();
  if (field < 0) return SubRowCode::automatic;
  // An empty entry is no error here: messages are held back during the read, and the sub-row falls
  // back to automatic.
  const QuietErrors mayBeEmpty(chart_.getClient());
  return node.readNumberEntry(field).value_or(SubRowCode::automatic);
}

}  // namespace app
