#pragma once

#include "control/base/control.h"
#include "control/web/request.h"

namespace gantt::detail {

// Writes and closes an open editor, and runs the command, unless that means what has lain in its
// picture and does so no more. Refuses a pane that isn't shown.
//
// Several pages may show one control. What one of them has begun, a drag or an edit, ends when
// another does something, and can't be finished by that.
Outcome runRequest(ActXBaseControl& control, const Request& request, const std::string& pageId,
                   WebPage& page);

}  // namespace gantt::detail
