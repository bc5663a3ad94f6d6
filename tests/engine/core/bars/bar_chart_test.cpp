/*
 * These tests change charts through public handles, attributes and C-style calls, then read the
 * results from the engine objects behind them. Each test builds its own Gantt, and barChartOf and
 * barNodeOf lead from its handles to the object under test. Settings such as the overlap layer or
 * the level field come before the rows or queries that depend on them. The last test ends in
 * pixels: it draws a chart and its reloaded copy and compares the two pictures.
 */
#include <gtest/gtest.h>

#include "engine/core/bars/tree_lines.h"
#include "engine/core/chart/chart_system.h"
#include "engine/layers/overlap.h"
#include "engine/raster/raster.h"
#include "scratch_folder.h"
#include "support/bars.h"

namespace engine {
namespace {

using namespace support;

// Expected values are radius, track width and symbol size, in that order. Right-angled corners
// give radius 0 even though 90 is set. A symbol size of 100 is kept, but 900 comes out as 400,
// twice the resolved width of 200, just as the default 240 is twice 120.
TEST(BarChart, ResolvesTheMeasuresOfLinks) {
  const struct {
    LinkCorners corners;
    int32_t radius, width, symbol;
    std::array<int32_t, 3> resolved;
  } cases[] = {
      {LinkCorners::byDefault, -1, -1, -1, {60, 120, 240}},
      {LinkCorners::rightAngled, 90, -1, -1, {0, 120, 240}},
      {LinkCorners::rounded, -2, -1, 100, {150, 120, 100}},
      {LinkCorners::rounded, 100, 50, 900, {100, 200, 400}},
  };
  const Gantt gantt;
  YcBarChart& chart = barChartOf(gantt);
  // One chart serves all cases, so each pass sets all four settings and nothing carries over from
  // the case before.
  for (const auto& c : cases) {
    chart.settings.links.corners = c.corners;
    chart.settings.links.cornerRadius = c.radius;
    chart.settings.links.trackWidth = c.width;
    chart.settings.links.portSymbolSize = c.symbol;
    EXPECT_EQ((std::array{chart.getLinkCornerRadius(), chart.getLinkTrackWidth(),
                          chart.getPortSymbolSize()}),
              c.resolved);
  }
}

TEST(BarChart, GivesNewRowsAnOverlapBar) {
  const Gantt gantt;
  YcBarChart& chart = barChartOf(gantt);
  // The layer has to be set before the row is inserted, because the test expects the bar to be
  // there as soon as the row exists.
  chart.setOverlapLayerDef(&gantt.client.engineObject<YcLayerDef>(gantt.layer));
  check(ycInsertBand(gantt.client, gantt.chart, int(BandKind::row), int(Placement::atEnd), 0));
  YcBand& row = *chart.getRaster().getLastBand(Axis::row, BandType::content);
  EXPECT_TRUE(chart.getOverlapBar(row));
  // The overlap bar is the new row's only object; the column created below gets none, even with
  // the layer set.
  EXPECT_EQ(row.getObjectCount(), 1);
  EXPECT_EQ(chart.createBand(Axis::column, Placement::atEnd, nullptr)->getObjectCount(), 0);
}

TEST(BarChart, TracesTreeLinesPastRowsWithoutALevel) {
  const Gantt gantt(5);
  constexpr int levelEntry = 3;
  // The level field names the data entry that holds a row's level, so the loop below must write to
  // the same entry, 3.
  gantt.tableFormat.field(u"00")
      .set(FieldAttr::levelField, levelEntry)
      .set(FieldAttr::showsTree, true);
  // Row 4 is left out on purpose and so has no level. The first element spells out std::pair
  // because the bare braces after it give the compiler no type to deduce.
  for (const auto& [row, level] : {std::pair(2, 0), {3, 1}, {5, 1}, {6, 0}}) {
    const Handle data = gantt.addTableRow(row, u"Task").get(BoxAttr::dataContainer);
    gantt.client.engineObject<YcStoredDC>(data).setLongValue(levelEntry, level);
  }
  YcBarChart& chart = barChartOf(gantt);
  const YcBand& column = *chart.getRaster().getBandByNo(Axis::column, Gantt::tableColumn);
  // Band numbers run one ahead of the row numbers used here, which is why the first row with a
  // level, row 2, is expected as 3.
  const auto row = [&](int number) -> YcBand& {
    return *chart.getRaster().getBandByNo(Axis::row, number + 1);
  };
  TreeLines& lines = chart.treeLines();
  EXPECT_EQ(lines.getFirstRowNumber(column), 3);
  EXPECT_EQ(TreeLines::getTreeLevel(column, row(4)), -1);
  // The search from row 3 skips row 4 and finds level 1 in row 5, so the level 1 line also runs on
  // past the gap. After row 5 comes row 6 with level 0, which ends level 1 but continues level 0.
  EXPECT_EQ(lines.getNextTreeLevel(column, row(3)), 1);
  EXPECT_TRUE(lines.getTreeLineState(column, row(3), 1));
  EXPECT_TRUE(lines.getTreeLineState(column, row(5), 0));
  EXPECT_FALSE(lines.getTreeLineState(column, row(5), 1));
  EXPECT_FALSE(lines.getTreeLineState(column, row(6), 0));
}

TEST(BarNode, CopiesItsLayersOnlyWithinItsChart) {
  const Gantt gantt;
  const auto source = gantt.addBar(2, 1, 5).set(NodeAttr::timeUnit, TimeUnit::hour);
  source.set(ChartNodeAttr::addHilite, gantt.look(0xFF0000))
      .set(ChartNodeAttr::markType, MarkType::frame);
  const YcBarNode& from = barNodeOf(gantt, source);
  YcBarNode& near = barNodeOf(gantt, gantt.project.create<NodeAttr>(NodeKind::standard));
  // Within one chart the copy refers to the same layer and the same highlight as its source.
  from.copyAttributesTo(near, nullptr);
  EXPECT_EQ(near.getFirstLayerDef()->getHandle(), gantt.layer);
  EXPECT_EQ(near.getHilite(), from.getHilite());

  const Gantt other;
  YcBarNode& far = barNodeOf(other, other.addBar(2, 1, 5));
  from.copyAttributesTo(far, nullptr);
  // Layers and highlights belong to a chart, so a node of another chart gets neither. Plain values
  // such as the time unit and the mark type still cross over.
  EXPECT_EQ(far.getFirstLayerDef(), nullptr);
  EXPECT_TRUE(far.getHilite()->isDefault());
  EXPECT_EQ(far.getBar().getTimeUnit(), TimeUnit::hour);
  EXPECT_EQ(far.getMarkType(), MarkType::frame);
}

TEST(BarChart, LooksTheSameAfterSavingAndLoading) {
  const Gantt gantt;
  gantt.layer.set(LayerAttr::labelFormat, newLabel(gantt, u"[[%a]]$b"))
      .set(LayerAttr::roundCorners, RoundCorners::all)
      .set(LayerAttr::cornerRadius, 60)
      .set(LayerAttr::continuationSymbols, Continuation::on);
  const auto summary = newLayer(gantt, LayerKind::rectangle, 0x101010)
                           .set(LayerAttr::shape, LayerShape::summaryBar3)
                           .set(LayerAttr::verticalOffset, -150);
  const auto symbol =
      newLayer(gantt, LayerKind::symbol, 0xC00000).set(LayerAttr::drawingPriority, 4);
  // Both bars of row 2 cover 5 to 9, which gives the packing set below something to separate. In
  // row 3 the bars share 6 to 8, where the overlap layer applies.
  const auto first = gantt.addBar(2, -2, 9, u"One").set(NodeAttr::calendar, newWorkWeek(gantt));
  const auto second = gantt.addBar(2, 5, 12, u"Two").set(ChartNodeAttr::addLayer, summary);
  gantt.addBar(3, 2, 8, u"Three")
      .set(ChartNodeAttr::addLayer, symbol)
      .set(ChartNodeAttr::addLayer, summary);
  gantt.addBar(3, 6, 10).set(ChartNodeAttr::markLayer, gantt.layer);
  gantt.addLink(first, second);
  gantt.cell(Gantt::timeColumn, 2).as<BandAttr>().set(BandAttr::packRow, RowPacking::pack);
  gantt.cell(Gantt::timeColumn, 3).as<BandAttr>().set(BandAttr::overlapLayer, summary);

  const ScratchFolder folder;
  const std::u16string file = (folder / "bars.prj").u16string();
  check(ycSaveProject(gantt.client, gantt.project, file.c_str()));
  Handle project = 0;
  check(ycLoadProject(gantt.client, file.c_str(), 0, &project));
  // The project is loaded into the same client, so both charts exist side by side; the loaded one
  // is taken from the end of the list.
  YcChart& loaded = *YcChartSystem::of(&gantt.client.system()).getCharts().back();
  // A picture could still match if a loaded layer pointed back to the first chart, so the owner is
  // checked separately.
  EXPECT_EQ(loaded.objectsOf<YcLayerDef>().at(0)->getChart(), &loaded);

  // Each chart gets a fresh view with no window and the same 500 by 300 size, so a difference in
  // the pictures can only come from the charts.
  const auto pictureOf = [&client = gantt.client](Handle chart) {
    const auto view = client.object<ChartAttr>(chart).create<ViewAttr>(ViewKind::chart);
    check(ycSetViewPtrAttr(client, view, ViewAttr::window, kNoWindow));
    check(ycResizeView(client, view, 0, 0, 500, 300));
    return Picture(client, view, 500, 300);
  };
  EXPECT_TRUE(pictureOf(loaded.getHandle()) == pictureOf(gantt.chart));
}

}  // namespace
}  // namespace engine
