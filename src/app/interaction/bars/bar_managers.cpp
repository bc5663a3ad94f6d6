/*
 * Decides what a press would begin at a place in the diagram, in a table row or during a drop from
 * outside, and builds the drag that carries it out. determineAction() answers with an offer, or
 * with nothing where the manager has none to make; beginDrag() turns an action and the press into
 * a drag object. The managers hold no state of their own here: mode, flags and grouping are read
 * anew from the mouse handler and the chart each time. For that reason beginBarDrag() also looks
 * up the layer again from the press.
 */
#include "app/interaction/bars/bar_managers.h"

#include "app/appearance/layers/layer.h"
#include "app/data/interface.h"
#include "app/grouping/group.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/rows/logic_node.h"
#include "app/interaction/bars/bar_actions.h"
#include "app/interaction/bars/bar_drag.h"
#include "app/interaction/bars/creating_drags.h"
#include "app/interaction/bars/group_drag.h"
#include "app/interaction/clicks/node_clicks.h"
#include "app/interaction/mouse_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/node_placement.h"
#include "app/settings/parameters.h"
#include "app/views/bar_view.h"

namespace app {
namespace {

// A missing group or one without level information allows nothing.
bool levelAllows(const RyBarGroup* group, Slot what) {
  return group && group->getInfo() && group->getInfo()->isOn(what);
}

// A node that heads a group is named by the group's text. For others a negative title index means
// that no title field is set, and the ID takes its place; a title field without an entry gives an
// empty text.
Text identificationOf(RyBarChart& chart, const RyLogicNode& node) {
  if (const RyBarGroup* const group = chart.placement().getHeadedGroup(node)) {
    return chart.getGroupHandler().getGroupStringForDCUser(&node, group->getLevel());
  }
  const int title = chart.getInterface().getEncryptedYcDCEntry(PseudoField::title);
  if (title < 0) return chart.getInterface().getMainDataIDString(node);
  return node.readEntry(title).value_or(Text());
}

}  // namespace

// The diagram

std::optional<Offer> RyBarNodeInteractionManager::determineAction(const MouseInput& input) {
  if (input.hit.component != RyBarChartComponent::Diagram) return std::nullopt;
  // Asked before the node is tested, because the stamp also works on empty places. The hammer
  // needs a node to delete and so comes after that test.
  if (mouse().getBasicMode() == BasicMode::stamp)
    return Offer{stampAction(input.at), Cursor::create};
  if (!input.hit.node) return std::nullopt;
  if (mouse().getBasicMode() == BasicMode::hammer) return Offer{Action::deleteNode};
  const Action action = determineNodeAction(chart(), input).action;
  return Offer{followCopyKey(chart(), *input.hit.node, action, input.keys)};
}

Action RyBarNodeInteractionManager::stampAction(Point at) const {
  const bool creates = mouse().getFlag(ParameterFlag::allowNewNodes) && takesNewNodes(view(), at);
  return creates ? Action::createNode : Action::none;
}

std::unique_ptr<Drag> RyBarNodeInteractionManager::beginDrag(Action action,
                                                             const MouseInput& press) {
  switch (action) {
    case Action::createNode:
      return std::make_unique<StampDrag>(mouse(), press);
    case Action::moveGroupInDiagram:
      return std::make_unique<GroupDrag>(mouse(), action, press);
    default:
      return beginBarDrag(action, press);
  }
}

// A null layer makes the drag one of the whole bar.
std::unique_ptr<Drag> RyBarNodeInteractionManager::beginBarDrag(Action action,
                                                                const MouseInput& press) {
  RyLayerBase* const layer = determineNodeAction(chart(), press).layer;
  // Built before the event below, so that its watched pointers notice if node or layer goes while
  // the event is handled. In that case hasItsObjects() fails and no drag begins.
  auto drag = std::make_unique<BarDrag>(mouse(), action, press, layer);
  if (partOf(action) != BarPart::whole) {
    view().eventNodeResizeStart(*press.hit.node, *layer, action == Action::resizeLeft);
  }
  return drag->hasItsObjects() ? std::move(drag) : nullptr;
}

void RyBarNodeInteractionManager::handleClick(RyClickType type, Action action,
                                              const MouseInput& input) {
  // The stamp makes offers where there is no node, so a click can arrive without one.
  if (input.hit.node) handleNodeClick(mouse(), type, action, input);
}

// The tables

std::optional<Offer> RyTableBodyInteractionManager::determineAction(const MouseInput& input) {
  if (!input.hit.node) return std::nullopt;
  return Offer{.action = rowAction(input),
               .statusLine = identificationOf(chart(), *input.hit.node)};
}

Action RyTableBodyInteractionManager::rowAction(const MouseInput& input) const {
  using Level = RyBarGroupLevelInfo;
  const RyLogicNode& node = *input.hit.node;
  const RyBarGroup* const group = chart().placement().getHeadedGroup(node);
  // The collapse sign is looked at first: a press on it toggles the group or does nothing, but
  // never starts a move.
  if (isOnCollapseSign(input.hit, view())) {
    return levelAllows(group, Level::kAllowCollapseExpand) ? Action::toggleGroup : Action::none;
  }
  // With grouping by levels, the row of a heading node stands for its group, so the level's own
  // permission decides and the node flags below are not asked.
  if (group && chart().isGroupedByLevels()) {
    return levelAllows(group, Level::kMoveVerticallyInTable) ? Action::moveGroupInTable
                                                             : Action::none;
  }
  // Holding the control key asks for a copy, which makes new nodes. Where those are not allowed
  // the answer is no action at all, not a plain move.
  if (!mouse().getFlag(ParameterFlag::allowNodeRowChangesViaTable) ||
      (input.keys.control && !mouse().getFlag(ParameterFlag::allowNewNodes))) {
    return Action::none;
  }
  // The restrictions build on one another: first the node's own move mode, then those of the
  // marked nodes if they go along. The copy key comes last and works on what they have left of the
  // move.
  Action action = restrictByNodeMoveMode(node, Action::moveNodeInTable);
  if (movesAllMarkedNodes(chart(), node)) action = restrictByMarkedNodes(chart(), node, action);
  return followCopyKey(chart(), node, action, input.keys);
}

std::unique_ptr<Drag> RyTableBodyInteractionManager::beginDrag(Action action,
                                                               const MouseInput& press) {
  if (action == Action::moveGroupInTable)
    return std::make_unique<GroupDrag>(mouse(), action, press);
  // No layer is passed, so a drag by a table row takes the whole bar.
  return std::make_unique<BarDrag>(mouse(), action, press);
}

void RyTableBodyInteractionManager::handleClick(RyClickType type, Action action,
                                                const MouseInput& input) {
  handleNodeClick(mouse(), type, action, input);
}

// From outside

std::optional<Offer> DropManager::determineAction(const MouseInput& input) {
  // While a drop list is offered there is an answer for every place: where the records cannot
  // land, it is to wait, so the drag from outside stays in hand until it reaches a fitting spot.
  if (!mouse().dropList().isOffered()) return std::nullopt;
  const bool isTaken = mouse().getFlag(ParameterFlag::allowNewNodes) &&
                       input.hit.component == RyBarChartComponent::Diagram &&
                       takesNewNodes(view(), input.at);
  return Offer{isTaken ? Action::dragDropNode : Action::awaitDrop};
}

std::unique_ptr<Drag> DropManager::beginDrag(Action, const MouseInput& entry) {
  // The action is not needed, as both offers lead to the same kind of drag.
  return std::make_unique<DropDrag>(mouse(), entry, mouse().dropList().records);
}

}  // namespace app
