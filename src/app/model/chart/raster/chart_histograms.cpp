/*
 * Makes the handler of a chart's histograms on demand from the configuration and passes changes of
 * nodes, times and settings on to it as curve updates. The handler outlives switching off, so
 * curve updates first ask `getShownHandler`, which gives null while the component is off. A change
 * of one node is worked in as a difference, unless an update of all curves is owed, which will
 * cover it.
 */
#include "app/model/chart/raster/chart_histograms.h"

#include <utility>

#include "app/base/configuration/ini_file.h"
#include "app/data/record.h"
#include "app/grouping/rows/logic_node.h"
#include "app/histograms/histogram_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/node_collections.h"
#include "app/model/chart/raster/components.h"
#include "app/model/chart/raster/grids.h"
#include "app/model/chart/update_suspension.h"
#include "app/settings/global_data.h"
#include "app/settings/layout_attributes.h"

namespace app {

ChartHistograms::ChartHistograms(RyBarChart& chart) : chart_(chart) {}
ChartHistograms::~ChartHistograms() = default;

RyHistogramHandler* ChartHistograms::getShownHandler() const {
  return chart_.components().hasComponent(RyBarChartComponent::Histogram) ? handler_.get()
                                                                          : nullptr;
}

void ChartHistograms::ensureHistogramHandler(KlBAIniFile& ini) {
  Components& components = chart_.components();
  if (handler_ || !components.hasComponent(RyBarChartComponent::Histogram)) return;
  // Histograms can't be shown without their vertical scale, so the component goes off too and no
  // handler is made.
  if (!components.hasComponent(RyBarChartComponent::HistogramVerScale))
    return components.setComponent(RyBarChartComponent::Histogram, false);
  handler_ = readHandler(ini);
  // The handler stays even then, so its settings can still be changed and written while
  // `getShownHandler` gives null.
  if (handler_->getNoOfVisibleHistograms() < 1) switchComponentsOff();
}

// Reading also sets in the components whether the histograms stand above the diagram, even where
// the handler is used just for writing.
std::unique_ptr<RyHistogramHandler> ChartHistograms::readHandler(KlBAIniFile& ini) {
  chart_.components().setHistogramsAboveDiagram(
      chart_.getLayoutAttributesData().getHistogramAboveDiagramFlag());
  auto handler = std::make_unique<RyHistogramHandler>(chart_);
  handler->readSettings(ini);
  return handler;
}

RyHistogramHandler& ChartHistograms::provideHandler() {
  KlBAIniFile ini(chart_.getGlobalDataHolder());
  if (!handler_) handler_ = readHandler(ini);
  return *handler_;
}

void ChartHistograms::ensureVisibleOne() {
  RyHistogramHandler& histograms = provideHandler();
  RyHistogram* const current = histograms.getCurrentHistogram();
  if (current && histograms.getNoOfVisibleHistograms() == 0)
    current->setYesNoString(RyHistogram::kVisible, true);
}

// What is written does not depend on whether somebody has asked for the handler.
void ChartHistograms::writeSettings(KlBAIniFile& ini) {
  if (handler_) return handler_->writeSettings(ini);
  KlBAIniFile own(chart_.getGlobalDataHolder());
  readHandler(own)->writeSettings(ini);
}

void ChartHistograms::switchComponentsOff() {
  using enum RyBarChartComponent;
  for (const auto component :
       {HistogramHorScaleTitle, HistogramHorScale, HistogramVerScale, Histogram}) {
    chart_.components().setComponent(component, false);
  }
}

void ChartHistograms::createHistogram(bool install) {
  if (getShownHandler()) return;
  for (const auto component :
       {RyBarChartComponent::Histogram, RyBarChartComponent::HistogramVerScale}) {
    chart_.components().setComponent(component, true);
    chart_.getLayoutAttributesData().setBarComponentSwitch(component, true);
  }
  KlBAIniFile ini(chart_.getGlobalDataHolder());
  ensureHistogramHandler(ini);
  // Asked again, because `ensureHistogramHandler` switches the components off when no histogram is
  // visible.
  if (!install || !getShownHandler()) return;
  handler_->installHistograms();
  updateAllHistogramCurves();
  showAllGrids(chart_);
  chart_.updates().updatePanes(PaneUpdate::histogramRows);
}

void ChartHistograms::destroyHistogram() {
  if (!getShownHandler()) return;
  // The grids are hidden before the rows go and shown again for what is left.
  hideAllGrids(chart_);
  switchComponentsOff();
  chart_.getLayoutAttributesData().setBarComponentSwitch(RyBarChartComponent::Histogram, false);
  // `getShownHandler` gives null from here on, hence the direct use of `handler_`.
  handler_->removeHistograms();
  showAllGrids(chart_);
  chart_.updates().updatePanes(PaneUpdate::histogramRows);
}

// Curves

void ChartHistograms::updateAllHistogramCurves() {
  // Stays false while the update is deferred, so a later call for times alone still makes the
  // curves from all nodes.
  onlyTimesAreNew_ = false;
  updateTimesOfCurves();
}

void ChartHistograms::updateTimesOfCurves() {
  if (!getShownHandler() || chart_.updates().defer(Update::allCurves)) return;
  handler_->updateCurves({.timesOnly = std::exchange(onlyTimesAreNew_, true)});
}

bool ChartHistograms::followsSingleNodes() {
  if (!getShownHandler()) return false;
  const bool follows = !chart_.updates().isOwed(Update::allCurves);
  // The node's change is skipped when an update is owed, so that update must not be for times
  // alone.
  onlyTimesAreNew_ &= follows;
  return follows;
}

void ChartHistograms::updateShareOf(RyLogicNode& node) {
  if (!followsSingleNodes()) return;
  // A node that doesn't count has its share taken out, with nothing put in its place.
  const bool counts =
      node.getRecord()->getDRObjectType() == DRObjectType::node && chart_.nodes().contains(node);
  handler_->updateCurves({.node = &node, .negate = !counts});
}

void ChartHistograms::forgetShareOf(GfNode* node) {
  if (followsSingleNodes()) handler_->updateCurves({.node = node, .negate = true});
}

}  // namespace app
