/*
 * Edits the main tree of a project: nodes are inserted, removed, cut and pasted, and selections
 * put in tree order. Cut nodes stay in the same tree, below an extra top that belongs to no
 * project and serves as the clipboard. Inserting and pasting check everything first, then change
 * the tree, then the tree charts, and request layouts last. A parent link is known to the tree, to
 * the structure and by its own ends, and the helpers keep the three in step.
 */
#include "engine/core/project/hierarchy.h"

#include <unordered_set>

#include "engine/core/handles.h"
#include "engine/core/project/project.h"
#include "engine/core/project/project_link.h"
#include "engine/core/project/project_node.h"
#include "engine/core/project/project_system.h"
#include "engine/core/structure/structure.h"
#include "engine/netchart/tree/tree_editing.h"
#include "foundation/core/kind_cast.h"
#include "foundation/logic/tree.h"

namespace engine {
namespace {

using Selection = std::unordered_set<YcProjectNode*>;

YcProjectNode* parentIn(const KlTree& tree, const YcProjectNode& node) {
  return kindCast<YcProjectNode>(tree.getPreObj(&node, 0));
}

YcProjectLink* parentLinkIn(const KlTree& tree, const YcProjectNode& node) {
  return parentIn(tree, node) ? kindCast<YcProjectLink>(tree.getParentLink(&node)) : nullptr;
}

// Tells which part of the tree a node is in: the top is the project's root, a clipboard, or a
// loose node. A node without a parent is its own top.
YcProjectNode& topAbove(const KlTree& tree, YcProjectNode& node) {
  YcProjectNode* top = &node;
  while (YcProjectNode* const parent = parentIn(tree, *top)) top = parent;
  return *top;
}

// The node above those that were cut out together. It goes with the last of them.
bool isClipboard(const YcProjectNode& top) { return !top.getProject(); }

bool isBeside(TreePlace place) { return place == TreePlace::before || place == TreePlace::after; }

// The node that the place is seen from.
YcProjectNode& checkedReference(const YcProject& project, TreePlace place,
                                YcProjectNode* reference) {
  const bool isChild = place == TreePlace::firstChild || place == TreePlace::lastChild;
  const bool isSideChild = place == TreePlace::leftChild || place == TreePlace::rightChild;
  if (isChild && !reference) return project.getRootNode();
  // A top has no siblings, so before and after need a reference with a parent. Only first and last
  // child can do without a reference and then mean the root.
  const bool isSibling = reference && isBeside(place) && parentIn(project.getTree(), *reference);
  if (!reference || !(isChild || isSideChild || isSibling)) refuse(Result::badInsertMode);
  return *reference;
}

bool isOnSide(const KlObject* child, ParentLevel side) {
  const auto* const node = kindCast<const YcProjectNode>(child);
  return node && standsBeside(*node, side);
}

// A child that stood beside its parent must do so again, and nothing follows it there.
void checkPastedPlaces(const NodeList& pasted, TreePlace place) {
  // A place beside the parent takes a single node; other places take any number.
  bool fits = pasted.size() == 1 || sideOf(place) == ParentLevel::none;
  for (const ParentLevel side : {ParentLevel::left, ParentLevel::right}) {
    // A top that stood on one side passes only if the place is on that same side. Ordinary
    // children pass here for every place.
    for (const YcProjectNode* top : pasted) fits &= side == sideOf(place) || !isOnSide(top, side);
  }
  if (!fits) {
    fail(Result::badInsertMode, nullptr, "YcProject::pasteNodes: parentLevelChild not allowed");
  }
}

// The node is a top of the tree, or not in it. Children beside their parent stay the outermost.
void linkIntoTree(YcProject& project, YcProjectNode& node, TreePlace place,
                  YcProjectNode& reference) {
  const auto link = make<YcProjectLink>(project.getSystem());
  enter(project.getMainTree(), *link);
  YcProjectSystem::of(project.getSystem()).getDefaultLink().copyAttributesTo(*link, true);

  KlTree& tree = project.getTree();
  const KlObject* const firstChild = tree.peekFirstSuc(&reference);
  const KlObject* const lastChild = tree.getSucObjAt(&reference, tree.getNumSuc(&reference) - 1);
  const bool comesFirst = place == TreePlace::firstChild || place == TreePlace::leftChild;
  // With children L and A, where L stands at the left, a new first child N gives L, N, A. The next
  // branch does the same at the right end.
  if (place == TreePlace::firstChild && isOnSide(firstChild, ParentLevel::left)) {
    tree.addAfter(firstChild, &node, link.get());
  } else if (place == TreePlace::lastChild && isOnSide(lastChild, ParentLevel::right)) {
    tree.addBefore(lastChild, &node, link.get());
  } else if (place == TreePlace::after) {
    tree.addAfter(&reference, &node, link.get());
  } else if (place == TreePlace::before) {
    tree.addBefore(&reference, &node, link.get());
  } else if (comesFirst && firstChild) {
    tree.addBefore(firstChild, &node, link.get());
  } else {
    // Last and right children end up here, and so does any child of a parent that has none yet.
    tree.addSuc(&reference, &node, link.get());
  }
  // Read back from the tree, since for before and after the parent is not the reference but the
  // node above it.
  link->setEnds(parentIn(tree, node), &node);
}

// Callers take the link out of the tree first and hold a reference to it, so that it outlives that
// step.
void endTreeLink(YcProject& project, YcProjectLink& link) {
  link.removeChartLinks();
  link.setEnds(nullptr, nullptr);
  project.getMainTree().dropLink(link);
}

// The node becomes a top.
void unlinkFromParent(YcProject& project, YcProjectNode& node) {
  KlTree& tree = project.getTree();
  const Ref<YcProjectLink> link = parentLinkIn(tree, node);
  tree.removeLinkObj(parentIn(tree, node), &node, link.get());
  if (link) endTreeLink(project, *link);
}

// A selected node with the nearest selected one above it, or null.
struct Selected {
  YcProjectNode* node;
  YcProjectNode* ancestor;
};

// Depth first. The selection loses what is found, and the walk ends when it is empty.
void findSelected(const NodeGraph& tree, YcProjectNode& top, Selection& selection,
                  std::vector<Selected>& found) {
  // A stack of open nodes replaces recursion. If A and C are selected in top > A > B > C, the
  // result is A without an ancestor, then C with A: B is passed over but hands A on. The top
  // itself is not reported, even if selected.
  for (std::vector<Selected> open{{&top, nullptr}}; !open.empty() && !selection.empty();) {
    auto [node, ancestor] = open.back();
    open.pop_back();
    if (node != &top && selection.erase(node)) {
      found.push_back({node, ancestor});
      ancestor = node;
    }
    const NodeList children = tree.successors(*node);
    // Pushed backwards, so that the first child is popped first and the result follows the tree's
    // order.
    for (auto child = children.rbegin(); child != children.rend(); ++child) {
      open.push_back({*child, ancestor});
    }
  }
}

// The selection is a copy because the walk empties it. A single node needs no walk, but fails
// without a parent link; among several, tops are silently left out.
std::vector<Selected> planClipboard(const YcProject& project, Selection selection) {
  if (selection.size() == 1) {
    YcProjectNode* const node = *selection.begin();
    if (!parentLinkIn(project.getTree(), *node)) {
      fail(Result::badLinkKind, nullptr, "YcProject::buildPasteStructure");
    }
    return {{node, nullptr}};
  }
  const NodeGraph tree = project.getMainTree().graph();
  std::vector<Selected> found;
  for (YcProjectNode* top : startNodesOf(tree, nullptr)) findSelected(tree, *top, selection, found);
  return found;
}

}  // namespace

int insertNodeInTree(YcProjectNode& node, TreePlace place, YcProjectNode* reference) {
  YcProject& project = *node.getProject();
  const KlTree& tree = project.getTree();
  YcProjectNode& seenFrom = checkedReference(project, place, reference);
  // Hanging a node below itself or its own descendant would close a cycle.
  if (&seenFrom == &node || tree.isDescendantOf(&seenFrom, &node)) refuse(Result::nodeAboveItself);
  // A node that was made for the tree waits in it without any neighbours.
  if (parentIn(tree, node) || tree.getNumSuc(&node) > 0 || isShownInTreeChart(node)) {
    return Result::nodeInTreeAlready;
  }
  checkPlaceInTreeCharts(project, place, seenFrom);
  // The reference has to be in the tree before a node can be linked to it.
  project.getMainTree().addNode(seenFrom);
  linkIntoTree(project, node, place, seenFrom);
  enterTreeCharts(node, place, true);
  requestTreeLayouts(project);
  return Result::ok;
}

void adoptLooseNodes(YcProject& project) {
  YcProjectNode& root = project.getRootNode();
  for (YcProjectNode* top : startNodesOf(project.getMainTree().graph(), nullptr)) {
    // A clipboard is a top as well, but must not come below the root: pasteNodes() tells cut nodes
    // from the others by their top.
    if (top != &root && !isClipboard(*top)) linkIntoTree(project, *top, TreePlace::lastChild, root);
  }
}

void removeNodeFromTree(YcProjectNode& node) {
  YcProject& project = *node.getProject();
  KlTree& tree = project.getTree();
  YcProjectNode* const parent = parentIn(tree, node);
  const Ref<YcProjectLink> link = parentLinkIn(tree, node);
  leaveTreeCharts(node);
  for (YcProjectNode* child : project.getMainTree().graph().successors(node)) {
    // Without a parent there is nowhere to move up to, so each child becomes a top. Otherwise the
    // children keep their links, which now start at the parent.
    if (!parent) {
      unlinkFromParent(project, *child);
    } else if (YcProjectLink* const childLink = parentLinkIn(tree, *child)) {
      childLink->removeChartLinks();
      childLink->setEnds(parent, child);
    }
  }
  project.getMainTree().removeNode(node);
  if (link) endTreeLink(project, *link);
  if (parent && isClipboard(*parent) && tree.getNumSuc(parent) == 0) {
    // The temporary reference keeps the clipboard alive until removeNode() has returned.
    project.getMainTree().removeNode(*Ref<YcProjectNode>(parent));
  }
}

void cutNodes(YcProject& project, std::span<YcProjectNode* const> nodes) {
  // Planned before the first removal, while the tree still shows which selected node is above
  // which.
  const std::vector<Selected> plan = planClipboard(project, Selection(nodes.begin(), nodes.end()));
  // Backwards, since children mostly follow their parents: they need not move up before they go.
  for (auto node = nodes.rbegin(); node != nodes.rend(); ++node) removeNodeFromTree(**node);
  requestTreeLayouts(project);
  if (plan.empty()) return;

  const auto clipboard = make<YcProjectNode>(project.getSystem());
  project.getMainTree().addNode(*clipboard);
  // An ancestor comes before its descendants in the plan, so it is on the clipboard when they are
  // linked to it. Cutting A and C from A > B > C leaves B in the tree and hangs C directly below
  // A.
  for (const auto& [node, ancestor] : plan) {
    linkIntoTree(project, *node, TreePlace::lastChild, ancestor ? *ancestor : *clipboard);
  }
}

void pasteNodes(YcProjectNode& node, TreePlace place, YcProjectNode* target) {
  YcProject& project = *node.getProject();
  KlTree& tree = project.getTree();
  if (!parentIn(tree, node)) refuse(Result::nothingToPaste);
  // The reference keeps the clipboard alive while it is emptied and removed.
  const Ref<YcProjectNode> clipboard = &topAbove(tree, node);
  if (clipboard == &project.getRootNode()) refuse(Result::notOnClipboard);
  if (target && &topAbove(tree, *target) != &project.getRootNode()) refuse(Result::targetNotInTree);
  YcProjectNode* seenFrom = &checkedReference(project, place, target);

  // All tops of the clipboard are pasted, whichever of its nodes was passed in.
  const NodeList pasted = project.getMainTree().graph().successors(*clipboard);
  checkPastedPlaces(pasted, place);
  checkPlaceInTreeCharts(project, place, *seenFrom);
  for (auto top = pasted.rbegin(); top != pasted.rend(); ++top) unlinkFromParent(project, **top);
  project.getMainTree().removeNode(*clipboard);
  // Only the first top goes to the wanted place, each other one after its forerunner. Tops A and B
  // pasted before X give A, B, X, so their order is kept.
  for (YcProjectNode* top : pasted) {
    linkIntoTree(project, *top, place, *seenFrom);
    enterTreeCharts(*top, std::exchange(place, TreePlace::after), false);
    seenFrom = top;
  }
  requestTreeLayouts(project);
}

// Counts the parents: 0 for the root, 1 for its children. On a clipboard the count starts at the
// clipboard.
int levelInTree(const YcProject& project, const YcProjectNode& node) {
  int level = 0;
  for (auto* above = &node; (above = parentIn(project.getTree(), *above));) ++level;
  return level;
}

int depthOfSubtree(const YcProject& project, const YcProjectNode& node) {
  int depth = 0;
  project.getTree().getMaxDepth(&node, 0, depth);
  return depth;
}

// The root and nodes that are not below it are dropped and duplicates merged, so the result can be
// shorter than the input.
std::vector<YcProjectNode*> sortNodesInTreeOrder(const YcProject& project,
                                                 std::span<YcProjectNode* const> nodes) {
  Selection selection(nodes.begin(), nodes.end());
  std::vector<Selected> found;
  findSelected(project.getMainTree().graph(), project.getRootNode(), selection, found);
  NodeList sorted;
  for (const auto& [node, ancestor] : found) {
    // The level counts selected nodes only: with A and C selected in A > B > C they get 1 and 2.
    // Ancestors are found first, so their level is set by then.
    node->treeLevel = static_cast<int16_t>(ancestor ? ancestor->treeLevel + 1 : 1);
    sorted.push_back(node);
  }
  return sorted;
}

}  // namespace engine
