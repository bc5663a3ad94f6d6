#pragma once

#include <span>

#include "app/histograms/curve.h"

namespace app {

class RyCalendar;

// Makes the times of overload the only intervals of the calendar, as time without work, and empties
// it of all else. A calendar that is so already is not touched.
void fillOverloadCalendar(RyCalendar& calendar, std::span<const RyCurve::Overload> overloads,
                          const GfObject& context);

}  // namespace app
