/*
 * Turns polygons into paths of outlines and hatch lines, and reduces overlapping segments to a
 * common outline. hatchPolygon splits its points into closed parts, collects their edges and lets
 * a Hatcher sweep parallel lines over them, with angle and distances from linesOf. Where a line
 * crosses the edges, the crossings are sorted and joined in pairs, so that holes and dents stay
 * free. drawPath hands such a path to a painter. cancelCoincidentSegments works apart from this,
 * on loose segments.
 */
#include "canvas/figures/hatching.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>
#include <utility>

#include "canvas/painter.h"
#include "foundation/core/rounding.h"

namespace canvas {
namespace {

// Also the least distance between lines that a pattern without its own can ask for, before
// scaling.
constexpr double tolerance = 0.0001;

bool same(Vertex a, Vertex b) {
  return std::abs(a.x - b.x) <= tolerance && std::abs(a.y - b.y) <= tolerance;
}

struct HatchLines {
  double degrees = 0;
  double spacing = 0;  // 0: no lines
  // Takes turns with `spacing` after each line: 0.3 and 0.1 give pairs of lines.
  double nextSpacing = 0;
  bool crossed = false;
};

HatchLines linesOf(const HatchPattern& pattern) {
  HatchLines lines;
  if (pattern.code == FillPattern::lineHatchFull || pattern.code == FillPattern::lineHatchSpaced) {
    lines.spacing = lines.nextSpacing = std::max(pattern.spacing, tolerance);
  } else if (pattern.code >= FillPattern::firstLineHatch &&
             pattern.code <= FillPattern::lastLineHatch) {
    constexpr double degrees[] = {135, 45, 0, 90, 45, 0};
    constexpr double spacings[][2] = {{0.125, 0.125}, {0.25, 0.25}, {0.3, 0.1}};
    // The codes run through six kinds for each pair of distances. The eleventh code has offset 10,
    // so kind 4 and row 1: crossed lines at 45 degrees, 0.25 apart. Three rows suffice for 18
    // codes at most.
    const int kind = (pattern.code - FillPattern::firstLineHatch) % 6;
    const auto& spacing = spacings[(pattern.code - FillPattern::firstLineHatch) / 6];
    lines = {degrees[kind], spacing[0], spacing[1], kind >= 4};
  }
  lines.spacing *= pattern.scale;
  lines.nextSpacing *= pattern.scale;
  // Written as a negation so that a NaN ends as "no lines" too, like a scale of 0 or below.
  if (!(lines.spacing > 0)) lines.spacing = 0;
  return lines;
}

// An edge of the polygon, seen along the hatch lines: `p` grows from line to line.
struct Edge {
  // The distance of each end from a hatch line through the origin, x * sine - y * cosine. At 0
  // degrees that is -y, at 90 degrees x.
  double p1;
  double p2;
  Vertex from;
  Vertex to;

  // An edge belongs to the line at its upper end, not to the one at its lower end: a line through a
  // corner then meets as many edges as one beside it.
  bool meets(double line) const { return line > std::min(p1, p2) && line <= std::max(p1, p2); }
  Vertex at(double line) const {
    const double part = (line - p1) / (p2 - p1);
    return {from.x + part * (to.x - from.x), from.y + part * (to.y - from.y)};
  }
};

// Overlaps and remnants below this length count as nothing.
constexpr double shortest = 0.01;

double lengthOf(const Segment& segment) {
  return std::hypot(segment.to.x - segment.from.x, segment.to.y - segment.from.y);
}

// Leaves of two segments what only one of them covers. False when they don't lie on each other.
bool cancel(Segment& a, Segment& b) {
  const double length = lengthOf(a);
  if (length < shortest) return false;
  const Vertex direction{(a.to.x - a.from.x) / length, (a.to.y - a.from.y) / length};
  const auto beside = [&](Vertex point) {
    // The cross product with the unit vector: the distance from the endless line through a.
    return std::abs((point.x - a.from.x) * direction.y - (point.y - a.from.y) * direction.x);
  };
  const auto along = [&](Vertex point) {
    return (point.x - a.from.x) * direction.x + (point.y - a.from.y) * direction.y;
  };
  if (beside(b.from) > tolerance || beside(b.to) > tolerance) return false;
  // From here on both run the same way. The ends of b may be swapped even if nothing is cancelled,
  // so callers can't rely on the direction of a segment.
  if (along(b.to) < along(b.from)) std::swap(b.from, b.to);
  if (std::min(along(b.to), length) - std::max(along(b.from), 0.0) < shortest) return false;
  // With a from 0 to 10 and b from 4 to 6, a becomes 0 to 4 and b 10 to 6: the shared stretch is
  // gone. Two equal segments both shrink to length 0.
  std::swap(a.to, b.from);
  return true;
}

class Hatcher {
 public:
  Hatcher(std::span<const std::pair<Vertex, Vertex>> edges, std::vector<PathPoint>& path)
      : edges_(edges), path_(path) {}

  // False when the polygon lies between two lines.
  bool draw(double degrees, double spacing, double nextSpacing) {
    const double angle = degrees * std::numbers::pi / 180;
    const double sine = std::sin(angle);
    const double cosine = std::cos(angle);
    std::vector<Edge> edges;
    double lowest = std::numeric_limits<double>::max();
    double highest = std::numeric_limits<double>::lowest();
    for (const auto& [from, to] : edges_) {
      const Edge edge{from.x * sine - from.y * cosine, to.x * sine - to.y * cosine, from, to};
      // The start of each edge is enough, since in closed parts every corner starts an edge or
      // equals one that does.
      lowest = std::min(lowest, edge.p1);
      highest = std::max(highest, edge.p1);
      edges.push_back(edge);
    }
    // The first multiple of the distance above the lowest corner, counted from the origin and not
    // from the polygon. For 0.3 and a distance of 0.25 it is 0.5. A line along the lowest edge
    // itself is left out.
    double line = (std::floor((lowest + tolerance) / spacing) + 1) * spacing;
    if (line > highest) return false;
    while (line < highest - tolerance) {
      drawLine(edges, line);
      line += spacing;
      // From 0.3 with distances 0.3 and 0.1, the lines lie at 0.3, 0.6, 0.7, 1.0 and so on.
      std::swap(spacing, nextSpacing);
    }
    return true;
  }

 private:
  void drawLine(std::span<const Edge> edges, double line) {
    std::vector<Vertex> crossings;
    for (const Edge& edge : edges) {
      if (edge.meets(line)) crossings.push_back(edge.at(line));
    }
    if (crossings.empty()) return;
    std::sort(crossings.begin(), crossings.end(), [](Vertex a, Vertex b) {
      // On a horizontal line the y values differ by rounding only, so x has to decide there.
      return std::abs(a.y - b.y) > tolerance ? a.y < b.y : a.x < b.x;
    });
    // There and back again, as a pen would move.
    if (std::exchange(backwards_, !backwards_)) std::reverse(crossings.begin(), crossings.end());
    // Crossings 0 and 1 make a stroke, 2 and 3 the next. Closed parts give an even number of them.
    for (std::size_t i = 0; i < crossings.size(); ++i) path_.push_back({crossings[i], i % 2 == 0});
  }

  std::span<const std::pair<Vertex, Vertex>> edges_;
  std::vector<PathPoint>& path_;
  // Kept between calls of draw, so the crossing lines go on alternating. Lines without crossings
  // don't change it.
  bool backwards_ = true;
};

}  // namespace

std::vector<PathPoint> hatchPolygon(std::span<const Vertex> polygon, const HatchPattern& pattern,
                                    HatchMode mode) {
  std::vector<PathPoint> path;
  if (pattern.code < 100 || pattern.code > 220) return path;

  std::vector<std::pair<Vertex, Vertex>> edges;
  std::size_t first = 0;  // of the part
  bool closed = false;
  for (std::size_t i = 0; i < polygon.size(); ++i) {
    // The point after a closing one opens the next part, and no edge joins the two.
    if (closed) first = i;
    const bool starts = i == first;
    closed = !starts && same(polygon[i], polygon[first]);
    if (!starts) edges.emplace_back(polygon[i - 1], polygon[i]);
    if (mode != HatchMode::hatchOnly) path.push_back({polygon[i], starts});
  }

  const HatchLines lines = linesOf(pattern);
  // `closed` speaks of the last part only, but a new part can't begin before the one ahead of it
  // is closed.
  if (!closed || mode == HatchMode::outlineOnly || lines.spacing == 0) return path;
  Hatcher hatcher(edges, path);
  const bool drawn = hatcher.draw(lines.degrees, lines.spacing, lines.nextSpacing);
  if (drawn && lines.crossed) {
    hatcher.draw(lines.degrees + 90, lines.spacing, lines.nextSpacing);
  }
  return path;
}

std::vector<Segment> cancelCoincidentSegments(std::vector<Segment> segments) {
  // What is left of two segments may lie on a third one that was compared before.
  for (bool changed = true; changed;) {
    changed = false;
    for (std::size_t i = 0; i < segments.size(); ++i) {
      for (std::size_t j = i + 1; j < segments.size(); ++j) {
        changed |= cancel(segments[i], segments[j]);
      }
    }
  }
  std::erase_if(segments, [](const Segment& segment) { return lengthOf(segment) < shortest; });
  if (segments.size() < 3) segments.clear();
  return segments;
}

void drawPath(KlPainter& painter, std::span<const PathPoint> path, Vertex offset) {
  for (const PathPoint& point : path) {
    // The offset is added before the conversion to whole numbers, so that fractions add up: 0.6
    // and 0.5 make 1.1, not 0 and 0.
    const PointDv device{foundation::truncToInt32(point.at.x + offset.x),
                         foundation::truncToInt32(point.at.y + offset.y)};
    point.starts ? painter.moveTo(device) : painter.lineTo(device);
  }
}

}  // namespace canvas
