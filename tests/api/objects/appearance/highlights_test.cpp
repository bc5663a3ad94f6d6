/*
 * Checks highlights from three sides: their attributes by number, the record of what they are
 * assigned to, and the colour they give a drawn cell. Each test runs on a new one-column chart
 * with a new highlight. Inside a test the steps build on one another, because values and
 * assignments stay until a later call changes them.
 */
#include <gtest/gtest.h>

#include "support/attribute_cases.h"
#include "support/table_chart.h"
#include "vocabulary/link.h"
#include "vocabulary/node.h"

namespace support {
namespace {

class Highlights : public testing::Test, protected TableChart {
 protected:
  Highlights() : TableChart({3000}) {}

  const Object<HighlightAttr> highlight = chart.create<HighlightAttr>();
};

TEST_F(Highlights, Attributes) {
  // Read before the first write, so these are the values of a new highlight. A third number is the
  // result expected instead of success.
  expectReadings(highlight, {{/*lineColor*/ 14, 8},
                             {/*separatorColor*/ 5, 8},
                             {/*strikeColor*/ 18, 8},
                             {/*fillColors*/ 100, 1},
                             {101, 8},
                             {/*fillColor*/ 1403, 0},
                             {/*lineType*/ 15, 0},
                             {/*fillColorField*/ 1556, -1},
                             {/*retired7*/ 7, 0, 10},
                             {/*retired9To13*/ 13, 0, 10},
                             {103, 0, 4}});
  // A fourth number is the value to read back where it differs from the written one: 65535 for the
  // line colour comes back as -1, the same sixteen bits read as signed.
  expectAttributes(highlight, {{/*priority*/ 1, 101, 5},
                               {/*priority*/ 1, -1, 5},
                               {/*priority*/ 1, 100},
                               {/*separatorColor*/ 5, 2},
                               {/*strikePattern*/ 6, 9, 5},
                               {/*strikePattern*/ 6, 8},
                               {/*fillColor*/ 8, 3},
                               {/*fillColor*/ 1125, 4},
                               {/*fillColor*/ 1403, 5},
                               {/*lineColor*/ 14, 65535, 0, -1},
                               {/*lineType*/ 15, 6, 5},
                               {/*lineType*/ 15, 119, 5},
                               {/*lineType*/ 15, 118},
                               {/*lineThickness*/ 16, -1, 5},
                               {/*lineThickness*/ 1430, 30},
                               {/*fillPattern*/ 17, 1276},
                               {/*fillPattern*/ 1631, 63},
                               {/*strikeColor*/ 18, 6},
                               {/*patternBackgroundColor*/ 19, 7},
                               {/*patternBackgroundColor*/ 1827, 9},
                               {/*fillColors*/ 102, 10},
                               {/*furtherFillColorFields*/ 201, 3},
                               {/*furtherFillColorFields*/ 202, 10004},
                               {/*fieldFill*/ 1495, 1497},
                               {/*lineColorField*/ 1555, -2, 5},
                               {/*lineColorField*/ 1555, 1},
                               {/*fillColorField*/ 1556, 2},
                               {/*separatorColorField*/ 1558, 4},
                               {/*strikeColorField*/ 1559, 5},
                               {/*separatorThickness*/ 1627, 20},
                               {/*separatorLineType*/ 1628, 3},
                               {/*strikeThickness*/ 1629, 40},
                               {/*strikeLineType*/ 1630, 4},
                               {/*userValue*/ 200, 12},
                               {/*retired9To13*/ 9, 1, 10}});
  // Shows which numbers share a value. 100 gives 5, the last fill colour written above through
  // 1403, and 101 gives 9, written as the pattern background through 1827; 1557 gives the 3
  // written through 201.
  expectReadings(highlight, {{/*fillColors*/ 100, 5},
                             {101, 9},
                             {/*patternBackgroundColorField*/ 1557, 3},
                             {/*fillColorField*/ 1556, 2}});
}

TEST_F(Highlights, AreAddedToTheNodesOfACollectionUpToTheFirstFailure) {
  const auto nodes = project.create<CollectionAttr>(CollectionKind::ordered);
  std::vector<Handle> members{project.create<LinkAttr>(LinkKind::inNet)};
  for (int count = 0; count < 3; ++count)
    members.push_back(project.create<NodeAttr>(NodeKind::standard));
  for (const Handle member : members) check(ycAddToCltn(client, nodes, member, nullptr));

  // Taking a highlight from a node that lacks it counts as success, unlike the same request for a
  // box in the next test.
  EXPECT_EQ(ycRemoveNodeHlt(client, chart, members[1], highlight), Result::ok);
  check(ycAddNodeHlt(client, chart, members[2], highlight));
  // The collection holds the link, then three nodes, and the middle node already has the
  // highlight. The link does not stop the walk, the first node gets the highlight, the middle one
  // ends it, and the last is not reached. The next two lines prove this: members[1] now refuses a
  // second assignment while members[3] still accepts its first.
  EXPECT_EQ(ycAddNodeHlt(client, chart, nodes, highlight), Result::highlightAssigned);
  EXPECT_EQ(ycAddNodeHlt(client, chart, members[1], highlight), Result::highlightAssigned);
  EXPECT_EQ(ycAddNodeHlt(client, chart, members[3], highlight), Result::ok);
  EXPECT_EQ(highlight.remove(), Result::stillInUse);
  EXPECT_EQ(ycRemoveNodeHlt(client, chart, nodes, highlight), Result::ok);

  EXPECT_EQ(ycAddNodeHlt(client, chart, members[0], highlight), Result::unsuitableObject);
  EXPECT_EQ(ycAddNodeHlt(client, project.create<ChartAttr>(ChartKind::bar), members[1], highlight),
            Result::foreignObject);
  // The link is now the one user left, so releasing it must be enough for the removal to succeed.
  check(ycAddLinkHlt(client, chart, members[0], highlight));
  EXPECT_EQ(highlight.remove(), Result::stillInUse);
  check(ycRemoveLinkHlt(client, chart, members[0], highlight));
  EXPECT_EQ(highlight.remove(), Result::ok);
}

TEST_F(Highlights, AChangeShowsInCombinationsAlsoWhileFormatsAreSuspended) {
  constexpr uint32_t red = 0xFF0000, green = 0x00FF00;
  const Row row = addRow(newFormat(u"$0"), {u""});
  highlight.set(HighlightAttr::fillColor, Color::red);
  check(ycAddBoxHlt(client, chart, row.box, highlight));
  // A second highlight without a colour makes the box show a combination of two, which has to
  // follow changes of one part.
  check(ycAddBoxHlt(client, chart, row.box, chart.create<HighlightAttr>()));
  const int area = picture().count(red);
  // A lower bound, so that the equal counts below cannot be met by zero pixels.
  EXPECT_GT(area, 1000);

  chart.set(ChartAttr::suspendUpdates, Updates::formatRelayout);
  highlight.set(HighlightAttr::fillColor, Color::green);
  chart.set(ChartAttr::resumeUpdates, Updates::formatRelayout);
  EXPECT_EQ(picture().count(green), area);
  const auto model = chart.create<HighlightAttr>().set(HighlightAttr::fillColor, Color::red);
  // Copies from model to highlight, so the assigned highlight turns red again without a new
  // assignment.
  check(ycCopyObjectAttr(client, model, highlight));
  EXPECT_EQ(picture().count(red), area);
  check(ycRemoveBoxHlt(client, chart, row.box, highlight));
  EXPECT_EQ(picture().count(red), 0);
  EXPECT_EQ(ycRemoveBoxHlt(client, chart, row.box, highlight), Result::highlightNotAssigned);
}

}  // namespace
}  // namespace support
