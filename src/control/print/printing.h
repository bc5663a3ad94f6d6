#pragma once

#include "app/print/chart_printer.h"
#include "control/base/control.h"

namespace gantt::detail {

RyPrintControl& printControlOf(ActXBaseControl& control);

// The chart with all changes in it, ready for an output or for counting its pages.
RyBarChart& chartForOutput(ActXBaseControl& control);

QuoPrintControl printerOf(ActXBaseControl& control);

}  // namespace gantt::detail
