#include "engine/layout/band_path.h"

#include <algorithm>
#include <cstdlib>
#include <optional>

#include "engine/core/chart/chart.h"
#include "engine/graph/chart_node.h"
#include "engine/layers/compound.h"
#include "engine/layout/link_tracks.h"
#include "engine/links/band_lines.h"
#include "engine/links/bars_in_rows.h"
#include "engine/links/connector_route.h"
#include "engine/links/layer_port.h"
#include "engine/links/link_section.h"
#include "engine/raster/bands/bar_bands.h"

namespace engine {
namespace {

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
  TrackSearch outwards() const {
    return !atSide() ? TrackSearch::none : sign() < 0 ? TrackSearch::left : TrackSearch::right;
  }

  // For a line between these two heights.
  TrackPlace findPlace(int32_t y1, int32_t y2) const {
    TrackWish wish{.x = point.x,
                   .offset = trackOffset(),
                   .range = {std::min(y1, y2), std::max(y1, y2)},
                   .search = outwards(),
                   .besideBar = port.getNode()->getCompoundObject()};
    if (YcBand* const shared = findSharedTrack(wish.range)) {
      return {.center = shared->getCenter(), .track = shared};
    }
    TrackPlace place = findTrackPlace(*port.getColumn(), wish);
    if (!strikesOnWayTo(place.center)) return place;
    wish.reach = TrackWish::Reach::nearest;
    place = findTrackPlace(*port.getColumn(), wish);
    place.crossesNames |= strikesOnWayTo(place.center);
    return place;
  }
  YcBand* makeTrack(const TrackPlace& place) const {
    return place.track ? place.track : &createLinkTrack(*port.getColumn(), point.x, place.center);
  }

  // The name of the bar, or what stands beside it.
  bool strikesOnWayTo(int32_t x) const {
    const bool isFar = sign() * (x - point.x) > port.getRoomForTracks();
    return atSide() &&
           ((isFar && hasNameUpTo(x)) || !isLevelWayFree(*port.getChart(), point, {x, point.y},
                                                         port.getNode()->getCompoundObject()));
  }

 private:
  bool hasNameUpTo(int32_t x) const {
    const YcCompoundObj* const bar = asBar(port.getNode()->getCompoundObject());
    return bar && bar->hasLabelAt(rectAround(point, {x, point.y + 1}));
  }

  // On which other links of the port run to the same edge of the row, along which they share a
  // line.
  YcBand* findSharedTrack(Span range) const {
    const Span row = port.getRow()->getRootBand()->span();
    if (unite(row, range) != row) return nullptr;
    for (const YcLinkSection* const section : port.getPredecessors()) {
      const YcLinkSection* const next = asSection(section->getNextObj());
      for (YcBand* const band :
           {section->getFromBand(), section->getBand(), next ? next->getBand() : nullptr}) {
        const auto* const track = dynamic_cast<const YcBarSubColumnBand*>(band);
        if (track && track->isUsedWithin(range)) return band;
      }
    }
    return nullptr;
  }
};

std::optional<Terminal> terminalAt(YcPort& port) {
  auto* const layerPort = dynamic_cast<YcLayerPort*>(&port);
  if (!layerPort || !port.getNode()->isPlaced()) return {};
  const std::optional<PointWd> point = port.findPoint();
  if (!point) return {};
  return Terminal{*layerPort, *point};
}

// With one track or none; nothing for ports that lie otherwise.
std::optional<BandPath> shortPath(const Terminal& start, const Terminal& end) {
  if (!start.atSide() || !end.atSide()) return {};
  const int sign = start.sign();
  const bool facing = sign != end.sign();
  if (start.point.y == end.point.y) {
    const bool leadsThere = facing && sign * (end.point.x - start.point.x) >= 0;
    if (!leadsThere || !isLevelWayFree(*start.port.getChart(), start.point, end.point)) return {};
    return BandPath{&start.port.ensurePortBand()};
  }
  const bool endIsFurtherOut = sign * (end.trackX() - start.trackX()) >= 0;
  if (facing && !endIsFurtherOut) return {};
  const bool turnsAtEnd = !facing && endIsFurtherOut;
  const Terminal& turning = turnsAtEnd ? end : start;
  const TrackPlace place = turning.findPlace(start.point.y, end.point.y);
  if (place.crossesNames || (turnsAtEnd ? start : end).strikesOnWayTo(place.center)) return {};
  return BandPath{&start.port.ensurePortBand(), turning.makeTrack(place),
                  &end.port.ensurePortBand()};
}

// From above or below a bar straight to the height of a side, where nothing lies in between.
std::optional<BandPath> bentPath(const Terminal& start, const Terminal& end) {
  if (start.atSide() || !end.atSide()) return {};
  const int32_t x = start.point.x;
  const int32_t tolerance = start.port.getChart()->getLinkTrackWidth() / 2;
  const bool leadsOn = start.sign() * (end.point.y - start.point.y) > 0;
  const Span y{std::min(start.point.y, end.point.y), std::max(start.point.y, end.point.y)};
  if (!leadsOn || std::abs(x - end.trackX()) > tolerance ||
      !isFreeForTrack(*start.port.getColumn(), x, y, 2 * tolerance)) {
    return {};
  }
  return BandPath{start.makeTrack(start.findPlace(y.from, y.to)), &end.port.ensurePortBand()};
}

// How far a line leads away from the end, and back.
int64_t detourOver(int32_t x, const Terminal& end) {
  return 2 * std::abs(int64_t{x} - end.trackX());
}

// A line that is clear of names, from the edge of the start's row to that of the end's row. It may
// lie far out, as it leads past all names: on the side where the detour is shorter, and than that.
std::optional<TrackPlace> findWayAroundNames(const Terminal& end, int32_t from, int32_t to,
                                             int64_t detour) {
  std::optional<TrackPlace> best;
  for (const TrackSearch search : {TrackSearch::left, TrackSearch::right}) {
    if (detour == 0) break;
    const TrackPlace place =
        findTrackPlace(*end.port.getColumn(), {.x = end.trackX(),
                                               .range = {std::min(from, to), std::max(from, to)},
                                               .search = search,
                                               .reach = TrackWish::Reach::pastNames});
    const int64_t own = detourOver(place.center, end);
    if (place.crossesNames || own >= detour) continue;
    best = place;
    detour = own;
  }
  return best;
}

// From a track at each end to the edge of the start's row; around names also to that of the end's
// row.
BandPath pathAlongRowEdge(const Terminal& start, const Terminal& end) {
  const Side edge = !start.atSide()                             ? start.port.getCode().side()
                    : end.point.y < start.point.y               ? Side::top
                    : end.point.y > start.point.y               ? Side::bottom
                    : end.port.getCode().side() == Side::bottom ? Side::bottom
                                                                : Side::top;
  YcBand& row = *start.port.getRow();
  const int32_t y = corridorAtEdge(row, edge);
  BandPath path{start.makeTrack(start.findPlace(start.point.y, y))};
  const auto leadTo = [&](const Terminal& at, YcBand& next, Side edge) {
    const auto [left, right] = std::minmax({path.back()->getCenter(), next.getCenter()});
    path.push_back(&ensureRowTrack(*at.port.getRow(), edge, {left, right}, at.port));
    path.push_back(&next);
  };
  TrackPlace last = end.findPlace(y, end.point.y);
  // Another way has more corners. Among so many links that they share lines, it isn't worth it.
  constexpr int64_t worthMoreCorners = 3000;
  const int64_t detour = last.crossesNames ? INT64_MAX
                         : last.track      ? 0
                                           : detourOver(last.center, end) - worthMoreCorners;
  if (detour > 0 && end.atSide() && &row != end.port.getRow()) {
    const Side nearEdge = end.point.y < start.point.y ? Side::bottom : Side::top;
    const int32_t nearY = corridorAtEdge(*end.port.getRow(), nearEdge);
    const auto around = findWayAroundNames(end, y, nearY, detour);
    if (around && (last.crossesNames || !around->track)) {
      leadTo(start, *end.makeTrack(*around), edge);
      last = end.findPlace(nearY, end.point.y);
      leadTo(end, *end.makeTrack(last), nearEdge);
    }
  }
  if (path.size() == 1) leadTo(start, *end.makeTrack(last), edge);
  if (start.atSide()) path.insert(path.begin(), &start.port.ensurePortBand());
  if (end.atSide()) path.push_back(&end.port.ensurePortBand());
  return path;
}

}  // namespace

BandPath layBandPath(YcPort& startPort, YcPort& endPort) {
  const std::optional<Terminal> start = terminalAt(startPort), end = terminalAt(endPort);
  if (!start || !end) return {};
  if (const std::optional<BandPath> path = shortPath(*start, *end)) return *path;
  if (const std::optional<BandPath> path = bentPath(*start, *end)) return *path;
  return pathAlongRowEdge(*start, *end);
}

}  // namespace engine
