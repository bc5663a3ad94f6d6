#pragma once

#include <unordered_set>
#include <vector>

#include "engine/core/chart/row_index.h"
#include "engine/core/geometry.h"

namespace engine {

class YcBand;

// Files the link tracks of a time band under the rows that their links pass, so that a new link
// need look only at those beside it. Inserting, removing or moving rows files all anew, once.
class TrackIndex {
 public:
  // The track has other sections now.
  void noteChanged(YcBand& track) { waiting_.insert(&track); }
  void forget(YcBand& track);

  // At least those whose links reach into a range of y.
  std::vector<YcBand*> near(const YcBand& timeBand, Span y);

 private:
  void file(YcBand& track);

  RowIndex<YcBand*> index_;
  uint64_t rowOrder_ = UINT64_MAX;  // of the raster, for which the index holds
  std::unordered_set<YcBand*> waiting_;
};

}  // namespace engine
