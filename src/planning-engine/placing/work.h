#pragma once

#include "planning-engine/engine.h"

namespace planning {

// What an operation asks of a resource.
struct Work {
  double itemTime = 0;  // load of an item
  double load = 0;      // of the whole operation
};

Work workOn(const Engine& engine, const PlanRow& row, int resource);

// Gives the operation this resource.
void useResource(const Engine& engine, PlanRow& row, int resource);

// What has been done before the planning, as a load on the resource.
double loadDoneOn(const Engine& engine, const PlanRow& row, int resource);

// What the resource has to do, from the start on, until so many items are done.
double loadOfFirstItems(const Engine& engine, const PlanRow& row, double items);

// When a row with bookings has done this load; its end when it does less.
Time timeOfLoad(const Engine& engine, const PlanRow& row, double load);

}  // namespace planning
