/*
 * Measures a chart by asking its areas for the world rectangles of the components and taking
 * widths, heights and edges from them. A component that is off or has no area gives an empty
 * rectangle and so zeros. `getChartSizes` gives zeros during a suspension of updates, where
 * `measureChart` would still measure.
 */
#include "app/model/chart/raster/chart_sizes.h"

#include "app/model/chart/bar_chart.h"
#include "app/model/chart/raster/chart_areas.h"
#include "app/model/chart/raster/components.h"
#include "app/model/chart/raster/diagram_rows.h"
#include "app/model/chart/update_suspension.h"

namespace app {
namespace {

WorldArea worldAreaOfComponent(RyBarChart& chart, RyBarChartComponent component) {
  return chart.areas().getWorldArea(component).value_or(WorldArea{});
}

WorldArea worldAreaIfOn(RyBarChart& chart, RyBarChartComponent component) {
  return chart.components().hasComponent(component) ? worldAreaOfComponent(chart, component)
                                                    : WorldArea{};
}

int32_t widthOfTable(RyBarChart& chart, RyTablePosition side) {
  // The first component that is on in the body's column stands for the whole column. The left
  // width can thus come from the scale of the histograms while the table is off. With none on,
  // `None` leads to 0.
  const RyBarChartComponent first = chart.components().getComponentInStripe(
      componentsOfTable(side).body, StripeEnd::first, Stripe::vertical);
  return worldAreaIfOn(chart, first).width();
}

}  // namespace

ChartSizes measureChart(RyBarChart& chart) {
  using enum RyBarChartComponent;
  if (!chart.rows().isBuilt()) return {};
  const WorldArea diagram = worldAreaOfComponent(chart, Diagram);
  const WorldArea additional = worldAreaIfOn(chart, AdditionalDiagram);
  const WorldArea histograms = worldAreaIfOn(chart, Histogram);
  return {
      .diagramWidth = diagram.width(),
      .diagramHeight = diagram.height() + additional.height(),
      .leftTableWidth = widthOfTable(chart, RyTablePosition::left),
      .rightTableWidth = widthOfTable(chart, RyTablePosition::right),
      .histogramHeight = histograms.height(),
      .topTitleHeight = worldAreaIfOn(chart, TopTitle).height(),
      .legendHeight = worldAreaIfOn(chart, Legend).height(),
      .timeScaleHeight = worldAreaIfOn(chart, TimeScale).height(),
      .bottomTimeScaleHeight = worldAreaIfOn(chart, BottomTimeScale).height(),
      .histogramTop = histograms.topLeft.y,
      .histogramBottom = histograms.bottomRight.y,
  };
}

ChartSizes getChartSizes(RyBarChart& chart) {
  return chart.updates().isSuspended() ? ChartSizes{} : measureChart(chart);
}

}  // namespace app
