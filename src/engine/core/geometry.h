#pragma once

#include <algorithm>
#include <cstdint>

#include "canvas/geometry.h"
#include "foundation/core/object.h"
#include "vocabulary/flags.h"
#include "vocabulary/result.h"

namespace engine {

using namespace canvas;
using namespace foundation;
using namespace vocabulary;

// Rows follow one another along y, columns along x. What holds for both is written once.
enum class Axis : uint8_t { row = 1, column = 2, y = row, x = column };

constexpr Axis bothAxes[] = {Axis::row, Axis::column};
constexpr Axis across(Axis axis) { return axis == Axis::row ? Axis::column : Axis::row; }

template <class T>
struct PerAxis {
  T row{};
  T column{};

  constexpr T& operator[](Axis axis) { return axis == Axis::row ? row : column; }
  constexpr const T& operator[](Axis axis) const { return axis == Axis::row ? row : column; }
  bool operator==(const PerAxis&) const = default;
};

// A stretch of one axis, in world units.
struct Span {
  int32_t from = 0;
  int32_t to = 0;

  constexpr int32_t length() const { return to - from; }
  constexpr int32_t middle() const { return from + length() / 2; }
  constexpr bool contains(int32_t at) const { return from <= at && at <= to; }
  bool operator==(const Span&) const = default;
};

// To overlap is to share more than an end; to touch, an end is enough.
constexpr bool overlaps(Span a, Span b) { return a.from < b.to && b.from < a.to; }
constexpr bool touches(Span a, Span b) { return a.from <= b.to && b.from <= a.to; }
constexpr Span unite(Span a, Span b) { return {std::min(a.from, b.from), std::max(a.to, b.to)}; }

constexpr int32_t& along(PointWd& point, Axis axis) { return axis == Axis::x ? point.x : point.y; }
constexpr int32_t along(const PointWd& point, Axis axis) {
  return axis == Axis::x ? point.x : point.y;
}
constexpr int32_t& along(SizeWd& size, Axis axis) {
  return axis == Axis::x ? size.width : size.height;
}
constexpr int32_t along(const SizeWd& size, Axis axis) {
  return axis == Axis::x ? size.width : size.height;
}
constexpr Span along(const RectWd& rect, Axis axis) {
  return axis == Axis::x ? Span{rect.x1, rect.x2} : Span{rect.y1, rect.y2};
}

// From what lies on the axis and what lies across it.
constexpr PointWd pointOf(Axis axis, int32_t on, int32_t crosswise) {
  return axis == Axis::x ? PointWd{on, crosswise} : PointWd{crosswise, on};
}
constexpr RectWd rectOf(Axis axis, Span on, Span crosswise) {
  return axis == Axis::x ? RectWd{on.from, crosswise.from, on.to, crosswise.to}
                         : RectWd{crosswise.from, on.from, crosswise.to, on.to};
}

constexpr int32_t widthOf(const RectWd& rect) { return rect.x2 - rect.x1; }
constexpr int32_t heightOf(const RectWd& rect) { return rect.y2 - rect.y1; }

constexpr bool overlaps(const RectWd& a, const RectWd& b) {
  return a.x1 < b.x2 && b.x1 < a.x2 && a.y1 < b.y2 && b.y1 < a.y2;
}
constexpr bool touches(const RectWd& a, const RectWd& b) {
  return a.x1 <= b.x2 && b.x1 <= a.x2 && a.y1 <= b.y2 && b.y1 <= a.y2;
}
constexpr bool contains(const RectWd& rect, PointWd point) {
  return rect.x1 <= point.x && point.x <= rect.x2 && rect.y1 <= point.y && point.y <= rect.y2;
}
constexpr RectWd unite(const RectWd& a, const RectWd& b) {
  return {std::min(a.x1, b.x1), std::min(a.y1, b.y1), std::max(a.x2, b.x2), std::max(a.y2, b.y2)};
}
// Of rectangles that do not touch, the corners come out in the wrong order.
constexpr RectWd intersect(const RectWd& a, const RectWd& b) {
  return {std::max(a.x1, b.x1), std::max(a.y1, b.y1), std::min(a.x2, b.x2), std::min(a.y2, b.y2)};
}
constexpr RectWd widened(const RectWd& rect, int32_t by) {
  return {rect.x1 - by, rect.y1 - by, rect.x2 + by, rect.y2 + by};
}
constexpr RectWd widened(const RectWd& rect, const Sides<int32_t>& by) {
  return {rect.x1 - by.left, rect.y1 - by.top, rect.x2 + by.right, rect.y2 + by.bottom};
}
constexpr RectWd narrowed(const RectWd& rect, const Sides<int32_t>& by) {
  return {rect.x1 + by.left, rect.y1 + by.top, rect.x2 - by.right, rect.y2 - by.bottom};
}
constexpr RectWd moved(const RectWd& rect, PointWd by) {
  return {rect.x1 + by.x, rect.y1 + by.y, rect.x2 + by.x, rect.y2 + by.y};
}

// The nearest world coordinate to what was worked out in 64 bits.
constexpr int32_t limited(int64_t value) {
  return static_cast<int32_t>(std::clamp<int64_t>(value, INT32_MIN, INT32_MAX));
}

}  // namespace engine
