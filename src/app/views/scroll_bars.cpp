/*
 * Finds the scroll bar under a pixel, works out where its thumb lies on the track, and draws both.
 * The bar itself comes from the pane or the world view through getScrollBar, and nothing is kept
 * here between calls. Hit test and drawing both take the thumb from getThumb, so a change there
 * moves what is seen and what can be taken hold of together.
 */
#include "app/views/scroll_bars.h"

#include <algorithm>
#include <cmath>

#include "app/engine_names.h"
#include "app/views/bar_view.h"
#include "app/views/panes.h"
#include "app/views/world/world_view.h"
#include "platform/graphics/graphics.h"

namespace app {
namespace {

constexpr int kShortestThumb = 20;
constexpr int kAroundThumb = 2;

// An area without width or height is skipped, as when a narrow thumb has lost its margins.
void fillEdges(platform::Graphics& graphics, Edges area, uint32_t color) {
  if (area.left >= area.right || area.top >= area.bottom) return;
  graphics.fillRectangle(color, {double(area.left), double(area.top),
                                 double(area.right) - area.left, double(area.bottom) - area.top});
}

// −1 above or to the left of them, 1 below or to the right.
int sideOf(Edges edges, Point pixel) {
  // The right and bottom edges already count as outside. For a thumb only its own axis can decide,
  // since it is as broad as the bar in which the pixel has been found.
  if (pixel.x < edges.left || pixel.y < edges.top) return -1;
  return pixel.x >= edges.right || pixel.y >= edges.bottom ? 1 : 0;
}

}  // namespace

std::optional<GfPane::ScrollBar> getScrollBar(RyBarView& view, RyBarChartComponent pane,
                                              ScrollAxis axis) {
  if (pane != kWorldViewPane) return view.getViewComponent(pane).getScrollBar(axis);
  const RyWorldView* const world = view.getWorldView();
  return world ? world->getScrollBar(axis) : std::nullopt;
}

std::optional<ScrollBarHit> identifyScrollBar(RyBarView& view, Point pixel) {
  // The world view lies over the panes, so it is asked first. Any other additional view lets the
  // pane at that pixel answer.
  const RyAdditionalView* const over = view.getAdditionalView(pixel);
  const RyBarChartComponent pane = over && over->getType() == AdditionalViewType::world
                                       ? kWorldViewPane
                                       : view.getViewComponent(pixel);
  if (pane == RyBarChartComponent::None) return {};
  for (const ScrollAxis axis : {ScrollAxis::horizontal, ScrollAxis::vertical}) {
    const std::optional<GfPane::ScrollBar> bar = getScrollBar(view, pane, axis);
    if (bar && sideOf(bar->place, pixel) == 0)
      return {{pane, axis, sideOf(getThumb(*bar, axis), pixel)}};
  }
  return {};
}

Edges getThumb(const GfPane::ScrollBar& bar, ScrollAxis axis) {
  Edges thumb = bar.place;
  // Both refer into the copy, so the lines below move the thumb along its axis and leave its
  // breadth alone.
  int32_t& start = axis == ScrollAxis::horizontal ? thumb.left : thumb.top;
  int32_t& end = axis == ScrollAxis::horizontal ? thumb.right : thumb.bottom;
  const double whole = double(bar.maximum) - bar.minimum;
  // This also keeps the divisors below above zero.
  if (bar.page >= whole) return thumb;

  // For a range of 0 to 1000, a page of 200, position 400 and a track of 300 pixels, the length is
  // 60. Progress is 400 / 800 = 0.5, so the thumb starts 0.5 * 240 = 120 pixels along the track.
  const int track = end - start;
  const int length =
      std::min(track, std::max(kShortestThumb, int(std::lround(track * (bar.page / whole)))));
  const double progress = std::clamp((bar.position - bar.minimum) / (whole - bar.page), 0.0, 1.0);
  // Progress is spread over the track less the thumb, so even a thumb held at its shortest length
  // ends exactly at the track's end.
  start += static_cast<int>(std::lround(progress * (track - length)));
  end = start + length;
  return thumb;
}

ScrollBarColors getScrollBarColors(RyBarChart& chart) {
  return {getWindowShade(chart, 0.035), getWindowShade(chart, 0.3)};
}

void drawScrollCorner(platform::Graphics& graphics, const ScrollBarColors& colors,
                      Edges horizontalBar, Edges verticalBar) {
  // Takes its breadth from the vertical bar and its height from the horizontal one.
  fillEdges(graphics,
            {verticalBar.left, horizontalBar.top, verticalBar.right, horizontalBar.bottom},
            colors.track);
}

void drawScrollBar(platform::Graphics& graphics, const ScrollBarColors& colors,
                   const GfPane::ScrollBar& bar, ScrollAxis axis) {
  fillEdges(graphics, bar.place, colors.track);
  const Edges thumb = getThumb(bar, axis);
  if (thumb == bar.place) return;  // there is nothing to scroll
  // The margin is only painted; identifyScrollBar still counts it as part of the thumb.
  fillEdges(graphics,
            {thumb.left + kAroundThumb, thumb.top + kAroundThumb, thumb.right - kAroundThumb,
             thumb.bottom - kAroundThumb},
            colors.thumb);
}

}  // namespace app
