/*
 * A picture is painted in one or more stripes, as many as the canvas asks for. Each stripe gets
 * the background once, and then the contents and frame of every shown chart, with the canvas's
 * origin moved to that chart's place. The bands that may be shown are set on the canvas first,
 * since the later steps read them from there. An error closes the drawing pass before it is passed
 * on.
 */
#include "engine/core/views/painting.h"

#include <algorithm>
#include <deque>

#include "canvas/pictures/included_graphic.h"
#include "engine/core/chart/blinking.h"
#include "engine/core/chart/draw_list.h"
#include "engine/core/chart/parent_chart.h"
#include "engine/core/output/chart_output.h"
#include "engine/core/views/clip.h"
#include "engine/core/views/other_views.h"
#include "engine/raster/bands/time_band.h"
#include "engine/raster/raster.h"
#include "engine/raster/raster_paint.h"
#include "foundation/core/error.h"
#include "foundation/core/guards.h"

namespace engine {
namespace {

// Both ends belong to a rectangle, so equal ones still make it one unit long.
bool isEmptyRect(const RectWd& rect) { return rect.x1 > rect.x2 || rect.y1 > rect.y2; }

bool isGivenRect(const RectWd& rect) { return std::min({rect.x1, rect.y1, rect.x2, rect.y2}) >= 0; }

RectWd wholeOf(const YcChart& chart) { return {0, 0, chart.getWidth(), chart.getHeight()}; }

// A value below 0 in the page settings leaves the choice to the chart.
bool isFramed(const YcChart& chart) {
  const auto ofLayout = static_cast<int8_t>(chart.isOutputActive() ? chart.output().settings().frame
                                                                   : PageSettings::frameOfChart);
  return ofLayout < 0 ? chart.settings.frameShown : ofLayout != 0;
}

}  // namespace

ChartPainting::ChartPainting(YcChartView& view, YcChart& chart)
    : view_(view),
      chart_(chart),
      shown_(chartsShownBy(chart)),
      painter_(view.getPainter()),
      canvas_(view.getCanvas()) {}

// A preview counts as output although its canvas is one of the screen.
bool ChartPainting::isOutput() const {
  return !canvas_.isScreenCanvas() || canvas_.has(KlCanvas::preview);
}

RectDv ChartPainting::drawingArea() const {
  const AreaDv area = canvas_.getRectDv(KlCanvas::withoutBorders);
  return {area.x, area.y, area.right() - 1, area.bottom() - 1};
}

bool ChartPainting::paint(const RectWd& rect, const std::function<void()>& last) {
  // Held until the function returns or throws, so blinking stays paused through all stripes.
  std::deque<Blinking::Pause> pauses;
  for (const auto& [chart, shift] : shown_) {
    isOutput() ? chart->advanceChangeStamp() : chart->advanceForRepaint();
    if (isOutput()) pauses.emplace_back(chart->blinking());
  }

  const int32_t overlap = canvas_.lengthDvToWdY(2);  // of stripes
  int32_t stripeTop = canvas_.dvToWd({0, 0}).y;
  do {
    const int stripeHeight = painter_.beginDrawing();
    if (stripeHeight < 0) return false;
    RectWd stripe = rect;
    // A height of 0 means that one pass takes the whole rectangle. Otherwise neighbours overlap,
    // so that nothing is lost at a seam: with heights of 100 and an overlap of 2 from the top at
    // 0, the first stripe ends at 102 and the second runs from 98 to 202.
    if (stripeHeight > 0) {
      stripe.y1 = std::max(rect.y1, stripeTop - overlap);
      stripeTop += stripeHeight;
      stripe.y2 = std::min(rect.y2, stripeTop + overlap);
    }
    try {
      paintStripe(rect, stripe);
      if (last) last();
    } catch (const KlError& error) {
      abandon(error.getErrorCode(), error.getMessage());
      throw;
    } catch (const std::length_error& error) {
      abandon(Result::outOfMemory, KlString(error.what()));
      throw;
    } catch (...) {
      abandon(Result::deviceFailed, {});
      throw;
    }
  } while (painter_.endDrawing() > 0);
  return true;
}

// A canvas with an error leaves no file.
void ChartPainting::abandon(int code, const KlString& message) {
  if (!canvas_.isScreenCanvas() && canvas_.getErrorCode() == 0) canvas_.setError(code, message);
  // Markings still waiting belong to the failed picture and must not turn up in the next one.
  view_.markings_.clear();
  painter_.endDrawing();
}

void ChartPainting::paintStripe(const RectWd& whole, const RectWd& stripe) {
  canvas_.visibleBands = view_.getVisibleBandRange();
  if (!isEmptyRect(stripe)) drawBackground(stripe);

  // Runs after an error too; otherwise later conversions on this canvas would stay shifted.
  const OnExit back([&] { canvas_.setOrigin(OriginLevel::subChart, {}); });
  for (const auto& [chart, shift] : shown_) {
    canvas_.setOrigin(OriginLevel::subChart, shift);
    // Both rectangles are brought into the coordinates of the chart that is painted.
    paintChart(*chart, moved(whole, shift), moved(stripe, shift));
  }
}

void ChartPainting::paintChart(YcChart& chart, const RectWd& whole, const RectWd& stripe) {
  if (chart.getRaster().bands(Axis::row).size() == 0) return;  // it has shut down
  if (const RectWd rect = intersect(stripe, canvas_.getRectWd()); !isEmptyRect(rect)) {
    const bool withoutDiagram =
        chart.isBarChart() && chart.isOutputActive() && !chart.output().showsDiagram();
    const Restore links(view_.showsLinks, view_.showsLinks && !withoutDiagram);
    const Clip toStripe(painter_, stripe);
    const Clip toArea(painter_, drawingArea());
    drawContents(chart, rect);
  }
  // Drawn outside the scope above, so that neither of its clips cuts the frame, and even if no
  // contents lie in the stripe.
  drawChartFrame(chart, whole);
}

void ChartPainting::drawBackground(const RectWd& painted) {
  RectWd rect = painted;
  RectWd visible = canvas_.getRectWd();
  // In output nothing is erased beyond the chart; on the screen the rest of the view is erased
  // too.
  if (isOutput()) {
    rect = intersect(rect, wholeOf(chart_));
    visible = intersect(visible, wholeOf(chart_));
  }
  if (isEmptyRect(rect)) return;
  canvas_.eraseRectDv(canvas_.rectWdToDv(rect));

  KlInclGraphic* graphic = view_.backgroundGraphic.get();
  // The view's own graphic goes before that of the chart. Without a given rectangle the first
  // fills what is visible, the second the whole chart.
  RectWd place = isGivenRect(view_.backgroundRect) ? view_.backgroundRect : visible;
  if (!graphic) {
    graphic = chart_.getBackgroundGraphic();
    const RectWd& ofChart = chart_.settings.backgroundRect;
    place = isGivenRect(ofChart) ? ofChart : wholeOf(chart_);
  }
  if (!graphic || !touches(place, rect)) return;
  if (graphic->getGraphicType() == KlInclGraphic::unknown && graphic->getImageHandle() == 0) return;
  const Clip clip(painter_, rect);
  graphic->drawYourself(nullptr, nullptr, painter_, {place.x1, place.y1},
                        {widthOf(place), heightOf(place)});
}

// Where bands are shown: between the view's start and end bands, and inside the padding of a page.
RectWd ChartPainting::bandAreaOf(YcChart& chart) const {
  constexpr int32_t beyondView = 50;
  RectWd area =
      intersect(canvas_.visibleBands, widenedWithinLimits(canvas_.getRectWd(), beyondView));
  if (chart.isOutputActive()) area = intersect(area, chart.output().getUnpaddedArea());
  return area;
}

void ChartPainting::drawContents(YcChart& chart, const RectWd& rect) {
  using Layer = DrawList::Picture::Layer;
  YcRaster& raster = chart.getRaster();
  const RectWd bandArea = bandAreaOf(chart);
  const int32_t markWidth = canvas_.lengthDvToWdY(kMarkingPixels);
  // Bands just outside the rectangle are drawn as well, because their markings may reach into it.
  const RectWd withMarkings = widenedWithinLimits(rect, markWidth);
  for (YcBand* const column : raster.bands(Axis::column)) {
    if (column->is(BandType::time)) static_cast<YcTimeBand*>(column)->updateVisibleTimes(view_);
  }
  view_.paintedArea_ = rect;

  // What lies behind the end bands touches them, and is no part of this view.
  const RectWd& bands = canvas_.visibleBands;
  // The outer maximum keeps the rectangle from turning inside out. For x from 400 to 600, end
  // bands at 500 give 400 to 500, and end bands at 300 give 400 to 400.
  const RectWd toEndBands{rect.x1, rect.y1, std::max(rect.x1, std::min(rect.x2, bands.x2)),
                          std::max(rect.y1, std::min(rect.y2, bands.y2))};
  {
    // With null nothing was narrowed, and the clip has nothing to restore.
    const Clip clip(painter_, toEndBands != rect ? painter_.setClipRectWd(toEndBands) : nullptr);
    drawBandBackgrounds(raster, view_, intersect(rect, bandArea));
    // Collected once and drawn in three layers, between which the separators and the bands are
    // painted.
    const DrawList::Picture prioritized =
        chart.drawList().pictureOf(toEndBands, bandArea, markWidth);
    prioritized.draw(view_, Layer::background);
    drawBandSeparators(raster, view_, withMarkings);
    prioritized.draw(view_, Layer::links);
    drawBands(raster, view_, withMarkings);
    prioritized.draw(view_, Layer::foreground);
  }

  // The clip at the end bands is gone by now, so it does not cut these.
  view_.drawPendingMarkings();
  view_.drawPhantoms();
  view_.drawPendingMarkings();  // those of the phantoms
}

// The children of a parent chart are framed in its colour.
void ChartPainting::drawChartFrame(YcChart& chart, const RectWd& whole) {
  if (!isFramed(chart)) return;

  // On the last page the line may lie just beyond the page's part of the chart.
  RectDv area = drawingArea();
  if (chart.isOutputActive() && chart.output().hasPages()) {
    area = canvas_.rectWdToDv(whole);
    area = {area.x1 - 1, area.y1 - 1, area.x2 + 1, area.y2 + 1};
  }
  const Clip clip(painter_, area);
  // In output all shown charts take the line of the chart that was asked for; on the screen each
  // uses its own.
  const ChartSettings& look = (isOutput() ? chart_ : chart).settings;
  painter_.setLineAttributes(
      {.width = look.frameLineWidth,
       .type = look.frameColor == Color::none ? LineType::none : LineType::solid,
       .color = look.frameColor});
  // The rectangle is that of the whole chart and the clip cuts it, so a page shows only those
  // edges of the chart that fall on it.
  painter_.drawRectWd(wholeOf(chart), allEdges | noFill);
}

}  // namespace engine
