/*
 * Routes links between three bars in lanes 1 to 3 and checks when they get drawn and where their
 * tracks run. newLink() makes a link only in the project, so a test can decide when to route it,
 * whereas scene.link() gives one that is already drawn. The tests follow a link through its
 * routing state and isDrawn(), which can differ: a link may be routed and still not drawn. The
 * last test asks the track search directly, without routing a further link.
 */
#include "engine/layout/routing.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "engine/core/chart/chart.h"
#include "engine/core/project/project_link.h"
#include "engine/core/project/project_node.h"
#include "engine/graph/chart_node.h"
#include "engine/layout/link_layouter.h"
#include "engine/layout/link_tracks.h"
#include "engine/links/chart_link.h"
#include "engine/links/port_connector.h"
#include "engine/raster/bands/bar_bands.h"
#include "support/link_scene.h"

namespace engine {
namespace {

using support::LinkScene;

struct RoutingTest : testing::Test {
  // Declared first, because the chart and the bars below are initialized from it.
  const LinkScene scene;
  YcChart& chart = scene.client.engineObject<YcChart>(scene.chart);
  const Handle first = scene.bar(1, 4600, 5500);
  const Handle second = scene.bar(2, 7000, 7600);
  const Handle third = scene.bar(3, 8000, 8600);

  // The node must have a place in the chart, since the result of the search is dereferenced
  // unchecked.
  YcStructNode& nodeOf(Handle node) {
    return *scene.client.engineObject<YcProjectNode>(node).findChartNode(chart);
  }
  YcProjectLink& newLink(Handle from, Handle to) {
    return scene.client.engineObject<YcProjectLink>(scene.project.create<LinkAttr>(LinkKind::inNet)
                                                        .set(LinkAttr::predecessor, from)
                                                        .set(LinkAttr::successor, to));
  }
};

TEST_F(RoutingTest, OnlyLinksThatMayBeDeferredWaitWhileRoutingIsSuspended) {
  YcProjectLink& urgent = newLink(first, second);
  YcProjectLink& patient = newLink(second, third);
  scene.chart.set(ChartAttr::linkRoutingOn, false);
  routeLink(chart, urgent);
  // Without the last argument a link is drawn at once even though routing is off, as the urgent
  // one shows. With it the link is marked deferred and drawn when routing is turned on again.
  routeLink(chart, patient, {}, WhileSuspended::defer);
  EXPECT_TRUE(urgent.getChartLink(chart).isDrawn());
  EXPECT_FALSE(patient.getChartLink(chart).isDrawn());
  EXPECT_EQ(patient.getChartLink(chart).getRoutingState(), RoutingState::deferred);

  scene.chart.set(ChartAttr::linkRoutingOn, true);
  EXPECT_TRUE(patient.getChartLink(chart).isDrawn());
  EXPECT_EQ(patient.getChartLink(chart).getRoutingState(), RoutingState::routed);
}

TEST_F(RoutingTest, LinksOnBandsWaitForTheLastHold) {
  YcProjectLink& link = newLink(first, second);
  setRoutingKind(chart, link, RoutingKind::bands);
  {
    // Holds nest: the end of the inner one must not draw the link, only the end of the outer one.
    // The link is asked for twice but laid once, so its path takes 3 bands.
    const HoldRouting outer(chart);
    {
      const HoldRouting inner(chart);
      routeLink(chart, link);
      routeLink(chart, link);
    }
    EXPECT_FALSE(link.getChartLink(chart).isDrawn());
  }
  EXPECT_TRUE(link.getChartLink(chart).isDrawn());
  EXPECT_EQ(scene.countLinkBands(), 3);
}

TEST_F(RoutingTest, ALinkIsDrawnWhenItsLastNodeComes) {
  const auto late = scene.project.create<NodeAttr>(NodeKind::standard);
  YcProjectLink& link = newLink(first, late);
  // One end has no place in the chart yet, so the link counts as routed but has nothing to draw.
  // Placing the node completes it without another call of routeLink().
  routeLink(chart, link);
  EXPECT_EQ(link.getChartLink(chart).getRoutingState(), RoutingState::routed);
  EXPECT_FALSE(link.getChartLink(chart).isDrawn());
  late.in(scene.chart).set(ChartNodeAttr::placeAt, scene.cell(LinkScene::timeColumn, 3));
  EXPECT_TRUE(link.getChartLink(chart).isDrawn());
}

TEST_F(RoutingTest, ReroutingANodeLeavesOtherLinksAlone) {
  YcChartLink& incoming = scene.chartLinkOf(scene.link(first, second));
  YcChartLink& outgoing = scene.chartLinkOf(scene.link(second, third));
  YcProjectLink& neverRouted = newLink(second, first);
  incoming.detach();
  outgoing.detach();

  // Neither detached link is of this kind, so nothing comes back.
  rerouteNodeLinks(nodeOf(second), {.kind = RoutingKind::bands});
  EXPECT_FALSE(outgoing.isDrawn());
  // The link that was never routed also leaves this node, but it stays undrawn until a call asks
  // for all links.
  rerouteNodeLinks(nodeOf(second), {.direction = LinkDirection::outgoing});
  EXPECT_TRUE(outgoing.isDrawn());
  EXPECT_FALSE(incoming.isDrawn());
  EXPECT_FALSE(neverRouted.getChartLink(chart).isDrawn());
  rerouteNodeLinks(nodeOf(second), {.all = true});
  EXPECT_TRUE(incoming.isDrawn());
  EXPECT_TRUE(neverRouted.getChartLink(chart).isDrawn());
}

TEST_F(RoutingTest, AnotherKindKeepsTheLookOfTheLink) {
  const auto handle = scene.link(first, second);
  YcChartLink& link = scene.chartLinkOf(handle);
  EXPECT_EQ(link.getSection()->isA(), YcPortConnector::classId);
  EXPECT_EQ(link.getLinkKind(), RoutingKind::byChart);
  const support::Picture before = scene.paint();

  handle.set(ChartLinkAttr::routingKind, RoutingKind::bands);
  EXPECT_EQ(scene.pathOf(handle).size(), 6u);
  // The kind changes while the link is hidden. Its bands must go nevertheless, and showing it
  // again has to give the first picture.
  handle.set(ChartLinkAttr::visible, false).set(ChartLinkAttr::routingKind, RoutingKind::corridor);
  EXPECT_EQ(scene.paint().count(LinkScene::linkColor), 0);
  EXPECT_EQ(scene.countLinkBands(), 0);
  handle.set(ChartLinkAttr::visible, true);
  EXPECT_EQ(scene.paint(), before);
}

TEST_F(RoutingTest, ANewTrackAvoidsThoseThatAreUsedAtItsHeight) {
  // Tracks at 5740, 5860 and 5980 between the first two lanes, and at 6100 below them.
  for (int i = 0; i < 3; ++i) scene.link(first, second, RoutingKind::bands);
  scene.link(scene.bar(2, 5000, 5860), third, RoutingKind::bands);
  YcBand& timeBand = *nodeOf(first).getColumn();

  // Tracks lie 120 apart. Between 1500 and 1700 the places 5740, 5860 and 5980 are used, so a
  // search to the right ends at 6100 and one to the left from 5860 at 5620. A range down to 2500
  // also meets the track at 6100 and gives 6220, while 2200 to 2500 leaves 5740 free. Without a
  // search the place is kept as asked, except that 100 lies before the band and is moved to 60
  // behind its start.
  const struct {
    int32_t x;
    Span range;
    TrackSearch search;
    int32_t center;
  } cases[] = {{5740, {1500, 1700}, TrackSearch::right, 6100},
               {5860, {1500, 1700}, TrackSearch::left, 5620},
               {5740, {1500, 2500}, TrackSearch::right, 6220},
               {5740, {2200, 2500}, TrackSearch::right, 5740},
               {5800, {1500, 1700}, TrackSearch::none, 5800},
               {100, {1500, 1700}, TrackSearch::none, timeBand.from() + 60}};
  for (const auto& c : cases) {
    EXPECT_EQ(findTrackPlace(timeBand, {c.x, 0, c.range, c.search}).center, c.center) << c.x;
  }
}

}  // namespace
}  // namespace engine
