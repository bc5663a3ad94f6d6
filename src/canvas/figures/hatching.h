#pragma once

#include <span>
#include <vector>

namespace canvas {

class KlPainter;

struct Vertex {
  double x = 0;
  double y = 0;
  bool operator==(const Vertex&) const = default;
};

// Lines one after the other.
struct PathPoint {
  Vertex at;
  bool starts = false;  // a new line, else one leads here from the point before
  bool operator==(const PathPoint&) const = default;
};

struct HatchPattern {
  int code = 0;        // a line hatch of FillPattern; others draw nothing
  double scale = 1.0;  // of the distances between lines
  double spacing = 0;  // of the two patterns that have no distance of their own
};

enum class HatchMode { both, outlineOnly, hatchOnly };

// The outline of a polygon and the lines that hatch it. The polygon may have several parts: a point
// equal to the first of its part closes it. A polygon that ends open gets no hatch.
std::vector<PathPoint> hatchPolygon(std::span<const Vertex> polygon, const HatchPattern& pattern,
                                    HatchMode mode = HatchMode::both);

// Draws such a path with the painter's moveTo and lineTo.
void drawPath(KlPainter& painter, std::span<const PathPoint> path, Vertex offset = {});

struct Segment {
  Vertex from;
  Vertex to;
  bool operator==(const Segment&) const = default;
};

// Where segments lie on each other they cancel out, so that the borders of several shapes become
// the outline of them all. Fewer than three are no outline: the result is empty.
std::vector<Segment> cancelCoincidentSegments(std::vector<Segment> segments);

}  // namespace canvas
