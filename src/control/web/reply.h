#pragma once

#include <string>

#include "control/web/commands.h"
#include "control/web/web_page.h"

namespace gantt::detail {

// The JSON that gantt/web.h shows.
std::string writeReply(ActXBaseControl& control, const WebPage& page, const Post& post,
                       const Outcome& outcome);
// While a dialog waits for its input, and for no longer than that many milliseconds.
std::string writeDialogReply(const std::string& png, std::optional<int64_t> idleIn);

}  // namespace gantt::detail
