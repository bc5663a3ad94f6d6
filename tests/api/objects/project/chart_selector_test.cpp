/*
 * Builds one small chart whose objects carry short names and checks which of them a selector lists
 * for a chart, scale, rectangle, cell, row, node or link. The fixture registers the names in a
 * Plan, so a selection comes back as one string, and the tests compare the order of the names too.
 * Queries go through a single helper that sets the source first and the criterion after it. A
 * refused selection arrives as text such as "error 243" and is compared in the same way.
 */
#include <gtest/gtest.h>

#include "support/gantt.h"
#include "support/plan.h"
#include "vocabulary/selector.h"

namespace support {
namespace {

using enum Criterion;
using Source = SelectorSource;

//   row 2   table cell T   A: days 1 to 3       B: 8 to 12
//   row 3                  C: 5 to 7, linked from A              the date line L at day 20
class ChartSelectors : public testing::Test {
 protected:
  // B is added only here, after the member initialisers have made A, C and their link. Hence nodes
  // are listed as "A C B", in order of creation and not of rows.
  ChartSelectors() {
    plan.name(a, "A");
    plan.name(gantt.addBar(2, 8, 12), "B");
    plan.name(c, "C");
    plan.name(link, "AC");
    plan.name(gantt.addTableRow(2, u"Text"), "T");
    plan.name(gantt.addDateLine(20), "L");
    plan.name(gantt.layer, "layer");
    plan.name(gantt.ribbon, "ribbon");
    plan.name(gantt.tableFormat, "table");
    plan.node('X');  // in no chart
  }

  // The enumerators of source and criterion double as attribute numbers of the selector. What is
  // stored under them is where to search and an optional value that narrows the criterion.
  std::string select(Source source, Handle from, Criterion criterion, Handle value = 0,
                     SelectorKind kind = SelectorKind::object) {
    const auto selector = gantt.project.create<SelectorAttr>(kind);
    check(selector.trySet(int32_t(source), from));
    check(selector.trySet(int32_t(criterion), value));
    return plan.namesOf(selector);
  }
  // Rows count from 1 and may be fractional: day 10 in row 2.5 gives x = tableWidth + 10 *
  // dayWidth and y = 1.5 * rowHeight.
  Object<PositionAttr> pointAt(double day, double row) const {
    const auto point = gantt.chart.create<PositionAttr>(PositionKind::point);
    check(ycSetPosition(gantt.client, 0, point, int32_t(Coordinates::world),
                        int32_t(Gantt::tableWidth + day * Gantt::dayWidth),
                        int32_t((row - 1) * Gantt::rowHeight)));
    return point;
  }
  // The corners stay 0.05 of a row inside the outer rows, so that the rectangle does not touch the
  // neighbouring ones. Row 2 alone spans 1.05 to 1.95 row heights.
  Handle rect(double from, double to, int firstRow, int lastRow) const {
    return gantt.chart.create<RectAttr>(RectKind::world)
        .set(RectAttr::setFirstCorner, pointAt(from, firstRow + 0.05))
        .set(RectAttr::setSecondCorner, pointAt(to, lastRow + 0.95));
  }

  // The order of these members matters: plan needs the project of gantt, and link needs both bars.
  Gantt gantt;
  Plan plan{gantt.project};
  const Object<NodeAttr> a = gantt.addBar(2, 1, 3);
  const Object<NodeAttr> c = gantt.addBar(3, 5, 7);
  const Object<LinkAttr> link = gantt.addLink(a, c);
};

TEST_F(ChartSelectors, ListWhatAChartHas) {
  const std::pair<Criterion, const char*> cases[] = {
      {nodes, "A C B"},  {links, "AC"},  {boxes, "T"},           {valueLines, "L"},
      {layers, "layer"}, {phantoms, ""}, {usedFormats, "table"}, {charts, "error 243"},
  };
  for (const auto& [criterion, selected] : cases) {
    EXPECT_EQ(select(Source::chart, gantt.chart, criterion), selected) << int(criterion);
  }
  EXPECT_EQ(select(Source::chart, gantt.chart, nodes, 0, SelectorKind::chart), "A C B");
  EXPECT_EQ(select(Source::scale, gantt.scale, ribbons, gantt.section), "ribbon");
  // This section was never made part of the scale, so asking the scale for its ribbons is refused.
  const auto other = gantt.project.create<SectionAttr>(SectionKind::time);
  EXPECT_EQ(select(Source::scale, gantt.scale, ribbons, other), "error 364");
}

TEST_F(ChartSelectors, FindWhatLiesInARectangle) {
  // A (1 to 3) fits between 0.5 and 10, while B (8 to 12) only reaches in and is found by touching
  // alone.
  EXPECT_EQ(select(Source::insideRect, rect(0.5, 10, 2, 2), nodes), "A");
  EXPECT_EQ(select(Source::touchingRect, rect(0.5, 10, 2, 2), nodes), "A B");
  EXPECT_EQ(select(Source::insideRect, rect(0.5, 10, 2, 2), links), "");
  EXPECT_EQ(select(Source::touchingRect, rect(0.5, 10, 2, 2), links), "AC");
  EXPECT_EQ(select(Source::insideRect, rect(0.5, 7.5, 1, 4), linksAndNodes), "AC A C");
  // Day -5 lies left of the time column, over the table, which brings in T; day 2 cuts through A.
  EXPECT_EQ(select(Source::touchingRect, rect(-5, 2, 2, 3), linksBoxesAndNodes), "T A");
  EXPECT_EQ(select(Source::touchingRect, rect(11, 25, 2, 4), allObjects), "B L");
  // The rectangle is in row 4, far from T in row 2, so with this source it does not limit the
  // result.
  EXPECT_EQ(select(Source::anywhere, rect(11, 12, 4, 4), boxes), "T");
}

TEST_F(ChartSelectors, FindWhatLiesInACellOrBand) {
  EXPECT_EQ(select(Source::position, gantt.cell(Gantt::timeColumn, 3), nodes), "C");
  // Day 25 is well past the end of C at day 7: the point only picks the cell, and what lies in
  // that cell is listed.
  EXPECT_EQ(select(Source::position, pointAt(25, 3.5), nodes), "C");
  EXPECT_EQ(select(Source::position, gantt.cell(Gantt::tableColumn, 2), nodes), "");
  EXPECT_EQ(
      select(Source::position, gantt.cell(Gantt::timeColumn, 3), nodes, 0, SelectorKind::chart),
      "C");
  // A cell of the table column is enough to name the row, and C is found although it lies in the
  // time column.
  EXPECT_EQ(select(Source::row, gantt.cell(Gantt::tableColumn, 3), allObjects), "C");
  // The position was never given a column or row.
  const auto nowhere = gantt.chart.create<PositionAttr>(PositionKind::cell);
  EXPECT_EQ(select(Source::row, nowhere, allObjects), "error 152");
}

TEST_F(ChartSelectors, FindHighlightsInUse) {
  const auto red = gantt.look(0xFF0000), blue = gantt.look(0x0000FF);
  plan.name(red, "red");
  plan.name(blue, "blue");
  plan.name(link.get(ChartLinkAttr::firstHilite), "green");
  a.set(ChartNodeAttr::addHilite, red).set(ChartNodeAttr::addHilite, blue);
  const auto used = SelectorKind::usedAttributes;
  EXPECT_EQ(select(Source::node, a, highlightsOfNode, gantt.chart, used), "red blue");
  EXPECT_EQ(select(Source::node, c, highlightsOfNode, gantt.chart, used), "");
  EXPECT_EQ(select(Source::node, plan.node('X'), highlightsOfNode, gantt.chart, used), "error 111");
  EXPECT_EQ(select(Source::link, link, highlightsOfLink, gantt.chart, used), "green");
  // The value is a collection here, and the result follows its order: green from the link AC, then
  // red and blue from A.
  EXPECT_EQ(select(Source::chart, gantt.chart, usedHighlights, plan.collect("AC A")),
            "green red blue");
  // The containers were given no names, so they show as question marks and just their number is
  // tested.
  EXPECT_EQ(select(Source::chart, gantt.chart, dataContainers, 0, used), "? ? ? ?");
}

}  // namespace
}  // namespace support
