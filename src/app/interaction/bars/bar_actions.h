#pragma once

#include "app/interaction/base/actions.h"
#include "app/interaction/base/mouse_input.h"

// Which action a press on a node begins.
namespace app {

class RyBarChart;
class RyLayerBase;

struct BarGrip {
  Action action = Action::none;
  RyLayerBase* layer = nullptr;  // whose hot region has been hit
  bool operator==(const BarGrip&) const = default;
};

// For a bar under the pointer, by its layers, the settings and the move modes. It is never a copy.
BarGrip determineNodeAction(RyBarChart& chart, const MouseInput& input);

// What an arrow key may do with a marked bar: move it, or its end alone, where a drag could do so.
Action determineKeyAction(RyBarChart& chart, const RyLogicNode& node, bool movesEnd);

// The layer that the pointer means where all of a bar move; null beside them. A layer that only
// tells how much is done stands for the one that it lies on.
RyLayerBase* findPointedLayer(const MouseInput& input);

// What is left of an action for a node that may move in only one direction, or in none.
Action restrictByNodeMoveMode(const RyLogicNode& node, Action action);
// A node that is marked together with others may do only what all of them may.
Action restrictByMarkedNodes(RyBarChart& chart, const RyLogicNode& node, Action action);
// Whether the other marked nodes go along when this one is moved.
bool movesAllMarkedNodes(RyBarChart& chart, const RyLogicNode& node);

// With the control key a move is a copy, where the node can be copied; and the other way round.
Action followCopyKey(RyBarChart& chart, const RyLogicNode& node, Action action, KeyState keys);

}  // namespace app
