#pragma once

#include <optional>

#include "planning-engine/placing/period.h"

namespace planning {

// Rounds a quantity to the lots of a material, as its row of `stockinfos` says.
double roundToLot(const Engine& engine, int material, double quantity);

enum class Supply {
  enough,    // or too little, where nobody minds
  rests,     // who helps isn't there at all: the period books nothing, the operation goes on later
  later,     // the same, while it waits for material
  forbidden  // the period is refused
};

// Takes what the load that is offered needs from the stock of the period, and books who helps with
// it. Unless the answer is `enough`, nothing stays taken, and the search knows what was missing.
Supply takeMaterials(Search& search, const Offer& offer, int period);

// Whether the row can't be sure to go on in the period: somebody who has to help isn't there at
// all, or it waits for material.
bool mayRest(const Search& search, int period);

// The first period after this one with more of the material, or in which it may be short; that
// behind all periods when there is none. Nothing for what isn't kept in stock, such as staff.
std::optional<int> nextSupply(Engine& engine, int material, int period);

// After a task was planned: covers its shortages from later stock, and reports what it took and
// what it missed.
void reportMaterials(Engine& engine, const TaskPlan& plan);

}  // namespace planning
