/*
 * Gives the plain rectangle, the lying cylinder, the sheet with a wavy edge and the rhombus their
 * sizes, outlines and strokes. In each, boxAround adds the room that the shape needs to the extent
 * of the fields, and areaWithin finds the place of the fields in a box again, so the two have to
 * agree. The curved and slanted shapes build their outlines as polygons from a rectangle. Some
 * inner rectangles take their size from getInnerExtent and not from the rectangle they are given,
 * so they need the extent of the current layout.
 */
#include "engine/formats/shapes/rectangular.h"

#include <cmath>
#include <numbers>

#include "canvas/painter.h"
#include "engine/formats/fields/field.h"
#include "engine/formats/format.h"
#include "foundation/core/rounding.h"

namespace engine {
namespace {

constexpr int32_t endRadius = 350;      // of the file: half the width of its round ends
constexpr int32_t waveAmplitude = 250;  // of the listing
// A curve has one point more than steps: 21.
constexpr int curveSteps = 20;

int32_t roundedHalfUp(double value) { return truncToInt32(value + 0.5); }

// The top and the bottom side begin at the leftmost point, half way down.
PointWd fromLeftTip(PointWd port, SizeWd box, Side side, int offset) {
  // Just the start of the top and the bottom side is moved. An odd height splits between them: 7
  // gives 3 for the top and 4 for the bottom.
  if (offset != -PortCode::maxOffset) return port;
  if (side == Side::top) return {0, box.height / 2};
  return side == Side::bottom ? PointWd{0, box.height - box.height / 2} : port;
}

// Half an ellipse: the left one from the bottom upwards (side −1), the right one downwards (1).
void addRoundEnd(Outline& outline, int32_t centerX, const RectWd& rect, int side) {
  for (int step = 0; step <= curveSteps; ++step) {
    const double angle = step * std::numbers::pi / curveSteps;
    // Falls from the whole height to 0 while the sine goes out to the radius and back. Half way,
    // at step 10, the point lies 350 from the center and at half the height.
    const int32_t way = truncToInt32((std::cos(angle) + 1) / 2 * heightOf(rect));
    outline.push_back({centerX + side * roundedHalfUp(std::sin(angle) * endRadius),
                       side < 0 ? rect.y1 + way : rect.y2 - way});
  }
}

// The upper and the lower edge of a row of a hierarchy, column by column: tree lines pass through
// the gaps. The topmost row that is shown has a whole upper edge.
void drawRowEdge(KlPainter& painter, const YcFormat& format, const RectWd& rect, Side side) {
  const int32_t y = side == Side::top ? rect.y1 : rect.y2;
  // Compares with the upper edge of the canvas, so the same row gets gaps once another row is
  // shown above it.
  if (side == Side::top && rect.y1 == painter.getCanvas().getRectWd().y1) {
    return painter.drawLineWd({rect.x1, y}, {rect.x2, y});
  }
  for (const YcFmtLeaf* const leaf : format.getFieldList()) {
    // The cast holds for leaves of the kind text, so the kind has to be tested first.
    const bool open = leaf->getKind() == FieldKind::text &&
                      static_cast<const YcFmtField*>(leaf)->hierarchy.hidesEdges();
    if (open || leaf->size.width <= 0) continue;
    // Just the horizontal range is used, hence the 0 for y. The line stops one unit short of the
    // next column.
    const RectWd column = leaf->getRect({rect.x1, 0});
    painter.drawLineWd({column.x1, y}, {column.x2 - 1, y});
  }
}

// Of the left and the upper edge, or of the other two.
void drawTwoEdges(KlPainter& painter, const YcFormat& format, const RectWd& rect, Side level) {
  // The side top stands for the left and upper pair, and another value for the right and lower
  // one.
  const int32_t x = level == Side::top ? rect.x1 : rect.x2;
  const int32_t y = level == Side::top ? rect.y1 : rect.y2;
  painter.drawLineWd({x, rect.y1}, {x, rect.y2});
  if (format.hasCollapseFields()) return drawRowEdge(painter, format, rect, level);
  painter.drawLineWd({rect.x1, y}, {rect.x2, y});
}

}  // namespace

// YcRectShape

// Thin lines count in device units and take no room.
int32_t YcRectShape::roomOfLine() const {
  // A line of 4 takes no room, one of 5 takes 5.
  constexpr int32_t thinnestWorldLine = 5;
  return line() >= thinnestWorldLine ? line() : 0;
}

SizeWd YcRectShape::boxAround(SizeWd inner) {
  const int32_t border = roomOfLine() + secondFrame();
  return {inner.width + 2 * border, inner.height + 2 * border};
}

InnerArea YcRectShape::areaWithin(SizeWd box) {
  // The second frame takes a line of its own and the gap before it. With a line of 20 the border
  // is 20, or 40 plus the gap.
  const int32_t border = roomOfLine() + (style.doubleFrame ? roomOfLine() + frameGap : 0);
  return {{border, border}, {box.width - 2 * border, box.height - 2 * border}};
}

ShapeRules YcRectShape::rules() const {
  return {.labelsDoubleFrame = true, .hasPileHitTest = true, .outlineCall = ShapeCall::last};
}

void YcRectShape::fillOutline(KlPainter& painter, const RectWd& rect) const {
  painter.drawRectWd(rect, insetVisibleLeft | insetVisibleTop);
}

void YcRectShape::strokeOutline(KlPainter& painter, const YcFormat& format,
                                const RectWd& rect) const {
  KlLineAttributes pen = painter.getLineAttributes();
  // Flat ends stop exactly at their points; other caps would reach into the gaps between the
  // columns. The rest of the painter's pen is kept.
  pen.startCap = pen.endCap = KlLineAttributes::flat;
  painter.setLineAttributes(pen);
  if (!format.hasCollapseFields()) return painter.drawRectWd(rect, allEdges | noFill);
  drawRowEdge(painter, format, rect, Side::top);
  drawRowEdge(painter, format, rect, Side::bottom);
  // The upper and lower edges are drawn above with their gaps, so a whole rectangle here would
  // close them.
  painter.drawRectWd(rect, edgeLeft | edgeRight | noFill);
}

void YcRectShape::drawRelief(const FormatPaint& paint, const YcFormat& format, const RectWd& rect,
                             bool outer) const {
  paint.painter.setLineAttributes({.color = Color::white});
  drawTwoEdges(paint.painter, format, rect, Side::top);
  // The white pair is drawn in either case, the grey pair for the inner call alone.
  if (outer) return;
  paint.painter.setLineAttributes({.color = Color::grey});
  drawTwoEdges(paint.painter, format, rect, Side::bottom);
}

// YcFileShape

SizeWd YcFileShape::boxAround(SizeWd inner) {
  // One end radius on the left and two on the right, where the rim bulges back into the figure. A
  // line of 20 adds 1110 to the width and 40 to the height.
  return {inner.width + 3 * (endRadius + line()), inner.height + 2 * line()};
}

InnerArea YcFileShape::areaWithin(SizeWd box) {
  return {{halfLine() + endRadius, line()},
          {box.width - 3 * (endRadius + line()), box.height - 2 * line()}};
}

PointWd YcFileShape::portOn(SizeWd box, Side side, int offset) const {
  return fromLeftTip(YcShape::portOn(box, side, offset), box, side, offset);
}

ShapeRules YcFileShape::rules() const {
  return {.shadow = ShapeRules::Behind::whole,
          .copies = ShapeRules::Behind::whole,
          .hasDoubleFrame = false,
          .hasPileHitTest = true,
          .behindCall = ShapeCall::beforeFields,
          .innerFrameCall = ShapeCall::afterFrameFields,
          .innerFrame = {.left = true, .right = true}};
}

RectWd YcFileShape::usedPartOf(const RectWd& box) const {
  // Ends short of the right side of the box: by 30 for a line of 20 whose half is 10.
  return {box.x1, box.y1, box.x2 - 2 * line() + halfLine(), box.y2};
}

Outline YcFileShape::outlineOn(const RectWd& rect) const {
  Outline outline;
  // The left end runs upwards and the right one downwards, so the 42 points go round clockwise.
  // The straight sides come from joining the ends.
  addRoundEnd(outline, rect.x1 + endRadius, rect, -1);
  addRoundEnd(outline, rect.x2 - endRadius, rect, 1);
  return outline;
}

RectWd YcFileShape::innerRectOn(const RectWd& rect) const {
  const int32_t left = rect.x1 + endRadius;
  // The width is that of the fields, so room to spare in the rectangle stays on the right.
  return {left, rect.y1 + halfLine(), left + getInnerExtent().width, rect.y2 - halfLine()};
}

void YcFileShape::strokeOutline(KlPainter& painter, const YcFormat& format,
                                const RectWd& rect) const {
  YcShape::strokeOutline(painter, format, rect);
  Outline rim;
  // The left half of the ellipse whose right half belongs to the outline; together they show the
  // end of the cylinder. It reaches two radii in from the right side. The polyline stays open, or
  // a straight line would join its ends.
  addRoundEnd(rim, rect.x2 - endRadius, rect, -1);
  painter.drawPolylineWd(rim, openPolyline);
}

// YcListingShape

SizeWd YcListingShape::boxAround(SizeWd inner) {
  // The wave swings 250 both ways, so it needs 500, all of it below the fields: areaWithin puts
  // them just one line under the top.
  return {inner.width + 2 * line(), inner.height + 2 * (waveAmplitude + line())};
}

InnerArea YcListingShape::areaWithin(SizeWd box) {
  return {{line(), line()}, {box.width - 2 * line(), box.height - 2 * (waveAmplitude + line())}};
}

PointWd YcListingShape::portOn(SizeWd box, Side side, int offset) const {
  PointWd port = YcShape::portOn(box, side, offset);
  // Half way between the crests and the troughs, where the wave also begins and ends.
  if (side == Side::bottom) port.y -= waveAmplitude;
  return port;
}

ShapeRules YcListingShape::rules() const {
  return {.shadow = ShapeRules::Behind::whole,
          .hasDoubleFrame = false,
          .hasPileHitTest = true,
          .behindCall = ShapeCall::beforeFields,
          .innerFrameCall = ShapeCall::afterFrameFields,
          .innerFrame = {.bottom = true}};
}

Outline YcListingShape::outlineOn(const RectWd& rect) const {
  Outline outline;
  for (int step = 0; step <= curveSteps; ++step) {
    // Lowest at a quarter of the width, where it touches y2, and highest at three quarters, some
    // 500 above. These points run from left to right along the bottom, so the outline goes
    // anticlockwise; visiblePartsOf and grown turn it round themselves.
    const double wave = std::sin(2 * std::numbers::pi * step / curveSteps) * waveAmplitude;
    // The product is taken in 64 bits, as twenty times a large width could overflow 32.
    outline.push_back({rect.x1 + limited(int64_t(step) * widthOf(rect) / curveSteps),
                       rect.y2 + roundedHalfUp(wave) - waveAmplitude});
  }
  outline.insert(outline.end(), {{rect.x2, rect.y1}, {rect.x1, rect.y1}});
  return outline;
}

Outline YcListingShape::copyOutlineOn(const RectWd& rect) const {
  // Copies have a straight lower edge, at the middle height of the wave.
  return cornersOf({rect.x1, rect.y1, rect.x2, rect.y2 - waveAmplitude});
}

Outline YcListingShape::shadowOutlineOn(const RectWd& rect) const {
  return shifted(outlineOn(rect), {style.pileOffset, style.pileOffset});
}

RectWd YcListingShape::innerRectOn(const RectWd& rect) const {
  const RectWd inside = widened(rect, -halfLine());
  // Ends below the fields and not at the wave. The rules ask for the bottom edge alone, which thus
  // separates the two.
  return {inside.x1, inside.y1, inside.x2, inside.y1 + getInnerExtent().height};
}

// YcRhombusShape

SizeWd YcRhombusShape::boxAround(SizeWd inner) {
  // An upright rectangle fits into a square on its corner when its width and height add up to the
  // diagonal. Fields of 600 by 200 with a line of 20 need 840.
  const int32_t side = inner.width + inner.height + 2 * line();
  return {side, side};
}

InnerArea YcRhombusShape::areaWithin(SizeWd box) {
  // At least 1 on both sides, so that empty fields cannot divide by zero.
  const double aspect =
      double(std::max(getInnerExtent().width, 1)) / std::max(getInnerExtent().height, 1);
  // Reverses boxAround and keeps the proportions of the fields: 840 less 40, over 4/3, gives 600,
  // and the height 200. They start at (120, 320), in the middle. The height of the box plays no
  // part.
  const int32_t width = roundedHalfUp((box.width - 2 * line()) / (1 / aspect + 1));
  const int32_t height = roundedHalfUp(width / aspect);
  return {{roundedHalfUp(height * 0.5) + line(), roundedHalfUp(width * 0.5) + line()},
          {width, height}};
}

PointWd YcRhombusShape::portOn(SizeWd box, Side side, int offset) const {
  return fromLeftTip(YcShape::portOn(box, side, offset), box, side, offset);
}

ShapeRules YcRhombusShape::rules() const {
  return {.shadow = ShapeRules::Behind::whole,
          .copies = ShapeRules::Behind::whole,
          .hasDoubleFrame = false,
          .hasPileHitTest = true,
          .behindCall = ShapeCall::beforeFields,
          .outlineCall = ShapeCall::last,
          .innerFrameCall = ShapeCall::last,
          .innerFrame = {true, true, true, true}};
}

Outline YcRhombusShape::outlineOn(const RectWd& rect) const {
  const int32_t x = rect.x1 + roundedHalfUp(widthOf(rect) * 0.5);
  const int32_t y = rect.y1 + roundedHalfUp(heightOf(rect) * 0.5);
  // Clockwise from the left tip, through the middles of the four sides.
  return {{rect.x1, y}, {x, rect.y1}, {rect.x2, y}, {x, rect.y2}};
}

RectWd YcRhombusShape::innerRectOn(const RectWd& rect) const {
  const SizeWd inner = getInnerExtent();
  // Half the height to the right and half the width down, as in areaWithin, but with half a line
  // in place of a whole one.
  return moved({0, 0, inner.width, inner.height},
               {rect.x1 + halfLine() + roundedHalfUp(inner.height * 0.5),
                rect.y1 + halfLine() + roundedHalfUp(inner.width * 0.5)});
}

}  // namespace engine
