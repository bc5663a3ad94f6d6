/*
 * Checks how the bars of one row are spread over sub-rows by their times, keys and codes, and how
 * they are gathered again. Bars enter the row through add, which gives each a letter;
 * optimizeRowBand or unoptimizeRowBand then rearranges the row, and subRows spells the outcome, so
 * that A|BC means A above B and C. A bar needs its letter before subRows runs, because the lookup
 * there throws for a bar without one. Other tests read heights, link ends and rows with overlaps
 * straight from the chart.
 */
#include "engine/core/bars/row_packing.h"

#include <gtest/gtest.h>

#include <map>

#include "engine/core/bars/row_overlaps.h"
#include "engine/core/bars/sub_rows.h"
#include "engine/core/project/project_system.h"
#include "engine/raster/bands/graph_band.h"
#include "engine/raster/raster.h"
#include "support/bars.h"

namespace engine {
namespace {

using namespace support;

struct RowPacking : testing::Test {
  const Gantt gantt{3, 100};
  YcBarChart& chart = barChartOf(gantt);
  YcBand& row = *chart.getRaster().getBandByNo(Axis::row, 3);  // what callers know as row 2
  std::map<const YcCompoundObj*, char> names;

  // The times are days. The letter is filed under the address of the engine's bar, which is what
  // subRows meets when it walks the bands.
  Object<NodeAttr> add(char name, double from, double to, int code = 0, int key = 0) {
    const auto node = gantt.addBar(2, from, to)
                          .set(ChartNodeAttr::subRowCode, code)
                          .set(ChartNodeAttr::rowKey, key);
    names[&barOf(gantt, node)] = name;
    return node;
  }
  // From the top, each from the left.
  std::string subRows() const {
    std::string text;
    for (const YcGraphObjBand* subRow : subRowsOf(row)) {
      if (!text.empty()) text += '|';
      for (const YcCompoundObj* bar : barsOfRow(*subRow)) text += names.at(bar);
    }
    return text;
  }
  void addMixedBars() {
    add('A', 10, 40), add('B', 30, 60), add('C', 40, 50), add('D', 41, 45), add('E', 60, 70);
    add('M', 50, 50), add('N', 200, 200);
    add('F', 5, 9, 0, 7), add('G', 10, 12, 0, 7);
    add('T', 20, 25, SubRowCode::ownRowAbove), add('U', 20, 25, SubRowCode::ownRowBelow);
    add('L', 3, 4, SubRowCode::lastRow);
  }
};

TEST_F(RowPacking, SpreadsBarsByKeysCodesAndClustersAndGathersThemAgain) {
  addMixedBars();
  add('X', 1, 2, 9), add('Y', 80, 90, 9);
  optimizeRowBand(chart, row);
  // Bars that merely touch count as overlapping here: C starts at 40, where A ends, and goes to
  // another sub-row, while D at 41 fits behind A.
  EXPECT_EQ(subRows(), "T|XYN|FGB|ADME|LC|U");
  YcProjectSystem::of(chart.getSystem()).overlapCompareMode = 1;
  optimizeRowBand(chart, row);
  // With mode 1 touching is allowed, so C joins A at 40 and E joins B at 60.
  EXPECT_EQ(subRows(), "T|XYN|FGBE|ACM|LD|U");
  unoptimizeRowBand(chart, row);
  // T and U keep sub-rows of their own; the others share one, in the order of their starts.
  EXPECT_EQ(subRows(), "T|XLFAGBCDMEYN|U");
}

TEST_F(RowPacking, LeavesRoomForAnArrowBesideAText) {
  chart.barSettings.forSubRows.mode = ExtentMode::withLabels;
  gantt.layer.set(LayerAttr::labelFormat, newLabel(gantt, u"[[%a]]$b"));
  const auto first = gantt.addBar(2, 10, 20, u"Text");
  // How far the text reaches beyond day 20, in days. Half an arrow's width after it is too little
  // room for the next bar, 1.1 widths are enough.
  const double text =
      double(barOf(gantt, first).getBoundingBox().x2 - worldX(20)) / Gantt::dayWidth;
  const double arrow = double(chart.getPortSymbolSize()) / Gantt::dayWidth;
  const auto next = gantt.addBar(2, 20 + text + arrow / 2, 40);
  optimizeRowBand(chart, row);
  EXPECT_EQ(subRowsOf(row).size(), 2u);
  next.set(ChartNodeAttr::placeAt, 0);
  gantt.addBar(2, 20 + text + arrow * 1.1, 40);
  optimizeRowBand(chart, row);
  EXPECT_EQ(subRowsOf(row).size(), 1u);
}

TEST_F(RowPacking, TellsWhetherAnythingMoved) {
  addMixedBars();
  EXPECT_TRUE(optimizeRowBand(chart, row, true));
  // The row is packed already, so a second run has nothing to move and says so.
  EXPECT_FALSE(optimizeRowBand(chart, row, true));
  add('Z', 10, 90, 0, 9);
  EXPECT_TRUE(optimizeRowBand(chart, row, true));
}

TEST_F(RowPacking, KeepsTheGapBetweenSubRowsAndMovesTheRowsBelow) {
  add('A', 1, 9), add('B', 2, 9), add('C', 3, 9);
  const YcBand& below = *chart.getRaster().getBandByNo(Axis::row, 4);
  optimizeRowBand(chart, row);
  EXPECT_EQ(row.extent(), 3 * 220 + 2 * 200);
  chart.setSubRowGap(201);
  // An odd gap is split unevenly, 101 after the upper sub-row and 100 before the lower one, so
  // that the sum stays 201. The third bar thus starts 2 * (220 + 201) = 842 below the start of the
  // row.
  EXPECT_EQ(subRowsOf(row)[0]->getMargin(Edge::end), 101);
  EXPECT_EQ(subRowsOf(row)[1]->getMargin(Edge::start), 100);
  EXPECT_EQ(barsOfRow(row)[2]->getBoundingBox().y1, row.from() + 2 * 421);
  EXPECT_EQ(below.from(), row.from() + 3 * 220 + 2 * 201);
  unoptimizeRowBand(chart, row);
  EXPECT_EQ(below.from(), row.from() + Gantt::rowHeight);
}

TEST_F(RowPacking, PacksHiddenRowsAndRowsWhileLayoutIsSuspended) {
  add('A', 1, 9), add('B', 2, 9), add('C', 10, 19);
  row.setHiddenFlag(true);
  chart.getRaster().updateBandWidth(&row);
  EXPECT_TRUE(hasOverlappingObjects(chart, row));
  optimizeRowBand(chart, row);
  EXPECT_EQ(subRows(), "AC|B");
  EXPECT_EQ(row.extent(), 0);
  row.setHiddenFlag(false);
  chart.getRaster().updateBandWidth(&row);
  // The last sub-row has its 220 for the bar and half a gap of 200 above it.
  EXPECT_EQ(subRowsOf(row)[1]->extent(), 320);

  gantt.chart.set(ChartAttr::layoutOn, false);
  add('D', 3, 12);
  optimizeRowBand(chart, row);
  gantt.chart.set(ChartAttr::layoutOn, true);
  EXPECT_EQ(subRows(), "AC|B|D");
  EXPECT_EQ(row.extent(), 3 * 220 + 2 * 200);
}

TEST_F(RowPacking, LinksFollowTheirBars) {
  const auto first = add('A', 1, 9), second = add('B', 5, 20);
  const auto link = gantt.addLink(first, second);
  const auto middleOf = [&](Handle node) {
    return along(barOf(gantt, node).getBoundingBox(), Axis::y).middle() / Gantt::pixel;
  };
  for (const RoutingKind kind : {RoutingKind::byChart, RoutingKind::bands}) {
    SCOPED_TRACE(int(kind));
    link.set(ChartLinkAttr::routingKind, kind);
    unoptimizeRowBand(chart, row);
    EXPECT_EQ(subRows(), "AB");
    optimizeRowBand(chart, row);
    EXPECT_EQ(subRows(), "A|B");
    const auto line = gantt.paint().boxOf(Gantt::linkColor);
    ASSERT_TRUE(line);
    // Packing moves the second bar down, so the link must be routed anew to end at the middle of
    // each bar.
    EXPECT_NEAR(line->top, middleOf(first), 1);
    EXPECT_NEAR(line->bottom, middleOf(second), 1);
  }
}

TEST_F(RowPacking, AnEmptiedSubRowKeepsItsHeightOnlyWhileRowLayoutIsOff) {
  add('A', 1, 9);
  const auto second = add('B', 2, 9), third = add('C', 3, 9);
  optimizeRowBand(chart, row);
  const int32_t height = row.extent();
  chart.barSettings.rowLayoutActive = false;
  third.set(ChartNodeAttr::placeAt, 0);
  // The trailing separator stands for a third sub-row that is empty but still there.
  EXPECT_EQ(subRows(), "A|B|");
  EXPECT_GE(row.extent(), height);
  chart.barSettings.rowLayoutActive = true;
  second.set(ChartNodeAttr::placeAt, 0);
  // With row layout on again, one empty sub-row is left rather than two.
  EXPECT_EQ(subRows(), "A|");
}

TEST_F(RowPacking, NewBarsGoAboveBelowOrBetweenByTheirCodes) {
  const auto cell = gantt.cell(Gantt::timeColumn, 2);
  const auto place = [&](char name, int code) {
    const auto node = gantt.addBar(3, 1, 2).set(ChartNodeAttr::subRowCode, code);
    // The bar is looked up after the move into row 2, as its address then is the one that subRows
    // will meet.
    names[&barOf(gantt, node.set(ChartNodeAttr::placeAt, cell))] = name;
  };
  place('U', SubRowCode::ownRowBelow), place('T', SubRowCode::ownRowAbove);
  place('A', SubRowCode::automatic), place('B', 7), place('V', SubRowCode::ownRowBelow);
  // These bars all span days 1 to 2 and yet A and B share a sub-row: on arrival the codes decide,
  // not the overlaps.
  EXPECT_EQ(subRows(), "T|AB|UV");
}

TEST_F(RowPacking, FindsTheRowsWhoseBarsOverlap) {
  add('A', 1, 9, 4), add('B', 5, 12, 4), add('T', 1, 12, SubRowCode::firstRow), add('M', 3, 3);
  // A and B overlap from 5 to 9 but have the same code, T has a fixed place, and M has no length.
  EXPECT_FALSE(hasOverlappingObjects(chart, row)) << "clusters, fixed bars and milestones";
  add('C', 12, 15);
  EXPECT_TRUE(hasOverlappingObjects(chart, row)) << "touching";
  gantt.addBar(4, 1, 5), gantt.addBar(4, 2, 6);
  YcBand* const last = findOverlapRow(chart, Placement::atEnd);
  EXPECT_EQ(findOverlapRow(chart, Placement::atStart), &row);
  EXPECT_EQ(findOverlapRow(chart, Placement::after, &row), last);
  EXPECT_EQ(findOverlapRow(chart, Placement::before, last), &row);
  EXPECT_EQ(findOverlapRow(chart, Placement::before, &row), nullptr);
}

}  // namespace
}  // namespace engine
