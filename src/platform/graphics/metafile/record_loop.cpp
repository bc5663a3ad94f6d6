/*
 * Ends the playing of pictures that cost too much, by two measures: an estimate for each path
 * before it is drawn, and the processor time that the thread has used since the RecordLoop was
 * made.
 */
#include "platform/graphics/metafile/record_loop.h"

#include <algorithm>
#include <cmath>
#include <ctime>

#include "platform/graphics/cairo/stroke.h"

namespace platform {

void refuseTangle(const Path& path, double penWidth, const Matrix& toTarget, const RectF& area) {
  constexpr double mostCrossings = 1000;
  const double pen = std::max(penWidth, 0.0) * penScale(toTarget);  // a damaged one can be below 0
  const double width = std::min({pen, area.width, area.height});
  double across = 0, down = 0;
  PointF last{area.x, area.y};
  for (const PointF& point : path.points()) {
    const PointF to = toTarget.map(point);
    // Ways outside the area cost nothing once clamped. std::clamp needs an area without negative
    // sides.
    const PointF at{std::clamp(to.x, area.x, area.right()),
                    std::clamp(to.y, area.y, area.bottom())};
    // The pen's width counts for each point, so that many tiny steps with a wide pen add up too.
    across += std::abs(at.x - last.x) + width;
    down += std::abs(at.y - last.y) + width;
    last = at;
  }
  // In an area of 200 x 100, 5000 across and 4000 down make 25 and 40, so 40 counts.
  const double crossings = std::max(across / area.width, down / area.height);
  // In this order the limit also stands for what has grown beyond all numbers.
  refuseAbove(mostCrossings, static_cast<std::size_t>(std::min(1e9, crossings)));
}

// This is the calling thread's time, so a RecordLoop must play on the thread that made it.
RecordLoop::Clock::duration RecordLoop::processorTime() {
  timespec used;
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &used);
  return std::chrono::seconds(used.tv_sec) + std::chrono::nanoseconds(used.tv_nsec);
}

void RecordLoop::lookAtProcessorTime() {
  const Clock::duration used = processorTime() - start_;
  refuseAbove(static_cast<std::size_t>(longest.count()), static_cast<std::size_t>(used.count()));
  // A thread can't use more processor time than passes on the clock: with 2 of 5 seconds used, the
  // limit is at least 3 seconds away.
  nextLook_ = Clock::now() + (longest - used);
}

}  // namespace platform
