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
  expectReadings(highlight, {{14, 8},
                             {5, 8},
                             {18, 8},
                             {100, 1},
                             {101, 8},
                             {1403, 0},
                             {15, 0},
                             {1556, -1},
                             {7, 0, 10},
                             {13, 0, 10},
                             {103, 0, 4}});
  expectAttributes(highlight,
                   {{1, 101, 5}, {1, -1, 5},   {1, 100},     {5, 2},       {6, 9, 5},
                    {6, 8},      {8, 3},       {1125, 4},    {1403, 5},    {14, 65535, 0, -1},
                    {15, 6, 5},  {15, 119, 5}, {15, 118},    {16, -1, 5},  {1430, 30},
                    {17, 1276},  {1631, 63},   {18, 6},      {19, 7},      {1827, 9},
                    {102, 10},   {201, 3},     {202, 10004}, {1495, 1497}, {1555, -2, 5},
                    {1555, 1},   {1556, 2},    {1558, 4},    {1559, 5},    {1627, 20},
                    {1628, 3},   {1629, 40},   {1630, 4},    {200, 12},    {9, 1, 10}});
  expectReadings(highlight, {{100, 5}, {101, 9}, {1557, 3}, {1556, 2}});
}

TEST_F(Highlights, AreAddedToTheNodesOfACollectionUpToTheFirstFailure) {
  const auto nodes = project.create<CollectionAttr>(CollectionKind::ordered);
  std::vector<Handle> members{project.create<LinkAttr>(LinkKind::inNet)};
  for (int count = 0; count < 3; ++count)
    members.push_back(project.create<NodeAttr>(NodeKind::standard));
  for (const Handle member : members) check(ycAddToCltn(client, nodes, member, nullptr));

  EXPECT_EQ(ycRemoveNodeHlt(client, chart, members[1], highlight), Result::ok);
  check(ycAddNodeHlt(client, chart, members[2], highlight));
  EXPECT_EQ(ycAddNodeHlt(client, chart, nodes, highlight), Result::highlightAssigned);
  EXPECT_EQ(ycAddNodeHlt(client, chart, members[1], highlight), Result::highlightAssigned);
  EXPECT_EQ(ycAddNodeHlt(client, chart, members[3], highlight), Result::ok);
  EXPECT_EQ(highlight.remove(), Result::stillInUse);
  EXPECT_EQ(ycRemoveNodeHlt(client, chart, nodes, highlight), Result::ok);

  EXPECT_EQ(ycAddNodeHlt(client, chart, members[0], highlight), Result::unsuitableObject);
  EXPECT_EQ(ycAddNodeHlt(client, project.create<ChartAttr>(ChartKind::bar), members[1], highlight),
            Result::foreignObject);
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
  check(ycAddBoxHlt(client, chart, row.box, chart.create<HighlightAttr>()));
  const int area = picture().count(red);
  EXPECT_GT(area, 1000);

  chart.set(ChartAttr::suspendUpdates, Updates::formatRelayout);
  highlight.set(HighlightAttr::fillColor, Color::green);
  chart.set(ChartAttr::resumeUpdates, Updates::formatRelayout);
  EXPECT_EQ(picture().count(green), area);
  const auto model = chart.create<HighlightAttr>().set(HighlightAttr::fillColor, Color::red);
  check(ycCopyObjectAttr(client, model, highlight));
  EXPECT_EQ(picture().count(red), area);
  check(ycRemoveBoxHlt(client, chart, row.box, highlight));
  EXPECT_EQ(picture().count(red), 0);
  EXPECT_EQ(ycRemoveBoxHlt(client, chart, row.box, highlight), Result::highlightNotAssigned);
}

}  // namespace
}  // namespace support
