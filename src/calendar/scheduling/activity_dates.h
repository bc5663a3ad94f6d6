#pragma once

#include "calendar/scheduling/worksheet.h"

namespace calendar {

// Those of the neighbours by which an activity goes.
using KnownDates = Dates GsNode::Results::*;

// The dates of an activity by its own inputs and the dates of its neighbours: as early as they
// allow, but not before a date, or as late as they allow, but not after one. Those of a point are 0
// where nothing gives it any.
Dates computeEarlyDates(const Worksheet& sheet, const GsNode& node, KnownDates known,
                        Seconds earliestStart);
Dates computeLateDates(const Worksheet& sheet, const GsNode& node, KnownDates known,
                       Seconds latestEnd);
// The last dates with which all behind an activity can keep theirs. The limits that these set lead
// near them.
Dates lastDates(const Worksheet& sheet, const GsNode& node, const Dates& limit, KnownDates known,
                Seconds latestEnd);

// What a link asks of its successor when its predecessor has these dates; 0 for nothing.
Seconds dateBehind(const Worksheet& sheet, const GsLink& link, const Dates& predecessor);
// What a link leaves to its predecessor when its successor has these latest dates.
Dates limitByLink(const Worksheet& sheet, const GsLink& link, const Dates& successor);
inline Dates onDate(Seconds date) { return {date, date}; }
// Both limits.
inline Dates narrowed(const Dates& one, const Dates& other) {
  return {earlierOf(one.start, other.start), earlierOf(one.end, other.end)};
}

}  // namespace calendar
