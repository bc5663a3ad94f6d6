#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "canvas/painter.h"
#include "engine/core/chart/row_index.h"
#include "engine/core/geometry.h"
#include "engine/core/output/free_places.h"
#include "engine/core/output/page_layout.h"
#include "vocabulary/chart_kinds.h"

namespace engine {

class Pagination;
class Route;
class YcBand;
class YcChart;
class YcChartView;
class YcGraphObject;
class YcPortConnector;
struct PageStretch;

enum class PageResult { painted, skipped, failed };

// What the current page shows of the bands between the repeated edges.
struct PageWindow {
  PerAxis<Span> content;  // where they lie in the whole chart
  PerAxis<Span> body;     // where they lie on the page
};

// Prints, exports or previews a chart, page by page:
//
//   beginOutput(layout)   makes the canvas, finds the zoom and counts the pages
//   paintPage(view, n)    moves the view to that page, or hides the bands of the others, and paints
//   endOutput()           gives the chart back as it was
//
// A failure leaves a status, of which the first one counts. Bar charts and parent charts have
// outputs of their own kinds.
class ChartOutput {
 public:
  explicit ChartOutput(YcChart& chart);
  virtual ~ChartOutput();
  ChartOutput(const ChartOutput&) = delete;
  ChartOutput& operator=(const ChartOutput&) = delete;

  // Ends an output that is active. The new one works with a copy of the layout, and starts anew
  // when that changes.
  bool beginOutput(YcPageLayout& layout);
  void endOutput();
  virtual void restartOutput(YcPageLayout& layout);  // if one is active
  // With the chart's own page layout, unless an output is active.
  bool ensureOutput();
  bool isActive() const;

  // Begins an output and prints the pages of these ranges, without any those that the layout
  // chooses. The result is that of a command; the output stays active unless it failed.
  int printChart(YcPageLayout& layout, std::optional<std::span<const PageRange>> ranges = {});
  PageResult paintPage(YcChartView& view, int32_t page);

  OutputStatus getStatus() const { return status_; }
  const KlString& getStatusText() const { return statusText_; }
  // Keeps the first failure; answers false.
  bool setOutputError(OutputStatus status, const KlString& text);

  // Of the active output; null or 0 without one, and the settings of the chart's page layout.
  KlCanvas* getCanvas() const { return canvas_.get(); }
  const PageSettings& settings() const;
  // Without pages, one picture holds the whole chart, and most of the settings don't count.
  bool hasPages() const;
  // A picture that is drawn stripe by stripe, as it may be too large for the memory.
  bool hasStripes() const;
  virtual bool showsDiagram() const { return true; }
  PerAxis<int32_t> getPages() const { return pages_; }  // down and across
  int32_t getPageCount() const;
  int32_t getCurrentPage() const { return currentPage_; }  // from 1, row by row
  PerAxis<int32_t> getPagePlace() const;                   // its row and its column, from 1
  // Only where pages end between bands: also the places of its rows in the raster.
  const std::optional<PageWindow>& getPageWindow() const { return window_; }
  std::optional<RowRange> getPageRows() const;
  bool isAligned() const { return aligned_; }  // the chart was moved in both directions
  // These begin an output; 0 when that fails.
  double getOutputZoom();
  int32_t getOutputWidth();  // of the chart, as its first page has it

  // Pages beside each other show the same table, which a document holds once for all of them.
  // `drawRows` then draws only that, and `drawRest` the bands without it; without such a document,
  // it draws all.
  void drawWithSharedTable(const std::function<void()>& drawRows,
                           const std::function<void()>& drawRest);
  bool isToBeDrawn(const YcGraphObject& object) const;  // at the moment
  // By a text that names the page: the others have another one.
  void noteTextOfPage() { tableNamesPage_ |= contents_ == Contents::table; }

  // What each page repeats at the sides of the chart, and the room between them.
  const SizeWd& getInnerPageSize() const { return innerPage_; }

  // The x at which a table is cut off because it has the width of its view; texts end there.
  virtual std::optional<int32_t> getTableCut() const { return {}; }

  std::optional<FreePlaces::Place> getPlaceOnPage(const YcFreeRectOC& container) const;
  // For objects that lie across the bands of several pages: where a band, a port or the reference
  // point of a container would be if the bands of the other pages were still there.
  std::optional<Span> getSavedBandPosition(const YcBand& band) const;
  virtual std::optional<PointWd> getSavedPosition(const KlObject& /*object*/) const { return {}; }
  virtual std::optional<Route> getSavedRoute(const YcPortConnector& link) const;
  // The part of the page that such objects may draw on; nothing when they need no clip.
  virtual std::optional<RectWd> getPageClip() const;
  // Clips to it and answers the clip to restore; null without one.
  KlPainter::Clip applyPageClip(KlPainter& painter) const;
  // What padding bands have moved the diagram to the right and down, and what lies between them.
  PointWd getPadding() const;
  RectWd getUnpaddedArea() const;

 protected:
  friend class ParentOutput;

  // The share of the kinds of chart, in the order of the calls. The first one changes the copy of
  // the layout; the second one the chart, until the last one.
  virtual void adaptSettings(PageSettings& settings);
  virtual void adjustForOutput() {}
  virtual bool calcOutputPages();
  virtual void measureEdges();
  virtual void beforeZoomToFit() {}
  virtual bool refreshAfterZoom() { return true; }
  virtual std::optional<double> afterZoomToFit(std::optional<double> zoom) { return zoom; }
  virtual bool checkPageSpace();
  // Of pages that end between bands.
  virtual int32_t countColumnPages(bool honoursBreaks);
  virtual std::optional<PageStretch> showColumnPage(int32_t column);
  virtual std::vector<int32_t> getPageEdges(Axis axis) const;  // while all is shown
  virtual void layOutPage();
  virtual void restoreAfterOutput() {}

  YcChart& chart() const { return chart_; }
  // Picture files without pages take nothing from a layout but their name, size and section.
  bool usesPageSettings() const;
  bool cutsAtBands() const { return pagination_ != nullptr; }
  Pagination& pagination() const { return *pagination_; }
  PointWd getPageOffset() const { return pageOffset_; }
  void setOutputZoom(double zoom);
  bool countPages();
  // The largest zoom between two, in 1/10000, at which the pages suffice.
  static constexpr int32_t kZoomSteps = 10000;
  std::optional<double> findZoomForPages(int32_t least, int32_t most);

  PerAxis<int32_t> pages_;
  Sides<int32_t> strips_;

 private:
  void takeLayout(YcPageLayout& layout);
  bool openCanvas();
  bool startRun(bool newDocument);
  void finishRun(Pagination* pagination);

  bool zoomToFit();
  bool fitsAtZoom(double zoom);
  void countTiles();
  bool checkPagesForBorderBoxes(PerAxis<int32_t> pages);
  bool checkBandsFit(PerAxis<int32_t> pages);

  int printPages(std::optional<std::span<const PageRange>> ranges);
  bool reportOutputProgress(int32_t page, int32_t pageCount);
  PageResult paintCurrentPage(YcChartView& view);
  void prepareView(YcChartView& view);
  void measureTiles(const RectWd& page);
  bool isPageEmpty(const RectWd& page) const;
  void setLinkMarkingsHidden(bool hidden);

  std::optional<PageStretch> layOutColumns();  // of the current page
  void alignPage(KlCanvas& shown);
  PointWd alignByBands();
  void setPadding(BorderSide side, int32_t width);
  void removePadding();

  YcChart& chart_;
  OutputStatus status_ = OutputStatus::ok;
  KlString statusText_;
  int failure_ = 0;  // the result code of the page that failed last

  Ref<YcPageLayout> layout_;  // as it was given
  Ref<YcPageLayout> work_;    // the copy
  Ref<KlCanvas> canvas_;
  std::unique_ptr<Pagination> pagination_;
  std::optional<PerAxis<bool>> honoursBreaks_;  // the marks of bands; decided by the first count
  SizeWd innerPage_;
  bool linkMarkingsHidden_ = false;

  int32_t currentPage_ = 0;
  std::optional<PageWindow> window_;
  PointWd pageOffset_;
  Sides<Ref<YcBand>> padding_;
  std::optional<FreePlaces> freePlaces_;
  PageEdges pageEdges_;  // for those
  std::string nameOfTable(RowRange rows, const RectWd& page) const;
  enum class Contents : uint8_t { all, table, allButTable };
  Contents contents_ = Contents::all;
  bool tableNamesPage_ = false;
  bool aligned_ = false;
};

// A length for a message: "12.500000 mm".
KlString millimetres(int64_t length);
// The complaint, the room that there is, ", needed <what>: " and what is needed.
KlString misfitText(const KlString& complaint, int64_t room, const KlString& what, int64_t needed);

}  // namespace engine
