#pragma once

#include "planning-engine/engine.h"

namespace planning {

// Rounds a quantity to the lots of a material, as its row of `stockinfos` says.
double roundToLot(const Engine& engine, int material, double quantity);

enum class Supply {
  enough,    // or too little, where nobody minds
  later,     // the period books nothing, the operation waits
  forbidden  // the period is refused
};

// Takes what a booking of `load` in the period needs from stock. Unless the answer is `enough`,
// nothing stays taken.
Supply takeMaterials(Engine& engine, const TaskPlan& plan, PlanRow& row, int period, double load);

// After a task was planned: covers its shortages from later stock, and reports what it took and
// what it missed.
void reportMaterials(Engine& engine, const TaskPlan& plan);

}  // namespace planning
