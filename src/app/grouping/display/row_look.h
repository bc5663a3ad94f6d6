#pragma once

#include <span>

#include "vocabulary/band.h"

namespace app {

class GroupEntry;
class GroupTree;
class RyBarChart;
class RyBarGroupLevelInfo;
class RyLogicNode;

// The levels whose highlights a row shows, or null, and its page break.
struct GroupRowLook {
  RyLogicNode* node = nullptr;  // whose data a mapped highlight reads
  RyBarGroupLevelInfo* background = nullptr;
  RyBarGroupLevelInfo* lineAbove = nullptr;
  RyBarGroupLevelInfo* lineBelow = nullptr;
  vocabulary::PageBreak pageBreak = vocabulary::PageBreak::none;

  bool operator==(const GroupRowLook&) const = default;
};

// For an entry that has a row of its own. It depends on the groups above the entry and on the rows
// beside it, and on its index where lines run every few members.
GroupRowLook lookOfRow(const GroupTree& tree, const GroupEntry& entry);
bool dependsOnMemberIndex(const GroupTree& tree);

// Without groups: gives a raster row the background that the node level has for this node.
void showRowOfUngroupedNode(RyBarChart& chart, const RyLogicNode& node, int row);
// One to a row, from there on.
void showRowsOfUngroupedNodes(RyBarChart& chart, std::span<const RyLogicNode* const> nodes,
                              int row);

}  // namespace app
