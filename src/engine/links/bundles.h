#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "engine/links/link_end.h"

namespace engine {

class YcPortConnector;

// The rows of its two ends, by their places in the raster.
struct PlacedLink {
  YcPortConnector* link;
  std::array<uint32_t, 2> rows;  // by LinkEnd
};

struct BundledLink {
  YcPortConnector* link;
  uint32_t ownRow;
};

// Links of one bar run on top of each other until each turns off to its own row. The one that goes
// furthest shows them all. This answers the others, each with the only row near which something is
// to be seen of it alone. O(n log n).
std::vector<BundledLink> findBundledLinks(std::vector<PlacedLink> links);

}  // namespace engine
