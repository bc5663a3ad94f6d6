#include "platform/graphics/cairo/stroke.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <vector>

#include "platform/graphics/cairo/cairo_support.h"
#include "platform/graphics/cairo/cutting.h"

namespace platform {
namespace {

// Thinner pens draw lines of one pixel.
constexpr double thinBelow = 1.5;

cairo_line_cap_t toCairo(Cap cap) {
  constexpr cairo_line_cap_t caps[] = {CAIRO_LINE_CAP_BUTT, CAIRO_LINE_CAP_SQUARE,
                                       CAIRO_LINE_CAP_ROUND};
  return caps[static_cast<int>(cap)];
}

// One end of an open figure: its last point, and the direction in which the line arrives there.
struct End {
  PointF point;
  PointF direction;
};

template <class Iterator>
End endOf(Iterator last, Iterator first, PointF directionOfDot) {
  for (Iterator before = last; before != first; ++before) {
    const double x = last->x - before->x, y = last->y - before->y;
    if (const double length = std::hypot(x, y); length > 0)
      return {*last, {x / length, y / length}};
  }
  return {*last, directionOfDot};
}

PointF moved(const End& end, double distance) {
  return {end.point.x + end.direction.x * distance, end.point.y + end.direction.y * distance};
}

void fillCap(cairo_t* context, const End& end, Cap cap, double width) {
  if (cap == Cap::flat) return;
  const double angle = std::atan2(end.direction.y, end.direction.x);
  cairo_save(context);
  cairo_translate(context, end.point.x, end.point.y);
  cairo_rotate(context, angle);
  if (cap == Cap::square) {
    cairo_rectangle(context, 0, -width / 2, width / 2, width);
  } else {
    cairo_arc(context, 0, 0, width / 2, -std::numbers::pi / 2, std::numbers::pi / 2);
  }
  cairo_restore(context);
  cairo_fill(context);
}

// Draws the context's path; the width is in its units, and `before` the length of the line before
// it. Cairo writes a matrix into a PDF file for each line whose pen is not in units of the page.
void strokePath(cairo_t* context, const Pen& pen, double width, double before = 0) {
  cairo_matrix_t matrix;
  cairo_get_matrix(context, &matrix);
  const double scale = matrix.xx;
  std::array<double, 10> lengths;
  int count = 0;
  for (const int length : pen.dashes.lengths()) lengths[count++] = length * width * scale;
  cairo_identity_matrix(context);
  cairo_set_line_width(context, width * scale);
  cairo_set_dash(context, lengths.data(), count, (pen.dashOffset * width + before) * scale);
  cairo_stroke(context);
  cairo_set_matrix(context, &matrix);
}

void strokeFigure(cairo_t* context, Polyline figure, const Pen& pen, double width, bool thin,
                  const RectF& area) {
  std::vector<PointF>& points = figure.points;
  const End start = endOf(points.begin(), points.end(), {-1, 0});
  const End end = endOf(points.rbegin(), points.rend(), {1, 0});
  if (figure.closed) {
    points.push_back(points.front());
  } else if (thin) {
    // Dashes count in pixels, from the first one on in both directions.
    points.front() = moved(start, 0.5);
    points.back() = moved(end, 0.5);
    if (points.size() == 1) points.push_back(moved(start, 0.5));
  }

  const std::vector<LinePiece> pieces = cutLine(points, area);
  const bool whole = pieces.size() == 1 && pieces.front().points.size() == points.size();
  for (const LinePiece& piece : pieces) {
    for (const PointF& point : piece.points) cairo_line_to(context, point.x, point.y);
    if (figure.closed && whole) cairo_close_path(context);
    strokePath(context, pen, width, piece.before);
  }
  if (!figure.closed && !thin) {
    fillCap(context, start, pen.startCap, width);
    fillCap(context, end, pen.endCap, width);
  }
}

bool hasDot(const Path& path) {
  const std::span<const PointF> points = path.points();
  return std::ranges::adjacent_find(points) != points.end() || points.size() == 1;
}

}  // namespace

double penScale(const Matrix& matrix) {
  return std::sqrt(std::abs(matrix.xx * matrix.yy - matrix.xy * matrix.yx));
}

double strokeWidth(const Pen& pen, const Matrix& matrix) {
  const double width = pen.width * penScale(matrix);
  return width < thinBelow ? 1 : width;
}

void stroke(cairo_t* context, const Path& path, const Matrix& matrix, const Pen& pen,
            const Rect& visible) {
  const double width = strokeWidth(pen, matrix);
  const bool thin = width == 1;
  // Solid lines may be long; Cairo counts up to 2^23.
  const double margin = pen.dashes.empty() ? 1 << 20 : 4096;
  const RectF area{visible.x - margin, visible.y - margin, visible.width + 2 * margin,
                   visible.height + 2 * margin};
  const bool sameCaps = thin || pen.startCap == pen.endCap;

  cairo_set_line_join(context, CAIRO_LINE_JOIN_MITER);
  if (pen.dashes.empty() && sameCaps && !reachesOut(path, matrix, area) && !hasDot(path)) {
    cairo_set_line_cap(context, thin ? CAIRO_LINE_CAP_SQUARE : toCairo(pen.startCap));
    // Pointed corners of thin lines would look like a line of their own.
    if (thin) cairo_set_line_join(context, CAIRO_LINE_JOIN_ROUND);
    addPath(context, path, matrix);
    strokePath(context, pen, width);
    return;
  }
  cairo_set_line_cap(context, CAIRO_LINE_CAP_BUTT);
  for (Polyline& figure : flattened(path, matrix)) {
    strokeFigure(context, std::move(figure), pen, width, thin, area);
  }
}

}  // namespace platform
