#pragma once

#include <array>
#include <cstdint>

#include "engine/formats/shapes/shape.h"

namespace engine {

// For shapes with two ends whose width is a part of their height.
int32_t partOf(int32_t length, float ratio);
InnerArea areaBetweenEnds(SizeWd box, int32_t end, int32_t line, int32_t secondFrame);
RectWd rectBetweenEnds(const RectWd& rect, int32_t end, int32_t halfLine);
void storedRatio(Fields fields, float& ratio);  // a file with an absurd one is damaged

constexpr float hexagonRatio = 0.25f;
Outline hexagonOn(const RectWd& rect, float ratio = hexagonRatio);

// What three kinds have in common in files.
class SlantedShape : public YcShape {
 public:
  void fields(Fields& fields) override;

 protected:
  using CopyOffsets = std::array<int32_t, 4>;
  SlantedShape(float ratio, CopyOffsets copyOffsets) : ratio_(ratio), copyOffsets_(copyOffsets) {}

  float ratio_;
  // Where a copy of the default offset meets the outline. Only the parallelogram needs one.
  CopyOffsets copyOffsets_;
};

// A hexagon with a tip at each end.
class YcIfShape : public SlantedShape {
  KL_CLASS(373, shapeKind)

 public:
  YcIfShape() : SlantedShape(hexagonRatio, {60, 120, 60, 0}) {}

 protected:
  SizeWd boxAround(SizeWd inner) override;
  InnerArea areaWithin(SizeWd box) override;
  PointWd portOn(SizeWd box, Side side, int offset) const override;
  ShapeRules rules() const override;
  Outline outlineOn(const RectWd& rect) const override { return hexagonOn(rect, ratio_); }
  RectWd innerRectOn(const RectWd& rect) const override;
  PointWd labelAnchorOn(const RectWd& rect) const override;
  Outline lightEdgeOn(const RectWd& rect) const override;

 private:
  int32_t nearestEnd(int32_t height) const;
};

// It leans to the right.
class YcParallelogram : public SlantedShape {
  KL_CLASS(372, shapeKind)

 public:
  YcParallelogram() : SlantedShape(0.5f, {60, 120, 180, 0}) {}

 protected:
  SizeWd boxAround(SizeWd inner) override;
  InnerArea areaWithin(SizeWd box) override;
  PointWd portOn(SizeWd box, Side side, int offset) const override;
  SizeWd copyStep() const override;
  ShapeRules rules() const override;
  Outline outlineOn(const RectWd& rect) const override;
  Outline shadowOutlineOn(const RectWd& rect) const override;
  RectWd insideOuterFrame(const RectWd& rect) const override { return mitredInside(rect); }
  RectWd innerRectOn(const RectWd& rect) const override;
  Outline lightEdgeOn(const RectWd& rect) const override;

 private:
  int32_t secondFrameAtEnds() const;
};

// A block arrow with a notch in its tail.
class YcArrow : public YcShape {
 public:
  static constexpr ClassId leftId = 405;
  static constexpr ClassId rightId = 406;

  explicit YcArrow(Side tip) : pointsRight_(tip == Side::right) {}
  ClassId isA() const override { return pointsRight_ ? rightId : leftId; }

  void fields(Fields& fields) override;

 protected:
  SizeWd boxAround(SizeWd inner) override;
  InnerArea areaWithin(SizeWd box) override;
  PointWd portOn(SizeWd box, Side side, int offset) const override;
  ShapeRules rules() const override;
  Outline outlineOn(const RectWd& rect) const override;
  RectWd insideOuterFrame(const RectWd& rect) const override;
  RectWd innerRectOn(const RectWd& rect) const override;
  PointWd labelAnchorOn(const RectWd& rect) const override;
  Outline lightEdgeOn(const RectWd& rect) const override;

 private:
  bool pointsRight_;
  float ratio_ = 0.33f;
};

}  // namespace engine
