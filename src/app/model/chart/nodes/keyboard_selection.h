#pragma once

#include <vector>

// Selecting row by row, from the current node of the selection on.
namespace app {

class RyBarChart;
class RyLogicNode;

enum class RowStep { up, down };

// Not before anything has been selected, nor once a filter has hidden that.
bool canMoveSelection(const RyBarChart& chart);

// Selects what the next row with a node or a group has, in place of the selection, or with `extend`
// all rows from the anchor to there. Once the current node has left the chart, the next row below
// is the one that has taken its place. Answers the node; at the ends of the diagram null, and the
// selection stays.
RyLogicNode* moveSelection(RyBarChart& chart, RowStep step, bool extend);

// The same with that row, or the nearest above it that has something.
RyLogicNode* moveSelectionTo(RyBarChart& chart, int row, bool extend);

// Selects the first row from that one on which has a node or a group; null when none has.
RyLogicNode* selectFirstRow(RyBarChart& chart, int from);

// Selects these in place of what was selected. The arrow keys go on from the last.
void selectOnly(RyBarChart& chart, const std::vector<RyLogicNode*>& nodes);

// Selects all rows from the anchor to a node, as a click with the shift key does.
void selectRowsUpTo(RyBarChart& chart, RyLogicNode& node);

}  // namespace app
