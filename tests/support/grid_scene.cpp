/*
 * Sets up a grid of 5 × 5 bands in which tests place nodes by hand. Project, view and formats are
 * made through the client's interface, while chart, bands and nodes are engine objects made
 * directly. The chart is entered in the project and then wrapped in a handle, so that both ways
 * reach the same one.
 */
#include "support/grid_scene.h"

#include "engine/core/chart/chart_system.h"
#include "engine/core/handles.h"
#include "engine/core/project/project.h"
#include "engine/formats/format.h"
#include "engine/raster/areas/cell.h"
#include "engine/raster/areas/rank_border_box.h"
#include "engine/raster/raster.h"
#include "vocabulary/field.h"
#include "vocabulary/position.h"
#include "vocabulary/view.h"

namespace support {

using namespace engine;

GridScene::Chart::Chart(KlSystem* system) : YcChart(system) {}
GridScene::Chart::~Chart() noexcept = default;

// Runs while the members are being made, so client and project must be declared before chart. The
// default is set first, ahead of the chart's making.
GridScene::Chart& GridScene::makeChart() const {
  YcChartSystem::of(&client.system()).defaults.dropsLeastHalfWidth = true;
  const auto made = make<Chart>(&client.system());
  enter(client.engineObject<YcProject>(project), *made);
  return *made;
}

GridScene::GridScene()
    : project(client.create<ProjectAttr>()),
      chart(makeChart()),
      handle(client.object<ChartAttr>(chart.getHandle())),
      view_(handle.create<ViewAttr>(ViewKind::chart)) {
  YcRaster& raster = chart.getRaster();
  // rows and columns hold plain pointers to the bands, so a band must stay when its last cell
  // leaves.
  raster.deleteEmptiedBands = {false, false};
  for (int i = 0; i < 5; ++i) {
    for (const Axis axis : bothAxes) {
      YcBand* const band = chart.createBand(axis, Placement::atEnd, nullptr);
      band->setWidth(1000);
      raster.updateBandWidth(band);
      (axis == Axis::row ? rows : columns).push_back(band);
    }
  }
  check(ycSetViewPtrAttr(client, view_, ViewAttr::window, kNoWindow));
  check(ycResizeView(client, view_, 0, 0, 300, 300));
  const auto corner = handle.create<PositionAttr>(PositionKind::cell);
  check(ycSetPosition(client, 0, corner, static_cast<int>(Coordinates::world), 0, 0));
  // At 22 units a pixel, the 300 pixels show 6600 units, more than the 5000 of the grid.
  view_.set(ViewAttr::startAt, corner).set(ViewAttr::zoomTo, kFullZoom);
}

YcFormat& GridScene::format(FormatKind kind, int32_t width, int32_t height) const {
  const auto made = handle.create<FormatAttr>(kind).set(FormatAttr::layoutDefinition, u"[[$00]]");
  const auto field = made.field(u"00").set(FieldAttr::allMargins, 0).set(FieldAttr::fontSize, 1);
  if (kind != FormatKind::table) made.set(FormatAttr::allMargins, 0);
  field.set(FieldAttr::dataField, 0).set(FieldAttr::width, width);
  // Must come last: the height is measured with the margins at 0, and the top margin makes up the
  // rest. If 30 are measured and 200 wanted, it becomes 170.
  field.set(FieldAttr::topMargin, height - made.get(FormatAttr::totalHeight));
  return client.engineObject<YcFormat>(made);
}

// Row and column count from 0 to 4 and aren't checked. nodes_ keeps the node alive, so the
// reference holds as long as the scene.
YcStructNode& GridScene::addNode(int row, int column) {
  YcStructNode& node = *nodes_.emplace_back(make<YcStructNode>(&chart));
  const auto cell = make<YcCell>(&client.system());
  cell->setFormat(&format(FormatKind::node, 400, 200));
  node.setCompoundObject(cell.get());
  chart.getRaster().insertGraphObject(*cell, columns[column]);
  chart.getRaster().insertGraphObject(*cell, rows[row]);
  return node;
}

}  // namespace support
