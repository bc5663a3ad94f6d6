#pragma once

#include "control/base/control.h"

namespace gantt::detail {

// Brings the records of another control into one that was opened with its configuration, and with
// them all that the application and its user have done to the chart and no configuration keeps.
void takeOver(ActXBaseControl& opened, ActXBaseControl& former);

}  // namespace gantt::detail
