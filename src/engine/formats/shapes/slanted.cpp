/*
 * Computes the geometry of the hexagon, the parallelogram and the block arrow, whose ends are as
 * wide as their height times ratio_. For each kind boxAround adds the ends to an inner size,
 * areaWithin takes them off again, and outlineOn gives the corners. The order of those corners is
 * a contract: lightEdgeOn, and for the hexagon labelAnchorOn, pick them by position. Ratios are
 * checked as they pass through the stored fields.
 */
#include "engine/formats/shapes/slanted.h"

#include <cmath>
#include <cstdlib>

#include "engine/formats/stored_values.h"
#include "foundation/core/rounding.h"

namespace engine {

// The fraction is cut off: 203 * 0.25 = 50.75 gives 50.
int32_t partOf(int32_t length, float ratio) { return truncToInt32(float(length) * ratio); }

InnerArea areaBetweenEnds(SizeWd box, int32_t end, int32_t line, int32_t secondFrame) {
  return {{line / 2 + end, line + secondFrame},
          {box.width - 2 * end - line, box.height - 2 * (line + secondFrame)}};
}

RectWd rectBetweenEnds(const RectWd& rect, int32_t end, int32_t halfLine) {
  return {rect.x1 + end, rect.y1 + halfLine, rect.x2 - end, rect.y2 - halfLine};
}

void storedRatio(Fields f, float& ratio) {
  f.f32(ratio);
  // Written as a negation so that NaN, for which both comparisons are false, is refused too.
  if (!(ratio >= 0.01f && ratio <= 10)) f.archive().corrupted();
}

Outline hexagonOn(const RectWd& rect, float ratio) {
  const int32_t end = partOf(heightOf(rect), ratio);
  const int32_t middle = along(rect, Axis::y).middle();
  // Clockwise from the left tip, ending at the lower left corner. A rectangle of 800 by 400 with
  // ratio 0.25 has tips at 0, 200 and 800, 200 and corners 100 in from each side.
  return {{rect.x1, middle}, {rect.x1 + end, rect.y1}, {rect.x2 - end, rect.y1},
          {rect.x2, middle}, {rect.x2 - end, rect.y2}, {rect.x1 + end, rect.y2}};
}

void SlantedShape::fields(Fields& f) {
  YcShape::fields(f);
  storedRatio(f, ratio_);
  for (int32_t& offset : copyOffsets_) storedLengths(f, offset);
}

// YcIfShape

int32_t YcIfShape::nearestEnd(int32_t height) const {
  // Unlike partOf this rounds: a height of 203 gives 51, not 50. The absolute value keeps the end
  // from being negative for a negative height.
  return std::abs(truncToInt32(float(height) * ratio_ + 0.5f));
}

SizeWd YcIfShape::boxAround(SizeWd inner) {
  const int32_t border = line() + secondFrame();
  return {inner.width + 2 * (nearestEnd(halfLine() + inner.height) + border),
          inner.height + 2 * border};
}

InnerArea YcIfShape::areaWithin(SizeWd box) {
  const int32_t height = box.height - line() - 2 * secondFrame();
  const int32_t end = style.doubleFrame ? partOf(height, ratio_) : nearestEnd(height);
  return areaBetweenEnds(box, end + secondFrame(), line(), secondFrame());
}

// Ports at the ends of the sides move to the nearest corners.
PointWd YcIfShape::portOn(SizeWd box, Side side, int offset) const {
  const PointWd port = YcShape::portOn(box, side, offset);
  if (std::abs(offset) != PortCode::maxOffset) return port;
  // The ends of the top and bottom become the tips at half height; those of the left and right
  // become the corners where the slants begin.
  if (side == Side::top || side == Side::bottom) return {port.x, box.height / 2};
  const int32_t end = partOf(box.height, ratio_);
  return {side == Side::left ? end : box.width - end, port.y};
}

ShapeRules YcIfShape::rules() const {
  return {.outlinedShadow = true,
          .innerFrameCall = ShapeCall::afterFrameFields,
          .innerFrame = {.left = true, .right = true},
          .light = {.right = true},
          .dark = {.left = true}};
}

RectWd YcIfShape::innerRectOn(const RectWd& rect) const {
  return rectBetweenEnds(rect, partOf(heightOf(rect), ratio_), halfLine());
}

PointWd YcIfShape::labelAnchorOn(const RectWd& rect) const { return outlineOn(rect).back(); }

Outline YcIfShape::lightEdgeOn(const RectWd& rect) const {
  // The left slant and the top, from the left tip to the upper right corner.
  const Outline corners = outlineOn(rect);
  return {corners[0], corners[1], corners[2]};
}

// YcParallelogram

int32_t YcParallelogram::secondFrameAtEnds() const {
  constexpr double cosineOfSlant = 0.894427191;
  const int32_t gap = halfLine() + frameGap;
  // Moving a slanted edge inwards by gap shifts it sideways by gap / cosine, and the lower top
  // edge adds half of gap. Both numbers fit a ratio of 0.5. A line of 40 gives gap 120 and 134.16
  // + 60, cut to 194.
  return style.doubleFrame ? truncToInt32(gap / cosineOfSlant + gap * 0.5) : 0;
}

SizeWd YcParallelogram::boxAround(SizeWd inner) {
  const int32_t end = partOf(inner.height + halfLine(), ratio_) + secondFrameAtEnds();
  return {inner.width + 2 * (line() + end), inner.height + 2 * (line() + secondFrame())};
}

InnerArea YcParallelogram::areaWithin(SizeWd box) {
  const int32_t gaps = style.doubleFrame ? 2 * (halfLine() + frameGap) : 0;
  const int32_t end = partOf(box.height - line() - gaps, ratio_) + secondFrameAtEnds();
  return areaBetweenEnds(box, end, line(), secondFrame());
}

PointWd YcParallelogram::portOn(SizeWd box, Side side, int offset) const {
  constexpr int last = PortCode::maxOffset;
  const PointWd port = YcShape::portOn(box, side, offset);
  const int32_t end = partOf(box.height, ratio_);
  const auto slanted = [&](int steps) { return limited(int64_t(offset + last) * end / steps); };
  switch (side) {
    case Side::top:
      // The rectangle's upper left corner lies outside the leaning shape, so this port goes to the
      // lower left corner. The bottom does the reverse at its right end.
      return offset == -last ? PointWd{0, box.height} : port;
    case Side::bottom:
      return offset == last ? PointWd{box.width, 0} : port;
    case Side::left:
      // The port follows the slant: x is end at the top and 0 at the bottom.
      return {end - slanted(2 * last), port.y};
    case Side::right:
      break;
  }
  // The divisor is one larger here, so the lowest port would fall just short of the corner; it
  // gets the full end instead.
  return {box.width - (offset == last ? end : slanted(2 * last + 1)), port.y};
}

// The copies follow the slant.
SizeWd YcParallelogram::copyStep() const {
  // An upward step of 120 with a first offset of 60 moves each copy 180 to the right.
  return {style.pileOffset + copyOffsets_[0], style.pileOffset};
}

ShapeRules YcParallelogram::rules() const {
  return {.outlinedShadow = true,
          .innerFrame = {.left = true, .right = true},
          .light = {.right = true},
          .dark = {.left = true}};
}

Outline YcParallelogram::outlineOn(const RectWd& rect) const {
  const int32_t end = partOf(heightOf(rect), ratio_);
  return {
      {rect.x1, rect.y2}, {rect.x1 + end, rect.y1}, {rect.x2, rect.y1}, {rect.x2 - end, rect.y2}};
}

Outline YcParallelogram::shadowOutlineOn(const RectWd& rect) const {
  // The shadow is made wider by the offset and then moved by pileOffset alone, instead of being
  // moved by the whole copyStep.
  return shifted(outlineOn({rect.x1, rect.y1, rect.x2 + copyOffsets_[0], rect.y2}),
                 {style.pileOffset, style.pileOffset});
}

RectWd YcParallelogram::innerRectOn(const RectWd& rect) const {
  return rectBetweenEnds(rect, partOf(heightOf(rect), ratio_), halfLine());
}

Outline YcParallelogram::lightEdgeOn(const RectWd& rect) const {
  Outline corners = outlineOn(rect);
  corners.pop_back();
  return corners;
}

// YcArrow

SizeWd YcArrow::boxAround(SizeWd inner) {
  const int32_t border = line() + secondFrame();
  const int32_t end = truncToInt32(float(inner.height + border) * ratio_ + float(border));
  return {inner.width + 2 * end, inner.height + 2 * border};
}

InnerArea YcArrow::areaWithin(SizeWd box) {
  const int32_t border = line() + secondFrame();
  const int32_t height = box.height - 2 * border;
  // The sum of both heights stands for two ends, one at the inner height and one at the full
  // height. For the box of 1370 by 480 this is 1370 - 80 - 290 = 1000.
  return {{border + partOf(box.height, ratio_), border},
          {box.width - 2 * border - partOf(height + box.height, ratio_), height}};
}

PointWd YcArrow::portOn(SizeWd box, Side side, int offset) const {
  const float part = float(offset) / PortCode::maxOffset;
  const auto on = [part](int32_t length) { return partOf(length / 2, part + 1); };
  if (side == Side::top || side == Side::bottom) {
    const bool atTip = offset == (pointsRight_ ? PortCode::maxOffset : -PortCode::maxOffset);
    const int32_t inwards = atTip ? box.height / 2 : 0;
    return {on(box.width), side == Side::top ? inwards : box.height - inwards};
  }
  const bool atTip = (side == Side::right) == pointsRight_;
  // At the tip side the middle port lies on the box and the outer ones lie deepest; at the notch
  // it is the other way round. With 1000 by 400 and ratio 0.33, an arrow to the right has its
  // middle ports at x 1000 and 132.
  const float depth = atTip ? std::abs(part) : 1 - std::abs(part);
  const int32_t inwards = truncToInt32(depth * (float(box.height) * ratio_));
  return {side == Side::left ? inwards : box.width - inwards, on(box.height)};
}

ShapeRules YcArrow::rules() const {
  return {.innerFrame = {.left = true, .right = true}, .light = {.right = true}};
}

// From the upper corner of the tail over the tip to the notch.
Outline YcArrow::outlineOn(const RectWd& rect) const {
  // The sign lets one list of corners serve both directions. For an arrow to the left depth is
  // negative, so tip - depth and tail + depth still point inwards.
  const int32_t depth = partOf(heightOf(rect), ratio_) * (pointsRight_ ? 1 : -1);
  const int32_t tail = pointsRight_ ? rect.x1 : rect.x2;
  const int32_t tip = pointsRight_ ? rect.x2 : rect.x1;
  const int32_t middle = along(rect, Axis::y).middle();
  return {{tail, rect.y1},        {tip - depth, rect.y1}, {tip, middle},
          {tip - depth, rect.y2}, {tail, rect.y2},        {tail + depth, middle}};
}

// The inner outline gives up the room for its slants at the left, whichever way the arrow points.
RectWd YcArrow::insideOuterFrame(const RectWd& rect) const {
  RectWd inside = YcShape::insideOuterFrame(rect);
  // The inner outline ends up lower by twice secondFrame, so its ends are narrower by that times
  // the ratio: a line of 40 gives 280 * 0.33, cut to 92.
  inside.x1 += partOf(2 * secondFrame(), ratio_);
  return inside;
}

RectWd YcArrow::innerRectOn(const RectWd& rect) const {
  const int32_t end = partOf(heightOf(rect), ratio_);
  return rectBetweenEnds(rect, end, halfLine());
}

PointWd YcArrow::labelAnchorOn(const RectWd& rect) const {
  return {pointsRight_ ? rect.x1 : rect.x2, rect.y2};
}

Outline YcArrow::lightEdgeOn(const RectWd& rect) const {
  const Outline corners = outlineOn(rect);
  // From the lower tail corner through the notch to the upper tail corner and along the top.
  return {corners[4], corners[5], corners[0], corners[1]};
}

void YcArrow::fields(Fields& f) {
  // Only the ratio follows the base fields. SlantedShape would add four offsets, so deriving from
  // it would change the stored layout.
  YcShape::fields(f);
  storedRatio(f, ratio_);
}

}  // namespace engine
