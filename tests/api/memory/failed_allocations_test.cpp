/*
 * Lets memory run out at one allocation of a change after the other and checks that the chart
 * comes through it. The tests of links, highlights and placements hand a paint function and a
 * repeatable change to expectToRecover, which counts the allocations, makes them fail and compares
 * pictures. The page test compares the screen after failed page drawings. The deletion test builds
 * a new project for each round, since a project can be deleted only once.
 */
#include <gtest/gtest.h>

#include "platform/graphics/device_context.h"
#include "support/failing_memory.h"
#include "support/gantt.h"
#include "support/net_scene.h"
#include "support/pages.h"
#include "support/tree_scene.h"
#include "vocabulary/routing.h"

namespace support {
namespace {

// Makes a change with each of its allocations failing: alone, and with all that follow. The chart
// can be drawn after that, and looks as always once the change has been made again.
void expectToRecover(const auto& paint, const auto& change) {
  // The change must be repeatable and end in the same state each time, since later pictures are
  // compared with the one taken after this run. A failed ASSERT leaves only this function, so a
  // loop in the calling test goes on.
  ASSERT_EQ(change(), Result::ok);
  const Picture right = paint();
  const long all = FailingMemory::countIn(change);
  // Without allocations the loops below would do nothing and the test would pass.
  EXPECT_GT(all, 0);
  // Three allocations make six rounds: 0, 1 and 2 fail alone, then three in a row fail from 0,
  // from 1 and from 2.
  for (const long inARow : {1L, all}) {
    for (long failing = 0; failing < all; ++failing) {
      SCOPED_TRACE(testing::Message() << inARow << " from allocation " << failing << " of " << all);
      {
        // Memory fails only within this block. The result is ignored, as the change may get by
        // without the allocation.
        const FailingMemory memory(failing, inARow);
        change();
      }
      // Not compared, since a half-made change may show; it only has to be drawn.
      paint();
      ASSERT_EQ(change(), Result::ok);
      ASSERT_TRUE(paint() == right);
    }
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
                    // Only the result of the last step is returned, so a failure in an earlier one
                    // can show in the picture alone.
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

TEST(FailedHighlight, StaysInNoSectionThatLinksShare) {
  NetScene net("A>C B>C");
  net.layOut();
  const auto look = net.chart.create<HighlightAttr>().set(HighlightAttr::lineThickness, 3);
  expectToRecover([&] { return net.paint(); },
                  [&] {
                    // Adding and removing cancel out, which makes the change repeatable. The
                    // removal also runs after an adding that failed.
                    net.link("A>C").trySet(ChartLinkAttr::addHilite, look);
                    return net.link("A>C").trySet(ChartLinkAttr::removeHilite, look);
                  });
}

TEST(FailedPlacement, LeavesNothingHalfWayIntoItsBands) {
  const Gantt gantt(5);
  const auto bar = gantt.addBar(2, 1, 4), other = gantt.addBar(3, 6, 8);
  gantt.addLink(bar, other);
  // Row 2 loses its bar on the way and row 4 has none at first; these texts keep both in place.
  for (int row = 2; row <= 4; ++row) gantt.addTableRow(row, u"Task");  // an empty row would go
  const auto text = gantt.addTableRow(2, u"Design");
  const auto line = gantt.addDateLine(5);
  const auto title = addTitle(gantt, BorderSide::top, u"Plan");
  const Object<PositionAttr> cells[] = {gantt.cell(Gantt::timeColumn, 4),
                                        gantt.cell(Gantt::timeColumn, 2)};
  const Object<PositionAttr> texts[] = {gantt.cell(Gantt::tableColumn, 4),
                                        gantt.cell(Gantt::tableColumn, 2)};
  // There and back again.
  const auto moves = [](const auto& object, int32_t attribute, const auto& places) {
    // Holds references to the object and the places, so both must outlive the returned function.
    // The trip goes to row 4 and ends in row 2, so that each repetition starts from the same
    // place.
    return [&object, attribute, &places] {
      object.trySet(attribute, places[0]);
      return object.trySet(attribute, places[1]);
    };
  };
  const auto paint = [&] { return gantt.paint(); };
  expectToRecover(paint, moves(bar, ChartNodeAttr::placeAt, cells));
  expectToRecover(paint, moves(text, BoxAttr::placeAt, texts));
  expectToRecover(paint, moves(line, ValueLineAttr::toPosition, cells));
  expectToRecover(paint, [&] {
    gantt.chart.trySet(ChartAttr::removeBorderBox, title);
    return gantt.chart.trySet(ChartAttr::addBorderBox[0], title);
  });
}

// A page files what it draws under its rows, and the screen goes on with that.
TEST(FailedPage, TakesNothingFromTheScreen) {
  const Gantt gantt(3);
  gantt.addLink(gantt.addBar(2, 1, 4), gantt.addBar(3, 6, 8));
  const Picture right = gantt.paint();
  const auto preview = gantt.chart.create<ViewAttr>(ViewKind::preview);
  check(ycSetViewPtrAttr(gantt.client, preview, ViewAttr::window, kNoWindow));
  check(ycResizeView(gantt.client, preview, 0, 0, 60, 80));
  preview.set(ViewAttr::pageRow, 1).set(ViewAttr::pageColumn, 1);
  platform::Bitmap bitmap(60, 80);
  platform::BitmapContext surface(bitmap);
  const auto showPage = [&] {
    return ycRepaintViewHDC(gantt.client, preview, surface.handle(), 0, 0, 0, 0);
  };
  ASSERT_EQ(showPage(), Result::ok);
  // The screen is painted first, so that the count is of a page that follows it, as in each round
  // after the first.
  gantt.paint();
  const long all = FailingMemory::countIn(showPage);
  EXPECT_GT(all, 0);
  for (long failing = 0; failing < all; ++failing) {
    {
      const FailingMemory memory(failing);
      showPage();
    }
    ASSERT_TRUE(gantt.paint() == right) << "allocation " << failing << " of " << all;
  }
}

// What ends can't fail: the call says so before, or it succeeds.
TEST(FailedDeletion, LeavesTheProjectOrEndsIt) {
  long all = 1;
  // Round -1 deletes with memory intact and sets the bound for the others: five allocations give
  // rounds 0 to 4.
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
    // Out of memory must mean that the project is still there, so the same call has to succeed now
    // that memory is back. Another error fails the assertion below.
    if (result == Result::outOfMemory) result = end();
    ASSERT_EQ(result, Result::ok) << "allocation " << failing << " of " << all;
  }
  EXPECT_GT(all, 1);
}

}  // namespace
}  // namespace support
