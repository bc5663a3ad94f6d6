#pragma once

#include <span>

#include "planning-engine/engine.h"

namespace planning {

// Operations with an appointment have their turn with their task. Until then nobody else gets the
// time, the staff and the material that they need (OperationColumn::hasAppointment).

// For the tasks that are still to come, in the order of their turns. The work before an appointment
// in its task gets one, too: at its time in an earlier plan, or else in its turn if that is early
// enough.
void keepAppointments(Engine& engine, std::span<const int> tasks);

// The task has its turn now.
void releaseAppointments(Engine& engine, int task);

// Also of those that had no turn.
void releaseAllAppointments(Engine& engine);

}  // namespace planning
