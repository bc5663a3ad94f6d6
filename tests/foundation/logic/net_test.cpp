/*
 * Builds nets from short link texts, changes or queries them, and compares the result as text. In
 * that text a node shows its successors once each and, in small letters, the objects of the links
 * that lead to it. Queries must cope with circles, parallel links and long chains, and archives
 * must bring back the same net or be refused.
 */
#include "foundation/logic/net.h"

#include <gtest/gtest.h>

#include <functional>

#include "foundation/error_code.h"
#include "foundation/logic/letters.h"
#include "foundation/logic/tree.h"
#include "foundation/round_trip.h"

namespace foundation {
namespace {

class KlNetTest : public testing::Test {
 protected:
  KlObject* at(char letter) const { return letters_[letter]; }

  Letters letters_;
};

TEST_F(KlNetTest, Changes) {
  // 0 means done and -1 means nothing was changed. addLink needs both nodes in the net, while
  // addSuc and addPre add the missing one. moveLinkObj takes the old and new predecessor, then the
  // old and new successor. If another link still leads to the old successor, the new one goes
  // behind it, as in A>BCD; otherwise it takes its place, as in A>CD.
  const struct {
    const char* what;
    const char* before;
    std::function<int(KlNet&)> change;
    int result;
    std::string after;
  } cases[] = {
      {"a second link lists the successor once", "ABx",
       [&](auto& n) { return n.addLink(at('A'), at('B'), at('Y')); }, 0, "A>B Bxy"},
      {"and so does addSuc", "ABx", [&](auto& n) { return n.addSuc(at('A'), at('B'), at('Y')); }, 0,
       "A>B Bxy"},
      {"link to a stranger", "AB", [&](auto& n) { return n.addLink(at('A'), at('Z'), nullptr); },
       -1, "A>B B"},
      {"a new successor", "AB", [&](auto& n) { return n.addSuc(at('B'), at('Z'), at('X')); }, 0,
       "A>B B>Z Zx"},
      {"a new predecessor", "ABy", [&](auto& n) { return n.addPre(at('B'), at('Z'), at('X')); }, 0,
       "A>B Byx Z>B"},
      {"one of two links goes", "ABx ABy",
       [&](auto& n) { return n.removeLinkObj(at('A'), at('B'), at('X')); }, 0, "A>B By"},
      {"the last link goes", "ABx",
       [&](auto& n) { return n.removeLinkObj(at('A'), at('B'), at('X')); }, 0, "A B"},
      {"no such link", "ABx", [&](auto& n) { return n.removeLinkObj(at('A'), at('B'), at('Y')); },
       -1, "A>B Bx"},
      {"only the predecessor tells which", "AB CB",
       [&](auto& n) { return n.removeLinkObj(at('A'), at('B'), nullptr); }, 0, "A B C>B"},
      {"a node goes with its links", "ABx BCy CBu BB",
       [&](auto& n) { return n.removeNodeObj(at('B')); }, 0, "A C"},
      {"no node goes", "AB", [&](auto& n) { return n.removeNodeObj(at('Z')); }, 0, "A>B B"},
      {"a link to another successor comes behind the old one", "ABx ABy AD CE",
       [&](auto& n) { return n.moveLinkObj(at('A'), at('A'), at('B'), at('C'), at('X')); }, 0,
       "A>BCD By D C>Ex E"},
      {"and takes its place without other links", "ABx AD CE",
       [&](auto& n) { return n.moveLinkObj(at('A'), at('A'), at('B'), at('C'), at('X')); }, 0,
       "A>CD B D C>Ex E"},
      {"a link from another predecessor", "AB CB DE",
       [&](auto& n) { return n.moveLinkObj(at('C'), at('D'), at('B'), at('B'), nullptr); }, 0,
       "A>B B C D>EB E"},
      {"a link to where it is", "ABx",
       [&](auto& n) { return n.moveLinkObj(at('A'), at('A'), at('B'), at('B'), at('Y')); }, 0,
       "A>B Bx"},
      {"move no link", "ABx AC",
       [&](auto& n) { return n.moveLinkObj(at('A'), at('A'), at('B'), at('C'), at('Y')); }, -1,
       "A>BC Bx C"},
  };
  for (const auto& c : cases) {
    // Each case starts from a net of its own, so no change reaches the next one.
    Local<KlNet> net;
    letters_.link(net, c.before);
    EXPECT_EQ(c.change(net), c.result) << c.what;
    EXPECT_EQ(shown(net), c.after) << c.what;
  }
}

TEST_F(KlNetTest, AnswersForEachLink) {
  Local<KlNet> net;
  letters_.link(net, "ACx BCy ACu AD");
  // Lists a predecessor once for each link, so A comes twice. getNumPre counts different nodes and
  // gives 2, which also bounds the index of getPreObj.
  EXPECT_EQ(collected([&](auto& all) { net.getPreNodes(at('C'), all); }), "ABA");
  EXPECT_EQ(net.getNumPre(at('C')), 2);
  EXPECT_EQ(net.getPreObj(at('C'), 1), at('B'));
  EXPECT_EQ(net.getPreObj(at('C'), 2), nullptr);
  EXPECT_EQ(net.getNumLinks(at('A'), at('C')), 2);
  EXPECT_TRUE(net.hasLinkObj(at('A'), at('C'), at('X')));
  EXPECT_FALSE(net.hasLinkObj(at('B'), at('C'), at('X')));
  // The link exists but carries no object, and null does not count as one. removeLinkObj, by
  // contrast, takes null for a link without object.
  EXPECT_FALSE(net.hasLinkObj(at('A'), at('D'), nullptr));
}

TEST_F(KlNetTest, FindsStartsAndEnds) {
  // A blank asks for the whole net, a letter for what can be reached from that node. A node
  // without predecessors is its own start, and one without successors its own end. From D in AC BC
  // CD the starts come as BA, the later predecessor first. A net that is only a circle has
  // neither.
  const struct {
    const char* links;
    char object;
    const char* starts;
    const char* ends;
  } cases[] = {
      {"AC BC CD", ' ', "AB", "D"}, {"AC BC CD", 'D', "BA", "D"},   {"AB AC", 'A', "A", "BC"},
      {"AB BA", 'A', "", ""},       {"AB BC CB CD", 'D', "A", "D"},
  };
  for (const auto& c : cases) {
    Local<KlNet> net;
    letters_.link(net, c.links);
    KlObject* const object = at(c.object);
    EXPECT_EQ(collected([&](auto& all) { net.getStartNodes(object, all); }), c.starts) << c.links;
    EXPECT_EQ(collected([&](auto& all) { net.getEndNodes(object, all); }), c.ends) << c.links;
  }
}

TEST_F(KlNetTest, GoesThroughCirclesOnce) {
  // Only nodes on the current way are skipped, not all that were met before. In AB BA the way ends
  // at B, which thereby becomes the last leaf at depth 1. In AB AC BD CD no circle exists, so D is
  // listed below B and again below C.
  const struct {
    const char* links;
    const char* subtree;
    int depth;
    char lastLeaf;
  } cases[] = {
      {"AB BA", "AB", 1, 'B'},
      {"AA AB", "AB", 1, 'B'},
      {"AB BC CB", "ABC", 2, 'C'},
      {"AB AC BD CD", "ABDCD", 2, 'D'},  // once for each way
  };
  for (const auto& c : cases) {
    Local<KlNet> net;
    letters_.link(net, c.links);
    EXPECT_EQ(collected([&](auto& all) { net.getSubtreeNodes(at('A'), all); }), c.subtree);
    // The result comes back through this argument, while the 0 in the call is the depth of the
    // start.
    int depth = 0;
    net.getMaxDepth(at('A'), 0, depth);
    EXPECT_EQ(depth, c.depth) << c.links;
    EXPECT_EQ(net.getLastLeaf(at('A')), at(c.lastLeaf)) << c.links;
  }
}

TEST_F(KlNetTest, CopiesAllLinks) {
  Local<KlNet> net;
  letters_.link(net, "AB ABx ACy BDu CD DA ZA");
  Local<KlNet> copy, part;
  copy.copyFrom(net);
  EXPECT_EQ(shown(copy), shown(net));
  EXPECT_EQ(copy.getNumLinks(at('A'), at('B')), 2);
  EXPECT_EQ(copy.getNumLinks(at('C'), at('D')), 1);
  net.copySubtreeTo(at('A'), part);
  EXPECT_EQ(part.getNumLinks(at('A'), at('B')), 2);
  // D is reached through B and through C, yet its links must be copied only once. The link from D
  // back to A closes the circle and has to come along too.
  EXPECT_EQ(part.getNumLinks(at('B'), at('D')), 1);
  EXPECT_EQ(part.getNumLinks(at('D'), at('A')), 1);
  // Z leads to A but can't be reached from it, so it stays out.
  EXPECT_EQ(part.getNumNodes(), 4);
}

TEST_F(KlNetTest, GoesDownLongChains) {
  Local<KlNet> net;
  std::vector<Ref<KlObject>> objects;
  for (int i = 0; i < 100000; ++i) {
    objects.emplace_back(new KlInteger(i));
    // The node must be in the net before the link, or addLink would give -1.
    net.addNode(objects.back().get());
    if (i > 0) net.addLink(objects[i - 1].get(), objects[i].get(), nullptr);
  }
  // One nested call for each node could exhaust the stack on a chain this long. The depth counts
  // links, one less than the 100000 nodes.
  int depth = 0;
  net.getMaxDepth(objects[0].get(), 0, depth);
  EXPECT_EQ(depth, 99999);
}

TEST_F(KlNetTest, ComesBackFromArchives) {
  Local<KlNet> net;
  letters_.link(net, "ABx AC AD BDy BDu CD DA");
  for (const ArchiveForm form : {ArchiveForm::text, ArchiveForm::binary}) {
    const Ref<KlNet> loaded = roundTrip<KlNet>(&net, form);
    EXPECT_EQ(shown(*loaded), shown(net));
    // The loaded net has objects of its own, so the nodes are found by equal value and not by
    // address.
    const KlInteger b('B'), d('D');
    EXPECT_EQ(loaded->getNumLinks(&b, &d), 2);
  }
}

TEST(KlLogicStructure, ReadsOldAndRefusesDamagedFiles) {
  // One node A, of a time when files told no order and nodes had one successor.
  const std::string nodes = "#4.3,[3]1,#1007.4,[3]#12.5,[3]#42.6,[3]65,";
  const std::string head = "#41.1,[2]#10.2,[3]" + nodes;
  for (const std::string& data : {head, "#41.1,[2]#1013.2,[3]" + nodes}) {
    const Ref<KlTree> old = loadText<KlTree>(data + "@5,~~~", "19.10.1994");
    EXPECT_EQ(shown(*old), "A");
    // An equal A is already a node, which shows that lookup works after loading.
    EXPECT_EQ(old->addNode(make<KlInteger>('A').get()), -1);
  }

  // Each text breaks one rule of a tree, such as a node that is its own parent or a successor that
  // is no node. Loading has to fail with the same error for all of them, before anyone can walk
  // such a structure.
  const struct {
    const char* what;
    std::string data;
  } cases[] = {
      {"no nodes", "#41.1,[2]~"},
      {"node without object", head + "~~~~~"},
      {"node of another object", head + "#12.7,[3]~~~~66,"},
      {"successor that is no node", head + "@5,@5,~~~"},
      {"list of successors that are no nodes", head + "@5,#6.7,[3]~~~1,@5,"},
      {"own parent", head + "@5,~~@6,~"},
      {"parent outside of the tree", head + "@5,~~#42.7,[3]~@5,~~~~"},
      {"node of a net", "#41.1,[2]#10.2,[3]#4.3,[3]1,#1007.4,[3]#12.5,[3]#233.6,[3]65,@5,~~~~"},
      {"entry that is no node", "#41.1,[2]#10.2,[3]#4.3,[3]1,#1007.4,[3]#12.5,[3]@5,65,"},
  };
  for (const auto& c : cases) EXPECT_EQ(errorOf([&] { loadText(c.data); }), 1053) << c.what;
}

}  // namespace
}  // namespace foundation
