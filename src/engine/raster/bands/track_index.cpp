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

bool isUsedWithin(const YcBand& band, Span range) {
  const auto* const track = dynamic_cast<const YcBarSubColumnBand*>(&band);
  return track && overlaps(track->getLinkExtent(), range);
}

}  // namespace

void TrackIndex::noteChanged(YcBand& track) noexcept {
  try {
    waiting_.insert(&track);
  } catch (...) {
    rowOrder_ = unknown;  // all are filed anew then
  }
}

void TrackIndex::forget(YcBand& track) {
  waiting_.erase(&track);
  unfile(track);
}

void TrackIndex::unfile(YcBand& track) {
  const auto place = stretchOf_.extract(&track);
  if (!place) return;
  const auto stretch = stretches_.find(place.mapped());
  if (stretch == stretches_.end()) return;  // memory ran out while it was being filed
  stretch->second.erase(&track);
  if (stretch->second.isEmpty()) stretches_.erase(stretch);
}

int32_t TrackIndex::stretchAt(int32_t x) const {
  return 2 * (x / kStretch) + (x >= outermost_.to) - (x <= outermost_.from);
}

void TrackIndex::setOutermost(Span places) {
  if (places == outermost_) return;
  for (const int32_t place : {outermost_.from, outermost_.to}) {
    const auto pile = stretches_.find(stretchAt(place));
    if (pile == stretches_.end()) continue;
    for (YcBand* const track : pile->second.meeting({})) noteChanged(*track);
  }
  outermost_ = places;
}

void TrackIndex::file(YcBand& track) {
  unfile(track);
  const std::optional<RowRange> rows = rowsPassedIn(track);
  if (!rows) return;
  const int32_t stretch = stretchAt(track.from());
  RowIndex<YcBand*>& filed = stretches_[stretch];
  stretchOf_[&track] = stretch;
  filed.insert(&track, *rows);
}

std::vector<Span> TrackIndex::placesTaken(const YcBand& timeBand, Span x, Span y) {
  const BandList& rows = timeBand.getRaster().bands(Axis::row);
  const int32_t half = timeBand.getChart()->getLinkTrackWidth() / 2;
  setOutermost({timeBand.from() - half, timeBand.to() - half});
  if (rowOrder_ != rows.changes()) {
    for (const Ref<YcBand>& track : timeBand.subBands()) waiting_.insert(track.get());
    rowOrder_ = rows.changes();
  }
  while (!waiting_.empty()) {
    file(**waiting_.begin());
    waiting_.erase(waiting_.begin());
  }
  const RowRange passed{static_cast<uint32_t>(rows.firstReaching(y.from)),
                        static_cast<uint32_t>(rows.firstReaching(limited(int64_t{y.to} + 1)))};

  std::vector<Span> places;
  const auto end = stretches_.upper_bound(stretchAt(x.to));
  for (auto stretch = stretches_.lower_bound(stretchAt(x.from)); stretch != end; ++stretch) {
    const auto before = std::ssize(places);
    stretch->second.forEachMeeting(passed, [&](const YcBand* track, RowRange own) {
      if (!x.contains(track->from())) return;
      // To work out what the links of a track take is only worth it where the last rows meet.
      const bool isClear = own.first + 1 < passed.last && passed.first + 1 < own.last;
      if (isClear || isUsedWithin(*track, y)) places.push_back(track->span());
    });
    std::ranges::sort(places.begin() + before, places.end(), {}, &Span::from);
  }
  return places;
}

}  // namespace engine
