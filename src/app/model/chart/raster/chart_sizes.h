#pragma once

#include "app/chart_types.h"

namespace app {

class RyBarChart;

// The sizes of a chart's components as the engine has laid them out; 0 for those that are off.
ChartSizes measureChart(RyBarChart& chart);

// The same, but nothing is measured while updates are suspended.
ChartSizes getChartSizes(RyBarChart& chart);

}  // namespace app
