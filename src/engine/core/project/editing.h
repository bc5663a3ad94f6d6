#pragma once

#include "engine/core/project/project_link.h"

// Changes to the nodes and links of a project that reach its structures and charts.
namespace engine {

// Gives a link another end, or none, and routes it anew where it is shown. Result::linkRefused
// when its structure cannot take it; nothing has changed then.
int setLinkEnd(YcProjectLink& link, LinkEnd end, YcProjectNode* node);

// Its links there lose their ends; in the main tree its children take its place.
void removeNodeFromStructure(YcProjectNode& node, YcStructure& structure);

// The next two leave the object in its table, unless it is part of a bundle: that ends at once.
//
// Takes the link out of its structure and charts; it loses its ends.
void deleteLink(YcProjectLink& link);
// Takes the node out of all structures and charts.
void deleteNode(YcProjectNode& node);
// After such changes: tree charts lay themselves out, and every chart whose layout is not suspended
// recalculates its columns.
void recalcChartLayouts(const YcProject& project);

}  // namespace engine
