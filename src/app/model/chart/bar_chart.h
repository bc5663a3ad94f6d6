#pragma once

#include <memory>

#include "app/chart_types.h"
#include "app/engine_names.h"
#include "app/model/chart/chart_state.h"

namespace app {

class ChartAreas;
class ChartDecoration;
class ChartHistograms;
class ChartLinks;
class ChartView;
class Components;
class Decisions;
class DiagramEnd;
class DiagramRows;
class Emphasis;
class KlBAIniFile;
class MarkedField;
class NodeChanges;
class NodeCollections;
class NodeDates;
class NodeLayers;
class NodePlacement;
class RyClient;
class RyConsistencyHandler;
class RyDateLineHandler;
class RyFormatsHighlights;
class RyGlobalDataHolder;
class RyGroupHandler;
class RyHistogramHandler;
class RyInterface;
class RyLayerHandler;
class RyLayoutAttributesData;
class RyLinkAppearanceHandler;
class RyMultiProject;
class RyParameterData;
class RyTableHandler;
class RyTimeScaleHandler;
class Selection;
class TimeRange;
class UpdateSuspension;
struct EngineContext;

// The model of a document's Gantt chart. It owns the engine's chart, and members that each look
// after one topic: their headers say what they do. `createChart` builds it from the configuration;
// from then on it follows the document's records and the changes of its handlers' elements.
//
// What needs no state of its own stands in free functions: see nodes/arrangement.h for the layout
// of all nodes, nodes/applicability.h, raster/grids.h and raster/chart_sizes.h.
class RyBarChart {
 public:
  explicit RyBarChart(RyMultiProject& project);
  ~RyBarChart();
  RyBarChart(const RyBarChart&) = delete;
  RyBarChart& operator=(const RyBarChart&) = delete;

  // Lets the handlers read, lays the raster, and installs tables, scale, histograms and grids. The
  // handlers can be asked for from then on, and by each other in the order in which they stand
  // here.
  void createChart(KlBAIniFile& ini);

  UpdateSuspension& updates() const { return *updates_; }
  Decisions& decisions() const { return *decisions_; }
  NodeCollections& nodes() const { return *nodes_; }
  Selection& selection() const { return *selection_; }
  MarkedField& markedField() const { return *markedField_; }
  ChartLinks& links() const { return *links_; }
  ChartDecoration& decoration() const { return *decoration_; }
  Components& components() const { return *components_; }
  DiagramRows& rows() const { return *rows_; }
  ChartAreas& areas() const { return *areas_; }
  ChartHistograms& histograms() const { return *histograms_; }
  NodePlacement& placement() const { return *placement_; }
  NodeChanges& changes() const { return *changes_; }
  NodeLayers& layers() const { return *layers_; }
  NodeDates& dates() const { return *dates_; }
  TimeRange& timeRange() const { return *timeRange_; }
  DiagramEnd& diagramEnd() const { return *diagramEnd_; }
  Emphasis& emphasis() const { return *emphasis_; }
  ChartState& state() { return state_; }
  const ChartState& state() const { return state_; }
  const LifeToken& lifeToken() const { return life_; }

  RyGroupHandler& getGroupHandler() const { return *groupHandler_; }
  RyTableHandler& getTableHandler() const { return *tableHandler_; }
  RyTimeScaleHandler& getTimeScaleHandler() const { return *timeScaleHandler_; }
  RyDateLineHandler& getDateLineHandler() const { return *dateLineHandler_; }
  RyLayerHandler& getLayerHandler() const { return *layerHandler_; }
  RyHistogramHandler* getHistogramHandler() const;  // null until histograms are switched on
  RyLinkAppearanceHandler& getLinkAppearanceHandler() const { return *linkAppearances_; }
  RyConsistencyHandler& getConsistencyHandler() const { return *consistencyHandler_; }

  GfChart& getGfChart() const { return *gfChart_; }

  // Of the document and its holder.
  RyMultiProject& getProject() const { return project_; }
  GfProject& getGfProject() const;
  RyGlobalDataHolder& getGlobalDataHolder() const;
  RyClient& getClient() const;
  ChartView* getView() const;  // null without one
  RyLayoutAttributesData& getLayoutAttributesData() const;
  RyParameterData& getParameterData() const;
  RyInterface& getInterface() const;
  RyFormatsHighlights& getFormatsHighlights() const;
  EngineContext context();

  // `none` also while there is no group handler.
  RyBarGroupingState getGroupingState() const;
  bool isGrouped() const { return getGroupingState() != RyBarGroupingState::none; }
  bool isOutline() const { return getGroupingState() == RyBarGroupingState::hierarchy; }
  bool isGroupedByLevels() const { return getGroupingState() == RyBarGroupingState::grouping; }
  // What was on before grouping was last switched off.
  RyBarGroupingState getLastActiveState() const { return lastActiveState_; }
  // Lays all nodes out in that way, and answers the former state. Only with `force` is the present
  // state built anew.
  RyBarGroupingState switchGroupingState(RyBarGroupingState state, bool force = false);

  // Brings tables, layers, groups and rows up to date with the configuration and the records.
  void update();
  // Shows the nodes that pass the filter of this name, or with a manual selection those that are
  // selected now. With neither it shows all; with a name that no filter has, none.
  void setDataFilter(Text name, ManualSelection manual = ManualSelection::off);
  void writeSettings(KlBAIniFile& ini);
  // Takes over colours, lines and link options from the master settings and graphic attributes.
  void updateColors();

  // Whether the records of the table with this data-container index become nodes, links or groups.
  bool isChartDataTable(int table) const;

 private:
  void createHandlers(KlBAIniFile& ini);
  void buildChart();

  RyMultiProject& project_;
  ChartState state_;
  LifeToken life_;
  RyBarGroupingState lastActiveState_ = RyBarGroupingState::none;

  std::unique_ptr<GfChart> gfChart_;
  std::unique_ptr<UpdateSuspension> updates_;
  std::unique_ptr<Decisions> decisions_;
  std::unique_ptr<Components> components_;
  std::unique_ptr<DiagramRows> rows_;
  std::unique_ptr<ChartAreas> areas_;
  std::unique_ptr<ChartHistograms> histograms_;
  std::unique_ptr<NodePlacement> placement_;
  std::unique_ptr<NodeChanges> changes_;
  std::unique_ptr<NodeLayers> layers_;
  std::unique_ptr<NodeDates> dates_;
  std::unique_ptr<TimeRange> timeRange_;
  std::unique_ptr<DiagramEnd> diagramEnd_;
  std::unique_ptr<Emphasis> emphasis_;
  std::unique_ptr<ChartDecoration> decoration_;
  std::unique_ptr<NodeCollections> nodes_;
  std::unique_ptr<MarkedField> markedField_;
  std::unique_ptr<Selection> selection_;
  std::unique_ptr<ChartLinks> links_;

  std::unique_ptr<RyGroupHandler> groupHandler_;
  std::unique_ptr<RyTableHandler> tableHandler_;
  std::unique_ptr<RyTimeScaleHandler> timeScaleHandler_;
  std::unique_ptr<RyDateLineHandler> dateLineHandler_;
  std::unique_ptr<RyLayerHandler> layerHandler_;
  std::unique_ptr<RyLinkAppearanceHandler> linkAppearances_;
  std::unique_ptr<RyConsistencyHandler> consistencyHandler_;
};

}  // namespace app
