/*
 * Draws a shape in up to three calls around the drawing of its fields. Each call of draw works out
 * the same two rectangles anew from the total size: outer for the pile, shadow and outer line,
 * inner for the fill, inner frame and main outline. The rules of the kind then decide which steps
 * belong to the call. No state is kept in the shape between calls, but the steps set the painter's
 * attributes and leave them changed, so each sets its own before it draws.
 */
#include <cmath>
#include <cstdlib>

#include "canvas/painter.h"
#include "engine/formats/format_system.h"
#include "engine/formats/highlight.h"
#include "engine/formats/partition.h"
#include "engine/formats/shapes/shape.h"

namespace engine {
namespace {

using Behind = ShapeRules::Behind;

constexpr KlLineAttributes noPen{.width = 0, .type = LineType::none};

void drawSides(KlPainter& painter, const RectWd& rect, const Sides<bool>& sides) {
  if (sides.left) painter.drawLineWd({rect.x1, rect.y1}, {rect.x1, rect.y2});
  if (sides.top) painter.drawLineWd({rect.x1, rect.y1}, {rect.x2, rect.y1});
  if (sides.right) painter.drawLineWd({rect.x2, rect.y1}, {rect.x2, rect.y2});
  if (sides.bottom) painter.drawLineWd({rect.x1, rect.y2}, {rect.x2, rect.y2});
}

// The outline needs at least one point, because front() is read. The copy leaves the caller's
// outline open.
Outline closed(Outline outline) {
  outline.push_back(outline.front());
  return outline;
}

std::vector<Outline> partsBehind(Behind behind, const Outline& back, const Outline& front) {
  return behind == Behind::whole ? std::vector<Outline>{back} : visiblePartsOf(back, front);
}

}  // namespace

bool YcShape::isVisible(const KlPainter& painter, const RectWd& total) {
  constexpr int smallestSide = 5;
  const RectDv device = painter.getCanvas().rectWdToDv(total);
  // One side of five device units is enough, so a long, thin shape still counts as visible. The
  // subtraction is done in 64 bits to keep it from overflowing.
  return int64_t(device.x2) - device.x1 >= smallestSide ||
         std::abs(int64_t(device.y2) - device.y1) >= smallestSide;
}

bool YcShape::draw(const FormatPaint& paint, const YcFormat& format, const RectWd& total,
                   ShapeCall call) const {
  const ShapeRules kind = rules();
  const bool visible = isVisible(paint.painter, total);
  // A pile suppresses the shadow. When the shape is too small for a shadow, roomBehind gets false
  // as well, and the box grows into the room the shadow would have had.
  const bool shadowed = visible && style.shadow != 0 && style.pileDepth == 0;
  const bool doubled = visible && style.doubleFrame != 0 && kind.hasDoubleFrame;

  const Sides<int32_t> room = roomBehind(shadowed);
  const RectWd box =
      usedPartOf({total.x1, total.y1 + room.top, total.x2 - room.right, total.y2 - room.bottom});
  // Lines are drawn along their middle, so the rectangle moves in by half a line to keep the outer
  // edge within the box. For a plain box 0, 0, 880, 480 and a thickness of 40, outer is 20, 20,
  // 860, 460; a double frame then gives inner as 160, 160, 720, 320.
  const RectWd outer = widened(box, -halfLine());
  const RectWd inner = doubled ? widened(insideOuterFrame(outer), -halfLine()) : outer;

  // The order of the steps below is the painting order within one call. With behindCall at its
  // default this runs after the fill, which is why the default draws only the visible parts: a
  // whole copy would be painted over the shape.
  if (call == kind.behindCall) {
    if (style.pileDepth > 0 && kind.copies != Behind::nothing) drawPile(paint, outer);
    if (shadowed && kind.shadow != Behind::nothing) drawShadow(paint.painter, outer);
  }
  // Only the inner outline is filled, so the gap of a double frame stays without this fill.
  if (call == ShapeCall::beforeFields) drawFill(paint, inner);
  if (call == ShapeCall::afterFrameFields && style.hasRelief()) {
    if (doubled) drawRelief(paint, format, outer, true);
    drawRelief(paint, format, inner, false);
  }
  if (call == kind.innerFrameCall && style.innerFrame) drawInnerFrame(paint, inner);
  if (call == kind.outerOutlineCall && doubled) drawOutline(paint, format, outer);
  if (call == kind.outlineCall) drawOutline(paint, format, inner);
  if (call == ShapeCall::afterFrameFields && style.labelled == 1 &&
      (!style.doubleFrame || kind.labelsDoubleFrame)) {
    drawLabel(paint, labelAnchorOn(outer));
  }
  if (call == kind.strikeCall) drawStrikeThrough(paint, inner);
  return visible;
}

// The thickness is the frame's own, not the highlight's.
KlLineAttributes YcShape::frameLineStyle(const FormatPaint& paint) const {
  KlLineAttributes pen = paint.hilite.getLineStyle(paint.record);
  pen.width = style.lineThickness;
  return pen;
}

void YcShape::drawPile(const FormatPaint& paint, const RectWd& rect) const {
  KlLineAttributes pen{.type = static_cast<uint8_t>(paint.hilite.getLineType()),
                       .color = style.pileSeparationColor};
  // Without a separation colour the copies are filled but get no line between them.
  if (pen.color == Color::none) pen.type = LineType::none;
  paint.painter.setLineAttributes(pen);
  paint.painter.setFillAttributes({.color1 = style.shadowColor});

  const SizeWd step = copyStep();
  const auto drawCopy = [&](const std::vector<Outline>& parts, int64_t steps) {
    // Copies go to the right and upwards, hence the negative y.
    const PointWd way{boundedLength(steps * step.width), boundedLength(-steps * step.height)};
    for (const Outline& part : parts) paint.painter.drawPolylineWd(closed(shifted(part, way)));
  };
  if (rules().copies == Behind::whole) {
    const std::vector<Outline> whole{copyOutlineOn(rect)};
    // The farthest copy comes first, so that each nearer one is painted over it.
    for (int copy = style.pileDepth; copy > 0; --copy) drawCopy(whole, copy);
    return;
  }
  const Outline copy = grown(copyOutlineOn(rect), halfLine());
  const Outline first = shifted(copy, {step.width, -step.height});
  // Copy 1 is cut against the front outline, which can differ from the outline of a copy. It has
  // already been moved by one step, hence 0 further steps.
  drawCopy(visiblePartsOf(first, grown(outlineOn(rect), halfLine())), 0);
  if (style.pileDepth == 1) return;
  // Each further copy shows the same band past the one before it, so the band is computed once and
  // shifted. With a depth of 3 it is drawn at steps 1 and 2, for copies 2 and 3.
  const std::vector<Outline> band = visiblePartsOf(first, copy);
  for (int before = 1; before < style.pileDepth; ++before) drawCopy(band, before);
}

// It begins a little inside the line, so that no gap shows between the two.
void YcShape::drawShadow(KlPainter& painter, const RectWd& rect) const {
  const ShapeRules kind = rules();
  painter.setLineAttributes(kind.outlinedShadow ? KlLineAttributes{.color = style.shadowColor}
                                                : noPen);
  painter.setFillAttributes({.color1 = style.shadowColor});
  // A thickness of 60 grows the front by 30 - 10 = 20 instead of 30, so the shadow reaches 10
  // under the line.
  const Outline front = grown(outlineOn(rect), halfLine() - halfLine() / 3);
  const Outline back = grown(shadowOutlineOn(rect), kind.shadow == Behind::whole ? 0 : halfLine());
  for (const Outline& part : partsBehind(kind.shadow, back, front)) {
    painter.drawPolylineWd(closed(part));
  }
}

void YcShape::drawFill(const FormatPaint& paint, const RectWd& rect) const {
  KlPainter& painter = paint.painter;
  if (style.hasRelief()) {
    const ShapeRules kind = rules();
    painter.setLineAttributes({.color = Color::unset});
    drawSides(painter, innerRectOn(rect), kind.dark);
    painter.setLineAttributes({.color = Color::white});
    drawSides(painter, innerRectOn(rect), kind.light);
  }
  // No line is drawn here; the outline is stroked by drawOutline in the call that the rules name.
  painter.setLineAttributes(
      {.width = style.lineThickness, .type = LineType::none, .color = Color::none});
  painter.setFillAttributes(paint.hilite.getFillStyle(paint.record));
  fillOutline(painter, rect);
}

void YcShape::fillOutline(KlPainter& painter, const RectWd& rect) const {
  painter.drawPolylineWd(closed(outlineOn(rect)), noOutline);
}

// The pen is set before the virtual strokeOutline, so a kind that overrides it finds the line
// style ready.
void YcShape::drawOutline(const FormatPaint& paint, const YcFormat& format,
                          const RectWd& rect) const {
  paint.painter.setLineAttributes(frameLineStyle(paint));
  strokeOutline(paint.painter, format, rect);
}

void YcShape::strokeOutline(KlPainter& painter, const YcFormat&, const RectWd& rect) const {
  // The repeated first point is what draws the last side, since the polyline itself is open.
  painter.drawPolylineWd(closed(outlineOn(rect)), openPolyline);
}

void YcShape::drawRelief(const FormatPaint& paint, const YcFormat&, const RectWd& rect,
                         bool) const {
  const Outline edge = lightEdgeOn(rect);
  // Kinds that do not override lightEdgeOn end here, with the painter's attributes untouched.
  if (edge.empty()) return;
  const uint16_t type = rules().lightEdgeOfLineType ? paint.hilite.getLineType() : LineType::solid;
  paint.painter.setLineAttributes(
      {.width = style.lineThickness, .type = static_cast<uint8_t>(type), .color = Color::white});
  paint.painter.drawPolylineWd(edge, openPolyline);
}

void YcShape::drawInnerFrame(const FormatPaint& paint, const RectWd& rect) const {
  const Sides<bool> sides = rules().innerFrame;
  if (sides == Sides<bool>{}) return;
  paint.painter.setLineAttributes(paint.hilite.getSeparatorLineStyle(paint.record));
  drawSides(paint.painter, innerRectOn(rect), sides);
}

void YcShape::drawLabel(const FormatPaint& paint, PointWd anchor) const {
  constexpr int32_t stem = 250;
  constexpr int32_t boxHeight = 410;
  constexpr int32_t fontHeight = 270;
  KlPainter& painter = paint.painter;
  const SizeWd room = style.getLabelExtent();
  // Below and to the left of the anchor. Without a title the box runs from -890 to -250 across and
  // from 45 to 455 down, relative to the anchor. The stem ends at -250, 250, the middle of its
  // right edge.
  const RectWd box = moved({-room.width, room.height - boxHeight, -stem, room.height}, anchor);
  painter.setLineAttributes(frameLineStyle(paint));
  painter.setFillAttributes(paint.hilite.getFillStyle(paint.record));
  painter.drawLineWd(anchor, {anchor.x - stem, anchor.y + stem});
  painter.drawRectWd(box, allEdges);
  if (!style.title) return;

  KlSystem* const system = paint.hilite.getSystem();
  const Ref<KlFont> font = make<KlFont>(system, Color::black, 10, u"Helvetica");
  font->setHeightWd(fontHeight, true);
  font->adaptToCanvas(painter.getCanvas());
  // The height in device units is read after the font is adapted to the canvas. Text that is too
  // small is left out, while the box and stem stay.
  if (std::ceil(font->getHeightDv()) <= YcFormatSystem::of(system).getMinTextHeight()) return;
  const Ref<KlFont> before = painter.getFont();
  painter.setFont(font.get());
  painter.drawTextLineInRectWd(*style.title, box, textCentered | textMiddle);
  if (before) painter.setFont(before.get());
}

void YcShape::drawStrikeThrough(const FormatPaint& paint, const RectWd& rect) const {
  const StrikePattern pattern = paint.hilite.getStrikePattern();
  if (pattern == StrikePattern::none) return;
  KlPainter& painter = paint.painter;
  const int32_t color = paint.hilite.getStrikeLineStyle(paint.record).color;
  const uint16_t type = color == Color::none ? LineType::none : LineType::firstNumbered;
  painter.setLineAttributes(
      {.width = style.lineThickness, .type = static_cast<uint8_t>(type), .color = color});

  // The names follow the member order x1, y1, x2, y2 of the rectangle.
  const auto [left, top, right, bottom] = innerRectOn(rect);
  const int32_t middle = Span{left, right}.middle();
  const auto twoLines = [&](PointWd a, PointWd b, PointWd c, PointWd d) {
    painter.drawLineWd(a, b);
    painter.drawLineWd(c, d);
  };
  constexpr int32_t gap = 100;
  switch (pattern) {
    case StrikePattern::slashed:
      return painter.drawLineWd({left, bottom}, {right, top});
    case StrikePattern::backslashed:
      return painter.drawLineWd({left, top}, {right, bottom});
    case StrikePattern::crossed:
      return twoLines({left, bottom}, {right, top}, {left, top}, {right, bottom});
    case StrikePattern::andSymbol:
      return twoLines({left, bottom}, {middle, top}, {middle, top}, {right, bottom});
    case StrikePattern::orSymbol:
      return twoLines({left, top}, {middle, bottom}, {middle, bottom}, {right, top});
    case StrikePattern::doubleSlashed:
      // The two lines stay parallel: in a rectangle 0, 0, 1000, 500 they run from 0, 400 to 900, 0
      // and from 100, 500 to 1000, 100.
      return twoLines({left, bottom - gap}, {right - gap, top}, {left + gap, bottom},
                      {right, top + gap});
    case StrikePattern::doubleBackslashed:
      return twoLines({left, top + gap}, {right - gap, bottom}, {left + gap, top},
                      {right, bottom - gap});
    default:
      return;
  }
}

}  // namespace engine
