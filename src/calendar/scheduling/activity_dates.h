#pragma once

#include <cstdint>

#include "calendar/scheduling/worksheet.h"

namespace calendar {

// The dates of an activity by its own inputs and the dates of its neighbours: as early as they
// allow, but not before a date, or as late as they allow, but not after one.
Dates computeEarlyDates(const Worksheet& sheet, std::uint32_t number, Seconds earliestStart);
Dates computeLateDates(const Worksheet& sheet, std::uint32_t number, Seconds latestEnd);

// The same for points; 0 where no link gives them a date. A first start has no early one by links.
Dates computeEarlyPoint(const Worksheet& sheet, std::uint32_t number);
Dates computeLatePoint(const Worksheet& sheet, std::uint32_t number);

// The last date at which a link can reach a successor that stays where it is: days off behind its
// end are free.
Seconds lastReach(const Worksheet& sheet, const SortedNet::Neighbour& successor,
                  const Dates& dates);

}  // namespace calendar
