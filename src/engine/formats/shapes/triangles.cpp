/*
 * Works out the geometry of three-cornered shapes: how large a box the fields need, where the
 * fields lie in a given box, and where outline, ports and inner frame run. boxAround goes from the
 * fields to the box and areaWithin goes back, so both have to use the same borders and ratios. The
 * later steps start from a finished rectangle and take their corners from outlineOn, whose corner
 * order matters to the light edge and the label anchor. YcTriangleLeft scales its field area with
 * the box, while YcTriangle keeps the inner extent and derives its directions from the tip.
 */
#include "engine/formats/shapes/triangles.h"

#include <cmath>
#include <cstdlib>

#include "engine/formats/partition.h"
#include "foundation/core/fields.h"
#include "foundation/core/rounding.h"

namespace engine {
namespace {

// Keeps the divisions below finite when fields or box have no extent.
int32_t notZero(int32_t length) { return length == 0 ? 1 : length; }
int32_t lengthOf(double value) { return boundedLength(truncToInt32(value)); }

Side oppositeOf(Side side) {
  // The entries stand in the order left, top, right, bottom, as they are looked up by side.
  return Sides<Side>{Side::right, Side::bottom, Side::left, Side::top}[side];
}

// The port of the rectangle, moved straight inwards until it meets the triangle.
PointWd portOnTriangle(PointWd port, SizeWd box, Side tip, Side side, int offset) {
  // The base lies on the box itself, so its ports need no move.
  if (side == oppositeOf(tip)) return port;
  constexpr int64_t last = PortCode::maxOffset;
  const Axis inwards = side == Side::top || side == Side::bottom ? Axis::y : Axis::x;
  const int64_t length = along(box, inwards);
  // A slanted edge reaches the middle of the box at the tip, so this runs from 0 at the base to 2
  // * last, half the length. With the tip on top, offset 0 on the left side gives 100 of 400: at
  // half height the edge is a quarter of the width inside.
  const int64_t fromBase = tip == Side::top || tip == Side::left ? last - offset : last + offset;
  // In 400ths of the length.
  const int64_t depth = side == tip ? 4 * std::abs(offset) : fromBase;
  // Right and bottom measure from the far end, so the same port on the right side lies at 300 of
  // 400.
  const bool fromStart = side == Side::top || side == Side::left;
  along(port, inwards) = limited(length * (fromStart ? depth : 4 * last - depth) / (4 * last));
  return port;
}

}  // namespace

// YcTriangleLeft

int32_t YcTriangleLeft::secondFrameAtBase() const {
  return style.doubleFrame ? halfLine() + frameGap : 0;
}

// The inner line runs parallel to the slanted edge and also starts further in from the base; both
// shift its corner. At slope 0.75 the factor is 1.25 + 0.75, twice the distance at the base.
int32_t YcTriangleLeft::secondFrameAtCorners(double slope) const {
  return lengthOf(secondFrameAtBase() * (std::hypot(1, slope) + slope));
}

SizeWd YcTriangleLeft::boxAround(SizeWd inner) {
  const double rise = notZero(inner.height) * double(ratio_);
  const double slope = rise / notZero(inner.width);
  // The first term is the length from the tip to where the triangle is as high as the fields.
  // Fields of 40 by 20 at ratio 0.5 have a rise of 10, so it is 10 * 40 / 10 = 40 and the box is
  // 80 wide before lines and second frame.
  const int32_t tip = lengthOf(double(inner.height / 2) * notZero(inner.width) / rise) +
                      lengthOf(secondFrame() / std::sin(std::atan(slope)));
  return {tip + 2 * line() + inner.width + secondFrameAtBase(),
          inner.height + 2 * (partOf(inner.height, ratio_) + line() + secondFrameAtCorners(slope))};
}

// The fields stand against the base.
InnerArea YcTriangleLeft::areaWithin(SizeWd box) {
  const double width = notZero(box.width - line());
  const double height = notZero(box.height - line());
  const int32_t corners = secondFrameAtCorners(height / 2 / width);
  // Reverses boxAround: a height of 40 without a second frame gives fields 20 high with 10 above,
  // and at a width of 80 they become 10 * 80 / 20 = 40 wide.
  const int32_t innerHeight = lengthOf((height - 2 * corners) / (2 * ratio_ + 1));
  const int32_t above = partOf(innerHeight, ratio_);
  const int32_t innerWidth = lengthOf(above * width / (height / 2));
  return {{box.width - line() - innerWidth - secondFrameAtBase(), above + halfLine() + corners},
          {innerWidth, innerHeight}};
}

PointWd YcTriangleLeft::portOn(SizeWd box, Side side, int offset) const {
  const PointWd port = YcShape::portOn(box, side, offset);
  // Ports on the side of the tip stay on the box here, unlike those of YcTriangle.
  return side == Side::left ? port : portOnTriangle(port, box, Side::left, side, offset);
}

bool YcTriangleLeft::draw(const FormatPaint& paint, const YcFormat& format, const RectWd& total,
                          ShapeCall call) const {
  // An empty rectangle is answered before any outline is computed.
  if (widthOf(total) == 0 || heightOf(total) == 0) return false;
  return YcShape::draw(paint, format, total, call);
}

ShapeRules YcTriangleLeft::rules() const {
  return {.outerOutlineCall = ShapeCall::last,
          .innerFrame = {.left = true, .top = true, .bottom = true},
          .light = {.bottom = true},
          .dark = {.left = true}};
}

Outline YcTriangleLeft::outlineOn(const RectWd& rect) const {
  // Clockwise from the tip; the label anchor takes the first corner and the light edge the first
  // two.
  return {{rect.x1, along(rect, Axis::y).middle()}, {rect.x2, rect.y1}, {rect.x2, rect.y2}};
}

RectWd YcTriangleLeft::innerRectOn(const RectWd& rect) const {
  // The same proportions as in areaWithin, but without the second frame.
  const double height = notZero(heightOf(rect));
  const int32_t above = partOf(lengthOf(height / (2 * ratio_ + 1)), ratio_);
  const int32_t width = lengthOf(above * double(widthOf(rect)) / (height / 2));
  const int32_t right = rect.x2 - halfLine();
  return {right - width, rect.y1 + above, right, rect.y2 - above};
}

Outline YcTriangleLeft::lightEdgeOn(const RectWd& rect) const {
  const Outline corners = outlineOn(rect);
  return {corners[0], corners[1]};
}

// YcTriangle

int32_t YcTriangle::borderAtTip() const {
  // The distance along the axis grows as the angle at the tip narrows. For the equilateral ratio
  // half that angle is 30 degrees, so the border is about twice as thick here as at the base.
  return lengthOf(borderAtBase() / std::sin(std::atan(ratio_ * 0.5)));
}

SizeWd YcTriangle::boxAround(SizeWd inner) {
  const Axis axis = pointsAlong();
  // Above the fields the triangle still needs the height at which its base equals their breadth.
  // Fields 20 high and 60 broad need 20 + 51 = 71 without borders, and a base of about 82.
  const int32_t height = along(inner, axis) + lengthOf(float(along(inner, across(axis))) / ratio_) +
                         borderAtBase() + borderAtTip();
  SizeWd box;
  along(box, axis) = height;
  along(box, across(axis)) = partOf(height, ratio_);
  return box;
}

// The fields stand on the middle of the base.
InnerArea YcTriangle::areaWithin(SizeWd box) {
  const Axis axis = pointsAlong();
  const SizeWd inner = getInnerExtent();
  // A tip at the top or left puts the base at the far end, so the fields are measured back from
  // there.
  const int32_t start =
      pointsBack() ? along(box, axis) - along(inner, axis) - borderAtBase() : borderAtBase();
  return {pointOf(axis, start, (along(box, across(axis)) - along(inner, across(axis))) / 2), inner};
}

PointWd YcTriangle::portOn(SizeWd box, Side side, int offset) const {
  return portOnTriangle(YcShape::portOn(box, side, offset), box, tip_, side, offset);
}

ShapeRules YcTriangle::rules() const {
  ShapeRules kind{.innerFrame = {true, true, true, true}};
  kind.innerFrame[oppositeOf(tip_)] = false;
  // Marks the side that follows the tip clockwise: right for a tip on top, top for one on the
  // left.
  kind.light[Sides<Side>{Side::top, Side::right, Side::bottom, Side::left}[tip_]] = true;
  if (tip_ != Side::top) kind.shadow = kind.copies = ShapeRules::Behind::nothing;
  return kind;
}

// The edge from the last corner to the first faces the light.
Outline YcTriangle::outlineOn(const RectWd& rect) const {
  // All four cases run clockwise and end with the leftmost corner, or one of the two leftmost,
  // which labelAnchorOn relies on.
  const auto [left, top, right, bottom] = rect;
  const int32_t x = along(rect, Axis::x).middle();
  const int32_t y = along(rect, Axis::y).middle();
  if (tip_ == Side::top) return {{x, top}, {right, bottom}, {left, bottom}};
  if (tip_ == Side::bottom) return {{right, top}, {x, bottom}, {left, top}};
  if (tip_ == Side::right) return {{left, top}, {right, y}, {left, bottom}};
  return {{right, top}, {right, bottom}, {left, y}};
}

RectWd YcTriangle::innerRectOn(const RectWd& rect) const {
  const Axis axis = pointsAlong();
  // The inner extent is not scaled to the rectangle; it is only set against the base, half a line
  // inside.
  const RectWd inside = widened(rect, -halfLine());
  const Span way = along(inside, axis);
  const Span base = along(inside, across(axis));
  const int32_t length = along(getInnerExtent(), axis);
  const int32_t breadth = along(getInnerExtent(), across(axis));
  const int32_t start = pointsBack() ? way.to - length : way.from;
  const int32_t side = base.middle() - breadth / 2;
  return rectOf(axis, {start, start + length}, {side, side + breadth});
}

Outline YcTriangle::lightEdgeOn(const RectWd& rect) const {
  const Outline corners = outlineOn(rect);
  return {corners.front(), corners.back()};
}

void YcTriangle::fields(Fields& f) {
  // The base class comes first because this order is the order in the file.
  YcShape::fields(f);
  storedRatio(f, ratio_);
}

}  // namespace engine
