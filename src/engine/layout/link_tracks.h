#pragma once

#include "engine/core/geometry.h"

namespace engine {

class YcBand;
class YcBarSubColumnBand;
class YcPort;

// Where a new track goes when another one is in its way.
enum class TrackSearch { none, left, right };

// A new track for links that run vertically over `range` of y, as a sub-band of a time band. Its
// centre is at x + offset, or as many track widths further as it takes to be clear of the tracks
// that are used within that range, and if that is near, of bars too; but never outside of the band.
YcBarSubColumnBand& createLinkTrack(YcBand& timeBand, int32_t x, int32_t offset, Span range,
                                    TrackSearch search);
// Whether a line would be so far from others, and clear of the edges of bars, at its very place.
bool isFreeForTrack(YcBand& timeBand, int32_t x, Span range, int32_t distance);

// The sub-band in which links run over `range` of x along the edge of a row. They share a line only
// with links from the same port, as long as there is room for several.
YcBand& ensureRowTrack(YcBand& row, Side edge, Span range, const YcPort& port);

}  // namespace engine
