#pragma once

#include "app/planning/context.h"
#include "app/planning/problem.h"

namespace app::RyResourceScheduler {

// Lets what is in one node wait for what is in another, as a link between them says. Each is a task
// or a phase. One between a phase and its own tasks binds nothing. Where both have several tasks, a
// milestone without a record stands between them: else each would be linked with all others.
void linkTasks(const Context& context, Problem& problem, const Link& link, RyLogicNode& from,
               RyLogicNode& to);

}  // namespace app::RyResourceScheduler
