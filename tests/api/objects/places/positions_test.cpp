/*
 * Moves positions in one kind of coordinates and reads them back in another, on charts whose
 * measures are known, so that expected places can be worked out by hand. moveTo() hands back the
 * result code so that tests can expect a refusal, while placeOf() checks for success and returns
 * the pair. The tests go on to cells whose bands are inserted or deleted, charts that grow on
 * demand, values in numeric rows and steps from band to band. Many of them reuse one position, so
 * each step starts from where the one before left it.
 */
#include <gtest/gtest.h>

#include "support/attribute_cases.h"
#include "support/gantt.h"

namespace support {
namespace {

using Pair = std::pair<int32_t, int32_t>;

// The view matters for device coordinates, so the other modes leave it at 0.
int moveTo(const Object<PositionAttr>& position, Coordinates mode, Pair to, Handle view = 0) {
  return ycSetPosition(position.client, view, position, int(mode), to.first, to.second);
}

Pair placeOf(const Object<PositionAttr>& position, Coordinates mode, Handle view = 0) {
  Pair pair;
  check(ycGetPosition(position.client, view, position, int(mode), &pair.first, &pair.second));
  return pair;
}

TEST(Positions, ConvertBetweenAllCoordinates) {
  const Gantt gantt(3, 10);
  const auto point = gantt.chart.create<PositionAttr>(PositionKind::point);
  check(moveTo(point, Coordinates::bandNumbers, {Gantt::timeColumn, 2}));
  // A point set by band numbers lands in the middle of its bands. The table column is 2200 wide
  // and ten days of 220 follow, so x is 2200 + 1100. Row 2 gives y = 660 + 330. At 22 units a
  // pixel that is 150 and 45, and of a chart of about 4400 by 2640 it is 75 and 38 percent.
  EXPECT_EQ(placeOf(point, Coordinates::world), Pair(Gantt::left + 3300, Gantt::top + 990));
  EXPECT_EQ(placeOf(point, Coordinates::device, gantt.view), Pair(150, 45));
  EXPECT_EQ(placeOf(point, Coordinates::percent), Pair(75, 38));
  EXPECT_EQ(point.get(PositionAttr::seconds), Gantt::secondsOf(5));
  EXPECT_EQ(point.get(PositionAttr::timeText), Gantt::textOf(5));

  // Day 2 is at 2200 + 2 * 220 = 2640. One second more is far less than a unit, so it does not
  // show in world coordinates, yet reading the seconds must still return it.
  point.set(PositionAttr::seconds, Gantt::secondsOf(2) + 1);
  EXPECT_EQ(placeOf(point, Coordinates::world), Pair(Gantt::left + 2640, Gantt::top + 990));
  EXPECT_EQ(point.get(PositionAttr::seconds), Gantt::secondsOf(2) + 1) << "it is not rounded";

  // Pixel 100 is at 2200, where the time column begins, and pixel 60 is at 1320, where row 3
  // begins. A border thus belongs to the band that starts there.
  check(moveTo(point, Coordinates::device, {100, 60}, gantt.view));
  EXPECT_EQ(placeOf(point, Coordinates::bandNumbers), Pair(2, 3)) << "a border starts a pixel";
  check(moveTo(point, Coordinates::percent, {25, 100}));
  EXPECT_EQ(placeOf(point, Coordinates::world), Pair(1101, 2640 + 2 * Gantt::top));
  // A quarter of the width lies in the table column, which has no time.
  EXPECT_EQ(point.tryGet(PositionAttr::seconds), Result::noTimeBand);

  // Outside the chart the virtual numbers count on as if bands of 1000 units followed. The four
  // rows end at 2640, and 2060 further down is the third one after them, row 7. To the left the
  // count starts at -1, so -1500 is in column -2.
  check(moveTo(point, Coordinates::world, {-1500, 4700}));
  EXPECT_EQ(placeOf(point, Coordinates::virtualBandNumbers), Pair(-2, 7));
  // Virtual band numbers can be read but not set.
  EXPECT_EQ(moveTo(point, Coordinates::virtualBandNumbers, {}), Result::unknownMode);
  EXPECT_EQ(moveTo(point, Coordinates::device, {}, gantt.chart), Result::wrongViewKind);
}

TEST(Positions, ACellFollowsItsBandsUntilTheyAreDeleted) {
  const Gantt gantt;
  const auto cell = gantt.cell(Gantt::timeColumn, 3).set(PositionAttr::anchor, CellAnchor::start);
  const auto cells = gantt.chart.create<RectAttr>(RectKind::cells);
  cells.set(RectAttr::setFirstCorner, cell).set(RectAttr::setSecondCorner, cell);
  // The new row goes in before the cell, so the cell moves from row 3 to row 4 along with its own
  // band.
  check(ycInsertBand(gantt.client, gantt.chart, int(BandKind::row), int(Placement::before), cell));
  gantt.cell(1, 3).as<BandAttr>().set(BandAttr::rowHeight, 100);
  EXPECT_EQ(placeOf(cell, Coordinates::bandNumbers), Pair(2, 4));
  // The anchor is the start of the cell, so y is what lies above it: two rows of 660 and the new
  // one of 100, 1420 in all.
  EXPECT_EQ(placeOf(cell, Coordinates::world), Pair(Gantt::left + 2200, Gantt::top + 1420));

  int32_t count = 0;
  check(ycDeleteEmptyBands(gantt.client, cell, int(EmptyBands::rows), &count));
  // The cell's own row is the one deleted. Cell and rectangle then have no band, and neither
  // passes over to a neighbouring row.
  EXPECT_EQ(count, 1);
  EXPECT_EQ(cell.as<BandAttr>().trySet(BandAttr::rowHeight, 5), Result::noBand);
  EXPECT_EQ(cells.as<BandAttr>().trySet(BandAttr::rowHeight, 5), Result::noBand);
  // A cell that lost its row is still accepted here, and the search below gives it a band again.
  check(ycInsertBand(gantt.client, gantt.chart, int(BandKind::row), int(Placement::after), cell));
  check(ycGetNextRasterPosition(gantt.client, 0, int(BandSearch::topBand), int(Placement::atStart),
                                cell));
  EXPECT_EQ(cell.get(PositionAttr::rowKind), BandKind::fixedRow);
}

TEST(Positions, MakeTheBandsTheyNeedOnlyWhereTheChartAllowsIt) {
  const Client client;
  const auto chart = client.create<ProjectAttr>().create<ChartAttr>(ChartKind::bar);
  const auto cell = chart.create<PositionAttr>(PositionKind::cell);
  EXPECT_EQ(moveTo(cell, Coordinates::world, {500, 500}), Result::noBand);
  EXPECT_EQ(placeOf(cell, Coordinates::percent), Pair(0, 0));

  chart.set(ChartAttr::autoExtend, true);
  // Even a chart that may grow refuses places this far out, and the expectation at 0, 0 shows that
  // the refused calls left no bands behind.
  EXPECT_EQ(moveTo(cell, Coordinates::world, {500, 2000000000}), Result::noBand);
  EXPECT_EQ(moveTo(cell, Coordinates::bandNumbers, {1, 80000}), Result::noBand);
  EXPECT_EQ(moveTo(cell, Coordinates::world, {0, 0}), Result::noBand) << "still without bands";
  // New bands are 1000 units in size, so y = 2500 needs three rows and lies in the third.
  check(moveTo(cell, Coordinates::world, {500, 2500}));
  EXPECT_EQ(placeOf(cell, Coordinates::bandNumbers), Pair(1, 3));
  check(moveTo(cell, Coordinates::bandNumbers, {0, 1}));
  // Both numbers are the middle of a band of 1000 units.
  EXPECT_EQ(placeOf(cell, Coordinates::world), Pair(500, 500));

  const auto point = chart.create<PositionAttr>(PositionKind::point);
  check(moveTo(point, Coordinates::world, {-100, 30}));
  // x was outside the chart and comes back as the middle of a column, while y was inside and stays
  // 30.
  EXPECT_EQ(placeOf(point, Coordinates::world), Pair(500, 30));
}

TEST(Positions, ConvertValuesInANumericRow) {
  const Gantt gantt(1);
  check(
      ycInsertBand(gantt.client, gantt.chart, int(BandKind::numericRow), int(Placement::atEnd), 0));
  const auto axis = gantt.project.create<AxisAttr>(AxisKind::numeric)
                        .set(AxisAttr::startValue, 0)
                        .set(AxisAttr::endValue, 100);
  axis.set(AxisAttr::addSection, gantt.project.create<SectionAttr>(SectionKind::numeric)
                                     .set(SectionAttr::startValue, 0)
                                     .set(SectionAttr::unitWidth, 10));
  const auto band = gantt.cell(Gantt::timeColumn, 3).as<BandAttr>();
  // The entries are applied in order, so the row ends up with values from 20 to 100. At 10 units a
  // value its extent is (100 - 20) * 10 = 800.
  expectAttributes(band, {{/*numericAxis*/ 154, axis},
                          {/*minValue*/ 62, 90},
                          {/*maxValue*/ 63, 100},
                          {/*minValue*/ 62, 20}});
  EXPECT_EQ(band.get(BandAttr::rowExtent), 800);

  const auto point = gantt.chart.create<PositionAttr>(PositionKind::point);
  check(moveTo(point, Coordinates::bandNumbers, {Gantt::timeColumn, 3}));
  // Both ends of the range belong to the band, and 19 is just below it.
  expectAttributes(
      point,
      {{/*value*/ 7, 100}, {/*value*/ 1083, 20}, {/*value*/ 7, 19, Result::valueOutsideBand}});
  check(ycSetPositionDoubleAttr(gantt.client, point, PositionAttr::exactValue, 0, nullptr, 62.5));
  // Values grow upwards while y grows downwards, so the distance is taken from the top value: (100
  // - 62.5) * 10 = 375 below the start of row 3.
  EXPECT_EQ(placeOf(point, Coordinates::world).second, Gantt::top + 2 * Gantt::rowHeight + 375);
  double value = 0;
  check(ycGetPositionDoubleAttr(gantt.client, point, PositionAttr::exactValue, nullptr, 0, nullptr,
                                &value));
  EXPECT_DOUBLE_EQ(value, 62.5);
}

TEST(Positions, StepThroughBands) {
  const Gantt gantt;
  gantt.addBar(3, 1, 5);
  // The two bars share row 3 and overlap from day 4 to day 5, which makes it the row that
  // rowsWithOverlaps finds.
  gantt.addBar(3, 4, 8);
  const auto cell = gantt.cell(Gantt::tableColumn, 2);
  // Each step starts from the cell the previous one left, so the order of the entries counts. A
  // step changes the row or the column and keeps the other, and a refused step leaves both as they
  // were.
  const struct {
    BandSearch search;
    Placement direction;
    int result;
    Pair numbers;
  } steps[] = {
      {BandSearch::rows, Placement::after, Result::ok, {1, 3}},
      {BandSearch::timeColumns, Placement::atStart, Result::ok, {2, 3}},
      {BandSearch::rows, Placement::atEnd, Result::ok, {2, 4}},
      {BandSearch::rows, Placement::after, Result::noBand, {2, 4}},
      {BandSearch::rowsWithOverlaps, Placement::before, Result::ok, {2, 3}},
      {BandSearch::numericRows, Placement::atStart, Result::noBand, {2, 3}},
      {BandSearch::rows, Placement{5}, Result::unknownDirection, {2, 3}},
      {BandSearch{11}, Placement::after, Result::unknownMode, {2, 3}},
  };
  for (const auto& step : steps) {
    EXPECT_EQ(
        ycGetNextRasterPosition(gantt.client, cell, int(step.search), int(step.direction), cell),
        step.result);
    EXPECT_EQ(placeOf(cell, Coordinates::bandNumbers), step.numbers);
  }
}

TEST(Positions, HaveTheirAttributes) {
  const Gantt gantt;
  const auto cell = gantt.cell(Gantt::timeColumn, 2);
  // An entry holds the attribute's number, the value to set, the expected result and, where it
  // differs, the value that is read back. inCenterBand accepts 1, for example, and still reads 0.
  expectAttributes(cell, {{/*addressing*/ 4, 2},
                          {/*addressing*/ 4, 4, Result::outOfRange},
                          {/*addressing*/ 4, 3},
                          {/*anchor*/ 6, 3},
                          {/*anchor*/ 6, 0, Result::outOfRange},
                          {/*inCenterBand*/ 1096, 1, Result::ok, 0},
                          {/*crossBoundaries*/ 1573, -7},
                          {/*resolveSubView*/ 1874, 5, Result::ok, 1},
                          {/*userValue*/ 200, 17}});
  expectReadings(cell, {{/*kind*/ 1, 121},
                        {/*rowKind*/ 2, 1},
                        {/*columnKind*/ 1173, 3},
                        {/*value*/ 7, 0, Result::rowNotNumeric},
                        {/*clusterStructure*/ 16, 0, Result::wrongPositionKind},
                        {/*clusterNode*/ 141, 0, Result::wrongPositionKind},
                        {/*rankKey*/ 1085, 0, Result::unknownChartKind}});

  const auto point = gantt.chart.create<PositionAttr>(PositionKind::point);
  check(moveTo(point, Coordinates::bandNumbers, {Gantt::timeColumn, 2}));
  const uint32_t day = Gantt::secondsOf(3);
  // Order matters here too. The text "no date" is accepted without effect, so the time set in the
  // first entry is read back, and setting seconds to 0 likewise leaves the day set just before.
  expectAttributes(point, {{/*time*/ 5, Gantt::textOf(1)},
                           {/*time*/ 5, u"", Result::emptyText},
                           {/*timeText*/ 10, u"no date", Result::ok, Gantt::textOf(1)},
                           {/*secondsWithoutDst*/ 20, day},
                           {/*seconds*/ 11, 0, Result::ok, day},
                           {/*inCenterBand*/ 1096, 1, Result::wrongPositionKind},
                           {/*toPreviousNotch*/ 1897, 0, Result::noNotch}});
  expectAttributes(gantt.chart.create<PositionAttr>(PositionKind::curvePoint),
                   {{/*value*/ 1083, -12}});
  Object<PositionAttr> none;
  EXPECT_EQ(gantt.chart.tryCreate(122, none), Result::wrongPositionKind);
}

}  // namespace
}  // namespace support
