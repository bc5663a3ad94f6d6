/*
 * Passes a wish to show or hide lines on to the time scale, the histograms and the date line
 * handler. Histograms take part where the chart has a shown handler, and are passed over
 * otherwise. The switches for one kind of line serve both showing and hiding everything, while
 * renewing the copies first asks the suspension whether it has to wait.
 */
#include "app/model/chart/raster/grids.h"

#include "app/grouping/operations/group_grids.h"
#include "app/histograms/histogram_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/raster/chart_histograms.h"
#include "app/model/chart/update_suspension.h"
#include "app/scales/grids/date_line.h"
#include "app/scales/time_scale_handler.h"

namespace app {
namespace {

void setAllGridsVisible(RyBarChart& chart, bool visible) {
  setDateLineGridVisible(chart, visible);
  setCalendarGridVisible(chart, visible);
  setHistogramGridVisible(chart, visible);
  chart.getDateLineHandler().showDateLines(visible);
}

}  // namespace

void setCalendarGridVisible(RyBarChart& chart, bool visible) {
  chart.getTimeScaleHandler().updateGridsInAreas(visible, GridKind::calendar);
  if (RyHistogramHandler* const histograms = chart.histograms().getShownHandler()) {
    histograms->showGridsInHistograms(visible, GridKind::calendar);
  }
}

void setDateLineGridVisible(RyBarChart& chart, bool visible) {
  chart.getTimeScaleHandler().updateGridsInAreas(visible, GridKind::dateLines);
}

void setHistogramGridVisible(RyBarChart& chart, bool visible) {
  if (RyHistogramHandler* const histograms = chart.histograms().getShownHandler()) {
    histograms->showGridsInHistograms(visible, GridKind::numericLines);
  }
}

// In a suspension `defer` notes the update as owed and this returns, so that many changes cost one
// pass. When the owed updates run, its mark is cleared before this is called again, which lets it
// through.
void renewGridCopies(RyBarChart& chart) {
  if (chart.updates().defer(Update::gridCopies)) return;
  updateGridAndLineBases(chart.getGroupHandler());
  if (RyHistogramHandler* const histograms = chart.histograms().getShownHandler()) {
    histograms->showGridsInHistograms(true, GridKind::calendar);
  }
}

void showAllGrids(RyBarChart& chart) { setAllGridsVisible(chart, true); }

void hideAllGrids(RyBarChart& chart) { setAllGridsVisible(chart, false); }

}  // namespace app
