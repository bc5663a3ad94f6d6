#pragma once

#include <optional>
#include <span>

#include "app/interaction/base/drag.h"
#include "app/model/chart/dates/node_dates.h"

// Asks the engine's node phantom where a bar would land. Each question has a phantom of its own,
// drawn at the press point first: so the answer does not depend on the way that the pointer has
// taken, no picture shows a phantom, and none is left to go stale between two inputs.
namespace app {

class RyBarGroup;

struct GrabbedBar {
  GfNode& bar;
  const GfLayer* layer;  // null for all of them
  Action action;
  Point at;  // the pixel at which it was grabbed
};

// Which end of a bar an action takes hold of.
BarPart partOf(Action action);

// The rectangle for a browser; nothing for an action that has none.
std::optional<PhantomDescription> describeBar(RyBarView& view, const GrabbedBar& grabbed);

struct BarSurroundings {
  const GfCalendar& calendar;  // that it will have
  // With snap targets: the nodes that are none, and the group whose members and grids are, unless
  // that is their own.
  bool snaps = false;
  std::span<RyLogicNode* const> dragged = {};
  RyBarGroup* group = nullptr;
};

// Where the settings ask for it, unless the shift key is held.
bool snapsToTargets(RyBarChart& chart, KeyState keys);

// The date of the grabbed part at the press, and with the pointer there.
struct DateChange {
  uint32_t from;
  uint32_t to;
};
std::optional<DateChange> followPointer(RyBarView& view, const GrabbedBar& grabbed, Point pointer,
                                        const BarSurroundings& surroundings);
// By how many of the project's units of work time the grabbed part moves with the pointer there.
int measureShift(RyBarView& view, const GrabbedBar& grabbed, Point pointer,
                 const BarSurroundings& surroundings);

}  // namespace app
