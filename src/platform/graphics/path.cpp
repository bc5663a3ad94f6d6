/*
 * Collects figures of lines and cubic curves and turns them into polylines. Steps and points lie
 * in two lists: a move or line owns one point, a curve three and a close none, so whatever adds a
 * step must add exactly its points. figureOpen_ decides whether the next point starts a figure or
 * continues one. flattened walks both lists in step, and contains works on its result.
 */
#include "platform/graphics/path.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace platform {
namespace {

// Enough lines that none strays from the curve by more than a tenth.
int linesForCurve(PointF a, PointF b, PointF c, PointF d) {
  // The larger second difference of the control points measures how far the curve bends; n lines
  // stray from it by at most 0.75 * bend / n². A bend of 30 gives the root of 225, so 15 lines. A
  // straight curve with even spacing gives 0, which is raised to 1.
  const double bend = std::max(std::hypot(a.x - 2 * b.x + c.x, a.y - 2 * b.y + c.y),
                               std::hypot(b.x - 2 * c.x + d.x, b.y - 2 * c.y + d.y));
  return std::clamp(clampedToInt(std::ceil(std::sqrt(bend * 0.75 / 0.1))), 1, 1000);
}

PointF pointOfCurve(PointF a, PointF b, PointF c, PointF d, double t) {
  const double s = 1 - t;
  const double wa = s * s * s, wb = 3 * s * s * t, wc = 3 * s * t * t, wd = t * t * t;
  return {wa * a.x + wb * b.x + wc * c.x + wd * d.x, wa * a.y + wb * b.y + wc * c.y + wd * d.y};
}

}  // namespace

// Stores nothing, so a figure without points leaves no trace; the next lineTo becomes a move.
void Path::startFigure() { figureOpen_ = false; }

void Path::closeFigure() {
  // Written only for an open figure, so closing twice does no harm and flattened finds a figure
  // for each close.
  if (figureOpen_) steps_.push_back(Step::close);
  figureOpen_ = false;
}

void Path::lineTo(PointF point) {
  steps_.push_back(figureOpen_ ? Step::line : Step::move);
  points_.push_back(point);
  figureOpen_ = true;
}

void Path::addLine(PointF from, PointF to) {
  lineTo(from);
  lineTo(to);
}

void Path::addLines(std::span<const PointF> points) {
  for (const PointF& point : points) lineTo(point);
}

// The first point is the start, and each three after it make a curve. Points left over are
// ignored: of 6 points, the last two.
void Path::addCurves(std::span<const PointF> points) {
  if (points.empty()) return;
  // A start away from the current point is joined to it by a line. The last point is looked at
  // only in an open figure, where there is one.
  if (!figureOpen_ || points_.back() != points.front()) lineTo(points.front());
  for (std::size_t i = 1; i + 2 < points.size(); i += 3) {
    steps_.push_back(Step::curve);
    points_.insert(points_.end(), {points[i], points[i + 1], points[i + 2]});
  }
}

void Path::addArc(const RectF& box, double start, double sweep) {
  const double radiusX = box.width / 2, radiusY = box.height / 2;
  const PointF center{box.x + radiusX, box.y + radiusY};
  sweep = std::clamp(sweep, -360.0, 360.0);
  // A curve covers at most 90 degrees, where a cubic comes very close to a circle. A sweep of 200
  // gives 3 curves of about 66.7 degrees; a sweep of 0 still gives one.
  const int curves = std::max(1, clampedToInt(std::ceil(std::abs(sweep) / 90)));
  const double step = sweep / curves;
  // How far the control points of each curve lie along its tangents, in radii.
  const double reach = 4.0 / 3 * std::tan(step / 4 * std::numbers::pi / 180);

  const auto onUnitCircle = [](double degrees) {
    const Matrix turn = Matrix::rotation(degrees);
    return PointF{turn.xx, turn.yx};
  };
  const auto place = [&](double x, double y) {
    return PointF{center.x + radiusX * x, center.y + radiusY * y};
  };
  PointF from = onUnitCircle(start);
  // In an open figure this draws a line to the start of the arc, as a pie needs; otherwise it
  // starts a new figure.
  lineTo(place(from.x, from.y));
  for (int i = 1; i <= curves; ++i) {
    const PointF to = onUnitCircle(start + i * step);
    steps_.push_back(Step::curve);
    // The tangent at (x, y) of the unit circle is (-y, x). The first control point lies forward
    // along it from the start, the second backward from the end. A negative sweep makes reach
    // negative and turns both round.
    points_.push_back(place(from.x - reach * from.y, from.y + reach * from.x));
    points_.push_back(place(to.x + reach * to.y, to.y - reach * to.x));
    points_.push_back(place(to.x, to.y));
    from = to;
  }
}

void Path::addRectangle(const RectF& rect) {
  const PointF corners[] = {{rect.x, rect.y},
                            {rect.right(), rect.y},
                            {rect.right(), rect.bottom()},
                            {rect.x, rect.bottom()}};
  addPolygon(corners);
}

void Path::addPolygon(std::span<const PointF> points) {
  startFigure();
  addLines(points);
  closeFigure();
}

void Path::addEllipse(const RectF& box) {
  startFigure();
  addArc(box, 0, 360);
  closeFigure();
}

void Path::clear() {
  steps_.clear();
  points_.clear();
  figureOpen_ = false;
}

// Counts the edges to the left of the point; an odd number means inside. Each edge includes one
// end in height and not the other, so a corner level with the point is not counted twice, and
// level edges drop out before the division by their height.
bool Path::contains(PointF point) const {
  bool inside = false;
  for (const Polyline& figure : flattened(*this)) {
    // Starting from the last point treats figures that were left open as closed.
    PointF from = figure.points.back();
    for (const PointF& to : figure.points) {
      if ((from.y <= point.y) != (to.y <= point.y) &&
          from.x + (point.y - from.y) * (to.x - from.x) / (to.y - from.y) <= point.x) {
        inside = !inside;
      }
      from = to;
    }
  }
  return inside;
}

std::vector<Polyline> flattened(const Path& path, const Matrix& matrix) {
  std::vector<Polyline> figures;
  const PointF* next = path.points().data();
  for (const Path::Step step : path.steps()) {
    switch (step) {
      case Path::Step::move:
        figures.emplace_back();
        [[fallthrough]];
      case Path::Step::line:
        // Points are mapped before curves are split, so the tolerance of a tenth holds in the
        // units of the result, however much the matrix enlarges.
        figures.back().points.push_back(matrix.map(*next++));
        break;
      case Path::Step::curve: {
        const PointF a = figures.back().points.back();
        const PointF b = matrix.map(next[0]), c = matrix.map(next[1]), d = matrix.map(next[2]);
        const int lines = linesForCurve(a, b, c, d);
        for (int i = 1; i < lines; ++i) {
          figures.back().points.push_back(pointOfCurve(a, b, c, d, static_cast<double>(i) / lines));
        }
        // The end is added as it is, free of rounding, so that a curve meets what follows exactly.
        figures.back().points.push_back(d);
        next += 3;
        break;
      }
      case Path::Step::close: {
        std::vector<PointF>& points = figures.back().points;
        // The closed flag already stands for the line back to the start, so a repeated first point
        // would add an edge without length. A figure of one point keeps it.
        if (points.size() > 1 && points.front() == points.back()) points.pop_back();
        figures.back().closed = true;
        break;
      }
    }
  }
  return figures;
}

}  // namespace platform
