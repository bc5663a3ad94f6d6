/*
 * Builds a chart with one bar and one box, then checks it through a view, a scrolling pane and a
 * printed file. The fixture's constructor lays out the time scale, bands, record and layer, so
 * each test starts from a placed bar. Positions go from world coordinates to device pixels before
 * the view is asked what lies there.
 */
#include <filesystem>

#include "scratch_folder.h"
#include "wrapper/printing.h"
#include "wrapper/studio.h"

namespace wrapper {
namespace {

// One bar from the second to the fifth day, and a box beside it.
class OneBar : public Studio {
 protected:
  static constexpr uint32_t kStart = 3566073600, kDay = 86400;

  OneBar() {
    auto& axis = make<GfTimeAxis>(project);
    auto& section = make<GfSection>(project, SectionKind::time);
    section.set(SectionAttr::startTime, kStart);
    section.set(SectionAttr::timeUnit, TimeUnit::day);
    section.setBasicUnitWidth(500.5);
    EXPECT_EQ(section.getBasicUnitWidth(), 500.5);
    axis.set(AxisAttr::startTime, kStart);
    axis.set(AxisAttr::endTime, kStart + 100 * kDay);
    axis.set(AxisAttr::addSection, &section);

    // The plain column goes in first and the time column after it, which makes them columns 1 and
    // 2 for the cell positions below.
    chart.insertBand(BandKind::column, Placement::atEnd);
    GfBand time(chart, BandKind::timeColumn, Placement::atEnd);
    GfRowBand(chart, Placement::atEnd).set(BandAttr::rowHeight, 1000);
    time.set(BandAttr::timeAxis, &axis);
    time.set(BandAttr::startTime, kStart);
    time.set(BandAttr::endTime, kStart + 100 * kDay);

    auto& record = make<GfSetDataContainer>(project);
    // Fields 0 and 1 hold the bar's start and end in seconds, and the layer's date fields name
    // these same indexes. The bar runs from one to four days after kStart, so it is three days
    // long.
    record.writeSecondsEntry(0, kStart + kDay);
    record.writeSecondsEntry(1, kStart + 4 * kDay);
    layer.set(LayerAttr::startDateField, 0);
    layer.set(LayerAttr::endDateField, 1);
    layer.set(LayerAttr::height, 400);
    GfCellPosition cell(chart);
    cell.setViaBandNumbers(2, 1);
    node.setDataContainer(&record);
    node.in(chart).set(ChartNodeAttr::addLayer, &layer);
    node.in(chart).set(ChartNodeAttr::placeAt, &cell);

    auto& format = make<GfBoxFormat>(chart);
    format.set(FormatAttr::layoutDefinition, u"[[$name]]");
    box.set(BoxAttr::format, &format);
    // The same cell object is moved to column 1 for the box, after the node has been placed in
    // column 2.
    cell.setViaBandNumbers(1, 1);
    box.set(BoxAttr::placeAt, &cell);
  }

  // These initializers run before the constructor body, which already uses all three references,
  // and after the base class has built the chart and project.
  GfLayer& layer = make<GfLayer>(chart, LayerKind::rectangle);
  GfLogicNode& node = make<GfLogicNode>(project);
  GfBandBox& box = make<GfBandBox>(chart);
};

TEST_F(OneBar, IsFoundAtItsPixel) {
  GfChartView view(chart);
  view.set(ViewAttr::window, kNoWindow);
  view.resize({0, 0, 2000, 200});
  // Both value() calls throw when a coordinate is absent, so an object without a position fails
  // the test here instead of giving a false pixel.
  const auto pixelOf = [&](std::optional<Point> world) {
    GfPointPosition point(chart);
    point.setViaWorldCoordinates(world.value());
    return point.getDeviceCoordinates(view).value();
  };
  const Point onBar = pixelOf(node.getCoord(chart, BoxMeasure::center));
  EXPECT_EQ(view.identifyObject(onBar).object, &node);
  EXPECT_EQ(view.identifyLayer(onBar, LayerSearch::first, node).layer, &layer);
  // Three days at 500.5 per day make 1501.5, and the tolerance of 1 allows for rounding.
  EXPECT_NEAR(node.in(chart).get(ChartNodeAttr::layerWidth, &layer), 1501, 1);

  const Point onBox = pixelOf(box.getCoord(chart, BoxMeasure::center));
  EXPECT_EQ(view.identifyObject(onBox).type, ObjectType::box);
  EXPECT_EQ(view.identifyField(onBox, &box).field, u"name");
  // Without a box to search in, no field is found and the name stays empty.
  EXPECT_EQ(view.identifyField(onBox, nullptr).field, u"");

  GfCellPosition cell(chart);
  EXPECT_EQ(node.in(chart).fill(ChartNodeAttr::position, cell), Result::ok);
  EXPECT_EQ(cell.getBandNumbers(), (BandNumbers{2, 1}));
  EXPECT_EQ(client.getLastErrorCode(), Result::ok);
}

TEST_F(OneBar, ScrollsInAPaneThatEndsWithItsChart) {
  auto& parent = make<GfParentView>(chart);
  parent.set(ViewAttr::window, kNoWindow);
  parent.resize({0, 0, 400, 200});
  GfPane pane(chart, parent);
  GfChartView* const view = pane.getView();
  GfCellPosition first(chart);
  first.setViaBandNumbers(1, 1);
  view->set(ViewAttr::startAt, &first);
  view->set(ViewAttr::zoomTo, kFullZoom);
  // The pane reports no scroll bar until setScrollBars asks for one.
  EXPECT_FALSE(pane.getScrollBar(ScrollAxis::horizontal));
  pane.setScrollBars(HorizontalBarSide::bottom, VerticalBarSide::none, true);
  pane.setRect({0, 0, 400, 200});
  // The position is taken after the pane has its size and bars, so that only the paging can
  // account for the increase.
  const int32_t before = pane.getScrollBar(ScrollAxis::horizontal).value().position;
  EXPECT_EQ(pane.scrollByOption(PaneScroll::pageRight), Result::ok);
  EXPECT_GT(pane.getScrollBar(ScrollAxis::horizontal).value().position, before);

  // Recreating the project ends the chart beneath the pane. The view wrapper must still be
  // readable afterwards, with a zero handle, while the pane no longer returns it.
  project.recreate();
  EXPECT_EQ(view->getHandle(), 0);
  EXPECT_EQ(pane.getView(), nullptr);
  EXPECT_EQ(client.getLastErrorCode(), Result::ok);
}

TEST_F(OneBar, IsPrintedIntoAFile) {
  constexpr int kPng = 20;
  const ScratchFolder folder;
  GfPrinter printer(client);
  printer.set(PrinterAttr::outputType, kPng);
  printer.set(PrinterAttr::outputFile, (folder / "bar.png").u16string());
  EXPECT_EQ(chart.print(printer), Result::ok);
  // Only the leading PNG signature bytes are compared, not the drawing. The hex escape ends at 89
  // because P is no hex digit.
  EXPECT_TRUE(folder.read("bar.png").starts_with("\x89PNG"));
}

}  // namespace
}  // namespace wrapper
