#pragma once

#include "calendar/scheduling/worksheet.h"

namespace calendar {

// How far the activities can move between their neighbours, as far as the scheduler has the options
// for it.
void computeFloats(Worksheet& sheet);
void clearFloats(Worksheet& sheet);

// Where the links are, and how far they can move. Of several links from one activity to another
// only the first one gets dates.
void computeLinkDates(Worksheet& sheet);

}  // namespace calendar
