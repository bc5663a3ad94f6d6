/*
 * Checks the date lines, line grids and calendar shadings of a chart, both those of the time scale
 * and those that each row or group has of its own. Stages describe a starting chart by a
 * configuration text and a function that shapes it further, and small accessors lead from a chart
 * to the element under test. Tables of properties and refusals run over these, followed by tests
 * of single behaviours that compare or probe rendered pictures. Elements refer to each other by
 * name, so the names in the configuration, the shaping functions and the tables must agree.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <set>

#include "support/control/property_test.h"

namespace gantt {
namespace {

using namespace support;

// The accessors look the element up on each call instead of keeping it, so that one function
// serves whatever chart it is given. They are also passed by name to the property macros and by
// address to the test of pixels.
YcSection firstSection(YcGantt& chart) { return chart.TimeScaleCollection().Active().Section(0); }
YcDateLineGrid lines(YcGantt& chart) { return firstSection(chart).DateLineGrid(0); }
YcCalendarGrid shade(YcGantt& chart) { return firstSection(chart).CalendarGrid(0); }
// The grids of rows are found as the first of the chart's own collections, which is where ofRows()
// adds them, and not in a section of the scale.
YcDateLineGrid rowLines(YcGantt& chart) {
  return chart.DateLineGridCollection().FirstDateLineGrid();
}
YcCalendarGrid rowShade(YcGantt& chart) {
  return chart.CalendarGridCollection().FirstCalendarGrid();
}
YcDateLine due(YcGantt& chart) { return chart.DateLineCollection().DateLineByName("Due"); }
YcDateLine rowLine(YcGantt& chart) { return chart.DateLineCollection().DateLineByName("End"); }

// What grids refer to. The maps go by the ID of a node, and so does the calendar "2".
const std::string kReferred = R"ini(
[Map_1]
Name=Colors
Type=ColorMap
1=1,"RGB(0,200,0)"
[Map_2]
Name=Patterns
Type=PatternMap
1=1,YC_CROSS_PATTERN
[Map_3]
Name=Shown
Type=TextMap
1=1,NO
2=2,YES
[Map_4]
Name=Calendars
Type=TextMap
1=1,2
[Calendar]
CurrentCalendarName=YES:Office
[Calendar_1]
Name=Office
[Calendar_1Interval_1]
Name=Holiday
ProfileName=<NONWORK>
Info=10.03.2027,12.03.2027
UseHighlight=YES
FillPattern=YC_NO_PATTERN
PatternBackground=RGB(0,200,0)
[Calendar_2]
Name=2
[Calendar_2Interval_1]
Name=Holiday
ProfileName=<NONWORK>
Info=02.03.2027,05.03.2027
[LINE_FORMAT_1]
FormatName=Label
LayoutString=[$00]
Fields=YC_USE_DATE
MinFieldWidth=YC_OPTIMIZED
[DateLine_2]
Name=Due
Date=15.03.2027;00:00:00;
Visible=YES
Text=Due
TextPosition=YC_TOP_RIGHT
)ini";

// The grid of the scale is made visible here so that changes of its look can be seen. The key goes
// last because it opens a section of its own.
const Stage kOfScale{kReferred + "[TimeScale_1Section_1DateLineGrid_1]\nVisible=YES"};

// Each row has lines, a shading and a date line of its own.
Stage ofRows(const std::string& level) {
  // The level text ends the configuration and has to bring its own section header. It refers to
  // "Lines", "Shade" and "End" by name: the date line is part of the configuration, while the two
  // grids are added by the shape function.
  return {.configuration = kReferred + "[DateLine_3]\nName=End\nDateField=3\nVisible=YES\n" + level,
          .shape = [](YcGantt& chart) {
            chart.DateLineGridCollection().Add("Lines").SetUnit(YcGridUnit::ycGridUnitWeek);
            const YcCalendarGrid grid = chart.CalendarGridCollection().Add("Shade");
            grid.SetCalendarName("Office");
            grid.SetColor(0xFFFFE0B0);
            grid.SetPatternColor(0xFF000000);
            grid.SetVisible(true);
          }};
}
// The text begins with a line break, so it can be appended directly to a section header or to a
// last key without running into it.
const std::string kGridsOfLevel = R"(
LineGrid=Lines
LineGridVisible=YES
CalendarGrid=Shade
CalendarGridVisible=YES
DateLine=End
DateLineVisible=YES)";
// This relies on the order of definition: kReferred and kGridsOfLevel stand above it in the same
// file and are therefore initialized first.
const Stage kOfRows = ofRows("[NodeLevel_1]" + kGridsOfLevel);

// Some properties have no visible effect alone, such as the place of a label on a grid without
// labels. The functions below bring about the state in which a change must show, and after()
// attaches them to a row of the table.
TEST(DateLineGrid, PropertiesShowAndAreSaved) {
  // "Label" is the line format of kReferred. Together with a position it makes labels appear,
  // which the rows on positions, alignment and turning then alter.
  const auto labeled = [](YcGantt& chart) {
    lines(chart).SetFormatName("Label");
    lines(chart).SetAnnotationAtCenter(true);
  };
  const auto centered = [](YcGantt& chart) { lines(chart).SetAnnotationAtCenter(true); };
  // march() counts on past the end of the month, so march(41) is 10 April. The date has no effect
  // yet, because its use is switched on separately.
  const auto dated = [](YcGantt& chart) {
    lines(chart).SetUnit(YcGridUnit::ycGridUnitMonth);
    lines(chart).SetPeriod(2);
    lines(chart).SetReferenceDate(march(41));
  };
  // Every second month counted from April gives other months than counted from March. Moving the
  // reference date to march(17) therefore has to show.
  const auto counted = [=](YcGantt& chart) {
    dated(chart);
    lines(chart).SetUseReferenceDate(true);
  };
  // 10 April 2027 is a Saturday, so weeks aligned to the reference date cannot coincide with weeks
  // that begin on a Monday.
  const auto weekly = [=](YcGantt& chart) {
    counted(chart);
    lines(chart).SetUnit(YcGridUnit::ycGridUnitWeek);
  };
  checkProperties(kOfScale,
                  {
                      PROPERTY(lines, Name, "Renamed", kInvisible),
                      PROPERTY(lines, Visible, false, kShows),
                      PROPERTY(lines, Priority, 500, kShows),
                      PROPERTY(lines, SnapTarget, true, kInvisible),
                      PROPERTY(lines, Unit, YcGridUnit::ycGridUnitDay, kShows),
                      PROPERTY(lines, Period, 2, kShows),
                      PROPERTY(lines, Period, 0, kShows).after(dated),
                      PROPERTY(lines, UseReferenceDate, true, kShows).after(dated),
                      PROPERTY(lines, ReferenceDate, march(17), kShows).after(counted),
                      PROPERTY(lines, AdjustToReferenceDate, true, kShows).after(weekly),
                      PROPERTY(lines, ObserveDST, YcDateLineGridObserveDST::ycGODYes, kInvisible),
                      PROPERTY(lines, LineColor, 0xFFFF0000, kShows),
                      PROPERTY(lines, LineType, YcLineType::ycDotted, kShows),
                      PROPERTY(lines, LineThickness, 3, kShows),
                      PROPERTY(lines, FormatName, "Label", kShows).after(centered),
                      PROPERTY(lines, AnnotationAtTop, true, kShows).after(labeled),
                      PROPERTY(lines, AnnotationAtCenter, false, kShows).after(labeled),
                      PROPERTY(lines, AnnotationAtBottom, true, kShows).after(labeled),
                      PROPERTY(lines, HorAlignment, YcHorizontalAlignment::ycLeftAligned, kShows)
                          .after(labeled),
                      PROPERTY(lines, TurningAnnotationEnabled, true, kShows).after(labeled),
                  });
}

// The colour of a pattern shows only where there is a pattern, and the colour and thickness of an
// edge only where there is a line. Hence the two preparations.
TEST(CalendarGrid, PropertiesShowAndAreSaved) {
  const auto hatched = [](YcGantt& chart) {
    shade(chart).SetPattern(YcFillPattern::ycCrossPattern);
    shade(chart).SetPatternColor(0xFF000000);
  };
  const auto edged = [](YcGantt& chart) { shade(chart).SetLineType(YcLineType::ycSolid); };
  // Two of the colours have an alpha of 0x80, so the picture and the saved text have to cope with
  // more than opaque ones. Calendar "2" has its holiday from 2 to 5 March and not from 10 to 12,
  // which moves the shading.
  checkProperties(
      kOfScale,
      {
          PROPERTY(shade, Visible, false, kShows),
          PROPERTY(shade, Priority, 500, kShows),
          PROPERTY(shade, StartSnapTarget, true, kInvisible),
          PROPERTY(shade, EndSnapTarget, true, kInvisible),
          PROPERTY(shade, Identifiable, true, kInvisible),
          PROPERTY(shade, CalendarName, "2", kShows),
          PROPERTY(shade, UseGraphicalAttributesOfIntervals, true, kShows),
          PROPERTY(shade, Color, 0xFFFF0000, kShows),
          PROPERTY(shade, BackgroundColor, 0x80FF0000, kShows),
          PROPERTY(shade, Pattern, YcFillPattern::ycVerticalPattern, kShows).after(hatched),
          PROPERTY(shade, PatternColor, 0x80FF0000, kShows).after(hatched),
          PROPERTY(shade, LineType, YcLineType::ycSolid, kShows),
          PROPERTY(shade, LineColor, 0xFFFF0000, kShows).after(edged),
          PROPERTY(shade, LineThickness, 3, kShows).after(edged),
      });
}

TEST(DateLine, PropertiesShowAndAreSaved) {
  const auto turned = [](YcGantt& chart) { due(chart).SetTurningAnnotationEnabled(true); };
  // The text with a comma and quotation marks checks that characters with a meaning in the
  // configuration survive saving. The date at noon does the same for the time of day.
  checkProperties(kOfScale,
                  {
                      PROPERTY(due, Visible, false, kShows),
                      PROPERTY(due, Priority, -500, kShows),
                      PROPERTY(due, Identifiable, false, kInvisible),
                      PROPERTY(due, SnapTarget, true, kInvisible),
                      PROPERTY(due, Date, march(9) + std::chrono::hours{12}, kShows),
                      PROPERTY(due, DateDataFieldIndex, kEnd, kShows),
                      PROPERTY(due, LineColor, 0xFF00FF00, kShows),
                      PROPERTY(due, LineType, YcLineType::ycSolid, kShows),
                      PROPERTY(due, LineThickness, 4, kShows),
                      PROPERTY(due, Text, "Due, \"at last\"", kShows).after(turned),
                      PROPERTY(due, Text, "YC_USE_DATE", kShows),
                      PROPERTY(due, Text, "", kShows),
                      PROPERTY(due, LabelPosition, YcLabelPosition::ycLPCenterLeft, kShows),
                      PROPERTY(due, LabelPosition, YcLabelPosition::ycLPNo, kShows),
                      PROPERTY(due, TurningAnnotationEnabled, true, kShows),
                      PROPERTY(due, Font, (TextFont{"Courier New", 14, true}), kShows),
                      PROPERTY(due, FontColor, 0xFF0000FF, kShows),
                  });
}

// Either half of a pair of map and data field shows when the other one is there.
#define MAPPED(way, Name, map)                                                    \
  PROPERTY(way, Name##MapName, map, kShows).after([](YcGantt& chart) {            \
    way(chart).Set##Name##DataFieldIndex(kId);                                    \
  }),                                                                             \
      PROPERTY(way, Name##DataFieldIndex, kId, kShows).after([](YcGantt& chart) { \
        way(chart).Set##Name##MapName(map);                                       \
      })

// The maps of kReferred have entries for the IDs 1 and 2, so mapping by kId makes single rows
// differ from the rest. This is what shows that each row has grids of its own.
TEST(GridOfRows, FollowsItsPropertiesAndTheDataOfEachRow) {
  // The copy gets a new shape function, which has to call the one of kOfRows first, or there would
  // be no grids to give a pattern and an edge to.
  Stage edged = kOfRows;
  edged.shape = [](YcGantt& chart) {
    kOfRows.shape(chart);
    rowShade(chart).SetPattern(YcFillPattern::ycVerticalPattern);
    rowShade(chart).SetLineType(YcLineType::ycSolid);
  };
  checkProperties(edged, {
                             PROPERTY(rowLines, Visible, false, kShows),
                             PROPERTY(rowLines, Unit, YcGridUnit::ycGridUnitDay, kShows),
                             PROPERTY(rowLines, LineColor, 0xFFFF0000, kShows),
                             MAPPED(rowLines, Visible, "Shown"),
                             MAPPED(rowLines, LineColor, "Colors"),
                             PROPERTY(rowShade, CalendarName, "2", kShows),
                             PROPERTY(rowShade, CalendarName, "", kShows).after([](YcGantt& chart) {
                               rowShade(chart).SetCalendarName("2");
                             }),
                             PROPERTY(rowShade, UseGraphicalAttributesOfIntervals, true, kShows),
                             MAPPED(rowShade, CalendarName, "Calendars"),
                             MAPPED(rowShade, Visible, "Shown"),
                             MAPPED(rowShade, BackgroundColor, "Colors"),
                             MAPPED(rowShade, Pattern, "Patterns"),
                             MAPPED(rowShade, PatternColor, "Colors"),
                             MAPPED(rowShade, LineColor, "Colors"),
                             PROPERTY(rowLine, DateDataFieldIndex, kStart, kShows),
                             PROPERTY(rowLine, LineColor, 0xFF0000FF, kShows),
                             MAPPED(rowLine, Visible, "Shown"),
                         });
}

// The same block of keys is put under a grouping level instead of a node level. A few properties
// are enough here, as the full table runs on the rows above.
TEST(GridOfRows, LiesOverGroupsToo) {
  Stage stage = ofRows(
      "[Grouping]\nGroupingOn=YES\nArrangement=1\n[GroupingLevel_1]\n"
      "BarGroupBy=YES:1" +
      kGridsOfLevel);
  checkProperties(stage, {
                             PROPERTY(rowLines, Visible, false, kShows),
                             PROPERTY(rowShade, CalendarName, "2", kShows),
                             PROPERTY(rowShade, Color, 0xFFFF0000, kShows),
                             PROPERTY(rowLine, DateDataFieldIndex, kStart, kShows),
                         });
}

// The rows take their lines from the grid of the scale, which is itself not switched on. Changing
// its unit or colour must therefore show in the rows even while it is hidden.
TEST(GridOfRows, IsAHiddenOneOfTheScale) {
  const Stage stage{kReferred + "[NodeLevel_1]\nLineGrid=FromScale\nLineGridVisible=YES"};
  // Once it is visible, it lies over all rows, and none has a copy in a colour of its own.
  const auto mapped = [](YcGantt& chart) {
    lines(chart).SetLineColorMapName("Colors");
    lines(chart).SetLineColorDataFieldIndex(kId);
  };
  checkProperties(stage, {
                             PROPERTY(lines, Visible, true, kShows).after(mapped),
                             PROPERTY(lines, Unit, YcGridUnit::ycGridUnitDay, kShows),
                             MAPPED(lines, LineColor, "Colors"),
                         });
}

// Collects changes of several kinds while updates are suspended: the grid's data field, a ribbon,
// and a node replaced by another with the same ID. The chart must then look like one newly loaded
// from the same content, so nothing may be left of the earlier state.
TEST(GridOfRows, FollowsChangesAtTheEndOfASuspension) {
  YcGantt chart = chartOn(kOfRows);
  // Rendering once gives the chart a finished picture, so the later changes meet something already
  // laid out instead of a first layout.
  chart.RenderPng();
  chart.SuspendUpdate(true);
  rowShade(chart).SetCalendarNameDataFieldIndex(kId);
  firstSection(chart).Ribbon(0).SetPosition(YcRibbonPosition::ycRPNone);
  // Removed first, since the node inserted next has the same ID.
  chart.DeleteNodeRecord({"3"});
  chart.InsertNodeRecord({"3", "Handover", march(22), march(22)});
  chart.EndLoading();
  chart.SuspendUpdate(false);
  expectSameWhenReloaded(kOfRows, chart, "suspended");
}

TEST(Grid, RefusesWhatDoesNotFit) {
  // Makes a refusal row for removing an element by name. The collection is given as a pointer to a
  // member function of the chart, so one lambda serves three types of collection.
  const auto removing = [](auto collection, const char* name) {
    return refusalRow<YcElementCannotBeDeletedException>(
        name, [=](YcGantt& chart) { (chart.*collection)().Remove(name); });
  };
  // The names are case-sensitive, so "label" does not find "Label", and "Shown" is a text map
  // where colours are needed. 32768 is one more than a signed 16-bit number can hold. The renaming
  // and the three removals are refused because the rows refer to these elements by name, whereas a
  // grid of the scale can be renamed.
  checkRefusals(
      kOfRows,
      {
          REFUSED(lines, Unit, YcGridUnit{9}, YcInvalidGridUnitException),
          REFUSED(lines, ObserveDST, YcDateLineGridObserveDST{2}, YcInvalidObserveDSTException),
          REFUSED(lines, Priority, 32768, YcOutOfRangeException),
          REFUSED(lines, FormatName, "label", YcElementDoesNotExistException),
          REFUSED(lines, LineColorMapName, "Shown", YcInvalidMapTypeException),
          REFUSED(shade, CalendarName, "None", YcElementDoesNotExistException),
          REFUSED(shade, VisibleMapName, "None", YcElementDoesNotExistException),
          REFUSED(due, Date, kNoDate, YcOutOfRangeException),
          REFUSED(due, DateDataFieldIndex, 8, YcIndexOutOfRangeException),
          REFUSED(rowShade, Name, "Other", YcElementCannotBeDeletedNorRenamedException),
          removing(&YcGantt::DateLineCollection, "End"),
          removing(&YcGantt::DateLineGridCollection, "Lines"),
          removing(&YcGantt::CalendarGridCollection, "Shade"),
      });
}

// Follows a date line through its life: added, copied, reordered, removed and added again from its
// specification. The order of the steps matters, as each picture is compared with one from an
// earlier step.
TEST(DateLine, ANewOneShowsAfterUpdateAndGoesWithRemove) {
  YcGantt chart = chartOn({});
  const std::string without = chart.RenderPng();
  const YcDateLineCollection all = chart.DateLineCollection();
  const YcDateLine line = all.Add("Deadline");
  line.SetDate(march(12));
  line.SetVisible(true);
  // Nothing shows yet, although the line is visible and has a date. It takes the collection's
  // Update() to bring a new line into the picture.
  EXPECT_TRUE(areSame(chart.RenderPng(), without));
  all.Update();
  const std::string with = chart.RenderPng();
  EXPECT_TRUE(with != without);
  expectSameWhenReloaded({}, chart, "added");

  // The copy has the same date and so lies on the original. The picture changes only because the
  // copy has another colour and is drawn on top.
  const YcDateLine cover = all.Copy("Deadline", "Cover");
  cover.SetLineColor(0xFF0000FF);
  all.Update();
  EXPECT_TRUE(chart.RenderPng() != with);
  line.PutInOrderAfter("Cover");
  expectSameWhenReloaded({}, chart, "ordered");

  // Taken before the removal, since the object cannot be used afterwards.
  const std::string specification = line.Specification();
  EXPECT_TRUE(all.Remove("Deadline") && all.Remove("Cover"));
  EXPECT_THROW(line.SetVisible(false), YcObjectDisposedException);
  // Unlike adding, removing shows without a call of Update().
  EXPECT_TRUE(areSame(chart.RenderPng(), without));
  all.AddBySpecification(specification);
  all.Update();
  // Equal to the picture with the first line alone, so the specification carries the date and the
  // visibility too.
  EXPECT_TRUE(areSame(chart.RenderPng(), with));
}

TEST(DateLine, OneAtTheCurrentDateReadsTheClockUntilADateIsSet) {
  using namespace std::chrono;
  YcGantt chart = chartOn({});
  const YcDateLine today = chart.DateLineCollection().DateLineByName("Today");
  const std::string first = chart.RenderPng();
  // This takes UTC as if it were local time. Local clocks are at most 14 hours ahead of UTC, so a
  // tolerance of 15 hours also leaves room for the time the test takes.
  const DateTime now{floor<seconds>(system_clock::now()).time_since_epoch()};
  ASSERT_TRUE(today.AlwaysAtCurrentDate());
  EXPECT_LT(abs(today.Date() - now), hours{15});  // in any time zone

  // Even setting the date that it has already ends the following of the clock.
  today.SetDate(today.Date());
  EXPECT_FALSE(today.AlwaysAtCurrentDate());
  today.SetDate(march(12));
  EXPECT_TRUE(chart.RenderPng() != first);
  today.SetAlwaysAtCurrentDate(true);
  EXPECT_TRUE(YcGantt(chart.ConfigurationStorage())
                  .DateLineCollection()
                  .FirstDateLine()
                  .AlwaysAtCurrentDate());
  // Switching it off keeps the date last read from the clock. The line does not return to
  // march(12), which was set before.
  today.SetAlwaysAtCurrentDate(false);
  EXPECT_LT(abs(today.Date() - now), hours{15});
}

// Finds a holiday by its colour in the picture and asks the grid about pixels inside and outside
// of it. This runs for the shading of the scale and for that of the rows.
TEST(CalendarGrid, TellsTheIntervalAtAPixel) {
  const Stage ofScale{kReferred};
  for (const auto& [stage, way] : {std::pair(ofScale, &shade), std::pair(kOfRows, &rowShade)}) {
    YcGantt chart = chartOn(stage);
    const YcCalendarGrid grid = way(chart);
    grid.SetUseGraphicalAttributesOfIntervals(true);
    grid.SetIdentifiable(true);
    // 0x00C800 is the RGB(0,200,0) of the holiday in the calendar "Office", drawn only because the
    // attributes of intervals were switched on.
    const YcRect green = Png(chart.RenderPng()).boxOf(0x00C800, {0, 0, 1000, 240}).value();
    const auto hit = grid.IdentifyInterval(green.Left + 2, green.Bottom - 3);
    ASSERT_TRUE(hit);
    EXPECT_EQ(hit->Interval.Name(), "Holiday");
    // The configuration gives 10 to 12 March with the last day included, so the interval ends as
    // the 13th begins.
    EXPECT_EQ(std::pair(hit->Start, hit->End), std::pair(march(10), march(13)));
    EXPECT_FALSE(grid.IdentifyInterval(green.Left - 3, green.Bottom - 3));
    EXPECT_FALSE(grid.IdentifyInterval(-5, -5));
    grid.SetIdentifiable(false);
    // The same pixel as in the first hit, so only the switch can make the difference.
    EXPECT_FALSE(grid.IdentifyInterval(green.Left + 2, green.Bottom - 3));
  }
}

// From a few pixels for each day down to a year in a few pixels.
TEST(CalendarGrid, ShadesAllWeekendsOrNone) {
  YcGantt chart(testLook());
  chart.SetSize(1000, 220);
  chart.SetLeftTableDiagramWidthRatio(0);
  chart.SetVisibleProjectStart(march(1));
  chart.SetVisibleProjectEnd(march(365 * 5));
  chart.InsertNodeRecord({"1", "", march(300), march(300)});
  chart.EndLoading();
  // A grid line looks the same with and without shading, so it could split one weekend into two in
  // the count below.
  lines(chart).SetVisible(false);
  std::set<bool> answers;
  for (const int width : {200, 80, 40, 23, 17, 14, 12, 9, 5}) {
    firstSection(chart).SetUnitWidth(width);
    const YcRect diagram = chart.ComponentRect(YcComponentType::ycDiagramComponent);
    shade(chart).SetVisible(true);
    const Png shaded(chart.RenderPng());
    shade(chart).SetVisible(false);
    const Png plain(chart.RenderPng());
    const int y = diagram.Top + 4;
    // Comparing two pictures that differ only in the shading cancels out whatever else is drawn at
    // this height.
    const auto isShaded = [&](int x) { return shaded.rgbAt(x, y) != plain.rgbAt(x, y); };
    int count = 0;
    // Counts left edges, which are shaded pixels whose left neighbour is not. The scan starts two
    // pixels in, so the neighbour lies in the diagram too.
    for (int x = diagram.Left + 2; x < diagram.Right; ++x) count += isShaded(x) && !isShaded(x - 1);
    // A width of 200 gives 200 * 0.0378 = 7.56 pixels for a day and about 53 for a week. A width
    // of 5 gives only 1.3 for a week, so the five years no longer fill the diagram and the count
    // is capped at 5 * 52.2 = 261.
    const double pixelsOfWeek = 7 * width * 0.0378;
    const double weeks = std::min((diagram.Right - diagram.Left) / pixelsOfWeek, 5 * 52.2);
    // Widths are rounded a little.
    EXPECT_TRUE(count == 0 || std::abs(count - weeks) < 1 + weeks / 25) << width << ": " << count;
    answers.insert(count > 0);
  }
  // Both answers must occur, or the widths would miss the point where the shading is given up.
  EXPECT_EQ(answers.size(), 2);
}

// The line falls exactly on the border between table and diagram, where rounding to the wrong side
// would put it into the table.
TEST(DateLine, AtTheStartOfTheScaleStaysOutOfTheTable) {
  YcGantt chart = smallPlan();
  const YcDateLine line = chart.DateLineCollection().DateLineByName("Today");
  line.SetDate(march(3));
  line.SetLineColor(0xFFFF0000);
  chart.DateLineCollection().Update();
  chart.SetVisibleProjectStart(march(3));
  // Small steps in the width of a column move the border by little, so that different roundings
  // are met.
  for (const int column : {2000, 2010, 2020}) {
    chart.TableCollection().Active().SetColumnWidth(3, column);
    const Png picture(chart.RenderPng());
    const YcRect diagram = chart.ComponentRect(YcComponentType::ycDiagramComponent);
    // No other part of this plan may be pure red, since the box covers the whole picture and its
    // left edge is what counts.
    const auto shown = picture.boxOf(0xFF0000, {0, 0, 1000, 240});
    ASSERT_TRUE(shown) << column;
    EXPECT_GE(shown->Left, diagram.Left) << column;
  }
}

TEST(DateLine, NoBarHidesItsLabel) {
  // Kept without alpha, as it is compared with pixels of the picture. The alpha is added where the
  // colour is set.
  constexpr uint32_t kInk = 0xFF00FF;
  // Draws a plan with one bar and measures the label of a date line on 9 March. The label is a
  // filled square in a colour of its own, so the box around that colour gives its height, and a
  // bar drawn over it would reduce that.
  const auto heightOfLabel = [](const DateTime& startOfBar) {
    YcGantt chart;
    chart.SetSize(900, 120);
    chart.InsertNodeRecord({"1", "Walls", startOfBar, march(25)});
    chart.EndLoading();
    const YcDateLine line = chart.DateLineCollection().Add("Deadline");
    line.SetDate(march(9));
    line.SetText("\u25A0");
    line.SetFont({.Size = 14});
    line.SetFontColor(0xFF000000 | kInk);
    line.SetLabelPosition(YcLabelPosition::ycLPTopRight);
    line.SetVisible(true);
    chart.DateLineCollection().Update();
    const auto label = Png(chart.RenderPng()).boxOf(kInk, {0, 0, 900, 120});
    return label ? label->Bottom - label->Top : 0;
  };
  // The bar from 12 March starts after the line and gives the height to compare with. Requiring
  // more than 5 pixels keeps two missing labels, both of height 0, from passing as equal.
  EXPECT_GT(heightOfLabel(march(12)), 5);
  // The bar from 1 to 25 March crosses the line.
  EXPECT_EQ(heightOfLabel(march(1)), heightOfLabel(march(12)));
}

// A specification carries an element from one chart to another that has nothing in common with it.
// It is bound to its kind: the text of a calendar grid is refused by a collection of line grids.
TEST(Grid, GoesToAnotherControlAsText) {
  YcGantt chart = chartOn(kOfRows), other;
  const std::string shade = rowShade(chart).Specification();
  // The colour that ofRows() gave the shading, read from the object that adding returns.
  EXPECT_EQ(other.CalendarGridCollection().AddBySpecification(shade).Color(), 0xFFFFE0B0);

  const YcDateLineGrid weeks = chart.DateLineGridCollection().Add("Weeks");
  weeks.SetUnit(YcGridUnit::ycGridUnitWeek);
  const YcDateLineGridCollection lines = other.DateLineGridCollection();
  EXPECT_EQ(lines.AddBySpecification(weeks.Specification()).Unit(), YcGridUnit::ycGridUnitWeek);
  EXPECT_THROW(lines.AddBySpecification(shade), YcSpecificationContentsException);
}

}  // namespace
}  // namespace gantt
