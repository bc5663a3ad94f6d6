/*
 * Works on closed figures as rings of corners: bounds, shifting, growing, and cutting away what a
 * front figure hides of a back one. Growing and cutting first turn their outlines into clockwise
 * paths of doubles, because the outward side of an edge and the sign of a crossing rest on that
 * direction. The cut finds where two paths cross, then follows the back path outside the front one
 * and the front path in reverse until the part closes. Results are rounded back to whole points.
 */
#include "engine/formats/shapes/outline.h"

#include <algorithm>
#include <cmath>
#include <complex>

#include "foundation/core/rounding.h"

namespace engine {
namespace {

using Vector = std::complex<double>;
using Path = std::vector<Vector>;

double cross(Vector a, Vector b) { return a.real() * b.imag() - a.imag() * b.real(); }

PointWd nearestPoint(Vector at) {
  return {truncToInt32(std::round(at.real())), truncToInt32(std::round(at.imag()))};
}

// Clockwise on the screen, and without edges of no length.
Path pathOf(const Outline& outline, Vector shift = {}) {
  Path path;
  for (const PointWd point : outline) path.push_back(Vector(point.x, point.y) + shift);
  path.erase(std::unique(path.begin(), path.end()), path.end());
  if (path.size() > 1 && path.front() == path.back()) path.pop_back();

  // Twice the signed area, as a fan of triangles from the first corner. With y pointing down it is
  // positive for clockwise: (0, 0), (10, 0), (10, 10) gives 100.
  double area = 0;
  for (std::size_t i = 1; i + 1 < path.size(); ++i) {
    area += cross(path[i] - path[0], path[i + 1] - path[0]);
  }
  if (area < 0) std::reverse(path.begin(), path.end());
  return path;
}

Vector edgeFrom(const Path& path, std::size_t corner) {
  return path[(corner + 1) % path.size()] - path[corner];
}

bool encloses(const Path& path, Vector point) {
  bool inside = false;
  for (std::size_t i = 0; i < path.size(); ++i) {
    const Vector from = path[i] - point;
    const Vector to = from + edgeFrom(path, i);
    // Counts the edges that cut the level of the point to its right; an odd count means inside. A
    // corner exactly on that level counts as lying above it, so the two edges that meet there
    // agree about it.
    if ((from.imag() > 0) != (to.imag() > 0) && (cross(from, to) > 0) == (to.imag() > 0)) {
      inside = !inside;
    }
  }
  return inside;
}

// A place on a path is the number of an edge plus the part of it that lies behind.
struct Crossing {
  Vector point;
  // 2.25 is a quarter of the way along the edge that starts at corner 2.
  double onBack;
  double onFront;
  bool emerges;  // the back figure comes out here
  bool used = false;
};

std::vector<Crossing> crossingsOf(const Path& back, const Path& front) {
  std::vector<Crossing> crossings;
  for (std::size_t i = 0; i < back.size(); ++i) {
    const Vector backEdge = edgeFrom(back, i);
    for (std::size_t j = 0; j < front.size(); ++j) {
      const Vector frontEdge = edgeFrom(front, j);
      // Positive where the back edge leaves the front figure, as the inside of a clockwise path
      // lies to the right of its edges. Parallel edges have no single crossing.
      const double turn = cross(backEdge, frontEdge);
      if (turn == 0) continue;
      const double t = cross(front[j] - back[i], frontEdge) / turn;
      const double u = cross(front[j] - back[i], backEdge) / turn;
      // The ends are half open, so that a crossing in a corner belongs to the edge that starts
      // there and not to both.
      if (t < 0 || t >= 1 || u < 0 || u >= 1) continue;
      crossings.push_back({back[i] + t * backEdge, double(i) + t, double(j) + u, turn > 0});
    }
  }
  return crossings;
}

// Goes along a path from one crossing to the next, forwards (step 1) or backwards (−1), and adds
// what it passes to the part.
Crossing& walk(const Path& path, double Crossing::*place, int step, const Crossing& from,
               std::vector<Crossing>& crossings, Outline& part) {
  const auto corners = static_cast<int>(path.size());
  // How far it is in the direction of the step, going round past corner 0 if need be. The crossing
  // itself is a full round away, and so loses to any other one.
  const auto wayTo = [&](double target) {
    const double way = (target - from.*place) * step;
    return way > 0 ? way : way + corners;
  };
  Crossing& next =
      *std::ranges::min_element(crossings, {}, [&](const Crossing& c) { return wayTo(c.*place); });

  part.push_back(nearestPoint(from.point));
  // From 3.25 the first corner is 4 forwards, which wraps to 0 in a path of four, and 3 backwards.
  // The crossing reached is not added: the next walk begins with it.
  int corner = static_cast<int>(from.*place) + (step > 0);
  for (; (corner - from.*place) * step < wayTo(next.*place); corner += step) {
    part.push_back(nearestPoint(path[std::size_t((corner + corners) % corners)]));
  }
  return next;
}

}  // namespace

Outline cornersOf(const RectWd& rect) {
  return {{rect.x1, rect.y1}, {rect.x2, rect.y1}, {rect.x2, rect.y2}, {rect.x1, rect.y2}};
}

RectWd boundsOf(const Outline& outline) {
  RectWd bounds{outline[0].x, outline[0].y, outline[0].x, outline[0].y};
  for (const PointWd point : outline) bounds = unite(bounds, {point.x, point.y, point.x, point.y});
  return bounds;
}

Outline shifted(Outline outline, PointWd by) {
  for (PointWd& point : outline) {
    point = {limited(int64_t(point.x) + by.x), limited(int64_t(point.y) + by.y)};
  }
  return outline;
}

Outline grown(const Outline& outline, int32_t distance) {
  constexpr double sharpestCorner = 0.01;  // limits how far the tip of a needle moves
  const Path path = pathOf(outline);
  if (distance == 0 || path.size() < 3) return outline;
  // Of length 1. pathOf has removed the edges of no length, so the division holds.
  const auto outwardOf = [&](std::size_t edge) {
    const Vector direction = edgeFrom(path, edge);
    return Vector(direction.imag(), -direction.real()) / std::abs(direction);
  };
  Outline result;
  for (std::size_t i = 0; i < path.size(); ++i) {
    const Vector between = outwardOf((i + path.size() - 1) % path.size()) + outwardOf(i);
    // Moves both edges at the corner by the whole distance. At a right angle the two normals add
    // up to a squared length of 2, so a distance of 10 moves the corner by 10 both ways. The limit
    // keeps a tip within 20 times the distance.
    const double stretch = 2 * double(distance) / std::max(std::norm(between), sharpestCorner);
    result.push_back(nearestPoint(path[i] + between * stretch));
  }
  return result;
}

std::vector<Outline> visiblePartsOf(const Outline& backOutline, const Outline& frontOutline) {
  // A hair off the grid, no corner of one figure lies on an edge of the other.
  const Path back = pathOf(backOutline, {0.0031, 0.0017});
  const Path front = pathOf(frontOutline);
  if (back.size() < 3 || front.size() < 3) return {};
  std::vector<Crossing> crossings = crossingsOf(back, front);
  if (crossings.empty()) {
    // Without crossings one figure lies within the other or they are apart, so one corner of each
    // decides it.
    if (encloses(front, back[0]) || encloses(back, front[0])) return {};
    return {backOutline};
  }

  std::vector<Outline> parts;
  for (Crossing& start : crossings) {
    if (!start.emerges || start.used) continue;
    Outline& part = parts.emplace_back();
    // Ends at a crossing that has been used, which closes the part. For squares from 0 to 10
    // behind 5 to 15 it starts at (5, 10), passes three corners of the back one to (10, 5), and
    // returns over (5, 5).
    for (Crossing* at = &start; !std::exchange(at->used, true);) {
      const Crossing& vanishes = walk(back, &Crossing::onBack, 1, *at, crossings, part);
      at = &walk(front, &Crossing::onFront, -1, vanishes, crossings, part);
    }
  }
  return parts;
}

}  // namespace engine
