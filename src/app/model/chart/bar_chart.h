#pragma once

#include <memory>

#include "app/model/chart/chart.h"

namespace app {

class ChartAreas;
class ChartHistograms;
class Components;
class DiagramEnd;
class DiagramRows;
class Emphasis;
class NodeChanges;
class NodeDates;
class NodeLayers;
class NodePlacement;
class RyConsistencyHandler;
class RyDateLineHandler;
class RyGroupHandler;
class RyHistogramHandler;
class RyLayerHandler;
class RyTableHandler;
class RyTimeScaleHandler;
class TimeRange;

// The model of the Gantt chart. `createChart` builds it from the configuration; from then on it
// follows the document's records and the changes of its handlers' elements.
//
// What needs no state of its own stands in free functions: see nodes/arrangement.h for the layout
// of all nodes, nodes/applicability.h, raster/grids.h and raster/chart_sizes.h.
class RyBarChart : public RyChart {
 public:
  explicit RyBarChart(RyMultiProject& project);
  ~RyBarChart() override;

  // Lets the handlers read, lays the raster, and installs tables, scale, histograms and grids. The
  // handlers can be asked for from then on, and by each other in the order in which they stand
  // here.
  void createChart(KlBAIniFile& ini);

  RyBarChart& bar() override { return *this; }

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

  RyGroupHandler& getGroupHandler() const { return *groupHandler_; }
  RyTableHandler& getTableHandler() const { return *tableHandler_; }
  RyTimeScaleHandler& getTimeScaleHandler() const { return *timeScaleHandler_; }
  RyDateLineHandler& getDateLineHandler() const { return *dateLineHandler_; }
  RyLayerHandler& getLayerHandler() const { return *layerHandler_; }
  RyHistogramHandler* getHistogramHandler() const;  // null until histograms are switched on
  RyConsistencyHandler& getConsistencyHandler() const { return *consistencyHandler_; }

  // `none` also while there is no group handler.
  RyBarGroupingState getGroupingState() const;
  bool isGrouped() const { return getGroupingState() != RyBarGroupingState::none; }
  // What was on before grouping was last switched off.
  RyBarGroupingState getLastActiveState() const { return lastActiveState_; }
  // Lays all nodes out in that way, and answers the former state. Only with `force` is the present
  // state built anew.
  RyBarGroupingState switchGroupingState(RyBarGroupingState state, bool force = false);

  void update() override;
  void setDataFilter(Text name, ManualSelection manual = ManualSelection::off) override;
  void writeSettings(KlBAIniFile& ini) override;
  // Takes over colours, lines and link options from the master settings and graphic attributes.
  void updateColors();

  // Whether the records of the table with this data-container index become nodes, links or groups.
  bool isChartDataTable(int table) const;

 private:
  void createHandlers(KlBAIniFile& ini);
  void buildChart();

  RyBarGroupingState lastActiveState_ = RyBarGroupingState::none;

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

  std::unique_ptr<RyGroupHandler> groupHandler_;
  std::unique_ptr<RyTableHandler> tableHandler_;
  std::unique_ptr<RyTimeScaleHandler> timeScaleHandler_;
  std::unique_ptr<RyDateLineHandler> dateLineHandler_;
  std::unique_ptr<RyLayerHandler> layerHandler_;
  std::unique_ptr<RyConsistencyHandler> consistencyHandler_;
};

}  // namespace app
