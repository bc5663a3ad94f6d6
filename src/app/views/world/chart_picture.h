#pragma once

#include <memory>

#include "app/engine_names.h"
#include "app/views/pane_layout.h"
#include "platform/ui/window.h"
#include "vocabulary/drawing.h"

namespace app {

class RyBarChart;

// A small picture of a chart. It is kept, and only what has changed in the chart is painted anew:
// the engine marks that in a window, as it would on a screen.
class ChartPicture {
 public:
  explicit ChartPicture(RyBarChart& chart);
  ~ChartPicture();

  // What of the chart is shown: from this point on, at this zoom in 1/kFullZoom.
  struct Part {
    PixelSize size;
    int32_t zoom = kFullZoom;
    Point corner;
    bool operator==(const Part&) const = default;
  };
  const platform::Bitmap& paint(const Part& part, double pixelRatio);

  bool isUpToDate() const { return window_.invalidRegion().empty(); }

 private:
  void show(const Part& part);

  RyBarChart& chart_;
  platform::Window window_{{}};
  std::unique_ptr<GfView> view_;
  Part part_;
  platform::Bitmap sharp_;  // in the place of the window's pixels, under another ratio than 1
  int background_ = Color::unset;
};

}  // namespace app
