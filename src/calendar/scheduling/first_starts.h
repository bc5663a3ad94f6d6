#pragma once

#include <algorithm>

#include "calendar/scheduling/worksheet.h"

namespace calendar {

// Where something starts with the first of several activities, one of these has to be in time for
// it. What could delay only some of them can slip; what could delay all of them can't.
//
// Tells those that can't, when all late dates are known but for that. The first start has its
// latest date, and the others still have their turn. Where all of them move at once, the earliest
// is told by the early dates, once these are known.
void bindFirst(Worksheet& sheet, const GsNode& firstStart, bool earlyDatesAreKnown);

// Whether the activity that a link joins with a first start can be the first by a date.
inline bool canBeFirst(const GsLink& link, Seconds latest) {
  const Seconds first = link.successor()->results().early.start;
  return !link.isIdle() && link.predecessor()->results().early.start <= std::max(latest, first);
}

}  // namespace calendar
