#pragma once

#include <cstdint>

#include "calendar/scheduling/worksheet.h"

namespace calendar {

// The dates of an activity by its own inputs and the dates of its neighbours: as early as they
// allow, but not before a date, or as late as they allow, but not after one.
Dates computeEarlyDates(const Worksheet& sheet, std::uint32_t number, Seconds earliestStart);
Dates computeLateDates(const Worksheet& sheet, std::uint32_t number, Seconds latestEnd);

}  // namespace calendar
