/*
 * Manages the histograms of a chart: their configuration, their rows and grids, and the updates of
 * their curves. createAndInsertHistogram, setHistogramVisible and applyToChart change rows through
 * changeRows, which suspends updates and then matches the pane to what is installed. The visible
 * setting and being installed are separate states, and the row index of a histogram comes from the
 * installed ones before it. Calendars of overloads are filled from the curves; overloadCalendars_
 * remembers which of them are in use.
 */
#include "app/histograms/histogram_handler.h"

#include <algorithm>

#include "app/appearance/tables/table_handler.h"
#include "app/base/configuration/ini_file.h"
#include "app/calendars/calendar_handler.h"
#include "app/chart_view.h"
#include "app/histograms/overload_calendar.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/raster/chart_histograms.h"
#include "app/model/chart/raster/components.h"
#include "app/model/chart/raster/grids.h"
#include "app/model/chart/update_suspension.h"
#include "app/model/document/project.h"
#include "app/scales/time_scale_handler.h"
#include "app/settings/symbolic_names.h"

namespace app {
namespace {

constexpr TextView kPointMoveKey = u"MoveCurvePointMode";

}  // namespace

RyHistogramHandler::RyHistogramHandler(RyBarChart& chart)
    : ElementHandler({.type = ElementType::histogram, .baseName = u"HISTOGRAM", .registers = true},
                     &chart.getGlobalDataHolder()),
      chart_(chart) {}

// Counts by the setting, so it can differ from countInstalled, which goes by what is in the chart.
int RyHistogramHandler::getNoOfVisibleHistograms() const {
  return static_cast<int>(std::count_if(begin(), end(), [](auto& one) { return one.isVisible(); }));
}

// The curve's own mode comes first, then that of its histogram, then the handler's.
PointMove RyHistogramHandler::getMoveCurvePointMode(const RyHistogram& histogram,
                                                    const RyCurve& curve) const {
  return curve.getMoveCurvePointMode().value_or(
      histogram.getMoveCurvePointMode().value_or(pointMove_));
}

// The configuration

bool RyHistogramHandler::readSettings(KlBAIniFile& ini) {
  ini.setSection(getSectionBaseName());
  const Text mode = ini.readString(kPointMoveKey);
  // An empty text leaves the mode as it was, while one that can't be read turns it to none.
  if (!mode.empty()) pointMove_ = readPointMove(mode).value_or(PointMove::none);
  const bool isRead = ElementHandler::readSettings(ini);
  // The names come from the curves, so the histograms have to be read before.
  overloadCalendars_ = namesOfOverloadCalendars();
  return isRead;
}

void RyHistogramHandler::writeSettings(KlBAIniFile& ini) {
  ini.setSection(getSectionBaseName());
  ini.writeString(kPointMoveKey,
                  RyDefineMapper::getYCDefineString(YCDefineContext::moveMode, pointMove_));
  ElementHandler::writeSettings(ini);
}

bool RyHistogramHandler::initializeDefaultElement(RyAttribute& element) {
  element.setDefaults();
  element.setName(u"Standard");
  return true;
}

// Showing and hiding

RyHistogram* RyHistogramHandler::createAndInsertHistogram(TextView name) {
  name = trimLeft(name);
  // The new histogram is a clone of the first one, so an empty list has nothing to make it from.
  if (name.empty() || isEmpty() || getElementList().isNameInUse(name)) return nullptr;
  RyHistogram& histogram = add(cloneElementNamed(*at(0), name));
  if (histogram.isVisible()) changeRows([&] { showVisibleOnes(); });
  return &histogram;
}

void RyHistogramHandler::setHistogramVisible(RyHistogram& histogram, bool visible) {
  // Both have to agree before nothing is left to do: a histogram that is set visible but not
  // installed goes on, and gets another try.
  if (histogram.isVisible() == visible && histogram.isInstalledIntoChart() == visible) return;
  histogram.setYesNoString(RyHistogram::kVisible, visible);
  changeRows([&] { visible ? showVisibleOnes() : void(histogram.removeFromChart()); });
}

void RyHistogramHandler::applyToChart(RyBarChart&) {
  if (countInstalled() == 0) return;
  changeRows([&] {
    removeHistograms();
    showVisibleOnes();
  });
}

// This also sets the histogram invisible, so a later showVisibleOnes does not bring it back.
void RyHistogramHandler::releaseChartObjects(RyAttribute& element, RyBarChart&) {
  setHistogramVisible(static_cast<RyHistogram&>(element), false);
}

// Without an argument it counts all installed histograms; with one, those ahead of it in the list,
// which gives its row index. If the first is installed and the second hidden, the third gets index
// 1.
int RyHistogramHandler::countInstalled(const RyHistogram* before) const {
  int count = 0;
  for (const RyHistogram& histogram : *this) {
    if (&histogram == before) break;
    count += histogram.isInstalledIntoChart();
  }
  return count;
}

void RyHistogramHandler::changeRows(const std::function<void()>& change) {
  chart_.updates().whileSuspended([&] {
    // Taken before the change, so that the view is told only when the first row appears or the
    // last one goes. In applyToChart all rows go and come back within one change, and the pane
    // stays as it is if at least one returns.
    const bool hadPane = countInstalled() > 0;
    change();
    const bool needsPane = countInstalled() > 0;
    if (!needsPane) chart_.histograms().destroyHistogram();
    if (ChartView* const view = chart_.getView(); view && needsPane != hadPane) {
      view->setHistogramPaneShown(needsPane);
    }
    chart_.updates().updatePanes(PaneUpdate::heights);
    // Its rows count among those above the table.
    if (chart_.components().areHistogramsAboveDiagram()) chart_.getTableHandler().update();
  });
}

void RyHistogramHandler::showVisibleOnes() {
  chart_.histograms().createHistogram(false);
  for (RyHistogram& histogram : *this) show(histogram);
}

void RyHistogramHandler::show(RyHistogram& histogram) {
  // Leaves those that are invisible or installed already, so showVisibleOnes can go over the whole
  // list each time.
  if (!histogram.installIntoChart(chart_, countInstalled(&histogram))) return;
  histogram.getCurveHandler().updateCurves();
  // With the first row, the grids of the whole chart are shown; each further row adds only its
  // own.
  if (countInstalled() == 1) return showAllGrids(chart_);
  histogram.getNumericScaleHandler().updateGridsInAreas(true, GridKind::numericLines);
  showTimeScaleGridForHistogram(true, histogram);
}

// Only puts the rows in. Unlike showVisibleOnes, it neither updates curves and grids nor creates
// the histogram component first.
void RyHistogramHandler::installHistograms() {
  for (RyHistogram& histogram : *this) {
    histogram.installIntoChart(chart_, countInstalled(&histogram));
  }
}

void RyHistogramHandler::removeHistograms() {
  for (RyHistogram& histogram : *this) histogram.removeFromChart();
}

// Even with show set, the grid is turned off for a histogram that is not installed or hides its
// calendar grid.
void RyHistogramHandler::showTimeScaleGridForHistogram(bool show, const RyHistogram& histogram) {
  chart_.getTimeScaleHandler().updateHistogramGrids(
      show && histogram.isInstalledIntoChart() && histogram.isCalendarGridVisible(), histogram);
}

void RyHistogramHandler::showGridsInHistograms(bool show, GridKind kind) {
  for (RyHistogram& histogram : *this) {
    if (kind == GridKind::calendar) showTimeScaleGridForHistogram(show, histogram);
    if (kind == GridKind::numericLines) {
      histogram.getNumericScaleHandler().updateGridsInAreas(show, kind);
    }
  }
}

// Curves

void RyHistogramHandler::takeOver(RyHistogramHandler& former) {
  for (RyHistogram& histogram : former) {
    for (const RyCurve& curve : histogram.getCurveHandler()) {
      RyHistogram* const own = find(histogram.getName());
      RyCurve* const same = own ? own->getCurveHandler().find(curve.getName()) : nullptr;
      // Histograms and curves are matched by name, and a curve without a counterpart here is
      // passed over. Points are added to those that the counterpart has already, and a mark is
      // only ever set, not taken away.
      if (!same) continue;
      for (const SetPoint& point : curve.getPoints()) same->addValues(point.time, point.values);
      if (curve.isMarked()) same->markCurve(true);
    }
  }
}

std::set<Text> RyHistogramHandler::namesOfOverloadCalendars() const {
  std::set<Text> names;
  for (RyHistogram& histogram : *this) {
    for (const RyCurve& curve : histogram.getCurveHandler())
      names.insert(curve.getOverloadCalendarName());
  }
  return names;
}

// Where none of the curves has ever been shown, it stays as it is.
void RyHistogramHandler::fillOverloadCalendar(const Text& name) {
  RyCalendar* const calendar = chart_.getProject().getCalendarHandler().getCalendarByName(name);
  if (!calendar) return;
  std::vector<DateSpan> overloads;
  bool isNamed = false;
  bool isKnown = false;
  for (RyHistogram& histogram : *this) {
    for (const RyCurve& curve : histogram.getCurveHandler()) {
      if (curve.getOverloadCalendarName() != name) continue;
      isNamed = true;
      const auto known = curve.getKnownOverloads(chart_.getGfProject());
      if (!known) continue;
      isKnown = true;
      overloads.insert(overloads.end(), known->begin(), known->end());
    }
  }
  // Three cases: if a curve with this name has known overloads, the calendar gets them; if curves
  // name it but none has any known, it stays as it is; if no curve names it, it is emptied and
  // forgotten.
  isNamed ? void(overloadCalendars_.insert(name)) : void(overloadCalendars_.erase(name));
  if (isKnown || !isNamed) setOverloads(*calendar, std::move(overloads), chart_.getGfProject());
}

void RyHistogramHandler::updateOverloadCalendars() {
  // Includes the names remembered from before: when the only curve of calendar A changes to B, A
  // is still visited once and emptied. The set is a copy, because fillOverloadCalendar changes
  // overloadCalendars_ during the loop.
  std::set<Text> names = namesOfOverloadCalendars();
  names.insert(overloadCalendars_.begin(), overloadCalendars_.end());
  for (const Text& name : names) fillOverloadCalendar(name);
}

void RyHistogramHandler::resetCurveData(Determination which) {
  for (RyHistogram& histogram : *this) histogram.getCurveHandler().resetCurveData(which);
}

// By index, as events may change the list.
void RyHistogramHandler::updateCurves(const CurveUpdate& update) {
  NodesToCount nodes(chart_);
  CurveUpdate ofEach = update;
  // Without events, all histograms share one set of nodes, which lives only until this call
  // returns. With events, each gets what the caller passed.
  if (!update.fireEvents) ofEach.nodes = &nodes;
  for (int index = 0; index < size(); ++index) at(index)->getCurveHandler().updateCurves(ofEach);
}

void RyHistogramHandler::flushPendingSetExternCurves() {
  for (RyHistogram& histogram : *this) histogram.getCurveHandler().flushPendingSetExternCurves();
}

void RyHistogramHandler::finishUpdates() {
  for (RyHistogram& histogram : *this) histogram.getCurveHandler().finishUpdates();
}

}  // namespace app
