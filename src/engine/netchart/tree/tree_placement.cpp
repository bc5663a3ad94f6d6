/*
 * Turns a computed tree layout into cells in the raster and routed links, and touches just what
 * differs from it. placeNodes compares the layout with the chart, takes the moving nodes out and
 * puts them into their new cells; routeLinks then works from the marks that findChanges left in
 * moves_ and reroutes_, so it must run second. One index stands for the same node in the tree's
 * nodes, links and items, in the layout's cells and in both lists of marks.
 */
#include "engine/netchart/tree/tree_placement.h"

#include <vector>

#include "engine/core/chart/suspension.h"
#include "engine/core/project/placing.h"
#include "engine/core/project/project.h"
#include "engine/core/project/project_link.h"
#include "engine/core/project/project_node.h"
#include "engine/layout/routing.h"
#include "engine/layout/trees/tree_link_layouter.h"
#include "engine/links/chart_link.h"
#include "engine/links/link_type.h"
#include "engine/links/unique_section.h"
#include "engine/netchart/tree/shown_tree.h"
#include "engine/netchart/tree/tree_bands.h"
#include "engine/netchart/tree/tree_node.h"
#include "engine/raster/raster.h"
#include "foundation/logic/tree.h"

namespace engine {
namespace {

const YcChartLink* linkFromParent(const YcWBSNode& node) {
  const YcProjectNode& owner = *projectNodeOf(node);
  const auto* const link =
      dynamic_cast<const YcProjectLink*>(owner.getProject()->getTree().getParentLink(&owner));
  return link ? link->findChartLink(*node.getChart()) : nullptr;
}

// By its ports, since the links of a loaded chart have types of their own.
bool leadsSideways(const YcLinkType* type) {
  // A missing type, or one without start ports, does not count as sideways; otherwise the first
  // port decides.
  const std::vector<PortCode> starts =
      type ? type->getCodes(LinkEnd::start) : std::vector<PortCode>();
  return !starts.empty() && !starts.front().isTopOrBottom();
}

class TreePlacement {
 public:
  TreePlacement(YcWBSChart& chart, const ShownTree& tree, const TreeLayout& layout)
      : chart_(chart),
        tree_(tree),
        cells_(layout.cells),
        count_(static_cast<int>(tree.nodes.size())),
        bands_(chart, tree, layout),
        moves_(count_),
        reroutes_(count_) {}

  void placeNodes() {
    const OverrideSuspension unmeasured(chart_, Updates::layout);
    const KeepEmptiedBands keep(chart_.getRaster());
    // Goes before findChanges: the links that are detached here are no longer drawn, so the
    // comparison marks their families for routing.
    for (auto node = tree_.leaving.rbegin(); node != tree_.leaving.rend(); ++node) {
      takeOutOfPicture(**node);
    }
    findChanges();
    for (int i = 0; i < count_; ++i) {
      if (reroutes_[i]) detachLinksToChildren(*tree_.nodes[i]);
    }
    // All moving nodes leave before the first is placed again. Two nodes that swap their cells
    // would otherwise meet in one.
    for (int i = 0; i < count_; ++i) {
      if (moves_[i]) removeNodeFromChart(*tree_.nodes[i]);
    }
    // A band sorts its objects by where their other bands lie, which must not overlap for that.
    lineUpBands();
    for (int i = 0; i < count_; ++i) {
      const Crossing cell = bands_.at(cells_[i]);
      if (moves_[i]) placeChartNodeInCell(*tree_.nodes[i], cell.row, cell.column, Reroute::no);
    }
    bands_.tidyUp();
    styleTreeBands(chart_, YcWBSChart::Margins::kept);
    lineUpBands();
  }

  void routeLinks() {
    const HoldRouting together(chart_);
    for (int i = 0; i < count_; ++i) {
      // The mark is the parent's, so one changed child has the links to all its siblings routed
      // again. A root has no link.
      if (tree_.links[i] && reroutes_[tree_.items[i].parent]) routeLinkTo(i);
    }
    // Callers may show the links of other structures as well.
    for (int i = 0; i < count_; ++i) {
      // The tree's own links have just been routed, and onlyUnrouted leaves them as they are.
      if (moves_[i]) rerouteNodeLinks(*tree_.nodes[i], {.onlyUnrouted = true});
    }
  }

 private:
  YcLinkType& linkTypeOf(int node) const {
    return *chart_.getPredefinedLinkType(int(cells_[node].branch));
  }

  void lineUpBands() {
    for (const Axis axis : bothAxes) chart_.getRaster().recalcBands(axis);
  }

  bool isUpToDate(const YcChartLink* link, const YcLinkType& type) const {
    if (!link || !link->isDrawn() || link->getOwnLinkType() != &type) return false;
    // A link may have the right type and still run through a band that is not one of this tree's;
    // it is then routed anew. A start port that is fixed is accepted even if it differs from the
    // type's first one.
    const YcLinkSection* const shared = asSection(link->getSection()->getFirstObj());
    if (shared && !bands_.includes(*shared->getBand())) return false;
    return link->isPortFixed(LinkEnd::start) ||
           type.getCodes(LinkEnd::start).front() == link->getPortCode(LinkEnd::start);
  }

  void findChanges() {
    for (int i = 0; i < count_; ++i) {
      const YcWBSNode& node = *tree_.nodes[i];
      const Crossing cell = bands_.at(cells_[i]);
      moves_[i] = !node.getPlacementContainer() &&
                  (node.getRow() != cell.row || node.getColumn() != cell.column);
      // Assigns rather than adds, so a parent must come before its children in the list: its own
      // turn would wipe out the mark that a child had set. A moved leaf under a parent that stays
      // marks the parent in reroutes_, but not in moves_.
      reroutes_[i] = moves_[i];
      const YcProjectLink* const link = tree_.links[i];
      if (link && (moves_[i] || !isUpToDate(link->findChartLink(chart_), linkTypeOf(i)))) {
        reroutes_[tree_.items[i].parent] = true;
      }
    }
  }

  // A child beside its parent, and a node that is placed freely, is joined by a straight line.
  // Else the kind of a link is the caller's choice.
  void routeLinkTo(int node) {
    YcProjectLink& link = *tree_.links[node];
    YcChartLink& shown = link.getChartLink(chart_);
    const bool isFree = tree_.nodes[node]->getPlacementContainer() ||
                        tree_.nodes[tree_.items[node].parent]->getPlacementContainer();
    if (isFree || leadsSideways(&linkTypeOf(node))) {
      giveHeadSection(shown, link, RoutingKind::direct);
    } else if (leadsSideways(shown.getOwnLinkType())) {
      // The link still has its old type here, which tells whether it was a sideways one until now.
      // Only then is the straight routing taken back, hence the test before setLinkType.
      giveHeadSection(shown, link, RoutingKind::byChart);
    }
    shown.setLinkType(&linkTypeOf(node));
    routeLink(chart_, link, {}, WhileSuspended::defer);
  }

  YcWBSChart& chart_;
  const ShownTree& tree_;
  const std::vector<TreeCell>& cells_;
  const int count_;
  const TreeBands bands_;
  std::vector<bool> moves_;
  std::vector<bool> reroutes_;  // the links to its children
};

}  // namespace

void placeTree(YcWBSChart& chart, const ShownTree& tree, const TreeLayout& layout) {
  {
    // Ends with the inner block, so that drawing is no longer held back by it when the whole chart
    // is invalidated.
    const OverrideSuspension untilDone(chart, Updates::drawing);
    TreePlacement placement(chart, tree, layout);
    placement.placeNodes();
    fitTreeBands(chart);
    placement.routeLinks();
  }
  chart.invalidateAll();
}

void takeOutOfPicture(YcWBSNode& node) {
  if (!node.isShown()) return;
  YcChart& chart = *node.getChart();
  const OverrideSuspension later(chart, Updates::layout | Updates::drawing);
  const KeepEmptiedBands keep(chart.getRaster());
  const YcChartLink* const link = linkFromParent(node);
  // The whole family of the parent is detached, not just this node's link, and before the node
  // itself goes.
  if (link && link->isDrawn() && node.getParentNode()) detachLinksToChildren(*node.getParentNode());
  detachLinksToChildren(node);
  removeNodeFromChart(node);
}

}  // namespace engine
