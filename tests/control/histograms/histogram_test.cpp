/*
 * Builds small charts in memory, changes their histograms and curves, and compares pictures,
 * queried values or configurations before and after. Most tests start from the stage kLoads:
 * showLoadAndLimit makes the strip visible and ties the load to a limit, and loadThreeBars then
 * fills in tasks and limit values. The helpers strip, load and limit look their object up again on
 * each call, so the tests share no chart and keep few handles. The expected numbers mostly follow
 * from three overlapping bars against a limit of 2, which overbooks the 4th and the 5th.
 */
#include <gtest/gtest.h>

#include <utility>

#include "support/control/property_test.h"

namespace gantt {
namespace {

using namespace support;
using namespace std::chrono_literals;

// Has no alpha, because the pictures are searched by RGB; where a colour is set on the chart,
// 0xFF000000 is added to make it opaque.
constexpr uint32_t kOverloadColor = 0xD0342C;

YcHistogram strip(YcGantt& chart) { return chart.HistogramCollection().HistogramByName("Load"); }
YcCurve load(YcGantt& chart) { return strip(chart).CurveCollection().CurveByName("Load"); }
YcCurve limit(YcGantt& chart) { return strip(chart).CurveCollection().CurveByName("Limit"); }

// The limit has to exist before the load names it: a fill reference to an unknown curve is
// ignored, and then nothing would be painted in the overload colour.
void showLoadAndLimit(YcGantt& chart) {
  strip(chart).SetVisible(true);
  strip(chart).CurveCollection().Add("Limit").SetLineColor(0xFF008000);
  load(chart).SetFillReference2Name("Limit");
  load(chart).SetFillReference2BackgroundColor(0xFF000000 | kOverloadColor);
  chart.CalendarCollection().Add("Overload");
}

// The load is 1, 2, 3, 2, 1 and 0 from the 1st, 3rd, 4th, 6th, 11th and 13th; the limit is 2.
void loadThreeBars(YcGantt& chart) {
  chart.SetSize(1000, 480);
  chart.InsertNodeRecord({"1", "A", march(1), march(6), 5, 0});
  chart.InsertNodeRecord({"2", "B", march(3), march(11), 6, 0});
  chart.InsertNodeRecord({"3", "C", march(4), march(13), 7, 0});
  chart.EndLoading();
  // Stages without showLoadAndLimit have no curve "Limit"; they still get the three bars and the
  // end of loading.
  if (!limit(chart)) return;
  // The further values of the list matter once the points are equidistant. Until then the limit
  // stays at 2, so that switching PointsEquidistant on has something to show.
  limit(chart).SetValues(march(1), "2;1;2");
  limit(chart).SetValues(march(13), "2");
}

const Stage kLoads{.configuration =
                       "[TimeScale_1Section_1CalendarGrid_2]\nName=Closed\nVisible=NO\n"
                       "FillPattern=YC_NO_PATTERN\nPatternBackground=RGB(255,255,0)",
                   .shape = showLoadAndLimit,
                   .load = loadThreeBars};

// Reads at noon, clear of the midnights on which bars start and end. Entry 0 is the 1st and entry
// 15 the 16th. The histogram must be visible, since the result of GetValues is dereferenced and a
// hidden histogram gives none.
std::vector<int> loadOfDays(YcGantt& chart) {
  std::vector<int> values;
  for (int day = 1; day <= 16; ++day)
    values.push_back(load(chart).GetValues(march(day) + 12h)->LeftValue);
  return values;
}

TEST(Histogram, PropertiesShowAndAreSaved) {
  // A pattern and a colour that differ from those in the rows below, so that changing either one
  // alone alters the picture.
  const auto hatch = [](YcGantt& chart) {
    strip(chart).SetRowPattern(YcFillPattern::ycCrossPattern);
    strip(chart).SetRowPatternColor(0xFF000000);
  };
  // Gives the calendar something to shade: without an interval neither its name nor the grids
  // would make a difference.
  const auto closed = [](YcGantt& chart) {
    chart.CalendarCollection().CalendarByName("Overload").AddNonWorkInterval(march(15), march(17));
  };
  // The grids and the calendar's name need each other to be seen. So each of the two rows starts
  // with the other one already set, and with the 15th and 16th closed.
  const auto named = [=](YcGantt& chart) {
    closed(chart), strip(chart).SetCalendarName("Overload");
  };
  const auto shaded = [=](YcGantt& chart) {
    closed(chart), strip(chart).SetCalendarGridsVisible(true);
  };
  // The values have to differ from what the stage already shows. The scale runs from 0 to 5 here,
  // so a minimum of -2 and a maximum of 7 both move it.
  checkProperties(
      kLoads,
      {
          PROPERTY(strip, Visible, false, kShows),
          PROPERTY(strip, NominalScaleMinimum, -2, kShows),
          PROPERTY(strip, NominalScaleMaximum, 7, kShows),
          PROPERTY(strip, CalendarGridsVisible, true, kShows).after(named),
          PROPERTY(strip, CalendarName, "Overload", kShows).after(shaded),
          PROPERTY(strip, RowBackgroundColor, 0x40FF0000, kShows),
          PROPERTY(strip, RowPattern, YcFillPattern::ycVerticalPattern, kShows).after(hatch),
          PROPERTY(strip, RowPatternColor, 0xFF00FF00, kShows).after(hatch),
      });
  // In kLoads the strip is already visible, so switching it on is tried on a stage that leaves it
  // hidden.
  checkProperties({.load = loadThreeBars}, {PROPERTY(strip, Visible, true, kShows)});
}

TEST(Histogram, ShadesTheTimesWithoutWorkOfItsCalendarInEachBuiltInScale) {
  for (const char* const scale : {"Days", "Hours", "Months"}) {
    YcGantt chart;
    const YcTimeScaleCollection scales = chart.TimeScaleCollection();
    scales.SetActive(scales.TimeScaleByName(scale));
    // The closed time covers the start of all three bars, so it lies within the plan whichever
    // scale is active.
    chart.CalendarCollection().Add("Shop").AddNonWorkInterval(march(1), march(9));
    loadThreeBars(chart);
    strip(chart).SetVisible(true);
    strip(chart).SetCalendarName("Shop");
    // Taken with the calendar named but its grids still off, so that the shades alone can make the
    // difference.
    const std::string before = chart.RenderPng();
    strip(chart).SetCalendarGridsVisible(true);
    EXPECT_FALSE(areSame(chart.RenderPng(), before)) << scale;
  }
}

// The time scale and the histogram each have calendar grids of their own. Switching those of the
// scale must not take the histogram's along.
TEST(Histogram, KeepsItsShadesWhileThoseOfTheScaleAreSwitchedOffAndOn) {
  YcGantt chart;
  chart.CalendarCollection().Add("Shop").AddNonWorkInterval(march(1), march(9));
  loadThreeBars(chart);
  strip(chart).SetVisible(true);
  strip(chart).SetCalendarName("Shop");
  strip(chart).SetCalendarGridsVisible(true);
  const std::string before = chart.RenderPng();
  // Ends with the grids of the scale on, as they were in the first picture; what is left to differ
  // is what the switching has done to the histogram.
  for (const bool on : {false, true})
    chart.TimeScaleCollection().Active().SetCalendarGridsVisible(on);
  EXPECT_TRUE(areSame(chart.RenderPng(), before));
}

TEST(Histogram, StaysOutOfTheRoomThatTheDiagramDoesNotFill) {
  YcGantt chart = chartOn(kLoads);
  // An opaque green that stands out, so that a single pixel of the histogram's row under the tasks
  // would be found.
  strip(chart).SetRowBackgroundColor(0xFF00FF00);
  YcRect belowTheRows = chart.ComponentRect(YcComponentType::ycDiagramComponent);
  // Leaves out the upper 95 pixels of the diagram, where the rows of the three tasks are, and
  // keeps the room beneath them.
  belowTheRows.Top += 95;
  const Png picture(chart.RenderPng());
  EXPECT_EQ(picture.boxOf(0x00FF00, belowTheRows), std::nullopt);
  EXPECT_EQ(picture.boxOf(0xF1F2F4, belowTheRows), std::nullopt) << "the weekends";
}

TEST(Curve, PropertiesShowAndAreSaved) {
  // The pattern colours have no effect without a pattern, so both fills are hatched before their
  // colours are changed.
  const auto hatch = [](YcGantt& chart) {
    load(chart).SetFillReference1Pattern(YcFillPattern::ycCrossPattern);
    load(chart).SetFillReference2Pattern(YcFillPattern::ycCrossPattern);
  };
  // The time unit and the units per step space out equidistant points, so they show nothing until
  // the limit has such points.
  const auto inSteps = [](YcGantt& chart) { limit(chart).SetPointsEquidistant(true); };
  // The load is calculated from a layer and the limit is set by hand, so each Source row switches
  // its curve to the other kind. The calendar for the overloads is expected to be invisible, as it
  // changes a calendar and not the picture. Marked shows, but is not saved.
  checkProperties(kLoads,
                  {
                      PROPERTY(load, Visible, false, kShows),
                      PROPERTY(limit, Visible, false, kShows),
                      PROPERTY(load, Type, YcCurveType::ycLineCurve, kShows),
                      PROPERTY(load, Source, YcCurveSource::ycSetCurve, kShows),
                      PROPERTY(limit, Source, YcCurveSource::ycCalculateFromLayer, kShows),
                      PROPERTY(load, Addend, 4, kShows),
                      PROPERTY(limit, StackReferenceName, "Load", kShows),
                      PROPERTY(load, LayerName, "Milestone", kShows),
                      PROPERTY(load, FilterName, "Milestones", kShows),
                      PROPERTY(load, ValencyDataFieldIndex, kDuration, kShows),
                      PROPERTY(limit, PointsEquidistant, true, kShows),
                      PROPERTY(limit, TimeUnit, YcTimeUnit::ycHour, kShows).after(inSteps),
                      PROPERTY(limit, UnitsPerStep, 2, kShows).after(inSteps),
                      PROPERTY(limit, Marked, true, kShows | kNotSaved),
                      PROPERTY(load, OverloadResultsCalendarName, "Overload", kInvisible),
                      PROPERTY(limit, LineColor, 0xFFFF00FF, kShows),
                      PROPERTY(limit, LineType, YcLineType::ycDotted, kShows),
                      PROPERTY(limit, LineThickness, 3, kShows),
                      PROPERTY(load, FillReference1Name, "", kShows),
                      PROPERTY(load, FillReference1Name, "Limit", kShows),
                      PROPERTY(load, FillReference1BackgroundColor, 0x8000FF00, kShows),
                      PROPERTY(load, FillReference1Pattern, YcFillPattern::ycCrossPattern, kShows),
                      PROPERTY(load, FillReference1PatternColor, 0xFF00FF00, kShows).after(hatch),
                      PROPERTY(load, FillReference2Name, "", kShows),
                      PROPERTY(load, FillReference2Name, "YC_AXIS", kShows),
                      PROPERTY(load, FillReference2BackgroundColor, 0xFFFFFF00, kShows),
                      PROPERTY(load, FillReference2Pattern, YcFillPattern::ycCrossPattern, kShows),
                      PROPERTY(load, FillReference2PatternColor, 0xFF00FF00, kShows).after(hatch),
                  });
}

// These settings throw, unlike those in IgnoresWhatItDoesNotKnow, which are passed over in
// silence.
TEST(Histogram, RefusesWhatDoesNotFit) {
  Stage stage = kLoads;
  stage.shape = [](YcGantt& chart) {
    showLoadAndLimit(chart);
    // With the limit standing on the load, putting the load on the limit would close a circle. The
    // load can't stand on itself or be filled towards itself either.
    limit(chart).SetStackReferenceName("Load");
    // A calendar that exists but is of the wrong type, which gives another exception than the
    // missing "None".
    chart.CalendarCollection().Add("Shifts").SetType(YcCalendarType::ycShiftCalendar);
  };
  // The limit can be neither renamed nor removed here because the load refers to it by name.
  checkRefusals(
      stage, {
                 REFUSED(load, StackReferenceName, "Limit", YcOutOfRangeException),
                 REFUSED(load, StackReferenceName, "Load", YcOutOfRangeException),
                 REFUSED(load, FillReference1Name, "Load", YcOutOfRangeException),
                 REFUSED(load, Type, YcCurveType{217}, YcOutOfRangeException),
                 REFUSED(load, LineThickness, 0, YcOutOfRangeException),
                 REFUSED(load, UnitsPerStep, 40'000, YcOutOfRangeException),
                 REFUSED(load, ValencyDataFieldIndex, -5, YcIndexOutOfRangeException),
                 REFUSED(limit, Name, "Capacity", YcElementCannotBeDeletedNorRenamedException),
                 REFUSED(strip, CalendarName, "None", YcElementDoesNotExistException),
                 REFUSED(strip, CalendarName, "Shifts", YcInvalidCalendarTypeException),
                 refusalRow<YcElementCannotBeDeletedException>(
                     "a curve that is named",
                     [](YcGantt& chart) { strip(chart).CurveCollection().Remove("Limit"); }),
                 refusalRow<YcElementCannotBeDeletedException>(
                     "the active histogram",
                     [](YcGantt& chart) { chart.HistogramCollection().DeleteHistogram("Load"); }),
             });
}

// Each setter gets something that the load can't use, and has to leave it as it was without an
// exception. Comparing the whole configuration also catches a change to a property other than the
// one set.
TEST(Curve, IgnoresWhatItDoesNotKnow) {
  YcGantt chart = chartOn(kLoads);
  const YcConfigurationStorage before = chart.ConfigurationStorage();
  load(chart).SetSource(YcCurveSource{5});
  load(chart).SetStackReferenceName("YC_AXIS");
  load(chart).SetLayerName("task");
  load(chart).SetFilterName("None");
  load(chart).SetFillReference2Name("None");
  load(chart).SetOverloadResultsCalendarName("None");
  // The limit can be marked, but the load, whose values are calculated, stays unmarked and takes
  // no values by hand either.
  load(chart).SetMarked(true);
  EXPECT_FALSE(load(chart).Marked());
  EXPECT_FALSE(load(chart).SetValues(march(1), "1"));
  EXPECT_TRUE(chart.ConfigurationStorage() == before);
}

TEST(Histogram, RecoversFromValuesTooGreatToBeDrawn) {
  YcGantt chart = chartOn(kLoads);
  const std::string before = chart.RenderPng();
  // Both numbers fit into a 32-bit int, which ends at about 2.147 billion, but adding to them or
  // scaling them to pixels can easily leave that range.
  for (const char* value : {"2000000000", "-2000000000"}) {
    strip(chart).CurveCollection().Add("Peak").SetValues(march(2), value);
    EXPECT_TRUE(chart.RenderPng() != before) << value;
    strip(chart).CurveCollection().Remove("Peak");
    // Once the peak has gone, scale and layout must come back exactly, with nothing left over from
    // the extreme range.
    EXPECT_TRUE(areSame(chart.RenderPng(), before)) << value;
  }
}

TEST(Histogram, LooksTheSameWhicheverSwitchesStoodBefore) {
  std::string expected;
  for (const char* switches : {"", "BarHistogram=YES", "BarHistogramVerScale=YES"}) {
    YcGantt chart = smallPlan(testLookWith("[LayoutAttributes]\n" + std::string(switches)));
    chart.SetSize(1000, 480);
    strip(chart).SetVisible(true);
    // The first pass, without a switch, supplies the picture that the other two are held against;
    // its own comparison is trivially true.
    if (expected.empty()) expected = chart.RenderPng();
    EXPECT_TRUE(areSame(chart.RenderPng(), expected)) << switches;
  }
}

// A hidden histogram answers with nothing or false. The questions must not make it visible or
// leave a trace in the configuration as a side effect.
TEST(Histogram, AskingForTheHiddenOnesChangesNothing) {
  YcGantt chart = smallPlan();
  const std::string picture = chart.RenderPng();
  const YcConfigurationStorage storage = chart.ConfigurationStorage();
  EXPECT_FALSE(strip(chart).GetActualScaleValues());
  EXPECT_FALSE(load(chart).GetValues(march(2)));
  EXPECT_FALSE(strip(chart).ScrollToValue(1, YcVerticalAlignment::ycTopAligned));
  EXPECT_TRUE(areSame(chart.RenderPng(), picture));
  EXPECT_TRUE(chart.ConfigurationStorage() == storage);
}

// As doubles, the first sum lies below 16, and the second above 13.
TEST(Curve, WholeSumsOfDecimalsAreWhole) {
  for (const auto& [hours, sum] :
       {std::pair(std::vector{"8,7", "1,7", "5,6"}, 16), {std::vector{"0.3", "4.4", "8.3"}, 13}}) {
    YcGantt chart;
    // The text serves as the ID and as field 1, which is then summed as the valency. Decimals are
    // written with a comma in the first case and with a point in the second.
    for (const char* const each : hours) chart.InsertNodeRecord({each, each, march(1), march(6)});
    chart.EndLoading();
    strip(chart).SetVisible(true);
    load(chart).SetValencyDataFieldIndex(1);
    // Whole-number queries cut off the fraction, as 1.5 is read as 1 in
    // TellsItsValuesAndOverloads. A sum of 15.999... would so be read as 15 instead of 16.
    EXPECT_EQ(load(chart).GetValues(march(3))->LeftValue, sum);
    EXPECT_EQ(strip(chart).GetCurrentYValues()->MaximumValue, sum);
  }
}

TEST(Curve, TellsItsValuesAndOverloads) {
  YcGantt chart = chartOn(kLoads);
  const std::string picture = chart.RenderPng();
  // The answer holds the last change up to the date and the next one after it: around the 5th, 3
  // since the 4th and 2 from the 6th. On the very date of a change both halves are that change,
  // and before the first one there is no left date.
  EXPECT_EQ(load(chart).GetValues(march(5)), (YcCurveValues<int>{march(4), 3, march(6), 2}));
  EXPECT_EQ(load(chart).GetValues(march(4)), (YcCurveValues<int>{march(4), 3, march(4), 3}));
  EXPECT_EQ(load(chart).GetValues(march(-100))->LeftDate, kNoDate);
  // The values themselves go from 0 to 3, while the scale drawn for them reaches up to 5.
  EXPECT_EQ(strip(chart).GetCurrentYValues(), (YcValueRange{0, 3}));
  EXPECT_EQ(strip(chart).GetActualScaleValues(), (YcValueRange{0, 5}));
  // The load of 3 exceeds the limit of 2 from the 4th to the 6th. A load equal to the limit, as on
  // the 3rd or from the 6th on, is no overload, so there is no second one.
  EXPECT_EQ(load(chart).GetFirstOverload()->FromDate, march(4));
  EXPECT_EQ(load(chart).GetFirstOverloadEx()->ToDate, march(6));
  EXPECT_FALSE(load(chart).GetNextOverload());
  EXPECT_TRUE(areSame(chart.RenderPng(), picture));

  const YcCalendar overload = chart.CalendarCollection().CalendarByName("Overload");
  load(chart).SetOverloadResultsCalendarName("Overload");
  // The overload closes the calendar from the 4th to the 6th, so the next work after the 5th
  // starts on the 6th.
  EXPECT_EQ(overload.GetStartOfNextWorktime(march(5)), march(6));
  // From the 8th the load of 2 exceeds 1.5, until it falls to 1 on the 11th. The Ex query keeps
  // the fraction, the plain one gives 1, and the calendar must follow the exact value.
  limit(chart).SetValues(march(8), "1.5");
  EXPECT_EQ(limit(chart).GetValuesEx(march(9))->LeftValue, 1.5);
  EXPECT_EQ(limit(chart).GetValues(march(9))->LeftValue, 1);
  EXPECT_EQ(overload.GetStartOfNextWorktime(march(9)), march(11));
  // Starts the walk through the overloads again. The Ex variant goes on from where the plain one
  // stands, and so finds the second overload, from the 8th.
  load(chart).GetFirstOverload();
  EXPECT_EQ(load(chart).GetNextOverloadEx()->FromDate, march(8));
  // Without points the limit counts as 0, so the whole load from the 1st to the 13th is too much.
  limit(chart).Clear();
  EXPECT_EQ(overload.GetStartOfNextWorktime(march(2)), march(13));
  // Giving up the calendar takes back the intervals that the curve had entered.
  load(chart).SetOverloadResultsCalendarName("");
  EXPECT_EQ(overload.IntervalCollection().Count(), 0);
}

TEST(Curve, ThatChangesHalfWayComesDownBeforeTheProjectEnds) {
  YcGantt chart = chartOn(kLoads);
  limit(chart).SetType(YcCurveType::ycStepCurve);
  // The last point was set on the 13th. The fall to 0 at the visible end of the project comes from
  // the curve and not from a value that was set.
  EXPECT_EQ(limit(chart).GetValues(march(14)),
            (YcCurveValues<int>{march(13), 2, chart.VisibleProjectEnd(), 0}));
}

TEST(Curve, FindsItsOverloadsAlsoBehindTheEndOfTheScale) {
  YcGantt chart = chartOn(kLoads);
  load(chart).SetOverloadResultsCalendarName("Overload");
  limit(chart).SetPointsEquidistant(true);
  // Twelve equidistant points of 2, so that the limit is the same all along and the overload stays
  // that of the 4th and 5th.
  limit(chart).SetValues(march(1), "2;2;2;2;2;2;2;2;2;2;2;2");
  // The scale now ends before the overload begins, and the picture is drawn to let the curve
  // adapt. The calendar has to keep the overload although it can't be seen.
  chart.SetVisibleProjectEnd(march(3));
  chart.RenderPng();
  const YcCalendar overload = chart.CalendarCollection().CalendarByName("Overload");
  EXPECT_EQ(overload.GetStartOfNextWorktime(march(5)), march(6));
}

TEST(Curve, TakesAwayWhatItHasAddedThoughTheCalendarHasChanged) {
  // Here the load is taken from the date fields 2 and 3, the start and the end of a task, and
  // leaves out the times without work, which is why the 6th and 7th are 0.
  const Stage byDates{.configuration = "[HISTOGRAM_1CURVE_1]\nCurveDetermination=Dates\nDates=2,3",
                      .shape = showLoadAndLimit,
                      .load = loadThreeBars};
  YcGantt chart = chartOn(byDates);
  const YcCalendarCollection calendars = chart.CalendarCollection();
  EXPECT_EQ(loadOfDays(chart), (std::vector{1, 1, 2, 3, 3, 0, 0, 2, 2, 2, 1, 1, 0, 0, 0, 0}));
  // Closes the 2nd after task 1 has been counted there. Deleting the task must take away the 1
  // that it added on that day, although by the calendar of now it would add none.
  calendars.Active().AddNonWorkInterval(march(2), march(3));
  chart.DeleteNodeRecord({"1"});
  EXPECT_EQ(loadOfDays(chart), (std::vector{0, 0, 1, 2, 2, 0, 0, 2, 2, 2, 1, 1, 0, 0, 0, 0}));
  calendars.Active().AddNonWorkInterval(march(9), march(10));
  // Makes the curve count anew: the 9th drops from 2 to 0, while its neighbours stay.
  calendars.Active().Update();
  EXPECT_EQ(loadOfDays(chart), (std::vector{0, 0, 1, 2, 2, 0, 0, 2, 0, 2, 1, 1, 0, 0, 0, 0}));
  // A calendar without closed times brings back the 6th, the 7th and the 9th, each with the 2 of
  // the remaining tasks.
  calendars.SetActive(calendars.Add("Always"));
  EXPECT_EQ(loadOfDays(chart), (std::vector{0, 0, 1, 2, 2, 2, 2, 2, 2, 2, 1, 1, 0, 0, 0, 0}));
}

TEST(Curve, FollowsAParentWhoseChildIsChangedByItsOwnHandler) {
  Stage outline = kLoads;
  // Replaces the flat tasks by an outline in which B and C are children of A.
  outline.load = [](YcGantt& chart) {
    chart.GroupNodes(true);
    chart.SetSize(1000, 480);
    chart.InsertNodeRecord({"1", "A", march(1), march(6), 5, 0, "1"});
    chart.InsertNodeRecord({"2", "B", march(3), march(11), 6, 0, "1.1"});
    chart.InsertNodeRecord({"3", "C", march(4), march(13), 7, 0, "1.2"});
    chart.EndLoading();
  };
  YcGantt chart = chartOn(outline);
  chart.SetEventsSecurityCheck(false);
  chart.YcDataRecordModifying([&, isFirst = true](auto&) mutable {
    // Acts on the first event alone. The update of the child inside the handler would otherwise
    // call for another one, and so on without end.
    if (!std::exchange(isFirst, false)) return;
    const YcNode child = chart.NodeByID("3");
    // Without an end the child C no longer adds to the load.
    child.SetDataField(kEnd, {});
    child.Update();
  });
  const YcNode parent = chart.NodeByID("1");
  parent.SetDataField(kTeam, "Builders");
  parent.Update();
  // What remains is 1 from the 3rd to the 10th, the days of B. Neither the old span of C nor that
  // of the parent may be left in the sum.
  EXPECT_EQ(loadOfDays(chart), (std::vector{0, 0, 1, 1, 1, 1, 1, 1, 1, 1, 0, 0, 0, 0, 0, 0}));
}

TEST(Curve, LeavesOutTheTimesThatItsLayerDoes) {
  YcGantt chart = chartOn(kLoads);
  const YcLayer bars = chart.LayerCollection().LayerByName("Task");
  // With the bars left empty over times without work, the load falls from 2 to 0 on the 6th and
  // 7th; the other days keep their values.
  bars.SetNonWorkIntervalShape(YcNonWorkIntervalShape::ycEmptyArea);
  EXPECT_EQ(loadOfDays(chart), (std::vector{1, 1, 2, 3, 3, 0, 0, 2, 2, 2, 1, 1, 0, 0, 0, 0}));
}

TEST(Curve, ComesAndGoesAtOnce) {
  YcGantt chart = chartOn(kLoads);
  const std::string before = chart.RenderPng();
  const YcCurveCollection curves = strip(chart).CurveCollection();
  const YcCurve twice = curves.Copy("Load", "Twice");
  // The copy takes over how the load is calculated, so it has values at once, without loading or
  // drawing.
  EXPECT_EQ(twice.GetValues(march(5))->LeftValue, 3);
  twice.SetStackReferenceName("Load");
  // Stacked on the load, the copy starts where that one ends: 3 and 3 make 6.
  EXPECT_EQ(twice.Histogram().GetCurrentYValues()->MaximumValue, 6);
  expectSameWhenReloaded(kLoads, chart, "stacked copy");
  EXPECT_TRUE(curves.Remove("Twice"));
  // A handle to a removed curve turns false instead of referring to another one.
  EXPECT_FALSE(twice);
  EXPECT_TRUE(areSame(chart.RenderPng(), before));
}

TEST(Histogram, IsShownAgainWhereTheTableHasBeenHiddenMeanwhile) {
  YcGantt chart = chartOn(kLoads);
  const YcTable table = chart.TableCollection().Active();
  // The order matters: the table goes while the histogram is hidden, so the layout that the
  // histogram had before no longer fits when it returns.
  strip(chart).SetVisible(false);
  table.SetVisible(false);
  strip(chart).SetVisible(true);
  expectSameWhenReloaded(kLoads, chart, "without the table");
  table.SetVisible(true);
  expectSameWhenReloaded(kLoads, chart, "beside the table");
}

TEST(Histogram, SeveralKeepTheirOwnValuesAndTheirOrder) {
  const Stage stage{.load = loadThreeBars};
  YcGantt chart = chartOn(stage);
  const YcHistogramCollection histograms = chart.HistogramCollection();
  const YcHistogram first = histograms.CreateHistogram(" First");
  const YcHistogram second = histograms.CreateHistogram("Second");
  // Spaces around a name are dropped, and names that differ in case alone count as the same, so
  // "FIRST" is refused.
  EXPECT_EQ(first.Name(), "First");
  EXPECT_FALSE(histograms.CreateHistogram("FIRST"));
  first.SetVisible(true);
  second.SetVisible(true);
  histograms.SetActive(first);
  // An empty handle leaves the active histogram as it is; there is no way here to have none.
  histograms.SetActive({});
  EXPECT_TRUE(histograms.Active() == first);
  // A greatest value set for one histogram must not reach the other: the first stays at 5 while
  // the second goes up to 50.
  EXPECT_TRUE(second.SetMaxYValue(50));
  EXPECT_EQ(first.NominalScaleMaximum(), 5);
  EXPECT_EQ(second.GetActualScaleValues(), (YcValueRange{0, 50}));
  second.NumericScaleCollection().Active().SetUnit(5);  // while another one, "Load", is hidden

  const std::string before = chart.RenderPng();
  first.PutInOrderAfter("Second");
  EXPECT_TRUE(chart.RenderPng() != before);
  expectSameWhenReloaded(stage, chart, "reordered histograms");
  // Possible because "First" is the active one; deleting the active histogram is refused.
  EXPECT_TRUE(histograms.DeleteHistogram("Second"));
  EXPECT_FALSE(second);
  expectSameWhenReloaded(stage, chart, "deleted histogram");
}

TEST(Histogram, ThatIsTallerThanItsPaneShowsItsFootFirst) {
  // Ten neighbouring heights, so that a result that depends on how pixels are rounded is met as
  // well.
  for (int height = 400; height < 410; ++height) {
    YcGantt chart = chartOn(kLoads);
    chart.SetSize(1000, height);
    // A scale up to 60 doesn't fit into the pane. The overload lies between 2 and 3, close to the
    // foot, and is seen if the foot is in view.
    strip(chart).SetNominalScaleMaximum(60);
    const std::string picture = chart.RenderPng();
    const YcRect pane = chart.ComponentRect(YcComponentType::ycHistogramComponent);
    EXPECT_TRUE(Png(picture).boxOf(kOverloadColor, pane)) << height;
    // Drawing a second time must not scroll any further.
    EXPECT_TRUE(areSame(chart.RenderPng(), picture)) << height;
  }
}

TEST(Histogram, ShowsItsPeakUntilSomebodySetsItsHeight) {
  const auto load60 = [](YcGantt& chart) {
    chart.SetSize(1000, 600);
    for (int task = 1; task <= 60; ++task) {
      // Whole-number division staggers the starts: tasks 1 to 3 begin on the 1st, 4 to 7 on the
      // 2nd and the last on the 16th. From then on all 60 overlap until the 28th, which is the
      // peak.
      chart.InsertNodeRecord({std::to_string(task), "Task", march(task / 4 + 1), march(28)});
    }
    chart.EndLoading();
    strip(chart).SetVisible(true);
    load(chart).SetLineColor(0xFF000000 | kOverloadColor);
  };
  const auto setHeight = [](YcGantt& chart) {
    strip(chart).NumericScaleCollection().Active().SetUnitWidth(500);
  };
  YcGantt chart, known;
  load60(chart);
  // The free pixels between the top of the pane and the highest point of the load's line. More
  // than 2 means that the peak is in view, and at most 1 that the line is cut off at the upper
  // edge.
  const auto roomAbove = [&] {
    const std::string picture = chart.RenderPng();
    const YcRect pane = chart.ComponentRect(YcComponentType::ycHistogramComponent);
    return Png(picture).boxOf(kOverloadColor, pane).value().Top - pane.Top;
  };
  EXPECT_GT(roomAbove(), 2);
  setHeight(chart);
  EXPECT_LE(roomAbove(), 1);

  // The same height, but set before there are tasks or a visible strip; the picture must not
  // depend on this order.
  setHeight(known);
  load60(known);
  EXPECT_TRUE(areSame(chart.RenderPng(), known.RenderPng())) << "with each number again";
}

TEST(Histogram, NumbersZeroAlsoWhereStepsAreWide) {
  YcGantt chart;
  strip(chart).SetVisible(true);
  loadThreeBars(chart);
  const YcCurve cash = strip(chart).CurveCollection().Add("Cash");
  // With wide steps the foot moves down to a whole step, so that one of the numbers falls on zero:
  // -7 gives -8 and -1234 gives -1400. Where each number has room, -1234 can stay as it is.
  for (const auto& [value, lowest] : {std::pair{"-2", -2}, {"-7", -8}, {"-1234", -1400}}) {
    cash.SetValues(march(4), value);
    chart.RenderPng();
    EXPECT_EQ(strip(chart).GetActualScaleValues()->MinimumValue, lowest);
  }
  strip(chart).NumericScaleCollection().Active().SetUnitWidth(5);
  EXPECT_EQ(strip(chart).GetActualScaleValues()->MinimumValue, -1234) << "with each number again";
}

TEST(Histogram, ScrollsAndStretchesItsValuesIntoView) {
  YcGantt chart = chartOn(kLoads);
  const auto pane = [&] { return chart.ComponentRect(YcComponentType::ycHistogramComponent); };
  // Draws and measures anew each time, as scrolling and stretching move the overload.
  const auto overload = [&] { return Png(chart.RenderPng()).boxOf(kOverloadColor, pane()); };
  strip(chart).SetNominalScaleMaximum(40);
  // A value far above the scale is accepted, and scrolls as high as possible, which takes the
  // overload between 2 and 3 out of view.
  EXPECT_TRUE(strip(chart).ScrollToValue(1000, YcVerticalAlignment::ycTopAligned));
  EXPECT_FALSE(overload());
  EXPECT_TRUE(strip(chart).ScrollToValue(2, YcVerticalAlignment::ycBottomAligned));
  // The foot of the overload is the limit, 2, so it has to stand on the lower edge of the pane.
  EXPECT_NEAR(overload().value().Bottom, pane().Bottom, 2);

  // A range whose start is greater than its end is refused.
  EXPECT_FALSE(strip(chart).FitRangeIntoView(3, 2, 0));
  EXPECT_TRUE(strip(chart).FitRangeIntoView(2, 3, 1));
  EXPECT_NEAR(overload().value().Bottom, pane().Bottom, 2);
  // The margin of 1 is added above, so the pane shows 2 to 4, and the overload from 2 to 3 takes
  // up half of its height.
  EXPECT_NEAR(overload().value().Height(), pane().Height() / 2, 3);
}

TEST(Histogram, ThatIsStretchedHasLinesThatCanBeReadAlsoWhenReloaded) {
  const auto countLines = [](YcGantt& chart) {
    strip(chart).SetVisible(true);
    const YcCurveCollection curves = strip(chart).CurveCollection();
    const YcCurve present = curves.CurveByName("Costs");
    (present ? present : curves.Add("Costs")).SetValues(march(20), "20000");
    const Png picture(chart.RenderPng());
    const YcRect pane = chart.ComponentRect(YcComponentType::ycHistogramComponent);
    int lines = 0;
    // Goes down a single column near the left edge and counts what isn't white. The value starts
    // on the 20th, well to the right of it.
    for (int y = pane.Top; y < pane.Bottom; ++y)
      lines += picture.rgbAt(pane.Left + 8, y) != 0xFFFFFF;
    return lines;
  };
  YcGantt chart;
  chart.SetSize(800, 420);
  chart.SetVisibleProjectStart(march(1));
  chart.SetVisibleProjectEnd(march(60));
  // Called for its side effects: the strip must be visible and have its values before a range can
  // be fitted into it.
  countLines(chart);
  for (const int highest : {20000, 300, 5}) {
    ASSERT_TRUE(strip(chart).FitRangeIntoView(0, highest, 0));
    const int lines = countLines(chart);
    EXPECT_GE(lines, 3) << highest;
    EXPECT_LE(lines, 20) << highest;
    // The stretch has to be part of the configuration, since the new chart gets nothing else that
    // would tell it.
    YcGantt again(chart.ConfigurationStorage());
    again.SetSize(800, 420);
    EXPECT_NEAR(countLines(again), lines, 2) << highest;
  }
}

TEST(Curve, DeletesThePointAtAPixel) {
  YcGantt chart = chartOn(kLoads);
  // Puts a corner of the limit where the picture shows it: the overload now starts on the 4th and
  // stands on 1, so its lower left corner is the point.
  limit(chart).SetValues(march(4), "1");
  const YcRect pane = chart.ComponentRect(YcComponentType::ycHistogramComponent);
  const YcRect overload = Png(chart.RenderPng()).boxOf(kOverloadColor, pane).value();
  // Misses to the right and above the pane must delete nothing; otherwise the hit that follows
  // would find no point.
  EXPECT_FALSE(limit(chart).DeletePoint(overload.Left + 15, overload.Bottom));
  EXPECT_FALSE(limit(chart).DeletePoint(overload.Left, pane.Top - 20));
  EXPECT_EQ(limit(chart).DeletePoint(overload.Left, overload.Bottom), march(4));
  expectSameWhenReloaded(kLoads, chart, "deleted point");
}

TEST(Curve, FollowsTheNewNameOfAGroup) {
  YcGantt chart(testLook());
  chart.InsertNodeRecord({"1", "Task", march(2), march(9), 5, 0, "", "X"});
  chart.SetArrangement(YcArrangementType::ycArrangementTypeGroupwise);
  chart.SetGroupingField(0, kTeam);
  chart.GroupNodes(true);
  const YcFilter filter = chart.FilterCollection().Add("Team X");
  require(filter, kTeam, YcOperator::ycStringEqual, "\"X\"");
  strip(chart).SetVisible(true);
  load(chart).SetFilterName("Team X");
  EXPECT_EQ(load(chart).GetValues(march(4))->LeftValue, 1);
  // Renaming the group changes the field of its tasks. The filter still asks for "X", so the task
  // no longer counts, and the load has to notice without being told.
  chart.GroupCollection().GroupByName("X").SetName("Y");
  EXPECT_EQ(load(chart).GetValues(march(4))->LeftValue, 0);
}

TEST(Histogram, OfLargeValuesLeavesRoomForThePlanOnPaperAndGetsItsOwnBack) {
  // A colour used for the bars alone, so that their extent on the printed page can be measured.
  constexpr uint32_t kBar = 0xFE01FD;
  const ScratchFolder folder;
  const auto widthOfBars = [&](const std::string& value) {
    YcGantt chart(testLook());
    loadThreeBars(chart);
    chart.LayerCollection().LayerByName("Task").SetBackgroundColor(0xFF000000 | kBar);
    strip(chart).SetVisible(true);
    strip(chart).CurveCollection().Add("Costs").SetValues(march(1), value);
    const std::string picture = chart.RenderPng();
    chart.ExportToFile(folder / "page%03d", YcPrintOutputFormat::ycPNGObservingPageLayout, 1000);
    // The export lays the chart out for paper. The layout on the screen has to be back afterwards.
    EXPECT_TRUE(areSame(chart.RenderPng(), picture)) << value;
    const Png page(readBytes(folder / "page001.png"));
    const auto box = page.boxOf(kBar, {0, 0, page.width(), page.height()});
    return box ? box->Width() : 0;
  };
  // Great values need wide numbers beside the histogram. They may take room from the plan, but not
  // so much that the bars shrink to half.
  EXPECT_GT(widthOfBars("100000000"), widthOfBars("10") / 2);
}

}  // namespace
}  // namespace gantt
