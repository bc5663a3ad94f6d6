// Paints the pages of an output.

#include <algorithm>
#include <stdexcept>
#include <string>

#include "canvas/print/printer_canvas.h"
#include "canvas/screen/screen_canvas.h"
#include "engine/core/chart/chart_hilites.h"
#include "engine/core/chart/chart_system.h"
#include "engine/core/chart/parent_chart.h"
#include "engine/core/chart/suspension.h"
#include "engine/core/output/chart_output.h"
#include "engine/core/output/page_margins.h"
#include "engine/core/project/project.h"
#include "engine/core/project/project_link.h"
#include "engine/core/views/chart_view.h"
#include "engine/core/views/painting.h"
#include "engine/links/chart_link.h"
#include "engine/raster/areas/band_object.h"
#include "engine/raster/raster.h"
#include "foundation/core/error.h"
#include "foundation/core/guards.h"

namespace engine {
namespace {

// Calls `print` for the chosen pages until it answers false.
void forEachChosenPage(const PageSettings& settings, PerAxis<int32_t> pages,
                       std::optional<std::span<const PageRange>> ranges, const auto& print) {
  // Multiplied in 64 bits, as rows times columns may exceed 32.
  const int32_t count = limited(int64_t{pages.row} * pages.column);
  // Ranges from the caller replace those of the settings, including the choice of rows and
  // columns. They are followed in their order, and a page in two of them is printed twice.
  for (const PageRange& range : ranges.value_or(std::span(&settings.pages, 1))) {
    for (int64_t page = std::max(range.first, 1); page <= std::min(range.last, count); ++page) {
      const int32_t index = static_cast<int32_t>(page - 1);
      // Pages are counted along the rows: with 3 columns, page 5 has index 4 and lies in row 4 / 3
      // + 1 = 2 and column 4 % 3 + 1 = 2.
      const bool chosen = ranges || (settings.pageRanges.row.contains(index / pages.column + 1) &&
                                     settings.pageRanges.column.contains(index % pages.column + 1));
      if (chosen && !print(index + 1)) return;
    }
  }
}

// Makes a part of the chart fill the page, for a scope.
class SectionZoom {
 public:
  SectionZoom(KlCanvas& canvas, const PageSettings& settings, SizeWd page)
      : canvas_(canvas), zoom_(canvas.getZoom()) {
    const RectWd& section = settings.printSection;
    // Without a usable section the canvas keeps its origin and zoom.
    if (!settings.hasPrintSection() || widthOf(section) < 0 || heightOf(section) < 0) return;
    canvas.setOrigin(OriginLevel::page, {section.x1, section.y1});
    canvas.setOrigin(OriginLevel::alignment, {});
    // The smaller ratio makes the section fit both ways. A page of 1000 by 800 and a section of
    // 500 by 200 allow 2 and 4, so the zoom is doubled. The added one counts the last unit of the
    // section, which is included.
    canvas.setZoom(zoom_ * std::min(page.width / (widthOf(section) + 1.0),
                                    page.height / (heightOf(section) + 1.0)));
  }
  // Gives back the zoom alone. The origins are set anew by prepareView for the next page, but the
  // zoom of a printer canvas is not.
  ~SectionZoom() { canvas_.setZoom(zoom_); }
  SectionZoom(const SectionZoom&) = delete;

 private:
  KlCanvas& canvas_;
  const double zoom_;
};

}  // namespace

int ChartOutput::printChart(YcPageLayout& layout,
                            std::optional<std::span<const PageRange>> ranges) {
  // Keeps the chart alive while callbacks run, which may let go of it.
  const Ref<YcChart> held = &chart_;
  YcChartSystem& system = chart_.getChartSystem();
  system.setPrinting(true);
  const OnExit done([&] { system.setPrinting(false); });
  if (!beginOutput(layout)) return Result::outputNotBegun;

  const int32_t pageCount = getPageCount();
  // Reports page 0 before the first page is painted, which gives the callbacks a chance to cancel
  // before anything is on paper.
  int result = reportOutputProgress(0, pageCount) ? printPages(ranges) : Result::cancelled;
  if (result != Result::ok) endOutput();
  if (!reportOutputProgress(0, pageCount) && result == Result::ok) result = Result::cancelled;
  return result;
}

int ChartOutput::printPages(std::optional<std::span<const PageRange>> ranges) {
  // Held here because a callback may end the output and so drop the member, while the document
  // still has to be ended on this canvas.
  const Ref<KlCanvas> canvas = canvas_;
  const Ref<YcChartView> view = make<YcChartView>(chart_, canvas.get());
  view->showsMarkings = chart_.settings.printsMarkings;
  failure_ = Result::ok;
  // The settings are copied, since the output and its layout may be replaced between two pages.
  // Skipped pages don't stop the loop, failed ones do.
  forEachChosenPage(PageSettings(settings()), pages_, ranges,
                    [&](int32_t page) { return paintPage(*view, page) != PageResult::failed; });
  try {
    // A canvas with an error drops its document.
    if (failure_ != Result::ok && canvas->getErrorCode() == 0) canvas->setError(failure_, {});
    canvas->endDocument();
  } catch (const KlError& error) {
    // An error that the canvas already has is kept, as it came first.
    if (canvas->getErrorCode() == 0) canvas->setError(error.getErrorCode(), error.getMessage());
  }
  const int result = canvas->getErrorCode();
  // Cancelling is returned as a result, but not recorded as an output error.
  if (result != Result::ok && result != Result::cancelled) {
    setOutputError(OutputStatus::paintingFailed, canvas->getErrorMessage());
  }
  return result;
}

// A callback may repaint the chart or change its layout, and so end the output. It then goes on
// with the canvas and the settings that it had.
bool ChartOutput::reportOutputProgress(int32_t page, int32_t pageCount) {
  // These references are taken before the callbacks, because the members may be empty or belong to
  // another output afterwards.
  const Ref<KlCanvas> canvas = canvas_;
  const Ref<YcPageLayout> layout = layout_;
  const Ref<YcPageLayout> work = work_;
  const YcChartSystem& system = chart_.getChartSystem();
  const ChartCallbacks& callbacks = system.callbacks;
  if (callbacks.queryCancel && callbacks.queryCancel(page, pageCount, callbacks.queryCancelData)) {
    return false;
  }
  if (callbacks.progress) callbacks.progress(page, pageCount);
  if (system.isOutputCancelled()) return false;
  // The same canvas means that the output still runs. Without a canvas there was nothing to go on
  // with.
  if (!canvas || canvas_ == canvas) return true;
  // Ends what the callback may have begun, and then puts back the saved members, which startRun
  // needs.
  endOutput();
  canvas_ = canvas;
  layout_ = layout;
  work_ = work;
  return startRun(false);
}

PageResult ChartOutput::paintPage(YcChartView& view, int32_t page) {
  if (!isActive() || page < 1 || page > getPageCount()) return PageResult::skipped;
  if (!reportOutputProgress(page, getPageCount())) {
    failure_ = Result::cancelled;
    return PageResult::failed;
  }
  currentPage_ = page;
  const KlCanvas& canvas = view.getCanvas();
  KlString message;
  try {
    const PageResult result = paintCurrentPage(view);
    // A canvas may note an error without throwing, so a page counts as painted or skipped just if
    // the canvas has none.
    if (result != PageResult::failed && canvas.getErrorCode() == 0) return result;
    failure_ = Result::deviceFailed;
  } catch (const KlError& error) {
    failure_ = error.getErrorCode();
    message = error.getMessage();
  } catch (const std::length_error&) {  // of a file that grows too long; the canvas tells it
    failure_ = Result::outOfMemory;
  }
  // The canvas's own message is preferred to that of the exception.
  setOutputError(OutputStatus::paintingFailed,
                 canvas.getErrorCode() != 0 ? canvas.getErrorMessage() : message);
  return PageResult::failed;
}

PageResult ChartOutput::paintCurrentPage(YcChartView& view) {
  KlCanvas& canvas = view.getCanvas();
  {
    // The suspension lasts for this block. Drawing has to be allowed again before the page is
    // painted below.
    const OverrideSuspension unseen(chart_, Updates::drawing);
    setLinkMarkingsHidden(!chart_.settings.printsMarkings);
    layOutPage();
    prepareView(view);
  }
  // Comes after prepareView, whose origins it replaces, and lasts until the page is painted. The
  // corner and size below are read with the section already in effect.
  const SectionZoom section(canvas, settings(), canvas_->getExtentWd());
  const PointWd corner = canvas.getOriginWd();
  const SizeWd size = canvas.getExtentWd();
  // Neighbouring pages would both show the unit where they meet. A page of 1000 that begins at 0
  // therefore ends at 999, and the next begins at 1000. Without pages nothing is taken off.
  const int32_t shared = hasPages() ? 1 : 0;  // with the next page
  const RectWd page{corner.x, corner.y, limited(int64_t{corner.x} + size.width - shared),
                    limited(int64_t{corner.y} + size.height - shared)};
  // The edges depend on the offset that aligning has left, so they are measured after prepareView
  // and before containers ask for their place.
  if (hasPages() && !cutsAtBands()) measureTiles(page);

  const EmptyPages rule = settings().emptyPages;
  const bool unwanted = rule != EmptyPages::printed &&
                        !(rule == EmptyPages::skippedExceptInBarCharts && chart_.isBarChart()) &&
                        isPageEmpty(page);
  // An empty page is left out on paper, but a preview paints it and crosses it out.
  if (unwanted && view.getKind() != ViewKind::preview) return PageResult::skipped;
  const bool drawn = ChartPainting(view, chart_).paint(page, [&] {
    if (hasPages()) drawPageDecorations(chart_, view.getPainter(), page);
    if (unwanted) crossOutPage(view.getPainter());
  });
  return drawn ? PageResult::painted : PageResult::failed;
}

void ChartOutput::drawWithSharedTable(const std::function<void()>& drawRows,
                                      const std::function<void()>& drawRest) {
  auto* const paper = dynamic_cast<KlPrinterCanvas*>(canvas_.get());
  const std::optional<RowRange> rows = getPageRows();
  // Sharing needs a printer canvas, rows that were cut to a page and at least two pages side by
  // side. Otherwise everything is drawn in one go.
  if (!paper || !rows || pages_.column < 2 || tableNamesPage_) return drawRest();
  // Puts the old contents back on leaving. In between, isToBeDrawn divides the objects, so that
  // what drawRows has drawn as the table is not drawn again by drawRest.
  const Restore table(contents_, Contents::table);
  paper->drawPart(nameOfTable(*rows, paper->getRectWd()), drawRows);
  contents_ = Contents::allButTable;
  drawRest();
}

// The rows and where the columns lie.
std::string ChartOutput::nameOfTable(RowRange rows, const RectWd& page) const {
  std::string name;
  const auto add = [&](int64_t part) { name += std::to_string(part) + ' '; };
  for (const uint32_t row : {rows.first, rows.last}) add(row);
  for (const int32_t edge : {page.x1, page.y1, page.x2, page.y2}) add(edge);
  for (const YcBand* const column : chart_.getRaster().bands(Axis::column)) {
    add(column->from());
    // Stops behind the first time column, whose beginning is still part of the name. Pages that
    // differ just further on get the same name.
    if (column->is(BandType::time)) break;
  }
  return name;
}

bool ChartOutput::isToBeDrawn(const YcGraphObject& object) const {
  if (contents_ == Contents::all) return true;
  const auto* const box = dynamic_cast<const YcBandObj*>(&object);
  const YcBand* const last = box ? box->getLastBand() : nullptr;
  const YcBand* const diagram = chart_.getRaster().getFirstBand(Axis::column, BandType::time);
  // An object belongs to the table if its last band ends before the diagram begins. Objects
  // without a band, and all objects of a chart without a time column, count as the rest.
  const bool isOfTable = last && diagram && last->to() <= diagram->from();
  return isOfTable == (contents_ == Contents::table);
}

void ChartOutput::prepareView(YcChartView& view) {
  KlCanvas& canvas = view.getCanvas();
  if (chart_.getChartSystem().defaults.outputRepaintsWhole) {
    canvas.repaintOptions = KlCanvas::wholeWindow;
  }
  if (KlScreenCanvas* const preview = view.getScreenCanvas()) {
    // Without pages the preview's sheet is the chart itself, shown without margins at a zoom of 1.
    const SizeWd sheet = hasPages() ? SizeWd{work_->getSheetWidthWd(), work_->getSheetHeightWd()}
                                    : chart_.getExtent();
    preview->setPreviewProperties(work_.get(), work_->getOutputType(), sheet);
    preview->set(KlCanvas::hasMargins, hasPages());
    preview->tileLayout = canvas_->tileLayout;
    preview->setZoom(hasPages() ? canvas_->getZoom() : 1.0);
    preview->recomputeExtentWd();
  }
  PointWd corner;
  if (!cutsAtBands()) {
    const PerAxis<int32_t> place = getPagePlace();
    const SizeWd size = canvas_->getExtentWd();
    // The tile in column 3 begins at 2 * 1000 when a page is 1000 wide. If the cuts lie between
    // bands, the corner stays at zero, because hiding the other bands has moved the page there.
    corner = {limited((place.column - 1LL) * size.width), limited((place.row - 1LL) * size.height)};
  }
  canvas.setOrigin(OriginLevel::page, corner);
  alignPage(canvas);
}

bool ChartOutput::isPageEmpty(const RectWd& page) const {
  // No window means that one of the axes has no bands for this page.
  if (cutsAtBands() && !window_) return true;
  // The body is narrowed by one unit on each side, so that an object of a neighbouring page that
  // merely touches the edge doesn't count.
  const RectWd own =
      window_ ? widened(rectOf(Axis::x, window_->body.column, window_->body.row), -1) : page;
  return std::ranges::none_of(chartsShownBy(chart_), [&](const ShownChart& shown) {
    // The area is moved by the shift of the shown chart before that chart is asked for an object
    // there.
    return shown.chart->identifyObject(moved(own, shown.shift));
  });
}

void ChartOutput::setLinkMarkingsHidden(bool hidden) {
  // The chart is told just when the state changes, as this runs for each page.
  if (std::exchange(linkMarkingsHidden_, hidden) != hidden) chart_.showLinkMarkings(!hidden);
}

}  // namespace engine
