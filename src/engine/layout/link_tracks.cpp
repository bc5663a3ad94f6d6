#include "engine/layout/link_tracks.h"

#include <algorithm>

#include "engine/core/chart/chart.h"
#include "engine/raster/bands/bar_bands.h"

namespace engine {
namespace {

bool isUsedWithin(const YcBand& band, Span range) {
  const auto* const track = dynamic_cast<const YcBarSubColumnBand*>(&band);
  return track && overlaps(track->getLinkExtent(), range);
}

// The leftmost track that a new one at this place would run into.
const YcBand* findBlocker(const YcBand& timeBand, Span place, Span range) {
  const std::vector<Ref<YcBand>>& tracks = timeBand.subBands();
  auto track = std::ranges::partition_point(
      tracks, [&](const Ref<YcBand>& band) { return band->to() <= place.from; });
  for (; track != tracks.end() && (*track)->from() < place.to; ++track) {
    if (isUsedWithin(**track, range)) return track->get();
  }
  return nullptr;
}

// From the blocker on, past every used track that the new one would touch.
int32_t findFreeCenter(const YcBand& blocker, int32_t half, Span range, bool left) {
  const int32_t step = left ? -2 * half : 2 * half;
  int32_t center = blocker.span().middle() + step;
  const YcBand* track = &blocker;
  while ((track = left ? track->getPrevSibling() : track->getNextSibling())) {
    if (left ? track->to() < center - half : track->from() > center + half) break;
    if (isUsedWithin(*track, range)) center = track->span().middle() + step;
  }
  return center;
}

}  // namespace

YcBarSubColumnBand& createLinkTrack(YcBand& timeBand, int32_t x, int32_t offset, Span range,
                                    TrackSearch search) {
  YcChart* const chart = timeBand.getChart();
  const int32_t half = chart->getLinkTrackWidth() / 2;
  int32_t center = x + offset;
  if (search != TrackSearch::none) {
    if (const YcBand* const blocker = findBlocker(timeBand, {center - half, center + half}, range)) {
      center = findFreeCenter(*blocker, half, range, search == TrackSearch::left);
    }
  }
  center = std::max(timeBand.from(), std::min(center, timeBand.to()));

  const auto track = make<YcBarSubColumnBand>(chart, x, center - x);
  const std::vector<Ref<YcBand>>& tracks = timeBand.subBands();
  const auto behind = std::ranges::partition_point(
      tracks, [&](const Ref<YcBand>& band) { return track->compare(band.get()) >= 0; });
  timeBand.insertSubBand(*track, Placement::before, behind == tracks.end() ? nullptr : behind->get());
  return *track;
}

}  // namespace engine
