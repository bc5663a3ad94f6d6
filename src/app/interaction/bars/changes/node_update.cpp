/*
 * Runs a change of nodes as a fixed sequence of steps, live during a drag or for good at release.
 * One table gives each step its context, phase and moment, and performUpdate runs those that fit,
 * in the order of the table. The prepare steps write records through the shared NodeEdits, the
 * application is then asked, and the apply steps have the chart follow. The planned change, the
 * edits and the row changes are shared by the steps, so what an early one adds is seen by the
 * later ones. Live calls run only the contexts that are due, whereas a release has all of them on.
 */
#include "app/interaction/bars/changes/node_update.h"

#include <algorithm>

#include "app/chart_view.h"
#include "app/data/record.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/operations/arranging.h"
#include "app/grouping/operations/outline.h"
#include "app/grouping/rows/logic_node.h"
#include "app/grouping/tree/group_tree.h"
#include "app/interaction/bars/rows/sub_rows.h"
#include "app/interaction/base/undo_list.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/raster/chart_histograms.h"
#include "app/model/document/project.h"
#include "app/model/document/scheduling.h"
#include "app/model/selection/edits.h"
#include "app/model/selection/marked_field.h"
#include "app/model/selection/selection.h"

namespace app {
namespace {

using Context = UpdateContext;

// The position of a context is its bit in a RyUpdateContextSet: nodeDates is 0, nodeFiltering 2. A
// context that isn't listed would get 15, one past the last.
constexpr Context kNodeContexts[] = {
    Context::nodeDates,
    Context::nodeGroup,
    Context::nodeFiltering,
    Context::nodeGrouping,
    Context::nodeScheduling,
    Context::nodeSorting,
    Context::hierarchySummaryBars,
    Context::hierarchyCollapse,
    Context::hierarchyExpandTarget,
    Context::groupOptimization,
    Context::groupSummaryBars,
    Context::groupOverlapSorting,
    Context::groupCollapse,
    Context::groupExpandTarget,
    Context::histogramCurves,
};

std::size_t bitOf(Context context) {
  return std::ranges::find(kNodeContexts, context) - std::begin(kNodeContexts);
}

}  // namespace

// Contexts

RyUpdateContextSet RyUpdateContextSet::all() {
  RyUpdateContextSet set;
  set.on_.set();
  return set;
}

void RyUpdateContextSet::switchOn(Context context) { on_.set(bitOf(context)); }
bool RyUpdateContextSet::isOn(Context context) const { return on_.test(bitOf(context)); }

std::vector<UpdateContext> getUpdateContexts(RyBarChart& chart, Action action) {
  const RyGroupHandler& groups = chart.getGroupHandler();
  const ActionTraits& traits = traitsOf(action);
  const bool dates = has(traits.aspects, Aspects::start | Aspects::end);
  // An action that has the duration aspect gets no row contexts, even if it has the row aspect as
  // well.
  const bool rows = has(traits.aspects, Aspects::row) && !has(traits.aspects, Aspects::duration);
  const bool levels = chart.isGroupedByLevels();
  const bool outline = chart.isOutline();
  const bool summaries = chart.isGrouped() && getSummaryBarsVisible(groups);
  // One level with the setting is enough, but only for an action that changes rows.
  const auto aLevelWants = [&](Slot slot) {
    return rows && groups.hasLevelWithYesNoValue(slot, true);
  };
  const bool collapses = aLevelWants(RyBarGroupLevelInfo::kAutoCollapseGroups);
  const bool expands = aLevelWants(RyBarGroupLevelInfo::kAutoExpandTargetGroup);

  // An action that only moves dates, in a chart grouped by levels without an outline, gets
  // nodeDates, nodeFiltering, nodeGrouping, groupOptimization and groupOverlapSorting. Scheduling,
  // summary bars and curves join if they are switched on.
  const std::pair<Context, bool> conditions[] = {
      {Context::nodeDates, dates},
      {Context::nodeGroup, rows && chart.isGrouped()},
      {Context::nodeFiltering, true},
      {Context::nodeGrouping, dates && (rows || chart.isGrouped())},
      {Context::nodeScheduling, chart.getProject().scheduling().getAutoSchedule()},
      {Context::nodeSorting, rows},
      {Context::hierarchySummaryBars, outline && summaries},
      {Context::hierarchyCollapse, outline && collapses},
      {Context::hierarchyExpandTarget, outline && expands},
      {Context::groupOptimization, chart.isGrouped()},
      {Context::groupSummaryBars, levels && summaries},
      {Context::groupOverlapSorting, levels},
      {Context::groupCollapse, levels && collapses},
      {Context::groupExpandTarget, levels && expands},
      {Context::histogramCurves, chart.histograms().getShownHandler() != nullptr},
  };
  std::vector<Context> contexts;
  for (const auto& [context, applies] : conditions) {
    if (applies) contexts.push_back(context);
  }
  return contexts;
}

// The table of steps

struct NodeUpdate::Step {
  Context context;
  Phase phase;
  When when;
  void (NodeUpdate::*run)();
};

// Summary bars, packed rows and curves have no steps: the chart renews those that a node touches
// when it follows that node.
void NodeUpdate::performUpdate(Phase phase, When now, const RyUpdateContextSet& due) {
  // The order counts. New nodes must exist before rows and dates are written to them, the editor
  // comes before the consistency check so that its input is checked too, and the scheduler works
  // on dates already put in order. With only nodeDates due, a live drag runs writeDates,
  // checkConsistency and dropWhatStays, then preview.
  static constexpr Step kSteps[] = {
      {Context::nodeGrouping, Phase::prepare, When::atRelease, &NodeUpdate::makeNewNodes},
      {Context::nodeGroup, Phase::prepare, When::atRelease, &NodeUpdate::writeRowValues},
      {Context::nodeDates, Phase::prepare, When::always, &NodeUpdate::writeDates},
      {Context::nodeGrouping, Phase::prepare, When::atRelease, &NodeUpdate::editNewNodes},
      {Context::nodeDates, Phase::prepare, When::always, &NodeUpdate::checkConsistency},
      {Context::nodeScheduling, Phase::prepare, When::always, &NodeUpdate::schedule},
      {Context::nodeDates, Phase::prepare, When::always, &NodeUpdate::dropWhatStays},
      {Context::nodeDates, Phase::apply, When::whileDragging, &NodeUpdate::preview},
      {Context::nodeSorting, Phase::apply, When::atRelease, &NodeUpdate::followAndPlace},
      {Context::groupOptimization, Phase::apply, When::atRelease, &NodeUpdate::chooseSubRows},
  };
  for (const Step& step : kSteps) {
    const bool isNow = step.when == When::always || step.when == now;
    if (step.phase == phase && isNow && due.isOn(step.context)) (this->*step.run)();
  }
}

NodeUpdate::NodeUpdate(RyBarChart& chart, UndoList& undo, NodeChange change)
    : chart_(chart), undo_(undo), change_(std::move(change)), edits_(chart, undo) {}

bool NodeUpdate::prepare() {
  performUpdate(Phase::prepare, When::atRelease, RyUpdateContextSet::all());
  // False when nothing was written or all of it has been taken back.
  return !edits_.isEmpty();
}

bool NodeUpdate::prepareLive(const RyUpdateContextSet& due) {
  performUpdate(Phase::prepare, When::whileDragging, due);
  return !edits_.isEmpty();
}

EventStatus NodeUpdate::ask() { return edits_.ask(); }

void NodeUpdate::apply() {
  performUpdate(Phase::apply, When::atRelease, RyUpdateContextSet::all());
}

void NodeUpdate::applyLive(const RyUpdateContextSet& due) {
  performUpdate(Phase::apply, When::whileDragging, due);
}

// The steps

namespace {

using WatchedNodes = std::vector<Watched<RyLogicNode>>;

// The last step when all is taken back: a handler may have moved or deleted other nodes since.
void tellPresentPlaces(RyBarChart& chart, const WatchedNodes& nodes, int timesRenewed) {
  RyGroupHandler& groups = chart.getGroupHandler();
  if (groups.getCurrentState() != RyBarGroupingState::hierarchy) return;
  for (const Watched<RyLogicNode>& node : nodes)
    if (node.get()) tellFormerPlace(groups, *node.get(), timesRenewed);
}

}  // namespace

void NodeUpdate::makeNewNodes() {
  std::vector<RyLogicNode*> made;
  for (const NewNode& planned : change_.newNodes.nodes) {
    RyLogicNode* const node = edits_.create(*planned.record, change_.newNodes.id);
    // Also when it is null, so that positions here match those in the plan: `parent` is such a
    // position. A parent therefore has to be listed before its children.
    made.push_back(node);
    if (!node) continue;
    // The later steps treat it like a dragged node from here on.
    change_.nodes.push_back(node);
    if (planned.parent) newParents_[node] = made[*planned.parent];
  }
}

void NodeUpdate::writeRowValues() {
  if (!change_.target && !change_.depthInRow) return;
  if (chart_.isOutline()) {
    // Noted ahead of the edits so that it is played back after them, when the nodes are in their
    // old places again. It watches the nodes, as they may be deleted by then.
    undo_.note([&chart = chart_, nodes = WatchedNodes(change_.nodes.begin(), change_.nodes.end()),
                timesRenewed = chart_.getGroupHandler().tree().codes().timesRenewed()] {
      tellPresentPlaces(chart, nodes, timesRenewed);
    });
  }
  // The former values of these nodes must be copied before the rows write anything; noting them
  // again below only adds to the modification.
  for (RyLogicNode* const node : change_.nodes) edits_.note(*node, change_.modification);
  // A change of depth alone writes no row values; chooseSubRows deals with it after the chart has
  // followed.
  if (!change_.target) return;
  rows_.emplace(chart_, *change_.target, change_.nodes, newParents_);
  for (RyLogicNode* const node : rows_->nodes()) edits_.note(*node, rows_->writeValues(*node));
}

void NodeUpdate::writeDates() {
  if (!change_.writeDates) return;
  for (RyLogicNode* const node : change_.nodes) edits_.note(*node, change_.modification);
  std::vector<RyLogicNode*> nodes = change_.nodes;
  // The leader's dates are written first and the others keep their order: with C leading, A, B, C
  // becomes C, A, B. The copy leaves the order in change_ as it was.
  std::ranges::stable_partition(nodes, [&](const auto* node) { return node == change_.leader; });
  for (RyLogicNode* const node : nodes) edits_.moveDates(*node, change_.writeDates);
}

void NodeUpdate::editNewNodes() {
  if (!change_.newNodes.opensEditor) return;
  RyDCList<RyLogicNode> all;
  for (RyLogicNode* const node : edits_.nodes()) all.add(*node);
  for (const RyDC<RyLogicNode>& each : all) {
    // While the editor was open for one node, a handler may have deleted another.
    if (!each.object.get()) continue;
    RyDCList<RyLogicNode> one;
    one.add(*each.object.get());
    const bool confirmed = chart_.getView()->editRecords(one, /*single=*/true);
    // Cancelling takes back this node alone, and the editor still opens for the rest.
    if (!confirmed && each.object.get()) edits_.takeBack(*each.object.get());
  }
}

void NodeUpdate::checkConsistency() { edits_.checkConsistency(); }

void NodeUpdate::schedule() {
  // When no node is left, the scheduler isn't started and no tentative schedule has to be kept.
  if (!edits_.isEmpty()) edits_.schedule();
}

void NodeUpdate::dropWhatStays() {
  // A bar may go to another row or sub-row without any value changing. Dropping it for equal
  // values would lose that move.
  if (!rows_ && !change_.depthInRow) edits_.dropUnchanged();
}

void NodeUpdate::preview() { edits_.preview(); }

void NodeUpdate::followAndPlace() {
  const auto takeBack = [&](RyLogicNode& node, const GfDCUser* before) {
    if (rows_) rows_->takeBackStructureFields(node, before);
  };
  const auto place = [&] {
    // Read only now, when the nodes have followed, so that one which has vanished since gets no
    // row.
    const std::vector<RyLogicNode*> nodes = edits_.nodes();
    if (rows_) rows_->place({nodes.begin(), nodes.end()});
    if (!change_.newNodes.marks) return;
    chart_.selection().clearSelection();
    // Extending from an empty selection leaves exactly these nodes selected.
    for (RyLogicNode* const node : nodes) chart_.selection().selectNode(*node, SelectMode::extend);
    chart_.markedField().goToColumn({});  // who has drawn a task types its name first
  };
  edits_.apply({takeBack, place});
}

void NodeUpdate::chooseSubRows() {
  if (!userChoosesSubRows(chart_)) return;
  // Comes after followAndPlace in the table, since a node needs its row before it can take a place
  // within it. The edits still list their nodes after apply().
  for (RyLogicNode* const node : edits_.nodes()) placeInSubRow(chart_, *node, change_.depthInRow);
}

}  // namespace app
