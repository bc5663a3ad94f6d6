/*
 * Lets the user drag one point of a curve and draws its lines to the points beside it. A start
 * only notes that a point is to be grabbed; the first followPointer does so, as it has the view
 * that turns points into pixels. From then on each call works out the dragged point anew from the
 * original and the pointer, and buildFigure draws from the place found. The grip tells whether a
 * point is held, and without one nothing moves and nothing is drawn.
 */
#include "engine/feedback/curve_phantom.h"

#include <algorithm>
#include <cmath>

#include "engine/core/views/view.h"
#include "engine/raster/bands/numeric_band.h"
#include "engine/raster/bands/time_band.h"
#include "engine/scales/curves/curve.h"

namespace engine {
namespace {

constexpr int32_t kGrabPixels = 2;
constexpr int32_t kMarkerPixels = 5;

// The curve must have a shown cell, which is one of the things that isDrawable tests.
PointWd placeOfPoint(const YcCurve& curve, const CurvePoint& point) {
  const Vertex vertex = curve.getShownCell()->vertexOf(point);
  return toWorld({&vertex, 1}).front();
}

PointDv pixelOfPoint(const YcCurve& curve, std::size_t index, const YcView& view) {
  return view.getCanvas().wdToDv(placeOfPoint(curve, curve.getPoints()[index]));
}

// An entry beyond the last point means that one.
std::size_t indexOfEntry(const CurvePoints& points, int32_t entry) {
  const auto found = std::ranges::find(points, entry, &CurvePoint::entry);
  if (found != points.end()) return found - points.begin();
  // The list must not be empty. Of four points, entry 9 gives index 3; an entry of 2 that none of
  // them has gives index 0.
  return std::size_t(entry) >= points.size() ? points.size() - 1 : 0;
}

// The pixels at the height of a point that belong to it: of a step, all of its level.
Span levelOfPoint(const YcCurve& curve, std::size_t index, const YcView& view) {
  const auto xOf = [&](std::size_t at) { return pixelOfPoint(curve, at, view).x; };
  const int32_t own = xOf(index);
  if (curve.kind == CurveKind::line) return {own, own};
  // At either end of the curve the point stands in for its missing neighbour. With points at 100,
  // 140 and 200, the middle one has 140 to 199 in a capacity curve and 120 to 170 in a step curve.
  const int32_t next = xOf(std::min(index + 1, curve.getPoints().size() - 1));
  if (curve.kind == CurveKind::capacity) return {own, next - (next > own)};
  return {Span{xOf(index - (index > 0)), own}.middle(), Span{own, next}.middle()};
}

// The point at a pixel, or the nearest one where the curve runs through that pixel.
std::optional<std::size_t> findPointAt(const YcCurve& curve, PointDv pixel, const YcView& view) {
  const RectWd near =
      view.getCanvas().rectDvToWd(widened(RectDv{pixel.x, pixel.y, pixel.x, pixel.y}, kGrabPixels));
  // Only the stretch around the pixel is built, widened by the hit tolerance, so the search below
  // need not go through the whole curve.
  const CurveOutline outline =
      curve.buildWorldPoints(along(widened(near, getHitTolerance(near)), Axis::x));
  if (outline.line.empty()) return std::nullopt;

  std::optional<std::size_t> nearest;
  double least = HUGE_VAL;
  for (std::size_t i = outline.first; i <= outline.last; ++i) {
    // Points of the base cannot be grabbed. If there are no others in the stretch, nothing is
    // found even where the curve is hit.
    if (curve.getPoints()[i].entry == CurvePoint::ofBase) continue;
    const Span level = levelOfPoint(curve, i, view);
    // The horizontal part is 0 anywhere along the level, so a wide step can be grabbed at its far
    // end. Of equally near points the first is kept.
    const double distance = std::hypot(std::max({level.from - pixel.x, pixel.x - level.to, 0}),
                                       pixelOfPoint(curve, i, view).y - pixel.y);
    if (distance < least) std::tie(least, nearest) = std::pair(distance, i);
  }
  // The radius reaches the corner of the grab square: 2 pixels off both ways is a hit, 3 pixels
  // off one way is not, unless the curve itself passes there.
  const bool isHit =
      least <= std::hypot(kGrabPixels, kGrabPixels) || findHitSegment(toWorld(outline.line), near);
  return isHit ? nearest : std::nullopt;
}

// The corners of the curve from a point to its neighbour. A neighbour's own level only changes,
// and is only shown, when the point moves in time.
std::vector<PointDv> wayToNeighbour(CurveKind kind, PointDv from, PointDv to, Side side,
                                    bool movesInTime) {
  if (kind == CurveKind::line) return {from, to};
  // The vertical part stands where the levels meet. A capacity level runs from its point to the
  // next, so this is the own x towards the left and the neighbour's towards the right.
  const int32_t x = kind == CurveKind::step ? (from.x + to.x) / 2
                    : side == Side::left    ? from.x
                                            : to.x;
  std::vector<PointDv> way{from, {x, from.y}, {x, to.y}};
  if (movesInTime) way.push_back(to);
  // Corners can coincide: from (140, 50) to a left neighbour at (100, 80), a capacity curve has
  // its first two at the same pixel. Each would otherwise become a stroke without length.
  way.erase(std::unique(way.begin(), way.end()), way.end());
  return way;
}

}  // namespace

YcPhantomCurve::YcPhantomCurve(YcChart& chart) : YcPhantom(chart) {
  constraintMode = DragMode::vertical;
}

YcPhantomCurve::~YcPhantomCurve() noexcept = default;

void YcPhantomCurve::setPointId(int32_t entry) {
  pointId_ = entry;
  // Kept apart from the entry because grab overwrites that with the one it finds; the next start
  // must still search again.
  findsPointAtStart_ = entry < 0;
}

bool YcPhantomCurve::isDrawable() const {
  return curve && curve->getShownCell() && !curve->getPoints().empty();
}

bool YcPhantomCurve::holdsPoint() const {
  // The points of the curve can have become fewer since the grab, so the index is checked each
  // time.
  return grip_ && grip_->index < curve->getPoints().size();
}

void YcPhantomCurve::started() {
  waitsForGrab_ = true;
  grip_.reset();
}

void YcPhantomCurve::grab(const YcView& view) {
  const std::optional<std::size_t> index = findsPointAtStart_
                                               ? findPointAt(*curve, start_.pixel, view)
                                               : indexOfEntry(curve->getPoints(), pointId_);
  if (!index) return;
  original_ = dragged_ = curve->getPoints()[*index];
  pointId_ = original_.entry;
  const PointWd world = placeOfPoint(*curve, original_);
  // The start moves from the pointer to the point itself. The search above needs the old one, so
  // this must come after it.
  start_ = place_ = {world, view.getCanvas().wdToDv(world)};

  const auto [x, y] = place_.pixel;
  const Span level = levelOfPoint(*curve, *index, view);
  // A point whose level lies outside of the drawing area is not gripped, though its entry and its
  // data have been taken over already.
  if (touches(RectDv{level.from, y, level.to, y}, drawingAreaOf(view))) {
    // The offset leads from pointer to point: a point at (140, 50) under a pointer at (143, 52)
    // gives (-3, -2), which followPointer adds to each later position.
    grip_ = {*index, {x - current_.pixel.x, y - current_.pixel.y}};
  }
}

YcPhantomCurve::Neighbours YcPhantomCurve::neighboursIn(const YcView& view) const {
  Neighbours neighbours;
  const std::size_t index = grip_->index;
  if (index > 0) neighbours.before = pixelOfPoint(*curve, index - 1, view);
  if (index + 1 < curve->getPoints().size()) {
    neighbours.after = pixelOfPoint(*curve, index + 1, view);
  }
  return neighbours;
}

// On its own pixel the point has its own time and value, however coarse the scales are.
void YcPhantomCurve::followPointer(YcView& view, Cause) {
  if (std::exchange(waitsForGrab_, false)) grab(view);
  if (!holdsPoint()) return;
  // Begun from the original each time, so rounding does not add up over a drag and an axis that
  // does not move keeps its exact value.
  dragged_ = original_;
  place_.world = placeOfPoint(*curve, original_);
  const PointDv own = view.getCanvas().wdToDv(place_.world);
  const PointDv wanted{current_.pixel.x + grip_->offset.x, current_.pixel.y + grip_->offset.y};
  if (movesInTime() && wanted.x != own.x) followInTime(view, wanted.x);
  if (movesInValue() && wanted.y != own.y) followInValue(view, wanted.y);
  place_.pixel = view.getCanvas().wdToDv(place_.world);
}

void YcPhantomCurve::followInTime(const YcView& view, int32_t x) {
  const int32_t distance = curve->kind == CurveKind::step ? 3 : 1;
  const RectDv area = drawingAreaOf(view);
  const auto [before, after] = neighboursIn(view);
  // Between neighbours at 100 and 110, a step curve leaves 103 to 107 and the other kinds 101 to
  // 109. A missing neighbour is replaced by the edge of the drawing area.
  const int32_t left = (before ? before->x : area.x1) + distance;
  const int32_t right = (after ? after->x : area.x2) - distance;
  // Neighbours at 100 and 105 leave a step curve no room, as 103 is beyond 102. The point then
  // keeps its original time; the clamp below would not work with its bounds reversed.
  if (left > right) return;
  const YcTimeBand& times = curve->getShownCell()->times;
  const int32_t world = view.getCanvas().dvToWd({std::clamp(x, left, right), 0}).x;
  place_.world.x = std::clamp(world, times.from(), times.to());
  dragged_.time = times.worldToTime(place_.world.x).time;
}

void YcPhantomCurve::followInValue(const YcView& view, int32_t y) {
  const YcNumericBand& values = curve->getShownCell()->values;
  const PointDv pixel = clamped(PointDv{0, y}, widened(drawingAreaOf(view), -1));
  // World coordinates grow downwards, so the largest value is the upper limit. Clamping it into
  // the band first keeps the bounds of the next clamp in order.
  const int32_t top =
      std::clamp(values.valueToWorld(values.getMaxValue()), values.from(), values.to());
  const int32_t world = std::clamp(view.getCanvas().dvToWd(pixel).y, top, values.to());
  dragged_.value = values.worldToValue(world);
  if (snapValueToGrid) {
    const auto [lowY, highY, low, high] = values.getSnapPositions(world);
    // The nearer grid value wins, and the higher one when both are equally far: at 130 between 100
    // and 160 it is the one at 100.
    dragged_.value = world - highY <= lowY - world ? high : low;
  }
  // After the snapping, so the limits of the cell win over the grid.
  dragged_.value = curve->getShownCell()->limited(dragged_.value);
  place_.world.y = snapValueToGrid ? values.valueToWorld(dragged_.value) : world;
}

Figure YcPhantomCurve::buildFigure(YcView& view) {
  Figure figure;
  if (!holdsPoint()) return figure;
  // Converted anew from the world place, because the figure can be built for a view other than the
  // one that was followed.
  const PointDv point = view.getCanvas().wdToDv(place_.world);
  const auto [before, after] = neighboursIn(view);
  for (const auto& [neighbour, side] : {std::pair(before, Side::left), {after, Side::right}}) {
    if (!neighbour) continue;
    const auto way = wayToNeighbour(curve->kind, point, *neighbour, side, movesInTime());
    // The way begins at the dragged point, and each pair of successive corners becomes a stroke.
    for (std::size_t i = 1; i < way.size(); ++i) figure.addStroke({way[i - 1], way[i]});
  }
  if (showsMarker) {
    const RectDv marker = widened(RectDv{point.x, point.y, point.x, point.y}, kMarkerPixels);
    figure.addStroke({{marker.x1, marker.y1}, {marker.x2, marker.y2}});
    figure.addStroke({{marker.x1, marker.y2}, {marker.x2, marker.y1}});
  }
  return figure;
}

}  // namespace engine
