#pragma once

#include "vocabulary/node.h"

// What a change of the project's tree means for its tree charts; hierarchy.h makes those changes.
namespace engine {

class YcChart;
class YcProject;
class YcProjectNode;

// Result::badInsertMode where a chart has children beside their parents that stand in the way: such
// a child has no siblings next to it and no children but those that carry on its chain, a parent
// has one on each side at most, and a node in a list none on its left.
void checkPlaceInTreeCharts(const YcProject& project, vocabulary::TreePlace place,
                            const YcProjectNode& reference);
// Whether any chart has the node on that side of its parent.
bool standsBeside(const YcProjectNode& node, vocabulary::ParentLevel side);
vocabulary::ParentLevel sideOf(vocabulary::TreePlace place);
bool isShownInTreeChart(const YcProjectNode& node);

// For a node that has entered the tree at such a place. Only a `newcomer` gets the chart nodes that
// it lacks.
void enterTreeCharts(YcProjectNode& node, vocabulary::TreePlace place, bool newcomer);
// For one that is about to leave it: it leaves its piles and the pictures, and keeps its nodes.
void leaveTreeCharts(const YcProjectNode& node);
// After either; see YcWBSChart::requestLayout.
void requestTreeLayouts(const YcProject& project);

// Before all links of a chart are dropped: takes those of a tree out in the order that costs least.
void detachTreeLinks(const YcChart& chart);

}  // namespace engine
