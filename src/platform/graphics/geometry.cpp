/*
 * Makes matrices for turning, fitting, joining and undoing, and maps rectangles with them. In a
 * product the right factor acts first, which between() relies on: it moves the corner of `from` to
 * the origin, scales, then moves to the corner of `to`.
 */
#include "platform/graphics/geometry.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace platform {

Matrix Matrix::rotation(double degrees) {
  const double quarters = degrees / 90;
  if (quarters == std::floor(quarters)) {
    // The cosine is the sine one quarter further on. For -90 degrees, -1 & 3 is 3: the sine is -1
    // and the cosine 0, without the rounding errors of std::cos.
    constexpr int sines[] = {0, 1, 0, -1};
    const int quarter = static_cast<int>(std::fmod(quarters, 4)) & 3;
    const double sine = sines[quarter];
    const double cosine = sines[(quarter + 1) & 3];
    return {cosine, sine, -sine, cosine, 0, 0};
  }
  const double angle = degrees * std::numbers::pi / 180;
  return {std::cos(angle), std::sin(angle), -std::sin(angle), std::cos(angle), 0, 0};
}

Matrix Matrix::between(const RectF& from, const RectF& to) {
  return translation(to.x, to.y) * scaling(to.width / from.width, to.height / from.height) *
         translation(-from.x, -from.y);
}

RectF Matrix::map(const RectF& rect) const {
  const PointF a = map(PointF{rect.x, rect.y});
  // Negative parts move the left or top edge: 4 by 2 at the origin, turned by 90 degrees, has x =
  // -2 and measures 2 by 4.
  const double alongX = xx * rect.width, acrossX = xy * rect.height;
  const double alongY = yx * rect.width, acrossY = yy * rect.height;
  return {a.x + std::min(alongX, 0.0) + std::min(acrossX, 0.0),
          a.y + std::min(alongY, 0.0) + std::min(acrossY, 0.0),
          std::abs(alongX) + std::abs(acrossX), std::abs(alongY) + std::abs(acrossY)};
}

Matrix Matrix::inverse() const {
  const double area = xx * yy - xy * yx;
  return {yy / area,
          -yx / area,
          -xy / area,
          xx / area,
          (xy * dy - yy * dx) / area,
          (yx * dx - xx * dy) / area};
}

Matrix operator*(const Matrix& outer, const Matrix& inner) {
  return {outer.xx * inner.xx + outer.xy * inner.yx,
          outer.yx * inner.xx + outer.yy * inner.yx,
          outer.xx * inner.xy + outer.xy * inner.yy,
          outer.yx * inner.xy + outer.yy * inner.yy,
          outer.xx * inner.dx + outer.xy * inner.dy + outer.dx,
          outer.yx * inner.dx + outer.yy * inner.dy + outer.dy};
}

}  // namespace platform
