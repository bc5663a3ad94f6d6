/*
 * Ties links that are alike into bundles and checks whom a bundle connects, what its own links
 * answer and when it comes apart. Nodes and links go by letters: AN is the link made from A to N,
 * and a bundle reads as predecessors > successors. Tying works on engine objects, while most edits
 * and queries go through the client's handles to the same plan.
 */
#include "engine/netchart/bundling.h"

#include <gtest/gtest.h>

#include "engine/core/chart/chart.h"
#include "engine/core/project/group_nodes.h"
#include "engine/core/project/project.h"
#include "engine/core/structure/structure.h"
#include "engine/graph/chart_node.h"
#include "support/plan.h"
#include "vocabulary/chart.h"
#include "vocabulary/selector.h"

namespace engine {
namespace {

using support::check;

class Bundling : public testing::Test {
 protected:
  template <class T>
  T& real(Handle handle) const {
    return client.engineObject<T>(handle);
  }
  YcStructure& structure() const { return real<YcProject>(plan.project).getMainNet(); }
  YcChartStructure& net() const { return structure().getChartStructure(real<YcChart>(chart)); }
  NodeList nodes(std::string_view names) {
    NodeList named;
    for (const char name : names) named.push_back(&real<YcProjectNode>(plan.node(name)));
    return named;
  }
  // Offers all links of the structure, to be grouped by their successor; null means that none were
  // tied.
  YcBundleNode* tieAll() { return tieBundle(net(), structure().getLinks(), LinkEnd::successor); }
  std::string select(SelectorSource source, Handle from, Criterion criterion) const {
    const auto selector = plan.project.create<SelectorAttr>(SelectorKind::object);
    check(selector.trySet(int32_t(source), from));
    check(selector.trySet(int32_t(criterion)));
    return plan.namesOf(selector);
  }
  std::string around(const YcBundleNode& bundle) const {
    return select(SelectorSource::bundle, bundle.getHandle(), Criterion::predecessors) + " > " +
           select(SelectorSource::bundle, bundle.getHandle(), Criterion::successors);
  }
  bool isTied(std::string_view link) const {
    return net().isTied(real<YcProjectLink>(plan.link(link)));
  }

  // The order matters: the plan is built on the client, and the chart in the plan's project.
  support::Client client;
  support::Plan plan{client};
  const support::Object<ChartAttr> chart = plan.project.create<ChartAttr>(ChartKind::bar);
};

TEST_F(Bundling, TiesLinksThatAreAlikeWhenThereAreEnough) {
  plan.addLinks("AN CN DN EN");
  for (const char* link : {"AN", "CN", "DN", "EN"}) {
    // The link from E gets another end symbol in this chart, so it is not like the others and
    // stays out of the bundle.
    plan.link(link).in(chart).set(ChartLinkAttr::endSymbol, link[0] == 'E' ? 2 : 1);
  }
  real<YcChart>(chart).settings.links.bundlingThreshold = 6;
  EXPECT_EQ(tieAll(), nullptr);

  real<YcChart>(chart).settings.links.bundlingThreshold = 5;
  const YcBundleNode* const bundle = tieAll();
  ASSERT_NE(bundle, nullptr);
  EXPECT_EQ(around(*bundle), "A C D > N");
  // What is tied already is not tied again, and EN is left alone.
  EXPECT_EQ(tieAll(), nullptr);
  // The plan does not change: N still counts its four predecessors and not the bundle.
  EXPECT_EQ(plan.node('N').get(NodeAttr::predecessorCount), 4);

  const Handle toN = net().graph().links(*bundle, LinkDirection::outgoing).front()->getHandle();
  EXPECT_EQ(select(SelectorSource::bundle, toN, Criterion::bundleMembers), "AN CN DN");
  EXPECT_EQ(client.object<LinkAttr>(toN).in(chart).get(ChartLinkAttr::endSymbol), 1);
  // In the chart AN is a chain of two bundle links, first the one at A, then the one to N that it
  // shares with CN and DN.
  const auto fromA =
      client.object<LinkAttr>(plan.link("AN").in(chart).get(ChartLinkAttr::firstBundleLink));
  EXPECT_EQ(fromA.get(LinkAttr::sense), LinkSense::reversed);
  EXPECT_EQ(plan.link("AN").in(chart).get(ChartLinkAttr::nextBundleLink), toN);

  EXPECT_EQ(fromA.trySet(LinkAttr::successor, plan.node('X')), Result::unknownAttribute);
  EXPECT_EQ(plan.link("EN").trySet(LinkAttr::successor, bundle->getHandle()), Result::wrongObject);
  // Moving the outer end of the bundle link moves the real link, which then comes from X and stays
  // tied. The plan still finds it under its old name AN.
  fromA.set(LinkAttr::outerEnd, plan.node('X'));
  EXPECT_EQ(around(*bundle), "C D X > N");
  EXPECT_EQ(plan.link("AN").get(LinkAttr::predecessor), plan.node('X'));
  EXPECT_TRUE(isTied("AN"));
}

TEST_F(Bundling, FindsNodesWithTheSameNeighbours) {
  // A, B and C have both M and N as successors. D has only M and cannot join them.
  plan.addLinks("AM AN BM BN CM CN DM");
  real<YcChart>(chart).settings.links.bundlingThreshold = 6;
  EXPECT_TRUE(formBundles(net(), nodes("ABCDMN"), LinkEnd::successor).empty());

  real<YcChart>(chart).settings.links.bundlingThreshold = 4;
  const std::vector<YcBundleNode*> bundles =
      formBundles(net(), nodes("ABCDMN"), LinkEnd::successor);
  ASSERT_EQ(bundles.size(), 1u);
  EXPECT_EQ(around(*bundles[0]), "A B C > M N");
  EXPECT_FALSE(isTied("DM"));

  // C belongs to the bundle but is not named, so nothing is dissolved. With C the result has 3 * 2
  // = 6 entries, one for each link that was tied, and the seven real links are still there.
  EXPECT_TRUE(dissolveBundles(net(), nodes("ABMN")).empty());
  EXPECT_EQ(dissolveBundles(net(), nodes("ABCMN")).size(), 6u);
  EXPECT_EQ(structure().getLinks().size(), 7u);
  EXPECT_EQ(net().graph().predecessors(*nodes("M")[0]).size(), 4u);
}

TEST_F(Bundling, ABundleShrinksWithItsLinksUntilItIsTooSmall) {
  plan.addLinks("AM AN BM BN CM CN");
  const YcBundleNode* const bundle = tieAll();
  const Handle handle = bundle->getHandle();
  // C no longer shares both successors with A and B, so it leaves the bundle altogether and CM
  // runs directly again.
  plan.link("CN").set(LinkAttr::successor, plan.node('X'));
  EXPECT_EQ(around(*bundle), "A B > M N");
  EXPECT_FALSE(isTied("CM"));
  EXPECT_EQ(net().graph().successors(*nodes("C")[0]), nodes("MX"));

  // With A alone before M and N the bundle is too small and goes. Its pointer must not be used
  // from here on, so the handle taken earlier does the asking.
  check(plan.node('B').remove());
  EXPECT_EQ(client.object<NodeAttr>(handle).tryGet(NodeAttr::kind), Result::wrongObject);
  EXPECT_EQ(net().graph().successors(*nodes("A")[0]).size(), 2u);
}

TEST_F(Bundling, BundlesGoWithTheirChart) {
  plan.addLinks("AM AN BM BN");
  ASSERT_NE(tieAll(), nullptr);
  // The bundle's node and links go with the chart, and the four nodes and four links counted next
  // are the plan's own.
  check(chart.remove());
  EXPECT_EQ(real<YcProject>(plan.project).getNodes().size(), 4u);
  EXPECT_EQ(structure().getLinks().size(), 4u);
}

TEST_F(Bundling, ACollapsedNodeStandsForWhatIsBelowIt) {
  plan.addLinks("AB BC BD AE");
  YcChart& shown = real<YcChart>(chart);
  const NodeList all = nodes("ABCDE");
  EXPECT_EQ(createGeneratedLink(structure(), *all[1], *all[4], shown), nullptr);

  // Collapsing B hides C and D: the leaves seen below A are B and E, and B stands for D.
  all[1]->getChartNode(shown)->setStructureFlag();
  EXPECT_EQ(visibleLeavesOf(structure().graph(), *all[0], shown), nodes("BE"));
  EXPECT_EQ(&visibleAncestorOf(structure().graph(), *all[3], shown), all[1]);
  EXPECT_NE(createGeneratedLink(structure(), *all[1], *all[4], shown), nullptr);
  // The link made by the call before is there already, so no second one is made.
  EXPECT_EQ(createGeneratedLink(structure(), *all[1], *all[4], shown), nullptr);
}

}  // namespace
}  // namespace engine
