#pragma once

#include <span>
#include <vector>

#include "calendar/scheduling/activities.h"

// The levels of activities, by which the scheduler computes each after all that it waits for. They
// rise along all links that bind.
namespace calendar {

// Answers the links on circles, and between them: then there are no levels.
std::vector<GsLink*> assignLevels(std::span<GsNode* const> nodes);

// Puts the successor of a link behind its predecessor. Answers false, and changes nothing, where
// that would close a circle.
bool raiseLevels(const GsLink& link);

}  // namespace calendar
