#include "app/model/chart/update_suspension.h"

#include <algorithm>
#include <utility>

#include "app/appearance/boxes/box_handler.h"
#include "app/chart_view.h"
#include "app/data/event_list.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/decoration.h"
#include "app/model/chart/raster/chart_sizes.h"
#include "app/model/chart/raster/diagram_rows.h"
#include "app/model/document/project.h"
#include "wrapper/chart.h"

namespace app {

PaneUpdate paneUpdateBetween(const ChartSizes& before, const ChartSizes& after) {
  const auto differ = [&](auto... size) { return ((before.*size != after.*size) || ...); };
  using S = ChartSizes;
  PaneUpdate what = PaneUpdate::none;
  if (differ(&S::diagramWidth, &S::leftTableWidth, &S::rightTableWidth)) what |= PaneUpdate::tables;
  if (differ(&S::diagramHeight, &S::histogramHeight, &S::histogramTop, &S::histogramBottom,
             &S::topTitleHeight, &S::legendHeight, &S::timeScaleHeight,
             &S::bottomTimeScaleHeight)) {
    what |= PaneUpdate::rows;
  }
  return what;
}

UpdateSuspension::UpdateSuspension(RyBarChart& chart, std::span<const OwedUpdate> table)
    : chart_(chart), table_(table) {}

// As measured with changes, insertions and deletions in plans of 2,000 to 60,000 rows.
Hold UpdateSuspension::holdFor(std::size_t changes) const {
  constexpr int few = 16, rowsPerChange = 16;
  const int worthwhile = std::max(few, chart_.rows().getNoOfDiagramRows() / rowsPerChange);
  return std::cmp_greater(changes, worthwhile) ? Hold::layout : Hold::updatesOnly;
}

void UpdateSuspension::suspend(Hold hold) {
  if (depth_ == 0 && beforeChanges_) beforeChanges_();
  if (depth_ == 0 && chart_.getView()) sizesBefore_ = measureChart(chart_);
  // The links that a change concerns are laid together, so that their paths don't tell in which
  // order it came to them.
  if (depth_ == 0) chart_.getGfChart().set(ChartAttr::linkRoutingOn, false);
  if (depth_ > 0 && depth_ <= depthOfChanges_) widen(holdFor(++changes_));
  widen(hold);
  ++depth_;
  if (hold == Hold::layoutIfMany) depthOfChanges_ = depth_;
}

void UpdateSuspension::widen(Hold hold) {
  if (hold != Hold::layout || holdsLayout_) return;
  chart_.getGfChart().set(ChartAttr::suspendUpdates, ~Updates::none);
  holdsLayout_ = true;
}

void UpdateSuspension::holdLayoutIfSuspended() {
  if (isSuspended()) widen(Hold::layout);
}

void UpdateSuspension::layWaitingLinks() {
  if (!isSuspended() || holdsLayout_) return;
  for (const bool on : {true, false}) chart_.getGfChart().set(ChartAttr::linkRoutingOn, on);
}

void UpdateSuspension::suspendForGood() {
  chart_.getGfChart().set(ChartAttr::suspendUpdates, Updates::forDeletion);
  holdsLayout_ = true;
  ++depth_;
}

void UpdateSuspension::resume(Events events) {
  if (depth_ == 0) return;
  // An owed update, or an event that it raises, cannot end the suspension in which it runs.
  if (depth_ == 1 && performing_) return;
  const bool outermost = depth_ == 1;
  if (outermost && beforeChanges_) beforeChanges_();  // a preview may have been painted since
  Level ending(*this);
  if (outermost) performSuspendedUpdates();
  ending.leave();
  if (!outermost) return;
  hasChanged_ = true;
  // Only now does the engine know where the rows lie.
  if (!chart_.getProject().getObjectContainerHandler().isEmpty()) {
    chart_.decoration().updateObjectContainerArea();
  }
  tellView(events);
}

bool UpdateSuspension::defer(Update kind) {
  if (isSuspended() && (!performing_ || stillToCome_[static_cast<int>(kind)])) {
    owed_.set(static_cast<int>(kind));
  }
  return isSuspended() && isOwed(kind);
}

void UpdateSuspension::updatePanes(PaneUpdate what) {
  if (isSuspended()) {
    owedToPanes_ |= what;
  } else if (ChartView* const view = chart_.getView()) {
    view->handlePaneUpdate(what);
  }
}

// What one update asks for waits for its own turn, and runs at once where that is over. So a
// scheduling run, which changes all nodes, has groups and curves renewed only once.
void UpdateSuspension::performSuspendedUpdates() {
  const Restore performing(performing_, true);
  stillToCome_.set();
  for (const Update kind : {Update::scheduling, Update::filteredNodes})
    owed_.set(static_cast<int>(kind));  // they know themselves whether anything is due
  for (const OwedUpdate& update : table_) {
    stillToCome_.reset(static_cast<int>(update.kind));
    performIfOwed(update);
  }
}

void UpdateSuspension::performIfOwed(const OwedUpdate& update) {
  if (!isOwed(update.kind)) return;
  cancel(update.kind);
  try {
    update.perform(chart_);
  } catch (...) {
    owed_.set(static_cast<int>(update.kind));
    throw;
  }
}

void UpdateSuspension::whileWaiting(Update kind, const std::function<void()>& work) {
  const auto index = static_cast<std::size_t>(kind);
  if (!performing_ || stillToCome_[index]) return work();
  {
    const OnExit isOver([&] { stillToCome_.reset(index); });
    stillToCome_.set(index);
    work();
  }
  performIfOwed(*std::ranges::find(table_, kind, &OwedUpdate::kind));
}

void UpdateSuspension::leave() {
  if (depth_ == 0) return;
  depthOfChanges_ = std::min(depthOfChanges_, --depth_);
  if (depth_ > 0) return;
  changes_ = 0;
  if (std::exchange(holdsLayout_, false)) {
    chart_.getGfChart().set(ChartAttr::resumeUpdates, ~Updates::none);
  } else {
    chart_.getGfChart().set(ChartAttr::linkRoutingOn, true);
  }
}

void UpdateSuspension::tellView(Events events) {
  const PaneUpdate owed = std::exchange(owedToPanes_, PaneUpdate::none);
  ChartView* const view = chart_.getView();
  if (!view) return;
  // The sizes of a chart that is cut into pages tell nothing.
  const PaneUpdate what = chart_.state().outputMode == OutputMode::screen
                              ? owed | paneUpdateBetween(sizesBefore_, measureChart(chart_))
                              : owed | PaneUpdate::tables | PaneUpdate::rows;
  if (what != PaneUpdate::none) view->handlePaneUpdate(what);
  if (events == Events::raise) view->getEventInfoHandler().throwEvents();
}

}  // namespace app
