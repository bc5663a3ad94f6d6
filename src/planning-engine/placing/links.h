#pragma once

#include "planning-engine/engine.h"

namespace planning {

// Moves the dates of the tasks that are linked to a planned one: a successor planned forward starts
// behind it, a predecessor planned backward ends before it. Where two of them may share a period,
// the second one starts in it when the first one has ended.
void moveLinkedTasks(Engine& engine, const TaskPlan& plan);

}  // namespace planning
