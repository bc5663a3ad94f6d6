#pragma once

#include <cstdint>

#include "engine/core/geometry.h"
#include "vocabulary/band.h"

namespace engine {

// What a band is for. Each kind is a bit, so that searches can name several.
enum class BandType : uint16_t {
  none = 0,
  content = 1,  // nodes, bars, boxes
  link = 2,     // link tracks and port bands
  area = 4,     // stands in for the bands that an area hides
  fixed = 8,    // the outer bands of every raster
  adjust = 16,  // takes the room that border boxes need beyond the content
  rank = 32,
  time = 64,
  numeric = 128,
  table = 256,
  opening = 512,  // the borders of cluster frames
  closing = 1024,
  center = 2048,  // between two ranks
  borderBox = 4096,

  nodes = content | rank,
  nodesOrLinks = nodes | link,
  rowContent = nodesOrLinks | numeric,
  columnContent = nodesOrLinks | time | table,
  clusterBorder = opening | closing,
  any = 8191,
};
VOCABULARY_FLAGS(BandType);

// The bands that carry the objects of a diagram.
constexpr BandType contentOf(Axis axis) {
  return axis == Axis::row ? BandType::rowContent : BandType::columnContent;
}

}  // namespace engine
