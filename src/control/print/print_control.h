#pragma once

#include "app/print/print_actions.h"
#include "control/base/control.h"

namespace gantt::detail {

// With its print object, which only a control that prints ever gets.
RyPrintControl& printControlOf(ActXBaseControl& control);

// The chart with all changes in it, ready for an output or for counting its pages.
RyBarChart& chartForOutput(ActXBaseControl& control);

PrintActions printActionsOf(ActXBaseControl& control);

}  // namespace gantt::detail
