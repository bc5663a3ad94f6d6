#include "engine/layout/link_tracks.h"

#include <algorithm>

#include "engine/core/chart/chart.h"
#include "engine/raster/bands/bar_bands.h"
#include "engine/raster/bands/time_band.h"

namespace engine {
namespace {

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

// Looks at a stretch around the center that grows until the search ends well inside of it. Those
// that found no room lie at the edges of the band: there they are in nobody's way to it, and only
// in that of a track that begins there.
int32_t findFreeCenter(YcTimeBand& band, Span range, int32_t center, int32_t half, bool left) {
  Span inner{band.from() - half + 1, band.to() - half - 1};
  if (left && center + half > inner.to) inner.to = INT32_MAX;
  if (!left && center - half < inner.from + 2 * half) inner.from = INT32_MIN;
  for (int64_t reach = 1000 + 20 * int64_t{half};; reach *= 4) {
    const Span x{std::max(limited(center - reach), inner.from),
                 std::min(limited(center + reach), inner.to)};
    const int32_t found =
        findFreeCenter(band.tracks().placesTaken(band, x, range), center, half, left);
    const bool isInside = std::abs(int64_t{found} - center) + 4 * half < reach;
    if (isInside || reach > band.extent() + 4 * int64_t{half}) return found;
  }
}

}  // namespace

YcBarSubColumnBand& createLinkTrack(YcBand& timeBand, int32_t x, int32_t offset, Span range,
                                    TrackSearch search) {
  YcChart* const chart = timeBand.getChart();
  const int32_t half = chart->getLinkTrackWidth() / 2;
  int32_t center = x + offset;
  auto* const times = dynamic_cast<YcTimeBand*>(&timeBand);
  if (times && search != TrackSearch::none) {
    center = findFreeCenter(*times, range, center, half, search == TrackSearch::left);
  }
  center = std::max(timeBand.from(), std::min(center, timeBand.to()));

  const auto track = make<YcBarSubColumnBand>(chart, x, center - x);
  timeBand.insertSubBand(*track, Placement::atEnd);
  return *track;
}

}  // namespace engine
