#pragma once

#include <optional>
#include <vector>

#include "app/views/panes.h"
#include "app/views/scrolling.h"
#include "app/views/world/additional_view.h"
#include "app/views/world/chart_picture.h"
#include "app/views/world/geometry.h"

namespace app {

// Its number where panes have theirs. It is none of the chart's components.
inline constexpr RyBarChartComponent kWorldViewPane{kComponentCount};

// A small picture of the whole chart, with a frame round what the diagram's pane shows of it, and
// one for the histograms.
class RyWorldView final : public RyAdditionalView {
 public:
  explicit RyWorldView(RyBarView& view);

  struct Frame {
    RyBarChartComponent pane;
    PixelArea area;
    PixelArea limits;  // all that the pane can show
    Grip freeEdges;    // behind which there is more to see
  };
  const std::vector<Frame>& getFrames() const { return frames_; }
  Point pointAt(Point pixel) const;  // of the chart
  const PixelScale& getScale() const { return scale_; }

  // Where the chart is too long for it, it may scroll. Then it also follows the first frame.
  std::optional<ScrollRange> getScrollRange(ScrollAxis axis) const;
  std::optional<GfPane::ScrollBar> getScrollBar(ScrollAxis axis) const;
  void scrollTo(ScrollAxis axis, int32_t position);

  ChartPicture& chartPicture() { return chartPicture_; }

 private:
  Text getTitle() const override;
  void arrangeContents() override;
  void paintContents(platform::Graphics& graphics) override;

  void fitChart();
  void frameVisibleAreas();
  void followFrame();
  PixelArea pixelsOf(const WorldArea& area) const;

  int32_t zoom_ = kFullZoom;
  PixelScale scale_;  // at that zoom
  PixelSize length_;  // of the chart
  std::optional<ScrollAxis> scrolls_;
  Point scrolled_;
  std::vector<Frame> frames_;
  PixelArea followed_;  // the first frame, from the chart's corner

  ChartPicture chartPicture_;
};

}  // namespace app
