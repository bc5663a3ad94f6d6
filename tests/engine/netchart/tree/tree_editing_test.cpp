/*
 * Checks how a tree chart follows edits: inserting, removing, cutting and pasting nodes,
 * collapsing, suppressing and piling them. A scene is edited through the client and its cells or
 * picture are compared with the expected tree, often one built afresh. Edits only note that a new
 * layout is due; it runs when somebody reads or paints something that depends on it. Several tests
 * rely on this delay, which also means that a failed layout is reported to a later reader and not
 * by the edit that caused it.
 */
#include <gtest/gtest.h>

#include <functional>

#include "engine/core/chart/chart.h"
#include "engine/core/project/placing.h"
#include "support/pane.h"
#include "support/tree_scene.h"
#include "vocabulary/data.h"

namespace support {
namespace {

// Every case starts from a new scene, as the insertions would add up otherwise. After the root R
// means a new root, which has to stand to the right of R's whole tree, S included.
TEST(TreeEditing, InsertsAtEachPlace) {
  const struct {
    TreePlace place;
    const char* reference;
    const char* cells;
  } cases[] = {
      {TreePlace::firstChild, "R", "L R S / N A B"},
      {TreePlace::lastChild, "R", "L R S / A B N"},
      {TreePlace::before, "B", "L R S / A N B"},
      {TreePlace::after, "R", "L R S N / . A B"},
      {TreePlace::leftChild, "L", "N L R S / . . A B"},
      {TreePlace::rightChild, "B", "L R S / . A B N"},
  };
  for (const auto& c : cases) {
    TreeScene scene("R(<L A B >S)");
    check(scene.tryInsert("N", c.place, c.reference));
    EXPECT_EQ(scene.cells(), c.cells) << int(c.place);
  }
}

// R has both side children already. L and S, being side children, take neither siblings nor normal
// children, and A cannot have a left child because it stands in a list. The cases share one scene,
// so a refused insertion that left something behind would show in the checks at the end.
TEST(TreeEditing, RefusesWithoutAChange) {
  TreeScene scene("R(<L V*(A) >S)");
  const std::string before = scene.cells();
  const struct {
    TreePlace place;
    const char* reference;
  } cases[] = {
      {TreePlace::leftChild, "R"},  {TreePlace::rightChild, "R"}, {TreePlace::rightChild, "L"},
      {TreePlace::leftChild, "S"},  {TreePlace::leftChild, "A"},  {TreePlace::lastChild, "L"},
      {TreePlace::firstChild, "S"}, {TreePlace::before, "L"},     {TreePlace::after, "S"},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(scene.tryInsert("N", c.place, c.reference), Result::badInsertMode) << c.reference;
  }
  // A is a descendant of R, so this link would close a circle.
  EXPECT_EQ(scene.tryInsert("R", TreePlace::lastChild, "A"), Result::nodeAboveItself);
  EXPECT_EQ(scene["R"].trySet(ChartNodeAttr::arrangement, TreeArrangement::vertical),
            Result::badInsertMode);
  EXPECT_EQ(scene.cells(), before);
  // The cells show the nodes that have a place; the count also covers the links: L, V and S.
  EXPECT_EQ(scene["R"].get(NodeAttr::childCount), 3);
  // V may have a left child although A may not, since V itself stands in a row and not in a list.
  // This comes last because it changes the scene.
  EXPECT_EQ(scene.tryInsert("N", TreePlace::leftChild, "V"), Result::ok);
}

// The children move up into the very position of X and follow the arrangement of their new parent:
// those of X* become normal children of R, and those of a node within R* become list members. If X
// was a root, they become roots.
TEST(TreeEditing, LetsChildrenTakeThePlaceOfADeletedNode) {
  const struct {
    const char* outline;
    const char* rest;
  } cases[] = {
      {"R(A X(B C) D)", "R(A B C D)"},
      {"X(A(B) C)", "A(B) C"},
      {"R(X*(A(B) C))", "R(A(B) C)"},
      {"R*(A X(B C) D)", "R*(A B C D)"},
      {"R(<X(<L) A)", "R(<L A)"},
      {"R(<L X(<M A))", "R(<L M A)"},  // a second left child is shown as a normal one
  };
  for (const auto& c : cases) {
    const TreeScene scene(c.outline);
    EXPECT_EQ(scene.faults(), "");
    check(scene["X"].remove());
    EXPECT_EQ(scene.cells(), TreeScene(c.rest).cells()) << c.outline;
    EXPECT_TRUE(scene.paint() == TreeScene(c.rest).paint()) << c.outline;
  }
}

// Nodes that are cut together stay joined even if the one between them is left behind: C goes up
// to R, while D, its child, becomes a child of A and comes back with it.
TEST(TreeEditing, CutsAndPastes) {
  const TreeScene scene("R(A*(C(D)) B >S)");
  EXPECT_EQ(scene.faults(), "");
  const auto paste = [&](const char* name, TreePlace place, const char* target) {
    return ycPasteNodes(scene.client, scene[name], int32_t(place), scene[target]);
  };
  const auto both = scene.project.create<CollectionAttr>(CollectionKind::ordered);
  for (const char* name : {"A", "D"}) check(ycAddToCltn(scene.client, both, scene[name], nullptr));
  check(ycCutNodes(scene.client, both));
  EXPECT_EQ(scene.cells(), "R S / C B");
  check(paste("A", TreePlace::lastChild, "B"));
  EXPECT_TRUE(scene.paint() == TreeScene("R(C B(A*(D)) >S)").paint());

  check(ycCutNodes(scene.client, scene["S"]));
  // S was cut as a right child and cannot return as a normal one, although C has no children by
  // now. The refusal must leave S in the cut state, or the next paste would fail.
  EXPECT_EQ(paste("S", TreePlace::lastChild, "C"), Result::badInsertMode);
  check(paste("S", TreePlace::rightChild, "C"));
  EXPECT_TRUE(scene.paint() == TreeScene("R(C(>S) B(A*(D)))").paint());
}

// Collapsing R hides B but may not forget its state: after R is expanded again, C remains hidden
// below B. E, inserted meanwhile, appears with its siblings.
TEST(TreeEditing, RemembersWhatWasCollapsedBelowACollapsedNode) {
  TreeScene scene("R(A(B(C)) D)");
  for (const char* name : {"B", "R"})
    scene[name].set(ChartNodeAttr::expansion, Expansion::collapsed);
  check(scene.tryInsert("E", TreePlace::lastChild, "R"));
  EXPECT_EQ(scene.cells(), "R");
  scene["R"].set(ChartNodeAttr::expansion, Expansion::expanded);
  EXPECT_EQ(scene.cells(), ". R / A D E / B");
}

TEST(TreeEditing, WorksOnASuppressedNodeToo) {
  TreeScene scene("R(A(C) B)");
  scene["A"].set(ChartNodeAttr::suppressed, true);
  check(scene.tryInsert("D", TreePlace::lastChild, "A"));
  for (const Expansion state : {Expansion::collapsed, Expansion::expanded}) {
    // Painting forces a layout between the changes; without it they would be put off and done in
    // one go.
    scene.paint();
    scene["A"].set(ChartNodeAttr::expansion, state);
  }
  scene["A"].set(ChartNodeAttr::suppressed, false);
  EXPECT_TRUE(scene.paint() == TreeScene("R(A(C D) B)").paint());
}

// Emptying the project removes the nodes and the pile but leaves the chart usable: it is as high
// as one that never had a node and accepts a new tree.
TEST(TreeEditing, StartsAfreshAfterAReset) {
  TreeScene scene("R(A B)");
  scene["A"].set(ChartNodeAttr::pile, scene.project.create<NodeAttr>(NodeKind::pile));
  EXPECT_EQ(scene.cells(), "R / A B");
  scene.project.set(ProjectAttr::empty);
  EXPECT_EQ(scene.cells(), "");
  EXPECT_EQ(scene.chart.get(ChartAttr::height), TreeScene().chart.get(ChartAttr::height));
  check(scene.tryInsert("S", TreePlace::lastChild));
  EXPECT_EQ(scene.cells(), "S");
}

// Each entry of the table is one way of looking that has to bring the pending layout about. The
// number printed on failure is its index.
TEST(TreeEditing, PutsTheLayoutOffUntilSomebodyLooks) {
  using Scene = const TreeScene&;
  const std::function<void(Scene)> looks[] = {
      [](Scene scene) { scene.paint(); },
      [](Scene scene) { scene.chart.set(ChartAttr::treeRebuildOn, false); },
      [](Scene scene) { scene["B"].get(ChartNodeAttr::isShown); },
      [](Scene scene) { scene["B"].set(ChartNodeAttr::liesInCell, false); },
      [](Scene scene) { scene.linkTo("B").get(ChartLinkAttr::startPort); },
      [](Scene scene) { scene["R"].trySet(ChartNodeAttr::changeRowOffset, 1); },
  };
  for (const auto& look : looks) {
    const TreeScene scene("R(A*(C) B X)");
    check(scene["X"].remove());
    check(ycCutNodes(scene.client, scene["C"]));
    check(ycPasteNodes(scene.client, scene["C"], int32_t(TreePlace::lastChild), scene["B"]));
    // An offset or a format for C does not need the layout and waits with the rest, and asking R
    // for its children leaves it waiting too.
    scene["C"].set(ChartNodeAttr::changeRowOffset, 1).set(ChartNodeAttr::format, scene.format);
    EXPECT_EQ(scene["R"].get(NodeAttr::childCount), 2);

    // Goes to the engine directly, because a question through the client might itself count as a
    // look. The four nodes are R, A, B and C.
    const auto& chart = scene.client.engineObject<engine::YcChart>(scene.chart);
    EXPECT_EQ(engine::collectShownChartNodes(chart).size(), 0u);
    look(scene);
    EXPECT_EQ(engine::collectShownChartNodes(chart).size(), 4u) << &look - looks;
  }
}

// The three offsets are accepted one by one, as nobody works out their sum of about 90'000 rows
// yet. The error goes to the reader of the height, and the picture stays that of the last good
// layout.
TEST(TreeEditing, TellsTheFirstWhoLooksThatTheLayoutHasFailed) {
  const TreeScene scene("R(A(B(C)))");
  const Picture before = scene.paint();
  for (const char* name : {"A", "B", "C"}) scene[name].set(ChartNodeAttr::changeRowOffset, 30'000);
  EXPECT_EQ(scene.chart.tryGet(ChartAttr::height), Result::tooManyBands);
  EXPECT_TRUE(scene.paint() == before);
}

// The chart goes while its first layout is still due. If it remained on the waiting list, the next
// layout would work on a chart that no longer exists.
TEST(TreeEditing, ForgetsTheLayoutOfAChartThatHasGone) {
  const TreeScene scene("R(A)");
  check(scene.chart.remove());
  EXPECT_EQ(scene.cellsOf(scene.project.create<ChartAttr>(ChartKind::tree)), "R / A");
}

// Without its link, A becomes the top of a tree of its own and moves to the right of R's, taking C
// along.
TEST(TreeEditing, KeepsASubtreeThatHasLostItsLinkOutOfTheWay) {
  TreeScene scene("R(A(C) B)");
  EXPECT_EQ(scene.cells(), "R / A B / C");
  check(scene.linkTo("A").remove());
  check(scene.tryInsert("D", TreePlace::firstChild, "R"));
  EXPECT_EQ(scene.cells(), "R . A / D B C");
  EXPECT_EQ(scene.faults(), "");
}

// X leaves the chart but stays in the project, so its children do not move up to R as they do
// after a deletion. A becomes a root instead, placed between R and S.
TEST(TreeEditing, MakesATreeOfWhatIsBelowANodeThatTheChartLacks) {
  TreeScene scene("R(X(A(C)) B) S");
  check(ycRemoveNode(scene.client, scene.chart, scene["X"]));
  check(scene.tryInsert("D", TreePlace::lastChild, "R"));
  EXPECT_EQ(scene.cells(), "R . A S / B D C");
  EXPECT_EQ(scene.faults(), "");
}

// Puts three of the four children of R into one pile; B stays outside. The scene has to be
// declared before the pile, since members are initialised in that order and the pile is created in
// the scene.
struct Pile : testing::Test {
  Pile() {
    for (const char* name : {"A", "C", "D"}) scene[name].set(ChartNodeAttr::pile, pile);
  }
  TreeScene scene{"R(A(E) B C D(F)) S(T)"};
  Object<NodeAttr> pile = scene.project.create<NodeAttr>(NodeKind::pile).in(scene.chart);
};

// Just the top member is shown, at its own place among the siblings and with its subtree. Turning
// goes round in a circle: 1 leads from A to C, and -2 from C past A to D.
TEST_F(Pile, ShowsOneMemberAndTurns) {
  EXPECT_EQ(scene.cells(), "R . S / A B T / E");
  EXPECT_EQ(pile.get(NodeAttr::pileMemberCount), 3);
  pile.set(NodeAttr::rotatePile, 1);
  EXPECT_EQ(scene.cells(), "R . S / B C T");
  pile.set(NodeAttr::rotatePile, -2);
  EXPECT_EQ(scene.cells(), "R . S / B D T / . F");
  pile.set(ChartNodeAttr::bringToPileTop, scene["B"])
      .set(ChartNodeAttr::bringToPileTop, scene["A"]);
  EXPECT_EQ(pile.get(NodeAttr::pileTop), scene["A"].handle);
}

// Reading A's format still gives its own, though the pile decides how the top looks. After the
// members have left, the picture must be that of a tree without piles, and the empty pile can be
// removed.
TEST_F(Pile, LendsItsFormatToItsTop) {
  const int32_t height = scene.chart.get(ChartAttr::height);
  EXPECT_EQ(scene["A"].get(ChartNodeAttr::format), scene.format.handle);
  pile.set(NodeAttr::pileMaxDepth, 1);
  EXPECT_LT(scene.chart.get(ChartAttr::height), height);
  for (const char* name : {"A", "C", "D"}) scene[name].set(ChartNodeAttr::pile, 0);
  EXPECT_TRUE(scene.paint() == TreeScene("R(A(E) B C D(F)) S(T)").paint());
  EXPECT_EQ(pile.remove(), Result::ok);
}

// T is a child of S and C one of R. The refusal must not take C out of its former pile.
TEST_F(Pile, TakesOnlySiblings) {
  const auto other = scene.project.create<NodeAttr>(NodeKind::pile);
  scene["T"].set(ChartNodeAttr::pile, other);
  EXPECT_EQ(scene["C"].trySet(ChartNodeAttr::pile, other), Result::notSiblings);
  EXPECT_EQ(scene["C"].get(ChartNodeAttr::pile), pile.handle);
}

// With A gone, C comes to the top and E takes A's place. Cutting D leaves one member, and removing
// the chart empties the pile.
TEST_F(Pile, LosesMembersThatLeaveTheTree) {
  check(scene["A"].remove());
  EXPECT_EQ(scene.cells(), ". R . S / E B C T");
  check(ycCutNodes(scene.client, scene["D"]));
  EXPECT_EQ(pile.get(NodeAttr::pileMemberCount), 1);
  check(scene.chart.remove());
  // The chart is gone, so the pile is asked without one.
  EXPECT_EQ(pile.in(0).get(NodeAttr::pileMemberCount), 0);
}

// Sets each state twice, first with the layout off and then with it on, so that the pane must
// repaint correctly both while the change waits and once it is carried out.
TEST(TreeEditing, RepaintsASuppressedNodeWhileTheLayoutWaits) {
  const TreeScene scene("R(A B)");
  Pane pane(scene.chart.create<ViewAttr>(ViewKind::chart), 300, 200);
  pane.update();
  for (const bool suppressed : {true, false}) {
    for (const bool layoutOn : {false, true}) {
      scene.chart.set(ChartAttr::layoutOn, layoutOn);
      scene["A"].set(ChartNodeAttr::suppressed, suppressed);
      EXPECT_TRUE(pane.hasNoTraces()) << suppressed << layoutOn;
    }
  }
}

}  // namespace
}  // namespace support
