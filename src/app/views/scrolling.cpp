/*
 * Turns wishes to see a date, a node, a point or a pixel position into scroll positions, which
 * RyBarView::scrollPanes carries out. Areas and distances are in the chart's units; what comes in
 * pixels is divided by the view's pixel scale first. Movement along time goes through
 * scrollDiagramTo, which hands the view a date, while rows, histogram values and tables are given
 * as distances from the start of their area. Nothing is stored here: each function reads the
 * visible area from the view, so it has to be read again after a scroll or zoom.
 */
#include "app/views/scrolling.h"

#include <algorithm>
#include <climits>
#include <cmath>
#include <numeric>

#include "app/grouping/group.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/dates/diagram_end.h"
#include "app/model/chart/dates/node_dates.h"
#include "app/model/chart/nodes/node_placement.h"
#include "app/model/chart/raster/components.h"
#include "app/model/chart/raster/diagram_rows.h"
#include "app/views/bar_view.h"
#include "app/views/pointing.h"
#include "app/views/world/world_view.h"
#include "wrapper/chart.h"
#include "wrapper/nodes.h"

namespace app {
namespace {

// Place 0 gives the first end and 1 the second. The difference is taken as a double, so that ends
// far apart can't overflow.
int32_t between(int32_t from, int32_t to, double place) {
  return static_cast<int32_t>(std::lround(from + (double(to) - from) * place));
}

// Halving turns column or row 1 into the middle: between 100 and 300 that is 200.
Point pointOf(const WorldArea& area, NinePoint point) {
  return {between(area.topLeft.x, area.bottomRight.x, columnOf(point) / 2.0),
          between(area.topLeft.y, area.bottomRight.y, rowOf(point) / 2.0)};
}

// A parent in the outline is shown by its summary bar, where there are such.
GfNode& barOf(RyBarChart& chart, GfNode& node) {
  const RyBarGroup* const group = chart.placement().getHeadedGroup(node);
  const bool hasSummary = group && group->getSummaryNode() && !chart.placement().isNodeShown(node);
  return hasSummary ? *group->getSummaryNode() : node;
}

std::optional<WorldArea> areaOfRow(RyBarChart& chart, GfNode& node) {
  const std::optional<int> row = chart.placement().positionOf(barOf(chart, node));
  return row ? std::optional(areaOfRow(chart, *row)) : std::nullopt;
}

// A node without a bar is as large as its row.
std::optional<WorldArea> areaOfNode(RyBarChart& chart, GfNode& node) {
  const std::optional<WorldArea> row = areaOfRow(chart, node);
  if (!row) return {};
  const GfNode& bar = barOf(chart, node);
  const std::optional<Point> first = bar.getCoord(chart.getGfChart(), BoxMeasure::topLeft);
  const std::optional<Point> last = bar.getCoord(chart.getGfChart(), BoxMeasure::bottomRight);
  // Two equal corners mean a bar without any extent, which is treated like none.
  return first && last && *first != *last ? WorldArea{*first, *last} : row;
}

// In a run of changes the node may not yet be in its row, so the view keeps to it.
void scrollDiagramTo(RyBarView& view, std::optional<int64_t> left, std::optional<int64_t> top,
                     GfNode* node = nullptr) {
  // The time component must have an area here. A node may be given only together with a top, and
  // only if it has a row, since both are used below without a further test.
  const auto [from, to] = *view.getComponentArea(view.getTimeComponent());
  ScrollPosition position;
  ScrollDirections directions = ScrollDirections::none;
  if (left) {
    // Callers pass 64 bits because their sums may leave the 32-bit range. To the right only that
    // range limits the value.
    const auto x = static_cast<int32_t>(std::clamp<int64_t>(*left, from.x, INT32_MAX));
    // At the very start 0 is passed instead of a date worked out from the coordinate.
    position.leftDate = x == from.x ? 0 : dateWithinUnit(view.getChart(), x);
    directions |= ScrollDirections::time;
  }
  if (top) {
    position.top = static_cast<int32_t>(std::clamp<int64_t>(*top, from.y, to.y) - from.y);
    directions |= ScrollDirections::rows;
  }
  if (auto* const kept = dynamic_cast<RyLogicNode*>(node)) {
    // The row is noted relative to the wanted top: a row from 500 to 540 with a top of 450 gives
    // 50 and 90.
    const WorldArea row = *areaOfRow(view.getChart(), *node);
    position.top.noteRow(view.getChart(), *kept, static_cast<int32_t>(row.topLeft.y - *top),
                         static_cast<int32_t>(row.bottomRight.y - *top));
  }
  view.scrollPanes(position, directions);
}

void scrollTable(RyBarView& view, RyTablePosition table, int32_t distance) {
  if (table == RyTablePosition::left) {
    view.scrollPanes({.leftTable = distance}, ScrollDirections::leftTable);
  } else {
    view.scrollPanes({.rightTable = distance}, ScrollDirections::rightTable);
  }
}

}  // namespace

// Both conversions round down, so only a date from the middle of a unit leads back to it.
uint32_t dateWithinUnit(RyBarChart& chart, int32_t x) {
  // The midpoint rounds towards its first argument, the date of the next unit: 107 and 100 give
  // 104.
  return std::midpoint(dateAtX(chart, x + 1), dateAtX(chart, x));
}

int32_t pixelOfDate(RyBarView& view, uint32_t date) {
  view.getViewComponent(view.getTimeComponent());
  // Only the column matters, so any height will do.
  const Point place{xOfDate(view.getChart(), date), 0};
  return pixelOfPoint(view, view.getTimeComponent(), place).value_or(Point()).x;
}

uint32_t dateAtPixel(RyBarView& view, int32_t x) {
  const Point place = pointAtPixel(view, view.getTimeComponent(), {x, 0}).value_or(Point());
  return dateAtX(view.getChart(), place.x);
}

void scrollToDate(RyBarView& view, uint32_t date, double place) {
  const std::optional<WorldArea> shown = view.getVisibleArea(view.getTimeComponent());
  if (!shown) return;
  // With 800 units in sight and a place of 0.25, the date comes to stand 200 units from the left
  // edge; a date at 1000 makes 800 the new left.
  const int32_t fromLeft = between(0, shown->bottomRight.x - shown->topLeft.x, place);
  scrollDiagramTo(view, int64_t{xOfDate(view.getChart(), date)} - fromLeft, {});
}

std::optional<ScrollRange> getScrollRange(RyBarView& view, RyBarChartComponent pane,
                                          ScrollAxis axis) {
  if (pane == kWorldViewPane) {
    const RyWorldView* const world = view.getWorldView();
    return world ? world->getScrollRange(axis) : std::nullopt;
  }
  const bool isHorizontal = axis == ScrollAxis::horizontal;
  const RyTablePosition table = tableOf(pane);
  // The leader is the pane whose scrolling this one shares. Vertically it depends on the pane
  // alone; horizontally it is the time component for panes that follow time, or the body of the
  // table to which the pane belongs.
  const RyBarChartComponent leader = !isHorizontal       ? verticalLeaderOf(pane)
                                     : followsTime(pane) ? view.getTimeComponent()
                                     : table != RyTablePosition::none
                                         ? getTableBodyComponentByTablePosition(table)
                                         : RyBarChartComponent::None;
  if (leader == RyBarChartComponent::None || !view.getComponentArea(pane)) return {};
  // A low window may have room for the time scale alone.
  if (isHorizontal && !view.getComponentArea(leader)) return {};

  const WorldArea all = *view.getComponentArea(pane), shown = *view.getVisibleArea(pane);
  const PixelArea inner = view.getViewComponent(pane).getViewRect().inner;
  const PixelScale scale = view.getPixelScale();
  const auto pixelsTo = [&](Point point) {
    const double pixels = isHorizontal ? (double(point.x) - all.topLeft.x) * scale.x
                                       : (double(point.y) - all.topLeft.y) * scale.y;
    // Held to the 32-bit range before the cast, as a long chart at a large scale could exceed it.
    return static_cast<int32_t>(std::min<double>(std::round(pixels), INT32_MAX));
  };
  ScrollRange range{leader, pixelsTo(all.bottomRight), isHorizontal ? inner.width : inner.height,
                    0};
  // Can be set only once length and page are known. Each end is rounded by itself, so the start
  // may come out a pixel beyond the limit: with a length of 1000 and a page of 300, 701 becomes
  // 700.
  range.position = range.withinLimits(pixelsTo(shown.topLeft));
  return range;
}

void scrollToPixel(RyBarView& view, RyBarChartComponent pane, ScrollAxis axis, int32_t position) {
  const std::optional<ScrollRange> range = getScrollRange(view, pane, axis);
  // Leaving an unchanged position alone also keeps the view from shifting by a fraction of a
  // pixel, since its real start may lie between two pixels.
  if (!range || position == range->position) return;
  if (pane == kWorldViewPane) return view.getWorldView()->scrollTo(axis, position);
  const bool isHorizontal = axis == ScrollAxis::horizontal;
  const PixelScale scale = view.getPixelScale();
  // From pixels back to the chart's units: 120 pixels at a scale of 0.5 are 240 units.
  const auto distance = static_cast<int32_t>(
      std::llround(range->withinLimits(position) / (isHorizontal ? scale.x : scale.y)));
  if (isHorizontal && tableOf(pane) != RyTablePosition::none) {
    scrollTable(view, tableOf(pane), distance);
  } else if (isHorizontal) {
    scrollDiagramTo(view, int64_t{view.getComponentArea(pane)->topLeft.x} + distance, {});
  } else if (range->leader == RyBarChartComponent::Diagram) {
    view.scrollPanes({.top = distance}, ScrollDirections::rows);
  } else {
    view.scrollPanes({.histogramTop = distance}, ScrollDirections::values);
  }
}

void scrollTableTo(RyBarView& view, RyTablePosition table, int32_t x) {
  const RyBarChartComponent pane = getTableBodyComponentByTablePosition(table);
  const std::optional<WorldArea> all = view.getComponentArea(pane);
  const std::optional<WorldArea> shown = view.getVisibleArea(pane);
  if (!all || !shown || (x >= shown->topLeft.x && x <= shown->bottomRight.x)) return;
  // A coordinate to the left becomes the left edge, one to the right the right edge. With 100 to
  // 500 in sight, 620 gives a left of 220.
  const int32_t left = x < shown->topLeft.x ? x : x - shown->width();
  scrollTable(view, table, std::max(left - all->topLeft.x, 0));
}

void scrollToPoint(RyBarView& view, RyBarChartComponent pane, Point point) {
  const std::optional<WorldArea> all = view.getComponentArea(pane);
  if (!all) return;
  if (pane == RyBarChartComponent::Diagram) return scrollDiagramTo(view, point.x, point.y);
  // Histograms share the time axis with the diagram but have a vertical position of their own, so
  // this takes two scrolls.
  scrollDiagramTo(view, point.x, {});
  view.scrollPanes({.histogramTop = std::max(point.y - all->topLeft.y, 0)},
                   ScrollDirections::values);
}

void zoomAround(RyBarView& view, Point pixel, int steps) {
  constexpr int32_t kStep = kFullZoom / 10, kMostSteps = 40;
  const RyBarChartComponent pane = view.getTimeComponent();
  // Reads the view's current area and scale at each call, so it gives different points before and
  // after the zoom. A pixel outside the pane counts as the nearest edge.
  const auto pointThere = [&] {
    const WorldArea shown = view.getVisibleArea(pane).value_or(WorldArea());
    const PixelArea area = view.getViewComponent(pane).getViewRect().inner;
    const PixelScale scale = view.getPixelScale();
    const auto along = [](int32_t from, int32_t way, int32_t length, double pixels) {
      return from + static_cast<int32_t>(std::lround(std::clamp(way, 0, length) / pixels));
    };
    return Point{along(shown.topLeft.x, pixel.x - area.x, area.width, scale.x),
                 along(shown.topLeft.y, pixel.y - area.y, area.height, scale.y)};
  };
  // A zoom between two steps goes to the next one in the wanted direction. At 12.5 steps, one step
  // in rounds down to 12 and gives 13; one step out rounds up to 13 and gives 12.
  const int32_t zoom = view.getZoom(), last = steps < 0 ? kStep - 1 : 0;
  const int32_t wanted = std::clamp((zoom + last) / kStep + steps, 1, kMostSteps) * kStep;
  // From 50 steps, for example, enlarging would be cut to 40 and so shrink the picture.
  if ((wanted > zoom) != (steps > 0)) return;  // the application has set a zoom beyond these limits
  const Point before = pointThere();
  view.zoomPanes(wanted);
  const Point after = pointThere();
  if (const std::optional<WorldArea> shown = view.getVisibleArea(pane)) {
    // Moves the view by as much as the point under the pixel has wandered. If 1200 was there
    // before and 1100 is there after, a left edge of 1000 becomes 1100.
    scrollToPoint(view, pane,
                  {shown->topLeft.x + before.x - after.x, shown->topLeft.y + before.y - after.y});
  }
}

std::optional<Point> getPositionInView(RyBarView& view, GfNode& node, NinePoint ofView,
                                       NinePoint ofNode) {
  const std::optional<WorldArea> shown = view.getVisibleArea(RyBarChartComponent::Diagram);
  const std::optional<WorldArea> area = areaOfNode(view.getChart(), node);
  if (!shown || !area) return {};
  const Point from = pointOf(*shown, ofView);
  const Point to = pointOf(*area, ofNode);
  const PixelScale scale = view.getPixelScale();
  // Positive when the node's point lies to the right of or below the view's point.
  return Point{static_cast<int32_t>(std::lround((double(to.x) - from.x) * scale.x)),
               static_cast<int32_t>(std::lround((double(to.y) - from.y) * scale.y))};
}

bool setPositionInView(RyBarView& view, GfNode& node, NinePoint ofView, NinePoint ofNode,
                       Point pixels) {
  const std::optional<WorldArea> shown = view.getVisibleArea(RyBarChartComponent::Diagram);
  const std::optional<WorldArea> area = areaOfNode(view.getChart(), node);
  if (!shown || !area) return false;
  const Point from = pointOf(*shown, ofView);
  const Point to = pointOf(*area, ofNode);
  const PixelScale scale = view.getPixelScale();
  // The reverse of getPositionInView. With the view's left at 1000 as the reference, a node's
  // point at 1500 and 100 pixels wanted at a scale of 0.5, the new left is 1000 + 500 - 200 =
  // 1300, which puts the point 200 units, or 100 pixels, from the edge.
  scrollDiagramTo(
      view, int64_t{shown->topLeft.x} + to.x - from.x - std::llround(pixels.x / scale.x),
      int64_t{shown->topLeft.y} + to.y - from.y - std::llround(pixels.y / scale.y), &node);
  return true;
}

void scrollRowIntoView(RyBarView& view, GfNode& node) {
  const std::optional<WorldArea> shown = view.getVisibleArea(RyBarChartComponent::Diagram);
  const std::optional<WorldArea> row = areaOfRow(view.getChart(), node);
  if (!shown || !row || isNodeRowInView(view, node)) return;
  const int32_t toItsBottom = row->bottomRight.y - (shown->bottomRight.y - shown->topLeft.y);
  // With 100 to 500 in sight, a row from 600 to 640 gives a top of 240, and one from 40 to 80 a
  // top of 40. The outer minimum makes a row taller than the view show its top.
  scrollDiagramTo(view, {}, std::min(row->topLeft.y, std::max(shown->topLeft.y, toItsBottom)),
                  &node);
}

void scrollBarIntoView(RyBarView& view, GfNode& node) {
  // The row comes first, so a node without dates is still brought into sight vertically.
  scrollRowIntoView(view, node);
  RyBarChart& chart = view.getChart();
  const std::optional<WorldArea> shown = view.getVisibleArea(RyBarChartComponent::Diagram);
  const std::optional<DateSpan> dates = chart.dates().getNodeStartEnd(node);
  if (!shown || !dates) return;
  const int32_t from = xOfDate(chart, dates->start), to = xOfDate(chart, dates->end);
  if (from >= shown->topLeft.x && to <= shown->bottomRight.x) return;
  const int32_t toItsEnd = to - (shown->bottomRight.x - shown->topLeft.x);
  // The same choice as for rows: with 0 to 400 in sight, a bar from 500 to 1100 would need 700 to
  // show its end, but 500 wins and shows its start.
  scrollDiagramTo(view, std::min(from, std::max(shown->topLeft.x, toItsEnd)), {});
}

bool isNodeRowInView(RyBarView& view, GfNode& node) {
  const std::optional<WorldArea> shown = view.getVisibleArea(RyBarChartComponent::Diagram);
  const std::optional<WorldArea> row = areaOfRow(view.getChart(), node);
  if (!shown || !row || row->topLeft.y == row->bottomRight.y) return false;
  // Half a pixel, in the chart's units, so that rounding doesn't make a fully drawn row count as
  // cut off. At a scale of 0.25 that is 2 units.
  const double slack = 0.5 / view.getPixelScale().y;
  return row->topLeft.y >= shown->topLeft.y - slack &&
         row->bottomRight.y <= shown->bottomRight.y + slack;
}

}  // namespace app
