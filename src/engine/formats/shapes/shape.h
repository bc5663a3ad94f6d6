#pragma once

#include <array>
#include <cstdint>

#include "canvas/drawing_attributes.h"
#include "engine/formats/paint.h"
#include "engine/formats/shapes/frame_style.h"
#include "engine/formats/shapes/outline.h"
#include "engine/links/port_code.h"

namespace engine {

class YcFormat;

// Where the fields lie in a shape.
struct InnerArea {
  PointWd offset;
  SizeWd size;
};

// A format calls its shape three times for each drawing.
enum class ShapeCall { beforeFields, afterFrameFields, last };

// In what the kinds of shapes differ when they are drawn, apart from their geometry.
struct ShapeRules {
  enum class Behind { nothing, whole, visiblePart };

  Behind shadow = Behind::visiblePart;
  Behind copies = Behind::visiblePart;
  bool outlinedShadow = false;
  bool hasDoubleFrame = true;
  bool labelsDoubleFrame = false;
  bool hasPileHitTest = false;

  ShapeCall behindCall = ShapeCall::afterFrameFields;
  ShapeCall outlineCall = ShapeCall::afterFrameFields;
  ShapeCall outerOutlineCall = ShapeCall::afterFrameFields;
  ShapeCall innerFrameCall = ShapeCall::beforeFields;
  ShapeCall strikeCall = ShapeCall::last;

  // Sides of the inner rectangle: those with a line of the inner frame, and with a 3-D effect.
  Sides<bool> innerFrame = {};
  Sides<bool> light = {};
  Sides<bool> dark = {};
  bool lightEdgeOfLineType = false;  // else it is solid
};

// The outline around the fields of a format, with shadow, pile, label box and strike-through.
//
// The total size includes the room for shadow and pile. The kinds know nothing of these: they see
// the box that is left, and draw on a rectangle through the middle of the line.
class YcShape : public KlObject {
  KL_CLASS(1, shapeKind)

 public:
  static constexpr ClassId shapeKind = 1509;

  FrameStyle style;

  // The total size around an inner one, which it remembers.
  SizeWd calcMinimalExt(SizeWd inner);
  SizeWd getInnerExtent() const { return innerExtent_; }
  // The way back, for any total size. It need not be exact.
  InnerArea adjustExtension(SizeWd total);

  // From the top left corner of the total size. A code without a side gives the opposite corner.
  PointWd getPortPosition(SizeWd total, PortCode port) const;

  // False when it is too small on the device for a shadow and a double frame.
  virtual bool draw(const FormatPaint& paint, const YcFormat& format, const RectWd& total,
                    ShapeCall call) const;

  // The copy behind an outline's rectangle that shows at the point, from 1; 0 for none. Both are
  // error notImplemented for the rounded and slanted kinds.
  int identifyPile(PointWd point, const RectWd& rect) const;
  std::array<PointWd, 7> getPilePoints(const RectWd& rect) const;

  void fields(Fields& fields) override;

 protected:
  static constexpr int32_t frameGap = 100;  // between the lines of a double frame

  YcShape() = default;

  int32_t line() const { return style.lineThickness; }
  int32_t halfLine() const { return style.lineThickness / 2; }
  // What a double frame adds on each side.
  int32_t secondFrame() const { return style.doubleFrame ? line() + frameGap : 0; }
  static bool isVisible(const KlPainter& painter, const RectWd& total);

  // Measures.
  virtual SizeWd boxAround(SizeWd inner) = 0;
  virtual InnerArea areaWithin(SizeWd box) = 0;
  virtual PointWd portOn(SizeWd box, Side side, int offset) const;  // that of a rectangle
  // From each copy of the pile to the next: to the right and upwards.
  virtual SizeWd copyStep() const { return {style.pileOffset, style.pileOffset}; }
  virtual Sides<int32_t> roomBehind(bool withShadow) const;

  // Geometry.
  virtual ShapeRules rules() const = 0;
  virtual Outline outlineOn(const RectWd& rect) const = 0;
  virtual RectWd innerRectOn(const RectWd& rect) const = 0;
  virtual RectWd usedPartOf(const RectWd& box) const { return box; }
  // The box of the inner outline of a double frame.
  virtual RectWd insideOuterFrame(const RectWd& rect) const;
  RectWd mitredInside(const RectWd& rect) const;  // the same for slanted edges
  virtual Outline copyOutlineOn(const RectWd& rect) const { return outlineOn(rect); }
  virtual Outline shadowOutlineOn(const RectWd& rect) const;
  virtual PointWd labelAnchorOn(const RectWd& rect) const { return {rect.x1, rect.y2}; }
  // The edges that a 3-D effect lights up: an open line.
  virtual Outline lightEdgeOn(const RectWd&) const { return {}; }

  // Drawing with the attributes that the painter has.
  virtual void fillOutline(KlPainter& painter, const RectWd& rect) const;
  virtual void strokeOutline(KlPainter& painter, const YcFormat& format, const RectWd& rect) const;
  virtual void drawRelief(const FormatPaint& paint, const YcFormat& format, const RectWd& rect,
                          bool outer) const;

 private:
  void drawPile(const FormatPaint& paint, const RectWd& rect) const;
  void drawShadow(KlPainter& painter, const RectWd& rect) const;
  void drawFill(const FormatPaint& paint, const RectWd& rect) const;
  void drawOutline(const FormatPaint& paint, const YcFormat& format, const RectWd& rect) const;
  void drawInnerFrame(const FormatPaint& paint, const RectWd& rect) const;
  void drawLabel(const FormatPaint& paint, PointWd anchor) const;
  void drawStrikeThrough(const FormatPaint& paint, const RectWd& rect) const;
  KlLineAttributes frameLineStyle(const FormatPaint& paint) const;

  SizeWd innerExtent_;
};

// Error unknownShape for a number that names none.
Ref<YcShape> createFrameShape(FrameShape type);

}  // namespace engine
