#pragma once

#include <exception>
#include <memory>
#include <optional>
#include <set>
#include <variant>
#include <vector>

#include "app/views/panes.h"
#include "app/views/view.h"
#include "app/views/view_component.h"
#include "app/views/view_place.h"

namespace app {

class RyBarChart;
class RyLogicNode;
class RyAdditionalView;
class RyWorldView;

// Which panes scroll together: sideways all that follow the time and those of one table, and up and
// down those beside the diagram or beside the histograms. None for one that stays.
bool followsTime(RyBarChartComponent component);
RyTablePosition tableOf(RyBarChartComponent component);
RyBarChartComponent verticalLeaderOf(RyBarChartComponent component);

// The engine cannot paint, and has told why in a message.
struct PaintingFailed : std::exception {};

// Shows a Gantt chart in panes, one for each of its components. The panes are laid out when
// somebody needs them, so that a change of the chart costs the view nothing.
//
//   pane_layout.h    where the panes go          scrolling.h      dates and nodes into sight
//   panes.h          what the chart asks of them view_place.h     where somebody looks
//   picture.h        all of it as a bitmap
//   pointing.h       what lies at a pixel        world/           the world view
class RyBarView : public RyView {
 public:
  explicit RyBarView(RyGlobalDataHolder& holder);
  ~RyBarView() override;

  // The view must let go of the chart before that ends.
  void showChart(RyBarChart& chart);
  void releaseChart();
  RyBarChart& getChart() const { return *chart_; }

  // The only ways to change the panes. The zoom counts in 1/kFullZoom.
  void resizePanes(PixelSize picture);
  void zoomPanes(int32_t zoom);
  // Goes there in these directions, as far as the limits allow, and stays there when the chart
  // grows or shrinks. Until somebody scrolls that way again, the view returns there once a filter
  // is lifted, and once the groups are unfolded that have been folded since.
  void scrollPanes(const ScrollPosition& position, ScrollDirections directions);
  // Several people can look in turn.
  using Place = ViewPlace;
  const ViewPlace& getPlace() const { return place_; }
  void returnTo(ViewPlace place);
  // A group is its node, a note its name, and an empty name stands for all curves.
  using MarkedObject = std::variant<const RyLogicNode*, Text>;
  // How often a program has chosen the date or the row for all of them, and what it has marked, or
  // taken a mark from.
  struct Leads {
    int toDates = 0;
    int toRows = 0;
    std::set<MarkedObject> marked = {};
  };
  Leads& leads() { return leads_; }
  void takeOver(const RyBarView& former, const SameNodes& same);
  // So many pixels of a picture for each of the view's own, in which all else is counted.
  void setPixelRatio(double ratio) { pixelRatio_ = ratio; }
  double getPixelRatio() const { return pixelRatio_; }
  void setAdditionalDiagramHeight(std::optional<int> pixels);  // see PaneWishes
  std::optional<int> getAdditionalDiagramHeight() const { return additionalHeight_; }

  // World view and legend are shown while their settings say so, and only where somebody has a use
  // for them.
  void offerAdditionalViews();
  bool offersAdditionalViews() const { return offersAdditionalViews_; }

  void handlePaneUpdate(PaneUpdate) override { stale_ = true; }
  virtual void editTimeScales() {}  // lets the user do that
  bool groupNodes(bool on) override;

  // All of these bring the layout up to date.
  PixelSize getPictureSize();   // smaller than was asked for where it adapts to the chart
  PixelArea getPaneArea();      // of all panes; the picture, unless something is docked beside them
  PixelSize getPaneRoom();      // that was asked for them
  RyWorldView* getWorldView();  // null unless it is shown
  // Those that are shown, the topmost one last.
  const std::vector<std::unique_ptr<RyAdditionalView>>& getAdditionalViews();
  RyAdditionalView* getAdditionalView(AdditionalViewType type);  // null unless it is shown
  RyAdditionalView* getAdditionalView(Point pixel);              // whose window is there; or null
  int32_t getZoom();
  PixelScale getPixelScale();  // at that zoom
  const RyViewComponent& getViewComponent(RyBarChartComponent component);
  RyBarChartComponent getViewComponent(Point pixel);  // None beside them, or under another view
  // The diagram, or where that has no pane the histograms.
  RyBarChartComponent getTimeComponent();
  // All that a component covers in the chart, and what its pane shows; nothing without a pane.
  std::optional<WorldArea> getComponentArea(RyBarChartComponent component);
  std::optional<WorldArea> getVisibleArea(RyBarChartComponent component);

  // Draws the panes into a device context of the picture's size. Throws PaintingFailed.
  void paintPanes(int64_t deviceContext);

 private:
  void takeChartFromPaper();
  void layOutIfStale();
  void provideAdditionalViews();
  void fillTimePane(const ChartSurvey& before, int32_t endOfContents);
  void showPanes();
  void makeRowsInSight();
  void makeRowsInSight(RyBarChartComponent table);
  bool isPlaceKnown() const;
  void followTimeRange();
  void followChart();
  bool followScale();
  void followSearch(bool choosesOthers);
  bool returnsByUnfolding(const RyLogicNode* toggled);
  int32_t heightOfDiagram() const;
  ViewPlace::RowChoice getRowChoice() const;
  ChartSurvey getWindow() const;
  void notePlace();
  void noteMiddle();
  ScrollPosition withinReach(ScrollPosition position) const;
  RyBarChartComponent getTimePane() const;
  Point originOf(RyBarChartComponent component) const {
    return originOf(component, place_.position);
  }
  Point originOf(RyBarChartComponent component, const ScrollPosition& position) const;
  int32_t histogramTop(const ScrollPosition& position, int32_t start, int32_t heightInView) const;
  WorldArea areaShownFrom(Point origin, RyBarChartComponent component) const;

  RyBarChart* chart_ = nullptr;
  PixelSize size_{1200, 600};
  double pixelRatio_ = 1;
  PixelScale unzoomed_;
  ViewPlace place_;
  Leads leads_;
  std::optional<int> additionalHeight_;
  bool offersAdditionalViews_ = false;
  bool painted_ = false;

  bool stale_ = true;
  ChartSurvey survey_{};
  PixelSize room_;  // for the panes
  int32_t zoom_ = kFullZoom;
  PaneLayout layout_;
  std::unique_ptr<GfView> parentView_;
  PerComponent<RyViewComponent> components_{};
  std::vector<std::unique_ptr<RyAdditionalView>> additionalViews_;
};

}  // namespace app
