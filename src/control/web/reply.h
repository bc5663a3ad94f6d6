#pragma once

#include <string>

#include "control/web/commands.h"

namespace gantt::detail {

// The JSON that gantt/web.h shows.
std::string writeReply(ActXBaseControl& control, const std::string& imageUrl,
                       const Outcome& outcome);

}  // namespace gantt::detail
