/*
 * Keeps the suspended updates of a chart as bits in `suspended_` and makes up for the missed work
 * when they resume. `resume` clears the bits, has `doDeferredWork` go from formats over frames,
 * tree and layout to links and annotations, and has all painted at the end. SuspendUpdates does
 * this for a scope, while OverrideSuspension only flips bits, so that a step here can keep the
 * chart from laying itself out halfway.
 */
#include "engine/core/chart/suspension.h"

#include <exception>
#include <vector>

#include "engine/core/chart/chart.h"
#include "engine/formats/table_format.h"
#include "engine/layout/link_layouter.h"
#include "engine/layout/routing.h"
#include "engine/raster/areas/box.h"
#include "engine/raster/raster.h"

namespace engine {
namespace {

std::vector<int32_t> columnExtentsOf(const YcRaster& raster) {
  std::vector<int32_t> extents;
  for (const YcBand* const column : raster.bands(Axis::column)) extents.push_back(column->extent());
  return extents;
}

// In columns of another width, texts may take more lines or fewer. The rows are measured
// afterwards.
void fitTableRows(YcChart& chart, bool haveWidthsChanged) {
  const OverrideSuspension later(chart, Updates::layout);
  for (const Ref<YcBox>& box : chart.objectsOf<YcBox>()) {
    const YcFormat* const format = box->getFormat();
    if (!box->isPlaced() || !format || format->getKind() != FormatKind::table) continue;
    box->bandObject().fitFormatToBox(false, true);
    // Only other column widths can change how flexible fields break, so boxes are spared this when
    // the extents came out the same.
    if (haveWidthsChanged && format->hasFlexibleFields()) box->followFormat();
  }
}

// Box formats grow to the room that they are given, and start from their own size again here.
void refitBorders(YcChart& chart) {
  for (const Ref<YcBoxFormat>& format : chart.objectsOf<YcBoxFormat>()) format->relayout(0, 0);
  YcRaster& raster = chart.getRaster();
  for (const Axis axis : bothAxes) {
    raster.remeasureBand(raster.bands(axis).first());
    raster.remeasureBand(raster.bands(axis).last());
  }
  chart.updateAdjustBandMinimum();
  raster.recalcLayout();
}

}  // namespace

// `forDeletion` stands for all updates at once. Its start sets the bits directly, without
// `suspend`, so the link layouter is not told to hold; its end is an ordinary resumption of
// everything.
void YcChart::setUpdatesSuspended(Updates updates, bool suspended) {
  if (updates != Updates::forDeletion) {
    suspended ? suspend(updates) : resume(updates);
  } else if (suspended) {
    suspended_ = ~Updates::none;
  } else {
    resume(~Updates::none);
  }
}

void YcChart::suspend(Updates updates) {
  // Taken before the bits are set, so that the link layouter is told to hold only when routing was
  // still running, not again by a nested suspension.
  const Updates starting = updates & ~suspended_;
  if (has(starting, Updates::linkRouting) && isBarChart()) {
    if (YcLinkLayouter* const layouter = getLinkLayouter()) layouter->hold(*this);
  }
  suspended_ |= updates;
}

void YcChart::resume(Updates updates) {
  // Frames come along with the layout, and `doDeferredWork` refits them before it.
  if (has(updates, Updates::layout)) updates |= Updates::frames;
  // Resuming what already runs does no work: with only drawing suspended, a call for the layout
  // leaves nothing here.
  const Updates resumed = updates & suspended_;
  suspended_ &= ~resumed;
  {
    // The bits are cleared first, so that the work below is really done, but drawing counts as
    // suspended until it is finished. This scope must close before `invalidateAll`, which does
    // nothing while drawing is suspended.
    const OverrideSuspension untilDone(*this, resumed & Updates::drawing);
    doDeferredWork(resumed);
  }
  if (has(resumed, Updates::drawing | Updates::formatRelayout | Updates::curves)) invalidateAll();
}

void YcChart::doDeferredWork(Updates resumed) {
  if (has(resumed, Updates::formatRelayout)) {
    // The formats only ask for their relayout here; one `recalcLayout` below then serves them all.
    const OverrideSuspension later(*this, Updates::layout);
    for (const Ref<YcFormat>& format : objectsOf<YcFormat>()) format->requestRelayout();
  }
  if (has(resumed, Updates::frames)) refitFrames();
  const bool rebuilt = has(resumed, Updates::treeRebuild) && isTreeChart();
  if (rebuilt) {
    const OverrideSuspension later(*this, Updates::layout);
    rebuildStructure();
  }
  // If formats resume while the layout is still suspended, this waits until the layout resumes
  // too.
  if ((rebuilt || has(resumed, Updates::layout | Updates::formatRelayout)) &&
      !isLayoutSuspended()) {
    recalcLayout(resumed);
    // Routes follow the bands, so they come after these have their new places.
    if (YcLinkLayouter* const layouter = getLinkLayouter()) layouter->processPendingRoutes(*this);
  }
  if (has(resumed, Updates::linkRouting)) resumeLinkRouting();
  if (has(resumed, Updates::formatRelayout)) {
    const OverrideSuspension later(*this, Updates::formatRelayout);
    relayoutAnnotations();
  }
}

// The columns come first: the heights of table rows depend on their widths.
void YcChart::recalcLayout(Updates resumed) {
  advanceChangeStamp();
  const bool layout = has(resumed, Updates::layout);
  if (layout) beforeColumnLayout();
  // Noted before the columns are measured, to be compared afterwards: 100 and 50 against 100 and
  // 60 makes the flexible fields follow.
  const std::vector<int32_t> extents = columnExtentsOf(*raster_);
  raster_->recalcBands(Axis::column);
  raster_->recalcLayout(Axis::column);
  if (layout) afterColumnLayout();
  fitTableRows(*this, columnExtentsOf(*raster_) != extents);
  raster_->recalcBands(Axis::row);
  afterRowLayout(resumed);
  refitBorders(*this);
}

void YcChart::afterRowLayout(Updates resumed) {
  if (has(resumed, Updates::layout)) raster_->overlaps.resolve();
}

void YcChart::resumeLinkRouting() {
  // Outside of bar charts, nodes are put in place before the links that hang on them are routed.
  if (!isBarChart()) repositionChartNodes(*this, {.onlyUnrouted = true});
  if (YcLinkLayouter* const layouter = getLinkLayouter()) layouter->resume(*this);
}

SuspendUpdates::SuspendUpdates(YcChart& chart, Updates updates)
    : chart_(chart),
      own_(updates & ~chart.getSuspendedUpdates()),
      errorsBefore_(std::uncaught_exceptions()) {
  chart_.setUpdatesSuspended(own_, true);
}

SuspendUpdates::~SuspendUpdates() noexcept(false) {
  // Counts are compared because a scope may itself begin while another error unwinds the stack.
  // Only an error that came since then is leaving this scope, and throwing a second one during
  // that would end the program.
  const bool unwinding = std::uncaught_exceptions() > errorsBefore_;
  try {
    chart_.setUpdatesSuspended(own_, false);
  } catch (...) {
    if (!unwinding) throw;
  }
}

OverrideSuspension::OverrideSuspension(YcChart& chart, Updates updates, bool suspended)
    : chart_(chart), updates_(updates), before_(chart.suspended_ & updates) {
  chart_.suspended_ = suspended ? chart_.suspended_ | updates : chart_.suspended_ & ~updates;
}

OverrideSuspension::~OverrideSuspension() {
  // Only its own bits go back; what changed in the others during the scope stays.
  chart_.suspended_ = (chart_.suspended_ & ~updates_) | before_;
}

}  // namespace engine
