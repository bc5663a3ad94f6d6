/*
 * Stretches time scales and the numeric scale of a histogram with the mouse, moves the starts of
 * sections, and checks widths, dates and events. The charts start from kAllAllowed, to which
 * further sections of configuration are appended. The numbers rest on one relation: a unit width
 * divided by 26 gives the pixels of a day or of a value, so 286 means days of 11 pixels.
 * Unscrolled, the time scale begins at x = 404, from where the strokes are reckoned.
 */
#include <algorithm>

#include "support/interaction/drag_checks.h"

namespace support {
namespace {

using namespace gantt;

// Ends with a line break because the tests append further sections to it.
const std::string kAllAllowed =
    "[BarParameter]\nResizeBasicUnitWidth=YES\nResizeNumericBasicUnitWidth=YES\n"
    "ModifySectionStartDate=YES\nModifySectionStartDateStepwise=YES\n"
    "ResizeNumericSectionByChangingBUW=YES\n";

// Asks for the active time scale at the time of the call, so the answer belongs to another scale
// once that one has been made active.
YcSection sectionOf(const User& user, int index) {
  return user.chart.TimeScaleCollection().Active().Section(index);
}

User withOneSection() { return User(testLookWith(kAllAllowed)); }

// They start on 8 and 20 March, at x = 514 and 778; the second has days of 22 pixels.
User withThreeSections() {
  User user(testLookWith(kAllAllowed +
                         "[TimeScale_1Section_2]\nName=Wide\nBasicUnit=YC_DAY\nBasicUnitWidth=572\n"
                         "[TimeScale_1Section_3]\nName=Rest\nBasicUnit=YC_DAY\nBasicUnitWidth=286\n"
                         "[TimeScale_1Section_2Ribbon_1]\nName=Days\nType=YC_DAY\n"
                         "[TimeScale_1Section_3Ribbon_1]\nName=Weeks\nType=YC_WEEK\n"
                         "[TimeScale_2]\nName=Other\n[TimeScale_2Section_1]\nName=All\n"
                         "[TimeScale_2Section_1Ribbon_1]\nName=Weeks\nType=YC_WEEK\n"));
  // The first section has days of 11 pixels, so 8 March, ten days from the left edge, lies at 404
  // + 110 = 514. Twelve days of 22 pixels lead on to 778.
  sectionOf(user, 1).SetStartDate(march(8));
  sectionOf(user, 2).SetStartDate(march(20));
  return user;
}

User rescale(const std::function<User()>& make, Stroke stroke) {
  return checkDrag(make, stroke, &YcGantt::YcTimeScaleSectionRescaling,
                   &YcGantt::YcTimeScaleSectionRescaled);
}

TEST(TimeScales, TheDateUnderThePressFollowsThePointer) {
  // The press is 110 pixels from the left edge and the release 220, so the width doubles from 286
  // to 572. That the pointer also goes 70 pixels down makes no difference.
  User user = rescale(withOneSection, {{514, 30}, {624, 100}});
  EXPECT_EQ(sectionOf(user, 0).UnitWidth(), 572);
  EXPECT_EQ(user.xOf(march(8)), 624);
}

TEST(TimeScales, TheSectionUnderThePressIsStretchedFromItsStart) {
  // Section 1 starts at 514. The pointer goes from 200 to 100 pixels behind that start, which
  // halves 572, while the section before it keeps its width.
  const User user = rescale(withThreeSections, {{714, 30}, {614, 30}});
  EXPECT_EQ(sectionOf(user, 0).UnitWidth(), 286);
  EXPECT_EQ(sectionOf(user, 1).UnitWidth(), 286);
}

TEST(TimeScales, InAScrolledViewTheLeftEdgeStays) {
  const auto scrolled = [] {
    User user = withOneSection();
    // Days of 40 pixels put 10 March at 404 + 80 = 484, where the stroke begins. Moving it to 564
    // doubles the days to 80 pixels, and 8 March has to remain at the edge.
    sectionOf(user, 0).SetUnitWidth(40 * 26);
    user.chart.ScrollToDate(march(8), YcHorizontalAlignment::ycLeftAligned);
    return user;
  };
  User user = rescale(scrolled, {{484, 30}, {564, 30}});
  EXPECT_EQ(user.xOf(march(8)), 404);
  EXPECT_EQ(user.xOf(march(10)), 564);
}

TEST(TimeScales, NoSectionShrinksToNothingAndTheSwitchIsObeyed) {
  const auto rescaling = &YcGantt::YcTimeScaleSectionRescaling;
  // The first release lies left of the scale's beginning and the second one pixel behind it, which
  // would leave next to nothing of the width. The third stroke starts 6 pixels from the beginning,
  // where the way to 500 would mean a factor of 16.
  expectNoChange(withOneSection(), {{514, 30}, {100, 30}}, rescaling);
  expectNoChange(withOneSection(), {{514, 30}, {405, 30}}, rescaling);
  expectNoChange(withOneSection(), {{410, 30}, {500, 30}}, rescaling);
  // A chart without kAllAllowed does not react, and neither does a scale that forbids changes
  // itself although the general switches are on.
  expectNoChange(User(), {{514, 30}, {624, 30}}, rescaling);
  const std::string isProtected = "[TimeScale_1]\nModificationAllowed=NO\n";
  expectNoChange(User(testLookWith(kAllAllowed + isProtected)), {{514, 30}, {624, 30}}, rescaling);
}

TEST(TimeScales, AStartMovesInStepsAndStopsAtItsNeighbour) {
  // Going left, the start passes days of 11 pixels: 37 pixels are about three days, from the 8th
  // to the 5th. Going right, it passes its own days of 22, so 48 pixels are two. The last two
  // strokes would overtake the neighbouring start and end on its date, the 20th or the 8th.
  const struct {
    int from, to, section, day;
  } cases[] = {{517, 480, 1, 5}, {514, 562, 1, 10}, {514, 900, 1, 20}, {776, 450, 2, 8}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.to);
    const User user = checkDrag(withThreeSections, {{c.from, 30}, {c.to, 30}},
                                &YcGantt::YcTimeScaleSectionStartModifying,
                                &YcGantt::YcTimeScaleSectionStartModified);
    EXPECT_EQ(sectionOf(user, c.section).StartDate(), march(c.day));
  }
}

TEST(TimeScales, ADragEndsWithItsScale) {
  // The first stroke moves a start and the second stretches a section, so both kinds of drag lose
  // their scale halfway.
  for (const Stroke& stroke : {Stroke{{514, 30}, {562, 30}}, Stroke{{714, 30}, {614, 30}}}) {
    User user = withThreeSections();
    const YcTimeScaleCollection scales = user.chart.TimeScaleCollection();
    user.press(stroke.from);
    scales.SetActive(scales.TimeScaleByName("Other"));
    // Taken after the switch, because the switch itself changes the picture; what is tested is
    // that the release adds nothing.
    const Snapshot before = user.snapshot();
    user.release(stroke.to);
    EXPECT_TRUE(areSame(user.snapshot(), before));
  }
}

TEST(TimeScales, AreStretchedAlsoWhereTheyAreOnlyPainted) {
  // From 500 to 250 pixels behind the left edge: 286 is halved to 143.
  const User user = rescale(withOneSection, {{904, 30}, {654, 30}});
  EXPECT_EQ(sectionOf(user, 0).UnitWidth(), 143);
}

// Values from 0 to 5, 20 pixels each.
User withHistogram() {
  User user(testLookWith(kAllAllowed + "[LayoutAttributes]\nBarDiagramHistogramHeightRatio=100\n"));
  user.chart.SetSize(1000, 500);
  user.chart.HistogramCollection().HistogramByIndex(0).SetVisible(true);
  return user;
}

TEST(NumericScales, AreStretchedFromTheirBottomFivefoldAtMost) {
  // The lower end of the scale is five values of 20 pixels below the top. It is the fixed point
  // from which the strokes are measured.
  const int bottom =
      withHistogram().chart.ComponentRect(YcComponentType::ycHistogramComponent).Top + 100;
  // The width starts at 520. From 40 to 60 pixels above the bottom makes 780, from 40 to 20 makes
  // 260. From 10 to 90 would be ninefold, but five times 520 is the limit.
  for (const auto& [from, to, width] : {std::tuple(40, 60, 780), {40, 20, 260}, {10, 90, 2600}}) {
    User user = checkDrag(withHistogram, {{380, bottom - from}, {380, bottom - to}},
                          &YcGantt::YcNumericScaleRescaling, &YcGantt::YcNumericScaleRescaled);
    // Looked up in the stored configuration, which proves that the new width gets as far as the
    // storage.
    EXPECT_TRUE(user.chart.ConfigurationStorage().Configuration.find(
                    "BasicUnitWidth=" + std::to_string(width)) != std::string::npos)
        << width;
  }
}

TEST(NumericScales, TheirEndsOnlyAsk) {
  User user = withHistogram();
  int asked = 0;
  user.chart.YcNumericScaleRescaling([&](auto& args) { asked = args.UnitWidth; });
  user.chart.YcNumericScaleRescaled([](auto&) { ADD_FAILURE(); });
  const Snapshot before = user.snapshot();
  const int top = user.chart.ComponentRect(YcComponentType::ycHistogramComponent).Top;
  // The press is 3 pixels below the upper end. The first event still comes, with the unchanged
  // width of 520, but nothing may follow it.
  user.drag({380, top + 3}, {380, top + 50});
  EXPECT_EQ(asked, 520);
  EXPECT_TRUE(areSame(user.snapshot(), before));
}

TEST(NumericScales, ADragEndsWithItsHistogram) {
  for (const bool byHandler : {false, true}) {
    User user = withHistogram();
    const YcHistogram histogram = user.chart.HistogramCollection().HistogramByIndex(0);
    // A second visible histogram keeps the pane in place when the first one vanishes, so the
    // release still meets a scale.
    user.chart.HistogramCollection().CreateHistogram("Second").SetVisible(true);
    user.chart.YcNumericScaleRescaling([&](auto&) { histogram.SetVisible(false); });
    user.chart.YcNumericScaleRescaled([](auto&) { ADD_FAILURE(); });
    const int top = user.chart.ComponentRect(YcComponentType::ycHistogramComponent).Top;
    user.press({380, top + 60});
    // Makes sure that a drag is under way, as otherwise the missing event would prove nothing.
    EXPECT_EQ(user.mouse().getRunningAction(), app::Action::resizeNumericUnitWidth);
    if (!byHandler) histogram.SetVisible(false);
    user.release({380, top + 40});
  }
}

TEST(NumericScales, KeepTheirNumbersInSightBesideANarrowTable) {
  User user = withHistogram();
  const auto numbers = [&] {
    const YcRect histogram = user.chart.ComponentRect(YcComponentType::ycHistogramComponent);
    const int right = user.chart.ComponentRect(YcComponentType::ycListComponent).Right;
    const Png picture(user.chart.RenderPng());
    std::vector<uint32_t> pixels;
    for (int y = histogram.Top; y < histogram.Top + 100; ++y) {
      // Takes the 30 pixels left of the table's edge, wherever that edge is now. The strip thus
      // moves along when the table loses 200 pixels, and the numbers in it have to look the same.
      for (int x = right - 30; x < right; ++x) pixels.push_back(picture.rgbAt(x, y));
    }
    return pixels;
  };
  const std::vector<uint32_t> before = numbers();
  user.drag({401, 100}, {201, 100});
  EXPECT_TRUE(std::ranges::equal(numbers(), before, isNear));
}

TEST(Scales, ClicksAreReported) {
  User user = withHistogram();
  std::string heard;
  user.chart.YcTimeScaleDoubleClicking([&](auto& args) { heard += args.TimeScale.Name(); });
  user.chart.YcNumericScaleRightClicking([&](auto& args) { heard += args.Histogram.Name(); });
  user.doubleClick({600, 30});
  user.rightClick({380, user.chart.ComponentRect(YcComponentType::ycHistogramComponent).Top + 50});
  // One string for both handlers shows the order too: Days from the time scale, then Load from the
  // histogram.
  EXPECT_EQ(heard, "DaysLoad");
}

}  // namespace
}  // namespace support
