/*
 * Puts bars into the lanes of a small chart, links them and checks the corner points of the link's
 * path, its picture and what a hit finds. Lane 1 has its middle at 1350 and each lower lane lies
 * 700 further down, so 1700 and 2400 are heights between lanes. The path is asked for again after
 * a change to bars, names or symbols, and must have followed it.
 */
#include "engine/links/port_connector.h"

#include <gtest/gtest.h>

#include "engine/links/chart_link.h"
#include "support/bars.h"
#include "support/link_scene.h"
#include "vocabulary/format.h"

namespace support {
namespace {

using engine::Reach;
constexpr int32_t kTop = LinkScene::top, kRight = LinkScene::right;
constexpr int32_t kBottom = LinkScene::bottom, kLeft = LinkScene::left;

struct Bar {
  int lane;
  int32_t x1, x2;
};

TEST(PortConnector, FindsACorridorThatNoThirdBarCrosses) {
  // Where there is room, a link keeps 150 from a bar at an end without an arrow and 390 at one
  // with an arrow. So the way down to a bar that begins at 7000 lies at 7000 - 390 = 6610, and a
  // link that has to turn back does so at 5500 + 150 = 5650.
  const struct {
    const char* what;
    Bar to;
    std::vector<Bar> others;
    Path path;
    RoutingKind kind = RoutingKind::byChart;
    int32_t startPort = kRight, endPort = kLeft;
  } cases[] = {
      {"along the start",
       {2, 7000, 7600},
       {},
       {{5500, 1350}, {6610, 1350}, {6610, 2050}, {7000, 2050}}},
      {"along the end",
       {2, 7000, 7600},
       {{1, 6000, 6200}},
       {{5500, 1350}, {5500, 2050}, {6610, 2050}, {7000, 2050}}},
      {"between the rows",
       {2, 7000, 7600},
       {{1, 6000, 6200}, {2, 6000, 6200}},
       {{5500, 1350}, {5500, 1700}, {6610, 1700}, {6610, 2050}, {7000, 2050}}},
      {"backwards",
       {2, 5500, 6100},
       {},
       {{5500, 1350}, {5650, 1350}, {5650, 1700}, {5110, 1700}, {5110, 2050}, {5500, 2050}}},
      {"beside the table",
       {2, 2302, 2900},
       {},
       {{5500, 1350}, {5650, 1350}, {5650, 1700}, {2202, 1700}, {2202, 2050}, {2302, 2050}}},
      {"in one row", {1, 7000, 7600}, {}, {{5500, 1350}, {6610, 1350}, {7000, 1350}}},
      {"to the next bar in that row", {1, 5700, 6300}, {}, {{5500, 1350}, {5700, 1350}}},
      {"to one that touches it", {1, 5500, 6100}, {}, {{5500, 1350}}},
      {"over a bar in that row",
       {1, 7000, 7600},
       {{1, 6000, 6200}},
       {{5500, 1350}, {5500, 1000}, {6610, 1000}, {6610, 1350}, {7000, 1350}}},
      {"direct",
       {2, 5500, 6100},
       {},
       {{5500, 1350}, {5650, 1350}, {5110, 2050}, {5500, 2050}},
       RoutingKind::direct},
      {"finish to finish",
       {2, 5500, 6100},
       {},
       {{5500, 1350}, {6490, 1350}, {6490, 2050}, {6100, 2050}},
       RoutingKind::corridor,
       kRight,
       kRight},
      {"direct stubs stay in their rows",
       {2, 7000, 7600},
       {},
       {{5050, 1540}, {5050, 1690}, {7300, 1780}, {7300, 2020}},
       RoutingKind::direct,
       kBottom,
       kTop},
  };
  for (const auto& c : cases) {
    const LinkScene scene;
    const auto from = scene.bar(1, 4600, 5500);
    const auto to = scene.bar(c.to.lane, c.to.x1, c.to.x2);
    // The link is made before the other bars, yet the path expected for "along the end" already
    // avoids the one at 6000 in lane 1.
    const auto link = scene.link(from, to, c.kind, c.startPort, c.endPort);
    // They come after the link, which is not routed again.
    for (const Bar& other : c.others) scene.bar(other.lane, other.x1, other.x2);
    EXPECT_EQ(scene.pathOf(link), c.path) << c.what;

    const canvas::RectWd box = scene.chartLinkOf(link).getSection()->getBoundingBox();
    // The box has to cover corners beyond both bars too: finish to finish turns at 6490, though
    // the bars end at 5500 and 6100.
    for (const canvas::PointWd point : c.path) EXPECT_TRUE(engine::contains(box, point)) << c.what;
  }
}

// The members are built in the order of their declaration: the scene must come before the bars,
// and both bars before the link. Unchanged, the path follows lane 1 to 6610 and then goes down.
struct PortConnectorTest : testing::Test {
  const LinkScene scene;
  const Object<NodeAttr> from = scene.bar(1, 4600, 5500);
  const Object<NodeAttr> to = scene.bar(2, 7000, 7600);
  const Object<LinkAttr> link = scene.link(from, to);
  engine::YcUnqLinkSect& head() const { return *scene.chartLinkOf(link).getSection(); }
};

TEST_F(PortConnectorTest, FollowsItsBarsAndItsSymbols) {
  scene.moveBar(from, 4900, 5800);
  EXPECT_EQ(scene.pathOf(link), (Path{{5800, 1350}, {6610, 1350}, {6610, 2050}, {7000, 2050}}));
  // Without the arrow 150 is enough before the bar, so the way down moves from 6610 to 6850.
  link.set(ChartLinkAttr::endSymbol, 0);
  EXPECT_EQ(scene.pathOf(link), (Path{{5800, 1350}, {6850, 1350}, {6850, 2050}, {7000, 2050}}));
}

TEST_F(PortConnectorTest, LeavesTheLabelsOfItsBarsLegible) {
  const Path alongStart = scene.pathOf(link);
  const auto name = [&](const Object<NodeAttr>& bar, int32_t x1, int32_t x2,
                        const std::u16string& text) {
    bar.set(NodeAttr::dataContainer,
            scene.record(LinkScene::dayAt(x1), LinkScene::dayAt(x2), text));
  };
  scene.layer.set(LayerAttr::labelFormat, newLabel(scene, u"[[%a]]$b"));
  EXPECT_EQ(scene.pathOf(link), alongStart) << "no names yet";
  name(from, 4600, 5500, u"Start");
  // The name now stands behind the first bar in lane 1, so the link goes down after 150 and
  // follows lane 2.
  EXPECT_EQ(scene.pathOf(link),
            (Path{{5500, 1350}, {5650, 1350}, {5650, 2050}, {6610, 2050}, {7000, 2050}}));
  // The second bar itself blocks lane 2 on the way to its right end. The link therefore passes
  // between the lanes and comes back from 7600 + 390 = 7990.
  EXPECT_EQ(
      scene.pathOf(scene.link(from, to, RoutingKind::corridor, kRight, kRight)),
      (Path{{5500, 1350}, {5650, 1350}, {5650, 1700}, {7990, 1700}, {7990, 2050}, {7600, 2050}}));

  // Now names stand before their bars, and that of the first bar is out of the way.
  scene.layer.set(LayerAttr::labelFormat, newLabel(scene, u"$b[[%a]]"));
  EXPECT_EQ(scene.pathOf(link), alongStart);
  name(to, 7000, 7600, u"End");
  scene.bar(1, 6000, 6200);
  // The bar at 6000 closes lane 1 and the name before the second bar closes lane 2, which leaves
  // the height between them.
  EXPECT_EQ(scene.pathOf(link),
            (Path{{5500, 1350}, {5500, 1700}, {6610, 1700}, {6610, 2050}, {7000, 2050}}));
}

TEST(PortConnector, GoesTheShortestWayAroundNames) {
  struct Named {
    int lane;
    int32_t x1, x2;
    const char16_t* label;
    const char16_t* name = u"Carpenters";
  };
  const char16_t* const longName = u"Carpenters, masons, plumbers and their helpers";
  // A bar may be crossed, but a name sends the link around. The bar from 3000 to 11000 is crossed
  // at 8610, behind the name inside it, while the name that follows the bar ending at 7400 pushes
  // the way down to 9289, and the link returns at 3100, between lanes 3 and 4.
  const struct {
    const char* what;
    std::vector<Named> others;
    Path path;
  } cases[] = {
      {"over a bar, behind its name",
       {{2, 3000, 11'000, u"[[$b]]"}},
       {{5500, 1350}, {8610, 1350}, {8610, 3450}, {9000, 3450}}},
      {"between its ends",
       {{2, 6500, 7200, u"[[%a]]$b"}},
       {{5500, 1350}, {6380, 1350}, {6380, 3450}, {8610, 3450}, {9000, 3450}}},
      {"close behind a name beside its bar",
       {{2, 3000, 7400, u"[[%a]]$b"}},
       {{5500, 1350}, {9289, 1350}, {9289, 3100}, {8610, 3100}, {8610, 3450}, {9000, 3450}}},
      {"on two lines",
       {{2, 5300, 5700, u"[[%a]]$b", longName}, {3, 8000, 8300, u"$b[[%a]]", longName}},
       {{5500, 1350}, {5500, 2400}, {8610, 2400}, {8610, 3450}, {9000, 3450}}},
  };
  for (const auto& c : cases) {
    const LinkScene scene(4, 200);
    const auto from = scene.bar(1, 4600, 5500), to = scene.bar(4, 9000, 9600);
    for (const Named& each : c.others) {
      // The place of a name is a matter of the layer, so each bar gets one of its own.
      const auto layer = newLayer(scene, LayerKind::rectangle, 0);
      const auto label = newLabel(scene, each.label);
      label.field().set(FieldAttr::rightMargin, 300);  // may be crossed
      layer.set(LayerAttr::labelFormat, label);
      scene.bar(each.lane, each.x1, each.x2)
          .set(ChartNodeAttr::addLayer, layer)
          .set(NodeAttr::dataContainer,
               scene.record(LinkScene::dayAt(each.x1), LinkScene::dayAt(each.x2), each.name));
    }
    EXPECT_EQ(scene.pathOf(scene.link(from, to)), c.path) << c.what;
  }
}

// Like the one of the next day beside a milestone.
TEST(PortConnector, PassesBeforeABarThatBeginsBesideItsStart) {
  // The gap before the lower bar decides where the link turns down. From 5500 to 5800 the usual
  // 150 fits; up to 5560 there are only 60, and the link takes the middle, 5530; at 5500 there is
  // no gap, and it is 5650 again.
  for (const auto& [start, x] : {std::pair{5500, 5650}, {5560, 5530}, {5800, 5650}}) {
    const LinkScene scene;
    scene.layer.set(LayerAttr::labelFormat, newLabel(scene, u"[[%a]]$b"));
    const auto from = scene.bar(1, 4600, 5500);
    from.set(NodeAttr::dataContainer,
             scene.record(LinkScene::dayAt(4600), LinkScene::dayAt(5500), u"Start"));
    scene.bar(2, start, 6200);
    const auto link = scene.link(from, scene.bar(3, 7000, 7600));
    EXPECT_EQ(scene.pathOf(link),
              (Path{{5500, 1350}, {x, 1350}, {x, 2750}, {6610, 2750}, {7000, 2750}}))
        << start;
  }
}

TEST_F(PortConnectorTest, IsDrawnFromBarToBarWhileBothAreThere) {
  const auto box = scene.paint().boxOf(Gantt::linkColor);
  ASSERT_TRUE(box);
  EXPECT_NEAR(box->left, 5500 / Gantt::pixel, 1);
  EXPECT_NEAR(box->right, 7000 / Gantt::pixel, 2);
  EXPECT_NEAR(box->top, 1350 / Gantt::pixel, 1);
  EXPECT_GT(box->bottom, 2050 / Gantt::pixel + 1) << "the arrow";

  link.set(ChartLinkAttr::visible, false);
  EXPECT_EQ(scene.paint().count(Gantt::linkColor), 0);
  link.set(ChartLinkAttr::visible, true);
  // The bar loses its cell but not its link. With one end out of the chart nothing is drawn until
  // the bar has a cell again.
  to.set(ChartNodeAttr::placeAt, 0);
  EXPECT_EQ(scene.paint().count(Gantt::linkColor), 0);
  to.set(ChartNodeAttr::placeAt, scene.cell(Gantt::timeColumn, 4));
  EXPECT_EQ(scene.pathOf(link).back(), (canvas::PointWd{7000, 2750}));
}

// A red link without an arrow leaves the bar where the first one arrives.
TEST_F(PortConnectorTest, DrawsItsOwnArrowAloneAndTakesItAway) {
  const auto third = scene.bar(3, 7000, 7600);
  const auto leaving = scene.link(to, third, RoutingKind::byChart, LinkScene::left);
  const auto red = scene.look(Gantt::lineColor);
  leaving.set(ChartLinkAttr::endSymbol, 0)
      .set(ChartLinkAttr::removeHilite, leaving.get(ChartLinkAttr::firstHilite))
      .set(ChartLinkAttr::addHilite, red);
  // Paints anew and measures how tall a color is in a narrow strip 4 to 6 pixels before the second
  // bar. A line is at most one pixel high there, an arrow is taller, and 0 means that the color is
  // absent.
  const auto heightAtBar = [&](uint32_t color) {
    const int right = 7000 / Gantt::pixel, middle = 2050 / Gantt::pixel;
    const auto box = scene.paint().boxOf(color, {right - 6, middle - 9, right - 4, middle + 9});
    return box ? box->bottom - box->top + 1 : 0;
  };
  EXPECT_GT(heightAtBar(Gantt::linkColor), 2) << "its arrow";
  EXPECT_LE(heightAtBar(Gantt::lineColor), 1) << "a line";

  // This route makes room for the arrow of the first link at the same port, so hiding that link
  // changes it and showing it must bring back the same points.
  const Path beside = scene.pathOf(leaving);
  link.set(ChartLinkAttr::visible, false);
  EXPECT_LE(heightAtBar(Gantt::lineColor), 1);
  EXPECT_NE(scene.pathOf(leaving), beside) << "no room for an arrow is needed";
  link.set(ChartLinkAttr::visible, true);
  EXPECT_EQ(scene.pathOf(leaving), beside);
  EXPECT_GT(heightAtBar(Gantt::linkColor), 2);
}

TEST_F(PortConnectorTest, CanBeMadeAndDeletedWhileTheTimeAxisHasNoSection) {
  const Path path = scene.pathOf(link);
  const int drawn = scene.paint().count(Gantt::linkColor);
  // One link is deleted and an equal one made while the section is out. Once it is back, picture
  // and path must match those taken before.
  scene.axis.set(AxisAttr::removeSection, scene.section);
  check(link.remove());
  const auto another = scene.link(from, to);
  scene.axis.set(AxisAttr::addSection, scene.section);
  EXPECT_EQ(scene.paint().count(Gantt::linkColor), drawn);
  EXPECT_EQ(scene.pathOf(another), path);
}

TEST_F(PortConnectorTest, StaysAtANodeThatIsPlacedFreely) {
  from.set(ChartNodeAttr::liesInCell, false);
  EXPECT_EQ(scene.pathOf(link).back(), (canvas::PointWd{7000, 2050}));
  EXPECT_GT(scene.paint().count(Gantt::linkColor), 0);
}

TEST_F(PortConnectorTest, IsHitNearItsLineOnly) {
  // A rectangle 20 wide hits within 2 * 20 = 40. The line goes down at 6610, so 6650 is just near
  // enough and 6660 is not.
  const auto hit = [&](int32_t x, int32_t y) { return head().identify({x, y, x + 20, y + 20}); };
  EXPECT_TRUE(hit(6000, 1340));
  EXPECT_TRUE(hit(6650, 1700)) << "within twice the rectangle's size";
  EXPECT_FALSE(hit(6660, 1700));
  EXPECT_FALSE(hit(6000, 1700));

  // At height 1700 the slanted line is halfway, at x = 6130, inside the first rectangle. At x =
  // 6200 it is already near 1751, below the second one, although the box around the line overlaps
  // that.
  link.set(ChartLinkAttr::routingKind, RoutingKind::direct);  // from (5650, 1350) to (6610, 2050)
  EXPECT_TRUE(head().touchesRectAlongLink({6100, 1690, 6160, 1710}, Reach::touches));
  EXPECT_FALSE(head().touchesRectAlongLink({6200, 1400, 6600, 1700}, Reach::touches));
  EXPECT_TRUE(head().touchesRectAlongLink({5400, 1300, 7100, 2200}, Reach::contains));
  // The whole link has to be inside, and 6900 cuts off its last stretch to 7000.
  EXPECT_FALSE(head().touchesRectAlongLink({5400, 1300, 6900, 2200}, Reach::contains));
}

TEST_F(PortConnectorTest, CarriesItsAnnotationBetweenItsEnds) {
  const auto format = scene.chart.create<FormatAttr>(FormatKind::node);
  format.set(FormatAttr::layoutDefinition, u"[[$00]]");
  format.field(u"00").set(FieldAttr::width, 1000);
  link.set(ChartLinkAttr::format, format);
  // The middle of the annotation's lower edge lies on the straight line between the ends, not on
  // the bent path: halfway is (5500 + 7000) / 2 = 6250 and (1350 + 2050) / 2 = 1700.
  const auto foot = [&] {
    const canvas::RectWd box = *scene.chartLinkOf(link).getAnnotationBox();
    return canvas::PointWd{(box.x1 + box.x2) / 2, box.y2 - 1};
  };
  EXPECT_EQ(foot(), (canvas::PointWd{6250, 1700}));
  auto& connector = dynamic_cast<engine::YcPortConnector&>(head());
  connector.setAnnotationPercent(0);
  // 101 is out of range and leaves the 0 in force.
  connector.setAnnotationPercent(101);
  EXPECT_EQ(foot(), (canvas::PointWd{5500, 1350}));
  // This spot is 150 above the line but inside the annotation, which counts as a part of the link.
  EXPECT_TRUE(head().identify({5400, 1200, 5401, 1201}));
}

}  // namespace
}  // namespace support
