/*
 * Drags phantoms of nodes, link sections, annotations and frames over a net chart, and checks
 * where they would drop and which red pixels they draw. `make` resets the view and creates a
 * phantom with a red line, `dropping` adds the settings for a node, and `dropAt` draws at a world
 * point and reads the drop position back. Expected places are computed from the bands of the
 * raster, so a test lays out its nodes before it asks for them. Settings of a phantom that was
 * already drawn are changed after `PhantomAttr::erase`.
 */
#include <gtest/gtest.h>

#include <random>

#include "drag_scene.h"
#include "engine/core/project/project_node.h"
#include "engine/raster/raster.h"
#include "support/net_scene.h"

namespace support {
namespace {

using canvas::PointWd;
using canvas::RectWd;
using engine::Axis;

struct NetPhantoms : testing::Test, NetScene {
  // World units to a pixel at the zoom that `make` sets.
  static constexpr int32_t kPixel = 22;
  static constexpr uint32_t kRed = 0xFF0000;

  NetPhantoms() {
    // Without a window the view gets its size by hand, the same as that of `picture`.
    check(ycSetViewPtrAttr(client, view, ViewAttr::window, kNoWindow));
    check(ycResizeView(client, view, 0, 0, 700, 300));
  }

  engine::Span band(Axis axis, int number) const {
    const engine::YcRaster& raster = client.engineObject<engine::YcChart>(chart).getRaster();
    // A row's band number is one higher than the row's own, a column's is the same: row 1 is band
    // 2, column 1 is band 1.
    return raster.getBandByNo(axis, axis == Axis::row ? number + 1 : number)->span();
  }
  engine::Span row(int number) const { return band(Axis::row, number); }
  engine::Span column(int number) const { return band(Axis::column, number); }

  TestPhantom make(PhantomKind kind) const {
    // Starting at the chart's corner in full zoom makes the pixels of different phantoms
    // comparable.
    view.set(ViewAttr::startAt, positionAt(chart, Coordinates::world, 1, 1))
        .set(ViewAttr::zoomTo, kFullZoom);
    return chart.create<PhantomAttr>(kind)
        .set(PhantomAttr::lineColor, Color::red)
        .set(PhantomAttr::lineType, LineType::solid);
  }
  TestPhantom dropping(const std::string& name) {
    return make(PhantomKind::node)
        .set(NodePhantomAttr::node, (*this)[name])
        .set(PhantomAttr::positioning, PhantomPositioning::inCells)
        .set(DropPhantomAttr::snapsBetweenRows, true)
        .set(DropPhantomAttr::snapsBetweenColumns, true);
  }
  canvas::PointDv pixelOf(PointWd point) const {
    canvas::PointDv pixel;
    // The view does the conversion, so its scroll and zoom are taken into account.
    check(ycGetPosition(client, view, positionAt(chart, Coordinates::world, point.x, point.y),
                        static_cast<int>(Coordinates::device), &pixel.x, &pixel.y));
    return pixel;
  }
  void dragTo(const TestPhantom& phantom, PointWd point) const {
    check(ycDrawPhantom(client, view, phantom, pixelOf(point).x, pixelOf(point).y));
  }
  PointWd dropAt(const TestPhantom& phantom, PointWd point) const {
    // The drop position results from a draw, so the drag has to come first.
    dragTo(phantom, point);
    const auto position = chart.create<PositionAttr>(PositionKind::point);
    phantom.get(NodePhantomAttr::dropPosition, position);
    return worldOf(position);
  }
  Picture picture() const { return {client, view, 700, 300}; }

  const Object<ViewAttr> view = chart.create<ViewAttr>(ViewKind::chart);
};

TEST_F(NetPhantoms, ANodeDropsBetweenTwoOthersOrIntoACell) {
  format.set(FormatAttr::allMargins, 200);
  // The column comes before the row: B lies below A, and C beside it.
  place("A", 1, 1);
  place("B", 1, 2);
  place("C", 2, 1);
  place("D", 3, 3);
  const auto phantom = dropping("D");
  phantom.set(PhantomAttr::startAt, cell(3, 3));
  const PointWd middleOfA{column(1).middle(), row(1).middle()};
  // Both points lie 50 units before the end of A's own band, so they are close to the gap but
  // still in A's cell.
  const PointWd belowA{middleOfA.x, row(1).to - 50}, besideA{column(1).to - 50, middleOfA.y};

  // A point 60 units off the middle still means the cell, and is answered as its middle.
  EXPECT_EQ(dropAt(phantom, {middleOfA.x + 60, middleOfA.y + 60}), middleOfA);
  EXPECT_EQ(dropAt(phantom, belowA), (PointWd{middleOfA.x, row(1).to}));
  EXPECT_TRUE(phantom.get(DropPhantomAttr::isBetweenRows));
  // Between two rows the phantom shrinks to a line without height.
  EXPECT_EQ(engine::heightOf(rectOf(phantom, chart)), 0);
  const auto arrow = picture().boxOf(kRed);
  EXPECT_EQ((arrow->top + arrow->bottom) / 2, pixelOf({1, row(1).to}).y);

  // In the corner the track of the last drop wins.
  EXPECT_EQ(dropAt(phantom, besideA), (PointWd{column(1).to, middleOfA.y}));
  EXPECT_EQ(dropAt(phantom, {besideA.x, belowA.y}), (PointWd{column(1).to, middleOfA.y}));
  phantom.set(PhantomAttr::erase).set(DropPhantomAttr::snapsBetweenColumns, false);
  // Column 2 holds C alone, with no second node below it to drop between, so the drop goes into
  // the cell in row 1 although the pointer is near the gap.
  EXPECT_EQ(dropAt(phantom, {column(2).middle(), belowA.y}),
            (PointWd{column(2).middle(), middleOfA.y}));
  EXPECT_FALSE(phantom.get(DropPhantomAttr::isBetweenRows));

  phantom.set(PhantomAttr::erase)
      .set(NodePhantomAttr::setLimitRect, rectBetween(chart, cell(1, 1), cell(2, 2)));
  // The cell of A is inside the rectangle and not affected by it. The pointer at column 3, row 3
  // below is held at the last cell allowed, column 2, row 2.
  EXPECT_EQ(dropAt(phantom, {middleOfA.x + 60, middleOfA.y + 60}), middleOfA);
  EXPECT_EQ(dropAt(phantom, {column(3).middle(), row(3).middle()}),
            (PointWd{column(2).middle(), row(2).middle()}));
}

TEST_F(NetPhantoms, ANodeStopsAtTheBorderOfAClusterIfItIsToldTo) {
  add("B>C N");
  addCluster("K", "B");
  layOut();
  const engine::YcRaster& raster = client.engineObject<engine::YcChart>(chart).getRaster();
  // The opening border of the cluster takes up a column band of its own.
  const engine::Span border = raster.getFirstBand(Axis::column, engine::BandType::opening)->span();
  const RectWd b = client.engineObject<engine::YcProjectNode>((*this)["B"])
                       .findChartNode(client.engineObject<engine::YcChart>(chart))
                       ->getInnerBox();
  const PointWd onBorder{border.middle(), (b.y1 + b.y2) / 2};
  const auto phantom = dropping("N").set(DropPhantomAttr::snapsBetweenRows, false);
  // A drop on the border goes on into the column of B, and so counts as after the border.
  EXPECT_EQ(dropAt(phantom, onBorder).x, raster.getBandAt(Axis::column, b.x2)->span().middle());
  EXPECT_EQ(phantom.get(DropPhantomAttr::sideOfClusterBorder), Placement::after);

  phantom.set(PhantomAttr::erase).set(DropPhantomAttr::stopsAtClusterBorders, true);
  // From half a pixel before the end of the border band, the drop now stays at that end instead of
  // entering B's column.
  EXPECT_EQ(dropAt(phantom, {border.to - kPixel / 2, onBorder.y}).x, border.to);
  EXPECT_TRUE(phantom.get(DropPhantomAttr::isBetweenColumns));
  EXPECT_EQ(phantom.get(DropPhantomAttr::sideOfClusterBorder), Placement::before);
}

TEST_F(NetPhantoms, ANodeThatGoesOnLinksIsShownOnlyThere) {
  add("A>B N");
  link("A>B").set(ChartLinkAttr::format, format);
  layOut();
  const auto phantom = dropping("N")
                           .set(DropPhantomAttr::snapsBetweenRows, false)
                           .set(NodePhantomAttr::dropsOnLinksOnly, true);
  // No link passes under the pointer in row 2, so the phantom draws nothing there.
  dragTo(phantom, {column(3).middle(), row(2).middle()});
  EXPECT_FALSE(phantom.get(NodePhantomAttr::isOnLink) || picture().boxOf(kRed));
  EXPECT_EQ(dropAt(phantom, {column(3).middle(), row(1).middle()}),
            (PointWd{column(2).to, row(1).middle()}));
  EXPECT_TRUE(phantom.get(NodePhantomAttr::isOnLink) && picture().boxOf(kRed));
}

TEST_F(NetPhantoms, ALinkFollowsItsMiddleSection) {
  add("A>B C");
  link("A>B").set(ChartLinkAttr::format, format);
  const auto phantom = make(PhantomKind::linkSection).set(LinkPhantomAttr::showsRoute, true);
  // The nodes have no place in the chart yet, so the link is refused; it is set again once A and B
  // are placed.
  EXPECT_EQ(phantom.trySet(LinkPhantomAttr::link, link("A>B")), Result::linkNotShown);
  // C gives the chart a third row, into which the section is dragged.
  place("C", 1, 3);
  place("A", 1, 1);
  place("B", 3, 1);
  phantom.set(LinkPhantomAttr::link, link("A>B"))
      .set(PhantomAttr::positioning, PhantomPositioning::inCells);
  const Picture before = picture();

  // The pointer is 40 units into row 3, and the section snaps to the middle of that row. A and B
  // stay in row 1, so the route reaches from the middle of row 1 down to the middle of row 3 and,
  // by its right edge, ends short of the middle of B.
  dragTo(phantom, {column(3).middle(), row(3).from + 40});
  const auto route = picture().boxOf(kRed);
  ASSERT_TRUE(route);
  EXPECT_NEAR(route->top, pixelOf({1, row(1).middle()}).y, 1);
  EXPECT_NEAR(route->bottom, pixelOf({1, row(3).middle()}).y, 1);
  EXPECT_LT(route->right, pixelOf({column(3).middle(), 1}).x);
  check(phantom.remove());
  // Removing the phantom has to bring back what it had covered, pixel for pixel.
  EXPECT_TRUE(areSame(picture(), before));
}

TEST_F(NetPhantoms, AnAnnotationStaysOnItsSection) {
  add("A>B");
  link("A>B").set(ChartLinkAttr::format, format);
  place("A", 1, 1);
  place("B", 7, 2);
  const auto phantom = make(PhantomKind::linkAnnotation)
                           .set(LinkPhantomAttr::link, link("A>B"))
                           .set(LinkPhantomAttr::staysOnSection, true);
  dragTo(phantom, {column(4).middle(), row(2).middle()});
  const auto box = picture().boxOf(kRed);
  ASSERT_TRUE(box);
  EXPECT_NEAR((box->left + box->right) / 2, pixelOf({column(4).middle(), 1}).x, 1);
  // Here the pointer is over B, at the end of the link, and the box stays exactly where the last
  // draw put it.
  dragTo(phantom, {column(7).middle(), row(2).middle()});
  EXPECT_EQ(picture().boxOf(kRed), box);
}

TEST_F(NetPhantoms, FindADropAnywhereAmongNestedClustersAndChangeNothing) {
  add("A>B>C>D A>E>D F>G B>G G>A H>H");
  addCluster("K", "B C");
  addCluster("L", "K G");
  link("F>G").set(ChartLinkAttr::format, format);
  layOut();
  const std::string before = cells();
  // The fixed seed gives the same random numbers in each run, so a failure can be repeated.
  std::mt19937 random(5);
  // The bits of the round choose the case: 1 a node or a link section, 2 which one, 4 links only,
  // 8 between rows, 16 cluster borders. Round 21 is 16 + 4 + 1: node E, on links only, stopping at
  // borders. A link section ignores bit 4, so its settings come up twice, with other pointers.
  for (int round = 0; round < 32; ++round) {
    const auto phantom = round & 1
                             ? dropping(round & 2 ? "G" : "E")
                                   .set(NodePhantomAttr::dropsOnLinksOnly, bool(round & 4))
                                   .set(NodePhantomAttr::showsLinks, true)
                             : make(PhantomKind::linkSection)
                                   .set(LinkPhantomAttr::link, link(round & 2 ? "F>G" : "H>H"))
                                   .set(PhantomAttr::positioning, PhantomPositioning::inCells);
    phantom.set(DropPhantomAttr::snapsBetweenRows, bool(round & 8))
        .set(DropPhantomAttr::stopsAtClusterBorders, bool(round & 16));
    for (int move = 0; move < 200; ++move) {
      // The pointer goes from -20 to 779 across and from -20 to 229 down, so some draws lie
      // outside the view of 700 by 300; these have to succeed as well.
      check(
          ycDrawPhantom(client, view, phantom, int(random() % 800) - 20, int(random() % 250) - 20));
    }
    check(phantom.remove());
  }
  EXPECT_EQ(cells(), before);
}

TEST_F(NetPhantoms, AFrameKeepsItsSizeAndStartsWithABand) {
  add("A>B>C>D");
  const auto cluster = addCluster("K", "B C");
  layOut();
  const auto phantom = make(PhantomKind::frame)
                           .set(FramePhantomAttr::frame, cluster.get(ChartNodeAttr::clusterFrame));
  // Before it has a start or a draw the phantom answers an empty rectangle, whose second corner
  // lies before its first.
  EXPECT_EQ(rectOf(phantom, chart), RectWd({1, 1, 0, 0}));
  dragTo(phantom, {40 * kPixel, 50 * kPixel});
  const RectWd free = rectOf(phantom, chart);
  // The world point goes through a whole pixel on its way to the engine, so it may come back up to
  // 22 units off.
  EXPECT_NEAR(free.x1, 40 * kPixel, kPixel);

  phantom.set(PhantomAttr::erase).set(PhantomAttr::positioning, PhantomPositioning::inCells);
  // With cells the left side goes to the edge of the band under the pointer, while the width stays
  // that of the free frame.
  dragTo(phantom, {column(1).middle(), 50 * kPixel});
  const RectWd inCells = rectOf(phantom, chart);
  EXPECT_EQ(inCells.x1, column(1).from);
  EXPECT_EQ(engine::widthOf(inCells), engine::widthOf(free));
  EXPECT_GT(engine::widthOf(free), 2 * 1200);

  // A view that is added shows it without a draw.
  const auto started =
      make(PhantomKind::frame)
          .set(FramePhantomAttr::frame, cluster.get(ChartNodeAttr::clusterFrame))
          .set(PhantomAttr::startAt, positionAt(chart, Coordinates::world, 900, 700))
          .set(PhantomAttr::addView, view);
  // 900 is not a multiple of 22, so an exact match shows that the start was taken in world units
  // and not through a pixel.
  EXPECT_EQ(rectOf(started, chart).x1, 900);
}

}  // namespace
}  // namespace support
