#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "engine/core/chart/row_index.h"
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
  RowRange rows;
};

// Links of one bar run on top of each other until each turns off to its own row. In between, the
// one that is drawn last shows them all, also over links of other colours. This answers those of
// which only a part is to be seen, each with the rows near which that lies. O(n log n).
std::vector<BundledLink> findBundledLinks(std::span<const PlacedLink> links);

}  // namespace engine
