/*
 * Puts a Gantt chart together, takes it apart, and runs the operations that involve several of its
 * members. The constructor makes the members for single topics, but the handlers stay null until
 * `createChart` makes them, so most methods here may only be called after that. Building, updating
 * and regrouping run with updates suspended. Changes of filter or grouping first ask `Decisions`
 * whether they must wait, and end in a new layout of the nodes unless nothing has to change.
 */
#include "app/model/chart/bar_chart.h"

#include "app/appearance/boxes/box_handler.h"
#include "app/appearance/layers/layer_handler.h"
#include "app/appearance/links/link_appearance.h"
#include "app/appearance/tables/band_box.h"
#include "app/appearance/tables/table_handler.h"
#include "app/calendars/calendar_handler.h"
#include "app/elements/engine_context.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/operations/level_changes.h"
#include "app/grouping/rows/logic_node.h"
#include "app/grouping/tree/group_tree.h"
#include "app/histograms/histogram_handler.h"
#include "app/model/chart/dates/diagram_end.h"
#include "app/model/chart/dates/node_dates.h"
#include "app/model/chart/dates/node_layers.h"
#include "app/model/chart/dates/time_range.h"
#include "app/model/chart/decisions.h"
#include "app/model/chart/decoration.h"
#include "app/model/chart/nodes/arrangement.h"
#include "app/model/chart/nodes/emphasis.h"
#include "app/model/chart/nodes/filtered_rows.h"
#include "app/model/chart/nodes/node_changes.h"
#include "app/model/chart/nodes/node_collections.h"
#include "app/model/chart/nodes/node_placement.h"
#include "app/model/chart/raster/chart_areas.h"
#include "app/model/chart/raster/chart_histograms.h"
#include "app/model/chart/raster/components.h"
#include "app/model/chart/raster/diagram_rows.h"
#include "app/model/chart/raster/grids.h"
#include "app/model/chart/update_suspension.h"
#include "app/model/document/consistency.h"
#include "app/model/document/project.h"
#include "app/model/links/chart_links.h"
#include "app/model/selection/marked_field.h"
#include "app/model/selection/selection.h"
#include "app/scales/grids/date_line.h"
#include "app/scales/time_scale_handler.h"
#include "app/settings/client.h"
#include "app/settings/global_data.h"
#include "app/settings/layout_attributes.h"
#include "app/settings/parameters.h"
#include "wrapper/chart.h"

namespace app {

// Members are initialised in the order of their declaration in the class, so `updates_` must stay
// declared before `decisions_`, which takes a reference to it. The others receive a chart that is
// still incomplete: their constructors may only reach members declared earlier, and no handler.
RyBarChart::RyBarChart(RyMultiProject& project)
    : project_(project),
      gfChart_(std::make_unique<GfBarChart>(project)),
      updates_(std::make_unique<UpdateSuspension>(*this)),
      decisions_(std::make_unique<Decisions>(*updates_)),
      components_(std::make_unique<Components>()),
      rows_(std::make_unique<DiagramRows>(*this)),
      areas_(std::make_unique<ChartAreas>(*this)),
      histograms_(std::make_unique<ChartHistograms>(*this)),
      placement_(std::make_unique<NodePlacement>(*this)),
      changes_(std::make_unique<NodeChanges>(*this)),
      layers_(std::make_unique<NodeLayers>(*this)),
      dates_(std::make_unique<NodeDates>(*this)),
      timeRange_(std::make_unique<TimeRange>(*this)),
      diagramEnd_(std::make_unique<DiagramEnd>(*this)),
      emphasis_(std::make_unique<Emphasis>(*this)),
      decoration_(std::make_unique<ChartDecoration>(*this)),
      nodes_(std::make_unique<NodeCollections>(*this)),
      markedField_(std::make_unique<MarkedField>(*this)),
      selection_(std::make_unique<Selection>(*this)),
      links_(std::make_unique<ChartLinks>(*this)) {}

// The nodes stay with their records, so they let go of all that is the chart's. Updates are never
// resumed.
RyBarChart::~RyBarChart() {
  // Set before anything else, so that whatever runs during the teardown can tell that the chart is
  // going.
  state().destroying = true;
  const QuietErrors nobodyListens(getClient());
  updates().suspendForGood();
  markedField().unmarkField();
  // The handlers are missing if `createChart` was never called, hence the checks here and on the
  // next line.
  if (layerHandler_) layers().removeAllGfLayerReferences();
  // The grouping is dissolved while tables, layers and nodes still exist, and without saving its
  // states.
  if (groupHandler_) groupHandler_->ungroup({.saveStates = false});
  groupHandler_.reset();
  dateLineHandler_.reset();
  histograms_.reset();
  timeScaleHandler_.reset();
  decoration().destroyTextPlotLegend();
  tableHandler_.reset();
  // The nodes outlive the chart, so neither side may keep a band box of the tables that have just
  // gone. This loop needs `nodes_`, which is therefore released only further down.
  for (RyLogicNode* const node : nodes().getAllNodes()) {
    for (const RyTablePosition side : kTablePositions) node->setBandBox(side, nullptr);
  }
  layerHandler_.reset();
  getProject().getObjectContainerHandler().resetChartObjects();
  getProject().getCalendarHandler().releaseIntervalHighlights();
  // Members not reset in this body follow after it, in reverse order of declaration. Thus
  // `decisions_` goes before the `updates_` it refers to, and `gfChart_` outlives all the other
  // owned members.
  linkAppearances_.reset();
  links_.reset();
  selection_.reset();
  markedField_.reset();
  nodes_.reset();
  decoration_.reset();
}

// The document and its holder

GfProject& RyBarChart::getGfProject() const { return project_; }
RyGlobalDataHolder& RyBarChart::getGlobalDataHolder() const {
  return project_.getGlobalDataHolder();
}
RyClient& RyBarChart::getClient() const { return getGlobalDataHolder().getGfClient(); }
ChartView* RyBarChart::getView() const { return project_.getView(); }
RyLayoutAttributesData& RyBarChart::getLayoutAttributesData() const {
  return project_.getLayoutAttributesData();
}
RyParameterData& RyBarChart::getParameterData() const { return project_.getParameterData(); }
RyInterface& RyBarChart::getInterface() const { return project_.getInterface(); }
RyFormatsHighlights& RyBarChart::getFormatsHighlights() const {
  return project_.getFormatsHighlights();
}

EngineContext RyBarChart::context() {
  return {getGlobalDataHolder(),    getClient(), project_, *gfChart_, getFormatsHighlights(),
          project_.getMapHandler(), *this};
}

// Building

void RyBarChart::createChart(KlBAIniFile& ini) {
  // Read before the handlers are made and the raster is laid.
  components_->readComponentSwitches(getLayoutAttributesData());
  createHandlers(ini);
  // Everything is installed within one suspension, so that the steps don't each set off updates of
  // a half-built chart.
  updates().whileSuspended([&] {
    buildChart();
    updateColors();
    // Null when no histograms are to be shown; then nothing is installed for them.
    if (RyHistogramHandler* const handler = histograms_->getShownHandler())
      handler->installHistograms();
    dateLineHandler_->installDateLines();
    showAllGrids(*this);
    // The diagram is built in full even if it is switched off, and hidden only at the end.
    if (!getLayoutAttributesData().getBarDiagramVisibleFlag()) areas_->hideDiagram();
  });
}

void RyBarChart::createHandlers(KlBAIniFile& ini) {
  // Stores each handler in its member before it reads its settings, so that it can already be
  // reached through the chart while it reads. The handler's type follows from the pointer that is
  // passed in. A handler that asks for another one while reading must come after it in this list.
  const auto create = [&]<class Handler>(std::unique_ptr<Handler>& handler, auto& owner) {
    handler = std::make_unique<Handler>(owner);
    handler->readSettings(ini);
  };
  create(groupHandler_, *this);
  create(tableHandler_, *this);
  create(timeScaleHandler_, getGlobalDataHolder());
  create(dateLineHandler_, *this);
  create(layerHandler_, getProject());
  // Not made by `create`, because `ChartHistograms` owns this handler and decides whether there is
  // one.
  histograms_->ensureHistogramHandler(ini);
  create(linkAppearances_, getGlobalDataHolder());
  create(consistencyHandler_, *this);
}

// The rows come before the tables, and the sections are then put in from left to right, with the
// time scales between the two tables.
void RyBarChart::buildChart() {
  decoration().createHighlights();
  rows_->buildDiagramRows();
  tableHandler_->createTableSection(RyTablePosition::left);
  areas_->installTimeScales();
  tableHandler_->createTableSection(RyTablePosition::right);
  layers_->applyOverlapLayer();
}

void RyBarChart::updateColors() {
  decoration().updateColors();
  links().updateColors();
}

// Needs the handlers, so it can't be called before `createChart`.
void RyBarChart::writeSettings(KlBAIniFile& ini) {
  timeScaleHandler_->writeSettings(ini);
  groupHandler_->writeSettings(ini);
  layerHandler_->writeSettings(ini);
  tableHandler_->writeSettings(ini);
  dateLineHandler_->writeSettings(ini);
  histograms_->writeSettings(ini);
  linkAppearances_->writeSettings(ini);
}

// The check matters during destruction: `histograms_` is reset while other members still live, and
// they get null here instead of reaching into a missing object.
RyHistogramHandler* RyBarChart::getHistogramHandler() const {
  return histograms_ ? histograms_->getHandler() : nullptr;
}

// Sequences that span the members

void RyBarChart::update() {
  // If the request is deferred, nothing is done now. Otherwise the work below runs in a suspension
  // of its own.
  if (updates().defer(Update::chart)) return;
  updates().whileSuspended([&] {
    // The tables, layers and groups are renewed before the rows are topped up, and the heights of
    // the panes come last, as they depend on the rows.
    for (const RyTablePosition side : kTablePositions) tableHandler_->fillTable(side);
    layers_->updateLayers();
    renewRowsOfAllLevels(*groupHandler_);
    rows_->topUpRows();
    updates().updatePanes(PaneUpdate::heights);
  });
}

void RyBarChart::setDataFilter(Text name, ManualSelection manual) {
  // The held-back call keeps copies of its arguments, so it doesn't depend on the caller's. It
  // enters this method again from the top, and everything below is decided by the state at that
  // time.
  if (decisions().holdBack([=, this] { setDataFilter(name, manual); })) return;
  const bool isNone = name.empty() && manual == ManualSelection::off;
  // Only removing a filter that isn't there is skipped. Setting the same filter again goes
  // through, which lets a manual selection take in what is selected now.
  if (isNone && !nodes().isFiltered()) return;
  nodes().setFilter(std::move(name), manual);
  // Exchanging just the affected rows is tried first; the full layout is the fallback when that
  // isn't possible.
  if (!exchangeFilteredRows(*this)) relayoutAllNodes(*this);
}

RyBarGroupingState RyBarChart::getGroupingState() const {
  // There is no handler before `createHandlers`, nor once the destructor has released it.
  return groupHandler_ ? groupHandler_->getCurrentState() : RyBarGroupingState::none;
}

RyBarGroupingState RyBarChart::switchGroupingState(RyBarGroupingState state, bool force) {
  const RyBarGroupingState before = getGroupingState();
  // The question whether to wait comes before the comparison, so a request for the present state
  // can be held back too. In that case the result is the state that still holds, not the one asked
  // for.
  if (decisions().holdBack([=, this] { switchGroupingState(state, force); }) ||
      (state == before && !force))
    return before;
  updates().whileSuspended([&] {
    startSelection(*this);
    // Saved states of the old grouping are dropped before the new one is set up, except for
    // persistent ones.
    groupHandler_->tree().savedStates().forgetUnlessPersistent();
    if (state != RyBarGroupingState::none) {
      // The state is set first, since the levels are activated for the state in force.
      groupHandler_->setState(state);
      groupHandler_->activateLevels();
    } else {
      // Remembered only when grouping really ends. Going from `hierarchy` to `grouping` and then
      // to `none` leaves `grouping` here, and a forced switch from `none` to `none` keeps the
      // older value.
      if (before != RyBarGroupingState::none) lastActiveState_ = before;
      groupHandler_->ungroup({.endGrouping = true});
    }
    // Needed on both paths, after the groups have been built or dissolved.
    relayoutAllNodes(*this);
    // In an outline, parents have no dates of their own.
    changes().allChanged(Shared::net);
  });
  return before;
}

bool RyBarChart::isChartDataTable(int table) const {
  const RyParameterData& parameters = getParameterData();
  // A table for groups counts only while an active level uses it, so the answer can change with
  // the grouping. The main data and the relations count in every state.
  return groupHandler_->findActiveLevelForTable(table) ||
         table == parameters.getDataTableYcDCIndex(TableKind::mainData) ||
         table == parameters.getDataTableYcDCIndex(TableKind::relation);
}

}  // namespace app
