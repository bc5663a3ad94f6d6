#pragma once

#include <vector>

namespace canvas {

class KlPainter;

struct PathPoint {
  double x = 0;
  double y = 0;
  bool starts = false;  // a new line, else it leads here from the point before
  bool operator==(const PathPoint&) const = default;
};

struct HatchPattern {
  int code = 0;        // 100 to 220; others draw nothing
  double scale = 1.0;  // of the distances that belong to the code
  double spacing = 0;  // of codes 119 and 220
};

enum class HatchMode { both, outlineOnly, hatchOnly };

// The outline of a polygon and the lines that hatch it. The polygon may have several parts: a point
// equal to the first of its part closes it. Only closed ones are hatched.
std::vector<PathPoint> hatchPolygon(const std::vector<PathPoint>& polygon,
                                    const HatchPattern& pattern, HatchMode mode = HatchMode::both);

// Draws such a path with the painter's moveTo and lineTo.
void drawPath(KlPainter& painter, const std::vector<PathPoint>& path);

struct Segment {
  double x1 = 0;
  double y1 = 0;
  double x2 = 0;
  double y2 = 0;
  bool operator==(const Segment&) const = default;
};

// Where segments lie on each other they cancel out, so that the borders of several shapes become
// the outline of them all. Fewer than three segments are no outline: the result is empty.
std::vector<Segment> cancelCoincidentSegments(std::vector<Segment> segments);

}  // namespace canvas
