#pragma once

#include <vector>

#include "app/engine_names.h"

// What is done to the nodes of a chart as a whole, or by the values of a record.
namespace app {

class RyBarChart;
class RyLogicNode;
class RyNode;
enum class RyNodeStatus;

// Updates or deletes the node that has the ID of these values. Null when there is none afterwards.
RyLogicNode* findNodeByRecord(RyBarChart& chart, RyNode& values, RyNodeStatus status);

// With their records. Those that the chart's filter hides stay.
void deleteAllNodes(RyBarChart& chart);

// Each unless the application refuses.
void deleteNodesUnlessRefused(RyBarChart& chart, const std::vector<RyLogicNode*>& nodes);
void deleteMarkedNodes(RyBarChart& chart);

}  // namespace app
