/*
 * Takes a two-node net through one chart: layout, link routing, insertion of a third node, then
 * collapse and expansion. The steps share the chart and run in order, since the later ones start
 * from the nodes that the layout has placed. Visibility is read per chart, through in(chart).
 */
#include <gtest/gtest.h>

#include "wrapper/chart.h"
#include "wrapper/collections.h"
#include "wrapper/layouters.h"
#include "wrapper/nodes.h"
#include "wrapper/project.h"

namespace wrapper {
namespace {

TEST(Nets, AreLaidOutEditedAndCollapsed) {
  GfClient client;
  GfProject project(client);
  GfNetChart chart(project);
  GfNode first(project, NodeKind::inNet), second(project, NodeKind::inNet),
      third(project, NodeKind::standard);
  GfNetStructure below(project);
  GfLink link(below);
  link.set(LinkAttr::predecessor, &first);
  link.set(LinkAttr::successor, &second);

  GfNetNodeLayouter layouter(project);
  layouter.set(NodeLayouterAttr::structure, &below);
  EXPECT_EQ(layouter.positionNodes(chart), Result::ok);
  EXPECT_TRUE(second.in(chart).get(ChartNodeAttr::isShown));
  EXPECT_EQ(GfLinkOptimizer(project).optimizeLinks(chart, link), Result::ok);
  EXPECT_TRUE(link.getCoord(chart, PathStep::first)) << "it is drawn";
  EXPECT_EQ(chart.insertGraphicNode(&second, NetPlace::afterSuccessors, third), Result::ok);
  EXPECT_TRUE(third.in(chart).get(ChartNodeAttr::isShown));

  // Collapsing at the predecessor has to hide its successor within this structure, and expanding
  // has to bring it back.
  EXPECT_EQ(first.collapseInStructure(chart, &below), Result::ok);
  EXPECT_FALSE(second.in(chart).get(ChartNodeAttr::isShown));
  EXPECT_EQ(first.expandInStructure(chart, &below), Result::ok);
  EXPECT_TRUE(second.in(chart).get(ChartNodeAttr::isShown));
}

}  // namespace
}  // namespace wrapper
