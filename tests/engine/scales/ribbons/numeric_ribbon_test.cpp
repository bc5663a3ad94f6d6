/*
 * Draws small charts into a record and checks the texts and line positions that numeric,
 * annotation and grid ribbons leave there. ValueAxis builds a histogram, its scale and one ribbon;
 * the tests then change attributes through the handles and record again, so settings add up from
 * one expectation to the next within a test. An expected height is the value minus the lowest
 * value, times the units for each value. Some tests go through a handle to the engine object to
 * set fields or call methods directly.
 */
#include "engine/scales/ribbons/numeric_ribbon.h"

#include <gtest/gtest.h>

#include "engine/core/chart/chart_callbacks.h"
#include "engine/scales/scale.h"
#include "foundation/axis/numeric_axis.h"
#include "support/scale_chart.h"
#include "vocabulary/client.h"

namespace engine {
namespace {

using namespace support;
using Heights = std::vector<int32_t>;

// One ribbon beside a histogram.
struct ValueAxis : ScaleChart {
  ValueAxis(int32_t lowest, int32_t highest, int32_t valueHeight,
            RibbonKind kind = RibbonKind::numeric)
      : ScaleChart(localTime(2014, 1, 1), localTime(2014, 1, 9), 100, 1000),
        histogram(addHistogram(lowest, highest, valueHeight)),
        scale(addNumericScale(histogram)),
        ribbon(addRibbon(scale, kind)) {}

  std::string texts() const { return record(scale).texts(); }
  // From the bottom of the band, in the order of drawing.
  Heights ticks(int32_t length) const {
    Heights heights = record(scale).levelLines(length);
    // Recorded y is measured from the other end of the band: in a band of 2000, a line recorded at
    // 700 has height 1300. Sorting then lets the tests list heights upwards.
    for (int32_t& y : heights) y = histogram.cell.as<BandAttr>().get(BandAttr::rowExtent) - y;
    std::ranges::sort(heights);
    return heights;
  }

  // The order of these members matters: the scale is made from the histogram and the ribbon from
  // the scale, and C++ initializes members in the order of declaration.
  Histogram histogram;
  Object<ScaleAttr> scale;
  Object<RibbonAttr> ribbon;
};

TEST(NumericRibbon, DividesItsIntervals) {
  const ValueAxis axis(0, 20, 100);
  // Minor steps start afresh at each major tick, so 1000 is followed by 1300 and not by 1200.
  axis.ribbon.set(RibbonAttr::minorInterval, 3);
  EXPECT_EQ(axis.ticks(180), (Heights{0, 1000, 2000}));
  EXPECT_EQ(axis.ticks(90), (Heights{300, 600, 900, 1300, 1600, 1900}));
  // Three values are 300 units, one less than the minimum, so the short ticks vanish together.
  axis.ribbon.set(RibbonAttr::minimumTickDistance, 301);
  EXPECT_EQ(axis.ticks(90), Heights{});
  // A count divides the major step, 1000 / 4 = 250. These ticks appear although the minimum
  // distance of 301 is still set.
  axis.ribbon.set(RibbonAttr::minorTickCount, 4);
  EXPECT_EQ(axis.ticks(90), (Heights{250, 500, 750, 1250, 1500, 1750}));
  // The divisor allows fractions of a value: 7500 / 1000 is 7.5 values, or 750 units.
  axis.ribbon.set(RibbonAttr::majorInterval, 7500).set(RibbonAttr::intervalDivisor, 1000);
  EXPECT_EQ(axis.ticks(180), (Heights{0, 750, 1500}));
  // A negative interval and a zero divisor must neither hang nor crash the drawing, but still give
  // a bounded number of ticks.
  axis.ribbon.set(RibbonAttr::uncheckedMajorInterval, -1).set(RibbonAttr::intervalDivisor, 0);
  EXPECT_EQ(axis.ticks(180).size(), 20u);
}

TEST(NumericRibbon, ThinsItsTextsAndLeavesRoomForTheTitle) {
  const ValueAxis axis(0, 100, 30);
  // Labels that are 20 values apart have 600 units each.
  EXPECT_EQ(axis.texts(), "10|30|50|70|90");
  EXPECT_EQ(axis.ticks(180).front(), 300);
  axis.ribbon.set(RibbonAttr::title, u"h");
  // The title takes the place of the topmost number, 90; in a wider ribbon both fit.
  EXPECT_EQ(axis.texts(), "10|30|50|70|h");
  axis.ribbon.set(RibbonAttr::heightAlone, 2000);
  EXPECT_EQ(axis.texts(), "10|30|50|70|90|h") << "beside each other";
}

TEST(NumericRibbon, KeepsItsTitleInSightAndCutsNoNumber) {
  const ValueAxis axis(0, 100, 30);
  axis.ribbon.set(RibbonAttr::title, u"h").set(RibbonAttr::heightAlone, 2000);
  const struct {
    int32_t top;
    const char* texts;
  } windows[] = {{0, "90|h"}, {250, "h"},     {400, "70|h"},
                 {750, "h"},  {1000, "50|h"}, {1750, "30|h"}};
  // Value v stands at y = 3000 - 30v, so 90 is at 300 and 70 at 900. The window from 250 to 950
  // has both only 50 units from an edge and shows neither, while the title follows the top of each
  // window at a distance of 25.
  for (const auto& window : windows) {
    const Drawing seen = axis.record(axis.scale, RectWd{0, window.top, 2000, window.top + 700});
    EXPECT_EQ(seen.texts(), window.texts) << window.top;
    EXPECT_EQ(seen.only(Drawn::Kind::text).back().points[0].y, window.top + 25);
  }
}

TEST(NumericRibbon, NoLineRunsThroughItsNumbers) {
  const ValueAxis axis(0, 20, 100);
  const auto distanceToLine = [&] {
    // This is the line of value 10, 1000 units above the bottom. A positive distance means that
    // the number stands above it.
    const int32_t line = axis.histogram.cell.as<BandAttr>().get(BandAttr::rowExtent) - 1000;
    return line - axis.record(axis.scale).only(Drawn::Kind::text).at(0).points[0].y;
  };
  const int32_t besideTick = distanceToLine();
  axis.ribbon.set(RibbonAttr::separation, UnitSeparation::fullLines);
  EXPECT_GE(distanceToLine(), 2 * besideTick);
}

TEST(NumericRibbon, HasNoMoreTicksThanPixels) {
  const ValueAxis axis(0, 2'000'000'000, 1);
  // With one unit of height for a million values the band is 2000 units high, so about one line
  // for each unit is the limit, however many ticks the count asks for.
  axis.histogram.section.set(SectionAttr::valueUnit, 1'000'000);
  axis.ribbon.set(RibbonAttr::minorTickCount, 1000);
  EXPECT_NEAR(axis.record(axis.scale).levelLines().size(), 2000, 10);
}

TEST(NumericRibbon, WritesAsManyDecimalsAsItsFactorsHave) {
  ValueAxis axis(0, 20, 100);
  auto& ribbon = axis.client.engineObject<YcNumericRibbon>(axis.ribbon);
  auto& values = axis.client.engineObject<KlNumericAxis>(axis.histogram.axis);
  const struct {
    int32_t factor, own, ofAxis;
    const char* text;
  } cases[] = {{1, 1, 1, "250"},
               {1, 100, 1, "2.50"},
               {1, 1, 1000, "0.250"},
               {-3, 10, 1, "-75.0"},
               {1, 10, 10, "2"}};
  // In the first four rows 250 times the factor is divided by both comma factors, and each zero in
  // them gives a decimal: -3 * 250 / 10 is written as -75.0.
  for (const auto& c : cases) {
    ribbon.factor = c.factor;
    ribbon.setCommaFactor(c.own);
    values.setCommaFactor(c.ofAxis);
    EXPECT_EQ(ribbon.getValueText(250, values).toUtf8(), c.text);
  }
  ribbon.factor = 1;
  ribbon.setCommaFactor(1);
  values.setCommaFactor(1);
  ribbon.tickDivisor = 4;  // steps of 2.5
  EXPECT_EQ(ribbon.getValueText(250, values).toUtf8(), "250.0");
  ribbon.setCommaFactor(100);
  // The divisor of 4 is still set, yet the text has just the comma and the two decimals that the
  // format spells out.
  axis.ribbon.set(RibbonAttr::numberFormat, u"I,DD");
  EXPECT_EQ(ribbon.getValueText(250, values).toUtf8(), "2,50");
}

TEST(NumericRibbon, ShowsTextsAtGivenValues) {
  ValueAxis axis(20, 120, 30, RibbonKind::numericAnnotation);
  axis.ribbon.set(RibbonAttr::separation, UnitSeparation::ticks);
  // On an axis from 20 to 120, the values 0 and 200 are out of range, and 110, which comes after
  // 200 and has no text, draws nothing. 50 stands at (50 - 20) * 30 = 900; 52 is only 60 units
  // higher, so its tick is drawn but its text "c" is not.
  axis.ribbon.set(RibbonAttr::annotations, axis.addData({0, 50, 52, 100, 200, 110}));
  axis.ribbon.set(RibbonAttr::texts, axis.addData({u"a", u"b", u"c", u"d", u"e"}));
  EXPECT_EQ(axis.ticks(180), (Heights{900, 960, 2400}));
  EXPECT_EQ(axis.texts(), "b|d");
  // Now the values are shares of the band's 3000 units: 52 percent is 1560, and 0 and 100 fall on
  // its two ends.
  axis.ribbon.set(RibbonAttr::annotationValues, AnnotationValues::percent);
  EXPECT_EQ(axis.ticks(180), (Heights{0, 1500, 1560, 3000}));
  EXPECT_EQ(axis.texts(), "a|b|d");
}

TEST(NumericRibbon, OfAnnotationsCanBeDrawnByTheClient) {
  // The callback must convert to a plain function pointer, so it can't capture; static variables
  // are how it reports its calls and gets its answer.
  static std::vector<DrawPhase> phases;
  static int32_t answer;
  const ChartCallbacks::Draw callback = [](auto, auto, auto, auto, auto, auto, auto, auto,
                                           DrawPhase phase, auto) {
    phases.push_back(phase);
    return answer;
  };
  ValueAxis axis(0, 20, 100, RibbonKind::numericAnnotation);
  axis.ribbon.set(RibbonAttr::hilite, axis.addHilite(0, 0x00FF00))
      .set(RibbonAttr::drawEvents, true);
  check(ycSetClientPtrAttr(axis.client, axis.client, ClientAttr::drawCallback,
                           reinterpret_cast<int64_t>(callback)));

  // An answer of 0 leaves the drawing to the engine, with one call before and one after it. Any
  // takeover ends the matter after the first call, and the highlight colour must not appear.
  for (const bool takesOver : {false, true}) {
    phases.clear();
    answer = takesOver;
    EXPECT_EQ(axis.paint().count(0x00FF00) == 0, takesOver);
    EXPECT_EQ(phases.size(), takesOver ? 1u : 2u);
  }
}

TEST(GridRibbon, NamesTheRowsThatAreShown) {
  ScaleChart sheet(localTime(2014, 1, 2), localTime(2014, 1, 30), 100, 1000);  // from a Thursday
  ScaleChart::foldWeeks(sheet.section);
  const auto row = sheet.addRow(0);
  const auto grid = sheet.addBandGrid(row, 500).set(GridAttr::rowCalendar, sheet.addWorkWeek());
  const auto scale =
      sheet.chart.create<ScaleAttr>(ScaleKind::grid).set(ScaleAttr::position, sheet.leftOf(row));
  const auto ribbon = sheet.addRibbon(scale, RibbonKind::grid).set(RibbonAttr::factor, 10);
  // Rows count from Thursday as 0 and are multiplied by 10. The empty text makes Friday fall back
  // to its number 10; the hidden weekend uses up 20 and 30, so Monday is 40.
  ribbon.set(RibbonAttr::texts, sheet.addData({u"Thu", u""}));

  EXPECT_EQ(sheet.record(scale).texts(), "Thu|10|40|50|60");
  Heights lines = sheet.record(scale).levelLines();
  for (int32_t& y : lines) y -= sheet.client.engineObject<YcScale>(scale).getBoundingBox().y1;
  // Rows are 500 high. Where the weekend is left out, at 1000, a pair of lines at 990 and 1010
  // replaces the single one.
  EXPECT_EQ(lines, (Heights{0, 500, 1010, 990, 1500, 2000}));
  EXPECT_EQ(sheet.client.engineObject<YcScale>(scale).identifyRibbon({500, 2400}),
            &sheet.client.engineObject<YcRibbon>(ribbon));

  grid.set(GridAttr::rowHeight, 200);
  EXPECT_EQ(sheet.record(scale).texts(), "");
  // With ticks the texts come back, but only for every second visible row: Friday and Tuesday.
  ribbon.set(RibbonAttr::separation, UnitSeparation::ticks);
  EXPECT_EQ(sheet.record(scale).texts(), "10|50");
}

}  // namespace
}  // namespace engine
