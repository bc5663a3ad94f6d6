#include <gtest/gtest.h>

#include "support/failing_memory.h"
#include "support/gantt.h"
#include "support/net_scene.h"
#include "support/tree_scene.h"
#include "vocabulary/routing.h"

namespace support {
namespace {

// Routes links with each of its allocations failing once. The chart can be drawn after that, and
// looks as always once the links have been routed again.
void expectToRecover(const auto& paint, const auto& route) {
  ASSERT_EQ(route(), Result::ok);
  const Picture right = paint();
  const long all = FailingMemory::countIn(route);
  EXPECT_GT(all, 0);
  for (long failing = 0; failing < all; ++failing) {
    SCOPED_TRACE(testing::Message() << "allocation " << failing << " of " << all);
    {
      const FailingMemory memory(failing);
      route();
    }
    paint();
    ASSERT_EQ(route(), Result::ok);
    ASSERT_TRUE(paint() == right);
  }
}

void expectToRecover(const Client& client, Handle chart, Handle link, const auto& paint) {
  expectToRecover(paint, [&] { return ycRouteLink(client, chart, link, 0); });
}

TEST(FailedLink, LeavesNothingInBarCharts) {
  for (const RoutingKind kind : {RoutingKind::corridor, RoutingKind::bands, RoutingKind::direct}) {
    SCOPED_TRACE(int(kind));
    const Gantt gantt(4);
    const auto first = gantt.addBar(2, 1, 4), last = gantt.addBar(4, 9, 12);
    gantt.addLink(first, gantt.addBar(3, 6, 8));
    const auto link = gantt.addLink(first, last);
    link.set(ChartLinkAttr::routingKind, kind);
    expectToRecover(gantt.client, gantt.chart, link, [&] { return gantt.paint(); });
  }
}

TEST(FailedLink, LeavesNothingOfLinksThatAreRoutedTogether) {
  const Gantt gantt(4);
  const auto first = gantt.addBar(2, 1, 4), last = gantt.addBar(4, 9, 12);
  const Object<LinkAttr> links[] = {gantt.addLink(first, gantt.addBar(3, 6, 8)),
                                    gantt.addLink(first, last)};
  for (const auto& link : links) link.set(ChartLinkAttr::routingKind, RoutingKind::bands);
  expectToRecover([&] { return gantt.paint(); },
                  [&] {
                    gantt.chart.trySet(ChartAttr::linkRoutingOn, false);
                    for (const auto& link : links) ycRouteLink(gantt.client, gantt.chart, link, 0);
                    return gantt.chart.trySet(ChartAttr::linkRoutingOn, true);
                  });
}

TEST(FailedLink, LeavesNothingInNets) {
  NetScene net("A>B>C A>C");
  net.layOut();
  for (const char* const link : {"A>B", "A>C"}) {
    SCOPED_TRACE(link);
    expectToRecover(net.client, net.chart, net.link(link), [&] { return net.paint(); });
  }
}

TEST(FailedLink, LeavesNothingInTrees) {
  const TreeScene tree("R(A*(C D) B)");
  for (const char* const child : {"A", "B", "D"}) {
    SCOPED_TRACE(child);
    expectToRecover(tree.client, tree.chart, tree.linkTo(child), [&] { return tree.paint(); });
  }
}

// What ends can't fail: the call says so before, or it succeeds.
TEST(FailedDeletion, LeavesTheProjectOrEndsIt) {
  long all = 1;
  for (long failing = -1; failing < all; ++failing) {  // the first one counts
    const Gantt gantt(4);
    gantt.addLink(gantt.addBar(2, 1, 4), gantt.addBar(3, 6, 8));
    gantt.paint();
    const auto end = [&] { return ycDeleteProject(gantt.client, gantt.project); };
    int result = Result::ok;
    if (failing < 0) {
      all = FailingMemory::countIn([&] { result = end(); });
    } else {
      const FailingMemory memory(failing);
      result = end();
    }
    if (result == Result::outOfMemory) result = end();
    ASSERT_EQ(result, Result::ok) << "allocation " << failing << " of " << all;
  }
  EXPECT_GT(all, 1);
}

}  // namespace
}  // namespace support
