#pragma once

#include <optional>
#include <unordered_map>
#include <vector>

#include "engine/core/output/chart_output.h"
#include "engine/core/output/table_columns.h"
#include "engine/links/connector_route.h"
#include "engine/raster/bands/time_band.h"
#include "foundation/core/time_unit.h"

namespace engine {

class YcBarChart;

// The output of a Gantt chart. It may leave out columns and times, stretch the time scale over the
// pages and pack the rows anew for that scale. Where every page repeats table and scale, each shows
// a part of the time band: what lies beyond keeps its place, so bars, links and texts go on from
// page to page.
class BarOutput : public ChartOutput {
 public:
  explicit BarOutput(YcBarChart& chart);
  ~BarOutput() override;

  // For pictures that take nothing from a page layout. A change ends the active output.
  void setOwnPrintsDiagram(bool prints);
  void setOwnTableColumns(int32_t count);

  // Of the time band, whatever part of it is printed; 0 without one.
  Seconds getPrintStartTime() const;
  Seconds getPrintEndTime() const;

  bool showsDiagram() const override { return scale_.isShown; }
  std::optional<int32_t> getTableCut() const override { return table_.getCut(); }
  std::optional<PointWd> getSavedPosition(const KlObject& object) const override;
  std::optional<Route> getSavedRoute(const YcPortConnector& link) const override;
  std::optional<RectWd> getPageClip() const override;

 protected:
  void adaptSettings(PageSettings& settings) override;
  void adjustForOutput() override;
  bool calcOutputPages() override;
  void measureEdges() override;
  void beforeZoomToFit() override;
  bool refreshAfterZoom() override;
  std::optional<double> afterZoomToFit(std::optional<double> zoom) override;
  bool checkPageSpace() override;
  int32_t countColumnPages(bool honoursBreaks) override;
  std::optional<PageStretch> showColumnPage(int32_t column) override;
  std::vector<int32_t> getPageEdges(Axis axis) const override;
  void layOutPage() override;
  void restoreAfterOutput() override;

 private:
  struct SavedPoint {
    Ref<KlObject> object;
    PointWd point;
  };
  struct SavedRoute {
    Ref<YcPortConnector> link;
    Route route;
  };

  void chooseContents();
  void chooseTableColumns();
  void fitAxisToScale();
  void chooseTimes();
  void measurePrintedPart();
  void showPrintedPart();  // on whichever pages
  bool hasFittedScale() const;
  bool wantsFittedScale() const;
  int32_t getTimeScaleTargetWidth() const;
  int32_t widthOfPages(int32_t pages) const;
  void restoreTimeScale(YcTimeBand::ExactPlaces places);
  bool adjustTimeScale(int32_t width);
  bool relayLinks();
  bool reoptimizeRowBands(int32_t pagesAcross);
  bool repackRows();
  bool checkRowsFit();
  void recordPositions();
  void recordRoutes();

  YcBarChart& bars_;
  bool ownPrintsDiagram_ = true;
  int32_t ownTableColumns_ = -1;

  // What one output finds out about the time scale. The next one begins anew.
  struct PrintedScale {
    Ref<YcTimeBand> band;  // null without a complete one
    bool isShown = true;
    Seconds start = 0;
    Seconds end = 0;
    Span printed;              // the part of the band from one to the other
    YcTimeBand::Times axis{};  // before the output, which has its own ends where that is better
    // Before the axis was scaled:
    std::vector<double> sectionWidths;
    int32_t wholeWidth = 0;
    int32_t printedWidth = 0;
  };

  TableColumns table_;
  int32_t tableWidth_ = 0;  // on both sides of the scale
  PrintedScale scale_;

  bool repacksInSearch_ = false;
  double packedAtZoom_ = 0;  // 0: they are packed as for the screen
  std::unordered_map<const KlObject*, SavedPoint> savedPositions_;
  std::optional<std::unordered_map<const YcPortConnector*, SavedRoute>> savedRoutes_;
};

}  // namespace engine
