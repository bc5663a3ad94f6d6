#pragma once

#include <functional>
#include <vector>

#include "engine/core/chart/parent_chart.h"
#include "engine/core/geometry.h"

namespace canvas {
class KlCanvas;
class KlPainter;
}  // namespace canvas

namespace engine {

class YcChartView;

// How far a marking may stick out of its object.
constexpr int kMarkingPixels = 7;

// For rectangles that may reach to the ends of the world.
inline RectWd widenedWithinLimits(const RectWd& rect, int64_t by) {
  return {limited(rect.x1 - by), limited(rect.y1 - by), limited(rect.x2 + by),
          limited(rect.y2 + by)};
}

// One picture of a chart in a view, on the screen or on a page. From the back to the front:
//
//   the background of the view and those of the bands
//   objects of a priority below 0: grids, date lines
//   the separators of the bands
//   links of priority −1
//   frames and the contents of the bands: bars, cells, scales
//   objects of a priority above 0
//   handles of marked objects, phantoms, the frame of the chart
//
// A parent chart shows its children in this way, one below the other.
class ChartPainting {
 public:
  ChartPainting(YcChartView& view, YcChart& chart);

  // A whole drawing pass; large picture files take one for each stripe. `last` is called at the
  // end of each. False when the canvas refuses to be drawn on. An error ends the pass, and passes
  // on.
  bool paint(const RectWd& rect, const std::function<void()>& last = {});

 private:
  void abandon(int code, const KlString& message);
  void paintStripe(const RectWd& whole, const RectWd& stripe);
  void paintChart(YcChart& chart, const RectWd& whole, const RectWd& stripe);
  void drawBackground(const RectWd& rect);
  void drawContents(YcChart& chart, const RectWd& rect);
  void drawChartFrame(YcChart& chart, const RectWd& whole);
  RectWd bandAreaOf(YcChart& chart) const;
  RectDv drawingArea() const;
  bool isOutput() const;

  YcChartView& view_;
  YcChart& chart_;
  const std::vector<ShownChart> shown_;
  KlPainter& painter_;
  KlCanvas& canvas_;
};

}  // namespace engine
