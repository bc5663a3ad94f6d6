#pragma once

#include "app/model/chart/nodes/same_nodes.h"
#include "control/base/control.h"

namespace gantt::detail {

// Brings the records of another control into one that was opened with its configuration, and with
// them all that the application and its user have done to the chart and no configuration keeps.
SameNodes takeOver(ActXBaseControl& opened, ActXBaseControl& former);

}  // namespace gantt::detail
