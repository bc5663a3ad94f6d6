#include "engine/layout/bar_link_layouter.h"

#include "engine/core/bars/bar_node.h"
#include "engine/core/chart/chart.h"
#include "engine/layers/compound.h"
#include "engine/layout/link_tracks.h"
#include "engine/links/chart_link.h"
#include "engine/links/connector_route.h"
#include "engine/links/layer_port.h"
#include "engine/links/unique_section.h"
#include "engine/raster/bands/bar_bands.h"
#include "engine/raster/raster.h"

namespace engine {
namespace {

// The bands along which a link runs, from its start to its end; each crosses the one before.
using BandPath = std::vector<YcBand*>;

// One end of a link, at a bar that is to be seen.
struct Terminal {
  YcLayerPort& port;
  PointWd point;

  bool atSide() const { return !port.getCode().isTopOrBottom(); }
  int sign() const { return port.getCode().outwardSign(); }
  // From the port to where its track would lie if nothing were in the way.
  int32_t trackOffset() const {
    return atSide() ? sign() * port.getChart()->getPortSymbolSize() : 0;
  }
  int32_t trackX() const { return point.x + trackOffset(); }

  // For a line between these two heights.
  YcBand* makeTrack(int32_t y1, int32_t y2) const {
    const TrackSearch search = !atSide()    ? TrackSearch::none
                               : sign() < 0 ? TrackSearch::left
                                            : TrackSearch::right;
    return &createLinkTrack(*port.getColumn(), point.x, trackOffset(),
                            {std::min(y1, y2), std::max(y1, y2)}, search);
  }
};

std::optional<Terminal> terminalAt(YcPort& port) {
  auto* const layerPort = dynamic_cast<YcLayerPort*>(&port);
  if (!layerPort || !port.getNode()->isPlaced()) return {};
  const std::optional<PointWd> point = port.findPoint();
  if (!point) return {};
  return Terminal{*layerPort, *point};
}

// The sub-band in which links run along the edge of a row.
YcBand* ensureRowTrack(YcBand& row, int32_t y) {
  const int32_t offset = y - row.getCenter();
  for (const Ref<YcBand>& band : row.subBands()) {
    const auto* const track = dynamic_cast<const YcGraphObjBand*>(band.get());
    if (track && track->trackOffset == offset) return band.get();
  }
  const auto track = make<YcGraphObjBand>(row.getChart(), Axis::row, BandType::link);
  track->trackOffset = offset;
  row.insertSubBand(*track, Placement::atEnd);
  const int32_t half = row.getChart()->getLinkTrackWidth() / 2;
  track->setSpan({y - half, y + half});
  return track.get();
}

// With one track or none; nothing for ports that lie otherwise.
std::optional<BandPath> shortPath(const Terminal& start, const Terminal& end) {
  if (!start.atSide() || !end.atSide()) return {};
  const int sign = start.sign();
  const bool facing = sign != end.sign();
  if (start.point.y == end.point.y) {
    if (!facing || sign * (end.point.x - start.point.x) < 0) return {};
    return BandPath{&start.port.ensurePortBand()};
  }
  const bool endIsFurtherOut = sign * (end.trackX() - start.trackX()) >= 0;
  if (facing && !endIsFurtherOut) return {};
  const Terminal& turning = !facing && endIsFurtherOut ? end : start;
  return BandPath{&start.port.ensurePortBand(), turning.makeTrack(start.point.y, end.point.y),
                  &end.port.ensurePortBand()};
}

// From a track at each end to the edge of the start's row.
BandPath pathAlongRowEdge(const Terminal& start, const Terminal& end) {
  const Side edge = !start.atSide()                             ? start.port.getCode().side()
                    : end.point.y < start.point.y               ? Side::top
                    : end.point.y > start.point.y               ? Side::bottom
                    : end.port.getCode().side() == Side::bottom ? Side::bottom
                                                                : Side::top;
  YcBand& row = *start.port.getRow();
  const int32_t y = corridorAtEdge(row, edge);
  BandPath path{start.makeTrack(start.point.y, y), ensureRowTrack(row, y),
                end.makeTrack(y, end.point.y)};
  if (start.atSide()) path.insert(path.begin(), &start.port.ensurePortBand());
  if (end.atSide()) path.push_back(&end.port.ensurePortBand());
  return path;
}

// From the end backwards, so that each section finds its line when it enters its band.
void laySections(YcLinkInfo& info, const BandPath& path) {
  YcRaster& raster = info.link.getChart()->getRaster();
  Ref<YcLinkableObj> next = info.end.port;
  for (std::size_t i = path.size() - 1; i > 0; --i) {
    const auto section = make<YcLinkSection>(info.link.getChart()->getSystem(), path[i - 1]);
    section->setNextObj(next.get());
    raster.insertGraphObject(*section, path[i]);
    next = section;
  }
  YcUnqLinkSect& head = *info.link.getSection();
  head.setFromBand(info.start.port->getFromBand());
  head.setFirstObj(info.start.port.get());
  head.setNextObj(next.get());
  head.insertIntoRaster(path.front());
}

}  // namespace

RectWd YcBarLinkLayouter::getNodeBox(const YcStructNode& node) const {
  const auto* const bar = node.isPlaced() ? dynamic_cast<const YcBarNode*>(&node) : nullptr;
  return bar ? bar->getBar().getLayerBox() : YcLinkLayouter::getNodeBox(node);
}

YcLayerDef* YcBarLinkLayouter::getUsualLayer(const YcStructNode& node, LinkEnd end) const {
  const auto* const bar = dynamic_cast<const YcBarNode*>(&node);
  return bar ? bar->getEndLayerDef(end) : nullptr;
}

void YcBarLinkLayouter::route(YcLinkInfo& info) {
  const std::optional<Terminal> start = terminalAt(*info.start.port);
  const std::optional<Terminal> end = terminalAt(*info.end.port);
  if (!start || !end) return;
  const std::optional<BandPath> path = shortPath(*start, *end);
  laySections(info, path ? *path : pathAlongRowEdge(*start, *end));
}

}  // namespace engine
