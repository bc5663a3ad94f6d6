#include "app/interaction/bars/node_drag.h"

#include "app/data/record.h"
#include "app/interaction/bars/rows/sub_rows.h"
#include "app/interaction/mouse_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/settings/parameter_flags.h"
#include "app/views/pointing.h"

namespace app {
namespace {

AutoCollapse::Allowed autoChangesAmong(const RyUpdateContextSet& due) {
  return {.collapsing =
              due.isOn(UpdateContext::groupCollapse) || due.isOn(UpdateContext::hierarchyCollapse),
          .expanding = due.isOn(UpdateContext::groupExpandTarget) ||
                       due.isOn(UpdateContext::hierarchyExpandTarget)};
}

}  // namespace

NodeDrag::NodeDrag(RyMouseHandler& mouse, Action action, const MouseInput& press,
                   TextView behaviorName)
    : Drag(mouse, action, press),
      grabbedAt_(diagramPointAt(view(), press.at)),
      dueWhileDragging_(registerUpdateContexts(behaviorName)),
      autoCollapse_(chart().getGroupHandler(), autoChangesAmong(dueWhileDragging_)) {}

RyUpdateContextSet NodeDrag::registerUpdateContexts(TextView behaviorName) {
  RyUpdateContextSet due;
  for (const UpdateContext context : getUpdateContexts(chart(), getAction())) {
    if (registerUpdateContext(context, behaviorName) > UpdateTrigger::onMouseUp)
      due.switchOn(context);
  }
  return due;
}

Point NodeDrag::grabPixel() const {
  const std::optional<Point> pixel =
      grabbedAt_ ? pixelOfDiagramPoint(view(), *grabbedAt_) : std::nullopt;
  return pixel.value_or(pressPoint());
}

void NodeDrag::beginUpdate() {
  if (userChoosesSubRows(chart())) undo().note([this] { forgoPacking(chart()); });
  update_.emplace(chart(), undo(), getChange());
}

bool NodeDrag::prepare() {
  undo().note([this] { autoCollapse_.takeBack(); });
  beginUpdate();
  return update_->prepare();
}

void NodeDrag::apply() {
  const Restore applying(isApplying_, true);
  update_->apply();
  if (userChoosesSubRows(chart())) forgoPacking(chart());
  autoCollapse_.finish();
}

// After a release the groups stay as they are until the nodes have their rows.
void NodeDrag::removeFeedback() {
  if (isCancelled()) autoCollapse_.takeBack();
}

// While the chart follows the drag

void NodeDrag::updateLive() {
  beginUpdate();
  const bool asks = mouse().getFlag(ParameterFlag::inInteractionEventsEnabled);
  if (update_->prepareLive(dueWhileDragging_) && (!asks || accepts(ask())) && !isCancelled()) {
    const Restore previewing(isPreviewing_, true);
    update_->applyLive(dueWhileDragging_);
  } else {
    undo().playBack();
  }
  if (isCancelled() || !hasItsObjects()) return;
  const auto [pointed, home] = getWhereabouts();
  autoCollapse_.followPointer(pointed, home);
}

// What is put off stays marked in its group, and is made up for when the preview is taken back.
bool NodeDrag::putsOff(Update kind) const {
  if (kind == Update::optimizedGroups && userChoosesSubRows(chart())) return true;
  if (!isPreviewing_) return false;
  if (kind == Update::optimizedGroups)
    return !dueWhileDragging_.isOn(UpdateContext::groupOptimization);
  return kind == Update::summaryBars && !dueWhileDragging_.isOn(UpdateContext::groupSummaryBars) &&
         !dueWhileDragging_.isOn(UpdateContext::hierarchySummaryBars);
}

}  // namespace app
