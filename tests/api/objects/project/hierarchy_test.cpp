/*
 * Checks how nodes enter, leave and move within a tree: insertion, cutting and pasting, deletion
 * and ordering by level. Trees are written and compared as text, where A(BC) is a node A with the
 * children B and C. Insertions and pastes go through two helpers that return the result code, so a
 * test can demand success or compare a refusal. After changes that succeed, some tests also walk
 * the tree and check the links between parents and children.
 */
#include <gtest/gtest.h>

#include "support/plan.h"
#include "vocabulary/selector.h"

namespace support {
namespace {

class Hierarchy : public testing::Test {
 protected:
  // A reference of 0 means the top level, which works for the first and last child but not for a
  // place before or after a node.
  int insert(char node, TreePlace place, Handle reference) {
    return ycInsertNode(client, plan.node(node), int32_t(place), reference);
  }
  int paste(char node, TreePlace place, Handle target) {
    return ycPasteNodes(client, plan.node(node), int32_t(place), target);
  }
  // Every parent and child have a link that knows them as its ends.
  void expectLinksBelow(Handle top) {
    const auto parent = client.object<NodeAttr>(top);
    // The recursion ends at nodes with a child count of 0.
    for (int i = 0; i < parent.get(NodeAttr::childCount); ++i) {
      const Handle child = parent.get(NodeAttr::child[i]);
      Handle link = 0;
      check(ycGetLinkHandle(client, parent, child, int32_t(Walk::first), &link));
      EXPECT_EQ(client.object<LinkAttr>(link).get(LinkAttr::predecessor), top);
      EXPECT_EQ(client.object<LinkAttr>(link).get(LinkAttr::successor), child);
      expectLinksBelow(child);
    }
  }

  Client client;
  Plan plan{client};
};

TEST_F(Hierarchy, InsertsAtEachPlace) {
  plan.addTree("A(B)");
  // Below A the order grows from CB to CDB and CEDB; F and G then go below B, and H lands in front
  // of A at the top.
  check(insert('C', TreePlace::firstChild, plan.node('A')));
  check(insert('D', TreePlace::before, plan.node('B')));
  check(insert('E', TreePlace::after, plan.node('C')));
  check(insert('F', TreePlace::leftChild, plan.node('B')));
  check(insert('G', TreePlace::rightChild, plan.node('B')));
  check(insert('H', TreePlace::firstChild, 0));
  EXPECT_EQ(plan.tree(), "HA(CEDB(FG))");
  expectLinksBelow(plan.node('A'));

  // Levels count from 1 at the top, so F below B below A is on 3, while the depth of A counts just
  // the two levels beneath it.
  EXPECT_EQ(plan.node('F').get(NodeAttr::level), 3);
  EXPECT_EQ(plan.node('A').get(NodeAttr::subtreeDepth), 2);
  EXPECT_EQ(plan.node('E').get(NodeAttr::previousSibling), plan.node('C'));
  EXPECT_EQ(plan.node('B').get(NodeAttr::nextSibling), 0);
  EXPECT_EQ(plan.node('B').get(NodeAttr::parent), plan.node('A'));
  // A missing parent is an error, unlike a missing sibling, which reads as 0.
  EXPECT_EQ(plan.node('A').tryGet(NodeAttr::parent), Result::noParent);
  EXPECT_EQ(plan.node('A').get(NodeAttr::kind), NodeKind::inTree);
}

TEST_F(Hierarchy, RefusedInsertionsChangeNothing) {
  plan.addTree("A(B)");
  Plan other(client);
  // A is already above B, so this would close a circle.
  EXPECT_EQ(insert('A', TreePlace::lastChild, plan.node('B')), Result::nodeAboveItself);
  EXPECT_EQ(insert('C', TreePlace::lastChild, plan.node('C')), Result::nodeAboveItself);
  EXPECT_EQ(insert('B', TreePlace::lastChild, 0), Result::nodeInTreeAlready);
  EXPECT_EQ(insert('C', TreePlace::before, 0), Result::badInsertMode);
  EXPECT_EQ(insert('C', TreePlace{7}, plan.node('A')), Result::badInsertMode);
  EXPECT_EQ(insert('C', TreePlace::lastChild, other.node('X')), Result::foreignObject);
  EXPECT_EQ(plan.tree(), "A(B)");
  // The refused node has not been drawn into the tree by any of the attempts.
  EXPECT_EQ(plan.node('C').get(NodeAttr::kind), NodeKind::standard);
}

TEST_F(Hierarchy, CutNodesKeepTheirNearestAncestorAndComeBackInOrder) {
  plan.addTree("A(B(C(D))E)T(U)");
  // C is not cut and moves up to A. On the clipboard D hangs below B, its nearest ancestor that
  // was cut too, and E stands alone because A stayed.
  check(ycCutNodes(client, plan.collect("D E B")));
  EXPECT_EQ(plan.tree(), "A(C)T(U)");
  EXPECT_EQ(plan.tree(plan.node('B')), "D");
  // A second cut adds to the clipboard without replacing the first.
  check(ycCutNodes(client, plan.node('C')));

  // Naming D brings back everything from its cut, B(D) and E, in the old order. C belongs to the
  // other cut and has to be pasted by itself.
  check(paste('D', TreePlace::firstChild, plan.node('T')));
  EXPECT_EQ(plan.tree(), "AT(B(D)EU)");
  check(paste('C', TreePlace::before, plan.node('A')));
  EXPECT_EQ(plan.tree(), "CAT(B(D)EU)");
  expectLinksBelow(plan.node('T'));
}

TEST_F(Hierarchy, RefusedPastesLeaveTheClipboard) {
  plan.addTree("ABC");
  check(ycCutNodes(client, plan.collect("B C")));
  EXPECT_EQ(paste('X', TreePlace::lastChild, 0), Result::nothingToPaste);
  EXPECT_EQ(paste('A', TreePlace::lastChild, 0), Result::notOnClipboard);
  // The target C is itself on the clipboard and so in no tree.
  EXPECT_EQ(paste('B', TreePlace::lastChild, plan.node('C')), Result::targetNotInTree);
  EXPECT_EQ(paste('B', TreePlace::before, 0), Result::badInsertMode);
  EXPECT_EQ(paste('B', TreePlace{7}, plan.node('A')), Result::badInsertMode);
  EXPECT_EQ(ycCutNodes(client, plan.node('X')), Result::badLinkKind);
  EXPECT_EQ(ycCutNodes(client, plan.project), Result::unsuitableObject);
  // B comes along with C in the old order, which shows that the refusals above lost nothing.
  check(paste('C', TreePlace::lastChild, 0));
  EXPECT_EQ(plan.tree(), "ABC");
}

TEST_F(Hierarchy, ChildrenTakeThePlaceOfADeletedNode) {
  plan.addTree("A(BC(DE)F)");
  // D and E move up between B and F, exactly where C was.
  check(plan.node('C').remove());
  EXPECT_EQ(plan.tree(), "A(BDEF)");
  expectLinksBelow(plan.node('A'));

  // Deletes through a selector that covers A and all that is below it.
  const auto subtree = plan.project.create<SelectorAttr>(SelectorKind::tree);
  check(subtree.trySet(int32_t(SelectorSource::node), plan.node('A')));
  check(subtree.trySet(int32_t(Criterion::subtree), 0));
  check(ycDeleteNode(client, subtree));
  EXPECT_EQ(plan.tree(), "");
}

TEST_F(Hierarchy, OrdersACollectionAndTellsTheLevelsInIt) {
  plan.addTree("A(B(C))D");
  plan.node('X');
  // X is in no tree and is sorted to the front.
  const auto nodes = plan.collect("D C X A").set(CollectionAttr::orderByHierarchy, plan.project);
  EXPECT_EQ(plan.namesOf(nodes), "X A C D");
  // B is not in the collection and is not counted, so C is on 2 here although it is on level 3 of
  // the tree.
  EXPECT_EQ(plan.node('C').get(NodeAttr::levelInCollection), 2);
  EXPECT_EQ(plan.node('D').get(NodeAttr::levelInCollection), 1);
}

}  // namespace
}  // namespace support
