/*
 * Flattens the part of a project's tree that a chart shows into parallel vectors. The constructor
 * keeps a stack of tops, and addTree walks down from each with a stack of its own, so that deep
 * trees need no recursion. Where the chart has no node for a place, the walk stops there, and the
 * children return to the constructor as tops that come next.
 */
#include "engine/netchart/tree/shown_tree.h"

#include <algorithm>

#include "engine/core/chart/chart.h"
#include "engine/core/project/project.h"
#include "engine/core/project/project_link.h"
#include "engine/core/project/project_node.h"
#include "engine/netchart/tree/tree_node.h"
#include "foundation/logic/tree.h"

namespace engine {
namespace {

struct TreeVisit {
  const KlLogicNode* place;
  int parent = kNoParent;
  bool hidden = false;  // then `parent` does not count
};

// The first one is at the back.
std::vector<TreeVisit> topsShownIn(const YcChart& chart) {
  const YcProject* const project = chart.getProject();
  if (!project) return {};
  std::vector<TreeVisit> tops;
  if (const KlLogicNode* const root = project->getTree().findNode(&project->getRootNode())) {
    tops.push_back({root});
  }
  for (const KlLogicNode* place : project->getTree().allNodes()) {
    if (place->getNumPre() > 0 || place->getObject() == &project->getRootNode()) continue;
    const YcWBSNode* const node = treeNodeOf(place->getObject(), chart);
    if (node && node->isShown()) tops.push_back({place});
  }
  // The root was entered first, so the reversal puts it at the back, where it is popped before the
  // others.
  std::ranges::reverse(tops);
  return tops;
}

// Ends at nodes that the chart lacks, and answers their children: the tops of further trees.
std::vector<TreeVisit> addTree(ShownTree& tree, TreeVisit top, const YcChart& chart) {
  std::vector<TreeVisit> furtherTops;
  for (std::vector<TreeVisit> open{top}; !open.empty();) {
    auto [place, parent, hidden] = open.back();
    open.pop_back();
    YcWBSNode* const node = treeNodeOf(place->getObject(), chart);
    if (!node) {
      for (int index = 0; index < place->getNumSuc(); ++index) {
        furtherTops.push_back({place->getSuc(index), kNoParent, hidden});
      }
      continue;
    }
    // This is the node's index only if it is pushed below. Otherwise `hidden` is set, and the
    // children inherit that along with it.
    const int own = static_cast<int>(tree.nodes.size());
    hidden |= node->isHiddenInPile();
    if (!hidden) {
      KlObject* const link = static_cast<const KlTreeNode*>(place)->getParentLink();
      // Set after the test above, so a collapsed node is itself listed and only what lies below it
      // is hidden.
      hidden = node->isCollapsed();
      tree.nodes.push_back(node);
      tree.links.push_back(parent == kNoParent ? nullptr : dynamic_cast<YcProjectLink*>(link));
      tree.items.push_back({parent, node->getArrangement(), node->getParentAlignment(),
                            node->parentLevelKind, node->getRowOffset(),
                            hidden && node->hasChildNodes()});
    } else if (node->isShown()) {
      tree.leaving.push_back(node);
    }
    // Pushed last to first, so that the first child is popped next and its whole subtree precedes
    // the second child.
    for (int index = place->getNumSuc() - 1; index >= 0; --index) {
      open.push_back({place->getSuc(index), own, hidden});
    }
  }
  return furtherTops;
}

}  // namespace

ShownTree::ShownTree(const YcChart& chart) {
  for (std::vector<TreeVisit> tops = topsShownIn(chart); !tops.empty();) {
    const TreeVisit top = tops.back();
    tops.pop_back();
    const std::vector<TreeVisit> next = addTree(*this, top, chart);
    tops.insert(tops.end(), next.rbegin(), next.rend());
  }
}

}  // namespace engine
