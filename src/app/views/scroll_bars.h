#pragma once

#include <optional>

#include "app/chart_types.h"
#include "wrapper/view.h"

namespace platform {
class Graphics;
}

// Scroll bars are flat: a track and a thumb, without arrows.
namespace app {

class RyBarChart;
class RyBarView;

// Of a pane or of the world view. Nothing unless it has one.
std::optional<wrapper::GfPane::ScrollBar> getScrollBar(RyBarView& view, RyBarChartComponent pane,
                                                       vocabulary::ScrollAxis axis);

struct ScrollBarHit {
  RyBarChartComponent pane;
  vocabulary::ScrollAxis axis;
  int sideOfThumb;  // −1 before it, 0 on it, 1 behind it
};
std::optional<ScrollBarHit> identifyScrollBar(RyBarView& view, wrapper::Point pixel);

// Within the bar's place. It stays long enough to be taken hold of.
wrapper::Edges getThumb(const wrapper::GfPane::ScrollBar& bar, vocabulary::ScrollAxis axis);

struct ScrollBarColors {
  uint32_t track;
  uint32_t thumb;
};
ScrollBarColors getScrollBarColors(RyBarChart& chart);  // they suit its background

// Between the ends of a pane's two bars.
void drawScrollCorner(platform::Graphics& graphics, const ScrollBarColors& colors,
                      wrapper::Edges horizontalBar, wrapper::Edges verticalBar);
void drawScrollBar(platform::Graphics& graphics, const ScrollBarColors& colors,
                   const wrapper::GfPane::ScrollBar& bar, vocabulary::ScrollAxis axis);

}  // namespace app
