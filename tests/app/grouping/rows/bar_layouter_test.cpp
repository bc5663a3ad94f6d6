/*
 * Loads small charts through a fixture and checks in which row each node comes to lie after
 * packing, sorting, adding, renaming, dragging and deleting. Several tests compare plan.rows(),
 * one string for each row, where nodes that share a row are joined by a plus. Others compare whole
 * pictures or the box around one colour. The last test leaves rows aside and checks a collection
 * of nodes that outlives one of its members.
 */
#include "app/grouping/rows/bar_layouter.h"

#include <gtest/gtest.h>

#include "app/grouping/rows/filtered_collection.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/nodes/arrangement.h"
#include "app/model/chart/nodes/node_placement.h"
#include "app/model/chart/raster/diagram_rows.h"
#include "support/app/chart_fixture.h"
#include "wrapper/grids.h"

namespace app {
namespace {

using Rows = std::vector<std::string>;
using support::ChartFixture;

// A ends at 10 where C starts, and B ends at 15 where E starts, so each pair can share a row. D
// overlaps both B and C and needs a third one.
const std::vector<support::Task> kFiveBars{
    {u"A", 1, 10}, {u"B", 5, 15}, {u"C", 10, 20}, {u"D", 12, 13}, {u"E", 15, 16}};

// Sorting by 3/D goes by the end in falling order: 20, 16, 15, 13, 10 gives C, E, B, D, A.
TEST(BarLayouter, LaysNodesOutAsConfigured) {
  const struct {
    TextView changes;
    Rows rows;
  } cases[] = {
      {u"", {"A", "B", "C", "D", "E"}},
      {u"[LayoutAttributes]\nBarInitialPositioning=RY_BP_OPTIMIZED_FROMTOP", {"A+C", "B+E", "D"}},
      {u"[LayoutAttributes]\nBarInitialPositioning=RY_BP_OPTIMIZED_FROMBOTTOM",
       {"D", "B+E", "A+C"}},
      {u"[NodeLevel_1]\nName=NodeLevel\nSortGroupsBy=YES:3/D", {"C", "E", "B", "D", "A"}},
  };
  for (const auto& c : cases) {
    ChartFixture plan(c.changes);
    plan.load(kFiveBars);
    EXPECT_EQ(plan.rows(), c.rows) << toUtf8(c.changes);
    EXPECT_EQ(plan.view.errors, Rows{});
  }
}

TEST(BarLayouter, SortedRowsLookAsIfLoadedInThatOrder) {
  // These links keep clear of each other.
  constexpr TextView kLook = u"[GraphicAttributes]\nBARLinkRoutingType=YC_IN_BANDS";
  const std::vector<ChartFixture::Link> links{{u"A", u"C"}, {u"B", u"C"}, {u"A", u"D"}};
  ChartFixture sorted(kLook);
  sorted.load(kFiveBars, links);
  // With no order configured or passed, the call returns false. Sorting by 1/D then gives E to A,
  // the order in which the second chart is loaded.
  EXPECT_FALSE(sortNodes(sorted.chart()));
  EXPECT_TRUE(sortNodes(sorted.chart(), u"1/D"));
  ChartFixture loaded(kLook);
  loaded.load({kFiveBars.rbegin(), kFiveBars.rend()}, links);
  EXPECT_EQ(sorted.rows(), loaded.rows());
  EXPECT_TRUE(areSame(sorted.picture(), loaded.picture()));
}

TEST(BarLayouter, ANewNodeJoinsSortedRowsAsIfAllWereSorted) {
  constexpr TextView kByName = u"[NodeLevel_1]\nName=NodeLevel\nSortGroupsBy=YES:1/D";
  ChartFixture plan(kByName);
  plan.load(kFiveBars);
  // F is placed by its name BB, between C and B, and not by its id.
  plan.load({{.id = u"F", .name = u"BB"}});
  EXPECT_EQ(plan.rows(), (Rows{"E", "D", "C", "F", "B", "A"}));
  // What has changed meanwhile, or was dragged, finds its place again with the next.
  plan.updateNode(support::Task{.id = u"E", .name = u"AA"});
  // Neither the new name of E nor this move makes the rows sort themselves, so both nodes stay out
  // of order until the next load.
  plan.chart().placement().moveNodeToRow(plan.node(u"A"), plan.chart().rows().getFirstDiagramRow(),
                                         Placement::before);
  EXPECT_EQ(plan.rows(), (Rows{"A", "E", "D", "C", "F", "B"}));
  // Loading sorts everything again by falling name: Z, D, C, C, BB, B, AA, A. Of the two named C,
  // the older one stays ahead.
  plan.load({{.id = u"G", .name = u"C"}, {.id = u"H", .name = u"Z"}});
  EXPECT_EQ(plan.rows(), (Rows{"H", "D", "C", "G", "F", "B", "E", "A"}));
}

TEST(BarLayouter, KeepsALineBelowEveryFewNodes) {
  ChartFixture plan(u"[NodeLevel_1]\nName=NodeLevel\nBarNodeSeparationLines=YES:2");
  // Gives one mark for each diagram row from the top, an underscore where a line lies at the row's
  // end.
  const auto lines = [&] {
    std::string marks;
    const DiagramRows& rows = plan.chart().rows();
    for (int row = rows.getFirstDiagramRow(); row <= rows.getLastDiagramRow(); ++row) {
      marks += rows.band(row).get(BandAttr::separators) == SeparatorKind::atEnd ? '_' : '.';
    }
    return marks;
  };
  plan.load(kFiveBars);
  EXPECT_EQ(lines(), "._._.");
  // The rows are counted afresh once B has gone: the lines were below B and D and are now below C
  // and E.
  plan.deleteNode(u"B");
  EXPECT_EQ(lines(), "._._");
  hideNodeSeparationLines(plan.chart());
  EXPECT_EQ(lines(), "....");
}

TEST(NodeGrids, LieOverTheRowOfTheirNodeAndGoWithIt) {
  constexpr uint32_t kRed = 0xFF0000;
  ChartFixture plan(
      u"[DateLine_1]\nName=Due\nVisible=YES\nDateField=3\nLineType=YC_SOLID\nLineThickness=2\n"
      u"LineColor=RGB(255,0,0)\nDrawingPriority=100\n"
      u"[NodeLevel_1]\nName=NodeLevel\nDateLine=Due\nDateLineVisible=YES");
  plan.load({{u"A", 1, 10}, {u"B", 1, 20}});
  ASSERT_EQ(plan.node(u"B").getGridAndLineBases(GridAndLineType::dateLine).size(), 1u);
  // With both nodes the box reaches from A's line at 10 to B's at 20 and over two rows.
  const auto both = plan.picture().boxOf(kRed);
  ASSERT_TRUE(both);

  // B moves up into the first row. Its line keeps its date, so the right edge and the top stay,
  // while the box shrinks to the width of one line and half the height.
  plan.deleteNode(u"A");
  const auto one = plan.picture().boxOf(kRed);
  ASSERT_TRUE(one);
  EXPECT_EQ(one->right, both->right);
  EXPECT_LT(one->right - one->left, 4);
  EXPECT_EQ(one->top, both->top);
  EXPECT_NEAR(one->bottom - one->top, (both->bottom - both->top) / 2, 2);
}

TEST(FilteredCollection, HoldsEachOnceAndPassesOverWhatHasGone) {
  ChartFixture plan;
  plan.load(kFiveBars);
  RyFilteredDCUserCollection nodes;
  for (const TextView id : {u"C", u"A", u"C", u"B", u"D"}) nodes.addDCUser(plan.node(id));
  // Taking A out and adding it again puts it behind D, and doing so repeatedly leaves it there
  // just once.
  for (int round = 0; round < 10; ++round) {
    nodes.removeDCUser(plan.node(u"A"));
    nodes.addDCUser(plan.node(u"A"));
  }
  plan.deleteNode(u"B");
  // F arrives after B has gone and must not be counted in B's place.
  plan.load({{u"F"}});
  EXPECT_EQ(nodes.items<RyLogicNode>(),
            (std::vector{&plan.node(u"C"), &plan.node(u"D"), &plan.node(u"A")}));
  EXPECT_TRUE(nodes.contains(plan.node(u"A")));
  EXPECT_FALSE(nodes.contains(plan.node(u"F")));
}

}  // namespace
}  // namespace app
