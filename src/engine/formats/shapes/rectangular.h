/*
 * Declares the shapes whose outlines start from a plain rectangle, and one that leaves its fields
 * bare. They differ through the hooks they override: some size the box and place the fields,
 * others give the outline, the ports and the rules for drawing. A hook that is not overridden
 * keeps the behaviour of YcShape, as with the copies of the cylinder.
 */
#pragma once

#include "engine/formats/shapes/shape.h"

namespace engine {

// In the rows of a hierarchy it leaves gaps for the tree lines.
class YcRectShape : public YcShape {
  KL_CLASS(30, shapeKind)

 protected:
  // A pair with areaWithin: what one adds around the fields, the other has to take off again, or
  // the fields shift.
  SizeWd boxAround(SizeWd inner) override;
  InnerArea areaWithin(SizeWd box) override;
  ShapeRules rules() const override;
  Outline outlineOn(const RectWd& rect) const override { return cornersOf(rect); }
  // A negative widening moves all four sides inwards, here by half a line.
  RectWd innerRectOn(const RectWd& rect) const override { return widened(rect, -halfLine()); }
  void fillOutline(KlPainter& painter, const RectWd& rect) const override;
  void strokeOutline(KlPainter& painter, const YcFormat& format, const RectWd& rect) const override;
  void drawRelief(const FormatPaint& paint, const YcFormat& format, const RectWd& rect,
                  bool outer) const override;

 private:
  // Shared by the two sizing methods, so that they agree on when a line is too thin to count.
  int32_t roomOfLine() const;
};

// Takes no room and draws nothing.
class YcNoShape : public YcShape {
  KL_CLASS(351, shapeKind)

 public:
  bool draw(const FormatPaint& paint, const YcFormat&, const RectWd& total,
            ShapeCall) const override {
    // The answer still depends on the area to be painted, even though nothing is drawn in any
    // call.
    return isVisible(paint.painter, total);
  }

 protected:
  SizeWd boxAround(SizeWd inner) override { return inner; }
  InnerArea areaWithin(SizeWd box) override { return {{}, box}; }
  // The same answer whatever the argument, so that shadows and copies get no room either.
  Sides<int32_t> roomBehind(bool) const override { return {}; }
  ShapeRules rules() const override { return {}; }
  Outline outlineOn(const RectWd& rect) const override { return cornersOf(rect); }
  RectWd innerRectOn(const RectWd& rect) const override { return rect; }
};

// A cylinder that lies on its side.
class YcFileShape : public YcShape {
  KL_CLASS(1518, shapeKind)

 protected:
  SizeWd boxAround(SizeWd inner) override;
  InnerArea areaWithin(SizeWd box) override;
  PointWd portOn(SizeWd box, Side side, int offset) const override;
  ShapeRules rules() const override;
  // Leaves out a strip at the right that the box holds in reserve.
  RectWd usedPartOf(const RectWd& box) const override;
  Outline outlineOn(const RectWd& rect) const override;
  RectWd innerRectOn(const RectWd& rect) const override;
  void strokeOutline(KlPainter& painter, const YcFormat& format, const RectWd& rect) const override;
};

// A sheet whose lower edge is a wave.
class YcListingShape : public YcShape {
  KL_CLASS(1517, shapeKind)

 protected:
  SizeWd boxAround(SizeWd inner) override;
  InnerArea areaWithin(SizeWd box) override;
  PointWd portOn(SizeWd box, Side side, int offset) const override;
  ShapeRules rules() const override;
  Outline outlineOn(const RectWd& rect) const override;
  // The copies end in a straight edge while the shadow keeps the wave, hence two overrides beside
  // outlineOn.
  Outline copyOutlineOn(const RectWd& rect) const override;
  Outline shadowOutlineOn(const RectWd& rect) const override;
  RectWd innerRectOn(const RectWd& rect) const override;
};

// A square that stands on a corner and touches the corners of the fields.
class YcRhombusShape : public YcShape {
  KL_CLASS(1519, shapeKind)

 protected:
  SizeWd boxAround(SizeWd inner) override;
  // Depends on the proportions of the current fields as well as on the box.
  InnerArea areaWithin(SizeWd box) override;
  PointWd portOn(SizeWd box, Side side, int offset) const override;
  ShapeRules rules() const override;
  Outline outlineOn(const RectWd& rect) const override;
  RectWd innerRectOn(const RectWd& rect) const override;
};

}  // namespace engine
