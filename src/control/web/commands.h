#pragma once

#include "control/base/control.h"
#include "control/web/request.h"

namespace gantt::detail {

// What a request has to tell beyond the state of the control.
struct Outcome {
  Text tooltip;
  Text message;
};

// Writes and closes an open editor, and runs the command. Refuses a pane that isn't shown.
Outcome runRequest(ActXBaseControl& control, const Request& request);

}  // namespace gantt::detail
