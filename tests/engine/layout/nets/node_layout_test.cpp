/*
 * Lays out small nets written as text and compares where the nodes land with expected strings of
 * the form name(column,row). A test builds a NetScene, sets attributes on its layouter or nodes,
 * and lays it out; then it reads cells(), cornersOf() or paint(), and mostly faults(), which is
 * empty when nothing is wrong. Where a layout may fail or cover only chosen nodes, tryLayOut()
 * hands back the result. The later tests install client callbacks that stop the layout or delete
 * objects while it runs, and check what state is left behind.
 */
#include <gtest/gtest.h>

#include "engine/core/chart/chart.h"
#include "support/net_scene.h"
#include "vocabulary/band.h"
#include "vocabulary/client.h"

namespace support {
namespace {

using Layout = NodeLayouterAttr;

TEST(NetLayout, PutsNodesIntoRanksAndRoutesTheirLinks) {
  // In these cases ranks take the odd columns, so a chain A>B>C lies in columns 1, 3 and 5. In the
  // third net A>C has to get past B in the same lane, hence its 4 corners. A link back (C>A) and a
  // loop (B>B) have 4 as well. A doubled A>B places nodes as a single one would, and C, which has
  // no link, goes to the next lane of column 1.
  const struct {
    const char* net;
    const char* cells;
    std::map<std::string, int> corners;
  } cases[] = {
      {"A>B A>C B>D C>D", "A(1,1) B(3,1) C(3,2) D(5,1)", {{"A>B", 0}, {"A>C", 2}, {"C>D", 2}}},
      {"A>X A>Y B>X", "A(1,1) B(1,2) X(3,2) Y(3,1)", {{"A>Y", 0}, {"B>X", 0}}},
      {"A>B>C A>C", "A(1,1) B(3,1) C(5,1)", {{"A>C", 4}}},
      {"A>B>C S>C", "A(1,1) B(3,1) C(5,1) S(3,2)", {}},
      {"A>B>C>A B>B", "A(1,1) B(3,1) C(5,1)", {{"A>B", 0}, {"C>A", 4}, {"B>B", 4}}},
      {"A>B A>B C", "A(1,1) B(3,1) C(1,2)", {{"A>B", 0}}},
      {"", "", {}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.net);
    NetScene scene(c.net);
    scene.layOut();
    EXPECT_EQ(scene.cells(), c.cells);
    EXPECT_EQ(scene.faults(), "");
    // Only links named in the map are checked; an empty map leaves the case to cells() and
    // faults().
    for (const auto& [link, corners] : c.corners) EXPECT_EQ(scene.cornersOf(link), corners) << link;
  }
}

TEST(NetLayout, AvoidsCrossings) {
  // Only the number of crossings counts here, so a change that moves nodes to other cells but
  // still avoids crossings keeps this test passing.
  for (const char* const net : {"T1>T2 T1>T4 T2>T3 T2>T5 T3>T4 T5>T6", "A>B>C>D>E A>C A>D A>E B>E",
                                "A>X A>Y B>Y B>Z X>P Z>Q A>P B>Q"}) {
    NetScene scene(net);
    scene.layOut();
    EXPECT_EQ(scene.crossings(), 0) << net;
  }
}

// The same net from left to right would have B at (3,1) and C at (3,2); from top to bottom the
// pairs are exchanged, giving (1,3) and (2,3), and the gaps between ranks are rows instead of
// columns.
TEST(NetLayout, SwapsTheAxesFromTopToBottom) {
  NetScene scene("A>B A>C B>D C>D");
  scene.layOut();
  const Picture fromTheLeft = scene.paint();

  scene.layouter.set(Layout::flow, MainFlow::topToBottom);
  scene.layOut();
  EXPECT_EQ(scene.cells(), "A(1,1) B(1,3) C(2,3) D(1,5)");
  // The test sets only the layouter's flow, so the turned orientation of the chart follows from
  // that.
  EXPECT_EQ(scene.chart.get(ChartAttr::orientation), 3);
  EXPECT_EQ(scene.cornersOf("A>B"), 0);
  EXPECT_EQ(scene.faults(), "");

  scene.layouter.set(Layout::flow, MainFlow::leftToRight);
  scene.layOut();
  // Going back has to restore the very same picture, so nothing of the other direction may remain
  // in the chart.
  EXPECT_TRUE(scene.paint() == fromTheLeft);
}

TEST(NetLayout, KeepsFixedPositions) {
  // A position counts from 0: 1, 5 and 9 become rows 2, 6 and 10, and D, which has none, gets row
  // 4 between them. Compacting closes the gaps but keeps the order. When positions are not used,
  // the attribute has no effect even though it is set.
  const struct {
    bool uses, compacts;
    const char* cells;
  } cases[] = {
      {true, false, "A(1,2) B(1,6) C(1,10) D(1,4)"},
      {true, true, "A(1,1) B(1,2) C(1,3) D(1,4)"},
      {false, false, "A(1,1) B(1,2) C(1,3) D(1,4)"},
  };
  for (const auto& c : cases) {
    NetScene scene("A B C D");
    // The first element is spelt out as a std::pair so that the type of the list can be deduced;
    // the others are converted to it.
    for (const auto& [name, position] : {std::pair("A", 1), {"B", 5}, {"C", 9}}) {
      scene[name].set(NodeAttr::fixedPosition, position);
    }
    scene.layouter.set(Layout::usesFixedPositions, c.uses)
        .set(Layout::compactsFixedPositions, c.compacts);
    scene.layOut();
    EXPECT_EQ(scene.cells(), c.cells);
  }
}

// C claims row 2 through position 1. A takes row 1, and B, whose turn would be row 2, moves on to
// row 3.
TEST(NetLayout, GivesTheNextFreeLaneToANodeWhoseCellIsTaken) {
  NetScene scene("A B C");
  scene["C"].set(NodeAttr::fixedPosition, 1);
  scene.layouter.set(Layout::usesFixedPositions, true);
  scene.layOut();
  EXPECT_EQ(scene.cells(), "A(1,1) B(1,3) C(1,2)");
}

// Five nodes make a matrix of three columns by two rows. In a row place it is filled across (p, q,
// r, then s, t), in a column place downwards (p, q, then r, s). Placed first, it pushes the net
// away: A starts at row 3 or at column 7.
TEST(NetLayout, PutsNodesWithoutLinksIntoAMatrix) {
  const std::pair<MatrixPlace, const char*> cases[] = {
      {MatrixPlace::lastRow, "A(1,1) B(3,1) p(1,2) q(3,2) r(5,2) s(1,3) t(3,3)"},
      {MatrixPlace::firstRow, "A(1,3) B(3,3) p(1,1) q(3,1) r(5,1) s(1,2) t(3,2)"},
      {MatrixPlace::lastColumn, "A(1,1) B(3,1) p(5,1) q(5,2) r(7,1) s(7,2) t(9,1)"},
      {MatrixPlace::firstColumn, "A(7,1) B(9,1) p(1,1) q(1,2) r(3,1) s(3,2) t(5,1)"},
  };
  for (const auto& [place, cells] : cases) {
    NetScene scene("A>B p q r s t");
    scene.layouter.set(Layout::matrixPlace, place);
    // The second run starts from the result of the first and must give the same cells, or the
    // matrix would drift with repeated layouts.
    for (int run = 0; run < 2; ++run) {
      scene.layOut();
      EXPECT_EQ(scene.cells(), cells) << int(place);
      EXPECT_EQ(scene.faults(), "");
    }
  }
}

// The four nodes of K form a square of two by two below the net.
TEST(NetLayout, FormsAMatrixInEachCluster) {
  NetScene scene("A>B");
  scene.addCluster("K", "p q r s");
  scene.layouter.set(Layout::matrixPlace, MatrixPlace::lastRow);
  scene.layOut();
  EXPECT_EQ(scene.cells(), "A(1,1) B(3,1) p(1,2) q(3,2) r(1,3) s(3,3)");
  EXPECT_EQ(scene.faults(), "");
}

TEST(NetLayout, MovesOnlyTheChosenNodes) {
  // A and B are placed by hand and are not in the collection, so they must stay in row 2. X
  // follows A into column 5 and S precedes B in column 3, both one row lower because row 2 is
  // taken there.
  NetScene scene("A>B");
  scene.place("A", 3, 2);
  scene.place("B", 5, 2);
  scene.add("X>Y A>X S>B L");
  check(scene.tryLayOut(scene.collect("Y X S L")));
  EXPECT_EQ(scene.cells(), "A(3,2) B(5,2) L(1,1) S(3,3) X(5,3) Y(7,3)");
  EXPECT_EQ(scene.faults(), "");
}

TEST(NetLayout, ChangesNothingWhenTheRasterCannotTakeIt) {
  NetScene scene("A>B");
  scene.layOut();
  // No raster has a band for this position, so the layout has to fail. The flow is changed too,
  // and yet the cells and the straight link from the first layout must survive.
  scene["B"].set(NodeAttr::fixedPosition, INT32_MAX);
  scene.layouter.set(Layout::usesFixedPositions, true).set(Layout::flow, MainFlow::topToBottom);
  EXPECT_EQ(scene.tryLayOut(), Result::tooManyBands);
  EXPECT_EQ(scene.cornersOf("A>B"), 0);
  EXPECT_EQ(scene.cells(), "A(1,1) B(3,1)");
  EXPECT_EQ(scene.faults(), "");
}

TEST(NetLayout, ReportsItsProgressAndCanBeStopped) {
  // Static, because the callbacks are plain function pointers and their lambdas can capture
  // nothing.
  static std::string reports;
  static int32_t stopAt;
  const auto install = [](const NetScene& scene, int32_t attribute,
                          int32_t (*function)(int32_t, int32_t)) {
    check(ycSetClientPtrAttr(scene.client, scene.client, attribute,
                             reinterpret_cast<int64_t>(function)));
  };
  NetScene scene("A>B>C>D>E");
  scene.addCluster("K", "A B");
  scene.client.set(ClientAttr::layoutProgressStep, 2);
  // The unary plus turns the comparison into an int; a lambda returning bool would not convert to
  // the function type.
  install(scene, ClientAttr::stopLayoutCallback,
          [](int32_t done, int32_t) { return +(done == stopAt); });
  // With a step of 2, five nodes are reported at 2, 4 and at the end, 5. Returning 1 from this
  // function does not end the layout.
  install(scene, ClientAttr::nodeProgressCallback, [](int32_t done, int32_t total) {
    reports += std::to_string(done) + "/" + std::to_string(total) + " ";
    return 1;
  });

  stopAt = 4;
  EXPECT_EQ(scene.tryLayOut(), Result::layoutStopped);
  // There is no "4/5", so at a count of 4 the stop function is asked before the progress function
  // is called.
  EXPECT_EQ(reports, "2/5 ");
  // A stopped layout must also lift the suspension of updates, or the chart would stay frozen.
  EXPECT_EQ(scene.client.engineObject<engine::YcChart>(scene.chart).getSuspendedUpdates(),
            Updates::none);

  stopAt = 0;
  reports.clear();
  scene.layOut();
  EXPECT_EQ(reports, "2/5 4/5 5/5 ");
  EXPECT_EQ(scene.faults(), "");
}

TEST(NetLayout, EndsWhenItsProgressFunctionDeletesWhatItWorksWith) {
  // Losing a node or link ends the layout as stopped. The layouter may go while it is at work, and
  // the layout still finishes. The chart refuses to be deleted, so the layout goes on undisturbed.
  const struct {
    const char* going;
    int deletion;
    int layout;
  } cases[] = {
      {"node", Result::ok, Result::layoutStopped},
      {"link", Result::ok, Result::layoutStopped},
      {"layouter", Result::ok, Result::ok},
      {"chart", Result::stillInUse, Result::ok},
  };
  static std::optional<AnyObject> going;
  static int deletion;
  int32_t (*const deleting)(int32_t, int32_t) = [](int32_t done, int32_t) {
    // Deletes once, after two of the four nodes, so that the layout is in the middle of its work.
    if (done == 2) deletion = going->remove();
    return 0;
  };
  for (const auto& c : cases) {
    NetScene scene("A>B>C>D A>D");
    const std::map<std::string, AnyObject> objects{{"node", scene["C"]},
                                                   {"link", scene.link("A>D")},
                                                   {"layouter", scene.layouter},
                                                   {"chart", scene.chart}};
    going.emplace(objects.at(c.going));
    scene.client.set(ClientAttr::layoutProgressStep, 1);
    check(ycSetClientPtrAttr(scene.client, scene.client, ClientAttr::nodeProgressCallback,
                             reinterpret_cast<int64_t>(deleting)));
    EXPECT_EQ(scene.tryLayOut(), c.layout) << c.going;
    EXPECT_EQ(deletion, c.deletion) << c.going;
  }
}

TEST(NetLayout, EndsWhenItsProgressFunctionDeletesBands) {
  static const NetScene* current;
  NetScene scene("A>B>C");
  scene.addCluster("K", "A B");
  scene.layOut();
  current = &scene;
  int32_t (*const deleting)(int32_t, int32_t) = [](int32_t, int32_t) {
    int32_t count = 0;
    // The result of the deletion is also the callback's return value. The bands go while the
    // layout is still counting on them, which it has to notice.
    return ycDeleteEmptyBands(current->client, current->chart, int(EmptyBands::columns), &count);
  };
  scene.client.set(ClientAttr::layoutProgressStep, 1);
  // Generic, so that it accepts nullptr as well as a function; a null pointer removes the callback
  // again.
  const auto install = [&](auto function) {
    check(ycSetClientPtrAttr(scene.client, scene.client, ClientAttr::nodeProgressCallback,
                             reinterpret_cast<int64_t>(function)));
  };
  install(deleting);
  EXPECT_EQ(scene.tryLayOut(), Result::layoutStopped);
  install(nullptr);
  // The scene must still be usable after the stopped run, so an undisturbed layout has to succeed.
  scene.layOut();
  EXPECT_EQ(scene.faults(), "");
}

TEST(NetLayout, WaitsWithTheLinksWhileTheChartIsSuspended) {
  NetScene scene("A>B>C A>C");
  scene.addCluster("K", "B");
  // Nodes are placed while the chart is suspended; faults are looked for only after resuming, when
  // the links have caught up.
  scene.chart.set(ChartAttr::layoutOn, false);
  scene.layOut();
  scene.chart.set(ChartAttr::layoutOn, true);
  EXPECT_EQ(scene.faults(), "");
}

}  // namespace
}  // namespace support
