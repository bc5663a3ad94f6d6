#pragma once

#include <algorithm>
#include <optional>

#include "app/chart_types.h"
#include "app/engine_names.h"
#include "vocabulary/nine_point.h"
#include "vocabulary/scrolling.h"
#include "wrapper/core/object.h"

// Brings dates and nodes into sight. A view scrolls as far as its limits allow, and stays where it
// is while it shows neither the diagram nor a histogram.
namespace app {

class RyBarChart;
class RyBarView;

// One that leads back to this x coordinate of the chart.
uint32_t dateWithinUnit(RyBarChart& chart, int32_t x);

// A date, in the engine's seconds, and its column of pixels in the view's picture; what lies
// outside of the diagram gives its edge. Only while the diagram or a histogram is shown.
int32_t pixelOfDate(RyBarView& view, uint32_t date);
uint32_t dateAtPixel(RyBarView& view, int32_t x);

// A place across the diagram's pane: 0 is its left edge, 1 its right one.
void scrollToDate(RyBarView& view, uint32_t date, double place);

// One direction of a pane, in pixels.
struct ScrollRange {
  RyBarChartComponent leader;  // the diagram, the histograms or a table, with which the pane
                               // scrolls; None for the world view
  int32_t length;              // of all that it can show
  int32_t page;
  int32_t position;

  int32_t lineStep() const { return std::max(page / 20, 2); }
  int32_t withinLimits(int64_t wanted) const {
    return static_cast<int32_t>(std::clamp<int64_t>(wanted, 0, std::max(length - page, 0)));
  }
};
// Nothing for a pane that isn't shown, or doesn't scroll that way.
std::optional<ScrollRange> getScrollRange(RyBarView& view, RyBarChartComponent pane,
                                          ScrollAxis axis);
void scrollToPixel(RyBarView& view, RyBarChartComponent pane, ScrollAxis axis, int32_t position);
// By as little as it takes to have that x coordinate of the chart in sight.
void scrollTableTo(RyBarView& view, RyTablePosition table, int32_t x);
// Brings a point of the chart to the top left corner of the diagram's or the histograms' pane.
void scrollToPoint(RyBarView& view, RyBarChartComponent pane, Point point);

// Enlarges the picture by so many steps of 10 %, or makes it smaller. What the chart shows at this
// pixel stays there as far as the view can scroll.
void zoomAround(RyBarView& view, Point pixel, int steps);

// Pixels from a point of the diagram's visible area to a point of a node. Nothing for a node that
// the chart doesn't show.
std::optional<Point> getPositionInView(RyBarView& view, GfNode& node, NinePoint ofView,
                                       NinePoint ofNode);
// False for such a node, to which the view can't go.
bool setPositionInView(RyBarView& view, GfNode& node, NinePoint ofView, NinePoint ofNode,
                       Point pixels);
// Whether its row is to be seen from its top to its bottom.
bool isNodeRowInView(RyBarView& view, GfNode& node);
// Both by as little as that takes. Of a bar that is longer than the view, its start is seen.
void scrollRowIntoView(RyBarView& view, GfNode& node);
void scrollBarIntoView(RyBarView& view, GfNode& node);

}  // namespace app
