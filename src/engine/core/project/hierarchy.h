#pragma once

#include <span>
#include <vector>

#include "vocabulary/node.h"

// The main tree of a project. Each parent and child in it are joined by a link that leads from the
// parent to the child; these functions make and end such links as needed. A clipboard is a further
// top of the tree: a node without a handle, with the nodes that were cut below it.
// The tree charts follow, and may refuse a place; see tree_editing.h.
namespace engine {

class YcProject;
class YcProjectNode;

// Puts a node into the main tree with a new link, which gets a handle. Without a reference node
// the root is meant. Result::badInsertMode or nodeAboveItself change nothing. Callers may try nodes
// that are there, by the thousand: nodeInTreeAlready is an answer, and no error.
int insertNodeInTree(YcProjectNode& node, vocabulary::TreePlace place, YcProjectNode* reference);

// Its children take its place. Unlike the others, this leaves it to the caller to have the tree
// charts laid out anew.
void removeNodeFromTree(YcProjectNode& node);
// The nodes that were made for the tree and wait there without a parent become top-level ones.
void adoptLooseNodes(YcProject& project);

// Moves nodes from the main tree to a new clipboard, each below the nearest of its ancestors that
// goes with it. Children that stay take their parent's place.
void cutNodes(YcProject& project, std::span<YcProjectNode* const> nodes);
// Puts the whole clipboard on which `node` lies back into the tree. A refusal changes nothing.
void pasteNodes(YcProjectNode& node, vocabulary::TreePlace place, YcProjectNode* target);

// How many steps lead from the node up to its top, and down to its deepest leaf.
int levelInTree(const YcProject& project, const YcProjectNode& node);
int depthOfSubtree(const YcProject& project, const YcProjectNode& node);
// Those of the nodes that lie in the main tree, from the top down. Each gets its `treeLevel`.
std::vector<YcProjectNode*> sortNodesInTreeOrder(const YcProject& project,
                                                 std::span<YcProjectNode* const> nodes);

}  // namespace engine
