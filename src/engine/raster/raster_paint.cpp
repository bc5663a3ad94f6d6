/*
 * Paints the bands of a raster in three passes: backgrounds, separators, then contents together
 * with the frames. Each pass collects its bands anew for the painted rectangle, without the hidden
 * ones. The background pass asks the raster's stripes for the alternate colour, which may extend
 * what they remember, hence the raster without const. In the last pass the frames of priority 0
 * come first, then what the bands hold, and the titles of the frames lie on top.
 */
#include "engine/raster/raster_paint.h"

#include <algorithm>

#include "engine/core/chart/chart.h"
#include "engine/core/output/chart_output.h"
#include "engine/core/views/view.h"
#include "engine/raster/bands/band_paint.h"
#include "engine/raster/frame.h"
#include "engine/raster/raster.h"
#include "engine/raster/raster_search.h"
#include "engine/raster/shown_bands.h"

namespace engine {
namespace {

// The stripes end behind the last row that holds something. Rows before `first` are not looked at.
int endOfStripes(const BandList& rows, int first) {
  int end = rows.size();
  for (int index = rows.size() - 1; index >= first; --index) {
    const YcBand& row = *rows.at(index);
    // Leaps to the first row that reaches this position, which is looked at next. Without
    // std::min, a row that is itself the first one would be looked at forever.
    if (row.extent() == 0)
      index = std::min(index, rows.firstReaching(row.from()) + 1);  // a whole run
    // A low row neither ends the search nor moves the end. With rows 0 to 9, where 9 is low and 8
    // is a high graph row with an object, the result is 10, so the low row stays inside.
    if (row.extent() <= widestUnfilledBand) continue;
    if (RowStripes::counts(row) && !row.is(BandType::fixed) && !row.isEmpty(Depth::withSubBands))
      break;
    end = index;
  }
  return end;
}

// The bands that reach into what is painted and into what the view shows.
std::vector<YcBand*> bandsToPaint(const YcRaster& raster, Axis axis, const YcView& view,
                                  const RectWd& painted) {
  const Span visible = along(view.getCanvas().getRectWd(), axis);
  std::vector<YcBand*> bands = shownBandsIn(raster, axis, painted);
  // A band with a frame stays even when it lies outside of the visible stretch.
  std::erase_if(bands, [&](const YcBand* band) {
    return band->getFrameCount() <= 0 && !overlaps(band->span(), visible);
  });
  return bands;
}

// Their separators lie on top of what they hold.
bool drawsSeparatorsLast(const YcBand& band) { return band.is(BandType::time | BandType::table); }

// From the outer to the inner ones.
std::vector<YcFrame*> framesToPaint(const YcRaster& raster, const RectWd& painted) {
  std::vector<YcFrame*> frames = getSortedFrames(raster.getChart());
  std::erase_if(frames,
                [&](YcFrame* frame) { return !touches(frame->getUpdateBox().box, painted); });
  // The sort puts inner frames first; painted in that order, the outer ones would cover them.
  std::ranges::reverse(frames);
  return frames;
}

void drawContentsOfBands(const YcRaster& raster, YcView& view, const RectWd& painted) {
  const bool onScreen = !raster.getChart().isOutputActive();
  const RectWd visible = view.getCanvas().getRectWd();
  const auto drawContents = [&](YcBand& band, Axis axis) {
    band.draw(view, along(painted, across(axis)), along(visible, across(axis)));
  };
  const auto drawRows = [&] {
    for (YcBand* row : bandsToPaint(raster, Axis::row, view, painted))
      drawContents(*row, Axis::row);
  };
  const auto drawAll = [&] {
    for (const Axis axis : bothAxes) {
      for (YcBand* band : bandsToPaint(raster, axis, view, painted)) {
        if (onScreen) drawMarking(view, *band);
        drawContents(*band, axis);
        // The other bands have theirs from drawBandSeparators. The two tests must stay opposites,
        // or separators are drawn twice or not at all.
        if (drawsSeparatorsLast(*band)) drawSeparators(view, *band);
        if (view.showsOutlines) drawDebugFrame(view, *band);
      }
    }
  };
  // The output gets both ways of drawing and decides when they run. Markings and page breaks
  // belong to the screen.
  if (!onScreen) return raster.getChart().output().drawWithSharedTable(drawRows, drawAll);
  drawAll();
  for (const Axis axis : bothAxes) {
    for (const YcBand* band : bandsToPaint(raster, axis, view, painted)) drawPageBreak(view, *band);
  }
}

}  // namespace

void drawBandBackgrounds(YcRaster& raster, YcView& view, const RectWd& painted) {
  const std::vector<YcBand*> rows = shownBandsIn(raster, Axis::row, painted);
  const BandList& allRows = raster.bands(Axis::row);
  // Rows above the first shown one don't matter here, so the search for the end stops there.
  // Without shown rows there is no front to ask.
  const int end = rows.empty() ? 0 : endOfStripes(allRows, allRows.indexOf(*rows.front()));
  for (const YcBand* row : rows) {
    const int index = allRows.indexOf(*row);
    // Testing the end first spares the stripes from working out the rows behind it.
    const bool alternate = index < end && raster.stripes.isAlternate(allRows, index);
    // A cluster border takes the opposite colour. Behind the end, where alternate is false, it
    // therefore gets the alternate one.
    drawBackground(
        view, *row,
        row->is(BandType::clusterBorder) ? !alternate : alternate && RowStripes::counts(*row));
  }
  for (const YcBand* column : shownBandsIn(raster, Axis::column, painted)) {
    drawBackground(view, *column, false);
  }
}

void drawBandSeparators(const YcRaster& raster, YcView& view, const RectWd& painted) {
  for (const Axis axis : bothAxes) {
    for (const YcBand* band : bandsToPaint(raster, axis, view, painted)) {
      if (!drawsSeparatorsLast(*band)) drawSeparators(view, *band);
    }
  }
}

void drawBands(const YcRaster& raster, YcView& view, const RectWd& painted) {
  const std::vector<YcFrame*> frames = framesToPaint(raster, painted);
  for (YcFrame* const frame : frames) {
    if (frame->getDrawingPriority() == 0) frame->drawItself(view);
  }
  drawContentsOfBands(raster, view, painted);
  // This includes the frames with another priority than 0, which are not drawn above.
  for (YcFrame* const frame : frames) frame->drawTitle(view);
}

}  // namespace engine
