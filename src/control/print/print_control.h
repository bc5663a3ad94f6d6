#pragma once

#include "app/settings/print/print_control.h"
#include "control/base/control.h"

namespace gantt::detail {

// With its print object, which only a control that prints ever gets.
RyPrintControl& printControlOf(ActXBaseControl& control);

// The chart with all changes in it, ready for an output or for counting its pages.
RyBarChart& chartForOutput(ActXBaseControl& control);

}  // namespace gantt::detail
