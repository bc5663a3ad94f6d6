#pragma once

#include "app/planning/engine/call.h"

namespace app::RyResourceScheduler {

// Calls the engine for all tasks, as often as it takes. What is planned just in time has its place
// before that for which it waits is tried. Where that finds no room, the one that leaves it the
// least time isn't planned, and nor is what waits for it; the others are planned anew, since no
// place is kept free for what doesn't come. Those before it then go by their own due dates, or by
// what else waits for them, and those that have begun go on.
Reports planAll(const Context& context, const Problem& problem, EngineArrays& arrays,
                const RefusalLog& log);

}  // namespace app::RyResourceScheduler
