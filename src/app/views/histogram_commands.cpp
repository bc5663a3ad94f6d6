/*
 * Translates between the values of a histogram's numeric scale, world units and pixels, to find,
 * scroll, stretch and edit what the histogram pane shows. Values go through yOfValue, which first
 * limits them to the scale, so INT32_MAX stands for its top and INT32_MIN for its foot. World y
 * grows downwards: a higher value has a smaller y. Scrolling and stretching hand their result to
 * the view, while deleting a point goes through the histogram's curve handler.
 */
#include "app/views/histogram_commands.h"

#include <algorithm>
#include <cmath>

#include "app/histograms/histogram_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/dates/diagram_end.h"
#include "app/model/chart/raster/cells.h"
#include "app/model/chart/raster/diagram_rows.h"
#include "app/views/bar_view.h"
#include "app/views/pointing.h"
#include "app/views/scrolling.h"
#include "wrapper/chart.h"
#include "wrapper/scales.h"

namespace app {
namespace {

constexpr RyBarChartComponent kHistogramPane = RyBarChartComponent::Histogram;
constexpr double kReachOfPoints = 5;  // pixels

// One empty answer covers both a histogram outside the chart and a pane without a visible area, so
// callers test just once.
std::optional<WorldArea> paneShowing(RyBarView& view, const RyHistogram& histogram) {
  return histogram.isInstalledIntoChart() ? view.getVisibleArea(kHistogramPane) : std::nullopt;
}

// Takes 64 bits so that a sum such as end + gap can't overflow before it is limited. On a scale
// from 0 to 100, INT32_MAX becomes 100 and -7 becomes 0.
int withinScale(RyHistogram& histogram, int64_t value) {
  const ValueRange scale = histogram.getNumericScaleHandler().getStartEndValues();
  return static_cast<int>(std::clamp<int64_t>(value, scale.lowest, scale.highest));
}

// In world units.
int32_t yOfValue(RyHistogram& histogram, int64_t value) {
  RyBarChart& chart = *histogram.getChart();
  GfPointPosition point(chart.getGfChart());
  // The histogram must have a chart and a cell position by now, as both are dereferenced untested.
  point.setViaBandNumbers(chart.rows().getDiagramColumn(), *rowOf(*histogram.getGfCellPosition()));
  point.set(PositionAttr::value, withinScale(histogram, value));
  return point.getWorldCoordinates().value_or(Point{}).y;
}

}  // namespace

std::optional<HistogramInView> identifyHistogram(RyBarView& view, int y) {
  const RyHistogramHandler* const histograms = view.getChart().getHistogramHandler();
  if (!histograms) return {};
  for (RyHistogram& histogram : *histograms) {
    if (!paneShowing(view, histogram)) continue;
    const PixelArea pane = view.getViewComponent(kHistogramPane).getViewRect().inner;
    const auto rowOfValue = [&](int value) {
      return pixelOfPoint(view, kHistogramPane, {0, yOfValue(histogram, value)})->y;
    };
    // Both ends are cut to the pane. With a pane from 100 to 150 and a scale from 80 to 130, the
    // rows are 100 to 129. A scale scrolled out of the pane gives a top below its bottom, which no
    // y can match.
    const int top = std::max(rowOfValue(INT32_MAX), pane.y);
    const int bottom = std::min(rowOfValue(INT32_MIN), pane.y + pane.height) - 1;
    if (y >= top && y <= bottom) return HistogramInView{histogram, top, bottom};
  }
  return {};
}

double valueAtPixel(RyBarView& view, RyHistogram& histogram, int y) {
  const int32_t down = pointAtPixel(view, kHistogramPane, {0, y}).value_or(Point()).y;
  const ValueRange scale = histogram.getNumericScaleHandler().getStartEndValues();
  // The ends are settled here, so the engine is only asked about points strictly inside the scale.
  if (down <= yOfValue(histogram, scale.highest)) return scale.highest;
  if (down >= yOfValue(histogram, scale.lowest)) return scale.lowest;
  GfPointPosition point(view.getChart().getGfChart());
  point.setViaWorldCoordinates({view.getComponentArea(kHistogramPane)->topLeft.x + 1, down});
  return point.get(PositionAttr::exactValue);
}

std::optional<int32_t> getFootOfHistograms(RyBarChart& chart) {
  const RyHistogramHandler* const histograms = chart.getHistogramHandler();
  if (!histograms) return std::nullopt;
  for (RyHistogram& histogram : *histograms) {
    // The lowest value of the scale lies at its foot.
    if (histogram.isInstalledIntoChart()) return yOfValue(histogram, INT32_MIN);
  }
  return std::nullopt;
}

bool scrollToValue(RyBarView& view, RyHistogram& histogram, int value, double place) {
  const std::optional<WorldArea> shown = paneShowing(view, histogram);
  if (!shown) return false;
  const WorldArea all = *view.getComponentArea(kHistogramPane);
  // Relative to the top of the whole histogram area, as histogramTop is. For a value at y 900, a
  // pane 200 high, place 0.5 and an area from 300, this is 900 - 100 - 300 = 500.
  const double top = yOfValue(histogram, value) - place * shown->height() - all.topLeft.y;
  const int32_t lowest = all.height() - shown->height();
  // The limit of 0 is applied last, because lowest is negative when the area is shorter than the
  // pane.
  view.scrollPanes({.histogramTop = std::max(0, std::min<int32_t>(std::lround(top), lowest))},
                   ScrollDirections::values);
  return true;
}

bool fitToValueRange(RyBarView& view, RyHistogram& histogram, int start, int end, int gap) {
  const std::optional<WorldArea> shown = paneShowing(view, histogram);
  if (!shown || end <= start) return false;
  const int32_t height = yOfValue(histogram, start) - yOfValue(histogram, int64_t{end} + gap);
  // Nothing is left when both values are limited to the same end of the scale; this also keeps the
  // division below from dividing by zero.
  if (height <= 0) return false;
  RyNumericScaleHandler& scales = histogram.getNumericScaleHandler();
  for (GfSection* const section : scales.getEngineSections()) {
    // One factor for all sections keeps their proportions: a range 100 high in a pane of 250 makes
    // units 2.5 times as wide.
    scales.storeUnitWidth(*section, section->getBasicUnitWidth() * shown->height() / height);
  }
  view.handlePaneUpdate(PaneUpdate::histogramRows);
  return true;
}

std::optional<uint32_t> deleteCurvePointByDV(RyBarView& view, RyHistogram& histogram,
                                             RyCurve& curve, Point pixel) {
  const std::optional<WorldArea> shown = paneShowing(view, histogram);
  if (!shown || view.getViewComponent(pixel) != kHistogramPane) return std::nullopt;
  const PixelArea pane = view.getViewComponent(kHistogramPane).getViewRect().inner;
  const PixelScale scale = view.getPixelScale();
  const auto pixelsBelow = [&](int value) {
    return pixel.y - pane.y - (yOfValue(histogram, value) - shown->topLeft.y) * scale.y;
  };
  // One pixel of tolerance beyond either end of the scale.
  if (pixelsBelow(INT32_MAX) < -1 || pixelsBelow(INT32_MIN) > 1) return std::nullopt;

  const auto distance = [&](const SetPoint& point) {
    const int32_t x = xOfDate(view.getChart(), point.time) - shown->topLeft.x;
    return std::abs(pixel.x - pane.x - x * scale.x);
  };
  // Only the horizontal distance counts, so a click far above or below a point still finds it.
  // Without points this is the end, which is tested before it is dereferenced.
  const auto nearest = std::ranges::min_element(curve.getPoints(), {}, distance);
  if (nearest == curve.getPoints().end() || distance(*nearest) > kReachOfPoints)
    return std::nullopt;
  // Copied first, since deleting the point may invalidate the iterator.
  const uint32_t time = nearest->time;
  if (!histogram.getCurveHandler().deleteSetExternPoint(curve, time)) return std::nullopt;
  histogram.getCurveHandler().updateCurve(curve);
  return time;
}

}  // namespace app
