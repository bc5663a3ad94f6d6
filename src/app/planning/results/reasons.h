#pragma once

#include "app/planning/results/outcome.h"

namespace app::RyResourceScheduler {

// Adds a warning for each operation that is left unplanned, which tells why.
void explainUnplanned(Context& context, const Problem& problem, const EngineArrays& arrays,
                      const Reports& reports, const Outcome& outcome);

}  // namespace app::RyResourceScheduler
