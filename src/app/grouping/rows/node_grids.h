#pragma once

#include <optional>

#include "app/chart_types.h"
#include "app/engine_names.h"

// The line grids, calendar grids and date lines that a level gives each of its nodes or groups.
namespace app {

class RyBarChart;
class RyLogicNode;

// Which of them are meant; by default all.
struct GridSelection {
  std::optional<GridAndLineType> type = {};
  TextView name = {};
};

// The raster rows over which they lie.
struct GridReach {
  int firstRow;
  int lastNodeRow;  // of the nodes directly below a group's title
  int lastRow;      // of its subgroups too: for the types that the level takes up to the last child
};

// Whether the level of nodes, which is that of all without groups, gives them any.
bool doNodesHaveGrids(const RyBarChart& chart);

// Makes those that the node's level names. A node without a row of its own gets none.
void addGridAndLineBases(RyBarChart& chart, RyLogicNode& node, GridSelection which = {});
// Takes them out of the chart; without `keep` they are deleted.
void removeGridAndLineBases(RyBarChart& chart, RyLogicNode& node, GridSelection which = {},
                            bool keep = false);
// Lays them over these rows, or over the rows that the node or its group has now.
void placeGridAndLineBases(RyBarChart& chart, RyLogicNode& node, GridReach reach,
                           GridSelection which = {});
void updateGridAndLineBasePositions(RyBarChart& chart, RyLogicNode& node, GridSelection which = {});
// All three in a row.
void updateGridAndLineBases(RyBarChart& chart, RyLogicNode& node, GridSelection which = {});

// Offers those of a type that are visible snap targets to the engine, or takes them back. True when
// there was one.
bool markGridAndLineBases(GfChart& chart, const RyLogicNode& node, GridAndLineType type, bool on);

// False for a node of a group that is collapsed, or that has all its nodes in one row.
bool hasOwnTableRow(RyBarChart& chart, const RyLogicNode& node);

}  // namespace app
