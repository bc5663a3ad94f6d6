/*
 * Keeps the selected nodes of a chart in the order of their selection, together with the range for
 * the keyboard, and draws their marks on bars and table rows. A list holds the order and a map
 * from node to list position answers isSelected, so both have to change together, which
 * addToSelection and removeFromSelection see to. The public selecting methods combine these with
 * markNode. Marks are stored in the engine's objects, so new rows and moved bars need markNewRow
 * or refreshSelectionMark.
 */
#include "app/model/selection/selection.h"

#include "app/appearance/tables/band_box.h"
#include "app/filters/filter.h"
#include "app/grouping/group.h"
#include "app/grouping/operations/selection.h"
#include "app/grouping/rows/logic_node.h"
#include "app/grouping/tree/walk.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/node_collections.h"
#include "app/model/chart/nodes/node_placement.h"
#include "app/model/chart/nodes/same_nodes.h"
#include "app/model/links/chart_links.h"
#include "app/model/selection/marked_field.h"
#include "app/settings/global_data.h"
#include "app/settings/master_settings.h"

namespace app {
namespace {

void markBar(GfNode& node, const GfChart& chart, MarkType mark) {
  auto bar = node.in(chart);
  if (bar.get(ChartNodeAttr::isInChart)) bar.set(ChartNodeAttr::markType, mark);
}

}  // namespace

std::vector<RyLogicNode*> Selection::nodesWithFolded() const {
  // The selected nodes come first, in their order, and the hidden ones are appended. Outside an
  // outline nothing is added.
  std::vector<RyLogicNode*> all = nodes();
  if (!chart_.isOutline()) return all;
  for (const RyLogicNode* const node : nodes_) {
    const RyBarGroup* const phase = node->getHeadedGroup();
    if (!phase || !phase->isCollapsed()) continue;
    walkShownBelow(*phase, [&](const GroupEntry& below) {
      if (!isSelected(*below.node)) all.push_back(below.node);
      // A folded phase that is selected itself gets its own turn in the outer loop, so the walk
      // doesn't go below it. Say phase A hides task 1 and phase B, B hides task 2, and A and B are
      // selected and folded: A adds 1, B adds 2, and neither task comes twice.
      const bool comesItself =
          isSelected(*below.node) && below.subgroup && below.subgroup->isCollapsed();
      return !comesItself;
    });
  }
  return all;
}

void Selection::selectNode(RyLogicNode& node, SelectMode mode) {
  if (mode == SelectMode::toggle && isSelected(node)) return deselectNode(node);
  if (mode == SelectMode::replace) {
    clearSelection();
    if (chart_.isGrouped()) deselectAllGroups(chart_.getGroupHandler());
  }
  // After a replace the node is no longer selected, so it passes this check and gets its mark
  // anew. Extending by a node that is selected already changes nothing, not even the range.
  if (isSelected(node)) return;
  addToSelection(node);
  // Only toggling keeps an existing anchor. With the anchor on node 2, toggling node 5 gives the
  // range 2 to 5, while extending by node 5 begins a new range there.
  setRange({mode == SelectMode::toggle && getAnchor() ? getAnchor() : &node, &node});
  markNode(node, true);
}

void Selection::deselectNode(RyLogicNode& node) {
  takeOut(node);
  chart_.markedField().unmarkFieldOf(node);
  markNode(node, false);
}

// A phase is selected as a group and as its task, and leaves as both.
void Selection::takeOut(RyLogicNode& node) {
  removeFromSelection(node);
  RyBarGroup* const phase = node.getHeadedGroup();
  if (phase && chart_.isOutline()) deselectGroup(chart_.getGroupHandler(), *phase);
}

void Selection::clearSelection(const RyLogicNode* keep) {
  // `keep` counts only if the marked field belongs to that node; otherwise it is deselected like
  // the others.
  const bool keepsField = keep && keep == chart_.markedField().getMarkedNode();
  // nodes() returns a copy, which is needed here because takeOut removes entries from the list
  // itself.
  for (RyLogicNode* const node : nodes()) {
    if (keepsField && node == keep) continue;
    takeOut(*node);
    markNode(*node, false);
  }
  if (!keepsField) chart_.markedField().unmarkField();
  setRange({});
}

void Selection::selectAllNodes() { selectNodesByFilter(nullptr); }

void Selection::selectNodesByFilter(const RyFilter* filter) {
  // A filter replaces the selection, while null only adds the nodes that are not selected yet.
  // Neither sets a new range.
  if (filter) clearSelection();
  for (RyLogicNode* const node : chart_.nodes().getNodeCollection()) {
    if (isSelected(*node) || (filter && !filter->evaluateFilterForDCUser(node))) continue;
    addToSelection(*node);
    markNode(*node, true);
  }
}

void Selection::invertNodeSelection() {
  chart_.links().selection().clearLinkSelection();
  for (RyLogicNode* const node : chart_.nodes().getNodeCollection()) {
    // Nodes without a place in the chart keep their state, selected or not.
    if (chart_.placement().isNodeShown(*node)) selectNode(*node, SelectMode::toggle);
  }
}

void Selection::takeOver(const Selection& former, const SameNodes& same) {
  for (const RyLogicNode* node : former.nodes_) {
    if (RyLogicNode* const own = same[node]) selectNode(*own, SelectMode::extend);
  }
  // Comes last, because each selectNode above has set the range to its own node. Nodes without a
  // counterpart in this chart are left out.
  setRange({same[former.getAnchor()], same[former.getCurrent()], former.getRange().lastRow});
}

void Selection::addToSelection(RyLogicNode& node) {
  // Iterators of a std::list stay valid while other elements come and go, so the map can hold
  // them.
  if (!isSelected(node)) places_.emplace(&node, nodes_.insert(nodes_.end(), &node));
}

void Selection::removeFromSelection(const RyLogicNode& node) {
  // The row is noted while the node still has its place, since it can't be asked for later. For a
  // node that isn't shown the former row stays.
  if (&node == getCurrent()) {
    if (const std::optional<int> row = chart_.placement().rowShowing(node)) range_.lastRow = row;
  }
  if (const auto place = places_.extract(&node)) nodes_.erase(place.mapped());
}

void Selection::markNode(RyLogicNode& node, bool marked) {
  const RyMasterSettingsData& settings = chart_.getGlobalDataHolder().getMasterSettingsData();
  const MarkType barMark = marked ? settings.getNodeMarkType() : MarkType::none;
  markBar(node, chart_.getGfChart(), barMark);
  const RyBarGroup* const group = node.getHeadedGroup();
  // The node of a group has a second bar, the summary, which gets the same mark as its own.
  if (GfNode* const summary = group ? group->getSummaryNode() : nullptr) {
    markBar(*summary, chart_.getGfChart(), barMark);
  }

  for (const RyTablePosition side : kTablePositions) {
    if (RyBandBox* const row = node.getBandBox(side)) markRow(*row, marked);
  }
}

// A row whose boxes have no mark of their own is still shown as selected by its band.
void Selection::markRow(RyBandBox& row, bool marked) const {
  const RyMasterSettingsData& settings = chart_.getGlobalDataHolder().getMasterSettingsData();
  const MarkType mark = row.getOwnerNode()->getHeadedGroup() ? settings.getBarGrouplineMarkType()
                                                             : settings.getBarBaselineMarkType();
  row.set(BoxAttr::markType, !marked                  ? MarkType::none
                             : mark == MarkType::none ? MarkType::bandOnly
                                                      : mark);
}

void Selection::refreshSelectionMark(RyLogicNode& node) {
  if (isSelected(node)) markNode(node, true);
}

void Selection::markNewRow(RyBandBox& row) const {
  if (isSelected(*row.getOwnerNode())) markRow(row, true);
}

void Selection::refreshMarks() {
  for (RyLogicNode* const node : nodes_) {
    markNode(*node, false);
    markNode(*node, true);
  }
}

}  // namespace app
