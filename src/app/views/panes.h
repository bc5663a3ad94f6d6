#pragma once

#include <optional>

#include "app/model/chart/raster/chart_areas.h"
#include "app/views/pane_layout.h"

// What a chart asks of its panes.
namespace app {

class RyBarChart;

// Where the components that are on lie in the chart.
using ChartSurvey = PerComponent<std::optional<WorldArea>>;
ChartSurvey surveyChart(RyBarChart& chart);

inline constexpr int32_t kLeastZoom = kFullZoom / 1000;
inline constexpr int32_t kGreatestZoom = 100 * kFullZoom;

// Between world units and pixels.
struct PixelScale {
  double x = 1;  // pixels for each unit
  double y = 1;

  PixelScale zoomed(int32_t zoom) const { return {x * zoom / kFullZoom, y * zoom / kFullZoom}; }
};
PixelScale measurePixelScale(GfChart& chart);  // at 100 %

PaneWishes getPaneWishes(RyBarChart& chart, const ChartSurvey& survey, PixelSize picture,
                         PixelScale scale);

// The configured one, or that at which the whole chart fits if that is asked for.
int32_t getPaneZoom(RyBarChart& chart, const ChartSurvey& survey, PixelSize picture,
                    PixelScale unzoomed);

// Indexes into the client's palette.
int getPaneBackground(RyBarChart& chart, RyBarChartComponent component);
int getWindowBackground(RyBarChart& chart);
int getSashColor(RyBarChart& chart);
// For what lies on the window and has no colour of its own: 0 is the window's background, 1 what is
// written on it.
uint32_t getWindowShade(RyBarChart& chart, double share);

}  // namespace app
