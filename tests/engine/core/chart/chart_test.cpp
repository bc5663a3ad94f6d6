/*
 * Exercises a whole chart through the client's attributes: its layout, suspended updates, border
 * boxes, nesting, blinking and storage. Most tests change an attribute and read the effect from
 * another attribute or from a painted picture. A few go to the engine's chart behind the same
 * handle, where the attributes do not show enough, such as the places of single rows or the
 * timers. Two read charts from files, one of them made of plain numbers so that the order of the
 * fields can be checked.
 */
#include "engine/core/chart/chart.h"

#include <gtest/gtest.h>

#include <numeric>

#include "engine/core/bars/bar_chart.h"
#include "engine/core/chart/chart_system.h"
#include "engine/core/chart/suspension.h"
#include "engine/raster/raster.h"
#include "scratch_folder.h"
#include "support/bars.h"
#include "support/old_file.h"
#include "support/pages.h"

namespace support {
namespace {

struct Chart : testing::Test {
  const Gantt gantt;
  const Object<ChartAttr>& chart = gantt.chart;
  engine::YcChart& engineChart = barChartOf(gantt);
};

TEST_F(Chart, LaysOutItsBandsWhenTheLayoutResumes) {
  const int height = chart.get(ChartAttr::height);
  chart.set(ChartAttr::layoutOn, false).set(ChartAttr::layoutOn, false);
  gantt.cell(1, 2).as<BandAttr>().set(BandAttr::rowHeight, Gantt::rowHeight + 1000);
  // The new row comes first and takes number 1, so the next line sets its height and not that of
  // the former first row. The two changes add 1000 and 500.
  check(ycInsertBand(gantt.client, chart, int(BandKind::row), int(Placement::atStart), 0));
  gantt.cell(1, 1).as<BandAttr>().set(BandAttr::rowHeight, 500);

  chart.set(ChartAttr::layoutOn, true);  // suspensions are not counted
  EXPECT_EQ(chart.get(ChartAttr::height), height + 1500);
  int32_t reached = 0;
  for (const engine::YcBand* row : engineChart.getRaster().bands(engine::Axis::row)) {
    // Each row has to start where the one before it ended: exchange hands out the old end while it
    // stores the new one.
    EXPECT_EQ(row->from(), std::exchange(reached, row->to()));
  }
}

TEST_F(Chart, ResumesOnlyWhatAScopeHasSuspended) {
  chart.set(ChartAttr::suspendUpdates, Updates::drawing | Updates::frames);
  {
    const engine::SuspendUpdates scope(engineChart, Updates::drawing | Updates::linkRouting);
    EXPECT_FALSE(chart.get(ChartAttr::linkRoutingOn));
  }
  // The scope suspended drawing and link routing, but drawing was off before it began. Its end
  // therefore turns only the routing on again.
  EXPECT_EQ(chart.get(ChartAttr::suspendedUpdates), Updates::drawing | Updates::frames);
  chart.set(ChartAttr::resumeUpdates, Updates::layout);
  // Resuming the layout resumes the frames with it, which is why drawing alone is left.
  EXPECT_EQ(chart.get(ChartAttr::suspendedUpdates), Updates::drawing);
}

TEST_F(Chart, MovesItsBarsWithTheStartOfTheTimeBand) {
  gantt.addBar(2, 10, 12);
  const int left = gantt.paint().boxOf(Gantt::barColor).value().left;
  gantt.cell(Gantt::timeColumn, 2).as<BandAttr>().set(BandAttr::startTime, Gantt::textOf(4));
  // The band now starts four days later, so the bar moves left by 40 pixels, 10 for each day.
  EXPECT_NEAR(gantt.paint().boxOf(Gantt::barColor).value().left, left - 40, 1);
}

TEST_F(Chart, KeepsBoxesOnItsBorders) {
  const int height = chart.get(ChartAttr::height);
  const auto outer = addTitle(gantt, BorderSide::top, u"outer");
  const int boxHeight = chart.get(ChartAttr::height) - height;
  const auto inner = addTitle(gantt, BorderSide::top, u"inner");
  EXPECT_GT(boxHeight, 0);
  EXPECT_NEAR(chart.get(ChartAttr::height), height + 2 * boxHeight, 2);
  // Reading the first box starts a walk along this border, each further read takes a step, and 0
  // marks the end.
  EXPECT_EQ(chart.get(ChartAttr::firstBorderBox[0]), outer.handle);
  EXPECT_EQ(chart.get(ChartAttr::nextBorderBox[0]), inner.handle);
  EXPECT_EQ(chart.get(ChartAttr::nextBorderBox[0]), 0);

  gantt.view.set(ViewAttr::fitWholeChart);
  const Picture::Box spanned = gantt.paint().boxOf(kTitleColor).value();
  EXPECT_GT(spanned.right - spanned.left, gantt.width * 2 / 3);

  // A box has one place at a time. The total height stays the same because the bottom gains what
  // the top loses.
  chart.set(ChartAttr::borderBox[1], outer);  // leaves the top for the bottom
  EXPECT_EQ(chart.get(ChartAttr::borderBox[0]), inner.handle);
  EXPECT_EQ(chart.get(ChartAttr::height), height + 2 * boxHeight);
  check(inner.remove());
  EXPECT_EQ(chart.tryGet(ChartAttr::borderBox[0]), Result::unknownBox);
  chart.set(ChartAttr::clearBorders);
  EXPECT_EQ(chart.get(ChartAttr::height), height);

  const auto other = gantt.project.create<ChartAttr>(ChartKind::bar);
  // Another chart is refused the box, even though clearBorders has just taken it off the first
  // one.
  EXPECT_EQ(other.trySet(ChartAttr::addBorderBox[2], outer), Result::boxNotPlaced);
}

TEST_F(Chart, TakesABoxOutOfItsCellForABorder) {
  const auto box = gantt.addTableRow(2, u"Dig");
  const auto isRowEmpty = [&] {
    return engineChart.getRaster()
        .bands(engine::Axis::row)
        .at(3)
        ->isEmpty(engine::Depth::withSubBands);
  };
  EXPECT_FALSE(isRowEmpty());
  chart.set(ChartAttr::addBorderBox[0], box);
  EXPECT_TRUE(isRowEmpty());
  gantt.paint();
  EXPECT_EQ(box.remove(), Result::ok);
}

TEST_F(Chart, ReadsTheFieldsOfAFilesDate) {
  // In these files the n-th number is n, so that a value tells its place.
  const auto read = [&](int day, int month, int year) {
    constexpr int32_t plenty = 100;
    std::deque<int32_t> numbers(plenty);
    std::iota(numbers.begin(), numbers.end(), 1);
    OldFile file(OldFile::encodeVersionDate(day, month, year), numbers, &gantt.client.system());
    const auto old = foundation::make<engine::YcChart>(&gantt.client.system());
    old->readFrom(file);
    // The first value is how many numbers the chart consumed. The second is the last field of
    // interest: as the n-th number is n, its value tells at which position it was read.
    return std::pair(plenty - int(file.numbers.size()), int(old->getSuspendedUpdates()));
  };
  EXPECT_EQ(read(4, 8, 1998).first, read(3, 8, 1998).first + 1);
  const auto [before, notSuspended] = read(13, 12, 1999);
  const auto [count, suspended] = read(14, 12, 1999);
  EXPECT_EQ(notSuspended, 0);
  EXPECT_EQ(count, before - 1);  // two values went, one came
  // The value equals the count, so the suspended updates are the last number that is read.
  EXPECT_EQ(suspended, count);
}

TEST_F(Chart, IsAsWideAsItsLongestTitle) {
  const Gantt narrow(1, 1);
  addTitle(narrow, BorderSide::bottom, u"3000 wide");
  EXPECT_GE(narrow.chart.get(ChartAttr::width), 3000);
  narrow.chart.set(ChartAttr::clearBorder[1]);
  EXPECT_LT(narrow.chart.get(ChartAttr::width), 3000);
}

TEST_F(Chart, BlinksWithTheTimersOfItsClient) {
  constexpr uint32_t lit = 0xFF00FF;
  const auto box = gantt.addTableRow(2, u"").set(BoxAttr::blinkHilite, gantt.look(lit));
  auto now = std::chrono::steady_clock::now();
  const auto isLitNext = [&] {
    // The time is handed in and moved on by 600 milliseconds per call, so the test does not have
    // to wait for the blinking.
    engineChart.getChartSystem().runTimers(now += std::chrono::milliseconds(600));
    return gantt.paint().count(lit) > 0;
  };
  EXPECT_TRUE(isLitNext());
  EXPECT_FALSE(isLitNext());
  EXPECT_TRUE(isLitNext());
  // The box is lit on the screen at this moment, yet the page must not show it.
  EXPECT_EQ(previewPage(chart, 1, 1).count(lit), 0);
  check(box.remove());
  // The timers run once more after the box has gone, which must not reach for it.
  EXPECT_FALSE(isLitNext());
}

TEST_F(Chart, IsNotItsOwnAncestor) {
  const auto outer = gantt.project.create<ChartAttr>(ChartKind::parent);
  const auto inner = gantt.project.create<ChartAttr>(ChartKind::parent);
  // Neither a chart itself nor a chart above it becomes its child. The equal heights below show
  // that outer still holds the one bar chart and nothing twice.
  outer.set(ChartAttr::addChild, inner).set(ChartAttr::addChild, outer);
  inner.set(ChartAttr::addChild, chart).set(ChartAttr::addChild, outer);
  EXPECT_EQ(outer.get(ChartAttr::height), chart.get(ChartAttr::height));
  outer.set(ChartAttr::autoExtend, true);
  // The setting passes down through two levels, from outer by way of inner to the bar chart.
  EXPECT_TRUE(chart.get(ChartAttr::autoExtend));
}

TEST_F(Chart, ComesBackFromAFileAsItWas) {
  addStaircase(gantt, 28);
  addTitle(gantt, BorderSide::left, u"Title");
  gantt.addDateLine(9);
  chart.set(ChartAttr::frameShown, true)
      .set(ChartAttr::markingWidth, 5)
      .set(ChartAttr::endSymbolPlace, LinkSymbolPlace::inMiddle);

  ScratchFolder folder;
  const std::u16string file = (folder / "project").u16string();
  check(ycSaveProject(gantt.client, gantt.project, file.c_str()));
  Handle project = 0;
  Handle handle = 0;
  int32_t id = 1;
  check(ycLoadProject(gantt.client, file.c_str(), 0, &project));
  check(ycGetHandleFromSystem(gantt.client, project, int(ObjectType::chart), &id, &handle));
  const auto loaded = gantt.client.object<ChartAttr>(handle);

  EXPECT_EQ(loaded.get(ChartAttr::markingWidth), 5);
  EXPECT_EQ(loaded.get(ChartAttr::endSymbolPlace), LinkSymbolPlace::inMiddle);
  EXPECT_NE(loaded.get(ChartAttr::borderBox[2]), 0);
  const Picture page = previewPage(loaded, 1, 1);
  const Picture original = previewPage(chart, 1, 1);
  for (const uint32_t color : {Gantt::barColor, Gantt::linkColor, Gantt::lineColor, kTitleColor}) {
    // Comparing the box around each colour shows that bars, links, lines and titles came back at
    // the same places on the page.
    EXPECT_EQ(page.boxOf(color).value(), original.boxOf(color).value());
  }
}

}  // namespace
}  // namespace support
