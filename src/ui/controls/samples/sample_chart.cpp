/*
 * Builds a chart with one cell that has no window, paints it into a bitmap, and tells which pixels
 * of that bitmap things in the chart cover. The constructor ties axis, section, cell, scale and
 * view together once. fit then sizes view, scale and cell for a picture and keeps the pixel size,
 * which paint and pixelsBetween use, so it has to be called before them.
 */
#include "ui/controls/samples/sample_chart.h"

#include <algorithm>

#include "app/settings/client.h"
#include "app/settings/global_data.h"
#include "app/views/picture.h"
#include "platform/graphics/device_context.h"
#include "vocabulary/drawing.h"

namespace ui {

using namespace vocabulary;

SampleChart::SampleChart(app::RyGlobalDataHolder& holder, app::DateSpan dates, TimeUnit unit)
    : project_(holder.getGfClient()) {
  chart_.set(ChartAttr::drawing, UpdateState::off);
  // The row and column have nothing in them at first, and cell_ needs both to stay.
  chart_.set(ChartAttr::deletesEmptyRows, false);
  chart_.set(ChartAttr::deletesEmptyColumns, false);
  cell_.setViaBandNumbers(1, 1);

  axis_.set(AxisAttr::startTime, dates.start);
  axis_.set(AxisAttr::endTime, dates.end);
  section_.set(SectionAttr::timeUnit, unit);
  section_.setBasicUnitWidth(5);
  axis_.set(AxisAttr::addSection, &section_);
  chart_.band(cell_).set(BandAttr::timeAxis, &axis_);
  chart_.band(cell_).set(BandAttr::rowHeight, 0);
  chart_.band(cell_).set(BandAttr::startTime, dates.start);
  chart_.band(cell_).set(BandAttr::endTime, dates.end);

  // The scale gets a row of its own after the cell's, over the same dates as the axis and the
  // band.
  scale_.set(ScaleAttr::axis, &axis_);
  scale_.set(ScaleAttr::startTime, dates.start);
  scale_.set(ScaleAttr::endTime, dates.end);
  app::GfRowBand scaleRow(chart_, Placement::after, &cell_);
  scale_.set(ScaleAttr::position, &scaleRow.getPosition());

  view_.set(ViewAttr::window, kNoWindow);
  view_.set(ViewAttr::startAt, &cell_);
  view_.set(ViewAttr::backgroundColor, Color::none);
}

Size SampleChart::fit(Size pixels, int zoom) {
  pixels_ = pixels;
  view_.resize({0, 0, pixels.width, pixels.height});
  view_.set(ViewAttr::zoomTo, zoom);
  // The factors are read only after the zoom is set. At a factor equal to kFullZoom, 101 pixels
  // give 100 world units, at twice that factor 50. The 64-bit product can't overflow, and max
  // keeps a factor of 0 from dividing.
  const auto worldLength = [this](int length, auto factor) {
    return static_cast<int>(int64_t{length} * kFullZoom / std::max(view_.get(factor), 1));
  };
  const Size world{worldLength(pixels.width - 1, ViewAttr::horizontalFactor),
                   worldLength(pixels.height - 1, ViewAttr::verticalFactor)};
  if (world.width < 1) return {};
  scale_.set(ScaleAttr::zoomToLength, world.width);
  chart_.band(cell_).set(BandAttr::rowHeight, world.height);
  return world;
}

void SampleChart::startAt(const app::GfPosition& cell) { view_.set(ViewAttr::startAt, &cell); }

// Both end pixels belong to the result: from x 10 to x 14 is a width of 5. A place that is missing
// or that the engine rejects makes it empty.
Rect SampleChart::pixelsBetween(std::optional<app::Point> from, std::optional<app::Point> to) {
  const auto pixelOf = [this](std::optional<app::Point> world) -> std::optional<app::Point> {
    app::GfPointPosition place(chart_);
    if (!world || place.setViaWorldCoordinates(*world) != Result::ok) return {};
    return place.getDeviceCoordinates(view_);
  };
  const auto first = pixelOf(from), last = pixelOf(to);
  if (!first || !last) return {};
  return app::PictureMap(pixels_.width, app::isMirrored(*chart_.getClient()))
      .inPicture(
          app::PixelArea{first->x, first->y, last->x - first->x + 1, last->y - first->y + 1});
}

// Both `fill` and the engine's corner query must answer ok, or the result is empty.
Rect SampleChart::pixelsOf(const std::function<int(app::GfRect&)>& fill) {
  app::GfRect rect(chart_);
  app::GfPointPosition first(chart_), last(chart_);
  if (fill(rect) != Result::ok || rect.getPositions(&first, &last) != Result::ok) return {};
  return pixelsBetween(first.getWorldCoordinates(), last.getWorldCoordinates());
}

platform::Bitmap SampleChart::paint(double pixelRatio) {
  platform::Bitmap picture = platform::Bitmap::ofUnits(pixels_, pixelRatio);
  platform::BitmapContext context(picture);
  view_.repaintHDC(context.handle());
  return picture;
}

}  // namespace ui
