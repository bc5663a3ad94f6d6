#pragma once

#include <climits>
#include <span>
#include <vector>

#include "app/grouping/rows/node_grids.h"

namespace app {

class RySortHandler;

enum class PackFrom { top, bottom };

// Puts the nodes of a chart without groups into its diagram rows. It lives for one operation.
class RyBarLayouter {
 public:
  explicit RyBarLayouter(RyBarChart& chart) : chart_(chart) {}

  // One to a row, from the first diagram row on. Rows are added as needed.
  void placeNodesInRows(std::span<RyLogicNode* const> nodes);
  void sortNodes(std::vector<RyLogicNode*> nodes, const RySortHandler& order);
  // Nodes that do not overlap in time share a row, also with those that stand there already.
  void optimizeRows(std::span<RyLogicNode* const> nodes, PackFrom direction);

  // A line below every so many rows, or none; from `fromRow` to `toRow`. False, and nothing is
  // done, with less than one node to a line.
  bool updateNodeSeparationLines(int nodesPerLine, bool withLines, int fromRow = 0,
                                 int toRow = INT_MAX);

  // For the node of each row, in this order.
  struct GridSteps {
    bool remove = true;
    bool add = true;
    bool place = true;
  };
  void updateGridAndLineBases(GridSteps steps, GridSelection which = {});

 private:
  void finishRows();

  RyBarChart& chart_;
};

}  // namespace app
