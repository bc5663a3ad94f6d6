#pragma once

#include "planning-engine/engine.h"

namespace planning {

// Writes into the caller's operations how far each one got, and reports those without a place.
void writeOperations(Engine& engine, const TaskPlan& plan);

// Writes and reports what a planned task has booked and taken.
void writeResults(Engine& engine, const TaskPlan& plan);

}  // namespace planning
