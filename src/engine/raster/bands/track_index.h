#pragma once

#include <map>
#include <optional>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "engine/core/chart/row_index.h"
#include "engine/core/geometry.h"

namespace engine {

class YcBand;
class YcGraphObject;

// Files the link tracks of a time band under their x and the rows that their links pass, so that a
// new link need look only at those beside it. Inserting, removing or moving rows files all anew,
// once.
class TrackIndex {
 public:
  // The track has other sections now, or another place. One that has only got a section costs the
  // same however many it has.
  void noteChanged(YcBand& track) noexcept;
  void noteAdded(YcBand& track, const YcGraphObject& section);
  void forget(YcBand& track);

  // The tracks that begin within a range of x and that links use within one of y, from left to
  // right.
  struct Found {
    Span place;
    YcBand* track;
  };
  std::vector<Found> findTracks(const YcBand& timeBand, Span x, Span y);

 private:
  void file(YcBand& track, std::optional<RowRange> rows);
  void unfile(YcBand& track);

  std::map<int32_t, RowIndex<YcBand*>> stretches_;  // by x
  struct Place {
    int32_t stretch;
    RowRange rows;
  };
  std::unordered_map<YcBand*, Place> filed_;
  static constexpr uint64_t unknown = UINT64_MAX;
  uint64_t rowOrder_ = unknown;  // of the raster, for which the index holds
  std::unordered_set<YcBand*> waiting_;
};

}  // namespace engine
