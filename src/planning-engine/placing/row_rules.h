#pragma once

#include <optional>

#include "planning-engine/placing/search.h"

namespace planning {

// Periods without a resource: before the row, and after it. The second ones also pass before a
// linked task starts.
int preparationPeriods(const PlanRow& row);
int postPeriods(const Engine& engine, const PlanRow& row);

// With the latter; 0 without a place.
int lastPeriodOf(const Engine& engine, const PlanRow& row);
int lastPeriodOf(const Engine& engine, const TaskPlan& plan);

// The row stands for the time that has to pass between two operations.
bool onlyPassesTime(const PlanRow& row);

// What is under way waits for nobody.
bool isUnderWay(const PlanRow& row);

// The row from which the gap to this one counts: the nearest with a place that was placed before,
// but for those that only let time pass. Null without one.
PlanRow* gapNeighbour(const Search& search);

// How many periods too many lie between the two; none when it is 0 or less.
int excessGap(const Search& search);

// The load that the earlier of two overlapping rows must have done before the later one may start.
// Nothing when that one has to wait for its end.
std::optional<double> loadBeforeOverlap(const Engine& engine, const PlanRow& earlier,
                                        const PlanRow& later);

// Whether the row can go on after periods, or in parts of them, that others use.
bool sharesPeriods(const Engine& engine, const PlanRow& row);

// Where the row starts, as OperationColumn::formerStart counts it.
int startAsFormer(const Engine& engine, const PlanRow& row);

// Periods that the row may start away from its lock.
double startTolerance(const Engine& engine, const PlanRow& row);

// Whether the row says of which group the operations in its periods are.
bool decidesKind(const Engine& engine, const PlanRow& row);

// Gives each period between the row's dates an even share of its load; the first takes the rest.
void spreadEvenly(Search& search);

// Whether the task's other operations can still be done in time.
bool dueDateFits(const Search& search, int period);

}  // namespace planning
