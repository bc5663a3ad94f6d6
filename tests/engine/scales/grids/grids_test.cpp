/*
 * Checks what grids and value lines draw, where they are hit and how they react to changed
 * attributes. Tests build objects through ScaleChart, then compare the drawing that record
 * collects for one object, or look for a colour in the pixels of paint. Positions are in chart
 * units with y growing downwards, so they follow from the section's start and its width per day.
 * Grids has a plain section with three rows, while FoldedWeeks has one column per week and one row
 * per weekday, where x tells just the time of day within a week's column.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "canvas/figures/polygon.h"
#include "engine/scales/grids/band_grid.h"
#include "engine/scales/grids/date_grids.h"
#include "engine/scales/grids/value_lines.h"
#include "support/pages.h"
#include "support/scale_chart.h"
#include "vocabulary/field.h"
#include "vocabulary/format.h"

namespace engine {
namespace {

using namespace support;
using Places = std::vector<int32_t>;
using Boxes = std::vector<RectDv>;

// The 6th is a Monday.
Seconds january(int day, int hour = 0) { return localTime(2014, 1, day, hour); }

// Two weeks of 2400 units a day, and three rows of 1000.
struct Grids : testing::Test, ScaleChart {
  Grids() : ScaleChart(january(6), january(20), 2400) {}

  Object<GridAttr> addWeekends(const Cell& from, const Cell& to) {
    return addGrid(GridKind::calendar, from, to).set(GridAttr::calendar, calendar);
  }
  // The x and y of the shaded boxes, without the insets of their frames.
  std::vector<PointDv> shadedAt(Handle grid) const {
    // The lower left corner stands for each box, so a box over several rows shows up with the
    // bottom of its last row.
    std::vector<PointDv> corners;
    for (const RectDv& box : record(grid).boxes(Drawn::Kind::fill))
      corners.push_back({box.x1, box.y2});
    return corners;
  }
  Object<RectAttr> area(const Cell& from, const Cell& to) {
    const auto rect = chart.create<RectAttr>(RectKind::cells);
    return rect.set(RectAttr::setFirstCorner, from).set(RectAttr::setSecondCorner, to);
  }
  // Code is the number by which a calendar grid looks up an appearance for the interval.
  void addInterval(Seconds from, Seconds to, bool isWork, int32_t code = -1) {
    const auto interval = project.create<IntervalAttr>().set(IntervalAttr::userCode, code);
    interval.set(IntervalAttr::startSeconds, from).set(IntervalAttr::endSeconds, to);
    isWork ? calendar.set(CalendarAttr::addWorkInterval, interval)
           : calendar.set(CalendarAttr::addNonWorkInterval, interval);
  }

  // Members are initialised in this order, which stacks the rows from y 0: top ends at 1000,
  // middle at 2000, bottom at 3000.
  const Cell top = addRow(1000);
  const Cell middle = addRow(1000);
  const Cell bottom = addRow(1000);
  const Object<CalendarAttr> calendar = addWorkWeek();
};

TEST_F(Grids, CoverEachOfTheirAreas) {
  const auto grid = addWeekends(top, top);
  grid.set(GridAttr::addArea, area(bottom, bottom));
  // Saturdays the 11th and 18th lie 5 and 12 days after the start: 5 * 2400 = 12000 and 12 * 2400
  // = 28800. The boxes come weekend by weekend, and by row within each.
  EXPECT_EQ(shadedAt(grid),
            (std::vector<PointDv>{{12000, 1000}, {12000, 3000}, {28800, 1000}, {28800, 3000}}));
  grid.set(GridAttr::toPosition, middle).set(GridAttr::removeArea, area(bottom, bottom));
  // The area now runs from top to middle and gives one box per weekend, not one per row, so just
  // the lower edge at 2000 appears.
  EXPECT_EQ(shadedAt(grid), (std::vector<PointDv>{{12000, 2000}, {28800, 2000}}));
  EXPECT_EQ(grid.remove(), Result::ok);
}

TEST_F(Grids, WithHalfAnAreaDrawNothingAndCanBeDeleted) {
  const auto grid =
      chart.create<GridAttr>(GridKind::dateLines).set(GridAttr::addAxisSections, axis);
  // With a first row but no last one the area is incomplete.
  grid.set(GridAttr::unit, GridUnit::day).set(GridAttr::fromPosition, top);
  EXPECT_TRUE(record(grid).drawn.empty());
  EXPECT_EQ(grid.remove(), Result::ok);
}

TEST_F(Grids, DateLinesFallOnTheirUnits) {
  const auto grid = addGrid(GridKind::dateLines, top, bottom).set(GridAttr::unit, GridUnit::hour);
  grid.set(GridAttr::period, 6);
  // Six hours are 600 units. The lines at 600 and 3000 fall outside the recorded box from 700 to
  // 2500.
  EXPECT_EQ(record(grid, RectWd{700, 0, 2500, 3000}).uprightLines(3000),
            (Places{1200, 1800, 2400}));

  grid.set(GridAttr::unit, GridUnit::day).set(GridAttr::period, 5);
  EXPECT_EQ(record(grid).uprightLines(), (Places{0, 12000, 24000}));
  // Steps of five days from the 3rd at 6:00 first reach the section on the 8th at 6:00, which is
  // 2.25 * 2400 = 5400.
  grid.set(GridAttr::referenceTime, january(3, 6)).set(GridAttr::alignsToReference, true);
  EXPECT_EQ(record(grid).uprightLines(), (Places{5400, 17400, 29400}));

  // At 3 units a day the lines would run together, so none are drawn.
  section.set(SectionAttr::unitWidth, 3);
  EXPECT_TRUE(record(grid.set(GridAttr::period, 1)).drawn.empty()) << "a shade of days";

  // This section isn't folded. Recording changes the unit itself, so the attribute reads back as
  // day afterwards.
  grid.set(GridAttr::unit, GridUnit::foldedRange);
  record(grid);
  EXPECT_EQ(grid.get(GridAttr::unit), GridUnit::day);
}

TEST(MonthGrid, HasLinesForQuartersOrYearsWhereMonthsAreNarrow) {
  ScaleChart chart(localTime(2013, 11, 1), localTime(2016, 2, 1), 1);
  const ScaleChart::Cell row = chart.addRow(1000);
  const auto grid =
      chart.addGrid(GridKind::dateLines, row, row).set(GridAttr::unit, GridUnit::month);
  const auto countLines = [&](double dayWidth) {
    chart.section.set(SectionAttr::unitWidthTimes10000, int(dayWidth * 10'000));
    return chart.record(grid).uprightLines().size();
  };
  // The first days of months from November 2013 to February 2016 are 2 + 12 + 12 + 2 = 28, with
  // the section's end counted. The coarser units keep those that begin a quarter, a half or a
  // year, such as January 2014, 2015 and 2016 for years.
  EXPECT_EQ(countLines(1), 28u) << "months";
  EXPECT_EQ(countLines(0.3), 9u) << "quarters";
  EXPECT_EQ(countLines(0.1), 5u) << "halves of years";
  EXPECT_EQ(countLines(0.04), 3u) << "years";
}

TEST_F(Grids, HiddenTimeShowsAsALineOnlyWhenMarked) {
  section.set(SectionAttr::calendar, calendar);
  const auto weekends = addWeekends(top, top);
  // An equal calendar in another object: what counts is that its free time is hidden, not that it
  // is the section's own calendar.
  const auto others = addWeekends(top, top).set(GridAttr::calendar, addWorkWeek());
  const auto days = addGrid(GridKind::dateLines, top, top).set(GridAttr::unit, GridUnit::day);
  EXPECT_TRUE(record(weekends).drawn.empty());
  EXPECT_TRUE(record(others).drawn.empty());
  // Ten working days remain, and with the end of the last one that makes 11 places.
  EXPECT_EQ(record(days).uprightLines().size(), 11u);

  section.set(SectionAttr::marksHiddenTime, true);
  // Each weekend has shrunk to a point, after 5 and after 10 days of 2400.
  EXPECT_EQ(record(weekends).uprightLines(), (Places{12000, 24000}));
  EXPECT_EQ(record(others).uprightLines(), (Places{12000, 24000}));
  // The grid's own setting overrules the mark that the section asks for.
  weekends.set(GridAttr::collapseMarking, CollapseMarking::off);
  EXPECT_TRUE(record(weekends).drawn.empty());
}

TEST_F(Grids, IntervalsHaveTheirAppearanceAndAreHit) {
  const auto handle = addWeekends(top, top);
  const auto appearances = addData({}).set(DataContainerAttr::countsHighlightUses, true);
  const auto red = addHilite(0, 0xFF0000);
  check(ycWriteDCEntry(client, appearances, 1, int(EntryCode::object), red, nullptr));
  handle.set(GridAttr::appearances, appearances);
  addInterval(january(7), january(8), true, 1);
  addInterval(january(9), january(10), true, 0);
  const std::vector<Drawn> fills = record(handle).only(Drawn::Kind::fill);
  // The interval with code 1 and two weekends. Code 0 has no entry among the appearances, so that
  // working day stays unshaded.
  ASSERT_EQ(fills.size(), 3u);
  EXPECT_EQ(fills[0].fill.color1, red.get(HighlightAttr::fillColor));
  EXPECT_NE(fills[1].fill.color1, fills[0].fill.color1);

  const auto startAt = [&](int32_t x, int32_t y = 500) {
    const auto interval = client.engineObject<YcCalendarGrid>(handle).identifyInterval({x, y});
    // 0 stands for no hit.
    return interval ? interval->start : 0;
  };
  // Nothing is hit until the grid is made identifiable.
  EXPECT_EQ(startAt(15000), 0u);
  handle.set(GridAttr::identifiable, true);
  // 15000 / 2400 = 6.25 days, which is the 12th, inside the weekend that starts on the 11th.
  EXPECT_EQ(startAt(15000), january(11));
  EXPECT_EQ(startAt(3000), january(7));
  // The 9th has the interval with code 0, which isn't drawn and so isn't hit either.
  EXPECT_EQ(startAt(8000), 0u);
  EXPECT_EQ(startAt(15000, 1500), 0u);
  section.set(SectionAttr::unitWidth, 1200);
  // Hits follow the new width without a drawing in between: 15000 / 1200 = 12.5 days is the 18th.
  EXPECT_EQ(startAt(15000), january(18));

  const auto shifts = addGrid(GridKind::shifts, top, top).set(GridAttr::calendar, calendar);
  // A line stands at each border of a span. The second working week is one span from 8400 to
  // 14400, while the two added intervals divide the first week at every day.
  EXPECT_EQ(record(shifts).uprightLines(),
            (Places{0, 1200, 2400, 3600, 4800, 6000, 8400, 14400, 16800}));
}

TEST_F(Grids, LabelsShowTheTimeOfEachLineAndKeepClearOfEachOther) {
  const auto format =
      chart.create<FormatAttr>(FormatKind::box).set(FormatAttr::layoutDefinition, u"[[$00]]");
  format.field().set(FieldAttr::dataField, PseudoField::date).set(FieldAttr::dateFormat, u"DD.MM.");
  format.field().set(FieldAttr::width, 1200);
  const auto grid = addGrid(GridKind::dateLines, top, bottom).set(GridAttr::unit, GridUnit::day);
  grid.set(GridAttr::period, 4);
  const auto addLabel = [&](int index, NinePoint place) {
    // The index comes first, because the format and place go to the label it selects.
    grid.set(GridAttr::currentLabel, index)
        .set(GridAttr::labelFormat, format)
        .set(GridAttr::labelPlace, place);
  };
  addLabel(0, NinePoint::topLeft);
  addLabel(1, NinePoint::top);
  addLabel(2, NinePoint::bottomRight);

  // The lines at 9600 and 19200 lie outside, but one label of each reaches in.
  const std::vector<Drawn> texts =
      record(grid, RectWd{10500, 0, 18500, 3000}).only(Drawn::Kind::text);
  // The label right of 9600 reaches to 10800, past the box's left edge at 10500. The one left of
  // 19200 begins at 18000, before its right edge at 18500.
  ASSERT_EQ(texts.size(), 2u);
  EXPECT_EQ(texts[0].text, u"10.01.");
  EXPECT_GT(texts[0].points[0].y, 2000);
  EXPECT_EQ(texts[1].text, u"14.01.");
  EXPECT_LT(texts[1].points[0].y, 500);
  // At a line, the topLeft label spans the 1200 units before it and the top label 600 on either
  // side, so they would overlap and one gives way. Four lines with two labels each make 8.
  EXPECT_EQ(record(grid).only(Drawn::Kind::text).size(), 8u);

  const auto copy = addGrid(GridKind::dateLines, top, bottom);
  check(ycCopyObjectAttr(client, grid, copy));
  EXPECT_TRUE(record(copy).drawn == record(grid).drawn);
}

TEST_F(Grids, DateLinesTakeTheirDateFromTheirDataAndAreHitBesideIt) {
  const auto handle =
      addLine(ValueLineKind::date, top, middle).set(ValueLineAttr::date, january(7));
  auto& line = client.engineObject<YcDateLine>(handle);
  EXPECT_EQ(line.getBoundingBox(), (RectWd{2400, 0, 2400, 2000}));
  // A hit may lie up to 50 units beside the line: 2450 still counts, 2451 doesn't.
  EXPECT_EQ(line.identify({2450, 10, 2460, 20}), &line);
  EXPECT_EQ(line.identify({2451, 10, 2460, 20}), nullptr);

  handle.set(ValueLineAttr::dataIndex, 2).set(ValueLineAttr::data, addData({0, january(9)}));
  handle.set(ValueLineAttr::dateField, 20001);
  // The date in the data wins over the line's own, and the 9th lies at 3 * 2400 = 7200.
  EXPECT_EQ(record(handle).uprightLines(2000), Places{7200});
  // Field -1 brings back the line's own date. The 21st is past the section's end, so the line can
  // be neither seen nor hit.
  handle.set(ValueLineAttr::dateField, -1).set(ValueLineAttr::date, january(21));
  EXPECT_TRUE(record(handle).drawn.empty());
  EXPECT_EQ(line.identify({0, 0, 10, 10}), nullptr);
}

// Each is 1200 wide, and a day has 2400.
TEST_F(Grids, LabelsOfDateLinesLieBelowEachOtherWhereLinesStandClose) {
  const auto format =
      chart.create<FormatAttr>(FormatKind::box).set(FormatAttr::layoutDefinition, u"[[$00]]");
  format.field().set(FieldAttr::dataField, PseudoField::date).set(FieldAttr::dateFormat, u"DD.hh");
  format.field().set(FieldAttr::width, 1200);
  const auto addLabelled = [&](Seconds date) {
    return addLine(ValueLineKind::date, top, bottom)
        .set(ValueLineAttr::date, date)
        .set(GridAndLineAttr::labelFormat, format);
  };
  // Created out of time order, so that heights can't come from the order of creation. The labels
  // start at 3600, 2400, 3000 and 7200: the one between overlaps both neighbours, but the last
  // begins just where the first ends.
  const auto last = addLabelled(january(7, 12)), first = addLabelled(january(7)),
             between = addLabelled(january(7, 6)), far = addLabelled(january(9));
  const auto heightOf = [&](Handle line) {
    return record(line).only(Drawn::Kind::text).at(0).points[0].y;
  };
  for (const auto place : {NinePoint::topRight, NinePoint::bottomRight}) {
    for (const auto& line : {last, first, between, far})
      line.set(GridAndLineAttr::labelPlace, place);
    const bool fromTop = place == NinePoint::topRight;
    // Labels move away from their edge: downwards from the top, upwards from the bottom.
    EXPECT_EQ(heightOf(between) > heightOf(first), fromTop);
    EXPECT_EQ(heightOf(between) < heightOf(first), !fromTop);
    EXPECT_EQ(heightOf(last), heightOf(first)) << "there the first one has ended";
    EXPECT_EQ(heightOf(far), heightOf(first));

    // A hidden line takes no room. The last line now stands at 3000 in its place and must give way
    // to the first itself. Both changes are undone for the next round.
    between.set(GridAndLineAttr::visible, false);
    last.set(ValueLineAttr::date, january(7, 6));
    EXPECT_NE(heightOf(last), heightOf(first));
    last.set(ValueLineAttr::date, january(7, 12));
    between.set(GridAndLineAttr::visible, true);
  }
  for (int i = 0; i < 40; ++i)
    addLabelled(january(10)).set(GridAndLineAttr::labelPlace, NinePoint::bottomRight);
  EXPECT_NE(heightOf(between), heightOf(first)) << "beside many others";
}

TEST_F(Grids, ADateLineHasAGapOnlyForALabelThatLiesOnIt) {
  const auto format =
      chart.create<FormatAttr>(FormatKind::box).set(FormatAttr::layoutDefinition, u"[[$00]]");
  format.field().set(FieldAttr::width, 1200);
  const auto line = addLine(ValueLineKind::date, top, bottom)
                        .set(ValueLineAttr::date, january(9))
                        .set(GridAndLineAttr::labelFormat, format);
  for (const auto& [place, isWhole] :
       {std::pair{NinePoint::left, true}, {NinePoint::center, false}, {NinePoint::right, true}}) {
    line.set(GridAndLineAttr::labelPlace, place);
    // Three rows make 3000, so just an undivided line is counted. A label left or right lies
    // beside the line; one in the centre breaks it in two.
    EXPECT_EQ(record(line).uprightLines(3000).size(), isWhole ? 1 : 0) << int(place);
  }
}

TEST_F(Grids, AThickDateLineAtTheStartKeepsOffTheBorder) {
  const auto red = addHilite(0xFF0000).set(HighlightAttr::lineThickness, 4);
  const auto line = addLine(ValueLineKind::date, top, top).set(ValueLineAttr::hilite, red);
  // The first paint makes the view whose border is set next.
  paint(300, 100);
  view.set(ViewAttr::borderShown[0], 2).set(ViewAttr::borderWidth[0], 1);
  const auto widthAt = [&](Seconds date) {
    line.set(ValueLineAttr::date, date);
    // Both edges of the box are pixels inside it, hence the 1. Without red, value throws.
    const Picture::Box box = paint(300, 100).boxOf(0xFF0000).value();
    return box.right - box.left + 1;
  };
  const int whole = widthAt(january(7));
  // On the 7th the line stands free and shows its full width; at the section's start it must lose
  // none of it to the border.
  EXPECT_EQ(widthAt(january(6)), whole);
}

TEST_F(Grids, OfValuesDrawOnlyWhatTheirBandHas) {
  const Histogram histogram = addHistogram(0, 100, 10);
  histogram.cell.as<BandAttr>().set(BandAttr::minValue, 20).set(BandAttr::maxValue, 80);
  const auto grid = addGrid(GridKind::numericLines, histogram.cell, histogram.cell);
  // The band begins below the three rows at 3000 and shows values 20 to 80 at 10 units each, so 20
  // lies at 3600 and 80 at 3000.
  EXPECT_EQ(record(grid).levelLines(33600), (Places{3600, 3500, 3400, 3300, 3200, 3100, 3000}));
  // 45 / 2 gives steps of 22.5 from 0. Of these 22.5, 45 and 67.5 lie in the band, for example
  // 3600 - (45 - 20) * 10 = 3350.
  grid.set(GridAttr::interval, 45).set(GridAttr::divisor, 2);
  EXPECT_EQ(record(grid).levelLines(), (Places{3575, 3350, 3125}));

  const auto limit = addLine(ValueLineKind::numeric, histogram.cell, histogram.cell);
  const auto& line = client.engineObject<YcNumericLine>(limit);
  EXPECT_TRUE(record(limit.set(ValueLineAttr::value, 81)).drawn.empty());
  EXPECT_EQ(record(limit.set(ValueLineAttr::value, 50)).levelLines(), Places{3300});
  const auto curve =
      addCurve(histogram.cell, CurveKind::line, {}).set(CurveAttr::fillReference, limit);
  // While a curve fills up to the line, moving it changes the fill too, so the box has the band's
  // whole height, 60 * 10. Once the curve is gone, a strip around the line is enough.
  EXPECT_EQ(heightOf(line.getUpdateBox().box), 600);
  EXPECT_EQ(curve.remove(), Result::ok);
  EXPECT_EQ(heightOf(line.getUpdateBox().box), 80);
}

// Four weeks of 300 units each, in one row with seven of 100.
struct FoldedWeeks : testing::Test, ScaleChart {
  FoldedWeeks() : ScaleChart(january(6), january(34), 300) {
    foldWeeks(section);
    rows = addBandGrid(row, 100);
  }

  // The cells that a span of time shades, week by week: '#' where its middle is covered.
  std::string shadeOf(Seconds from, Seconds to) {
    const auto interval = project.create<IntervalAttr>();
    interval.set(IntervalAttr::startSeconds, from).set(IntervalAttr::endSeconds, to);
    const auto off = project.create<CalendarAttr>().set(CalendarAttr::addNonWorkInterval, interval);
    // Kept in a member so that a test can look at the outlines after the call; each call starts
    // afresh.
    polygons.clear();
    for (const Drawn& one :
         record(addGrid(GridKind::calendar, row, row).set(GridAttr::calendar, off))
             .only(Drawn::Kind::polygon)) {
      polygons.emplace_back();
      for (const PointDv& point : one.points) polygons.back().push_back({point.x, point.y});
    }
    std::string cells;
    for (int day = 0; day < 28; ++day) {
      // 160 lies just right of the column's middle at 150, so a span that starts at noon covers
      // the point and one that ends at noon doesn't, and no point falls on an edge.
      const PointWd noon{day / 7 * 300 + 160, day % 7 * 100 + 50};
      const bool covered =
          std::ranges::any_of(polygons, [&](const auto& p) { return isPointInPolygon(p, noon); });
      cells += std::string(day > 0 && day % 7 == 0 ? " " : "") + (covered ? '#' : '.');
    }
    return cells;
  }

  const Cell row = addRow(0);
  Object<GridAttr> rows;
  std::vector<std::vector<PointWd>> polygons;
};

TEST_F(FoldedWeeks, RowsWithoutWorkAreHidden) {
  const auto& grid = client.engineObject<YcBandGrid>(rows);
  EXPECT_EQ(row.as<BandAttr>().get(BandAttr::rowExtent), 700);
  const auto calendar = addWorkWeek();
  rows.set(GridAttr::rowCalendar, calendar);
  EXPECT_EQ(row.as<BandAttr>().get(BandAttr::rowExtent), 500);
  Places centres;
  for (int i = 0; i < 7; ++i) centres.push_back(grid.getRowCenterOffset(i));
  // Saturday and Sunday are hidden and have no height, so both centres lie at the end of Friday's
  // row.
  EXPECT_EQ(centres, (Places{50, 150, 250, 350, 450, 500, 500}));
  EXPECT_EQ(grid.getRowAtOffset(450), 4);
  // Past the last visible row the result is the number of rows, 7, hidden ones included.
  EXPECT_EQ(grid.getRowAtOffset(500), 7);

  const auto sunday =
      project.create<TimeAttr>(TimeKind::moment).set(TimeAttr::seconds, january(19, 12));
  // A single working Sunday among the four weeks brings its row back. The grid notices the change
  // in the calendar without being given it again, and offset 500 skips hidden Saturday, row 5.
  calendar.set(CalendarAttr::addWorkDay, sunday);
  EXPECT_EQ(grid.getHeight(), 600);
  EXPECT_EQ(grid.getRowAtOffset(500), 6);
  EXPECT_TRUE(grid.isRowHidden(5));

  // With one period per range nothing is folded, so the grid has no rows to give height to.
  section.set(SectionAttr::periodsPerRange, 1);
  EXPECT_EQ(grid.getHeight(), 0);
  EXPECT_EQ(grid.getRowAtOffset(450), 0);
}

TEST_F(FoldedWeeks, TheRowFollowsACopiedBandGrid) {
  const auto higher = chart.create<GridAttr>(GridKind::bandGrid).set(GridAttr::rowHeight, 200);
  check(ycCopyObjectAttr(client, higher, rows));
  // Seven rows of 200: copying attributes must update the row's extent as setting them does.
  EXPECT_EQ(row.as<BandAttr>().get(BandAttr::rowExtent), 1400);
}

TEST_F(FoldedWeeks, ADeletedBandGridLeavesItsRow) {
  EXPECT_EQ(rows.remove(), Result::ok);
  EXPECT_EQ(row.as<BandAttr>().get(BandAttr::bandGrid), 0);
  EXPECT_LT(row.as<BandAttr>().get(BandAttr::rowExtent), 100);
}

TEST_F(FoldedWeeks, APageShowsAllDaysOfItsLastWeek) {
  const auto red = addHilite(0xFF0000).set(HighlightAttr::lineThickness, 4);
  addLine(ValueLineKind::date, row, row)
      .set(ValueLineAttr::date, january(17, 12))
      .set(ValueLineAttr::hilite, red);
  // A page holds 9 / 5 = 1.8 weeks, so it ends within the second column. Friday noon lies at 1.5,
  // left of that end, although its date is later than Monday evening's, which is at the end in the
  // first row.
  section.set(SectionAttr::unitWidth, kPageWidth * 5 / 9);
  newPageLayout(chart).set(PageLayoutAttr::repeat, PageRepeat::edges);
  EXPECT_GT(previewPage(chart, 1, 1).count(0xFF0000), 0);
}

TEST_F(FoldedWeeks, GridsEndWithABandThatEndsWithinAWeek) {
  // The 22nd at 0:00 has the same x as the 20th, the left edge of the third week, so the lines
  // must not reach further right than with the band that ends there.
  row.as<BandAttr>().set(BandAttr::endTime, january(22));
  const auto hours = addGrid(GridKind::dateLines, row, row).set(GridAttr::unit, GridUnit::hour);
  hours.set(GridAttr::period, 8).set(GridAttr::hilite, addHilite(0xFF0000));
  const int lastLine = paint(100, 50).boxOf(0xFF0000).value().right;
  row.as<BandAttr>().set(BandAttr::endTime, january(20));
  EXPECT_LE(lastLine, paint(100, 50).boxOf(0xFF0000).value().right);
}

TEST_F(FoldedWeeks, ASpanRunsThroughTheRows) {
  // Tuesday from noon, all of Wednesday and Thursday until noon touch each other, so one closed
  // outline runs around them. Its right edge is 299, one short of the next week's column.
  EXPECT_EQ(shadeOf(january(7, 12), january(9, 12)), ".##.... ....... ....... .......");
  EXPECT_EQ(polygons, (std::vector<std::vector<PointWd>>{{{150, 100},
                                                          {299, 100},
                                                          {299, 300},
                                                          {150, 300},
                                                          {150, 400},
                                                          {0, 400},
                                                          {0, 200},
                                                          {150, 200},
                                                          {150, 100}}}));
  // Tuesday starts at 225 (18:00) and Wednesday ends at 175 (14:00). The two parts share no edge
  // and need a polygon each.
  EXPECT_EQ(shadeOf(january(7, 18), january(8, 14)), "..#.... ....... ....... .......");
  EXPECT_EQ(polygons.size(), 2u);
  EXPECT_EQ(shadeOf(january(11), january(13)), ".....## ....... ....... .......");
  EXPECT_EQ(shadeOf(january(10), january(15)), "....### ##..... ....... .......");
  EXPECT_EQ(shadeOf(january(8), january(18)), "..##### #####.. ....... .......");
  EXPECT_EQ(shadeOf(january(12), january(27, 18)), "......# ####### ####### #......");
}

TEST_F(FoldedWeeks, LinesHaveTheFullHeightOnlyWhereAllRowsShareThem) {
  const auto line = addLine(ValueLineKind::date, row, row);
  const auto boxesOf = [&](Handle object) { return record(object).boxes(Drawn::Kind::line); };
  // The 14th is a Tuesday, so its start belongs to the second row alone. The 13th begins a week, a
  // border that all seven rows share.
  EXPECT_EQ(boxesOf(line.set(ValueLineAttr::date, january(14))), (Boxes{{300, 100, 300, 200}}));
  EXPECT_EQ(boxesOf(line.set(ValueLineAttr::date, january(13))), (Boxes{{300, 0, 300, 700}}));
  line.set(ValueLineAttr::foldedBorders, FoldedBorders::inTheirRow);
  EXPECT_EQ(boxesOf(line), (Boxes{{300, 0, 300, 100}}));

  const auto grid = addGrid(GridKind::dateLines, row, row);
  const Places weeks{0, 300, 600, 900, 1200};
  EXPECT_EQ(record(grid.set(GridAttr::unit, GridUnit::foldedRange)).uprightLines(700), weeks);
  EXPECT_EQ(record(grid.set(GridAttr::unit, GridUnit::week)).uprightLines(700), weeks);
  // A day starts where its row does, so its line lies level along the row: 4 weeks * 7 days = 28.
  EXPECT_EQ(record(grid.set(GridAttr::unit, GridUnit::day)).levelLines(300).size(), 28u);
  grid.set(GridAttr::foldedDayLines, FoldedDayLines::upright);
  EXPECT_EQ(record(grid).uprightLines(700), weeks);
  grid.set(GridAttr::unit, GridUnit::hour).set(GridAttr::period, 12);
  // Noon, at 150 in a column, recurs in every row, so these lines can have the full height.
  EXPECT_EQ(record(grid).uprightLines(700), (Places{0, 150, 300, 450, 600, 750, 900, 1050, 1200}));
  grid.set(GridAttr::period, 36);
  // Steps of 36 hours reach a given x in some rows only. The second line is Tuesday noon and stays
  // within that row.
  EXPECT_EQ(boxesOf(grid).at(1), (RectDv{150, 100, 150, 200}));
}

}  // namespace
}  // namespace engine
