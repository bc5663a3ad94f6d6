#pragma once

#include <cstdint>
#include <optional>

// Where groups are not to be optimized on interactions, a drag leaves the bars of a packed row in
// their sub-rows, and the user chooses that of the dragged one. Depths are world units below the
// top of a row.
namespace app {

class RyBarChart;
class RyLogicNode;

bool userChoosesSubRows(RyBarChart& chart);
// Whether the bar lies in a packed row, and that depth is above or below it.
bool isOtherSubRow(RyBarChart& chart, const RyLogicNode& node, int32_t depth);
// Without a depth it stays where it is. Where it would overlap another bar, it gets a new sub-row
// beside that. Nothing for a bar that is not in a packed row.
void placeInSubRow(RyBarChart& chart, RyLogicNode& node, std::optional<int32_t> depth);
// The rows that wait for being packed anew stay as they are.
void forgoPacking(RyBarChart& chart);

}  // namespace app
