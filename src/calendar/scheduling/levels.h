#pragma once

#include <cstddef>
#include <span>
#include <vector>

#include "calendar/scheduling/activities.h"

// The levels of activities, by which the scheduler computes each after all that it waits for.
namespace calendar {

// Also finds out which links are idle. Answers those in circles and between them: then there are no
// levels. Activities that all wait for their own first start are a circle unless they can start
// together with what makes them wait; only their dates tell.
std::vector<GsLink*> assignLevels(std::span<GsNode* const> nodes, std::span<GsNode* const> lastEnds,
                                  bool canStartTogether);

// Follows links that have come since, and others that have gone, by the activities that are marked
// as changed: that will be more of them. Answers false where it would take more levels than this.
bool updateLevels(std::vector<GsLink*> newLinks, const std::vector<GsNode*>& marked,
                  std::size_t most);

}  // namespace calendar
