#pragma once

#include <vector>

#include "app/chart_types.h"
#include "app/engine_names.h"

namespace app {

class RyCalendar;

// Makes the times of overload, which may lie over each other, the only intervals of the calendar,
// as time without work, and empties it of all else. A calendar that is so already is not touched.
void setOverloads(RyCalendar& calendar, std::vector<DateSpan> overloads, const GfObject& context);

}  // namespace app
