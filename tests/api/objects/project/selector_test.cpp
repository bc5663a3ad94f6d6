/*
 * Checks which objects a selector yields for a kind, a source to start from and a criterion. Most
 * tests build a small graph, run a table of cases through select and compare the names found, with
 * failures showing up as text such as "error 243" in the same tables. The last two tests set
 * attributes directly, to see which ids a kind takes and when a bad value is refused.
 */
#include "vocabulary/selector.h"

#include <gtest/gtest.h>

#include <cstring>

#include "support/plan.h"
#include "vocabulary/structure.h"

namespace support {
namespace {

using enum Criterion;
using Source = SelectorSource;

class Selectors : public testing::Test {
 protected:
  std::string select(SelectorKind kind, Source source, Handle from, Criterion criterion,
                     Handle value = 0) {
    const auto selector = plan.project.create<SelectorAttr>(kind);
    // Source and criterion are themselves attribute ids: setting one chooses it and hands over its
    // handle in the same call. A value of 0 still chooses the criterion.
    check(selector.trySet(int32_t(source), from));
    check(selector.trySet(int32_t(criterion), value));
    const std::string names = plan.namesOf(selector);
    check(selector.remove());
    return names;
  }
  // No names: none; one: that node; more: a collection.
  Handle nodesNamed(std::string_view names) {
    return names.empty()       ? 0
           : names.size() == 1 ? plan.node(names[0])
                               : Handle(plan.collect(names));
  }

  struct Case {
    const char* from;
    Criterion criterion;
    const char* selected;
  };
  Client client;
  Plan plan{client};
};

TEST_F(Selectors, OfNetworksFollowLinks) {
  plan.addLinks("AB AC BD CD DE XC");
  // Without a node, successors gives the nodes where the network begins, A and X. For a set, its
  // own members are left out: B precedes D, yet the predecessors of B and D are A and C. Links
  // with both ends in the set are inner, those with one end border links.
  const Case cases[] = {
      {"D", incomingLinks, "BD CD"},
      {"A", outgoingLinks, "AB AC"},
      {"C", predecessors, "A X"},
      {"A", successors, "B C"},
      {"", successors, "A X"},
      {"B", endNodes, "E"},
      {"", endNodes, ""},
      {"A", descendants, "B C D E"},
      {"A", descendantLeaves, "E"},
      {"A", innerLinks, "error 243"},
      {"A", visibleLeaves, "error 242"},
      {"B D", predecessors, "A C"},
      {"B D", neighbours, "A E C"},
      {"B D", innerLinks, "BD"},
      {"B D", borderLinks, "AB DE CD"},
  };
  for (const auto& [from, criterion, selected] : cases) {
    // Has to agree with nodesNamed, which makes a collection from two letters on.
    const Source source = std::strlen(from) > 1 ? Source::nodeSet : Source::node;
    EXPECT_EQ(select(SelectorKind::network, source, nodesNamed(from), criterion), selected)
        << from << ": " << int(criterion);
  }
  plan.node('Z');
  // Z has no links and is therefore not part of the network.
  EXPECT_EQ(select(SelectorKind::network, Source::project, plan.project, nodes), "A B C D E X");

  // Now C follows X, its main predecessor, and not A.
  plan.link("XC").set(LinkAttr::level, 2);
  // D stays because it is reached through B, and E through D.
  EXPECT_EQ(select(SelectorKind::network, Source::node, plan.node('A'), descendants), "B D E");
}

TEST_F(Selectors, OfTreesNeverYieldTheRoot) {
  plan.addTree("A(B(CD)E)F");
  const Case cases[] = {
      {"", children, "A F"},       {"B", parent, "A"},           {"A", parent, ""},
      {"A", subtree, "A B C D E"}, {"", subtree, "A B C D E F"}, {"A", leaves, "C D E"},
  };
  for (const auto& [from, criterion, selected] : cases) {
    EXPECT_EQ(select(SelectorKind::tree, Source::node, nodesNamed(from), criterion), selected);
    // The same question put the other way round: the tree is the source and the node is the value
    // of the criterion, where the tree selector above starts from the node.
    EXPECT_EQ(
        select(SelectorKind::object, Source::mainTree, plan.project, criterion, nodesNamed(from)),
        selected);
  }
  EXPECT_EQ(select(SelectorKind::object, Source::mainTree, plan.project, roots), "A F");
  EXPECT_EQ(select(SelectorKind::tree, Source::node, 0, nodes), "error 242");
  const auto net = plan.project.create<StructureAttr>(StructureKind::net);
  // A net is refused where the criterion expects a tree.
  EXPECT_EQ(select(SelectorKind::tree, Source::node, 0, children, net), "error 82");
}

TEST_F(Selectors, OfObjectsWalkAnyStructure) {
  const auto net = plan.project.create<StructureAttr>(StructureKind::net);
  plan.addLinks("AB BC CD AX XC BY ZC", net);
  // C is a successor of B but belongs to the set, so B and C yield Y and D. Y and D have no path
  // between them and yield nothing. Unlike in a network selector, successors without a node are
  // empty.
  const Case cases[] = {
      {"C", startNodes, "A Z"},
      {"", startNodes, "A Z"},
      {"", leaves, "D Y"},
      {"B", leaves, "Y D"},
      {"A C", nodesOnPaths, "A B C X"},
      {"Y D", nodesOnPaths, ""},
      {"B C", successors, "Y D"},
      {"", successors, ""},
  };
  for (const auto& [from, criterion, selected] : cases) {
    EXPECT_EQ(select(SelectorKind::object, Source::structure, net, criterion, nodesNamed(from)),
              selected)
        << from << ": " << int(criterion);
  }
  // An empty collection is not the same as no node: with 0 the leaves of the whole structure come
  // back, D and Y, but here none do.
  EXPECT_EQ(select(SelectorKind::object, Source::structure, net, leaves, plan.collect("")), "");
}

TEST_F(Selectors, TellTheKindsOfNodesApart) {
  plan.node('A');
  plan.name(plan.project.create<NodeAttr>(NodeKind::legend), "legend");
  plan.name(plan.project.create<NodeAttr>(NodeKind::cluster), "cluster");
  plan.name(plan.project.create<NodeAttr>(NodeKind::pile), "pile");
  plan.name(plan.project.create<StructureAttr>(StructureKind::net), "net");
  plan.name(plan.project, "project");
  const std::pair<Criterion, const char*> cases[] = {
      {nodes, "A legend cluster pile"},
      {plainNodes, "A"},
      {plainAndLegendNodes, "A legend"},
      {clusterNodes, "cluster"},
      {pileNodes, "pile"},
      {structures, "net"},
      {charts, ""},
      {boxes, "error 243"},
  };
  for (const auto& [criterion, selected] : cases) {
    EXPECT_EQ(select(SelectorKind::object, Source::project, plan.project, criterion), selected);
  }
  // The project kind leaves out the legend node, which the object kind lists for the same
  // criterion.
  EXPECT_EQ(select(SelectorKind::project, Source::project, plan.project, nodes), "A cluster pile");
  EXPECT_EQ(select(SelectorKind::object, Source::client, client, projects), "project");
}

TEST_F(Selectors, TakeOnlyTheIdsOfTheirKind) {
  // Kind 0 reads back as 2. The same id can be taken by one kind and refused by another: 10 is
  // taken by 4 and refused by 3.
  const struct {
    int kind;
    int readsBack;
    std::vector<int> taken;
    std::vector<int> refused;
  } cases[] = {
      {0, 2, {2, 4, 5, 6, 9, 10, 26, 38, 42, 59, 72, 80, 82, 1284, 1285, 1548}, {1, 7, 35, 43, 55}},
      {1, 1, {1, 2, 6, 8, 11, 47, 55, 1548}, {4, 12, 23}},
      {3, 3, {1, 2, 7, 15, 17, 30, 31}, {6, 10, 38}},
      {4, 4, {1, 6, 10, 23, 26, 33}, {2, 11}},
      {5, 5, {2, 59, 11, 18, 60, 1130}, {12, 39, 1265}},
      {6, 6, {6, 10, 17, 49, 61, 1130}, {42, 43, 66}},
  };
  for (const auto& c : cases) {
    const auto selector = plan.project.create<SelectorAttr>(c.kind);
    EXPECT_EQ(selector.read(3).number, c.readsBack);
    for (const int id : c.taken) EXPECT_EQ(selector.trySet(id), 0) << c.kind << ": " << id;
    for (const int id : c.refused) EXPECT_EQ(selector.trySet(id), 4) << c.kind << ": " << id;
  }
  Object<SelectorAttr> none;
  EXPECT_EQ(plan.project.tryCreate(7, none), Result::unknownSelectorKind);
}

TEST_F(Selectors, RefuseToStartFromThemselves) {
  const auto selector = plan.project.create<SelectorAttr>(SelectorKind::object);
  check(selector.trySet(int32_t(Source::mainNet), plan.project));
  // Setting the selector as its own value succeeds; the refusal comes when its objects are listed,
  // and source and criterion stay as they were set.
  check(selector.trySet(int32_t(successors), selector));
  EXPECT_EQ(plan.namesOf(selector), "error 242");
  EXPECT_EQ(selector.get(SelectorAttr::source), Source::mainNet);
  EXPECT_EQ(selector.get(SelectorAttr::criterion), successors);
}

}  // namespace
}  // namespace support
