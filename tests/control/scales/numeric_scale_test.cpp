/*
 * Checks the numeric scale of the histogram "Load" through the public chart interface. A chart is
 * built from the Stage that withHistogram returns, changed through values(), and then judged by
 * what getters read back, by the saved configuration or by its PNG. Rows for single properties and
 * refusals go to shared checkers, while rules that tie several setters together have tests of
 * their own.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <functional>

#include "support/control/property_test.h"

namespace gantt {
namespace {

using namespace support;
using enum YcNumericAnnotationPosition;

YcNumericScaleCollection valueScales(YcGantt& chart) {
  return chart.HistogramCollection().HistogramByName("Load").NumericScaleCollection();
}
// Asks for the active scale anew on each call, so once SetActive has chosen another scale the same
// helper reaches that one.
YcNumericScale values(YcGantt& chart) { return valueScales(chart).Active(); }

Stage withHistogram(const std::string& configuration = {}) {
  return {.configuration = configuration,
          .shape = [](YcGantt& chart) { values(chart).Histogram().SetVisible(true); },
          .load =
              [](YcGantt& chart) {
                loadSmallPlan(chart);
                chart.SetSize(1000, 600);
              }};
}

TEST(NumericScale, PropertiesShowAndAreSaved) {
  // Rows for a pattern or its color start from a cross pattern in opaque black; without a pattern,
  // a new pattern color would have nothing to color.
  const auto hatched = [](YcGantt& chart) {
    values(chart).SetPatternEx(YcFillPattern::ycCrossPattern);
    values(chart).SetPatternColorAsARGB(0xFF000000);
  };
  const auto wide = [](YcGantt& chart) { values(chart).SetMajorTicks(4); };
  checkProperties(
      withHistogram(),
      {
          PROPERTY(values, Unit, 2, kShows),
          PROPERTY(values, UnitEx, 0.75, kShows),
          PROPERTY(values, UnitWidth, 800, kShows),
          PROPERTY(values, MajorTicks, 2, kShows),
          PROPERTY(values, MajorTicksEx, 2.5, kShows),
          PROPERTY(values, MinorTicks, 2, kShows).after(wide),
          PROPERTY(values, MinorTicksEx, 0.5, kShows),
          PROPERTY(values, DoubleOutputFormat, "I.DD", kShows),
          PROPERTY(values, UnitLabel, "h", kShows),
          PROPERTY(values, Font, (TextFont{.Size = 7, .Bold = true}), kShows),
          PROPERTY(values, FontColor, 0xFFFF0000, kShows),
          PROPERTY(values, TickColor, 0xFFFF0000, kShows),
          PROPERTY(values, LineColor, 0xFFFF0000, kShows),
          PROPERTY(values, ThreeDEffect, true, kShows),
          PROPERTY(values, BackgroundColor, 0xFFFF0000, kShows),
          PROPERTY(values, PatternBackgroundColorAsARGB, 0x80FF0000, kShows),
          PROPERTY(values, PatternColorAsARGB, 0x80FF0000, kShows).after(hatched),
          PROPERTY(values, PatternEx, YcFillPattern::ycVerticalPattern, kShows).after(hatched),
          PROPERTY(values, Pattern, YcFillPatternSingleColored::ycSingleColoredNoPattern, kShows)
              .after(hatched),
      });
}

// Values are kept as whole thousandths: 0.0001 is less than one of them, and 2,147,484 would
// become 2,147,484,000, beyond the 2,147,483,647 of a signed 32-bit integer.
TEST(NumericScale, RefusesWhatIsNoNumberOfThousandths) {
  checkRefusals(withHistogram(),
                {
                    REFUSED(values, MajorTicksEx, -2, YcOutOfRangeException),
                    REFUSED(values, MajorTicksEx, 0.0001, YcOutOfRangeException),
                    REFUSED(values, MajorTicksEx, std::nan(""), YcOutOfRangeException),
                    REFUSED(values, MinorTicks, 2'147'484, YcOutOfRangeException),
                    REFUSED(values, Unit, 0, YcInvalidSectionBasicUnitException),
                    refusalRow<YcOutOfRangeException>(
                        "title",
                        [](YcGantt& chart) {
                          values(chart).SetTitle(YcNumericAnnotationPosition{5}, "Hours");
                        }),
                });
}

TEST(NumericScale, ItsGridFollowsTheMajorTicks) {
  YcGantt chart = chartOn(withHistogram());
  // Half a unit is read back as 1 by the whole-number getter, and is saved as 0.5 * 1000 = 500
  // next to the divisor 1000. Unit is saved as 500 too, the same step as the ticks.
  values(chart).SetMajorTicksEx(0.5);
  EXPECT_EQ(values(chart).MajorTicks(), 1);
  EXPECT_EQ(values(chart).MinorTicksEx(), 1);
  const std::string saved = chart.ConfigurationStorage().Configuration;
  // The leading newline ties a key to the start of its line, so BasicUnit=500 would not pass for
  // Unit=500.
  for (const char* key : {"\nMajorTicks=500", "\nLongDoubleDivisor=1000", "\nUnit=500"}) {
    EXPECT_NE(saved.find(key), saved.npos) << key;
  }
}

TEST(NumericScale, KeepsItsWideStepsWhateverChanges) {
  const std::function<void(const YcNumericScale&)> changes[] = {
      [](const YcNumericScale& scale) { scale.SetFont({.Size = 11}); },
      [](const YcNumericScale& scale) { scale.SetUnitLabel(""); },
      [](const YcNumericScale& scale) { scale.SetMajorTicks(2), scale.SetMajorTicks(1); },
  };
  for (const auto& change : changes) {
    const auto pictureOf = [&](bool isChangedLater) {
      YcGantt chart = chartOn(withHistogram());
      // One chart gets the change before the curve is raised by 40, the other after it; equal
      // pictures show that the change does not disturb the steps chosen for the higher values.
      if (!isChangedLater) change(values(chart));
      values(chart).Histogram().CurveCollection().CurveByName("Load").SetAddend(40);
      if (isChangedLater) change(values(chart));
      return chart.RenderPng();
    };
    // Since change is a reference into the array, the difference of the addresses is the index of
    // the change that failed.
    EXPECT_TRUE(areSame(pictureOf(true), pictureOf(false))) << &change - changes;
  }
}

TEST(NumericScale, TicksInTheColorOfTheFontChangeWithIt) {
  YcGantt chart = chartOn(withHistogram());
  values(chart).SetFontColor(0xFF00FF00);
  EXPECT_NE(values(chart).TickColor(), 0xFF00FF00);
  // Equal colors make the link: green ticks under a green font turn red with it, whereas ticks of
  // another color did not turn green above.
  values(chart).SetTickColor(0xFF00FF00);
  values(chart).SetFontColor(0xFFFF0000);
  EXPECT_EQ(values(chart).TickColor(), 0xFFFF0000);
}

TEST(NumericScale, WithTwoRibbonsHasTitlesInTheFirst) {
  const Stage stage = withHistogram(R"(
[HISTOGRAM_1NumericScale_2]
Name=Titled
[HISTOGRAM_1NumericScale_2Section_1]
Name=Values
BasicUnit=1
BasicUnitWidth=520
[HISTOGRAM_1NumericScale_2Section_1Ribbon_1]
Name=Titles
Type=YC_NUMERIC_ANNOTATION
Extent=3000
[HISTOGRAM_1NumericScale_2Section_1Ribbon_2]
Name=Numbers
Type=YC_NUMERIC
MajorTicks=2
Extent=1000)");
  YcGantt chart = chartOn(stage);
  valueScales(chart).SetActive(valueScales(chart).NumericScaleByName("Titled"));
  values(chart).SetBackgroundColor(0xFFFFFFFF);
  // The 2 stands in the second ribbon, so the getter has to pass over the title ribbon that comes
  // first.
  EXPECT_EQ(values(chart).MajorTicks(), 2);
  const std::string untitled = chart.RenderPng();
  values(chart).SetTitle(yc30PercentFromTop, "Hours, net");
  EXPECT_EQ(values(chart).Title(yc30PercentFromTop), "Hours, net");
  EXPECT_EQ(values(chart).Title(yc50PercentFromTop), "");
  EXPECT_TRUE(chart.RenderPng() != untitled);
  expectSameWhenReloaded(stage, chart, "titled");
}

}  // namespace
}  // namespace gantt
