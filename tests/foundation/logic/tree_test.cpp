#include "foundation/logic/tree.h"

#include <gtest/gtest.h>

#include <functional>

#include "foundation/error_code.h"
#include "foundation/logic/letters.h"
#include "foundation/logic/net.h"
#include "foundation/round_trip.h"

namespace foundation {
namespace {

// R(A(DE)BC), the links of A and D with objects.
class KlTreeTest : public testing::Test {
 protected:
  KlTreeTest() { letters_.link(tree_, "RAx ADy AE RB RC"); }
  KlObject* at(char letter) const { return letters_[letter]; }

  Letters letters_;
  Local<KlTree> tree_;
};

TEST_F(KlTreeTest, Changes) {
  const std::string before = "R>ABC A>DEx Dy E B C";
  ASSERT_EQ(shown(tree_), before);
  const struct {
    const char* what;
    std::function<int(KlTree&)> change;
    int result;
    std::string after;
  } cases[] = {
      {"remove a leaf", [&](auto& t) { return t.removeNodeObj(at('B')); }, 0, "R>AC A>DEx Dy E C"},
      {"children take the place of their parent", [&](auto& t) { return t.removeNodeObj(at('A')); },
       0, "R>DEBC Dy E B C"},
      {"children of a root become roots", [&](auto& t) { return t.removeNodeObj(at('R')); }, 0,
       "A>DE Dy E B C"},
      {"remove none", [&](auto& t) { return t.removeNodeObj(at('Z')); }, -1, before},
      {"link to a child with a parent",
       [&](auto& t) { return t.addLink(at('B'), at('D'), nullptr); }, -1, before},
      {"link from a descendant to the root",
       [&](auto& t) { return t.addLink(at('D'), at('R'), nullptr); }, -1, before},
      {"link to itself", [&](auto& t) { return t.addLink(at('R'), at('R'), nullptr); }, -1, before},
      {"a new parent for the root", [&](auto& t) { return t.addPre(at('R'), at('Z'), at('U')); }, 0,
       "R>ABCu A>DEx Dy E B C Z>R"},
      {"a new parent for a child", [&](auto& t) { return t.addPre(at('A'), at('Z'), nullptr); }, -1,
       before},
      {"a known object as new parent", [&](auto& t) { return t.addPre(at('R'), at('B'), nullptr); },
       -1, before},
      {"a new child", [&](auto& t) { return t.addSuc(at('B'), at('Z'), at('U')); }, 0,
       "R>ABC A>DEx Dy E B>Z C Zu"},
      {"a child moves", [&](auto& t) { return t.addSuc(at('B'), at('D'), at('U')); }, 0,
       "R>ABC A>Ex Du E B>D C"},
      {"a child moves to the end", [&](auto& t) { return t.addSuc(at('R'), at('A'), nullptr); }, 0,
       "R>BCA A>DE Dy E B C"},
      {"a child below itself", [&](auto& t) { return t.addSuc(at('D'), at('A'), nullptr); }, -1,
       before},
      {"move after", [&](auto& t) { return t.addAfter(at('B'), at('D'), at('U')); }, 0,
       "R>ABDC A>Ex Du E B C"},
      {"move before, among siblings",
       [&](auto& t) { return t.addBefore(at('A'), at('C'), at('U')); }, 0, "R>CAB A>DEx Dy E B Cu"},
      {"new before", [&](auto& t) { return t.addBefore(at('A'), at('Z'), nullptr); }, 0,
       "R>ZABC A>DEx Dy E B C Z"},
      {"new beside a root", [&](auto& t) { return t.addAfter(at('R'), at('Z'), nullptr); }, 0,
       "R>ABC A>DEx Dy E B C Z"},
      {"beside its descendant", [&](auto& t) { return t.addAfter(at('D'), at('A'), nullptr); }, -1,
       before},
      {"beside itself", [&](auto& t) { return t.addAfter(at('D'), at('D'), nullptr); }, -1, before},
      {"insert the root above", [&](auto& t) { return t.insertBefore(at('D'), at('R'), nullptr); },
       -1, before},
      {"insert a root",
       [&](auto& t) { return t.addNode(at('Z')) + t.insertBefore(at('D'), at('Z'), at('U')); }, 0,
       "R>ABC A>ZDEx Dy E B C Zu"},
      {"remove a link", [&](auto& t) { return t.removeLinkObj(at('R'), at('A'), nullptr); }, 0,
       "R>BC A>DE Dy E B C"},
      {"remove a link of others",
       [&](auto& t) { return t.removeLinkObj(at('R'), at('D'), at('Y')); }, -1, before},
      {"move a link",
       [&](auto& t) { return t.moveLinkObj(at('A'), at('B'), at('D'), at('D'), at('Y')); }, 0,
       "R>ABC A>Ex Dy E B>D C"},
  };
  for (const auto& c : cases) {
    Local<KlTree> tree;
    tree_.copyTo(tree);
    EXPECT_EQ(c.change(tree), c.result) << c.what;
    EXPECT_EQ(shown(tree), c.after) << c.what;
  }
}

TEST_F(KlTreeTest, FindsParentsAndSiblings) {
  EXPECT_EQ(tree_.getPreObj(at('D'), 0), at('A'));
  EXPECT_EQ(tree_.getPreObj(at('R'), 0), nullptr);
  EXPECT_EQ(tree_.getLink(at('A'), at('D')), at('Y'));
  EXPECT_EQ(tree_.getLink(at('R'), at('D')), nullptr);
  EXPECT_EQ(tree_.peekFirstSuc(at('R')), at('A'));
  EXPECT_EQ(tree_.peekLastSuc(at('R')), at('C'));
  EXPECT_EQ(tree_.getNumLinks(at('A'), at('D')), 1);
  EXPECT_EQ(tree_.getNumLinks(at('A'), at('E')), 0);
  EXPECT_EQ(tree_.getNextSibling(at('A')), at('B'));
  EXPECT_EQ(tree_.getNextSibling(at('C')), nullptr);
  EXPECT_EQ(tree_.getPrevSibling(at('A')), nullptr);
  EXPECT_EQ(tree_.getPrevSibling(at('C')), at('B'));
  EXPECT_EQ(tree_.getNextSibling(at('R')), nullptr);
  EXPECT_EQ(tree_.getFirstLeaf(at('R')), at('D'));
  EXPECT_EQ(tree_.getLastLeaf(at('R')), at('C'));
  EXPECT_TRUE(tree_.isDescendantOf(at('D'), at('R')));
  EXPECT_FALSE(tree_.isDescendantOf(at('D'), at('D')));
  EXPECT_FALSE(tree_.isDescendantOf(at('D'), at('B')));
  EXPECT_EQ(tree_.getRootOrAdd(at('D')), at('R'));
  EXPECT_EQ(tree_.getRootOrAdd(at('R')), nullptr);
  EXPECT_EQ(tree_.getRootOrAdd(at('Z')), nullptr);
  EXPECT_NE(tree_.findNode(at('Z')), nullptr);
}

TEST_F(KlTreeTest, CopiesParts) {
  Local<KlTree> whole, part;
  whole.copyFrom(tree_);
  EXPECT_EQ(shown(whole), shown(tree_));
  tree_.copySubtreeTo(at('A'), part);
  EXPECT_EQ(shown(part), "A>DE Dy E");
  tree_.removeNodesOf(part);
  EXPECT_EQ(shown(tree_), "R>BC B C");

  Local<KlNet> net;  // with a node that has two parents
  letters_.link(net, "AB AC BD CD");
  Local<KlTree> ofNet;
  ofNet.copyFrom(net);
  EXPECT_EQ(shown(ofNet), "A>BC B D C>D");
}

TEST_F(KlTreeTest, ComesBackFromArchives) {
  for (const ArchiveForm form : {ArchiveForm::text, ArchiveForm::binary}) {
    const Ref<KlTree> loaded = roundTrip<KlTree>(&tree_, form);
    EXPECT_EQ(shown(*loaded), shown(tree_));
    const KlInteger below('D'), root('R');
    EXPECT_TRUE(loaded->isDescendantOf(&below, &root));
  }
}

TEST(KlTree, BelievesTheChildrenInAFile) {
  const Letters letters;
  Local<KlTree> tree;
  letters.link(tree, "AB CD");
  const std::string data = objectData(&tree, ArchiveForm::text);
  const auto load = [&](std::string_view old, std::string_view changed) {
    std::string damaged = data;
    return loadText<KlTree>(damaged.replace(damaged.find(old), old.size(), changed));
  };
  EXPECT_EQ(shown(*load("@15,@10,~", "@15,@10,@14,")), shown(tree));       // C lists B as well
  EXPECT_EQ(shown(*load("@11,@14,~", "@11,~~")), shown(tree));             // A does not list B
  EXPECT_EQ(errorOf([&] { load("@11,@14,~~", "@11,@14,~@14,"); }), 1053);  // B is A's parent
}

}  // namespace
}  // namespace foundation
