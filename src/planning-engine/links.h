#pragma once

#include "planning-engine/engine.h"

namespace planning {

// Moves the dates of the tasks that are linked to a planned one: a successor planned forward starts
// behind it, a predecessor planned backward ends before it. Two of them may share a period; its
// load is then divided at the point where the planned task starts or ends.
void moveLinkedTasks(Engine& engine, const TaskPlan& plan);

}  // namespace planning
