#pragma once

#include <memory>
#include <optional>

#include "app/model/chart/raster/chart_areas.h"
#include "app/views/pane_layout.h"

namespace app {

// What a pane shows of the chart.
struct PaneContent {
  RyBarChartComponent component;
  WorldArea area;  // that it covers
  Point origin;    // the world point at the pane's top left corner
  int32_t zoom = kFullZoom;
  int backgroundColor = 0;
  int sashColor = 0;
};

// The pane of one component of the chart. It has the engine's objects only while it is shown.
class RyViewComponent {
 public:
  RyViewComponent();
  ~RyViewComponent();

  // Makes the pane if need be.
  void show(RyBarChart& chart, GfView& parentView, const PanePlace& place,
            const PaneContent& content);
  void destroyPane();

  const PanePlace& getViewRect() const { return place_; }
  GfPane* getPane() const { return pane_.get(); }
  GfView* getGfChildView() const;

  // The pixels across an edge by which it can be taken hold of: its sash, or five to either side.
  struct EdgeBand {
    int from;
    int to;  // included
    bool operator==(const EdgeBand&) const = default;
  };
  EdgeBand getEdgeBand(ComponentSide side) const;
  std::optional<GfPane::ScrollBar> getScrollBar(ScrollAxis axis) const;

 private:
  void createPane(GfChart& chart, GfView& parentView);
  void setEdgeLines(int color);
  void showCellRange(RyBarChart& chart, const PaneContent& content);

  std::unique_ptr<GfPane> pane_;
  PanePlace place_;
};

}  // namespace app
