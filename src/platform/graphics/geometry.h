#pragma once

#include <algorithm>
#include <cmath>

namespace platform {

// Places and sizes in pixels. The centre of a pixel lies on whole numbers.
struct Point {
  int x = 0;
  int y = 0;
  bool operator==(const Point&) const = default;
};

struct PointF {
  double x = 0;
  double y = 0;
  bool operator==(const PointF&) const = default;
};

// Shapes without smoothing are drawn so far up and to the left, in pixels. A pixel whose centre
// lies on an edge then belongs to the area to the right of the edge, or below it.
constexpr double hair = 1.0 / 32;

struct Size {
  int width = 0;
  int height = 0;
  bool operator==(const Size&) const = default;
};

// Covers the columns x to x + width - 1 and the rows y to y + height - 1.
struct Rect {
  int x = 0;
  int y = 0;
  int width = 0;
  int height = 0;

  int right() const { return x + width; }
  int bottom() const { return y + height; }
  bool empty() const { return width <= 0 || height <= 0; }
  bool contains(Point point) const {
    return point.x >= x && point.x < right() && point.y >= y && point.y < bottom();
  }
  bool operator==(const Rect&) const = default;
};

// The part that both have; an empty rectangle when there is none.
inline Rect intersection(const Rect& a, const Rect& b) {
  const int left = std::max(a.x, b.x), top = std::max(a.y, b.y);
  const int right = std::min(a.right(), b.right()), bottom = std::min(a.bottom(), b.bottom());
  if (left >= right || top >= bottom) return {};
  return {left, top, right - left, bottom - top};
}

struct RectF {
  double x = 0;
  double y = 0;
  double width = 0;
  double height = 0;

  double right() const { return x + width; }
  double bottom() const { return y + height; }
  bool operator==(const RectF&) const = default;
};

// Limited to a billion either way, so that sums of a few such numbers stay within an int.
inline int clampedToInt(double value) {
  if (!(value > -1e9)) return -1'000'000'000;  // also for "not a number"
  return static_cast<int>(std::min(value, 1e9));
}

// With the whole numbers that are next to its edges.
inline Rect nearest(const RectF& rect) {
  const auto round = [](double edge) { return clampedToInt(std::round(edge)); };
  const int x = round(rect.x), y = round(rect.y);
  return {x, y, round(rect.right()) - x, round(rect.bottom()) - y};
}

// Maps (x, y) to (xx * x + xy * y + dx, yx * x + yy * y + dy).
struct Matrix {
  double xx = 1;
  double yx = 0;
  double xy = 0;
  double yy = 1;
  double dx = 0;
  double dy = 0;

  static Matrix translation(double x, double y) { return {1, 0, 0, 1, x, y}; }
  static Matrix scaling(double x, double y) { return {x, 0, 0, y, 0, 0}; }
  // Clockwise, as y grows downwards. Quarter turns are exact.
  static Matrix rotation(double degrees);
  // Leads the rectangle `from`, which has a size, to `to`.
  static Matrix between(const RectF& from, const RectF& to);

  PointF map(PointF point) const {
    return {xx * point.x + xy * point.y + dx, yx * point.x + yy * point.y + dy};
  }
  // The smallest upright rectangle around the mapped one.
  RectF map(const RectF& rect) const;
  // Of a matrix that does not flatten everything to a line.
  Matrix inverse() const;
  bool operator==(const Matrix&) const = default;
};

// First `inner`, then `outer`.
Matrix operator*(const Matrix& outer, const Matrix& inner);

}  // namespace platform
