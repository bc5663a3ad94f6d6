#pragma once

#include <span>
#include <vector>

#include "engine/core/project/project_link.h"
#include "vocabulary/node.h"

// Changes to the nodes and links of a project that reach its structures, charts and schedule.
namespace engine {

// Gives a link another end, or none, and routes it anew where it is shown. Result::linkRefused
// when its structure cannot take it; nothing has changed then.
int setLinkEnd(YcProjectLink& link, LinkEnd end, YcProjectNode* node);

// Takes the link out of its structure and charts; it loses its ends. Its table still has it.
void deleteLink(YcProjectLink& link);
// Takes the node out of all structures and charts. In the main tree its children take its place;
// its other links lose their ends. Its table still has it.
void deleteNode(YcProjectNode& node);
// After such changes: every chart whose layout is not suspended recalculates its columns.
void recalcChartLayouts(const YcProject& project);

// Puts a node into the main tree with a new link, which gets a handle. Without a reference node
// the root is meant. Result::nodeInTreeAlready, badInsertMode or nodeAboveItself change nothing.
void insertNodeInTree(YcProjectNode& node, TreePlace place, YcProjectNode* reference);

// Moves nodes from the main tree to a new clipboard, each below the nearest of its ancestors that
// goes with it. Children that stay take their parent's place.
void cutNodes(YcProject& project, std::span<YcProjectNode* const> nodes);
// Puts the whole clipboard on which `node` lies back into the tree. A refusal changes nothing.
void pasteNodes(YcProjectNode& node, TreePlace place, YcProjectNode* target);

// Those of the nodes that lie in the main tree, from the top down. Each gets its `treeLevel`.
std::vector<YcProjectNode*> sortNodesInTreeOrder(const YcProject& project,
                                                 std::span<YcProjectNode* const> nodes);

}  // namespace engine
