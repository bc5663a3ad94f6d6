#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "canvas/painter.h"
#include "engine/core/geometry.h"
#include "engine/core/output/page_layout.h"
#include "vocabulary/chart_kinds.h"

namespace engine {

class FreeObjectShift;
class YcBand;
class YcChart;
class YcView;

// A paint call may be one of several that share a page.
enum class PageMode { whole, opens, closes, inside };
enum class PageResult { painted, skipped, failed };

// What the current page shows of the bands between the repeated edges.
struct PageWindow {
  PerAxis<Span> content;  // where they lay when the output began
  PerAxis<Span> body;     // where they lie on the page
};

// Prints, exports or previews a chart, page by page:
//
//   beginOutput(layout)   makes the canvas, finds the zoom and counts the pages
//   paintPage(view, n)    hides the bands of other pages and paints
//   endOutput()           gives the chart back as it was
//
// printChart does all three. A failure leaves a status, of which the first one counts. The kinds of
// chart derive from it to take part.
class ChartOutput {
 public:
  explicit ChartOutput(YcChart& chart);
  virtual ~ChartOutput();
  ChartOutput(const ChartOutput&) = delete;
  ChartOutput& operator=(const ChartOutput&) = delete;

  // The output works with a copy of the layout, and starts anew when that changes.
  virtual bool beginOutput(YcPageLayout& layout);
  virtual void endOutput();  // nothing while none is active
  virtual void restartOutput(YcPageLayout& layout);
  // With the chart's own page layout, unless an output is active.
  bool ensureOutput();
  bool isActive() const;

  // Prints the pages of these ranges, without any those that the layout chooses. The result is that
  // of a command; the output stays active unless it failed.
  int printChart(YcPageLayout& layout, std::optional<std::span<const PageRange>> ranges = {});
  PageResult paintPage(YcView& view, int32_t page);

  OutputStatus getStatus() const { return status_; }
  const KlString& getStatusText() const { return statusText_; }
  // Keeps the first failure; answers false.
  bool setOutputError(OutputStatus status, const KlString& text);

  // Of the active output; null, 0 or the defaults without one.
  KlCanvas* getCanvas() const { return canvas_.get(); }
  const PageSettings& settings() const;
  // Without pages, a picture file holds the whole chart, and most of the settings don't count.
  bool hasPages() const;
  PerAxis<int32_t> getPages() const { return pages_; }  // down and across
  int32_t getPageCount() const;
  int32_t getCurrentPage() const { return currentPage_; }  // from 1, row by row
  PerAxis<int32_t> getPagePlace() const;                   // its row and its column, from 1
  const std::optional<PageWindow>& getPageWindow() const { return window_; }
  bool isAligned() const { return aligned_; }  // the chart was moved in both directions
  // These begin an output when none is active; 0 when that fails.
  double getOutputZoom();
  int32_t getOutputWidth();  // of the chart, as its first page has it

  // What each page repeats at the sides of the chart, and the room between them.
  virtual Sides<int32_t> getStrips() const { return strips_; }
  PerAxis<int32_t> getInnerPageSize() const { return innerPage_; }

  // The x at which a table is cut off because it has the width of its view; texts end there.
  virtual std::optional<int32_t> getTableCut() const { return {}; }

  // For objects that lie across the bands of several pages. Positions are those that an object
  // would have if the earlier pages were still there, before the current one.
  std::optional<Span> getSavedBandPosition(const YcBand& band) const;
  virtual std::optional<PointWd> getSavedPosition(const KlObject& /*object*/) const { return {}; }
  PointWd getPageOffset() const { return pageOffset_; }
  // What padding bands have moved the diagram to the right and down.
  PointWd getPadding() const;
  // The part of the page that they may draw on; nothing when they need no clip.
  virtual std::optional<RectWd> getPageClip() const;
  // Clips to it and answers the clip to restore; null without one.
  KlPainter::Clip applyPageClip(KlPainter& painter) const;
  // The part of the chart inside the padding bands.
  RectWd getUnpaddedArea() const;

  // Asks the client's callbacks; false when it cancels.
  bool reportOutputProgress(int32_t page) const;
  // A part of a parent chart's output has no pages and no margins of its own.
  bool isIndependent() const { return independent_; }

 protected:
  friend class ParentOutput;
  friend class Pagination;
  friend class PageAlignment;
  friend class PageInterlude;

  // The share of the kinds of chart, in the order of the calls.
  virtual void adjustForOutput(const PageSettings& /*settings*/) {}
  virtual void subChartOutputStarting(const PageSettings& /*settings*/, bool /*measuring*/) {}
  virtual bool calcOutputPages();
  virtual void measureEdges();
  virtual void beforeZoomToFit() {}
  virtual bool refreshAfterZoom() { return true; }
  virtual std::optional<double> afterZoomToFit(std::optional<double> zoom) { return zoom; }
  virtual bool checkPageSpace();
  // False when the columns are left to the cutting between bands.
  virtual bool countColumnPages() { return false; }
  virtual std::optional<Span> showColumnPage() { return {}; }
  virtual PageResult paint(YcView& view, PageMode mode);
  virtual void restoreAfterOutput() {}

  YcChart& chart() const { return chart_; }
  bool cutsAtBands() const { return hasPages() && settings().repeatsEdges; }
  void setOutputZoom(double zoom);
  // The largest zoom from `least` to below `most` at which the pages suffice.
  std::optional<double> findZoomForPages(int32_t least, int32_t most);
  void saveBandPositions(Axis axis);

  PerAxis<int32_t> pages_;
  int32_t currentPage_ = 0;
  Sides<int32_t> strips_;
  PerAxis<int32_t> innerPage_;
  int32_t timeBandShift_ = 0;  // what a later start of the time band has cut off

 private:
  struct SavedBand {
    Ref<YcBand> band;
    Span span;
  };

  bool openCanvas(YcPageLayout& layout);
  void startRun(YcPageLayout& layout);
  bool zoomToFit();
  bool fitsAtZoom(double zoom);
  bool countPages();
  bool layOutPage(YcView* view);
  bool prepareView(YcView& view);
  int printPages(YcView& view, std::optional<std::span<const PageRange>> ranges);
  int failureCode() const;
  void showAllBands();
  void setLinkMarkingsHidden(bool hidden);

  YcChart& chart_;
  bool independent_ = true;
  OutputStatus status_ = OutputStatus::ok;
  KlString statusText_;
  int caughtError_ = 0;  // of the page that failed last

  Ref<YcPageLayout> layout_;  // as it was given
  Ref<YcPageLayout> work_;    // the copy
  Ref<KlCanvas> canvas_;
  std::optional<PerAxis<bool>> honoursBreaks_;  // the marks of bands; decided by the first count
  std::unordered_map<const YcBand*, SavedBand> savedBands_;
  std::unique_ptr<class Pagination> pagination_;
  std::optional<PageWindow> window_;
  PointWd pageOffset_;
  Sides<Ref<YcBand>> padding_;
  std::unique_ptr<FreeObjectShift> freeObjects_;
  bool aligned_ = false;
  bool linkMarkingsHidden_ = false;
};

}  // namespace engine
