/*
 * Checks how a view of a chart scrolls, zooms, fits, shares a parent with other views and
 * repaints. The View fixture paints into a picture of its own, while ViewInWindow ties the same
 * view to a window, so that the invalid region shows what a change touched. In the window tests a
 * change is followed by update, which paints that region and returns it. Comparing the window with
 * a freshly painted picture then shows whether the region was large enough.
 */
#include <gtest/gtest.h>

#include "engine/core/views/other_views.h"
#include "platform/ui/window.h"
#include "support/bars.h"
#include "support/pages.h"

namespace support {
namespace {

// The view is a reference into gantt, so gantt has to stay declared before it. Both are ready when
// the constructor body gives the view its size.
struct View : testing::Test {
  View() { check(ycResizeView(gantt.client, view, 0, 0, width, height)); }
  Picture paint() const { return {gantt.client, view, width, height}; }
  engine::YcChartView& engineView() const {
    return gantt.client.engineObject<engine::YcChartView>(view);
  }

  static constexpr int width = 400, height = 200;
  const Gantt gantt{40, 100};
  const Object<ViewAttr>& view = gantt.view;
};

TEST_F(View, FitsARectangleWhereverItStarts) {
  view.set(ViewAttr::startAt, gantt.cell(Gantt::timeColumn, 3));
  // The rectangle is 4000 by 2000 and the view 400 by 200 pixels. Both are twice as wide as high,
  // so one zoom fills the view in both directions and the right edge can be checked too.
  const engine::RectWd rect{12000, 5000, 16000, 7000};
  EXPECT_TRUE(engineView().fitRectWd(rect));
  EXPECT_NEAR(view.get(ViewAttr::left), 12000, 10);
  EXPECT_NEAR(view.get(ViewAttr::right), 16000, 20);
  EXPECT_NEAR(view.get(ViewAttr::top), 5000, 10);
  // Fitting the same rectangle again changes nothing, which the result reports as false.
  EXPECT_FALSE(engineView().fitRectWd(rect));
}

TEST_F(View, ReadsAnEdgeAsItWasGivenAndMovesWithItsBands) {
  view.set(ViewAttr::startAt, gantt.cell(Gantt::timeColumn, 1));
  for (const int left : {3001, 3002, 7777}) {
    // The edge reads back exactly as set, even for 3001 and 3002, and is not rounded to a pixel.
    EXPECT_EQ(view.set(ViewAttr::left, left).get(ViewAttr::left), left);
  }
  gantt.cell(Gantt::tableColumn, 1)
      .as<BandAttr>()
      .set(BandAttr::columnWidth, Gantt::tableWidth + 500);
  // The table column before the view's start grew by 500, so the edge moves from 7777 to 8277. It
  // is now a computed position and holds only to within a pixel.
  EXPECT_NEAR(view.get(ViewAttr::left), 8277, Gantt::pixel);
}

TEST_F(View, ScrollsOrZoomsToAnEnd) {
  // In this mode setting the right edge moves the view and leaves the zoom alone. In the mode
  // below, the edge that is not being set stays put and the zoom gives way.
  view.set(ViewAttr::edgeMode, EdgeMode::scrolls).set(ViewAttr::right, 20000);
  EXPECT_NEAR(view.get(ViewAttr::right), 20000, 2 * Gantt::pixel);
  EXPECT_EQ(view.get(ViewAttr::zoom), kFullZoom);

  view.set(ViewAttr::edgeMode, EdgeMode::zooms)
      .set(ViewAttr::leftPercent, 25)
      .set(ViewAttr::rightPercent, 100);
  EXPECT_EQ(view.get(ViewAttr::leftPercent), 25);
  EXPECT_EQ(view.get(ViewAttr::rightPercent), 100);
  EXPECT_LT(view.get(ViewAttr::horizontalZoom), kFullZoom / 2);
}

TEST_F(View, KeepsTheWholeChartInSightWhileItGrows) {
  gantt.addBar(41, 90, 100);
  view.set(ViewAttr::fitWholeChart);
  // While the view is fitted, its zoom follows from the chart's size, so a zoom by hand is
  // refused.
  EXPECT_EQ(view.trySet(ViewAttr::zoomBy, 2 * kFullZoom), Result::viewIsFitted);
  const int zoom = view.get(ViewAttr::zoom);
  // Making one row as high as the whole chart nearly doubles the chart's height, so the zoom has
  // to halve. The row's former height is lost in this, which the tolerance of a fiftieth absorbs.
  gantt.cell(1, 2).as<BandAttr>().set(BandAttr::rowHeight, gantt.chart.get(ChartAttr::height));
  EXPECT_GT(paint().boxOf(Gantt::barColor).value().top, height - 10);
  EXPECT_NEAR(view.get(ViewAttr::zoom), zoom / 2, zoom / 50);
}

TEST_F(View, ZoomsAroundItsAnchor) {
  const auto middle = [&] { return (view.get(ViewAttr::left) + view.get(ViewAttr::right)) / 2; };
  view.set(ViewAttr::left, 5000).set(ViewAttr::zoomBy, 2 * kFullZoom);
  // At first the left edge is what zooming holds in place. With the remembered point it is the
  // middle, and the two doublings add up to four times the full zoom.
  EXPECT_NEAR(view.get(ViewAttr::left), 5000, Gantt::pixel);
  const int before = middle();
  view.set(ViewAttr::zoomAnchor, ZoomAnchor::rememberedPoint).set(ViewAttr::zoomBy, 2 * kFullZoom);
  EXPECT_EQ(view.get(ViewAttr::zoom), 4 * kFullZoom);
  EXPECT_NEAR(middle(), before, Gantt::pixel);
}

TEST_F(View, ShowsNoLinksBehindItsEndBands) {
  gantt.addLink(gantt.addBar(5, 1, 5), gantt.addBar(6, 8, 9));
  // The view now ends with row 3, while the link runs between rows 5 and 6. The limits read below
  // end there too, and 0 lifts the restriction again.
  view.set(ViewAttr::endBands, gantt.cell(Gantt::timeColumn, 3));
  EXPECT_EQ(paint().count(Gantt::linkColor), 0);

  int32_t limits[4] = {};
  check(ycGetViewAttr(gantt.client, view, ViewAttr::bandLimits, limits, 0, nullptr));
  EXPECT_NEAR(limits[2], worldX(100), 2);
  EXPECT_NEAR(limits[3], 3 * Gantt::rowHeight, 5);
  view.set(ViewAttr::endBands, 0);
  EXPECT_GT(paint().count(Gantt::linkColor), 0);
}

TEST_F(View, SharesItsParentWithOtherPanes) {
  gantt.addBar(2, 50, 55);
  gantt.addTableRow(2, u"").set(BoxAttr::addHilite, gantt.look(kTitleColor));
  const auto parent = gantt.chart.create<ViewAttr>(ViewKind::parent);
  const auto diagram = gantt.chart.create<ViewAttr>(ViewKind::chart);
  check(ycSetViewPtrAttr(gantt.client, parent, ViewAttr::window, kNoWindow));
  parent.set(ViewAttr::addChild, view).set(ViewAttr::addChild, diagram);
  check(ycResizeView(gantt.client, parent, 0, 0, width, height));
  view.set(ViewAttr::areaWidth, 60).set(ViewAttr::areaHeight, height);
  diagram.set(ViewAttr::areaX, 60)
      .set(ViewAttr::areaWidth, width - 60)
      .set(ViewAttr::areaHeight, height)
      .set(ViewAttr::startAt, gantt.cell(Gantt::timeColumn, 1))
      .set(ViewAttr::zoomTo, kFullZoom)
      .set(ViewAttr::left, worldX(48));

  // The table pane takes pixels 0 to 59 and the diagram starts at 60. Its left edge is at time 48
  // and the bar begins at 50, 20 pixels further on, hence 80.
  const Picture both(gantt.client, parent, width, height);
  EXPECT_NEAR(both.boxOf(kTitleColor).value().right, 59, 1);
  EXPECT_NEAR(both.boxOf(Gantt::barColor).value().left, 80, 1);

  EXPECT_EQ(diagram.get(ViewAttr::parent), parent.handle);
  check(view.remove());
  // Reading the first child starts a walk that the next read continues, so the order of these two
  // matters. Removing the parent then leaves the remaining pane alive without one.
  EXPECT_EQ(parent.get(ViewAttr::firstChild), diagram.handle);
  EXPECT_EQ(parent.get(ViewAttr::nextChild), 0);
  check(parent.remove());
  EXPECT_EQ(diagram.get(ViewAttr::parent), 0);
}

// Paints what is invalid when it is asked to.
struct ViewInWindow : View {
  ViewInWindow() {
    check(ycSetViewPtrAttr(gantt.client, view, ViewAttr::window, window.handle()));
    check(ycResizeViewDefault(gantt.client, view));
    window.show(true);
    // Paints what showing the window made invalid, so that a test's first update reports only its
    // own changes.
    update();
  }

  platform::Rect update() {
    const platform::Rect invalid = window.invalidRegion().bounds();
    if (invalid.width > 0) {
      // The far corner is inclusive, hence the -1. The region is read before painting, and a width
      // of 0 means nothing was invalid.
      check(ycRepaintView(gantt.client, view, invalid.x, invalid.y, invalid.x + invalid.width - 1,
                          invalid.y + invalid.height - 1));
    }
    return invalid;
  }

  int differencesFromAFreshPicture() const {
    const Picture fresh = paint();
    int differences = 0;
    for (int y = 0; y < height; ++y) {
      for (int x = 0; x < width; ++x) {
        // The mask drops the top byte, so only the colour itself is compared.
        differences += fresh.rgbAt(x, y) != (window.pixels().pixel(x, y) & 0xFFFFFF);
      }
    }
    return differences;
  }

  platform::Window window{{0, 0, width, height}};
};

TEST_F(ViewInWindow, RepaintsOnlyWhatAChangeTouches) {
  const auto node = gantt.addBar(3, 5, 8);
  const platform::Rect repainted = update();
  EXPECT_LE(repainted.height, 2 * Gantt::rowHeight / Gantt::pixel);
  EXPECT_EQ(differencesFromAFreshPicture(), 0);

  // Row 30 is out of sight, so nothing becomes invalid.
  gantt.addBar(30, 5, 8);
  EXPECT_EQ(update().width, 0);

  // With drawing off, a removal leaves the window as it is. Turning it on again invalidates the
  // full width, since the changes in between were not tracked as regions.
  gantt.chart.set(ChartAttr::drawing, UpdateState::off);
  check(node.remove());
  EXPECT_EQ(update().width, 0);
  gantt.chart.set(ChartAttr::drawing, UpdateState::on);
  EXPECT_EQ(update().width, width);
  EXPECT_EQ(differencesFromAFreshPicture(), 0);
}

TEST_F(ViewInWindow, ScrollsItsPixels) {
  addStaircase(gantt, 100);
  view.set(ViewAttr::zoomTo, 77777);
  update();
  for (const int step : {1234, 17, -500}) {
    view.set(ViewAttr::left, view.get(ViewAttr::left) + step);
    // Only the strip that scrolled into sight may be invalid; the rest is moved. Each direction is
    // updated by itself, because after both moves the bounds of the two strips would cover the
    // whole view.
    EXPECT_LT(update().width, width / 4);
    view.set(ViewAttr::top, view.get(ViewAttr::top) + step);
    EXPECT_LT(update().height, height / 2);
    EXPECT_EQ(differencesFromAFreshPicture(), 0) << step;
  }
}

TEST_F(ViewInWindow, FitsItselfOnceWhenItsUpdatesResume) {
  // Suspending counts, so two calls need two resumes. After the first resume the view is neither
  // fitted nor invalid; the second one does both.
  view.set(ViewAttr::updatesSuspended, true).set(ViewAttr::updatesSuspended, true);
  view.set(ViewAttr::fitWholeChart).set(ViewAttr::updatesSuspended, false);
  EXPECT_EQ(update().width, 0);
  EXPECT_EQ(view.get(ViewAttr::zoom), kFullZoom);
  view.set(ViewAttr::updatesSuspended, false);
  EXPECT_EQ(update().width, width);
  EXPECT_LT(view.get(ViewAttr::zoom), kFullZoom);
}

}  // namespace
}  // namespace support
