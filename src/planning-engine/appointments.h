#pragma once

#include <span>

#include "planning-engine/engine.h"

namespace planning {

// Operations with an appointment have their turn with their task. Until then nobody else gets the
// time, the staff and the material that they need (OperationColumn::hasAppointment).

// For the tasks that are still to come, in the order of their turns. Where an appointment would be
// missed since what comes before it has its turn too late, that gets its time, too.
void keepAppointments(Engine& engine, std::span<const int> tasks);

// The task has its turn now.
void releaseAppointments(Engine& engine, int task);

// Also of those that had no turn.
void releaseAllAppointments(Engine& engine);

}  // namespace planning
