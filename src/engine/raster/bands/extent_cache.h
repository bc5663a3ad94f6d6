#pragma once

#include <cstdint>
#include <unordered_map>
#include <vector>

#include "engine/raster/bands/band.h"

namespace engine {

// What a band remembers while other bands slide into it. Meanwhile no object comes or goes, and the
// bands across it stay where they are.
class ExtentCache {
 public:
  explicit ExtentCache(const YcBand& band);

  // Those of its port bands whose links may touch a range along it, in their order. The column of a
  // long list has one for each parent, and few of them in any row.
  std::vector<YcBand*> portBandsNear(Span range) const;

  // Of its objects, by their cross bands; until it moves.
  std::unordered_map<const YcBand*, Span> extents;

 private:
  struct Reach {
    Span span;
    int32_t furthest;  // the last end of this one and of all before
    YcBand* band;
  };
  std::vector<Reach> reaches_;  // by their starts
};

}  // namespace engine
