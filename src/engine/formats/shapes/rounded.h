#pragma once

#include <array>
#include <cstdint>

#include "engine/formats/shapes/shape.h"

namespace engine {

// A quarter of a round outline, as files keep it with their shapes. Shapes work their points out
// from their radii, and so make these only to be stored.
class YcArc : public KlObject {
  KL_CLASS(349)

 public:
  static constexpr int maximumPoints = 10;
  using Points = std::array<PointWd, maximumPoints>;

  // From the right to the bottom, in steps of ten degrees around (0, 0).
  static Points quarterOfCircle(int32_t radius);
  static Points quarterOfEllipse(SizeWd radii);

  float startAngle = 0;
  int32_t radius = 0;
  int16_t pointCount = maximumPoints;
  Points points{};
  // Where a shadow leaves the arc.
  float fromAngle = 0;
  float toAngle = 0;
  int16_t fromIndex = 0;
  int16_t toIndex = 0;
  PointWd splitPoint;

  void fields(Fields& fields) override;
};

// A rectangle whose corners have a radius of a part of its height.
class YcRoundedShape : public YcShape {
  KL_CLASS(350, shapeKind)

 public:
  static constexpr float ovalRatio = 0.48f;
  explicit YcRoundedShape(float ratio = 0.25f) : ratio_(ratio) {}

  void fields(Fields& fields) override;

 protected:
  SizeWd boxAround(SizeWd inner) override;
  InnerArea areaWithin(SizeWd box) override;
  PointWd portOn(SizeWd box, Side side, int offset) const override;
  ShapeRules rules() const override;
  Outline outlineOn(const RectWd& rect) const override;
  Outline copyOutlineOn(const RectWd& rect) const override;
  RectWd innerRectOn(const RectWd& rect) const override;
  PointWd labelAnchorOn(const RectWd& rect) const override;
  Outline lightEdgeOn(const RectWd& rect) const override;

 private:
  int32_t radiusFor(int32_t height) const;

  float ratio_;
  int32_t radius_ = 1;  // of the last layout
};

// A circle, or an ellipse twice as wide as high, through the corners of the fields. It does not
// grow with the room that it gets, but stands in its middle.
class YcCircleShape : public YcShape {
 public:
  static constexpr ClassId circleId = 352;
  static constexpr ClassId ellipseId = 1510;

  explicit YcCircleShape(bool ellipse) : ellipse_(ellipse) {}
  ClassId isA() const override { return ellipse_ ? ellipseId : circleId; }

  void fields(Fields& fields) override;

 protected:
  SizeWd boxAround(SizeWd inner) override;
  InnerArea areaWithin(SizeWd box) override;
  PointWd portOn(SizeWd box, Side side, int offset) const override;
  SizeWd copyStep() const override;
  ShapeRules rules() const override;
  RectWd usedPartOf(const RectWd& box) const override;
  Outline outlineOn(const RectWd& rect) const override;
  RectWd innerRectOn(const RectWd& rect) const override;
  PointWd labelAnchorOn(const RectWd& rect) const override;
  Outline lightEdgeOn(const RectWd& rect) const override;

 private:
  SizeWd ownBox() const;

  bool ellipse_;
  SizeWd radii_{1, 1};
};

}  // namespace engine
