#pragma once

#include <optional>

#include "app/engine_names.h"

// What is done to all nodes of a chart at once.
namespace app {

class RyBarChart;
enum class PackFrom;

// Takes all nodes out of their groups, rows and tables, and deletes the rows. They keep their
// layers.
void startSelection(RyBarChart& chart);

// Lays the chart's node collection out anew, in the present grouping state: one node to a row or
// packed, in groups, or as the hierarchy. Groups that are built are taken down first, and come back
// in the states that they had.
void relayoutAllNodes(RyBarChart& chart);

// Whether that puts one node to a row, in the order of their records.
bool keepsOrderOfRecords(const RyBarChart& chart);
// Whether it packs bars into the rows, and from which end.
std::optional<PackFrom> packsRows(const RyBarChart& chart);

// The end of loading a document: the layout of all nodes, curves, links and boxes.
void finishLoading(RyBarChart& chart);

// Deletes the nodes of the collection with their links; with `keepRecords` those stay as plain
// data.
void resetChart(RyBarChart& chart, bool keepRecords = false);

// By a text like "2/D,5", or without one as the node level says. False when there is nothing to
// sort by. The hierarchy keeps its order.
bool sortNodes(RyBarChart& chart, TextView specification = {});
// After a few nodes have come: the others stay where they are, if they can.
void keepNodesSorted(RyBarChart& chart);
bool sortNodesByField(RyBarChart& chart, int field);  // ascending; not while there are groups
bool sortAllGroups(RyBarChart& chart);                // false unless grouped by levels

// The lines below every few nodes, from a raster row on: of all these rows, or after so many new
// ones have come there, or others have gone. Groups look after their own.
void updateNodeSeparationLines(RyBarChart& chart, int fromRow = 0, std::optional<int> newRows = {});
void hideNodeSeparationLines(RyBarChart& chart);

}  // namespace app
