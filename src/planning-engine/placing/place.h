#pragma once

#include "planning-engine/engine.h"

namespace planning {

// Books all operations of the task, one after the other. False when one of them finds no room; then
// nothing of the task stays booked. Either way the operations' columns say how far each one got.
bool placeTask(Engine& engine, TaskPlan& plan);

}  // namespace planning
