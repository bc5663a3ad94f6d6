#pragma once

#include <memory>

#include "app/chart_types.h"
#include "app/engine_names.h"

namespace app {

class ChartDecoration;
class ChartLinks;
class ChartView;
class KlBAIniFile;
class MarkedField;
class NodeCollections;
class RyBarChart;
class RyClient;
class RyFormatsHighlights;
class RyGlobalDataHolder;
class RyInterface;
class RyLayoutAttributesData;
class RyLinkAppearanceHandler;
class RyMultiProject;
class RyParameterData;
class Selection;
class UpdateSuspension;
struct EngineContext;

enum class OutputMode { screen, printing, alternate };

// What a chart is in the middle of. Set a flag with a guard:
//
//   const Restore loading(chart.state().loading, true);
struct ChartState {
  bool loading = false;  // a whole set of nodes is built in: single ones get no rows and no curves
  bool arranging = false;  // all nodes are laid out anew
  bool resetting = false;
  bool destroying = false;
  OutputMode outputMode = OutputMode::screen;  // off the screen, the view hears of no new sizes
};

enum class ManualSelection { off, on };

// The model of one chart of a document: what all kinds of chart have. It owns the engine's chart,
// and members that each look after one topic. Their headers say what they do.
class RyChart {
 public:
  virtual ~RyChart();
  RyChart(const RyChart&) = delete;
  RyChart& operator=(const RyChart&) = delete;

  // The Gantt chart is the only kind there is.
  virtual RyBarChart& bar() = 0;

  UpdateSuspension& updates() const { return *updates_; }
  NodeCollections& nodes() const { return *nodes_; }
  Selection& selection() const { return *selection_; }
  MarkedField& markedField() const { return *markedField_; }
  ChartLinks& links() const { return *links_; }
  ChartDecoration& decoration() const { return *decoration_; }
  ChartState& state() { return state_; }
  const ChartState& state() const { return state_; }

  GfChart& getGfChart() const { return *gfChart_; }
  RyLinkAppearanceHandler& getLinkAppearanceHandler() const { return *linkAppearances_; }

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

  // Brings tables, layers, groups and rows up to date with the configuration and the records.
  virtual void update() = 0;
  // Shows the nodes that pass the filter of this name, or with a manual selection those that are
  // selected now. With neither it shows all; with a name that no filter has, none.
  virtual void setDataFilter(Text name, ManualSelection manual = ManualSelection::off) = 0;
  virtual void writeSettings(KlBAIniFile& ini);

  const LifeToken& lifeToken() const { return life_; }

 protected:
  explicit RyChart(RyMultiProject& project);
  // The members work on the whole chart, so that begins and ends them.
  void createMembers();
  void createLinkAppearanceHandler(KlBAIniFile& ini);
  void destroyMembers();

 private:
  RyMultiProject& project_;
  ChartState state_;
  LifeToken life_;
  std::unique_ptr<GfChart> gfChart_;
  std::unique_ptr<UpdateSuspension> updates_;
  std::unique_ptr<ChartDecoration> decoration_;
  std::unique_ptr<NodeCollections> nodes_;
  std::unique_ptr<MarkedField> markedField_;
  std::unique_ptr<Selection> selection_;
  std::unique_ptr<ChartLinks> links_;
  std::unique_ptr<RyLinkAppearanceHandler> linkAppearances_;
};

}  // namespace app
