/*
 * Relates boxes to an area in whole world units. clampToReferenceArea goes from a reference point
 * to the top left corner, shifts that in each direction through an AreaSpan, and goes back to the
 * reference point. The edges come from the place before the shift, so wasOutside can still tell
 * that a box was moved in from beyond. Sums run in 64 bits and are narrowed at the end.
 */
#include "app/appearance/boxes/box_geometry.h"

#include <algorithm>

namespace app {
namespace {

int32_t pointBetween(int64_t from, int64_t to, int halves) {
  return static_cast<int32_t>(halves == 0 ? from : halves == 1 ? (from + to) / 2 : to);
}

// One direction of an area.
struct AreaSpan {
  int64_t from;
  int64_t to;
  AreaEdges nearEdge;
  AreaEdges farEdge;

  // Touching counts as reaching. In an area from 0 to 100 with a length of 30, a start of 70 gives
  // the far edge, 69 gives none, and 100 or -30 gives both.
  AreaEdges reachedBy(int64_t start, int64_t length) const {
    if (start <= from) return start + length > from ? nearEdge : nearEdge | farEdge;
    if (start + length < to) return AreaEdges::none;
    return start < to ? farEdge : nearEdge | farEdge;
  }
  // In 0 to 100, a length of 30 moves from 90 to 70.
  int64_t clamp(int64_t start, int64_t length) const {
    return start <= from ? from : std::min(start, to - length);
  }
};

}  // namespace

Point BoxArea::pointAt(NinePoint point) const {
  return {pointBetween(left, right, columnOf(point)), pointBetween(top, bottom, rowOf(point))};
}

Point addOffset(Point point, Point offset) {
  static constexpr int64_t kFarOutside = 1'000'000'000;
  const auto sum = [](int64_t a, int64_t b) {
    return static_cast<int32_t>(std::clamp(a + b, -kFarOutside, kFarOutside));
  };
  return {sum(point.x, offset.x), sum(point.y, offset.y)};
}

Point BoxSize::offsetOf(NinePoint point) const {
  return BoxArea{0, 0, width, height}.pointAt(point);
}

bool ClampedBox::wasOutside() const {
  return (edges & AreaEdges::beside) == AreaEdges::beside ||
         (edges & AreaEdges::aboveOrBelow) == AreaEdges::aboveOrBelow;
}

ClampedBox clampToReferenceArea(const BoxArea& area, Point position, NinePoint reference,
                                BoxSize size) {
  const AreaSpan across{area.left, area.right, AreaEdges::left, AreaEdges::right};
  const AreaSpan down{area.top, area.bottom, AreaEdges::top, AreaEdges::bottom};
  const Point offset = size.offsetOf(reference);
  const int64_t left = int64_t{position.x} - offset.x;
  const int64_t top = int64_t{position.y} - offset.y;
  return {{static_cast<int32_t>(across.clamp(left, size.width) + offset.x),
           static_cast<int32_t>(down.clamp(top, size.height) + offset.y)},
          across.reachedBy(left, size.width) | down.reachedBy(top, size.height)};
}

}  // namespace app
