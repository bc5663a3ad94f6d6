#include "engine/layout/link_tracks.h"

#include <algorithm>

#include "engine/core/chart/chart.h"
#include "engine/raster/bands/bar_bands.h"
#include "engine/raster/bands/time_band.h"

namespace engine {
namespace {

bool isUsedWithin(const YcBand& band, Span range) {
  const auto* const track = dynamic_cast<const YcBarSubColumnBand*>(&band);
  return track && overlaps(track->getLinkExtent(), range);
}

// The places of the tracks that links use within a range of y, from left to right.
std::vector<Span> placesTakenWithin(YcBand& band, Span range) {
  std::vector<Span> places;
  auto* const timeBand = dynamic_cast<YcTimeBand*>(&band);
  if (!timeBand) return places;
  for (const YcBand* const track : timeBand->tracks().near(band, range)) {
    if (isUsedWithin(*track, range)) places.push_back(track->span());
  }
  std::ranges::sort(places, {}, &Span::from);
  return places;
}

// From the leftmost track in its way on, past every one that the new track would touch.
int32_t findFreeCenter(const std::vector<Span>& taken, int32_t center, int32_t half, bool left) {
  const auto blocker =
      std::ranges::find_if(taken, [&](Span place) { return place.to > center - half; });
  if (blocker == taken.end() || blocker->from >= center + half) return center;

  const int direction = left ? -1 : 1;
  for (auto i = blocker - taken.begin(); i >= 0 && i < std::ssize(taken); i += direction) {
    if (left ? taken[i].to < center - half : taken[i].from > center + half) break;
    center = taken[i].middle() + direction * 2 * half;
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
    center = findFreeCenter(placesTakenWithin(timeBand, range), center, half,
                            search == TrackSearch::left);
  }
  center = std::max(timeBand.from(), std::min(center, timeBand.to()));

  const auto track = make<YcBarSubColumnBand>(chart, x, center - x);
  timeBand.insertSubBand(*track, Placement::atEnd);
  return *track;
}

}  // namespace engine
