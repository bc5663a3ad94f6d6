#pragma once

#include <cstddef>
#include <span>
#include <vector>

#include "calendar/scheduling/activities.h"

// The levels of activities, by which the scheduler computes each after all that it waits for.
namespace calendar {

// Also finds out which links are idle. Answers those on circles: then there are no levels.
std::vector<GsLink*> assignLevels(std::span<GsNode* const> nodes);

// Whether only points join the activity with others, and each of them joins more: then it can come
// or go without changing anybody's place.
bool isOneOfSeveral(const GsNode& node);
// Finds the place of a new activity. Answers false where that would change others.
bool place(GsNode& node);
// Follows links that have come since. Answers false where that would change more levels than this,
// as a circle does.
bool raiseLevels(std::vector<GsLink*> links, std::size_t most);

}  // namespace calendar
