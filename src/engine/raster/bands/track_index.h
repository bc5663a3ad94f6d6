#pragma once

#include <map>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "engine/core/chart/row_index.h"
#include "engine/core/geometry.h"

namespace engine {

class YcBand;

// Files the link tracks of a time band under their x and the rows that their links pass, so that a
// new link need look only at those beside it. Inserting, removing or moving rows files all anew,
// once.
class TrackIndex {
 public:
  // The track has other sections now, or another place.
  void noteChanged(YcBand& track) noexcept;
  void forget(YcBand& track);

  // The places of the tracks that begin within a range of x and that links use within one of y,
  // from left to right.
  std::vector<Span> placesTaken(const YcBand& timeBand, Span x, Span y);

 private:
  void file(YcBand& track);
  void unfile(YcBand& track);
  void setOutermost(Span places);
  int32_t stretchAt(int32_t x) const;

  // By x. Tracks that find no room pile up at the outermost places of the band. These have
  // stretches of their own, as the others would be found slowly among them.
  std::map<int32_t, RowIndex<YcBand*>> stretches_;
  Span outermost_{INT32_MIN, INT32_MAX};  // where a track begins there
  std::unordered_map<YcBand*, int32_t> stretchOf_;
  static constexpr uint64_t unknown = UINT64_MAX;
  uint64_t rowOrder_ = unknown;  // of the raster, for which the index holds
  std::unordered_set<YcBand*> waiting_;
};

}  // namespace engine
