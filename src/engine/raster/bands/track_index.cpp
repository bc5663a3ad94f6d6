#include "engine/raster/bands/track_index.h"

#include <algorithm>
#include <optional>

#include "engine/core/chart/chart.h"
#include "engine/links/link_section.h"
#include "engine/raster/bands/bar_bands.h"
#include "engine/raster/raster.h"

namespace engine {
namespace {

constexpr int32_t kStretch = 1000;  // 1 cm

RowRange unite(RowRange one, RowRange other) {
  return {std::min(one.first, other.first), std::max(one.last, other.last)};
}

// All rows where an end is not known; nothing for an object that is no part of a link.
std::optional<RowRange> rowsPassedBy(const YcGraphObject& object, const YcRaster& raster) {
  const auto* const section = dynamic_cast<const YcLinkSection*>(&object);
  if (!section) return {};
  std::optional<RowRange> rows;
  for (const YcBand* const end : {section->getFromBand(), section->getEndBand()}) {
    const int index = end && end->isRow() ? raster.getBandIndex(*end) : -1;
    if (index < 0) return RowRange{};
    const RowRange own{static_cast<uint32_t>(index), static_cast<uint32_t>(index)};
    rows = unite(rows.value_or(own), own);
  }
  return rows;
}

std::optional<RowRange> rowsPassedIn(const YcBand& track) {
  std::optional<RowRange> all;
  for (const Ref<YcGraphObject>& object : track.getObjects()) {
    if (const auto rows = rowsPassedBy(*object, track.getRaster())) {
      all = unite(all.value_or(*rows), *rows);
    }
  }
  return all;
}

bool isUsedWithin(const YcBand& band, Span range) {
  const auto* const track = dynamic_cast<const YcBarSubColumnBand*>(&band);
  return track && track->isUsedWithin(range);
}

}  // namespace

void TrackIndex::noteChanged(YcBand& track) noexcept {
  try {
    waiting_.insert(&track);
  } catch (...) {
    rowOrder_ = unknown;  // all are filed anew then
  }
}

void TrackIndex::noteAdded(YcBand& track, const YcGraphObject& section) {
  const auto filed = filed_.find(&track);
  const auto rows = rowsPassedBy(section, track.getRaster());
  if (filed == filed_.end() || !rows) return noteChanged(track);
  const RowRange all = unite(filed->second.rows, *rows);
  if (all != filed->second.rows) file(track, all);
}

void TrackIndex::forget(YcBand& track) {
  waiting_.erase(&track);
  unfile(track);
}

void TrackIndex::unfile(YcBand& track) {
  const auto place = filed_.extract(&track);
  if (!place) return;
  const auto stretch = stretches_.find(place.mapped().stretch);
  if (stretch == stretches_.end()) return;  // memory ran out while it was being filed
  stretch->second.erase(&track);
  if (stretch->second.isEmpty()) stretches_.erase(stretch);
}

void TrackIndex::file(YcBand& track, std::optional<RowRange> rows) {
  unfile(track);
  if (!rows) return;
  const int32_t stretch = track.from() / kStretch;
  RowIndex<YcBand*>& filed = stretches_[stretch];
  filed_[&track] = {stretch, *rows};
  filed.insert(&track, *rows);
}

std::vector<TrackIndex::Found> TrackIndex::findTracks(const YcBand& timeBand, Span x, Span y) {
  const BandList& rows = timeBand.getRaster().bands(Axis::row);
  if (rowOrder_ != rows.changes()) {
    for (const Ref<YcBand>& track : timeBand.subBands()) waiting_.insert(track.get());
    rowOrder_ = rows.changes();
  }
  while (!waiting_.empty()) {
    file(**waiting_.begin(), rowsPassedIn(**waiting_.begin()));
    waiting_.erase(waiting_.begin());
  }
  const RowRange passed{static_cast<uint32_t>(rows.firstReaching(y.from)),
                        static_cast<uint32_t>(rows.firstReaching(limited(int64_t{y.to} + 1)))};

  std::vector<Found> found;
  const auto end = stretches_.upper_bound(x.to / kStretch);
  for (auto stretch = stretches_.lower_bound(x.from / kStretch); stretch != end; ++stretch) {
    const auto before = std::ssize(found);
    stretch->second.forEachMeeting(passed, [&](YcBand* track, RowRange own) {
      const Span place = track->span();
      if (!x.contains(place.from)) return;
      // To work out what the links of a track take is only worth it where the last rows meet.
      const bool isClear = own.first + 1 < passed.last && passed.first + 1 < own.last;
      if (isClear || isUsedWithin(*track, y)) found.push_back({place, track});
    });
    // Tracks on one line by their order in the raster: with that of the index, the same plan would
    // now and then be drawn with other branches.
    std::ranges::sort(found.begin() + before, found.end(), [](const Found& a, const Found& b) {
      return a.place.from != b.place.from ? a.place.from < b.place.from
                                          : a.track->compare(*b.track) < 0;
    });
  }
  return found;
}

}  // namespace engine
