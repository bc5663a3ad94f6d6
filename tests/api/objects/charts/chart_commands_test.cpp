/*
 * Drives the chart and view calls of the C interface on a small Gantt chart that each test builds
 * afresh. A test changes the chart through attribute objects or yc calls and then checks result
 * codes, attributes read back, or pixels that were painted. Refusals are checked beside the
 * successes, so the exact result code is part of what is fixed here.
 */
#include <gtest/gtest.h>

#include "platform/ui/window.h"
#include "scratch_folder.h"
#include "support/gantt.h"
#include "vocabulary/page_layout.h"
#include "vocabulary/scrolling.h"

namespace support {
namespace {

TEST(ChartCommands, MakeAndDeleteChartsAndViews) {
  const Gantt gantt;
  Object<ChartAttr> chart;
  EXPECT_EQ(gantt.project.tryCreate(5, chart), Result::unknownChartKind);
  EXPECT_EQ(gantt.chart.tryCreate(ChartKind::bar, chart), Result::wrongObject);
  // Kinds 2, 3 and 4 are kept as asked, while 0 and 9 are not refused but both give a view of kind
  // 1.
  for (const auto& [asked, made] : {std::pair(0, 1), {2, 2}, {3, 3}, {4, 4}, {9, 1}}) {
    const auto view = gantt.chart.create<ViewAttr>(asked);
    EXPECT_EQ(view.get(ViewAttr::kind), ViewKind{made});
    EXPECT_EQ(view.remove(), Result::ok);
    EXPECT_EQ(view.remove(), Result::unknownHandle);
  }

  const auto bar = gantt.addBar(2, 1, 3);
  gantt.addLink(bar, gantt.addBar(3, 5, 7));
  EXPECT_EQ(gantt.chart.remove(), Result::ok);
  // With the chart gone its view can't be repainted; the answer is wrongObject, not the
  // unknownHandle that a second remove gives above.
  EXPECT_EQ(ycRepaintView(gantt.client, gantt.view, 0, 0, 0, 0), Result::wrongObject);
  EXPECT_EQ(bar.in(0).remove(), Result::ok);
}

TEST(ChartCommands, KeepABoxFromTheNodesOfAnotherChart) {
  const Gantt gantt;
  const auto bar = gantt.addBar(2, 1, 3);
  const auto other = gantt.project.create<ChartAttr>(ChartKind::bar);
  EXPECT_EQ(bar.trySet(ChartNodeAttr::box, other.create<BoxAttr>(BoxMode::inRow)),
            Result::foreignObject);
  const auto own = gantt.addTableRow(2, u"Dig");
  EXPECT_EQ(bar.set(ChartNodeAttr::box, own).get(ChartNodeAttr::box), own.handle);
}

TEST(ChartCommands, UpdateOnlyWhatTheyAreGiven) {
  const Gantt gantt;
  const auto bar = gantt.addBar(3, 4, 8);
  const auto group = gantt.project.create<CollectionAttr>(CollectionKind::set);
  check(ycAddToCltn(gantt.client, group, bar, nullptr));
  // The project must not widen the update: the group still expects 4 to 8, the span of the bar
  // alone.
  check(ycAddToCltn(gantt.client, group, gantt.project, nullptr));
  // Handle 0 means the whole chart, hence 0 to the full width. The table cell has to end at
  // xOf(0), where the ribbon begins.
  const struct {
    Handle object;
    int left, right;
  } cases[] = {
      {bar, Gantt::xOf(4), Gantt::xOf(8)},
      {group, Gantt::xOf(4), Gantt::xOf(8)},
      {gantt.cell(Gantt::tableColumn, 2), 0, Gantt::xOf(0)},
      {gantt.ribbon, Gantt::xOf(0), Gantt::xOf(28)},
      {0, 0, gantt.width},
  };
  for (const auto& c : cases) {
    gantt.paint();
    check(ycUpdateChart(gantt.client, gantt.chart, c.object));
    EXPECT_NEAR(gantt.view.get(ViewAttr::updateLeft), c.left, 12) << &c - cases;
    EXPECT_NEAR(gantt.view.get(ViewAttr::updateRight), c.right, 12) << &c - cases;
  }
  EXPECT_EQ(ycUpdateChart(gantt.client, gantt.chart, gantt.layer), Result::unsuitableObject);
}

TEST(ChartCommands, PrintOnAPrinterWithThePageSettingsOfTheChart) {
  const ScratchFolder folder;
  const Gantt gantt(3, 200);  // 46 cm wide
  gantt.addBar(2, 1, 190);
  const auto layout = gantt.chart.create<PageLayoutAttr>();
  // With fitting off and zoom at 100 percent, the width of the chart decides how many pages it
  // takes, 3 below.
  layout.set(PageLayoutAttr::fitsToPages, false).set(PageLayoutAttr::zoomPercent, 100);
  gantt.chart.set(ChartAttr::pageLayout, layout);
  const auto printer = gantt.client.create<PrinterAttr>();
  printer.set(PrinterAttr::outputFile, (folder / "plan.pdf").u16string());

  const int32_t pages[] = {2, 5, 9, 0};
  check(ycPrintChart(gantt.client, gantt.chart, printer, nullptr, pages));
  EXPECT_EQ(gantt.chart.get(ChartAttr::pageCount), 3);
  // In a PDF the page tree carries the number of pages as /Count, so two of the three pages were
  // written.
  EXPECT_NE(folder.read("plan.pdf").find("/Count 2"), std::string::npos);
  EXPECT_EQ(printer.remove(), Result::ok);
  EXPECT_GT(gantt.paint().count(Gantt::barColor), 0);

  // The third argument takes a printer object or a small mode number: 2 is no mode, while 1 gets
  // as far as looking for the printer by name.
  EXPECT_EQ(ycPrintChart(gantt.client, gantt.chart, 2, nullptr), Result::unknownMode);
  EXPECT_EQ(ycPrintChart(gantt.client, gantt.chart, 1, u"no such printer"), Result::outputNotBegun);
}

TEST(ViewCommands, ScrollInThreeUnits) {
  const Gantt gantt(30, 70);  // 800 pixels wide
  for (const int row : {2, 3, 4}) gantt.addBar(row, 1, 2);
  check(ycResizeView(gantt.client, gantt.view, 0, 0, 200, 100));
  const auto scroll = [&](int unit, int x, int y) {
    return ycScrollView(gantt.client, gantt.view, unit, x, y);
  };
  const auto distance = [&](int unit, int axis) {
    int32_t found = -1;
    check(ycGetViewScrollDistance(gantt.client, gantt.view, unit, axis, 10, &found));
    return found;
  };
  // The view shows 200 of 800 pixels, so 10 in unit 1 stands for 10 * 800 / 200 = 40, and 10 in
  // unit 3 for a tenth of 800 = 80.
  EXPECT_NEAR(distance(1, 1), 40, 1);
  EXPECT_NEAR(distance(3, 1), 80, 3);
  // Axis 3 passes the check, yet found still reads the -1 it started with.
  EXPECT_EQ(distance(1, 3), -1);

  check(scroll(2, 0, 2));
  EXPECT_EQ(gantt.view.get(ViewAttr::top), Gantt::top + 2 * Gantt::rowHeight);
  check(scroll(3, 10, 0));
  check(scroll(1, 50, 0));
  // 110 matches 60 + 50: ten percent of the 600 pixels outside the view, then 50 single pixels.
  EXPECT_NEAR(gantt.view.get(ViewAttr::left), 110 * Gantt::pixel, Gantt::pixel);
  EXPECT_EQ(scroll(4, 1, 1), Result::notSupported);
  EXPECT_EQ(scroll(5, 1, 1), Result::unknownMode);
}

TEST(ViewCommands, FitNodesIntoAView) {
  const Gantt gantt;
  const auto group = gantt.project.create<CollectionAttr>(CollectionKind::set);
  // An empty group is no error and leaves the view at full zoom.
  check(ycFitIntoView(gantt.client, gantt.view, group));
  EXPECT_EQ(gantt.view.get(ViewAttr::zoom), kFullZoom);

  const auto bar = gantt.addBar(2, 4, 8);
  check(ycAddToCltn(gantt.client, group, bar, nullptr));
  check(ycAddToCltn(gantt.client, group, gantt.addBar(3, 10, 23), nullptr));
  check(ycFitIntoView(gantt.client, gantt.view, group));
  // The box encloses both bars, so its edges are the start of the first at 4 and the end of the
  // second at 23.
  const Picture::Box bars = gantt.paint().boxOf(Gantt::barColor).value();
  EXPECT_NEAR(bars.left, 0, 3);
  EXPECT_NEAR(bars.right, gantt.width, 3);
  EXPECT_EQ(ycFitIntoView(gantt.client, gantt.view, bar), Result::unsuitableObject);
}

TEST(ViewCommands, FindTheParentViewOfAWindow) {
  const platform::Window window({0, 0, 100, 100});
  const Gantt gantt;
  Handle project = 0, chart = 0, view = 0;
  const auto search = [&] {
    return ycGetHandlesForWindow(gantt.client, window.handle(), 0, &project, &chart, &view);
  };
  EXPECT_EQ(search(), Result::unknownView);
  const auto parent =
      gantt.chart.create<ViewAttr>(ViewKind::parent).set(ViewAttr::addChild, gantt.view);
  // Only after this call does the search succeed, and it returns the parent, not the child view.
  check(ycSetViewPtrAttr(gantt.client, parent, ViewAttr::window, window.handle()));
  check(search());
  EXPECT_EQ((std::array{project, chart, view}),
            (std::array<Handle, 3>{gantt.project, gantt.chart, parent}));
}

TEST(ViewCommands, DrawALegendNodeIntoARectangle) {
  const platform::Window window({0, 0, 100, 40});
  const Gantt gantt;
  const auto legend = gantt.project.create<NodeAttr>(NodeKind::legend).in(gantt.chart);
  legend.set(ChartNodeAttr::addLayer, gantt.layer);
  const auto view = gantt.chart.create<ViewAttr>(ViewKind::draw);
  const platform::Bitmap& bitmap = window.pixels();
  check(ycSetViewPtrAttr(gantt.client, view, ViewAttr::window, window.handle()));

  const auto rect = gantt.chart.create<RectAttr>();
  const auto corner = gantt.chart.create<PositionAttr>(PositionKind::point);
  // One position object serves both corners in turn, so each must be handed to the rectangle
  // before the next ycSetPosition overwrites it.
  check(ycSetPosition(gantt.client, view, corner, int(Coordinates::device), 50, 0));
  rect.set(RectAttr::setFirstCorner, corner);
  check(ycSetPosition(gantt.client, view, corner, int(Coordinates::device), 99, 39));
  rect.set(RectAttr::setSecondCorner, corner);

  // Drawing a bar here reports success but paints nothing at the tested pixel; the legend, given
  // the layer above, does.
  check(ycDrawGraphObjInView(gantt.client, gantt.addBar(2, 1, 2), view, rect));
  EXPECT_NE(bitmap.pixel(55, 5) & 0xFFFFFF, Gantt::barColor);
  check(ycDrawGraphObjInView(gantt.client, legend, view, rect));
  EXPECT_EQ(bitmap.pixel(55, 5) & 0xFFFFFF, Gantt::barColor);
  EXPECT_NE(bitmap.pixel(45, 5) & 0xFFFFFF, Gantt::barColor);
  EXPECT_EQ(ycDrawGraphObjInView(gantt.client, legend, gantt.view, rect), Result::wrongViewKind);
}

}  // namespace
}  // namespace support
