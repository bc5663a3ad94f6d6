/*
 * Declares two kinds of triangle that plug into the shape base classes by overriding the steps
 * from field size to box, field area, outline and edges. One has a fixed direction and proportions
 * taken from its fields, the other a fixed ratio of base to height and a tip chosen at
 * construction. The tip decides axis, base side and class id together.
 */
#pragma once

#include "engine/formats/shapes/slanted.h"

namespace engine {

// Points to the left, and is twice as long and as high as its fields.
class YcTriangleLeft : public SlantedShape {
  KL_CLASS(398, shapeKind)

 public:
  // With half the fields' height added above and below, 20 high fields give a triangle 40 high
  // before lines.
  YcTriangleLeft() : SlantedShape(0.5f, {}) {}

  bool draw(const FormatPaint& paint, const YcFormat& format, const RectWd& total,
            ShapeCall call) const override;

 protected:
  SizeWd boxAround(SizeWd inner) override;
  InnerArea areaWithin(SizeWd box) override;
  PointWd portOn(SizeWd box, Side side, int offset) const override;
  ShapeRules rules() const override;
  Outline outlineOn(const RectWd& rect) const override;
  RectWd insideOuterFrame(const RectWd& rect) const override { return mitredInside(rect); }
  RectWd innerRectOn(const RectWd& rect) const override;
  // The outline starts at the tip, so the label hangs there.
  PointWd labelAnchorOn(const RectWd& rect) const override { return outlineOn(rect).front(); }
  Outline lightEdgeOn(const RectWd& rect) const override;

 private:
  int32_t secondFrameAtBase() const;
  int32_t secondFrameAtCorners(double slope) const;
};

// Equilateral. Only the one that points upwards draws a shadow and a pile.
class YcTriangle : public YcShape {
 public:
  // Each direction has its own id. fields() stores no tip, so the id is what tells the direction.
  static constexpr Sides<ClassId> classIds{.left = 401, .top = 399, .right = 402, .bottom = 400};

  explicit YcTriangle(Side tip) : tip_(tip) {}
  ClassId isA() const override { return classIds[tip_]; }

  void fields(Fields& fields) override;

 protected:
  SizeWd boxAround(SizeWd inner) override;
  InnerArea areaWithin(SizeWd box) override;
  PointWd portOn(SizeWd box, Side side, int offset) const override;
  ShapeRules rules() const override;
  Outline outlineOn(const RectWd& rect) const override;
  RectWd insideOuterFrame(const RectWd& rect) const override { return mitredInside(rect); }
  RectWd innerRectOn(const RectWd& rect) const override;
  // The last corner is on the left edge for every tip; a new corner order in outlineOn would move
  // the label.
  PointWd labelAnchorOn(const RectWd& rect) const override { return outlineOn(rect).back(); }
  Outline lightEdgeOn(const RectWd& rect) const override;

 private:
  Axis pointsAlong() const { return tip_ == Side::top || tip_ == Side::bottom ? Axis::y : Axis::x; }
  // The tip lies at the smaller coordinate and the base at the larger one.
  bool pointsBack() const { return tip_ == Side::top || tip_ == Side::left; }
  int32_t borderAtBase() const { return line() + secondFrame(); }
  int32_t borderAtTip() const;

  Side tip_;
  // This is 2 / sqrt(3), which makes the three sides equal.
  float ratio_ = 1.1547f;  // of the base to the height
};

}  // namespace engine
