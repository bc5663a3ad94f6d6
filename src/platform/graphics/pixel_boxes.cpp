/*
 * Turns upright rectangles and thin lines into boxes of whole pixels. boxWithin maps the corners
 * of a path and answers with a single box. addBoxesOfLines walks the steps of a path and hands
 * each straight piece to addLine, or one dashed line to addDashes. Both append to the caller's
 * vector, which may already hold some boxes when the answer is false, so these must not be drawn
 * then.
 */
#include "platform/graphics/pixel_boxes.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <span>

namespace platform {
namespace {

// The pixels whose centres lie between two corners; on the first side of each direction inclusive.
Rect pixelsBetween(PointF a, PointF b) {
  // Rounding both edges up makes the range half open: edges 1 and 3 give pixels 1 and 2, so areas
  // that share an edge never share a pixel.
  const auto firstFrom = [](double edge) { return clampedToInt(std::ceil(edge)); };
  const int left = firstFrom(std::min(a.x, b.x)), top = firstFrom(std::min(a.y, b.y));
  return {left, top, firstFrom(std::max(a.x, b.x)) - left, firstFrom(std::max(a.y, b.y)) - top};
}

// One pixel for each step along the longer direction, both end pixels included. Those side by side
// become one box.
void addLine(PointF from, PointF to, const Rect& visible, std::vector<Rect>& boxes) {
  const bool steep = std::abs(to.y - from.y) > std::abs(to.x - from.x);
  // Steep lines swap x and y, so that the rest can step along x; the boxes are swapped back when
  // they are added.
  if (steep) from = {from.y, from.x}, to = {to.y, to.x};
  if (from.x > to.x) std::swap(from, to);
  // Half a pixel more at both ends includes the end pixels: from 2 to 5 gives 2 up to, but not
  // including, 6. Only x and width of this box count.
  const Rect ends = pixelsBetween({from.x - 0.5, 0}, {to.x + 0.5, 0});
  const int first = std::max(ends.x, steep ? visible.y : visible.x);
  const int last = std::min(ends.right(), steep ? visible.bottom() : visible.right());
  const double slope = from.x == to.x ? 0 : (to.y - from.y) / (to.x - from.x);
  const auto across = [&](int along) {
    // Without the clamp, an end pixel whose centre lies beyond the end would follow the slope past
    // the line.
    const double distance = std::clamp(along - from.x, 0.0, to.x - from.x);
    return clampedToInt(std::ceil(from.y + distance * slope - 0.5));
  };
  for (int start = first; start < last;) {
    const int place = across(start);
    // A level run needs no search, however long it is.
    int end = slope == 0 ? last : start + 1;
    while (end < last && across(end) == place) ++end;
    boxes.push_back(steep ? Rect{place, start, 1, end - start}
                          : Rect{start, place, end - start, 1});
    start = end;
  }
}

void addDashes(PointF from, PointF to, const Pen& pen, const Rect& visible,
               std::vector<Rect>& boxes) {
  const std::span<const unsigned char> lengths = pen.dashes.lengths();
  // Twice the sum, because after an odd number of lengths dashes and gaps change roles: 3, 1, 2
  // repeats only after 12.
  const double period = 2.0 * std::accumulate(lengths.begin(), lengths.end(), 0);
  if (period == 0) return;
  const bool level = from.y == to.y;
  const double start = level ? from.x : from.y, end = level ? to.x : to.y;
  const double direction = end < start ? -1 : 1;
  const double length = std::abs(end - start) + 1;
  // From a distance along the line to the pixel's edge there.
  const auto at = [&](double distance, double side) {
    // Distance 0 is the outer edge of the start pixel. From 10 to the right, distances 0 to 3 give
    // 9.5 to 12.5, thus pixels 10 to 12.
    const double along = start + direction * (distance - 0.5);
    return level ? PointF{along, from.y + side} : PointF{from.x + side, along};
  };
  const double near = level ? visible.x : visible.y;
  const double far = level ? visible.right() : visible.bottom();
  const double firstSeen = direction > 0 ? near - start : start - far;
  const double lastSeen = std::min(length, (direction > 0 ? far - start : start - near) + 1);

  double place = -std::fmod(pen.dashOffset, period);
  // Skips whole periods in front of the visible part. As these hold an even number of lengths, i
  // can still start at 0 with a dash.
  if (firstSeen > place) place += std::floor((firstSeen - place) / period) * period;
  for (std::size_t i = 0; place < lastSeen; ++i) {
    const double next = place + lengths[i % lengths.size()];
    if (i % 2 == 0 && next > 0) {
      boxes.push_back(
          pixelsBetween(at(std::max(place, 0.0), -0.5), at(std::min(next, length), 0.5)));
    }
    place = next;
  }
}

}  // namespace

std::optional<Rect> boxWithin(const Path& path, const Matrix& matrix) {
  using enum Path::Step;
  constexpr Path::Step rectangle[] = {move, line, line, line, close};
  if (!std::ranges::equal(path.steps(), rectangle)) return std::nullopt;
  PointF corners[4];
  std::ranges::transform(path.points(), corners, [&](PointF point) { return matrix.map(point); });
  const auto& [a, b, c, d] = corners;
  // The first side may be level or upright, so quarter turns and mirrored rectangles count too.
  const bool upright = (a.y == b.y && b.x == c.x && c.y == d.y && d.x == a.x) ||
                       (a.x == b.x && b.y == c.y && c.x == d.x && d.y == a.y);
  if (!upright) return std::nullopt;
  return pixelsBetween(a, c);
}

bool addBoxesOfLines(const Path& path, const Matrix& matrix, const Pen& pen, const Rect& visible,
                     std::vector<Rect>& boxes) {
  if (!pen.dashes.empty()) {
    if (path.steps().size() != 2) return false;
    const PointF from = matrix.map(path.points()[0]), to = matrix.map(path.points()[1]);
    if (from.x != to.x && from.y != to.y) return false;
    addDashes(from, to, pen, visible, boxes);
    return true;
  }
  if (path.steps().size() == 1) return false;
  const PointF* next = path.points().data();
  PointF start, current;
  for (const Path::Step step : path.steps()) {
    if (step == Path::Step::curve) return false;
    // Closing has no point of its own, so `next` must not advance for it.
    const PointF to = step == Path::Step::close ? start : matrix.map(*next++);
    if (step == Path::Step::move) {
      start = to;
    } else {
      addLine(current, to, visible, boxes);
    }
    current = to;
  }
  return true;
}

}  // namespace platform
