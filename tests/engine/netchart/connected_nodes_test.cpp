/*
 * Follows links from a start node and checks which nodes are collected and in what order, written
 * as letters with the start first. The chart and the scope say which nodes may be entered;
 * direction, ranks and a skip test narrow the walk further.
 */
#include "engine/netchart/connected_nodes.h"

#include <gtest/gtest.h>

#include "engine/core/chart/chart.h"
#include "engine/core/project/project.h"
#include "engine/core/project/project_node.h"
#include "engine/core/structure/structure.h"
#include "support/gantt.h"

namespace engine {
namespace {

// a → b → c → d lie in the chart, all but c; e has no links.
TEST(ConnectedNodes, AreThoseOfTheLayoutThatLinksReach) {
  const support::Gantt gantt;
  std::vector<support::Object<NodeAttr>> handles;
  NodeList nodes;
  for (int i = 0; i < 5; ++i) {
    handles.push_back(i == 2 ? gantt.project.create<NodeAttr>(NodeKind::standard)
                             : gantt.addBar(2, 2 * i, 2 * i + 1));
    nodes.push_back(&gantt.client.engineObject<YcProjectNode>(handles.back()));
    if (i > 0 && i < 4) gantt.addLink(handles[i - 1], handles[i]);
  }
  const auto& chart = gantt.client.engineObject<YcChart>(gantt.chart);
  const YcStructure& net = YcProject::of(chart)->getDefaultStructure(chart);
  const auto indexOf = [&](const YcProjectNode& node) {
    return std::ranges::find(nodes, &node) - nodes.begin();
  };
  const auto from = [&](char start, const ConnectedSearch& search) {
    std::string found;
    for (const YcProjectNode* node : collectConnectedNodes(net, *nodes[start - 'a'], search)) {
      found += static_cast<char>('a' + indexOf(*node));
    }
    return found;
  };

  EXPECT_EQ(from('b', {.chart = &chart}), "ba");
  // Without a chart or a scope not even the start is collected.
  EXPECT_EQ(from('b', {}), "");
  // With c in scope the walk gets through to d, which lies in the chart but was cut off before.
  // Both neighbours of b come before d, which is two links away.
  ConnectedSearch search{.chart = &chart, .scope = {nodes[2]}};
  EXPECT_EQ(from('b', search), "bcad");
  search.direction = LinkDirection::incoming;
  EXPECT_EQ(from('c', search), "cba");

  search.direction = LinkDirection::both;
  // This ranks a as 0, b as 1, and both c and d as 2.
  search.rankOf = [&](const YcProjectNode& node) { return std::min<int>(indexOf(node), 2); };
  EXPECT_EQ(from('b', search), "bc") << "a has no rank, and d that of c";
  // This value lets d in although its rank is no higher than that of c.
  nodes[3]->callerState = 2;
  EXPECT_EQ(from('b', search), "bcd");
  // Skipping c also loses d, which is reached only through it.
  search.skips = [&](const YcProjectNode& node) { return &node == nodes[2]; };
  EXPECT_EQ(from('b', search), "b");
}

}  // namespace
}  // namespace engine
