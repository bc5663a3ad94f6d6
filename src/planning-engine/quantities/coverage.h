#pragma once

#include "planning-engine/engine.h"

namespace planning {

// Covers the demand of a task from stock, and from what other tasks make beyond their own demand
// (Param::coverage). What remains, rounded to lots, becomes its quantity. Returns the items that
// the task will then make beyond its demand. Comes before the ledger begins the task, since what
// covers a demand does so even where the rest finds no room.
double coverDemand(Engine& engine, int task);

// Adds the demand of a planned task to the coverage list, and what it makes beyond it to the
// receipts.
void listDemand(Engine& engine, const TaskPlan& plan);

}  // namespace planning
