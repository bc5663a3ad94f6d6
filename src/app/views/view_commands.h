#pragma once

#include "app/chart_types.h"

// What is switched in a chart as a whole.
namespace app {

class RyBarChart;

// On means the arrangement that the group handler has; that remembers the result.
bool handleGroupingOnOff(RyBarChart& chart, bool on);

// With a caption beside each time scale. The layout attributes remember it.
void showTable(RyBarChart& chart, RyTablePosition side, bool shown);

}  // namespace app
