#include "engine/netchart/tree/shown_tree.h"

#include "engine/core/chart/chart.h"
#include "engine/core/project/project.h"
#include "engine/core/project/project_link.h"
#include "engine/core/project/project_node.h"
#include "engine/netchart/tree/tree_node.h"
#include "foundation/logic/tree.h"

namespace engine {

ShownTree::ShownTree(const YcChart& chart) {
  struct Visit {
    const KlLogicNode* place;
    int parent;
    bool hidden;
  };
  const YcProject* const project = chart.getProject();
  const KlLogicNode* const root =
      project ? project->getTree().findNode(&project->getRootNode()) : nullptr;
  if (!root) return;

  for (std::vector<Visit> open{{root, kNoParent, false}}; !open.empty();) {
    auto [place, parent, hidden] = open.back();
    open.pop_back();
    YcWBSNode* const node = treeNodeOf(place->getObject(), chart);
    hidden |= node && node->isHiddenInPile();
    int own = kNoParent;
    if (node && hidden) {
      if (node->isShown()) leaving.push_back(node);
    } else if (node) {
      KlObject* const link = static_cast<const KlTreeNode*>(place)->getParentLink();
      own = static_cast<int>(nodes.size());
      hidden = node->isCollapsed();
      nodes.push_back(node);
      links.push_back(parent == kNoParent ? nullptr : dynamic_cast<YcProjectLink*>(link));
      items.push_back({parent, node->getArrangement(), node->getParentAlignment(),
                       node->parentLevelKind, node->getRowOffset(),
                       hidden && node->hasChildNodes()});
    }
    for (int index = place->getNumSuc() - 1; index >= 0; --index) {
      open.push_back({place->getSuc(index), own, hidden});
    }
  }
}

}  // namespace engine
