#pragma once

#include "engine/core/geometry.h"

namespace engine {

class YcBand;
class YcBarSubColumnBand;
class YcGraphObject;
class YcPort;

// Where a new track goes when another one is in its way.
enum class TrackSearch { none, left, right };

// A track on which links are to run vertically over `range` of y. Its centre is at x + offset, or
// as many track widths further as it takes to be clear of the tracks that are used within that
// range, and if that is near, of bars and their names too; but never outside of the time band.
// Where dozens lie beside each other, nobody could follow one more: it shares the nearest.
struct TrackWish {
  int32_t x = 0;
  int32_t offset = 0;
  Span range = {};
  TrackSearch search = TrackSearch::none;
  enum class Reach { nearest, nearby, pastNames } reach = Reach::nearby;  // to be clear of bars
  const YcGraphObject* besideBar = nullptr;  // whose name makes room for it
};
struct TrackPlace {
  int32_t center;
  bool crossesNames = false;
  YcBand* track = nullptr;  // that is there already, and gets one more link
};
TrackPlace findTrackPlace(YcBand& timeBand, const TrackWish& wish);
// The new track is a sub-band of the time band, and keeps its distance from x.
YcBarSubColumnBand& createLinkTrack(YcBand& timeBand, int32_t x, int32_t center);
// Whether a line would be so far from others, and clear of names and of the edges of bars, at its
// very place.
bool isFreeForTrack(YcBand& timeBand, int32_t x, Span range, int32_t distance);

// The sub-band in which links run over `range` of x along the edge of a row. They share a line only
// with links from the same port, as long as there is room for several.
YcBand& ensureRowTrack(YcBand& row, Side edge, Span range, const YcPort& port);

}  // namespace engine
