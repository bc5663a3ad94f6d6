#pragma once

#include "control/base/control.h"
#include "control/web/web_page.h"

namespace gantt::detail {

// Writes and closes an open editor, and runs the command, unless that means what has lain in its
// picture and does so no more. Refuses a pane that isn't shown.
//
// Several pages may show one control. What one of them has begun, a drag or an edit, is interrupted
// when another does something, and can't be finished by that.
Outcome runRequest(ActXBaseControl& control, const Request& request, OpenPage& page, WebPage& web);

}  // namespace gantt::detail
