/*
 * Carries a chart through one output, from taking a page layout to giving the chart back.
 * beginOutput ends any earlier run, copies the layout into work_, opens a canvas for it and lets
 * startRun measure the chart and count its pages. Derived outputs join in through virtual steps
 * such as adaptSettings, adjustForOutput and restoreAfterOutput. The flag outputActive_ lies in
 * the chart and decides whether endOutput has anything to undo, so it is set before the first
 * change to the chart. While a run is set up or undone, drawing is suspended.
 */
#include "engine/core/output/chart_output.h"

#include <algorithm>

#include "canvas/files/file_canvases.h"
#include "engine/core/chart/border_boxes.h"
#include "engine/core/chart/chart.h"
#include "engine/core/chart/draw_list.h"
#include "engine/core/chart/suspension.h"
#include "engine/core/output/pagination.h"
#include "engine/raster/areas/free_container.h"
#include "engine/raster/raster.h"
#include "engine/scales/time_scale.h"
#include "foundation/core/error.h"

namespace engine {
namespace {

// Tells a viewer of ZMF files where the diagram, its scale and its histogram lie.
void noteTileLayout(KlCanvas& canvas, const YcChart& chart) {
  if (!chart.isBarChart()) return;
  const YcRaster& raster = chart.getRaster();
  const auto spanOf = [](const YcBand* band) { return band ? band->span() : Span{}; };
  const Span diagram = spanOf(raster.getFirstBand(Axis::column, BandType::time));
  const Span numeric = spanOf(raster.getLastBand(Axis::row, BandType::numeric));
  const BandList& rows = raster.bands(Axis::row);
  Span scale;
  // The first row that holds a scale counts; without one the span stays empty.
  for (const YcBand* const row : rows) {
    if (scale == Span{} && holdsScale(*row)) scale = row->span();
  }
  canvas.tileLayout = {diagram.from, scale.from, diagram.to,         scale.to,
                       numeric.from, numeric.to, rows.last()->from()};
}

}  // namespace

// Lengths come in hundredths of a millimetre: 1250 / 100 gives 12.5.
KlString millimetres(int64_t length) {
  KlString text;
  text.appendDouble(static_cast<double>(length) / 100);
  text.append(u" mm");
  return text;
}

ChartOutput::ChartOutput(YcChart& chart) : chart_(chart) {}

// Doesn't call endOutput: the derived part is already gone here, so restoreAfterOutput would run
// only as the empty version of this class.
ChartOutput::~ChartOutput() {
  if (layout_) layout_->removeUser(chart_);
  chart_.outputActive_ = false;
}

bool ChartOutput::isActive() const { return chart_.outputActive_; }

const PageSettings& ChartOutput::settings() const {
  return (work_ ? *work_ : chart_.getPageLayout()).settings();
}

bool ChartOutput::hasPages() const {
  return work_ && (work_->getOutputType() == printerOutput || (work_->getOutputType() & pageMode));
}

bool ChartOutput::hasStripes() const { return canvas_ && canvas_->getOutputKind() == pngOutput; }

bool ChartOutput::usesPageSettings() const {
  // These picture files have no pages, yet they keep the settings of the layout. Other outputs
  // without pages start from default settings in takeLayout.
  constexpr OutputType metafiles[] = {placeableWmfOutput, clipboardOutput, emfOutput,
                                      wmfOutput,          emfPlusOutput,   dualEmfOutput};
  return hasPages() || (work_ && std::ranges::count(metafiles, work_->getOutputType()) != 0);
}

// Multiplied in 64 bits, since the product of two page counts may exceed 32 bits.
int32_t ChartOutput::getPageCount() const { return limited(int64_t{pages_.row} * pages_.column); }

PerAxis<int32_t> ChartOutput::getPagePlace() const {
  if (currentPage_ < 1 || pages_.column < 1) return {};
  // With 3 columns, page 5 gives row 4 / 3 + 1 = 2 and column 4 % 3 + 1 = 2.
  return {(currentPage_ - 1) / pages_.column + 1, (currentPage_ - 1) % pages_.column + 1};
}

// The constant false lets a failing step return this call directly, as openCanvas does.
bool ChartOutput::setOutputError(OutputStatus status, const KlString& text) {
  if (status_ == OutputStatus::ok) {
    status_ = status;
    statusText_ = text;
  }
  return false;
}

// Beginning

bool ChartOutput::beginOutput(YcPageLayout& layout) {
  // The caller may pass *layout_, as getOutputWidth does. endOutput drops that reference, so this
  // one keeps the layout alive until takeLayout has it again.
  const Ref<YcPageLayout> held = &layout;
  endOutput();
  status_ = OutputStatus::ok;
  statusText_.clear();
  if (chart_.getRaster().bands(Axis::row).size() == 0) return false;  // it has shut down
  takeLayout(layout);
  if (!openCanvas()) {
    // The run hasn't started, so the chart needs no restoring; forgetting both layouts makes
    // settings() answer from the chart's own one again.
    work_ = layout_ = nullptr;
    return false;
  }
  return startRun(true);
}

// The copy must exist before the settings are chosen, since usesPageSettings and hasPages read the
// output type from work_. adaptSettings comes last, so the kind of chart has the final say over
// what is left of the settings.
void ChartOutput::takeLayout(YcPageLayout& layout) {
  layout_ = &layout;
  work_ = make<YcPageLayout>(chart_.getSystem());
  layout.copyTo(*work_);
  PageSettings used = layout.settings();
  if (!usesPageSettings()) {
    used = {};
    used.printSection = layout.settings().printSection;
  }
  if (!hasPages()) {
    // One picture has no pages to fit or to repeat edges on, so only the zoom is left. With
    // repeatsEdges off, startRun makes no pagination either.
    used.scaling = Scaling::zoom;
    used.repeatsEdges = used.fitsTimeScale = false;
  }
  adaptSettings(used);
  work_->setSettings(used);
}

void ChartOutput::adaptSettings(PageSettings& settings) {
  if (settings.scaling == Scaling::zoomWithHorizontalFit) settings.scaling = Scaling::zoom;
}

bool ChartOutput::openCanvas() {
  canvas_ = createOutputCanvas(chart_.getSystem(), work_.get());
  if (!canvas_) return setOutputError(OutputStatus::unknownType, "Printer type not recognized!");
  if (canvas_->getErrorCode() == 0) return true;
  // A message of the printer goes before that of the canvas. Either is handed on before the canvas
  // is dropped, since the text may belong to it.
  const KlString& ofPrinter = work_->getErrorMessage();
  setOutputError(OutputStatus::deviceFailed,
                 ofPrinter.isEmpty() ? canvas_->getErrorMessage() : ofPrinter);
  canvas_ = nullptr;
  return false;
}

bool ChartOutput::startRun(bool newDocument) {
  layout_->addUser(chart_);
  // Set before anything can fail: endOutput does nothing for an inactive output, and a failed
  // start would leave the chart changed.
  chart_.outputActive_ = true;
  chart_.pageVariableStamps_ = {};
  pages_ = {1, 1};
  bool ready = false;
  try {
    const OverrideSuspension unseen(chart_, Updates::drawing);
    // Notes the places of the free containers while the bands still have their sizes from before
    // the output. measure() below finds them again once adjustForOutput and calcOutputPages have
    // changed the chart.
    freePlaces_.emplace(chart_);
    adjustForOutput();
    if (newDocument) canvas_->prepareOutput(work_.get(), chart_.getExtent());
    // From here on the existence of pagination_ means that pages end between bands; cutsAtBands
    // asks for nothing else.
    if (settings().repeatsEdges) {
      pagination_ = std::make_unique<Pagination>(chart_, settings().printRange);
      for (const Axis axis : bothAxes) pagination_->measure(axis);
    }
    noteTileLayout(*canvas_, chart_);
    if (auto* const zmf = dynamic_cast<KlZmfCanvas*>(canvas_.get())) {
      zmf->firstColor = chart_.settings.zmfColors[0];
      zmf->secondColor = chart_.settings.zmfColors[1];
    }
    ready = calcOutputPages();
    freePlaces_->measure();
    // The edges serve only the free containers, so without any they aren't collected. They have to
    // be taken now, while no page has hidden the bands of the others.
    if (ready && cutsAtBands() && !freePlaces_->areNone()) {
      pageEdges_ = {getPageEdges(Axis::row), getPageEdges(Axis::column)};
    }
  } catch (const KlError&) {
    endOutput();
    throw;
  }
  if (!ready) endOutput();
  return ready;
}

bool ChartOutput::ensureOutput() { return isActive() || beginOutput(chart_.getPageLayout()); }

void ChartOutput::restartOutput(YcPageLayout& layout) {
  if (isActive()) beginOutput(layout);
}

double ChartOutput::getOutputZoom() { return ensureOutput() ? canvas_->getZoom() : 0; }

// Begins anew even when an output is active, with the same layout, so the width doesn't depend on
// the page shown last. Where pages end between bands, the first page is laid out, as the width of
// the whole chart would be too large.
int32_t ChartOutput::getOutputWidth() {
  if (!beginOutput(isActive() ? *layout_ : chart_.getPageLayout())) return 0;
  if (cutsAtBands()) {
    const OverrideSuspension unseen(chart_, Updates::drawing);
    currentPage_ = 1;
    layOutColumns();
  }
  return chart_.getWidth();
}

// Ending

void ChartOutput::endOutput() {
  if (!isActive()) return;
  // Asked before the suspension below, which would make the answer always the same.
  const bool seen = !chart_.isDrawingSuspended();
  {
    const OverrideSuspension unseen(chart_, Updates::drawing);
    // Taken out of the member so that cutsAtBands is already false while the chart is being
    // restored.
    std::unique_ptr<Pagination> pagination = std::move(pagination_);
    try {
      finishRun(pagination.get());
    } catch (...) {  // when memory runs out; another call does the rest
      // Both are put back because endOutput returns at once without the flag, and finishRun shows
      // the hidden bands again only when it gets a pagination.
      pagination_ = std::move(pagination);
      chart_.outputActive_ = true;
      throw;
    }
  }
  // Outside the block, as drawing is still suspended within it.
  if (seen) chart_.invalidateAll();
}

// Each step counts as done only when it is behind us, since an error may leave the rest undone.
void ChartOutput::finishRun(Pagination* pagination) {
  layout_->removeUser(chart_);
  chart_.outputActive_ = false;
  chart_.drawList().forgetParts();
  tableNamesPage_ = false;
  window_.reset();
  pageOffset_ = {};
  setLinkMarkingsHidden(false);
  freePlaces_.reset();
  pageEdges_ = {};
  removePadding();
  if (pagination) {
    // All bands have to be visible again before the raster is laid out, and restoreAfterOutput
    // then finds the whole chart.
    for (const Axis axis : bothAxes) pagination->showAll(axis);
    chart_.borderBoxes().setTitleBoxWidthLimit(-1);
    chart_.getRaster().recalcLayout();
  }
  restoreAfterOutput();
  chart_.advanceChangeStamp();

  // Dropped only now, so that settings() and getCanvas() still answer for this output during
  // restoreAfterOutput.
  canvas_ = nullptr;
  work_ = layout_ = nullptr;
  honoursBreaks_.reset();
  pages_ = {};
  currentPage_ = 0;
  strips_ = {};
  innerPage_ = {};
}

}  // namespace engine
