/*
 * Shows a chart on a canvas and keeps three things in step: the fit mode, the canvas origins and
 * zoom, and the region still to be repainted. The origin has two parts, one that follows the start
 * bands and one for scrolling. Bands move when the chart changes, so painting, hit tests and
 * change reports first bring the band origin up to date. Changes gather in one world rectangle
 * until repaint takes it and hands it to ChartPainting.
 */
#include "engine/core/views/chart_view.h"

#include <algorithm>

#include "canvas/pictures/included_graphic.h"
#include "engine/core/chart/border_boxes.h"
#include "engine/core/chart/chart_system.h"
#include "engine/core/chart/parent_chart.h"
#include "engine/core/handles.h"
#include "engine/core/output/chart_output.h"
#include "engine/core/views/other_views.h"
#include "engine/core/views/painting.h"
#include "engine/graph/graph_object.h"
#include "engine/raster/position.h"
#include "engine/raster/raster.h"
#include "foundation/core/rounding.h"

namespace engine {
namespace {

// Only rows can be hairlines, however narrow a column is.
bool isHairlineRow(const YcBand& band) { return band.isRow() && band.extent() < 3; }

// From the first to the last band with objects; all bands when border boxes span them.
std::optional<Span> usedRange(const YcChart& chart, Axis axis) {
  const BandList& bands = chart.getRaster().bands(axis);
  const bool all = chart.borderBoxes().anyIn(across(axis));
  const auto counts = [&](int index) {
    return all || !bands.at(index)->isEmpty(Depth::withSubBands);
  };
  // If no band counts, `first` runs past `last` and the result is empty. The same holds for an
  // axis without bands, where `last` is -1.
  int first = 0;
  int last = bands.size() - 1;
  while (first <= last && !counts(first)) ++first;
  while (first < last && !counts(last)) --last;
  if (first > last || bands.at(last)->to() == 0) return {};
  return Span{bands.at(first)->from(), bands.at(last)->to()};
}

// Which third of a stretch holds a place, where the outer ones are that wide.
std::optional<int> thirdAt(int32_t place, Span stretch, int32_t edge) {
  if (!stretch.contains(place)) return {};
  // The first third is tested first and wins where the outer ones overlap. In a stretch from 0 to
  // 100 with an edge of 10, place 10 gives 0, 50 gives 1 and 90 gives 2.
  return place <= stretch.from + edge ? 0 : place >= stretch.to - edge ? 2 : 1;
}

}  // namespace

// For a hairline row both ends change places: a view that starts at one begins below it, and a
// view that ends at one stops above it. A row from 100 to 101 gives the start 101 and the end 100.
int32_t visibleStartOf(const YcBand& band) { return isHairlineRow(band) ? band.to() : band.from(); }
int32_t visibleEndOf(const YcBand& band) { return isHairlineRow(band) ? band.from() : band.to(); }

YcChartView::YcChartView(YcChart& chart, KlCanvas* canvas) : YcView(chart, canvas) {}
YcChartView::~YcChartView() noexcept = default;

void YcChartView::setWindowHandle(int64_t window) {
  YcView::setWindowHandle(window);
  isWholeInvalid_ = false;
  getCanvas().set(KlCanvas::fitsWindow, true);
}

void YcChartView::detach() {
  YcView::detach();
  if (parent_) parent_->removeChild(*this);
}

// Start and end bands

void YcChartView::setStartBands(const PerAxis<YcBand*>& bands) {
  startBands_ = {bands.row, bands.column};
  updateCanvasOrigin();
}

void YcChartView::setEndBands(const PerAxis<YcBand*>& bands) {
  // Needs no new origin, since end bands only limit the range that getVisibleBandRange works out
  // on demand.
  endBands_ = {bands.row, bands.column};
}

bool YcChartView::followsStartBands() const {
  // In these two modes the fitting decides what is in view, so a moved start band must not shift
  // the origin.
  return fitMode_ != FitMode::wholeChart && fitMode_ != FitMode::usedBands;
}

PointWd YcChartView::startCorner() const {
  // Without a start band the view begins at 0 on that axis.
  const auto start = [](const Ref<YcBand>& band) { return band ? visibleStartOf(*band) : 0; };
  return {start(startBands_.column), start(startBands_.row)};
}

void YcChartView::updateCanvasOrigin() {
  if (followsStartBands()) getCanvas().setOrigin(OriginLevel::startBands, startCorner());
}

bool YcChartView::hasBandLimits() const {
  // One end band alone sets no limit. On the screen a bar chart that starts at bands is limited
  // even without end bands, but then only at its start.
  return (endBands_.row && endBands_.column) ||
         (fitMode_ == FitMode::startAtBands && getScreenCanvas() && chart().isBarChart());
}

RectWd YcChartView::getVisibleBandRange() const {
  if (!hasBandLimits()) return KlCanvas::noBands;
  const PointWd start = getCanvas().getOrigin(OriginLevel::startBands);
  // Open to the right and below, with the start bands as the only limit.
  if (!endBands_.row || !endBands_.column) return {start.x, start.y, INT32_MAX, INT32_MAX};
  return {start.x, start.y, visibleEndOf(*endBands_.column), visibleEndOf(*endBands_.row)};
}

// Fitting

void YcChartView::startAtCorner(FitMode mode) {
  fitMode_ = mode;
  getCanvas().setOrigin(OriginLevel::startBands, {});
  getCanvas().setOrigin(OriginLevel::scroll, {});
  getCanvas().set(KlCanvas::fitsWindow, true);
}

void YcChartView::leaveFitting(FitMode mode) {
  // The mode has to change first, because updateCanvasOrigin does nothing while a fitted mode is
  // set.
  fitMode_ = mode;
  getCanvas().set(KlCanvas::fitsWindow, false);
  updateCanvasOrigin();
}

void YcChartView::positionAtBands(YcPosition& position, bool resetScroll) {
  const Crossing bands = position.getRasterPosition(chart().getRaster());
  // Refused before anything is changed, so the view stays as it was.
  if (!bands.row || !bands.column) refuse(Result::noBand);
  setStartBands(bands);
  if (resetScroll) getCanvas().setOrigin(OriginLevel::scroll, {});
  // In a fitted mode setStartBands has left the origin alone. It moves only here, once the mode
  // follows the bands again.
  leaveFitting(FitMode::startAtBands);
}

void YcChartView::centerOnPosition(YcPosition& position) {
  const PointWd center = position.getWorldPosition();
  const SizeWd extent = getCanvas().getExtentWd();
  leaveFitting(FitMode::centered);
  // Half the extent on either side puts the position in the middle: with a center at 500 and an
  // extent of 200 the view is to start at 400.
  scrollTo({center.x - extent.width / 2, center.y - extent.height / 2});
}

bool YcChartView::fitRectWd(const RectWd& rect) {
  KlCanvas& canvas = getCanvas();
  // The mode usedBands stays, so that later changes and resizing fit the view again. Any other
  // mode ends here.
  if (fitMode_ != FitMode::usedBands) leaveFitting(FitMode::startAtBands);
  const SizeWd extentBefore = canvas.getExtentWd();
  canvas.fitZoom(false, {widthOf(rect), heightOf(rect)});
  // The extent must match the new zoom before it is used to center the rectangle.
  canvas.recomputeExtentWd();
  const SizeWd extent = canvas.getExtentWd();

  const PointWd base = canvas.getOrigin(OriginLevel::startBands);
  PointWd scroll;
  for (const Axis axis : bothAxes) {
    const Span span = along(rect, axis);
    // Spreads the spare room evenly, but does not go below 0. A span from 100 to 300 in an extent
    // of 240 starts at 80, and with a band origin of 50 the scroll becomes 30.
    const int32_t start = std::max(span.from - (along(extent, axis) - span.length()) / 2, 0);
    if (start > along(chart().getExtent(), axis)) return false;
    along(scroll, axis) = start - along(base, axis);
  }
  // The answer tells chartChanged whether the picture has moved or changed its size. Without
  // either, nothing is invalidated here.
  if (scroll == canvas.getOrigin(OriginLevel::scroll) && extent == extentBefore) return false;
  canvas.setOrigin(OriginLevel::scroll, scroll);
  invalidateCanvas();
  return true;
}

void YcChartView::fitInView() {
  fitWholeRaster();
  refit();
}

bool YcChartView::fitWholeChartZoom() {
  const SizeWd size = chart().getExtent();
  const Factors before = getCanvas().getZooms();
  // One more than the extent, so that the place at the extent itself still fits in.
  getCanvas().fitZoom(true, {size.width + 1, size.height + 1});
  // Callers take false to mean that what is painted still has the right scale.
  if (getCanvas().getZooms() == before) return false;
  getCanvas().recomputeExtentWd();
  return true;
}

bool YcChartView::fitUsedRange() {
  const std::optional<Span> x = usedRange(chart(), Axis::x);
  const std::optional<Span> y = usedRange(chart(), Axis::y);
  // An axis without anything to show stops the fitting before zoom or scroll are touched.
  return x && y && fitRectWd(rectOf(Axis::x, *x, *y));
}

void YcChartView::resize(const AreaDv& area) {
  getCanvas().setDeviceRect(area);
  // Only the fitted modes depend on the size of the area; in the others the zoom stays.
  if (!chart().isDrawingSuspended() && !followsStartBands()) refit();
}

// Zoom

void YcChartView::applyZoom(double factor, std::optional<Axis> axis) {
  const Factors zooms = getCanvas().getZooms();
  const double before = !axis ? getCanvas().getZoom() : axis == Axis::x ? zooms.x : zooms.y;
  setZoomFactor(before * factor, axis);
}

void YcChartView::setZoomFactor(double zoom, std::optional<Axis> axis) {
  // The fitting owns the zoom in this mode and would overwrite a zoom set by hand at the next
  // change.
  if (fitMode_ == FitMode::wholeChart) refuse(Result::viewIsFitted);
  KlCanvas& canvas = getCanvas();
  const SizeWd extentBefore = canvas.getExtentWd();
  if (!axis) {
    canvas.zoomTo(zoom);
  } else if (!canvas.has(KlCanvas::isotropicZoom) && zoom > 0) {
    Factors zooms = canvas.getZooms();
    (axis == Axis::x ? zooms.x : zooms.y) = zoom;
    canvas.setZooms(zooms);
  }
  // Compares the extents before and after the zoom, so the first has to be taken above, ahead of
  // any change.
  if (zoomAnchor == ZoomAnchor::rememberedPoint) keepZoomAnchor(extentBefore);
}

// The point keeps its share of the chart when that grows, and takes the same share of the view.
void YcChartView::keepZoomAnchor(SizeWd extentBefore) {
  KlCanvas& canvas = getCanvas();
  const SizeWd size = chart().getExtent();
  PointWd scroll = canvas.getOrigin(OriginLevel::scroll);
  for (const Axis axis : bothAxes) {
    // Without a remembered point the middle of the view stays where it is.
    double share = 0.5;
    if (remembered_) {
      // A reference, so the remembered point itself moves along with the chart.
      int32_t& place = along(remembered_->point, axis);
      const int32_t length = along(size, axis);
      // Stores the new length at once, or the next zoom would scale the point again for the same
      // growth.
      const int32_t lengthBefore = std::exchange(along(remembered_->chartSize, axis), length);
      // Multiplied in 64 bits, as the product can exceed 32. Place 200 in a chart that grew from
      // 1000 to 2000 becomes 400, and its share stays 0.2. A former length of 0 gives no ratio,
      // and the place is kept.
      if (lengthBefore != 0) place = limited(int64_t{place} * length / lengthBefore);
      share = length > 0 ? double(place) / length : 0;
    }
    const double change = double(along(extentBefore, axis)) - along(canvas.getExtentWd(), axis);
    // If the extent shrinks from 1000 to 500, a share of 0.2 scrolls by 100. What lay at a fifth
    // of the view then still lies there.
    along(scroll, axis) += truncToInt32(change * share);
  }
  canvas.setOrigin(OriginLevel::scroll, scroll);
  invalidateCanvas();
}

void YcChartView::rememberPoint(std::optional<PointWd> point) {
  remembered_.reset();
  // The size of the chart is kept too, so that keepZoomAnchor can tell how much it has grown
  // since.
  if (point) remembered_ = {*point, chart().getExtent()};
}

std::optional<PointWd> YcChartView::getRememberedPoint() const {
  return remembered_ ? std::optional(remembered_->point) : std::nullopt;
}

// What is to be repainted

void YcChartView::chartChanged(const RectWd& rect, int lineWidth, bool marked) {
  // The whole picture is due anyway, so a single rectangle adds nothing.
  if (awaitsWholePicture()) return;
  updateCanvasOrigin();
  const bool zoomed = (fitMode_ == FitMode::wholeChart && fitWholeChartZoom()) ||
                      (fitMode_ == FitMode::usedBands && fitUsedRange());
  // A new zoom or scroll moves everything, so the rectangle alone would not do. An empty rectangle
  // stands for the whole canvas.
  if (zoomed || rect == RectWd{}) {
    invalidateCanvas();
  } else {
    invalidateRectWd(rect, lineWidth, marked);
  }
}

void YcChartView::invalidateRectWd(const RectWd& rect, int lineWidth, bool marked) {
  constexpr int widestInPixels = 4;
  KlCanvas& canvas = getCanvas();
  // A width above 4 is a length in the world, and one from 2 to 4 counts pixels: 40 gives a margin
  // of 40, while 3 gives what 3 pixels cover at the present zoom. Up to 1 there is no margin.
  int64_t margin = lineWidth > widestInPixels ? lineWidth
                   : lineWidth > 1            ? canvas.lengthDvToWdX(lineWidth)
                                              : 0;
  if (marked) margin += canvas.lengthDvToWdY(kMarkingPixels);
  const RectWd changed = widenedWithinLimits(rect, margin);
  if (!touches(changed, canvas.getRectWd())) return;
  // The region keeps the full rectangle in world measures, and only the pixels sent to the canvas
  // are cut to what is visible.
  addToUpdateRegion(changed);
  const RectDv pixels = canvas.rectWdToDv(intersect(changed, canvas.getRectWd()));
  // Lines are rounded to pixels by themselves, and can lie beside. An end of 0 would stand for the
  // end of the canvas.
  canvas.invalidateRectDv(
      {pixels.x1 - 1, pixels.y1 - 1, std::max(pixels.x2, 0) + 1, std::max(pixels.y2, 0) + 1});
  // Set only by a rectangle that reaches from the origin to the greatest coordinates. A smaller
  // one that follows does not clear it; repaint and a new window do.
  isWholeInvalid_ |= contains(changed, {0, 0}) && contains(changed, {INT32_MAX, INT32_MAX});
}

void YcChartView::addToUpdateRegion(const RectWd& rect) {
  // The first rectangle is taken as it is. Uniting it with an empty one would stretch the region
  // to the origin.
  updateRegion_ = updateRegion_ ? unite(*updateRegion_, rect) : rect;
}

RectDv YcChartView::getUpdtRegionDv() {
  updateCanvasOrigin();
  const RectWd visible = getCanvas().getRectWd();
  // The region stays pending after this answer, since only repaint takes it away.
  if (!updateRegion_ || !touches(*updateRegion_, visible)) return {};
  return getCanvas().rectWdToDv(intersect(*updateRegion_, visible));
}

// Painting

RectWd YcChartView::worldOfPixels(const RectDv& pixels) const {
  // A pixel reaches up to the start of the next one, so the far corner is converted one pixel
  // further on. The sum is made in 64 bits and limited, as the last pixel may be the greatest
  // number.
  const RectWd world = getCanvas().rectDvToWd(
      {pixels.x1, pixels.y1, limited(pixels.x2 + 1LL), limited(pixels.y2 + 1LL)});
  // Steps back to the last place inside the pixel, but not before its start. At 10 world units to
  // a pixel, pixel 5 covers 50 to 59.
  return {world.x1, world.y1, std::max(world.x1, world.x2 - 1), std::max(world.y1, world.y2 - 1)};
}

void YcChartView::repaint(const RectDv& rect, bool finish) {
  YcChart& shown = chart();
  // The parents count too: an output still active on any of them is ended before this view paints.
  for (const YcChart* printing = &shown; printing; printing = printing->getParentChart()) {
    if (printing->isOutputActive()) printing->output().endOutput();
  }
  // Zoom and origin have to be settled before pixels are converted to world measures below.
  if (fitMode_ == FitMode::wholeChart) fitWholeChartZoom();
  updateCanvasOrigin();

  KlCanvas& canvas = getCanvas();
  isWholeInvalid_ = false;
  // An empty rectangle adds nothing, and only the region gathered so far is painted.
  if (rect != RectDv{}) {
    const AreaDv area = canvas.getRectDv();
    if (rect.x1 > area.right() || rect.x2 < area.x || rect.y1 > area.bottom() || rect.y2 < area.y) {
      // What was gathered before stays pending for a later call.
      return;
    }
    addToUpdateRegion(
        worldOfPixels({limited(rect.x1 - 1LL), limited(rect.y1 - 1LL), rect.x2, rect.y2}));
  }
  // The region is emptied before painting starts, so that a change reported meanwhile is kept for
  // the next repaint.
  const RectWd pending = std::exchange(updateRegion_, std::nullopt).value_or(RectWd{});
  ChartPainting(*this, shown).paint(pending);
  if (finish) getPainter().showSavedWindow();
}

bool YcChartView::deferMarking(YcGraphObject& object, const RectWd& rect, MarkType type) {
  markings_.push_back({&object, rect, type});
  return true;
}

void YcChartView::drawPendingMarkings() {
  // Takes the list away first, so that a marking put off again while this loop draws goes into a
  // new list and does not disturb the walk.
  for (const auto& [object, rect, type] : std::exchange(markings_, {})) {
    object->drawMarking(*this, rect, type);
  }
}

// Hit tests

KlObject* YcChartView::identify(PointDv point) {
  updateCanvasOrigin();
  // Depending on identifiesOnBorders, the area is taken with or without the borders of the canvas.
  const AreaDv area = getCanvas().getRectDv(identifiesOnBorders ? 0u : KlCanvas::withoutBorders);
  // One more pixel is accepted on the right and at the bottom than on the other two sides.
  if (point.x < area.x || point.x > area.right() + 1 || point.y < area.y ||
      point.y > area.bottom() + 1) {
    return nullptr;
  }
  // Has to live until identifyObject is done, so that the chart is searched in the state in which
  // this view paints it.
  const YcChartSystem::RepaintContext asPainted(chart(), this);
  return chart().identifyObject(worldOfPixels({point.x, point.y, point.x, point.y}));
}

HotRegion YcChartView::identifyHotRegion(PointDv point) {
  updateCanvasOrigin();
  const KlCanvas& canvas = getCanvas();
  const PointWd world = canvas.dvToWd(point);
  const RectWd visible = canvas.getRectWd();
  const auto inside = [&](Axis axis, Side first, Side second) {
    const Span span = along(visible, axis);
    // The borders are cut off first, so a point on one lies in no region.
    return Span{span.from + canvas.getBorderWidth(first), span.to - canvas.getBorderWidth(second)};
  };
  const auto column = thirdAt(world.x, inside(Axis::x, Side::left, Side::right),
                              canvas.lengthDvToWdX(hotRegionWidth));
  const auto row = thirdAt(world.y, inside(Axis::y, Side::top, Side::bottom),
                           canvas.lengthDvToWdY(hotRegionWidth));
  // Both axes must give a third. A point beside the stretch on one axis is in no region, even if
  // the other fits.
  return column && row ? hotRegionAt(*column, *row) : HotRegion::none;
}

YcChart::Click YcChartView::processClick(PointDv point) {
  updateCanvasOrigin();
  // Unlike identify, this passes on a point outside the canvas area as well.
  return chart().processClick(worldOfPixels({point.x, point.y, point.x, point.y}));
}

}  // namespace engine
