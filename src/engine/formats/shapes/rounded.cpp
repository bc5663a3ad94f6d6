/*
 * Works out rectangles with round corners, circles and ellipses as polygons, from one quarter of
 * ten points that is mirrored into the other three. Layout comes first: areaWithin of the rounded
 * shape and boxAround of the circle set the radii, which the ports and the stored form then read.
 * Outlines take their radius from the rectangle at hand, so they also serve other sizes. The
 * fields methods rebuild the arcs from the radii and put them in the stored order.
 */
#include "engine/formats/shapes/rounded.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <numbers>

#include "engine/formats/shapes/slanted.h"
#include "engine/formats/stored_values.h"
#include "foundation/core/rounding.h"

namespace engine {
namespace {

// Ten points leave nine steps in a quarter turn, so one is ten degrees.
constexpr double arcStep = std::numbers::pi / 2 / (YcArc::maximumPoints - 1);

// Four quarters around the corners of `centers`, clockwise from the top of the upper right one.
// `quarter` runs from the right to the bottom.
Outline aroundCenters(std::span<const PointWd> quarter, const RectWd& centers) {
  Outline outline;
  const auto add = [&](PointWd center, int signX, int signY) {
    const auto start = static_cast<std::ptrdiff_t>(outline.size());
    for (const PointWd point : quarter) {
      outline.push_back({center.x + signX * point.x, center.y + signY * point.y});
    }
    // Mirroring along one axis turns the direction round, and along both restores it. The upper
    // right and lower left quarters therefore have to be reversed, or the outline would jump back
    // and forth.
    if (signX != signY) std::reverse(outline.begin() + start, outline.end());
  };
  add({centers.x2, centers.y1}, 1, -1);
  add({centers.x2, centers.y2}, 1, 1);
  add({centers.x1, centers.y2}, -1, 1);
  add({centers.x1, centers.y1}, -1, -1);
  return outline;
}

// Of such an outline: the middle of the lower left quarter, and the half from there on.
std::size_t lowerLeftOf(const Outline& outline) { return outline.size() * 5 / 8; }

Outline upperLeftHalfOf(Outline outline) {
  // Of 40 points this keeps 25 to 39 and then 0 to 4: from the lower left over the top to the
  // middle of the upper right quarter.
  std::rotate(outline.begin(), outline.begin() + std::ptrdiff_t(lowerLeftOf(outline)),
              outline.end());
  outline.resize(outline.size() / 2);
  return outline;
}

// A port at the end of a side would lie beside the rounding: it moves along the next side.
PointWd offTheCorner(PointWd port, Side side, int offset, SizeWd by) {
  // Applies to both ends of a side, and they move the same way. Ports in between stay where they
  // are.
  if (std::abs(offset) != PortCode::maxOffset) return port;
  const PointWd way =
      Sides<PointWd>{{by.width, 0}, {0, by.height}, {-by.width, 0}, {0, -by.height}}[side];
  return {port.x + way.x, port.y + way.y};
}

// In quarter turns from the right, clockwise.
enum class Corner { bottomRight, bottomLeft, topLeft, topRight };

void arcFields(Fields f, const YcArc::Points& quarter, std::initializer_list<Corner> corners) {
  for (const Corner corner : corners) {
    Ref<YcArc> arc = make<YcArc>();
    // Follows from the order of the enumerators: topLeft is 2 and so begins at half a turn.
    arc->startAngle = float(int(corner) * std::numbers::pi / 2);
    // The first point lies on the horizontal axis, so for an ellipse this is the horizontal
    // radius.
    arc->radius = quarter[0].x;
    const int signX = corner == Corner::bottomRight || corner == Corner::topRight ? 1 : -1;
    const int signY = corner == Corner::bottomRight || corner == Corner::bottomLeft ? 1 : -1;
    // The points are mirrored but not reversed, unlike in aroundCenters: the first one of each arc
    // lies at the left or the right.
    std::ranges::transform(quarter, arc->points.begin(), [&](PointWd point) {
      return PointWd{signX * point.x, signY * point.y};
    });
    f.ref(arc);
  }
}

void outlineArcFields(Fields f, const YcArc::Points& quarter) {
  // The order of the corners is the order in the file, and differs from that of the enumerators.
  arcFields(f, quarter,
            {Corner::topLeft, Corner::topRight, Corner::bottomRight, Corner::bottomLeft});
}

void shadowArcFields(Fields f, const YcArc::Points& quarter) {
  arcFields(f.since(29, 1, 1993), quarter,
            {Corner::topRight, Corner::bottomRight, Corner::bottomLeft});
}

}  // namespace

// YcArc

YcArc::Points YcArc::quarterOfCircle(int32_t radius) {
  Points points;
  for (std::size_t i = 0; i < points.size(); ++i) {
    // Both values are at least 0 up to rounding errors, so adding a half rounds to the nearest. A
    // radius of 100 gives (100, 0) first, (87, 50) at thirty degrees and (0, 100) last.
    points[i] = {truncToInt32(std::cos(double(i) * arcStep) * radius + 0.5),
                 truncToInt32(std::sin(double(i) * arcStep) * radius + 0.5)};
  }
  return points;
}

YcArc::Points YcArc::quarterOfEllipse(SizeWd radii) {
  const Points wide = quarterOfCircle(radii.width);
  Points points = quarterOfCircle(radii.height);
  // Each point takes its x from the circle of the one radius and its y from that of the other, at
  // the same angle.
  for (std::size_t i = 0; i < points.size(); ++i) points[i].x = wide[i].x;
  return points;
}

void YcArc::fields(Fields& f) {
  f.f32(startAngle).f32(fromAngle).i16(fromIndex).f32(toAngle).i16(toIndex);
  f.i32(radius).i16(pointCount);
  // Tested before it sizes the span: more than ten points would run past the array, and a negative
  // count would turn into a huge size. Just that many points are stored, so the split point
  // follows directly.
  if (pointCount < 0 || pointCount > maximumPoints) f.archive().corrupted();
  for (PointWd& point : std::span(points).first(std::size_t(pointCount))) {
    f.i32(point.x).i32(point.y);
  }
  f.i32(splitPoint.x).i32(splitPoint.y);
}

// YcRoundedShape

int32_t YcRoundedShape::radiusFor(int32_t height) const {
  // At least 1, as fields divides by the radius.
  return std::max(partOf(height, ratio_), 1);
}

SizeWd YcRoundedShape::boxAround(SizeWd inner) {
  const int32_t border = line() + secondFrame();
  // The ends take their room from the height, so higher fields also make the box wider.
  return {inner.width + 2 * (partOf(halfLine() + inner.height, ratio_) + border),
          inner.height + 2 * border};
}

InnerArea YcRoundedShape::areaWithin(SizeWd box) {
  // Kept for portOn and fields, which see no rectangle and so depend on this call. The outline
  // works its own radius out again.
  radius_ = radiusFor(box.height - line() - 2 * secondFrame());
  return areaBetweenEnds(box, radius_ + secondFrame(), line(), secondFrame());
}

PointWd YcRoundedShape::portOn(SizeWd box, Side side, int offset) const {
  return offTheCorner(YcShape::portOn(box, side, offset), side, offset, {radius_, radius_});
}

ShapeRules YcRoundedShape::rules() const {
  return {.outlinedShadow = style.shadowForm != ShadowForm::hexagon,
          .innerFrameCall = ShapeCall::afterFrameFields,
          .innerFrame = {.left = true, .right = true},
          .light = {.right = true},
          .dark = {.left = true},
          .lightEdgeOfLineType = true};
}

Outline YcRoundedShape::outlineOn(const RectWd& rect) const {
  const int32_t radius = radiusFor(heightOf(rect));
  // The centers lie one radius inside the corners of the rectangle, so the arcs touch its sides.
  return aroundCenters(YcArc::quarterOfCircle(radius), widened(rect, -radius));
}

Outline YcRoundedShape::copyOutlineOn(const RectWd& rect) const {
  // With hexagonal shadows the copies are hexagons too, though the figure in front stays round.
  return style.shadowForm == ShadowForm::hexagon ? hexagonOn(rect) : outlineOn(rect);
}

RectWd YcRoundedShape::innerRectOn(const RectWd& rect) const {
  return rectBetweenEnds(rect, radiusFor(heightOf(rect)), halfLine());
}

PointWd YcRoundedShape::labelAnchorOn(const RectWd& rect) const {
  const Outline outline = outlineOn(rect);
  return outline[lowerLeftOf(outline)];
}

Outline YcRoundedShape::lightEdgeOn(const RectWd& rect) const {
  return upperLeftHalfOf(outlineOn(rect));
}

void YcRoundedShape::fields(Fields& f) {
  YcShape::fields(f);
  // The file has 16 bits for it: a radius of 40000 is stored as 32767.
  auto radius = static_cast<int16_t>(std::min<int32_t>(radius_, INT16_MAX));
  // Worked out for saving. When loading, the value is read to keep the place in the file and then
  // dropped.
  float offsetRatio = float(style.pileOffset) / float(radius_);
  f.i16(radius).f32(offsetRatio);
  // Has to come before the quarter is made from it, and keeps the radius from being 0.
  if (f.loading()) radius_ = std::max<int32_t>(radius, 1);
  const YcArc::Points quarter = YcArc::quarterOfCircle(radius_);
  outlineArcFields(f, quarter);
  storedRatio(f.since(24, 7, 1992), ratio_);
  shadowArcFields(f, quarter);
}

// YcCircleShape

SizeWd YcCircleShape::ownBox() const {
  const int32_t border = halfLine() + secondFrame();
  return {2 * (radii_.width + border), 2 * (radii_.height + border)};
}

SizeWd YcCircleShape::boxAround(SizeWd inner) {
  const int stretch = ellipse_ ? 2 : 1;
  // Puts the corner of the fields on the curve. For 600 by 400 the ellipse gets hypot(150, 200) =
  // 250, so its radii are 500 and 250; the circle gets 360.
  const int32_t radius =
      inner.width == 0 ? 0
                       : truncToInt32(std::hypot(inner.width / 2.0 / stretch, inner.height / 2.0));
  // Empty fields still get radii of 1, as copyStep and fields divide by them. They have to be set
  // before ownBox reads them.
  radii_ = radius > 0 ? SizeWd{stretch * radius, radius} : SizeWd{1, 1};
  return ownBox();
}

InnerArea YcCircleShape::areaWithin(SizeWd box) {
  const SizeWd inner = getInnerExtent();
  // Room to spare is shared out evenly, and the fields do not grow into it.
  return {{(box.width - inner.width) / 2, (box.height - inner.height) / 2}, inner};
}

PointWd YcCircleShape::portOn(SizeWd box, Side side, int offset) const {
  return offTheCorner(YcShape::portOn(box, side, offset), side, offset, radii_);
}

SizeWd YcCircleShape::copyStep() const {
  // The step down shrinks with the shape: an offset of 100 gives 50 for an ellipse twice as wide
  // as high. The product is taken in 64 bits against overflow.
  return {style.pileOffset,
          boundedLength(int64_t(style.pileOffset) * radii_.height / radii_.width)};
}

ShapeRules YcCircleShape::rules() const {
  return {.strikeCall = ShapeCall::afterFrameFields,
          .innerFrame = {true, true, true, true},
          .light = {.right = true, .bottom = true},
          .lightEdgeOfLineType = true};
}

RectWd YcCircleShape::usedPartOf(const RectWd& box) const {
  const SizeWd own = ownBox();
  // The figure keeps the size from boxAround and stands in the middle of a larger box.
  return moved({0, 0, own.width, own.height}, {box.x1 + (widthOf(box) - own.width) / 2,
                                               box.y1 + (heightOf(box) - own.height) / 2});
}

Outline YcCircleShape::outlineOn(const RectWd& rect) const {
  const SizeWd radii{std::max(widthOf(rect) / 2, 1), std::max(heightOf(rect) / 2, 1)};
  const YcArc::Points arc = YcArc::quarterOfEllipse(radii);
  Outline quarter(arc.begin(), arc.end());
  // True for the figure at its laid-out size; outlines of another size go without the extra
  // corner.
  if (radii == radii_) {
    // The straight pieces between the points of the arc would cut the corners of the fields.
    const PointWd corner{getInnerExtent().width / 2, getInnerExtent().height / 2};
    // Along the quarter x falls, so the corner goes before the first point to its left and the
    // order holds.
    quarter.insert(std::ranges::find_if(quarter, [&](PointWd at) { return at.x < corner.x; }),
                   corner);
  }
  const PointWd center{rect.x1 + radii.width, rect.y1 + radii.height};
  // All four centers are one point, so neighbouring quarters repeat the point where they meet.
  return aroundCenters(quarter, {center.x, center.y, center.x, center.y});
}

RectWd YcCircleShape::innerRectOn(const RectWd& rect) const {
  // Halves are cut to whole numbers: a width of 7 gives 3 on both sides, and so 6.
  const SizeWd half{getInnerExtent().width / 2, getInnerExtent().height / 2};
  return moved({-half.width, -half.height, half.width, half.height},
               {along(rect, Axis::x).middle(), along(rect, Axis::y).middle()});
}

PointWd YcCircleShape::labelAnchorOn(const RectWd& rect) const {
  const Outline outline = outlineOn(rect);
  return outline[lowerLeftOf(outline)];
}

Outline YcCircleShape::lightEdgeOn(const RectWd& rect) const {
  return upperLeftHalfOf(outlineOn(rect));
}

void YcCircleShape::fields(Fields& f) {
  YcShape::fields(f);
  storedLengths(f, radii_.width);
  // The height starts as the width, so that a file without a height of its own gives a circle.
  if (f.loading()) radii_.height = radii_.width;
  storedLengths(f.since(17, 8, 1994), radii_.height);
  // Before the ratios, which divide by the radii. The ratios themselves are not kept after
  // loading.
  radii_ = {std::max(radii_.width, 1), std::max(radii_.height, 1)};
  float widthRatio = float(getInnerExtent().width) / float(radii_.width);
  float heightRatio = float(getInnerExtent().height) / float(radii_.height);
  f.f32(widthRatio).f32(heightRatio);
  const YcArc::Points quarter = YcArc::quarterOfEllipse(radii_);
  outlineArcFields(f, quarter);
  shadowArcFields(f, quarter);
}

}  // namespace engine
