// Draws time scales from hours to years, weeks without their weekends and folded into rows, and a
// histogram with stacked curves and an overload. The pictures go into the folder that is given.
#include <filesystem>
#include <iostream>

#include "support/scale_chart.h"
#include "vocabulary/drawing.h"

using namespace support;

namespace {

// Ribbons from the coarsest to the finest, which has ticks.
std::vector<Object<RibbonAttr>> addHeading(ScaleChart& sheet, const Object<ScaleAttr>& scale,
                                           std::initializer_list<RibbonKind> kinds,
                                           Handle section = 0) {
  // All ribbons of one heading share this look, so a change to the returned highlight shows in
  // each of them.
  const auto look = sheet.addHilite(0x506478, 0xE4ECF4);
  std::vector<Object<RibbonAttr>> ribbons;
  for (const RibbonKind kind : kinds) {
    const auto ribbon = sheet.addRibbon(scale, kind, section).set(RibbonAttr::hilite, look);
    // The comparison relies on the order of the enumerators. Kinds that sort after week keep the
    // height they were created with.
    if (kind <= RibbonKind::week) ribbon.set(RibbonAttr::heightAlone, 500);
    ribbons.push_back(ribbon);
  }
  return ribbons;
}

// The grid runs from the row to the same row, so the lines stay inside it. A line comes at every
// period-th unit: with GridUnit::hour and a period of 6 they are six hours apart.
void addLines(ScaleChart& sheet, const ScaleChart::Cell& row, GridUnit unit, int period = 1) {
  const auto lines = sheet.addGrid(GridKind::dateLines, row, row);
  lines.set(GridAttr::unit, unit).set(GridAttr::period, period).set(GridAttr::priority, 1);
  lines.set(GridAttr::hilite, sheet.addHilite(0xA8B4C0));
}

// Shades the non-working time of the calendar inside one row, so what gets shaded is decided by
// the calendar and not here. Fill and outline have the same colour, which keeps neighbouring
// shades from showing an edge.
Object<GridAttr> shadeWeekends(ScaleChart& sheet, const ScaleChart::Cell& row, Handle calendar) {
  const auto shades = sheet.addGrid(GridKind::calendar, row, row).set(GridAttr::calendar, calendar);
  return shades.set(GridAttr::hilite, sheet.addHilite(0xF0E0C0, 0xF0E0C0));
}

// The calls below address the ribbons by their place in this list: 0 is the year, 1 the first
// month ribbon, 2 the quarter and 3 the plain months. A kind put in between shifts these numbers.
Picture years() {
  ScaleChart sheet(localTime(2013, 5, 20), localTime(2016, 12, 1), 20);
  const auto ribbons =
      addHeading(sheet, sheet.addTimeScale(),
                 {RibbonKind::year, RibbonKind::month, RibbonKind::quarter, RibbonKind::month});
  for (const auto& ribbon : ribbons)
    ribbon.set(RibbonAttr::textAlignment, TickTextAlignment::center);
  // A month ribbon with units of twelve months, counted from the reference time on the next line,
  // shows years that run from October to September. The picture starts in May 2013, inside the
  // unit that began on 1 October 2012, two steps after the reference of October 2010.
  ribbons[1].set(RibbonAttr::majorInterval, 12).set(RibbonAttr::minorInterval, 12);
  ribbons[1].set(RibbonAttr::referenceTime, localTime(2010, 10, 1));
  ribbons[1].set(RibbonAttr::dateFormat, u"F\\Y YYYY");
  ribbons[2].set(RibbonAttr::dateFormat, u"TQ");
  addLines(sheet, sheet.addRow(1000), GridUnit::quarter);
  return sheet.paint();
}

// The second section hides the weekends, and marks where they were.
Picture weeks() {
  // The sheet comes with one section from its start. The second takes over on 17 February, a
  // Monday, so the change of width and the hidden weekends begin with a whole week.
  ScaleChart sheet(localTime(2014, 1, 15), localTime(2014, 3, 20), 400);
  const auto calendar = sheet.addWorkWeek();
  const auto workdays = sheet.addSection(localTime(2014, 2, 17), 560);
  workdays.set(SectionAttr::calendar, calendar).set(SectionAttr::marksHiddenTime, true);

  const auto scale = sheet.addTimeScale();
  // A ribbon belongs to one section of the scale, so the heading is built once for each. Both go
  // onto the same scale and get the same formats.
  for (const Handle section : {sheet.section.handle, workdays.handle}) {
    const auto ribbons =
        addHeading(sheet, scale, {RibbonKind::month, RibbonKind::week, RibbonKind::day}, section);
    ribbons[0].set(RibbonAttr::dateFormat, u"TM YYYY");
    ribbons[1].set(RibbonAttr::textFormat, RibbonTextFormat::weekTextAndNumber);
    // Only the section without weekends asks for a mark at each day; the other keeps the interval
    // that its ribbon was created with.
    if (section == workdays.handle) ribbons[2].set(RibbonAttr::majorInterval, 1);
  }
  const auto row = sheet.addRow(1500);
  shadeWeekends(sheet, row, calendar);
  const auto today = sheet.addLine(ValueLineKind::date, row, row);
  // Noon puts the line into the middle of the day and not on the border to the day before.
  today.set(ValueLineAttr::date, localTime(2014, 2, 5, 12));
  today.set(ValueLineAttr::hilite, sheet.addHilite(0xD03030).set(HighlightAttr::lineThickness, 2));
  return sheet.paint();
}

// Summer time begins in the second night.
Picture hours() {
  // Both ends lie inside a day, so the first and the last day are cut. By the clock they are 53
  // hours apart; where the clock skips an hour in the second night, only 52 hours pass.
  ScaleChart sheet(localTime(2014, 3, 28, 15), localTime(2014, 3, 30, 20), 12000);
  const auto ribbons = addHeading(sheet, sheet.addTimeScale(),
                                  {RibbonKind::day, RibbonKind::hour, RibbonKind::hour});
  ribbons[0].set(RibbonAttr::majorInterval, 1).set(RibbonAttr::dateFormat, u"TD, DD.MM.YYYY");
  ribbons[0].set(RibbonAttr::separation, UnitSeparation::fullLines).set(RibbonAttr::frame3D, true);
  // Of the two hour ribbons this one carries the labels, one every six hours and placed at its
  // tick, while the next one draws ticks. The period given to addLines below is also 6, so the
  // lines continue the labelled ticks; change both together.
  ribbons[1].set(RibbonAttr::majorInterval, 6).set(RibbonAttr::dateFormat, u"hh:mm");
  ribbons[1].set(RibbonAttr::textAlignment, TickTextAlignment::atTick);
  ribbons[2].set(RibbonAttr::separation, UnitSeparation::ticksAbove);
  addLines(sheet, sheet.addRow(1000), GridUnit::hour, 6);
  return sheet.paint();
}

Picture foldedWeeks() {
  // From Monday 6 January to Monday 3 March are 56 days, so exactly eight whole weeks are folded
  // and none is cut.
  ScaleChart sheet(localTime(2014, 1, 6), localTime(2014, 3, 3), 3000, 1500);
  ScaleChart::foldWeeks(sheet.section);
  const auto ribbons = addHeading(sheet, sheet.addTimeScale(),
                                  {RibbonKind::month, RibbonKind::week, RibbonKind::hour});
  ribbons[2].set(RibbonAttr::majorInterval, 6);

  const auto row = sheet.addRow(0);
  sheet.addBandGrid(row, 500);
  // The names of the days come from a second scale, which stands left of the row and stretches its
  // ribbon. The texts start with Monday, as the folded weeks do, and must keep that order.
  const auto days = sheet.chart.create<ScaleAttr>(ScaleKind::grid);
  days.set(ScaleAttr::position, sheet.leftOf(row)).set(ScaleAttr::stretchesRibbons, true);
  sheet.addRibbon(days, RibbonKind::grid)
      .set(RibbonAttr::texts,
           sheet.addData({u"Mon", u"Tue", u"Wed", u"Thu", u"Fri", u"Sat", u"Sun"}));

  const auto calendar = sheet.addWorkWeek();
  // The holidays begin and end within a day, at noon and at 18:00, so the shades must also cover
  // parts of days. They overlap two weekends, 25 January and 1 February, which the work week has
  // already taken out.
  const auto holidays = sheet.project.create<IntervalAttr>();
  holidays.set(IntervalAttr::startSeconds, localTime(2014, 1, 23, 12));
  holidays.set(IntervalAttr::endSeconds, localTime(2014, 2, 4, 18));
  calendar.set(CalendarAttr::addNonWorkInterval, holidays);
  shadeWeekends(sheet, row, calendar);
  addLines(sheet, row, GridUnit::day);
  addLines(sheet, row, GridUnit::week);
  // Priority 2 differs from the 1 that addLines gives, which ranks this line against the day and
  // week lines in the same row.
  const auto today = sheet.addLine(ValueLineKind::date, row, row).set(ValueLineAttr::priority, 2);
  today.set(ValueLineAttr::date, localTime(2014, 2, 12, 9));
  today.set(ValueLineAttr::hilite, sheet.addHilite(0xD03030).set(HighlightAttr::lineThickness, 2));
  return sheet.paint();
}

Picture histogram() {
  // Numbers run on past the end of September: day(43) is 13 October. localTime therefore has to
  // carry surplus days into the next month.
  const auto day = [](int number) { return localTime(2014, 9, number); };
  ScaleChart sheet(day(1), day(43), 580, 1600);
  addHeading(sheet, sheet.addTimeScale(), {RibbonKind::month, RibbonKind::day});

  const auto loads = sheet.addHistogram(0, 12, 400);
  const auto workers = sheet.addRibbon(sheet.addNumericScale(loads), RibbonKind::numeric);
  workers.set(RibbonAttr::majorInterval, 2)
      .set(RibbonAttr::height, 1600)
      .set(RibbonAttr::title, u"Staff");
  sheet.addGrid(GridKind::numericLines, loads.cell, loads.cell)
      .set(GridAttr::interval, 2)
      .set(GridAttr::hilite, sheet.addHilite(0xD8DEE4));

  // The last point repeats the value 8, so the curve has a point at the end of the picture as
  // well.
  const auto capacity = sheet.addCurve(loads.cell, CurveKind::capacity,
                                       {{day(1), 7}, {day(22), 5}, {day(29), 8}, {day(43), 8}});
  capacity.set(CurveAttr::priority, 1);
  capacity.set(CurveAttr::hilite, sheet.addHilite(0x202020).set(HighlightAttr::lineThickness, 2));

  const auto calendar = sheet.addWorkWeek();
  const auto addLoad = [&](std::initializer_list<std::array<int, 3>> blocks, uint32_t rgb) {
    // The curve starts as zero over the whole picture, and the blocks are then laid into it. The
    // calendar goes along with each block, so its load follows the working time.
    const auto curve = sheet.addCurve(loads.cell, CurveKind::capacity, {{day(1), 0}, {day(43), 0}});
    for (const auto& [from, to, people] : blocks) {
      check(ycModifyCurveData(sheet.client, curve, int(CurveOperation::addBlock),
                              int32_t(day(from)), int32_t(day(to)), calendar, people));
    }
    return curve.set(CurveAttr::hilite, sheet.addHilite(0x506478, rgb));
  };
  sheet.chart.set(ChartAttr::curveStacking, CurveStacking::aligned);
  const auto design = addLoad({{2, 20, 2}, {9, 26, 2}, {30, 39, 1}}, 0x88B0D8);
  const auto build = addLoad({{10, 34, 2}, {16, 19, 3}, {24, 41, 2}}, 0xA8D098);
  design.set(CurveAttr::fillReference, FillKind::axis);
  // The curve stands on design and is filled down to design. Filled to the axis, it would cover
  // the people of the curve below.
  build.set(CurveAttr::stackedOn, design).set(CurveAttr::fillReference, design);
  // Overload is what the stacked curves have above capacity. With overlapping blocks added up, day
  // 16 to 19 has 4 people in design and 5 in build, 9 against a capacity of 7. From day 24 to 26
  // there are 2 and 4, so 6 against 5.
  build.set(CurveAttr::fillMode, CurveFillMode::overload)
      .set(CurveAttr::secondFillReference, capacity);
  build.set(CurveAttr::secondHilite, sheet.addHilite(0, 0xE86058));

  // The range has to hold the extremes of the curve below, 32 and -22.
  const auto balance = sheet.addHistogram(-30, 40, 50);
  const auto money = sheet.addRibbon(sheet.addNumericScale(balance), RibbonKind::numeric);
  money.set(RibbonAttr::minorTickCount, 2)
      .set(RibbonAttr::commaFactor, 10)
      .set(RibbonAttr::height, 1600);
  const auto cash =
      sheet.addCurve(balance.cell, CurveKind::line,
                     {{day(1), 10}, {day(9), 32}, {day(20), -22}, {day(31), 8}, {day(43), -5}});
  // The area between curve and axis changes its look where the curve crosses zero. Drawn straight
  // from 32 on day 9 to -22 on day 20, it does so first in the middle of day 15.
  cash.set(CurveAttr::fillReference, FillKind::axis)
      .set(CurveAttr::fillMode, CurveFillMode::aboveAndBelow);
  cash.set(CurveAttr::hilite, sheet.addHilite(0x506478, 0xA8D098));
  cash.set(CurveAttr::secondHilite, sheet.addHilite(0, 0xF0B0A8))
      .set(CurveAttr::markPointWithHandles, 2);
  return sheet.paint();
}

}  // namespace

// The pictures are drawn and saved one by one. An exception ends the run with status 1, and the
// pictures saved before it stay in the folder. Without an argument they go into the current
// folder.
int main(int argc, char** argv) try {
  const std::filesystem::path folder = argc > 1 ? argv[1] : ".";
  years().save(folder / "scale_years.png");
  weeks().save(folder / "scale_weeks.png");
  hours().save(folder / "scale_hours.png");
  foldedWeeks().save(folder / "scale_folded_weeks.png");
  histogram().save(folder / "scale_histogram.png");
} catch (const std::exception& error) {
  std::cerr << error.what() << '\n';
  return 1;
}
