#pragma once

#include <vector>

#include "app/engine_names.h"

// What is done to the nodes of a chart as a whole.
namespace app {

class RyBarChart;
class RyLogicNode;

// With their records. Those that the chart's filter hides stay.
void deleteAllNodes(RyBarChart& chart);

// Each unless the application refuses.
void deleteNodesUnlessRefused(RyBarChart& chart, const std::vector<RyLogicNode*>& nodes);
void deleteMarkedNodes(RyBarChart& chart);

}  // namespace app
