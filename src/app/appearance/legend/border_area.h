#pragma once

#include <memory>

#include "app/engine_names.h"
#include "vocabulary/chart_kinds.h"

namespace app {

class RyBarChart;
class RyBox;
class RyLegend;
class RyTextPlotData;

// The area above and below a chart, with its titles, pictures and legend. Of the nine boxes that
// the settings describe, one row of three stands above the chart and two below.
class RyTextPlotLegend {
 public:
  static constexpr int kUnscaled = -1;

  RyTextPlotLegend(RyTextPlotData& settings, RyBarChart& chart);
  ~RyTextPlotLegend();  // it leaves the chart

  // Shows what the settings and the chart's layers are now. Each row is scaled to the width.
  void build(int width = kUnscaled);

  RyBox& getBox(BorderSide topOrBottom) const {
    return topOrBottom == BorderSide::top ? *top_ : *bottom_;
  }
  const RyLegend* getLegend() const { return legend_.get(); }  // null unless a box shows it

 private:
  void buildPart(BorderSide side, int firstRow, int rows, int width);

  RyTextPlotData& settings_;
  RyBarChart& chart_;
  std::unique_ptr<RyBox> top_;
  std::unique_ptr<RyBox> bottom_;
  std::unique_ptr<RyLegend> legend_;
};

}  // namespace app
