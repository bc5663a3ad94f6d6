/*
 * Tests the links between bars through their attributes, their drawn pixels and the bars at their
 * ends. The fixture draws three bars in rows 2 to 4 and links the first two. Tests then change an
 * end, take the link out, route it again, copy it or delete it, and compare what the link reports
 * with what the nodes count and what is painted. Links made later also take settings from a
 * template, which is addressed as object 0 in the chart.
 */
#include <gtest/gtest.h>

#include "support/attribute_cases.h"
#include "support/gantt.h"

namespace support {
namespace {

class Links : public testing::Test {
 protected:
  // Paints afresh at each call, so changes made since the last call are included.
  int drawnPixels() const { return gantt.paint().count(Gantt::linkColor); }
  // −1, −1 beyond the ends.
  std::pair<int, int> pathPoint(PathStep step) const {
    // The values are finer than pixels; a caller divides them by Gantt::pixel to compare them with
    // a picture.
    int32_t x = 0, y = 0;
    check(ycGetLinkCoord(gantt.client, gantt.chart, link, int32_t(step), &x, &y));
    return {x, y};
  }

  Gantt gantt;
  const Object<NodeAttr> first = gantt.addBar(2, 1, 3);
  const Object<NodeAttr> second = gantt.addBar(3, 6, 9);
  const Object<NodeAttr> third = gantt.addBar(4, 12, 14);
  const Object<LinkAttr> link = gantt.addLink(first, second);
};

TEST_F(Links, HaveTheirAttributes) {
  // Entries give the attribute number and the value; a third number is the result code where
  // reading is expected to fail, as for the format with 17.
  expectReadings(link, {{/*successor*/ 1, second},
                        {/*predecessor*/ 2, first},
                        {/*kind*/ 1080, 1},
                        {/*relationType*/ 1866, 3},
                        {/*startPort*/ 7, 2},
                        {/*endPort*/ 8, 4},
                        {/*linkType*/ 13, 0},
                        {/*format*/ 4, 0, 17},
                        {/*isInChart*/ 17, 1},
                        {/*routingKind*/ 21, 0},
                        {/*firstBundleLink*/ 1301, 0}});
  // Here values are set, and the refused ones carry their result code. They mark the limits:
  // layoutCode takes 6 but neither 0 nor 7, and routingKind takes 2 and 4 but not the 3 between
  // them.
  expectAttributes(link, {{/*dataContainer*/ 3, gantt.record(0, 1)},
                          {/*level*/ 14, 7},
                          {/*layoutCode*/ 15, 6},
                          {/*layoutCode*/ 15, 0, 5},
                          {/*layoutCode*/ 15, 7, 5},
                          {/*sense*/ 16, 2},
                          {/*sense*/ 16, 3, 5},
                          {/*timeUnit*/ 41, 8},
                          {/*timeUnit*/ 41, 4, 5},
                          {/*calendar*/ 139, first, 11},
                          {/*relationType*/ 1866, 1},
                          {/*userValue*/ 200, 9},
                          {/*startPort*/ 7, -503},
                          {/*startPort*/ 7, 20103, 4},
                          {/*endPort*/ 8, 1011, 4},
                          {/*endPort*/ 8, 15, 4},
                          {/*startSymbol*/ 9, 3},
                          {/*endSymbol*/ 10, 4},
                          {/*endPortFixed*/ 11, 1},
                          {/*startPortFixed*/ 12, 2, 0, 0},
                          {/*routingKind*/ 21, 2},
                          {/*routingKind*/ 21, 3, 5},
                          {/*routingKind*/ 21, 4},
                          {/*visible*/ 25, 0},
                          {/*visible*/ 25, 1},
                          {/*pathPoints*/ 31, 2},
                          {/*suppressed*/ 42, 1},
                          {/*markType*/ 5, 1},
                          {/*markType*/ 1182, 4},
                          {/*startLayer*/ 50, gantt.layer},
                          {/*endLayer*/ 51, gantt.layer},
                          {/*format*/ 4, gantt.chart.create<FormatAttr>(FormatKind::node)},
                          {/*format*/ 4, gantt.tableFormat, 2},
                          {/*outerEnd*/ 1300, first, 4}});
  // Visibility belongs to a link within a chart. Without a chart, setting and reading fail with
  // different codes.
  EXPECT_EQ(link.in(0).trySet(ChartLinkAttr::visible, true), Result::noChart);
  EXPECT_EQ(link.in(0).tryGet(ChartLinkAttr::visible), Result::wrongObject);
  // The template has no ends or id of its own and cannot be taken out of the chart, so these are
  // refused.
  expectAttributes(gantt.client.object<LinkAttr>(0).in(gantt.chart),
                   {{/*successor*/ 1, first, 11},
                    {/*id*/ 38, 1, 11},
                    {/*removeFromChart*/ 1540, 0, 11},
                    {/*routeAtOffsets/presentOffsets*/ 1233, gantt.cell(2, 2), 4}});

  // Starts at a value no call would be asked for, to show that a refused creation does not write
  // the handle.
  Handle untouched = 77;
  EXPECT_EQ(ycCreateLink(gantt.client, gantt.project, 2, &untouched), Result::badLinkKind);
  EXPECT_EQ(ycCreateLink(gantt.client, gantt.project, 1, &untouched), Result::wrongClass);
  EXPECT_EQ(untouched, 77);
}

TEST_F(Links, KeepTheOffsetsOfTheirAnnotationWhenNewOnesAreRefused) {
  // One position object carries the offsets both ways, into the link and back out.
  const auto offsets = gantt.cell(1, 1);
  const auto setPair = [&](int32_t columns, int32_t rows) {
    check(ycSetPosition(gantt.client, 0, offsets, int32_t(Coordinates::stored), columns, rows));
  };
  setPair(3, 4);
  link.set(ChartLinkAttr::annotationOffsets, offsets);
  // A node is no position, and the refusal must not clear what the link already has.
  EXPECT_EQ(link.trySet(ChartLinkAttr::annotationOffsets, first), Result::wrongObject);

  // Wipes the carrier first. The 3 and 4 read at the end can then only come from the link itself.
  setPair(0, 0);
  link.get(ChartLinkAttr::annotationOffsets, offsets);
  int32_t columns = 0, rows = 0;
  check(ycGetPosition(gantt.client, 0, offsets, int32_t(Coordinates::stored), &columns, &rows));
  EXPECT_EQ(std::pair(columns, rows), std::pair(3, 4));
}

TEST_F(Links, FollowANewEndAndVanishWithoutOne) {
  link.set(LinkAttr::successor, third);
  // The link now reaches to day 12, where the third bar begins; two pixels of tolerance leave room
  // for how the end is drawn.
  EXPECT_NEAR(gantt.paint().boxOf(Gantt::linkColor).value().right, Gantt::xOf(12), 2);
  EXPECT_EQ(first.get(NodeAttr::successor[0]), third);
  EXPECT_EQ(second.get(NodeAttr::predecessorCount), 0);

  // A node of another project cannot become an end.
  const auto stranger = gantt.client.create<ProjectAttr>().create<NodeAttr>(1);
  EXPECT_EQ(link.trySet(LinkAttr::successor, stranger), Result::foreignObject);
  // The link survives without a successor and still knows its predecessor, but it leaves the
  // chart, and the first node stops counting it.
  link.set(LinkAttr::successor, 0);
  EXPECT_EQ(drawnPixels(), 0);
  EXPECT_FALSE(link.get(ChartLinkAttr::isInChart));
  EXPECT_EQ(link.get(LinkAttr::predecessor), first);
  EXPECT_EQ(first.get(NodeAttr::successorCount), 0);
}

TEST_F(Links, AreTakenOutRoutedAgainAndDeleted) {
  // Taken before the removal, for comparison once the link is routed again.
  const int drawn = drawnPixels();
  check(ycRemoveLink(gantt.client, gantt.chart, link));
  // Placing one of its bars anew must not bring back a link that was taken out on purpose.
  second.set(ChartNodeAttr::placeAt, 0).set(ChartNodeAttr::placeAt, gantt.cell(2, 3));
  EXPECT_EQ(drawnPixels(), 0);

  const auto links = gantt.project.create<CollectionAttr>(CollectionKind::ordered);
  // The collection is given the same link twice with a node in between. Routing and deleting both
  // have to succeed in spite of that.
  for (const Handle member : {Handle(link), Handle(first), Handle(link)}) {
    check(ycAddToCltn(gantt.client, links, member, nullptr));
  }
  check(ycRouteLink(gantt.client, gantt.chart, links, 0));
  EXPECT_EQ(drawnPixels(), drawn);
  check(ycDeleteLink(gantt.client, links));
  EXPECT_EQ(drawnPixels(), 0);
  EXPECT_EQ(first.get(NodeAttr::successorCount), 0);
  // A node alone, by contrast, is refused.
  EXPECT_EQ(ycDeleteLink(gantt.client, first), Result::unsuitableObject);
}

TEST_F(Links, HandOutTheirPath) {
  const auto pixelsOf = [](std::pair<int, int> point) {
    return std::pair(point.first / Gantt::pixel, point.second / Gantt::pixel);
  };
  // The path runs from the end of the first bar, day 3 in row 2, to the start of the second, day 6
  // in row 3.
  EXPECT_EQ(pixelsOf(pathPoint(PathStep::first)), std::pair(Gantt::xOf(3), Gantt::middleOf(2)));
  EXPECT_EQ(pixelsOf(pathPoint(PathStep::last)), std::pair(Gantt::xOf(6), Gantt::middleOf(3)));
  // The last point was read just before, so the next step goes beyond the end.
  EXPECT_EQ(pathPoint(PathStep::next), std::pair(-1, -1));
}

TEST_F(Links, NewOnesTakeAfterTheTemplate) {
  const auto pattern = gantt.client.object<LinkAttr>(0).in(gantt.chart);
  // The template has to be set before the new link is created, since it is consulted at creation.
  pattern.set(LinkAttr::level, 3).set(ChartLinkAttr::routingKind, RoutingKind::direct);
  pattern.set(ChartLinkAttr::startPort, 3).set(ChartLinkAttr::endSymbol, 2);
  expectReadings(
      gantt.project.create<LinkAttr>(LinkKind::inNet).in(gantt.chart),
      {{/*level*/ 14, 3}, {/*routingKind*/ 21, 4}, {/*startPort*/ 7, 3}, {/*endSymbol*/ 10, 2}});
  // The link of the fixture is older than these settings and keeps its own.
  expectReadings(link, {{/*level*/ 14, 0}, {/*routingKind*/ 21, 0}});
}

TEST_F(Links, CopiesGetTheEndsWithinTheirProjectOnly) {
  // Begins with other ends and another symbol, so that the copy has something to overwrite.
  const auto near = gantt.addLink(second, third).set(ChartLinkAttr::endSymbol, 5);
  check(ycCopyObjectAttr(gantt.client, link, near));
  expectReadings(near, {{/*predecessor*/ 2, first},
                        {/*successor*/ 1, second},
                        {/*endSymbol*/ 10, link.get(ChartLinkAttr::endSymbol)}});
  // The copied link no longer ends at the third bar, and the count there has to follow.
  EXPECT_EQ(third.get(NodeAttr::predecessorCount), 0);

  const auto project = gantt.client.create<ProjectAttr>();
  // Has a successor beforehand, to show that copying from another project clears the ends: those
  // of the source cannot be used here, and the old one is not kept either.
  const auto far =
      project.create<LinkAttr>(119).set(LinkAttr::successor, project.create<NodeAttr>(1));
  check(ycCopyObjectAttr(gantt.client, link, far));
  expectReadings(far, {{/*successor*/ 1, 0}, {/*predecessor*/ 2, 0}});
}

TEST_F(Links, AreMarkedWithTheirNode) {
  // Does not touch the first bar and so must stay unmarked.
  const auto other = gantt.addLink(second, third);
  first.set(ChartNodeAttr::markWithLinks, MarkType::frame);
  EXPECT_EQ(first.get(ChartNodeAttr::markType), MarkType::frame);
  EXPECT_EQ(link.get(ChartLinkAttr::markType), MarkType::frame);
  EXPECT_EQ(other.get(ChartLinkAttr::markType), MarkType::none);
}

}  // namespace
}  // namespace support
