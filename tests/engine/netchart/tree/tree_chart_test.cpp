/*
 * Checks where a tree chart puts its nodes and how it draws the links, lists, buttons and pages
 * around them. Most tests build a scene from an outline, change attributes or insert nodes, and
 * then compare the cells as text or the painted picture with that of a scene built afresh in the
 * final state. Some ask the scene for its faults, where an empty text means that none were found.
 * Others reach through the client to the engine's chart to look at levels and bands.
 */
#include "engine/netchart/tree/tree_chart.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "engine/raster/raster.h"
#include "support/link_scene.h"
#include "support/pages.h"
#include "support/tree_scene.h"
#include "vocabulary/client.h"
#include "vocabulary/field.h"
#include "vocabulary/highlight.h"
#include "vocabulary/identify.h"
#include "vocabulary/position.h"
#include "vocabulary/symbol.h"

namespace support {
namespace {

using engine::YcWBSChart;

// In the cells, a slash ends a row, a dot is an empty cell, and empty cells at the end of a row
// are left out. A parent stands over the middle of its children, and over the left one of two. In
// the third case A is in column 2 and B in column 4, so R gets column 3. List members stand one
// column to the right of their parent, each below the whole subtree of the one before.
TEST(TreeChart, GivesEachNodeItsCell) {
  const struct {
    const char* outline;
    const char* cells;
  } cases[] = {
      {"R(A B C)", ". R / A B C"},
      {"R(A B) S", "R . S / A B"},
      {"R(A(C D E) B)", ". . R / . A . B / C D E"},
      {"R*(A(C) B)", "R / . A / . . C / . B"},
      {"R(A*(D(E)) B C)", ". . . R / A . . B C / . D / . . E"},
      {"R(<L(<M) A >S(>T)) U", "M L R S T U / . . A"},
      {"R(<L A B C >S)", "L R S / A B C"},
      {"R*(A(B >S) C >T)", "R . . . T / . A . S / . . B / . C"},
  };
  for (const auto& c : cases) EXPECT_EQ(TreeScene(c.outline).cells(), c.cells) << c.outline;
}

// The second chart is created after the nodes and links, so it has to collect them from the
// project instead of following insertions.
TEST(TreeChart, ShowsTheTreeThatTheProjectHasAlready) {
  const TreeScene scene("R*(A B C) S");
  EXPECT_EQ(scene.cellsOf(scene.project.create<ChartAttr>(ChartKind::tree)), ". R . S / A B C");
}

TEST(TreeChart, AlignsAParentOverItsChildren) {
  const TreeScene scene("R(A B C)");
  scene["R"].set(ChartNodeAttr::parentAlignment, ParentAlignment::firstChild);
  EXPECT_EQ(scene.cells(), "R / A B C");
  scene["R"].set(ChartNodeAttr::parentAlignment, ParentAlignment::lastChild);
  EXPECT_EQ(scene.cells(), ". . R / A B C");
}

TEST(TreeChart, ShiftsASubtreeByItsOffset) {
  const TreeScene scene("R(A(D) B*(E F) C)");
  // An offset moves a normal child down but a list member to the right: A drops two rows and takes
  // D along, while E keeps its row and goes from column 3 to 4.
  scene["A"].set(ChartNodeAttr::changeRowOffset, 2);
  scene["E"].set(ChartNodeAttr::changeRowOffset, 1);
  EXPECT_EQ(scene.cells(), ". R / . B . . C / . . . E / A . F / D");
  // Offsets add up, and 2 - 3 would be below zero. The refusal leaves the 2 in place, so the -2
  // that follows brings A back to its normal row.
  EXPECT_EQ(scene["A"].trySet(ChartNodeAttr::changeRowOffset, -3), Result::badRowOffset);
  scene["A"].set(ChartNodeAttr::changeRowOffset, -2);
  EXPECT_EQ(scene.cells(), ". R / A B . . C / D . . E / . . F");

  const TreeScene lone("R(A)");
  const int32_t top = lone.boxOf("A").y1;
  lone["A"].set(ChartNodeAttr::changeRowOffset, 1);
  EXPECT_EQ(lone.boxOf("A").y1, top + 1000);  // an empty row has the default size

  // A step in a list should have the same width whether A comes first, follows a leaf or follows a
  // member with children of its own.
  for (const char* const outline : {"R*(A)", "R*(B A)", "R*(B(C) A)"}) {
    const TreeScene list(outline);
    for (int step = 0; step < 4; ++step) {
      const int32_t before = list.boxOf("A").x1;
      list["A"].set(ChartNodeAttr::changeRowOffset, 1);
      EXPECT_NEAR(list.boxOf("A").x1 - before, 300, 50) << outline << " step " << step;
    }
  }
}

// A list may be as high as the highest tree allows and then goes on in the next column. With 4
// levels, R and V take two and leave two rows for the list, so its five members fill three
// columns.
TEST(TreeChart, WrapsListsAtTheHeightOfItsHighestTree) {
  TreeScene scene("R(V*(A B C D E))");
  scene.chart.set(ChartAttr::wrapsLists, true);
  const auto& chart = scene.client.engineObject<YcWBSChart>(scene.chart);
  EXPECT_EQ(chart.getLevelCount(), 4);
  EXPECT_EQ(scene.cells(), "R / V / . A C E / . B D");

  // S alone is one level high and changes nothing. The chain S, T, U, W, X then has five levels,
  // which gives the list three rows and reduces it to two columns.
  check(scene.tryInsert("S", TreePlace::lastChild));
  EXPECT_EQ(chart.getLevelCount(), 4);
  for (const auto& [child, parent] : {std::pair{"T", "S"}, {"U", "T"}, {"W", "U"}, {"X", "W"}}) {
    check(scene.tryInsert(child, TreePlace::lastChild, parent));
  }
  EXPECT_EQ(scene.cells(), "R . . S / V . . T / . A D U / . B E W / . C . X");
}

// A, B and C have no links and are packed together, as near to a square as three nodes allow.
// Beside the trees they fill column by column (A over B, then C), above or below them row by row
// (A B, then C). The last case returns to an earlier setting, to show that nothing remains of the
// one in between.
TEST(TreeChart, PutsIsolatedNodesIntoASquare) {
  TreeScene scene("A R(S) B C");
  const struct {
    IsolatedNodes where;
    const char* cells;
  } cases[] = {
      {IsolatedNodes::left, "A C R / B . S"},       {IsolatedNodes::right, "R A C / S B"},
      {IsolatedNodes::above, "A B / C / R / S"},    {IsolatedNodes::below, "R / S / A B / C"},
      {IsolatedNodes::amongTrees, "A R B C / . S"}, {IsolatedNodes::right, "R A C / S B"},
  };
  for (const auto& c : cases) {
    scene.chart.set(ChartAttr::isolatedNodes, c.where);
    EXPECT_EQ(scene.cells(), c.cells);
  }
  // With a child, C is no longer isolated: it becomes a tree after R, and just A and B are left to
  // be packed.
  check(scene.tryInsert("D", TreePlace::lastChild, "C"));
  EXPECT_EQ(scene.cells(), "R C A / S D B");
}

// While the rebuild is off, neither the inserted B nor the loose node reaches the cells. Switching
// it on has to catch up with both. The loose node is removed again so that the result can be
// compared with a fresh R(B A).
TEST(TreeChart, WaitsWhileItsRebuildIsSuspended) {
  TreeScene scene("R(A)");
  scene.chart.set(ChartAttr::treeRebuildOn, false);
  check(scene.tryInsert("B", TreePlace::firstChild, "R"));
  const auto loose = scene.project.create<NodeAttr>(NodeKind::inTree).in(scene.chart);
  EXPECT_EQ(scene.cells(), "R / A");
  scene.chart.set(ChartAttr::treeRebuildOn, true);
  EXPECT_TRUE(loose.get(ChartNodeAttr::isShown));
  check(loose.remove());
  EXPECT_EQ(scene.cells(), "R / B A");
  EXPECT_TRUE(scene.paint() == TreeScene("R(B A)").paint());
}

// Unlike a suspended rebuild, these two switches let new nodes get their cells at once; sizes or
// routes catch up when the switch goes on again, and the picture must not show the difference.
TEST(TreeChart, LooksTheSameWhenItsLayoutOrRoutingWasSuspended) {
  for (const auto& suspension : {ChartAttr::layoutOn, ChartAttr::linkRoutingOn}) {
    TreeScene scene("R(A*(C))");
    scene.chart.set(suspension, false);
    check(scene.tryInsert("B", TreePlace::firstChild, "R"));
    check(scene.tryInsert("D", TreePlace::firstChild, "A"));
    EXPECT_EQ(scene.cells(), "R / B A / . . D / . . C");
    scene.chart.set(suspension, true);
    EXPECT_TRUE(scene.paint() == TreeScene("R(B A*(D C))").paint());
  }
}

TEST(TreeChart, RoutesEachKindOfLink) {
  const TreeScene scene("R(A B*(D) C >S)");
  const auto middle = [&](const char* name) {
    return (scene.boxOf(name).x1 + scene.boxOf(name).x2) / 2;
  };
  // B stands straight below R, so its link may not have a bend: its points share one x.
  for (const canvas::PointWd point : scene.pathTo("B")) EXPECT_EQ(point.x, middle("R"));
  EXPECT_EQ(scene.pathTo("A").front(), (canvas::PointWd{middle("R"), scene.boxOf("R").y2}));
  EXPECT_EQ(scene.pathTo("A").back(), (canvas::PointWd{middle("A"), scene.boxOf("A").y1}));
  EXPECT_EQ(scene.pathTo("S").front().x, scene.boxOf("R").x2);
  EXPECT_EQ(scene.pathTo("S").back().x, scene.boxOf("S").x1);

  // A list link starts at the trunk, whose offset runs across the parent's width: the default of
  // -100 is B's left edge and 0 its middle.
  EXPECT_EQ(scene.pathTo("D").front(), (canvas::PointWd{scene.boxOf("B").x1, scene.boxOf("B").y2}));
  EXPECT_EQ(scene.pathTo("D").back().x, scene.boxOf("D").x1);
  scene.chart.set(ChartAttr::trunkOffset, 0);
  EXPECT_EQ(scene.pathTo("D").front().x, middle("B"));
  // The list has to make way for the trunk, or the link could not reach D from the left.
  EXPECT_GT(scene.boxOf("D").x1, middle("B"));
}

// Tries the 16 pairs of sides on the link from R to C. Both ports are marked as fixed, so the
// routing must keep even those it would not choose itself, such as one leaving at the top of R.
TEST(TreeChart, JoinsAnyTwoPortsThatACallerFixes) {
  for (const int32_t start :
       {LinkScene::top, LinkScene::right, LinkScene::bottom, LinkScene::left}) {
    for (const int32_t end :
         {LinkScene::top, LinkScene::right, LinkScene::bottom, LinkScene::left}) {
      const TreeScene scene("R(A B C)");
      scene.linkTo("C")
          .set(ChartLinkAttr::startPort, start)
          .set(ChartLinkAttr::endPort, end)
          .set(ChartLinkAttr::startPortFixed, true)
          .set(ChartLinkAttr::endPortFixed, true);
      check(ycRouteLink(scene.client, scene.chart, scene.linkTo("C"), 0));
      // Just these three faults count here; odd ports may well force a route that has others.
      for (const char* fault : {"is not drawn", "misses its ports", "is askew"}) {
        EXPECT_EQ(scene.faults().find(fault), std::string::npos) << start << end << scene.faults();
      }
    }
  }
}

// A node moved to another cell stays there until the next layout, which fetches it back. A node
// that does not lie in a cell is left alone by the layout until it is put back.
TEST(TreeChart, LeavesAFreeNodeAloneAndFetchesBackOneThatWasMoved) {
  TreeScene scene("R(A B(C))");
  const auto cell = scene.chart.create<PositionAttr>(PositionKind::cell);
  // These band numbers put A into the first column, on the same row as C.
  check(ycSetPosition(scene.client, 0, cell, int(Coordinates::bandNumbers), 1, 5));
  scene["A"].set(ChartNodeAttr::placeAt, cell);
  EXPECT_EQ(scene.cells(), "R / . B / A C");
  EXPECT_EQ(scene.faults(), "");
  scene["C"].set(ChartNodeAttr::liesInCell, false);
  const canvas::RectWd free = scene.boxOf("C");

  // The insertion brings about the new layout: C's box must stay as it is, while A returns to the
  // row of its new sibling D.
  check(scene.tryInsert("D", TreePlace::firstChild, "R"));
  EXPECT_EQ(scene.boxOf("C"), free);
  EXPECT_EQ(scene.boxOf("A").y1, scene.boxOf("D").y1);
  scene["C"].set(ChartNodeAttr::liesInCell, true);
  check(scene["D"].remove());
  EXPECT_EQ(scene.cells(), "R / A B / . C");
}

// The links to A, B and C run down one trunk. The red of the link to C must show from the bottom
// of R onwards, even where the links to A and B cover the same stretch.
TEST(TreeChart, SharesATrunkBetweenTheHighlightsOfItsLinks) {
  TreeScene scene("R*(A C)");
  constexpr uint32_t red = 0xFF0000;
  const auto look = scene.chart.create<HighlightAttr>().set(
      HighlightAttr::lineColor, scene.client.get(ClientAttr::findColor[1], 0xFF000000 | red));
  scene.linkTo("C").set(ChartLinkAttr::addHilite, look);
  check(scene.tryInsert("B", TreePlace::after, "A"));
  EXPECT_NEAR(scene.paint().boxOf(red)->top, scene.boxOf("R").y2 / TreeScene::pixel, 1);
  // Routing a plain link of the same trunk again may not paint over the red part.
  check(ycRouteLink(scene.client, scene.chart, scene.linkTo("A"), 0));
  EXPECT_NEAR(scene.paint().boxOf(red)->top, scene.boxOf("R").y2 / TreeScene::pixel, 1);
  scene.linkTo("C").set(ChartLinkAttr::removeHilite, look);
  EXPECT_EQ(scene.paint().count(red), 0);
}

TEST(TreeChart, KeepsItsDistances) {
  const TreeScene scene("R(A*(C D) B)");
  // Without overlap the list starts to the right of A's end, which makes the third gap a measure
  // of the distances alone.
  scene.chart.set(ChartAttr::listColumnsOverlap, false);
  const auto gaps = [&] {
    return std::vector{
        scene.boxOf("A").y1 - scene.boxOf("R").y2, scene.boxOf("D").y1 - scene.boxOf("C").y2,
        scene.boxOf("C").x1 - scene.boxOf("A").x2, scene.boxOf("B").x1 - scene.boxOf("C").x2};
  };
  // Taken before the attributes are set, because the distances come on top of the gaps the chart
  // has anyway.
  const std::vector<int32_t> plain = gaps();
  const auto setAll = [&](int factor) {
    scene.chart.set(ChartAttr::parentRowDistance, 1000 * factor)
        .set(ChartAttr::listRowDistance, 400 * factor)
        .set(ChartAttr::treeColumnDistance, 70 * factor)
        .set(ChartAttr::listIndent, 5 * factor);
  };
  setAll(1);
  // The third gap grows by 75, as the column distance of 70 and the indent of 5 both lie between A
  // and its list.
  EXPECT_EQ(gaps(), (std::vector{plain[0] + 1000, plain[1] + 400, plain[2] + 75, plain[3] + 70}));
  setAll(0);
  EXPECT_EQ(gaps(), plain);
  scene.chart.set(ChartAttr::listColumnsOverlap, true);
  EXPECT_LT(scene.boxOf("C").x1, scene.boxOf("A").x2);
}

// W gets a format of its own, so that it alone grows while the other nodes keep their width.
TEST(TreeChart, KeepsTrunksOffAWideNodeSeveralColumnsBack) {
  const TreeScene scene("R(A(B*(W)) C) D*(E(F(G(H)) I))");
  const auto wide = scene.chart.create<FormatAttr>(FormatKind::node);
  wide.set(FormatAttr::layoutDefinition, u"[[$a]]");
  scene["W"].set(ChartNodeAttr::format, wide);
  scene.chart.set(ChartAttr::columnsOverlap, true).set(ChartAttr::showsExpandButtons, true);
  // Nine widths with two trunk offsets move W's edge and the trunks past each other in small
  // steps, since a clash may show at a few widths and not at others.
  for (int32_t width = 3000; width <= 7000; width += 500) {
    wide.field().set(FieldAttr::width, width);
    for (const int32_t trunkOffset : {0, 100}) {
      scene.chart.set(ChartAttr::trunkOffset, trunkOffset);
      EXPECT_EQ(scene.faults(), "") << width << " " << trunkOffset;
    }
  }
}

// The button of a list member sits where its branch leaves the trunk, so a click takes x from R's
// left edge and y from the end of the link. B has no children: a click there has no effect and
// names no node.
TEST(TreeChart, TogglesANodeAtItsButton) {
  const TreeScene scene("R*(A(C) B)");
  scene.chart.set(ChartAttr::showsExpandButtons, true);
  const auto view = scene.makeView(scene.chart);
  const auto clickBranchOf = [&](const char* name) {
    int32_t effect = 0;
    Handle node = 0;
    check(ycProcessClick(scene.client, view, ClickEvent::toggle,
                         scene.boxOf("R").x1 / TreeScene::pixel,
                         scene.pathTo(name).back().y / TreeScene::pixel, 0, &effect, &node));
    return std::pair{ClickEffect{effect}, node};
  };
  // Height in pixels of the black sign within a window of 5 by 5 around A's button: 1 for a minus,
  // more for a plus.
  const auto blackInButton = [&] {
    const int x = scene.boxOf("R").x1 / TreeScene::pixel,
              y = scene.pathTo("A").back().y / TreeScene::pixel;
    const auto sign = scene.paint().boxOf(0, {x - 2, y - 2, x + 2, y + 2});
    return sign->bottom - sign->top + 1;
  };
  EXPECT_EQ(blackInButton(), 1);  // a minus
  EXPECT_EQ(clickBranchOf("A"), std::pair(ClickEffect::collapsed, scene["A"].handle));
  EXPECT_EQ(scene.cells(), "R / . A / . B");
  EXPECT_GT(blackInButton(), 1);
  EXPECT_EQ(clickBranchOf("B"), std::pair(ClickEffect::none, Handle{0}));
  EXPECT_EQ(clickBranchOf("A").first, ClickEffect::expanded);
  EXPECT_EQ(scene.cells(), "R / . A / . . C / . B");
}

TEST(TreeChart, DrawsTheCallersSymbolsAsButtons) {
  const TreeScene scene("R*(A(C) B(D))");
  constexpr uint32_t red = 0xFF0000;
  const auto look = scene.chart.create<HighlightAttr>().set(
      HighlightAttr::lineColor, scene.client.get(ClientAttr::findColor[1], 0xFF000000 | red));
  const auto symbol = scene.project.create<SymbolAttr>(1).set(SymbolAttr::hilite, look);
  scene.chart.set(ChartAttr::showsExpandButtons, true).set(ChartAttr::collapsedSymbol, symbol);
  // Both nodes are still expanded, and just the symbol for collapsed ones was replaced, so there
  // is no red yet.
  EXPECT_EQ(scene.paint().count(red), 0);
  scene["B"].set(ChartNodeAttr::expansion, Expansion::collapsed);
  const auto button = scene.paint().boxOf(red).value();  // without the tip, which is softer
  EXPECT_NEAR((button.top + button.bottom) / 2, scene.pathTo("B").back().y / TreeScene::pixel, 2);
}

// A wrapped list takes several columns, and a page break between them would part some members from
// the top of their list. Its columns therefore form one group that ends at C, while S is a group
// by itself.
TEST(TreeChart, KeepsAListOnThePageOfItsTop) {
  const TreeScene scene("R(V*(A B C) S)");
  scene.chart.set(ChartAttr::wrapsLists, true);
  const auto& chart = scene.client.engineObject<YcWBSChart>(scene.chart);
  const auto columnOf = [&](const char* name) {
    return chart.getRaster().getBandAt(engine::Axis::column, scene.boxOf(name).x2);
  };
  // Compares addresses, as it has to be the very same band and not one that looks alike.
  EXPECT_EQ(&chart.getPageGroupEnd(*chart.getRaster().getBandAtIndex(engine::Axis::column, 1)),
            columnOf("C"));
  EXPECT_EQ(&chart.getPageGroupEnd(*columnOf("S")), columnOf("S"));
}

// Drawing single pages must not leave anything behind in the chart. The two pages have to differ
// first, which proves that the chart was really split.
TEST(TreeChart, IsTheSameAfterItsPagesWereDrawn) {
  const TreeScene scene("R(A*(B(C) D) E*(F G(H)) I(J K L M N) O*(P(Q(S))) T*(U V) W*(X Y))");
  scene.format.field(u"name").set(FieldAttr::width, 2500);
  const Picture before = scene.paint();
  newPageLayout(scene.chart);
  EXPECT_FALSE(previewPage(scene.chart, 1, 1) == previewPage(scene.chart, 1, 2));
  EXPECT_TRUE(scene.paint() == before);
}

// The second page has leaves only, so nothing may be drawn as far down as the lists of the first.
TEST(TreeChart, ListsLeaveNoLinesOnOtherPages) {
  const TreeScene scene(
      "Boss(Ann*(Abe Amy(Ada Alf) Bea) Ben*(Bob Bud(Bix Byz)) C D E F G H I J K L M)");
  newPageLayout(scene.chart).set(PageLayoutAttr::repeat, PageRepeat::edges);
  const auto lowestLine = [&](int column) {
    return previewPage(scene.chart, 1, column).boxOf(0x000000).value().bottom;
  };
  // The comparison below makes sense only if column 2 is the last page and holds the leaves; with
  // another split it would look at the wrong nodes.
  ASSERT_EQ(scene.chart.get(ChartAttr::pageColumns), 2);
  EXPECT_LT(lowestLine(2), lowestLine(1) - 50);
}

// Offsets add up along a branch, so C would lie about 90'000 rows down. They are set while the
// rebuild is off, which moves the failure to the moment it is switched on; the former layout must
// survive that.
TEST(TreeChart, StaysAsItIsWhenItWouldNeedTooManyBands) {
  const TreeScene scene("R(A(B(C)))");
  scene.chart.set(ChartAttr::treeRebuildOn, false);
  for (const char* name : {"A", "B", "C"}) scene[name].set(ChartNodeAttr::changeRowOffset, 30'000);
  EXPECT_EQ(scene.chart.trySet(ChartAttr::treeRebuildOn, true), Result::tooManyBands);
  EXPECT_TRUE(scene.paint() == TreeScene("R(A(B(C)))").paint());
}

}  // namespace
}  // namespace support
