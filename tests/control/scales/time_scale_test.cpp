/*
 * Checks time scales, their sections and their ribbons through the public chart interface: what
 * setters change in the picture and in the saved configuration, what they refuse, and which dates
 * stay in view when scales, units or window sizes change. Short helpers look up a scale, section
 * or ribbon by index at every call, so they need a configuration in which that index exists. Texts
 * built by sectionText paint sections in known colors, and boxOf finds those colors in the PNG.
 * Several tests reach one state in two ways and compare the pictures.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "support/control/property_test.h"

namespace gantt {
namespace {

using namespace support;
using enum YcRibbonType;
using enum YcRibbonPosition;

YcTimeScale scale(YcGantt& chart) { return chart.TimeScaleCollection().TimeScaleByIndex(0); }
YcTimeScale hiddenScale(YcGantt& chart) { return chart.TimeScaleCollection().TimeScaleByIndex(1); }
YcSection section(YcGantt& chart) { return scale(chart).Section(0); }
YcSection secondSection(YcGantt& chart) { return scale(chart).Section(1); }
YcRibbon months(YcGantt& chart) { return scale(chart).Ribbon(0, 0); }
YcRibbon weeks(YcGantt& chart) { return scale(chart).Ribbon(0, 1); }
// Third ribbon of the first section, which kScales adds as Ribbon_3; tests on other stages keep to
// months and weeks.
YcRibbon bare(YcGantt& chart) { return scale(chart).Ribbon(0, 2); }
YcRibbon hiddenRibbon(YcGantt& chart) { return hiddenScale(chart).Ribbon(0, 0); }

// Child entries are named by appending to the section's own name: TimeScale_1Section_2 gets
// TimeScale_1Section_2Ribbon_1 and TimeScale_1Section_2DateLineGrid_1. The day ribbon has no
// pattern, so its background is a plain area of the given color that boxOf can find.
std::string sectionText(const std::string& name, const std::string& color, int width = 600) {
  return "\n[" + name + "]\nName=" + name + "\nBasicUnitWidth=" + std::to_string(width) + "\n[" +
         name + "Ribbon_1]\nName=Days\nType=YC_DAY\nFillPattern=YC_NO_PATTERN\n" +
         "PatternBackground=RGB(" + color + ")\n[" + name + "DateLineGrid_1]\nName=Lines\n";
}

// Strings at namespace scope are initialized in the order of their definitions within a file, so
// this one has to stay above kScales, which appends to it.
const std::string kSecondScale =
    "\n[TimeScale_2]\nName=Wide" + sectionText("TimeScale_2Section_1", "0,200,0", 2000);
const std::string kThreeSections = sectionText("TimeScale_1Section_2", "0,200,0") +
                                   sectionText("TimeScale_1Section_3", "200,0,200");
// The colors given to sectionText, written as pixels: 200 is 0xC8, so RGB(0,200,0) is 0x00C800.
constexpr uint32_t kGreen = 0x00C800, kPurple = 0xC800C8;

// A ribbon with hardly any keys, a calendar of each type, and a scale that isn't shown.
const Stage kScales{.configuration = kSecondScale + R"(
[TimeScale_1Section_1Ribbon_3]
Name=Bare
Type=YC_DAY
FillPattern=YC_NO_PATTERN
PatternBackground=RGB(255,255,255)
[Calendar]
CurrentCalendarName=YES:Office
[Calendar_1]
Name=Office
[Calendar_1Interval_1]
Name=Off
ProfileName=<NONWORK>
Info=10.03.2027,12.03.2027
[Calendar_2]
Name=Shifts
Type=YC_SHIFT
[Calendar_2Profile_1]
Name=Turns
Type=YC_VARIABLE_PROFILE
[Calendar_2Profile_1Interval_1]
Name=Early
ProfileName=<WORK>
Info=4,YC_DAY,E
[Calendar_2Interval_1]
Name=March
ProfileName=Turns
Info=01.03.2027,31.03.2027
)"};

// Empty when the color does not occur in the top 240 rows, which is how a test sees that a section
// has vanished.
std::optional<YcRect> boxOf(YcGantt& chart, uint32_t rgb) {
  return Png(chart.RenderPng()).boxOf(rgb, {0, 0, 1000, 240});
}

TEST(Ribbon, PropertiesShowAndAreSaved) {
  const auto fiscal = [](YcGantt& chart) {
    months(chart).SetType(ycFiscalQuarterRibbon);
    months(chart).SetDateOutputFormat("Q");
    months(chart).SetReferenceDate(march(1));
  };
  // Builds on fiscal and also turns the reference date on. The row for UseReferenceDate itself
  // takes plain fiscal, where the flag has not been set yet.
  const auto counted = [=](YcGantt& chart) {
    fiscal(chart);
    months(chart).SetUseReferenceDate(true);
  };
  const auto countdown = [](YcGantt& chart) {
    weeks(chart).SetDateOutputFormat("XC3");
    weeks(chart).SetUseReferenceDate(true);
  };
  const auto hatched = [](YcGantt& chart) {
    weeks(chart).SetPatternEx(YcFillPattern::ycCrossPattern);
    weeks(chart).SetPatternColorAsARGB(0xFF000000);
  };
  // A shift calendar is refused for a day or week ribbon, so the type has to change before
  // CalendarName can become "Shifts".
  const auto shifts = [](YcGantt& chart) { bare(chart).SetType(ycShiftRibbon); };
  const auto below = [](YcGantt& chart) { bare(chart).SetPosition(ycRPBottom); };
  using enum YcHorizontalRibbonTextAlignment;
  // Rows on hiddenRibbon expect kInvisible because its scale is not the active one, although the
  // same properties show on the first scale.
  checkProperties(
      kScales,
      {
          PROPERTY(weeks, Type, ycDayRibbon, kShows),
          PROPERTY(bare, Type, ycWeekRibbon, kShows),
          PROPERTY(bare, Type, ycShiftRibbon, kShows),
          PROPERTY(months, Type, ycFiscalYearRibbon, kShows),
          PROPERTY(weeks, Position, ycRPNone, kShows),
          PROPERTY(weeks, Position, ycRPBottom, kShows),
          PROPERTY(hiddenRibbon, Position, ycRPNone, kInvisible),
          PROPERTY(months, UseReferenceDate, true, kShows).after(fiscal),
          PROPERTY(months, ReferenceDate, march(32), kShows).after(counted),
          PROPERTY(months, ReferenceDate, kNoDate, kShows).after(counted),
          PROPERTY(weeks, ReferenceDate, march(20), kShows).after(countdown),
          PROPERTY(weeks, ObserveDST, YcRibbonObserveDST::ycRODYes, kInvisible),
          PROPERTY(bare, CalendarName, "Shifts", kShows).after(shifts),
          PROPERTY(bare, MajorTicks, 3, kShows),
          PROPERTY(bare, MinorTicks, 7, kShows),
          PROPERTY(bare, UnitSeparation, YcUnitSeparation::ycUSFullLine, kShows),
          PROPERTY(weeks, UnitSeparation, YcUnitSeparation::ycUSNone, kShows),
          PROPERTY(bare, TickPosition, YcRibbonTickPosition::ycTPAbove, kShows),
          PROPERTY(bare, TickPosition, YcRibbonTickPosition::ycTPBelow, kShows).after(below),
          PROPERTY(bare, TickColor, 0xFFFF0000, kShows),
          PROPERTY(weeks, DateOutputFormat, "WW", kShows),
          PROPERTY(weeks, TextAlignment, ycRTRightAligned, kShows),
          PROPERTY(weeks, Font, (TextFont{"Courier New", 14, true, true}), kShows),
          PROPERTY(weeks, Font, (TextFont{.Size = 30}), kShows),  // the ribbon grows
          PROPERTY(bare, FontColor, 0xFFFF0000, kShows),
          PROPERTY(hiddenRibbon, FontColor, 0xFFFF0000, kInvisible),
          PROPERTY(weeks, BackgroundColor, 0xFFFF0000, kShows),
          PROPERTY(weeks, PatternBackgroundColorAsARGB, 0x80FF0000, kShows),
          PROPERTY(weeks, PatternColorAsARGB, 0x80FF0000, kShows).after(hatched),
          PROPERTY(weeks, PatternEx, YcFillPattern::ycVerticalPattern, kShows).after(hatched),
          PROPERTY(weeks, Pattern, YcFillPatternSingleColored::ycSingleColoredNoPattern, kShows)
              .after(hatched),
      });
}

TEST(Ribbon, WithoutAKeyTakesTheValueThatItOnlyRead) {
  YcGantt chart = chartOn(kScales);
  const std::string first = chart.RenderPng();
  // The configuration gives this ribbon neither alignment nor font, yet the getters report values.
  // Writing those back must change the picture, so a setter that returned early for an equal value
  // would break this test.
  bare(chart).SetTextAlignment(bare(chart).TextAlignment());
  const std::string aligned = chart.RenderPng();
  EXPECT_TRUE(aligned != first);
  bare(chart).SetFont(bare(chart).Font());
  EXPECT_TRUE(chart.RenderPng() != aligned);
}

TEST(TimeScale, PropertiesShowAndAreSaved) {
  checkProperties(kScales, {
                               PROPERTY(section, TimeUnit, YcTimeUnit::ycHour, kShows),
                               PROPERTY(section, UnitWidth, 100, kShows),
                               PROPERTY(section, UnitWidth, 0, kShows),
                               PROPERTY(section, UnitWidthEx, 412, kShows),
                               PROPERTY(section, NonWorkIntervalsCollapsed, true, kShows),
                               PROPERTY(scale, Name, "Renamed", kInvisible),
                               PROPERTY(scale, ThreeDEffect, true, kShows),
                               PROPERTY(scale, FontColor, 0xFFFF0000, kShows),
                               PROPERTY(scale, DateGridsVisible, true, kShows),
                               PROPERTY(scale, CalendarGridsVisible, false, kShows),
                               PROPERTY(hiddenScale, DateGridsVisible, true, kInvisible),
                           });
  checkProperties({}, {
                          PROPERTY(section, LineColor, 0xFFFF0000, kShows),
                          PROPERTY(scale, BackgroundColor, 0xFFFF0000, kShows),
                          PROPERTY(scale, Font, (TextFont{.Size = 14, .Bold = true}), kShows),
                      });
  // A start date needs a section after the first, hence the stage with three; the date shows in
  // the picture but is not expected in the saved configuration.
  checkProperties({kThreeSections},
                  {PROPERTY(secondSection, StartDate, march(3), kShows | kNotSaved)});
}

TEST(TimeScale, TicksFollowTheLinesUntilTheyHaveAColourOfTheirOwn) {
  constexpr Argb red = 0xFFFF0000, blue = 0xFF0000FF;
  YcGantt chart = chartOn({});
  const YcSection section = chart.TimeScaleCollection().Active().Section(0);
  // One ribbon gets its own tick color before the lines change: ribbon 1 must stay red, while
  // ribbon 0, which has none, reads the blue of the lines.
  section.Ribbon(1).SetTickColor(red);
  section.SetLineColor(blue);
  EXPECT_EQ(section.Ribbon(0).TickColor(), blue);
  EXPECT_EQ(section.Ribbon(1).TickColor(), red);
}

TEST(TimeScale, RefusesWhatDoesNotFit) {
  // Names of scales collide regardless of case, so "wide" is refused beside "Wide". Calendars are
  // looked up with case, so "office" does not find "Office". "Shifts" exists but has the wrong
  // type for this ribbon, which is an exception of its own.
  checkRefusals(
      kScales,
      {
          REFUSED(scale, Name, "wide", YcElementNameAlreadyInSpecificationException),
          REFUSED(scale, Font, TextFont{.Size = 0}, YcOutOfRangeException),
          REFUSED(section, TimeUnit, YcTimeUnit{4}, YcInvalidSectionBasicUnitException),
          REFUSED(section, UnitWidth, -1, YcOutOfRangeException),
          REFUSED(section, UnitWidthEx, std::nan(""), YcOutOfRangeException),
          REFUSED(section, StartDate, march(90'000), YcOutOfRangeException),
          REFUSED(weeks, Type, YcRibbonType{152}, YcInvalidRibbonTypeException),
          REFUSED(weeks, Position, YcRibbonPosition{3}, YcInvalidRibbonPositionException),
          REFUSED(weeks, TickPosition, YcRibbonTickPosition{}, YcInvalidTickPositionException),
          REFUSED(weeks, UnitSeparation, YcUnitSeparation{2}, YcInvalidUnitSeparationException),
          REFUSED(weeks, TextAlignment, YcHorizontalRibbonTextAlignment{},
                  YcInvalidTextAlignmentException),
          REFUSED(weeks, ObserveDST, YcRibbonObserveDST{2}, YcInvalidObserveDSTException),
          REFUSED(weeks, MajorTicks, 0, YcOutOfRangeException),
          REFUSED(weeks, DateOutputFormat, "", YcNoValidDateFormatException),
          REFUSED(weeks, CalendarName, "office", YcElementDoesNotExistException),
          REFUSED(weeks, CalendarName, "Shifts", YcInvalidCalendarTypeException),
      });
  YcGantt chart(testLook());
  // The rows above name the exception types; this one pins the text, which has to carry the
  // rejected number.
  EXPECT_EQ(messageOf<YcInvalidSectionBasicUnitException>(
                [&] { section(chart).SetTimeUnit(YcTimeUnit{4}); }),
            "The section unit (4) is invalid.");
  // An index that does not exist yields an object that tests as false instead of an exception,
  // also where the section itself is missing, as in Ribbon(1, 0).
  EXPECT_FALSE(scale(chart).Section(1) || scale(chart).Ribbon(1, 0) || scale(chart).Ribbon(0, -1) ||
               section(chart).CalendarGrid(1));
}

// Of the 8th of March, within its week of 529 pixels.
YcRect labelOf(YcGantt& chart) {
  // Puts the start of the week at the left edge of the scale, so that distances from that edge are
  // distances within the unit.
  chart.ScrollToDate(march(8), YcHorizontalAlignment::ycLeftAligned);
  const int left = chart.ComponentRect(YcComponentType::ycTimeScaleComponent).Left;
  // The search ends at 525, just short of the 529 pixels of the week, so that the label of the
  // next week cannot widen the box.
  YcRect label =
      Png(chart.RenderPng()).boxOf(0xFF0000, {left, 0, left + 525, 240}).value_or(YcRect{});
  label.Left -= left;
  label.Right -= left;
  return label;
}

TEST(Ribbon, AlignsItsTextsWithinTheirUnits) {
  YcGantt chart = chartOn({});
  // With 2000 for a day, a week takes 7 * 2000 / 26.46 = 529 pixels: a left-aligned text has to
  // end before 60, a right-aligned one to begin after 460.
  section(chart).SetUnitWidth(2000);
  weeks(chart).SetFontColor(0xFFFF0000);
  weeks(chart).SetFont({.Size = 12, .Bold = true});
  EXPECT_LT(labelOf(chart).Right, 60);
  weeks(chart).SetTextAlignment(YcHorizontalRibbonTextAlignment::ycRTRightAligned);
  EXPECT_GT(labelOf(chart).Left, 460);
}

TEST(Ribbon, LongTextsStayWithinTheirYears) {
  YcGantt chart = chartOn({});
  // Day 1 is the 1st of March, so day -58 is 59 days earlier, the 1st of January. The first year
  // thus begins exactly with the scale.
  chart.SetVisibleProjectStart(march(-58));
  chart.SetVisibleProjectEnd(march(1038));
  months(chart).SetType(ycYearRibbon);
  months(chart).SetDateOutputFormat("YYYY MMM DD");
  months(chart).SetTextAlignment(YcHorizontalRibbonTextAlignment::ycRTLeftAligned);
  months(chart).SetFontColor(0xFFFF0000);
  months(chart).SetFont({.Size = 12, .Bold = true});
  section(chart).SetUnitWidth(4);
  // Where the second year begins: 365 days of width 4 make 1460, and 1460 / 26.46 is 55 pixels
  // after the conversion to int.
  const int next =
      chart.ComponentRect(YcComponentType::ycTimeScaleComponent).Left + 365 * 4 / 26.46;
  const Png picture(chart.RenderPng());
  // The text has to show within the last 50 pixels of the first year, yet leave the first two
  // pixels of the next one free.
  EXPECT_TRUE(picture.boxOf(0xFF0000, {next - 50, 0, next, 240}));
  EXPECT_FALSE(picture.boxOf(0xFF0000, {next, 0, next + 2, 240}));
}

TEST(TimeScale, ItsOwnMembersReachAllRibbonsOfTheFirstSectionAndAllGrids) {
  YcGantt chart = chartOn({kThreeSections});
  // The first ribbon already has the new color and weeks does not, so the setter of the scale must
  // not stop at the first match. It is given zero alpha, but the ribbon reads back as opaque; the
  // second section keeps its black.
  months(chart).SetFontColor(0xFFFF0000);
  scale(chart).SetFontColor(0x00FF0000);
  EXPECT_EQ(weeks(chart).FontColor(), 0xFFFF0000);
  EXPECT_EQ(scale(chart).Ribbon(1, 0).FontColor(), 0xFF000000);

  // The same trap for the grids: the first one is visible beforehand, and the one in the third
  // section still has to follow.
  section(chart).DateLineGrid(0).SetVisible(true);
  scale(chart).SetDateGridsVisible(true);
  EXPECT_TRUE(scale(chart).Section(2).DateLineGrid(0).Visible());
}

TEST(TimeScale, AnotherOneBecomesActiveByItsName) {
  const Stage stage{kSecondScale};
  YcGantt chart = chartOn(stage), other = chartOn(stage);
  const YcTimeScaleCollection scales = chart.TimeScaleCollection();
  ASSERT_EQ(scales.Count(), 2);
  const std::string first = chart.RenderPng();
  // An empty scale stands for the first one and does not throw.
  scales.SetActive({});
  EXPECT_EQ(scales.Active(), scales.FirstTimeScale());

  // The scale belongs to another chart, so it is matched by its name and not by identity; the
  // active one is then this chart's own "Wide".
  scales.SetActive(hiddenScale(other));
  EXPECT_EQ(scales.Active(), scales.TimeScaleByName("Wide"));
  EXPECT_TRUE(boxOf(chart, kGreen));
  scales.Active().SetName("Close");
  EXPECT_EQ(YcGantt(chart.ConfigurationStorage()).TimeScaleCollection().Active().Name(), "Close");
  // After the renaming this chart has no "Wide" any more, so the same argument that worked above
  // now throws.
  EXPECT_THROW(scales.SetActive(hiddenScale(other)), YcElementDoesNotExistException);

  scales.SetActive(scale(chart));
  EXPECT_TRUE(areSame(chart.RenderPng(), first));
}

TEST(TimeScale, AnotherOneShowsTheMiddleOfAPlanThatHadRoomOrWhatItHadShownBefore) {
  for (const bool showsWholeFirst : {false, true}) {
    YcGantt chart = chartOn({kSecondScale});
    chart.SetVisibleProjectStart(march(1));
    chart.SetVisibleProjectEnd(march(21));
    // At 100 for a day, the 20 days take about 76 pixels and fit whole. The second scale has 2000
    // for a day, about 1512 pixels, and has to choose which dates to show.
    section(chart).SetUnitWidth(100);
    // Drawing is what counts as having shown the plan; without it the second scale has no earlier
    // view to take its middle from.
    if (showsWholeFirst) chart.RenderPng();
    const YcTimeScaleCollection scales = chart.TimeScaleCollection();
    scales.SetActive(hiddenScale(chart));
    const std::string first = chart.RenderPng();
    // There and back again: on its return the second scale shows the dates it had before, not
    // newly chosen ones.
    scales.SetActive(scale(chart));
    chart.RenderPng();
    scales.SetActive(hiddenScale(chart));
    EXPECT_TRUE(areSame(chart.RenderPng(), first));

    chart.ScrollToDate(march(1), YcHorizontalAlignment::ycLeftAligned);
    // Never drawn before, the second scale began at the start of the plan; otherwise it began with
    // the middle in view, the 11th between the 1st and the 21st.
    EXPECT_EQ(chart.RenderPng() == first, !showsWholeFirst);
    chart.ScrollToDate(march(11), YcHorizontalAlignment::ycHorCenterAligned);
    EXPECT_EQ(chart.RenderPng() == first, showsWholeFirst);
  }
}

TEST(TimeScale, AnotherOneLeadsBackToItsDatesInANewWindowUnlessSomebodyHasScrolled) {
  YcGantt chart;
  addStaircase(chart, 100);
  const YcTimeScaleCollection scales = chart.TimeScaleCollection();
  const auto scrollTo = [&](int day) {
    chart.ScrollToDate(march(day), YcHorizontalAlignment::ycHorCenterAligned);
  };
  for (const bool scrollsMeanwhile : {false, true}) {
    scrollTo(80);
    chart.SetSize(1100, 600);
    const std::string before = chart.RenderPng();
    // The scale is left at another width than the one the picture was taken at, and the width
    // returns while "Months" is active. Going back to "Days" therefore has to restore the dates
    // for the new window, not a stored pixel offset.
    chart.SetSize(1200, 600);
    chart.RenderPng();
    scales.SetActive(scales.TimeScaleByName("Months"));
    chart.RenderPng();
    chart.SetSize(1100, 600);
    // A scroll in between counts as a wish for other dates, so the remembered ones no longer
    // apply.
    if (scrollsMeanwhile) scrollTo(20);
    scales.SetActive(scales.TimeScaleByName("Days"));
    EXPECT_EQ(chart.RenderPng() == before, !scrollsMeanwhile);
    chart.SetSize(1200, 600);
  }
}

TEST(TimeScale, InHoursItHasHoursBeforeTheFirstBar) {
  YcGantt chart;
  const DateTime start = march(1) + std::chrono::hours{8};
  chart.InsertNodeRecord({"1", "Unload", start, start + std::chrono::hours{3}});
  chart.EndLoading();
  // Seven units of the scale lie before the first bar, counted in days from midnight: the bar
  // begins at 8:00 on the 1st, the room seven days before 0:00.
  EXPECT_EQ(chart.VisibleProjectStart(), march(1) - std::chrono::days{7});
  const YcTimeScaleCollection scales = chart.TimeScaleCollection();
  scales.SetActive(scales.TimeScaleByName("Hours"));
  // Counted in hours, the same seven units start from the bar itself: 8:00 less 7 hours is 1:00 on
  // the same day.
  EXPECT_EQ(chart.VisibleProjectStart(), start - std::chrono::hours{7});
  scales.SetActive(scales.TimeScaleByName("Days"));
  EXPECT_EQ(chart.VisibleProjectStart(), march(1) - std::chrono::days{7});
}

TEST(TimeScale, InDaysItHasDaysBeforeTheFirstBarAlsoWhereThePlanCountsMinutes) {
  // The unit of the plan varies while the scale stays in days. Room counted in minutes would begin
  // on the 4th itself, a few minutes before 8:00.
  for (const std::string unit : {"YC_DAY", "YC_HOUR", "YC_MINUTE"}) {
    YcGantt chart(testLookWith("[ProjectData]\nTimeUnit=" + unit + "\nTimeStepUnit=" + unit));
    const DateTime start = march(4) + std::chrono::hours{8};
    chart.InsertNodeRecord({"1", "Unload", start, start + std::chrono::hours{3}});
    chart.EndLoading();
    // Rounded down to the day, so the time of day at which the room begins is left open.
    EXPECT_EQ(std::chrono::floor<std::chrono::days>(chart.VisibleProjectStart()), march(1)) << unit;
  }
}

// At first the chart has room for a year from today on, which would be too long in seconds.
TEST(TimeScale, AShortOneHasRoomForItsUnits) {
  using std::chrono::seconds;
  constexpr YcTimeUnit kUnits[] = {YcTimeUnit::ycHour, YcTimeUnit::ycMinute, YcTimeUnit::ycSecond};
  constexpr seconds kLengths[] = {seconds{3600}, seconds{60}, seconds{1}};
  // Returns the width in pixels of a bar of 20 units, with room for 40, setting the short room
  // either before or after unit and width.
  const auto widthOf = [&](int unit, bool isShortBefore) {
    YcGantt chart;
    const DateTime start = march(1) + std::chrono::years{40};
    const auto shorten = [&] {
      // The chart still has its first room here, so the new start lies far beyond the old end
      // until the next call moves that too.
      chart.SetVisibleProjectStart(start);
      chart.SetVisibleProjectEnd(start + 40 * kLengths[unit]);
    };
    if (isShortBefore) shorten();
    const YcSection section = chart.TimeScaleCollection().Active().Section(0);
    section.SetTimeUnit(kUnits[unit]);
    section.SetUnitWidth(260);
    if (!isShortBefore) shorten();
    chart.InsertNodeRecord({"1", "Launch", start, start + 20 * kLengths[unit]});
    const auto xOf = [&](YcNodeReferencePoint point) {
      return chart.NodeByID("1").GetPositionInView(YcViewReferencePoint::ycVRPTopLeft, point)->X;
    };
    return xOf(YcNodeReferencePoint::ycNRPCenterRight) - xOf(YcNodeReferencePoint::ycNRPCenterLeft);
  };
  // The hours serve as the yardstick: 20 units of 260 make 5200, and 5200 / 26.46 is about 197
  // pixels. Minutes and seconds have to match it in both orders, since the width belongs to a unit
  // and not to a span of time.
  const int width = widthOf(0, true);
  EXPECT_GT(width, 150);
  for (const int unit : {1, 2}) {
    EXPECT_EQ(widthOf(unit, true), width) << unit;
    EXPECT_EQ(widthOf(unit, false), width) << unit;
  }
}

TEST(TimeScale, ABarThatBeginsWithItHasAnEdge) {
  constexpr uint32_t kEdge = 0x2F6DB5;
  YcGantt chart;
  chart.SetSize(900, 100);
  chart.SetVisibleProjectStart(march(1));
  chart.InsertNodeRecord({"1", "Unload", march(1), march(9)});
  chart.EndLoading();
  const Png picture(chart.RenderPng());
  const std::optional<YcRect> bar = picture.boxOf(kEdge, {0, 50, 900, 80});
  ASSERT_TRUE(bar);
  // The top and bottom edges alone would also yield a box, but at half the height of its left
  // column the color can come only from a left edge.
  EXPECT_EQ(picture.rgbAt(bar->Left, (bar->Top + bar->Bottom) / 2), kEdge);
}

TEST(Section, SharesTheTimeOfTheNodesThatWereLoaded) {
  YcGantt chart = chartOn({kThreeSections});
  // No section in the configuration has a start date, so the visible time is divided among them,
  // the first beginning with the project.
  EXPECT_EQ(section(chart).StartDate(), chart.VisibleProjectStart());
  const DateTime second = secondSection(chart).StartDate();
  EXPECT_GT(second, chart.VisibleProjectStart());
  EXPECT_GT(scale(chart).Section(2).StartDate(), second);
  EXPECT_LT(boxOf(chart, kGreen).value().Left, boxOf(chart, kPurple).value().Left);
}

TEST(Section, PushesTheNextOneAndLeavesItTheTime) {
  YcGantt chart = chartOn({kThreeSections});
  secondSection(chart).SetStartDate(march(22));
  // The third section would have begun earlier and is pushed to the 22nd. Nothing is left between
  // the two starts, so the second takes no width and its green is gone.
  EXPECT_EQ(scale(chart).Section(2).StartDate(), march(22));
  EXPECT_FALSE(boxOf(chart, kGreen));
  const std::string pushed = chart.RenderPng();

  weeks(chart).SetPosition(ycRPNone);  // each installs the scale anew
  weeks(chart).SetPosition(ycRPTop);
  // A newly installed scale has to keep the date that was set, and not divide the time again.
  EXPECT_TRUE(areSame(chart.RenderPng(), pushed));

  // Without a date of its own the section shares the time again and gets its width back.
  secondSection(chart).SetStartDate(kNoDate);
  EXPECT_TRUE(boxOf(chart, kGreen));
}

TEST(Section, MovesWhenThereIsOtherWorkBeforeIt) {
  const auto pictureOf = [](bool changesLater) {
    YcGantt chart = chartOn({kThreeSections});
    const YcCalendar calendar = chart.CalendarCollection().Active();
    const auto workOnWeekend = [&] {
      // The 6th and 7th are a weekend, left out once non-work time is collapsed. As work time they
      // take up width again, so the sections after them move, also when the calendar changes last.
      calendar.AddWorkInterval(march(6), march(8));
      calendar.Update();
    };
    if (!changesLater) workOnWeekend();
    section(chart).SetNonWorkIntervalsCollapsed(true);
    if (changesLater) workOnWeekend();
    return chart.RenderPng();
  };
  EXPECT_TRUE(areSame(pictureOf(true), pictureOf(false)));
}

TEST(Section, TakesUnitAndWidthInEitherOrder) {
  YcGantt chart = chartOn({});
  const std::string first = chart.RenderPng();
  section(chart).SetTimeUnit(YcTimeUnit::ycSecond);
  // Drawn between the two calls on purpose: for a moment a second is as wide as a day was, and the
  // chart has to cope with that state.
  chart.RenderPng();
  section(chart).SetUnitWidthEx(0.0125);
  expectSameWhenReloaded({}, chart, "seconds");

  // Zero is a valid width, is read back as zero and can be drawn.
  section(chart).SetUnitWidth(0);
  EXPECT_EQ(section(chart).UnitWidthEx(), 0);
  chart.RenderPng();
  section(chart).SetUnitWidth(5000);  // far too much for a second
  chart.RenderPng();
  section(chart).SetTimeUnit(YcTimeUnit::ycDay);
  expectSameWhenReloaded({}, chart, "days");
  // Back at the unit and width of the first picture, nothing may remain of the extreme values in
  // between.
  section(chart).SetUnitWidth(286);
  EXPECT_TRUE(areSame(chart.RenderPng(), first));
}

TEST(TimeScale, AMilestoneOnAHiddenDayShowsWhereThatIsLeftOut) {
  constexpr uint32_t milestoneColor = 0xF2B134;
  YcGantt chart = smallPlan();
  chart.TimeScaleCollection().Active().Section(0).SetNonWorkIntervalsCollapsed(true);
  const std::optional<YcRect> monday = boxOf(chart, milestoneColor);
  ASSERT_TRUE(monday);
  // The 20th is a Saturday and has no width here, so the milestone has to stand at the next day
  // shown, Monday the 22nd, exactly where it was found before.
  chart.UpdateNodeRecord({"3", "Handover", march(20), march(20)});
  EXPECT_EQ(boxOf(chart, milestoneColor), monday);
}

}  // namespace
}  // namespace gantt
