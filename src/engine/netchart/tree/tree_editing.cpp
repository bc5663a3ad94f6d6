/*
 * Carries edits of a project's tree over to its tree charts. A new place can be tested with
 * checkPlaceInTreeCharts, which fails without changing anything; enterTreeCharts then creates the
 * missing chart nodes and records the side on which they stand. None of this moves a node to a new
 * cell: requestTreeLayouts leaves that to the charts' next layout.
 */
#include "engine/netchart/tree/tree_editing.h"

#include <algorithm>
#include <string>
#include <vector>

#include "engine/core/project/placing.h"
#include "engine/core/project/project.h"
#include "engine/core/project/project_node.h"
#include "engine/layout/trees/tree_link_layouter.h"
#include "engine/netchart/tree/tree_chart.h"
#include "engine/netchart/tree/tree_node.h"
#include "engine/netchart/tree/tree_placement.h"
#include "foundation/logic/tree.h"

namespace engine {
namespace {

std::vector<YcWBSChart*> treeChartsOf(const YcProject& project) {
  std::vector<YcWBSChart*> charts;
  for (YcChart* const chart : project.getCharts()) {
    if (auto* const tree = dynamic_cast<YcWBSChart*>(chart)) charts.push_back(tree);
  }
  return charts;
}

std::vector<YcWBSNode*> treeNodesOf(const YcProjectNode& node) {
  std::vector<YcWBSNode*> nodes;
  for (const Ref<YcStructNode>& each : node.getChartNodes()) {
    if (auto* const treeNode = dynamic_cast<YcWBSNode*>(each.get())) nodes.push_back(treeNode);
  }
  return nodes;
}

// Why a new child cannot stand on that side of the parent; empty when it can.
std::string objectionTo(ParentLevel side, const YcWBSNode& parent, const KlTree& tree) {
  if (side == ParentLevel::none) {
    // An ordinary child is refused below a node that itself stands beside its parent.
    return parent.parentLevelKind == ParentLevel::none ? "" : "refNode is ParentLevelChild";
  }
  const bool left = side == ParentLevel::left;
  const std::string child = left ? "ParentLevelLeftChild" : "ParentLevelRightChild";
  // Such a node can only continue on its own side: below a left one, a left child passes this test
  // and a right one does not.
  if (parent.parentLevelKind != ParentLevel::none && parent.parentLevelKind != side) {
    return child + " not allowed in chain";
  }
  const YcProjectNode* const owner = projectNodeOf(parent);
  // A child on the left would be the first and one on the right the last, so only that end can
  // hold a rival. With three children, the right side looks at index 2.
  const KlObject* const outermost = tree.getSucObjAt(owner, left ? 0 : tree.getNumSuc(owner) - 1);
  const YcWBSNode* const rival = treeNodeOf(outermost, *parent.getChart());
  if (rival && rival->parentLevelKind == side) return child + " already exists";
  // Only the left side is barred here, and only if the reference node's own parent is vertical.
  const bool isListed = left && parent.getParentNode() && parent.getParentNode()->isVertical();
  return isListed ? child + " forbidden in vertical subtree" : "";
}

}  // namespace

ParentLevel sideOf(TreePlace place) {
  return place == TreePlace::leftChild    ? ParentLevel::left
         : place == TreePlace::rightChild ? ParentLevel::right
                                          : ParentLevel::none;
}

void checkPlaceInTreeCharts(const YcProject& project, TreePlace place,
                            const YcProjectNode& reference) {
  // The node may lie in several tree charts, and the first one that objects makes the whole
  // insertion fail.
  for (const YcWBSNode* node : treeNodesOf(reference)) {
    const std::string objection = objectionTo(sideOf(place), *node, project.getTree());
    if (!objection.empty()) {
      fail(Result::badInsertMode, node, "YcWBSChart::insertInChart: " + objection);
    }
  }
}

bool standsBeside(const YcProjectNode& node, ParentLevel side) {
  return std::ranges::count(treeNodesOf(node), side, &YcWBSNode::parentLevelKind) > 0;
}

bool isShownInTreeChart(const YcProjectNode& node) {
  return std::ranges::any_of(treeNodesOf(node), &YcWBSNode::isShown);
}

void enterTreeCharts(YcProjectNode& node, TreePlace place, bool newcomer) {
  if (newcomer && !node.isLegend()) {
    // A newcomer gets a node in each tree chart of the project, but a legend gets none here.
    for (YcWBSChart* const chart : treeChartsOf(*node.getProject())) node.getChartNode(*chart);
  }
  // Has to follow the creation above, because treeNodesOf finds only chart nodes that exist. For a
  // node that is merely moved, this replaces the side it had before.
  for (YcWBSNode* const each : treeNodesOf(node)) each->parentLevelKind = sideOf(place);
}

void leaveTreeCharts(const YcProjectNode& node) {
  for (YcWBSNode* const each : treeNodesOf(node)) {
    takeOutOfPicture(*each);
    each->leavePile();
  }
}

void requestTreeLayouts(const YcProject& project) {
  for (YcWBSChart* const chart : treeChartsOf(project)) chart->requestLayout();
}

void detachTreeLinks(const YcChart& chart) {
  if (!chart.isTreeChart()) return;
  for (const YcStructNode* node : collectShownChartNodes(chart)) detachLinksToChildren(*node);
}

}  // namespace engine
