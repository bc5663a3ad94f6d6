/*
 * Decides what a press or an arrow key may do with a bar. For a press, the hot region under the
 * pointer gives a first action, which settings may widen to the whole node. The move mode of the
 * node and then those of the other marked nodes narrow it, down to none if need be. Keys take the
 * same last steps but ask what the layers offer instead of where the pointer is. Copying is
 * decided separately, by exchanging an action for its counterpart.
 */
#include "app/interaction/bars/bar_actions.h"

#include <algorithm>

#include "app/appearance/layers/layer.h"
#include "app/data/record.h"
#include "app/grouping/group.h"
#include "app/grouping/levels/level.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/dates/node_dates.h"
#include "app/model/chart/dates/node_layers.h"
#include "app/model/chart/nodes/node_placement.h"
#include "app/model/selection/selection.h"
#include "app/settings/global_data.h"
#include "app/settings/master_settings.h"
#include "app/settings/parameters.h"
#include "wrapper/view.h"

namespace app {
namespace {

bool isMasterSwitchOn(RyBarChart& chart, int id) {
  return chart.getGlobalDataHolder().getMasterSettingsData().isSwitchOn(id);
}

// The node has to be marked itself; a selection of one does not count.
bool isMarkedWithOthers(RyBarChart& chart, const RyLogicNode& node) {
  return chart.selection().size() > 1 && chart.selection().isSelected(node);
}

// The topmost layer that has a hot region at the pixel. Its middle means that layer alone. One
// without any length, as the float of a critical task, leaves the edge to the bar below it.
BarGrip findHotRegion(RyBarChart& chart, const GfView& view, const GfNode& node, Point pixel) {
  BarGrip ofEmptyLayer;
  for (LayerSearch search = LayerSearch::first;; search = LayerSearch::next) {
    const GfView::LayerHit hit = view.identifyLayer(pixel, search, node);
    const auto* const layer = dynamic_cast<const RyLayer*>(hit.layer);
    // No further layer of the application lies here, so the edge remembered from an empty layer is
    // used, or an empty grip.
    if (!layer) return ofEmptyLayer;
    RyLayerBase& definition = layer->getLayerBase();
    const HotRegionAction action = definition.getHotRegionAction(hit.index);
    if (action == HotRegionAction::none) continue;
    if (action == HotRegionAction::move) return {Action::moveLayer, &definition};
    const BarGrip edge{
        action == HotRegionAction::sizeAtStart ? Action::resizeLeft : Action::resizeRight,
        &definition};
    const std::optional<DateSpan> dates = chart.dates().getNodeStartEnd(node, layer);
    // An edge whose dates are unknown is taken at once, like that of a bar with some length.
    if (!dates || dates->start < dates->end) return edge;
    // The first empty layer is the topmost, so later ones do not replace it.
    if (!ofEmptyLayer.layer) ofEmptyLayer = edge;
  }
}

constexpr int kMiddle = 5, kEnd = 6;  // ninths of a bar

bool offersToMove(const RyLayerBase& definition) {
  return definition.getHotRegionAction(kMiddle) == HotRegionAction::move;
}

// The ends of a small bar leave a third of it between them: three pixels of a day, for instance.
// That is hard to hit, so the innermost pixel of each end is for the middle. Where hardly a pixel
// is left between them, as of a day in a year, all of the bar is.
BarGrip findGrip(RyBarChart& chart, const GfView& view, const GfNode& node, Point pixel) {
  const BarGrip grip = findHotRegion(chart, view, node, pixel);
  if (grip.action != Action::resizeLeft && grip.action != Action::resizeRight) return grip;
  const bool isStart = grip.action == Action::resizeLeft;
  const auto inwards = [&](int pixels) {
    // Inwards is to the right from the start and to the left from the end.
    return findHotRegion(chart, view, node, {pixel.x + (isStart ? pixels : -pixels), pixel.y});
  };
  const BarGrip beside = inwards(1);
  // With the start on pixels 20 to 22 and the middle from 23, a press on 22 moves the bar, while
  // 20 and 21 still resize it.
  if (beside.action == Action::moveLayer) return beside;
  const BarGrip otherEnd{isStart ? Action::resizeRight : Action::resizeLeft, grip.layer};
  // The comparison includes the layer, so the end of another bar close by does not make this one
  // small. On a bar of two pixels, the next pixel is already the other end.
  const bool isSmall = beside == otherEnd || inwards(2) == otherEnd;
  // A layer that does not offer to move keeps its edge, however small it is.
  return isSmall && offersToMove(*grip.layer) ? BarGrip{Action::moveLayer, grip.layer} : grip;
}

bool takesWholeNode(RyBarChart& chart, const RyLogicNode& node, Action grip, KeyState keys) {
  const RyParameterData& parameters = chart.getParameterData();
  const bool resizes = grip == Action::resizeLeft || grip == Action::resizeRight;
  // Shift and marking turn even a resize into a move of the node, whereas moveNodeAlways leaves
  // the edges alone. Moving the sole layer of a node is the same as moving the node.
  return (keys.shift && parameters.getFlag(ParameterFlag::moveAsNodeWithShift)) ||
         (!resizes && parameters.getFlag(ParameterFlag::moveNodeAlways)) ||
         (parameters.getFlag(ParameterFlag::moveNodeWhenMarked) &&
          chart.selection().isSelected(node)) ||
         (grip == Action::moveLayer && chart.layers().getLayersOf(node).size() == 1);
}

Action moveOfWholeNode(RyBarChart& chart, const RyLogicNode& node) {
  // The node that heads a level group stays in its row, whatever the setting for row changes says.
  const bool headsLevelGroup = chart.isGroupedByLevels() && chart.placement().isSummaryNode(node);
  const bool changesRows = chart.getParameterData().getFlag(ParameterFlag::allowNodeRowChanges);
  return changesRows && !headsLevelGroup ? Action::moveNode : Action::moveNodeInRow;
}

// A summary bar has no dates of its own to change.
Action moveOfSummaryBar(RyBarChart& chart, const RyBarGroup& group) {
  if (chart.isOutline()) {
    const bool changesRows = chart.getParameterData().getFlag(ParameterFlag::allowNodeRowChanges);
    return changesRows ? Action::moveNodeVertical : Action::none;
  }
  const RyBarGroupLevelInfo* const level = group.getInfo();
  const bool moves = level && level->isOn(RyBarGroupLevelInfo::kMoveVerticallyInDiagram);
  return moves ? Action::moveGroupInDiagram : Action::none;
}

}  // namespace

RyLayerBase* findPointedLayer(const MouseInput& input) {
  if (input.hit.component != RyBarChartComponent::Diagram || !input.hit.node) return nullptr;
  for (LayerSearch search = LayerSearch::first;; search = LayerSearch::next) {
    GfLayer* const hit = input.hit.view->identifyLayer(input.at, search, *input.hit.node).layer;
    const auto* const layer = dynamic_cast<const RyLayer*>(hit);
    if (!layer) return nullptr;
    // A layer with a completion field is passed over, and the search goes on to the one below.
    if (layer->get(LayerAttr::completionField) < 0) return &layer->getLayerBase();
  }
}

BarGrip determineNodeAction(RyBarChart& chart, const MouseInput& input) {
  const Hit& hit = input.hit;
  if (!hit.node || !isMasterSwitchOn(chart, SettingId::netNodeMoveable)) return {};
  const RyLogicNode& node = *hit.node;
  // A group is meant if something other than the node itself was hit, or if the group owns the
  // node. Layers play no part then, so the grip has none.
  if (hit.group && (hit.object != &node || hit.group->ownsGroupNode())) {
    return {restrictByMarkedNodes(chart, node, moveOfSummaryBar(chart, *hit.group))};
  }

  BarGrip grip = findGrip(chart, *hit.view, node, input.at);
  // A grip for the whole node drops the layer, since no single layer is being changed.
  if (takesWholeNode(chart, node, grip.action, input.keys)) grip = {moveOfWholeNode(chart, node)};
  grip.action = restrictByNodeMoveMode(node, grip.action);
  // This comes after the move mode because that may already have turned moveNode into a move in
  // one direction, which is left as it is.
  if (grip.action == Action::moveNode && !isMasterSwitchOn(chart, SettingId::barNodeChangeGroup)) {
    grip.action = Action::moveNodeInRow;
  }
  grip.action = restrictByMarkedNodes(chart, node, grip.action);
  return grip;
}

Action determineKeyAction(RyBarChart& chart, const RyLogicNode& node, bool movesEnd) {
  const auto offers = [&](const GfLayer* layer) {
    const auto* const own = dynamic_cast<const RyLayer*>(layer);
    if (!own) return false;
    const RyLayerBase& definition = own->getLayerBase();
    return movesEnd ? definition.getHotRegionAction(kEnd) == HotRegionAction::sizeAtEnd
                    : offersToMove(definition);
  };
  // One suitable layer is enough. To move, it also suffices that settings or marking take the
  // whole node; passing no grip and no keys leaves out the rules for shift and for a sole layer.
  const bool isOffered = std::ranges::any_of(chart.layers().getLayersOf(node), offers) ||
                         (!movesEnd && takesWholeNode(chart, node, Action::none, {}));
  if (!isOffered || !isMasterSwitchOn(chart, SettingId::netNodeMoveable)) return Action::none;
  // An arrow key never asks for a change of row.
  const Action wanted = movesEnd ? Action::resizeRight : Action::moveNodeInRow;
  return restrictByMarkedNodes(chart, node, restrictByNodeMoveMode(node, wanted));
}

Action restrictByNodeMoveMode(const RyLogicNode& node, Action action) {
  const RyNode* const record = node.getRecord();
  // A node without a record is free in both directions.
  const bool sideways = !record || !record->getNodeFlag(NodeFlag::noHorizontalMove);
  const bool upAndDown = !record || !record->getNodeFlag(NodeFlag::noVerticalMove);
  const auto onlyIf = [](bool allowed, Action result) { return allowed ? result : Action::none; };
  switch (action) {
    case Action::moveNode:
      // A free move loses just the forbidden direction: with noVerticalMove it becomes
      // moveNodeInRow, with noHorizontalMove moveNodeVertical, and with both none.
      if (sideways) return upAndDown ? action : Action::moveNodeInRow;
      return onlyIf(upAndDown, Action::moveNodeVertical);
    case Action::moveNodeVertical:
    case Action::moveNodeInTable:
      return onlyIf(upAndDown, action);
    case Action::moveNodeInRow:
    case Action::moveLayer:
    case Action::resizeLeft:
    case Action::resizeRight:
      return onlyIf(sideways, action);
    default:
      return action;
  }
}

Action restrictByMarkedNodes(RyBarChart& chart, const RyLogicNode& node, Action action) {
  if (!isMarkedWithOthers(chart, node)) return action;
  for (const RyLogicNode* const marked : chart.selection().nodesWithFolded()) {
    // Each node narrows what the ones before it have left. If one forbids vertical moves and
    // another horizontal ones, moveNode becomes moveNodeInRow and then none. Folded nodes have
    // their say too.
    action = restrictByNodeMoveMode(*marked, action);
  }
  return action;
}

bool movesAllMarkedNodes(RyBarChart& chart, const RyLogicNode& node) {
  return chart.getParameterData().getFlag(ParameterFlag::moveAllSelectedNodes) &&
         isMarkedWithOthers(chart, node);
}

Action followCopyKey(RyBarChart& chart, const RyLogicNode& node, Action action, KeyState keys) {
  // For a summary node, or where new nodes are not allowed, the key has no effect and a copy turns
  // back into a move.
  const bool copies = keys.control && !chart.placement().isSummaryNode(node) &&
                      chart.getParameterData().getFlag(ParameterFlag::allowNewNodes);
  const Action other = copies ? traitsOf(action).copy : traitsOf(action).move;
  // An action without such a counterpart, such as a resize without a copy, stays as it is.
  return other == Action::none ? action : other;
}

}  // namespace app
