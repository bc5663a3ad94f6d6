#pragma once

#include <vector>

#include "planning-engine/engine.h"

namespace planning {

// Divides and rounds the quantity of a task as the caller wants it.
void roundQuantity(Engine& engine, int task);

// Gives the plan a row for each operation of its task, with a resource and the load on it. A start
// lock within the task's periods makes the task a forward one.
void addRows(Engine& engine, TaskPlan& plan);

}  // namespace planning
