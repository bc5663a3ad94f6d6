#pragma once

#include <cstddef>
#include <span>
#include <vector>

#include "calendar/scheduling/activities.h"

// The levels of activities, by which the scheduler computes each after all that it waits for.
namespace calendar {

// Also finds out which links are idle. Answers those on circles: then there are no levels.
std::vector<GsLink*> assignLevels(std::span<GsNode* const> nodes);

// Whether another activity is linked with the same ones: then this one can come or go without
// changing anybody's place.
bool isOneOfSeveral(const GsNode& node);
// Finds places for activities that have come since, with these links. Answers false where that
// would change others.
bool placeNew(std::span<GsLink* const> links);
// Follows links that have come since. Answers false where that would change more levels than this,
// as a circle does.
bool raiseLevels(std::vector<GsLink*> links, std::size_t most);

}  // namespace calendar
