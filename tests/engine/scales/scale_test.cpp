/*
 * Checks how scales lay out their ribbons, follow changes to axis, band and ribbon, and find the
 * ribbon at a point, and how a chart finds notches for snapping. The fixture gives each test a new
 * chart of ten days, 100 units each, to the right of a table 2000 units wide; so times start at x
 * = 2000 and end at 3000. The tests change attributes through handles and then ask the engine
 * object for its box or record a drawing, which shows whether the layout was brought up to date.
 */
#include "engine/scales/scale.h"

#include <gtest/gtest.h>

#include "engine/core/chart/chart.h"
#include "engine/raster/bands/time_band.h"
#include "engine/scales/notches.h"
#include "support/scale_chart.h"

namespace engine {
namespace {

using namespace support;

Seconds january(int day, int hour = 0) { return localTime(2014, 1, day, hour); }

struct Scales : testing::Test, ScaleChart {
  Scales() : ScaleChart(january(1), january(11), 100, 2000) {}

  RectWd boxOf(Handle scale) const { return client.engineObject<YcScale>(scale).getBoundingBox(); }
  // Gives 0 where there is no ribbon, so that tests can compare handles without checking a pointer
  // first.
  Handle ribbonAt(Handle scale, PointWd point) const {
    const YcRibbon* const ribbon = client.engineObject<YcScale>(scale).identifyRibbon(point);
    return ribbon ? ribbon->getHandle() : 0;
  }
};

TEST_F(Scales, StackTheirRibbonsAndGiveTheRowItsHeight) {
  const auto scale = addTimeScale();
  const auto upper = addRibbon(scale, RibbonKind::month).set(RibbonAttr::heightAlone, 60);
  const auto lower = addRibbon(scale, RibbonKind::day).set(RibbonAttr::heightAlone, 40);
  EXPECT_EQ(boxOf(scale), (RectWd{2000, 0, 3000, 100}));

  const auto row = chart.create<PositionAttr>(PositionKind::cell);
  scale.get(ScaleAttr::readPosition, row);
  row.as<BandAttr>().set(BandAttr::rowHeight, 150);
  // The row is higher than its ribbons, which end at 60 + 40 = 100, so the space below belongs to
  // none.
  EXPECT_EQ(ribbonAt(scale, {2500, 120}), 0);
  scale.set(ScaleAttr::stretchesRibbons, true);
  // Stretched to 150, the ribbons keep their ratio: the upper one gets 150 * 60 / 100 = 90. The
  // line between them belongs to neither.
  for (const auto& [y, ribbon] :
       {std::pair{89, upper.handle}, {90, 0}, {91, lower}, {149, lower}}) {
    EXPECT_EQ(ribbonAt(scale, {2500, y}), ribbon) << y;
  }

  // With both heights 0 there is no ratio to stretch by, and no ribbon may be found.
  upper.set(RibbonAttr::heightAlone, 0);
  lower.set(RibbonAttr::heightAlone, 0);
  EXPECT_EQ(ribbonAt(scale, {2500, 1}), 0);
  // Setting a font size gives the ribbon a height again.
  lower.set(RibbonAttr::fontSize, 20);
  EXPECT_EQ(boxOf(scale).y2, lower.get(RibbonAttr::height));
}

TEST_F(Scales, ShowWhatTheirRangeAndTheirBandShare) {
  const auto scale = addTimeScale();
  addRibbon(scale, RibbonKind::day).set(RibbonAttr::majorInterval, 1);
  // The axis ends on the 11th, so only the 8th, 9th and 10th are shared; the 8th is at 2000 + 7 *
  // 100. A start beyond that end, or no axis at all, draws nothing.
  scale.set(ScaleAttr::startTime, january(8)).set(ScaleAttr::endTime, january(20));
  EXPECT_EQ(record(scale).uprightLines(), (std::vector{2700, 2800, 2900}));
  scale.set(ScaleAttr::startTime, january(15));
  EXPECT_TRUE(record(scale).drawn.empty());
  scale.set(ScaleAttr::startTime, january(1)).set(ScaleAttr::axis, 0);
  EXPECT_TRUE(record(scale).drawn.empty());
}

TEST_F(Scales, ZoomTheirAxisAndForgetItsSections) {
  const auto scale = addTimeScale();
  const auto later = addSection(january(6), 300);
  addRibbon(scale, RibbonKind::month).set(RibbonAttr::heightAlone, 400);
  addRibbon(scale, RibbonKind::month, later).set(RibbonAttr::heightAlone, 900);
  // The sections take 5 * 100 + 5 * 300 = 2000 units, so zooming to 4000 doubles both scales of
  // width.
  scale.set(ScaleAttr::zoomToLength, 4000);
  EXPECT_EQ(boxOf(scale), (RectWd{2000, 0, 6000, 900}));
  axis.set(AxisAttr::removeSection, later);
  // The first section takes over all ten days at its doubled width of 200, and the height is no
  // longer that of the ribbon in the removed section.
  EXPECT_EQ(boxOf(scale), (RectWd{2000, 0, 4000, 400}));
  // Taking a section off the axis leaves the object itself alive, and it can still be deleted
  // although a ribbon was made for it.
  EXPECT_EQ(later.remove(), Result::ok);
}

TEST_F(Scales, OfValuesKeepToTheirBand) {
  const Histogram histogram = addHistogram(0, 100, 40);
  // Limiting the band to 50 of the 100 values makes it 50 * 40 = 2000 high.
  histogram.cell.as<BandAttr>().set(BandAttr::maxValue, 50);
  const auto scale = addNumericScale(histogram);
  const auto wide = addRibbon(scale, RibbonKind::numeric);
  const auto narrow = addRibbon(scale, RibbonKind::numeric).set(RibbonAttr::heightAlone, 500);
  scale.set(ScaleAttr::stretchesRibbons, true);
  EXPECT_EQ(boxOf(scale), (RectWd{0, 0, 2000, 2000}));
  // The ribbons are 1000 and 500 wide by themselves, so stretched over 2000 they meet at two
  // thirds, 1333.
  EXPECT_EQ(record(scale).boxes(Drawn::Kind::fill),
            (std::vector<RectDv>{{0, 0, 1333, 2000}, {1333, 0, 1999, 2000}}));

  scale.set(ScaleAttr::spansColumn, false).set(ScaleAttr::startValue, 10);
  // Without stretching over the column they take their own 1500 units at its right. Starting at
  // 10, the scale ends at (50 - 10) * 40 = 1600, and a point exactly on that edge is outside.
  EXPECT_EQ(boxOf(scale), (RectWd{500, 0, 2000, 1600}));
  EXPECT_EQ(ribbonAt(scale, {100, 800}), 0);
  EXPECT_EQ(ribbonAt(scale, {1600, 800}), narrow);
  EXPECT_EQ(ribbonAt(scale, {1600, 1600}), 0);
  scale.set(ScaleAttr::extendsLeft, true);
  // The leftmost ribbon takes the space that was free before.
  EXPECT_EQ(ribbonAt(scale, {100, 800}), wide);

  // This start lies above the highest value of the band, which leaves no common range.
  scale.set(ScaleAttr::startValue, 60);
  EXPECT_EQ(boxOf(scale), RectWd{});
  EXPECT_TRUE(record(scale).drawn.empty());
}

TEST_F(Scales, RibbonsFitTheirFontAndCanBeCopied) {
  const auto handle = chart.create<RibbonAttr>(RibbonKind::day);
  auto& days = client.engineObject<YcRibbon>(handle);
  const int32_t usual = days.getHeight();
  EXPECT_EQ(usual, 230 + days.getFont().getHeightWd());
  days.setFontSize(6);
  // A smaller font doesn't lower the ribbon, but a larger one raises it. The other way round, a
  // fixed height limits the font.
  EXPECT_EQ(days.getHeight(), usual);
  days.setFontSize(14);
  EXPECT_GT(days.getHeight(), usual);
  days.setHeight(usual);
  EXPECT_EQ(days.getMinimumHeight(), usual);
  EXPECT_LE(days.getFont().getPointSize(), 8);

  handle.set(RibbonAttr::dateFormat, u"DD.").set(RibbonAttr::fontStyle, 2);
  // A copy takes over format, style and major interval, but not this 0: the target still has a
  // usable minor interval afterwards.
  days.minorInterval = 0;
  const auto copy = chart.create<RibbonAttr>(RibbonKind::minute);
  days.copyTo(client.engineObject<YcRibbon>(copy));
  EXPECT_EQ(copy.get(RibbonAttr::dateFormat), u"DD.");
  EXPECT_EQ(copy.get(RibbonAttr::fontStyle), 2);
  EXPECT_EQ(copy.get(RibbonAttr::majorInterval), 7);
  EXPECT_EQ(copy.get(RibbonAttr::minorInterval), 5);
}

TEST_F(Scales, FollowARibbonThatIsOverwrittenByACopy) {
  const auto times = addTimeScale();
  const auto high = chart.create<RibbonAttr>(RibbonKind::month).set(RibbonAttr::height, 900);
  // The source overwrites a ribbon that already belongs to a scale. The scale has to notice, or it
  // would keep the old height.
  check(ycCopyObjectAttr(client, high, addRibbon(times, RibbonKind::month)));
  EXPECT_EQ(heightOf(boxOf(times)), 900);

  const auto values = addNumericScale(addHistogram(0, 20, 100));
  const auto tenths = chart.create<RibbonAttr>(RibbonKind::numeric);
  tenths.set(RibbonAttr::commaFactor, 10).set(RibbonAttr::factor, 3).set(RibbonAttr::title, u"t");
  check(ycCopyObjectAttr(client, tenths, addRibbon(values, RibbonKind::numeric)));
  // Here the copied factors show in the text: 10 * 3 / 10 is written as 3.0.
  EXPECT_EQ(record(values).texts(), "3.0|t");
}

TEST_F(Scales, RibbonsDrawTheEdgesOfTheirFrame) {
  const auto scale = addTimeScale();
  const auto ribbon =
      addRibbon(scale, RibbonKind::year).set(RibbonAttr::separation, UnitSeparation::none);
  ribbon.set(RibbonAttr::frame, RibbonFrame::ends);
  EXPECT_EQ(record(scale).uprightLines(), (std::vector{3000, 2000}));
  ribbon.set(RibbonAttr::frame, 10101);
  EXPECT_EQ(record(scale).levelLines(), (std::vector{ribbon.get(RibbonAttr::height), 0}));
  ribbon.set(RibbonAttr::frame, 11000);
  EXPECT_EQ(record(scale).uprightLines(), std::vector{2000});
}

TEST_F(Scales, NotchesAreFoundByTheirDistanceInPixels) {
  const Cell row = addRow(100);
  const auto line = addLine(ValueLineKind::date, row, row).set(ValueLineAttr::date, january(3, 12));
  const auto weekends =
      addGrid(GridKind::calendar, row, row).set(GridAttr::calendar, addWorkWeek());
  const auto weeks = addGrid(GridKind::dateLines, row, row).set(GridAttr::unit, GridUnit::week);
  const auto days = addGrid(GridKind::dateLines, row, row).set(GridAttr::unit, GridUnit::day);
  // Being a source isn't enough; an object must also be switched on for snapping. The grid of days
  // is not, otherwise the 8th would be found before the 6th further down.
  line.set(ValueLineAttr::snapTarget, true);
  weekends.set(GridAttr::snapsToStarts, true);
  weeks.set(GridAttr::snapTarget, true);
  for (const Handle source : {line.handle, weekends.handle, weeks.handle, days.handle}) {
    chart.set(ChartAttr::addNotchSource, source);
  }

  // The cast to a reference throws if the column is not a time band, so a wrong setup fails here
  // and not in the search.
  const auto& band =
      dynamic_cast<YcTimeBand&>(*client.engineObject<YcGraphObject>(line).getColumn());
  const auto painter = make<RecordingPainter>(&client.system());
  const auto near = [&](YcTimeNotchHandler::Direction side, Seconds time, int pixels,
                        bool both = true) {
    const Notch* const notch =
        client.engineObject<YcChart>(chart).getTimeNotchHandler().findNotchNear(
            side, time, pixels, band, painter->getCanvas(), both);
    return notch ? notch->time : 0;
  };
  using enum YcTimeNotchHandler::Direction;
  // A day is 100 pixels here, so noon on the 3rd is exactly 150 from the 2nd: a distance equal to
  // the limit still counts.
  EXPECT_EQ(near(after, january(2), 150), january(3, 12));
  EXPECT_EQ(near(after, january(2), 149), 0u);
  // The weekend began six hours earlier, 25 pixels behind the given time. It is found only while
  // the last argument is true.
  EXPECT_EQ(near(after, january(4, 6), 30), january(4));
  EXPECT_EQ(near(after, january(4, 6), 30, false), 0u);
  // The nearest notch before the 9th is Monday the 6th, from the grid of weeks.
  EXPECT_EQ(near(before, january(9), 1000), january(6));
  EXPECT_EQ(near(before, january(2), 1000), 0u);
  // The 12th lies beyond the end of the chart, so nothing is found, however wide the search.
  EXPECT_EQ(near(before, january(12), 1000), 0u);

  // Moving the line must renew the notches, or the search would still answer with the 6th.
  line.set(ValueLineAttr::date, january(8));
  EXPECT_EQ(near(before, january(9), 1000), january(8));
  EXPECT_EQ(chart.trySet(ChartAttr::addNotchSource, chart.create<HighlightAttr>()),
            Result::wrongObject);
}

}  // namespace
}  // namespace engine
