#pragma once

namespace app {

class RyBarChart;

// Sheets of people's own may have costs, priorities or names where the chart has durations. When a
// file has been read, this finds out by the title of the column and by the dates beside it. Such a
// field loses its role until the records go, and the application is told.
void examineDurationColumn(RyBarChart& chart);

}  // namespace app
