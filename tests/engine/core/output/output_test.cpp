/*
 * Checks how a chart is divided into pages, fitted to paper, previewed and exported, and that it
 * gets its own layout back afterwards. The tests set attributes of a page layout and then read
 * page counts, outputZoom or outputStatus from the chart, which begins the output if need be.
 * While an output is active the bands of the chart are laid out for paper; painting the screen or
 * calling endOutput restores them. Other tests look for known colours in previewed pages, or count
 * the files that an export leaves in a scratch folder.
 */
#include <gtest/gtest.h>

#include "canvas/output_type.h"
#include "engine/core/bars/bar_chart.h"
#include "engine/core/output/chart_output.h"
#include "engine/core/output/page_margins.h"
#include "engine/core/output/page_texts.h"
#include "engine/links/band_lines.h"
#include "engine/raster/raster.h"
#include "engine/raster/rect.h"
#include "platform/graphics/formats/image_codec.h"
#include "scratch_folder.h"
#include "support/bars.h"
#include "support/link_scene.h"
#include "support/pages.h"
#include "vocabulary/container.h"

namespace support {
namespace {

using engine::Axis;
using Pages = std::pair<int, int>;

// 28600 wide, of which the table has 2200, and 61 rows of 660.
struct Output : testing::Test {
  static constexpr int days = 120;
  // With the pages filled from the top left, a place on paper follows from the world coordinates
  // by a margin and a factor alone.
  Output() { layout.set(PageLayoutAttr::alignment, NinePoint::topLeft); }

  engine::ChartOutput& output() const { return barChartOf(gantt).output(); }
  Pages pages() const {
    return {chart.get(ChartAttr::pageRows), chart.get(ChartAttr::pageColumns)};
  }
  Object<BandAttr> band(int column, int row) const {
    return gantt.cell(column, row).as<BandAttr>();
  }

  // A snapshot of the raster along both axes. After an export it differs from the screen's until
  // the output has ended, which makes it a test for leftovers.
  std::vector<std::pair<int, int>> bandSpans() const {
    std::vector<std::pair<int, int>> spans;
    for (const Axis axis : engine::bothAxes) {
      for (const engine::YcBand* band : barChartOf(gantt).getRaster().bands(axis)) {
        spans.emplace_back(band->from(), band->to());
      }
    }
    return spans;
  }

  // Writes one small picture for each page into the folder, so that counting the files counts the
  // pages. Without ranges the whole chart is exported.
  int exportPages(const int32_t* ranges = nullptr) const {
    layout.set(PageLayoutAttr::outputType, canvas::pngPagesOutput)
        .set(PageLayoutAttr::bitmapWidth, 200)
        .set(PageLayoutAttr::outputFile, (folder / "page.png").u16string());
    return ycPrintChart(gantt.client, chart, layout, nullptr, ranges);
  }

  ScratchFolder folder;
  const Gantt gantt{60, days};
  const Object<ChartAttr>& chart = gantt.chart;
  const Object<PageLayoutAttr> layout = newPageLayout(chart);
};

TEST_F(Output, CountsPagesAndFollowsItsLayout) {
  EXPECT_EQ(pages(), Pages(2, 2));
  layout.set(PageLayoutAttr::zoomPercent, 200);
  // At 200 % a page takes 9500 by 13850 of the chart's 28600 by 40260, which needs 4 columns and 3
  // rows.
  EXPECT_EQ(pages(), Pages(3, 4));

  layout.set(PageLayoutAttr::updatesDeferred, true).set(PageLayoutAttr::zoomPercent, 50);
  // While updates are deferred, the new zoom has no effect on the pages; it takes hold when the
  // deferral ends.
  EXPECT_EQ(pages(), Pages(3, 4));
  layout.set(PageLayoutAttr::updatesDeferred, false);
  EXPECT_EQ(chart.get(ChartAttr::pageCount), 1);

  // At 400 % a page has 4750 − 2200 for the diagram, and 6925 − 660 for nine rows.
  layout.set(PageLayoutAttr::zoomPercent, 400).set(PageLayoutAttr::repeat, PageRepeat::edges);
  // The 26400 of the time scale need 11 pages of 2550, and 60 rows at nine a page need 7.
  EXPECT_EQ(pages(), Pages(7, 11));
  layout.set(PageLayoutAttr::tableColumns, 0);
  EXPECT_EQ(pages(), Pages(7, 6));
  layout.set(PageLayoutAttr::endTime, Gantt::secondsOf(20));
  // Twenty days of 220 are 4400 wide and fit into the 4750 of a page, now that the table is left
  // out.
  EXPECT_EQ(pages(), Pages(7, 1));
  band(1, 3).set(BandAttr::pageBreak, PageBreak::forced);
  // Ends the active output, so that the next query counts with the forced break. The break leaves
  // a short first page, and the rows after it still need seven.
  output().endOutput();
  EXPECT_EQ(pages(), Pages(8, 1));
}

TEST_F(Output, FindsTheLargestZoomThatFits) {
  layout.set(PageLayoutAttr::fitsToPages, true);
  EXPECT_EQ(pages(), Pages(1, 1));
  const double zoom = double(chart.get(ChartAttr::outputZoom)) / kFullZoom;
  // The width is the tighter limit: 19000 / 28600 is about 0.66, while the height would allow
  // about 0.69. A slightly larger zoom therefore needs a second column.
  EXPECT_NEAR(zoom, double(kPageWidth) / chart.get(ChartAttr::width), 0.0005);

  layout.set(PageLayoutAttr::fitsToPages, false)
      .set(PageLayoutAttr::zoom, int(zoom * kFullZoom) + 20);
  EXPECT_EQ(pages(), Pages(1, 2));

  const Gantt tiny(1, 1);
  newPageLayout(tiny.chart)
      .set(PageLayoutAttr::fitsToPages, true)
      .set(PageLayoutAttr::maxPagesAcross, 9);
  // This chart would fit at a far larger scale, so the search ends at its upper bound.
  EXPECT_EQ(tiny.chart.get(ChartAttr::outputZoom), 999990);
}

TEST_F(Output, StretchesTheTimeScaleOverThePages) {
  layout.set(PageLayoutAttr::scaling, Scaling::zoomWithHorizontalFit)
      .set(PageLayoutAttr::maxPagesAcross, 3);
  EXPECT_EQ(pages(), Pages(2, 3));
  EXPECT_NEAR(chart.get(ChartAttr::outputWidth), 3 * kPageWidth, 100);
  // The additional width comes from wider days. No time is added at the end of the scale.
  EXPECT_EQ(chart.get(ChartAttr::endTime), Gantt::secondsOf(days));
}

TEST_F(Output, PacksRowsAnewForTheScaleOnPaper) {
  // Symbols keep their size, and so overlap once the days between them shrink.
  const auto symbol =
      newLayer(gantt, LayerKind::symbol, Gantt::lineColor).set(LayerAttr::height, 400);
  for (int day = 10; day < 100; day += 4)
    gantt.addBar(2, day, day).set(ChartNodeAttr::addLayer, symbol);
  // On the screen the symbols are 4 * 220 = 880 apart and 400 high. At 300 % a page is about 6333
  // wide, so 120 days leave at most some 210 between two symbols, which then overlap.
  band(Gantt::timeColumn, 2).set(BandAttr::packRow, RowPacking::pack);
  const auto subRows = [&] {
    return barChartOf(gantt).getRaster().bands(Axis::row).at(3)->subBands().size();
  };
  const std::size_t onScreen = subRows();

  layout.set(PageLayoutAttr::scaling, Scaling::zoomWithHorizontalFit)
      .set(PageLayoutAttr::zoomPercent, 300);
  EXPECT_EQ(pages().second, 1);
  // Without repacksRows the sub-rows stay as the screen has them, overlaps or not.
  EXPECT_EQ(subRows(), onScreen);
  layout.set(PageLayoutAttr::repacksRows, true);
  EXPECT_GT(subRows(), onScreen);
  output().endOutput();
  EXPECT_EQ(subRows(), onScreen);
}

TEST_F(Output, CutsTheTableWhereItsPaneEnds) {
  const int width = chart.get(ChartAttr::width);
  chart.create<ViewAttr>(ViewKind::parent).set(ViewAttr::addChild, gantt.view);
  gantt.view.set(ViewAttr::areaWidth, 60).set(ViewAttr::areaHeight, 100);
  layout.set(PageLayoutAttr::adoptsTableWidth, true);
  // The table is 100 pixels wide and its pane shows 60 of them, so the output lacks the other 40.
  EXPECT_NEAR(chart.get(ChartAttr::outputWidth), width - 40 * Gantt::pixel, 4);
  output().endOutput();
  EXPECT_EQ(chart.get(ChartAttr::width), width);
}

TEST_F(Output, TellsWhatDoesNotFit) {
  // Reading the attribute tries to begin the output, which has to fail here and leave no pages.
  const auto status = [&] {
    EXPECT_TRUE(chart.get(ChartAttr::outputImpossible));
    EXPECT_EQ(chart.get(ChartAttr::pageCount), 0);
    return chart.get(ChartAttr::outputStatus);
  };
  const auto before = bandSpans();
  layout.set(PageLayoutAttr::repeat, PageRepeat::edges).set(PageLayoutAttr::zoomPercent, 1000);
  // At 1000 % a page is 1900 wide, less than the 2200 of the repeated table.
  EXPECT_EQ(status(), OutputStatus::noSpaceAcross);
  EXPECT_TRUE(chart.read(ChartAttr::outputStatus).text.starts_with(u"No space left horizontally!"));
  EXPECT_EQ(exportPages(), Result::outputNotBegun);
  // The failed attempt must already have put the bands back, as nothing here ends an output.
  EXPECT_EQ(bandSpans(), before);

  // Now a page is about 2714 wide and has room for the table, so the failure comes from the title.
  layout.set(PageLayoutAttr::zoomPercent, 700);
  addTitle(gantt, BorderSide::top, u"wide");
  output().endOutput();
  EXPECT_EQ(status(), OutputStatus::topBoxTooWide);

  layout.set(PageLayoutAttr::zoomPercent, 100);
  output().endOutput();
  // A row cannot be divided when it holds no sub-rows, and 30000 is more than the 27700 that a
  // page has at 100 %.
  band(1, 5).set(BandAttr::rowHeight, 30000);
  EXPECT_EQ(status(), OutputStatus::rowTooHigh);
}

TEST_F(Output, GivesTheChartBackAsItWas) {
  addStaircase(gantt, days);
  addTitle(gantt, BorderSide::top, u"Title");
  // Three bars that overlap give the packing of row 40 something to do, on the screen and again on
  // paper.
  for (int i = 0; i < 3; ++i) gantt.addBar(40, 10 + i, 20);
  band(Gantt::timeColumn, 40).set(BandAttr::packRow, RowPacking::pack);
  for (const int row : {2, 50}) {  // one leads on, and one back
    gantt.addLink(gantt.addBar(row, 10 + row, 20 + row), gantt.addBar(row + 3, 40, 50))
        .in(chart)
        .set(ChartLinkAttr::routingKind, RoutingKind::bands);
  }
  const Picture screen = gantt.paint();
  const auto before = bandSpans();

  // These settings change the rows, the times, the table and the scale at once, so that restoring
  // each of them is put to the test in every kind of scaling.
  layout.set(PageLayoutAttr::repeat, PageRepeat::edges)
      .set(PageLayoutAttr::padsPages, true)
      .set(PageLayoutAttr::alignment, NinePoint::center)
      .set(PageLayoutAttr::startTime, Gantt::secondsOf(7))
      .set(PageLayoutAttr::tableColumns, 0)
      .set(PageLayoutAttr::fitsTimeScale, true)
      .set(PageLayoutAttr::repacksRows, true);
  for (const Scaling scaling :
       {Scaling::zoom, Scaling::fitToPages, Scaling::zoomWithHorizontalFit}) {
    layout.set(PageLayoutAttr::scaling, scaling);
    ASSERT_EQ(exportPages(), Result::ok);
    // The bands are still laid out for paper after the export, so the comparisons below really
    // check the way back.
    EXPECT_NE(bandSpans(), before);
    EXPECT_TRUE(gantt.paint() == screen);  // which ends the output
    EXPECT_EQ(bandSpans(), before);
    EXPECT_EQ(gantt.section.get(SectionAttr::unitWidth), Gantt::dayWidth);
  }
}

// There they take more of the time.
TEST_F(Output, LinksOnTracksPassNamesWhereTheseStandOnPaper) {
  gantt.layer.set(LayerAttr::labelFormat, newLabel(gantt, u"[[%a]]$b"));
  std::vector<Object<NodeAttr>> bars;
  for (int i = 0; i < 50; ++i) {
    // Multiplying by 37 scatters the starts over days 10 to 89, so that links run forwards and
    // backwards past the names of other bars.
    const int start = 10 + i * 37 % 80;
    bars.push_back(gantt.addBar(2 + i, start, start + 3, u"Carpenters, masons"));
  }
  std::vector<Object<LinkAttr>> links;
  for (int i = 0; i + 9 < 50; i += 2) {
    links.push_back(gantt.addLink(bars[i], bars[i + 9]));
    links.back().in(chart).set(ChartLinkAttr::routingKind, RoutingKind::bands);
  }
  // Takes the path piece by piece, as the box around two neighbouring points, and asks each bar
  // whether its label lies there.
  const auto isStruck = [&](const Path& path) {
    for (std::size_t i = 1; i < path.size(); ++i) {
      const engine::RectWd piece = engine::rectAround(path[i - 1], path[i]);
      const auto strikes = [&](const auto& bar) { return barOf(gantt, bar).hasLabelAt(piece); };
      if (std::ranges::any_of(bars, strikes)) return true;
    }
    return false;
  };
  const auto countStruck = [&] {
    return std::ranges::count_if(
        links, [&](const auto& link) { return isStruck(pathOfLink(gantt.client, chart, link)); });
  };
  EXPECT_EQ(countStruck(), 0);
  layout.set(PageLayoutAttr::scaling, Scaling::zoomWithHorizontalFit);
  // Asking for the pages begins the output, so the paths and labels counted next are those laid
  // out for paper.
  EXPECT_EQ(pages(), Pages(2, 1));
  EXPECT_EQ(countStruck(), 0);
}

TEST_F(Output, ShowsEachBarOnItsPage) {
  gantt.addBar(55, 100, 110);
  addTitle(gantt, BorderSide::top, u"Title");
  for (const PageRepeat repeat : {PageRepeat::nothing, PageRepeat::edges}) {
    layout.set(PageLayoutAttr::repeat, repeat);
    for (const auto& [row, column] : {Pages(1, 1), Pages(2, 2), Pages(1, 2), Pages(2, 1)}) {
      const Picture page = previewPage(chart, row, column);
      const auto bar = page.boxOf(Gantt::barColor);
      EXPECT_EQ(bar.has_value(), row == 2 && column == 2);
      // The title stands in the top border, so it shows on the upper pages, and on the lower ones
      // only if the edges are repeated.
      EXPECT_EQ(page.count(kTitleColor) > 0, row == 1 || repeat == PageRepeat::edges);
      if (!bar) continue;
      // Three pixels are a millimetre. With its table, the first page has fewer days.
      const int left = worldX(100) - kPageWidth + (repeat == PageRepeat::edges ? 2200 : 0);
      EXPECT_NEAR(bar->left, (1000 + left) * 3 / 100, 2);
      EXPECT_NEAR(bar->right - bar->left, 10 * Gantt::dayWidth * 3 / 100, 2);
    }
  }
}

// A page has room for 76 days beside the table.
TEST_F(Output, GoesOnWhereTheLastPageEnded) {
  const auto label = newLabel(gantt, u"[[%a]]$b");
  label.field().set(FieldAttr::fillColor, Color::red);
  gantt.layer.set(LayerAttr::labelFormat, label);
  // The last of these bars ends at day 71, within the first page, so only the texts can run over
  // its edge.
  for (int row = 2; row < 30; ++row) gantt.addBar(row, 40 + row, 42 + row, u"The windows are in");
  const auto inked = [&](uint32_t rgb) {
    int count = 0;
    for (const int column : {1, 2}) count += previewPage(chart, 1, column).count(rgb);
    return count;
  };
  const int labels = inked(0xFF0000);
  const int bars = inked(Gantt::barColor);
  layout.set(PageLayoutAttr::repeat, PageRepeat::edges);
  // The ink of both pages together must stay the same: a text cut off at the edge would lower the
  // sum, and one drawn twice would raise it.
  EXPECT_NEAR(inked(0xFF0000), labels, labels / 50);
  EXPECT_NEAR(inked(Gantt::barColor), bars, bars / 50);
}

TEST_F(Output, CutsWhatReachesOutOfThePrintedTimes) {
  gantt.addLink(gantt.addBar(3, 10, 25), gantt.addBar(5, 60, 70));
  layout.set(PageLayoutAttr::startTime, Gantt::secondsOf(20))
      .set(PageLayoutAttr::endTime, Gantt::secondsOf(50));
  // The margin takes 30 pixels and the table 66, so day 20 is at 96 and day 50 at 294. Day 20 is
  // where the time scale of this page starts.
  const auto at = [](int day) { return 30 + (worldX(day) - worldX(20) + worldX(0)) * 3 / 100; };
  const Picture page = previewPage(chart, 1, 1);
  const Picture::Box bar = page.boxOf(Gantt::barColor).value();
  EXPECT_NEAR(bar.left, at(20), 1);
  EXPECT_NEAR(bar.right, at(25), 2);
  EXPECT_NEAR(page.boxOf(Gantt::linkColor).value().right, at(50), 2) << "it leads on to its bar";

  const struct {
    int start, end;
    OutputStatus status;
  } refused[] = {{20, 10, OutputStatus::timesReversed},
                 {5000, 5010, OutputStatus::timesOutside},
                 {-20, -10, OutputStatus::timesOutside}};
  // The times are reversed, or lie after or before those of the chart, which has 120 days. Each
  // case has to give no pages and its own status.
  for (const auto& [start, end, status] : refused) {
    layout.set(PageLayoutAttr::startTime, Gantt::secondsOf(start))
        .set(PageLayoutAttr::endTime, Gantt::secondsOf(end));
    EXPECT_EQ(chart.get(ChartAttr::pageCount), 0) << start;
    EXPECT_EQ(chart.get(ChartAttr::outputStatus), status) << start;
  }
}

// One bar ends on the first printed day and the other begins where the last one ends. Neither may
// leave even a thin edge.
TEST_F(Output, LeavesOutBarsThatOnlyTouchThePrintedTimes) {
  gantt.addBar(3, 10, 20);
  gantt.addBar(5, 50, 60);
  layout.set(PageLayoutAttr::startTime, Gantt::secondsOf(20))
      .set(PageLayoutAttr::endTime, Gantt::secondsOf(50));
  for (const PageRepeat repeat : {PageRepeat::nothing, PageRepeat::edges}) {
    layout.set(PageLayoutAttr::repeat, repeat);
    EXPECT_EQ(previewPage(chart, 1, 1).count(Gantt::barColor), 0);
  }
}

TEST_F(Output, DrawsALinkOnEachPageThatItCrosses) {
  gantt.addLink(gantt.addBar(3, 1, 5), gantt.addBar(55, 110, 115));
  layout.set(PageLayoutAttr::repeat, PageRepeat::edges);
  int pagesWithLink = 0;
  for (const auto& [row, column] : {Pages(1, 1), Pages(1, 2), Pages(2, 1), Pages(2, 2)}) {
    pagesWithLink += previewPage(chart, row, column).count(Gantt::linkColor) > 0;
  }
  // The link leaves the first page for the fourth and crosses one of the two between them,
  // depending on its route.
  EXPECT_EQ(pagesWithLink, 3);
}

TEST_F(Output, CutsAPackedRowBetweenItsBars) {
  constexpr int bars = 100;
  for (int i = 0; i < bars; ++i) gantt.addBar(2, 1, 20);
  // The bars have the same times, so each gets a sub-row of its own and the row becomes higher
  // than a page.
  band(Gantt::timeColumn, 2).set(BandAttr::packRow, RowPacking::pack);
  layout.set(PageLayoutAttr::repeat, PageRepeat::edges);
  const auto before = bandSpans();

  int seen = 0;
  for (int row = 1; row <= pages().first; ++row) {
    const Picture page = previewPage(chart, row, 1);
    for (int y = 1; y < 891; ++y) {
      // Counts the upper edges of bars down one column of pixels that all the bars cross. A bar
      // divided between two pages would be counted twice, and a lost one not at all.
      seen += page.rgbAt(150, y) == Gantt::barColor && page.rgbAt(150, y - 1) != Gantt::barColor;
    }
  }
  EXPECT_EQ(seen, bars);
  output().endOutput();
  EXPECT_EQ(bandSpans(), before);
}

TEST_F(Output, LetsTheChartChangeWhileAPageIsShown) {
  const auto bars = addStaircase(gantt, days);
  layout.set(PageLayoutAttr::repeat, PageRepeat::edges).set(PageLayoutAttr::padsPages, true);
  const int height = chart.get(ChartAttr::height);
  // Begins the output and leaves it active, so the bars and the link below change while the chart
  // is laid out for paper.
  previewPage(chart, 2, 2);
  check(bars[45].remove());
  check(bars[3].remove());
  gantt.addLink(gantt.addBar(50, 100, 101), bars[0]);
  previewPage(chart, 1, 2);
  previewPage(chart, 2, 1);
  output().endOutput();
  EXPECT_EQ(chart.get(ChartAttr::height), height);
}

TEST_F(Output, KeepsTimesThatAreSetWhileItIsActive) {
  layout.set(PageLayoutAttr::repeat, PageRepeat::edges);
  previewPage(chart, 1, 2);
  band(Gantt::timeColumn, 2).set(BandAttr::endTime, Gantt::textOf(110));
  gantt.paint();
  EXPECT_EQ(chart.get(ChartAttr::startTime), Gantt::secondsOf(0));
  // The page on show starts at a later day. Ending the output has to bring back the old start but
  // must not overwrite the end that was set in the meantime.
  EXPECT_EQ(chart.get(ChartAttr::endTime), Gantt::secondsOf(110));
}

TEST_F(Output, LeavesNoTraceInASavedProject) {
  const std::u16string file = (folder / "project").u16string();
  const int width = chart.get(ChartAttr::width);
  layout.set(PageLayoutAttr::repeat, PageRepeat::edges).set(PageLayoutAttr::tableColumns, 0);
  // The chart is saved while this page is laid out without its table. The loaded width shows that
  // the file has the chart's own layout.
  previewPage(chart, 2, 2);
  check(ycSaveProject(gantt.client, gantt.project, file.c_str()));

  Handle project = 0, loaded = 0;
  int32_t id = 1;
  check(ycLoadProject(gantt.client, file.c_str(), 0, &project));
  check(ycGetHandleFromSystem(gantt.client, project, int(ObjectType::chart), &id, &loaded));
  EXPECT_EQ(gantt.client.object<ChartAttr>(loaded).get(ChartAttr::width), width);
}

TEST_F(Output, IsBegunAnewByANewPreviewButNotByItsRepaints) {
  EXPECT_EQ(pages(), Pages(2, 2));
  band(1, 3).set(BandAttr::rowHeight, 20000);
  const auto preview = chart.create<ViewAttr>(ViewKind::preview);
  check(ycResizeView(gantt.client, preview, 0, 0, 210, 297));
  preview.set(ViewAttr::pageRow, 1).set(ViewAttr::pageColumn, 1);
  const Picture first(gantt.client, preview, 210, 297);
  // The rows are now about 60000 high and need three pages of 27700, which the new preview has
  // taken into account.
  EXPECT_EQ(pages(), Pages(3, 2));

  // Holding a reference keeps this canvas alive, so a new one cannot come to lie at the same
  // address and pass for it below.
  const foundation::Ref<canvas::KlCanvas> canvas = output().getCanvas();
  EXPECT_TRUE(Picture(gantt.client, preview, 210, 297) == first);
  EXPECT_EQ(output().getCanvas(), canvas.get());
}

TEST_F(Output, SearchesFurtherDownWhenRepackedRowsNeedMoreRoom) {
  // On the narrow scale of the page the symbols lie below each other.
  const auto symbol =
      newLayer(gantt, LayerKind::symbol, Gantt::lineColor).set(LayerAttr::height, 3000);
  for (int day = 10; day < 100; day += 15) {
    gantt.addBar(2, day, day).set(ChartNodeAttr::addLayer, symbol);
  }
  band(Gantt::timeColumn, 2).set(BandAttr::packRow, RowPacking::pack);
  // With the other rows nearly flat, the height of the chart depends on the packed row.
  for (int row = 3; row <= gantt.rows + 1; ++row) band(1, row).set(BandAttr::rowHeight, 10);
  layout.set(PageLayoutAttr::fitsToPages, true).set(PageLayoutAttr::fitsTimeScale, true);
  const int asOnScreen = chart.get(ChartAttr::outputZoom);

  layout.set(PageLayoutAttr::repacksRows, true);
  EXPECT_EQ(pages(), Pages(1, 1));
  // On the screen the symbols are 15 * 220 = 3300 apart and 3000 high, so they fit side by side.
  // On the narrower scale they overlap, the row grows, and a smaller zoom is needed to keep to one
  // page.
  EXPECT_LT(chart.get(ChartAttr::outputZoom), asOnScreen * 8 / 10);
}

TEST_F(Output, CannotLoseItsChartToACallback) {
  // Tries to remove the chart in the midst of its export. An answer other than stillInUse would
  // cancel the export, so its success proves that each attempt was refused.
  const auto remove = +[](int32_t, int32_t, int64_t data) -> int32_t {
    return reinterpret_cast<const AnyObject*>(data)->remove() != Result::stillInUse;
  };
  check(ycSetClientPtrAttr(gantt.client, gantt.client, ClientAttr::cancelPageCallback,
                           reinterpret_cast<int64_t>(remove)));
  check(ycSetClientPtrAttr(gantt.client, gantt.client, ClientAttr::cancelPageData,
                           reinterpret_cast<int64_t>(&chart)));
  EXPECT_EQ(exportPages(), Result::ok);
  EXPECT_EQ(folder.names().size(), 4);
}

TEST_F(Output, ShowsAFreeContainerOnItsPageAlone) {
  const auto box = addTitle(gantt, BorderSide::top, u"Note");
  // The title was placed on a border when it was made. It is taken off there, so that its colour
  // can come from the container alone.
  chart.set(ChartAttr::clearBorders);
  const auto container = chart.create<ContainerAttr>(ContainerKind::rectangle);
  container.set(ContainerAttr::object, box);
  check(ycSetOCValues(gantt.client, container, int(ContainerValues::world), worldX(100),
                      worldMiddleOf(55), 3000, 500));
  check(ycInsertOC(gantt.client, container));
  layout.set(PageLayoutAttr::repeat, PageRepeat::edges);
  for (const auto& [row, column] : {Pages(1, 1), Pages(2, 2), Pages(1, 2), Pages(2, 1)}) {
    EXPECT_EQ(previewPage(chart, row, column).count(kTitleColor) > 0, row == 2 && column == 2);
  }
}

TEST_F(Output, LaysTheBackgroundGraphicUnderItsRectangle) {
  platform::Bitmap plain(8, 8, platform::Bitmap::Format::rgb);
  plain.clear(0xFF000000 | kTitleColor);
  platform::saveImage(plain, platform::ImageKind::png, folder / "plain.png");
  const auto graphic = gantt.project.create<GraphicAttr>();
  graphic.set(GraphicAttr::fileName, (folder / "plain.png").u16string());
  const auto place = chart.create<RectAttr>();
  gantt.client.engineObject<engine::YcRect>(place).setRect({5000, 5000, 15000, 10000});
  chart.set(ChartAttr::backgroundGraphic, graphic).set(ChartAttr::backgroundRect, place);

  const Picture::Box shown = previewPage(chart, 1, 1).boxOf(kTitleColor).value();
  // The left edge is at (1000 + 5000) * 3 / 100 = 180 pixels, the lower one at (1000 + 10000) * 3
  // / 100 = 330.
  EXPECT_NEAR(shown.left, 180, 20);  // its edges are smoothed
  EXPECT_NEAR(shown.bottom, 330, 20);
  EXPECT_EQ(previewPage(chart, 2, 1).count(kTitleColor), 0);
}

TEST_F(Output, FillsAPictureWithASection) {
  gantt.addBar(30, 50, 60);
  const auto section = chart.create<RectAttr>();
  gantt.client.engineObject<engine::YcRect>(section).setRect(
      {worldX(50), worldMiddleOf(30) - 500, worldX(70), worldMiddleOf(30) + 500});
  layout.set(PageLayoutAttr::printSection, section);
  const Picture::Box bar = previewPage(chart, 1, 1).boxOf(Gantt::barColor).value();
  EXPECT_NEAR(bar.left, 30, 2);
  // The section has 20 days and the bar the first 10 of them. The page is 570 pixels wide inside
  // its margins, so the bar ends at 30 + 285.
  EXPECT_NEAR(bar.right, 315, 2);
}

TEST_F(Output, GoesIntoEveryKindOfFile) {
  addStaircase(gantt, days);
  using namespace canvas;
  for (const OutputType type : {printerOutput, epsOutput, placeableWmfOutput, zmfOutput, jpegOutput,
                                bmpOutput, emfOutput, emfPlusOutput}) {
    const std::filesystem::path file = folder / ("chart." + std::to_string(type));
    layout.set(PageLayoutAttr::outputType, type).set(PageLayoutAttr::outputFile, file.u16string());
    EXPECT_EQ(ycPrintChart(gantt.client, chart, layout, nullptr), Result::ok) << type;
    // The size tells a file with the drawing in it from one that has little more than a header.
    EXPECT_GT(folder.read(file.filename()).size(), 2000) << type;
  }
}

TEST_F(Output, WritesTheChosenPages) {
  gantt.addBar(3, 1, 5);
  gantt.addBar(55, 1, 5);
  const auto written = [&](const int32_t* ranges = nullptr) {
    // Empties the folder first, so that only the pages of this export are counted.
    for (const std::string& name : folder.names()) std::filesystem::remove(folder / name);
    EXPECT_EQ(exportPages(ranges), Result::ok);
    return folder.names().size();
  };
  EXPECT_EQ(written(), 4);
  // Pairs of first and last page, ended by two zeros. The last page may lie beyond the end: 3 to
  // 99 gives pages 3 and 4, so three are written with page 1.
  const int32_t ranges[] = {1, 1, 3, 99, 0, 0};
  EXPECT_EQ(written(ranges), 3);
  const int32_t withoutSign[] = {-1, 1, 3, -1, 0, 0};
  EXPECT_EQ(written(withoutSign), 2);
  layout.set(PageLayoutAttr::firstPageColumn, 2);
  EXPECT_EQ(written(), 2);
  layout.set(PageLayoutAttr::firstPageColumn, 1)
      .set(PageLayoutAttr::repeat, PageRepeat::edges)
      .set(PageLayoutAttr::emptyPages, EmptyPages::skipped);
  // Both bars lie in the first days, so the two pages on the right hold nothing but repeated edges
  // and count as empty.
  EXPECT_EQ(written(), 2);
}

TEST_F(Output, FailsWhenItsFileCannotBeWritten) {
  layout.set(PageLayoutAttr::outputType, canvas::pngOutput)
      .set(PageLayoutAttr::outputFile, (folder / "missing" / "chart.png").u16string());
  EXPECT_NE(ycPrintChart(gantt.client, chart, layout, nullptr), Result::ok);
  EXPECT_NE(chart.get(ChartAttr::outputStatus), OutputStatus::ok);
  // The failure has ended the output, and reading the status does not begin it again.
  EXPECT_FALSE(output().isActive());
}

TEST_F(Output, AsksBeforeEachPageAndSurvivesRepaintsMeanwhile) {
  struct Watcher {
    const Gantt& gantt;
    int cancelAt;
    std::vector<int> asked = {};
  };
  const auto ask = +[](int32_t page, int32_t, int64_t data) -> int32_t {
    Watcher& watcher = *reinterpret_cast<Watcher*>(data);
    watcher.asked.push_back(page);
    // Painting the screen would normally end an output. During an export it must leave the
    // remaining pages intact.
    watcher.gantt.paint();
    return page == watcher.cancelAt;
  };
  Watcher watcher{gantt, -1};
  const auto give = [&](int32_t name, auto* pointer) {
    check(ycSetClientPtrAttr(gantt.client, gantt.client, name, reinterpret_cast<int64_t>(pointer)));
  };
  give(ClientAttr::cancelPageCallback, ask);
  give(ClientAttr::cancelPageData, &watcher);
  layout.set(PageLayoutAttr::repeat, PageRepeat::edges);
  EXPECT_EQ(exportPages(), Result::ok);
  // The callback is asked with 0 before the first page and after the last, and with the number of
  // each page in between.
  EXPECT_EQ(watcher.asked, (std::vector{0, 1, 2, 3, 4, 0}));
  EXPECT_EQ(folder.names().size(), 4);

  watcher.asked.clear();
  watcher.cancelAt = 2;
  EXPECT_EQ(exportPages(), Result::cancelled);
  // The closing call with 0 comes even after page 2 was refused.
  EXPECT_EQ(watcher.asked, (std::vector{0, 1, 2, 0}));
  EXPECT_FALSE(output().isActive());
}

TEST_F(Output, FillsInTheTextsOfAPage) {
  engine::YcChart& engineChart = barChartOf(gantt);
  layout.set(PageLayoutAttr::showsPageNumbers, true)
      .set(PageLayoutAttr::showsDescription, true)
      .set(PageLayoutAttr::description, u"{PAGE}/{NUMPAGES} {ROW}{COLUMN} {PAGEVAR1}{PAGEVAR}{X}");
  previewPage(chart, 2, 1);
  engineChart.setTargetText(1, u"{PAGEVAR1}", 7);
  // Page 2, 1 is the third of four. The text given for the variable is spelt like a placeholder
  // and must come out as it stands, without being filled in again; {PAGEVAR} and {X} stay as
  // written too.
  EXPECT_EQ(engine::pageLineOf(engineChart).text().view(), u"2.1 3/4 21 {PAGEVAR1}{PAGEVAR}{X}");

  const int footer = engine::reservedPageMargins(engineChart).bottom;
  layout.set(PageLayoutAttr::titleText, u"Title").set(PageLayoutAttr::foldingMarks, 'A');
  const auto reserved = engine::reservedPageMargins(engineChart);
  EXPECT_EQ(reserved.left, 2500);
  EXPECT_EQ(reserved.top, 500 + footer);
}

TEST_F(Output, RestartsForEachChartOfALayoutAndEndsWithIt) {
  const auto other = gantt.project.create<ChartAttr>(ChartKind::bar);
  other.set(ChartAttr::pageLayout, layout);
  EXPECT_EQ(other.get(ChartAttr::pageCount), 1);
  EXPECT_EQ(pages(), Pages(2, 2));
  layout.set(PageLayoutAttr::zoomPercent, 25);
  // Both charts share the layout, so a change of its zoom must restart the output of each, with a
  // canvas at the new scale.
  for (const Handle each : {chart.handle, other.handle}) {
    const engine::ChartOutput& output = gantt.client.engineObject<engine::YcChart>(each).output();
    ASSERT_TRUE(output.isActive());
    EXPECT_EQ(output.getCanvas()->getZoom(), 0.25);
  }
  // Even a refused removal ends the output. The layout can go only when no chart uses it any more.
  EXPECT_EQ(layout.remove(), Result::stillInUse);
  EXPECT_FALSE(output().isActive());
  chart.set(ChartAttr::pageLayout, 0);
  check(other.remove());
  EXPECT_EQ(layout.remove(), Result::ok);
}

TEST_F(Output, PrintsTheChildrenOfAParentBelowEachOther) {
  gantt.addBar(2, 0, 10);
  const auto upper = gantt.project.create<ChartAttr>(ChartKind::bar);
  check(ycInsertBand(gantt.client, upper, int(BandKind::row), int(Placement::atEnd), 0));
  const auto parent = gantt.project.create<ChartAttr>(ChartKind::parent);
  parent.set(ChartAttr::addChild, upper).set(ChartAttr::addChild, chart);
  newPageLayout(parent).set(PageLayoutAttr::alignment, NinePoint::topLeft);

  const auto topOfBar = [&](int spacing) {
    parent.set(ChartAttr::childSpacing, spacing);
    // Ends the parent's output, so that the page is laid out anew with the spacing just set.
    gantt.client.engineObject<engine::YcChart>(parent).output().endOutput();
    EXPECT_EQ(parent.get(ChartAttr::height),
              upper.get(ChartAttr::height) + spacing + chart.get(ChartAttr::height));
    return previewPage(parent, 1, 1).boxOf(Gantt::barColor).value().top;
  };
  // The spacing of 5000 moves the lower chart down by 5000 * 3 / 100 = 150 pixels.
  EXPECT_NEAR(topOfBar(5000) - topOfBar(0), 150, 1);
  // Previewing the parent has begun an output for the child as well, which the removal of the
  // parent has to end further down.
  EXPECT_TRUE(output().isActive());

  const int top = topOfBar(0);
  const auto outer = gantt.project.create<ChartAttr>(ChartKind::parent);
  outer.set(ChartAttr::addChild, parent);
  newPageLayout(outer).set(PageLayoutAttr::alignment, NinePoint::topLeft);
  // Another parent around the first adds no offset of its own.
  EXPECT_EQ(previewPage(outer, 1, 1).boxOf(Gantt::barColor).value().top, top);

  check(upper.remove());
  EXPECT_EQ(parent.get(ChartAttr::firstChild), chart.handle);
  check(parent.remove());
  EXPECT_FALSE(output().isActive());
}

}  // namespace
}  // namespace support
