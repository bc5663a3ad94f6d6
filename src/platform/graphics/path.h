#pragma once

#include <span>
#include <vector>

#include "platform/graphics/geometry.h"

namespace platform {

// Figures of lines and curves, to be filled or drawn with a pen.
//
// What is added within one figure is joined: a straight line leads from the last point to the
// first of the next element. addRectangle, addPolygon and addEllipse make closed figures of their
// own. Points are kept in the order in which they were given.
class Path {
 public:
  void startFigure();
  void closeFigure();

  void addLine(PointF from, PointF to);
  void addLines(std::span<const PointF> points);
  // Bézier curves: where they start, and for each curve two control points and its end.
  void addCurves(std::span<const PointF> points);
  // Part of the ellipse in `box`; angles in degrees, clockwise from the right.
  void addArc(const RectF& box, double start, double sweep);

  void addRectangle(const RectF& rect);
  void addPolygon(std::span<const PointF> points);
  void addEllipse(const RectF& box);

  void clear();
  bool empty() const { return steps_.empty(); }

  // Where figures overlap an even number of times there is a hole.
  bool contains(PointF point) const;

  // How others walk through the path: `move` and `line` take one point, `curve` takes three (two
  // control points and the end), `close` none.
  enum class Step : unsigned char { move, line, curve, close };
  std::span<const Step> steps() const { return steps_; }
  std::span<const PointF> points() const { return points_; }

 private:
  void lineTo(PointF point);

  std::vector<Step> steps_;
  std::vector<PointF> points_;
  bool figureOpen_ = false;
};

// A figure of a path whose curves have become short lines. A closed one does not repeat its first
// point.
struct Polyline {
  std::vector<PointF> points;
  bool closed = false;
};

// Mapped by the matrix; after that the lines keep to within a tenth of a unit of the curves.
std::vector<Polyline> flattened(const Path& path, const Matrix& matrix = {});

}  // namespace platform
