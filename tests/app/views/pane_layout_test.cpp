/*
 * Checks how a picture is divided into table, time scale, diagram and histogram panes, and where
 * scroll bars appear. The tests fill a PaneWishes with content sizes and options, pass it to
 * layOutPanes and compare the resulting pixel areas. A docked view takes two more steps around
 * that call: roomBeside shrinks the picture first, and dockView puts the view into the finished
 * layout. The expected numbers rest on a 48 pixel title row, 4 pixel gaps between panes and 10
 * pixel scroll bars.
 */
#include "app/views/pane_layout.h"

#include <gtest/gtest.h>

#include "app/views/scroll_bars.h"

namespace app {
namespace {

using enum RyBarChartComponent;
constexpr auto kAutomatic = RyBarScrollBarMode::automatic;

// The title and the time scale share the upper row of 48, the list and the diagram the row below.
// In a picture of 1000 by 400 the diagram thus starts at 404, 48 and has 596 by 352 pixels. The
// list gets the diagram's height because both scroll vertically together.
PaneWishes tableAndDiagram(PixelSize picture, PixelSize diagram) {
  PaneWishes wishes{
      .picture = picture, .sashes{}, .diagramBars{kAutomatic, kAutomatic}, .histogramBars{}};
  wishes.contents[ListTitle] = {400, 48};
  wishes.contents[List] = {400, diagram.height};
  wishes.contents[TimeScale] = {diagram.width, 48};
  wishes.contents[Diagram] = diagram;
  return wishes;
}

// Call this after the diagram's content is set: its width is read through the optional entry,
// which must not be empty.
void addHistogram(PaneWishes& wishes, int height) {
  wishes.contents[HistogramVerScale] = {400, height};
  wishes.contents[Histogram] = {wishes.contents[Diagram]->width, height};
}

// The ratio is a percentage of the picture: 30 gives 300 of 1000, while 80 would give 800 and is
// cut to the 400 of the columns. With -1 the table takes its columns up to half the picture, so
// 600 leaves it 300. At 0 the table vanishes but the 4 pixel gap remains.
TEST(PaneLayout, GivesATableItsShareButNoMoreThanItsColumns) {
  const struct {
    int picture;
    double ratio;
    int table;
  } cases[] = {{1000, -1, 400}, {1000, 30, 300}, {1000, 80, 400}, {600, -1, 300}, {1000, 0, 0}};
  for (const auto& c : cases) {
    PaneWishes wishes = tableAndDiagram({c.picture, 400}, {100, 90});
    wishes.leftTableRatio = c.ratio;
    const PaneLayout layout = layOutPanes(wishes);
    EXPECT_EQ(layout.panes[List].inner.width, c.table) << c.ratio;
    EXPECT_EQ(layout.panes[Diagram].inner,
              (PixelArea{c.table + 4, 48, c.picture - c.table - 4, 352}));
  }
}

// A bar takes 10 of the 596 by 352 pixels, which can make the other one necessary. Content of 587
// by 353 is too high; the vertical bar leaves a width of 586, one too few, so the horizontal bar
// follows.
TEST(PaneLayout, ShowsScrollBarsWhereTheContentIsCut) {
  const struct {
    const char* what;
    PixelSize content;
    bool horizontal, vertical;
  } cases[] = {
      {"just fits", {596, 352}, false, false},
      {"too high", {586, 353}, false, true},
      {"too wide", {597, 342}, true, false},
      {"the vertical bar calls for the other", {587, 353}, true, true},
      {"the horizontal bar calls for the other", {597, 343}, true, true},
  };
  for (const auto& c : cases) {
    const auto panes = layOutPanes(tableAndDiagram({1000, 400}, c.content)).panes;
    EXPECT_EQ(panes[Diagram].horizontalBar, c.horizontal) << c.what;
    EXPECT_EQ(panes[Diagram].verticalBar, c.vertical) << c.what;
    // Neighbours have to shrink with the diagram, or their columns and rows would no longer line
    // up with it.
    EXPECT_EQ(panes[TimeScale].inner.width, c.vertical ? 586 : 596) << c.what;
    EXPECT_EQ(panes[List].inner.height, c.horizontal ? 342 : 352) << c.what;
  }
}

// The bar stands at the outer right edge: 840 + 150 = 990 leaves its 10 pixels. The diagram keeps
// its full width between the gaps, from 404 to 836.
TEST(PaneLayout, PutsTheVerticalBarIntoTheRightTable) {
  PaneWishes wishes = tableAndDiagram({1000, 400}, {100, 3000});
  wishes.contents[RightList] = {150, 3000};
  const auto panes = layOutPanes(wishes).panes;
  EXPECT_EQ(panes[RightList].inner, (PixelArea{840, 48, 150, 352}));
  EXPECT_TRUE(panes[RightList].verticalBar);
  EXPECT_EQ(panes[Diagram].inner, (PixelArea{404, 48, 432, 352}));
}

// Both tables want 600 of 800. The left one gets half, the right one half of the remaining 400,
// and the diagram the last 200.
TEST(PaneLayout, LeavesTheDiagramRoomBetweenTwoWideTables) {
  PaneWishes wishes = tableAndDiagram({800, 400}, {900, 300});
  wishes.contents[List] = wishes.contents[RightList] = {600, 300};
  const auto panes = layOutPanes(wishes).panes;
  EXPECT_EQ(panes[List].outer.width, 400);
  EXPECT_EQ(panes[RightList].outer.width, 200);
  EXPECT_EQ(panes[Diagram].outer.width, 200);
}

// Below the title row 400 pixels are shared, 4 of them as a gap. An own height of 80 leaves 316
// for the diagram; 500 is cut to 145 so that the diagram keeps 251. With the histogram above, the
// title row starts at 84 and the diagram at 132.
TEST(PaneLayout, SharesTheHeightWithHistograms) {
  const struct {
    double ratio;
    int own;
    bool above;
    PixelArea histogram;
    int diagramTop, diagramHeight;
  } cases[] = {{300, 80, false, {404, 352, 596, 96}, 48, 300},
               {-1, 80, false, {404, 368, 596, 80}, 48, 316},
               {-1, 500, false, {404, 303, 596, 145}, 48, 251},
               {-1, 80, true, {404, 0, 596, 80}, 132, 316}};
  for (const auto& c : cases) {
    PaneWishes wishes = tableAndDiagram({1000, 448}, {100, 90});
    addHistogram(wishes, c.own);
    wishes.heightRatio = c.ratio;
    wishes.histogramsAbove = c.above;
    const auto panes = layOutPanes(wishes).panes;
    EXPECT_EQ(panes[Histogram].inner, c.histogram) << c.ratio << ' ' << c.own;
    EXPECT_EQ(panes[Diagram].inner, (PixelArea{404, c.diagramTop, 596, c.diagramHeight}));
  }
}

// The width needed is 400 + 4 + 300 + 10, the last for the vertical bar. That bar is required
// because the height stays at 400 although the chart would need more.
TEST(PaneLayout, ShrinksThePictureToTheChartButNeverGrowsIt) {
  PaneWishes wishes = tableAndDiagram({1000, 400}, {300, 900});
  wishes.adaptsWidth = wishes.adaptsHeight = true;
  EXPECT_EQ(layOutPanes(wishes).picture, (PixelSize{714, 400}));
}

// These sides are smaller than the fixed parts together, so sizes must be cut down instead of
// running over the edge or below zero room.
TEST(PaneLayout, KeepsEveryPaneInsideATinyPicture) {
  for (int side = 1; side < 70; ++side) {
    PaneWishes wishes = tableAndDiagram({side, side}, {900, 900});
    addHistogram(wishes, 80);
    for (const PanePlace& pane : layOutPanes(wishes).panes) {
      EXPECT_LE(pane.outer.x + pane.outer.width, side);
      EXPECT_LE(pane.outer.y + pane.outer.height, side);
    }
  }
}

// At 600 the table is held to 300 and its 400 of columns are cut; at 900 half is 450 and they fit.
// The inner heights must agree even if only one of the two panes has a bar, since their rows share
// vertical scrolling.
TEST(PaneLayout, GivesACutTableABarOfItsOwn) {
  const struct {
    int picture;
    int diagram;
    bool ofTable;
    bool ofDiagram;
  } cases[] = {{600, 1000, true, true}, {600, 100, true, false}, {900, 1000, false, true}};
  for (const auto& c : cases) {
    PaneWishes wishes = tableAndDiagram({c.picture, 400}, {c.diagram, 90});
    wishes.tableBars = kAutomatic;
    const PaneLayout layout = layOutPanes(wishes);
    EXPECT_EQ(layout.panes[List].horizontalBar, c.ofTable);
    EXPECT_EQ(layout.panes[Diagram].horizontalBar, c.ofDiagram);
    EXPECT_EQ(layout.panes[List].inner.height, layout.panes[Diagram].inner.height);
  }
}

// The view gets at most half the picture: 300 of 500 becomes 250, and 900 of 400 becomes 200. A
// negative size counts as 0, yet an empty area is still recorded. For a view at the left or top,
// dockView also has to shift the panes, which the title's corner shows.
TEST(PaneLayout, LeavesADockedViewItsRoom) {
  using enum ComponentSide;
  const struct {
    Docking docking;
    PixelArea docked;
    PixelArea panes;
  } cases[] = {
      {{left, 300}, {0, 0, 250, 400}, {250, 0, 250, 400}},
      {{left, 200}, {0, 0, 200, 400}, {200, 0, 300, 400}},
      {{right, 200}, {300, 0, 200, 400}, {0, 0, 300, 400}},
      {{top, 100}, {0, 0, 500, 100}, {0, 100, 500, 300}},
      {{bottom, 900}, {0, 200, 500, 200}, {0, 0, 500, 200}},
      {{right, -1}, {500, 0, 0, 400}, {0, 0, 500, 400}},
  };
  constexpr PixelSize picture{500, 400};
  for (const auto& c : cases) {
    PaneLayout layout = layOutPanes(tableAndDiagram(roomBeside(c.docking, picture), {1000, 2000}));
    dockView(layout, c.docking, picture);
    EXPECT_EQ(layout.picture, picture);
    EXPECT_EQ(layout.docked, std::vector{c.docked});
    EXPECT_EQ(layout.paneArea, c.panes);
    const PixelArea table = layout.panes[ListTitle].outer;
    EXPECT_EQ((Point{table.x, table.y}), (Point{c.panes.x, c.panes.y}));
  }
}

// Positions run from 50, so the thumb must be computed relative to the start of the range. The
// track is 200 long: a page of 500 in 1000 gives a thumb of 100. A page of 500 in a million would
// give 0.1, so the length is held at 20 and the thumb still ends at 200. A page larger than the
// whole fills the track.
TEST(ScrollBars, TheThumbReachesBothEndsAndStaysLongEnough) {
  const struct {
    int32_t whole, page, position;
    int top, bottom;
  } cases[] = {{1000, 500, 0, 0, 100},
               {1000, 500, 500, 100, 200},
               {1000000, 500, 999500, 180, 200},
               {300, 500, 0, 0, 200}};
  for (const auto& c : cases) {
    const GfPane::ScrollBar bar{{90, 0, 100, 200}, 50, 50 + c.whole, c.page, 50 + c.position};
    EXPECT_EQ(getThumb(bar, ScrollAxis::vertical), (Edges{90, c.top, 100, c.bottom})) << c.position;
  }
}

}  // namespace
}  // namespace app
