#pragma once

// The grids and date lines that run through the whole diagram and the histograms.
namespace app {

class RyBarChart;

void setCalendarGridVisible(RyBarChart& chart, bool visible);
void setDateLineGridVisible(RyBarChart& chart, bool visible);
void setHistogramGridVisible(RyBarChart& chart, bool visible);

// With the date lines.
void showAllGrids(RyBarChart& chart);
void hideAllGrids(RyBarChart& chart);

// Makes the copies anew that rows, groups and histograms have of grids and date lines. O(rows), and
// held back by a suspension.
void renewGridCopies(RyBarChart& chart);

}  // namespace app
