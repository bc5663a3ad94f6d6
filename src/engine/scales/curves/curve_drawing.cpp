/*
 * Places a curve in its chart cell, and draws, hits and searches it there. The column has to be a
 * complete time band and the row a complete numeric band, or there is no cell to work in.
 * buildWorldPoints turns the points near a span into an outline, on which drawing and hit tests
 * build: together with a reference line it gives the filled areas. The walk through the overloads
 * keeps its list and cursor in the curve between calls.
 */
#include <algorithm>
#include <cmath>

#include "canvas/figures/polygon.h"
#include "engine/core/chart/chart.h"
#include "engine/core/views/clip.h"
#include "engine/core/views/view.h"
#include "engine/raster/bands/numeric_band.h"
#include "engine/raster/bands/time_band.h"
#include "engine/scales/curves/curve.h"
#include "engine/scales/grids/value_lines.h"
#include "engine/scales/ticks.h"

// Where a curve lies in its chart: its line, its fills, and what they are hit by.
namespace engine {
namespace {

PointWd worldPointOf(const CurvePoint& point, const CurveCell& cell) {
  const Vertex vertex = cell.vertexOf(point);
  return toWorld({&vertex, 1}).front();
}

void drawPointMark(KlPainter& painter, PointWd at, MarkType type) {
  const RectWd spot{at.x, at.y, at.x, at.y};
  if (type == MarkType::frame) {
    painter.drawMarkingFrameWd(spot, frameGrowth(2));
  } else {
    painter.drawMarkingHandlesWd(spot, singleHandle);
  }
}

}  // namespace

std::optional<CurveCell> YcCurve::getCell() const {
  const auto* const times = dynamic_cast<const YcTimeBand*>(getColumn());
  const auto* const values = dynamic_cast<const YcNumericBand*>(getRow());
  if (!times || !times->isComplete() || !values || !values->isComplete()) return std::nullopt;
  return CurveCell{*times, *values};
}

std::optional<CurveCell> YcCurve::getShownCell() const {
  const auto cell = getCell();
  return cell && !cell->times.isHidden() && !cell->values.isHidden() ? cell : std::nullopt;
}

RectWd YcCurve::getBoundingBox() const {
  const auto cell = getShownCell();
  // The box runs from the first to the last time, but is as high as the whole value band, whatever
  // the values are. With fewer than two points it is empty, and the curve is not drawn.
  if (!cell || getPoints().size() < 2) return {};
  const Span x{worldPointOf({computed_.extents->firstTime}, *cell).x,
               worldPointOf({computed_.extents->lastTime}, *cell).x};
  return rectOf(Axis::x, x, cell->values.span());
}

UpdateBox YcCurve::getUpdateBox() const {
  const int thickness = getHilite()->getLineThickness();
  return {getBoundingBox(), thickness, thickness == 0};
}

int32_t YcCurve::getWidth() const { return getColumn() ? getColumn()->extent() : 0; }
int32_t YcCurve::getHeight() const { return getRow() ? getRow()->extent() : 0; }

// Takes the points within the span and one more on each side, so that segments which cross its
// edges are kept. With points at 10, 20, 30 and 40 and times from 22 to 28, before and upTo are
// both 2, which gives the points at 20 and 30.
CurveOutline YcCurve::buildWorldPoints(Span x) const {
  const auto cell = getShownCell();
  const CurvePoints& points = getPoints();
  if (!cell || points.empty()) return {};
  // The binary searches below need time order, so without it all points are taken.
  if (!computed_.inTimeOrder) return outlineInWorld({points, kind}, *cell, 0, points.size() - 1);

  const Seconds from = cell->times.worldToTime(x.from - 1).time;
  const Seconds to = cell->times.worldToTime(x.to + 1, INT32_MAX).time;
  const std::size_t before =
      std::ranges::lower_bound(points, from, {}, &CurvePoint::time) - points.begin();
  const std::size_t upTo =
      std::ranges::upper_bound(points, to, {}, &CurvePoint::time) - points.begin();
  const std::size_t last = std::min(upTo, points.size() - 1);
  // If all points lie ahead of the span, before equals their number, and the step back leads to
  // the last one.
  return outlineInWorld({points, kind}, *cell, std::min(before - (before > 0), last), last);
}

// Fills

Polyline YcCurve::getReferenceLine(Fill fill, const Polyline& line, std::optional<Span> x) const {
  // The line that a fill reaches to, in world units if a span is given, and in times and values if
  // not. It is empty if the object does not suit the kind of fill. The axis needs no object and
  // stands for the level 0.
  const auto& [fillKind, object] = fills_[fill];
  const auto cell = getCell();
  if (line.empty() || !cell) return {};
  if (fillKind == FillKind::curve) {
    const auto* const curve = dynamic_cast<const YcCurve*>(object.get());
    if (!curve) return {};
    if (!x) return outlineInValues({curve->getPoints(), curve->kind});
    return curve->buildWorldPoints(*x).line;
  }

  const auto* const numericLine = dynamic_cast<const YcNumericLine*>(object.get());
  if (fillKind != FillKind::axis && (fillKind != FillKind::numericLine || !numericLine)) return {};
  const double level = fillKind == FillKind::axis ? 0 : numericLine->value;
  const double y = x ? cell->vertexOf({cell->times.getStartTime(), level}).y : cell->limited(level);
  return {{line.front().x, y}, {line.back().x, y}};
}

std::vector<YcCurve::FilledArea> YcCurve::getFilledAreas(const Polyline& line, Span x) const {
  const auto shownReference = [&](Fill fill) {
    const auto* const object = dynamic_cast<const YcGraphObject*>(fills_[fill].object.get());
    // A hidden object counts as no reference line at all.
    return object && object->isHidden() ? Polyline() : getReferenceLine(fill, line, x);
  };
  const YcHilite* const first = getHilite();
  const YcHilite* const second = &secondHilite.orDefault(getSystem());

  std::vector<FilledArea> areas;
  // If both sides share one hilite, a split would not show, so the whole area does. In overload
  // mode the pieces above the second reference follow the whole area in the list, and are thus
  // painted over it.
  if (fillMode == CurveFillMode::aboveAndBelow && first != second) {
    for (const FillPiece& piece : fillPieces(line, shownReference(firstFill))) {
      areas.push_back({toWorld(piece.polygon), piece.isAbove ? first : second});
    }
  } else if (const Polyline whole = wholeArea(line, shownReference(firstFill)); !whole.empty()) {
    areas.push_back({toWorld(whole), first});
  }
  if (fillMode == CurveFillMode::overload) {
    for (const FillPiece& piece : fillPieces(line, shownReference(secondFill))) {
      if (piece.isAbove) areas.push_back({toWorld(piece.polygon), second, /*isOverload=*/true});
    }
  }
  return areas;
}

std::vector<Vertex> YcCurve::findOverloads(bool inWorld) const {
  const auto cell = getCell();
  if (!cell || fillMode != CurveFillMode::overload) return {};
  const auto x = inWorld ? std::optional(cell->times.span()) : std::nullopt;
  const Polyline line = x ? buildWorldPoints(*x).line : outlineInValues({getPoints(), kind});
  std::vector<Vertex> ends;
  for (const FillPiece& piece : fillPieces(line, getReferenceLine(secondFill, line, x))) {
    // Each overload adds two vertices, its entry and its exit.
    if (piece.isAbove) ends.insert(ends.end(), {piece.entry, piece.exit});
  }
  return ends;
}

// Hands out one end of an overload per call. Only a call with `first` builds the list, in the
// units asked for then, and later calls ignore inWorld. A walk must therefore stay with either
// getOverloadPosition or getOverloadPoint, which share the list, and it does not see changes made
// to the curve on the way.
std::optional<Vertex> YcCurve::walkOverloads(bool first, bool inWorld) {
  if (first) {
    overloads_ = findOverloads(inWorld);
    overloadCursor_ = 0;
  }
  if (overloadCursor_ >= overloads_.size()) return std::nullopt;
  return overloads_[overloadCursor_++];
}

std::optional<PointWd> YcCurve::getOverloadPosition(bool first) {
  const auto vertex = walkOverloads(first, true);
  return vertex ? std::optional(toWorld({&*vertex, 1}).front()) : std::nullopt;
}

std::optional<CurvePoint> YcCurve::getOverloadPoint(bool first) {
  const auto vertex = walkOverloads(first, false);
  if (!vertex) return std::nullopt;
  return CurvePoint{static_cast<Seconds>(std::llround(vertex->x)), vertex->y, -1};
}

// Drawing

void YcCurve::drawPrioritized(YcView& view, const RectWd& painted) {
  const RectWd box = getBoundingBox();
  if (isHidden() || box == RectWd{} || !overlaps(box, view.getCanvas().getRectWd())) return;
  if (view.showsOutlines) drawOutline(view, Color::blue, Color::yellow);

  KlPainter& painter = view.getPainter();
  // A box that is not empty implies a shown cell, so getCell() has a value here.
  const Clip clip(painter, getCell()->times.clipToPart(painter));
  const canvas::KlCanvas& canvas = painter.getCanvas();
  const double narrowest = leastDistance(canvas) * canvas.getFinestDistanceWdX();
  const Span x = along(widened(intersect(painted, box), static_cast<int32_t>(narrowest)), Axis::x);
  const CurveOutline outline = buildWorldPoints(x);
  const std::vector<FilledArea> areas = getFilledAreas(outline.line, x);
  // The fills come first, as they would otherwise cover the line.
  for (const FilledArea& area : areas) {
    painter.setFillAttributes(area.hilite->getFillStyle());
    painter.drawPolylineWd(area.polygon, noOutline);
  }
  painter.setLineAttributes(getHilite()->getLineStyle());
  painter.setLineAlignmentDirections(0, -1);
  // Only the area below it goes on showing the dips. A line without one, such as a limit, has to.
  const bool keepsDips =
      kind == CurveKind::line || std::ranges::all_of(areas, &FilledArea::isOverload);
  // Without any area all_of is true too, so a curve with no fill keeps its dips.
  painter.drawPolylineWd(
      toWorld(keepsDips ? outline.line : withoutNarrowDips(outline.line, narrowest)), openPolyline);
  painter.setLineAlignmentDirections(0, 0);
  if (view.showsMarkings) drawMarkedPoints(painter, outline);
}

void YcCurve::drawMarkedPoints(KlPainter& painter, const CurveOutline& outline) const {
  if (!isMarked() && marks_.empty()) return;
  const auto saved = painter.saveAttributes();
  painter.setLineAttributes({});
  painter.setFillAttributes({});
  const CurveCell cell = *getCell();
  auto undrawn = marks_;  // generated points share one entry
  for (std::size_t i = outline.first; i <= outline.last; ++i) {
    const CurvePoint& point = computed_.points[i];
    if (isMarked()) drawPointMark(painter, worldPointOf(point, cell), getMarkType());
    // Taking the mark out of the copy lets only the first drawn point with this entry show it.
    // Negative entries get no mark.
    if (const auto mark = undrawn.extract(point.entry); mark && point.entry >= 0) {
      drawPointMark(painter, worldPointOf(point, cell), mark.mapped());
    }
  }
}

// Hits

KlObject* YcCurve::identify(const RectWd& rect) {
  if (isHidden() || !overlaps(rect, getBoundingBox())) return nullptr;
  const Span x = along(widened(rect, getHitTolerance(rect)), Axis::x);
  const Polyline line = buildWorldPoints(x).line;
  if (findHitSegment(toWorld(line), rect)) return this;
  if (!getChart() || !getChart()->settings.identifiesCurveAreas) return nullptr;

  // An area is tested at the centre of the rectangle only, whereas the line is tested against all
  // of it.
  const PointWd centre{along(rect, Axis::x).middle(), along(rect, Axis::y).middle()};
  const auto isHit = [&](const FilledArea& area) { return isPointInPolygon(area.polygon, centre); };
  return std::ranges::any_of(getFilledAreas(line, x), isHit) ? this : nullptr;
}

// Gives the entry of an own point next to the position, skipping those of the base, or -1 if there
// is no own point. A position outside the curve, or a curve that is not shown, gives the first own
// entry.
int32_t YcCurve::identifyPoint(PointWd at, Neighbour which) const {
  const CurvePoints& points = getPoints();
  const auto isOwn = [](const CurvePoint& point) { return point.entry != CurvePoint::ofBase; };
  const auto firstOwn = std::ranges::find_if(points, isOwn);
  if (firstOwn == points.end()) return -1;
  const auto cell = getShownCell();
  if (!cell) return firstOwn->entry;
  const auto xOf = [&](const CurvePoint& point) { return worldPointOf(point, *cell).x; };
  if (at.x < xOf(points.front()) || at.x > xOf(points.back()) || points.size() == 1) {
    return firstOwn->entry;
  }

  // The search leaves out the first and the last point, so that there is a point on either side of
  // the result. With points at x 10, 20 and 30, a position of 20 has 20 before it and 30 after it.
  const auto behind = std::ranges::upper_bound(points.begin() + 1, points.end() - 1, at.x, {}, xOf);
  const auto after = std::find_if(behind, points.end(), isOwn);
  const auto before = std::find_if(std::reverse_iterator(behind), points.rend(), isOwn);
  // An own point exists, so if none comes after, there is one before.
  if (after == points.end()) return before->entry;
  if (before == points.rend() || which == Neighbour::after) return after->entry;
  if (which == Neighbour::before) return before->entry;

  const auto distanceOf = [&](const CurvePoint& point) {
    const PointWd own = worldPointOf(point, *cell);
    return std::hypot(double(own.x) - at.x, double(own.y) - at.y);
  };
  return distanceOf(*before) < distanceOf(*after) ? before->entry : after->entry;
}

}  // namespace engine
