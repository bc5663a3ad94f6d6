#pragma once

#include "app/chart_types.h"
#include "app/engine_names.h"

namespace app {

class RyBarChart;

// What the info window says of a bar with these dates: a line for each format of its settings, or
// else the start and the end.
Text writeInfoText(RyBarChart& chart, DateSpan bar);

}  // namespace app
