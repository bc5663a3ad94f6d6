#pragma once

#include "engine/core/geometry.h"

namespace engine {

class YcBand;
class YcBarSubColumnBand;

// Where a new track goes when another one is in its way.
enum class TrackSearch { none, left, right };

// A new track for links that run vertically over `range` of y, as a sub-band of a time band. Its
// centre is at x + offset, or as many track widths further as it takes to be clear of the tracks
// that are used within that range, but never outside of the band.
YcBarSubColumnBand& createLinkTrack(YcBand& timeBand, int32_t x, int32_t offset, Span range,
                                    TrackSearch search);

}  // namespace engine
