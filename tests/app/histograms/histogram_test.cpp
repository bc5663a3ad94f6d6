/*
 * Loads tasks into a chart with a histogram and checks the curve that sums their load, the limit
 * set by hand, the overload between them and the scale beside them. The configuration text decides
 * how a curve gets its values, and most changes go through the curve handler, which then updates
 * the overload calendar and the scale. Results are read as numbers, as calendar intervals, or as
 * pixels of colours reserved for one thing each. Loads, the fixture, bundles the access to all of
 * these.
 */
#include "app/histograms/histogram.h"

#include <gtest/gtest.h>

#include <random>

#include "app/calendars/calendar_handler.h"
#include "app/data/data_table_handler.h"
#include "app/grouping/rows/logic_node.h"
#include "app/histograms/histogram_handler.h"
#include "app/model/chart/update_suspension.h"
#include "app/scales/time_scale_handler.h"
#include "app/settings/client.h"
#include "support/app/dated_chart.h"
#include "wrapper/grids.h"
#include "wrapper/scales.h"
#include "wrapper/view.h"

namespace app {
namespace {

using support::DatedChart;
using support::Picture;
using Strings = std::vector<std::string>;

constexpr uint32_t kLoadColor = 0x0000C8, kOverloadColor = 0xC80000, kLineColor = 0x00C000;

// Replaces each # by the number, also within keys. The keys come last and so belong to the
// histogram's own section, unless they open another.
Text histogramText(int number, const Text& keys = {}) {
  return replaceAll(
      uR"(
    [HISTOGRAM_#NumericScale_1]
    Name=Values
    [HISTOGRAM_#NumericScale_1Section_1]
    Name=All
    BasicUnit=1
    BasicUnitWidth=200
    [HISTOGRAM_#NumericScale_1Section_1Ribbon_1]
    Name=Numbers
    Type=YC_NUMERIC
    [HISTOGRAM_#]
    Name=H#
    )" + keys,
      u"#", toText(number));
}

// Load adds up the tasks' own amounts through the Value key and is filled down to the axis in
// blue. What rises above Limit is filled in red and written to the calendar Overload.
const Text kLoad = histogramText(1) +
                   uR"(
[LayoutAttributes]
BarHistogram=YES
BarHistogramVerScale=YES
[Calendar_1]
Name=Overload
[HISTOGRAM_1CURVE_1]
Name=Load
CurveDetermination=Layer
LayerName=Task
Value=5
Visible=YES
FillReferenceCurve=YC_AXIS
FillReference2Curve=Limit
OverloadResultsCalendarName=Overload
[HISTOGRAM_1CurveHighlight_1]
HighlightName=Load
PatternBackground=RGB(0,0,200)
[HISTOGRAM_1AdditionalCurveHighlight_1]
HighlightName=Load
PatternBackground=RGB(200,0,0)
[HISTOGRAM_1CURVE_2]
Name=Limit
CurveDetermination=SetExtern
Visible=YES
[HISTOGRAM_1CurveHighlight_2]
HighlightName=Limit
)";

// Changes are appended to kLoad, so a section named again adds keys or overrides earlier ones. The
// accessors dereference what they find without a check and need names and indices that exist.
struct Loads : DatedChart {
  explicit Loads(const Text& changes = {}) : DatedChart(kLoad + changes) {}

  RyHistogramHandler& histograms() const { return *chart().getHistogramHandler(); }
  RyHistogram& histogram(int index = 0) const { return *histograms().at(index); }
  RyCurveHandler& curves() const { return histogram().getCurveHandler(); }
  RyCurve& curve(TextView name) const { return *curves().getCurveByName(name); }
  int scaleEnd() const { return histogram().getNumericScaleHandler().getStartEndValues().highest; }

  // Two equal points at the ends of January make a level limit for the whole month.
  void setLimit(TextView value) {
    for (const char* const time : {"01.01.", "31.01."})
      curves().setValues(curve(u"Limit"), at(time), value);
  }
  // The bars overlap so that the sum climbs to 2 + 3 + 1 = 6 on the 4th. A task's last day does
  // not count.
  void loadThreeBars(int factor = 1) {
    load({task(u"A", 1, 5, 2 * factor), task(u"B", 3, 8, 3 * factor), task(u"C", 4, 6, factor)});
  }
  // At noon of the first days of January.
  std::vector<double> loadOfDays(int count) const {
    // Noon keeps clear of the steps at midnight, where the values before and after differ.
    std::vector<double> values;
    for (int day = 0; day < count; ++day) {
      values.push_back(curve(u"Load").getValues(at("01.01. 12:00") + day * 86400)->before.value);
    }
    return values;
  }
  Strings overloads() const {
    Strings all;
    for (const RyInterval& one : calendars().getCalendarByName(u"Overload")->getIntervalHandler()) {
      all.push_back(toUtf8(one.getString(RyInterval::kInfo)));
    }
    return all;
  }
};

TEST(Histogram, SumsTheBarsAndFindsTheirOverload) {
  Loads plan;
  plan.setLimit(u"4");
  plan.loadThreeBars();
  // The second round follows a full recalculation, which must replace the sums and intervals and
  // not add to them.
  for (int round = 0; round < 2; ++round) {
    EXPECT_EQ(plan.loadOfDays(8), (std::vector<double>{2, 2, 5, 6, 4, 3, 3, 0}));
    // The load is above 4 on the 3rd and the 4th. On the 5th it equals the limit, which is no
    // overload.
    EXPECT_EQ(plan.overloads(), Strings{"03.01.2024;00:00:00;,05.01.2024;00:00:00;"});
    plan.curves().updateCurves();
  }
  EXPECT_FALSE(plan.calendars().getCalendarByName(u"Overload")->isWorktime(plan.at("04.01.")));
  EXPECT_EQ(plan.scaleEnd(), 10);
  const Picture picture = plan.picture(1250, 700);
  // Up to the limit the days add up to 2 + 2 + 4 + 4 + 4 + 3 + 3 = 22, and above it to 1 + 2 = 3,
  // so the areas stand at 22 to 3.
  EXPECT_NEAR(picture.count(kOverloadColor) * 22.0 / 3, picture.count(kLoadColor), 400);
  EXPECT_EQ(plan.view.errors, Strings());

  Loads tenfold;
  tenfold.loadThreeBars(10);
  EXPECT_EQ(tenfold.scaleEnd(), 66);
  // With C moved away, the highest sum falls from 60 to 20 + 30 = 50, and a tenth on top gives 55.
  tenfold.updateNode(DatedChart::task(u"C", 20, 22, 10));
  EXPECT_EQ(tenfold.scaleEnd(), 55);
}

TEST(Histogram, ByDatesCountsWorkTimeInTheVisibleTimeOnly) {
  Loads plan(
      u"[HISTOGRAM_1CURVE_1]\nCurveDetermination=Dates\nDates=2,3\nValue=\nFilterName=Tasks\n"
      "[Calendar]\nCurrentCalendarName=YES:Holiday\n[Calendar_2]\nName=Holiday\n"
      "[Calendar_2Interval_1]\nName=I\nProfileName=<NONWORK>\nInfo=03.01.2024,03.01.2024");
  // With Value empty, a task counts as one. A alone gives 1 on the 1st, A and B give 2 on the 2nd,
  // the 3rd is a holiday, and A is left on the 4th. M has no length and adds nothing.
  plan.load({DatedChart::task(u"A", -5, 5), DatedChart::task(u"B", 2, 3),
             DatedChart::task(u"M", 1, 1), DatedChart::task(u"Past", -9, -2)});
  EXPECT_EQ(plan.loadOfDays(5), (std::vector<double>{1, 2, 0, 1, 0}));
  // A and Past start before January, yet the curve begins with the visible time.
  EXPECT_EQ(plan.text(plan.curve(u"Load").getValues(plan.at("01.12.2023"))->before.time), "01.01.");

  // With eventsOnly the events are fired but the curve keeps its values, in spite of negate.
  plan.curves().updateCurves({.negate = true, .fireEvents = true, .eventsOnly = true});
  EXPECT_EQ(plan.view.eventsNamed("CurveModify").size(), 2u);
  EXPECT_EQ(plan.loadOfDays(2), (std::vector<double>{1, 2}));
}

// Changes one chart step by step, loads another with the final tasks at once and expects the same
// results. This catches sums that are adjusted wrongly when a node is changed, deleted or added.
TEST(Histogram, AfterChangesIsAsAfterAFreshLoad) {
  for (const Text type : {u"YC_CAPACITY_CURVE", u"YC_LINE_CURVE"}) {
    const Text kind = u"[HISTOGRAM_1CURVE_1]\nType=" + type;
    std::mt19937 random(7);
    const auto randomTask = [&](int id) {
      const int start = 1 + int(random() % 20);
      return DatedChart::task(toText(id), start, start + 1 + int(random() % 8), int(random() % 5));
    };
    std::vector<support::Task> tasks;
    for (int id = 0; id < 12; ++id) tasks.push_back(randomTask(id));
    Loads changed(kind);
    changed.setLimit(u"6");
    changed.load(tasks);
    for (int step = 0; step < 40; ++step) {
      const int id = int(random() % 10);
      // The vector is changed along with the chart, as the fresh chart is loaded from it later.
      // Ids equal indices here.
      changed.updateNode(tasks[id] = randomTask(id));
    }
    // The id is read from the last task, so the deletion has to come before pop_back().
    changed.deleteNode(tasks.back().id);
    tasks.pop_back();
    changed.load({tasks.emplace_back(randomTask(20))});

    Loads fresh(kind);
    fresh.setLimit(u"6");
    fresh.load(tasks);
    // Two empty lists would also be equal and prove nothing.
    ASSERT_FALSE(fresh.overloads().empty());
    EXPECT_EQ(changed.overloads(), fresh.overloads());
    EXPECT_EQ(changed.loadOfDays(30), fresh.loadOfDays(30));
    EXPECT_EQ(changed.scaleEnd(), fresh.scaleEnd());
  }
}

TEST(Histogram, HourlyValuesComeOnTimeInSummer) {
  Loads plan(
      u"[ProjectData]\nProjectStart=30.06.2024;00:00:00;\nProjectEnd=03.07.2024;00:00:00;\n"
      "[HISTOGRAM_1CURVE_2]\nSetCurveEquidistant=YES\nTimeUnit=YC_HOUR\nAddValue=10");
  // Needs a time zone with summer time: midnight in July must be off a whole number of days from
  // midnight in January.
  ASSERT_NE((plan.at("01.07.") - plan.at("01.01.")) % 86400, 0u);
  RyCurve& limit = plan.curve(u"Limit");
  plan.curves().setValues(limit, plan.at("01.07. 08:00"), u"1;2;3");
  // AddValue raises each value by 10: the 1 set for 8:00 becomes 11, and the 3 of the hour from
  // 10:00 becomes 13.
  EXPECT_EQ(limit.getValues(plan.at("01.07. 08:00"))->after.value, 11);
  EXPECT_EQ(limit.getValues(plan.at("01.07. 10:30"))->before.value, 13);
  // Single points cannot be added to an equidistant curve, nor values set on a curve that is
  // calculated from the tasks.
  EXPECT_FALSE(plan.curves().addSetExternPoint(limit, plan.at("02.07."), 1));
  EXPECT_FALSE(plan.curves().setValues(plan.curve(u"Load"), plan.at("02.07."), u"1"));
}

TEST(Histogram, SetValuesWaitForTheEndOfASuspension) {
  Loads plan;
  plan.loadThreeBars();
  plan.chart().updates().whileSuspended([&] {
    plan.setLimit(u"30");
    // During the suspension the engine's curve still has no values and the old overload stands.
    // Limit, scale and calendar catch up when it ends.
    EXPECT_EQ(plan.curve(u"Limit").getGfCurve()->get(CurveAttr::highestValue), 0);
    EXPECT_FALSE(plan.overloads().empty());
  });
  EXPECT_EQ(plan.scaleEnd(), 33);
  EXPECT_EQ(plan.overloads(), Strings());

  plan.chart().updates().whileSuspended([&] {
    // A curve created within the suspension takes part too: its 50 raises the scale to 55.
    plan.curves().setValues(plan.curves().addWithDefaults(u"New"), plan.at("02.01."), u"50");
  });
  EXPECT_EQ(plan.scaleEnd(), 55);
}

TEST(Histogram, ADraggedPointCanBeTakenBack) {
  Loads plan;
  plan.setLimit(u"4");
  RyCurveHandler& curves = plan.curves();
  RyCurve& limit = plan.curve(u"Limit");
  // Load is calculated from the tasks and cannot be marked for dragging, so nothing is returned.
  EXPECT_EQ(curves.toggleMarkCurve(*plan.curve(u"Load").getGfCurve(), false), nullptr);
  curves.toggleMarkCurve(*limit.getGfCurve(), false);
  EXPECT_EQ(curves.getMarkedCurve(), &limit);

  // The points have to be saved before the move, since the restore below goes back to this state.
  EXPECT_TRUE(curves.backupSetExternPoints(RyCurve::Backup::save, limit));
  // In this mode just the value moves. The point stays on the 1st, so there is none to delete on
  // the 5th.
  EXPECT_TRUE(curves.modifySetExternPoint(limit, plan.at("01.01."), plan.at("05.01."), 7,
                                          PointMove::value));
  EXPECT_FALSE(curves.deleteSetExternPoint(limit, plan.at("05.01.")));
  // The value is read from the curve after a recalculation, while the restore further down needs
  // no separate one.
  curves.recalculateSetExternCurve(limit);
  EXPECT_EQ(limit.getValues(plan.at("02.01."))->before.value, 7);
  EXPECT_TRUE(curves.backupSetExternPoints(RyCurve::Backup::restore, limit));
  EXPECT_EQ(limit.getValues(plan.at("02.01."))->before.value, 4);
}

// The first histogram is shaded on the 12th and the second on the 20th, with the shading of the
// time scale switched off so that it does not mix in.
TEST(Histogram, EachIsShadedByItsCalendarAndComesBackAfterHiding) {
  const Text two = histogramText(2, u"CalendarName=Late\nCalendarGridVisible=YES") +
                   uR"(
    [HISTOGRAM_1]
    CalendarName=Early
    CalendarGridVisible=YES
    [TimeScale_1Section_1CalendarGrid_1]
    Visible=NO
    [Calendar_2]
    Name=Early
    [Calendar_2Interval_1]
    Name=Off
    ProfileName=<NONWORK>
    Info=12.01.2024,12.01.2024
    [Calendar_3]
    Name=Late
    [Calendar_3Interval_1]
    Name=Off
    ProfileName=<NONWORK>
    Info=20.01.2024,20.01.2024
    [DateLine_1]
    Name=Line
    Date=25.01.2024;00:00:00;
    Visible=YES
    LineType=YC_SOLID
    LineColor=RGB(0,192,0)
    )";
  constexpr uint32_t kShade = 0xF1F2F4;
  Loads plan(two);
  plan.loadThreeBars();
  const Picture both = plan.picture(1250, 700);
  const Picture::Box shades = both.boxOf(kShade).value();
  // A strip of 20 pixels from the left edge of all shading holds the early day alone, and the rest
  // of the picture holds the late one.
  const Picture::Box early = both.boxOf(kShade, {0, 0, shades.left + 20, 700}).value();
  const Picture::Box late = both.boxOf(kShade, {shades.left + 20, 0, 1250, 700}).value();
  // Each shade stays within its own histogram, the first lying above the second.
  EXPECT_LT(early.bottom, late.top);
  // The date line runs down through both histograms, or ends above the first if they are to have
  // none.
  EXPECT_NEAR(both.boxOf(kLineColor)->bottom, late.bottom, 2);
  EXPECT_LE(Loads(two + u"[DateLine]\nDateLinesInHistogram=NO")
                .picture(1250, 700)
                .boxOf(kLineColor)
                ->bottom,
            early.top);

  const Handle before = plan.highestFreeHandle();
  for (int i = 0; i < 100; ++i) {
    // Each round hides and then shows, so everything is visible at the end. In odd rounds the
    // second histogram takes part as well.
    for (const bool visible : {false, true}) {
      plan.histograms().setHistogramVisible(plan.histogram(0), visible);
      if (i % 2) plan.histograms().setHistogramVisible(plan.histogram(1), visible);
    }
  }
  EXPECT_TRUE(areSame(plan.picture(1250, 700), both));
  // Hiding and showing must release or reuse handles, or a hundred rounds would raise the highest
  // one.
  EXPECT_EQ(plan.highestFreeHandle(), before);
  EXPECT_EQ(plan.view.errors, Strings());
}

TEST(Histogram, ShowsItsCurvesInEveryLayout) {
  const auto pixelsOfLoad = [](const Text& layout) {
    Loads plan(u"[LayoutAttributes]\nBarNoOfInitialRows=3\n" + layout);
    // A limit of 9 lies above the highest load of 6, so the whole area is drawn in the load colour
    // and its pixels can be compared between layouts.
    plan.setLimit(u"9");
    plan.loadThreeBars();
    const int count = plan.picture(1250, 700).count(kLoadColor);
    EXPECT_EQ(plan.view.errors, Strings()) << toUtf8(layout);
    return count;
  };
  const int usual = pixelsOfLoad({});
  for (const Text layout : {u"BarHistogramAboveDiagram=YES", u"BarHistogramHorScale=YES",
                            u"BarList=NO\nBarListTitle=NO", u"BarDiagramVisible=NO"}) {
    EXPECT_NEAR(pixelsOfLoad(layout), usual, usual / 10) << toUtf8(layout);
  }
}

TEST(Histogram, ItsScaleFollowsTheNominalRangeAndTheUser) {
  Loads plan(
      u"[HISTOGRAM_1NumericScale_1Section_1Ribbon_2]\nName=Words\nType=YC_NUMERIC_ANNOTATION\n"
      "AnnotationStrings=,most,,more,,half,,less,,least");
  RyNumericScaleHandler& scales = plan.histogram().getNumericScaleHandler();
  // The engine holds the strings in reverse, so its entry 0 is the last one configured.
  EXPECT_EQ(scales.at(0)->getRibbon(0, 1)->getGfRibbon()->get(RibbonAttr::texts)->readEntry(0),
            u"least");
  EXPECT_TRUE(plan.histogram().setEndValueAndRescale(50));
  EXPECT_TRUE(plan.histogram().setStartValueAndRescale(-5));
  EXPECT_TRUE(plan.histogram().setEndValueAndRescale(20));
  // The three calls leave a range from -5 to 20, so 21 lies in no section.
  EXPECT_EQ(scales.getEngineSectionAt(21), nullptr);
  GfSection& section = *scales.getEngineSectionAt(-5);
  // Returns the width so far, 200 from the configuration, while the new 254 enters the length
  // expected below.
  EXPECT_EQ(scales.storeUnitWidth(section, 254), 200);
  EXPECT_TRUE(plan.histograms().hasInteractiveChanges());

  GfChartView window(plan.chart().getGfChart());
  window.set(ViewAttr::window, kNoWindow);
  window.resize({0, 0, 1250, 900});
  const RyTimeScaleHandler& time = plan.chart().getTimeScaleHandler();
  const int thirtyDays = time.getSectionPixelWidth(window, *time.getEngineSections()[0]);
  EXPECT_GT(thirtyDays, 280);
  // The section has 25 units of width 254 and the time scale 30 days of width 250, so their
  // lengths in pixels must stand in that ratio, give or take a pixel.
  EXPECT_NEAR(scales.getSectionPixelWidth(window, section), thirtyDays * (25 * 254) / (30 * 250),
              1);
  EXPECT_EQ(plan.view.errors, Strings());
}

TEST(Histogram, ItsReferencesFollowWhatTheyName) {
  const Loads plan(u"[HISTOGRAM_1CURVE_1]\nDates=2,3");
  // handleElementUsage reports through the descriptor's hit. For curves the owner is the
  // histogram, as a curve's name alone does not tell which one is meant.
  const auto isUsed = [&](ElementType type, TextView name, TextView owner = {}) {
    KlBAElementUsageCheckAndBreakDescriptor check;
    check.elementType = type;
    check.name = name;
    check.ownerName = owner;
    plan.histograms().handleElementUsage(check);
    return check.hit;
  };
  EXPECT_TRUE(isUsed(ElementType::calendar, u"Overload"));
  EXPECT_TRUE(isUsed(ElementType::curve, u"Limit", u"H1"));
  EXPECT_FALSE(isUsed(ElementType::curve, u"Limit", u"Another"));
  // Fields are configured by number here. After the conversion the curve refers to them by name,
  // and the usage of End is found by it.
  plan.histograms().convertFieldsOfElements(plan.project().getDataTableHandler(),
                                            FieldConversion::toNames);
  EXPECT_TRUE(isUsed(ElementType::dataTableField, u"End", u"Maindata"));
}

TEST(Histogram, ANewOneIsACopyOfTheFirst) {
  Loads plan;
  plan.loadThreeBars();
  const int once = plan.picture(1250, 700).count(kOverloadColor);
  // H1 exists already and names are compared without regard to case, so nothing is created. The
  // blank before Second is dropped from the name.
  EXPECT_EQ(plan.histograms().createAndInsertHistogram(u"h1"), nullptr);
  RyHistogram* const second = plan.histograms().createAndInsertHistogram(u" Second");
  ASSERT_EQ(plan.histograms().find(u"Second"), second);
  // Limit has no values in this test, so the load counts as overload. The copy brings its own
  // curves and doubles the red area.
  EXPECT_NEAR(plan.picture(1250, 700).count(kOverloadColor), 2 * once, once / 10);

  RyCurveHandler& curves = second->getCurveHandler();
  // Without its limit the copy shows no overload. The first histogram has a Limit of its own and
  // keeps its red area.
  curves.deleteElement(*curves.getCurveByName(u"Limit"));
  EXPECT_NEAR(plan.picture(1250, 700).count(kOverloadColor), once, once / 10);
  EXPECT_EQ(plan.view.errors, Strings());
}

// Each curve is to stand on the other, which is reported when the configuration is loaded, and
// later calculations still have to come to an end.
TEST(Histogram, CurvesStackedOnEachOtherAreReportedAndDrawn) {
  Loads plan(
      u"[HISTOGRAM_1CURVE_1]\nStackReferenceCurve=Limit\n"
      "[HISTOGRAM_1CURVE_2]\nStackReferenceCurve=Load");
  EXPECT_EQ(plan.chart().getClient().getLastErrorCode(), Result::nodeAboveItself);
  plan.setLimit(u"4");
  plan.loadThreeBars();
  // The highest load of 6 stands on the limit of 4 just once.
  EXPECT_EQ(plan.curves().getMaxYValueForCurves(), 10);

  const RyCurve& other = plan.curves().addWithDefaults(u"Other");
  EXPECT_TRUE(plan.curves().isReferenceChain(plan.curve(u"Load"), plan.curve(u"Limit"),
                                             RyCurve::kStackReferenceCurve));
  EXPECT_FALSE(
      plan.curves().isReferenceChain(plan.curve(u"Load"), other, RyCurve::kStackReferenceCurve));
}

// The range is taken from a section for the scale as a whole, the mode for moving points from the
// histogram, and a highlight finds its curve by HighlightName and not by its number.
TEST(Histogram, OlderConfigurationsAreConverted) {
  const Loads plan(
      uR"(
    [HISTOGRAM_1]
    MoveCurvePointMode=YC_NONE
    [HISTOGRAM_1NumericScale]
    StartValue=-2
    EndValue=20
    [HISTOGRAM_1AdditionalCurveHighlight_1]
    HighlightName=Limit
    [HISTOGRAM_1AdditionalCurveHighlight_2]
    HighlightName=Load
    PatternBackground=RGB(1,2,3))");
  EXPECT_EQ(plan.histogram().getNumericScaleHandler().getStartEndValues(), (ValueRange{-2, 20}));
  EXPECT_EQ(plan.histograms().getMoveCurvePointMode(plan.histogram(), plan.curve(u"Limit")),
            PointMove::none);
  EXPECT_EQ(plan.curve(u"Load")
                .getHighlight(RyCurve::kAdditionalHighlight)
                ->getString(RyHighlight::kPatternBackground),
            u"RGB(1,2,3)");
}

TEST(Histogram, ComesBackFromSavingAndFromItsPortableText) {
  const Loads plan(u"[HISTOGRAM_1CURVE_2]\nType=YC_STEP_CURVE\nDates=2,3");
  EXPECT_TRUE(support::survivesPortableText(plan.curves()));
  // Asked after the curves' round trip, so the step type must have come through it.
  EXPECT_EQ(plan.curve(u"Limit").getKind(), CurveKind::step);
  EXPECT_TRUE(support::survivesPortableText(plan.histograms()));
  EXPECT_TRUE(support::survivesSaving(plan.histograms()));
  EXPECT_TRUE(support::survivesPortableText(plan.histogram().getNumericScaleHandler()));
  EXPECT_EQ(plan.view.errors, Strings());
}

// No histogram is configured here, yet one named Standard with an installed curve is there. Its
// saved text, loaded into a second chart, must give one stored histogram and the same picture.
TEST(Histogram, TheStandardOneIsInstalledAndSaved) {
  const DatedChart plan(u"[LayoutAttributes]\nBarHistogram=YES\nBarHistogramVerScale=YES");
  RyHistogramHandler& histograms = *plan.chart().getHistogramHandler();
  EXPECT_TRUE(histograms.find(u"Standard")->getCurveHandler().at(0)->isInstalled());
  const DatedChart saved(u"[LayoutAttributes]\nBarHistogram=YES\nBarHistogramVerScale=YES\n" +
                         support::savedText(histograms));
  EXPECT_EQ(saved.chart().getHistogramHandler()->getStoredCount(), 1);
  EXPECT_TRUE(areSame(saved.picture(1250, 700), plan.picture(1250, 700)));
  EXPECT_EQ(plan.view.errors, Strings());
}

}  // namespace
}  // namespace app
