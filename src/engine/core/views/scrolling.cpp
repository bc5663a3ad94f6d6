/*
 * Turns requests in places, pixels, percents or bands into a new scroll origin of the canvas. The
 * step methods work out a corner and hand it to scrollTo, which rounds it to whole pixels, sets
 * the origin, and then moves the painted pixels or invalidates the canvas. The origin is held in
 * two levels, one for the start bands and one for the scroll distance from there, so methods that
 * read it call updateCanvasOrigin first. The place that was asked for is kept beside the rounded
 * one, and getStart answers with it while both share a pixel.
 */
#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "canvas/screen/screen_canvas.h"
#include "engine/core/chart/chart_system.h"
#include "engine/core/views/chart_view.h"
#include "engine/core/views/phantom.h"
#include "engine/raster/frame.h"
#include "engine/raster/raster.h"
#include "engine/raster/raster_search.h"
#include "foundation/core/guards.h"
#include "foundation/core/rounding.h"

namespace engine {
namespace {

int32_t pixelOf(const KlCanvas& canvas, Axis axis, int32_t place) {
  const PointDv pixel = canvas.wdToDv(pointOf(axis, place, 0));
  return axis == Axis::x ? pixel.x : pixel.y;
}

// Inside the borders.
Span pixelsAlong(const KlCanvas& canvas, Axis axis) {
  const AreaDv area = canvas.getRectDv(KlCanvas::withoutBorders);
  return axis == Axis::x ? Span{area.x, area.right()} : Span{area.y, area.bottom()};
}

int32_t worldLength(const KlCanvas& canvas, Axis axis, int32_t pixels) {
  return truncToInt32(pixels / factorOf(canvas, axis));
}

// A whole of 0 counts as 1, so an empty chart does not divide by zero. The product is a double and
// cannot overflow.
int32_t percentOf(int32_t part, int32_t whole) {
  return truncToInt32(std::round(part * 100.0 / (whole != 0 ? whole : 1)));
}

// The band that lies so many bands with contents further; null when there are too few.
YcBand* stepBands(const YcRaster& raster, YcBand* band, int32_t steps) {
  const Axis axis = band->getOrientation();
  // The count is 64 bits wide because the absolute value of the lowest int32_t does not fit into
  // 32. Hidden and empty bands are walked over without being counted. With 0 steps the band itself
  // comes back, whatever its state.
  for (int64_t left = std::abs(int64_t{steps}); band && left > 0;) {
    band = steps > 0 ? raster.getNextBand(axis, band, contentOf(axis))
                     : raster.getPrevBand(axis, band, contentOf(axis));
    if (band && !band->isHidden() && !band->isEmpty(Depth::withSubBands)) --left;
  }
  return band;
}

}  // namespace

// Reading the edges

bool YcChartView::isOnSamePixel(Axis axis, int32_t a, int32_t b) const {
  return pixelOf(getCanvas(), axis, a) == pixelOf(getCanvas(), axis, b);
}

int32_t YcChartView::getStart(Axis axis) {
  updateCanvasOrigin();
  const int32_t actual = along(getCanvas().getOrigin(OriginLevel::startBands), axis) +
                         along(getCanvas().getOrigin(OriginLevel::scroll), axis);
  std::optional<int32_t>& requested = requested_[axis];
  // Once the canvas has been scrolled or zoomed so that the requested place falls on another
  // pixel, it is out of date and the actual origin counts again.
  if (requested && !isOnSamePixel(axis, *requested, actual)) requested.reset();
  return requested.value_or(actual);
}

int32_t YcChartView::shownLength(Axis axis) const {
  const Span pixels = pixelsAlong(getCanvas(), axis);
  // Each edge is converted by itself, which can differ from converting the length. With a factor
  // of 0.75 and pixels 1 to 12 this gives 16 - 1 = 15, while 11 pixels alone would give 14.
  return worldLength(getCanvas(), axis, pixels.to) - worldLength(getCanvas(), axis, pixels.from);
}

int32_t YcChartView::getEnd(Axis axis) {
  return limited(int64_t{getStart(axis)} + shownLength(axis));
}

int32_t YcChartView::getStartPercent(Axis axis) {
  updateCanvasOrigin();
  return percentOf(along(getCanvas().getRectWd(), axis).from, along(chart().getExtent(), axis));
}

int32_t YcChartView::getEndPercent(Axis axis) {
  updateCanvasOrigin();
  return percentOf(along(getCanvas().getRectWd(), axis).to, along(chart().getExtent(), axis));
}

int32_t YcChartView::placeAtPercent(Axis axis, int32_t percent) const {
  return truncToInt32(double(along(chart().getExtent(), axis)) * percent / 100);
}

// Scrolling to a place

void YcChartView::scrollTo(PointWd corner) {
  updateCanvasOrigin();
  KlCanvas& canvas = getCanvas();
  // Row first, then column. The corner is stored as it was asked for, before the limit and the
  // rounding below; if those lead to another pixel, getStart drops it.
  requested_ = {corner.y, corner.x};
  const PointWd base = canvas.getOrigin(OriginLevel::startBands);
  const PointWd before = canvas.getOriginWd();
  // With band limits the view cannot start before its start bands, so the scroll distance does not
  // become negative.
  if (hasBandLimits()) corner = {std::max(corner.x, base.x), std::max(corner.y, base.y)};

  // Whole pixels from the start bands on, so that what has been painted can be moved.
  PointWd scroll;
  PerAxis<int32_t> moved;
  for (const Axis axis : bothAxes) {
    const double factor = factorOf(canvas, axis);
    // The 0.001 keeps a place that lies exactly on a pixel from falling to the one before through
    // floating-point error.
    const auto pixelAt = [&](int32_t place) {
      return std::floor((double(place) - along(base, axis) + 0.001) * factor);
    };
    // With a factor of 0.25, a base of 0 and a corner at 57, the pixel is 14 and the scroll
    // distance becomes 56, the first place of that pixel. If the view stood at 40, which is pixel
    // 10, the contents move by 10 - 14 = -4.
    const double pixel = pixelAt(along(corner, axis));
    along(scroll, axis) = truncToInt32(std::ceil(pixel / factor - 0.001));
    moved[axis] = truncToInt32(pixelAt(along(before, axis)) - pixel);
  }
  canvas.setOrigin(OriginLevel::scroll, scroll);
  const PointDv by{moved.column, moved.row};
  scrollMethod == ScrollMethod::movesPixels ? scrollContents(by) : invalidateCanvas();
  // Frames with a sticky anchor are marked with their whole update box, even where their pixels
  // have just been moved.
  for (const YcFrame* const frame : getSortedFrames(chart())) {
    if (frame->clusterOptions.stickyAnchor) invalidateRectWd(frame->getUpdateBox().box, 0, true);
  }
  if (by == PointDv{} || (canvas.repaintOptions & KlCanvas::withoutPhantoms)) return;
  for (Phantom* const phantom : chart().getChartSystem().phantoms) phantom->followScroll(*this, by);
}

void YcChartView::scrollContents(PointDv by) {
  KlScreenCanvas* const canvas = getScreenCanvas();
  if (!canvas || by == PointDv{}) return;
  const AreaDv area = canvas->getRectDv(KlCanvas::withoutBorders);
  const auto within = [](int32_t step, int32_t size) {
    // A step beyond the area is cut to its size, which makes the uncovered strip the whole area.
    // The inner maximum keeps the bounds of the clamp in order if a size is negative.
    return std::clamp(step, -std::max(size, 0), std::max(size, 0));
  };
  by = {within(by.x, area.width), within(by.y, area.height)};
  // Flipped phantoms must be out of the window here, or their pixels would be moved along with the
  // chart.
  setFlipsShown(false);
  canvas->scrollWindowDv(by.x, by.y);
  setFlipsShown(true);

  // The corners are inclusive. A move along one axis narrows this to the strip that came free: in
  // an area from 0 with a width of 600, a step of -40 leaves 560 to 599. A diagonal move keeps the
  // whole area.
  RectDv uncovered{area.x, area.y, area.right() - 1, area.bottom() - 1};
  if (by.y == 0) by.x > 0 ? uncovered.x2 = area.x + by.x - 1 : uncovered.x1 = area.right() + by.x;
  if (by.x == 0) by.y > 0 ? uncovered.y2 = area.y + by.y - 1 : uncovered.y1 = area.bottom() + by.y;
  addToUpdateRegion(worldOfPixels(uncovered));
}

void YcChartView::scrollStartTo(Axis axis, int32_t place) {
  // The other axis passes its requested place back in, so repeated scrolling along one axis does
  // not let it drift by rounding.
  scrollTo(pointOf(axis, place, getStart(across(axis))));
}

void YcChartView::scrollEndTo(Axis axis, int32_t place) {
  updateCanvasOrigin();
  if (edgeMode == EdgeMode::zooms) return zoomEndTo(axis, place);
  const KlCanvas& canvas = getCanvas();
  // One pixel further, so that the pixel of the place itself is still inside the view. The sum is
  // made in 64 bits and limited, as the pixel can be at the end of the range.
  const int32_t nextPixel = limited(pixelOf(canvas, axis, place) + 1LL);
  place = along(canvas.dvToWd({nextPixel, nextPixel}), axis);
  if (endBands_.row && endBands_.column) {
    // An end band limits the place only when bands are set for both axes and its visible end is
    // above 0.
    const int32_t limit = visibleEndOf(*endBands_[axis]);
    if (limit > 0) place = std::min(place, limit);
  }
  // Pixels are moved for this one call, whatever method is set; the guard puts the old one back on
  // return.
  const Restore method(scrollMethod, ScrollMethod::movesPixels);
  const int32_t length = worldLength(canvas, axis, pixelsAlong(canvas, axis).length());
  scrollStartTo(axis, limited(int64_t{place} - length));
}

void YcChartView::zoomEndTo(Axis axis, int32_t place) {
  KlCanvas& canvas = getCanvas();
  // The start stays where it is and the zoom makes the distance fill the view. From 1000 to 5000
  // in 400 pixels with a scale of 0.05, the zoom is 400 / 4000 / 0.05 = 2. A place at or before
  // the start has no such zoom and changes nothing.
  const double length = double(place) - along(canvas.getOriginWd(), axis);
  const int32_t pixels = pixelsAlong(canvas, axis).length();
  if (length <= 0 || pixels <= 0) return;
  const Factors before = canvas.getZooms();
  const double zoom =
      pixels / length / (axis == Axis::x ? canvas.getScale().x : canvas.getScale().y);
  if (canvas.has(KlCanvas::isotropicZoom)) {
    canvas.setZoom(zoom);
  } else {
    canvas.setZooms(axis == Axis::x ? Factors{zoom, before.y} : Factors{before.x, zoom});
  }
  if (canvas.getZooms() != before) invalidateCanvas();
}

// Scrolling by steps

void YcChartView::scrollByPixels(const PerAxis<int32_t>& pixels) {
  if (fitMode_ == FitMode::wholeChart) return;
  updateCanvasOrigin();
  PointWd corner = getCanvas().getOriginWd();
  // With a factor of 0.3 one pixel is 3.33 units. A step of 3 from 0 would still be on pixel 0,
  // while 4 reaches pixel 1.
  for (const Axis axis : bothAxes) {
    // Rounded up: a step that falls short of its pixel would be lost.
    const double step = std::ceil(pixels[axis] / factorOf(getCanvas(), axis) - 0.001);
    along(corner, axis) = truncToInt32(along(corner, axis) + step);
  }
  scrollTo(corner);
}

void YcChartView::scrollByPercent(const PerAxis<int32_t>& percent) {
  PerAxis<int32_t> pixels;
  for (const Axis axis : bothAxes) {
    // A percent of the visible length, not of the chart: 25 in a view of 600 pixels is 150 pixels.
    pixels[axis] = limited(int64_t{pixelsAlong(getCanvas(), axis).length()} * percent[axis] / 100);
  }
  scrollByPixels(pixels);
}

void YcChartView::scrollByBands(const PerAxis<int32_t>& bands) {
  if (fitMode_ == FitMode::wholeChart || !hasStartBands()) return;
  Crossing reached;
  for (const Axis axis : bothAxes) {
    reached[axis] = stepBands(chart().getRaster(), startBands_[axis].get(), bands[axis]);
    // Both axes are settled before anything changes, so too few bands along one axis also stop the
    // other.
    if (!reached[axis]) return;
  }
  updateCanvasOrigin();
  KlCanvas& canvas = getCanvas();
  const PointWd before = canvas.getOriginWd();
  setStartBands(reached);
  const PointWd base = canvas.getOrigin(OriginLevel::startBands);
  // The new start bands have moved the base. Taking the difference keeps the view where it stood,
  // so that scrollTo measures the way from there and moves the pixels by the right amount.
  canvas.setOrigin(OriginLevel::scroll, {before.x - base.x, before.y - base.y});
  scrollTo(startCorner());
}

// Distances

int32_t YcChartView::visiblePercent(Axis axis) {
  const int32_t percent = getEndPercent(axis) - getStartPercent(axis);
  // The result is used as a divisor and must not be 0, as it would be when the view shows less
  // than about one percent.
  return percent != 0 ? percent : 1;
}

int32_t YcChartView::scrollPercentToPercent(Axis axis, int32_t percent) {
  // The percent is one of the visible part where that part counts as the whole: if 25 percent of
  // the chart are visible, 10 becomes 40.
  return limited(percent * 100LL / visiblePercent(axis));
}

int32_t YcChartView::scrollPercentToPixels(Axis axis, int32_t percent) {
  return limited(int64_t{pixelsAlong(getCanvas(), axis).length()} * percent / visiblePercent(axis));
}

int32_t YcChartView::scrollPercentToBands(Axis axis, int32_t percent) {
  const YcRaster& raster = chart().getRaster();
  const int first = startBands_[axis] ? raster.getBandIndex(*startBands_[axis]) : -1;
  if (first < 0) return 0;
  const int32_t distance = worldLength(getCanvas(), axis, scrollPercentToPixels(axis, percent));
  const int32_t place = limited(int64_t{along(getCanvas().getOriginWd(), axis)} + distance);
  const BandList& bands = raster.bands(axis);
  // A place beyond the last band counts as that band.
  const int steps = std::min(bands.firstReaching(place), bands.size() - 1) - first;
  // The band found can lie on the wrong side of the first one, so the count is cut at 0 to keep
  // the direction of the request.
  return percent > 0 ? std::max(steps, 0) : std::min(steps, 0);
}

}  // namespace engine
