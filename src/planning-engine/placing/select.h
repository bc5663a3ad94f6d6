#pragma once

#include <vector>

#include "planning-engine/placing/search.h"

namespace planning {

// Gives the row the resource of its group that its strategy finds best among those not tried yet,
// which then counts as tried. False when none is left; the row then has no resource.
bool selectResource(Engine& engine, const TaskPlan& plan, PlanRow& row, const Direction& direction);

// Whether the row takes the resource that is done with it first, seen in the direction and with all
// that it needs. Only its places tell which one that is.
bool comparesPlaces(const Search& search);

// From now on all resources of the row's group can be selected.
void forgetTried(Engine& engine, const PlanRow& row);

// The routes on which the task may be planned, the best one first; empty when there is no choice.
std::vector<int> listRoutes(const Engine& engine, const std::vector<PlanRow>& rows);

}  // namespace planning
