/*
 * Turns the way of the pointer during a drag into new dates, a new row or a new sub-row for the
 * pressed node and the nodes that go along. follow() takes in pointer and keys, settles the action
 * and works out target_; getBarDates(), getChange() and makePhantoms() read that state, so they
 * answer for the last input. Dates are measured on the pressed bar alone, and the work units found
 * there are then applied to each dragged node. The node and its layers are watched and can be gone
 * by the next input, so hasItsObjects() must hold before the methods that dereference them.
 */
#include "app/interaction/bars/bar_drag.h"

#include <cstdlib>

#include "app/appearance/layers/layer.h"
#include "app/data/event_list.h"
#include "app/data/record.h"
#include "app/grouping/group.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/operations/regrouping.h"
#include "app/grouping/rows/logic_node.h"
#include "app/interaction/bars/bar_actions.h"
#include "app/interaction/bars/changes/date_changes.h"
#include "app/interaction/bars/rows/sub_rows.h"
#include "app/interaction/mouse_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/node_placement.h"
#include "app/model/document/node_calendars.h"
#include "app/model/document/project.h"
#include "app/model/records/carrier.h"
#include "app/model/selection/selection.h"
#include "app/settings/parameter_flags.h"
#include "app/settings/project_data.h"
#include "app/views/bar_view.h"
#include "app/views/pointing.h"

namespace app {
namespace {

// Of a copy, the move that it stands for.
Action plainMoveOf(Action action) { return isCopyAction(action) ? traitsOf(action).move : action; }

// A copy is judged by the move that it stands for, so a copying drag shifts dates just where the
// plain move would.
bool changesDates(Action action) {
  return has(traitsOf(plainMoveOf(action)).aspects, Aspects::start | Aspects::end);
}

// The test for the whole bar comes on top of the aspects: an action that takes hold of one end
// never leads to another row.
bool changesRow(Action action) {
  return partOf(action) == BarPart::whole &&
         has(traitsOf(plainMoveOf(action)).aspects, Aspects::row);
}

const GfCalendar* calendarOf(RyBarChart& chart, const RyLogicNode& node) {
  return chart.getProject().nodeCalendars().getEngineCalendar(&node);
}

}  // namespace

// The press must have hit a node, since the initializers dereference it. With no layer given, the
// one under the press is still kept in pointedLayer_, for measuring only.
BarDrag::BarDrag(RyMouseHandler& mouse, Action action, const MouseInput& press, RyLayerBase* layer)
    : NodeDrag(mouse, action, press, press.hit.node->getUpdateBehaviorName()),
      pane_(press.hit.component),
      node_(press.hit.node),
      layer_(layer),
      pointedLayer_(layer ? layer : findPointedLayer(press)),
      takesOneLayer_(layer != nullptr),
      waitsForDirection_(plainMoveOf(action) == Action::moveNode &&
                         press.hit.node->getRecord()->getNodeFlag(NodeFlag::firstMoveDecides)),
      pointer_(press.at),
      keys_(press.keys),
      phantoms_(view()) {
  // The result is dropped; the call is made for its effect, and for the update behaviour of each
  // node that goes along, not just that of the pressed one.
  for (const RyLogicNode* const node : draggedNodes())
    getDueContexts(node->getUpdateBehaviorName());
}

bool BarDrag::isObjectInInteraction(const GfDCUser& object) const { return &object == node_.get(); }

// takesOneLayer_ still tells that a layer was given after layer_ has become empty. Without it, the
// drag of a lost layer would go on as a drag of the whole bar.
bool BarDrag::hasItsObjects() const {
  return node_.get() && chart().placement().rowShowing(*node_.get()) &&
         (!takesOneLayer_ || layer_.get());
}

// A node that heads a group is represented by its summary bar, except for the pressed node while
// dates change: there its own bar is the one to measure. The layer may come back null for a node
// that has no match for the dragged one, so callers test it together with takesOneLayer_.
GrabbedBar BarDrag::grabbedBar(RyLogicNode& node, Point at) const {
  const RyBarGroup* const group = chart().placement().getHeadedGroup(node);
  const bool isMeasured = &node == node_.get() && changesDates(getAction());
  const bool bySummaryBar = group && group->getSummaryNode() && !isMeasured;
  return {.bar = bySummaryBar ? *group->getSummaryNode() : node,
          .layer = takesOneLayer_ ? findLayerOf(chart(), node, *layer_.get()) : nullptr,
          .action = getAction(),
          .at = at};
}

// Across days off, layers that start on different days move by different distances. The one that
// the user has taken hold of stays at the pointer.
GrabbedBar BarDrag::measuredBar() const {
  GrabbedBar grabbed = grabbedBar();
  // Only the measuring uses this layer. grabbedBar() keeps it null, so that writing and drawing
  // still mean all layers.
  if (!grabbed.layer && changesDates(getAction()) && pointedLayer_.get())
    grabbed.layer = findLayerOf(chart(), *node_.get(), *pointedLayer_.get());
  return grabbed;
}

std::optional<PhantomDescription> BarDrag::describePhantom() const {
  std::optional<PhantomDescription> phantom = describeBar(view(), grabbedBar());
  if (!phantom || !takesMarkedNodes()) return phantom;
  const PixelArea pane = view().getViewComponent(RyBarChartComponent::Diagram).getViewRect().inner;
  for (RyLogicNode* const node : draggedNodes()) {
    const std::optional<int32_t> y = heightOfRow(view(), *node);
    // Only rows inside the pane count, its lower border excluded: with pane.y 100 and height 300,
    // a row at 399 is described and one at 400 is not.
    if (node == node_.get() || !y || *y < pane.y || *y >= pane.y + pane.height) continue;
    const auto other = describeBar(view(), grabbedBar(*node, {grabPixel().x, *y}));
    if (other) phantom->others.push_back(other->area);
  }
  return phantom;
}

std::optional<DateSpan> BarDrag::getBarDates() const {
  const GrabbedBar grabbed = grabbedBar();
  if (!changesDates(getAction()) || (takesOneLayer_ && !grabbed.layer)) return {};
  // Kept in a variable because the surroundings hold only a span of it, which must stay valid
  // until followPointer() is done.
  const std::vector<RyLogicNode*> dragged = draggedNodes();
  const BarSurroundings around = surroundings(dragged);
  const std::optional<DateChange> change = followPointer(view(), measuredBar(), pointer_, around);
  if (!change) return {};

  const RyLogicNode& node = *node_.get();
  const NodeDates& dates = chart().dates();
  std::optional<RyDCCarrier> values;  // that another group gives it
  // In another calendar the dates must be worked out anew even if the pointer has not moved, so
  // this case comes before the one that returns the recorded dates.
  if (&around.calendar != calendarOf(chart(), node)) {
    copyGroupValues(chart().getGroupHandler(), values.emplace(chart().getProject(), node),
                    *around.group);
    dates.keepLengths(node, node, *values);
  } else if (change->isNone()) {
    return dates.getRecordedDates(node, grabbed.layer);
  }
  const PlannedNode planned = values ? PlannedNode(node, *values) : PlannedNode(node);
  const BarPart part = partOf(getAction());
  // Limits apply to the node as a whole; a single layer takes the units as measured.
  DateShift shift = change->shiftBy(grabbed.layer ? change->units
                                                  : dates.keepWithinLimits(planned, change->units));
  if (part != BarPart::whole)
    shift = keepLength(chart(), node, grabbed.layer, part, shift).value_or(shift);
  return dates.getShiftedDates(planned, grabbed.layer, part, shift,
                               chart().getProject().getProjectData().getTimeUnit());
}

// Following the pointer

void BarDrag::follow(const MouseInput& input) {
  // The order matters: the direction has to be fixed before the copy key is applied to the action,
  // and findTarget() needs the final action to know whether a row may change and whether the node
  // itself stays behind.
  pointer_ = input.at;
  keys_ = input.keys;
  if (waitsForDirection_) fixMoveDirection(input.at);
  setAction(followCopyKey(chart(), *node_.get(), getAction(), input.keys));
  target_ = findTarget();
}

// The larger of the two distances decides. Pressed at (100, 50), a pointer at (105, 53) is still
// undecided with 5 pixels; at (107, 53) it is 7 against 3, so the node stays in its row. A tie
// such as 6 and 6 goes to the vertical move. Once made, the choice holds for the rest of the drag.
// The 64-bit operands keep the subtraction from overflowing.
void BarDrag::fixMoveDirection(Point pointer) {
  constexpr int64_t kDecidingDistance = 6;
  const int64_t sideways = std::abs(int64_t{pointer.x} - pressPoint().x);
  const int64_t upOrDown = std::abs(int64_t{pointer.y} - pressPoint().y);
  if (std::max(sideways, upOrDown) < kDecidingDistance) return;
  waitsForDirection_ = false;
  setAction(sideways > upOrDown ? Action::moveNodeInRow : Action::moveNodeVertical);
}

std::optional<PointedRow> BarDrag::pointedRow() const {
  return changesRow(getAction()) ? rowAt(view(), pane_, pointer_) : std::nullopt;
}

// A copy needs a row in any case: where the pointer offers none, it goes above its original.
std::optional<RowTarget> BarDrag::findTarget() const {
  const RyLogicNode& node = *node_.get();
  const bool copies = isCopyAction(getAction());
  const std::optional<PointedRow> pointed = pointedRow();
  const std::optional<RowTarget> target =
      pointed ? findRowTarget(chart(), copies ? nullptr : &node, *pointed) : std::nullopt;
  // A moved node cannot land at an owner that is itself being dragged, so such a target is
  // dropped. Copies are exempt, as their originals stay where they are.
  if (!copies) return target && travelsAlong(target->owner.get()) ? std::nullopt : target;
  if (target) return target;
  // The row is dereferenced untested: the node must be showing in one, which hasItsObjects()
  // checks.
  return findRowTarget(chart(), nullptr, {*chart().placement().rowShowing(node), RowSide::above});
}

std::optional<int32_t> BarDrag::findSubRow() const {
  if (pane_ != RyBarChartComponent::Diagram || !userChoosesSubRows(chart())) return std::nullopt;
  const std::optional<PointedRow> pointed = pointedRow();
  if (!pointed) return std::nullopt;
  const RyLogicNode& node = *node_.get();
  const bool inOwnRow = pointed->row == chart().placement().rowShowing(node);
  // A depth counts if the node goes to another row, or if it stays in its own and the pointer is
  // at a different sub-row there. Otherwise nothing would change.
  if (!target_ && !(inOwnRow && isOtherSubRow(chart(), node, pointed->depth))) return std::nullopt;
  return pointed->depth;
}

NodeDrag::Whereabouts BarDrag::getWhereabouts() {
  const std::optional<PointedRow> pointed = pointedRow();
  if (!pointed || chart().placement().isSummaryNode(*node_.get())) return {};
  return {groupOfRow(chart(), pointed->row),
          chart().getGroupHandler().getMappedGroupForNode(node_.get())};
}

// The nodes that go along

bool BarDrag::takesMarkedNodes() const {
  return !takesOneLayer_ && movesAllMarkedNodes(chart(), *node_.get()) &&
         !chart().placement().isSummaryNode(*node_.get());
}

// In an outline also through a summary node above it.
bool BarDrag::travelsAlong(const RyLogicNode* node) const {
  // Outside an outline only the node's own mark counts. In an outline the loop climbs through the
  // groups above: if A is marked and C lies two levels below it, C goes along although it is not
  // marked itself.
  if (!node || !takesMarkedNodes()) return false;
  const Selection& marked = chart().selection();
  if (!chart().isOutline()) {
    return marked.isSelected(*node) && !chart().placement().isSummaryNode(*node);
  }
  const RyBarGroup* above = chart().getGroupHandler().getMappedGroupForNode(node);
  for (; above && !above->isRoot(); above = above->getParent()) {
    if (marked.isSelected(*above->getNode())) return true;
  }
  return marked.isSelected(*node);
}

std::vector<RyLogicNode*> BarDrag::draggedNodes() const {
  if (!takesMarkedNodes()) return {node_.get()};
  std::vector<RyLogicNode*> nodes = chart().selection().nodesWithFolded();
  if (chart().isGroupedByLevels()) {
    // With grouping by levels, nodes that head a group are taken out, even when they are marked.
    std::erase_if(nodes, [](const RyLogicNode* node) { return node->getHeadedGroup() != nullptr; });
  }
  return nodes;
}

// The change

BarSurroundings BarDrag::surroundings(std::span<RyLogicNode* const> dragged) const {
  // The result refers to the span and the calendar without owning them, so both must outlive it.
  // The group stays null if the target lies in the node's own group; a non-null group thus means a
  // real change of group.
  RyBarChart& chart = this->chart();
  RyLogicNode& node = *node_.get();
  const bool byLevels = chart.isGroupedByLevels();
  RyBarGroup* group = target_ ? target_->group.get() : nullptr;
  if (group == chart.getGroupHandler().getMappedGroupForNode(&node, byLevels)) group = nullptr;
  return {.calendar = group && byLevels
                          ? *calendarInGroup(chart, RyDCCarrier(chart.getProject(), node), *group)
                          : *calendarOf(chart, node),
          .snaps = snapsToTargets(chart, keys_),
          .dragged = dragged,
          .group = group};
}

// The pressed bar is measured; all move by as much work time, each in its own calendar and up to
// its own limits.
std::function<bool(RyLogicNode&)> BarDrag::dateWriter(std::span<RyLogicNode* const> dragged) const {
  // An empty function means that there are no dates to write. That is also the answer when the
  // date stays the same, unless the node comes under another calendar.
  if (!changesDates(getAction())) return {};
  RyBarChart& chart = this->chart();
  RyLogicNode& node = *node_.get();
  const GrabbedBar grabbed = grabbedBar();
  if (takesOneLayer_ && !grabbed.layer) return {};

  const BarSurroundings around = surroundings(dragged);
  const std::optional<DateChange> change = followPointer(view(), measuredBar(), pointer_, around);
  if (!change) tellOfMissingWork(chart);
  if (!change || (change->isNone() && &around.calendar == calendarOf(chart, node))) return {};
  // The function keeps the chart, the layer and the calendar by address, so it may run only while
  // they exist. The span of dragged nodes is not captured.
  return [&chart, layer = layer_.get(), part = partOf(getAction()), change = *change,
          calendar = &around.calendar](RyLogicNode& each) {
    const int units = change.units;
    // Say the pointer means 5 units. If the limits allow all 5, shiftBy() passes the exact dates
    // along; if they allow 3, only the number 3 goes on. A node with another calendar gets just
    // the number too, because the measured dates belong to the calendar of the pressed bar.
    const int allowed = layer ? units : chart.dates().keepWithinLimits(each, units);
    const auto shift = part == BarPart::whole ? shiftBar : dragEdge;
    const bool goesAlike = calendarOf(chart, each) == calendar;
    shift(chart, each, layer, part, goesAlike ? change.shiftBy(allowed) : allowed);
    return true;
  };
}

NodeChange BarDrag::getChange() {
  std::vector<RyLogicNode*> nodes = draggedNodes();
  NodeChange change{.modification = traitsOf(getAction()).modification,
                    .writeDates = dateWriter(nodes),
                    .leader = node_.get(),
                    .target = target_,
                    .depthInRow = findSubRow()};
  if (!isCopyAction(getAction())) {
    change.nodes = std::move(nodes);
    return change;
  }
  // The originals are not listed among the changed nodes; just the copies are handed over, while
  // the leader is still the pressed original.
  change.newNodes.nodes = copyNodes(chart(), nodes);
  change.newNodes.opensEditor = mouse().getFlag(ParameterFlag::editNewNode);
  return change;
}

// Of several nodes, the one under the pointer is the last that the application hears of.
void BarDrag::report() {
  if (!node_.get()) return;
  for (const EventType type : {EventType::nodeModified, EventType::dataRecordModified}) {
    RyEventInfo& waiting = view().getEventInfoHandler().getEventInfo(type);
    if (waiting.size() > 1) waiting.setInitialObject(node_.get()->getRecord());
  }
}

// While the chart follows the drag

LivePhantoms::Look BarDrag::phantomLookOf(const RyLogicNode& node, bool leavesRow) {
  using enum LivePhantoms::Look;
  // An action that leaves the dates alone counts as showing the right ones. A copy with new dates
  // gets an outline; a node whose dates follow live gets its bar if it leaves the row, and nothing
  // if it stays.
  const bool hasItsDates =
      !changesDates(getAction()) || (!isCopyAction(getAction()) && datesFollowLive(node));
  if (!hasItsDates) return outline;
  return leavesRow ? bar : none;
}

// A node that the chart shows where it would land needs none, unless it is to lead the others.
void BarDrag::makePhantoms() {
  RyLogicNode& pressed = *node_.get();
  // Both are tested for being there, not for their value, so sub-row 0 counts as well.
  const bool leavesRow = target_ || findSubRow();
  std::vector<RyLogicNode*> nodes = draggedNodes();
  std::erase_if(nodes, [&](const RyLogicNode* node) {
    return phantomLookOf(*node, leavesRow) == LivePhantoms::Look::none;
  });
  const GrabbedBar grabbed = grabbedBar();
  if (nodes.empty() || (takesOneLayer_ && !grabbed.layer)) return;

  const GfCalendar& calendar = surroundings({}).calendar;
  const GrabbedBar measured = measuredBar();
  // The first phantom added leads the others. Where one layer of a whole bar is measured, a hidden
  // phantom of that layer goes in front, so that all follow its shift.
  if (measured.layer != grabbed.layer) phantoms_.add(measured, LivePhantoms::Look::none, calendar);
  // Added even when its look is none, since the other nodes need it to follow.
  phantoms_.add(grabbed, phantomLookOf(pressed, leavesRow), calendar);
  for (RyLogicNode* const node : nodes) {
    const std::optional<int32_t> y = heightOfRow(view(), *node);
    if (node == &pressed || !y) continue;
    phantoms_.add(grabbedBar(*node, {grabbed.at.x, *y}), phantomLookOf(*node, leavesRow),
                  *calendarOf(chart(), *node));
  }
}

void BarDrag::updateLive() {
  makePhantoms();
  NodeDrag::updateLive();
  // Tested again because the update just made may have ended the drag or cost it its node or
  // layer, and the lines below dereference them.
  if (isCancelled() || !hasItsObjects()) return phantoms_.clear();
  const std::vector<RyLogicNode*> dragged = draggedNodes();
  phantoms_.draw(pointer_, surroundings(dragged));
}

// makePhantoms() only adds, so the phantoms of the previous move have to go first. Any left
// standing would keep the first place and lead the new ones.
void BarDrag::takeBackLiveChange() {
  phantoms_.clear();
  NodeDrag::takeBackLiveChange();
}

void BarDrag::removeFeedback() {
  phantoms_.clear();
  NodeDrag::removeFeedback();
}

}  // namespace app
