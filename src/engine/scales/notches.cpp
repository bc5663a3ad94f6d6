/*
 * Finds the notch closest in time on one side of a given time and accepts it by its distance in
 * pixels, so the reach on the screen stays the same at any zoom.
 */
#include "engine/scales/notches.h"

#include <cstdlib>
#include <optional>

#include "canvas/canvas.h"
#include "engine/raster/bands/time_band.h"

namespace engine {

const Notch* YcTimeNotchHandler::findNotchNear(Direction direction, Seconds time, int pixels,
                                               const YcTimeBand& band, const KlCanvas& canvas,
                                               bool otherSideToo) {
  const auto pixelOf = [&](Seconds at) -> std::optional<int64_t> {
    const auto [x, place] = band.timeToWorld(at);
    if (place != TimePlace::inside) return std::nullopt;
    return canvas.wdToDv({x, 0}).x;
  };
  const auto own = pixelOf(time);
  if (!own || (direction != Direction::before && direction != Direction::after)) return nullptr;
  const Notch* const notch = findNotch(direction, time);
  const auto its = notch ? pixelOf(notch->time) : std::nullopt;
  if (!its) return nullptr;
  // A distance of exactly `pixels` still counts. With 5 allowed, a notch 9 pixels before is
  // refused and one 3 pixels after is taken; the second call passes false, so the search turns
  // round once at most.
  if (std::abs(*its - *own) <= pixels) return notch;
  if (!otherSideToo) return nullptr;
  const Direction other = direction == Direction::before ? Direction::after : Direction::before;
  return findNotchNear(other, time, pixels, band, canvas, false);
}

}  // namespace engine
