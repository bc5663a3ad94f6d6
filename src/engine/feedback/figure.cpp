/*
 * Collects the shapes of a picture in four lists and draws them in one of two ways: paint() uses
 * the painter of a view for all of them, while flip() inverts only the lines on a screen canvas.
 * extent() tells which area the shapes take up, and linesWithin() makes a copy of the lines that
 * is cut to an area. The rectangle helpers at the end serve all of these; they count both corners
 * as part of the rectangle and expect the smaller coordinates first.
 */
#include "engine/feedback/figure.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "canvas/screen/screen_canvas.h"
#include "engine/core/views/clip.h"
#include "engine/core/views/view.h"

namespace engine {
namespace {

constexpr int32_t kLineFringe = 2;  // pixels that smoothing may touch beside a line
// Outlines are cut off this far outside of the view: dashes cost their length, seen or not.
constexpr int32_t kUnseenRim = 256;
constexpr KlColor kVeil(0x40808080);
// It shares the lower three bytes with kVeil, so a gradient between the two changes nothing but
// the top one.
constexpr KlColor kFadedVeil(0x00808080);

RectDv boxOf(const Figure::Stroke& stroke) {
  // A stroke may run in any direction, but unite() needs the smaller corner first.
  return ordered({stroke.from.x, stroke.from.y, stroke.to.x, stroke.to.y});
}

void paintShade(KlPainter& painter, const Figure::Shade& shade) {
  const SavedAttributes saved = painter.saveAttributes();
  KlFillAttributes fill{.color1 = painter.getNextTempColorIndex(kVeil)};
  if (shade.fades) {
    fill.pattern = FillPattern::horizontalGradient;
    fill.color2 = painter.getNextTempColorIndex(kFadedVeil);
    // The swap makes a shade at the right edge the mirror image of one at the left.
    if (shade.edge == Side::right) std::swap(fill.color1, fill.color2);
  }
  painter.setFillAttributes(fill);
  painter.drawRectDv(shade.rect, shade.edge == Side::left ? edgeLeft : edgeRight);
}

}  // namespace

void Figure::addOutline(Outline outline, bool doubled) {
  outline.rect = ordered(outline.rect);
  outlines.push_back(outline);
  outline.rect = widened(outline.rect, -1);
  // A rectangle too thin for a second line inside turns over when it shrinks, and then differs
  // from its ordered form. From 10 to 12 it becomes 11 to 11 and is kept; from 10 to 11 it becomes
  // 11 to 10 and is dropped.
  if (doubled && outline.rect == ordered(outline.rect)) outlines.push_back(outline);
}

// The point is an offset, not a position: the second stroke is the first one displaced by it.
void Figure::addStroke(Stroke stroke, std::optional<PointDv> doubledAt) {
  strokes.push_back(stroke);
  if (!doubledAt) return;
  const auto [x, y] = *doubledAt;
  strokes.push_back({{stroke.from.x + x, stroke.from.y + y}, {stroke.to.x + x, stroke.to.y + y}});
}

bool Figure::empty() const {
  return shades.empty() && objects.empty() && outlines.empty() && strokes.empty();
}

std::optional<RectDv> Figure::extent() const {
  std::optional<RectDv> all;
  // The first rectangle is united with itself, so the origin does not slip into the result, and a
  // figure without shapes has no extent.
  const auto include = [&](const RectDv& rect) { all = unite(all.value_or(rect), rect); };
  for (const Shade& shade : shades) include(shade.rect);
  for (const SelfDrawn& object : objects) include(object.extent);
  for (const Outline& outline : outlines) include(outline.rect);
  for (const Stroke& stroke : strokes) include(boxOf(stroke));
  return all ? std::optional(widened(*all, kLineFringe)) : std::nullopt;
}

void Figure::paint(YcView& view) const {
  KlPainter& painter = view.getPainter();
  // The order sets what covers what: shades lie at the bottom, then the objects, then outlines and
  // strokes.
  for (const Shade& shade : shades) paintShade(painter, shade);
  for (const SelfDrawn& object : objects) {
    const SavedAttributes saved = painter.saveAttributes();
    // Keeps an object within the extent it has declared, which is also all that extent() reports
    // for it.
    const Clip clip(painter, object.extent);
    object.draw(view);
  }
  const RectDv near = widened(drawingAreaOf(view), kUnseenRim);
  for (const auto& [rect, corners, radius] : outlines) {
    // This must come before clamping, which would press a distant outline flat onto the border of
    // the rim. One that is only partly outside gets its cut sides there, out of sight: in a view
    // from 0 to 799, a left side at -5000 is drawn at -256.
    if (!touches(rect, near)) continue;
    painter.drawRectDv(clamped(rect, near), allEdges | noFill | keepThin | corners,
                       painter.getCornerRadiiDv(radius, corners));
  }
  for (const Stroke& stroke : strokes) {
    if (const auto seen = clipLine(stroke, near)) painter.drawLineDv(seen->from, seen->to);
  }
}

void Figure::flip(KlScreenCanvas& canvas, int32_t color, uint8_t lineType) const {
  for (const Outline& outline : outlines) canvas.flipRectDv(outline.rect, color, lineType);
  for (const auto& [from, to] : strokes) canvas.flipLinesDv(std::array{from, to}, color, lineType);
}

Figure Figure::linesWithin(const RectDv& area) const {
  Figure within;
  const auto keep = [&](const Stroke& stroke) {
    if (const std::optional<Stroke> part = clipLine(stroke, area)) within.strokes.push_back(*part);
  };
  for (const Outline& outline : outlines) {
    const auto [x1, y1, x2, y2] = outline.rect;
    // An outline that clamping leaves unchanged lies wholly inside and keeps its corners and
    // radius. Any other falls apart into its sides, as plain strokes.
    if (clamped(outline.rect, area) == outline.rect) {
      within.outlines.push_back(outline);
      continue;
    }
    // No pixel twice, or it would flip back.
    keep({{x1, y1}, {x2, y1}});
    if (y2 > y1) keep({{x1, y2}, {x2, y2}});
    // The horizontal sides own the corner pixels. For rows 10 to 14 the vertical ones cover 11 to
    // 13; for rows 10 to 11 nothing is left for them. A rectangle one pixel wide gets just one
    // vertical side.
    if (y2 > y1 + 1) keep({{x1, y1 + 1}, {x1, y2 - 1}});
    if (y2 > y1 + 1 && x2 > x1) keep({{x2, y1 + 1}, {x2, y2 - 1}});
  }
  std::ranges::for_each(strokes, keep);
  return within;
}

// After Liang and Barsky: each edge narrows the share of the line's length that is left.
std::optional<Figure::Stroke> clipLine(Figure::Stroke line, const RectDv& clip) {
  const double x = line.from.x, y = line.from.y;
  const double dx = line.to.x - x, dy = line.to.y - y;
  const struct {
    double outwards;
    // For each edge, how far the line runs towards it and how much room its beginning has; the
    // quotient is the share of the line at which it crosses. From x 0 to 100 with a clip from 20
    // to 60, it enters at 0.2 and leaves at 0.6.
    double room;
  } edges[] = {{-dx, x - clip.x1}, {dx, clip.x2 - x}, {-dy, y - clip.y1}, {dy, clip.y2 - y}};

  double enters = 0, leaves = 1;
  for (const auto [outwards, room] : edges) {
    // A line parallel to an edge never crosses it, so it is either outside altogether or not
    // restricted by it, and there is no division by zero.
    if (outwards == 0 && room < 0) return std::nullopt;
    if (outwards < 0) enters = std::max(enters, room / outwards);
    if (outwards > 0) leaves = std::min(leaves, room / outwards);
  }
  // Equal shares still count: a line that only touches a corner leaves a single point.
  if (enters > leaves) return std::nullopt;
  const auto pointAt = [&](double share) {
    return PointDv{limited(std::llround(x + share * dx)), limited(std::llround(y + share * dy))};
  };
  return Figure::Stroke{pointAt(enters), pointAt(leaves)};
}

RectDv ordered(const RectDv& rect) {
  return {std::min(rect.x1, rect.x2), std::min(rect.y1, rect.y2), std::max(rect.x1, rect.x2),
          std::max(rect.y1, rect.y2)};
}

RectDv unite(const RectDv& a, const RectDv& b) {
  return {std::min(a.x1, b.x1), std::min(a.y1, b.y1), std::max(a.x2, b.x2), std::max(a.y2, b.y2)};
}

bool touches(const RectDv& a, const RectDv& b) {
  // Rectangles that share just one row or column of pixels touch as well.
  return a.x1 <= b.x2 && b.x1 <= a.x2 && a.y1 <= b.y2 && b.y1 <= a.y2;
}

// A negative amount shrinks the rectangle and may turn it over, which addOutline() relies on. The
// sums are made in 64 bits, then limited.
RectDv widened(const RectDv& rect, int32_t by) {
  return {limited(int64_t{rect.x1} - by), limited(int64_t{rect.y1} - by),
          limited(int64_t{rect.x2} + by), limited(int64_t{rect.y2} + by)};
}

PointDv clamped(PointDv point, const RectDv& into) {
  return {std::max(into.x1, std::min(point.x, into.x2)),
          std::max(into.y1, std::min(point.y, into.y2))};
}

RectDv clamped(const RectDv& rect, const RectDv& into) {
  const PointDv first = clamped(PointDv{rect.x1, rect.y1}, into);
  const PointDv second = clamped(PointDv{rect.x2, rect.y2}, into);
  return {first.x, first.y, second.x, second.y};
}

RectDv drawingAreaOf(const YcView& view) {
  const AreaDv area = view.getCanvas().getRectDv(KlCanvas::withoutBorders);
  // The last pixel belongs to the rectangle, hence the 1 taken off.
  return {area.x, area.y, area.right() - 1, area.bottom() - 1};
}

}  // namespace engine
