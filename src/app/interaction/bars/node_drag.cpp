/*
 * Carries out a change of nodes either step by step while the mouse moves or at once on release.
 * Both ways build a NodeUpdate from getChange() and have it prepared before it is applied. The
 * update behaviours of the nodes decide what is due during the drag, and putsOff() tells which
 * work waits meanwhile. Groups that make room are left to autoCollapse_, whose changes are taken
 * back on a cancel.
 */
#include "app/interaction/bars/node_drag.h"

#include "app/data/record.h"
#include "app/grouping/rows/logic_node.h"
#include "app/interaction/bars/rows/sub_rows.h"
#include "app/interaction/mouse_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/dates/diagram_end.h"
#include "app/settings/parameter_flags.h"
#include "app/views/bar_view.h"
#include "app/views/pointing.h"
#include "app/views/scrolling.h"

namespace app {
namespace {

AutoCollapse::Allowed autoChangesAmong(const RyUpdateContextSet& due) {
  return {.collapsing =
              due.isOn(UpdateContext::groupCollapse) || due.isOn(UpdateContext::hierarchyCollapse),
          .expanding = due.isOn(UpdateContext::groupExpandTarget) ||
                       due.isOn(UpdateContext::hierarchyExpandTarget)};
}

int32_t leftEdgeOf(RyBarView& view) {
  return view.getVisibleArea(RyBarChartComponent::Diagram).value_or(WorldArea()).topLeft.x;
}

}  // namespace

// Members are set in the order of their declaration: getDueContexts() reads contexts_ and fills
// dueByBehavior_, so both have to stand ahead of autoCollapse_ in the class. In the same way
// grabbedDate_ needs grabbedAt_.
NodeDrag::NodeDrag(RyMouseHandler& mouse, Action action, const MouseInput& press,
                   TextView behaviorName)
    : Drag(mouse, action, press),
      grabbedAt_(diagramPointAt(view(), press.at)),
      grabbedDate_(grabbedAt_ ? dateWithinUnit(chart(), grabbedAt_->x) : 0),
      leftDate_(view().getPlace().chosen.leftDate),
      leftEdge_(leftEdgeOf(view())),
      contexts_(getUpdateContexts(chart(), action)),
      autoCollapse_(chart().getGroupHandler(), autoChangesAmong(getDueContexts(behaviorName))) {}

const RyUpdateContextSet& NodeDrag::getDueContexts(TextView behaviorName) {
  const auto known = dueByBehavior_.find(behaviorName);
  if (known != dueByBehavior_.end()) return known->second;
  // The entry is made before any context is registered, so a behaviour that wants nothing is
  // remembered, too. References into the map stay valid as it grows.
  RyUpdateContextSet& due = dueByBehavior_[Text(behaviorName)];
  for (const UpdateContext context : contexts_) {
    if (registerUpdateContext(context, behaviorName) > UpdateTrigger::onMouseUp)
      due.switchOn(context);
  }
  return due;
}

bool NodeDrag::datesFollowLive(const RyLogicNode& node) {
  return getDueContexts(node.getUpdateBehaviorName()).isOn(UpdateContext::nodeDates);
}

Point NodeDrag::grabPixel() const {
  if (!grabbedAt_) return pressPoint();
  Point at = *grabbedAt_;
  const bool hasScrolled = view().getPlace().chosen.leftDate != leftDate_;
  // Without a scroll the point keeps its distance from the left edge: with x 1500 and an edge that
  // went from 1000 to 1200, it becomes 1700, still 500 from the edge.
  at.x = hasScrolled ? xOfDate(chart(), grabbedDate_) : at.x + leftEdgeOf(view()) - leftEdge_;
  return pixelOfDiagramPoint(view(), at).value_or(pressPoint());
}

void NodeDrag::beginUpdate(NodeChange change) {
  if (userChoosesSubRows(chart())) undo().note([this] { forgoPacking(chart()); });
  update_.emplace(chart(), undo(), std::move(change));
}

bool NodeDrag::prepare() {
  undo().note([this] { autoCollapse_.takeBack(); });
  beginUpdate(getChange());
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

// What concerns more than one node, as scheduling does, is done when one of these wants it.
RyUpdateContextSet NodeDrag::keepNodesThatAreDue(NodeChange& change) {
  // A node whose dates wait for the release drops out altogether, so other contexts that its
  // behaviour wants do not count towards the result.
  std::erase_if(change.nodes, [&](const RyLogicNode* node) { return !datesFollowLive(*node); });
  RyUpdateContextSet due;
  for (const RyLogicNode* const node : change.nodes) {
    due.switchOn(getDueContexts(node->getUpdateBehaviorName()));
  }
  return due;
}

void NodeDrag::updateLive() {
  NodeChange change = getChange();
  const RyUpdateContextSet due = keepNodesThatAreDue(change);
  beginUpdate(std::move(change));
  const bool asks = mouse().getFlag(ParameterFlag::inInteractionEventsEnabled);
  // The order counts: the values are prepared before the application is asked, and as the drag may
  // be cancelled meanwhile, isCancelled() is read last.
  if (update_->prepareLive(due) && (!asks || accepts(ask())) && !isCancelled()) {
    const Restore previewing(previewed_, std::optional(due));
    update_->applyLive(due);
  } else {
    undo().playBack();
  }
  if (isCancelled() || !hasItsObjects()) return;
  const auto [pointed, home] = getWhereabouts();
  autoCollapse_.followPointer(pointed, home);
}

// What is put off stays marked in its group, and is made up for when the preview is taken back.
bool NodeDrag::putsOff(Update kind) const {
  // Where the user chooses the sub-rows, optimizing waits with or without a preview, so this test
  // comes first.
  if (kind == Update::optimizedGroups && userChoosesSubRows(chart())) return true;
  if (!previewed_) return false;
  if (kind == Update::optimizedGroups) return !previewed_->isOn(UpdateContext::groupOptimization);
  return kind == Update::summaryBars && !previewed_->isOn(UpdateContext::groupSummaryBars) &&
         !previewed_->isOn(UpdateContext::hierarchySummaryBars);
}

}  // namespace app
