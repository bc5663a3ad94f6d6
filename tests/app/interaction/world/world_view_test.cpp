/*
 * Simulated mouse input at pixel positions moves, resizes, scrolls and closes the world view, and
 * the results are read back as rectangles, visible corners, cursors and rendered pictures. The
 * fixtures differ in the window mode: one sets it to 1 and adds a staircase of activities, the
 * other leaves the view in a window that can be dragged about. The frame in the world view and the
 * visible part of the chart are two faces of one state, so a test changes one of them and checks
 * the other. Positions are derived from rectangles read beforehand, which have to be read again
 * after a move.
 */
#include "app/views/world/world_view.h"

#include <cmath>

#include "app/views/bar_view.h"
#include "support/interaction/user.h"

namespace support {
namespace {

using namespace gantt;
using app::Grip;
using app::RyBarChartComponent;
using app::RyWorldView;

// 200 activities over a year. The world view lies on the left, 300 pixels wide.
class WorldViewTest : public InteractionTest {
 protected:
  WorldViewTest() : InteractionTest(YcGantt(testLookWith("[BarAdditionalView_1]\nWindowMode=1"))) {
    chart.SetSize(1000, 500);
    addStaircase(chart, 200);
    chart.SetWorldViewVisible(true);
  }

  // Dereferences the pointer without a check and so relies on the constructor having shown the
  // view.
  RyWorldView& world() { return *control().view().getWorldView(); }
  app::PixelArea frame() { return world().getFrames().front().area; }
  Point middleOfFrame() {
    const auto [x, y, width, height] = frame();
    return {x + width / 2, y + height / 2};
  }
  // Tells where the chart itself has scrolled to, independently of the frame that is drawn in the
  // world view.
  Point visibleCorner() {
    return control().view().getVisibleArea(RyBarChartComponent::Diagram)->topLeft;
  }
};

// Walks over the four sides through member pointers and allows two pixels on each, so a frame may
// be off by a rounding step after a drag.
void expectNear(app::PixelArea a, app::PixelArea b) {
  for (const auto side :
       {&app::PixelArea::x, &app::PixelArea::y, &app::PixelArea::width, &app::PixelArea::height}) {
    EXPECT_NEAR(a.*side, b.*side, 2);
  }
}

TEST_F(WorldViewTest, ShowsRowsOfTheTableThatAreOutOfSight) {
  constexpr uint32_t lines = 0xD5D9E0;
  const Png picture(chart.RenderPng());
  const auto [x, y, width, height] = world().getFrames().front().limits;
  const int left = world().getWindow().x + 2, middle = y + height / 2;  // inside of the border
  // The strip searched ends two pixels left of the limits within which the frame can move, so a
  // hit must come from the table part of the world view.
  EXPECT_TRUE(picture.boxOf(lines, {left, middle, x - 2, middle + 10}));
}

TEST_F(WorldViewTest, TheChartFollowsItsFrame) {
  const app::PixelArea before = frame();
  const Point from = middleOfFrame();
  drag(from, {from.x + 60, from.y + 90});
  expectNear(frame(), {before.x + 60, before.y + 90, before.width, before.height});
  // The frame went down by 90 pixels, which takes the first activity out of the visible rows.
  EXPECT_FALSE(chart.NodeByID("1").NodeRowInView());

  // The target lies far beyond the top left corner. The frame stops at its limits, which is where
  // it began, so here the comparison can be exact.
  drag(middleOfFrame(), {-5000, -5000}, {}, 3);
  EXPECT_EQ(frame(), before);
}

TEST_F(WorldViewTest, ALiveDragEndsAsThePlainOne) {
  const Point from = middleOfFrame(), to{from.x + 60, from.y + 90};
  const Point atFirst = visibleCorner();
  useLiveUpdates();
  press(from);
  // The button is still down: with live updates the chart has to follow before the release.
  hover(to);
  const Point live = visibleCorner();
  EXPECT_NE(live, atFirst);
  // A right click during the drag cancels it and brings the old position back.
  rightClick(to);
  EXPECT_EQ(visibleCorner(), atFirst);

  // The same way, now finished with a release, has to end exactly where the live drag stood.
  drag(from, to, {}, 5);
  EXPECT_EQ(visibleCorner(), live);
}

TEST_F(WorldViewTest, WhatAResizedFrameHoldsFillsThePane) {
  int zoomed = 0;
  chart.YcZoomFactorChanged([&](auto&) { ++zoomed; });
  // Takes the frame away from the corner first and proves that a mere move raises no zoom event.
  drag(middleOfFrame(), {middleOfFrame().x + 60, middleOfFrame().y + 90});
  EXPECT_EQ(zoomed, 0);
  const app::PixelArea before = frame();
  // Two pixels outside the frame still count as its edge, as the cursor shows.
  const Point rightEdge{before.x + before.width + 2, before.y + 5};
  hover(rightEdge);
  EXPECT_EQ(mouse().getCursor(), app::Cursor::resizeHorizontally);
  // Pulling the edge by one more width doubles the frame. The pane then has to show twice the
  // time, so the scale shrinks, and the whole drag raises a single event.
  drag(rightEdge, {rightEdge.x + before.width, rightEdge.y});
  EXPECT_LT(chart.ZoomFactor(), 70) << "the table has become narrower, too";
  EXPECT_EQ(zoomed, 1);
  EXPECT_NEAR(frame().x, before.x, 2);
  EXPECT_NEAR(frame().width, 2 * before.width, 2);
}

TEST_F(WorldViewTest, AClickBesideTheFrameCentresThatPlace) {
  // The offsets have to reach beyond the frame, as a press inside it would take hold of it
  // instead.
  const Point at{middleOfFrame().x + 80, middleOfFrame().y + 120};
  click(at);
  EXPECT_NEAR(middleOfFrame().x, at.x, 2);
  EXPECT_NEAR(middleOfFrame().y, at.y, 2);
  const app::PixelArea before = frame();
  // Two pixels from the left edge is the table part, where a click leaves the frame alone.
  click({2, at.y + 60});  // on the table
  EXPECT_EQ(frame(), before);
}

TEST(WorldView, ScrollsALongChartAndFollowsItsFrame) {
  User user{YcGantt(testLookWith("[BarAdditionalView_1]\nWindowMode=1"))};
  user.chart.SetSize(1000, 500);
  addStaircase(user.chart, 900);
  user.chart.SetWorldViewVisible(true);
  const auto frame = [&] { return user.control().view().getWorldView()->getFrames()[0].area; };
  const app::PixelArea before = frame();
  const auto scrollTo = [&](const char* pane, const char* position) {
    user.chart.HandleRequest({{"gantt.cmd", "scroll"},
                              {"gantt.pane", pane},
                              {"gantt.vertical", "1"},
                              {"gantt.position", position}});
  };
  scrollTo("17", "400");
  // The frame slides up by the 400 pixels scrolled while the first row stays in view, so the world
  // view moved its own contents and not the chart.
  EXPECT_EQ(frame(), (app::PixelArea{before.x, before.y - 400, before.width, before.height}));
  EXPECT_TRUE(user.chart.NodeByID("1").NodeRowInView());
  scrollTo("6", "30");
  // This scroll brings the frame back from beyond the top edge into sight.
  EXPECT_NEAR(frame().y, 0, 2) << "once it moves";
}

TEST(WorldView, HasAPlaceInAnyPicture) {
  for (const char mode : {'1', '2', '3', '4', '5', '6'}) {
    User user(
        testLookWith(std::string("[BarAdditionalView_1]\nScrollBarMode=3\nWindowMode=") + mode));
    user.chart.SetWorldViewVisible(true);
    // The first pair fixes the element type for the braces after it. One pixel by one leaves no
    // room for a table, a frame or a border.
    for (const auto& [width, height] : {std::pair(1, 1), {40, 30}, {30, 600}, {900, 12}}) {
      user.chart.SetSize(width, height);
      const Png picture(user.chart.RenderDesktopPng());
      EXPECT_EQ(std::pair(picture.width(), picture.height()), std::pair(width, height)) << mode;
      // Nothing is expected of this drag except that it ends without a crash in a picture that may
      // have no room for the view.
      user.drag({width / 2, height / 2}, {width, height});
    }
  }
}

class FloatingWorldViewTest : public InteractionTest {
 protected:
  FloatingWorldViewTest() {
    chart.SetSize(1000, 500);
    chart.SetWorldViewVisible(true);
  }
  app::PixelArea window() { return control().view().getWorldView()->getWindow(); }
};

TEST_F(FloatingWorldViewTest, ItsWindowIsMovedAndResized) {
  const auto [x, y, width, height] = window();
  // Five pixels below the top edge is the title, by which the window is moved: 100 to the left and
  // 200 down.
  drag({x + 20, y + 5}, {x - 80, y + 205});
  EXPECT_EQ(window(), (app::PixelArea{x - 100, y + 200, width, height}));
  // The left edge now lies at x - 100, and two pixels outside it still grab it. Going 50 to the
  // left widens the window by 50, while the 50 downwards have no effect on a side edge.
  drag({x - 102, y + 300}, {x - 152, y + 350});
  EXPECT_EQ(window(), (app::PixelArea{x - 150, y + 200, width + 50, height}));
  // The target lies outside the chart, so the window stops at the left and at the bottom: its top
  // is 500 less its height.
  drag({x, y + 205}, {-900, 9000}, {}, 2);
  EXPECT_EQ(window(), (app::PixelArea{0, 500 - height, width + 50, height}));

  YcGantt another(chart.ConfigurationStorage());
  EXPECT_FALSE(another.WorldViewVisible()) << "without an input source";
  // The stored configuration kept the view switched on, but it counts as visible only once there
  // is input to operate it.
  another.SetInputSource([](auto) { return std::nullopt; });
  EXPECT_TRUE(another.WorldViewVisible());
}

TEST(LegendView, StartsBelowTheWorldView) {
  User user(testLookWith("[BarAdditionalView_2]\nName=LegendView\nType=1\nVisible=YES"));
  user.chart.SetSize(1000, 500);
  user.chart.SetWorldViewVisible(true);
  app::RyBarView& view = user.control().view();
  view.offerAdditionalViews();
  const auto windowOf = [&](app::AdditionalViewType type) {
    return view.getAdditionalView(type)->getWindow();
  };
  const app::PixelArea world = windowOf(app::AdditionalViewType::world);
  const app::PixelArea legend = windowOf(app::AdditionalViewType::legend);
  EXPECT_EQ(legend.y, world.y + world.height);
  // Moves the world view away from above the legend, which must not move up after it.
  user.drag({world.x + 20, world.y + 5}, {world.x - 300, world.y + 5});
  EXPECT_EQ(windowOf(app::AdditionalViewType::legend), legend) << "nothing else jumps";
}

TEST(LegendView, HasTheSizeOfTheLegendUntilItIsMovedResizedOrClosed) {
  User user{YcGantt(testLookWith("[BarAdditionalView_2]\nName=LegendView\nType=1\nVisible=YES"))};
  user.chart.SetSize(1000, 500);
  user.chart.InsertNodeRecord({"1", "Survey", march(1), march(6), 5, 0});
  user.chart.EndLoading();
  int closedWorldViews = 0;
  user.chart.YcWorldViewClosed([&](auto&) { ++closedWorldViews; });
  app::RyBarView& view = user.control().view();
  view.offerAdditionalViews();
  const auto window = [&] {
    const app::RyAdditionalView* const legend =
        view.getAdditionalView(app::AdditionalViewType::legend);
    // An empty area stands for a closed legend, so the check after the click needs no pointer.
    return legend ? legend->getWindow() : app::PixelArea();
  };
  const int width = window().width;
  // Equal dates and no duration make a milestone, which adds an entry to the legend.
  user.chart.InsertNodeRecord({"2", "Approval", march(9), march(9), 0, 0});
  user.chart.EndLoading();
  const app::PixelArea wider = window();
  EXPECT_GT(wider.width, width) << "milestones are explained, too";
  user.drag({wider.x + 20, wider.y + 5}, {wider.x - 80, wider.y + 205});
  EXPECT_EQ(window(), (app::PixelArea{wider.x - 100, wider.y + 200, wider.width, wider.height}));
  user.click({window().x + window().width - 10, window().y + 10});
  EXPECT_EQ(window(), app::PixelArea());
  EXPECT_EQ(closedWorldViews, 0);
}

TEST_F(FloatingWorldViewTest, ItIsClosedAndTellsSo) {
  int closed = 0;
  chart.YcWorldViewClosed([&](auto&) { ++closed; });
  const std::string plain = chart.RenderPng();
  // Compared inside EXPECT_TRUE, as EXPECT_NE would print both pictures byte by byte on failure.
  EXPECT_TRUE(chart.RenderDesktopPng() != plain);
  const auto [x, y, width, height] = window();
  click({x + width - 10, y + 10});
  EXPECT_EQ(closed, 1);
  EXPECT_FALSE(chart.WorldViewVisible());
  EXPECT_TRUE(areSame(chart.RenderDesktopPng(), plain));
}

TEST_F(FloatingWorldViewTest, WhatLiesUnderItIsOutOfReach) {
  const Point onSecondBar{580, 93};
  // The grip is 20 and 5 pixels inside the window, so its corner lands at 520, 48 and the bar at
  // 580, 93 lies beneath it.
  drag({window().x + 20, window().y + 5}, {onSecondBar.x - 40, onSecondBar.y - 40});
  int clicks = 0;
  chart.YcNodeLeftClicking([&](auto&) { ++clicks; });
  click(onSecondBar);
  EXPECT_EQ(clicks, 0);
  chart.SetWorldViewVisible(false);
  // The same click now reaches the bar, which proves that the position was right before, too.
  click(onSecondBar);
  EXPECT_EQ(clicks, 1);
}

// The time scale of this short plan is prolonged while it is painted or pointed at.
TEST_F(FloatingWorldViewTest, ItsPictureIsPaintedAnewOnlyAfterAChange) {
  const auto isUpToDate = [&] {
    return control().view().getWorldView()->chartPicture().isUpToDate();
  };
  chart.RenderDesktopPng();
  EXPECT_TRUE(isUpToDate());
  hover({950, 400});
  chart.RenderDesktopPng();
  EXPECT_TRUE(isUpToDate());

  // Drags on the second bar change the plan, so the stored picture is outdated until the next
  // rendering.
  drag({541, 93}, {563, 93});
  EXPECT_FALSE(isUpToDate());
  const std::string after = chart.RenderDesktopPng();
  // Hiding and showing the view gives a picture to compare with: the one repainted after the
  // change must not differ from it.
  chart.SetWorldViewVisible(false);
  chart.RenderDesktopPng();
  chart.SetWorldViewVisible(true);
  EXPECT_TRUE(areSame(chart.RenderDesktopPng(), after)) << "not as if painted as a whole";
}

}  // namespace
}  // namespace support
