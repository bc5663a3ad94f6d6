#pragma once

#include "planning-engine/engine.h"
#include "planning-engine/order/task_queue.h"

namespace planning {

// Tasks with an appointment (OperationColumn::hasAppointment) have their turn before all that isn't
// under way, and so has what they wait for. Their operations keep the time that they have in an
// earlier plan, or else would have in their usual turn. So an appointment moves nothing else,
// neither today nor later. Only where it would be missed, those before it end just in time for it.
//
// What is new and more urgent than all that is planned goes first, if no appointment is lost by
// that.
void putAppointmentsFirst(Engine& engine, TaskQueue& queue);

}  // namespace planning
