#pragma once

#include "planning-engine/search.h"

namespace planning {

// Periods that the row may start away from its lock.
double startTolerance(const Engine& engine, const PlanRow& row);

// Whether the row says of which group the operations in its periods are.
bool decidesKind(const Engine& engine, const PlanRow& row);

// Gives each period between the row's dates an even share of its load; the first takes the rest.
void spreadEvenly(Search& search);

// Whether an operation that starts in the period stays near enough to the one placed before it, and
// lets the next one start near enough. Moves `period` to the last one that is of no use.
bool gapFits(const Search& search, const struct Offer& offer, int& period);

// Whether the task's other operations can still be done in time.
bool dueDateFits(const Search& search, int period);

}  // namespace planning
