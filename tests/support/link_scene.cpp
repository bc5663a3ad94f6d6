/*
 * Sets up a bar chart whose sizes make world coordinates easy to foresee, adds bars and links to
 * it, and reads back the routes. A link joins two handles and is routed as soon as it is made, so
 * its path and the link bands can be read straight after.
 */
#include "support/link_scene.h"


#include "engine/core/chart/chart.h"
#include "engine/core/project/project_link.h"
#include "engine/raster/raster.h"

namespace support {
namespace {

// Counts the band itself, as 1 or 0, and then what is nested in it at any depth.
int countLinkBandsIn(const engine::YcBand& band) {
  int count = band.is(engine::BandType::link);
  for (const auto& subBand : band.subBands()) count += countLinkBandsIn(*subBand);
  return count;
}

}  // namespace

LinkScene::LinkScene(int lanes, int days) : Gantt(lanes, days), line_(look(linkColor)) {
  line_.set(HighlightAttr::fillColor, Color::white);  // of annotations
  layer.set(LayerAttr::height, 300);
  chart.set(ChartAttr::layoutOn, false);
  for (int row = scaleRow; row <= scaleRow + lanes; ++row) {
    const auto position = cell(tableColumn, row);
    // The scale row is 996 high, which with the 4 above it puts the first lane at y = 1000; the
    // others follow 700 apart. Emptied rows must stay, as they get their heights before any bar is
    // in them.
    position.as<BandAttr>()
        .set(BandAttr::rowHeight, row == scaleRow ? 1000 - corner.y : 700)
        .set(BandAttr::deleteEmptiedRow, false);
    check(position.remove());
  }
  chart.set(ChartAttr::layoutOn, true);
}

Object<NodeAttr> LinkScene::bar(int lane, int32_t x1, int32_t x2) const {
  return addBar(scaleRow + lane, dayAt(x1), dayAt(x2));
}

void LinkScene::moveBar(const Object<NodeAttr>& bar, int32_t x1, int32_t x2) const {
  // The bar gets a new record; its links are not routed again here.
  bar.set(NodeAttr::dataContainer, record(dayAt(x1), dayAt(x2)));
}

Object<LinkAttr> LinkScene::link(Handle from, Handle to, RoutingKind kind, int32_t startPort,
                                 int32_t endPort) const {
  const auto link = project.create<LinkAttr>(LinkKind::inNet)
                        .set(LinkAttr::predecessor, from)
                        .set(LinkAttr::successor, to)
                        .in(chart)
                        .set(ChartLinkAttr::routingKind, kind)
                        .set(ChartLinkAttr::startPort, startPort)
                        .set(ChartLinkAttr::endPort, endPort)
                        .set(ChartLinkAttr::endSymbol, arrow)
                        .set(ChartLinkAttr::addHilite, line_);
  check(ycRouteLink(client, chart, link, 0));
  return link;
}

Path LinkScene::pathOf(Handle link) const { return pathOfLink(client, chart, link); }

Path pathOfLink(YcClientId client, Handle chart, Handle link) {
  Path path;
  canvas::PointWd point;
  for (PathStep step = PathStep::first;; step = PathStep::next) {
    check(ycGetLinkCoord(client, chart, link, static_cast<int>(step), &point.x, &point.y));
    // The engine marks the end of a path with (-1, -1), so a link that answers this at the first
    // step has an empty path.
    if (point == canvas::PointWd{-1, -1}) return path;
    path.push_back(point);
  }
}

engine::YcChartLink& LinkScene::chartLinkOf(Handle link) const {
  return client.engineObject<engine::YcProjectLink>(link).getChartLink(
      client.engineObject<engine::YcChart>(chart));
}

int LinkScene::countLinkBands() const {
  int count = 0;
  for (const engine::Axis axis : engine::bothAxes) {
    for (const auto* band : client.engineObject<engine::YcChart>(chart).getRaster().bands(axis)) {
      count += countLinkBandsIn(*band);
    }
  }
  return count;
}

}  // namespace support
