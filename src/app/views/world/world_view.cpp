/*
 * Scales the whole chart down into the view's area and draws frames over it for what two of its
 * panes show. Arranging needs its order: zoom, scale and scroll axis first, then the frames
 * measured with them, then a scroll towards the first frame. pixelsOf and pointAt convert between
 * chart and view by area_, scrolled_ and scale_, so frames_ is stale once one of these changes.
 */
#include "app/views/world/world_view.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "app/model/chart/bar_chart.h"
#include "app/settings/global_data.h"
#include "app/settings/text_entries.h"
#include "app/views/bar_view.h"
#include "app/views/picture.h"
#include "app/views/scroll_bars.h"
#include "platform/graphics/graphics.h"
#include "wrapper/chart.h"

namespace app {
namespace {

constexpr int kTitleText = 13247;
constexpr int kFrameThickness = 2;

constexpr uint32_t kOpaque = 0xFF000000;
constexpr uint32_t kVeil = 0x28000000;

void drawFrame(platform::Graphics& graphics, const PixelArea& area, uint32_t color) {
  const auto [x, y, width, height] = area;
  // A frame can be a single pixel wide or high; its edges then get thinner instead of running out
  // of it.
  const int thickness = std::min({kFrameThickness, width, height});
  const auto fill = [&](int x, int y, int width, int height, uint32_t color) {
    graphics.fillRectangle(color, toRectF({x, y, width, height}));
  };
  fill(x, y, width, height, (color & ~kOpaque) | kVeil);
  fill(x, y, width, thickness, color);
  fill(x, y + height - thickness, width, thickness, color);
  fill(x, y, thickness, height, color);
  fill(x + width - thickness, y, thickness, height, color);
}

}  // namespace

RyWorldView::RyWorldView(RyBarView& view)
    : RyAdditionalView(view, AdditionalViewType::world), chartPicture_(view.getChart()) {}

Text RyWorldView::getTitle() const {
  Text title;
  view_.getGlobalDataHolder().getTextEntryHandler()->loadText(TextContext::worldView, kTitleText,
                                                              title);
  return title;
}

void RyWorldView::arrangeContents() {
  fitChart();
  frameVisibleAreas();
  followFrame();
}

// The chart in it

void RyWorldView::fitChart() {
  GfChart& chart = view_.getChart().getGfChart();
  const PixelScale full = measurePixelScale(chart);
  const auto lengthAt = [&](const PixelScale& scale) {
    return PixelSize{static_cast<int>(std::lround(chart.get(ChartAttr::width) * scale.x)),
                     static_cast<int>(std::lround(chart.get(ChartAttr::height) * scale.y))};
  };
  const OverviewFit fit =
      fitOverview({area_.width, area_.height}, lengthAt(full), settings().getScrollBarMode());
  // Rounded down, so that the picture does not outgrow the fit, and at least 1, as pointAt divides
  // by the scale that comes from it.
  zoom_ = std::max(static_cast<int32_t>(fit.scale * kFullZoom), 1);
  // Taken from the whole-number zoom and not from fit.scale: the picture is painted at zoom_, and
  // the frames have to match it.
  scale_ = full.zoomed(zoom_);
  length_ = lengthAt(scale_);
  scrolls_ = fit.scrolls;
  // The bar's strip comes off area_ itself, so area_ must hold the full space again before each
  // call.
  if (scrolls_ == ScrollAxis::horizontal) area_.height -= kScrollBarThickness;
  if (scrolls_ == ScrollAxis::vertical) area_.width -= kScrollBarThickness;
  if (scrolls_ != ScrollAxis::horizontal) scrolled_.x = 0;
  if (scrolls_ != ScrollAxis::vertical) scrolled_.y = 0;
  if (scrolls_) scrollTo(*scrolls_, getScrollRange(*scrolls_)->position);
}

Point RyWorldView::pointAt(Point pixel) const {
  return {static_cast<int32_t>((pixel.x - area_.x + scrolled_.x) / scale_.x),
          static_cast<int32_t>((pixel.y - area_.y + scrolled_.y) / scale_.y)};
}

PixelArea RyWorldView::pixelsOf(const WorldArea& area) const {
  const auto pixel = [](int32_t world, double scale) {
    return static_cast<int>(std::lround(world * scale));
  };
  // Both edges are rounded and the size is their difference, so areas with a common border in the
  // chart share it in pixels too. At a scale of 0.1, 14 to 26 becomes 1 to 3, two pixels wide,
  // though a length of 12 alone would round to 1.
  const int x = pixel(area.topLeft.x, scale_.x), y = pixel(area.topLeft.y, scale_.y);
  return {area_.x - scrolled_.x + x, area_.y - scrolled_.y + y,
          std::max(pixel(area.bottomRight.x, scale_.x) - x, 1),
          std::max(pixel(area.bottomRight.y, scale_.y) - y, 1)};
}

// Edges at the end of what a pane can show are not free, and neither are two that touch.
void RyWorldView::frameVisibleAreas() {
  frames_.clear();
  for (const RyBarChartComponent pane :
       {RyBarChartComponent::Diagram, RyBarChartComponent::Histogram}) {
    const std::optional<WorldArea> all = view_.getComponentArea(pane);
    std::optional<WorldArea> shown = view_.getVisibleArea(pane);
    if (!all || !shown) continue;
    // A pane can reach past its contents; cut off there, the edge equals the limit and does not
    // count as free.
    shown->bottomRight = {std::min(shown->bottomRight.x, all->bottomRight.x),
                          std::min(shown->bottomRight.y, all->bottomRight.y)};
    Grip free = Grip::none;
    if (shown->topLeft.x > all->topLeft.x) free |= Grip::left;
    if (shown->topLeft.y > all->topLeft.y) free |= Grip::top;
    if (shown->bottomRight.x < all->bottomRight.x) free |= Grip::right;
    if (shown->bottomRight.y < all->bottomRight.y) free |= Grip::bottom;
    frames_.push_back({pane, pixelsOf(*shown), pixelsOf(*all), free});
  }
  if (frames_.size() < 2) return;
  // The comparison serves as an index: 1 if the second frame is the higher one, otherwise 0.
  Frame& upper = frames_[frames_[1].area.y < frames_[0].area.y];
  Frame& lower = frames_[&upper == &frames_[0]];
  // An upper frame from 0 with a height of 50 touches one that starts at 50; from 51 on there is a
  // gap.
  if (lower.area.y > upper.area.y + upper.area.height) return;
  upper.freeEdges = upper.freeEdges & ~Grip::bottom;
  lower.freeEdges = lower.freeEdges & ~Grip::top;
}

// Scrolling

// By as little as it takes, once the first one has moved, which is that of the diagram: two would
// drag the picture away under the pointer.
void RyWorldView::followFrame() {
  if (!scrolls_ || frames_.empty()) return;
  PixelArea frame = frames_.front().area;
  // Undoes the offset from pixelsOf, so that scrolling alone does not look like a move of the
  // frame.
  frame.x += scrolled_.x - area_.x;
  frame.y += scrolled_.y - area_.y;
  // The new place is stored in either case. Without a move nothing scrolls, so a position set by
  // scrollTo survives the next arrangement.
  if (std::exchange(followed_, frame) == frame) return;

  const ScrollRange range = *getScrollRange(*scrolls_);
  const bool isAcross = *scrolls_ == ScrollAxis::horizontal;
  const int from = isAcross ? frame.x : frame.y;
  const int to = from + (isAcross ? frame.width : frame.height);
  if (from >= range.position && to <= range.position + range.page) return;
  // With a page of 100 at position 0, a frame from 120 to 150 lies behind and fits: scrolling to
  // 50 puts its end at the page's end. One before the page, or not shorter than it, is shown from
  // its start.
  const bool fitsBehind = to > range.position + range.page && to - from < range.page;
  scrollTo(*scrolls_, fitsBehind ? to - range.page : from);
  frameVisibleAreas();
}

std::optional<ScrollRange> RyWorldView::getScrollRange(ScrollAxis axis) const {
  if (scrolls_ != axis) return {};
  const bool isAcross = axis == ScrollAxis::horizontal;
  ScrollRange range{RyBarChartComponent::None, isAcross ? length_.width : length_.height,
                    isAcross ? area_.width : area_.height, 0};
  range.position = range.withinLimits(isAcross ? scrolled_.x : scrolled_.y);
  return range;
}

void RyWorldView::scrollTo(ScrollAxis axis, int32_t position) {
  const std::optional<ScrollRange> range = getScrollRange(axis);
  if (!range) return;
  (axis == ScrollAxis::horizontal ? scrolled_.x : scrolled_.y) = range->withinLimits(position);
}

std::optional<GfPane::ScrollBar> RyWorldView::getScrollBar(ScrollAxis axis) const {
  const std::optional<ScrollRange> range = getScrollRange(axis);
  if (!range) return {};
  const int right = area_.x + area_.width, bottom = area_.y + area_.height;
  const Edges place = axis == ScrollAxis::horizontal
                          ? Edges{area_.x, bottom, right, bottom + kScrollBarThickness}
                          : Edges{right, area_.y, right + kScrollBarThickness, bottom};
  return GfPane::ScrollBar{place, 0, range->length, range->page, range->position};
}

// Painting

void RyWorldView::paintContents(platform::Graphics& graphics) {
  const platform::Bitmap& chart = chartPicture_.paint(
      {{area_.width, area_.height}, zoom_, pointAt({area_.x, area_.y})}, graphics.pixelRatio());
  {
    // Frames can stick out of area_ when the chart scrolls, hence the clip. It ends with this
    // block, as the scroll bars lie outside area_.
    const platform::SavedState saved(graphics);
    graphics.clipTo(toRectF(area_));
    graphics.drawImage(chart, platform::PointF{double(area_.x), double(area_.y)});
    for (const Frame& frame : frames_) {
      drawFrame(graphics, frame.area, settings().getWorldViewMarkingColor() | kOpaque);
    }
  }
  const ScrollBarColors colors = getScrollBarColors(view_.getChart());
  for (const ScrollAxis axis : {ScrollAxis::horizontal, ScrollAxis::vertical}) {
    if (const auto bar = getScrollBar(axis)) drawScrollBar(graphics, colors, *bar, axis);
  }
}

}  // namespace app
