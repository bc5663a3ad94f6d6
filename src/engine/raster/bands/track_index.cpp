#include "engine/raster/bands/track_index.h"

#include <optional>
#include <utility>

#include "engine/links/link_section.h"
#include "engine/raster/raster.h"

namespace engine {
namespace {

// All rows where an end is not known; nothing for a track without links.
std::optional<RowRange> rowsPassedIn(const YcBand& track) {
  std::optional<RowRange> rows;
  for (const Ref<YcGraphObject>& object : track.getObjects()) {
    const auto* const section = dynamic_cast<const YcLinkSection*>(object.get());
    if (!section) continue;
    for (const YcBand* const end : {section->getFromBand(), section->getEndBand()}) {
      const int index = end && end->isRow() ? track.getRaster().getBandIndex(*end) : -1;
      if (index < 0) return RowRange{};
      const auto row = static_cast<uint32_t>(index);
      rows = rows ? RowRange{std::min(rows->first, row), std::max(rows->last, row)}
                  : RowRange{row, row};
    }
  }
  return rows;
}

}  // namespace

void TrackIndex::forget(YcBand& track) {
  waiting_.erase(&track);
  index_.erase(&track);
}

void TrackIndex::file(YcBand& track) {
  index_.erase(&track);
  if (const std::optional<RowRange> rows = rowsPassedIn(track)) index_.insert(&track, *rows);
}

std::vector<YcBand*> TrackIndex::near(const YcBand& timeBand, Span y) {
  const BandList& rows = timeBand.getRaster().bands(Axis::row);
  if (std::exchange(rowOrder_, rows.changes()) != rows.changes()) {
    for (const Ref<YcBand>& track : timeBand.subBands()) noteChanged(*track);
  }
  for (YcBand* const track : std::exchange(waiting_, {})) file(*track);
  return index_.meeting({static_cast<uint32_t>(rows.firstReaching(y.from)),
                         static_cast<uint32_t>(rows.firstReaching(limited(int64_t{y.to} + 1)))});
}

}  // namespace engine
