#pragma once

#include "planning-engine/engine.h"

namespace planning {

// Plans one task: finds room for its operations, on one of its routes, and writes and reports the
// outcome. `number` is that of the task in the run.
void planTask(Engine& engine, int task, int number);

// The same for a place that will be taken back: of the outcome it writes only how far each
// operation gets, and the dates of linked tasks. False without room.
bool tryTask(Engine& engine, int task, int number);

}  // namespace planning
