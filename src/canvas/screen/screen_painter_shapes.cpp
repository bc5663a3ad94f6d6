/*
 * Turns shapes, markings and clips given in device coordinates into calls on the canvas's
 * graphics. A typical shape gives up without graphics, shifts its points for the line alignment,
 * fetches pen and brush, then fills first and strokes on top. points_ and path_ are buffers that
 * calls refill, so their content holds just for the shape in hand. Slanted and rounded edges may
 * go through drawSmoothly, and marking frames and handles are built on drawRectDv.
 */
#include <algorithm>
#include <cmath>
#include <memory>
#include <utility>

#include "canvas/figures/rounded_box.h"
#include "canvas/print/printer_properties.h"
#include "canvas/screen/device_geometry.h"
#include "canvas/screen/screen_canvas.h"
#include "canvas/screen/screen_painter.h"

namespace canvas {
namespace {

using platform::Pen;
using platform::PointF;
using platform::RectF;

// How far a pen covers the pixels beside its own: of an even width, one more towards smaller
// coordinates.
int reachBefore(double width) { return static_cast<int>(width * 0.5); }
// Width 4 reaches 2 pixels before and 1 behind, width 3 reaches 1 on both sides, width 1 none.
int reachBehind(double width) { return static_cast<int>((width - 1) * 0.5); }

bool isSlanted(PointF from, PointF to) { return from.x != to.x && from.y != to.y; }

}  // namespace

// Lines can lie beside their coordinates instead of on them.
PointF KlScreenPainter::toDevicePointF(PointDv point) {
  // The sign of each component picks a side, and the shift lets the pen end on the given
  // coordinate. With width 4 and a positive side the centre moves by 2, so the pen covers the
  // coordinate and the 3 pixels after it; with a negative side it moves by -1 and covers the
  // coordinate and the 3 before it.
  const PointDv side = lineAlignment();
  if (side == PointDv{}) return toPointF(point);
  const double width = getLineWidthDv();
  const auto shift = [width](int towards) {
    return towards < 0 ? -reachBehind(width) : towards > 0 ? reachBefore(width) : 0;
  };
  return {double(point.x) + shift(side.x), double(point.y) + shift(side.y)};
}

// Screens go by the switch for enhanced drawing, other canvases by their output type, whatever
// that switch says.
bool KlScreenPainter::smoothsLines() const {
  const KlCanvas& canvas = getCanvas();
  return canvas.isScreenCanvas() ? canvas.has(KlCanvas::enhancedDrawing)
                                 : isBitmapOutput(canvas.getOutputType());
}

// Smooth edges end with the pixels that the pen covers anyway: what lies further out would stay
// when the shape is gone and its place painted again.
template <class Draw>
void KlScreenPainter::drawSmoothly(PointF from, PointF to, double width, Draw draw) {
  // Clip and smoothing last until this goes out of scope, so that later shapes are not affected.
  const platform::SavedState saved(*graphics());
  const int reach = reachBefore(width);
  // From 10 to 20 with width 4 the clip starts at 8 and is 14 wide, so it ends with pixel 21, the
  // last that the pen covers. Thinner pens still get one pixel.
  graphics()->clipTo({std::min(from.x, to.x) - reach, std::min(from.y, to.y) - reach,
                      std::abs(to.x - from.x) + std::max(1.0, width),
                      std::abs(to.y - from.y) + std::max(1.0, width)});
  graphics()->setSmoothing(true);
  draw();
}

void KlScreenPainter::drawLineDv(PointDv from, PointDv to, unsigned) {
  const Pen* const pen = graphics() ? this->pen() : nullptr;
  if (!pen) return;
  const PointF start = toDevicePointF(from), end = toDevicePointF(to);
  // The alignment moves both ends alike, so the given coordinates tell a slanted line as well as
  // the shifted ones do. Level and upright lines have no steps to smooth.
  if (from.x != to.x && from.y != to.y) {
    if (smoothsLines()) {
      drawSmoothly(start, end, pen->width, [&] { graphics()->drawLine(*pen, start, end); });
    } else {
      graphics()->drawLine(*pen, start, end);
    }
  } else if (from.x <= to.x && from.y <= to.y) {
    graphics()->drawLine(*pen, start, end);
  } else {
    // Dashes count from the left or upper end on, however a line is given.
    Pen reversed = *pen;
    // The call below trades the ends, so the caps must trade places too. This works on a copy
    // because the pen is kept for later shapes.
    std::swap(reversed.startCap, reversed.endCap);
    graphics()->drawLine(reversed, end, start);
  }
}

// The current point moves on even when nothing could be drawn, which keeps a chain of calls
// connected.
void KlScreenPainter::lineTo(PointDv point) {
  drawLineDv(current_, point, 0);
  current_ = point;
}

void KlScreenPainter::drawRectDv(const RectDv& rect, std::uint32_t flags, CornerRadii radii) {
  if (!graphics()) return;
  const PointF first = toDevicePointF({rect.x1, rect.y1});
  const PointF last = toDevicePointF({rect.x2, rect.y2});
  const RectF outline{first.x, first.y, last.x - first.x, last.y - first.y};
  // Equal coordinates still leave one pixel to fill; swapped ones end here.
  if (outline.width < 0 || outline.height < 0) return;
  const Pen* const pen = flags & allEdges ? this->pen() : nullptr;
  // An outline from 10 to 19 is 9 wide, but its area takes 10 pixels, as both border pixels belong
  // to it.
  RectF area{first.x, first.y, outline.width + 1, outline.height + 1};
  if (!pen) {
    // With no pen the edge flags must go as well, since RoundedBox reads the same flags. keepThin
    // then saves a narrow area from getting thinner than a line of width 1.
    flags &= ~allEdges;
    if (flags & keepThin) area.width = std::max(area.width, getLineWidthDv(1));
  }
  const platform::Brush* const brush = flags & noFill ? nullptr : this->brush(area);

  const double side = std::min(outline.width, outline.height);
  // Twice a radius is the diameter of a corner, limited to the shorter side so that corners do not
  // overlap: radius 10 on a side of 12 gives 12 instead of 20.
  const double width = std::min(2.0 * radii.x, side), height = std::min(2.0 * radii.y, side);
  const bool square = !(flags & allCorners) || width <= 0 || height <= 0;
  if (brush && square) {
    graphics()->fillRectangle(*brush, area);
  } else if (brush) {
    path_.clear();
    RoundedBox(outline, flags, width, height).addArea(path_);
    graphics()->fillPath(*brush, path_);
  }
  // Four edges without rounding make one closed rectangle; single edges or rounded corners need
  // the path.
  if (pen && square && (flags & allEdges) == allEdges) {
    graphics()->drawRectangle(*pen, outline);
  } else if (pen) {
    // Pens of one pixel include the pixels at both ends, wider ones are flat there.
    Pen flat = *pen;
    flat.startCap = flat.endCap = platform::Cap::flat;
    path_.clear();
    RoundedBox(outline, flags, width, height).addEdges(path_, pen->width > 1 ? 0.5 : 0);
    if (square || !smoothsLines()) return graphics()->drawPath(flat, path_);
    drawSmoothly(first, last, pen->width, [&] { graphics()->drawPath(flat, path_); });
  }
}

// An entry of edges switches the segment from the point of the same index to the next one. Without
// entries the whole line is drawn. The figure counts as closed when its last point repeats the
// first.
void KlScreenPainter::drawPolygonDv(std::span<const PointDv> points, std::uint32_t flags,
                                    std::span<const bool> edges) {
  if (!graphics() || points.empty()) return;
  const bool closed = points.size() > 1 && points.front() == points.back();
  const Pen* const pen = flags & noOutline ? nullptr : this->pen();
  points_.clear();
  for (const PointDv point : points) points_.push_back(toDevicePointF(point));
  // The filling has to leave points_ as it found them, because the outline reads the same buffer
  // through `line`.
  if (!(flags & openPolyline)) fillPoints(closed && pen);
  if (!pen) return;

  const std::span<const PointF> line(points_);
  const auto drawPlainly = [&](std::size_t from, std::size_t to) {
    // A closed figure of 5 points goes out as a polygon of 4: drawPolygon returns to the first
    // point by itself and joins the line there.
    if (closed && from == 0 && to == line.size() - 1) {
      graphics()->drawPolygon(*pen, line.first(to));
    } else {
      graphics()->drawLines(*pen, line.subspan(from, to - from + 1));
    }
  };
  // One slanted segment is enough to smooth the figure, and the clip spans all its points even
  // when a run has just a few edges.
  const bool smooth = smoothsLines() && std::ranges::adjacent_find(line, isSlanted) != line.end();
  const auto draw = [&](std::size_t from, std::size_t to) {
    if (!smooth) return drawPlainly(from, to);
    const auto [left, right] = std::ranges::minmax(line, {}, &PointF::x);
    const auto [top, bottom] = std::ranges::minmax(line, {}, &PointF::y);
    drawSmoothly({left.x, top.y}, {right.x, bottom.y}, pen->width, [&] { drawPlainly(from, to); });
  };
  if (edges.empty()) {
    draw(0, line.size() - 1);
    return;
  }
  // Entries beyond the last segment are ignored, and segments without an entry stay undrawn.
  const std::size_t count = std::min(edges.size(), line.size() - 1);
  // Neighbouring edges go out as one run, so that they are joined. On, on, off, on gives draw(0,
  // 2) and draw(3, 4): `from` lands on the edge that is off, and the step of the loop passes it.
  for (std::size_t from = 0; from < count; ++from) {
    std::size_t to = from;
    while (to < count && edges[to]) ++to;
    if (to > from) draw(from, to);
    from = to;
  }
}

// The lowest row of pixels belongs to the area, though only an outline would cover it.
void KlScreenPainter::fillPoints(bool outlined) {
  // minmax needs at least one point, which drawPolygonDv has checked.
  const auto [left, right] = std::ranges::minmax(points_, {}, &PointF::x);
  const auto [top, bottom] = std::ranges::minmax(points_, {}, &PointF::y);
  const platform::Brush* const brush =
      this->brush({left.x, top.y, right.x - left.x + 1, bottom.y - top.y + (outlined ? 1 : 2)});
  if (!brush) return;
  const auto move = [this](double from, double to) {
    for (PointF& point : points_) {
      if (point.y == from) point.y = to;
    }
  };
  // The lowest points go down by one for the filling and back afterwards. As `lowest` is the
  // maximum, no other point can lie at lowest + 1, so the way back meets just the moved ones.
  const double lowest = bottom.y;
  if (!outlined) move(lowest, lowest + 1);
  graphics()->fillPolygon(*brush, points_);
  if (!outlined) move(lowest + 1, lowest);
}

void KlScreenPainter::drawEllipseDv(const RectDv& rect, bool fill) {
  if (!graphics()) return;
  // The box ignores the line alignment, for filling and outline alike.
  const RectF box = toRectF(rect);
  const platform::Brush* const brush = fill ? this->brush(box) : nullptr;
  if (brush) graphics()->fillEllipse(*brush, box);
  if (const Pen* const pen = this->pen()) graphics()->drawEllipse(*pen, box);
}

void KlScreenPainter::drawArcDv(const RectDv& rect, int start, int sweep) {
  const Pen* const pen = graphics() ? this->pen() : nullptr;
  if (!pen) return;
  const PointF from = toDevicePointF({rect.x1, rect.y1}), to = toDevicePointF({rect.x2, rect.y2});
  const auto draw = [&] {
    graphics()->drawArc(*pen, {from.x, from.y, to.x - from.x, to.y - from.y}, start, sweep);
  };
  // Arcs of thin pens are drawn plainly even where slanted lines are smoothed.
  if (smoothsLines() && pen->width > 1.5) {
    drawSmoothly(from, to, pen->width, draw);
  } else {
    draw();
  }
}

// Finds where the outer side of a rounded outline lies in the row (takeX) or the column of the
// point, at the edge nearer to it. Without graphics or rounded corners the point's own coordinate
// comes back.
std::int32_t KlScreenPainter::getRoundedEdgeCoord(PointDv point, bool takeX, const RectWd& rect,
                                                  std::uint32_t flags, std::int32_t radius) {
  if (!graphics() || !(flags & allCorners)) return takeX ? point.x : point.y;
  const RectDv box = getCanvas().rectWdToDv(rect);
  const bool left = point.x - box.x1 <= box.x2 - point.x;
  const bool top = point.y - box.y1 <= box.y2 - point.y;
  const bool first = takeX ? left : top;  // of the two edges that the row or the column meets
  const std::int32_t edge = takeX ? (left ? box.x1 : box.x2) : (top ? box.y1 : box.y2);
  const std::uint32_t corner =
      top ? (left ? cornerTopLeft : cornerTopRight) : (left ? cornerBottomLeft : cornerBottomRight);
  if (!(flags & corner)) return edge;

  const CornerRadii radii = getCornerRadiiDv(radius, flags);
  const double limit = 0.5 * std::min(box.x2 - box.x1, box.y2 - box.y1);
  double along = std::min<double>(radii.x, limit), across = std::min<double>(radii.y, limit);
  // `along` belongs to the direction in which the distance from the corner is measured, `across`
  // to that of the result, so asking for x swaps the radii.
  if (takeX) std::swap(along, across);
  const double width = getLineWidthDv();
  // A pen of even width reaches one pixel further towards smaller coordinates, so its middle lies
  // half a pixel before the coordinate.
  const double shift = reachBefore(width) > reachBehind(width) ? 0.5 : 0;
  const double fromCorner = takeX ? (top ? point.y - box.y1 + shift : box.y2 - point.y - shift)
                                  : (left ? point.x - box.x1 + shift : box.x2 - point.x - shift);
  if (fromCorner >= along) return edge;

  // The outer side of the line is a quarter of an ellipse, too.
  const double part = std::min(1.0, (along - fromCorner) / (along + width / 2));
  // With radii of 10, width 1 and a point in the top row, part is 10 / 10.5 = 0.952 and inset is
  // 10 - 10.5 * 0.305 = 6.8, which puts the left edge 7 pixels in.
  const double inset = across - (across + width / 2) * std::sqrt(1 - part * part);
  // Near the end of the rounding inset turns negative, by up to half the width; max and min then
  // keep the result on the edge.
  return first ? std::max(edge, static_cast<int>(std::ceil(edge - shift + inset)))
               : std::min(edge, static_cast<int>(std::floor(edge - shift - inset)));
}

// Markings

void KlScreenPainter::drawMarkingFrameDv(const RectDv& rect, int growth) {
  if (getCanvas().isPrinterCanvas()) return;
  // Growth counts in line widths: with width 2 and growth 2 the frame lies 4 units outside the
  // rectangle.
  const int distance = static_cast<int>(std::lround(getLineWidthDv() * growth));
  drawRectDv({rect.x1 - distance, rect.y1 - distance, rect.x2 + distance, rect.y2 + distance},
             allEdges | noFill, {});
}

void KlScreenPainter::drawMarkingHandlesDv(const RectDv& rect, HandleFlag kind) {
  if (getCanvas().isPrinterCanvas()) return;
  // Without edge flags drawRectDv just fills, and it includes the last pixel: side 5 gives squares
  // of 6 pixels.
  const auto draw = [this](int x, int y, int side) {
    drawRectDv({x, y, x + side, y + side}, 0, {});
  };
  if (kind == singleHandle) {
    draw(rect.x1 - 2, rect.y1 - 2, 6);
  } else {
    // Outside, the handles cover x1 - 6 to x1 - 1 and x2 + 1 to x2 + 6; otherwise x1 to x1 + 5 and
    // x2 - 5 to x2, within the rectangle.
    const int before = kind == handlesOutside ? -6 : 0, behind = kind == handlesOutside ? 1 : -5;
    for (const int x : {rect.x1 + before, rect.x2 + behind}) {
      for (const int y : {rect.y1 + before, rect.y2 + behind}) draw(x, y, 5);
    }
  }
}

void KlScreenPainter::drawMarkingOverlayDv(const RectDv& rect, int kind) {
  if (!graphics()) return;
  KlCanvas& canvas = getCanvas();
  const PointF first = toDevicePointF({rect.x1, rect.y1});
  const PointF last = toDevicePointF({rect.x2, rect.y2});
  if (canvas.has(KlCanvas::preview) || canvas.isPrinterCanvas()) {
    if (kind != invertedOverlay) return;
    const int millimetre = canvas.lengthWdToDvX(100);
    // The frame lies wholly beside the area. With a pen of 4, distance is 2: the left line covers
    // the 4 pixels before the first one, the right line the 4 after the last.
    const int distance = (millimetre + 1) / 2;
    graphics()->drawRectangle(
        {.color = 0xFFFF0000, .width = double(millimetre)},
        {first.x - distance, first.y - distance, last.x - first.x + millimetre + 1,
         last.y - first.y + millimetre + 1});
    return;
  }
  auto* const screen = dynamic_cast<KlScreenCanvas*>(&canvas);
  // When the screen cannot invert, or the canvas is none, the translucent black below stands in.
  if (kind == invertedOverlay && screen && screen->invertRectDv(rect)) return;
  // White at one third, white at two thirds, or black at about a quarter opacity.
  const platform::Argb color = kind == lightOverlay     ? 0x55FFFFFF
                               : kind == lighterOverlay ? 0xAAFFFFFF
                                                        : 0x40000000;
  graphics()->fillRectangle(color, {first.x, first.y, last.x - first.x + 1, last.y - first.y + 1});
}

void KlScreenPainter::drawReadable(const RectDv& area, const std::function<void()>& draw) {
  if (!graphics()) return;
  // The turn lasts for the callback alone.
  const platform::SavedState saved(*graphics());
  graphics()->turnBack(toRectF(area));
  draw();
}

// Clips

KlPainter::Clip KlScreenPainter::setClipRect(const RectDv& rect, Combine how) {
  // Null means that no clip was set, and restoreClip ignores it, so callers can hand the result
  // back unchecked.
  if (!hasClips()) return nullptr;
  Clip before = std::make_shared<platform::Region>(graphics()->clip());
  // The cast needs both Combine types to number their values alike.
  graphics()->clipTo(toRectF(rect), static_cast<platform::Combine>(how));
  return before;
}

KlPainter::Clip KlScreenPainter::removeClip() {
  if (!hasClips()) return nullptr;
  Clip before = std::make_shared<platform::Region>(graphics()->clip());
  graphics()->setClip({});
  return before;
}

void KlScreenPainter::restoreClip(const Clip& clip) {
  if (clip && hasClips()) graphics()->setClip(*clip);
}

}  // namespace canvas
