/*
 * Checks the geometry of an overview window and of the frame dragged within it. fitOverview
 * chooses a scale and possibly a scroll direction, findGrip tells which part of a frame a pixel
 * takes hold of, and dragFrame turns such a grip and a distance into a new frame. Each is tested
 * as a plain function from input to result.
 */
#include "app/views/world/geometry.h"

#include <gtest/gtest.h>

namespace app {
namespace {

using enum AdditionalViewScrolling;

// A bar costs 10 pixels and is used only if the scale gains by it. For 620 by 300, showing
// everything gives 300 / 620, about 0.484; either bar gives about 0.467, so none appears. An empty
// chart gets scale 1 instead of a division by zero.
TEST(OverviewFit, ScrollsAChartThatWouldGetTooSmall) {
  constexpr PixelSize window{300, 150};
  const struct {
    const char* what;
    PixelSize chart;
    AdditionalViewScrolling scrolling;
    double scale;
    std::optional<ScrollAxis> scrolls;
  } cases[] = {
      {"small charts are not enlarged", {100, 50}, automatic, 1, {}},
      {"all of it, by its longer side", {1200, 300}, none, 0.25, {}},
      {"all of it, by its longer side", {1200, 300}, vertical, 0.25, {}},
      {"beside the bar it is 140 high", {1200, 280}, horizontal, 0.5, ScrollAxis::horizontal},
      {"beside the bar it is 290 wide", {580, 9000}, vertical, 0.5, ScrollAxis::vertical},
      {"either way", {580, 9000}, automatic, 0.5, ScrollAxis::vertical},
      {"a bar would do more harm than good", {620, 300}, automatic, 300 / 620.0, {}},
      {"nothing", {0, 0}, automatic, 1, {}},
  };
  for (const auto& c : cases) {
    const OverviewFit fit = fitOverview(window, c.chart, c.scrolling);
    EXPECT_DOUBLE_EQ(fit.scale, c.scale) << c.what;
    EXPECT_EQ(fit.scrolls, c.scrolls) << c.what;
  }
}

// The frame itself is always inside; edges are caught only in the 4 pixels around it, so 96 hits
// the left edge and 95 misses. At 142, 123 the pixel lies beyond two edges, and if one of them is
// not free, nothing is caught.
TEST(Grip, EdgesReachOutwardsWhileTheyAreFree) {
  constexpr PixelArea frame{100, 100, 40, 20};
  constexpr Grip all = Grip::left | Grip::top | Grip::right | Grip::bottom;
  const struct {
    Point pixel;
    Grip free;
    Grip grip;
  } cases[] = {
      {{100, 110}, all, Grip::inside},
      {{96, 110}, all, Grip::left},
      {{95, 110}, all, Grip::none},
      {{96, 110}, all & ~Grip::left, Grip::none},
      {{142, 123}, all, Grip::right | Grip::bottom},
      {{142, 123}, Grip::right, Grip::none},
      {{120, 97}, all, Grip::top},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(findGrip(frame, c.pixel, c.free, {4, 4}), c.grip) << c.pixel.x << ' ' << c.pixel.y;
  }
}

// The frame keeps its 2:1 shape. An edge drag holds the centre of the other axis: 20 more to the
// right gives 60 by 30 with the top at 95. A corner drag holds the opposite corner unless room
// runs out: in the last case 150 by 75 would reach down to 175, so the frame moves up to 85 and
// ends at the limit of 160.
TEST(DragFrame, StaysWithinItsLimitsAndKeepsItsProportions) {
  constexpr PixelArea frame{100, 100, 40, 20}, limits{50, 60, 200, 100};
  const struct {
    const char* what;
    Grip grip;
    Point way;
    PixelArea result;
  } cases[] = {
      {"moved", Grip::inside, {10, -5}, {110, 95, 40, 20}},
      {"moved too far", Grip::inside, {-900, 900}, {50, 140, 40, 20}},
      {"the right edge", Grip::right, {20, 99}, {100, 95, 60, 30}},
      {"the left edge", Grip::left, {-20, 0}, {80, 95, 60, 30}},
      {"the lower edge", Grip::bottom, {0, 10}, {90, 100, 60, 30}},
      {"a corner", Grip::left | Grip::top, {-20, 0}, {80, 90, 60, 30}},
      {"to a smallest size", Grip::right, {-900, 0}, {100, 109, 6, 3}},
      {"as far as there is room", Grip::right, {900, 0}, {100, 72, 150, 75}},
      {"the other side has none", Grip::bottom | Grip::right, {900, 0}, {100, 85, 150, 75}},
  };
  for (const auto& c : cases)
    EXPECT_EQ(dragFrame(frame, c.grip, c.way, limits), c.result) << c.what;
}

}  // namespace
}  // namespace app
