/*
 * Sets and reads layouters by attribute number, runs them on small nets and ties links into
 * bundles. A scene is described by a text such as "A>B", and its cells come back as a text too, so
 * a whole layout is compared in one line. A layouter needs a structure and a chart before it can
 * run. The bundle tests lay out first, because the links need routes that tying can take away and
 * untying can restore.
 */
#include <gtest/gtest.h>

#include "support/attribute_cases.h"
#include "support/net_scene.h"

namespace support {
namespace {

TEST(Layouters, KeepTheirSettings) {
  NetScene scene;
  // These flags start at 0 and keep just yes or no: 7 goes in and 1 comes back.
  for (const int flag : {15, 18, 23, 44, 46, 53, 54, 1073, 1074, 1075, 1079, 1081, 1104, 1131, 1132,
                         1204, 1393, 1472}) {
    expectReadings(scene.layouter, {{flag, 0}});
    expectAttributes(scene.layouter, {{flag, 7, Result::ok, 1}});
  }
  // Wide values are cut: 0x109 keeps its low eight bits, 9, and -1 its low sixteen, 65535. Codes
  // with a fixed choice fall back to a default: 1098 keeps 1158 but turns 0 into 1157, and 1148
  // keeps 1149 but turns 5 into 1150.
  expectAttributes(scene.layouter, {{/*stored17*/ 17, 0x109, Result::ok, 9},
                                    {/*flow*/ 43, 3},
                                    {/*matrixPlace*/ 1047, -1, Result::ok, 65535},
                                    {/*stored1086*/ 1086, 12},
                                    {/*stored1087*/ 1087, 12345},
                                    {/*stored1098*/ 1098, 1158},
                                    {/*stored1098*/ 1098, 0, Result::ok, 1157},
                                    {/*stored1103*/ 1103, 5, Result::ok, 1156},
                                    {/*stored1148*/ 1148, 5, Result::ok, 1150},
                                    {/*stored1148*/ 1148, 1149},
                                    {/*stored1111*/ 1111, -4},
                                    {/*stored1247*/ 1247, 70000},
                                    {/*bundleSide*/ 1253, 1, Result::ok, 1274},
                                    {/*bundleSide*/ 1253, 1275},
                                    {/*usesClusterCells*/ 1404, 0},
                                    {/*chart*/ 113, scene.chart},
                                    {/*kind*/ 13, 2, Result::unknownAttribute}});
  // Some settings answer under a second code: 1167 repeats the 9 stored under 17, 1162 the 3
  // stored under 43, and 1399 is the reverse of 1404.
  expectReadings(scene.layouter, {{/*kind*/ 13, 1},
                                  {/*stored17*/ 1167, 9},
                                  {/*flow*/ 1162, 3},
                                  {/*stored1179*/ 1179, 1},
                                  {/*ignoresClusterCells*/ 1399, 1},
                                  {/*clusterStructure*/ 130, scene.clusters},
                                  {/*structure*/ 16, 0},
                                  {/*layOut*/ 47, 0, Result::unknownAttribute}});
  EXPECT_EQ(scene.layouter.trySet(1091, 1), Result::ok);
  EXPECT_EQ(ycGetLayouterAttr(scene.client, scene.layouter, 15, nullptr), Result::noResultPointer);
  EXPECT_EQ(ycGetLayouterAttr(scene.client, scene.layouter, 1105, nullptr), Result::outOfRange);
}

TEST(Layouters, StartLikeTheTemplate) {
  NetScene scene;
  const auto pattern =
      scene.client.object<NodeLayouterAttr>(0).set(NodeLayouterAttr::usesFixedPositions, true);
  EXPECT_EQ(pattern.trySet(NodeLayouterAttr::chart, scene.chart), Result::unknownAttribute);
  EXPECT_FALSE(scene.layouter.get(NodeLayouterAttr::usesFixedPositions));
  EXPECT_TRUE(scene.project.create<NodeLayouterAttr>(1).get(NodeLayouterAttr::usesFixedPositions));

  Object<LayouterAttr> other;
  EXPECT_EQ(scene.project.tryCreate(3, other), Result::unknownLayouterKind);
  check(scene.project.tryCreate(1288, other));
  expectAttributes(other, {{/*kind*/ 13, 1, Result::wrongObject, 1288}});
}

TEST(Layouters, NeedANetAndAChartToRun) {
  NetScene scene;
  const auto net = scene.project.create<StructureAttr>(StructureKind::net);
  net.create<LinkAttr>(LinkKind::standard)
      .set(LinkAttr::predecessor, scene["B"])
      .set(LinkAttr::successor, scene["A"]);
  // Code 47 starts the layout. It reports the missing structure first, as 310, and then, once
  // there is a net, the missing chart as 81.
  EXPECT_EQ(scene.layouter.trySet(47), 310);
  scene.layouter.set(NodeLayouterAttr::structure, net);
  EXPECT_EQ(scene.layouter.trySet(47), 81);
  EXPECT_EQ(scene.layouter.trySet(48), 81);
  // Preparing the ranks places no node yet. The layout then puts B, the predecessor, into column 1
  // and A into column 3.
  scene.layouter.set(NodeLayouterAttr::chart, scene.chart).set(NodeLayouterAttr::prepareRanks);
  EXPECT_EQ(scene.cells(), "");
  scene.layouter.set(NodeLayouterAttr::layOut);
  EXPECT_EQ(scene.cells(), "A(3,1) B(1,1)");

  const auto bars = scene.project.create<ChartAttr>(ChartKind::bar);
  EXPECT_EQ(ycPosNodesByLayouter(scene.client, scene.layouter, bars, 0, 0, 0),
            Result::notANetChart);
  const auto foreign = scene.client.create<ProjectAttr>().create<ChartAttr>(ChartKind::net);
  EXPECT_EQ(ycPosNodesByLayouter(scene.client, scene.layouter, foreign, 0, 0, 0),
            Result::foreignObject);
  // The layouter lets go of a removed chart and is back at the state of having none.
  check(scene.chart.remove());
  EXPECT_EQ(scene.layouter.trySet(47), 81);
}

TEST(Layouters, KeepListsForTheCaller) {
  NetScene scene("A>B>C");
  for (const char* name : {"A", "B", "C"}) check(scene.layouter.trySet(49, scene[name]));
  check(scene.layouter.trySet(50, scene["A"]));
  check(scene.layouter.trySet(20, scene.link("A>B")));
  // The order of these readings matters: 51 starts at the first node and 52 moves on from there,
  // so the same code gives C and then 0. Codes 20 and 21 add and remove links when set, but walk
  // the list when read.
  expectReadings(scene.layouter, {{/*firstNode*/ 51, scene["B"]},
                                  {/*nextNode*/ 52, scene["C"]},
                                  {/*nextNode*/ 52, 0},
                                  {/*addLink/firstLink*/ 20, scene.link("A>B")},
                                  {/*removeLink/nextLink*/ 21, 0}});
  check(scene["B"].remove());
  expectReadings(scene.layouter, {{/*firstNode*/ 51, scene["C"]}});
}

TEST(Bundles, AreTiedShownAndUntied) {
  NetScene scene("A>X A>Y B>X B>Y");
  scene.layOut();
  const auto links = scene.collect("A>X A>Y B>X B>Y");
  Handle bundle = 0;
  EXPECT_EQ(ycTieBundle(scene.client, scene.chart, scene.chart, links, 1256, 1274, &bundle), 453);
  EXPECT_EQ(ycTieBundle(scene.client, scene.project, scene.chart, links, 1257, 1274, &bundle), 4);
  EXPECT_EQ(ycTieBundle(scene.client, scene.project, scene.chart, links, 1256, 1274, nullptr), 30);
  check(ycTieBundle(scene.client, scene.project, scene.chart, links, 1256, 1274, &bundle));
  EXPECT_EQ(scene.cornersOf("A>X"), -1);
  EXPECT_EQ(scene.faults(), "");

  // Folds a failure into a negative number, so that one comparison covers both value and result.
  // The value also goes in, for attributes that expect a handle there.
  const auto read = [&](Handle part, int32_t attribute, int32_t value = 0) {
    const int result = ycGetBundleAttr(scene.client, part, attribute, &value);
    return result == Result::ok ? value : -result;
  };
  const Handle carrier = scene.link("A>X").get(ChartLinkAttr::firstBundleLink);
  EXPECT_EQ(read(bundle, 1281), 1256);
  EXPECT_EQ(read(carrier, 1281), 1257);
  EXPECT_EQ(read(carrier, 1299), bundle);
  // Attributes 1 and 2 are the two ends of the carrier. One of them is the bundle, and 1300 must
  // give the other.
  EXPECT_EQ(read(carrier, 1300), read(carrier, read(carrier, 1) == bundle ? 2 : 1));
  EXPECT_EQ(read(bundle, 1), -Result::wrongClass);
  EXPECT_EQ(read(scene["A"], 1281), -Result::wrongClass);
  EXPECT_EQ(read(bundle, 25), -Result::unknownAttribute);
  const auto position = scene.cell(1, 1);
  // The position handle goes in as the value, and the position is moved to the bundle. It starts
  // at column 1 and must end at 2.
  read(bundle, 123, position);
  int32_t column = 0, row = 0;
  check(ycGetPosition(scene.client, 0, position, int(Coordinates::bandNumbers), &column, &row));
  EXPECT_EQ(column, 2);
  check(ycSetBundleAttr(scene.client, bundle, ChartNodeAttr::markType, int(MarkType::inverted)));
  EXPECT_EQ(read(bundle, 1182), int(MarkType::inverted));

  EXPECT_EQ(ycUntieBundle(scene.client, scene.chart), Result::unsuitableObject);
  check(ycUntieBundle(scene.client, bundle));
  EXPECT_GE(scene.cornersOf("A>X"), 0);
  EXPECT_EQ(scene.faults(), "");
}

TEST(Bundles, AreFormedAnewByEachLayout) {
  NetScene scene("A>X A>Y B>X B>Y C>X C>Y");
  scene.layouter.set(NodeLayouterAttr::bundleSide, BundleSide::successors);
  // The second run starts with the bundles of the first in place. It must dissolve them and arrive
  // at the same cells, without faults.
  for (int run = 0; run < 2; ++run) {
    scene.layOut();
    EXPECT_EQ(scene.cells(), "A(1,1) B(1,2) C(1,3) X(5,1) Y(5,2)");
    EXPECT_EQ(scene.faults(), "");
  }
}

}  // namespace
}  // namespace support
