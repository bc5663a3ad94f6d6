/*
 * Does the part of painting that is the same for every device. World coordinates are rotated if a
 * rotation is set, mapped to device units by the canvas and moved inwards for the line width; the
 * result goes to the virtual Dv methods of the concrete painter. Setters keep the attributes and
 * raise a changed flag, which the painter looks at when it draws. endDrawing closes a pass and
 * resets what belongs to that pass alone.
 */
#include "canvas/painter.h"

#include <algorithm>
#include <cmath>
#include <tuple>
#include <utility>
#include <vector>

#include "canvas/canvas_frame.h"
#include "canvas/figures/rounded_box.h"
#include "canvas/graphics_system.h"
#include "canvas/pictures/free_object.h"
#include "foundation/core/rounding.h"
#include "platform/ui/window.h"

namespace canvas {

using foundation::truncToInt32;

// The bits of a word of flags below those that name edges, or how a line is straightened.
constexpr std::uint32_t belowEdges = edgeLeft - 1;

KlPainter::KlPainter(KlCanvas* canvas) : canvas_(canvas) {}

KlPainter::~KlPainter() noexcept = default;

// Drawing passes

int KlPainter::beginDrawing() { return canvas_->beginDrawing(); }

int KlPainter::endDrawing() {
  // The clip goes first, or one left over from the drawing would cut the frame lines and borders.
  // The graphics are restored before the canvas ends its own pass, because they belong to the
  // canvas.
  removeClip();
  drawCanvasFrameLines(*this);
  drawCanvasBorders(*this);
  restoreGraphics();
  const int result = canvas_->endDrawing();
  lineAlignment_ = {};
  // Temporary colours count down from here, so the next pass hands out the same indices again. An
  // index must not be kept beyond its pass.
  nextTempColor_ = Color::firstTemporary;
  return result;
}

void KlPainter::showSavedWindow() {
  platform::Window* const window = platform::Window::find(savedWindow.window);
  // The window may be gone by now; then the record is merely forgotten.
  if (window) {
    const RectDv& place = savedWindow.place;
    // The saved place holds two corners, whereas setBounds takes a corner and a size.
    window->setBounds({place.x1, place.y1, place.x2 - place.x1, place.y2 - place.y1});
    window->show(true);
    window->invalidate(true);
  }
  savedWindow = {};
}

void KlPainter::placeEditor(std::int64_t window, const RectDv& place) {
  if (platform::Window* const editor = platform::Window::find(window)) {
    editor->send({platform::Message::setFont, reinterpret_cast<std::int64_t>(font_.get()), 1});
  }
  if (!canvas_->has(KlCanvas::windowInvalidation)) return;
  const AreaDv area = canvas_->getRectDv();
  // Cut to the canvas, so that the editor does not reach beyond it when showSavedWindow brings it
  // back.
  savedWindow = {window,
                 {std::max(place.x1, area.x), std::max(place.y1, area.y),
                  std::min(place.x2, area.right()), std::min(place.y2, area.bottom())}};
}

// Attributes

void KlPainter::setLineAttributes(const KlLineAttributes& line) {
  // Equal attributes leave the flag as it is, which spares painters from setting up the same line
  // again.
  if (line == line_) return;
  line_ = line;
  lineChanged_ = true;
}

void KlPainter::setFillAttributes(const KlFillAttributes& fill, const RectDv& gradientRect) {
  // Taken over before the comparison, since the same fill may come with another rectangle. A new
  // rectangle alone does not raise fillChanged_.
  gradientRect_ = gradientRect;
  if (fill == fill_) return;
  fill_ = fill;
  fillChanged_ = true;
}

void KlPainter::setFont(KlFont* font) {
  if (font_ == font) return;
  font_ = font;
  fontChanged_ = true;
}

void KlPainter::setFontAngle(int angle) {
  if (font_) font_->setAngle(angle);
}

std::int32_t KlPainter::getNextTempColorIndex(KlColor color) {
  const std::int32_t index = nextTempColor_--;
  graphicsSystem().setColorAtIndex(index, color);
  return index;
}

double KlPainter::getLineWidthDv(int width) { return width == currentLine ? line_.width : width; }

double KlPainter::getUnitLineWidthDv() {
  // The virtual getLineWidthDv reads line_.width, so a width of 1 is put there for the one call.
  // lineChanged_ stays untouched, because the old width is back before anything is drawn.
  const std::int16_t width = std::exchange(line_.width, std::int16_t{1});
  const double unit = getLineWidthDv();
  line_.width = width;
  return unit;
}

// From the world to the device

namespace {

constexpr std::uint32_t leftInsets = insetLeft | insetVisibleLeft;
constexpr std::uint32_t topInsets = insetTop | insetVisibleTop;
constexpr std::uint32_t rightInsets = insetRight | insetVisibleRight;
constexpr std::uint32_t bottomInsets = insetBottom | insetVisibleBottom;

// Moves the edges inwards that the flags name, so that a line of that width lies within them. An
// axis whose direction the device turns round counts from the other end.
RectDv withInsets(RectDv rect, std::uint32_t flags, double lineWidth, bool flippedX,
                  bool flippedY) {
  // A pen of even width has its larger half towards smaller coordinates.
  const int smallerHalf = static_cast<int>((lineWidth - 1) * 0.5);
  // A width of 4 has halves of 1 and 2, a width of 3 has 1 and 1.
  const int largerHalf = static_cast<int>(lineWidth * 0.5);
  const auto inset = [&](std::uint32_t bits, int half, int otherHalf) {
    // The first flag that applies decides: one unit for pixelInsets, the other half plus one for
    // alternativeInsets, else this half plus one. If a side has both its plain and its visible
    // flag, a whole line width is added: on the left, a width of 4 gives 2, or 6 with both.
    if (!(flags & bits)) return 0;
    if (flags & pixelInsets) return 1;
    if (flags & alternativeInsets) return otherHalf + 1;
    return half + 1 + ((flags & bits) == bits ? static_cast<int>(lineWidth) : 0);
  };
  const auto shrink = [](std::int32_t& first, std::int32_t& second, bool flipped, int atFirst,
                         int atSecond) {
    // Without insets the axis stays as it came, even if it runs backwards; the check below would
    // collapse it.
    if (atFirst == 0 && atSecond == 0) return;
    const int direction = flipped ? -1 : 1;
    first += direction * atFirst;
    second -= direction * atSecond;
    // Insets that meet leave an axis of no length instead of one inside out: 10 to 12 with 2 on
    // both sides becomes 12 to 12.
    if (direction * (second - first) < 0) second = first;
  };
  shrink(rect.x1, rect.x2, flippedX, inset(leftInsets, smallerHalf, largerHalf),
         inset(rightInsets, largerHalf, smallerHalf));
  shrink(rect.y1, rect.y2, flippedY, inset(topInsets, smallerHalf, largerHalf),
         inset(bottomInsets, largerHalf, smallerHalf));
  return rect;
}

}  // namespace

RectDv KlPainter::rectWdToDv(RectWd rect, std::uint32_t flags) {
  // An inset for the left needs the smaller x in x1. Without insets the order is kept, as
  // drawLineWd passes its two end points through here.
  if (flags & (leftInsets | rightInsets) && rect.x1 > rect.x2) std::swap(rect.x1, rect.x2);
  if (flags & (topInsets | bottomInsets) && rect.y1 > rect.y2) std::swap(rect.y1, rect.y2);
  if (rotation_.angle != 0) {
    const PointWd first = rotatePoint({rect.x1, rect.y1});
    const PointWd second = rotatePoint({rect.x2, rect.y2});
    // Turned, the same corners would describe a rectangle that is inside out, and is not drawn.
    rect = {std::min(first.x, second.x), std::min(first.y, second.y), std::max(first.x, second.x),
            std::max(first.y, second.y)};
  }
  RectDv result = canvas_->rectWdToDv(rect);

  // An edge on or beyond the border of the visible area loses its visible flag, so only edges
  // inside that area are moved by it.
  if (flags & (insetVisibleLeft | insetVisibleTop | insetVisibleRight | insetVisibleBottom)) {
    const RectWd visible = canvas_->getRectWd();
    if (rect.x1 <= visible.x1) flags &= ~insetVisibleLeft;
    if (rect.y1 <= visible.y1) flags &= ~insetVisibleTop;
    if (rect.x2 >= visible.x2) flags &= ~insetVisibleRight;
    if (rect.y2 >= visible.y2) flags &= ~insetVisibleBottom;
  }
  if (flags & (leftInsets | topInsets | rightInsets | bottomInsets)) {
    // An axis is flipped when its two ends are ordered differently in the world and on the device.
    result =
        withInsets(result, flags, getLineWidthDv(), (rect.x1 > rect.x2) != (result.x1 > result.x2),
                   (rect.y1 > rect.y2) != (result.y1 > result.y2));
  }
  // Keeps x2 from falling below x1, so that drawRectWd does not drop the rectangle as inside out.
  if (flags & keepThin) result.x2 = std::max(result.x1, result.x2);
  return result;
}

PointWd KlPainter::rotatePoint(PointWd point) const {
  const PointWd corner = rotation_.corner;
  // The distance from the corner, with b counted upwards while world y grows downwards; hence the
  // subtraction of b at the end.
  int a = point.x - corner.x;
  int b = corner.y - point.y;
  if (rotation_.angle == 90) {
    std::tie(a, b) = std::pair(-b, a);
  } else if (rotation_.angle == 180) {
    std::tie(a, b) = std::pair(-a, -b);
  } else if (rotation_.angle == 270) {
    std::tie(a, b) = std::pair(b, -a);
  }
  // Onto the grid of the device.
  const Factors factors = canvas_->getFactors();
  // World units per device unit, rounded up and at least 1: a factor of 0.3 gives 4.
  const int stepX = std::max(1, truncToInt32(std::ceil(1 / factors.x)));
  const int stepY = std::max(1, truncToInt32(std::ceil(1 / factors.y)));
  // Moves a to a lower multiple of the step and b to a higher one. With a step of 4, an a of 10
  // becomes 8 and -10 becomes -12, while a b of 10 becomes 12 and -10 becomes -8. An a of 0 still
  // moves to -4, and a b of 8 to 12.
  a = a > 0 ? a - a % stepX : a + -a % stepX - stepX;
  b = b > 0 ? b + stepY - b % stepY : b + -b % stepY;
  return {corner.x + rotation_.size.width + a, corner.y + rotation_.size.height - b};
}

// Shapes

void KlPainter::drawRectWd(const RectWd& rect, std::uint32_t flags, std::int32_t radius) {
  const RectDv device = rectWdToDv(rect, flags);
  const int height = device.y2 - device.y1;
  // A rectangle inside out is not drawn. Where y grows upwards, y2 is normally below y1, so the
  // test of the height turns round.
  if (device.x2 < device.x1 || (canvas_->has(KlCanvas::yUpwards) ? height > 0 : height < 0)) return;
  // A rectangle without height or width is drawn as a single line; its opposite edges would
  // otherwise fall on each other. With keepThin, one without width keeps its flags.
  if (height == 0 && flags & (edgeTop | edgeBottom)) {
    flags = (flags & ~allEdges) | edgeTop | noFill;
  } else if (device.x1 == device.x2 && flags & (edgeLeft | edgeRight) && !(flags & keepThin)) {
    flags = (flags & ~allEdges) | edgeLeft | noFill;
  }
  if (flags & shadedBox) {
    drawShadedBoxDv(*this, device);
  } else {
    drawRectDv(device, flags, getCornerRadiiDv(radius, flags));
  }
}

CornerRadii KlPainter::getCornerRadiiDv(std::int32_t radius, std::uint32_t flags) const {
  if (!(flags & allCorners)) return {};
  const Factors factors = canvas_->getFactors();
  if (radius >= 0) {
    if (radius == 0) radius = graphicsSystem().cornerRadius;
    const Factors scale = canvas_->getScale();
    // The radius is scaled along y, and x follows from it by the ratio of the two scales.
    const int y = truncToInt32(radius * factors.y);
    return {truncToInt32(y * scale.x / scale.y), y};
  }
  // On a window a radius of -5 is simply 5 pixels. Elsewhere the size of a screen pixel in world
  // units leads to the device units, separately for each axis.
  if (canvas_->isWindow()) return {-radius, -radius};
  const Factors pixel = graphicsSystem().getPixelSizeWd();
  return {truncToInt32(-radius * pixel.x * factors.x), truncToInt32(-radius * pixel.y * factors.y)};
}

// As polygons. The box is worked out from its upper left corner, whichever way y grows.
static void drawRounded(KlPainter& painter, const RectDv& rect, std::uint32_t flags,
                        CornerRadii radii) {
  const int down = rect.y2 < rect.y1 ? -1 : 1;
  const double width = double(rect.x2) - rect.x1, height = down * (double(rect.y2) - rect.y1);
  // The box gets twice the radius, limited to the shorter side: in 100 by 30, a radius of 20 asks
  // for 40 and gets 30.
  const double side = std::min(width, height);
  const RoundedBox box({0, 0, width, height}, flags, std::min(2.0 * radii.x, side),
                       std::min(2.0 * radii.y, side));
  const auto draw = [&](const platform::Path& path, std::uint32_t how) {
    for (const platform::Polyline& figure : flattened(path)) {
      std::vector<PointDv> points;
      for (const platform::PointF point : figure.points) {
        points.push_back({rect.x1 + truncToInt32(std::round(point.x)),
                          rect.y1 + down * truncToInt32(std::round(point.y))});
      }
      // The path only marks a figure as closed; the polygon needs its first point again at the
      // end.
      if (figure.closed) points.push_back(points.front());
      painter.drawPolygonDv(points, how);
    }
  };
  platform::Path area, edges;
  box.addArea(area);
  box.addEdges(edges, 0);
  // The area comes first and without outline, so that the chosen edges lie on top of it.
  if (!(flags & noFill)) draw(area, noOutline);
  if (flags & allEdges) draw(edges, openPolyline);
}

void KlPainter::drawRectDv(const RectDv& rect, std::uint32_t flags, CornerRadii radii) {
  if (flags & allCorners && std::min(radii.x, radii.y) > 0) {
    return drawRounded(*this, rect, flags, radii);
  }
  const std::uint32_t edges = flags & allEdges;
  // A complete frame is left to the painter together with the fill. If only some edges are wanted,
  // the fill is drawn without a frame and the edges follow over it.
  drawFillSimpleRectDv(rect, (flags & noFill) | (edges == allEdges ? edges : 0));
  if (edges != 0 && edges != allEdges) drawEdgesDv(rect, edges);
}

// Neighbouring edges as one line.
void KlPainter::drawEdgesDv(const RectDv& rect, std::uint32_t flags) {
  // Edge i leads from corner i to the next one.
  const PointDv corners[] = {
      {rect.x1, rect.y2}, {rect.x2, rect.y2}, {rect.x2, rect.y1}, {rect.x1, rect.y1}};
  const bool drawn[] = {(flags & edgeBottom) != 0, (flags & edgeRight) != 0, (flags & edgeTop) != 0,
                        (flags & edgeLeft) != 0};
  for (std::size_t first = 0; first < 4; ++first) {
    // A line starts at an edge whose predecessor is not drawn. For left, bottom and right that is
    // the left one, and the line runs through all four corners. With all four edges no start
    // exists and nothing would be drawn; callers must leave at least one out, which also keeps the
    // line within its four points.
    if (!drawn[first] || drawn[(first + 3) % 4]) continue;
    PointDv line[4] = {corners[first]};
    std::size_t count = 1;
    for (std::size_t edge = first; drawn[edge % 4]; ++edge) line[count++] = corners[(edge + 1) % 4];
    if (count == 2) {
      drawLineDv(line[0], line[1]);
    } else {
      drawPolygonDv({line, count}, openPolyline);
    }
  }
}

void KlPainter::drawLineWd(PointWd from, PointWd to, std::uint32_t flags) {
  RectDv line = rectWdToDv({from.x, from.y, to.x, to.y}, flags);
  // Straightens the line in device units, after the mapping: one end takes over the coordinate of
  // the other.
  switch (flags & ~belowEdges) {
    case horizontalAtFirst:
      line.y2 = line.y1;
      break;
    case horizontalAtSecond:
      line.y1 = line.y2;
      break;
    case verticalAtSecond:
      line.x1 = line.x2;
      break;
    case verticalAtFirst:
      line.x2 = line.x1;
      break;
  }
  drawLineDv({line.x1, line.y1}, {line.x2, line.y2}, flags & uncutLine ? wholeLine : 0);
}

void KlPainter::drawDoubleLineWd(PointWd from, PointWd to, int gap) {
  if (from.x == to.x) {
    PointDv right = canvas_->wdToDv({to.x + gap, from.y});
    PointDv left = canvas_->wdToDv({to.x - gap, to.y});
    // A small gap may vanish on the device, so the lines are pushed apart to a distance of 2. If
    // both fall on 10, they end up at 9 and 11.
    if (left.x > right.x - 2) --left.x;
    if (left.x > right.x - 2) ++right.x;
    drawLineDv(right, {right.x, left.y});
    drawLineDv({left.x, right.y}, left);
  } else if (from.y == to.y) {
    PointDv lower = canvas_->wdToDv({from.x, from.y + gap});
    PointDv upper = canvas_->wdToDv({to.x, from.y - gap});
    // The same minimum of 2 for horizontal lines. Both orders are handled, as y may grow either
    // way on the device.
    if (lower.y == upper.y) {
      --lower.y;
      ++upper.y;
    } else if (upper.y == lower.y - 1) {
      ++lower.y;
    } else if (lower.y == upper.y - 1) {
      ++upper.y;
    }
    drawLineDv(lower, {upper.x, lower.y});
    drawLineDv({lower.x, upper.y}, upper);
  } else {
    drawLineDv(canvas_->wdToDv(from), canvas_->wdToDv(to));
  }
}

void KlPainter::drawPolylineWd(std::span<const PointWd> points, std::uint32_t flags,
                               std::span<const bool> edges) {
  // The points live in a member that the next call overwrites, so a painter must not hold on to
  // the span it gets.
  points_.clear();
  for (PointWd point : points) {
    if (rotation_.angle != 0) point = rotatePoint(point);
    PointDv device = canvas_->wdToDv(point);
    if (flags & lessX) --device.x;
    if (flags & lessY) --device.y;
    points_.push_back(device);
  }
  // lessX and lessY have done their work above; only the flags that concern the polygon itself are
  // passed on.
  drawPolygonDv(points_, flags & (noOutline | openPolyline), edges);
}

void KlPainter::drawEllipseWd(const RectWd& rect) { drawEllipseDv(rectWdToDv(rect)); }

void KlPainter::drawArcWd(const RectWd& rect, int start, int sweep) {
  drawArcDv(canvas_->rectWdToDv(rect), start, sweep);
}

void KlPainter::draw3DFrameWd(const RectWd& rect, std::uint32_t flags) {
  std::uint32_t style = flags & ~(cornerTopLeft - 1);
  // A bare style without further high flags means the whole frame. Otherwise the given edges
  // count, and the raised bit is added to the style.
  if (style == raisedFrame || style == sunkenFrame) {
    flags |= allEdges;
  } else {
    style |= raisedFrame;
  }
  // Read before the attributes change below, since the light and dark lines have a width of 1. The
  // previous line returns when `saved` goes out of scope.
  const int width = isScreenPainter() ? static_cast<int>(getLineWidthDv()) : 1;
  const RectDv frame = rectWdToDv(rect, flags | alternativeInsets);

  const KlLineAttributes light{1, LineType::solid, KlLineAttributes::flat, KlLineAttributes::flat,
                               Color::white};
  KlLineAttributes dark = light;
  dark.color = Color::grey;
  const auto saved = saveAttributes();
  setLineAttributes(style == raisedFrame ? light : dark);
  RectDv part = frame;
  // The left edge stops short of the bottom one, and further down the right edge starts past the
  // top one, so that light and dark do not cover each other in the corners.
  if (flags & edgeBottom) part.y2 -= width;
  drawEdgesDv(part, flags & (edgeLeft | edgeTop));
  setLineAttributes(style == raisedFrame ? dark : light);
  part = frame;
  if (flags & edgeTop) part.y1 += width;
  drawEdgesDv(part, flags & (edgeRight | edgeBottom));
}

void KlPainter::moveTo(PointDv) { notImplemented("KlPainter::moveTo"); }
void KlPainter::lineTo(PointDv) { notImplemented("KlPainter::lineTo"); }

// Markings

void KlPainter::drawMarkingFrameWd(const RectWd& rect, std::uint32_t flags) {
  // The growth is the quotient of the flags by frameGrowth(1), taken as a signed number so that it
  // can be negative.
  drawMarkingFrameDv(rectWdToDv(rect, flags),
                     static_cast<std::int32_t>(flags) / int{frameGrowth(1)});
}

void KlPainter::drawMarkingHandlesWd(const RectWd& rect, std::uint32_t flags) {
  // handlesInside takes precedence over singleHandle.
  drawMarkingHandlesDv(rectWdToDv(rect, flags),
                       flags & handlesInside ? handlesInside : HandleFlag(flags & singleHandle));
}

void KlPainter::drawMarkingOverlayWd(const RectWd& rect, std::uint32_t flags, int overlay) {
  drawMarkingOverlayDv(rectWdToDv(rect, flags), overlay);
}

// Pictures and clips

void KlPainter::drawBitmap(std::u16string_view, PointWd, SizeWd) {
  notImplemented("KlPainter::drawBitmap");
}

void KlPainter::drawBitmap(const KlBitmap&, const AreaDv&) {
  notImplemented("KlPainter::drawBitmap");
}

KlPainter::Clip KlPainter::setClipRectWd(const RectWd& rect, Combine how) {
  return rect == RectWd{} ? removeClip() : setClipRect(canvas_->rectWdToDv(rect), how);
}

// Split-bar symbols

void KlPainter::setSplitBarSymbol(int index, KlFreeObject* symbol) {
  // A negative index turns into a huge one through the cast, so at() throws for it as for one that
  // is too large.
  symbols_.at(static_cast<std::size_t>(index)) = symbol;
}

KlFreeObject* KlPainter::getSplitBarSymbol(int index) const {
  return symbols_.at(static_cast<std::size_t>(index)).get();
}

void KlPainter::setSplitBarArea(int index, const RectWd& area) {
  splitBarAreas_.at(static_cast<std::size_t>(index)) = area;
}

int KlPainter::findSplitBarArea(const RectWd& rect) const {
  // Areas that were not set are zero and are passed over. Touching counts as a hit: an area ending
  // at x 10 is found by a rectangle starting there. With several hits the lowest index wins.
  const auto found =
      std::find_if(splitBarAreas_.begin(), splitBarAreas_.end(), [&rect](const RectWd& area) {
        return area.x2 != 0 && area.y2 != 0 && area.x1 <= rect.x2 && rect.x1 <= area.x2 &&
               area.y1 <= rect.y2 && rect.y1 <= area.y2;
      });
  return found == splitBarAreas_.end() ? -1 : static_cast<int>(found - splitBarAreas_.begin());
}

}  // namespace canvas
