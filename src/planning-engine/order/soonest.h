#pragma once

#include <optional>
#include <vector>

#include "planning-engine/engine.h"

namespace planning {

// Where the task would end if nothing waited for it.
Time soonestEndOf(Engine& engine, int task);

// What is known of a task that may not start any more before all could be done that it waits for.
struct Soonest {
  double earliest;     // as these columns
  double linkedStart;  //     were before
  int lastPeriod = 0;  // in which it could be done itself; `periods` if it finds no room
  std::optional<bool> waitsInVain = {};  // once it found no room: whether that is the reason
};

// Lets the task, and all that links connect to it, start no sooner than that, as far as it goes
// backward and has no place yet. What each waits for has the free capacity for itself.
void raiseStarts(Engine& engine, int task, std::vector<std::optional<Soonest>>& byTask);

}  // namespace planning
