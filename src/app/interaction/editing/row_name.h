#pragma once

#include "app/engine_names.h"

// A name for the row of a task or a group. Another process that has opened the same plan finds it
// by that, too.
namespace app {

class RyBarChart;
class RyLogicNode;

Text rowNameOf(const RyLogicNode& node);
RyLogicNode* findRow(RyBarChart& chart, TextView name);  // null when it has gone

}  // namespace app
