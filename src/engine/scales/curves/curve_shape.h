#pragma once

#include <cstddef>
#include <optional>
#include <span>
#include <vector>

#include "engine/scales/curves/curve_points.h"

// The geometry of curves: their line, the areas between two of them, and hits. All of it is linear.
namespace engine {

class YcNumericBand;
class YcTimeBand;

// A place in the plane of a curve: time and value, or world x and minus world y. Either way a
// larger y is higher up.
struct Vertex {
  double x;
  double y;
  bool operator==(const Vertex&) const = default;
};
using Polyline = std::vector<Vertex>;

// The line of a curve, and the first and the last of the points that it was made from.
struct CurveOutline {
  Polyline line;
  std::size_t first = 0;
  std::size_t last = 0;
};

// Turns times and values into world coordinates; what lies outside the bands into their edges.
struct CurveCell {
  const YcTimeBand& times;
  const YcNumericBand& values;

  double limited(double value) const;
  Vertex vertexOf(const CurvePoint& point) const;
};
std::vector<PointWd> toWorld(std::span<const Vertex> line);

// The whole curve, in times and values.
Polyline outlineInValues(CurveCourse curve);
// The points from `first` to `last`, in the world.
CurveOutline outlineInWorld(CurveCourse curve, const CurveCell& cell, std::size_t first,
                            std::size_t last);

// A line of steps that passes over dips narrower than that: such as the nights in the load of a
// year, between whose edges nothing would be seen but lines.
Polyline withoutNarrowDips(const Polyline& steps, double width);

// The area between a curve and its reference as one polygon; empty unless they share some x.
Polyline wholeArea(const Polyline& curve, const Polyline& reference);

// A part of that area in which the curve stays on one side of the reference.
struct FillPiece {
  bool isAbove;
  Polyline polygon;
  Vertex entry;  // where the curve leaves the reference, and where it comes back
  Vertex exit;
};
std::vector<FillPiece> fillPieces(const Polyline& curve, const Polyline& reference);

// The first segment near the centre of the rectangle: within its size, or 0.75 mm.
inline int32_t getHitTolerance(const RectWd& rect) {
  return std::max({75, widthOf(rect), heightOf(rect)});
}
std::optional<std::size_t> findHitSegment(std::span<const PointWd> line, const RectWd& rect);

}  // namespace engine
