/*
 * Runs one output for several charts. The parent first lends its layout to the children so that
 * their adjusted size can be measured, then undoes this and begins a separate output in each with
 * the zoom and page numbers it has found. From then on, a page of the parent is laid out by moving
 * each active child to the same page. A child that can't begin makes the whole output fail.
 */
#include "engine/core/output/parent_output.h"

#include "engine/core/chart/parent_chart.h"
#include "engine/core/chart/suspension.h"

namespace engine {

ParentOutput::ParentOutput(YcParentChart& chart) : ChartOutput(chart), parent_(chart) {}

std::vector<ChartOutput*> ParentOutput::children() const {
  std::vector<ChartOutput*> outputs;
  for (const YcChart* const child : parent_.getChildren()) outputs.push_back(&child->output());
  return outputs;
}

void ParentOutput::adaptSettings(PageSettings& settings) {
  // Settled before the base class adapts the settings, and the switches below after it, so that
  // its result can't turn them on again.
  settings.fitsTimeScale = settings.fitsTimeScale || settings.alwaysFitsTimeScale();
  ChartOutput::adaptSettings(settings);
  settings.repeatsEdges = settings.alignsByBands = false;
  settings.repacksRows = settings.showsCropMarks = false;
  settings.frame = 1;
}

// The parent is as large as its children are once they have left out columns and times.
void ParentOutput::adjustForOutput() {
  measuring_ = true;
  for (ChartOutput* const child : children()) {
    // An output that the child still has is ended first, since takeLayout replaces its layout with
    // the parent's.
    child->endOutput();
    child->takeLayout(*work_);
    child->adjustForOutput();
  }
}

void ParentOutput::beforeZoomToFit() {
  for (ChartOutput* const child : children()) {
    child->measureEdges();
    child->beforeZoomToFit();
  }
}

void ParentOutput::endMeasuring() {
  // The exchange makes a second call harmless: the children are restored once, whether the pages
  // were found or the output ends early.
  if (!std::exchange(measuring_, false)) return;
  for (ChartOutput* const child : children()) {
    child->restoreAfterOutput();
    child->work_ = child->layout_ = nullptr;
  }
}

bool ParentOutput::calcOutputPages() {
  if (!ChartOutput::calcOutputPages()) return false;
  // The borrowed layout must be gone before beginOutput gives the children one of their own. If
  // the pages can't be found, the undoing is left to restoreAfterOutput.
  endMeasuring();
  return beginChildren();
}

bool ParentOutput::beginChildren() {
  PageSettings shared = settings();
  if (shared.fitsTimeScale && shared.printsDiagram) pages_.column = shared.maxPages.column;
  // Zoom and page limits are fixed here, so that the children don't look for a zoom of their own.
  // They go into a copy of the layout, and the parent keeps its own settings.
  shared.maxPages = pages_;
  shared.scaling = shared.fitsTimeScale ? Scaling::zoomWithHorizontalFit : Scaling::zoom;
  shared.zoom = canvas_->getZoom();
  const Ref<YcPageLayout> layout = make<YcPageLayout>(chart().getSystem());
  work_->copyTo(*layout);
  layout->setSettings(shared);

  for (ChartOutput* const child : children()) {
    if (!child->beginOutput(*layout)) {
      return setOutputError(child->getStatus(), child->getStatusText());
    }
    // Overrides the count that the child has found, so that the same page number means the same
    // tile in parent and child.
    child->pages_ = pages_;
  }
  return true;
}

void ParentOutput::layOutPage() {
  ChartOutput::layOutPage();
  for (ChartOutput* const child : children()) {
    if (!child->isActive()) continue;
    const OverrideSuspension unseen(child->chart(), Updates::drawing);
    // Has to be set before the child's layOutPage, which chooses its bands by the current page.
    child->currentPage_ = currentPage_;
    child->setLinkMarkingsHidden(!child->chart().settings.printsMarkings);
    child->layOutPage();
  }
}

void ParentOutput::restoreAfterOutput() {
  endMeasuring();
  for (ChartOutput* const child : children()) child->endOutput();
}

}  // namespace engine
