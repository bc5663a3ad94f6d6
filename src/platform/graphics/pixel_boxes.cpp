#include "platform/graphics/pixel_boxes.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <span>

namespace platform {
namespace {

// The pixels whose centres lie between two corners; on the first side of each direction inclusive.
Rect pixelsBetween(PointF a, PointF b) {
  const auto firstFrom = [](double edge) { return clampedToInt(std::ceil(edge)); };
  const int left = firstFrom(std::min(a.x, b.x)), top = firstFrom(std::min(a.y, b.y));
  return {left, top, firstFrom(std::max(a.x, b.x)) - left, firstFrom(std::max(a.y, b.y)) - top};
}

// Around a line, both end pixels included.
Rect pixelsAlong(PointF a, PointF b) {
  return pixelsBetween({std::min(a.x, b.x) - 0.5, std::min(a.y, b.y) - 0.5},
                       {std::max(a.x, b.x) + 0.5, std::max(a.y, b.y) + 0.5});
}

void addDashes(PointF from, PointF to, const Pen& pen, const Rect& visible,
               std::vector<Rect>& boxes) {
  const std::span<const unsigned char> lengths = pen.dashes.lengths();
  const double period = 2.0 * std::accumulate(lengths.begin(), lengths.end(), 0);
  const bool level = from.y == to.y;
  const double start = level ? from.x : from.y, end = level ? to.x : to.y;
  const double direction = end < start ? -1 : 1;
  const double length = std::abs(end - start) + 1;
  // From a distance along the line to the pixel's edge there.
  const auto at = [&](double distance, double side) {
    const double along = start + direction * (distance - 0.5);
    return level ? PointF{along, from.y + side} : PointF{from.x + side, along};
  };
  const double near = level ? visible.x : visible.y;
  const double far = level ? visible.right() : visible.bottom();
  const double firstSeen = direction > 0 ? near - start : start - far;
  const double lastSeen = std::min(length, (direction > 0 ? far - start : start - near) + 1);

  double place = -std::fmod(pen.dashOffset, period);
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
  const bool upright = (a.y == b.y && b.x == c.x && c.y == d.y && d.x == a.x) ||
                       (a.x == b.x && b.y == c.y && c.x == d.x && d.y == a.y);
  if (!upright) return std::nullopt;
  return pixelsBetween(a, c);
}

bool addBoxesOfLines(const Path& path, const Matrix& matrix, const Pen& pen, const Rect& visible,
                     std::vector<Rect>& boxes) {
  const bool dashed = !pen.dashes.empty();
  if (path.steps().size() == 1 || (dashed && path.steps().size() != 2)) return false;
  const PointF* next = path.points().data();
  PointF start, current;
  for (const Path::Step step : path.steps()) {
    if (step == Path::Step::curve) return false;
    const PointF to = step == Path::Step::close ? start : matrix.map(*next++);
    if (step == Path::Step::move) {
      start = current = to;
      continue;
    }
    if (current.x != to.x && current.y != to.y) return false;
    if (dashed) {
      addDashes(current, to, pen, visible, boxes);
    } else {
      boxes.push_back(pixelsAlong(current, to));
    }
    current = to;
  }
  return true;
}

}  // namespace platform
