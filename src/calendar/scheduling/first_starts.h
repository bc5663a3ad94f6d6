#pragma once

#include "calendar/scheduling/worksheet.h"

// When something starts with the first of several activities, one of them has to start in time.
namespace calendar {

// In a plan that goes forward. Of several activities that start first each can slip, since the
// others still start first. What moves all of them can't, nor a single one.
void holdMovers(Worksheet& sheet);

// In a plan that goes backward, where the earliest one would start too late.
void holdEarliest(Worksheet& sheet);

// The latest start that a hold leaves to its activity, with the first starts at these dates; 0 for
// any.
Seconds latestStartOf(const Worksheet& sheet, const Worksheet::Hold& hold,
                      const std::vector<Dates>& dates);

}  // namespace calendar
